import { cornersOfRectangle, type Matrix2D } from '../../common/graphics/matrix-2d'
import type { PageArea, RendererBase } from '../../common/graphics/renderer-base'
import type { ViewPort } from '../../common/page/view-port'
import type { PageRect, SelectionTarget } from '../text/block-element'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { RunElementKind } from '../text/item-contract'
import type { Bounds } from '../text/layout/layout-records'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CBlockContainer } from './block-container'
import { elementPartFor } from './container-hit-tests'
import { paragraphsOf, selectedDrawings, selectedRange } from './container-selection'
import { controlsInColumn, drawControlBorders, isPale, shadeControls } from './control-drawing'
import { SelectionFlag } from './cursor-records'

/**
 * Draws the part of the container that is on a page of the document. Tables with their own position are drawn above the
 * text.
 */
export function drawPage(container: CBlockContainer, absolutePage: number, renderer: RendererBase): void {
  drawColumn(container, absolutePage - container.pageOfColumn(0), renderer)
}

/** Draws a column of the container. `shows` selects the elements to draw by their index. */
export function drawColumn(
  container: CBlockContainer,
  columnIndex: number,
  renderer: RendererBase,
  shows?: (element: number) => boolean,
): void {
  const { content, columns, transform, columnClips, viewPort } = container
  const column = columns[columnIndex]
  if (!column) return
  const pixel = viewPort?.pixelSize ?? 0
  const { visibleArea } = renderer
  const drawElement = (index: number): void => {
    const element = content[index]
    if (!element || shows?.(index) === false) return
    const { globalAlpha } = renderer
    if (isPale(element)) renderer.globalAlpha = globalAlpha / 2
    element.drawPart(elementPartFor(container, index, columnIndex), renderer)
    renderer.globalAlpha = globalAlpha
  }
  const controls = controlsInColumn(container, columnIndex)

  renderer.beginCommand('document')
  if (transform) {
    renderer.saveState()
    const { a, b, c, d, e, f } = transform
    renderer.transform(a, b, c, d, e, f)
    const toOuter = container.cellTransform ?? transform
    // Undefined in documents, where text boxes can contain drawings that compare the area with positions on the page.
    renderer.visibleArea = container.presentation && visibleArea ? areaOfText(toOuter, visibleArea) : undefined
  }
  const clip = columnClips?.[columnIndex]
  if (clip) {
    renderer.saveState()
    const { left, top, right, bottom } = column.bounds
    const { x0 = left - pixel, y0 = top - pixel, x1 = right, y1 = bottom } = clip
    renderer.addClipRect(x0, y0, Math.abs(x1 - x0), Math.abs(y1 - y0))
  }
  shadeControls(controls, renderer, container.surroundings?.colorContext ?? {})
  for (let index = column.first; index <= column.last; index++) {
    const element = content[index]
    if (element && !column.isFloatingTable(element) && !column.isInClipGroup(index)) drawElement(index)
  }
  for (const table of column.floatingTables) drawElement(table.index)
  for (const { x, y, width, height, first, count } of column.clipGroups) {
    renderer.saveState()
    renderer.addClipRect(x - pixel, y - pixel, width + 2 * pixel, height + 2 * pixel)
    for (let index = first; index < first + count; index++) drawElement(index)
    renderer.restoreState()
  }
  drawControlBorders(controls, renderer)
  if (clip) renderer.restoreState()
  if (transform) renderer.restoreState()
  renderer.visibleArea = visibleArea
  renderer.endCommand()
}

/** Converts an area of the page to the coordinates of a transformed text. */
function areaOfText(transform: Readonly<Matrix2D>, area: PageArea): PageArea | undefined {
  const toText = transform.inverse()
  return toText && areaAround(toText, area)
}

/** Returns the smallest upright area that contains a transformed one. */
function areaAround(transform: Readonly<Matrix2D>, area: PageArea): PageArea {
  const corners = cornersOfRectangle(area)
  const [across, down] = [
    corners.map(({ x, y }) => transform.mapX(x, y)),
    corners.map(({ x, y }) => transform.mapY(x, y)),
  ]
  return { left: Math.min(...across), top: Math.min(...down), right: Math.max(...across), bottom: Math.max(...down) }
}

