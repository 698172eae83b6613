/*
 * Checks mnemonicCode with a character for each initial, full-width letters, dropped brackets and
 * the cut after six.
 */
import { expect, test } from 'vitest'
import { mnemonicCode } from './initials.ts'

test.each([
  ['桂花乌龙', 'GHWL'], ['手剥山核桃', 'SBSHT'], ['啊八擦搭鹅发', 'ABCDEF'], ['噶哈鸡卡拉妈', 'GHJKLM'], ['拿哦怕七然撒', 'NOPQRS'], ['他挖西压杂', 'TWXYZ'],
  ['茶（Ａ款） 500毫升', 'CAK500'], ['', ''],
])('%s has the code %s', (name, code) => expect(mnemonicCode(name)).toBe(code))
