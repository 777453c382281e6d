/*
 * Plays a phone user on the editor's debug page and checks what typing, input methods and touches
 * do to the text, the selection and the scroll position. Each test that takes `user` gets a newly
 * opened page whose clock stands still until `wait` runs it. Input goes in as protocol commands,
 * and results are read back from the paragraphs, the CSS highlights and the transform of `#page`.
 * Two tests open the page as a desktop instead and leave its clock alone.
 */
import type { CDPSession, JSHandle, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { TextInputArea } from '../../src/engine/common/input/text-input/text-input-area'
import { test as pageTest } from './page-test'

declare const ZylCommon: { g_inputContext: TextInputArea }

type Finger = readonly [x: number, y: number]

/**
 * A user with a phone. Touches and input methods are simulated with the browser's own protocol. The clock of the page
 * only moves in `wait`, so that a tap can't become a long press on a busy machine.
 */
class User {
  readonly page: Page
  private readonly protocol: CDPSession
  /** The web view's original function, which also works while the clock of the page stands still. */
  private readonly requestFrame: JSHandle<typeof requestAnimationFrame>

  private constructor(page: Page, protocol: CDPSession, requestFrame: User['requestFrame']) {
    this.page = page
    this.protocol = protocol
    this.requestFrame = requestFrame
  }

  static async of(page: Page): Promise<User> {
    // Has to come before the clock is installed, which swaps `requestAnimationFrame` for one that
    // fires only when the fake clock runs. With that one, `frame` would never return while the
    // clock is paused.
    const requestFrame = await page.evaluateHandle(() => requestAnimationFrame.bind(window))
    await page.clock.install({ time: 0 })
    await page.clock.pauseAt('2100-01-01')
    return new User(page, await page.context().newCDPSession(page), requestFrame)
  }

  async touch(type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', ...fingers: Finger[]): Promise<void> {
    // The position in the argument list becomes the number of the finger, so a finger has to keep
    // its place from one call to the next. `touchEnd` without fingers lifts all that are down.
    const touchPoints = fingers.map(([x, y], id) => ({ x, y, id }))
    await this.protocol.send('Input.dispatchTouchEvent', { type, touchPoints })
  }

  /** Lifts one of several fingers. */
  async lift(id: number, [x, y]: Finger): Promise<void> {
    await this.protocol.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [{ x, y, id }] })
  }

  /** Moves the clock of the page forward by `time`, in ms. */
  async wait(time: number): Promise<void> {
    // Runs the timers that fall due on the way, so calls add up: `wait(740)` and `wait(10)`
    // together reach a timer of 750 ms.
    await this.page.clock.runFor(time)
  }

  async tap(...finger: Finger): Promise<void> {
    await this.touch('touchStart', finger)
    await this.touch('touchEnd')
  }

  /** Moves fingers in straight lines within 100 ms. They stay at their end points. */
  async move(from: readonly Finger[], to: readonly Finger[]): Promise<void> {
    // Starts at 1, because the caller has already put the fingers down at `from`. On the way from
    // y 700 to 500, the steps are 680, 660 and so on to exactly 500, which is 2 px per ms.
    for (let step = 1; step <= 10; step++) {
      const fingers = from.map(([x, y], i): Finger => {
        const [toX, toY] = to[i]!
        return [x + ((toX - x) * step) / 10, y + ((toY - y) * step) / 10]
      })
      // Time passes before each move, so that the page can measure a speed. The frame after the
      // move keeps the browser from merging several moves into one event.
      await this.wait(10)
      await this.touch('touchMove', ...fingers)
      await this.frame()
    }
  }

  async compose(text: string, replaced?: { start: number; end: number }): Promise<void> {
    // A further call replaces the text composed so far and leaves the cursor behind the new text.
    // `replaced` counts in the text of the text area, not in the paragraph. Without it, both
    // fields are undefined and drop out of the JSON, so the text goes to the cursor.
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
    // Browsers report a changed selection with a delayed event, so the page may not know the new
    // cursor before the next frame.
    await this.frame()
  }

  /** Waits until the web view has reported and painted all previous input. */
  async frame(): Promise<void> {
    // Frame callbacks run before painting. The first one only shows that a frame has begun; the
    // second one runs after that frame has been painted.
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

  /** Returns the position of the page's corner in the view, in pixels, and the zoom factor of the page. */
  async scrolled(): Promise<{ x: number; y: number; zoom: number }> {
    return this.page.evaluate(() => {
      // `e` and `f` are the shift and `a` is the horizontal scale. Without a transform, the matrix
      // is the identity, which gives 0, 0 and zoom 1.
      const { e, f, a } = new DOMMatrix(document.getElementById('page')?.style.transform)
      return { x: e, y: f, zoom: a }
    })
  }

  async marked(as: 'selected' | 'composed'): Promise<string> {
    // A highlight is a set of ranges, and each of them turns into its text. Several ranges are
    // joined with commas, and a name that isn't registered gives an empty string.
    return this.page.evaluate(name => Array.from(CSS.highlights.get(name) ?? [], String).join(), as)
  }
}

