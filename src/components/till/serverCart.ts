import { computed, nextTick, ref, type InjectionKey, type Ref } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { joined, recounted, recountedElsewhere } from '#shared/recount.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { readRecord, writeRecord } from '#base/storage.ts'
import { useBusy } from '#blocks/busy.ts'
import { call, inTime, outcomeOf, type Texts } from '#blocks/call.ts'
import { holdKeys } from '#blocks/keys.ts'
import { withNumber } from '#blocks/once.ts'
import { UNREAD } from '#blocks/taps.ts'
import { GOODS_REFUSED } from '#store/components.ts'
import type { Edited, Id, Recount, Reply } from '#store/operation.ts'
import { useLeftBefore } from './leftBefore.ts'
import { useRaised } from './raised.ts'
import type { Refusal } from './till.ts'

export interface CartOptions<Row, Content> {
  /** Asks for the whole cart as the page needs it now; for nothing while there is none, such as before a member was read. */
  read: () => Promise<Reply<Content | null | undefined>> | undefined
  /** The customer, where all that her cart holds when it is read first was left there before. */
  member?: Readonly<Ref<{ id: Id } | undefined>>
  /** Said of a draft, which has no customer yet, in which something was left before: what it is, and what to do. `of` tells several drafts apart. */
  left?: { title: string; caption: string; of?: Readonly<Ref<{ id: Id } | undefined>> }
  /** Where an answer holds more than the rows. */
  rows?: (content: Content) => Row[]
  /** Sends a row that was edited: whole, as a server may want it. */
  save?: (row: Edited<Row>) => Promise<Reply<unknown>>
  /** The notices of that. */
  saved?: Texts | ((row: Row) => Texts)
  /** What follows from what is typed, such as a row's amount: shown at once. */
  amounts?: (row: Row) => Partial<Row>
  /** The field that says how many there are: `count` changes it. */
  quantity?: keyof Row
  /** The field with the code of a row's goods, which not every server sends. */
  code?: keyof Row
  /** Keeps what is typed on this device until the server has it, be that only in the end: an hour's work must not end with the page. */
  lasting?: boolean
}

/** What `CartRows` shows. */
export interface ShownCart<Row> {
  readonly rows: Row[]
  /** Failed: what is shown may not be what the server has. */
  readonly state: 'loading' | 'ready' | 'failed'
  readonly reason: string
  load: () => Promise<unknown>
  /** Until the screen shows what the server has. */
  settled: () => Promise<unknown>
  /** What was put in last, or the last row; nothing when nobody can tell. */
  readonly newest?: Row
  /** Whether the rows don't show yet what was just put in. */
  readonly arriving: boolean
  /** Changes a row once they do. The cart isn't whole before. */
  whenThere: (change: () => void) => void
  /** Something typed was wrong. */
  refuse: () => void
}

/** An edit of a row that waits for its turn. */
interface Edit<Row> {
  row: Row
  change: Partial<Row>
  recount?: Recount
  answer?: Promise<unknown>
  /** Whether what is typed next can still go with it: not once something else, such as more pieces, is to follow it. */
  isOpen: boolean
}

/** The cart that a field stands in. */
export const openCart: InjectionKey<Pick<ShownCart<never>, 'arriving' | 'whenThere' | 'refuse'>> = Symbol('cart')

/**
 * A cart or a draft that the server keeps. Its changes are sent one after another, then it is read again, so that what was
 * refused is back as it was. Only the newest reading is shown, with what was typed and not saved.
 */
