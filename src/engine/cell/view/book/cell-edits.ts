/** Changes that keys and the formula bar make to the selected cells. */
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

export const clearCells: CellChange<undefined> = {
  apply: range => clearRange(range, 'contents'),
}

/** Sets the totals function of the selected columns if cells in the totals row of a table are selected. */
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

/**
 * Applies a text style of the cell editor to whole cells. A switch such as bold needs an explicit value: see
 * `switchedStyle()`.
 */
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

/**
 * Returns the change that a switch such as bold makes to the selection. The active cell decides whether it is turned on
 * or off.
 */
export function switchedStyle(sheet: Worksheet, command: 'b' | 'i' | 'u' | 's'): TextStyleChange {
  const { row, column } = editedCellOf(sheet)
  const format =
    sheet.visitCell(row, column, cell => cell?.format) ?? sheet.getRowFormat(row) ?? sheet.getColumnFormat(column)
  const font = (format?.font ?? DefaultStyles.font).copy()
  return { command, value: setTextFormatProperty(font, command, null) }
}
