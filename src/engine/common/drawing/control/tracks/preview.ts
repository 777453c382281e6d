import { emuPerMillimetre } from '../../../base/constants/units'
import { BoundsCollector } from '../../../graphics/bounds-collector'
import { Matrix2D } from '../../../graphics/matrix-2d'
import type { PageArea, RendererBase } from '../../../graphics/renderer-base'
import { isVisible, ShapePainter, type PaintedShape } from '../../../graphics/shape-painter'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { CFillSpec } from '../../format/fills'
import { defaultLineWidth, type CLineSpec } from '../../format/lines'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import type { Geometry } from '../../geometry/geometry'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { fillOf } from '../../objects/picture/picture-shape'
import { presetGeometry } from '../../geometry/preset-geometries'
import { newShapeDefaultFillAndLine } from '../../objects/shape/shape-factory'
import type { TrackBounds } from './track'

/** Line used in the preview of drawings that have neither a visible fill nor a visible line. */
const plainPen = newShapeDefaultFillAndLine().ln.calculate({}).share()

/** Something that is shown above a page while it is dragged or drawn. */
export interface Preview {
  /** Covered area in mm on the page, without the width of the line. */
  readonly bounds: PageArea
  readonly pen: Readonly<CLineSpec> | undefined
  paint(renderer: RendererBase): void
}

/** Preview of an outline with a fill and a line. Lengths are in mm. */
export class TrackPreview implements PaintedShape, Preview {
  /** Maps the outline to the page. */
  readonly transform = new Matrix2D()
  readonly outline: CalculatedGeometry
  brush: Readonly<CFillSpec> | undefined
  pen: Readonly<CLineSpec> | undefined
  /** Bounding box before the transform, or undefined if it must be measured again. */
  private ownBounds: Readonly<DrawingBounds> | undefined = undefined

  constructor(
    geometry: Readonly<Geometry>,
    { extX, extY }: { readonly extX: number; readonly extY: number },
    {
      brush,
      pen,
    }: { readonly brush?: Readonly<CFillSpec> | undefined; readonly pen?: Readonly<CLineSpec> | undefined },
  ) {
    this.outline = new CalculatedGeometry(geometry, extX, extY)
    this.brush = brush
    this.pen = isVisible(brush) || isVisible(pen?.fill) ? pen : plainPen
  }

  get extX(): number {
    return this.outline.width
  }

  get extY(): number {
    return this.outline.height
  }

  /** Changes the size or the outline of the preview. */
  change(extX: number, extY: number, geometry = this.outline.geometry): void {
    const { outline } = this
    if (extX === outline.width && extY === outline.height && geometry === outline.geometry) return
    outline.calculate(geometry, extX, extY)
    this.ownBounds = undefined
  }

  get bounds(): DrawingBounds {
    return (this.ownBounds ??= this.measure()).copy().transform(this.transform)
  }

  private measure(): DrawingBounds {
    const { outline, extX, extY } = this
    const bounds = new DrawingBounds(0, 0, extX, extY)
    const drawn = outline.getBounds()
    return drawn ? bounds.add(drawn) : bounds
  }

  paint(renderer: RendererBase): void {
    renderer.setTransformMatrix(this.transform)
    new ShapePainter(renderer, this, this.brush, this.pen).draw(this.outline)
  }
}

/**
 * Returns the preview of a drawing that isn't a group. Drawings without an outline, such as charts and tables, are
 * shown as boxes.
 */
export function previewOf(drawing: GraphicObjectBase): TrackPreview {
  const { blipFill } = drawing.props
  const preview = new TrackPreview(drawing.getGeometry() ?? presetGeometry('rect'), drawing, {
    brush: blipFill ? fillOf(blipFill, drawing) : drawing.brush,
    pen: drawing.pen,
  })
  preview.transform.copyFrom(drawing.transform)
  return preview
}

/** Returns how far a line with its corners and arrowheads can extend beyond the outline, in mm. */
function reachOf(pen: Readonly<CLineSpec> | undefined): number {
  return (mostEndWidths * (pen?.w ?? defaultLineWidth)) / emuPerMillimetre
}

const mostEndWidths = 10

/** Draws previews on the overlay above a page. They are half transparent unless `isOpaque` is true. */
export function drawPreviews(
  drawer: TrackDrawer,
  page: number,
  previews: readonly Preview[],
  { isOpaque = false } = {},
): void {
  drawer.setTrackPage(page, { force: false })
  const { graphics } = drawer
  if (!graphics) return
  const { globalAlpha } = graphics
  if (isOpaque) graphics.globalAlpha = 1
  for (const preview of previews) {
    drawer.coverArea(preview.bounds, reachOf(preview.pen))
    preview.paint(graphics)
  }
  graphics.globalAlpha = globalAlpha
}

/** Pixels per millimetre used to measure the extent of a preview. */
const precision = 100

/**
 * Returns the area painted by the previews together with the transformed frame, and the position and size of the frame
 * itself.
 */
export function boundsOfPreviews(
  previews: readonly Preview[],
  { x, y, extX, extY }: { readonly x: number; readonly y: number; readonly extX: number; readonly extY: number },
  transform: Readonly<Matrix2D>,
): TrackBounds {
  const collector = new BoundsCollector({ width: precision, height: precision, widthMm: 1, heightMm: 1 })
  collector.setIntegerGrid(false)
  for (const preview of previews) preview.paint(collector)
  const bounds = new DrawingBounds(0, 0, extX, extY).transform(transform)
  const painted = collector.bounds
  if (painted) {
    const { x: left, y: top, r, b } = painted
    bounds.add(new DrawingBounds(left / precision, top / precision, r / precision, b / precision))
  }
  const { left: minX, right: maxX, top: minY, bottom: maxY } = bounds
  return { minX, maxX, minY, maxY, posX: x, posY: y, extX, extY }
}
