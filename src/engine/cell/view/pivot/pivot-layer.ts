/**
 * The buttons on pivot tables. Those of fields open a menu; a plus or minus sign shows or hides the items inside a
 * label.
 */
import { CellRectangle } from '../../model/cell-rectangle'
import { isFieldFiltered } from '../../pivot/edits/field-filters'
import { findPivotCache, findPivotTable } from '../../pivot/pivot-store'
import { collapseButtons, type CollapseButton, toggleItem } from '../../pivot/sheet/collapse-buttons'
import { type FieldButton, fieldButtons } from '../../pivot/sheet/field-captions'
import { cellsOfPivotTable } from '../../pivot/table/page-cells'
import { PivotSortType } from '../../pivot/table/pivot-codes'
import type { PivotTable } from '../../pivot/table/pivot-table'
import { rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'
import { GridArea } from '../sheet-painting/grid-area'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../sheet-painting/sheet-layer'
import { textTop } from '../sheet-painting/cell-texts'
import { type ButtonMark, drawFilterButton, filterButtonArea } from '../sheet-painting/table-marks'
import type { DrawingContext, PixelArea } from '../text/drawing-context'
import { changePivot } from './pivot-controller'
import { openFieldMenu } from './pivot-menu'

type Table = Readonly<PivotTable>

/** Width and height of a plus or minus sign, in pixels at zoom 1. */
const signSize = 12
/** Space on each side of a plus or minus sign, in pixels at zoom 1. */
const signGap = 2
const signRoom = signSize + 2 * signGap
/** Largest distance beside a plus or minus sign at which a finger still hits it, in layout pixels. */
const signReach = 8

/** Returns the pivot tables that have cells in the range. Other tables aren't parsed. */
function tablesIn({ model }: SheetGridView, range: CellRectangle): readonly Table[] {
  return model.pivotTables.flatMap(table => {
    const isShown = cellsOfPivotTable(table)?.intersects(range)
    return (isShown && findPivotTable(model, table.id)) || []
  })
}

function markOf({ model }: SheetGridView, table: Table, { row, column, fields }: FieldButton): ButtonMark {
  const cache = findPivotCache(model.workbook, table.cache)
  const source = cache && { table, cache }
  const isApplied = source !== undefined && fields.some(field => isFieldFiltered(source, field))
  const sortTypes = fields.map(field => table.pivotFields?.[field]?.sortType ?? PivotSortType.manual)
  const sort = sortTypes.findLast(type => type !== PivotSortType.manual)
  return {
    row,
    column,
    isApplied,
    sort: sort === undefined ? undefined : sort === PivotSortType.descending ? 'descending' : 'ascending',
  }
}

/**
 * Returns the area of a plus or minus sign: beside the first line of the text, after the cell's own indent. In a
 * right-to-left sheet, x is measured from the right.
 */
function signArea(view: SheetGridView, { row, column }: CollapseButton, pane: SheetPane): PixelArea {
  const { left, top, right, bottom } = rangeArea(view, new CellRectangle(column, row), pane)
  const { columnZoom, zoom, bookView, isRightToLeft } = view
  const { text } = view.cellCache.get(row, column)
  const indent = Math.max(0, (text?.indent ?? 0) - signRoom)
  const inset = (bookView.cellPadding + indent + signGap) * columnZoom
  const size = Math.min(signSize * columnZoom, bottom - top)
  // The sign is on the side to which the text is aligned. In a right-to-left sheet, columns begin on the right.
  const isAtStart = (text?.align === 'right') === isRightToLeft
  const start = isAtStart ? left + inset : right - inset - size
  const height = (text?.metrics.height ?? signSize) * zoom
  const textStart = text ? textTop({ view }, text, row, top, bottom, height) : top
  const [first] = text?.layout.lines ?? []
  const middle = textStart + ((first?.height ?? height / zoom) * zoom) / 2
  return { left: start, top: middle - size / 2, right: start + size, bottom: middle + size / 2 }
}

function drawSign(area: GridArea, { left, top, right, bottom }: PixelArea, isExpanded: boolean): void {
  const { context } = area
  const { headers } = viewSettings()
  const pixel = context.lineWidth(1)
  const [x, y] = [Math.round(left), Math.round(top)]
  const size = Math.round(Math.min(right - left, bottom - top))
  context.setFillColor(headers[0].text)
  area.fillRect(x, y, x + size, y + size)
  context.setFillColor(headers[0].background)
  area.fillRect(x + pixel, y + pixel, x + size - pixel, y + size - pixel)
  context.setFillColor(headers[0].text)
  const [inset, middle] = [Math.round(size / 4), Math.round((size - pixel) / 2)]
  area.fillRect(x + inset, y + middle, x + size - inset, y + middle + pixel)
  if (!isExpanded) area.fillRect(x + middle, y + inset, x + middle + pixel, y + size - inset)
}

interface ButtonTarget {
  readonly tableId: string
  readonly button: FieldButton | CollapseButton
}

const isTarget = (target: unknown): target is ButtonTarget =>
  typeof target === 'object' && target !== null && 'tableId' in target && 'button' in target

function buttonAt(view: SheetGridView, pane: SheetPane, x: number, y: number): ButtonTarget | undefined {
  const reach = signReach * view.pixelRatio
  for (const table of tablesIn(view, pane.range)) {
    const { id: tableId = '' } = table
    const button = fieldButtons(table).find(each => {
      if (!pane.range.containsCell(each.row, each.column)) return false
      const { left, top, right, bottom } = filterButtonArea(view, each, pane)
      return x >= left && x <= right && y >= top && y <= bottom
    })
    const sign = (): CollapseButton | undefined =>
      collapseButtons(table, pane.range).find(each => {
        const { top, bottom } = rangeArea(view, new CellRectangle(each.column, each.row), pane)
        const { left, right } = signArea(view, each, pane)
        return x >= left - reach && x <= right + reach && y >= top && y < bottom
      })
    const found = button ?? sign()
    if (found) return { tableId, button: found }
  }
  return undefined
}

function mayChange({ model, bookView }: SheetGridView): boolean {
  return !model.isForbidden('pivotTables') && bookView.bus.trigger('canEdit') !== false
}

registerSheetLayer({
  level: SheetLayerLevel.Cells,

  textStart(view, row, column) {
    // Signs aren't printed, so they need no room on paper.
    if (view.model.pivotTables.length === 0 || view.bookView.isPrintPreview) return 0
    const cell = new CellRectangle(column, row)
    const hasSign = tablesIn(view, cell).some(table => collapseButtons(table, cell).length > 0)
    return hasSign ? signRoom : 0
  },

  buttonCells: (view, range) =>
    tablesIn(view, range).flatMap(table =>
      fieldButtons(table).filter(({ row, column }) => range.containsCell(row, column)),
    ),

  draw(view: SheetGridView, pane: SheetPane, context: DrawingContext) {
    // Printed pages don't need buttons.
    const tables = view.bookView.isPrintPreview ? [] : tablesIn(view, pane.range)
    if (tables.length === 0) return
    const area = new GridArea(view)
    area.context = context
    area.offsetX = pane.offsetX
    area.offsetY = pane.offsetY
    for (const table of tables) {
      for (const button of fieldButtons(table)) {
        if (pane.range.containsCell(button.row, button.column)) drawFilterButton(area, markOf(view, table, button))
      }
      for (const sign of collapseButtons(table, pane.range)) {
        if (view.rowHeight(sign.row) > 0 && view.columnWidth(sign.column) > 0) {
          drawSign(area, signArea(view, sign, pane), sign.isExpanded)
        }
      }
    }
  },

  /**
   * Returns the button at a point. If the user may not change the table, there is none, and a touch selects the cell.
   */
  hitTest(view, pane, x, y) {
    if (view.model.pivotTables.length === 0 || !mayChange(view)) return undefined
    const target = buttonAt(view, pane, view.toCanvasX(x), y)
    return target && { cursor: 'pointer', target }
  },

  press(view, target) {
    if (!isTarget(target)) return
    const { tableId, button } = target
    if ('fields' in button) openFieldMenu(view, tableId, button)
    else changePivot(view, tableId, draft => toggleItem(draft, button.field, button.item))
  },
})
