/*
 * Previews a new shape while the pointer drags it out, then builds the shape itself. The
 * constructor makes a temporary sample at the pressed point, `track` follows the pointer, and
 * `createDrawing` uses the state left by the last `track`. Lines take a separate path: a connector
 * track holds both ends and does the drawing, while `box` and `preview` stay as they were at the
 * press.
 */
import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { FillBox } from '../../../graphics/renderer-base'
import type { PagePoint } from '../../../page/view-port'
import { CConnectorShape } from '../../objects/shape/connector-shape'
import { hitDistances } from '../../geometry/hit-distances'
import type { Shape } from '../../objects/shape/shape'
import { createShape, getDefaultShapeSize } from '../../objects/shape/shape-factory'
import { findConnectionSite } from '../connectors/connection-sites'
import type { GraphicObjectsController } from '../controller'
import type { DrawingPointer } from '../gestures/pointer-state'
import { CConnectorTrack } from './connector'
import { boundsOfPreviews, drawPreviews, previewOf, type TrackPreview } from './preview'
import { createSample, newShapeContext } from './shape-sample'
import type { NewShapeTrack, TrackBounds } from './track'

/** Smallest width and height of a new shape, in mm. Resizing has the same limit. */
const smallest = 1

/**
 * Draws a new shape from corner to corner, or a new line from end to end. A tap creates the shape in its default size.
 */
export class CNewShapeTrack implements NewShapeTrack {
  readonly drawing = undefined
  private readonly controller: GraphicObjectsController
  private readonly preset: string
  private readonly start: PagePoint
  private readonly preview: TrackPreview
  /** Connector track if the new shape is a line. It finds a route already while the line is drawn. */
  private readonly line: CConnectorTrack | undefined
  private box: FillBox
  /** Whether the pointer has hardly moved since the press. A finger is never quite still. */
  private isTap = true

  constructor(controller: GraphicObjectsController, preset: string, start: PagePoint) {
    const { x, y, page } = start
    this.controller = controller
    this.preset = preset
    this.start = start
    this.box = { x, y, ...getDefaultShapeSize(preset) }
    const sample = createSample(controller, preset, this.box)
    this.preview = previewOf(sample)
    if (!(sample instanceof CConnectorShape)) return
    sample.page = page
    this.line = new CConnectorTrack(sample, [{}, {}])
    // Only the start is placed here. The other end follows in `track` or, after a tap, in
    // `createDrawing`.
    this.line.dragEnd(0, start, this.siteAt(x, y))
  }

  get page(): number {
    return this.start.page
  }

  private siteAt(x: number, y: number) {
    return findConnectionSite(this.controller.owner.getDrawings(this.start.page), x, y)
  }

  track({ shift }: Pick<DrawingPointer, 'shift'>, x: number, y: number): void {
    const { start, preset, line, preview } = this
    let [dx, dy] = [x - start.x, y - start.y]
    // Measured anew on every move and before Shift alters the distances, so a drag that returns to
    // its start counts as a tap again.
    this.isTap = Math.hypot(dx, dy) < hitDistances.outline / 2
    if (shift) {
      const { width, height } = getDefaultShapeSize(preset)
      // The larger ratio wins, so the shape reaches at least as far as the pointer both ways. With
      // a default size of 40 by 20, a drag of (20, -30) gives the factor 1.5 and becomes (60,
      // -30).
      const factor = Math.max(Math.abs(dx) / width, Math.abs(dy) / height)
      dx = dx < 0 ? -factor * width : factor * width
      dy = dy < 0 ? -factor * height : factor * height
    }
    if (line) {
      const end = { x: start.x + dx, y: start.y + dy }
      line.dragEnd(1, end, this.siteAt(end.x, end.y))
      return
    }
    const [width, height] = [Math.max(Math.abs(dx), smallest), Math.max(Math.abs(dy), smallest)]
    // The pressed corner stays fixed, also at the smallest size: a drag from x = 50 to 49.6 gives
    // the width 1 and x = 49.
    this.box = { x: dx < 0 ? start.x - width : start.x, y: dy < 0 ? start.y - height : start.y, width, height }
    preview.transform.set(1, 0, 0, 1, this.box.x, this.box.y)
    preview.change(width, height)
  }

  /**
   * There is no existing drawing to write to. The result is taken from `createDrawing`.
   */
  end(): void {}

  createDrawing(): Shape {
    const { preset, start, controller, line, isTap } = this
    const usual = { x: start.x, y: start.y, ...getDefaultShapeSize(preset) }
    // A slight move may have left the line very short, so its end is put at the default size,
    // without a connection site. This must precede `copyInto`.
    if (isTap && line) line.dragEnd(1, { x: usual.x + usual.width, y: usual.y + usual.height }, undefined)
    const shape = createShape(preset, isTap ? usual : this.box, newShapeContext(controller))
    if (line && shape instanceof CConnectorShape) line.copyInto(shape)
    return shape
  }

  draw(drawer: TrackDrawer): void {
    if (this.line) this.line.draw(drawer)
    else drawPreviews(drawer, this.start.page, [this.preview])
  }

  getBounds(): TrackBounds {
    const { line, preview, box } = this
    if (line) return line.getBounds()
    return boundsOfPreviews([preview], { ...box, extX: box.width, extY: box.height }, preview.transform)
  }
}
