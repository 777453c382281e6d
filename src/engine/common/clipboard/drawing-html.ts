/** Converts copied drawings to HTML for other programs. */
import { decodeBase64 } from '../base/base64'
import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import type { RGBA } from '../drawing/format/rgba'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { getColorBehindText } from '../drawing/objects/shape/shape-appearance'
import { renderDrawingToPicture } from '../graphics/drawing-picture'
import { imageAddress } from '../images/image-addresses'
import { fillColor, isLight } from '../../word/text/drawing/text-colors'
import type { CDrawingExtent } from '../../word/text/floating/paragraph-drawing'
import { CopyHtmlElement } from './copy-html-element'
import { colorToCss } from './css-text'

/** Largest length of a picture's data, in characters. The clipboards of phones have no room for more. */
const longestPicture = 150_000
/** Largest length of the data of all pictures together, in characters. */
const roomForPictures = 300_000
const photoQuality = 0.8
/** Side length, in pixels, below which a picture isn't scaled down further, because it would show nothing any more. */
const smallestSide = 32

/** Returns the largest length of each picture's data, in characters, if `count` pictures must fit together. */
export function pictureLength(count: number): number {
  return Math.min(longestPicture, roomForPictures / count)
}

/**
 * Returns the colour of the dark slide behind a drawing without a fill. Its text is light, and couldn't be read on
 * paper.
 */
function darkColorBehind(drawing: GraphicObjectBase): Readonly<RGBA> | undefined {
  const { backgroundFill, colorContext = {} } = drawing.parent ?? {}
  if (!backgroundFill || drawing.kind === 'picture' || getColorBehindText(drawing)) return undefined
  const color = fillColor(backgroundFill, colorContext)
  return isLight(color) ? undefined : color
}

function paintBehind(canvas: HTMLCanvasElement, color: Readonly<RGBA>): void {
  const context = canvas.getContext('2d')
  if (!context) return
  context.resetTransform()
  context.globalCompositeOperation = 'destination-over'
  context.fillStyle = colorToCss(color)
  context.fillRect(0, 0, canvas.width, canvas.height)
}

/**
 * Returns the drawing as a picture that looks the same, including rotation, cropping and text. `Width` and `Height` are
 * in mm. By default, the picture is as large as on the page. Returns undefined if nothing is visible or the picture is
 * too large.
 */
export function drawingHtml(
  drawing: GraphicObjectBase,
  { Width, Height }: Partial<Readonly<CDrawingExtent>> = {},
  longest = longestPicture,
): CopyHtmlElement | undefined {
  const { canvas, bounds } = renderDrawingToPicture(renderer => drawing.draw(renderer)) ?? {}
  const background = darkColorBehind(drawing)
  if (canvas && background) paintBehind(canvas, background)
  const src = canvas && pictureData(canvas, longest)
  if (!src || !bounds) return undefined
  const pixels = (length: number | undefined, seen: number): string => {
    const side = length === undefined ? seen / platform.screen.pixelRatio : length / millimetresPerPixel
    return String(Math.max(1, Math.round(side)))
  }
  const [width, height] = [pixels(Width, bounds.r - bounds.x), pixels(Height, bounds.b - bounds.y)]
  return new CopyHtmlElement('img', { width, height, src })
}

/** Returns pictures of all drawings, in one line. */
export function drawingsToHtml(drawings: readonly GraphicObjectBase[]): string {
  const line = new CopyHtmlElement('p')
  for (const drawing of drawings) {
    drawing.recalculate()
    const picture = drawingHtml(drawing, {}, pictureLength(drawings.length))
    if (picture) line.append(picture)
  }
  return line.html
}

/**
 * Returns the address of each drawing's picture, for hosts that fetch copied pictures by themselves. The host can adapt
 * the addresses. Drawings without a picture give undefined.
 */
export function copiedPictureAddresses(drawings: readonly GraphicObjectBase[]): readonly (string | undefined)[] {
  const correct: unknown = Reflect.get(globalThis, 'NativeCorrectImageUrlOnCopy')
  return drawings.map(({ props }) => {
    const source = props.blipFill?.rasterImageId
    if (!source) return undefined
    return typeof correct === 'function' ? String(correct(source)) : imageAddress(source)
  })
}

/**
 * Returns the picture in the HTML as a PNG file, for programs that accept nothing else. Returns undefined unless there
 * is exactly one PNG picture.
 */
export function copiedPicture(html: string): readonly BlobPart[] | undefined {
  const [source, ...others] = Array.from(
    html.matchAll(/<img [^>]*src="data:image\/png;base64,([^"]*)"/g),
    ([, data]) => data,
  )
  const bytes = source === undefined || others.length > 0 ? undefined : decodeBase64(source)
  return bytes && [bytes]
}

function isTransparent(canvas: HTMLCanvasElement): boolean {
  const { data = [] } = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height) ?? {}
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha]! < 255) return true
  return false
}

/**
 * Returns a picture as a data URL of at most `longest` characters. If necessary, it is compressed as a photo, which
 * makes transparent parts white unless `keepsTransparency` is set, and scaled down. Returns undefined if it still
 * doesn't fit.
 */
export function pictureData(
  canvas: HTMLCanvasElement,
  longest: number,
  { keepsTransparency = false } = {},
): string | undefined {
  let data = canvas.toDataURL('image/png')
  let { width, height } = canvas
  const staysTransparent = keepsTransparency && data.length > longest && isTransparent(canvas)
  while (data.length > longest && Math.min(width, height) > smallestSide) {
    const smaller = platform.createCanvas(width, height)
    const context = smaller.getContext('2d')
    if (!context) return undefined
    if (!staysTransparent) {
      // The compressed format has no transparency.
      context.fillStyle = 'white'
      context.fillRect(0, 0, width, height)
    }
    context.drawImage(canvas, 0, 0, width, height)
    data = staysTransparent ? smaller.toDataURL('image/png') : smaller.toDataURL('image/jpeg', photoQuality)
    width = Math.ceil(width / 2)
    height = Math.ceil(height / 2)
  }
  return data.length > longest ? undefined : data
}
