/*
 * Runs the word editor's debug page in a browser and checks what a user would see after touches,
 * mouse drags, typing and turning the phone. Each test opens its document through one helper,
 * which waits for the page to be ready and returns functions that read the caret and the selection
 * from the screen. Input goes through Playwright or straight to the editor object on `window`.
 * Layout, scrolling and drawing finish later than the input, so results are polled or read after
 * waiting.
 */
import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { fingersOf, type Finger } from './fingers'
import { stableBox, test, textIsStable } from './page-test'
import { pictureOfPages } from './seen-pages'

type OpenPage = (address: string, options?: BrowserContextOptions) => Promise<Page>

async function openDocument(openPage: OpenPage, address: string, options?: BrowserContextOptions) {
  const page = await openPage(`editor91/debug/word_document.html?${address}`, options)
  await page.waitForSelector('body[data-ready]')
  await textIsStable(page)
  // The callback of the first animation frame runs before that frame is painted, so only the
  // second one shows that a drawing already requested had its turn.
  const frame = () => page.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))))
  return {
    page,
    drag: await fingersOf(page),
    caret: () => stableBox(page.locator('#id_target_cursor')),
    /** Whether something is selected at a position on the screen. */
    async isSelected(x: number, y: number) {
      await frame()
      return page.locator('#id_viewer_overlay').evaluate(
        (canvas, point) => {
          const { left, top } = canvas.getBoundingClientRect()
          const context = (canvas as HTMLCanvasElement).getContext('2d')!
          // The canvas is read in device pixels, but the point is in CSS pixels of the window.
          // With a ratio of 3 and a canvas at left 0 and top 100, the point (100, 648) becomes
          // (300, 1644).
          const [atX, atY] = [(point.x - left) * devicePixelRatio, (point.y - top) * devicePixelRatio]
          // The fourth byte is the opacity, so anything drawn on the overlay at this point counts
          // as selected. A point outside the canvas reads as transparent and gives false.
          return context.getImageData(atX, atY, 1, 1).data[3]! > 0
        },
        { x, y },
      )
    },
  }
}

test('a long document is laid out to its end, and can be typed into, formatted and undone', async ({ openPage }) => {
  const { page, caret } = await openDocument(openPage, 'pages=300')
  // The label holds the current page and the page count, separated by a slash. While it has no
  // count, `Number` gives NaN, which fails the comparison and keeps the poll going.
  await expect.poll(async () => Number((await page.textContent('#page'))?.split('/')[1])).toBeGreaterThan(300)
  // A right-to-left interface must not move the pages.
  const lefts = await page
    .locator('#id_viewer > div')
    .first()
    .evaluate(sheet =>
      ['ltr', 'rtl', 'ltr'].map(direction => {
        // Measuring right after the change forces a new layout, so no waiting is needed. The last
        // `ltr` also restores the direction for the rest of the test.
        document.documentElement.dir = direction
        return sheet.getBoundingClientRect().left
      }),
    )
  expect(new Set(lefts).size).toBe(1)

  // Taps the last line of a paragraph.
  await page.touchscreen.tap(100, 311)
  await page.keyboard.press('End')
  // Read after End but before the first edit, because this is the exact place to which the undo
  // steps must return.
  const start = await caret()
  await page.keyboard.press('Enter')
  await page.keyboard.type('A heading')
  const typed = await caret()
  expect(typed.y).toBeGreaterThan(start.y)
  await page.click('#heading')
  await page.click('#center')
  expect((await caret()).x).toBeGreaterThan(typed.x + 50)
  await page.click('#table')
  await page.keyboard.type('cell')
  await page.keyboard.press('Tab')
  expect((await caret()).x).toBeGreaterThan(100)
  // Eight steps must revert everything since `start`. The heading alone has nine letters, so this
  // works only if typed letters are undone together. Steps left over must change nothing.
  for (let steps = 0; steps < 8; steps++) await page.click('#undo')
  expect(await caret()).toEqual(start)
})

