/** Converts covered drawings, texts and form entries to pictures without the covered parts. */
import { platform } from '../../common/base/platform'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import type { CPictureFillSpec } from '../../common/drawing/format/fills'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import type { DrawingFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { setBlipFill } from '../../common/drawing/objects/picture/picture-fill-changes'
import { renderToTexture, type TexturedDrawing } from '../../common/drawing/objects/picture/render-to-texture'
import { copyDrawings } from '../../common/drawing/objects/shape/connector-ties'
import { imageLoader } from '../../common/images/image-loader'
import { largestPicture } from '../../common/images/shown-pictures'
import { keepPictureData } from '../../common/images/user-pictures'
import type { Quad } from '../file/text-selection'
import { isPhotoName, photoQuality } from '../module/pdf-content'
import { boxOf, cutOut, fillQuads, paintOf, pixelsPerMm } from './object-pixels'
import type { PdfPageObject } from './page-object'

interface CutDrawing {
  /** Copy of the drawing, or a picture of it. It is on no page yet. */
  readonly picture: GraphicObjectBase
  readonly frame: DrawingFrame
  /** Level in the stack of the page. Undefined if the picture belongs on top, where form fields are. */
  readonly level: number | undefined
}

/** Areas to be cut out. */
interface CutAreas {
  /** Corners of each area, in points of the page. */
  readonly quads: readonly Quad[]
  /** CSS colour of the areas in photos, which can't be transparent. */
  readonly color: string
}

interface Cut {
  readonly frame: DrawingFrame
  /** Id of the picture without the covered parts. Undefined if there was no memory to create it. */
  readonly id: string | undefined
  create(id: string): GraphicObjectBase
}

/** Returns what remains of the objects. Nothing remains of those without text, except for drawings. */
export async function cutDrawings(objects: readonly PdfPageObject[], areas: CutAreas): Promise<readonly CutDrawing[]> {
  await loadPictures(objects)
  const cuts = objects.flatMap(object => {
    const { drawing, layer, level } = object
    const look = lookOf(object)
    const cut = look && ((drawing && cutPicture(drawing, areas)) ?? cutTexture(look, areas))
    return cut?.id === undefined ? [] : [{ ...cut, id: cut.id, level: layer === 'fields' ? undefined : level }]
  })
  await new Promise<void>(done =>
    imageLoader.load(
      cuts.map(({ id }) => id),
      done,
    ),
  )
  return cuts.map(({ id, frame, level, create }) => ({ picture: create(id), frame, level }))
}

/** Returns how an object looks, or undefined if nothing of it may remain. */
function lookOf(object: PdfPageObject): TexturedDrawing | undefined {
  if (object.layer === 'drawings') return object.drawing
  const isVisible = object.isShown?.('screen') !== false && object.isShown?.('print') !== false
  if (object.shownText === undefined || !isVisible) return undefined
  return { bounds: boxOf(object), draw: renderer => object.drawWhole?.(renderer) }
}

/**
 * Loads the pictures in drawings. They are missing while a drawing is unchanged, because the picture of its page shows
 * it then.
 */
async function loadPictures(objects: readonly PdfPageObject[]): Promise<void> {
  for (const look of objects.map(lookOf)) if (look) renderToTexture(look, { scale: 1 })
  await imageLoader.pending
}

const rasterName = /\.(?:jpe?g|png|gif|bmp|webp)$/i

/**
 * Cuts the areas and the cropped parts out of the picture itself, which keeps its resolution. Returns undefined for all
 * other drawings.
 */
function cutPicture(drawing: GraphicObjectBase, { quads, color }: CutAreas): Cut | undefined {
  const { blipFill } = drawing.props
  const { rasterImageId: id = '' } = blipFill ?? {}
  const image = imageLoader.findImage(id)
  const isRectangular = drawing.kind === 'picture' && drawing.getGeometry()?.preset === 'rect'
  if (!blipFill || !image || !isRectangular || !rasterName.test(id)) return undefined
  const uncropped = largestPicture(image)
  const shown = shownPixels(blipFill, uncropped)
  if (!shown) return undefined
  const { left, top, width, height } = shown
  const canvas = platform.createCanvas(width, height)
  const context = canvas.getContext('2d')
  const toPicture = drawing.invertTransform?.copy().scale(width / drawing.extX, height / drawing.extY)
  if (!context || !toPicture) return undefined
  context.drawImage(uncropped.source, -left, -top)
  const isPhoto = isPhotoName(id)
  const { a, b, c, d, e, f } = toPicture
  context.setTransform(a, b, c, d, e, f)
  context.fillStyle = color
  if (!isPhoto) context.globalCompositeOperation = 'destination-out'
  fillQuads(context, quads)
  const newId = keepPictureData(isPhoto ? canvas.toDataURL('image/jpeg', photoQuality) : canvas.toDataURL('image/png'))
  // Without memory for the canvas, the address contains no picture.
  if (newId === undefined) return undefined
  return {
    frame: drawing,
    id: newId,
    create() {
      const copy = copyDrawings([drawing], { withPreviewImage: false })[0]!
      setBlipFill(copy, Object.assign(blipFill.copy(), { rasterImageId: newId, srcRect: undefined }))
      // Its name and description can tell what the picture showed.
      nonVisualFields.cNvPr.set(copy, new CNvCommonProps())
      return copy
    },
  }
}

/**
 * Returns the part of a picture that isn't cropped, in pixels. Returns undefined if the picture is tiled or has margins.
 */
function shownPixels(
  { srcRect, tile, stretch }: Readonly<CPictureFillSpec>,
  uncropped: { readonly width: number; readonly height: number },
): { readonly left: number; readonly top: number; readonly width: number; readonly height: number } | undefined {
  const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {}
  if (tile || stretch?.fillRect || Math.min(l, t, 100 - r, 100 - b) < 0) return undefined
  const [left, right] = [l, r].map(part => Math.round((part * uncropped.width) / 100)) as [number, number]
  const [top, bottom] = [t, b].map(part => Math.round((part * uncropped.height) / 100)) as [number, number]
  return right > left && bottom > top ? { left, top, width: right - left, height: bottom - top } : undefined
}

/** Cuts the areas out of a picture of the drawing. Returns undefined if nothing remains. */
function cutTexture(drawing: TexturedDrawing, { quads }: CutAreas): Cut | undefined {
  const texture = renderToTexture(drawing, { scale: pixelsPerMm })
  if (!texture) return undefined
  cutOut(texture, quads)
  if (paintOf(texture) === 0) return undefined
  const { canvas, x, y } = texture
  const [extX, extY] = [canvas.width / pixelsPerMm, canvas.height / pixelsPerMm]
  return {
    frame: { x, y, extX, extY, rot: 0, flipH: false, flipV: false },
    id: keepPictureData(canvas.toDataURL('image/png')),
    create: id => createPicture(id, extX, extY),
  }
}
