const collator = new Intl.Collator('zh-Hans-CN-u-co-pinyin')
/** The first character of each initial in the order of pinyin; no reading begins with I, U or V. */
const firsts = [...'阿八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥仨他穵夕丫帀']
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ'

function initialOf(character: string) {
  if (/[a-z\d]/i.test(character)) return character
  if (!/\p{Script=Han}/u.test(character)) return ''
  return letters[firsts.findLastIndex((first) => collator.compare(first, character) <= 0)] ?? ''
}

/** The code by which goods are found without typing Chinese, such as GHWL for 桂花乌龙. */
export const mnemonicCode = (name: string) => Array.from(name.normalize('NFKC'), initialOf).join('').slice(0, 6).toUpperCase()
