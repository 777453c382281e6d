import { expect } from 'vitest'
import { DocumentUser } from './editor-user'
import { standingBox, test } from './page-test'

test('a contract can be written, formatted and searched, and undoing everything restores the original file', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  // A saved file contains the time at which it was written.
  await user.page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()

  await page.touchscreen.tap(200, 236)
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('A clause')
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
  expect(await format()).toMatchObject({ styleName: 'heading 2', list: '▪', alignment: 2, isItalic: true })

  await page.keyboard.press('Enter')
  await user.openPanel('add')
  await user.choose('Insert table')
  await user.panelIsGone()
  await page.keyboard.type('cell')
  expect((await format()).isInTable).toBe(true)
  await user.openPanel('edit', 'Table')
  await user.choose('Insert row below', 'Delete columns')
  await user.closePanel()

  await frame.locator('#btn-search').tap()
  await frame.getByLabel('Search settings').tap()
  await user.choose('Find and replace all')
  await user.closePanel()
  await frame.getByRole('textbox', { name: 'Search' }).fill('clause')
  await frame.getByRole('textbox', { name: 'Replace' }).fill('rule')
  await frame.getByText('Replace all').tap()
  await frame.getByLabel('Close search').tap()
  await expect.poll(() => user.ask(editor => editor.zyl_getOutline().map(({ text }) => text))).toContain('▪ A rule')

  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a held button repeats until the finger is lifted or its panel closes, as one undo step', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const size = () => user.ask(editor => editor.zyl_getSelectionFormat().text.FontSize ?? 0)
  await page.touchscreen.tap(200, 236)
  await page.keyboard.press('Shift+End')
  const atStart = await size()
  await user.openPanel('edit')
  await user.choose('Larger')
  const afterTap = await size()
  expect(afterTap).toBeGreaterThan(atStart)

  const finger = await page.context().newCDPSession(page)
  const hold = async () => {
    const { x, y, width, height } = await standingBox(frame.getByLabel('Larger', { exact: true }))
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 }]
    const before = await size()
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    await expect.poll(size).toBeGreaterThan(before + 3)
  }
  const staysSame = async () => {
    const reached = await size()
    await page.waitForTimeout(300)
    expect(await size()).toBe(reached)
  }
  await hold()
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await staysSame()
  const afterHold = await size()
  await hold()
  // The app calls this function for the phone's back key.
  await page.evaluate('JS_tryClosePopup()')
  await user.panelIsGone()
  await staysSame()
  await finger.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] })

  const undone: number[] = []
  for (let i = 0; i < 3; i++) {
    await user.ask(editor => editor.zyl_undo())
    undone.push(await size())
  }
  expect(undone).toEqual([afterHold, afterTap, atStart])
})

test('a protected letter is read-only until its password is entered', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  const openProtection = async () => {
    await user.openPanel('settings')
    await user.choose('Protection')
  }
  const head = () => user.ask(editor => editor.zyl_getDocumentHead(200))
  const atStart = await head()

  await openProtection()
  await frame.getByLabel('Password', { exact: true }).fill('secret')
  await frame.getByLabel('Repeat password', { exact: true }).fill('secret')
  await user.choose('Protect')
  await frame.locator('#btn-edit:disabled').waitFor()
  await user.panelIsGone()
  await page.touchscreen.tap(200, 200)
  await page.keyboard.type('x')
  expect(await head()).toBe(atStart)

  await openProtection()
  await frame.getByLabel('Password', { exact: true }).fill('wrong')
  await user.choose('Stop protection')
  await frame.getByRole('alertdialog').getByText('OK').tap()
  expect(await user.ask(editor => editor.permits('edit'))).toBe(false)
  await frame.getByLabel('Password', { exact: true }).fill('secret')
  await user.choose('Stop protection')
  await frame.locator('#btn-edit:not(:disabled)').waitFor()
  await user.panelIsGone()
  await page.touchscreen.tap(200, 200)
  await page.keyboard.type('x')
  expect(await head()).not.toBe(atStart)

  // Undo removes the typed letter first, and then restores the protection.
  const undo = frame.locator('#btn-undo:not(:disabled)')
  await undo.tap()
  await undo.tap()
  await frame.locator('#btn-edit:disabled').waitFor()
  await undo.tap()
  await frame.locator('#btn-edit:not(:disabled)').waitFor()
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
  await user.panelIsGone()
  expect(await head()).toMatch(/1\.\s+The work\s+2\.\s+The price\s+3\.\s+The end\s+Schedule\s+1\./)

  const word = { x: 216, y: 211 }
  await page.touchscreen.tap(word.x, word.y)
  await addOther('Link', 'Place in the document', 'Schedule', 'Insert')
  await user.panelIsGone()
  await page.touchscreen.tap(word.x + 10, word.y)
  const link = () => user.ask(editor => editor.zyl_getSelectionFormat().link?.address)
  await user.openPanel('edit', 'Link')
  await frame.getByLabel('Address').fill('example.com/boats')
  await user.choose('Done')
  expect(await link()).toBe('http://example.com/boats')

  await page.touchscreen.tap(245, 301)
  await user.openPanel('edit', 'Table')
  await user.choose('Formula', 'Done')
  await user.panelIsGone()
  expect(await user.ask(editor => editor.zyl_getTableFormula())).toMatchObject({ formula: '=SUM(ABOVE)', isNew: false })

  await frame.locator('#btn-search').tap()
  await frame.getByRole('textbox', { name: 'Search' }).fill('draft of')
  await frame.locator('.search-results').getByText('2').waitFor()
  await expect.poll(() => user.ask(editor => editor.zyl_getSelectedText())).toBe('Draft of')
})

