// What the forms of goods have in common.
import { watch } from 'vue'
import { mnemonicCode } from '#shared/initials.ts'
import { notify } from '#base/notify.ts'
import { amount, required } from '#blocks/form.ts'
import type { Goods } from '#store/goodsManage.ts'

type Named = Pick<Goods, 'goo_name' | 'goo_nick' | 'goo_pinYin'>

const nickname = (name: string) => Array.from(name).slice(0, 6).join('')

/** The short name and the code of goods follow their name until they are written otherwise. */
export function useNames(form: { record: Named }) {
  watch(() => form.record?.goo_name, (name = '', before) => {
    if (before === undefined) return
    const { record } = form
    if (record.goo_nick === nickname(before)) record.goo_nick = nickname(name)
    if (record.goo_pinYin === mnemonicCode(before)) record.goo_pinYin = mnemonicCode(name)
  })

  return {
    generateNames() {
      const { goo_name: name } = form.record
      if (name) Object.assign(form.record, { goo_nick: nickname(name), goo_pinYin: mnemonicCode(name) })
      else notify.fail('错误', '商品名称未填写！')
    },
  }
}

/** A bar code for what has none of its own. */
export const newCode = () => String(Date.now())

export const priceRules = (name: string) => [required(`请输入${name}`), amount(`${name}为非负两位以内小数`)]
