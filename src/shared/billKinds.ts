/** What the kinds of customers' bills are called, in the order in which lists offer them. */
export const billKinds = {
  consume: '消费收银',
  quickConsume: '快速消费',
  addCount: '增加计次',
  addGroupCount: '套餐充次',
  rechargeMoney: '会员充值',
  addDuration: '增加计时',
  addGroupDuration: '套餐充时',
  memberUpgrade: '付费开卡',
  wxmall: '会员商城',
  jfmall: '积分商城',
  Paidreg: '开卡营销',
  Kmjh: '卡密营销',
  Market: '分佣营销',
  checkin: '签到营销',
  bmtk: '报名拓客营销',
  returnGoods: '顾客退货',
  oilConsume: '油品收银',
  consumeorder: '堂食点单',
  fastfood: '快餐点单',
  deductCount: '计次消费',
  deductDuration: '计时消费',
  deductMoney: '储值扣费',
  addPoints: '增加积分',
  deductPoint: '扣除积分',
  instalment: '充值分期赠送',
  couponCheck: '卡券核销',
  take: '佣金提现',
  partnerPay: '合伙人升级',
}

export type BillKind = keyof typeof billKinds

/** Those that the report of business compares. */
export const businessKinds = ['consume', 'quickConsume', 'rechargeMoney', 'addCount', 'addGroupCount', 'addDuration', 'addGroupDuration'] as const satisfies BillKind[]
