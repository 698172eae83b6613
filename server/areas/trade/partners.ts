/*
 * Serves the supplier and customer records, both marked `ownByStore`, through one shared helper;
 * the full customer list comes under the repayment calls, the other customer calls under their
 * own.
 */
import * as erpCustomer from '#store/erpCustomer.ts'
import * as erpRepayment from '#store/erpRepayment.ts'
import * as erpSupplier from '#store/erpSupplier.ts'
import { servePlain } from '../../http/plainRecords.ts'

servePlain({ kind: 'supplier', ownByStore: true, all: erpSupplier.getSupplierList, list: erpSupplier.getListData, read: erpSupplier.getItemData, filters: { text: ['gs_supplierName'] } })
servePlain({ kind: 'customer', ownByStore: true, all: erpRepayment.getClientList, list: erpCustomer.getClientList, read: erpCustomer.getItemData, filters: { text: ['ecp_name'] } })
