/** Fits the widths of columns and the heights of rows to their contents. */
import { c_oZylSelectionType } from '../../common/base/constants/selection-type'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { resetRowHeights, setFittedColumnWidth } from '../model/lines/sheet-sizes'
import type { Worksheet } from '../model/worksheet'
import { registerLineFit } from '../view/input/grid-drags'
import { fittedWidth } from '../view/sheet/fitted-width'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import { buttonCells } from '../view/sheet-painting/table-marks'
import { type Lines, selectedLines } from './selected-lines'
import { changeSheet, type SheetChange } from './sheet-changes'

/**
 * Fits the width of one column, or of the selected ones if `column` is undefined. If the column is selected as a whole,
 * the other selected columns are fitted as well. Does nothing if the sheet's protection doesn't allow it.
 */
export function fitColumns(view: SheetGridView, column?: number): void {
  const { model } = view
  if (model.isForbidden('formatColumns')) return
  const { ranges } = model.selection
  const isWhole = (range: CellRectangle): boolean => {
    const type = range.getType()
    return type === c_oZylSelectionType.RangeCol || type === c_oZylSelectionType.RangeMax
  }
  const isSelected = column !== undefined && ranges.some(range => isWhole(range) && range.containsCell(0, column))
  const lines: readonly Lines[] =
    column === undefined || isSelected ? selectedLines(model, 'columns') : [{ first: column, last: column }]
  changeSizes(view, {
    ranges: lines.map(({ first, last }) => new CellRectangle(first, 0, last, lastSheetRow)),
    apply() {
      for (const { first, last } of lines) {
        // Columns after the last cell have no contents to fit to.
        for (let index = first; index <= Math.min(last, model.cellColumnCount - 1); index++) {
          const cells = new CellRectangle(index, 0, index, model.cellRowCount - 1)
          const width = fittedWidth(view, cells, { buttons: buttonCells(view, cells) })
          if (width > 0) setFittedColumnWidth(model, true, width, index)
        }
      }
    },
  })
}

/**
 * Lets the heights of rows follow their contents again. Without `lines`, these are the rows of the active range. Does
 * nothing if no row has a height of its own, or if the sheet's protection doesn't allow it.
 */
export function fitRows(view: SheetGridView, lines?: Lines): void {
  const { model } = view
  if (model.isForbidden('formatRows')) return
  const { r1, r2 } = model.selection.activeRange
  const { first, last } = lines ?? { first: r1, last: r2 }
  changeSizes(view, {
    ranges: [new CellRectangle(0, first, lastSheetColumn, last)],
    apply() {
      if (hasCustomHeight(model, first, last)) resetRowHeights(model, first, last)
    },
  })
}

/** Changes sizes of rows or columns. In read-only mode the change is not recorded, because it is only for this user. */
function changeSizes(view: SheetGridView, change: SheetChange): void {
  const { model, bookView } = view
  if (bookView.bus.trigger('canEdit') !== false) return changeSheet(view, change)
  const { history } = model.workbook
  history.withoutRecording(() => history.runAction(ActionDescription.Unnamed, change.apply))
}

registerLineFit((view, line, areRows) => {
  if (areRows) fitRows(view, { first: line, last: line })
  else fitColumns(view, line)
})

function hasCustomHeight({ rows, allRows }: Worksheet, first: number, last: number): boolean {
  if (allRows.customHeight) return true
  for (let row = first; row <= Math.min(last, rows.lastRow); row++) if (rows.load(row)?.customHeight) return true
  return false
}
