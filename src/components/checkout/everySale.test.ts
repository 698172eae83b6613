import { createRenderer, reactive, ssrContextKey, watch, type Component } from 'vue'
import { routeLocationKey } from 'vue-router'
import { afterAll, expect, test, vi } from 'vitest'
import { keepsNumbers } from '#base/session.ts'
import { writeRecord } from '#base/storage.ts'
import { unbookedPayments } from '#base/unbooked.ts'
import { openDialog } from '#blocks/dialog.ts'
import { useReading } from '#blocks/read.ts'
import { sumOf } from '#shared/amount.ts'
import * as addCount from '#store/addCount.ts'
import * as addGroupCount from '#store/addGroupCount.ts'
import * as commonConsume from '#store/commonConsume.ts'
import { getListData } from '#store/components.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import * as fastfood from '#store/fastfood.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as jfExchange from '#store/jfExchange.ts'
import { getLevelAll } from '#store/memberInfo.ts'
import { getItemData } from '#store/memberList.ts'
import { useTransport, type Operation, type Request } from '#store/operation.ts'
import * as paidreg from '#store/paidreg.ts'
import * as rechargePackages from '#store/rechargePackages.ts'
import * as oil from '#store/serviceOilconsume.ts'
import { send, signIn, tillLedger } from '../../../server/testing.ts'
import { openTestShop } from '../../../server/testShop.ts'
import { useOpening } from '../../pages/member/openingPackage.ts'

// A cashier works on each page that sells, as it is but for being drawn, while a colleague changes the same things elsewhere.

let isLeft = false
// Vitest lifts these mocks above the imports, so the pages get them from the start. A factory may
// touch variables such as isLeft only inside a function that runs later.
vi.mock('quasar', () => ({ Dialog: {}, Notify: { create: () => () => {} }, Loading: { show() {}, hide() {} } }))
vi.mock('#base/router.ts', () => ({ router: { currentRoute: { value: { meta: {} } } } }))
vi.mock('#blocks/dialog.ts', () => ({ openDialog: vi.fn() }))
// The rest of the module stays real; going back is only noted, and the loop over customers then
// opens the page anew.
vi.mock('#blocks/navigate.ts', async (original) => ({ ...await original<object>(), backTo: () => (isLeft = true) }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: async () => {} }))

const nothing = () => {}
const stored = new Map<string, string>()
// This map is never emptied, so records written by one test are still there in the next.
vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null, setItem: (key: string, value: string) => stored.set(key, value) })
vi.stubGlobal('location', { hash: '#/' })
vi.stubGlobal('history', { replaceState: nothing })
// Just enough of a browser for the scripts to run: nothing is ever found in the document, and
// listeners never fire.
vi.stubGlobal('document', { addEventListener: nothing, removeEventListener: nothing, querySelector: () => null, querySelectorAll: () => [], activeElement: null })
for (const name of ['addEventListener', 'removeEventListener']) vi.stubGlobal(name, nothing)
vi.stubGlobal('HTMLElement', class {})
afterAll(() => void vi.unstubAllGlobals())

const node = () => ({})
/**
 * Nodes are empty objects and every operation on them does nothing, which leaves Vue's setup,
 * watchers and lifecycle at work without a DOM.
 */
const { createApp } = createRenderer({
  createElement: node, createText: node, createComment: node, insert: nothing, remove: nothing, patchProp: nothing,
  setText: nothing, setElementText: nothing, parentNode: () => null, nextSibling: () => null,
})

/** Opens a page or a dialog. Gives what its template works with. */
function show(component: Component, props?: object, query = {}) {
  // The copy renders null, so the component's setup runs but nothing in its template is mounted.
  const app = createApp({ ...component, render: () => null } as Component, props as never)
  // useRoute() injects this key, so a page reads its query without a router.
  app.provide(routeLocationKey, reactive({ query }) as never)
  app.provide(ssrContextKey, {})
  // setupState unwraps refs: assigning page.amount below sets the value of the ref behind it.
  return { page: (app.mount({}) as any).$.setupState, close: () => app.unmount() }
}

