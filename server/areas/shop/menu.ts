/*
 * Keeps the app's menu in constant tables and builds from them what the app is given: the bottom
 * menu, the first quick menu of an account and the rights by page. Entries are short tuples in the
 * tables and become objects when a function is called, so callers get new menu objects each time.
 * Marks tie the parts together: the quick menu looks entries up by them, and the rights use them
 * as keys.
 */
import type { AuthData, MenuEntry, RoleMenu } from '#store/jwt.ts'

// mark (the name of a route), icon, name
type Entry = [mark: string, icon: string, name: string]

/**
 * Group names are the keys, and `Object.entries` returns such keys in the order written, so moving
 * a group or an entry here moves it in the menu too. A mark should stand only once in this table
 * and `members` together, because `firstQuickMenu` takes all entries that carry it and would show
 * a repeated one twice. Icons may repeat, as `settings` and `list_alt` do, since nothing is looked
 * up by them.
 */
const applications: Record<string, Entry[]> = {
  收银服务: [
    ['consume', 'shopping_cart', '消费收银'],
    ['quickConsume', 'bolt', '快速消费'],
    ['rechargemoney', 'account_balance_wallet', '会员充值'],
    ['deductMoney', 'money_off', '储值扣费'],
    ['deductPoint', 'stars', '积分操作'],
    ['addCount', 'exposure_plus_1', '增加计次'],
    ['addGroupCount', 'library_add', '套餐充次'],
    ['deductCount', 'confirmation_number', '计次消费'],
    ['countCheck', 'fact_check', '次卡核销'],
    ['addDuration', 'more_time', '增加计时'],
    ['addGroupDuration', 'timelapse', '套餐充时'],
    ['deductDuration', 'timer', '计时消费'],
    ['oilConsume', 'local_gas_station', '油品收银'],
    ['memberInfo', 'person_search', '会员信息'],
  ],
  单据报表: [
    ['invoiceManage', 'receipt_long', '单据列表'],
    ['chartsService', 'insights', '业务消费'],
    ['chartsGoods', 'bar_chart', '商品销售'],
    ['chartsRechargeMoney', 'savings', '会员充值'],
    ['chartsConsumeBalance', 'trending_down', '储值消费'],
    ['chartsGiveBalance', 'card_giftcard', '储值赠送'],
    ['chartsAddIntegral', 'add_chart', '获得积分'],
    ['chartsConsumeIntegral', 'star_half', '积分消费'],
    ['chartsAddCount', 'playlist_add', '会员充次'],
    ['chartsDeductCount', 'playlist_remove', '会员扣次'],
    ['chartsAddTiming', 'history_toggle_off', '会员充时'],
    ['chartsDeductTiming', 'hourglass_bottom', '会员扣时'],
  ],
  餐饮: [
    ['consumeOrder', 'table_restaurant', '堂食点单'],
    ['fastFoodAddOrder', 'lunch_dining', '快餐点单'],
    ['cyPaihaoManage', 'format_list_numbered', '排号管理'],
    ['cyPaihaoSet', 'tune', '排号设置'],
    ['cyReserveCalendar', 'calendar_month', '订桌日历'],
    ['cyReserveManage', 'event_note', '订桌列表'],
    ['cyReserveSet', 'edit_calendar', '订桌设置'],
  ],
  服务预约: [
    ['reserveManageCalendar', 'event', '预约管理'],
    ['reserveManageRecord', 'event_available', '预约记录'],
    ['reserveManageSet', 'settings', '预约设置'],
    ['reserveManage', 'touch_app', '一键预约'],
    ['commentRecordManage', 'rate_review', '评价记录'],
    ['commentChart', 'reviews', '评价统计'],
    ['commentConfig', 'rule', '评价设置'],
    ['patternArticle', 'article', '文章列表'],
    ['patternTag', 'label', '文章分类'],
  ],
  员工绩效: [
    ['rewardPosition', 'work', '职位管理'],
    ['rewardUserManage', 'badge', '员工管理'],
    ['rewardRecordManage', 'leaderboard', '绩效汇总'],
    ['labelSet', 'sell', '绩效标签'],
    ['labelRecord', 'list_alt', '绩效记录'],
    ['rewardConfig', 'settings_suggest', '绩效设置'],
  ],
  优惠券: [
    ['qvcouponManage', 'local_activity', '优惠券管理'],
    ['qvcouponCheck', 'task_alt', '卡券核销'],
    ['qvcouponRecord', 'history', '使用记录'],
  ],
  积分商城: [
    ['jfmallExchange', 'redeem', '积分兑换'],
    ['jfmallGoods', 'storefront', '商城商品'],
    ['jforder', 'list_alt', '积分订单'],
    ['memberJfmallRecord', 'assignment_ind', '商城订单'],
    ['jfmallAd', 'campaign', '商城广告'],
    ['jfmallSetting', 'settings', '商城设置'],
  ],
  微信商城: [
    ['wxmallGoods', 'shopping_bag', '商城商品'],
    ['wxorder', 'local_shipping', '商城订单'],
    ['wxmallAd', 'view_carousel', '商城广告'],
    ['wxmallSetting', 'settings', '商城设置'],
  ],
  会员营销: [
    ['paidreg', 'card_membership', '开卡营销'],
    ['zzyxConfig', 'send', '转赠设置'],
    ['zzyxRecordManage', 'move_up', '转赠记录'],
    ['mezsConfig', 'card_giftcard', '满额赠送'],
    ['mezsPayRecord', 'receipt', '赠送单据'],
    ['kmjhManage', 'vpn_key', '卡密营销'],
    ['hyryxRule', 'cake', '会员日规则'],
    ['hyryxRecord', 'event_repeat', '会员日记录'],
    ['hyryxCharts', 'query_stats', '会员日报表'],
    ['checkinManage', 'how_to_reg', '签到规则'],
    ['checkinRecord', 'checklist', '签到记录'],
    ['zfkManage', 'family_restroom', '主副卡'],
    ['zfkManageRecord', 'format_list_bulleted', '主副卡记录'],
  ],
  分销: [
    ['fxzxMember', 'groups', '分销商'],
    ['fxzxLevelManage', 'military_tech', '分销等级'],
    ['fxzxGoodsManage', 'inventory', '分销商品'],
    ['fxzxOrderManage', 'list_alt', '分销订单'],
    ['fxzxTakeManage', 'payments', '分销提现'],
    ['fxzxChartsManage', 'pie_chart', '分销报表'],
    ['fxzxtConfig', 'settings', '分销设置'],
  ],
  分佣: [
    ['marketMemberManage', 'group', '分佣商'],
    ['marketLevelManage', 'military_tech', '分佣等级'],
    ['marketPackage', 'inventory_2', '分佣权益'],
    ['marketOrderManage', 'list_alt', '分佣订单'],
    ['marketTake', 'payments', '分佣提现'],
    ['marketConfig', 'settings', '分佣设置'],
  ],
  合伙人: [
    ['partnerManage', 'handshake', '会员合伙人'],
    ['partnerStaffList', 'badge', '员工合伙人'],
    ['partnerManageList', 'diversity_3', '股东合伙人'],
    ['partnerManageWait', 'pending_actions', '待审核'],
    ['partnerLevelSet', 'military_tech', '合伙人等级'],
    ['partnerRecord', 'receipt', '付费订单'],
    ['partnerOrderManage', 'request_quote', '分红订单'],
    ['partnerTakeManage', 'payments', '提现管理'],
    ['partnerConfig', 'settings', '合伙人设置'],
  ],
  更多服务: [
    ['hyjc', 'luggage', '会员寄存'],
    ['memberRecordList', 'support_agent', '售后日志'],
    ['receiptManageIndex', 'description', '开票'],
    ['receiptManageRecord', 'history_edu', '开票历史'],
    ['openRecord', 'fact_check', '已开票单据'],
    ['receiptTitleManage', 'subtitles', '抬头管理'],
    ['collectQrocde', 'qr_code_2', '收款码'],
    ['collectQuotaManage', 'price_check', '定额收款'],
    ['collectPaySet', 'settings', '收款码设置'],
    ['speaker', 'volume_up', '语音播报'],
    ['cloudprinter', 'print', '打印机'],
    ['printerTemplate', 'receipt', '打印模板'],
  ],
}

