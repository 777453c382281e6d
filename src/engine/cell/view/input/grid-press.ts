/** Finds what a press on the grid hits and starts the matching drag. Points are in canvas pixels. */
import { platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import { CellRectangle } from '../../model/cell-rectangle'
import type { TablePart } from '../../model/tables/table-part'
import type { BookView } from '../book/book-view'
import { moveSelectionPoint } from '../book/selection-moves'
import { isOverEditor, pointerDown } from '../cell-editor/editor-pointer'
import { selectTablePart } from '../filters/table-selection'
import { tableAtCorner, tableResizeDrag } from '../filters/table-resize'
import { drawingCursorAt, pressDrawings } from '../drawings/drawing-gestures'
import { isOnOutline, pressOutline } from '../outline/outline-pointer'
import { pageEdgeDrag } from '../print/page-drag'
import { rangeAtPoint } from '../selection/selection-from-pointer'
import { paneAtPoint } from '../sheet/cell-geometry'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import { layerAtPoint, pressLayer } from '../sheet-painting/pane-elements'
import {
  frozenLineGripAt,
  pageLayoutEdgeAt,
  type PageEdgeHit,
  tableHeaderZoneAt,
  type TableHeaderHit,
} from '../sheet/grip-hit-tests'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { fillDownByDoubleClick } from './cell-fill'
import { isOnSelectionBorder, moveDrag } from './cell-move'
import { fillDrag, fitLine, frozenLineDrag, type GridDrag, resizeDrag, selectionDrag, textDrag } from './grid-drags'

/** Modifier keys of a press, or of a later event that changes them. */
interface PressKeys {
  readonly shiftKey: boolean
  readonly ctrlKey: boolean
  readonly metaKey: boolean
}

interface Press extends PressKeys {
  /** The kind of pointer, as in pointer events. */
  readonly pointerType?: string
}

/** The part of the grid that a press at a point hits. */
export type GridTarget =
  | { readonly kind: 'editor' | 'fillHandle' | 'selectionBorder' | 'cells' | 'outline' }
  | { readonly kind: 'FrozenColumnsLine' | 'FrozenRowsLine' }
  | { readonly kind: 'TableResizeCorner'; readonly table: Readonly<TablePart> }
  | { readonly kind: 'TableHeaderZone'; readonly hit: TableHeaderHit }
  | { readonly kind: 'PageLayoutEdge'; readonly hit: PageEdgeHit }
  /**
   * `line` is the column or row to resize. `grip` is the distance from the pressed point to its edge, in canvas pixels.
   */
  | { readonly kind: 'ColumnResize' | 'RowResize'; readonly line: number; readonly grip: number }

/** Largest distance from the edge of a column or row header at which a press resizes it, in layout pixels. */
const edgeReach = 4
/** Largest distance from the fill handle at which a press still hits it, in layout pixels. */
const handleReach = 6

/**
 * Returns what is at a point. Only a mouse can hit the border of the selected cells, where fingers find the selection
 * handles.
 */
export function targetAtPoint(view: BookView, point: Point, pointerType?: string): GridTarget {
  const { activeSheetView: sheetView, cellEditor } = view
  const { x, y } = point
  if (isOverEditor(cellEditor, point)) return { kind: 'editor' }
  if (isOnOutline(sheetView, point)) return { kind: 'outline' }
  const { name } = frozenLineGripAt(sheetView, x, y)
  if (name) return { kind: name }
  const isInColumnHeaders = y < sheetView.cellsTop
  const isInRowHeaders = sheetView.toCanvasX(x) < sheetView.cellsLeft
  if (isInColumnHeaders !== isInRowHeaders) {
    const edge = isInColumnHeaders ? columnEdgeAt(sheetView, x) : rowEdgeAt(sheetView, y)
    if (edge) return edge
  }
  if (cellEditor.isOpen) return { kind: 'cells' }
  if (isOnFillHandle(sheetView, point)) return { kind: 'fillHandle' }
  const page = pageLayoutEdgeAt(sheetView, x, y)
  if (page) return { kind: 'PageLayoutEdge', hit: page }
  const table = platform.screen.isTouch ? undefined : tableAtCorner(sheetView, point)
  if (table) return { kind: 'TableResizeCorner', table }
  if (pointerType === 'mouse' && isOnSelectionBorder(view, point)) return { kind: 'selectionBorder' }
  const hit = tableZoneAt(sheetView, point)
  if (hit) return { kind: 'TableHeaderZone', hit }
  return { kind: 'cells' }
}

/**
 * Returns the table header zone at the point. On a touch screen, only the table's first corner counts, and a tap on the
 * rest of the zone selects the header cell.
 */
function tableZoneAt(view: SheetGridView, { x, y }: Point): TableHeaderHit | undefined {
  const canvasX = view.toCanvasX(x)
  const pane = view.model.tables.length > 0 ? paneAtPoint(view, canvasX, y) : undefined
  const [column, row] = [columnAtX(view, x)?.column, rowAtY(view, y)?.row]
  if (!pane || column === undefined || row === undefined) return undefined
  const hit = tableHeaderZoneAt(view, canvasX + pane.offsetX, y + pane.offsetY, row, column)
  return hit && (hit.kind === 'data' || !platform.screen.isTouch) ? hit : undefined
}

function columnEdgeAt(view: SheetGridView, x: number): GridTarget | undefined {
  const hit = columnAtX(view, x, { noExtrapolation: true })
  if (!hit) return undefined
  const reach = edgeReach * view.pixelRatio
  const canvasX = view.toCanvasX(x)
  const line = canvasX >= hit.right - reach ? hit.column : canvasX <= hit.left + reach ? hit.column - 1 : -1
  if (line < 0) return undefined
  const edge = line === hit.column ? hit.right : hit.left
  return { kind: 'ColumnResize', line, grip: view.toCanvasX(edge) - x }
}

function rowEdgeAt(view: SheetGridView, y: number): GridTarget | undefined {
  const hit = rowAtY(view, y, { noExtrapolation: true })
  if (!hit) return undefined
  const reach = edgeReach * view.pixelRatio
  const line = y >= hit.bottom - reach ? hit.row : y <= hit.top + reach ? hit.row - 1 : -1
  if (line < 0) return undefined
  return { kind: 'RowResize', line, grip: (line === hit.row ? hit.bottom : hit.top) - y }
}

/** Whether the point is on the fill handle, at the corner where the selected range ends. */
function isOnFillHandle(view: SheetGridView, { x, y }: Point): boolean {
  const { selection } = view.model
  if (!selection.isSingleRange()) return false
  const { c2, r2 } = selection.activeRange
  const cell = view.getVisibleCell(c2, r2)
  if (!cell) return false
  const corner = cell.left + (view.isRightToLeft ? 0 : cell.width)
  const reach = handleReach * view.pixelRatio
  return Math.abs(x - corner) <= reach && Math.abs(y - cell.top - cell.height) <= reach
}

/**
 * Whether the point is on the active cell itself, not on a drawing or a button above it. The second click of a double
 * click opens the cell there.
 */
export function isOnActiveCell(book: BookView, point: Point): boolean {
  const { activeSheetView: view } = book
  const { model, cellsLeft, cellsTop } = view
  const { x, y } = point
  if (y < cellsTop || view.toCanvasX(x) < cellsLeft) return false
  if (drawingCursorAt(book, point) !== undefined || layerAtPoint(view, x, y)?.layer.press) return false
  const { row, column } = model.selection.activeCell
  const cells = model.getMergedArea(row, column) ?? new CellRectangle(column, row)
  return cells.containsCell(rowAtY(view, y)?.row ?? -1, columnAtX(view, x)?.column ?? -1)
}

/** Whether the cells that a press at the point would select are selected already. */
export function isSelectedAt({ activeSheetView }: BookView, { x, y }: Point): boolean {
  const range = rangeAtPoint(activeSheetView, x, y)
  return range !== undefined && activeSheetView.model.selection.containsRange(range)
}

const belowDrawings: ReadonlySet<GridTarget['kind']> = new Set([
  ...(['cells', 'fillHandle', 'selectionBorder', 'TableResizeCorner', 'TableHeaderZone'] as const),
])

/** Starts the drag that belongs to what is under the point. Returns undefined if nothing follows the pointer. */
export function startPress(
  view: BookView,
  point: Point,
  clickCount: number,
  keys: Press,
  currentKeys: () => PressKeys = () => keys,
): GridDrag | undefined {
  const { activeSheetView: sheetView, cellEditor } = view
  const isCommand = keys.ctrlKey || keys.metaKey
  const isPlain = !keys.shiftKey && !isCommand
  const target = targetAtPoint(view, point, isPlain ? keys.pointerType : undefined)
  // The press moves the focus from the formula bar to the cell, where typing continues.
  cellEditor.isInBar = false
  const drag = belowDrawings.has(target.kind) ? pressDrawings(view, point, false) : undefined
  if (drag) return drag
  const selectCell = (): void => startCells(view, sheetView, point, { isStart: true, addRange: false })?.end()
  switch (target.kind) {
    case 'editor':
      pointerDown(cellEditor, point, clickCount, keys.shiftKey)
      return textDrag(view)
    case 'outline':
      return outlinePress(view, point)
    case 'FrozenColumnsLine':
    case 'FrozenRowsLine':
      return frozenLineDrag(view, target.kind)
    case 'ColumnResize':
    case 'RowResize': {
      const areRows = target.kind === 'RowResize'
      if (clickCount !== 2) return resizeDrag(view, target.line, areRows, target.grip)
      fitLine(view, target.line, areRows)
      return undefined
    }
    case 'fillHandle':
      if (clickCount !== 2) return fillDrag(view, () => currentKeys().ctrlKey)
      fillDownByDoubleClick(view)
      return undefined
    case 'selectionBorder':
      return moveDrag(view, point, selectCell)
    case 'TableResizeCorner':
      return tableResizeDrag(view, target.table, selectCell)
    case 'PageLayoutEdge':
      return pageEdgeDrag(view, target.hit, selectCell)
    case 'TableHeaderZone': {
      const { kind, row, column, tableIndex } = target.hit
      selectTablePart(sheetView, sheetView.model.tables[tableIndex]?.name ?? '', kind, row, column)
      return undefined
    }
    case 'cells':
      if (!cellEditor.isOpen && pressLayer(sheetView, point.x, point.y)) return undefined
      return startCells(view, sheetView, point, { isStart: !keys.shiftKey, addRange: isCommand })
  }
}

/**
 * Presses a button of the outline, which opens or closes groups when the pointer is released. The button is repainted
 * even if the press is cancelled.
 */
function outlinePress(view: BookView, point: Point): GridDrag | undefined {
  const release = pressOutline(view.activeSheetView, point)
  const comeUp = (): void => view.requestDraw()
  if (!release) return undefined
  return {
    move: () => undefined,
    end() {
      release()
      comeUp()
    },
    cancel: comeUp,
  }
}

function startCells(
  view: BookView,
  { model }: SheetGridView,
  { x, y }: Point,
  { isStart, addRange }: { readonly isStart: boolean; readonly addRange: boolean },
): GridDrag | undefined {
  const before = model.selection.copy()
  if (!moveSelectionPoint(view, x, y, { isStart, isPointer: true, addRange })) return undefined
  return selectionDrag(view, () => {
    Object.assign(model.selection, before)
    view.requestMarks()
    view.bus.trigger('refreshSelectionName')
    view.bus.trigger('selectionChanged')
  })
}
