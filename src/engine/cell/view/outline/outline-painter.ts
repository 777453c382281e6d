/** Draws the outline beside the headers: a line along each group, its button, and a button for each level. */
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from '../../model/cells/cell-access'
import { sidePanes, topPanes } from '../sheet-painting/header-painter'
import type { SheetPane } from '../sheet-painting/sheet-layer'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { groupButtonPixels } from '../sheet/sheet-metrics'
import { viewSettings } from '../sheet/view-settings'
import { CellTextLayout } from '../text/cell-text-layout'
import type { DrawingContext } from '../text/drawing-context'
import { drawText } from '../text/text-painter'
import { isGroupClosed, summaryLine } from './outline-changes'
import { groupsAround, type LineGroup } from './outline-structure'

// Positions. In a right-to-left sheet, x is measured from the right edge of the canvas, as everywhere in the view.

interface OutlineButtonRect {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  /** Width of the button's column, or height of its row. */
  readonly size: number
  /** Left edge of the button's column, or upper edge of its row. */
  readonly start: number
}

/** Returns the position of a group button at a row or column, as if the sheet weren't scrolled. */
function outlineButtonRect(view: SheetGridView, index: number, level: number, forColumns: boolean): OutlineButtonRect {
  const size = groupButtonPixels(view, !forColumns)
  const pixel = view.cellCanvas.lineWidth(1)
  const shift = Math.floor(view.cellCanvas.lineWidth(6) * Math.min(view.zoom, 1))
  const offset = pixel + size / 2 + (level - 1) * size - shift
  const lineSize = forColumns ? view.columnWidth(index) : view.rowHeight(index)
  const start = forColumns ? view.columnLeft(index) : view.rowTop(index)
  const middle = start + lineSize / 2 - size / 2
  const [x, y] = forColumns ? [middle, offset] : [offset, middle]
  return { x, y, w: size - pixel, h: size - pixel, size: lineSize, start }
}

interface ButtonBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/**
 * Returns the position of a level button beside the headers' corner. The first button, with `levelIndex` 0, closes all
 * groups.
 */
export function levelButtonBox(view: SheetGridView, levelIndex: number, forColumns: boolean): ButtonBox {
  const { rowGroupsWidth, columnGroupsHeight, headersWidth, headersHeight } = view
  const size = groupButtonPixels(view, !forColumns)
  const room = forColumns ? headersWidth : headersHeight
  const across = Math.min(size, room) - view.cellCanvas.lineWidth(1)
  const middle = (room - across) / 2
  const along = levelIndex * size + view.cellCanvas.lineWidth(1)
  const length = size - 2 * view.cellCanvas.lineWidth(1)
  return forColumns
    ? { x: rowGroupsWidth + middle, y: along, width: across, height: length }
    : { x: along, y: columnGroupsHeight + middle, width: length, height: across }
}

/** A visible group button in one pane of the sheet. `left`, `top` and `size` are in canvas pixels. */
export interface ShownGroup {
  readonly group: LineGroup
  readonly level: number
  readonly isClosed: boolean
  readonly left: number
  readonly top: number
  readonly size: number
}

/**
 * Calls `visit` for each group that has a line or its button in the pane. `button` is undefined if the button isn't
 * visible there.
 */
function visitGroups(
  view: SheetGridView,
  forColumns: boolean,
  { range, offsetX, offsetY }: SheetPane,
  visit: (group: LineGroup, level: number, button: ShownGroup | undefined) => void,
): void {
  const [first, last] = forColumns ? [range.c1, range.c2] : [range.r1, range.r2]
  view.outline.levels(!forColumns).forEach((groups, level) => {
    for (const group of groupsAround(groups, first, last)) {
      const line = summaryLine(view.model, !forColumns, group)
      const isShown = line !== undefined && line >= first && line <= last
      const rect = isShown ? outlineButtonRect(view, line, level, forColumns) : undefined
      if (!rect || rect.size === 0) {
        visit(group, level, undefined)
        continue
      }
      const left = rect.x - (forColumns ? offsetX : 0)
      const top = rect.y - (forColumns ? 0 : offsetY)
      const isClosed = isGroupClosed(view.model, !forColumns, group)
      visit(group, level, { group, level, isClosed, left, top, size: rect.w })
    }
  })
}

