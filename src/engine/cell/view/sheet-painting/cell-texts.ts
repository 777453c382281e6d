/** Draws the texts of cells: their positions, their overflow into neighbours, and what is cut off. */
import { resolveBidi } from '../../../common/libfont/bidi-queue'
import { HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import { lastSheetColumn } from '../../model/cell-rectangle'
import { overflowWidth } from '../sheet/text-overflow'
import { viewSettings } from '../sheet/view-settings'
import type { PixelArea } from '../text/drawing-context'
import { drawText, setRotation } from '../text/text-painter'
import { boxOf } from './cell-backgrounds'
import type { ShownText } from './cell-text'
import { CellMark, type GridArea } from './grid-area'

// Overflow

/** A text that extends beyond its cell, and the columns that it uses. */
export interface OverflowingText {
  readonly text: ShownText
  readonly row: number
  readonly column: number
  first: number
  readonly last: number
  /** Whether the text is centred across all of these columns. */
  readonly isShared: boolean
}

/**
 * Finds the texts that overflow, including those of cells that are scrolled out of view. Grid lines don't cross these
 * texts.
 */
export function findOverflow(area: GridArea): void {
  const { view, rows, columns, cells, marks, overflowing } = area
  overflowing.length = 0
  if (columns.length === 0) return
  rows.forEach((row, rowIndex) => {
    const start = rowIndex * columns.length
    const count = overflowing.length
    columns.forEach((column, index) => {
      const { text } = cells[start + index]!
      if (text && !(marks[start + index]! & CellMark.Covered)) addOverflow(area, text, row, rowIndex, column)
    })
    // Only the nearest value on each side can overflow into the area, because it stops all texts behind it.
    const before = view.cellCache.nearestValue(row, columns[0]! - 1, -1)
    const after = view.cellCache.nearestValue(row, columns.at(-1)! + 1, 1)
    for (const column of [before, after]) {
      // A text in a hidden column doesn't overflow.
      if (column === undefined || view.columnWidth(column) === 0) continue
      const { text } = view.cellCache.get(row, column)
      if (text) addOverflow(area, text, row, rowIndex, column)
    }
    if (overflowing.length > count + 1) separate(area, count, start)
  })
}

/**
 * Separates overlapping texts in a row: the first one keeps the columns that it uses. `firstText` and `firstCell` are
 * the indexes where the row begins in the area's lists.
 */
function separate({ overflowing, columns, marks }: GridArea, firstText: number, firstCell: number): void {
  for (let index = firstText; index < overflowing.length; index++) {
    const text = overflowing[index]!
    for (let other = firstText; other < overflowing.length; other++) {
      const { column, last } = overflowing[other]!
      if (column >= text.column || last < text.first) continue
      text.first = last + 1
      const border = columns.indexOf(last)
      if (border >= 0) marks[firstCell + border]! &= ~CellMark.OpenEnd
    }
  }
}

function addOverflow(area: GridArea, text: ShownText, row: number, rowIndex: number, column: number): void {
  const { view, columns, marks, overflowing } = area
  let first = column
  let last = column
  if (text.isCentredAcross) {
    while (last < lastSheetColumn && isCentredBehind(area, row, last + 1)) last++
  }
  const isShared = last > column
  if (!isShared && text.mayOverflow && needsRoom(area, text, column)) {
    const { left, right } = view.cellCache.overflowOf(text, () =>
      overflowWidth(view, column, row, text.align, text.metrics.width + text.indent * view.columnZoom),
    )
    first -= left
    last += right
  }
  if (first === last || last < columns[0]! || first > columns.at(-1)!) return
  overflowing.push({ text, row, column, first, last, isShared })
  columns.forEach((other, index) => {
    const markIndex = rowIndex * columns.length + index
    if (other >= first && other < last) marks[markIndex]! |= CellMark.OpenEnd
    if (other === column) marks[markIndex]! |= CellMark.Overflowing
  })
}

function needsRoom({ view }: GridArea, { metrics, indent }: ShownText, column: number): boolean {
  const padding = (view.bookView.cellPadding + indent) * view.columnZoom
  return metrics.width + padding > view.columnWidth(column)
}

/** Whether a cell is empty and formatted to share a centred text with the cells in front of it. */
function isCentredBehind({ view }: GridArea, row: number, column: number): boolean {
  const { hasValue, format } = view.cellCache.get(row, column)
  return !hasValue && format.align?.horizontal === HorizontalAlign.centerAcross
}

// Drawing

export function drawTexts(area: GridArea): void {
  const { rows, columns, xs, ys, cells, marks, merges, overflowing } = area
  for (let row = 0, index = 0; row < rows.length; row++) {
    for (let column = 0; column < columns.length; column++, index++) {
      const { text, conditionMarks } = cells[index]!
      if (!text || marks[index]! & (CellMark.Covered | CellMark.Overflowing)) continue
      if (conditionMarks?.showsValue === false) continue
      drawCellText(area, text, rows[row]!, xs[column]!, ys[row]!, xs[column + 1]!, ys[row + 1]!)
    }
  }
  for (const { cell, range } of merges) {
    if (cell.text && cell.conditionMarks?.showsValue !== false) {
      drawCellText(area, cell.text, range.r2, ...boxOf(area, range))
    }
  }
  for (const { text, row, column, first, last, isShared } of overflowing) {
    const [left, top, right, bottom] = boxOf(area, { c1: first, r1: row, c2: last, r2: row })
    if (isShared) {
      drawCellText(area, text, row, left, top, right, bottom)
    } else {
      const [ownLeft, , ownRight] = boxOf(area, { c1: column, r1: row, c2: column, r2: row })
      drawCellText(area, text, row, ownLeft, top, ownRight, bottom, left, right)
    }
  }
}

/** Draws a text in the box of its cell. `from` and `to` are the edges of the space that it can use. */
function drawCellText(
  area: GridArea,
  text: ShownText,
  row: number,
  left: number,
  top: number,
  right: number,
  bottom: number,
  from = left,
  to = right,
): void {
  const { view, context } = area
  const { layout, metrics, align, verticalAlign, indent, angle } = text
  const { zoom, columnZoom } = view
  const padding = view.bookView.cellPadding * columnZoom
  const height = metrics.height * zoom
  const x = area.canvasX(left, right) + padding + (align === 'right' ? 0 : indent * columnZoom)
  // The last pixel of a cell belongs to the grid line.
  const width = right - left - 2 * padding - columnZoom - indent * columnZoom
  const clip = area.clipOf(from, top, to, bottom)
  if (clip.right <= clip.left || clip.bottom <= clip.top) return
  layout.context = context
  if (angle !== 0) {
    drawTurnedText(area, text, x, top, width, bottom)
    return
  }
  layout.clip = clip
  // Letters that are placed one below the other are centred in their column.
  const column = layout.flags.isStacked ? metrics.width : width
  const columnX = x + (align === 'right' ? width - column : align === 'center' ? (width - column) / 2 : 0)
  const { lines } = layout
  const isSpread = verticalAlign === VerticalAlign.justify || verticalAlign === VerticalAlign.distributed
  const lineGap = isSpread && lines.length > 1 ? Math.max(0, bottom - top - height) / (lines.length - 1) : 0
  const y = textTop(area, text, row, top, bottom, height)
  const button = buttonAtEdge(area, text, left, top, right, bottom)
  layout.obstacle = button && {
    ...button,
    left: button.left - padding,
    right: button.right + padding,
    ...(!beginsAtButton(area, text) && { from: x, to: x + width }),
  }
  drawText(layout, columnX, y, column, viewSettings().cellText, lineGap)
  layout.clip = layout.obstacle = undefined
}

/**
 * Returns the filter button in the box if the text is aligned to its side and has to avoid it. Other texts continue
 * underneath the button.
 */
function buttonAtEdge(
  { buttons, view, context }: GridArea,
  { align }: ShownText,
  left: number,
  top: number,
  right: number,
  bottom: number,
): PixelArea | undefined {
  if (buttons.length === 0 || align !== (view.isRightToLeft ? 'left' : 'right')) return undefined
  const button = buttons.find(
    each => each.left >= left && each.right <= right && each.top >= top && each.bottom <= bottom,
  )
  if (!button || !view.isRightToLeft) return button
  return { ...button, left: context.width - button.right, right: context.width - button.left }
}

function beginsAtButton({ view }: GridArea, { layout }: ShownText): boolean {
  return (resolveBidi(layout.codePoints, layout.flags.direction).direction === 'ltr') === view.isRightToLeft
}

/** Returns the upper edge of a text. Bottom-aligned texts of a row share a baseline, whatever their size. */
export function textTop(
  { view }: Pick<GridArea, 'view'>,
  { verticalAlign, layout, metrics }: ShownText,
  row: number,
  top: number,
  bottom: number,
  height: number,
): number {
  const { zoom } = view
  if (verticalAlign === VerticalAlign.center) return top + (bottom - top - height) / 2
  if (verticalAlign !== VerticalAlign.bottom) return top
  const descent = Math.max(view.rowRecords.descent(row), layout.lines.at(-1)?.descent ?? 0)
  const baseline = bottom - descent * zoom
  return baseline - metrics.baseline * zoom
}

/**
 * Draws a rotated text so that the box around it is aligned in the cell. A text that isn't vertical can extend over
 * neighbouring cells.
 */
function drawTurnedText(
  area: GridArea,
  { layout, metrics, align, verticalAlign, angle }: ShownText,
  x: number,
  top: number,
  width: number,
  bottom: number,
): void {
  const { context, view } = area
  const radians = (angle * Math.PI) / 180
  const [cos, sin] = [Math.abs(Math.cos(radians)), Math.abs(Math.sin(radians))]
  const textHeight = metrics.height * view.zoom
  const boxWidth = metrics.width * cos + textHeight * sin
  const boxHeight = metrics.width * sin + textHeight * cos
  const boxLeft = x + (align === 'right' ? width - boxWidth : align === 'center' ? (width - boxWidth) / 2 : 0)
  const margin = view.bookView.cellPadding * view.zoom * view.pixelRatio
  const free = bottom - top - boxHeight - 2 * margin
  const boxTop =
    top +
    margin +
    (verticalAlign === VerticalAlign.center ? free / 2 : verticalAlign === VerticalAlign.bottom ? free : 0)

  const isUpright = Math.abs(angle) === 90
  context.clip(isUpright ? x - 1 : 0, top, isUpright ? width + 2 : context.width, bottom - top)
  setRotation(layout, undefined, angle, boxLeft + boxWidth / 2, boxTop + boxHeight / 2)
  drawText(layout, -metrics.width / 2, -textHeight / 2, metrics.width, viewSettings().cellText)
  context.resetTransform()
  context.restore()
}
