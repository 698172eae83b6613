/*
 * Types a queue for tables and binds its operations: the settings, the queues with their numbers,
 * changes to a number and printing its bill. Listing, changing and printing each carry a
 * QueuePeriod, so a number is handled together with its period.
 */
import { change, get, getAll, post, save, type Id } from './operation.ts'

export interface QueueConfig {
  fpc_status: number | string
  fpc_max_people_number: number | string
  fpc_paihao_item: Queue[]
  fpc_time_period: QueuePeriod[]
  /** Ids of the cloud printers. */
  fpc_printer_bind: Id[]
  fpc_loop_image: Id[]
  loopImage?: { id: Id; path: string }[]
  fpc_description: string
  fpc_printer_width: string
}

export interface Queue {
  key: string
  title: string
  min: number | string
  max: number | string
  prefix: string
}

export interface QueuePeriod {
  title: string
  start: string
  end: string
}

export interface QueueNumber {
  id: Id
  fpr_number: string
  /** 1 queuing, 2 done, 3 cancelled. */
  fpr_status: number | string
  fpr_member_id: Id
  created_at: number
}

/**
 * One flat object holds the period, the number and its queue; title is the period's,
 * fpr_item_title the queue's.
 */
type NumberChange = QueuePeriod & { id: Id; fpr_item_title: string; fpr_item_key: string; fpr_status: number | string; prefix: string }

export const getListData = getAll<QueuePeriod & { currentDate: string }, Queue & { recordList?: QueueNumber[] }>('v3/paihao')
/**
 * Null is a possible answer, so callers need defaults before reading a field.
 */
export const getConfig = get<void, QueueConfig | null>('v3/paihao/get-config')
export const setConfig = change<QueueConfig>('v3/paihao/set-config')
export const setData = save<NumberChange, { id: Id; fpr_number?: string }>('v3/paihao/')
export const sendPrintBill = post<QueuePeriod & { recordId: Id }>('v3/paihao/send-print-bill')
