/** Positions of the parts of a slicer, in mm from its upper left corner. */
import { emuPerMillimetre } from '../../../common/base/constants/units'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox } from '../../../common/graphics/renderer-base'
import { type SlicerInfo, usualRowHeight } from './slicer-records'

export const headerHeight = 8
const iconSize = 6.4
const iconGap = 0.8
/** Width of the header that the icons need, in mm. */
export const headerInset = 16
export const sideMargin = 2.54
const gapBelowHeader = 1.27
const rowGap = 0.635
const columnGap = 1.27
const leastColumnWidth = 5
const leastRowHeight = 2
export const barWidth = 4
const barGap = 1.27
const leastThumb = 6

export interface SlicerLayout {
  readonly hasHeader: boolean
  readonly list: FillBox
  readonly count: number
  readonly columns: number
  readonly rows: number
  readonly buttonWidth: number
  readonly rowHeight: number
  /** Height by which all rows together exceed the list, in mm. */
  readonly hiddenHeight: number
}

const limited = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most))

/** Lays out a slicer with `count` buttons. */
export function layOutSlicer(slicer: Readonly<SlicerInfo>, width: number, height: number, count: number): SlicerLayout {
  const hasHeader = slicer.showCaption !== false
  const top = (hasHeader ? headerHeight : 0) + gapBelowHeader
  const list = {
    x: sideMargin,
    y: top,
    width: Math.max(0, width - 2 * sideMargin),
    height: Math.max(0, height - top - sideMargin),
  }
  const rowHeight = limited((slicer.rowHeight || usualRowHeight) / emuPerMillimetre, leastRowHeight, list.height)
  const mostColumns = Math.floor((list.width + columnGap) / (leastColumnWidth + columnGap))
  const columns = limited(slicer.columnCount ?? 1, 1, Math.max(1, mostColumns))
  const rows = Math.ceil(count / columns)
  const hiddenHeight = Math.max(0, rows * (rowHeight + rowGap) - rowGap - list.height)
  const room = Math.max(0, list.width - (hiddenHeight > 0 ? barWidth + barGap : 0))
  const buttonWidth = Math.max(0, (room + columnGap) / columns - columnGap)
  return { hasHeader, list, count, columns, rows, buttonWidth, rowHeight, hiddenHeight }
}

/** Returns the box of a header icon: 0 switches between single and multiple selection, 1 clears the filter. */
export function iconBox(width: number, icon: 0 | 1): FillBox {
  const x = width - (2 - icon) * (iconSize + iconGap)
  return { x, y: (headerHeight - iconSize) / 2, width: iconSize, height: iconSize }
}

// Buttons

/** Returns the box of a button while the list is scrolled down by `scroll` mm. */
export function buttonBox(layout: SlicerLayout, index: number, scroll: number): FillBox {
  const { list, columns, buttonWidth: width, rowHeight: height } = layout
  const [row, column] = [Math.floor(index / columns), index % columns]
  const x = list.x + column * (width + columnGap)
  return { x, y: list.y + row * (height + rowGap) - scroll, width, height }
}

/** Returns the indexes of the first visible button and of the one after the last. */
export function buttonsInView({ list, count, columns, rowHeight }: SlicerLayout, scroll: number): [number, number] {
  const step = rowHeight + rowGap
  const first = Math.floor((scroll + rowGap) / step)
  const end = Math.ceil((scroll + list.height) / step)
  return [Math.max(0, first * columns), Math.min(count, end * columns)]
}

/** Returns the scroll position that shows the button in the first visible row. */
export function scrollToButton({ columns, rowHeight, hiddenHeight }: SlicerLayout, index: number): number {
  return limited(Math.floor(index / columns) * (rowHeight + rowGap), 0, hiddenHeight)
}

/**
 * Returns the index of the button that a drag has reached. It is -1 above the first row, and `count` after the last
 * button. To the left of the first column, it is the last button of the previous row.
 */
export function buttonAt(layout: SlicerLayout, { x, y }: Point, scroll: number): number {
  const { list, columns, rows, count, rowHeight, buttonWidth } = layout
  let row = Math.min(Math.floor((y - list.y + scroll) / (rowHeight + rowGap)), rows - 1)
  let column = Math.min(Math.floor((x - list.x) / (buttonWidth + columnGap)), columns - 1)
  if (column < 0) {
    row--
    column = columns - 1
  }
  return row < 0 ? -1 : Math.min(row * columns + column, count)
}

// Scroll bar

export interface ScrollBar {
  readonly up: FillBox
  readonly down: FillBox
  readonly thumb: FillBox
  /** Distance that the thumb can move, in mm. */
  readonly play: number
}

/** Returns the scroll bar, or undefined if all rows are visible. */
export function scrollBarOf({ list, hiddenHeight }: SlicerLayout, scroll: number): ScrollBar | undefined {
  if (hiddenHeight <= 0) return undefined
  const x = list.x + list.width - barWidth
  const size = { width: barWidth, height: barWidth }
  const track = Math.max(0, list.height - 2 * barWidth)
  const height = Math.min(track, Math.max(leastThumb, (track * list.height) / (list.height + hiddenHeight)))
  const play = track - height
  return {
    up: { x, y: list.y, ...size },
    down: { x, y: list.y + list.height - barWidth, ...size },
    thumb: { x, y: list.y + barWidth + (play * scroll) / hiddenHeight, width: barWidth, height },
    play,
  }
}

export const isInBox = ({ x, y, width, height }: FillBox, point: Point, reach = 0): boolean =>
  point.x >= x - reach && point.x <= x + width + reach && point.y >= y - reach && point.y <= y + height + reach

/** Number of rows that are scrolled by a press beside the thumb. */
export const rowsAtOnce = 3
export const rowStep = ({ rowHeight }: SlicerLayout): number => rowHeight + rowGap
