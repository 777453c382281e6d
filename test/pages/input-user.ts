import type { CDPSession, JSHandle, Page } from 'playwright-core'
import { test as pageTest } from './page-test'

export type Finger = readonly [x: number, y: number]

/**
 * A user with a phone. Touches and input methods are simulated with the browser's own protocol. The clock of the page
 * only moves in `wait`, so that a tap can't become a long press on a busy machine.
 */
class User {
  readonly page: Page
  private readonly protocol: CDPSession
  /** Original `requestAnimationFrame` of the web view, which also works while the clock of the page is stopped. */
  private readonly requestFrame: JSHandle<typeof requestAnimationFrame>

  private constructor(page: Page, protocol: CDPSession, requestFrame: User['requestFrame']) {
    this.page = page
    this.protocol = protocol
    this.requestFrame = requestFrame
  }

  static async of(page: Page): Promise<User> {
    const requestFrame = await page.evaluateHandle(() => requestAnimationFrame.bind(window))
    await page.clock.install({ time: 0 })
    await page.clock.pauseAt('2100-01-01')
    return new User(page, await page.context().newCDPSession(page), requestFrame)
  }

  async touch(type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', ...fingers: Finger[]): Promise<void> {
    const touchPoints = fingers.map(([x, y], id) => ({ x, y, id }))
    await this.protocol.send('Input.dispatchTouchEvent', { type, touchPoints })
  }

  /** Lifts one of several fingers. */
  async lift(id: number, [x, y]: Finger): Promise<void> {
    await this.protocol.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [{ x, y, id }] })
  }

  /** Moves the clock of the page forward by `time`, in ms. */
  async wait(time: number): Promise<void> {
    await this.page.clock.runFor(time)
  }

  async tap(...finger: Finger): Promise<void> {
    await this.touch('touchStart', finger)
    await this.touch('touchEnd')
  }

  /** Moves fingers in straight lines within 100 ms. They stay at their end points. */
  async move(from: readonly Finger[], to: readonly Finger[]): Promise<void> {
    for (let step = 1; step <= 10; step++) {
      const fingers = from.map(([x, y], i): Finger => {
        const [toX, toY] = to[i]!
        return [x + ((toX - x) * step) / 10, y + ((toY - y) * step) / 10]
      })
      await this.wait(10)
      await this.touch('touchMove', ...fingers)
      await this.frame()
    }
  }

  async compose(text: string, replaced?: { start: number; end: number }): Promise<void> {
    await this.protocol.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
      replacementStart: replaced?.start,
      replacementEnd: replaced?.end,
    })
  }

  /** Ends the composition with this text, or inserts the text if there is no composition. */
  async commit(text: string): Promise<void> {
    await this.protocol.send('Input.insertText', { text })
  }

  /**
   * Presses the Backspace key of a soft keyboard, which has no `code`, and runs an editing command in the text area.
   */
  async pressSoftBackspace(command: string): Promise<void> {
    const key = { key: 'Backspace', windowsVirtualKeyCode: 8, commands: [command] }
    await this.protocol.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key })
  }

  /** Sets the cursor or the selection in the text area, as keyboards do. */
  async select(start: number, end: number): Promise<void> {
    await this.page.evaluate(range => document.querySelector('textarea')?.setSelectionRange(...range), [
      start,
      end,
    ] as const)
    await this.frame()
  }

  /** Waits until the web view has reported and painted all previous input. */
  async frame(): Promise<void> {
    await this.page.evaluate(request => new Promise(done => request(() => request(done))), this.requestFrame)
  }

  paragraph(index: number): Promise<string | null> {
    return this.page.locator('#page p').nth(index).textContent()
  }

  /** Sets the cursor at the beginning of a paragraph. */
  async tapParagraph(index: number): Promise<void> {
    const { x, y } = (await this.page.locator('#page p').nth(index).boundingBox())!
    await this.tap(x + 1, y + 10)
  }

  /** Returns the position of the page's top left corner in the view, in pixels, and the zoom factor of the page. */
  async scrolled(): Promise<{ x: number; y: number; zoom: number }> {
    return this.page.evaluate(() => {
      const { e, f, a } = new DOMMatrix(document.getElementById('page')?.style.transform)
      return { x: e, y: f, zoom: a }
    })
  }

  async marked(as: 'selected' | 'composed'): Promise<string> {
    return this.page.evaluate(name => Array.from(CSS.highlights.get(name) ?? [], String).join(), as)
  }
}

/** Gives each test the page for text input, with a user who has a phone. */
export const test = pageTest.extend<{ user: User }>({
  user: async ({ openPage }, use) => {
    await use(await User.of(await openPage('editor91/debug/input_debug.html')))
  },
})
