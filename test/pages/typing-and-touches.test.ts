import type { CDPSession, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { test as pageTest } from './page-test'

type Finger = readonly [x: number, y: number]

/** A person with a phone in his hands: touches and input methods as the browser's own protocol sends them. */
class User {
  readonly page: Page
  private readonly protocol: CDPSession

  constructor(page: Page, protocol: CDPSession) {
    this.page = page
    this.protocol = protocol
  }

  async touch(type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', ...fingers: Finger[]): Promise<void> {
    const touchPoints = fingers.map(([x, y], id) => ({ x, y, id }))
    await this.protocol.send('Input.dispatchTouchEvent', { type, touchPoints })
  }

  async tap(...finger: Finger): Promise<void> {
    await this.touch('touchStart', finger)
    await this.touch('touchEnd')
  }

  /** Fingers go straight from one place to the other and stay there. */
  async move(from: readonly Finger[], to: readonly Finger[], steps = 8): Promise<void> {
    for (let step = 1; step <= steps; step++) {
      const part = step / steps
      const fingers = from.map(([x, y], i): Finger => {
        const [toX, toY] = to[i]!
        return [x + (toX - x) * part, y + (toY - y) * part]
      })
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

  /** Ends the composition with this text, or inserts it when there is none. */
  async commit(text: string): Promise<void> {
    await this.protocol.send('Input.insertText', { text })
  }

  /** After this, the page has painted what went before. */
  async frame(): Promise<void> {
    await this.page.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))))
  }

  paragraph(index: number): Promise<string | null> {
    return this.page.locator('#page p').nth(index).textContent()
  }

  /** Sets the caret with a tap, in front of the text or behind its end. */
  async tapParagraph(index: number, side: 'start' | 'end' = 'start'): Promise<void> {
    const box = (await this.page.locator('#page p').nth(index).boundingBox())!
    await (side === 'start' ? this.tap(box.x + 1, box.y + 10) : this.tap(box.x + box.width - 1, box.y + box.height - 10))
  }
}

const test = pageTest.extend<{ user: User }>({
  user: async ({ openPage }, use) => {
    const page = await openPage('editor91/debug/input_debug.html')
    await use(new User(page, await page.context().newCDPSession(page)))
  },
})

describe('typing', () => {
  test('a composition becomes one text, which one undo takes back', async ({ user }) => {
    await user.tapParagraph(1)
    for (const text of ['k', 'か', 'かn', 'かな']) await user.compose(text)
    expect(await user.paragraph(1)).toBe('かな')
    await user.compose('仮名')
    await user.commit('仮名')
    expect(await user.paragraph(1)).toBe('仮名')
    await user.page.tap('#undo')
    expect(await user.paragraph(1)).toBe('')
  })

  test('a correction replaces the word', async ({ user }) => {
    await user.tapParagraph(1)
    await user.page.keyboard.type('so teh')
    // The value begins with a line feed.
    await user.compose('the', { start: 4, end: 7 })
    await user.commit('the ')
    expect(await user.paragraph(1)).toBe('so the ')
  })
})
