// What the forms of goods have in common.
import { watch } from 'vue'
import { mnemonicCode } from '#shared/initials.ts'
import { notify } from '#base/notify.ts'
import { amount, required } from '#blocks/form.ts'
import type { Goods } from '#store/goodsManage.ts'
import type { GoodsTypeNode } from '#store/goodsType.ts'
import type { Id } from '#store/operation.ts'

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

/** The types that take goods: those that are on, and the one that these goods are in. */
export function openTypes(types: readonly GoodsTypeNode[] | undefined, chosen?: Id): GoodsTypeNode[] {
  const holds = ({ id, child }: GoodsTypeNode): boolean => String(id) === String(chosen) || Boolean(child?.some(holds))
  return (types ?? []).filter((type) => Number(type.gt_ifSetStore) !== 2 || holds(type)).map((type) => ({ ...type, child: openTypes(type.child, chosen) }))
}

/** A bar code for what has none of its own. */
export const newCode = () => String(Date.now())

export const priceRules = (name: string) => [required(`请输入${name}`), amount(`${name}为非负两位以内小数`)]