export function useServerCart<Row extends { id?: Id }, Content = Row[]>({
  read, member, left, rows: rowsOf = (content) => content as unknown as Row[], save, saved, amounts, quantity, code, lasting,
}: CartOptions<Row, Content>) {
  const content = ref() as Ref<Content | undefined>
  const rows = computed(() => (content.value ? rowsOf(content.value) : []))
  const rowWith = (id?: Id) => rows.value.find((row) => row.id === id)
  const raised = useRaised({ rows, quantity, code })
  const owner = member ?? left?.of ?? ref()
  const tellLeft = (member || left) && useLeftBefore(owner, left)
  const state = ref<'loading' | 'ready' | 'failed'>('ready')
  const reason = ref('')
  const { busy, oneAtATime } = useBusy()
  /** What was typed into rows and is not on the server. */
  const typed = new Map((lasting ? readRecord('app_typed_rows') : []) as [Id, Partial<Row>][])
  /** Rows whose saving got no answer. */
  const lost = new Set(save && typed.keys())
  const unsent = new Set<Edit<Row>>()
  let changes: Promise<unknown> = Promise.resolve()
  let reading = changes
  let newest = 0
  /** How often something was put in. */
  let puts = 0
  /** The reading that brings what is new: a member's cart in place of a guest's, or more goods. None once it is on the screen. */
  let awaited = 0
  /** The readings that a change waits for. */
  const needed = new Set<number>()
  /** Until the changes are made that wait for what was put in. */
  let following: Promise<unknown> = Promise.resolve()
  let refused = false

  function loadAnew() {
    const loaded = load()
    awaited = newest
    return loaded
  }

  function load() {
    reading = readAfterChanges(++newest)
    return settled()
  }

  async function readAfterChanges(turn: number) {
    const isWanted = () => turn === newest || needed.has(turn)
    state.value = 'loading'
    await changes
    // What is asked for in one moment, such as after a bill, is read once.
    await new Promise((resolve) => setTimeout(resolve))
    if (!isWanted()) return
    const [request, whose] = [read(), owner.value]
    const outcome = request && (await outcomeOf(inTime(request)))
    if (outcome?.state === 'done' && outcome.data && whose === owner.value) tellLeft?.(rowsOf(outcome.data).length)
    if (!isWanted()) return
    needed.delete(turn)
    if (turn >= awaited) awaited = 0
    if (!outcome || outcome.state === 'done') {
      content.value = outcome?.data ?? undefined
      for (const [id, change] of typed) show(id, change)
      for (const { row, change } of unsent) show(row.id, change)
      raised.find()
      if (turn === newest) state.value = 'ready'
    } else {
      reason.value = outcome.message || '清单没有读取成功'
      state.value = 'failed'
    }
  }

  async function settled() {
    let seen
    while (seen !== reading) {
      await (seen = reading)
      await following
    }
  }

  /** Whether every change has arrived, and nothing typed was wrong or refused meanwhile. */
  async function isWhole() {
    await settled()
    if (refused) return false
    if (state.value === 'failed') await load()
    if (state.value === 'failed') notify.fail('失败', reason.value)
    return state.value === 'ready'
  }

  /** What is typed meanwhile is for what follows. */
  function waitForAll() {
    const whole = isWhole()
    holdKeys(whole)
    return whole
  }

  function remember(id: Id, change: Partial<Row>) {
    const all = { ...typed.get(id), ...change }
    typed.set(id, all)
    store((kept) => kept.set(id, all))
  }

  function forget(ids: Id[]) {
    for (const id of ids) typed.delete(id)
    store((kept) => ids.forEach((id) => kept.delete(id)))
  }

  /** Another window may keep rows of its own. */
  function store(change: (kept: Map<Id, object>) => unknown) {
    if (!lasting) return
    const kept = new Map(readRecord('app_typed_rows'))
    change(kept)
    writeRecord('app_typed_rows', [...kept])
  }

  function show(id: Id | undefined, change: Partial<Row>) {
    const row = rowWith(id)
    if (row) Object.assign(row, change, amounts?.({ ...row, ...change }))
    return row
  }

  /** What the user is just pressing must not go on, as she can't have read yet that something was wrong. */
  function refuse() {
    refused = true
    const seen = new AbortController()
    const at = performance.now()
    const isUnread = ({ timeStamp }: Event) => timeStamp - at < UNREAD
    const accept = () => {
      refused = false
      seen.abort()
    }
    // A finger leaves the field with the end of its tap, and only then comes the tap's `mousedown`.
    addEventListener('pointerdown', (tap) => isUnread(tap) || accept(), { capture: true, signal: seen.signal })
    // Whoever types anew has read it.
    addEventListener('keydown', (event) => (event.key === 'Enter' && isUnread(event)) || accept(), { capture: true, signal: seen.signal })
  }

  /** Sends a change, and has the cart read after it. Gives the reply when the server has made it. */
  function submit<Data>(request: () => Promise<Reply<Data>>, texts?: Texts<Data>, onFailure = refuse) {
    const answer = changes.then(async () => {
      const reply = await call(inTime(request()), { lost: '没有收到回答，可能已经成功。请先看清单，再决定是否重试。', onLate: load, ...texts })
      if (!reply) onFailure()
      return reply
    })
    changes = answer
    load()
    return answer
  }

  /** Makes a change. Gives the reply when the server has made it and the cart has been read again. */
  async function change<Payload, Data>(operation: (payload: Payload) => Promise<Reply<Data>>, payload: Payload, texts?: Texts<Data>) {
    const answer = put(undefined, () => operation(payload), texts)
    await settled()
    return answer
  }

  /** Puts in goods by their code. Which row the last of them has raised can be asked for. */
  function put<Data>(code: string | undefined, request: () => Promise<Reply<Data>>, texts?: Texts<Data>, isLast?: () => boolean) {
    for (const change of unsent) change.isOpen = false
    const [turn, shown, own] = [newest, reading, ++puts]
    // It shows only next to the rows before it.
    changes = changes.then(() => {
      if (!(isLast ? isLast() : own === puts) || !raised.isUnclear(code)) return
      needed.add(turn)
      return shown
    })
    const answer = submit(async () => {
      const refused = raised.begin(code)
      const reply = await request()
      if (reply.code !== 200) refused()
      return reply
      // A till says itself what must not go on: the code may be a card's.
    }, texts, isLast && (() => {}))
    awaited = newest
    return answer
  }

  /** The same for what was scanned at a till, where it may be no goods' code. Says why it was not put in. */
  async function take(code: string, request: () => Promise<Reply<unknown>>, texts: Texts, isLast: () => boolean) {
    // Without an answer she is told at once.
    let refusal: Refusal = { reason: '', isCertain: true }
    const onRefused = (reason: string, why: number) => void (refusal = { reason, isCertain: why === GOODS_REFUSED })
    if (!await put(code, request, { ...texts, onRefused }, isLast)) return refusal
  }

  /** For a server that knows the new number only. Gives the refusal when somebody else has changed it. */
  async function countAnew({ row: { id }, change }: Edit<Row>, recount: Recount): Promise<Reply<unknown> | undefined> {
    const reply = await read()
    const now = reply?.data && rowsOf(reply.data).find((row) => row.id === id)
    if (!now) return
    const number = recounted(now[quantity!], formatAmount(change[quantity!]), recount)
    if (number === undefined) return { code: 400, message: recountedElsewhere(now[quantity!]), data: null }
    Object.assign(change, { [quantity!]: number })
  }

  async function sendEdit(edited: Edit<Row>) {
    unsent.delete(edited)
    const { change } = edited
    const id = edited.row.id!
    const kept = typed.get(id)
    const row = rowWith(id) ?? edited.row
    // What stays on this device until it is saved counts as it stands there, unless it is a single step.
    const recount = lasting && (lost.has(id) || edited.recount?.by === undefined) ? undefined : edited.recount
    const refusal = recount && !keepsNumbers() && await countAnew(edited, recount)
    if (refusal) return refusal
    lost.add(id)
    const wanted = { ...row, ...change, edited: Object.keys({ ...kept, ...change }), recount }
    const reply = await withNumber(() => save!(wanted))
    lost.delete(id)
    if (reply.code === 200 && typed.get(id) === kept) forget([id])
    return reply
  }

  /** Shows a change of a row and saves the row. Of several quick ones the last is sent for all. */
  function edit({ id }: Row, changed: Partial<Row>, recount?: Recount) {
    const row = show(id, changed)
    if (!row) return
    if (lasting) remember(id!, changed)
    const open = [...unsent].find((other) => other.isOpen && other.row.id === id)
    if (open) {
      Object.assign(open.change, changed)
      open.recount = joined(open.recount, recount)
      return open.answer
    }
    // The whole row is sent, with her prices: it waits until they are read.
    if (awaited && !needed.size) {
      needed.add(newest)
      changes = Promise.all([changes, reading])
    }
    const edited: Edit<Row> = { row, change: { ...changed }, recount, isOpen: true }
    unsent.add(edited)
    const answer = submit(() => sendEdit(edited), typeof saved === 'function' ? saved(row) : saved)
    return (edited.answer = settled().then(() => answer))
  }

  return {
    /** What was last read. */
    get content() {
      return content.value
    },
    get rows() {
      return rows.value
    },
    get state() {
      return state.value
    },
    get reason() {
      return reason.value
    },
    get arriving() {
      return Boolean(save && awaited)
    },
    whenThere(change: () => void) {
      following = following.then(async () => {
        while (awaited) await reading
        // The fields follow the rows.
        await nextTick()
        change()
      })
    },
    get newest() {
      return raised.newest
    },
    rowOf: raised.rowOf,
    load: loadAnew,
    settled,
    isWhole,
    change,
    put,
    take,
    refuse,

    /** Shows what was typed into a row. It stays on the page, however often the cart is read, until the row is saved or gone. */
    keep({ id }: Row, change: Partial<Row>) {
      remember(id!, change)
      show(id, typed.get(id!)!)
    },

    /** What was typed into them has got no answer, such as without a connection. */
    get lostRows() {
      return rows.value.filter(({ id }) => typed.has(id!) && lost.has(id!))
    },

    /** The rows with these ids are gone. */
    forget,

    edit,
    /** Changes how many there are of a row: what its `CartNumber` saves. */
    count: (row: Row) => (number: number, recount?: Recount) => edit(row, { [quantity!]: number } as Partial<Row>, recount),

    /** Shows an empty cart until that of the next customer has been read. */
    clear() {
      content.value = undefined
      raised.forget()
      needed.clear()
      return loadAnew()
    },

    /**
     * Does something with the whole cart, such as taking the payment, once every change has arrived; not when something
     * typed was wrong or refused meanwhile. Then the cart is read again.
     */
    async finish(task: () => Promise<unknown>) {
      if (!(await oneAtATime(waitForAll))) return
      await task()
      load()
    },

    /** Whether that still waits for changes. */
    get finishing() {
      return busy.value
    },
  }
}
