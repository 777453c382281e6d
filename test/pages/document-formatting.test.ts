/*
 * Checks the editing panel against the document behind it: its pages follow the selection, it
 * doesn't cover the text being worked on, and each choice has its effect and is shown as chosen.
 * The first test removes a selected object by undo while deeper pages about it are open. The
 * second compares scroll and cursor positions before and after panels open. The third walks
 * through the table of choices below in a single panel session and then undoes everything,
 * comparing the file with its first state.
 */
import { expect } from 'vitest'
import { DocumentUser } from './editor-user'
import { test } from './page-test'

test('panel pages about a shape or a table close when undo removes it', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const undo = () => frame.locator('#btn-undo').tap()
  const tabs = () => frame.getByRole('tab').allTextContents()

  await user.openPanel('add', 'Shape')
  await user.choose('Star')
  await user.openPanel('edit')
  // Goes two pages deep, so that undo has to close more than the page on top.
  await user.choose('Line', 'Line color')
  await undo()
  await expect.poll(tabs).toEqual(['Text', 'Paragraph'])
  // Only the first page of the panel is left, now with the tabs for plain text.
  await expect.poll(() => frame.locator('.panel-page').count()).toBe(1)
  await user.closePanel()

  await page.touchscreen.tap(200, 236)
  await user.openPanel('add')
  await user.choose('Insert table')
  await user.panelIsClosed()
  await user.openPanel('edit', 'Table')
  await user.choose('Table style')
  await undo()
  await expect.poll(tabs).toEqual(['Text', 'Paragraph'])
  await expect.poll(() => frame.locator('.panel-page').count()).toBe(1)
})

test('text stays visible while it is formatted or typed', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { page } = user
  const scroll = () => user.ask(editor => editor.page!.view.scroll.y)
  // The vertical place of the cursor in the view, so it changes when the page scrolls, even if the
  // cursor stays in the same line.
  const caret = () => user.ask(editor => editor.page!.view.toScreen(editor.page!.view.caretOnPage!).y)

  await page.touchscreen.tap(200, 630)
  // Top edge of the open panel in the view, in pixels.
  const edge = 844 / 2 - 44
  expect(await caret()).toBeGreaterThan(edge)
  await user.openPanel('edit')
  await expect.poll(caret).toBeLessThan(edge)
  expect(await caret()).toBeGreaterThan(0)
  await user.closePanel()
  // The scrolling done for the panel is taken back when it closes.
  await expect.poll(scroll).toBe(0)

  // The top of the page that gets the star is out of view.
  await user.ask(editor => editor.page!.scrollTo({ x: 0, y: 130, width: 0, height: 0, page: 0 }, 0))
  const before = await scroll()
  expect(before).toBeGreaterThan(100)
  await page.touchscreen.tap(200, 100)
  await user.openPanel('add', 'Shape')
  await user.choose('Star')
  await expect.poll(() => user.ask(editor => editor.zyl_getSelectedDrawings()?.kind)).toBe('shape')
  // The middle is calculated from the position and size of the star, in the units of its page, and
  // then converted to pixels of the view.
  const middle = await user.ask(editor => {
    const { Position, Width, Height } = editor.zyl_getSelectedDrawings()!.value
    const { view } = editor.page!
    return view.toScreen({ x: Position!.x + Width! / 2, y: Position!.y + Height! / 2, page: view.visiblePages.first })
  })
  await user.panelIsClosed()
  // Below the toolbar, and away from the star's handle.
  await page.touchscreen.tap(middle.x, middle.y + 44 + 12)
  await page.keyboard.type('Star')
  // The cursor of text in a shape has a transform, so this shows that the typing went into the
  // star.
  expect(await user.ask(editor => editor.page!.view.caret?.transform !== undefined)).toBe(true)
  // Unwanted scrolling could start a little later, so the test waits before comparing. Polling
  // would succeed at once and miss it.
  await page.waitForTimeout(100)
  expect(await scroll()).toBe(before)
})

