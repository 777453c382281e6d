/*
 * Exercises filtering, sorting, table resizing and cell passwords in a spreadsheet by touch, on a
 * page opened separately for each test. The local `User` adds gestures for the filter menu, the
 * cell content field and the table's handle to those of `SheetUser`. Tests act through these
 * gestures, then read the workbook back with `ask`, mostly inside `expect.poll`, so that a change
 * may arrive a little after the tap. Two of the tests press undo to the end and compare with the
 * state from before the changes.
 */
import { expect } from 'vitest'
import { UserProtectedRange } from '../../src/engine/cell/model/protection/user-protected-range'
import { HashAlgorithm } from '../../src/engine/common/base/hashes/hash-algorithms'
import { SheetProtectionInfo } from '../../src/engine/cell/model/protection/sheet-protection-info'
import { testWorkbook } from '../../src/engine/cell/model/workbook.test-model'
import { computePasswordHashes } from '../../src/engine/common/base/password-hash'
import '../../src/engine/common/binary/xlsy/registrations'
import { XlsyFileWriter } from '../../src/engine/common/binary/xlsy/xlsy-file-writer'
import { SheetUser } from './editor-user'
import { test } from './page-test'

class User extends SheetUser {
  async tapButton(cell: string): Promise<void> {
    // The menu of another column may still be closing.
    await this.frame.locator('.filter-sheet').waitFor({ state: 'detached' })
    const { x, y, width, height } = await this.boxOf(cell)
    // The tap lands 16 pixels inside the right and bottom edges, so the cell must be on screen and
    // hold a filter button in that corner.
    await this.tap(x + width - 16, y + height - 16)
    await this.frame.locator('.filter-sheet .long-list').waitFor()
  }

  /** Filters a column so that it shows only these values. */
  async showOnly(cell: string, ...values: string[]): Promise<void> {
    await this.tapButton(cell)
    const menu = this.frame.locator('.filter-sheet')
    // This tap has to clear every check mark. The disabled Done button proves that it did, so the
    // values tapped next are the only ones chosen. The column should therefore not be filtered
    // yet.
    await menu.getByText('Select all').tap()
    await expect.poll(() => menu.getByText('Done').isDisabled()).toBe(true)
    // Without `exact`, Playwright matches parts of texts and ignores case, so the value "a" would
    // also match "Select all".
    for (const value of values) await menu.getByText(value, { exact: true }).tap()
    await menu.getByText('Done').tap()
    await menu.waitFor({ state: 'detached' })
  }

  async type(cell: string, text: string): Promise<void> {
    await this.select(cell)
    const content = this.frame.getByLabel('Cell content')
    await content.tap()
    await content.fill(text)
    await content.press('Enter')
  }

  /** Resizes the table with the handle at its end. */
  async dragTable(from: string, to: string): Promise<void> {
    // Both points lie 4 pixels inside the end corner of their cell, so `from` must be the last
    // cell of the table for the drag to catch its handle.
    const [start, end] = [await this.boxOf(from), await this.boxOf(to)].map(
      ({ x, y, width, height }) => [x + width - 4, y + height - 4] as const,
    )
    await this.dragOnGrid(start!, end!)
  }

  /** Returns the table's range and the visible texts below its first header: "A1:E7 Aydın Market, Café Lumière". */
  sheet(): Promise<string> {
    return this.ask(editor => {
      const sheet = editor.workbook.activeSheet!
      // Row indexes start at 0, so these are rows 2 to 9. That reaches below the table A1:E7, and
      // text typed in A8 is listed too.
      const rows = Array.from({ length: 8 }, (_, row) => row + 1).filter(row => !sheet.isRowHidden(row))
      const texts = rows.map(row => sheet.visitCell(row, 0, cell => cell?.text ?? ''))
      return `${sheet.tables[0]?.ref?.toA1()} ${texts.filter(text => text !== '').join(', ')}`
    })
  }
}

test('a list can be filtered, sorted and extended by touch, and undoing everything restores the original file', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  await user.open('customers')
  const { frame } = user
  const atStart = await user.bytes()

  await user.showOnly('C1', '2018', '2019', '2020')
  await expect.poll(() => user.sheet()).toBe('A1:E7 Aydın Market, Café Lumière, Északi Pékség')
  const notice = frame.locator('.filter-notice')
  await notice.getByText('3 of 6 rows are shown').waitFor()
  await frame.locator('#btn-undo').tap()
  // The notice is read once below, without polling, so the undo has to be finished first.
  await user.settle()
  expect(await notice.textContent()).toBe('')
  await frame.locator('#btn-redo').tap()
  // The redo has put the filter of column C back. Both columns are filtered from here on, which is
  // why both are cleared further down.
  await user.showOnly('A1', 'Aydın Market', 'Café Lumière')
  await expect.poll(() => user.sheet()).toBe('A1:E7 Aydın Market, Café Lumière')

  await user.tapButton('A1')
  await frame.getByLabel('Sort from largest to smallest').tap()
  await expect.poll(() => user.sheet()).toBe('A1:E7 Café Lumière, Aydın Market')

  await user.type('A8', 'Gelato')
  // Text directly below the table extends it from row 7 to row 8. Just the range is compared,
  // because the new text appears in the result as well.
  await expect.poll(() => user.sheet()).toContain('A1:E8')
  await frame.getByText('Leave it out of the table').tap()
  await expect.poll(() => user.sheet()).toContain('A1:E7')

  await user.tapButton('C1')
  await frame.getByText('Clear filter').tap()
  await user.tapButton('A1')
  await frame.getByText('Clear filter').tap()
  await expect.poll(() => user.sheet()).toContain('Fjord Sport')

  // With E5 selected, the corner of the selection is away from E7, where the drag of the table
  // starts.
  await user.select('E5')
  await user.dragTable('E7', 'E8')
  await expect.poll(() => user.sheet()).toContain('A1:E8')

  await user.pressAll('undo')
  // The whole file is compared byte by byte, so the selection is put on a fixed cell before
  // saving.
  await user.select('A1')
  expect(await user.bytes()).toBe(atStart)
})

