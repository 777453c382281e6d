/** Rules for replaying changes of cells. */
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

// The numbers 40 to 42 identify these classes in sent data, so they must stay unique and
// unchanged. A run received without its text counts as damaged, while a missing font is accepted.
registerDataClass(40, TextRun, { text: string }, { font: nested(CellFont) })
const textRuns = list(new InstanceOf(TextRun))
registerDataClass(41, CellValue, { type: enumeration(CellValueType) }, { number: double, text: string, runs: textRuns })
registerDataClass(
  42,
  CellValueData,
  { value: new InstanceOf(CellValue), isCalculatedAlways: bool, isSpilling: bool },
  { formula: string, arrayRange: rectangle },
)

/** Changes a cell if its position is on the sheet. Other users could send any position. */
function changeCell(sheet: Worksheet, row: number, column: number, change: (cell: Cell) => void): void {
  // Positions outside the sheet are skipped silently, and `change` isn't called for them.
  if (wholeSheet.containsCell(row, column)) sheet.changeCell(row, column, change)
}

const valueRules: KindRules<CellChangeData> = {
  data: CellChangeData,
  apply({ sheet, isUndo }, { row, column, from, to }) {
    // The registered class only guarantees a `CellChangeData`, not the type of its values, so each
    // type is checked below. Undefined means that there was no cell on this side of the change,
    // and the cell is removed. Values of other types change nothing.
    const data = isUndo ? from : to
    changeCell(sheet, row, column, cell => {
      if (data instanceof CellValue) setValueData(cell, new CellValueData(data))
      else if (data instanceof CellValueData) setValueData(cell, data)
      else if (data === undefined) takeBack(cell)
    })
  },
  formula: {
    get: ({ to }) => (to instanceof CellValueData ? to.formula : undefined),
    // Only the new content gets the other formula text. `from` is kept, so undo still restores the
    // old content.
    with: ({ row, column, from, to }, text) =>
      new CellChangeData(row, column, from, to instanceof CellValueData ? to.withFormula(text) : to),
  },
}
registerKind(ZylCH.Cell.ValueChanged, valueRules)
registerKind(ZylCH.Cell.ValueChangedLocally, { ...valueRules, onlyOnUndo: true })

registerKind(ZylCH.Cell.RunsChanged, {
  data: CellChangeData,
  apply({ sheet, isUndo }, { row, column, from, to }) {
    // Without usable runs the cell stays as it is. Unlike in `valueRules`, an undefined value
    // doesn't remove the cell.
    const runs = textRuns.fromPlain(isUndo ? from : to)
    if (!runs) return
    changeCell(sheet, row, column, cell => {
      cell.value = CellValue.runs(runs)
      markCellDirty(cell)
    })
  },
})

/** Returns the rules for a change of cell formats. `redo` applies the new format. */
function formatRules(redo: (cell: Cell, data: CellFormatData) => void): KindRules<CellFormatData> {
  return {
    data: CellFormatData,
    apply({ sheet, isUndo }, data) {
      changeCell(sheet, data.row, data.column, cell => {
        // Undo ignores the changed property and restores the whole earlier format. An undefined
        // `before` removes the cell, whereas null keeps it and clears its format.
        if (!isUndo) redo(cell, data)
        else if (data.before === undefined) takeBack(cell)
        else cell.format = data.before ?? undefined
        markFormatDirty(cell)
      })
    },
  }
}

const partRules = formatRules((cell, { property, to }) => {
  // Here `to` is a complete format. Anything else clears the format of the cell.
  if (property === wholeFormat) {
    replaceFormat(cell, to instanceof CellFormat ? to : undefined)
    return
  }
  const field = CellFormat.fields[property]
  const value = to === undefined ? undefined : field?.kind.fromPlain(to)
  // An undefined `to` is passed on as the new value of the property. If `to` is defined but its
  // conversion gives undefined, the change is skipped, so that unusable data don't reset the
  // property. Unknown properties are skipped too.
  if (field && (value !== undefined || to === undefined)) StyleManager.setFormatProperty(cell, field, value)
})
registerKind(ZylCH.Cell.FormatPartChanged, partRules)
registerKind(ZylCH.Cell.FontChanged, partRules)
registerKind(
  ZylCH.Cell.StyleNameChanged,
  formatRules((cell, { to }) => {
    // The change contains only the name of the style. If this workbook has no style with that
    // name, the cell keeps its format.
    const style = typeof to === 'string' ? cell.sheet.workbook.cellStyles.find(to) : undefined
    if (style) StyleManager.setNamedStyle(cell, style)
  }),
)

/** Removes a cell that was created by the undone change. */
function takeBack(cell: Cell): void {
  // The formula is detached and the cell marked while it is still in place, before the removal.
  if (cell.formula) cellSeams.attachFormula(cell, undefined)
  markCellDirty(cell)
  cell.remove()
}
