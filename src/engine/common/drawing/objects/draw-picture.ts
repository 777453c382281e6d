/*
 * Paints pictures and embedded objects by filling their outline with the image. `drawInPlace`
 * decides whether anything is painted and sets the transform, then calls back for one or two
 * passes.
 */
import { ShapePainter } from '../../graphics/shape-painter'
import type { RendererBase } from '../../graphics/renderer-base'
import { imageLoader } from '../../images/image-loader'
import { CFillSpec, solidFillFromRgb, type CPictureFillSpec } from '../format/fills'
import { drawInPlace } from './draw-shape'
import type { CPictureShape } from './picture-shape'

/**
 * Keeps one fill per picture record, so that repeated drawing reuses it. The weak key lets an
 * entry go with its record.
 */
const fills = new WeakMap<Readonly<CPictureFillSpec>, Readonly<CFillSpec>>()

function fillOf(picture: Readonly<CPictureFillSpec>): Readonly<CFillSpec> {
  let fill = fills.get(picture)
  if (!fill) fills.set(picture, (fill = new CFillSpec({ fill: picture }).share()))
  return fill
}

/** Shown for an embedded object until its picture has come. */
const placeholder = solidFillFromRgb(230, 230, 230).calculate({}).share()

/** The picture lies over its own fill, as pictures can be transparent, and its line lies over both. */
export function drawPicture(picture: CPictureShape, renderer: RendererBase): void {
  const { blipFill } = picture.props
  // Without an image id nothing is painted, not even the fill or the line.
  if (!blipFill?.rasterImageId) return
  drawInPlace(picture, renderer, () => {
    const outline = picture.calculatedGeometry
    const isEmbedded = picture.kind === 'embeddedObject'
    const paint = (brush: CPictureShape['brush'], pen: CPictureShape['pen']): void =>
      new ShapePainter(renderer, picture, brush, pen, { resetsDash: true }).draw(outline)
    if (!isEmbedded) paint(picture.brush, undefined)
    // Embedded objects get neither their own fill nor a line. For renderers of kind `bounds` the
    // placeholder is never used.
    const isMissing = isEmbedded && renderer.kind !== 'bounds' && !imageLoader.findImage(blipFill.rasterImageId ?? '')
    paint(isMissing ? placeholder : fillOf(blipFill), isEmbedded ? undefined : picture.pen)
  })
}
