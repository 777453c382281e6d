import { expect } from 'vitest'
import { User } from './document-user'
import { test } from './page-test'

test('a contract is written, formatted and searched, and undoing it all gives the file of the start', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  // A saved file says when it was written.
  await user.page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()

  await page.touchscreen.tap(200, 250)
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('A clause')
  const format = () =>
    user.ask(editor => {
      const { styleName, list, text, paragraph, table } = editor.zyl_getSelectionFormat()
      const look = { font: text.RFonts.Latin?.Name, size: text.FontSize, isBold: text.Bold, isItalic: text.Italic }
      return { ...look, styleName, list, alignment: paragraph.Jc, isInTable: table !== undefined }
    })

  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Paragraph' }).tap()
  await user.choose('Style')
  await user.choose('Heading 2')
  await user.back()
  await frame.getByRole('tab', { name: 'Text' }).tap()
  await user.press('Italic', 'Larger', 'Align center')
  await user.choose('Bullets')
  await user.choose('▪')
  await user.back()
  await user.closePanel()
  expect(await format()).toMatchObject({ styleName: 'heading 2', list: '▪', alignment: 2, isItalic: true })

  await page.keyboard.press('Enter')
  await frame.locator('#btn-add').tap()
  await user.choose('Insert table')
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  await page.keyboard.type('cell')
  expect((await format()).isInTable).toBe(true)
  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Table' }).tap()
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
  expect(await user.ask(editor => editor.zyl_getOutline().map(({ text }) => text))).toContain('▪ A rule')

  const undo = frame.locator('#btn-undo:not(:disabled)')
  while ((await undo.count()) > 0) await undo.tap()
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a held button repeats until the finger leaves or its panel closes, as one undo step', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const size = () => user.ask(editor => editor.zyl_getSelectionFormat().text.FontSize ?? 0)
  await page.touchscreen.tap(200, 250)
  await page.keyboard.press('Shift+End')
  const atStart = await size()
  await frame.locator('#btn-edit').tap()
  await user.press('Larger')
  const afterTap = await size()
  expect(afterTap).toBeGreaterThan(atStart)

  const finger = await page.context().newCDPSession(page)
  const hold = async () => {
    const { x, y, width, height } = (await frame.getByLabel('Larger', { exact: true }).boundingBox())!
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
  // The phone's back key.
  await page.evaluate('JS_tryClosePopup()')
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  await staysSame()
  await finger.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] })

  const undone: number[] = []
  for (let i = 0; i < 3; i++) {
    await user.ask(editor => editor.zyl_undo())
    undone.push(await size())
  }
  expect(undone).toEqual([afterHold, afterTap, atStart])
})

test('a protected contract can only be read until its password is given', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  const openProtection = async () => {
    await frame.locator('#btn-settings').tap()
    await user.choose('Protection')
  }
  const head = () => user.ask(editor => editor.zyl_getDocumentHead(200))
  const atStart = await head()

  await openProtection()
  await frame.getByLabel('Password', { exact: true }).fill('secret')
  await frame.getByLabel('Repeat password', { exact: true }).fill('secret')
  await user.choose('Protect')
  await frame.locator('#btn-edit:disabled').waitFor()
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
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
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  await page.touchscreen.tap(200, 200)
  await page.keyboard.type('x')
  expect(await head()).not.toBe(atStart)

  // With the letter goes the end of the protection.
  const undo = frame.locator('#btn-undo:not(:disabled)')
  await undo.tap()
  await undo.tap()
  await frame.locator('#btn-edit:disabled').waitFor()
  await undo.tap()
  await frame.locator('#btn-edit:not(:disabled)').waitFor()
})

test('a contract gets contents, links and sums, and its headers are searched', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const addOther = async (...choices: string[]) => {
    await frame.locator('#btn-add').tap()
    await frame.getByRole('tab', { name: 'Other' }).tap()
    await user.choose(...choices)
  }
  const head = () => user.ask(editor => editor.zyl_getDocumentHead(300))

  // The table of contents that is there takes the chosen look.
  await addOther('Table of contents')
  await frame.locator('#toc2 canvas').waitFor()
  await frame.getByLabel('With blue links').tap()
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  expect(await head()).toMatch(/1\.\s+The work\s+2\.\s+The price\s+3\.\s+The end\s+Schedule\s+1\./)

  const word = { x: 210, y: 162 }
  await page.touchscreen.tap(word.x, word.y)
  await addOther('Link', 'Place in the document', 'Schedule', 'Insert')
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  await page.touchscreen.tap(word.x + 10, word.y)
  const link = () => user.ask(editor => editor.zyl_getSelectionFormat().link?.address)
  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Link' }).tap()
  await frame.getByLabel('Address').fill('example.com/boats')
  await user.choose('Done')
  expect(await link()).toBe('http://example.com/boats')

  await page.touchscreen.tap(235, 241)
  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Table' }).tap()
  await user.choose('Formula', 'Done')
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  expect(await user.ask(editor => editor.zyl_getTableFormula())).toMatchObject({ formula: '=SUM(ABOVE)', isNew: false })

  await frame.locator('#btn-search').tap()
  await frame.getByRole('textbox', { name: 'Search' }).fill('draft of')
  await frame.locator('.search-results').getByText('2').waitFor()
  expect(await user.ask(editor => editor.zyl_getSelectedText())).toBe('Draft of')
})

