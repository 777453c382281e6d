/** Calculates how wide columns must be for their contents. */
import type { CellFormat } from '../../format/cell-format'
import type { RunList } from '../../format/numbers/format-runs'
import { generalCode } from '../../format/numbers/format-tokens'
import { DefaultStyles } from '../../format/style-cache'
import { CellRectangle } from '../../model/cell-rectangle'
import { type CellAccess, CellValueType, TextRun } from '../../model/cells/cell-access'
import { displayedRuns, displayedText } from '../../model/cells/displayed-text'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import { pixelsOfWidth } from '../../model/sheet-format'
import { setFittedColumnWidth } from '../../model/lines/sheet-sizes'
import type { CellPosition } from '../../model/sheet-selection'
import {
  fontOver,
  horizontalAlign,
  indentOf,
  inOneLine,
  rotationAngle,
  stackedRotation,
  textRoom,
  wrapsText,
} from '../sheet-painting/cell-text'
import { widthOfIcon } from '../sheet-painting/format-marks'
import { textStart } from '../sheet-painting/sheet-layer'
import { CellTextLayout } from '../text/cell-text-layout'
import { validFontSize } from '../text/shown-font'
import { breakLines, widestLine, widestWord } from '../text/text-lines'
import type { SheetGridView } from './sheet-grid-view'
import { plainRowHeight, unzoomedWidthOf } from './sheet-metrics'

/**
 * Widens columns so that new dates, other formatted numbers and whole numbers, such as phone or order numbers, are
 * completely visible. Columns whose width the user has chosen stay as they are. Fractions without a format lose digits
 * instead.
 */
export function widenForNumbers(view: SheetGridView, { c1, r1, c2, r2 }: CellRectangle): void {
  const { model } = view
  if (model.isForbidden('formatColumns')) return
  model.workbook.dependencyGraph.calculateNow()
  for (let column = c1; column <= Math.min(c2, model.cellColumnCount - 1); column++) {
    const record = model.columns[column] ?? model.allColumns
    if (record.customWidth || record.hidden) continue
    const width = fittedWidth(view, new CellRectangle(column, r1, column, r2), { counts: longerNumbers() })
    const isWider = pixelsOfWidth(width, model.workbook.maxDigitWidth) > unzoomedWidthOf(view, column)
    if (isWider) setFittedColumnWidth(model, true, width, column)
  }
}

/**
 * Returns a filter for numbers that are longer than all before them in the same font. Only these must be measured,
 * because all digits have the same width. Names of months and days don't, so numbers with letters are always measured.
 */
function longerNumbers(): (cell: CellAccess) => boolean {
  const longest = new Map<CellFormat['font'], number>()
  return cell => {
    const { valueType, number, format } = cell
    if (valueType !== CellValueType.Number) return false
    const isGeneral = (format?.num?.code ?? generalCode) === generalCode
    // Fractions and very large numbers are shown with fewer digits instead.
    if (isGeneral && !Number.isSafeInteger(number)) return false
    const text = isGeneral ? String(number) : displayedText(cell)
    if (!isGeneral && /\p{L}/u.test(text)) return true
    if (text.length <= (longest.get(format?.font) ?? 0)) return false
    longest.set(format?.font, text.length)
    return true
  }
}

/** Widens columns that are too narrow for the contents of their cells and the buttons beside them. */
export function widenForTexts(
  view: SheetGridView,
  { c1, r1, c2, r2 }: CellRectangle,
  buttons: readonly CellPosition[],
): void {
  const { model } = view
  const { maxDigitWidth } = model.workbook
  if (model.isForbidden('formatColumns')) return
  for (let column = c1; column <= c2; column++) {
    if ((model.columns[column] ?? model.allColumns).hidden) continue
    const widths = buttons
      .filter(each => each.column === column)
      .map(({ row }) => fittedWidth(view, new CellRectangle(column, row), { buttons }))
    const width = Math.max(fittedWidth(view, new CellRectangle(column, r1, column, r2)), ...widths)
    const isWider = pixelsOfWidth(width, maxDigitWidth) > unzoomedWidthOf(view, column)
    if (isWider) setFittedColumnWidth(model, true, width, column)
  }
}

/** Largest width of a letter in relation to the font size. */
const widestLetter = 1.2

