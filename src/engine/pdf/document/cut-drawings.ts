/** Converts covered drawings to pictures without the covered parts. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import type { CPictureFillSpec } from '../../common/drawing/format/fills'
import type { DrawingFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { replaceImageIds } from '../../common/drawing/objects/picture/image-ids'
import { renderToTexture } from '../../common/drawing/objects/picture/render-to-texture'
import { copyDrawings } from '../../common/drawing/objects/shape/connector-ties'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { imageLoader } from '../../common/images/image-loader'
import { keepPictureData } from '../../common/images/user-pictures'
import { isPhotoName, photoQuality } from '../module/pdf-content'
import type { PdfPageObject } from './page-object'

interface CutDrawing {
  /** Copy of the drawing, or a picture of it. It is on no page yet. */
  readonly picture: GraphicObjectBase
  readonly frame: DrawingFrame
  readonly level: number | undefined
}

/** Areas to be cut out, in points of the page. They are opaque in photos, and have this CSS colour there. */
interface CutAreas {
  readonly quads: readonly (readonly number[])[]
  readonly color: string
}

interface Cut extends Omit<CutDrawing, 'picture' | 'level'> {
  /** Id of the picture without the covered parts. */
  readonly id: string | undefined
  create(id: string): GraphicObjectBase
}

export async function cutDrawings(objects: readonly PdfPageObject[], areas: CutAreas): Promise<readonly CutDrawing[]> {
  const cuts = objects.flatMap(({ drawing, level }) => {
    const cut = drawing && (cutPicture(drawing, areas) ?? cutTexture(drawing, areas))
    return cut?.id === undefined ? [] : [{ ...cut, id: cut.id, level }]
  })
  await new Promise<void>(done =>
    imageLoader.load(
      cuts.map(({ id }) => id),
      done,
    ),
  )
  return cuts.map(({ id, frame, level, create }) => ({ picture: create(id), frame, level }))
}

const rasterName = /\.(?:jpe?g|png|gif|bmp|webp)$/i

/** Cuts the areas out of the picture itself, which keeps its resolution. Returns undefined for all other drawings. */
function cutPicture(drawing: GraphicObjectBase, { quads, color }: CutAreas): Cut | undefined {
  const { blipFill } = drawing.props
  const { rasterImageId: id = '' } = blipFill ?? {}
  const image = imageLoader.findImage(id)
  const isWhole = drawing.kind === 'picture' && drawing.getGeometry()?.preset === 'rect'
  const toPicture = blipFill && image && isWhole && rasterName.test(id) && pixelsOf(drawing, blipFill, image)
  if (!toPicture) return undefined
  const canvas = platform.createCanvas(image.naturalWidth, image.naturalHeight)
  const context = canvas.getContext('2d')
  if (!context) return undefined
  context.drawImage(image, 0, 0)
  const isPhoto = isPhotoName(id)
  const { a, b, c, d, e, f } = toPicture
  context.setTransform(a, b, c, d, e, f)
  context.fillStyle = color
  if (!isPhoto) context.globalCompositeOperation = 'destination-out'
  fillQuads(context, quads)
  return {
    frame: drawing,
    id: keepPictureData(isPhoto ? canvas.toDataURL('image/jpeg', photoQuality) : canvas.toDataURL('image/png')),
    create(newId) {
      const [copy] = copyDrawings([drawing], { withPreviewImage: false })
      replaceImageIds(copy!, new Map([[id, newId]]))
      return copy!
    },
  }
}

/**
 * Returns the transform from mm of the page to pixels of the picture that fills a drawing. Returns undefined if the
 * picture is tiled or has margins.
 */
function pixelsOf(
  { invertTransform, extX, extY }: GraphicObjectBase,
  { srcRect, tile, stretch }: Readonly<CPictureFillSpec>,
  { naturalWidth, naturalHeight }: HTMLImageElement,
): Matrix2D | undefined {
  if (tile || stretch?.fillRect || !(naturalWidth > 0 && naturalHeight > 0)) return undefined
  const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {}
  const [across, down] = [naturalWidth / 100, naturalHeight / 100]
  return invertTransform
    ?.copy()
    .scale(((r - l) * across) / extX, ((b - t) * down) / extY)
    .translate(l * across, t * down)
}

/** Resolution of the pictures that replace shapes, tables and the like: 300 dots per inch. */
const pixelsPerMm = 300 / 25.4

function cutTexture(drawing: GraphicObjectBase, { quads }: CutAreas): Cut | undefined {
  const texture = renderToTexture(drawing, { scale: pixelsPerMm })
  const context = texture?.canvas.getContext('2d')
  if (!texture || !context) return undefined
  const { canvas, x, y } = texture
  context.setTransform(pixelsPerMm, 0, 0, pixelsPerMm, -x * pixelsPerMm, -y * pixelsPerMm)
  context.globalCompositeOperation = 'destination-out'
  fillQuads(context, quads)
  const [extX, extY] = [canvas.width / pixelsPerMm, canvas.height / pixelsPerMm]
  return {
    frame: { x, y, extX, extY, rot: 0, flipH: false, flipV: false },
    id: keepPictureData(canvas.toDataURL('image/png')),
    create: id => createPicture(id, extX, extY),
  }
}

/** Fills areas, which are in points. The units of the canvas are mm. */
function fillQuads(context: CanvasRenderingContext2D, quads: CutAreas['quads']): void {
  for (const quad of quads) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = quad.map(
      length => length * millimetresPerPoint,
    )
    context.beginPath()
    context.moveTo(x1, y1)
    context.lineTo(x2, y2)
    context.lineTo(x4, y4)
    context.lineTo(x3, y3)
    context.fill()
  }
}