const test = pageTest.extend<{ user: User }>({
  user: async ({ openPage }, use) => {
    await use(await User.of(await openPage('editor91/debug/input_debug.html')))
  },
})

describe('typing', () => {
  test('a composition becomes one text, which a single undo removes', async ({ user }) => {
    await user.tapParagraph(1)
    for (const text of ['k', 'か', 'かn', 'かな']) await user.compose(text)
    expect(await user.paragraph(1)).toBe('かな')
    await user.compose('仮名')
    await user.commit('仮名')
    expect(await user.paragraph(1)).toBe('仮名')
    await user.page.click('#undo')
    expect(await user.paragraph(1)).toBe('')
  })

  test('a correction by the keyboard replaces the word', async ({ user }) => {
    await user.tapParagraph(1)
    await user.page.keyboard.type('so teh')
    // The keyboard sees a line feed before the paragraph.
    await user.compose('the', { start: 4, end: 7 })
    await user.commit('the ')
    expect(await user.paragraph(1)).toBe('so the ')
  })

  test('a composition ends when the user taps elsewhere', async ({ user }) => {
    await user.tapParagraph(1)
    await user.compose('one')
    await user.tapParagraph(2)
    await user.compose('two')
    await user.commit('two')
    expect([await user.paragraph(1), await user.paragraph(2)]).toEqual(['one', expect.stringMatching(/^twoA finger/)])
  })

  test('Backspace joins paragraphs, and the soft Enter key splits them', async ({ user }) => {
    await user.tapParagraph(2)
    // Soft keyboards delete text without pressing a key.
    await user.page.evaluate(() => document.execCommand('delete'))
    expect(await user.paragraph(1)).toMatch(/^A finger/)
    await user.commit('up')
    await user.page.evaluate(() => document.execCommand('insertLineBreak'))
    expect([await user.paragraph(1), await user.paragraph(2)]).toEqual(['up', expect.stringMatching(/^A finger/)])
  })

  test('Enter during a composition splits the paragraph after the composed text', async ({ user }) => {
    await user.tapParagraph(1)
    await user.compose('one')
    await user.page.keyboard.press('Enter')
    for (const text of ['t', 'two']) await user.compose(text)
    expect([await user.paragraph(1), await user.paragraph(2)]).toEqual(['one', 'two'])
  })

  test('a soft Backspace key that is held down deletes whole words', async ({ user }) => {
    await user.tapParagraph(1)
    await user.commit('one two three')
    await user.pressSoftBackspace('deleteBackward')
    await user.pressSoftBackspace('deleteWordBackward')
    expect(await user.paragraph(1)).toBe('one two ')
  })

  test('the cursor follows when the keyboard moves it', async ({ user }) => {
    await user.tapParagraph(1)
    await user.page.keyboard.type('one two')
    await user.select(5, 5)
    await user.commit('and ')
    expect(await user.paragraph(1)).toBe('one and two')
  })

  test('the cursor is behind a letter that was typed inside a word', async ({ user }) => {
    await user.tapParagraph(1)
    await user.commit('helo')
    await user.select(4, 4)
    // Keyboards include the whole word in the composition, and then put the cursor back.
    await user.compose('hello', { start: 1, end: 5 })
    // Counted with the line feed, 5 is between `hell` and `o`. The composed mark must end at the
    // cursor, although the keyboard composed the whole word.
    await user.select(5, 5)
    expect([await user.paragraph(1), await user.marked('composed')]).toEqual(['hello', 'hell'])
  })

  test('words selected by sliding on the Backspace key are deleted, and nothing else', async ({ user }) => {
    await user.tapParagraph(1)
    await user.commit('one two')
    // The text area holds 8 characters with the line feed. The selection grows from `two` to `one
    // two`, and the last step also takes in the line feed, which must not join the paragraph to
    // the one before.
    for (const start of [5, 1, 0]) await user.select(start, 8)
    expect(await user.marked('selected')).toBe('one two')
    await user.commit('')
    expect(await user.paragraph(1)).toBe('')
    expect(await user.paragraph(2)).toMatch(/^A finger/)
  })

  test('the command to select all selects the whole text', async ({ user }) => {
    await user.tapParagraph(1)
    await user.page.evaluate(() => document.execCommand('selectAll'))
    await user.frame()
    expect(await user.marked('selected')).toMatch(/^Type here[^]*scroll past\.$/)
  })

  test('a tap sets the focus while the web view still allows a keyboard to open', async ({ user }) => {
    const focused = user.page.evaluate(
      () =>
        new Promise(resolve => {
          const area = document.querySelector('textarea')
          area?.addEventListener('focus', () => resolve([area.inputMode, navigator.userActivation.isActive]))
        }),
    )
    await user.tapParagraph(1)
    expect(await focused).toEqual(['text', true])
    await user.frame()
    expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('TEXTAREA')
  })
})

