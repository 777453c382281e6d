import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'
import { pictureAtSize } from '../images/shown-pictures'
import { dataAddressOf } from '../images/user-pictures'
import { pictureData } from './drawing-html'

/** Number of pixels for each character of a picture's data that hardly any photo exceeds, so no more are tried. */
const pixelsPerCharacter = 8
/** Longest side, in pixels, of a picture that always fits. It shows little more than the colours. */
const smallestSide = 8

/**
 * Returns the largest length of each picture's data, in characters, with which all pictures fit into `room`. Large
 * pictures share what small ones leave.
 */
export function lengthThatFits(ids: ReadonlySet<string>, room: number): number {
  const lengths = Array.from(ids, id => dataAddressOf(id)?.length ?? 0).toSorted((one, other) => one - other)
  let left = room
  for (const [index, length] of lengths.entries()) {
    const share = left / (lengths.length - index)
    if (length > share) return share
    left -= length
  }
  return room
}

/**
 * Returns the data address of a picture, scaled down to about `longest` characters if it is longer. Transparent pictures
 * stay transparent. Returns undefined if the picture is only a link, or isn't loaded.
 */
export function smallerPicture(id: string, longest: number): string | undefined {
  const data = dataAddressOf(id)
  if (data === undefined || data.length <= longest) return data
  const image = imageLoader.findImage(id)
  if (!image?.naturalWidth || !image.naturalHeight) return undefined
  const { naturalWidth: width, naturalHeight: height } = image
  const paint = (scale: number): HTMLCanvasElement => {
    const [shownWidth, shownHeight] = [Math.ceil(width * scale), Math.ceil(height * scale)]
    const canvas = platform.createCanvas(shownWidth, shownHeight)
    const source = pictureAtSize(image, shownWidth, shownHeight)
    canvas.getContext('2d')?.drawImage(source, 0, 0, shownWidth, shownHeight)
    return canvas
  }
  const canvas = paint(Math.min(1, Math.sqrt((longest * pixelsPerCharacter) / (width * height))))
  const scaled = pictureData(canvas, longest, { keepsTransparency: true })
  return scaled ?? paint(Math.min(1, smallestSide / Math.max(width, height))).toDataURL('image/png')
}
