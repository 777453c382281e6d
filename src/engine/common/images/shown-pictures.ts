/**
 * Copies of pictures at other sizes and in other colours. Photos have far more pixels than the screen shows, and
 * scaling them down again for every frame would take longer than a frame.
 */
import type { TwoColors } from '../graphics/renderer-base'
import { onCanvasesEmptied } from '../base/kept-canvases'
import { platform } from '../base/platform'

/** Largest number of pixels of a picture that phones draw. */
const mostPixels = 16_000_000
/** Largest number of pixels of all copies together. Copies that haven't been used for the longest time are removed. */
const keptPixels = 24_000_000

interface Copy {
  readonly image: HTMLImageElement
  /** Number of times that width and height have been halved. */
  readonly halvings: number
  /** Colours of the copy, as text. Empty if they are those of the picture. */
  readonly colors: string
  readonly canvas: HTMLCanvasElement
}

/** Copies from the least to the most recently used one. */
let copies: Copy[] = []
onCanvasesEmptied(() => (copies = []))

/**
 * Returns what to draw for a picture at a size in device pixels: the picture itself, or a copy that was halved as long
 * as it stayed large enough. Pictures that have too many pixels for phones, or are painted in two colours, always have
 * a copy.
 */
export function pictureAtSize(
  image: HTMLImageElement,
  width: number,
  height: number,
  colors?: TwoColors,
): HTMLImageElement | HTMLCanvasElement {
  const { naturalWidth, naturalHeight } = image
  const factor = Math.min(naturalWidth / Math.abs(width), naturalHeight / Math.abs(height))
  const least = Math.ceil(Math.log2((naturalWidth * naturalHeight) / mostPixels) / 2)
  const halvings = Math.max(0, least, Math.floor(Math.log2(factor)))
  if (!Number.isFinite(halvings) || (halvings === 0 && !colors)) return image
  const key = colors?.map(({ red, green, blue }) => [red, green, blue]).join() ?? ''
  const index = copies.findIndex(copy => copy.image === image && copy.halvings === halvings && copy.colors === key)
  const [known] = index < 0 ? [] : copies.splice(index, 1)
  const copy = known ?? makeCopy(image, halvings, key, colors)
  if (!copy) return image
  copies.push(copy)
  return copy.canvas
}

/** Returns what to draw for a picture in full size, or smaller if it has too many pixels for phones. */
export function largestPicture(image: HTMLImageElement): {
  readonly source: HTMLImageElement | HTMLCanvasElement
  /** Size in pixels. */
  readonly width: number
  readonly height: number
} {
  const { naturalWidth, naturalHeight } = image
  const source = pictureAtSize(image, naturalWidth, naturalHeight)
  if ('toDataURL' in source) return { source, width: source.width, height: source.height }
  return { source, width: naturalWidth, height: naturalHeight }
}

function makeCopy(image: HTMLImageElement, halvings: number, key: string, colors?: TwoColors): Copy | undefined {
  const scale = 2 ** -halvings
  const width = Math.max(1, Math.round(image.naturalWidth * scale))
  const height = Math.max(1, Math.round(image.naturalHeight * scale))
  const canvas = platform.createCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) return undefined
  context.imageSmoothingQuality = 'high'
  context.drawImage(image, 0, 0, width, height)
  if (colors) {
    replaceColors(context, colors)
    // The colours cover the whole canvas, also where the picture is transparent.
    context.globalCompositeOperation = 'destination-in'
    context.drawImage(image, 0, 0, width, height)
  }
  let free = keptPixels - width * height
  const keptCopies = copies.toReversed().filter(({ canvas: other }) => (free -= other.width * other.height) >= 0)
  copies = keptCopies.reverse()
  return { image, halvings, colors: key, canvas }
}

/**
 * Replaces the colours of a canvas by those between `dark` and `light`, according to their brightness. The canvas mixes
 * them itself, because its pixels can't be read if the picture comes from another site or from disk.
 */
function replaceColors(context: CanvasRenderingContext2D, [dark, light]: TwoColors): void {
  const { width, height } = context.canvas
  const paint = (operation: GlobalCompositeOperation, valueOf: (ofBlack: number, ofWhite: number) => number): void => {
    const [red, green, blue] = (['red', 'green', 'blue'] as const).map(part => valueOf(dark[part], light[part]))
    context.globalCompositeOperation = operation
    context.fillStyle = `rgb(${red},${green},${blue})`
    context.fillRect(0, 0, width, height)
  }
  paint('saturation', () => 0)
  // Now the canvas is grey. Where white becomes darker than black, the brightness is inverted.
  paint('difference', (ofBlack, ofWhite) => (ofWhite < ofBlack ? 255 : 0))
  paint('multiply', (ofBlack, ofWhite) => Math.abs(ofWhite - ofBlack))
  paint('lighter', Math.min)
}

/**
 * Returns the address of a copy of a picture in two colours, or undefined if the page may not read the pixels of the
 * picture.
 */
export function addressInColors(image: HTMLImageElement, colors: TwoColors): string | undefined {
  const copy = pictureAtSize(image, image.naturalWidth, image.naturalHeight, colors)
  try {
    return 'toDataURL' in copy ? copy.toDataURL() : undefined
  } catch {
    return undefined
  }
}