describe('touches', () => {
  test('a page continues to scroll after a swipe, and the finger that stops it does not count as a tap', async ({
    user,
  }) => {
    await user.touch('touchStart', [200, 700])
    await user.move([[200, 700]], [[200, 500]])
    await user.touch('touchEnd')
    await user.wait(100)
    await user.touch('touchStart', [200, 400])
    const stopped = await user.scrolled()
    // The finger itself moved by only 200 px. The rest must come from the 100 ms after it was
    // lifted.
    expect(stopped.y).toBeLessThan(-300)
    await user.wait(500)
    await user.touch('touchEnd')
    await user.wait(500)
    expect(await user.scrolled()).toEqual(stopped)
    expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
  })

  test('a page that is pulled beyond its start follows half as far and moves back', async ({ user }) => {
    await user.touch('touchStart', [200, 200])
    await user.move([[200, 200]], [[200, 410]])
    await user.wait(20)
    // The finger has moved by 210 px, so half would be 105. The expected 100 is half of 200, as 10
    // px of the way don't count.
    expect(await user.scrolled()).toMatchObject({ y: 100 })
    await user.touch('touchEnd')
    await user.wait(320)
    expect(await user.scrolled()).toMatchObject({ y: 0 })
  })

  test('two fingers zoom around the point between them, and the finger that remains does nothing', async ({ user }) => {
    const fingers: Finger[] = [
      [150, 400],
      [250, 400],
    ]
    await user.touch('touchStart', fingers[0]!)
    await user.touch('touchStart', ...fingers)
    await user.move(fingers, [
      [100, 420],
      [300, 420],
    ])
    await user.wait(20)
    // `#page` is placed relative to the view, so y values are reduced by `view.y`. A point p of
    // the page appears at shift + zoom * p. With a view at y 50, for example, the vertical shift
    // is 370 - 2 * 350 = -330.
    const view = (await user.page.locator('#view').boundingBox())!
    // The point that was at (200, 400) is now at (200, 420), and everything is twice as large.
    const zoomed = { x: 200 - 2 * 200, y: 420 - view.y - 2 * (400 - view.y), zoom: 2 }
    expect(await user.scrolled()).toEqual(zoomed)
    await user.lift(1, [300, 420])
    await user.move([[100, 420]], [[100, 300]])
    await user.lift(0, [100, 300])
    await user.wait(1000)
    expect(await user.scrolled()).toEqual(zoomed)
    expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
  })

  test('a long press selects a word, and a handle changes the selection, even beyond the edge', async ({ user }) => {
    const word = (await user.page.locator('#page p').nth(5).boundingBox())!
    await user.touch('touchStart', [word.x + 40, word.y + 10])
    const menu = user.page.locator('#menu')
    // Ends just before the long press counts, which pins its limit between 740 and 750 ms.
    await user.wait(740)
    expect(await user.marked('selected')).toBe('')
    await user.wait(10)
    expect([await user.marked('selected'), await menu.isVisible()]).toEqual(['line', false])
    await user.touch('touchEnd')
    expect(await menu.isVisible()).toBe(true)

    const handle = (await user.page.locator('#selection .handle').last().boundingBox())!
    // The handle is below its line of text.
    const grip: Finger = [handle.x + 7, handle.y + 10]
    await user.touch('touchStart', grip)
    // The grip is below the line and moves only sideways, so the selection must stay in this line
    // although the finger is not on it.
    await user.move([grip], [[word.x + 300, grip[1]]])
    expect(await user.marked('selected')).toBe('line to scroll past.')
    await user.move([[word.x + 300, grip[1]]], [[word.x + 300, 840]])
    expect(await menu.isVisible()).toBe(false)
    // The finger rests near the lower edge, and the selection has to go on growing meanwhile. More
    // than 20 parts mean at least 20 full stops, far more than this one line has.
    await user.wait(1000)
    await user.touch('touchEnd')
    expect(await menu.isVisible()).toBe(true)
    expect((await user.marked('selected')).split('.').length).toBeGreaterThan(20)

    for (const text of ['に', 'にほ', '日本']) await user.compose(text)
    await user.commit('日本')
    expect(await user.paragraph(5)).toMatch(/^3. A 日本/)
  })
})

