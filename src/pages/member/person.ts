// What is asked of a member.
export const sexes = [
  { value: '0', label: '未设置' },
  { value: '1', label: '男' },
  { value: '2', label: '女' },
  { value: '3', label: '未知' },
]

export const birthdayKinds = [
  { value: '1', label: '公历' },
  { value: '2', label: '农历' },
]
