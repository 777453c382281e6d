import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { emuPerMillimetre } from '../../../base/constants/units'
import { lazy } from '../../../base/lazy'
import type { RendererBase } from '../../../graphics/renderer-base'
import { imageLoader } from '../../../images/image-loader'
import { ShapePainter } from '../../../graphics/shape-painter'
import { CPictureFillSpec, type CRelativeRect, CFillSpec, solidFillFromRgb } from '../../format/fills'
import { normalizeAngle } from '../../format/rotation'
import type { Geometry } from '../../geometry/geometry'
import { presetGeometry } from '../../geometry/preset-geometries'
import { copyDrawingProps, type DrawingCopyOptions } from '../copy-options'
import { DrawingObjectDFH } from '../drawing-object-dfh'
import { drawingFields } from '../drawing-props'
import { GraphicObjectBase, type DrawingKind } from '../graphic-object-base'
import { setBlipFill } from './picture-fill-changes'
import { drawInPlace } from '../shape/draw-shape'
import { colorContextOf } from '../shape/shape-appearance'

/** Picture behind the text of every page. Sizes are in EMU, the rotation in radians. */
interface PictureWatermark {
  readonly type: 'image'
  readonly rotation: number
  readonly imageUrl: string | undefined
  readonly width: number
  readonly height: number
  /** Scale relative to the natural size, or -1 if the picture is fitted to the page or not loaded yet. */
  readonly scale: number
}

const box = lazy(() => presetGeometry('rect'))

/** Picture, sound or video. The latter two have a media record. `setBlipFill` changes the displayed picture. */
export class CPictureShape extends GraphicObjectBase {
  get kind(): DrawingKind {
    return 'picture'
  }

  get classNumber(): number {
    return DrawingObjectDFH.Picture
  }

  get canBeWatermark(): boolean {
    return true
  }

  override getGeometry(): Readonly<Geometry> {
    return super.getGeometry() ?? box()
  }

  /** Sets the visible part of the picture. */
  setSrcRect(rect: Readonly<CRelativeRect> | undefined): void {
    const fill = this.props.blipFill?.copy() ?? new CPictureFillSpec()
    fill.srcRect = rect
    setBlipFill(this, fill)
  }

  copy(options?: DrawingCopyOptions): CPictureShape {
    const copy = new CPictureShape()
    copyDrawingProps(this, copy, options)
    return copy
  }

  /** Copies this picture to a new picture of a PDF page. */
  convertToPdfImage<Image extends CPictureShape>(image: Image): Image {
    copyDrawingProps(this, image, { withPreviewImage: false })
    drawingFields.deleted.put(image, false)
    return image
  }

  getWatermarkProps(): PictureWatermark {
    const { rot, extX, extY } = this
    const imageUrl = this.props.blipFill?.rasterImageId
    return {
      type: 'image',
      rotation: normalizeAngle(rot),
      imageUrl,
      width: Math.round(extX * emuPerMillimetre),
      height: Math.round(extY * emuPerMillimetre),
      scale: this.getWatermarkScale(imageUrl),
    }
  }

  private getWatermarkScale(imageUrl = ''): number {
    const { extX, extY, parent } = this
    const natural = imageLoader.getNaturalSize(imageUrl)
    if (!natural) return fittedScale
    const isInProportion = Math.abs(extX / extY - natural.width / natural.height) <= 0.01
    const spansPage = Math.abs((parent?.sectionWidth ?? Infinity) - extX) <= 1
    return isInProportion && spansPage ? fittedScale : Math.floor((extX / natural.width) * 100 + 0.5) / 100
  }

  draw(renderer: RendererBase): void {
    drawPicture(this, renderer)
  }
}

const fittedScale = -1

registerObjectClass(DrawingObjectDFH.Picture, id => new CPictureShape(id))

const fills = new WeakMap<Readonly<CPictureFillSpec>, Readonly<CFillSpec>>()

/**
 * Returns a fill that shows a picture in a drawing. Colours in the effects of the picture are those of the drawing's
 * theme.
 */
export function fillOf(picture: Readonly<CPictureFillSpec>, drawing: GraphicObjectBase): Readonly<CFillSpec> {
  let fill = fills.get(picture)
  if (!fill) fills.set(picture, (fill = new CFillSpec({ fill: picture }).share()))
  return picture.effects ? fill.calculate(colorContextOf(drawing)) : fill
}

/** Fill of an embedded object until its picture has been loaded. */
const placeholder = solidFillFromRgb(230, 230, 230).calculate({}).share()

/** Draws a picture on top of its own fill, because pictures can be transparent, and its line on top of both. */
function drawPicture(picture: CPictureShape, renderer: RendererBase): void {
  const { blipFill } = picture.props
  drawInPlace(picture, renderer, () => {
    const outline = picture.calculatedGeometry
    const isEmbedded = picture.kind === 'embeddedObject'
    const paint = (brush: CPictureShape['brush'], pen: CPictureShape['pen']): void =>
      new ShapePainter(renderer, picture, brush, pen).draw(outline)
    if (!isEmbedded) paint(picture.brush, undefined)
    const isMissing = isEmbedded && renderer.kind !== 'bounds' && !imageLoader.findImage(blipFill?.rasterImageId ?? '')
    paint(isMissing ? placeholder : blipFill && fillOf(blipFill, picture), isEmbedded ? undefined : picture.pen)
  })
}
