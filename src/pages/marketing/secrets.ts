/**
 * Pairs the two numeric secret types with labels for choosing.
 */
export const secretTypes = [{ value: 1, label: '卡密充值' }, { value: 2, label: '卡密激活' }]