/** Draws the selection in a column of the container. */
export function drawSelectionInColumn(container: CBlockContainer, columnIndex: number, target: SelectionTarget): void {
  const { content, columns, selection, transform } = container
  const column = columns[columnIndex]
  if (!column) return
  const drawings = selectedDrawings(container)
  if (drawings) {
    drawings.drawSelectionOnPage(container.pageOfColumn(columnIndex), target)
    return
  }
  if (!selection.isUsed) return
  const turned: SelectionTarget = transform
    ? { addSelectionRect: (rect, inner) => target.addSelectionRect(rect, inner ?? transform) }
    : target
  if (selection.flag === SelectionFlag.Numbering) {
    for (const paragraph of selection.markers?.paragraphs ?? []) {
      if (paragraph.placement.page === container.pageOfColumn(columnIndex)) paragraph.drawSelectionOnPage(0, turned)
    }
    return
  }
  const [first, last] = selectedRange(container)
  for (let index = Math.max(first, column.first); index <= Math.min(last, column.last); index++) {
    content[index]?.drawSelectionOnPage(elementPartFor(container, index, columnIndex), turned)
  }
}

/** Returns the smallest upright rectangle that contains a transformed one. */
function rectAround(transform: Readonly<Matrix2D>, { x, y, width, height, page }: PageRect): PageRect {
  const { left, top, right, bottom } = areaAround(transform, { left: x, top: y, right: x + width, bottom: y + height })
  return { x: left, y: top, width: right - left, height: bottom - top, page }
}

/**
 * Returns the first rectangle of a selection that `draw` draws, or undefined if it draws none. In rotated text, this is
 * the upright rectangle around it.
 */
export function findFirstSelectionRect(draw: (target: SelectionTarget) => void): PageRect | undefined {
  let first: PageRect | undefined
  draw({
    addSelectionRect(rect, transform) {
      first ??= transform ? rectAround(transform, rect) : rect
    },
  })
  return first
}

/** Shows the selection of the container in the view. */
export function showSelection(container: CBlockContainer, viewPort: ViewPort | undefined = container.viewPort): void {
  if (!viewPort) return
  viewPort.clearSelection()
  for (const column of container.columns.keys()) drawSelectionInColumn(container, column, viewPort)
}

/**
 * Returns the bounds of a column, with its bottom extended to include drawings and floating tables. For headers,
 * footers and content controls, this needs `withDrawings`. `height` is the height of the box around the text, if there
 * is one: it limits objects that begin inside the box. The column stores the new bottom.
 */
export function getFullBounds(
  container: CBlockContainer,
  columnIndex: number,
  { height, withDrawings = false }: { readonly height?: number; readonly withDrawings?: boolean } = {},
): Bounds {
  const { columns, owner } = container
  const index = Math.max(0, Math.min(columnIndex, columns.length - 1))
  const column = columns[index]
  if (!column) return { left: 0, top: 0, right: 0, bottom: 0 }
  if ((container.getHeaderFooterKind() || owner?.containerKind === 'control') && !withDrawings) return column.bounds
  let { bottom } = column.bounds
  const end = height === undefined ? Infinity : container.y + height
  for (const { top, bottom: lower, isInline } of drawingsOnPage(container, container.pageOfColumn(index))) {
    if (isInline || top >= end || lower < end) bottom = Math.max(bottom, lower)
    else bottom = end
  }
  for (const table of column.floatingTables) {
    bottom = Math.max(bottom, table.getPartBounds(elementPartFor(container, table.index, index)).bottom)
  }
  column.bounds = { ...column.bounds, bottom }
  return column.bounds
}

function drawingsOnPage(
  container: CBlockContainer,
  page: number,
): readonly (Bounds & { readonly isInline: boolean })[] {
  const found: (Bounds & { readonly isInline: boolean })[] = []
  for (const paragraph of paragraphsOf(container)) {
    for (const { elements } of runsOf(paragraph)) {
      for (const element of elements) {
        if (element.kind !== RunElementKind.Drawing || !(element instanceof CParagraphDrawing)) continue
        const { graphic, isInline } = element
        if (graphic && paragraph.placement.page <= page && page < paragraph.placement.page + paragraph.getPartCount()) {
          found.push({ ...graphic.bounds, isInline })
        }
      }
    }
  }
  return found
}
