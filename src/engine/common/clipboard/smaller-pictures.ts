import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'
import { dataAddressOf } from '../images/user-pictures'
import { pictureData } from './drawing-html'

/** Longest side of a copied photo, in pixels, if there is no room for all of it. */
const longestSide = 1280

/**
 * Returns the data address of a picture, scaled down to at most `longest` characters if it is longer. Transparent
 * pictures stay transparent. Returns undefined if the picture is only a link, or isn't loaded.
 */
export function smallerPicture(id: string, longest: number): string | undefined {
  const data = dataAddressOf(id)
  if (data === undefined || data.length <= longest) return data
  const image = imageLoader.findImage(id)
  if (!image?.naturalWidth || !image.naturalHeight) return undefined
  const scale = Math.min(1, longestSide / Math.max(image.naturalWidth, image.naturalHeight))
  const width = Math.ceil(image.naturalWidth * scale)
  const height = Math.ceil(image.naturalHeight * scale)
  const canvas = platform.createCanvas(width, height)
  canvas.getContext('2d')?.drawImage(image, 0, 0, width, height)
  return pictureData(canvas, longest, { keepsTransparency: true })
}
