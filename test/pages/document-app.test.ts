/*
 * Drives the document editor the way a finger on a phone would, with taps, typed keys and panel
 * choices, and then asks the editor inside the page what it now holds. The tests don't depend on
 * each other: each opens its own page and loads the sample contract. Three of them read the file's
 * bytes first and compare them again after undoing everything, so a step that undo can't fully
 * take back fails there. The tap positions are fixed pixels, so they depend on the layout of the
 * sample and the size of the page.
 */
import { expect } from 'vitest'
import { DocumentUser } from './editor-user'
import { test } from './page-test'

test('a contract can be written, formatted and searched, and undoing everything restores the original file', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()

  await page.touchscreen.tap(200, 236)
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('A clause')
  // Flattens the format at the cursor into plain values. The table is reduced to a yes or no,
  // since the test only needs to know whether the cursor is in one.
  const format = () =>
    user.ask(editor => {
      const { styleName, list, text, paragraph, table } = editor.zyl_getSelectionFormat()
      const look = { font: text.RFonts.Latin?.Name, size: text.FontSize, isBold: text.Bold, isItalic: text.Italic }
      return { ...look, styleName, list, alignment: paragraph.Jc, isInTable: table !== undefined }
    })

  await user.openPanel('edit', 'Paragraph')
  await user.choose('Style')
  await user.choose('Heading 2')
  await user.choose('Back')
  await frame.getByRole('tab', { name: 'Text' }).tap()
  await user.choose('Italic', 'Larger', 'Align center')
  await user.choose('Bullets')
  await user.choose('▪')
  await user.choose('Back')
  await user.closePanel()
  // The keys that aren't listed, such as the size, are ignored by this match, so the effect of
  // Larger is covered only by the undo at the end.
  expect(await format()).toMatchObject({ styleName: 'heading 2', list: '▪', alignment: 2, isItalic: true })

  await page.keyboard.press('Enter')
  await user.openPanel('add')
  await user.choose('Insert table')
  // Inserting a table closes the panel by itself, so the test waits here instead of closing it.
  // Keys typed earlier could miss the new cell.
  await user.panelIsClosed()
  await page.keyboard.type('cell')
  expect((await format()).isInTable).toBe(true)
  await user.openPanel('edit', 'Table')
  await user.choose('Insert row below', 'Delete columns')
  await user.closePanel()

  await frame.locator('#btn-search').tap()
  await frame.getByLabel('Search settings').tap()
  // The choice must come before the fields are filled, because the test needs the Replace field.
  await user.choose('Find and replace all')
  await user.closePanel()
  await frame.getByRole('textbox', { name: 'Search' }).fill('clause')
  await frame.getByRole('textbox', { name: 'Replace' }).fill('rule')
  await frame.getByText('Replace all').tap()
  await frame.getByLabel('Close search').tap()
  // The typed paragraph has a heading style, so it is in the outline, and its bullet is part of
  // the text there: "▪ A clause" has become "▪ A rule".
  await expect.poll(() => user.ask(editor => editor.zyl_getOutline().map(({ text }) => text))).toContain('▪ A rule')

  // Comparing first and expecting true keeps the message of a failure short, as it doesn't print
  // two whole files.
  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a contract can get a table of contents, links and sums, and its headers are searched', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const addOther = async (...choices: string[]) => {
    await user.openPanel('add', 'Other')
    await user.choose(...choices)
  }
  const head = () => user.ask(editor => editor.zyl_getDocumentHead(300))

  // The existing table of contents takes the chosen style.
  await addOther('Table of contents')
  await frame.locator('#toc2 canvas').waitFor()
  await frame.getByLabel('With blue links').tap()
  await user.panelIsClosed()
  // Only white space may stand between the entries, so a page number after "The work" would make
  // the match fail.
  expect(await head()).toMatch(/1\.\s+The work\s+2\.\s+The price\s+3\.\s+The end\s+Schedule\s+1\./)

  const word = { x: 216, y: 211 }
  await page.touchscreen.tap(word.x, word.y)
  await addOther('Link', 'Place in the document', 'Schedule', 'Insert')
  await user.panelIsClosed()
  // The new link starts where the first tap put the cursor. A tap 10 pixels further right lands
  // inside it, so that the panel offers the Link tab.
  await page.touchscreen.tap(word.x + 10, word.y)
  const link = () => user.ask(editor => editor.zyl_getSelectionFormat().link?.address)
  await user.openPanel('edit', 'Link')
  await frame.getByLabel('Address').fill('example.com/boats')
  await user.choose('Done')
  expect(await link()).toBe('http://example.com/boats')

  await page.touchscreen.tap(245, 301)
  await user.openPanel('edit', 'Table')
  await user.choose('Formula', 'Done')
  await user.panelIsClosed()
  // Nothing was typed into the formula page, so this is the formula it suggested. The field must
  // already exist at the cursor, hence isNew is false.
  expect(await user.ask(editor => editor.zyl_getTableFormula())).toMatchObject({ formula: '=SUM(ABOVE)', isNew: false })

  await frame.locator('#btn-search').tap()
  await frame.getByRole('textbox', { name: 'Search' }).fill('draft of')
  await frame.locator('.search-results').getByText('2').waitFor()
  // The search ignores case: "draft of" finds and selects "Draft of".
  await expect.poll(() => user.ask(editor => editor.zyl_getSelectedText())).toBe('Draft of')
})

