/** The comments of a sheet as a view shows them. */
import { commentDisplay } from '../../../common/base/comment-display'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { millimetresPerPixel, millimetresPerPoint } from '../../../common/base/constants/units'
import { objectRegistry } from '../../../common/base/object-registry'
import type { DrawingContext } from '../../view/text/drawing-context'
import { lastSheetRow } from '../cell-rectangle'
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

/** A cell on the canvas, in pixels, and the part of the picture outside of which it is hidden. */
export interface VisibleCell {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
  readonly clip: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number }
}

/** What a view of the sheet answers. Positions are pixels of its canvas, zoomed. */
export interface CommentView {
  readonly zoom: number
  readonly pixelRatio: number
  /** Of the sheet, not scrolled, without the headers. */
  columnLeft(column: number): number
  rowTop(row: number): number
  /** How high the row is in files, in points. */
  rowPoints(row: number): number
  /** In layout pixels, scrolled, also for a cell out of view; in a sheet from right to left the width is negative. */
  cellRect(column: number, row: number): { x: number; y: number; width: number; height: number }
  /** Undefined for a cell that has no size or is scrolled away. */
  getVisibleCell(column: number, row: number): VisibleCell | undefined
  scrollToCell(column: number, row: number): void
  /** Draws the sheet anew, markers included. */
  redraw(): void
}

/** A layer over the grid, on which nothing else is drawn. */
export type CommentLayer = Pick<
  DrawingContext,
  'setFillColor' | 'fillRect' | 'fillPolygon' | 'clip' | 'save' | 'restore' | 'clear'
>

/** Where the interface shows a comment beside its cell, in layout pixels. */
interface CommentAnchor {
  readonly leftX: number
  readonly rightX: number
  readonly middleY: number
}

interface ChangeOptions {
  /** The comment goes to the cell of the new data. */
  readonly move?: boolean
  /** The caller has the lock. */
  readonly noLock?: boolean
  readonly noRedraw?: boolean
}