test('a touch that the web view cancels does not count as a tap', async ({ user }) => {
  await user.touch('touchStart', [100, 400])
  await user.touch('touchCancel')
  await user.wait(1000)
  expect(await user.marked('selected')).toBe('')
  await user.touch('touchStart', [100, 400])
  await user.wait(750)
  // Shows that there is text under the finger, so the empty selection above is due to the
  // cancelled touch.
  expect(await user.marked('selected')).not.toBe('')
  await user.touch('touchCancel')
  expect(await user.page.locator('#menu').isVisible()).toBe(false)
  expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
})

test('the text area grows with the cursor that it covers', async ({ openPage }) => {
  const page = await openPage('editor91/debug/input_debug.html', { isMobile: false, hasTouch: false })
  const sizes = await page.evaluate(() =>
    [120, 30, 32, 33].map(height => {
      const [caret, area] = [document.getElementById('caret')!, document.querySelector('textarea')!]
      caret.style.height = `${height}px`
      // The styles are read right after this call, so it must adapt the area at once. As 120 is
      // followed by 30, the area also has to shrink again.
      ZylCommon.g_inputContext.move()
      return [height, area.parentElement?.style.height, area.style.fontSize]
    }),
  )
  expect(sizes).toEqual([
    [120, '110px', '110px'],
    [30, '50px', '40px'],
    [32, '50px', '40px'],
    [33, '50px', '43px'],
  ])
})

test('a forwarded key looks the same as a pressed one', async ({ user }) => {
  const result = await user.page.evaluate(() => {
    const keys: unknown[] = []
    document.addEventListener('keydown', event => {
      keys.push(event.keyCode, event.which, event.ctrlKey, event.shiftKey)
      event.preventDefault()
    })
    // The missing `shiftKey` must arrive as false. The listener's `preventDefault` is what should
    // mark the key as taken, and `keys` is returned at once, so the event has to be dispatched
    // before the call ends.
    const isTaken = ZylCommon.g_inputContext.emulateKeyDown({ keyCode: 37, ctrlKey: true })
    return { keys, isTaken }
  })
  expect(result).toEqual({ keys: [37, 37, true, false], isTaken: true })
})

test('the thumb of a scroll bar can move the page to both of its ends', async ({ openPage }) => {
  const page = await openPage('editor91/debug/input_debug.html', { isMobile: false, hasTouch: false })
  const scrolled = () => page.evaluate(() => new DOMMatrix(document.getElementById('page')?.style.transform).f)
  const bar = (await page.locator('#bar').boundingBox())!
  const lowest = await page.evaluate(() => {
    // The lowest position is the height of the view minus that of the page, so it is negative for
    // a long page: 800 and 3000 would give -2200.
    const [shown, whole] = ['view', 'page'].map(id => document.getElementById(id)?.getBoundingClientRect().height ?? 0)
    return shown! - whole!
  })
  await page.mouse.move(bar.x + 7, bar.y + 20)
  await page.mouse.down()
  // This is far below the bar, so the page must stop at its limit. Going back to the point where
  // the thumb was grabbed must give exactly 0.
  await page.mouse.move(bar.x + 7, bar.y + 2000)
  expect(await scrolled()).toBe(lowest)
  await page.mouse.move(bar.x + 7, bar.y + 20)
  expect(await scrolled()).toBe(0)
  await page.mouse.up()
})
