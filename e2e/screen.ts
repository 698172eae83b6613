import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

const controls = ['button', 'link', 'radio', 'checkbox', 'switch', 'tab', 'option', 'menuitem'] as const
const fields = ['textbox', 'spinbutton', 'searchbox', 'combobox'] as const

const isPhone = (page: Page) => page.viewportSize()!.width < 1000

/** Presses with a finger on a phone, with the mouse at a terminal: for the page these are different events, in another order. */
export const press = (control: Locator, at?: Parameters<Locator['tap']>[0]) => isPhone(control.page()) ? control.tap(at) : control.click(at)

/** Gives the way to press where this is, so many milliseconds after the press before, whatever is there by then. */
export async function spotOf(control: Locator) {
  const page = control.page()
  await control.click({ trial: true })
  const { x, y, width, height } = (await control.boundingBox())!
  const centre = [x + width / 2, y + height / 2] as const
  return async (...pauses: number[]) => {
    await page.evaluate((pauses) => (testKeys.taps = pauses), pauses)
    for (const _ of pauses) await (isPhone(page) ? page.touchscreen.tap(...centre) : page.mouse.click(...centre))
  }
}

/** Presses the same spot twice within 200 milliseconds, whatever the first tap puts there. */
export const pressTwice = async (control: Locator) => (await spotOf(control))(1000, 200)

/** The page or a part of it, and what one does there. Of several things of one name the last is meant: a dialog comes after the page that it covers. */
export class Screen {
  readonly root: Page | Locator

  constructor(root: Page | Locator) {
    this.root = root
  }

  /** What can be pressed under this name. */
  control(name: string | RegExp) {
    return this.named(controls, name)
  }

  field(label: string | RegExp) {
    return this.named(fields, label)
  }

  /** The row of a list that holds the text. */
  row(text: string | RegExp) {
    return new Screen(this.root.getByRole('listitem').filter({ hasText: text }).last())
  }

  tap(name: string | RegExp) {
    return press(this.control(name))
  }

  /** Does what a row offers once it is unfolded. */
  async act(name: string) {
    await this.control(name).or(this.control('更多')).first().waitFor()
    if (!await this.control(name).count()) await this.tap('更多')
    await this.tap(name)
  }

  type(label: string | RegExp, text: string) {
    return this.field(label).fill(text)
  }

  /** Picks an option of a field. */
  async choose(label: string | RegExp, option: string | RegExp) {
    const field = this.field(label)
    await press(field)
    await press(field.page().getByRole('option', { name: option, exact: true }))
  }

  /** Waits until the text is shown. */
  see(text: string | RegExp) {
    return this.root.getByText(text).filter({ visible: true }).first().waitFor()
  }

  /** Waits until the text can be read without scrolling, such as what is wrong with a field. */
  async seeInWindow(text: string | RegExp) {
    const shown = this.root.getByText(text).filter({ visible: true }).first()
    await expect.poll(() => shown.evaluate((element) => {
      const { x, y, width, height } = element.getBoundingClientRect()
      const top = document.elementFromPoint(x + width / 2, y + height / 2)
      return Boolean(top && (top.contains(element) || element.contains(top)))
    })).toBe(true)
  }

  /** Waits until the keyboard has been led there. */
  ledTo(name: string | RegExp) {
    const next = this.named([...controls, ...fields], name)
    return expect.poll(() => next.evaluate((element) => element === document.activeElement)).toBe(true)
  }

  /** Waits until the text is no longer shown. */
  gone(text: string | RegExp) {
    return this.root.getByText(text).filter({ visible: true }).first().waitFor({ state: 'detached' })
  }

  private named(roles: readonly Parameters<Page['getByRole']>[0][], name: string | RegExp): Locator {
    return roles.map((role) => this.root.getByRole(role, { name, exact: true })).reduce((all, one) => all.or(one)).last()
  }
}