/**
 * Has the same form as `applications` but stands behind a bottom entry of its own.
 * `firstQuickMenu` doesn't search this table, so a mark from here, put into its list, would yield
 * nothing and raise no error.
 */
const stock: Record<string, Entry[]> = {
  商品管理: [
    ['goodsManage', 'inventory_2', '商品列表'],
    ['goodsType', 'category', '商品分类'],
    ['goodsUnit', 'straighten', '计量单位'],
    ['goodsTag', 'sell', '商品标签'],
    ['goodsPackage', 'layers', '商品套餐'],
    ['goodsCount', 'confirmation_number', '充次套餐'],
    ['goodsTiming', 'timer', '充时套餐'],
    ['goodsRecycle', 'delete_outline', '商品回收站'],
  ],
  采购: [
    ['erpIn', 'add_shopping_cart', '购货'],
    ['erpReturnInvoice', 'assignment_return', '购货退货'],
    ['erpSupplier', 'local_shipping', '供应商'],
    ['erpSupplierType', 'account_tree', '供应商分类'],
    ['erpPayment', 'payments', '付款记录'],
  ],
  销售: [
    ['erpSales', 'point_of_sale', '销货'],
    ['erpSalesOutList', 'assignment_return', '销货退货'],
    ['erpClient', 'contacts', '客户管理'],
    ['erpClientGroup', 'groups', '客户分组'],
    ['erpRepayment', 'request_quote', '收款单'],
  ],
  库存: [
    ['erpNumber', 'inventory', '库存管理'],
    ['erpDepot', 'warehouse', '仓库管理'],
    ['erpEditDepotTurn', 'swap_horiz', '仓库调拨'],
    ['erpChangeList', 'fact_check', '库存盘点'],
    ['erpWarning', 'notification_important', '库存预警'],
    ['erpSummary', 'summarize', '统计汇总'],
  ],
}

