/** Draws the marks of tables and filters on cells: filter buttons, and the corner that resizes a table. */
import { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import { columnWithId, type FilterOwner, isButtonHidden } from '../../model/filters/auto-filter-manager'
import { rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { plainRowHeight } from '../sheet/sheet-metrics'
import { viewSettings } from '../sheet/view-settings'
import type { PixelArea } from '../text/drawing-context'
import type { GridArea } from './grid-area'
import { sheetLayers, type SheetPane } from './sheet-layer'

export interface FilterButton {
  readonly owner: FilterOwner
  readonly row: number
  readonly column: number
  /** Whether the column is filtered. */
  readonly isApplied: boolean
  readonly sort: 'ascending' | 'descending' | undefined
}

/** Returns the buttons of all filters in the range. */
export function filterButtons({ model }: SheetGridView, range: CellRectangle): readonly FilterButton[] {
  const { autoFilters } = model
  return autoFilters.owners.flatMap(owner => {
    const { ref, filter, table } = owner
    const shown = new CellRectangle(ref.c1, ref.r1, ref.c2, ref.r1).intersection(range)
    if (!filter || !shown || table?.hasHeaderRow === false) return []
    const sortState = filter.sortState ?? (table ?? model).sortState
    const buttons: FilterButton[] = []
    for (let column = shown.c1; column <= shown.c2; column++) {
      const offset = column - ref.c1
      if (isButtonHidden(filter, offset)) continue
      const columnId = autoFilters.filterColumnFor(owner, offset, true) ?? offset
      const line = ref.c1 + columnId
      const condition = sortState?.sortConditions?.find(each => each.ref?.c1 === line && each.ref.c2 === line)
      buttons.push({
        owner,
        row: shown.r1,
        column,
        isApplied: columnWithId(filter, columnId)?.isFree === false,
        sort: condition && (condition.descending ? 'descending' : 'ascending'),
      })
    }
    return buttons
  })
}

/** Returns the cells in the range that have a button of a filter or of a pivot table. */
export function buttonCells(view: SheetGridView, range: CellRectangle): readonly CellPosition[] {
  return [...filterButtons(view, range), ...sheetLayers.flatMap(layer => layer.buttonCells?.(view, range) ?? [])]
}

/**
 * Returns the area of a filter button in which a finger hits it. x is measured like that of columns. The area is a
 * square that is at most as high as a row of default height. It leaves at least half of the cell's width for pressing
 * the cell itself.
 */
export function filterButtonArea(
  view: SheetGridView,
  { row, column }: Pick<FilterButton, 'row' | 'column'>,
  pane: Pick<SheetPane, 'offsetX' | 'offsetY'>,
): PixelArea {
  const cell = rangeArea(view, new CellRectangle(column, row), pane)
  const pixel = Math.round(view.pixelRatio)
  const size = Math.min(view.visibleRowSize, Math.floor((cell.right - cell.left) / 2), cell.bottom - cell.top) - pixel
  return {
    left: cell.right - size - pixel,
    top: cell.bottom - size - pixel,
    right: cell.right - pixel,
    bottom: cell.bottom - pixel,
  }
}

/**
 * Returns the area in which a filter button is drawn. It is as high as a line of text, so that titles stay readable,
 * and in the corner of the larger area that reacts to a finger.
 */
export function drawnButtonArea({ view, context, offsetX, offsetY }: GridArea, cell: CellPosition): PixelArea {
  const { left, right, bottom } = filterButtonArea(view, cell, { offsetX, offsetY })
  const line = view.roundedSize(plainRowHeight(view) * view.zoom) - context.lineWidth(1)
  const size = Math.min(right - left, line)
  return { left: right - size, top: bottom - size, right, bottom }
}

export function drawTableMarks(area: GridArea, range: CellRectangle, buttons: readonly FilterButton[]): void {
  for (const button of buttons) drawFilterButton(area, button)
  drawTableCorners(area, range)
}

export type ButtonMark = Omit<FilterButton, 'owner'>

/** Draws a filter button, unless its cell is hidden. */
export function drawFilterButton(area: GridArea, button: ButtonMark): void {
  const { view, context } = area
  if (view.rowHeight(button.row) === 0 || view.columnWidth(button.column) === 0) return
  const { headers, buttonMarkColor } = viewSettings()
  const { left, top, right, bottom } = drawnButtonArea(area, button)
  const pixel = context.lineWidth(1)
  context.setFillColor(headers[1].border)
  area.fillRect(left, top, right, bottom)
  context.setFillColor(headers[0].background)
  area.fillRect(left + pixel, top + pixel, right - pixel, bottom - pixel)
  context.setFillColor(button.isApplied || button.sort ? buttonMarkColor : headers[0].text)
  const x = area.canvasX(left, right)
  for (const shape of buttonSigns(button)) {
    context.fillPolygon(
      shape.map(([shareX, shareY]) => ({ x: x + (right - left) * shareX, y: top + (bottom - top) * shareY })),
    )
  }
}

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
const downSign: Outline = upSign.map(([x, y]) => [x, 1.12 - y] as const)

function buttonSigns({ isApplied, sort }: ButtonMark): readonly Outline[] {
  if (!isApplied && !sort) return [openSign]
  return [
    isApplied ? funnel : openSign.map(([x, y]) => [x - 0.12, y] as const),
    ...(sort ? [sort === 'ascending' ? upSign : downSign] : []),
  ]
}

/** Returns the side length, in canvas pixels, of the square in the last cell of a table that resizes the table. */
export function tableCornerSize({ zoom, pixelRatio }: SheetGridView): number {
  return 4 * (Math.round(2 * zoom * pixelRatio) / 2)
}

function drawTableCorners(area: GridArea, range: CellRectangle): void {
  const { view, context, offsetX, offsetY } = area
  for (const { ref } of view.model.tables) {
    if (!ref || !range.containsCell(ref.r2, ref.c2)) continue
    const { right, bottom } = rangeArea(view, new CellRectangle(ref.c2, ref.r2), { offsetX, offsetY })
    const size = tableCornerSize(view)
    const thickness = Math.max(1, Math.round(size / 3))
    context.setFillColor(viewSettings().selectionColor)
    area.fillRect(right - size, bottom - thickness, right, bottom)
    area.fillRect(right - thickness, bottom - size, right, bottom)
  }
}
