/*
 * Operates the spreadsheet app as a person with a phone would, through taps, panels, dialogs and
 * typed text, and reads cells and boxes back to check the result. Each test gets its own page and
 * a `SheetUser`, and opens a sample workbook before anything else. A keyboard is imitated by
 * making the viewport lower. `boxOf` and `tap` count from the corner of the grid, while
 * `stableBox` and `timedTaps` count from the corner of the page, so places have to be converted
 * between them.
 */
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { timedTaps } from './fingers'
import { stableBox, test } from './page-test'

test('a budget can be changed in many ways, and undoing everything restores the original file', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame } = user
  // Tapping the current tab opens its menu, whereas a tap on another tab switches to that sheet.
  const openSheetMenu = () => frame.locator('.sheet-tab[aria-current=true]').tap()
  const sheets = () => frame.locator('.sheet-tab').allTextContents()
  const atStart = await user.bytes()

  await user.select('A9')
  await user.openPanel('edit')
  await user.choose('Cell', 'Insert rows above')
  await user.closePanel()
  // `June` was in row 9. The new row pushes it to row 10 and leaves row 9 empty for the sum that
  // follows.
  expect(await user.contentOf('A10')).toBe('June')

  await user.select('B9')
  await user.openPanel('add')
  await user.choose('SUM')
  await frame.getByLabel('Enter', { exact: true }).tap()
  expect(await user.content()).toBe('=SUM(B4:B8)')
  // Screen readers say the result, which is otherwise only in the picture of the grid.
  await frame
    .getByRole('status')
    .getByText(/^B9 \d/)
    .waitFor()

  await user.select('B4:D4')
  await user.openPanel('add')
  await user.choose('SUM')
  // With several cells of a row selected, the formula goes into the next cell to the right, E4,
  // instead of replacing one of them.
  expect(await user.contentOf('E4')).toBe('=SUM(B4:D4)')

  await user.select('B:B')
  await user.openPanel('edit')
  await user.choose('Cell', 'Number format', 'Currency')
  await user.closePanel()

  await user.select('A3:B3')
  await user.openPanel('edit')
  await user.choose('Cell', 'Merge cells')
  await user.choose('OK')
  await user.closePanel()

  await user.select('B5')
  await user.openPanel('add')
  await frame.getByRole('tab').last().tap()
  await user.choose('Sort and filter')
  // The panel stays open while another cell is selected, and has to follow the selection: first
  // column B, then column A. The sorting below therefore uses column A.
  await frame.getByText('Sort by column B').waitFor()
  await user.select('A5')
  await frame.getByText('Sort by column A').waitFor()
  await frame.getByLabel('Sort from smallest to largest').tap()
  await expect.poll(() => user.contentOf('A4')).toBe('April')

  await openSheetMenu()
  await user.choose('Rename sheet')
  await frame.getByRole('dialog', { name: 'Rename sheet' }).getByRole('textbox').fill('Year')
  await user.choose('OK')
  await expect.poll(sheets).toEqual(['Year', 'Monthly costs'])
  await openSheetMenu()
  await user.choose('Move', '(Move to the end)')
  await expect.poll(sheets).toEqual(['Monthly costs', 'Year'])

  await frame.locator('#btn-search').tap()
  await frame.getByRole('textbox', { name: 'Search' }).fill('Sum')
  const results = frame.locator('.search-results')
  await results.getByText('1').waitFor()
  await frame.getByLabel('Search settings').tap()
  await user.choose('Find and replace all', 'Workbook')
  await user.closePanel()
  await results.getByText('3').waitFor()
  await frame.getByRole('textbox', { name: 'Replace' }).fill('Total')
  await frame.getByText('Replace all').tap()
  await expect.poll(() => user.contentOf('A11')).toBe('Total')
  await frame.getByLabel('Close search').tap()

  await user.pressAll('undo')
  expect(await sheets()).toEqual(['Overview', 'Monthly costs'])
  // The file also contains the selection.
  await frame.locator('.sheet-tab').first().tap()
  await user.select('A1')
  expect(await user.bytes()).toBe(atStart)
})

