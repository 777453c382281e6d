import { c_oDashType } from '../../../base/constants/drawing-codes'
import { lazy } from '../../../base/lazy'
import type { Matrix2D, Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { solidFillFromRgb } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import type { Geometry } from '../../geometry/geometry'
import { presetGeometry } from '../../geometry/preset-geometries'
import { shapeFields } from '../../objects/drawing-props'
import { frameTransform, type DrawingFrame } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { DrawingPlace } from '../connectors/connection-sites'
import { writeFrame } from '../commands/written-frame'
import { copyFrame, outerTransform } from './box-track'
import {
  boundsOfOutline,
  curvePointAt,
  outlineOf,
  pointsOf,
  toGeometry,
  type EditedOutline,
  type PointPlace,
} from './edited-outline'
import { boundsOfPreviews, drawPreviews, previewOf, TrackPreview } from './preview'
import type { DrawingTrack, TrackBounds } from './track'

/** Line width of the outline, in EMU. */
const w = 15_000
/** Blue dashes on a white line, so that the outline is visible on any background. */
const outlinePens = lazy(() =>
  [
    new CLineSpec({ w, fill: solidFillFromRgb(255, 255, 255) }),
    new CLineSpec({ w, fill: solidFillFromRgb(97, 158, 222), prstDash: c_oDashType.dash }),
  ].map(pen => pen.calculate({}).share()),
)

/** Changes the outline of a shape point by point. Points that aren't moved keep their place on the page. */
export class CEditPointsTrack implements DrawingTrack {
  readonly drawing: GraphicObjectBase
  /** Edited outline, in the coordinates that the drawing had before the drag. */
  outline: EditedOutline
  private readonly source: CalculatedGeometry
  private readonly preview: TrackPreview

  constructor(drawing: GraphicObjectBase) {
    const { extX, extY } = drawing
    const geometry = drawing.getGeometry() ?? presetGeometry('rect')
    this.drawing = drawing
    this.source = new CalculatedGeometry(geometry, extX, extY)
    this.outline = outlineOf(geometry, extX, extY)
    this.preview = previewOf(drawing)
  }

  get page(): number {
    return this.drawing.selectionPage
  }

  /** Replaces the outline in the preview. */
  change(outline: EditedOutline): void {
    const { preview } = this
    this.outline = outline
    preview.change(preview.extX, preview.extY, toGeometry(outline))
  }

  /** New frame and geometry of the drawing. The frame is the bounding box of the outline. */
  private get result(): { readonly frame: DrawingFrame; readonly geometry: Readonly<Geometry> } {
    const { drawing, outline, source } = this
    const box = boundsOfOutline(outline) ?? new DrawingBounds()
    const toOuter = frameTransform(drawing)
    const [middleX, middleY] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
    const frame = {
      ...copyFrame(drawing),
      x: toOuter.mapX(middleX, middleY) - box.w / 2,
      y: toOuter.mapY(middleX, middleY) - box.h / 2,
      extX: box.w,
      extY: box.h,
    }
    return { frame, geometry: toGeometry(outline, box, source) }
  }

  placeOf(drawing: GraphicObjectBase): DrawingPlace {
    const { frame, geometry } = this.result
    const { extX, extY } = frame
    return { transform: frameTransform(frame).multiply(outerTransform(drawing)), extX, extY, geometry }
  }

  end(): void {
    const { drawing, result } = this
    shapeFields.geometry.set(drawing, result.geometry)
    writeFrame(drawing, result.frame)
  }

  draw(drawer: TrackDrawer): void {
    drawPreviews(drawer, this.page, [this.preview])
  }

  getBounds(): TrackBounds {
    const { preview, result, drawing } = this
    return boundsOfPreviews([preview], result.frame, drawing.transform)
  }
}

/**
 * Draws the outline with all its points, and the control points of the current one. `transform` maps the outline to the
 * page.
 */
export function drawOutlinePoints(
  drawer: TrackDrawer,
  outline: EditedOutline,
  { transform, page, current }: { transform: Readonly<Matrix2D>; page: number; current: PointPlace | undefined },
): void {
  const geometry = toGeometry(outline)
  const previews = outlinePens().map(pen => {
    const preview = new TrackPreview(geometry, { extX: 0, extY: 0 }, { pen })
    preview.transform.copyFrom(transform)
    return preview
  })
  drawPreviews(drawer, page, previews, { isOpaque: true })
  const handles: readonly Point[] = outline.flatMap(({ lines }) => lines.flatMap(pointsOf))
  drawer.drawFrame(transform, { width: 0, height: 0, hasBox: false, isDashed: false, handles })
  const point = current && curvePointAt(outline, current)
  if (point) drawer.drawControlPoints(transform, point)
}
