import { reactive, shallowRef, watch } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { now } from '#base/clock.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import type { Scan } from '#base/storage.ts'
import { inTime, isInDoubt, type Texts } from '#blocks/call.ts'
import { confirm, type Question } from '#blocks/confirm.ts'
import { goodsName, type PickedGoods } from '#blocks/goods.ts'
import { lostText } from '#blocks/once.ts'
import { pickGoods } from '#blocks/pickers.ts'
import { useServerCart, type CartOptions } from '#components/till/serverCart.ts'
import type { Id, Recount, Reply } from '#store/operation.ts'
import { nameOfCode } from './nameOfCode.ts'
import { useScans } from './scans.ts'

export interface DraftRow {
  id: Id
  eb_goodsName: string
  eb_specificationName?: string
  eb_goods_code?: string
  eb_goodsCashAmount?: number | string
  depot_id?: Id
}

/** What was scanned last. */
interface Scanned {
  turn: number
  code: string
  /** Of its request. */
  number: string
  /** How many there are of it this time, and were before. */
  quantity?: number
  before?: number
  added?: Promise<boolean>
  /** Its line has been seen. */
  isThere: boolean
  isRefused: boolean
  /** Somebody has said how many there are. */
  isCounted?: boolean
  /** The server has that number, or the one before. */
  isSaved?: boolean
  depot?: Id
}

export interface ScannedGoods {
  goodsCode: string
  /** How many more there are than was said before; one was read without it. */
  more?: number
  /** When that was typed, by the server's clock: what is sold while it is on its way was still there. */
  countedAt?: number
  /** It puts right what was said before: not once somebody has made the document of that. */
  corrects?: boolean
  depot_id?: Id
}

interface Options<Row> extends CartOptions<Row, Row[]> {
  saved?: Texts
  /** Which draft it is: what was scanned without a connection waits for this one. */
  name: () => string
  /** Adds goods by their bar code or as picked. Gives how many. */
  add: (goods: ScannedGoods | PickedGoods[]) => Promise<Reply<number | null>>
  /** The depot in which one scans, empty for all: one may be in another when there is a connection again. */
  depot?: () => Id | undefined
  /** Reads the goods to choose from, where they aren't all on sale. */
  offered?: NonNullable<Parameters<typeof pickGoods>[0]>['offered']
  remove: (id: Id) => Promise<Reply>
  /** Removes all lines, which have these ids. */
  clear: (ids: Id[]) => Promise<Reply>
  /** The field that holds how many of the goods there are. */
  quantity: keyof Row
  /** What reading a code says: that there is one more, or only which goods one is about to count. */
  one?: 1 | 0
  /** What is kept of a line when somebody says how many there are, if not that number; and when that was typed, if it was. */
  counted?: (row: Row, quantity: number, typedAt?: number) => Partial<Row>
  /** What a line still lacks. */
  lacks?: (row: Row) => string | false
}

/** Not every server says how many. */
const addedText = ({ data }: { data: number | null }) => data ? `成功添加${data}条商品` : '添加成功'

export type Draft<Row extends DraftRow = any> = ReturnType<typeof useDraft<Row>>