test('fingers can scroll, zoom, and select across the end of a page', async ({ openPage }) => {
  const { page, drag, isSelected } = await openDocument(openPage, 'pages=20')
  // A resting finger selects a word at the bottom of the first page. Its end is then dragged to the next page.
  await drag([[150, 523]], [[150, 523]], { rest: 900, steps: 1 })
  const end = await page.evaluate(() => {
    const { editor } = window as unknown as {
      editor: { page: { touch: { delegate: { getSelectionEnds(): { end: object }; toScreen(end: object): Finger } } } }
    }
    const { delegate } = editor.page.touch
    return delegate.toScreen(delegate.getSelectionEnds().end) as unknown as { x: number; y: number }
  })
  // `toScreen` measures from the top of the pages' area, whereas fingers are placed in the window,
  // so the top of that area is added to y.
  const { y: top } = await stableBox(page.locator('#place'))
  await drag([[end.x, end.y + top]], [[200, 700]])
  // The finger was lifted at y 700, so text above it must be selected and text below it must not.
  // Both points are read in one poll, so they must be right at the same time.
  await expect.poll(() => Promise.all([isSelected(100, 648), isSelected(150, 750)])).toEqual([true, false])

  await drag([[330, 780]], [[330, 380]], { steps: 4 })
  await expect.poll(() => page.textContent('#page')).toMatch(/^[2-9] /)
  // While the pages are still moving, a tap only stops them. Two taps in quick succession would be a double tap.
  let [height, taps] = [0, 0]
  // Returns the height of the caret, which grows with the zoom, or 0 while no caret is visible.
  // The value is also kept in `height`, because the poll does not hand it back.
  const tappedHeight = async () => {
    // On a busy machine, a tap can select a word, whose handles would receive the next tap at the same place.
    await page.touchscreen.tap(200, 400 + 80 * (taps++ % 2))
    return (height = (await page.locator('#id_target_cursor').boundingBox())?.height ?? 0)
  }
  // The poll taps each time it checks, so this interval is also the pause that keeps two taps from
  // counting as a double tap.
  const interval = 600
  await expect.poll(tappedHeight, { interval }).toBeGreaterThan(0)
  const before = height
  await drag(
    [
      [150, 400],
      [250, 400],
    ],
    [
      [100, 400],
      [300, 400],
    ],
  )
  // The fingers move from 100 to 200 pixels apart, which is a zoom of about 2. The limit of 1.6
  // leaves room for movement that is not counted.
  await expect.poll(tappedHeight, { interval }).toBeGreaterThan(before * 1.6)
})

test('a turned phone shows the same place, even if the pages were gliding or a word is selected', async ({
  openPage,
}) => {
  const { page, drag } = await openDocument(openPage, 'pages=40')
  // The question is sent to the page as source text. It can use only its parameter and globals of
  // the page, not variables of the test, and its answer must be serializable.
  const askEditor = <Answer>(question: (editor: WordEditor) => Answer): Promise<Answer> =>
    page.evaluate(`(${String(question)})(window.editor)`)
  const shownPage = () => askEditor(editor => editor.page!.view.toPage({ x: 100, y: 0 })!.page)
  await expect.poll(async () => Number((await page.textContent('#page'))?.split('/')[1])).toBeGreaterThan(40)
  await askEditor(editor => editor.page!.scrollTo({ x: 0, y: 50, width: 0, height: 0, page: 20 }, 0))
  await expect.poll(shownPage).toBe(20)
  const turn = async (width: number, height: number) => {
    await askEditor(editor => {
      const { scroller } = editor.page!.touch!
      // Starts a scroll towards a place 200 pixels further up, so that the screen changes its size
      // while the pages are moving.
      scroller!.scrollTo(0, scroller!.offset.y - 200, 60_000)
    })
    await page.setViewportSize({ width, height })
    await expect.poll(() => askEditor(editor => editor.page!.touch!.scroller!.isMoving())).toBe(false)
  }
  await turn(844, 390)
  expect(await shownPage()).toBe(20)
  await turn(390, 844)
  expect(await shownPage()).toBe(20)

  // Selects a word at the bottom of the screen. The turned phone must scroll to keep this word visible.
  await drag([[150, 700]], [[150, 700]], { rest: 900, steps: 1 })
  await page.setViewportSize({ width: 844, height: 390 })
  const isWordVisible = () =>
    askEditor(({ page }) => {
      const { touch, view } = page!
      const { y } = touch!.delegate.toScreen(touch!.delegate.getSelectionEnds()!.start)
      // The height shows that the view has already taken its new size. Without this check, the
      // poll could succeed before the turn, when the word was still visible on the tall screen.
      return view.size.height < 400 && y > 0 && y < view.size.height
    })
  await expect.poll(isWordVisible).toBe(true)
})

