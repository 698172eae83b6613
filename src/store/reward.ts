/*
 * Defines the calls for what staff earn: from opening cards, from guided consumption, and from
 * labels. Positions hold the rates for cards and consumption, labels hold amounts or percentages
 * and are bound to staff, and setRecord turns a period into settlements, which getRecordList reads
 * back. The card and bill lists can carry the settlement of their period along with the rows.
 * statusObject is passed on from the reserve module, which takes only a type from here, so the two
 * do not load each other in a circle.
 */
import { ask, change, get, getAll, post, removeAll, save, view, type Id, type Paged } from './operation.ts'

export { statusObject } from './reserve.ts'

/** Whether staff earns, in which scenes, and the minutes of a period in timed services. */
export interface RewardSettings {
  id?: Id
  mrc_status: number | string
  /**
   * A list of scenes as strings; getItemData brings the ones to choose from in `serviceData`.
   */
  mrc_open_serve: string[]
  mrc_timing_convert: number | string
}

export interface Position {
  id: Id
  prp_name: string
  prp_status: number | string
  /** Earned for each card opened. */
  prp_open_card_reward: number | string
  /** The percentage earned of guided consumption. */
  prp_consume_reward: number | string
}

/**
 * Three links hang on a staff member: a position, which sets the rates, a member, and an account
 * to sign in with. The joined objects are optional, so check them before reading a name.
 */
export interface Staff {
  id: Id
  pru_name: string
  pru_telephone: string
  position_id: Id
  position?: Position
  pru_status: number | string
  pru_description?: string
  pru_avatar?: Id
  coverImage?: { id: Id; path: string }
  pru_member_id?: Id
  member?: { mem_memberName: string }
  /**
   * The id of an Account, not of a staff member; `user` beside it holds that account's name.
   */
  pru_user_id?: Id
  user?: { username: string }
  created_at?: number
}

/** Somebody who signs in to the app. */
export interface Account {
  id: Id
  username: string
  mobile: string
}

export interface Label {
  id: Id
  prl_label_name: string
  /** 1 an amount a piece, 2 a percentage. */
  prl_mode: number | string
  /**
   * Counts when `prl_mode` is 1: a price of 5 earns 15 on three pieces. With mode 2
   * `prl_label_proportion` counts instead.
   */
  prl_label_price: number | string
  prl_label_proportion: number | string
}

export interface LabelUser {
  /**
   * A staff id. Here `user` is a staff member, whereas in Staff the same key holds the account.
   */
  prl_user_id: Id
  user: Pick<Staff, 'pru_name' | 'pru_telephone' | 'position'>
}

export interface LabelUserTotals {
  id: Id
  prr_reward_user_name: string
  position?: Position
  pru_telephone: string
  prr_open_card_reward_amount: number | string
  notSettleAmount: number | string
  alreadyAmount: number | string
  lastSettleTime?: number
}

/**
 * Holds the label's name, mode and rates next to the goods and quantity, so a row can be shown
 * without looking up the Label. Read `rlr_label_mode` first to know which of the two rates
 * applies.
 */
export interface LabelRecord {
  invoice?: { sc_invoiceCode: string }
  rlr_goods_name: string
  rlr_goods_selling_price: number | string
  rlr_label_name: string
  rlr_label_mode: number | string
  rlr_label_single_price: number | string
  rlr_label_proportion: number | string
  rlr_quantity: number | string
  rlr_label_total_price: number | string
  created_at: number
}

/** What a staff member earned in a settled period. */
export interface Settlement {
  prr_reward_user_id: Id
  prr_reward_user_name: string
  /** As it was then. */
  position?: Pick<Position, 'id' | 'prp_name'>
  prr_open_card_number: number | string
  prr_open_card_reward_amount: number | string
  prr_consume_reward_amount: number | string
  prr_start_time: number
  /**
   * setRecord answers with this value, since it settles only what is over: asked on day 20 for
   * days 1 to 31, it cannot reach day 31. Show this end rather than the one asked for.
   */
  prr_end_time: number
  created_at: number
}

export interface OpenedCard {
  omr_member_card_num: string
  omr_member_name: string
  omr_member_mobile: string
  omr_amount: number | string
  created_at: number
}

export interface GuidedBill {
  sc_invoiceCode: string
  rcr_consume_type_name: string
  rcr_member_name: string
  rcr_member_card_num: string
  rcr_amount: number | string
  /** What was due, and what was paid. */
  rcr_handle_amount: number | string
  sc_realMoneyCount?: number | string
  created_at: number
}

/** What a period was settled with, as it is now: it may have been settled anew. */
type SettledIn = { settlement?: Settlement }

