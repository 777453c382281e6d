/*
 * Works on the pivot tables of the "sales" workbook by touch and checks what the cells hold
 * afterwards. The user class turns places inside a cell's box into taps for menus and folding,
 * while the contents are read from the sheet's model, not from the screen. Each test opens the
 * workbook on a page of its own, so none depends on another, but the steps within a test build on
 * each other. After a gesture the table changes a little later, so results are mostly polled.
 */
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { test } from './page-test'

class User extends SheetUser {
  private readonly menu = this.frame.locator('.filter-sheet')

  async openMenu(cell: string): Promise<void> {
    // A menu that is still closing could catch the tap, and its old list could end the last wait
    // too early.
    await this.menu.waitFor({ state: 'detached' })
    const { x, y, width, height } = await this.boxOf(cell)
    // The button sits in the lower right corner of the cell. For a box at 100, 200 with a size of
    // 80 by 30, the tap lands at 164, 214.
    await this.tap(x + width - 16, y + height - 16)
    await this.menu.locator('.long-list').waitFor()
  }

  /** Taps items of the open menu. The last one must close the menu. */
  async answer(...names: string[]): Promise<void> {
    await this.choose(...names)
    await this.menu.waitFor({ state: 'detached' })
  }

  /** Taps the plus or minus in front of a label. */
  async fold(cell: string): Promise<void> {
    const { x, y, height } = await this.boxOf(cell)
    // The sign is at the left edge, 10 pixels from the left and bottom of the cell. The same tap
    // folds an open label and unfolds a folded one.
    await this.tap(x + 10, y + height - 10)
  }

  /**
   * Replaces the whole content of a cell: `fill` drops the old text, and Enter finishes the input.
   */
  async type(cell: string, text: string): Promise<void> {
    await this.select(cell)
    const content = this.frame.getByLabel('Cell content')
    await content.tap()
    await content.fill(text)
    await content.press('Enter')
  }

  /** Returns the contents of the cells, with one text for each row: "North|624". */
  texts(cells: string): Promise<string[]> {
    // The function runs in the page and cannot see variables of the test, so the address is passed
    // along as an argument.
    return this.ask((editor, address) => {
      const sheet = editor.view!.activeSheetView.model
      const { r1, r2, c1, c2 } = sheet.getRangeByAddress(address)!.rectangle
      // Both ends of the range count, hence the + 1: A18:B22 gives 22 - 18 + 1 = 5 texts of two
      // columns. A cell with neither text nor number gives an empty string.
      return Array.from({ length: r2 - r1 + 1 }, (_, row) =>
        Array.from({ length: c2 - c1 + 1 }, (__, column) =>
          sheet.visitCell(r1 + row, c1 + column, cell => String(cell?.text ?? cell?.number ?? '')),
        ).join('|'),
      )
    }, cells)
  }
}

test('a pivot table can be filtered, sorted, folded and renamed by touch, and each step can be undone', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  await user.open('sales')
  await user.select('A30')
  await user.select('A18')
  const table = (): Promise<string[]> => user.texts('A18:B22')
  // This range is larger than the table, so the comparison at the end also covers the cells around
  // it.
  const before = await user.texts('A1:E31')
  await user.openMenu('A18')
  // Tapping North takes it out of the sums, which leaves 624 + 566 = 1190 for Bread.
  await user.answer('North', 'Done')
  await expect.poll(table).toEqual(['Row Labels|Sum of Sales', 'Bread|1190', 'East|624', 'South|566', 'Cake|1088'])
  await user.openMenu('A18')
  // These two choices leave the menu open, so `choose` is used here. The sort command then closes
  // it.
  await user.choose('By', 'Sum of Sales')
  await user.answer('Sort from smallest to largest')
  // Just the regions within a product are sorted: South with 566 comes before East with 624, but
  // Bread stays before Cake although 1190 is more than 1088.
  await expect.poll(table).toEqual(['Row Labels|Sum of Sales', 'Bread|1190', 'South|566', 'East|624', 'Cake|1088'])
  await user.fold('A19')
  // Without the two regions of Bread, Cake moves up from row 22 to row 20, and its own regions
  // come into the range: 528 + 560 = 1088.
  await expect.poll(table).toEqual(['Row Labels|Sum of Sales', 'Bread|1190', 'Cake|1088', 'East|528', 'South|560'])
  await user.type('B18', 'Turnover')
  await expect.poll(table).toContain('Row Labels|Turnover')
  // Filter, sorting, folding and new name are one undo step each.
  expect(await user.pressAll('undo')).toBe(4)
  expect(await user.texts('A1:E31')).toEqual(before)

  await user.select('A1')
  await user.openMenu('B1')
  // The first tap clears the marks of all items, so that the second one leaves Cake as the single
  // choice.
  await user.answer('Select all', 'Cake', 'Done')
  await expect.poll(() => user.texts('A1:B7')).toEqual(expect.arrayContaining(['Product|Cake', 'Grand Total|1680']))
})