const markerColor = 0xff9600
const markerSize = 6
const highlightColor = 0xff9600
/** Of 255. */
const highlightAlpha = 51
/** Of a new box, in pixels without zoom. */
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

  /** A triangle in the upper corner of each cell with a comment; a merged area has it in its last column. */
  drawMarkers(): void {
    const { markers, view, sheet } = this
    markers.clear()
    markers.setFillColor(markerColor)
    const size = markerSize * view.pixelRatio * view.zoom
    for (const comment of sheet.comments) {
      if (comment.document || !commentDisplay.admits(comment)) continue
      const { column, row } = this.cornerOf(comment)
      const cell = view.getVisibleCell(column, row)
      if (!cell || cell.width === 0 || cell.height === 0) continue
      const { top } = cell
      const right = cell.left + cell.width
      this.drawInside(markers, cell, () =>
        markers.fillPolygon([
          { x: right - (size + 1), y: top },
          { x: right - 1, y: top },
          { x: right - 1, y: top + size },
        ]),
      )
    }
  }

  /** Shows which cell the comment belongs to; without an id none. */
  highlightComment(id: string | undefined): void {
    const { highlight, view, sheet } = this
    highlight.clear()
    this.highlightedId = undefined
    const comment = id === undefined ? undefined : findComment(sheet.comments, id)
    if (!comment || comment.document || !commentDisplay.admits(comment)) return
    this.highlightedId = id
    const { column, row } = this.cornerOf(comment)
    view.scrollToCell(column, row)
    const cell = view.getVisibleCell(column, row)
    if (!cell) return
    highlight.setFillColor(highlightColor, highlightAlpha)
    this.drawInside(highlight, cell, () => highlight.fillRect(cell.left, cell.top, cell.width - 1, cell.height - 1))
  }

  get highlighted(): string | undefined {
    return this.highlightedId
  }

  private drawInside(layer: CommentLayer, { clip }: VisibleCell, draw: () => void): void {
    layer.save()
    layer.clip(clip.left, clip.top, clip.right - clip.left, clip.bottom - clip.top)
    draw()
    layer.restore()
  }

  /** The cell whose upper corner stands for that of the merged area. */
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

  /** The box of a new comment stands beside its cell, a little higher. */
  placeNewCommentBox(comment: Comment): void {
    const { view } = this
    const scale = view.zoom * view.pixelRatio
    const { column, row } = this.cornerOf(comment)
    const left = view.columnLeft(column + 1) - view.columnLeft(0) + Math.round(box.fromCell * scale)
    const top = Math.max(0, view.rowTop(row) - view.rowTop(0) - Math.round(box.aboveCell * scale))
    const columnAt = lineFinder(index => view.columnLeft(index) - view.columnLeft(0), scale)
    const [leftColumn, leftOffset] = columnAt(left)
    // Other programs measure it by the rows of the file, which can be lower than those on the screen.
    const rowSize = (index: number): number => (view.rowPoints(index) * millimetresPerPoint) / millimetresPerPixel
    const first = markerFrom({ line: row, offset: 0 }, -box.aboveCell, rowSize, lastSheetRow)
    const last = markerFrom(first, box.height, rowSize, lastSheetRow)
    const [rightColumn, rightOffset] = columnAt(left + Math.round(box.width * scale))
    const coords = new CommentCoords({
      ...{ row: comment.row, column: comment.column },
      ...{ leftColumn, leftOffset, rightColumn, rightOffset },
      ...{ topRow: first.line, topOffset: Math.round(first.offset) },
      ...{ bottomRow: last.line, bottomOffset: Math.round(last.offset) },
      left: Math.round(left / scale) * millimetresPerPixel,
      top: Math.round(top / scale) * millimetresPerPixel,
      width: box.width * millimetresPerPixel,
      height: box.height * millimetresPerPixel,
    })
    setCommentCoords(this.sheet, comment, coords)
  }

  // Finding and changing

  /**
   * The comment of the cell; without one, of the active cell. The first that stands there decides: null when it may not be
   * shown, whatever else stands there. `anyUser`: also what others wrote that the user may not see.
   */
  findCommentAt(cell?: CellPosition, { respectHidden = false, anyUser = false } = {}): Comment | null {
    const { sheet } = this
    const found = cell ? commentOfCell(sheet, cell) : commentAt(sheet, sheet.selection.activeCell)
    if (!found || (respectHidden && !commentDisplay.admits(found)) || (!anyUser && !canSeeComment(found))) return null
    return found
  }

  /**
   * Waits for the comment's lock. False when nothing has changed: that was refused, or the sheet's protection forbids it. `data` is
   * all that the comment says.
   */
  changeComment(id: string, data: Comment, options: ChangeOptions = {}): boolean {
    const { sheet } = this
    if (!findComment(sheet.comments, id) || sheet.isForbidden('objects')) return false
    const change = (): void => this.changeNow(id, data, options)
    if (!options.noLock)
      return this.coEditing.lock([{ sheetId: sheet.id, objectId: id }], granted => granted && change())
    change()
    return true
  }

  private changeNow(id: string, data: Comment, { move, noRedraw }: ChangeOptions): void {
    const { sheet, view } = this
    const before = findComment(sheet.comments, id)
    if (!before) return
    // What the interface does not know, such as the guid, stays.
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

/** The line at a place, and how far behind its beginning that is, in pixels without zoom: `scale` is how many the view has for one. */
function lineFinder(startOf: (index: number) => number, scale: number): (place: number) => [number, number] {
  return place => {
    let low = 0
    let high = 1
    while (startOf(high) <= place && high < 0x200000) high *= 2
    while (low + 1 < high) {
      const middle = (low + high) >>> 1
      if (startOf(middle) <= place) low = middle
      else high = middle
    }
    return [low, Math.round((place - startOf(low)) / scale)]
  }
}