test('sum, tax and total stay below a list that is filtered, sorted and pasted into', async ({ openPage }) => {
  // Rows 2 to 4 are the list, and the formulas directly below must not be taken for part of it. D1
  // holds the text that is pasted over a header later.
  const rows = ['Name|Price||Label', 'c|3', 'a|1', 'b|2', 'Sum|=SUM(B2:B4)', 'Tax|=B5/2', 'Total|=B5+B6']
  const user = new User(await openPage('about:blank'))
  await user.open(Buffer.from(new XlsyFileWriter(testWorkbook({ Sheet1: rows })).write()))
  const { frame } = user
  const list = () =>
    user.ask(editor => {
      const sheet = editor.workbook.activeSheet!
      const shown = [0, 1, 2, 3, 4, 5, 6].filter(row => !sheet.isRowHidden(row))
      return shown.map(row =>
        [0, 1].map(column => sheet.visitCell(row, column, cell => cell?.text ?? cell?.number)).join(' '),
      )
    })
  // 3+1+2 is 6, half of it is 3, and together they make 9. Filtering out "c" must not change this,
  // since SUM counts filtered rows too.
  const foot = ['Sum 6', 'Tax 3', 'Total 9']
  const sort = async (): Promise<void> => {
    await user.select('A3')
    await user.openPanel('add')
    await frame.getByRole('tab').last().tap()
    await user.choose('Sort and filter')
    await frame.getByLabel('Sort from largest to smallest').tap()
  }
  await sort()
  await expect.poll(list).toEqual(['Name Price', 'c 3', 'b 2', 'a 1', ...foot])
  // The first sort went through the panel. The header needs filter buttons from here on, because
  // `tapButton` taps them.
  await user.ask(editor => editor.zyl_setFilter(true))
  await user.showOnly('A1', 'b', 'a')
  await expect.poll(list).toEqual(['Name Price', 'b 2', 'a 1', ...foot])
  await user.tapButton('A1')
  await frame.getByText('Clear filter').tap()
  await user.tapButton('A1')
  await frame.getByLabel('Sort from smallest to largest').tap()
  await expect.poll(list).toEqual(['Name Price', 'a 1', 'b 2', 'c 3', ...foot])
  await user.select('D1')
  await user.ask(editor => editor.zyl_Copy())
  await user.select('A1')
  await user.ask(editor => editor.zyl_Paste())
  const last = ['Label Price', 'a 1', 'b 2', 'c 3', ...foot]
  await expect.poll(list).toEqual(last)
  await user.pressAll('undo')
  expect(await list()).toEqual(['Name Price', 'c 3', 'a 1', 'b 2', ...foot])
  await user.pressAll('redo')
  expect(await list()).toEqual(last)
  await user.open(await user.saveToQuit())
  expect(await list()).toEqual(last)
  // The formulas must still refer to the same rows after sorting, undo, redo and a round trip
  // through the saved file.
  expect([await user.contentOf('B5'), await user.contentOf('B7')]).toEqual(['=SUM(B2:B4)', '=B5+B6'])
})

/** Returns a file with a protected sheet. The password unlocks cells of the first column. */
async function protectedFile(password: string): Promise<Buffer> {
  const workbook = testWorkbook({ Sheet1: ['1 | 2', '3 | 4'] })
  const [sheet] = workbook.sheets
  // The salt and spin count are stored beside the hash and must equal those it is computed with
  // below, or the right password would be refused.
  const hashed = { saltValue: 'AAEC', spinCount: 10 }
  const [hashValue] = await computePasswordHashes([{ password, salt: 'AAEC', spinCount: 10, algorithm: 'SHA-512' }])
  const algorithmName = HashAlgorithm['SHA-512']
  const ranges = [sheet!.getRangeByAddress('A1:A9')!.rectangle]
  sheet!.passwordRanges = [new UserProtectedRange({ ranges, name: 'mine', hashValue, algorithmName, ...hashed })]
  // A password range matters only while the sheet itself is protected.
  sheet!.protection = new SheetProtectionInfo({ sheet: true }).share()
  return Buffer.from(new XlsyFileWriter(workbook).write())
}

test('the password for protected cells is requested once, and a wrong one changes nothing', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open(await protectedFile('sesame'))
  const { frame } = user
  const answer = async (password: string): Promise<void> => {
    const field = frame.getByRole('textbox', { name: 'Password for these cells' })
    expect(await field.getAttribute('type')).toBe('password')
    await field.fill(password)
    await frame.locator('.dialog.modal-in').getByText('OK').tap()
  }
  const content = frame.getByLabel('Cell content')
  await user.select('A1')
  await content.tap()
  await answer('wrong')
  await frame.getByText('The password is wrong.').waitFor()
  await frame.locator('.dialog.modal-in').getByText('OK').tap()
  await content.tap()
  await answer('sesame')
  // The password is checked asynchronously, so the text is not filled in before the cell editor is
  // open.
  await expect.poll(() => user.ask(editor => editor.view!.cellEditor.isOpen)).toBe(true)
  await content.fill('7')
  await content.press('Enter')
  // `type` answers no dialog. If A2 asked for the password again, the 8 would not get into the
  // cell.
  await user.type('A2', '8')
  expect([await user.contentOf('A1'), await user.contentOf('A2')]).toEqual(['7', '8'])
})