test('a mouse can drag the corner of a table, Escape cancels the drag, and the cursor can be moved to another page', async ({
  openPage,
}) => {
  const screen = { viewport: { width: 1100, height: 800 }, isMobile: false, hasTouch: false, deviceScaleFactor: 1 }
  const { page, caret } = await openDocument(openPage, 'pages=12', screen)
  await page.mouse.click(400, 400)
  await page.click('#table')
  await caret()
  const corner = () =>
    page.evaluate(() => {
      const { editor } = window as unknown as { editor: import('../../src/engine/word/editor/word-editor').WordEditor }
      const { view, elements } = editor.page!
      const { left, top } = elements.view.getBoundingClientRect()
      // The ruler has a `table` only while the cursor is in one. The check also narrows the type
      // for the lines below.
      if (!('table' in view.ruler)) throw new Error('The cursor is in no table')
      const { x, columns, rows, page: index } = view.ruler.table
      const last = rows.at(-1)!
      // The right edge is the left edge plus all column widths: a table at 50 with columns of 100
      // and 120 ends at 270. The bottom comes from the last row.
      const tableEnd = { x: columns.reduce((sum, width) => sum + width, x), y: last.top + last.height, page: index }
      const point = view.toScreen(tableEnd)
      return { x: Math.round(point.x + left), y: Math.round(point.y + top) }
    })
  const drag = async (distance: number, key?: string) => {
    const { x, y } = await corner()
    // Grabs slightly outside the corner. The same 4 pixels are added to the target, so the corner
    // should move by exactly `distance`.
    await page.mouse.move(x + 4, y + 4)
    expect(await page.locator('#id_main_view').evaluate(view => view.style.cursor)).toBe('se-resize')
    await page.mouse.down()
    await page.mouse.move(x + 4 + distance, y + 4, { steps: 3 })
    // The button is still down here, so the key arrives in the middle of the drag.
    if (key) await page.keyboard.press(key)
    await page.mouse.up()
    await caret()
    return (await corner()).x - x
  }
  expect(await drag(-90)).toBe(-90)
  expect(await drag(60, 'Escape')).toBe(0)
  await page.click('#undo')
  // The corner is measured anew in each call, so this distance counts from where undo has put it.
  expect(await drag(-30)).toBe(-30)

  const before = await caret()
  await page.evaluate(() =>
    (window as unknown as { editor: { zyl_goToPage(page: number): void } }).editor.zyl_goToPage(7),
  )
  // `zyl_goToPage` counts pages from 0 but the label counts from 1, so page 7 is shown as 8.
  await expect.poll(() => page.textContent('#page')).toMatch(/^8 /)
  expect((await caret()).y).not.toBe(before.y)
  await page.keyboard.type('x')
  expect(await page.textContent('#page')).toMatch(/^8 /)
})

