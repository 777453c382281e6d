/**
 * Scaled copies of pictures. Photos have far more pixels than the screen shows, and scaling them down again for every
 * frame would take longer than a frame.
 */
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'

/** Largest number of pixels of a picture that phones draw. */
const mostPixels = 16_000_000
/** Largest number of pixels of all copies together. Copies that haven't been used for the longest time are removed. */
const keptPixels = 24_000_000

interface Copy {
  readonly image: HTMLImageElement
  /** Number of times that width and height have been halved. */
  readonly halvings: number
  readonly canvas: HTMLCanvasElement
}

/** Copies from the least to the most recently used one. */
let copies: Copy[] = []
onResetEngine(() => (copies = []))

/**
 * Returns what to draw for a picture at a size in device pixels: the picture itself, or a copy with less than twice as
 * many pixels on each side.
 */
export function pictureAtSize(image: HTMLImageElement, width: number, height: number): CanvasImageSource {
  const { naturalWidth, naturalHeight } = image
  const factor = Math.min(naturalWidth / Math.abs(width), naturalHeight / Math.abs(height))
  const least = Math.ceil(Math.log2((naturalWidth * naturalHeight) / mostPixels) / 2)
  const halvings = Math.max(0, least, Math.floor(Math.log2(factor)))
  if (!Number.isFinite(halvings) || halvings === 0) return image
  const place = copies.findIndex(copy => copy.image === image && copy.halvings === halvings)
  const [known] = place < 0 ? [] : copies.splice(place, 1)
  const copy = known ?? makeCopy(image, halvings)
  if (!copy) return image
  copies.push(copy)
  return copy.canvas
}

function makeCopy(image: HTMLImageElement, halvings: number): Copy | undefined {
  const scale = 2 ** -halvings
  const width = Math.max(1, Math.round(image.naturalWidth * scale))
  const height = Math.max(1, Math.round(image.naturalHeight * scale))
  const canvas = platform.createCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) return undefined
  context.imageSmoothingQuality = 'high'
  context.drawImage(image, 0, 0, width, height)
  let free = keptPixels - width * height
  const kept = copies.toReversed().filter(({ canvas: other }) => (free -= other.width * other.height) >= 0)
  copies = kept.reverse()
  return { image, halvings, canvas }
}
