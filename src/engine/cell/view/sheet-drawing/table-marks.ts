/** Marks of tables and filters on cells: filter buttons, and the corner that changes the size of a table. */
import { CellRectangle } from '../../model/cell-rectangle'
import type { AutoFilterModel } from '../../model/filters/auto-filter'
import type { SortState } from '../../model/filters/sort-state'
import { paneAtPoint, rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'
import type { PixelArea } from '../text/drawing-context'
import type { GridArea } from './grid-area'
import type { SheetPane } from './sheet-layer'

export interface FilterButton {
  readonly row: number
  readonly column: number
  /** The column hides rows. */
  readonly isApplied: boolean
  /**
   * Undefined if no sort condition covers exactly this column.
   */
  readonly sort: 'ascending' | 'descending' | undefined
}

/** In layout pixels at zoom 1; a finger takes the whole end of the cell. */
const buttonSize = 17

/** The buttons of all filters in the range. */
export function filterButtons({ model }: SheetGridView, range: CellRectangle): readonly FilterButton[] {
  const buttons: FilterButton[] = []
  const add = (filter: Readonly<AutoFilterModel>, sortState: Readonly<SortState> | undefined): void => {
    // Buttons stand in the first row of the filter's range, so the header is one row high.
    const header = filter.ref && new CellRectangle(filter.ref.c1, filter.ref.r1, filter.ref.c2, filter.ref.r1)
    const shown = header?.intersection(range)
    if (!filter.ref || !shown) return
    for (let column = shown.c1; column <= shown.c2; column++) {
      // `colId` counts from the filter's first column: in a filter that begins at column 3, column
      // 5 has the `colId` 2. A column without an entry still gets a button.
      const filterColumn = filter.filterColumns?.find(({ colId }) => colId === column - filter.ref!.c1)
      if (filterColumn?.showButton === false) continue
      const condition = sortState?.sortConditions?.find(({ ref }) => ref?.c1 === column && ref.c2 === column)
      buttons.push({
        ...{ row: shown.r1, column },
        isApplied: filterColumn !== undefined && !filterColumn.isFree,
        sort: condition && (condition.descending ? 'descending' : 'ascending'),
      })
    }
  }
  // A sort state kept in the filter goes before that of the sheet, and below before that of the
  // table.
  if (model.autoFilter) add(model.autoFilter, model.autoFilter.sortState ?? model.sortState)
  for (const { autoFilter, sortState, hasHeaderRow } of model.tables) {
    if (autoFilter && hasHeaderRow) add(autoFilter, autoFilter.sortState ?? sortState)
  }
  return buttons
}

/** Where the button stands in a pane; x counts as that of columns. */
export function filterButtonArea(
  view: SheetGridView,
  { row, column }: Pick<FilterButton, 'row' | 'column'>,
  pane: Pick<SheetPane, 'offsetX' | 'offsetY'>,
): PixelArea {
  const cell = rangeArea(view, new CellRectangle(column, row), pane)
  // The gap keeps the button off the end and bottom edges of the cell, where grid lines are drawn.
  const pixel = Math.round(view.pixelRatio)
  // A small cell limits the button: at zoom 1.5 it would be 26 pixels (25.5 rounded), but in a row
  // of 20 pixels it gets 20.
  const size = Math.min(Math.round(buttonSize * view.columnZoom), cell.right - cell.left, cell.bottom - cell.top)
  return {
    left: cell.right - size - pixel,
    top: cell.bottom - size - pixel,
    right: cell.right - pixel,
    bottom: cell.bottom - pixel,
  }
}

type PressFilterButton = (view: SheetGridView, button: FilterButton) => boolean

/**
 * Until something registers, a press on a button counts as one on the cell.
 */
let pressButton: PressFilterButton = () => false

/** Whoever shows the filters of columns answers for the press of a button: false leaves the cell to be selected. */
export function registerFilterButtonPress(press: PressFilterButton): void {
  // There is one handler at a time; a later registration replaces the earlier one.
  pressButton = press
}

/** A press at a point of the canvas. True when it has opened a filter. */
export function pressFilterButton(view: SheetGridView, x: number, y: number): boolean {
  // Button areas count x as columns do, so the canvas point has to be converted before it is
  // compared with them.
  const place = view.toCanvasX(x)
  const pane = paneAtPoint(view, place, y)
  if (!pane) return false
  // `pressButton` is reached only for a button that contains the point, and the first one that
  // answers true ends the search.
  return filterButtons(view, pane.range).some(button => {
    const { left, top, right, bottom } = filterButtonArea(view, button, pane)
    return place >= left && place <= right && y >= top && y <= bottom && pressButton(view, button)
  })
}

export function drawTableMarks(area: GridArea, range: CellRectangle): void {
  const { view, context, offsetX, offsetY } = area
  const { headers, selectionColor } = viewSettings()
  for (const button of filterButtons(view, range)) {
    // `filterButtons` goes by positions in the model and also returns buttons in hidden rows and
    // columns, which have no size.
    if (view.rowHeight(button.row) === 0 || view.columnWidth(button.column) === 0) continue
    const { left, top, right, bottom } = filterButtonArea(view, button, { offsetX, offsetY })
    const pixel = context.lineWidth(1)
    context.setFillColor(headers[1].border)
    // The whole button is filled in the border colour first; the smaller rectangle on top leaves a
    // frame one line wide.
    area.fillRect(left, top, right, bottom)
    context.setFillColor(headers[0].background)
    area.fillRect(left + pixel, top + pixel, right - pixel, bottom - pixel)
    context.setFillColor(button.isApplied || button.sort ? selectionColor : headers[0].text)
    // `fillPolygon` takes canvas coordinates, unlike `area.fillRect`, so the left edge is
    // converted here. The signs themselves are not mirrored in a sheet from right to left.
    const x = area.canvasX(left, right)
    for (const shape of buttonSigns(button)) {
      context.fillPolygon(
        shape.map(([shareX, shareY]) => ({ x: x + (right - left) * shareX, y: top + (bottom - top) * shareY })),
      )
    }
  }
  drawTableCorners(area, range)
}

/**
 * Corners as shares of the button's width and height, from 0 at the left and top to 1 at the right
 * and bottom. In a button 20 wide, 0.5 is 10 pixels from its left edge.
 */
type Outline = readonly (readonly [x: number, y: number])[]

const openSign: Outline = [
  [0.28, 0.4],
  [0.72, 0.4],
  [0.5, 0.66],
]
const funnel: Outline = [
  [0.2, 0.24],
  [0.64, 0.24],
  [0.47, 0.46],
  [0.47, 0.74],
  [0.37, 0.66],
  [0.37, 0.46],
]
const upSign: Outline = [
  [0.74, 0.36],
  [0.88, 0.52],
  [0.78, 0.52],
  [0.78, 0.76],
  [0.7, 0.76],
  [0.7, 0.52],
  [0.6, 0.52],
]
/**
 * Turned upside down within the same height: 1.12 is the sum of the highest and lowest y, so 0.36
 * becomes 0.76 and the reverse.
 */
const downSign: Outline = upSign.map(([x, y]) => [x, 1.12 - y] as const)

function buttonSigns({ isApplied, sort }: FilterButton): readonly Outline[] {
  // With neither filter nor sorting, the triangle stands alone in the middle. Next to a sort arrow
  // it moves left by 0.12 and ends at 0.6, where the arrow begins.
  if (!isApplied && !sort) return [openSign]
  return [
    isApplied ? funnel : openSign.map(([x, y]) => [x - 0.12, y] as const),
    ...(sort ? [sort === 'ascending' ? upSign : downSign] : []),
  ]
}

/** The side of the square in the last cell of a table that takes a pointer. */
export function tableCornerSize({ zoom, pixelRatio }: SheetGridView): number {
  // Rounding to half steps before multiplying by 4 makes the side an even number of pixels: a zoom
  // of 1.3 at pixel ratio 1 gives 2.6, rounded to 3, and so 6.
  return 4 * (Math.round(2 * zoom * pixelRatio) / 2)
}

function drawTableCorners(area: GridArea, range: CellRectangle): void {
  const { view, context, offsetX, offsetY } = area
  for (const { ref } of view.model.tables) {
    // The corner belongs to the table's last cell, so a range without that cell draws none.
    if (!ref || !range.containsCell(ref.r2, ref.c2)) continue
    const { right, bottom } = rangeArea(view, new CellRectangle(ref.c2, ref.r2), { offsetX, offsetY })
    const size = tableCornerSize(view)
    // At least one pixel, so that the corner stays visible at a small zoom; a size of 8 gives bars
    // of 3.
    const thickness = Math.max(1, Math.round(size / 3))
    context.setFillColor(viewSettings().selectionColor)
    // Two bars along the bottom and the end of the cell meet in its corner and form an angle.
    area.fillRect(right - size, bottom - thickness, right, bottom)
    area.fillRect(right - thickness, bottom - size, right, bottom)
  }
}