test('a finger that taps text under a border handle of a table moves the cursor out of the table', async ({
  openPage,
}) => {
  const { page, drag, caret } = await openDocument(openPage, 'pages=2')
  await page.touchscreen.tap(100, 311)
  await page.keyboard.press('Enter')
  await page.click('#table')
  const inTable = await caret()
  const finger = await page.evaluate((): Finger => {
    const { editor } = window as unknown as { editor: WordEditor }
    const { view, elements, tableHandles } = editor.page!
    if (!('table' in view.ruler)) throw new Error('The cursor is in no table')
    // Bracket access compiles even if the member is private, and keeps its type. The handle's
    // center is relative to the view, whose window position is added below.
    const { center } = tableHandles['handles'](view.ruler.table).find(({ kind }) => kind === 'column')!
    const { left, top } = elements.view.getBoundingClientRect()
    return [left + center.x, top + center.y]
  })
  await drag([finger], [finger], { steps: 0 })
  await expect.poll(async () => (await caret()).y).toBeLessThan(inTable.y)
})

test('after random edits, the pages look as if they were drawn from scratch', async ({ openPage }) => {
  const { page } = await openDocument(openPage, 'pages=6')
  // A function cannot be passed to the page as a value, so its source is evaluated there. It must
  // therefore not depend on imports or variables of its module.
  await page.evaluate(`window.pictureOfPages = ${String(pictureOfPages)}`)
  const pictures = await page.evaluate(async () => {
    const { editor, pictureOfPages: read } = window as unknown as {
      editor: import('../../src/engine/word/editor/word-editor').WordEditor
      pictureOfPages: typeof pictureOfPages
    }
    const shown = editor.page!
    const { viewer } = shown.elements
    const settle = async () => {
      // Waits for at least 25 frames, and until three in a row have left no frame requested. If
      // one is still requested at the 25th, the wait ends at the 28th at the earliest.
      for (let [frame, calm] = [0, 0]; frame < 25 || calm < 3; frame++) {
        await new Promise(done => requestAnimationFrame(done))
        calm = shown.frames['frame'] === undefined ? calm + 1 : 0
      }
    }
    let seed = 7
    // The same seed gives the same edits in every run. The first call yields 7 * 48271 = 337897,
    // so `random(4)` would return 1. Products stay below 2 ** 53 and are therefore exact.
    const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
    const press = (key: string) => editor.input.keyDown(new KeyboardEvent('keydown', { key }))
    const edits = [
      () => 'gypsy (ÅÉ)'.split('').forEach(letter => editor.input.replaceAroundCaret(0, 0, letter, 0)),
      () => press('Enter'),
      () => press('Backspace'),
      () => editor.zyl_undo(),
      () => editor.zyl_goToPage(random(4)),
      () => editor.zyl_setZoom([0.44, 0.8, 1.3][random(3)]!),
    ]
    const found: string[][] = []
    const compare = async () => {
      await settle()
      const before = read(viewer)
      // Dropping the stored pictures forces the second reading to come from new drawings, while
      // the first shows what the edits left behind. The document must not change between the two.
      shown.pictures.clear()
      shown.mark('pictures', 'view')
      await settle()
      found.push([before, read(viewer)])
    }
    for (let round = 0; round < 24; round++) {
      const { width, height } = shown.view.size
      editor.pointer.down(shown.view.toPage({ x: random(width), y: random(height) })!, { presses: 1 + random(2) })
      editor.pointer.up()
      edits[random(edits.length)]!()
      await new Promise(done => requestAnimationFrame(done))
      // The other rounds wait for a single frame only, so edits can overlap with unfinished
      // drawing. Comparisons follow rounds 5, 11, 17 and 23.
      if (round % 6 === 5) await compare()
    }
    // Blank pages have no canvas until something is typed there.
    editor.zyl_selectAll()
    press('Delete')
    for (let line = 0; line < 5; line++) press('Enter')
    await compare()
    edits[0]!()
    await compare()
    return found
  })
  // Four comparisons come from the random rounds and two from the emptied document.
  expect(pictures).toHaveLength(6)
  // Comparing first and expecting `true` keeps a failure from printing both pictures as text.
  for (const [edited, anew] of pictures) expect(edited === anew).toBe(true)
})
