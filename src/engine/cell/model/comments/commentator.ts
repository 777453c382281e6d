/** Display of a sheet's comments in a view. */
import { commentDisplay } from '../../../common/base/comment-display'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { millimetresPerPixel, millimetresPerPoint } from '../../../common/base/constants/units'
import { objectRegistry } from '../../../common/base/object-registry'
import type { DrawingContext } from '../../view/text/drawing-context'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import type { SheetCoEditing } from '../co-editing/sheet-co-editing'
import { markerFrom } from '../drawings/cell-places'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import {
  canSeeComment,
  commentAt,
  commentOfCell,
  findComment,
  removeComment,
  replaceComment,
  setCommentCoords,
} from './comment-changes'
import { CommentCoords } from './comment-coords'
import type { CommentData } from './comment-data'

type Comment = Readonly<CommentData>

/**
 * Position of a cell or of merged cells on the canvas, in pixels. `clip` is the part of the canvas in which they can be
 * visible.
 */
export interface VisibleCell {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
  readonly clip: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number }
}

/**
 * The part of a sheet's view that comments need. Unless stated otherwise, positions are in canvas pixels and include
 * the zoom.
 */
export interface CommentView {
  readonly zoom: number
  readonly pixelRatio: number
  /** Returns the left edge of a column as if the sheet were not scrolled. */
  columnLeft(column: number): number
  /** Returns the top edge of a row as if the sheet were not scrolled. */
  rowTop(row: number): number
  /** Returns the height of the row as files store it, in points. */
  rowPoints(row: number): number
  /**
   * Returns the position of a cell in layout pixels after scrolling, even if it is out of view. In a right-to-left
   * sheet the width is negative.
   */
  cellRect(column: number, row: number): { x: number; y: number; width: number; height: number }
  /** Returns the position of the cells in each pane that shows some of them. */
  getVisibleParts(cells: CellRectangle): readonly VisibleCell[]
  scrollToCell(column: number, row: number): void
  /** Draws the sheet again, including the markers of comments. */
  redraw(): void
}

/** Canvas layer above the grid that is only used for comments. */
export type CommentLayer = Pick<
  DrawingContext,
  'setFillColor' | 'fillRect' | 'fillPolygon' | 'clip' | 'save' | 'restore' | 'clear'
>

/** Position beside a cell at which the user interface shows its comment, in layout pixels. */
interface CommentAnchor {
  readonly leftX: number
  readonly rightX: number
  readonly middleY: number
}

interface ChangeOptions {
  /** Whether the comment moves to the cell in the new data. */
  readonly move?: boolean
  /** Whether the caller already has the lock. */
  readonly noLock?: boolean
  readonly noRedraw?: boolean
}

const markerColor = 0xff9600
const markerSize = 6
const highlightColor = 0xff9600
/** Opacity of the highlight, from 0 to 255. */
const highlightAlpha = 51
/** Size of the box for a new comment and its distances from the cell, in pixels without zoom. */
const box = { width: 144, height: 79, fromCell: 14, aboveCell: 11 }

export class Commentator {
  readonly sheet: Worksheet
  private readonly view: CommentView
  private readonly markers: CommentLayer
  private readonly highlight: CommentLayer
  private readonly coEditing: SheetCoEditing
  private highlightedId: string | undefined

  constructor(
    sheet: Worksheet,
    view: CommentView,
    layers: { readonly markers: CommentLayer; readonly highlight: CommentLayer },
    coEditing: SheetCoEditing,
  ) {
    this.sheet = sheet
    this.view = view
    this.markers = layers.markers
    this.highlight = layers.highlight
    this.coEditing = coEditing
  }

  // Drawing

  /** Draws the markers and the highlight where their cells are now. */
  draw(): void {
    this.drawMarkers()
    this.drawHighlight()
  }

