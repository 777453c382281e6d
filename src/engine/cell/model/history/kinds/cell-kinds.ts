/** How changes of cells are replayed. */
import { bool, double, enumeration, list, nested, string } from '../../../../common/base/records/records'
import { CellFont } from '../../../format/cell-font'
import { CellFormat } from '../../../format/cell-format'
import { StyleManager } from '../../../format/style-manager'
import type { Cell } from '../../cells/cell'
import { CellValueType, TextRun } from '../../cells/cell-access'
import { markCellDirty, replaceFormat, markFormatDirty } from '../../cells/cell-changes'
import { cellSeams } from '../../cells/cell-seams'
import { CellValue, CellValueData } from '../../cells/cell-value'
import { setValueData } from '../../cells/cell-values'
import { wholeSheet } from '../../cell-rectangle'
import { rectangle } from '../../rectangle-kinds'
import type { Worksheet } from '../../worksheet'
import { ZylCH } from '../change-kinds'
import { registerDataClass } from '../data-classes'
import { InstanceOf } from '../typed-values'
import { CellChangeData, CellFormatData, wholeFormat } from '../undo-data'
import { type KindRules, registerKind } from '../undo-handlers'

registerDataClass(40, TextRun, { text: string }, { font: nested(CellFont) })
const textRuns = list(new InstanceOf(TextRun))
registerDataClass(41, CellValue, { type: enumeration(CellValueType) }, { number: double, text: string, runs: textRuns })
registerDataClass(
  42,
  CellValueData,
  { value: new InstanceOf(CellValue), isCalculatedAlways: bool, isSpilling: bool },
  { formula: string, arrayRange: rectangle },
)

/** Other users can name any place. */
function changeCell(sheet: Worksheet, row: number, column: number, change: (cell: Cell) => void): void {
  if (wholeSheet.containsCell(row, column)) sheet.changeCell(row, column, change)
}

const valueRules: KindRules<CellChangeData> = {
  data: CellChangeData,
  apply({ sheet, isUndo }, { row, column, from, to }) {
    const data = isUndo ? from : to
    changeCell(sheet, row, column, cell => {
      if (data instanceof CellValue) setValueData(cell, new CellValueData(data))
      else if (data instanceof CellValueData) setValueData(cell, data)
      else if (data === undefined) takeBack(cell)
    })
  },
  formula: {
    get: ({ to }) => (to instanceof CellValueData ? to.formula : undefined),
    with: ({ row, column, from, to }, text) =>
      new CellChangeData(row, column, from, to instanceof CellValueData ? to.withFormula(text) : to),
  },
}
registerKind(ZylCH.Cell.ValueChanged, valueRules)
registerKind(ZylCH.Cell.ValueChangedLocally, { ...valueRules, onlyOnUndo: true })

registerKind(ZylCH.Cell.RunsChanged, {
  data: CellChangeData,
  apply({ sheet, isUndo }, { row, column, from, to }) {
    const runs = textRuns.fromPlain(isUndo ? from : to)
    if (!runs) return
    changeCell(sheet, row, column, cell => {
      cell.value = CellValue.runs(runs)
      markCellDirty(cell)
    })
  },
})

/** `redo` sets what the change has set. */
function formatRules(redo: (cell: Cell, data: CellFormatData) => void): KindRules<CellFormatData> {
  return {
    data: CellFormatData,
    apply({ sheet, isUndo }, data) {
      changeCell(sheet, data.row, data.column, cell => {
        if (!isUndo) redo(cell, data)
        else if (data.before === undefined) takeBack(cell)
        else cell.format = data.before ?? undefined
        markFormatDirty(cell)
      })
    },
  }
}

const partRules = formatRules((cell, { property, to }) => {
  if (property === wholeFormat) {
    replaceFormat(cell, to instanceof CellFormat ? to : undefined)
    return
  }
  const field = CellFormat.fields[property]
  const value = to === undefined ? undefined : field?.kind.fromPlain(to)
  if (field && (value !== undefined || to === undefined)) StyleManager.setFormatProperty(cell, field, value)
})
registerKind(ZylCH.Cell.FormatPartChanged, partRules)
registerKind(ZylCH.Cell.FontChanged, partRules)
registerKind(
  ZylCH.Cell.StyleNameChanged,
  formatRules((cell, { to }) => {
    const style = typeof to === 'string' ? cell.sheet.workbook.cellStyles.find(to) : undefined
    if (style) StyleManager.setNamedStyle(cell, style)
  }),
)

/** The change that is undone had brought the cell into being. */
function takeBack(cell: Cell): void {
  if (cell.formula) cellSeams.attachFormula(cell, undefined)
  markCellDirty(cell)
  cell.remove()
}