test('a value can be chosen from the list of a cell, and is saved, but a value outside the list is refused', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('customers')
  const { frame } = user
  await user.select('B3')
  const cell = await user.boxOf('B3')
  const [x, y] = [cell.x + cell.width + 14, cell.y + cell.height / 2]
  const list = frame.locator('.dropdown-list')
  await user.tap(x, y)
  await list.waitFor()
  // The list has to close after a tap 60 pixels below the arrow and also after a drag over the
  // grid, and it has to open again each time.
  await user.tap(x, y + 60)
  await list.waitFor({ state: 'detached' })
  await user.select('B3')
  await user.tap(x, y)
  await list.waitFor()
  await user.drag([200, 440], [200, 830])
  await list.waitFor({ state: 'detached' })
  await user.tap(x, y)
  await list.getByText('Bergen').tap()
  await expect.poll(() => user.content()).toBe('Bergen')

  const text = frame.getByLabel('Cell content')
  await text.tap()
  await text.fill('Nowhere')
  await text.press('Enter')
  await frame.getByRole('alertdialog', { name: 'There are no customers in this town.' }).waitFor()
  await user.choose('Discard')
  expect(await user.contentOf('B3')).toBe('Bergen')

  // The cell already holds `Bergen`, so `Lyon` comes first. This makes both inputs real changes
  // that have to be accepted.
  for (const town of ['Lyon', 'Bergen']) {
    await text.tap()
    await text.fill(town)
    await frame.getByLabel('Enter', { exact: true }).tap()
    await expect.poll(() => user.content()).toBe(town)
  }

  await user.open(await user.saveToQuit())
  expect(await user.contentOf('B3')).toBe('Bergen')

  const tapAt = await timedTaps(user.page)
  const tab = await stableBox(frame.locator('.sheet-tab'))
  const start = Date.now()
  for (const time of [start, start + 100]) await tapAt([tab.x + tab.width / 2, tab.y + tab.height / 2], time)
  await user.choose('Cancel')
  await user.settle()
  expect(await frame.locator('.actions-modal.modal-in').count()).toBe(0)

  // On a low screen, the list opens under the finger. The second tap of a double tap must not choose an item.
  await user.page.setViewportSize({ width: 390, height: 560 })
  await user.select('B7')
  const [lowCell, grid] = [await user.boxOf('B7'), await stableBox(user.grid)]
  // `tapAt` needs a place on the page, so the corner of the grid is added to the place of the
  // cell.
  const arrow = [grid.x + lowCell.x + lowCell.width + 14, grid.y + lowCell.y + lowCell.height / 2] as const
  const time = Date.now()
  await tapAt(arrow, time)
  await stableBox(list)
  // This time is counted from the first tap and not from now, so the two taps are still a double
  // tap, however long it took until the list stood still.
  await tapAt(arrow, time + 100)
  expect([await user.content(), await list.count()]).toEqual(['Bergen', 1])
})

test('a long press or a right click on a sheet tab opens its menu, but not if the finger slides', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const menu = user.frame.locator('.actions-modal.modal-in')
  // Sends the events directly, without a release, and holds for 600 ms. The pointer starts at 0,
  // 0, so the parameters are the distance it slides: 30 sideways or upwards must prevent the menu,
  // 3 must not.
  const press = (x: number, y = 0) =>
    user.frame
      .locator('.sheet-tab')
      .first()
      .evaluate(
        async (tab, to) => {
          tab.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
          tab.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, ...to }))
          await new Promise(done => setTimeout(done, 600))
        },
        { clientX: x, clientY: y },
      )
  await press(30)
  await press(0, -30)
  await user.settle()
  expect(await menu.count()).toBe(0)
  await press(3)
  await menu.waitFor()
  await user.choose('Cancel')
  await menu.waitFor({ state: 'detached' })
  const tabs = user.frame.locator('.sheet-tab')
  await tabs.first().click({ button: 'right' })
  await user.choose('Cancel')
  await menu.waitFor({ state: 'detached' })
  // Keyboards and screen readers click without a press.
  await tabs.nth(1).press('Enter')
  await expect.poll(() => tabs.nth(1).getAttribute('aria-current')).toBe('true')
})

test('adding a link keeps the text that is being typed, and selected columns offer no commands for rows', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame } = user
  await user.select('G20')
  const text = frame.getByLabel('Cell content')
  await text.tap()
  await text.fill('Homepage')
  await user.openPanel('add')
  await frame.getByRole('tab').last().tap()
  await user.choose('Link')
  // The text in the field above the grid hasn't been confirmed yet. The form for the link has to
  // take it over, and closing the panel has to keep it in the cell.
  await expect.poll(() => frame.getByLabel('Text', { exact: true }).inputValue()).toBe('Homepage')
  await user.closePanel()
  expect(await user.contentOf('G20')).toBe('Homepage')

  // Returns the offered commands for rows and columns, shortened to two words, such as `Insert
  // rows` for `Insert rows above`. `Row height` appears for all three selections below, so waiting
  // for it ensures that a missing command isn't just late.
  const offered = async (cells: string): Promise<string[]> => {
    await user.select(cells)
    await user.openPanel('edit')
    await user.choose('Cell')
    await frame.getByText('Row height', { exact: true }).waitFor()
    const names = await frame.getByText(/^(Insert|Delete) (rows|columns)/).allTextContents()
    await user.closePanel()
    return names.map(name => name.split(' ').slice(0, 2).join(' '))
  }
  expect(await offered('B:B')).toEqual(['Insert columns', 'Delete columns'])
  expect(await offered('4:4')).toEqual(['Insert rows', 'Delete rows'])
  expect(await offered('A1:XFD1048576')).toEqual([])
})

