/**
 * Measures deleting the rows that a filter shows: every 20th of a list with a formula in each row. Four times as many
 * rows must take less than six times as long.
 */
import { TestScreens } from '../src/engine/cell/editor/spreadsheet.test-model'
import { CustomFilter, CustomFilters, FilterOperator } from '../src/engine/cell/model/filters/custom-filter'
import { FilterColumn } from '../src/engine/cell/model/filters/filter-column'
import { applyFilter } from '../src/engine/cell/model/filters/filter-rows'
import { replaceSheetFilter } from '../src/engine/cell/model/tables/table-changes'

const most = 6

/** Returns the shortest times of the deletion, its undo and its redo, in ms of processor time. */
async function measure(rows: number): Promise<readonly number[]> {
  const lines = Array.from({ length: rows }, (_, i) => `${(i + 1) % 20} | =A${i + 2}*2+A$2`)
  const screens = await TestScreens.open({ Sheet1: ['Number | Double', ...lines] })
  const { editor, sheet } = screens
  screens.select('A1')
  editor.zyl_setFilter(true)
  const zeros = new CustomFilters({ customFilters: [new CustomFilter({ operator: FilterOperator.equal, val: '0' })] })
  const filter = Object.assign(sheet.autoFilter!.copy(), {
    filterColumns: [new FilterColumn({ colId: 0, customFilters: zeros })],
  })
  replaceSheetFilter(sheet, filter)
  applyFilter(sheet, filter)
  screens.select(`A2:B${rows + 1}`)
  const steps = [() => editor.zyl_deleteLines('rows'), () => editor.zyl_undo(), () => editor.zyl_redo()]
  const times = Array.from({ length: 3 }, () => {
    const round = steps.map(time)
    editor.zyl_undo()
    return round
  })
  return steps.map((_, i) => Math.min(...times.map(round => round[i]!)))
}

function time(step: () => void): number {
  const before = process.cpuUsage()
  step()
  const { user, system } = process.cpuUsage(before)
  return (user + system) / 1000
}

const rows = Number(process.env.ROWS ?? 6000)
const few = await measure(rows)
const many = await measure(rows * 4)
;['deletion', 'its undo', 'its redo'].forEach((what, i) => {
  const [one, other] = [few[i]!, many[i]!]
  const isMissed = other > one * most
  if (isMissed) process.exitCode = 1
  const times = [one, other].map(each => `${each.toFixed(0).padStart(7)} ms`)
  console.log(what.padEnd(10), ...times, `  ${(other / one).toFixed(1)} times as long${isMissed ? ', too long' : ''}`)
})
