/*
 * Puts a dozen everyday goods into the library shared by the stores, with pictures drawn on the
 * spot.
 */
import type { Shape } from '../kit/drawings.ts'
import type { Writer } from '../kit/writer.ts'

/**
 * The last digit of a code is the EAN-13 check digit, so a new code can't just be made up. For
 * 690000000001, the digits in odd places add up to 6 and those in even places to 10; 6 + 3 × 10 is
 * 36, and 4 are missing to the next ten.
 */
const goods: [code: string, name: string, note: string, shape: Shape, tile: string, colour: string][] = [
  ['6900000000014', '天然矿泉水 550毫升', '饮用天然矿泉水，常温保存', 'bottle', '#7fb2cf', '#3a7ca5'],
  ['6900000000021', '无糖气泡水 青柠味 480毫升', '0糖0脂，冷藏后更清爽', 'bottle', '#9cc58a', '#5d9440'],
  ['6900000000038', '鲜榨橙汁 300毫升', '开瓶后请冷藏，24小时内饮用', 'bottle', '#e6a95a', '#d97b1f'],
  ['6900000000045', '纯牛奶 250毫升', '每100毫升含蛋白质3.6克', 'box', '#8fb0d6', '#3f6fa8'],
  ['6900000000052', '原味酸奶 200克', '2至6摄氏度冷藏', 'cup', '#b9a7d1', '#7c62a3'],
  ['6900000000069', '全麦苏打饼干 400克', '独立小包，含全麦粉30%', 'box', '#cfa56e', '#a8702f'],
  ['6900000000076', '混合坚果 每日装 25克', '核桃、腰果、蔓越莓', 'jar', '#b8977a', '#8a5f3c'],
  ['6900000000083', '薄荷糖 45克', '清凉不粘牙', 'tin', '#8cc7b5', '#3f9b82'],
  ['6900000000090', '即食燕麦片 700克', '热水冲泡三分钟', 'tin', '#d8bd86', '#b08a3c'],
  ['6900000000106', '土蜂蜜 500克', '低温结晶属正常现象', 'jar', '#e3b24f', '#b97a12'],
  ['6900000000113', '抽取式面巾纸 3层 120抽', '原生木浆', 'box', '#a9c1c9', '#5f8592'],
  ['6900000000120', '五号碱性电池 4粒装', '适用于遥控器、玩具', 'box', '#a3a8b3', '#4f5768'],
]

/** What the platform's library knows by its bar codes. */
export function addLibrary({ shared, picture }: Writer) {
  for (const [code, name, note, shape, tile, colour] of goods) {
    // The picture among the details is the cover with its two colours exchanged.
    shared('libraryGoods', { code, name, note, cover: picture(shape, tile, colour), details: [picture(shape, colour, tile)] })
  }
}
