import { reactive, shallowRef } from 'vue'
import { notify } from '#base/notify.ts'
import { inTime, type Texts } from '#blocks/call.ts'
import { confirm, type Question } from '#blocks/confirm.ts'
import type { PickedGoods } from '#blocks/goods.ts'
import { keepsNumbers } from '#blocks/once.ts'
import { pickGoods } from '#blocks/pickers.ts'
import { useServerCart, type CartOptions } from '#components/till/serverCart.ts'
import type { Id, Reply } from '#store/operation.ts'

export interface DraftRow {
  id: Id
  eb_goodsName: string
  eb_specificationName?: string
  eb_goods_code: string
  eb_goodsCashAmount?: number | string
}

interface Scanned {
  turn: number
  code: string
  added: Promise<unknown>
  isThere: boolean
}

interface Options<Row> extends CartOptions<Row, Row[]> {
  /** Adds goods by their bar code or as picked. Gives how many. */
  add: (goods: { goodsCode: string } | PickedGoods[]) => Promise<Reply<number>>
  added?: Texts<number>
  /** Reads the goods to choose from, where they aren't all on sale. */
  offered?: NonNullable<Parameters<typeof pickGoods>[0]>['offered']
  remove: (id: Id) => Promise<Reply>
  removed?: Texts
  /** Removes all lines, which have these ids. */
  clear: (ids: Id[]) => Promise<Reply>
  cleared?: Texts
  /** The field that holds how many of the goods there are. */
  quantity: keyof Row
  /** What is kept of a line when somebody types how many there are, if not that number. */
  counted?: (row: Row, quantity: number) => Partial<Row>
  /** What a line still lacks. */
  lacks?: (row: Row) => string | false
}

export type Draft<Row extends DraftRow = any> = ReturnType<typeof useDraft<Row>>

/** The lines of a document that is being written. They wait on the server until it is made. */
export function useDraft<Row extends DraftRow>({
  add, added, offered, remove, removed, clear, cleared, quantity, counted = (_, number) => ({ [quantity]: number } as Partial<Row>), lacks, ...options
}: Options<Row>) {
  const cart = useServerCart<Row>(options)
  cart.load()

  const addGoods = (goods: { goodsCode: string } | PickedGoods[]) =>
    cart.change(add, goods, { title: 'goodsCode' in goods ? `添加失败 ${goods.goodsCode}` : '添加失败', done: ({ data }) => `成功添加${data}条商品`, ...added })

  /** What was added by its code last. */
  const scanned = shallowRef<Scanned>()
  /** Until what was typed for goods that are still on their way can be sent. What follows waits for it. */
  let typed: Promise<unknown> = Promise.resolve()
  const rowOf = (code: string) => cart.rows.find((row) => row.eb_goods_code === code)

  /** The document may have been made without an answer. The next try must ask for the same, whatever the server still has of the draft. */
  let isOpen = false

  /** Saves how many there are, or keeps it until the document is made. */
  const count = (row: Row, number: number) => options.save ? cart.edit(row, counted(row, number)) : cart.keep(row, counted(row, number))

  const contents = () => JSON.stringify(cart.rows.map((row) => [row.id, Number(row[quantity]), Number(row.eb_goodsCashAmount)]))

  /** The line that kept the document from being made. */
  const incomplete = shallowRef<{ id: Id }>()

  return {
    cart,
    count,
    incomplete,
    choose: () => pickGoods({ kinds: [1], offered, take: async (goods) => Boolean(await addGoods(goods)) }),

    addCode(code: string) {
      const added = typed.then(() => addGoods({ goodsCode: code }))
      const scan = reactive({ turn: (scanned.value?.turn ?? 0) + 1, code, added, isThere: false })
      added.then((reply) => (scan.isThere = Boolean(reply)))
      scanned.value = scan
    },

    /** What was added by its code last, with its line and how many it says; nothing once the line is gone. */
    get scanned() {
      const scan = scanned.value
      const row = scan?.isThere ? rowOf(scan.code) : undefined
      return scan && (row || !scan.isThere || cart.state === 'failed') ? { scan, row, quantity: row?.[quantity] as number | string | undefined } : undefined
    },

    /** Says how many of the goods there are that were scanned. */
    setQuantity: ({ code, added }: Scanned, number: number) => typed = added.then(async (isAdded) => {
      // The line is there, but was not read.
      if (isAdded && !rowOf(code)) await cart.isWhole()
      const row = rowOf(code)
      if (row) void count(row, number)
      else if (isAdded) notify.fail('注意', `${code} 的数量没有保存，请重新输入`)
    }),

    /** Gives true when the line is gone. */
    async remove({ id, eb_goodsName }: Row) {
      if (!await confirm({ title: '确定', message: `删除名称为 "${eb_goodsName}"的商品吗？`, danger: true })) return false
      return Boolean(await cart.change(remove, id, { done: '成功删除商品!', ...removed }))
    },

    /** Gives true when all are gone. */
    clear: async (question: Question) =>
      await confirm({ danger: true, ...question }) && Boolean(await cart.change(clear, cart.rows.map(({ id }) => id), { done: '清空成功', ...cleared })),

    /** Asks whether to make the document, once all of it is there. */
    async ask(question: () => Question) {
      await typed
      if (!await cart.isWhole()) return false
      // Somebody else may write on the same document.
      const shown = contents()
      if (!isOpen) await cart.load()
      if (!await cart.isWhole()) return false
      if (contents() !== shown) return void notify.fail('注意', '清单已变化，请核对后再提交')
      if (!cart.rows.length) return void notify.fail('注意', '请选择商品！')
      const row = cart.rows.find((row) => lacks?.(row))
      if (!row) return confirm(question())
      notify.fail('注意', `${row.eb_goodsName}：${lacks!(row)}`)
      incomplete.value = { id: row.id }
    },

    /** Makes the document. After a refusal, shows which lines are still there. */
    make(request: Promise<Reply>) {
      const made = inTime(request)
      made.then(({ code }) => code === 200, () => undefined).then((isMade) => {
        isOpen = isMade === undefined && keepsNumbers()
        if (!isMade && !isOpen) cart.load()
      })
      return made
    },
  }
}