test('a percentage that is selected in the field above the grid can be typed over without its sign', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const text = user.frame.getByLabel('Cell content')
  await user.select('G20')
  // `12%` gives the cell its percent format. `19` then replaces the whole field, sign included,
  // and still has to end up as `19%`. Keys are sent one by one, because `fill` would set the value
  // in one go without typing.
  for (const typed of ['12%', '19']) {
    await text.tap()
    await text.press('Control+a')
    await text.pressSequentially(typed)
    await text.press('Enter')
    await user.select('G20')
  }
  expect(await user.content()).toBe('19%')
})

test('the message of a cell is shown while the cell is selected, beside it and above the keyboard', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('customers')
  const { frame, page } = user
  const message = frame.getByText('Choose one of the towns where we deliver.')
  await user.select('B3')
  await message.waitFor()
  expect(await message.textContent()).toMatch(/^Town/)

  await frame.getByLabel('Cell content').tap()
  await page.setViewportSize({ width: 390, height: 260 })
  // The message has to end above the keyboard, at 260, and lie fully below or fully above the
  // edited cell. With a cell from 100 to 130, a message from 135 to 195 passes, and one from 120
  // to 180 doesn't.
  const isBeside = async (): Promise<boolean> => {
    const [{ y, height }, cell] = [await stableBox(message), await stableBox(frame.locator('.cell-editor'))]
    return y + height <= 260 && (y >= cell.y + cell.height || y + height <= cell.y)
  }
  await expect.poll(isBeside).toBe(true)
  await frame.getByLabel('Cell content').fill('=1')
  await message.waitFor({ state: 'detached' })
  await frame.getByLabel('Discard input').tap()
  await page.setViewportSize({ width: 390, height: 844 })

  // Tapping the message closes it, and it stays away in B4, which has the same message. It returns
  // only after A4 has been selected in between.
  await message.tap()
  await user.select('B4')
  expect(await message.count()).toBe(0)
  await user.select('A4')
  await user.select('B4')
  await message.waitFor()
  await user.select('A4')
  await message.waitFor({ state: 'detached' })
})

test('functions are suggested beside the edited cell, above the keyboard', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  // One cell is near the top and one is further down, because the list can be below or above the
  // edited cell. Each round ends by restoring the height for the next one.
  for (const cell of ['B4', 'D24']) {
    await user.select(cell)
    const text = frame.getByLabel('Cell content')
    await text.tap()
    await page.setViewportSize({ width: 390, height: 500 })
    await text.fill('=su')
    const edges = async (selector: string): Promise<{ top: number; bottom: number }> => {
      const { y: top, height } = await stableBox(frame.locator(selector))
      return { top, bottom: top + height }
    }
    const isBeside = async (): Promise<boolean> => {
      const [list, edited] = [await edges('#functions-list li >> nth=0'), await edges('.cell-editor')]
      return (list.top >= edited.bottom || list.bottom <= edited.top) && edited.bottom <= 500 && list.bottom <= 500
    }
    await expect.poll(isBeside).toBe(true)
    await frame.getByLabel('Explain this function').first().tap()
    await frame.locator('.function-info').waitFor()
    expect(await page.evaluate('JS_tryClosePopup()')).toBe(1)
    await frame.getByText('SUM', { exact: true }).tap()
    await expect.poll(() => user.content()).toBe('=SUM(')
    await frame.getByLabel('Discard input').tap()
    await page.setViewportSize({ width: 390, height: 844 })
  }
})

test('a tapped cell is inserted at the cursor in the formula bar', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const text = user.frame.getByLabel('Cell content')
  await user.select('C18')
  // Twenty spaces make a wide target, so the tap at 40 pixels puts the cursor somewhere among
  // them. The pattern needs a space on both sides of `B18`, which rules out that it was inserted
  // at the start or the end.
  await text.fill(`=${' '.repeat(20)}+1`)
  await text.tap({ position: { x: 40, y: 16 } })
  await user.settle()
  const { x, y } = await user.boxOf('B18')
  await user.tap(x + 20, y + 20)
  expect(await user.content()).toMatch(/^= +B18 +\+1$/)
})