/** Returns all visible group buttons. */
export function shownGroups(view: SheetGridView, forColumns: boolean): readonly ShownGroup[] {
  const shown: ShownGroup[] = []
  for (const pane of forColumns ? topPanes(view) : sidePanes(view)) {
    visitGroups(view, forColumns, pane, (_group, _level, button) => button && shown.push(button))
  }
  return shown
}

// Drawing

export function drawOutline(view: SheetGridView): void {
  for (const forColumns of [false, true]) {
    if ((forColumns ? view.columnGroupsHeight : view.rowGroupsWidth) === 0) continue
    drawBand(view, forColumns)
    for (const pane of forColumns ? topPanes(view) : sidePanes(view)) drawGroups(view, forColumns, pane)
    drawOutlineLevelBar(view, forColumns)
  }
}

function fill(view: SheetGridView, left: number, top: number, width: number, height: number): void {
  view.cellCanvas.fillRect(view.toCanvasX(left, width), top, width, height)
}

function drawBand(view: SheetGridView, forColumns: boolean): void {
  const { cellCanvas, rowGroupsWidth, columnGroupsHeight } = view
  const { background, border } = viewSettings().headers[0]
  const pixel = cellCanvas.lineWidth(1)
  const [width, height] = forColumns ? [cellCanvas.width, columnGroupsHeight] : [rowGroupsWidth, cellCanvas.height]
  cellCanvas.setFillColor(background)
  fill(view, 0, 0, width, height)
  cellCanvas.setFillColor(border)
  if (forColumns) fill(view, 0, height - pixel, width, pixel)
  else fill(view, width - pixel, 0, pixel, height)
}

function drawGroups(view: SheetGridView, forColumns: boolean, pane: SheetPane): void {
  const { cellCanvas, rowGroupsWidth, columnGroupsHeight } = view
  const { clip, offsetX, offsetY } = pane
  const { text, background } = viewSettings().headers[0]
  const pixel = cellCanvas.lineWidth(1)
  const [left, top, width, height] = forColumns
    ? [clip.left, 0, clip.right - clip.left, columnGroupsHeight - pixel]
    : [0, clip.top, rowGroupsWidth - pixel, clip.bottom - clip.top]
  cellCanvas.clip(view.toCanvasX(left, width), top, width, height)
  visitGroups(view, forColumns, pane, ({ start, end }, level, button) => {
    const offset = forColumns ? offsetX : offsetY
    const positionOf = (line: number): number => (forColumns ? view.columnLeft(line) : view.rowTop(line)) - offset
    const [from, to] = [positionOf(start), positionOf(end + 1)]
    const rect = outlineButtonRect(view, start, level, forColumns)
    const middle = Math.round((forColumns ? rect.y : rect.x) + rect.w / 2)
    cellCanvas.setFillColor(text)
    if (to > from) {
      // The line reaches to the button and has a short foot at its other end.
      const isBehind = button === undefined || (forColumns ? button.left : button.top) >= from
      const foot = Math.round(rect.w / 4)
      const footAt = isBehind ? from + pixel : to - 2 * pixel
      const ends = button
        ? [
            Math.min(from + pixel, forColumns ? button.left : button.top),
            Math.max(to - pixel, forColumns ? button.left : button.top),
          ]
        : [from + pixel, to - pixel]
      if (forColumns) {
        fill(view, ends[0]!, middle, ends[1]! - ends[0]!, pixel)
        fill(view, footAt, middle, pixel, foot)
      } else {
        fill(view, middle, ends[0]!, pixel, ends[1]! - ends[0]!)
        fill(view, middle, footAt, foot, pixel)
      }
    }
    if (button) drawGroupButton(view, button, text, background)
  })
  cellCanvas.restore()
}