/** Choices in the editing panel: the tab, the path to the choice, and the expected format afterwards. */
const choices: readonly (readonly [tab: string, path: readonly string[], expected: object])[] = [
  ['Text', ['Italic'], { Italic: true }],
  ['Text', ['Strikethrough'], { Strikeout: true }],
  ['Text', ['Additional formatting', 'Double strikethrough'], { Strikeout: false, DStrikeout: true }],
  ['Text', ['Additional formatting', 'Subscript'], { VertAlign: 2 }],
  ['Text', ['Additional formatting', 'Small caps'], { SmallCaps: true }],
  ['Text', ['Additional formatting', 'All caps'], { SmallCaps: false, Caps: true }],
  ['Text', ['Justify'], { Jc: 3 }],
  ['Text', ['Bullets', '♦'], { list: '♦' }],
  ['Text', ['Multilevel list', '1. 1.1. 1.1.1.'], { list: '1.1.' }],
  ['Text', ['Line spacing', '1.5'], { Line: 1.5 }],
  ['Paragraph', ['Page break before'], { PageBreakBefore: true }],
  ['Paragraph', ['Keep with next'], { KeepNext: true }],
  ['Table', ['Align center'], { alignment: 2 }],
  ['Table', ['Text around it'], { hasTextAround: true, alignment: 2 }],
  ['Table', ['Repeat as heading'], { repeatsHeading: true }],
  ['Table', ['Table style', 'Total row'], { LastRow: true }],
  ['Table', ['Table style', 'Table Bands 2'], { tableStyle: 'Table Bands 2' }],
  ['Table', ['Borders', 'Outside borders'], { lines: 'top,right,bottom,left' }],
]

test('each choice for text and tables is applied, shown as chosen, and undone', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  const atStart = await user.bytes()
  // The table is added at the tapped place. Selecting the typed word gives the text choices
  // something to act on, while the cursor stays in a cell for the table choices.
  await page.touchscreen.tap(200, 300)
  await user.ask(editor => editor.zyl_addTable(2, 2, 'Table Lines 1'))
  await page.keyboard.type('one')
  await page.keyboard.press('Shift+Home')
  // Collects the values under the same names as in the list of choices. Values of a table are
  // undefined outside of one.
  const format = () =>
    user.ask(editor => {
      const { text, paragraph, list, table } = editor.zyl_getSelectionFormat()
      const { Italic, Strikeout, DStrikeout, VertAlign, SmallCaps, Caps } = text
      const { Jc, PageBreakBefore, KeepNext, Spacing } = paragraph
      const { alignment, hasTextAround, repeatsHeading, look, styleName } = table ?? {}
      // Keeps the names of the drawn lines only. Joined, they must equal "top,right,bottom,left",
      // so a line drawn between the cells would fail the comparison.
      const lines = Array.from(editor.zyl_getTableLines()?.drawn ?? []).flatMap(([line, isDrawn]) =>
        isDrawn ? line : [],
      )
      return {
        Italic,
        Strikeout,
        DStrikeout,
        VertAlign,
        SmallCaps,
        Caps,
        Jc,
        PageBreakBefore,
        KeepNext,
        list,
        Line: Spacing.Line,
        alignment,
        hasTextAround,
        repeatsHeading,
        LastRow: look?.LastRow,
        tableStyle: styleName,
        lines: lines.join(),
      }
    })

  await user.openPanel('edit')
  // The page on top is the last one that isn't inert. The locator is evaluated again at each use,
  // so it also fits pages opened later.
  const shown = frame.locator('.panel-page:not([inert])').last()
  // The order of the choices matters, because the formats add up: double strikethrough must switch
  // off the strikethrough set just before, and text around the table must keep its centring.
  for (const [tab, path, expected] of choices) {
    await frame.getByRole('tab', { name: tab }).tap()
    await user.choose(...path)
    expect(await format(), path.join(' › ')).toMatchObject(expected)
    // Switches are check boxes and the other choices are buttons, so the state is read from
    // checked or from the pressed attribute.
    const isOn = await shown
      .getByLabel(path.at(-1)!, { exact: true })
      .last()
      .evaluate(element => (element instanceof HTMLInputElement ? element.checked : element.ariaPressed === 'true'))
    expect(isOn, path.join(' › ')).toBe(true)
    // A path with several steps has opened a page that must be left, so that the tabs can be
    // reached for the next choice.
    if (path.length > 1) await user.choose('Back')
  }
  await user.closePanel()
  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})