test('typing continues in the formula after a tap that makes its field higher, and it gets lower in landscape format', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  await user.select('C18')
  const text = frame.getByLabel('Cell content')
  await text.fill(`=SUM(${' '.repeat(14)}`)
  await frame.locator('.sheet-tab').last().tap()
  const { x } = await user.boxOf('B1')
  // A height of 12 is within the column headings, so the tap adds the whole column `B:B`, and only
  // `x` of the box is needed. The name of the other sheet makes the formula long enough for a
  // second line.
  await user.tap(x + 20, 12)
  const height = () => text.evaluate(({ clientHeight }) => clientHeight)
  await expect.poll(height).toBeGreaterThan(40)
  // Typed on the keyboard of the page rather than into the field, so the comma arrives in the
  // formula only if the field still has the focus.
  await page.keyboard.type(',')
  expect(await user.content()).toMatch(/'Monthly costs'!B:B,$/)
  await page.setViewportSize({ width: 844, height: 390 })
  await expect.poll(height).toBeLessThan(40)
})

test('a long text can be read to its end in a workbook that is opened for viewing', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  const text = frame.getByLabel('Cell content')
  await text.fill('Household budget\n'.repeat(9))
  await page.keyboard.press('Enter')
  await user.select('A1')
  await user.open(Buffer.from(await user.bytes()))
  // The address already has a query, so `&` adds to it. This loads the page anew, and the test has
  // to wait for the settings button before it reads the field.
  await page.goto(`${page.url()}&action=view`)
  const height = () => text.evaluate(({ clientHeight }) => clientHeight)
  await frame.locator('#btn-settings:not(:disabled)').waitFor()
  await expect.poll(() => text.inputValue()).toMatch(/^Household/)
  // This height is the measure for both directions: opening the field must more than double it,
  // and a tap on the grid or on a sheet tab must bring it back.
  const closed = await height()
  await text.tap()
  await expect.poll(height).toBeGreaterThan(2 * closed)
  await text.evaluate(field => field.scrollTo(0, 100))
  await user.tap(200, 300)
  await expect.poll(height).toBe(closed)
  // The closed field shows the first line again.
  expect(await text.evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  await text.tap()
  await expect.poll(height).toBeGreaterThan(2 * closed)
  await frame.getByText('Monthly costs').tap()
  await expect.poll(height).toBe(closed)
})

test('the tab of the current sheet stays in sight when the phone is turned', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  const current = frame.locator('.sheet-tab[aria-current=true]')
  for (let count = 1; count <= 4; count++) {
    await frame.getByLabel('Add sheet').tap()
    await current.getByText(`Sheet${count}`).waitFor()
  }
  // Distance from the right edge of the tab to the right edge of the window. It is negative if the
  // tab is cut off: in a window of 390 pixels, a tab that ends at 420 gives -30.
  const end = () => current.evaluate(tab => innerWidth - tab.getBoundingClientRect().right)
  await page.setViewportSize({ width: 844, height: 390 })
  await expect.poll(end).toBeGreaterThan(100)
  await page.setViewportSize({ width: 390, height: 844 })
  // The window needs its new width first. Otherwise the next check could pass with the 844 pixels
  // of the landscape format.
  await expect.poll(() => frame.locator(':root').evaluate(() => innerWidth)).toBe(390)
  await expect.poll(end).toBeGreaterThan(0)
})

test('Enter closes the dialog for the row height', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  await user.openPanel('edit')
  await user.choose('Cell', 'Row height')
  const field = frame.locator('.dialog-input')
  await field.fill('40')
  await page.keyboard.press('Enter')
  await field.waitFor({ state: 'detached' })
  // Looks again after a while, because the Enter that closes the dialog must not open it anew.
  await user.settle()
  expect(await field.count()).toBe(0)
})

test('a right border is on the right of a cell, even if the columns run from right to left', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  await user.ask(editor => editor.zyl_setSheetViewSetting('rightToLeft', true))
  await user.openPanel('edit')
  await user.choose('Cell', 'Borders', 'Right border')
  // With columns from right to left, the right side of a cell is its `start`.
  const isDrawn = () => user.ask(editor => !editor.zyl_getDrawnBorders().get('start')?.includes(undefined))
  await expect.poll(isDrawn).toBe(true)
})

test('the formula bar is high enough for enlarged text', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const field = user.frame.getByLabel('Cell content')
  // Phones enlarge the text of web views in the same way.
  await field.evaluate(({ style }) => style.setProperty('-webkit-text-size-adjust', '130%'))
  // A `scrollHeight` above `clientHeight` would mean that the enlarged text doesn't fit into the
  // field.
  const heights = await field.evaluate(({ clientHeight, scrollHeight }) => ({ clientHeight, scrollHeight }))
  expect(heights).toEqual({ clientHeight: 38, scrollHeight: 38 })
})