  /** Draws a triangle in the upper right corner of each cell or merged area with a comment that is not hidden. */
  drawMarkers(): void {
    const { markers, view, sheet } = this
    markers.clear()
    markers.setFillColor(markerColor)
    const size = markerSize * view.pixelRatio * view.zoom
    for (const comment of sheet.comments) {
      if (comment.document || !commentDisplay.admits(comment)) continue
      for (const part of this.visibleParts(comment)) {
        const { left, top, width } = part
        const right = left + width
        this.drawInside(markers, part, () =>
          markers.fillPolygon([
            { x: right - (size + 1), y: top },
            { x: right - 1, y: top },
            { x: right - 1, y: top + size },
          ]),
        )
      }
    }
  }

  /**
   * Highlights the cell of the comment and scrolls to it. If `id` is undefined, or if the comment is hidden or not on a
   * cell, only removes the old highlight.
   */
  highlightComment(id: string | undefined): void {
    this.highlightedId = id
    const comment = this.highlightedComment()
    if (comment) {
      const { column, row } = this.cornerOf(comment)
      this.view.scrollToCell(column, row)
    }
    this.drawHighlight()
  }

  /** Removes the highlight if another cell has become active. */
  followActiveCell(): void {
    const { highlightedId } = this
    if (highlightedId !== undefined && this.findCommentAt()?.id !== highlightedId) this.highlightComment(undefined)
  }

  private highlightedComment(): Comment | undefined {
    const { highlightedId, sheet } = this
    const comment = highlightedId === undefined ? undefined : findComment(sheet.comments, highlightedId)
    return comment && !comment.document && commentDisplay.admits(comment) ? comment : undefined
  }

  private drawHighlight(): void {
    const { highlight } = this
    highlight.clear()
    const comment = this.highlightedComment()
    if (!comment) return
    highlight.setFillColor(highlightColor, highlightAlpha)
    for (const part of this.visibleParts(comment)) {
      this.drawInside(highlight, part, () => highlight.fillRect(part.left, part.top, part.width - 1, part.height - 1))
    }
  }

  /** Returns the position of the comment's cell or merged area in each pane that shows some of it. */
  private visibleParts({ row = 0, column = 0 }: Comment): readonly VisibleCell[] {
    return this.view.getVisibleParts(this.sheet.getMergedArea(row, column) ?? new CellRectangle(column, row))
  }

  private drawInside(layer: CommentLayer, { clip }: VisibleCell, draw: () => void): void {
    layer.save()
    layer.clip(clip.left, clip.top, clip.right - clip.left, clip.bottom - clip.top)
    draw()
    layer.restore()
  }

  /** Returns the cell that contains the upper right corner of the comment's cell or merged area. */
  private cornerOf({ row = 0, column = 0 }: Comment): CellPosition {
    const area = this.sheet.getMergedArea(row, column)
    return area ? { row: area.r1, column: area.c2 } : { row, column }
  }

  // Boxes

  getCommentAnchor(comment: Comment): CommentAnchor {
    const { column, row } = this.cornerOf(comment)
    const { x, y, width, height } = this.view.cellRect(column, row)
    return { leftX: x, rightX: x + width, middleY: y + Math.trunc(height / 2) }
  }

  /** Places the box of a new comment beside its cell, starting slightly above the cell. */
  placeNewCommentBox(comment: Comment): void {
    const { view } = this
    const scale = view.zoom * view.pixelRatio
    const { column, row } = this.cornerOf(comment)
    const left = view.columnLeft(column + 1) - view.columnLeft(0) + Math.round(box.fromCell * scale)
    const top = Math.max(0, view.rowTop(row) - view.rowTop(0) - Math.round(box.aboveCell * scale))
    const columnAt = lineFinder(index => view.columnLeft(index) - view.columnLeft(0), scale)
    const [leftColumn, leftOffset] = columnAt(left)
    // Other programs calculate the position from the row heights in the file, which can be smaller than those on the
    // screen.
    const rowSize = (index: number): number => (view.rowPoints(index) * millimetresPerPoint) / millimetresPerPixel
    const first = markerFrom({ line: row, offset: 0 }, -box.aboveCell, rowSize, lastSheetRow)
    const last = markerFrom(first, box.height, rowSize, lastSheetRow)
    const [rightColumn, rightOffset] = columnAt(left + Math.round(box.width * scale))
    const coords = new CommentCoords({
      row: comment.row,
      column: comment.column,
      leftColumn,
      leftOffset,
      rightColumn,
      rightOffset,
      topRow: first.line,
      topOffset: Math.round(first.offset),
      bottomRow: last.line,
      bottomOffset: Math.round(last.offset),
      left: Math.round(left / scale) * millimetresPerPixel,
      top: Math.round(top / scale) * millimetresPerPixel,
      width: box.width * millimetresPerPixel,
      height: box.height * millimetresPerPixel,
    })
    setCommentCoords(this.sheet, comment, coords)
  }