const { server, call } = await openTestShop()
const { db } = server
const colleague = await signIn(server)
writeRecord('app_header_local', { store_id: 1, apply_id: 1, lib_id: 1 })

let asked = 0
/**
 * Counts open requests for settled(). The count goes down in finally, since a failed request would
 * otherwise keep settled() waiting for ever.
 */
const till = async (request: Request) => {
  asked++
  const reply = await send(server.url, call.headers, request).finally(() => asked--)
  // The platform has only the usual codes.
  return reply.code > 400 && !keepsNumbers() ? { ...reply, code: 400 } : reply
}
useTransport(till)

/** Calls an operation beside the page, whose own requests go on from its till. */
const as = (somebody: typeof call) => <Payload, Data>(operation: Operation<Payload, Data>, payload: Payload) => {
  // The till is set again without waiting for the reply; otherwise requests that the page makes
  // meanwhile would go out in the other caller's name.
  const reply = somebody(operation, payload)
  useTransport(till)
  return reply
}
const [here, elsewhere] = [as(call), as(colleague)]

/** Until the page has all its answers and asks for nothing more. */
async function settled() {
  // Three quiet turns in a row are needed, and an open request starts the count again. A single
  // one could fall between an answer and the request that follows from it.
  for (let turns = 0; turns < 3; turns = asked ? 0 : turns + 1) await new Promise((resolve) => setTimeout(resolve))
}

let seed = 11
/**
 * Gives the same series on each run, so a failure can be repeated. One more or one less throw
 * anywhere shifts all later choices.
 */
const dice = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647
/**
 * From 1 to `most`, both included: upTo(3) gives 1, 2 or 3.
 */
const upTo = (most: number) => 1 + Math.floor(dice() * most)
const oneOf = <Item>(list: readonly Item[]) => list[upTo(list.length) - 1]!

/**
 * What differs from page to page. The test calls choose, go and shown for each sale, change at
 * random moments, and clear before the last try.
 */
interface Way {
  page: () => Promise<{ default: Component }>
  props?: () => Promise<object>
  query?: object
  member?: number
  /** Puts something for sale onto the page, or something else. */
  choose: (page: any, props: any) => unknown
  /**
   * Removes what refused tries have left, so that the last one starts with nothing but its own
   * choice.
   */
  clear?: (page: any) => unknown
  /** What a colleague does meanwhile. */
  change?: (page: any) => unknown
  /**
   * Where it is missing, the page's checkOut is called.
   */
  go?: (page: any) => unknown
  /** What the page says of the sale. */
  shown: (page: any) => Partial<ReturnType<typeof newestBill>>
}

/**
 * Sums over no rows are null, and without a bill the id is 0. That does no harm, as only the
 * fields that a way names in `shown` are compared.
 */
function newestBill() {
  const { id = 0, due } = db.sql.get`SELECT id, due / 100.0 due FROM bills WHERE snapshot IS NOT NULL ORDER BY id DESC` ?? {}
  const { pieces } = db.sql.get`SELECT sum(quantity) / 100.0 pieces FROM lines WHERE document = ${id}`!
  const { uses } = db.sql.get`SELECT sum(amount) uses FROM card_changes WHERE bill = ${id}`!
  // Only what was added counts, so stored value that paid for something is left out.
  const { money } = db.sql.get`SELECT sum(amount) / 100.0 money FROM changes WHERE bill = ${id} AND account = 'money' AND amount > 0`!
  return { id, due, pieces, uses, money }
}

const member = 1
// Booked straight into the ledger, so that the member has points to exchange.
db.transaction(() => tillLedger(db).book({ kind: 'addPoints', member: tillLedger(db).member(member), points: 100_000 }))
/**
 * Offers that give their money in phases are left out, because `shown` expects the amount and the
 * gift in the account at once.
 */
const offers = (await here(rechargePackages.getAllData, undefined)).data.filter(({ rp_return_give_money_phase: parts }) => !parts)
const [course] = (await here(getListData, { text: '茶艺体验课', page: 1, pageSize: 1 })).data.list
const packages = (await here(addGroupCount.getAllData, {})).data
const opening = (await here(paidreg.getListData, { status: 1 })).data.find(({ pp_type }) => Number(pp_type) === 2)!
const guns = (await here(oil.getOilGun, undefined)).data
const dishes = (await here(consumeOrder.getOrderFoodList, { type: 'all' })).data.filter(({ goo_name }) => goo_name.endsWith('糕'))
const desk = (await here(consumeOrder.getDeskList, {})).data.find(({ dp_status }) => dp_status === 1)!.id