test('a button that several fields share opens the menu of the one with a filter', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('sales')
  await user.select('A30')
  // A19 holds a product, so the button in A18 now offers products such as Cake. In the test above,
  // the same button offered regions.
  await user.select('A19')
  await user.openMenu('A18')
  await user.answer('Cake', 'Done')
  const table = (): Promise<string[]> => user.texts('A18:A31')
  await expect.poll(table).not.toContain('Cake')
  // The selection leaves the column of labels, so it no longer points to the products. Their
  // filter has to lead the menu to them.
  await user.select('C20')
  await user.openMenu('A18')
  await user.answer('Clear filter')
  await expect.poll(table).toContain('Cake')
})

test('a growing pivot table asks before it replaces other cells', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('sales')
  await user.select('A31')
  // Folding hides three regions, so the total moves from A31 up to A28 and leaves the cells below
  // it free.
  await user.fold('A19')
  await expect.poll(() => user.texts('A28')).toEqual(['Grand Total'])
  await user.type('A30', 'mine')
  // Unfolding needs the rows down to A31 again, and the text in A30 is in the way.
  await user.fold('A19')
  const question = user.frame.getByText('The cells there are not empty. Replace their contents?')
  await question.waitFor()
  await user.choose('No')
  await question.waitFor({ state: 'detached' })
  // After "No" the table is still folded and the typed text is still there.
  expect(await user.texts('A28:A30')).toEqual(['Grand Total', '', 'mine'])
  await user.fold('A19')
  await question.waitFor()
  await user.choose('Yes')
  // After "Yes" the table has its old size, and South has taken the place of the typed text in
  // A30.
  await expect.poll(() => user.texts('A28:A31')).toEqual(['East', 'North', 'South', 'Grand Total'])
})

test('a pivot table moves with its rows, protects its values, and is in the saved file', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('sales')
  const refuses = async (cell: string): Promise<void> => {
    await user.select(cell)
    await user.frame.getByLabel('Cell content').tap()
    await user.frame.getByText('A part of a pivot table cannot be changed.').waitFor()
    await user.choose('OK')
  }
  expect(await user.contentOf('A4')).toBe('East')
  await user.select('A1')
  await user.openPanel('edit')
  await user.choose('Cell', 'Insert rows above')
  await user.closePanel()
  expect(await user.contentOf('A5')).toBe('East')
  await refuses('B5')
  // Unlike the values, a label can be typed over. That renames the item.
  await user.type('A5', 'Orient')

  await user.frame.getByText('Sales', { exact: true }).last().tap()
  // Changes an amount in the source data. The table takes it over with the Refresh command below:
  // 1000000 plus 1586 from other rows.
  await user.type('D2', '1000000')
  await user.frame.getByText('Report', { exact: true }).tap()
  await user.select('B6')
  const { x, y, width, height } = await user.boxOf('B6')
  await user.tap(x + width / 2, y + height / 2)
  await user.choose('More', 'Refresh')
  await expect.poll(() => user.texts('B6')).toEqual(['1001586'])

  await user.open(await user.saveToQuit())
  expect(await user.contentOf('A5')).toBe('Orient')
  // The refusal shows that the saved file holds a real pivot table and not just its values.
  await refuses('B2')
})