type NameQuery = { name?: string; page?: number; pSize?: number }
type StaffQuery = NameQuery & { position_id?: Id }
/**
 * `user_id` is the one required field, so records are read for one person at a time; leaving out
 * the times sets no bounds in the query.
 */
type RecordQuery = { member?: string; user_id: Id; startTime?: Id; endTime?: Id; page?: number; pSize?: number }
type BillQuery = RecordQuery & { searchSerm?: string; consumeTypeData?: string; memberText?: string }

/**
 * `info` can be null, so a form needs starting values of its own before it calls setItemData.
 */
export const getItemData = get<void, { info: RewardSettings | null; serviceData: { value: string; lable: string }[] }>('v3/reward-config/get-config')
export const setItemData = change<RewardSettings>('v3/reward-config/set-config')
export const getPositionData = get<NameQuery, Paged<Position>>('v3/reward-position')
export const getAllPositionData = getAll<void, Position>('v3/reward-position/all-data')
export const getPositionItem = view<Position>('v3/reward-position/view')
/** Settles a period for everyone in a position, as far as it is over. */
export const setRecord = post<{ startTime: Id; endTime: Id; position_id: Id }, Pick<Settlement, 'prr_end_time'>>('v3/reward-record/setrecord')
export const setPositionData = save<Partial<Position>>('v3/reward-position/')
export const delPositionData = removeAll('v3/reward-position/deleteall')
export const getRewardUser = get('v3/reward-user/verify')
export const getRewardRecord = ask('v3/reward-label/userrecord')
export const getRewardCheckRecord = get('v3/reward-record/recordlists')
export const getRewardComment = get('v3/comment/invoice-comment')
export const setRewardComment = post('v3/comment/set-comment')
export const getCommentRecord = get('v3/comment/get-comment-list')
export const getData = get<NameQuery, Paged<Label>>('v3/reward-label')
/**
 * The label comes wrapped in `labelItem` with its staff in `userData`. setData wants the label's
 * fields at the top level and the staff as `rewardBindUser`, so the answer has to be unpacked
 * before it is saved.
 */
export const getItem = view<{ labelItem: Label; userData: LabelUser[] }>('v3/reward-label/view')
export const setData = save<Partial<Label> & { rewardBindUser?: LabelUser[] }>('v3/reward-label/')
export const delData = removeAll('v3/reward-label/deleteall')
export const getGoodsLabel = ask('v3/reward-label/goodslabel')
export const setGoodsLabel = change('v3/reward-label/setgoods')
export const getGoodsConsume = ask('v3/reward-label/getgoods')
export const getUserLabelList = ask<StaffQuery, Paged<LabelUserTotals>>('v3/reward-label/userlist')
/**
 * Shares its path with getRewardRecord but types the query and the rows. The person is `userId`
 * here, not `user_id` as in RecordQuery.
 */
export const getUserLabelRecord = ask<NameQuery & { userId: Id; startTime?: Id; endTime?: Id }, Paged<LabelRecord>>('v3/reward-label/userrecord')
export const getLabelCheck = get<void>('v3/reward-label/labelcheck')
/**
 * Same path as getRewardCheckRecord, with the filter and the rows typed.
 */
export const getRecordList = get<{ memberText?: string; page?: number; pSize?: number }, Paged<Settlement>>('v3/reward-record/recordlists')
export const getUser = get<StaffQuery & { selectStoreData?: Id[] }, Paged<Staff>>('v3/reward-user')
export const getUserItem = view<Staff>('v3/reward-user/view')
export const setUserData = save<Partial<Staff>>('v3/reward-user/')
export const delUserData = removeAll('v3/reward-user/deleteall')
/**
 * The page and the optional `settlement` arrive in one object, so read the rows even when no
 * settlement is there.
 */
export const openCardRecord = get<RecordQuery, Paged<OpenedCard> & SettledIn>('v3/reward-record')
export const consumRecord = get<BillQuery, Paged<GuidedBill> & SettledIn>('v3/reward-record/consum')
export const getUserList = ask<StaffQuery, Paged<Staff>>('v3/reward-user/userlist')
/**
 * Unpaged and typed with id and name only; use getUser or getUserItem where a phone or position is
 * needed.
 */
export const getAllStaff = getAll<{ consumeType?: string }, Pick<Staff, 'id' | 'pru_name'>>('v3/reward-user/all-data')
/**
 * Lists accounts rather than staff, so an id from here belongs in `pru_user_id`.
 */
export const getUserDataLists = getAll<{ name?: string }, Account>('v3/reward-user/lists')