  // Finding and changing

  /**
   * Returns the comment on the given cell or, if no cell is given, on the active cell. Only the first comment of a cell
   * is considered. The result is null if the user is not allowed to see that comment, unless `anyUser` is set, or if it
   * is hidden and `respectHidden` is set.
   */
  findCommentAt(cell?: CellPosition, { respectHidden = false, anyUser = false } = {}): Comment | null {
    const { sheet } = this
    const found = cell ? commentOfCell(sheet, cell) : commentAt(sheet, sheet.selection.activeCell)
    if (!found || (respectHidden && !commentDisplay.admits(found)) || (!anyUser && !canSeeComment(found))) return null
    return found
  }

  /**
   * Changes a comment when its lock has been granted. `data` contains everything that the user interface knows of the
   * comment. Returns false if the comment can't be changed, for example because the lock was refused at once or the
   * sheet's protection forbids it.
   */
  changeComment(id: string, data: Comment, options: ChangeOptions = {}): boolean {
    const { sheet } = this
    if (!findComment(sheet.comments, id) || sheet.isForbidden('objects')) return false
    const change = (): void => this.changeNow(id, data, options)
    if (options.noLock) {
      change()
      return true
    }
    let isRefused = false
    this.coEditing.lock([{ sheetId: sheet.id, objectId: id }], granted => {
      isRefused = !granted
      if (granted) change()
    })
    return !isRefused
  }

  private changeNow(id: string, data: Comment, { move, noRedraw }: ChangeOptions): void {
    const { sheet, view } = this
    const before = findComment(sheet.comments, id)
    if (!before) return
    // Data that the user interface doesn't know, such as the guid, is kept.
    const next: CommentData = before.copy().merge(data)
    const { row, column, coords, level = 0 } = before
    Object.assign(next, { id, coords, level, parentId: before.parentId, solved: data.solved }, !move && { row, column })
    next.replies = data.replies?.map(reply => {
      const { id: replyId = objectRegistry.newId() } = reply
      return Object.assign(reply.copy(), { id: replyId, parentId: id, level: level + 1 })
    })
    sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
      replaceComment(sheet, before, next)
      if (move) this.placeNewCommentBox(next)
    })
    if (noRedraw) return
    const isSolvedChanged = (before.solved ?? false) !== (next.solved ?? false)
    if (isSolvedChanged && !commentDisplay.showsSolved) view.redraw()
    else this.drawMarkers()
  }

  deleteComment(comment: Comment, { redraw = false } = {}): void {
    removeComment(this.sheet, comment)
    if (!redraw) return
    if (comment.parentId === undefined) this.view.redraw()
    this.drawMarkers()
  }
}

/**
 * Returns a function that finds the row or column at a position, and the distance from the beginning of that row or
 * column to the position, in pixels without zoom. `scale` is the number of view pixels in one pixel without zoom.
 */
function lineFinder(startOf: (index: number) => number, scale: number): (position: number) => [number, number] {
  return position => {
    let low = 0
    let high = 1
    while (startOf(high) <= position && high < 0x200000) high *= 2
    while (low + 1 < high) {
      const middle = (low + high) >>> 1
      if (startOf(middle) <= position) low = middle
      else high = middle
    }
    return [low, Math.round((position - startOf(low)) / scale)]
  }
}