test('headers are edited with two taps, and pages get numbers, notes and another shape', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()
  const session = await page.context().newCDPSession(page)
  const tapTwice = async (x: number, y: number) => {
    for (const type of ['touchStart', 'touchEnd', 'touchStart', 'touchEnd'] as const) {
      await session.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchStart' ? [{ x, y }] : [] })
    }
  }
  const header = () => user.ask(editor => editor.zyl_getSelectionFormat().header)
  const addOther = async (...choices: string[]) => {
    await frame.locator('#btn-add').tap()
    await frame.getByRole('tab', { name: 'Other' }).tap()
    await user.choose(...choices)
    await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  }

  await tapTwice(140, 84)
  await expect.poll(header).toMatchObject({ kind: 'header', hasDifferentFirstPage: false })
  await page.keyboard.type('Final ')
  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Header' }).tap()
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
  await frame.locator('#btn-settings').tap()
  await user.choose('Page setup', 'Landscape')
  await user.closePanel()
  expect(await user.ask(editor => editor.zyl_getSectionSettings().width)).toBeCloseTo(297, 0)

  const undo = frame.locator('#btn-undo:not(:disabled)')
  while ((await undo.count()) > 0) await undo.tap()
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a contract is drawn on by hand, and undoing it gives the file of the start', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const { frame, page } = user
  const atStart = await user.bytes()
  const session = await page.context().newCDPSession(page)
  const drag = async (...points: readonly { x: number; y: number }[]) => {
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints })
    await send('touchStart', points[0]!)
    for (const point of points) await send('touchMove', point)
    await send('touchEnd')
  }
  // Into the table, which has dots to drag beside it then.
  await page.touchscreen.tap(200, 230)
  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab', { name: 'Other' }).tap()
  await user.choose('Draw by hand')
  const eraseAll = frame.getByLabel('Erase all ink')
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  expect(await eraseAll.isEnabled()).toBe(false)
  await frame.getByLabel('Color and line').tap()
  await user.press('Custom color', 'Close')
  const settings = frame.locator('.modal-in', { hasText: 'Line size' })
  await settings.getByLabel('Close').tap()
  await settings.waitFor({ state: 'detached' })
  await drag({ x: 90, y: 225 }, { x: 150, y: 350 }, { x: 250, y: 320 })
  const hasInk = () => user.ask(editor => editor.zyl_HaveInks())
  await eraseAll.tap()
  await expect.poll(hasInk).toBe(false)
  await frame.locator('#btn-undo').tap()
  await expect.poll(() => eraseAll.isEnabled()).toBe(true)
  await frame.getByText('Done').tap()
  await frame.locator('#btn-edit').waitFor()
  expect(await hasInk()).toBe(true)

  const undo = frame.locator('#btn-undo:not(:disabled)')
  while ((await undo.count()) > 0) await undo.tap()
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a menu comes up at the caret and at a picture, which needs no keyboard', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('invitation')
  const { frame, page } = user
  const menu = frame.locator('.pop-menu.modal-in')
  const keyboard = () => frame.locator('#area_id').evaluate(({ inputMode }: HTMLElement) => inputMode)
  // Taps that follow at once would be one double tap.
  for (const time of ['09:00', '09:01']) {
    await page.clock.setFixedTime(`2026-05-04T${time}`)
    await page.touchscreen.tap(195, 113)
  }
  await menu.getByText('Paste').waitFor()
  expect([await menu.getByText('Cut').count(), await keyboard()]).toEqual([0, 'text'])
  await page.touchscreen.tap(195, 160)
  await menu.getByText('Cut').waitFor()
  expect([await user.ask(editor => editor.zyl_getSelectedDrawings()?.kind), await keyboard()]).toEqual([
    'image',
    'none',
  ])
})
