/*
 * Paints the marks that lie above the drawings of a sheet, one pane at a time. Positions arrive in
 * mm of the sheet, and the pane passed to `drawArea` converts them to device pixels. That pane is
 * also kept in a field, which the track drawer and the filling of text rectangles read while they
 * paint. Changes of the marks between two paintings only update state and request new marks from
 * the book.
 */
import { platform } from '../../../common/base/platform'
import { getTouchAnswers } from '../../../common/drawing/control/gestures/touch-answers'
import { drawOverlay } from '../../../common/drawing/control/overlay'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import type { DrawingView } from '../../../common/drawing/control/owner'
import type { Matrix2D, Point } from '../../../common/graphics/matrix-2d'
import { OverlayCanvas } from '../../../common/graphics/overlay-canvas'
import { TrackDrawer } from '../../../common/graphics/track-drawer'
import { drawCursorOutline } from '../../../common/page/outline-track'
import { mapped } from '../../../common/page/text-ends'
import type { BookView } from '../book/book-view'
import type { SheetDrawingArea } from './sheet-drawing-area'
import type { SheetDrawingObjects } from './sheet-drawing-objects'
import { SheetTextPort, type TurnedRect } from './sheet-text-port'

const selectionColor = 'rgba(53, 115, 78, 0.25)'
const textColor = '#35734e'
/** Size of the touch handles of selected text, in layout pixels. */
const handleSize = 14
/** Side length, in mm, of the page that the track drawer needs, although a sheet has no end. */
const sheetSize = 1000

/** Draws everything above the drawings of a sheet: handles, tracks, and the selection and cursor in their texts. */
export class SheetDrawingDocument implements DrawingView {
  readonly drawer: TrackDrawer
  readonly viewPort: SheetTextPort
  private readonly objects: SheetDrawingObjects
  private readonly book: BookView
  readonly overlay: OverlayCanvas
  /**
   * Pane that was last passed to `drawArea`. It is undefined until the first drawing.
   */
  private area: SheetDrawingArea | undefined
  /**
   * Positions in mm of the lines to which a dragged object snaps. Either coordinate can be
   * missing.
   */
  private snapLines: { readonly x: number | undefined; readonly y: number | undefined } | undefined

  constructor(objects: SheetDrawingObjects, book: BookView) {
    this.objects = objects
    this.book = book
    this.viewPort = new SheetTextPort(book)
    this.overlay = new OverlayCanvas(book.canvases.canvases.drawings)
    this.overlay.isInDevicePixels = true
    // The function reads the current pane whenever it is called, so the same drawer serves all
    // panes. With an origin of (50, 20) and 4 pixels per mm, the page extends from there to (4050,
    // 4020).
    this.drawer = new TrackDrawer(this.overlay, () => {
      const { origin = { x: 0, y: 0 }, pixelsPerMillimetre: scale = 1 } = this.area ?? {}
      const side = sheetSize * scale
      return {
        left: origin.x,
        top: origin.y,
        right: origin.x + side,
        bottom: origin.y + side,
        width: sheetSize,
        height: sheetSize,
      }
    })
  }

  /** Returns the same point, because a sheet is a single page. */
  toPage(point: Point): Point {
    return point
  }

  /**
   * Also drops the snap lines, so they have to be shown again after this call if they still apply.
   */
  redrawOverlay(): void {
    this.snapLines = undefined
    this.book.requestMarks()
  }

  showSnapLines(_page: number, x: number | undefined, y: number | undefined): void {
    this.snapLines = { x, y }
    this.book.requestMarks()
  }

  scrollAtEdge({ x, y }: Point): void {
    // A rectangle without size makes the view scroll just for the point itself.
    this.viewPort.scrollTo({ x, y, width: 0, height: 0 })
  }

  get hasMarks(): boolean {
    const { controller, hasSelection } = this.objects
    return hasSelection || !controller.isIdle || this.viewPort.selection.length > 0 || this.snapLines !== undefined
  }