/** Draws a plus for a closed group or a minus for an open one. */
function drawGroupButton(view: SheetGridView, button: ShownGroup, color: number, background: number): void {
  const { cellCanvas } = view
  const pixel = cellCanvas.lineWidth(1)
  const size = Math.round(button.size * 0.7)
  const margin = Math.round((button.size - size) / 2)
  const [left, top] = [Math.round(button.left) + margin, Math.round(button.top) + margin]
  cellCanvas.setFillColor(color)
  fill(view, left, top, size, size)
  cellCanvas.setFillColor(background)
  fill(view, left + pixel, top + pixel, size - 2 * pixel, size - 2 * pixel)
  cellCanvas.setFillColor(color)
  const arm = Math.round(size / 4)
  const middle = Math.floor((size - pixel) / 2)
  fill(view, left + arm, top + middle, size - 2 * arm, pixel)
  if (button.isClosed) fill(view, left + middle, top + arm, pixel, size - 2 * arm)
}

/**
 * Draws the level buttons of the rows or columns, and the corner between the areas for row groups and column groups.
 */
function drawOutlineLevelBar(view: SheetGridView, forColumns: boolean): void {
  const { rowGroupsWidth, columnGroupsHeight, headersWidth, headersHeight, cellCanvas } = view
  const levels = view.outline.levels(!forColumns)
  if (levels.length === 0) return
  const { background, border } = viewSettings().headers[0]
  const pixel = cellCanvas.lineWidth(1)
  const zone = forColumns
    ? { left: rowGroupsWidth, top: 0, width: headersWidth, height: columnGroupsHeight }
    : { left: 0, top: columnGroupsHeight, width: rowGroupsWidth, height: headersHeight }
  for (const { left, top, width, height } of [
    zone,
    { left: 0, top: 0, width: rowGroupsWidth, height: columnGroupsHeight },
  ]) {
    if (width === 0 || height === 0) continue
    cellCanvas.setFillColor(background)
    fill(view, left, top, width, height)
    cellCanvas.setFillColor(border)
    fill(view, left, top + height - pixel, width, pixel)
    fill(view, left + width - pixel, top, pixel, height)
  }
  levels.forEach((_groups, index) => drawOutlineLevelButton(view, cellCanvas, index, { forColumns }))
}

/** Horizontal space that must remain beside the number of a level, in pixels. */
const labelMargin = 3

export function drawOutlineLevelButton(
  view: SheetGridView,
  context: DrawingContext,
  levelIndex: number,
  { isPressed = false, clearFirst = false, forColumns = false },
): void {
  if (isOutlineInactive(view)) return
  const box = levelButtonBox(view, levelIndex, forColumns)
  if (box.width <= 0 || box.height <= 0) return
  const { border, text, background } = viewSettings().headers[0]
  const pixel = context.lineWidth(1)
  const x = view.toCanvasX(box.x, box.width)
  const { y, width, height } = box
  if (clearFirst) {
    context.setFillColor(background)
    context.fillRect(x, y, width, height)
  }
  context.setFillColor(border)
  context.fillRect(x, y, width, pixel)
  context.fillRect(x + width - pixel, y, pixel, height)
  context.fillRect(x, y + height - pixel, width, pixel)
  context.fillRect(x, y, pixel, height - pixel)

  // The labels keep their size at every zoom.
  const font = DefaultStyles.font.copy()
  font.size = (font.size ?? 11) / view.zoom
  font.color = undefined
  const layout = new CellTextLayout(context)
  const metrics = layout.measureText([new TextRun(String(levelIndex + 1), font.share())], { align: 'center' })
  if (width <= metrics.width + labelMargin) return
  const shift = isPressed ? pixel : 0
  drawText(layout, x + shift, y + (height - metrics.height * view.zoom) / 2 + shift, width, text)
}

/** Whether the outline can't be used: in a print preview, or while the user picks cells for a formula or a dialog. */
export function isOutlineInactive({ bookView }: SheetGridView): boolean {
  return bookView.isPrintPreview || bookView.isPickingReferences || bookView.bus.trigger('getWizard') === true
}