/**
 * A flat list without groups, which is why `roleMenu` passes it to `shown` directly and not
 * through `groups`. Two of its marks, `memberList` and `addMember`, are also part of the first
 * quick menu, so renaming them here means renaming them there.
 */
const members: Entry[] = [
  ['memberList', 'people', '会员列表'],
  ['addMember', 'person_add', '代客开卡'],
  ['memberCardLevel', 'workspace_premium', '会员等级'],
  ['memberTagList', 'label', '会员标签'],
  ['tagCount', 'donut_small', '标签统计'],
  ['expiredMember', 'event_busy', '过期会员'],
  ['notRegMember', 'person_off', '未激活会员'],
  ['memberRecycle', 'delete_outline', '会员回收站'],
  ['memberReg', 'qr_code_2', '开卡码'],
  ['memberKmdj', 'key', '卡密登记'],
]

/**
 * The position in the tuple decides the field: mark, icon, name. Two of them swapped would still
 * type-check, as all three are strings. `['memberKmdj', 'key', '卡密登记']` becomes an object with
 * mark `memberKmdj` and icon `key`.
 */
const shown = (entries: Entry[]): MenuEntry[] => entries.map(([mark, icon, name]) => ({ mark, icon, name }))
/**
 * The key of the table becomes the name of the group. A group has neither mark nor icon, just a
 * name and its children, so it can't be found by a mark the way an entry can.
 */
const groups = (table: Record<string, Entry[]>) => Object.entries(table).map(([name, entries]) => ({ name, children: shown(entries) }))

/** The bottom menu, with what stands behind its entries. The app shows those that it has pages for. */
export function roleMenu(): RoleMenu[] {
  // The first and the last entry have no children. The first four marks return in `rights` with
  // `view`, while `moblieMyCate` has its own list of functions there. A mark changed here has to
  // be changed there as well, or the menu and the rights no longer speak of the same page.
  return [
    { mark: 'manageIndex', icon: 'home', name: '首页' },
    { mark: 'memberCate', icon: 'people', name: '会员', children: shown(members) },
    { mark: 'allApply', icon: 'apps', name: '应用', children: groups(applications) },
    { mark: 'erpCate', icon: 'inventory_2', name: '库管', children: groups(stock) },
    { mark: 'moblieMyCate', icon: 'person', name: '我的' },
  ]
}

/** What a new account finds on its home page. */
export function firstQuickMenu() {
  // The order of this list is the order of the quick menu, wherever the entries stand in the
  // tables.
  const marks = ['consume', 'rechargemoney', 'quickConsume', 'memberList', 'addMember', 'countCheck']
  // Searching once for each mark keeps that order; filtering the joined tables once would give the
  // order of the tables, with `quickConsume` ahead of `rechargemoney`. Four marks come from
  // `applications`, `memberList` and `addMember` from `members`. A mark that is found nowhere
  // gives an empty array, which `flatMap` drops, so a misspelt one makes the menu shorter without
  // an error.
  return marks.flatMap((mark) => shown([...Object.values(applications).flat(), ...members].filter((entry) => entry[0] === mark)))
}

/** The functions that a page tests before it offers them. */
const functions: Record<string, string[]> = {
  moblieMyCate: ['cache', 'password', 'baseSetting', 'integralSetting', 'fixedAmount', 'storeNews', 'rechargePackage'],
  countCheck: ['settle'],
  erpSupplierType: ['typeAdd', 'typeEdit', 'typeDel'],
  erpBuyPay: ['save'],
  erpOtherPay: ['save'],
  erpPayment: ['addIn', 'addOther'],
  erpSalesGoods: ['select', 'save'],
  erpSalesPay: ['save'],
  erpChangeEdit: ['select', 'save'],
  hyjc: ['addRecord', 'addType', 'record', 'type'],
  storenews: ['add', 'edit', 'del'],
}

/** What a manager may do. A page that tests nothing needs no more than one mark. */
export function rights(): AuthData {
  // Four pages get `['view']`, and the table of functions is laid over them. A page named in both
  // would keep only its functions and lose `view`; at present no name is in both. The spread
  // copies the object but not the arrays in `functions`, so these are shared between calls:
  // whoever changes one changes it for later callers too.
  return { ...Object.fromEntries(['manageIndex', 'memberCate', 'allApply', 'erpCate'].map((page) => [page, ['view']])), ...functions }
}