test('headers open with a double tap, and pages can get numbers, footnotes and another orientation', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const { page } = user
  const atStart = await user.bytes()
  const session = await page.context().newCDPSession(page)
  const tapTwice = async (x: number, y: number) => {
    // The events are sent without waiting for the page. On a busy machine the finger would otherwise rest so long that
    // it selects text.
    const types = ['touchStart', 'touchEnd', 'touchStart', 'touchEnd'] as const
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
    await user.panelIsGone()
  }

  await tapTwice(140, 84)
  await expect.poll(header).toMatchObject({ kind: 'header', hasDifferentFirstPage: false })
  await page.keyboard.type('Final ')
  await user.openPanel('edit', 'Header')
  await user.choose('Different first page')
  await user.closePanel()
  expect(await header()).toMatchObject({ hasDifferentFirstPage: true })
  await addOther('Page number', 'Bottom right')
  await tapTwice(200, 250)
  await expect.poll(header).toBeUndefined()

  await addOther('Footnote')
  await page.keyboard.type('See the schedule.')
  const notes = () => user.ask(editor => editor.document.footnotes.notes.length)
  expect(await notes()).toBe(2)
  await user.openPanel('settings')
  await user.choose('Page setup', 'Landscape')
  await user.closePanel()
  expect(await user.ask(editor => editor.zyl_getSectionSettings().width)).toBeCloseTo(297, 0)

  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a contract can be drawn on by hand, and undo restores the original file', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()
  // This tap is in the table, which then has handles next to it.
  await page.touchscreen.tap(200, 230)
  await user.openPanel('add', 'Other')
  await user.choose('Draw by hand')
  const eraseAll = frame.getByLabel('Erase all ink')
  await user.panelIsGone()
  expect(await eraseAll.isEnabled()).toBe(false)
  await frame.getByLabel('Color and line').tap()
  await user.choose('Custom color', 'Close')
  const settings = frame.locator('.modal-in', { hasText: 'Line size' })
  await settings.getByLabel('Close').tap()
  await settings.waitFor({ state: 'detached' })
  await user.drag([90, 225], [150, 350], [250, 320])
  const hasInk = () => user.ask(editor => editor.zyl_HaveInks())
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

test('a menu opens at the cursor and at a selected picture, for which no keyboard is shown', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('invitation')
  const { frame, page } = user
  const menu = frame.locator('.pop-menu.modal-in')
  const keyboard = () => frame.locator('#area_id').evaluate(({ inputMode }: HTMLElement) => inputMode)
  // Without the time between them, the taps would be a double tap.
  for (const time of ['09:00', '09:01']) {
    await page.clock.setFixedTime(`2026-05-04T${time}`)
    await page.touchscreen.tap(195, 113)
  }
  await menu.getByText('Paste').waitFor()
  expect([await menu.getByText('Cut').count(), await keyboard()]).toEqual([0, 'text'])
  await page.clock.setFixedTime('2026-05-04T09:02')
  for (const y of [113, 114]) await page.touchscreen.tap(195, y)
  await menu.getByText('Cut').waitFor()
  await page.touchscreen.tap(195, 160)
  await menu.getByText('Cut').waitFor()
  expect([await user.ask(editor => editor.zyl_getSelectedDrawings()?.kind), await keyboard()]).toEqual([
    'image',
    'none',
  ])
})

test('a tap on text beside an open panel moves the cursor, but the keyboard only returns when the panel closes', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  const area = frame.locator('#area_id')
  const keyboard = () => area.evaluate(({ inputMode }: HTMLElement) => [inputMode, document.activeElement?.id])
  const caret = () => user.ask(editor => editor.page!.view.caretOnPage?.y)
  await page.touchscreen.tap(200, 236)
  expect(await keyboard()).toEqual(['text', 'area_id'])
  await user.openPanel('edit')
  await standingBox(frame.locator('.sheet-modal'))
  const before = await caret()
  await page.touchscreen.tap(200, 136)
  await expect.poll(caret).not.toBe(before)
  expect(await keyboard()).toEqual(['none', 'area_id'])
  await user.closePanel()
  await expect.poll(keyboard).toEqual(['text', 'area_id'])
})

test('deleting a long text brings back the hidden toolbar', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const bar = user.frame.locator('#editor-navbar')
  await user.drag([200, 600], [200, 300])
  await bar.and(user.frame.locator('.is-hidden')).waitFor()
  await user.ask(editor => {
    editor.zyl_selectAll()
    editor.zyl_removeSelected()
  })
  await bar.and(user.frame.locator(':not(.is-hidden)')).waitFor()
  await user.frame.locator('#btn-undo').tap()
})

test('typing with a hardware keyboard continues after a panel has closed', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('contract')
  await page.evaluate(() => Object.assign(window, { isKeyboardAway: true }))
  await page.touchscreen.tap(190, 118)
  await page.keyboard.press('Control+Home')
  await page.keyboard.type('Our ')
  await user.openPanel('edit')
  await user.closePanel()
  await page.keyboard.type('own ')
  expect(await user.ask(editor => editor.zyl_getDocumentHead(8))).toMatch(/^Our own /)
})

test('the list of headings opens at the heading that contains the cursor', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  await user.ask(editor => {
    editor.zyl_selectAll()
    editor.zyl_enterText(Array.from({ length: 60 }, (_, i) => `Chapter ${i + 1}`).join('\n'))
    editor.zyl_selectAll()
    editor.zyl_setParagraphStyle('heading 1')
    editor.zyl_goToHeading(editor.zyl_getOutline().at(-1)!.id)
  })
  await user.openPanel('settings')
  await user.choose('Headings')
  await user.frame.getByRole('button', { name: 'Chapter 60', pressed: true }).waitFor()
})