const consume: Way = {
  page: () => import('../../pages/service/Consume.vue'),
  choose: ({ addCode }) => addCode(oneOf(['6910000070', '6910000080', '6910000090'])),
  clear: ({ remove, key }) => remove(key()),
  // Gives goods that lie in the cart another price, so the total on the page may be out of date
  // when it is settled.
  change: ({ cart }) => elsewhere(goodsManage.addData, { id: oneOf<commonConsume.CartRow>(cart.rows).goods_id, goo_price: upTo(9) }),
  go: ({ cart, checkOut }) => cart.finish(checkOut),
  shown: ({ total, sum }) => ({ due: total, pieces: sum('chud_consumeNumber') }),
}

/**
 * Shared by both restaurant ways, which differ in the service prop and in how a dish gets onto the
 * bill.
 */
const bill: Pick<Way, 'page' | 'go' | 'shown'> = {
  page: () => import('../../pages/restaurant/BillPage.vue'),
  go: ({ settle }) => settle(),
  shown: ({ cart: { content } }) => ({ due: content.realPayMoney, pieces: content.foodsQuantity }),
}

const ways: Record<string, Way> = {
  goods: consume,
  'goods to a member': {
    ...consume,
    member,
    // Four times in ten the price of the goods changes; the other six are split evenly between
    // removing the row and giving it another selling price.
    change(page) {
      const row = oneOf<commonConsume.CartRow>(page.cart.rows)
      if (dice() < 0.4) return consume.change!(page)
      return dice() < 0.5 ? elsewhere(commonConsume.delData, { buff_id: row.id })
        : elsewhere(commonConsume.addShoppingCart, { ...row, buffer_id: row.id, number_type: 'update', member_id: member, chud_selling_price: upTo(9) })
    },
  },
  'an amount': {
    page: () => import('../../pages/service/QuickConsume.vue'),
    choose: (page) => (page.amount = String(upTo(99))),
    shown: ({ amount }) => ({ due: Number(amount) }),
  },
  'stored value': {
    page: () => import('../../pages/service/RechargeMoney.vue'),
    member,
    choose({ packages, sale, choosePackage }) {
      const { id } = oneOf(offers)
      // The offer is looked up in the page's own list, as `offers` was read once at the start and
      // a colleague may have changed it since. One that is chosen already is left alone.
      if (sale.packageId !== id) choosePackage(packages.find((offer: rechargePackages.RechargePackage) => offer.id === id))
    },
    change: ({ sale }) => elsewhere(rechargePackages.setData, { ...offers.find(({ id }) => id === sale.packageId)!, rp_money: upTo(900) }),
    // The account must grow by what was paid and the gift together.
    shown: ({ sale: { amount, money } }) => ({ due: Number(amount), money: Number(amount) + Number(money) }),
  },
  'goods for points': {
    page: () => import('../../pages/mall/PointsExchange.vue'),
    member,
    choose: ({ addCode }) => addCode(oneOf(['6910000170', '6910000180', '6910000070'])),
    clear: ({ cart, remove }) => Promise.all(cart.rows.map(remove)),
    change({ cart }) {
      const row = oneOf<jfExchange.ExchangeRow>(cart.rows)
      return dice() < 0.5 ? elsewhere(jfExchange.delData, { buff_id: row.id }) : elsewhere(jfExchange.setData, { ...row, jc_number: upTo(3), member_id: member })
    },
    go: ({ settle }) => settle(),
    shown: ({ due, cart }) => ({ due: due.price, pieces: sumOf(cart.rows.map((row: jfExchange.ExchangeRow) => row.jc_number)) }),
  },
  fuel: {
    page: () => import('../../pages/oil/OilConsume.vue'),
    // The page has to finish its requests for the chosen gun before an amount is typed, and the
    // price is awaited before the sale goes on.
    async choose({ choose, type, price }) {
      choose(oneOf(guns).id)
      await settled()
      type(String(upTo(300)))
      await price()
    },
    change: ({ chosen }) => elsewhere(oil.setData, { id: chosen, og_currentStatus: 1, og_currentMoney: upTo(300) }),
    go: ({ pay }) => pay(),
    shown: ({ sale }) => ({ due: sale.payable, pieces: sale.litres }),
  },
  uses: {
    page: () => import('../../pages/service/CardTopUp.vue'),
    // This component takes its cards from the page around it, so that page is opened as well, just
    // to supply them.
    props: async () => ({ cards: show((await import('../../pages/service/AddCount.vue')).default).page.cards }),
    member,
    choose: ({ cart }, { cards }) => cart.change(addCount.addShoppingCart, { mId: member, goodsData: [cards.newLine({ ...course, goods_id: course!.id, id: 0 }, member)] }),
    clear: ({ cart }) => Promise.all(cart.rows.map(({ id }: addCount.CountLine) => cart.change(addCount.delList, { type: 1, id }))),
    change({ cart }) {
      const row = oneOf<addCount.CountLine>(cart.rows)
      return dice() < 0.5 ? elsewhere(addCount.delList, { type: 1, id: row.id! }) : elsewhere(addCount.putnumber, { shoppingCartProductInfo: { ...row, mrc_count: upTo(5) } })
    },
    shown: ({ cart, sum }) => ({ due: sum(cart.rows, 'mrc_totalPrice'), uses: sum(cart.rows, 'mrc_count') }),
  },
  'packages of uses': {
    page: () => import('../../pages/service/PackageTopUp.vue'),
    // As with the cards above, the surrounding page supplies the packages.
    props: async () => ({ packages: show((await import('../../pages/service/AddGroupCount.vue')).default).page.packages }),
    member,
    choose: ({ add }) => add(oneOf(packages)),
    clear: ({ cart, remove }) => Promise.all(cart.rows.map(remove)),
    change: () => elsewhere(addGroupCount.addShoppingCart, { packageId: oneOf(packages).id, grp_name: '', member_id: member, quantity: upTo(3) }),
    shown: ({ cart: { content } }) => ({ due: content.totalAmount, uses: content.totalCount }),
  },
  'a card': {
    // useOpening is a function, not a page, so a small component calls it in its setup and hands
    // out the result.
    page: async () => ({ default: { setup: () => ({ opening: useOpening(useReading(getLevelAll)) }) } }),
    choose: (page) => (page.opening.chosen = opening.id),
    change: () => elsewhere(paidreg.setData, { ...opening, pp_selling_price: upTo(300) }),
    // The card is registered only after pay() has told of success, under a number from 70001 to
    // 79999. Setting isLeft makes the next customer start with a new page.
    async go({ opening }) {
      isLeft = await opening.pay()
      if (isLeft) await opening.save({ mem_memberCardNum: String(70_000 + upTo(9999)), mem_memberName: '新客', membercardlevel_id: 1 })
    },
    shown: ({ opening }) => ({ due: opening.due }),
  },
  'dishes at a table': {
    ...bill,
    props: async () => ({ service: 'dineIn' }),
    query: { deskId: desk },
    // The desk is opened and the dish added beside the page, so the cart has to be loaded before
    // the page knows of them.
    async choose({ cart }) {
      await here(consumeOrder.setDeskLinkData, { dol_desk_id: desk, dol_people_number: 4, dol_status: '1' })
      await here(consumeOrder.setDeskCarData, { doc_desk_id: desk, doc_food_id: oneOf(dishes).id })
      await cart.load()
    },
    change: () => elsewhere(consumeOrder.setDeskCarData, { doc_desk_id: desk, doc_food_id: oneOf(dishes).id }),
  },
  'dishes at the counter': {
    ...bill,
    props: async () => ({ service: 'fastFood' }),
    // Here too the dish is added beside the page and only seen after loading.
    async choose({ cart }) {
      await here(fastfood.setDeskCarData, { doc_desk_id: -2, doc_food_id: oneOf(dishes).id })
      await cart.load()
    },
  },
}