test('the menu of a cell fits on the screen if the phone enlarges all texts', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  await user.frame.locator(':root').evaluate(({ style }) => style.setProperty('-webkit-text-size-adjust', '180%'))
  await user.select('B8')
  const { x, y } = await user.boxOf('B8')
  await user.tap(x + 14, y + 14)
  const items = user.frame.locator('.pop-menu.modal-in .pop-menu-items')
  await items.getByText('More', { exact: true }).waitFor()
  expect(await items.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
})

test('typing continues after using a menu, the name box or a panel, and the cell stays visible while it is formatted', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  await user.select('C18')
  const cell = await user.boxOf('C18')
  await user.tap(cell.x + cell.width / 2, cell.y + cell.height / 2)
  const menu = frame.locator('.pop-menu.modal-in')
  await menu.waitFor()
  // Types while the menu is open, without tapping the field first. The letters must go into the
  // cell, and the menu must give way.
  await page.keyboard.type('Note')
  await menu.waitFor({ state: 'detached' })

  await user.openPanel('edit')
  await frame.getByRole('tab', { name: 'Cell', exact: true }).waitFor()
  const panel = await stableBox(frame.locator('.sheet-modal'))
  const grid = await stableBox(user.grid)
  // The box is asked for on each try, because the grid can scroll. With the grid at 100, the cell
  // at 200 in it and a height of 24, the cell ends at 324, and the panel must not start above
  // that.
  await expect.poll(async () => grid.y + (await user.boxOf('C18')).y + cell.height).toBeLessThanOrEqual(panel.y)
  await user.closePanel()
  await page.keyboard.type('s')
  await page.keyboard.press('Enter')
  expect(await user.contentOf('C18')).toBe('Notes')

  await page.evaluate(() => Object.assign(window, { isKeyboardAway: true }))
  await user.openPanel('add')
  await user.choose('IF')
  // Choosing `IF` has already written `=IF(`, so these keys only complete it. They have to arrive
  // without another tap into the field.
  await page.keyboard.type('1,2,3)')
  await page.keyboard.press('Enter')
  expect(await user.contentOf('C18')).toBe('=IF(1,2,3)')

  const selected = () => user.ask(editor => editor.workbook.activeSheet!.selection.activeRange.toA1())
  const corner = 8
  // This point is in the corner beside the column and row headings, so the selection changes
  // without a tap on a cell. The tap on B18 then has to select that cell as usual.
  await user.tap(corner, corner)
  await expect.poll(selected).not.toBe('C18')
  const { x, y } = await user.boxOf('B18')
  await user.tap(x + 20, y + 20)
  await expect.poll(selected).toBe('B18')

  await user.select('B:B')
  const name = frame.getByLabel('Cell name')
  const activeCell = await name.inputValue()
  // The active cell is one cell of the selected column, so typing its own name has to shrink the
  // selection from `B:B` to this cell.
  await name.tap()
  await page.keyboard.type(activeCell)
  await page.keyboard.press('Enter')
  await expect.poll(selected).toBe(activeCell)
})

test('in landscape format, the selected cell is visible beside the panel, and so is the cell that is selected next', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank', { viewport: { width: 844, height: 390 } }))
  await user.open('budget')
  await user.select('I12')
  await user.openPanel('edit')
  const panel = await stableBox(user.frame.locator('.sheet-modal'))
  const rightOf = async (cell: string) => {
    const { x, width } = await user.boxOf(cell)
    return x + width
  }
  await expect.poll(() => rightOf('I12')).toBeLessThanOrEqual(panel.x)
  // The next column lies further to the right, so the grid may have to scroll again while the
  // panel is open.
  await user.select('J12')
  await expect.poll(() => rightOf('J12')).toBeLessThanOrEqual(panel.x)
})

test('in landscape format, the keyboard leaves room for cells while one types a search', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  await user.page.setViewportSize({ width: 780, height: 360 })
  await user.frame.locator('#btn-search').tap()
  // The keyboard makes the page lower.
  await user.page.setViewportSize({ width: 780, height: 170 })
  // The search and the other bars have to leave more than 60 of the 170 pixels to the cells.
  await expect.poll(() => user.grid.evaluate(({ clientHeight }) => clientHeight)).toBeGreaterThan(60)
  await user.frame.getByLabel('Close search').tap()
  await user.frame.getByLabel('Cell name').waitFor()
})
