/*
 * Checks on a small report that folding works from any line of a merged label; importing the
 * commands module is what registers the pivot commands on the editor.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import '../../pivot/pivot-followers'
import { PivotAxis } from '../../pivot/table/pivot-codes'
import { changePivot } from '../../view/pivot/pivot-controller'
import { TestScreens } from '../spreadsheet.test-model'
import './pivot-commands'

beforeEach(resetEngine)

test('an item with a merged label is folded, whichever of its lines was tapped', async () => {
  const sales = ['Region|Product|Sales', 'North|Bread|1', 'North|Milk|2', 'South|Milk|3']
  const screens = await TestScreens.open({ Data: sales, Report: [] })
  const { editor } = screens
  const { workbook } = editor
  workbook.showSheet(workbook.sheets[1]!)
  editor.zyl_addPivotTable('Data!A1:C4')
  editor.zyl_movePivotField(0, PivotAxis.axisRow)
  editor.zyl_movePivotField(1, PivotAxis.axisRow)
  editor.zyl_movePivotField(2, PivotAxis.axisValues)
  editor.zyl_applyPivotSettings({ compact: false, outline: false })
  // Only files have this setting.
  changePivot(editor.view!.activeSheetView, editor.zyl_getPivotInfo()!.id, ({ table }) => void (table.mergeItem = true))
  expect(screens.rows('A2:C3')).toEqual(['North|Bread|1', '|Milk|2'])
  // This is A3, the second line of the merged label North. The command must use the first cell of
  // the merged area, A2, to find the item.
  screens.sheet.selection.activeCell = { row: 2, column: 0 }
  editor.zyl_foldPivotItem()
  // Both products of North collapse into one line with 1 + 2 = 3, and South moves up to row 3.
  expect(screens.rows('A2:C3')).toEqual(['North||3', 'South|Milk|3'])
})