test('headers open with a double tap, and pages can get numbers, footnotes and another orientation', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { page } = user
  const atStart = await user.bytes()
  const session = await page.context().newCDPSession(page)
  const tapTwice = async (x: number, y: number) => {
    // The events are sent without waiting for the page. On a busy machine the finger would otherwise rest so long that
    // it selects text.
    const types = ['touchStart', 'touchEnd', 'touchStart', 'touchEnd'] as const
    // A touchStart names the finger that goes down. A touchEnd gets an empty list, because no
    // finger is left on the screen.
    const touchPoints = [{ x, y }]
    await Promise.all(
      types.map(type =>
        session.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchStart' ? touchPoints : [] }),
      ),
    )
  }
  const header = () => user.ask(editor => editor.zyl_getSelectionFormat().header)
  const addOther = async (...choices: string[]) => {
    await user.openPanel('add', 'Other')
    await user.choose(...choices)
    await user.panelIsClosed()
  }

  await tapTwice(140, 84)
  await expect.poll(header).toMatchObject({ kind: 'header', hasDifferentFirstPage: false })
  await page.keyboard.type('Final ')
  await user.openPanel('edit', 'Header')
  await user.choose('Different first page')
  await user.closePanel()
  expect(await header()).toMatchObject({ hasDifferentFirstPage: true })
  await addOther('Page number', 'Bottom right')
  // A double tap in the text leaves the header again, and the format then has no header entry.
  await tapTwice(200, 250)
  await expect.poll(header).toBeUndefined()

  await addOther('Footnote')
  await page.keyboard.type('See the schedule.')
  const notes = () => user.ask(editor => editor.document.footnotes.notes.length)
  expect(await notes()).toBe(2)
  await user.openPanel('settings')
  await user.choose('Page setup', 'Landscape')
  await user.closePanel()
  // With 0 digits, a difference of less than 0.5 is accepted, so 296.9 would pass.
  expect(await user.ask(editor => editor.zyl_getSectionSettings().width)).toBeCloseTo(297, 0)

  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a contract can be drawn on by hand, and undo restores the original file', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()
  // This tap is in the table, which then has handles next to it.
  await page.touchscreen.tap(200, 230)
  await user.openPanel('add', 'Other')
  await user.choose('Draw by hand')
  const eraseAll = frame.getByLabel('Erase all ink')
  await user.panelIsClosed()
  expect(await eraseAll.isEnabled()).toBe(false)
  await frame.getByLabel('Color and line').tap()
  await user.choose('Custom color', 'Close')
  const settings = frame.locator('.modal-in', { hasText: 'Line size' })
  await settings.getByLabel('Close').tap()
  // The sheet must be gone before the finger draws, or it could catch the stroke.
  await settings.waitFor({ state: 'detached' })
  await user.drag([90, 225], [150, 350], [250, 320])
  const hasInk = () => user.ask(editor => editor.zyl_HaveInks())
  // The tap waits until the button is enabled. It was disabled without ink, so this also shows
  // that the stroke has arrived.
  await eraseAll.tap()
  await expect.poll(hasInk).toBe(false)
  await frame.locator('#btn-undo').tap()
  await expect.poll(() => eraseAll.isEnabled()).toBe(true)
  await frame.getByText('Done').tap()
  await frame.locator('#btn-edit').waitFor()
  expect(await hasInk()).toBe(true)

  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})