interface FitOptions {
  /** Returns whether a cell is measured. */
  readonly counts?: (cell: CellAccess) => boolean
  /** Cells with a button, such as that of a filter, which needs room beside their texts. */
  readonly buttons?: readonly CellPosition[]
}

/**
 * Returns the column width, in characters, that the widest text in cells of one column needs, or 0 if there is no text.
 * If texts differ only in their digits, only one of them is measured, because all digits have the same width.
 */
export function fittedWidth(
  view: SheetGridView,
  cells: CellRectangle,
  { counts = ({ valueType }) => valueType !== CellValueType.Empty, buttons = [] }: FitOptions = {},
): number {
  const { model, bookView } = view
  const { maxDigitWidth, theme } = model.workbook
  const layout = new CellTextLayout(view.cellCanvas, () => theme)
  const measured = new Map<Readonly<CellFormat>, Set<string>>()
  const buttonWidth = plainRowHeight(view) / view.pixelRatio
  let widest = 0
  model.visitExistingByColumn(
    cells,
    cell => {
      const { row, column } = cell
      const merge = model.getMergedArea(row, column)
      if (!counts(cell) || (merge?.width ?? 1) > 1) return
      const format = resolveCellFormat(model.formattingLayers, model, row, column, { cell }) ?? DefaultStyles.format
      const angle = rotationAngle((format.align ?? DefaultStyles.align).textRotation ?? 0)
      const icon = widthOfIcon(model, cell, angle, validFontSize(format.font?.size))
      const lastRow = merge?.r2 ?? row
      const hasButton = buttons.some(button => button.column === column && button.row === lastRow)
      // A centred text is as far from one end of the cell as from the icon or button at the other end.
      const share = horizontalAlign(cell, format) === 'center' ? 2 : 1
      const start = textStart(view, row, column) + indentOf(view, format) + share * icon
      const button = hasButton ? share * buttonWidth : 0
      const wraps = cell.valueType === CellValueType.String && wrapsText(format)
      const room = wraps ? textRoom(view, column) - start : Infinity
      const shown = displayedRuns(cell, format)
      const runs = (wraps ? shown : inOneLine(shown)).map(run => ({ ...run, text: run.text.replaceAll(/\d/g, '0') }))
      if (runs.every(run => run.format === undefined)) {
        const text = `${start} ${button} ${runs.map(run => run.text).join('')}`
        const known = measured.get(format)
        if (known?.has(text)) return
        if (known) known.add(text)
        else measured.set(format, new Set([text]))
      }
      widest = Math.max(widest, start + textWidth(layout, runs, format, { least: widest - start, room, button }))
    },
    { skipHiddenRows: true },
  )
  const gridLine = 1
  return widest === 0 ? 0 : (Math.ceil(widest) + 2 * bookView.cellPadding + gridLine) / maxDigitWidth
}

/**
 * Returns the width of a text in pixels at zoom 1 and 96 pixels per inch. Texts that are too short to reach `least`
 * aren't measured; their width is 0. A text that wraps at `room` keeps its lines, but no word is broken. `button` is the
 * width of a button beside the last line.
 */
function textWidth(
  layout: CellTextLayout,
  runs: RunList,
  format: Readonly<CellFormat>,
  { least, room, button }: { readonly least: number; readonly room: number; readonly button: number },
): number {
  const font = format.font ?? DefaultStyles.font
  const length = runs.reduce((sum, { text }) => sum + text.length, 0)
  const isUniform = runs.every(run => run.format === undefined)
  const pixelsOfPoint = 96 / 72
  if (isUniform && length * (font.size ?? 0) * pixelsOfPoint * widestLetter + button < least) return 0
  layout.setTextFragments(runs.map(run => new TextRun(run.text, run.format ? fontOver(run.format, font) : font)))
  const { textRotation = 0 } = format.align ?? DefaultStyles.align
  if (textRotation === stackedRotation) return Math.max(0, ...layout.layoutWidths)
  const angle = (rotationAngle(textRotation) * Math.PI) / 180
  if (angle === 0 && room < Infinity) breakLines(layout, Math.max(room, widestWord(layout)))
  // The button follows the last character.
  const last = layout.layoutWidths.length - 1
  if (last >= 0) layout.layoutWidths[last]! += button
  const width = widestLine(layout)
  if (angle === 0) return width
  return Math.abs(width * Math.cos(angle)) + Math.abs(layout.lineSizesOf().height * Math.sin(angle))
}
