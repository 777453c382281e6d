/** Changes of selected cells that keys and the formula bar make; those of further commands stand beside them. */
import { DefaultStyles } from '../../format/style-cache'
import { formatProperties } from '../../format/style-manager'
import { setTotalsRowCells } from '../../model/filters/totals-row'
import { changeFormats } from '../../model/range/range-format'
import { clearRange } from '../../model/range/range-clear'
import type { TotalsRowFunction } from '../../model/tables/table-part'
import type { Worksheet } from '../../model/worksheet'
import { setTextFormatProperty, type TextStyles } from '../cell-editor/editor-formats'
import type { CellChange } from './cell-changes'
import { editedCellOf } from './edited-cell'

/** Types the text into every cell; a formula moves with its cells. */
export const setCellText: CellChange<string> = {
  apply: (range, text) => void range.setValueText(text, { isForActiveCell: true }),
}

export const clearCells: CellChange<undefined> = {
  apply: range => clearRange(range, 'contents'),
}

/** A function for the totals of the selected columns, where cells of the totals row of a table are selected. */
export const setTotalsFunction: CellChange<TotalsRowFunction> = {
  apply({ sheet, rectangle }, totalsRowFunction) {
    for (const table of sheet.tables) {
      const formulas = setTotalsRowCells(sheet, table, rectangle, { totalsRowFunction })
      const first = Math.max(rectangle.c1, table.ref?.c1 ?? 0)
      const row = table.ref?.r2 ?? 0
      for (const [i, formula] of (formulas || []).entries())
        sheet.getRangeByIndexes(row, first + i).setValueText(formula)
    }
  },
}

interface TextStyleChange<Command extends keyof TextStyles = keyof TextStyles> {
  readonly command: Command
  readonly value: TextStyles[Command]
}

/** The same commands as those of the cell editor, for whole cells. A switch needs its value: see `switchedStyle`. */
export const setTextStyle: CellChange<TextStyleChange> = {
  needs: 'formatCells',
  apply(range, { command, value }) {
    changeFormats(range, formatProperties.font, (_place, before) => {
      const font = (before?.font ?? DefaultStyles.font).copy()
      setTextFormatProperty(font, command, value)
      return font.share()
    })
  },
}

/** What a switch such as bold does to the selection: the active cell decides. */
export function switchedStyle(sheet: Worksheet, command: 'b' | 'i' | 'u' | 's'): TextStyleChange {
  const { row, column } = editedCellOf(sheet)
  const format =
    sheet.visitCell(row, column, cell => cell?.format) ?? sheet.getRowFormat(row) ?? sheet.getColumnFormat(column)
  const font = (format?.font ?? DefaultStyles.font).copy()
  return { command, value: setTextFormatProperty(font, command, null) }
}
