/*
 * Describes the store's printers and the templates of its bills, and holds the requests that read,
 * save and try them. The option lists are what can be chosen; the lookup tables built from them by
 * labels turn a stored value back into its text.
 */
import { change, get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'

export const printerModlData = [
  { value: 'label', label: '标签' },
  { value: 'paper', label: '热敏纸' },
  { value: 'A4', label: 'A4' },
]
/**
 * This runs while the module loads, before the definition of labels is reached. It works because a
 * function declaration is hoisted; as a const arrow function it would throw here.
 */
export const printerModlItem = labels(printerModlData)

export const printerPropertyData = [
  { value: 'cloud', label: '云打印机' },
  { value: 'smblue', label: '蓝牙打印机' },
]
/**
 * A value "drive" still gets its label, though it isn't among the options to choose from. Use the
 * list for choosing and this table for showing.
 */
export const printerPropertyItem: Record<string, string> = { drive: '驱动打印机', ...labels(printerPropertyData) }

export const printerSharedData = [
  { value: 'yilianyun', label: '易联云' },
  { value: 'smblue', label: '商米' },
]
/**
 * "smblue" is in this table and in the one for properties with different labels, 商米 here and 蓝牙打印机
 * there, so a value must be looked up in the table of its own field.
 */
export const printerSharedItem: Record<string, string> = { wuba: '通用58', ...labels(printerSharedData) }

function labels(options: { value: string; label: string }[]): Record<string, string> {
  return Object.fromEntries(options.map(({ value, label }) => [value, label]))
}

export interface CloudPrinter {
  id: Id
  cp_name: string
  cp_status: number | string
  cp_model: string
  cp_property: string
  cp_shared: string
  cp_machinecode: string
  cp_msign: string
  cp_partner: string
  cp_apikey: string
  cp_apiurl: string
  cp_bluetooth_uuid: string
  /** A list, read as JSON text. */
  cp_bindType: string | unknown[]
  cp_type: number | string
  cp_codeQR: number | string
  cp_barcode: number | string
  cp_phone: number | string
  cp_times: number | string
  cp_invoiceBottomContent: string
  cp_local_printer: string
}

export interface PrintTemplate {
  id: Id
  pct_model: string
  pct_quantity: number | string
  pct_page_width: string
  /** The fields by their keys; read as JSON text. */
  pct_content: string | Record<string, PrintField>
}

/**
 * The figures may be text: compared as such, '10' comes before '9', so convert sort with Number
 * before ordering by it.
 */
export interface PrintField {
  label: string
  name: string
  sort: number | string
  status: number | string
  value: number | string
}

export const getData = get<{ text?: string; pageIndex?: number; pSize?: number }, Paged<CloudPrinter>>('cloudprinter/v1/setting')
/** Where the server can print by itself. Either name may come. */
export const getDataList = getAll<void, { id: Id; cp_name?: string; ps_name?: string }>('cloudprinter/v1/setting/lists')
export const getItem = view<CloudPrinter>('cloudprinter/v1/setting/view')
export const setData = save<Partial<CloudPrinter>>('cloudprinter/v1/setting/')
export const delData = remove('cloudprinter/v1/setting/delete')
/**
 * Made with get, yet marked as not repeatable: it has an effect outside the page, and a repeat
 * could print the test twice.
 */
export const sendTest = get<{ printId: Id }>('cloudprinter/v1/setting/send-test', { repeatable: false })
export const printErp = get('cloudprinter/v1/setting/print-erp', { repeatable: false })

/** The template of one kind of bill. */
export const getTemplate = get<{ templatModel: string }, PrintTemplate | null>('cloudprinter/v1/setting/get-template')
export const saveTemplate = change<Partial<PrintTemplate>>('cloudprinter/v1/setting/save-template')
