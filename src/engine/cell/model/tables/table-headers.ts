/** A header cell and its column always have the same name: who types into the cell renames the column. */
import { cellSeams, registerCellSeams } from '../cells/cell-seams'
import { replaceTable } from './table-changes'
import { headerText, makeUniqueColumnName, uniqueNameFromHeader, writeHeader } from './table-column-names'

registerCellSeams({
  contentChanged(cell) {
    const { sheet, row, column } = cell
    const table = sheet.tables.find(
      ({ ref, hasHeaderRow }) => hasHeaderRow && ref?.r1 === row && ref.containsCell(row, column),
    )
    if (!table) return
    const { columns = [], ref } = table
    const place = column - ref!.c1
    const others = columns.toSpliced(place, 1)
    const text = cell.formula ? `=${cellSeams.getFormulaText(cell, 'screen')}` : headerText(cell)
    const name = text === '' ? makeUniqueColumnName(others) : uniqueNameFromHeader(text, others)
    const renamed = columns[place]
    if (renamed && renamed.name !== name) {
      const next = Object.assign(renamed.copy(), { name })
      replaceTable(sheet, table, Object.assign(table.copy(), { columns: columns.with(place, next) }))
    }
    // Numbers and formulas become texts.
    writeHeader(sheet, row, column, name)
  },
})
