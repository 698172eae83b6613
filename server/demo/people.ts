/**
 * Makes up people from lists of names, with four or five throws of the dice for each.
 */
const surnames = '王李张刘陈杨黄赵吴周徐孙马朱胡林郭何高罗郑梁谢宋唐许邓冯韩曹曾彭萧蔡潘田董袁于余叶蒋杜苏魏程吕丁沈任姚卢傅钟姜崔谭廖范汪陆金石戴贾韦夏邱方侯邹熊孟秦白江阎薛尹段雷黎史龙陶贺顾毛郝龚邵万钱严武戚'
const women = '婷 雨欣 思琪 佳怡 诗涵 梦洁 晓燕 丽华 静 雪梅 敏 芳 欣怡 雅琴 若曦 子涵 语桐 慧 秀兰 文静 可欣 紫萱 嘉怡 晓彤 海燕 倩 悦 青 素芬 映雪'.split(' ')
const men = '伟 强 子轩 浩然 俊杰 志强 建国 文博 宇航 明 磊 家豪 天宇 思远 晨 国栋 一凡 海涛 振华 鹏飞 凯 睿 泽宇 立群 少峰 佳宁 翔 承志 向阳 乐山'.split(' ')
const nicknames = ['小雨', '阿茶', '早睡早起', '山月', '一颗话梅', '乌龙不加糖', '木木', '晴天', '半日闲', '南瓜', '橙子', '小满', '青团', '云朵', '不吃香菜']

export interface Person {
  name: string
  realName: string
  sex: '1' | '2'
}

/** A person as the dice have it. */
export function person(random: () => number): Person {
  // The dice stay below 1, so the index stays within the list. The surnames are one string, picked
  // by character, so only surnames of one character fit in.
  const pick = <Item>(list: ArrayLike<Item>) => list[Math.floor(random() * list.length)]!
  const sex = random() < 0.62 ? '2' : '1'
  const realName = pick(surnames) + pick(sex === '2' ? women : men)
  return { realName, sex, name: random() < 0.2 ? pick(nicknames) : realName }
}