/** The lines of a document that is being written. They wait on the server until it is made. */
export function useDraft<Row extends DraftRow>({
  name, add, depot, offered, remove, clear, quantity, one = 1, counted = (_, number) => ({ [quantity]: number } as Partial<Row>), lacks, saved, ...options
}: Options<Row>) {
  const cart = useServerCart<Row>({ ...options, quantity, code: 'eb_goods_code', saved: ({ eb_goodsName }) => ({ title: `${eb_goodsName} 修改失败`, ...saved }) })
  cart.load().then(saveLost)

  /** Now there is a connection again. */
  function saveLost() {
    for (const row of cart.lostRows) void cart.edit(row, {})
  }

  const scans = useScans(name)

  /** The line that goods were scanned for. A colleague may count the same goods in another depot, or without one. */
  function lineOf({ code, depot }: Pick<Scan, 'code' | 'depot'>) {
    const isThere = (row?: Row) => depot === undefined || String(row?.depot_id ?? '') === String(depot)
    const row = cart.rowOf(code)
    return isThere(row) ? row : cart.rows.find((each) => each.eb_goods_code === code && isThere(each)) ?? row
  }

  /** The depot in which each code was scanned last, for a server that isn't told. */
  const places = new Map<string, Id | undefined>()

  /** The goods themselves stay, as they were read before the number was typed. */
  async function tellRefused(scan: Scan, reason: string) {
    await cart.settled()
    const { code } = scan
    const row = lineOf(scan) ?? await rowNamedAs(code)
    notify.fail(row ? `${goodsName(row.eb_goodsName, row.eb_specificationName)} 数量没有修改，仍为${formatAmount(row[quantity])}` : `${code} 数量没有保存`, reason)
  }

  /** What follows from a refusal, by the number of the request: it may come only when that is sent again. */
  const refusals = new Map<string, () => boolean>()

  /** Gives true when it was added. The user hears of a refusal, unless `refused` says that it is no news. */
  async function send(scan: Scan, refused = refusals.get(scan.number) ?? (() => true)) {
    refusals.set(scan.number, refused)
    const { code: goodsCode, more, corrects, depot: depot_id, at } = scan
    const title = `添加失败 ${goodsCode}`
    places.set(goodsCode, depot_id)
    const request = () => scans.send(scan, () =>
      add({ goodsCode, ...(more !== undefined && { more, countedAt: at }), ...(corrects && { corrects }), ...(depot_id !== undefined && { depot_id }) }))
    const reply = await cart.put(goodsCode, request, {
      title,
      lost: keepsNumbers() ? '没有收到服务器的回答。已记在本机，请稍后点“重新发送”，不用再扫' : lostText(),
      done: more === undefined ? addedText : undefined,
      onRefused(reason) {
        if (!refused()) return
        if (more === undefined) notify.fail(title, reason)
        else void tellRefused(scan, reason)
      },
    })
    if (reply) refusals.delete(scan.number)
    if (reply && more !== undefined && scanned.value?.code === goodsCode) scanned.value.isSaved = true
    await cart.settled()
    if (reply) saveLost()
    return Boolean(reply)
  }

  /** What was added by its code last. */
  const scanned = shallowRef<Scanned>()
  /** Until what was typed for goods that are still on their way can be sent. What follows waits for it. */
  let typed: Promise<unknown> = Promise.resolve()

  /** Adds to a line what was typed for its code. */
  async function raise(code: string, more: number, typedAt = now()) {
    // The line is there, but was not read.
    if (!cart.rowOf(code)) await cart.isWhole()
    const row = cart.rowOf(code) ?? await rowNamedAs(code)
    if (row) void write(row, counted(row, formatAmount(formatAmount(row[quantity]) + more), typedAt))
    else notify.fail('注意', `${code} 的数量没有保存，请重新输入`)
  }

  /** For when others have put in something, too. */
  async function rowNamedAs(code: string) {
    const name = await nameOfCode(code)
    return cart.rows.find((row) => goodsName(row.eb_goodsName, row.eb_specificationName) === name)
  }

  /** The document may have been made without an answer. The next try must ask for the same, whatever the server still has of the draft. */
  let isOpen = false

  /** Saves what was changed in a line, or keeps it until the document is made. */
  function write(row: Row, change: Partial<Row>, recount?: Recount) {
    if ('depot_id' in change && isScanned(row)) scanned.value!.depot = change.depot_id
    if (!options.save) return cart.keep(row, change)
    const answer = cart.edit(row, change, recount)
    if (quantity in change) answer?.then((isSaved) => isSaved || (isScanned(row) && readAgain(scanned.value!)))
    return answer
  }

  const contents = () => JSON.stringify(cart.rows.map((row) => [row.id, Number(row[quantity]), Number(row.eb_goodsCashAmount)]))

  /** Somebody else may write on the same document, also while one is asked whether to make it. */
  async function isAsShown() {
    const shown = contents()
    if (!isOpen) await cart.load()
    if (!await cart.isWhole()) return false
    if (contents() === shown) return true
    notify.fail('注意', '清单已变化，请核对后再提交')
    return false
  }

  /** Gives true when the lines are gone. */
  async function drop<Payload extends Id | Id[]>(request: (payload: Payload) => Promise<Reply>, payload: Payload, done: string) {
    const isDone = Boolean(await cart.change(request, payload, { done }))
    if (isDone) {
      cart.forget([payload].flat() as Id[])
      places.clear()
    }
    return isDone
  }

  /** The line that kept the document from being made. */
  const incomplete = shallowRef<{ id: Id }>()

  /** Lines chosen from the list: one each, until somebody has said how many there are. */
  const uncounted = new Set<Id>()

  async function addPicked(goods: PickedGoods[]) {
    const before = new Set(cart.rows.map(({ id }) => id))
    const reply = await cart.change(add, goods, { title: '添加失败', done: addedText })
    for (const { id } of cart.rows) if (!before.has(id)) uncounted.add(id)
    return Boolean(reply)
  }

  /** Whether the line has what was scanned last. */
  const isScanned = (row: Row) => scanned.value && lineOf(scanned.value)?.id === row.id

  /** Until the lines say what the server has, be that only with the next connection. */
  async function linesRead() {
    while (cart.state !== 'ready') await new Promise((resolve) => watch(() => cart.state, resolve, { once: true }))
  }

  /** After a refusal: what is typed next for the goods begins with what their line has by then. */
  async function readAgain(scan: Scanned) {
    await scan.added
    await linesRead()
    const row = lineOf(scan)
    if (row && scan.isThere) scan.quantity = Math.max(0, formatAmount(formatAmount(row[quantity]) - scan.before!))
  }

  /** Only once the goods are there does one know how many there were before: they may have to be sent again. */
  function awaitGoods(scan: Scanned, added: Promise<boolean>) {
    scan.added = added.then(async (isAdded) => {
      // Elsewhere, what was typed meanwhile goes into the line now.
      if (isAdded && keepsNumbers()) await linesRead()
      const row = lineOf(scan)
      scan.isThere = isAdded && Boolean(row)
      // Less than one was left of them.
      const there = formatAmount(row?.[quantity])
      if (isAdded && there && there < one && scan.quantity === one) scan.quantity = there
      // A number that was typed meanwhile may still be to come.
      const arrived = scan.isCounted && !scan.isSaved ? Math.min(one, there) : scan.quantity ?? 0
      scan.before = formatAmount(there - (isAdded ? arrived : 0))
      return isAdded
    })
  }

  /** What was scanned last still says how many there are of it when its line was put right. */
  function follow(row: Row, number: number) {
    if (!isScanned(row)) return
    const scan = scanned.value!
    const pieces = formatAmount((scan.quantity ?? 0) + number - formatAmount(row[quantity]))
    scan.quantity = Math.max(pieces, 0)
    // Less than there was before the scan.
    if (pieces < 0) scan.before = formatAmount((scan.before ?? 0) + pieces)
  }

  return {
    cart,
    write,
    /** Says in a line how many there are in all. */
    count(row: Row, number: number, recount?: Recount, typedAt?: number) {
      follow(row, number)
      uncounted.delete(row.id)
      return write(row, counted(row, number, typedAt), recount)
    },
    /** The depot in which the goods of a line were scanned. */
    scannedIn: ({ eb_goods_code = '' }: Row) => places.get(eb_goods_code),
    incomplete,
    isUncounted: (row: Row) => row[quantity] === undefined || uncounted.has(row.id),
    choose: () => pickGoods({ kinds: [1], offered, take: addPicked }),

    /** What got no answer, with how many there are of each code. */
    get lost() {
      return scans.summary(one)
    },
    sendAgain() {
      for (const lost of scans.again()) {
        const added = keepsNumbers() ? send(lost) : typed.then(() => send(lost))
        const scan = scanned.value
        if (scan?.number === lost.number) awaitGoods(scan, added)
        // Its number may have been in the line all the time.
        else if (lost.more !== undefined && scan?.code === lost.code) added.then((isAdded) => isAdded && awaitGoods(scan, scan.added!))
        if (lost.typed !== undefined) typed = added.then((isAdded) => isAdded ? raise(lost.code, lost.typed!) : undefined)
      }
    },
    dismiss(code: string) {
      scans.dismiss(code)
      // What is typed next would only be added to the number that is gone.
      if (scanned.value?.code === code) scanned.value = undefined
    },

    addCode(code: string) {
      const made = scans.make({ code, depot: depot?.() })
      const scan: Scanned = reactive({
        turn: (scanned.value?.turn ?? 0) + 1, code, number: made.number, quantity: one || undefined, isThere: false, isRefused: false, depot: made.depot,
      })
      const sendIt = () => send(made, () => (scan.isRefused = true))
      awaitGoods(scan, keepsNumbers() ? sendIt() : typed.then(sendIt))
      scanned.value = scan
    },

    /** What was added by its code last, with its line; nothing once the line is gone, or for unknown goods. */
    get scanned() {
      const scan = scanned.value
      const row = scan && lineOf(scan)
      return scan && !scan.isRefused && (row || !scan.isThere) ? { scan, row } : undefined
    },

    /** What was added last, once it was refused. */
    get refused() {
      return scanned.value?.isRefused ? scanned.value : undefined
    },

    /** Says how many of the goods there are that were scanned: in this box, or on this shelf. The shop may have sold some since that was typed. */
    async setQuantity(scan: Scanned, number: number, typedAt = now()) {
      const { code, number: request, added, quantity: before } = scan
      scan.isCounted = true
      if (number === before) return
      const more = formatAmount(number - (before ?? 0))
      scan.quantity = number
      if (keepsNumbers()) {
        await send(scans.make({ code, more, corrects: scan.isSaved, depot: scan.depot, at: typedAt }), () => {
          scan.quantity = before
          void readAgain(scan)
          return !scan.isRefused
        })
        return
      }
      typed = added!.then((isAdded) => isAdded ? raise(code, more, typedAt) : scans.raise(request, more))
    },

    /** Gives true when the line is gone. */
    remove: async ({ id, eb_goodsName }: Row) =>
      await confirm({ title: '确定', message: `删除名称为 "${eb_goodsName}"的商品吗？`, danger: true }) && drop(remove, id, '成功删除商品!'),

    /** Gives true when all are gone. */
    clear: async (question: Question) =>
      await confirm({ danger: true, ...question }) && drop(clear, cart.rows.map(({ id }) => id), '清空成功'),

    /** Asks whether to make the document, once all of it is there. */
    async ask(question: () => Question) {
      await typed
      // What is still on its way isn't lost.
      await cart.settled()
      saveLost()
      if (!await cart.isWhole()) return false
      if (scans.lost.length) return void notify.fail('注意', `有条码${keepsNumbers() ? '还没有发送，请先' : '没有确认，请先核对清单，再'}重新发送或忽略`)
      if (!await isAsShown()) return false
      if (!cart.rows.length) return void notify.fail('注意', '请选择商品！')
      const row = cart.rows.find((row) => lacks?.(row))
      if (!row) return await confirm(question()) && isAsShown()
      notify.fail('注意', `${row.eb_goodsName}：${lacks!(row)}`)
      incomplete.value = { id: row.id }
    },

    /** Makes the document. After a refusal, shows which lines are still there. */
    make(request: Promise<Reply>) {
      // Where it can't be sent again, she waits.
      const made = keepsNumbers() ? inTime(request) : request
      const lines = cart.rows.map(({ id }) => id)
      made.then(({ code }) => isInDoubt(code) ? undefined : code === 200, () => undefined).then((isMade) => {
        if (isMade) cart.forget(lines)
        isOpen = isMade === undefined && keepsNumbers()
        if (!isMade && !isOpen) cart.load()
      })
      return made
    },
  }
}
