/** Columns as wide and rows as high as what they hold. */
import { c_oZylSelectionType } from '../../common/base/constants/selection-type'
import type { CellFormat } from '../format/cell-format'
import { DefaultStyles } from '../format/style-cache'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { type CellAccess, CellValueType, TextRun } from '../model/cells/cell-access'
import { displayedRuns } from '../model/cells/displayed-text'
import { resolveCellFormat } from '../model/formatting-layers/layers'
import { resetRowHeights, setFittedColumnWidth } from '../model/sheet-sizes'
import type { Worksheet } from '../model/worksheet'
import { registerLineFit } from '../view/input/grid-drags'
import { fontOver, wrapsText } from '../view/sheet-drawing/cell-text'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import { CellTextLayout } from '../view/text/cell-text-layout'
import { isLineBreak } from '../view/text/text-lines'
import { type Lines, selectedLines } from './selected-lines'
import { changeSheet } from './sheet-changes'

/**
 * One column, or those that are selected; a column that is selected as a whole takes the others along. Nothing happens where the
 * sheet's protection keeps their widths.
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
  changeSheet(view, {
    ranges: lines.map(({ first, last }) => new CellRectangle(first, 0, last, lastSheetRow)),
    apply() {
      for (const { first, last } of lines) {
        // Behind the last cell there is nothing to fit to.
        for (let index = first; index <= Math.min(last, model.cellColumnCount - 1); index++) {
          const width = fittedWidth(view, index)
          if (width > 0) setFittedColumnWidth(model, true, width, index)
        }
      }
    },
  })
}

/** The rows follow their contents again; nothing changes where they do so already. */
export function fitRows(view: SheetGridView, given?: Lines): void {
  const { model } = view
  if (model.isForbidden('formatRows')) return
  const { r1, r2 } = model.selection.activeRange
  const { first, last } = given ?? { first: r1, last: r2 }
  changeSheet(view, {
    ranges: [new CellRectangle(0, first, lastSheetColumn, last)],
    apply() {
      if (hasCustomHeight(model, first, last)) resetRowHeights(model, first, last)
    },
  })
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

/** Wide letters take no more of the font's size than this. */
const widestLetter = 1.2

/** The width of the widest text in its column, as columns have it; 0 when there is none. */
function fittedWidth(view: SheetGridView, column: number): number {
  const { model, bookView } = view
  const { maxDigitWidth, theme } = model.workbook
  const layout = new CellTextLayout(view.cellCanvas, () => theme)
  let widest = 0
  model.visitExistingByColumn(
    new CellRectangle(column, 0, column, model.cellRowCount - 1),
    cell => {
      if (cell.valueType === CellValueType.Empty || (model.getMergedArea(cell.row, column)?.width ?? 1) > 1) return
      const format =
        resolveCellFormat(model.formattingLayers, model, cell.row, column, { cell }) ?? DefaultStyles.format
      // Wrapped lines fit into any width.
      if (!wrapsText(format)) widest = Math.max(widest, textWidth(layout, cell, format, widest))
    },
    { skipHiddenRows: true },
  )
  const gridLine = 1
  return widest === 0 ? 0 : (Math.ceil(widest) + 2 * bookView.cellPadding + gridLine) / maxDigitWidth
}

/** In pixels at zoom 1 and 96 pixels an inch. Texts that are too short to reach `least` are not measured. */
function textWidth(layout: CellTextLayout, cell: CellAccess, format: Readonly<CellFormat>, least: number): number {
  const font = format.font ?? DefaultStyles.font
  const runs = displayedRuns(cell, format)
  const length = runs.reduce((sum, { text }) => sum + text.length, 0)
  const isUniform = runs.every(run => run.format === undefined)
  const pixelsOfPoint = 96 / 72
  if (isUniform && length * (font.size ?? 0) * pixelsOfPoint * widestLetter < least) return 0
  layout.setTextFragments(runs.map(run => new TextRun(run.text, run.format ? fontOver(run.format, font) : font)))
  let width = 0
  let line = 0
  layout.layoutWidths.forEach((advance, index) => {
    line = isLineBreak(layout.codePoints[index]!) ? 0 : line + advance
    width = Math.max(width, line)
  })
  const { angle, lineHeight } = {
    angle: ((format.align?.textRotation ?? 0) * Math.PI) / 180,
    lineHeight: layout.lineSizesOf().height,
  }
  return angle === 0 ? width : Math.abs(width * Math.cos(angle)) + Math.abs(lineHeight * Math.sin(angle))
}
