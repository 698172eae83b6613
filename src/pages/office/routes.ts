/*
 * Maps the addresses of the stored goods, invoicing, printing and speaker plugins to their pages,
 * as an array of records for Vue Router. Each record pairs an absolute path with a route name and
 * a title, and gives its component as a function with a dynamic import, so a page's code is
 * fetched only when its route is first entered. No record has children or path parameters, so none
 * depends on its place in the array.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * Route names have to stay unique across the whole router, because a later record with the same
 * name replaces the earlier one. Only the `hyjc` record carries `rights`, with separate lists for
 * adding and deleting. Titles don't identify a page: 发票详情 stands both for `receiptManageDetail`,
 * which borrows the shared BillPage without props, and for `receiptManageDetailPage`, which has
 * its own view.
 */
export const officePages: RouteRecordRaw[] = [
  {
    path: '/plugins/hyjc/index', name: 'hyjc', component: () => import('./StoredGoods.vue'),
    meta: { title: '会员寄存', rights: { add: ['addRecord', 'addType'], del: ['record', 'type'] } },
  },
  { path: '/plugins/hyjc/addRecord', name: 'hyjcAddRecord', component: () => import('./StoredGoodsEditor.vue'), meta: { title: '新增寄存记录' } },
  { path: '/plugins/hyjc/inOut', name: 'hyjcInOut', component: () => import('./StoredGoodsMove.vue'), meta: { title: '存取' } },
  { path: '/plugins/hyjc/detail', name: 'hyjcDetail', component: () => import('./StoredGoodsHistory.vue'), meta: { title: '寄存详情' } },
  { path: '/plugins/hyjc/addType', name: 'hyjcAddType', component: () => import('./StorageTypeEditor.vue'), meta: { title: '新增寄存分类' } },
  { path: '/plugins/receipt', name: 'receiptManageIndex', component: () => import('./BillsToInvoice.vue'), meta: { title: '开票' } },
  { path: '/plugins/receipt/receiptDetail', name: 'receiptManageDetail', component: () => import('#components/bill/BillPage.vue'), meta: { title: '发票详情' } },
  { path: '/plugins/receipt/openreceipt', name: 'openManageReceipt', component: () => import('./InvoiceEditor.vue'), meta: { title: '发票信息' } },
  { path: '/plugins/receipt/receiptrecord', name: 'receiptManageRecord', component: () => import('./InvoiceList.vue'), meta: { title: '开票历史' } },
  { path: '/plugins/receipt/receiptdetailpage', name: 'receiptManageDetailPage', component: () => import('./InvoiceView.vue'), meta: { title: '发票详情' } },
  { path: '/plugins/receipt/openRecord', name: 'openRecord', component: () => import('./InvoicedBills.vue'), meta: { title: '已开票单据' } },
  { path: '/plugins/receipt/receipttitle', name: 'receiptTitleManage', component: () => import('./TitleList.vue'), meta: { title: '抬头管理' } },
  { path: '/plugins/receipt/addtitle', name: 'addTitleManage', component: () => import('./TitleEditor.vue'), meta: { title: '抬头管理' } },
  { path: '/plugins/cloudprinter/template', name: 'printerTemplate', component: () => import('./ReceiptTemplates.vue'), meta: { title: '打印模板' } },
  { path: '/plugins/cloudprinter/index', name: 'cloudprinter', component: () => import('./PrinterList.vue'), meta: { title: '打印机' } },
  { path: '/plugins/cloudprinter/addPrinter', name: 'addCloudprinter', component: () => import('./PrinterEditor.vue'), meta: { title: '打印机管理' } },
  { path: '/plugins/speaker/index', name: 'speaker', component: () => import('./SpeakerList.vue'), meta: { title: '语音播报' } },
  { path: '/plugins/speaker/addSpeaker', name: 'addSpeaker', component: () => import('./SpeakerEditor.vue'), meta: { title: '语音播报' } },
]
