/*
 * Groups rows 2 to 6 with rows 3 and 4 nested inside, then folds and unfolds both groups by
 * tapping beside the rows. The same taps run twice: first on the plain sheet, then after the end
 * of the first pass has frozen panes and turned the sheet right to left.
 */
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { stableBox, test } from './page-test'

test('groups of rows can be folded and unfolded by touch, also in frozen and right-to-left sheets', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('customers')
  const { width } = await stableBox(user.grid)
  /** Taps beside a row. In right-to-left sheets, `x` is measured from the right edge. */
  const tap = async (x: number, row: number, isMirrored = false): Promise<void> => {
    const cell = await user.boxOf(`A${row}`)
    await user.tap(isMirrored ? width - x : x, cell.y + cell.height / 2)
  }
  const hiddenRows = () =>
    user.ask(editor => {
      const sheet = editor.workbook.activeSheet!
      return [1, 2, 3, 4, 5, 6, 7, 8].filter(row => sheet.isRowHidden(row - 1)).join(' ')
    })
  await user.ask(editor => {
    const sheet = editor.workbook.activeSheet!
    const select = (address: string) => {
      const { rectangle } = sheet.getRangeByAddress(address)!
      sheet.selection.reset(rectangle, { row: rectangle.r1, column: rectangle.c1 })
    }
    select('2:6')
    editor.zyl_changeOutline(true)
    select('3:4')
    editor.zyl_changeOutline(true)
    select('A1')
  })
  for (const isMirrored of [false, true]) {
    await tap(44, 5, isMirrored)
    // The button of a group is beside the row after it: row 5 for 3:4, and row 7 for 2:6, further
    // out. Unfolding the outer group must leave rows 3 and 4 folded.
    await expect.poll(hiddenRows).toBe('3 4')
    await tap(20, 7, isMirrored)
    await expect.poll(hiddenRows).toBe('2 3 4 5 6')
    await tap(20, 7, isMirrored)
    await expect.poll(hiddenRows).toBe('3 4')
    await tap(44, 5, isMirrored)
    await expect.poll(hiddenRows).toBe('')
    await user.ask(editor => {
      const sheet = editor.workbook.activeSheet!
      sheet.selection.reset(sheet.getRangeByAddress('B3')!.rectangle, { row: 2, column: 1 })
      editor.zyl_freezePane()
      // The view is replaced directly in the model, so a redraw is requested explicitly.
      sheet.views = [Object.assign(sheet.view.copy(), { rightToLeft: true })]
      editor.view!.requestDraw()
    })
  }
})