test.each(Object.entries(ways))('%s: whatever was refused and changed before, the next sale is what the page shows', async (_, { go = ({ checkOut }) => checkOut(), ...way }) => {
  const [props, { default: component }] = [await way.props?.(), await way.page()]
  let { page, close } = show(component, props, way.query)
  let shown = {}
  let isAlone = false

  // Opens the dialog like a page and answers it as the cashier would. The promise gives what the
  // dialog passes to onOk, or undefined when it closes without that.
  vi.mocked(openDialog).mockImplementation((component, props, signal) => new Promise((resolve) => {
    const { page: dialog, close } = show(component, { ...props, onOk: resolve })
    signal?.addEventListener('abort', () => (dialog.open = false))
    // Closing also happens after onOk; the second resolve then has no effect, because a promise
    // settles only once.
    watch(() => dialog.open, () => {
      dialog.close?.()
      resolve(undefined)
      close()
    })
    // The kind of dialog is told by what it offers: settle for the checkout, pay for a customer's
    // code, otherwise the question about cash.
    settled().then(() => dialog.settle ? pay(dialog) : dialog.pay ? payByCode(dialog) : payCash(dialog))
  }))

  async function pay(checkout: any) {
    // Up to three tries while others interfere, a single one when alone.
    for (let tries = isAlone ? 1 : upTo(3); checkout.open && tries; tries--) {
      const methods = checkout.checkout.paymentMethodData
      // The first three taps pick any method, later ones cash, until the checkout is ready; nine
      // taps are the limit, so the loop cannot run on.
      for (let taps = 0; !checkout.ready && taps < 9; taps++) {
        checkout.toggle(taps < 3 ? oneOf(methods) : methods.find(({ key }: { key: string }) => key === 'cashPay'))
        await settled()
      }
      if (!isAlone && dice() < 0.6) await way.change?.(page)
      // Read after the colleague's change and right before settling: a bill that comes of it must
      // match this, even if the page does not know of the change yet.
      shown = way.shown(page)
      await checkout.settle()
      await settled()
    }
    checkout.open = false
  }

  function payCash(question: any) {
    question.amount = '5000'
    question.confirm()
  }

  // Alone, the code is '1' each time and the cashier does not give up, so the loop runs until the
  // dialog closes itself.
  async function payByCode(question: any) {
    while (question.open) {
      if (!isAlone && dice() < 0.3) await way.change?.(page)
      question.payCode = !isAlone && dice() < 0.4 ? '3333' : '1'
      await question.pay()
      await settled()
      // Gives up at times, even while a charge may still be open.
      if (!isAlone && dice() < 0.3) question.open = false
    }
  }

  /** Whether the customer has got her bill. */
  async function sell() {
    await way.choose(page, props)
    await settled()
    const { id } = newestBill()
    await go(page)
    await settled()
    const bill = newestBill()
    // No new bill means a refusal, which is allowed here; a new one must agree with the page.
    if (bill.id !== id) expect(bill).toMatchObject(shown)
    return bill.id !== id
  }

  for (let customer = 0; customer < 3; customer++) {
    // A page that was left is opened anew. One that was not is used on, with whatever the last
    // sale left in it.
    if (isLeft) {
      close()
      ;({ page, close } = show(component, props, way.query))
    }
    isLeft = isAlone = false
    // Drawn for each customer, so that pages meet refusals both with their own codes and with the
    // plain 400 that the till makes of them.
    writeRecord('app_user_info', { keeps_numbers: dice() < 0.5 } as never)
    // The member is read again because earlier sales have changed the account; ways without one
    // get undefined.
    page.member = way.member && (await here(getItemData, way.member)).data
    await settled()
    let isSold = false
    for (let tries = upTo(2); !isSold && tries; tries--) isSold = await sell()
    if (isSold) continue
    // From here on the colleague, the other code and giving up are all ruled out, so a sale that
    // fails now is an error of the page or the server.
    isAlone = true
    await way.clear?.(page)
    expect(await sell()).toBe(true)
  }
  close()
  // After all the refusals and interrupted charges, no payment may be left without its bill.
  expect(unbookedPayments()).toEqual([])
})