  /** Draws everything above the drawings in one pane. Parts that extend over its edges are drawn with the next pane. */
  drawArea(area: SheetDrawingArea): void {
    const { overlay, objects, drawer } = this
    const { controller } = objects
    const { left, top, right, bottom } = area.clip
    // Must be set before anything is painted, since `fillRect` and the track drawer take their
    // coordinates from it.
    this.area = area
    // Without marks, the pane is still processed while earlier ones are shown, because they have
    // to be cleared.
    if (!this.hasMarks && !this.book.canvases.areDrawingMarksShown) return
    const { context } = overlay
    context.save()
    overlay.resetTransform()
    context.beginPath()
    // The clip keeps marks that cross the edge of this pane from being painted over its
    // neighbours. Clearing is limited to the same rectangle, so marks already painted in other
    // panes remain.
    context.rect(left, top, right - left, bottom - top)
    context.clip()
    context.clearRect(left, top, right - left, bottom - top)
    // Later steps paint over earlier ones: text selection first, then the cursor outline, the
    // handles and tracks, and finally the snap lines.
    const { selection, composed } = this.viewPort
    for (const { rect, transform } of selection) this.fillRect(rect, transform, selectionColor)
    for (const { rect, transform } of composed) {
      // One device pixel in mm. At 4 pixels per mm this is 0.25, so text being composed at y = 10
      // with a height of 5 is underlined from 14.75 to 15.
      const line = 1 / area.pixelsPerMillimetre
      this.fillRect({ ...rect, y: rect.y + rect.height - line, height: line }, transform, textColor)
    }
    const text = getEditedText(controller)
    const { origin, pixelsPerMillimetre: scale } = area
    if (text) drawCursorOutline(overlay, text, () => ({ left: origin.x, top: origin.y, scaleX: scale, scaleY: scale }))
    drawOverlay(controller, drawer, 0)
    this.drawTextHandles(area)
    this.drawSnapLines(area)
    context.restore()
  }

  private fillRect(
    { x, y, width, height }: TurnedRect['rect'],
    transform: Readonly<Matrix2D> | undefined,
    color: string,
  ): void {
    const { area, overlay } = this
    if (!area) return
    // Each corner is transformed separately, because in turned text the result is no longer an
    // upright rectangle that `rect` could describe.
    const corners = [
      { x, y },
      { x: x + width, y },
      { x: x + width, y: y + height },
      { x, y: y + height },
    ].map(corner => area.toCanvas(transform ? mapped(corner, transform) : corner))
    overlay.paint(context => {
      // The opacity is reset, as an earlier step may have left another one. The selection color
      // brings its own transparency.
      context.globalAlpha = 1
      context.fillStyle = color
      context.beginPath()
      // On an empty path, the first `lineTo` only sets the starting point, and `fill` closes the
      // outline.
      for (const corner of corners) context.lineTo(corner.x, corner.y)
      context.fill()
    })
  }

  /** Draws the handles with which text is selected by touch. */
  private drawTextHandles(area: SheetDrawingArea): void {
    const { selection, transform } = getTouchAnswers(this.objects.controller)
    if (!selection || !platform.screen.isTouch) return
    // Layout pixels become device pixels here: with a pixel ratio of 2, the size is 28.
    const size = handleSize * platform.screen.pixelRatio
    const { start, end } = selection
    // One handle is at the upper left corner of the start, the other at the lower right corner of
    // the end.
    for (const point of [start, { x: end.x + end.width, y: end.y + end.height }]) {
      const { x, y } = area.toCanvas(transform ? mapped(point, transform) : point)
      this.overlay.paint(context => (context.globalAlpha = 1))
      this.overlay.drawCircle(x, y, size, { fill: textColor, stroke: '#fff' })
    }
  }

  private drawSnapLines(area: SheetDrawingArea): void {
    const { snapLines, overlay } = this
    if (!snapLines) return
    const { clip } = area
    // The 0 for a missing coordinate only completes the point; no line is drawn for it.
    const point = area.toCanvas({ x: snapLines.x ?? 0, y: snapLines.y ?? 0 })
    overlay.context.strokeStyle = textColor
    overlay.context.globalAlpha = 1
    // Compared with undefined, because 0 is a valid position at the edge of the sheet. The line
    // crosses the whole pane.
    if (snapLines.x !== undefined) overlay.drawVerticalLine(point.x, clip.top, clip.bottom)
    if (snapLines.y !== undefined) overlay.drawHorizontalLine(point.y, clip.left, clip.right)
  }
}
