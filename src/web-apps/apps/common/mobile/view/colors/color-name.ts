import { type Hsl, rgbToHsl } from '../../../../../../engine/common/drawing/format/color-modifiers'

/** Greatest hue of each colour, in degrees. Red is also what follows the last one. */
const hues = [
  [15, 'red'],
  [48, 'orange'],
  [66, 'yellow'],
  [160, 'green'],
  [195, 'turquoise'],
  [250, 'blue'],
  [300, 'purple'],
  [345, 'pink'],
] as const

/** Greatest lightness of each shade, from 0 to 1. */
const shades = [
  [0.2, 'veryDark'],
  [0.4, 'dark'],
  [0.7, undefined],
  [0.85, 'light'],
  [1, 'veryLight'],
] as const

/** Smallest difference between the channels of a colour that isn't grey, from 0 to 255. */
const leastChroma = 16

/**
 * Returns a colour in words, such as "dark blue", for people who can't see it. `color` has six hex digits, and `text`
 * returns the text of a hue or a shade.
 */
export function nameOfColor(color: string, text: (key: string) => string): string {
  const rgb = Number.parseInt(color, 16)
  const [red, green, blue] = [rgb >> 16, (rgb >> 8) & 255, rgb & 255]
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(red, green, blue, hsl)
  const degrees = (hsl[0] / 255) * 360
  const lightness = hsl[2] / 255
  const isGray = Math.max(red, green, blue) - Math.min(red, green, blue) < leastChroma
  if (isGray && lightness < 0.02) return text('black')
  if (isGray && lightness > 0.98) return text('white')
  const name = text(isGray ? 'gray' : (hues.find(([end]) => degrees <= end)?.[1] ?? 'red'))
  const shade = shades.find(([end]) => lightness <= end)?.[1]
  return shade ? text(shade).replace('{0}', name) : name
}
