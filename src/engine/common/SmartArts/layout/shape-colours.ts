import { CDrawingColor, rgbColor, type ColorContext } from '../../drawing/format/colors'
import { hslToRgb, rgbToHsl, type Hsl } from '../../drawing/format/color-modifiers'
import { RGBA } from '../../drawing/format/rgba'
import { ColorMethod, HueDirection } from '../model/codes'
import type { CSmartArtColorList } from '../model/colours'

/** Index of a shape among all `count` shapes with the same style label, from 0. */
export interface LabelPlace {
  readonly index: number
  readonly count: number
}

const wholeCircle = 255
/** Largest difference between hues that count as equal, because tints and shades of a colour have rounding errors. */
const sameHue = 6
const wholeAlpha = 100_000

/** Returns the colour that the list gives a shape, or undefined if the colour of the style applies. */
export function getColorForShape(
  { list = [], meth = ColorMethod.span, hueDir = HueDirection.cw }: Readonly<CSmartArtColorList>,
  place: LabelPlace | undefined,
  context: ColorContext,
): Readonly<CDrawingColor> | undefined {
  const [first, second] = list
  if (!place || !first) return undefined
  const { index, count } = place
  if (meth === ColorMethod.repeat || !second) return list[index % list.length]
  const part =
    meth === ColorMethod.span
      ? count > 1
        ? index / (count - 1)
        : 0
      : 1 - Math.abs(1 - (2 * index) / Math.max(count, 1))
  const [from, to] = [partsOf(first, context), partsOf(second, context)]
  const mix = (start: number, end: number): number => start + (end - start) * part
  const mixed: Hsl = [
    (from.hsl[0] + hueDifference(from.hsl, to.hsl, hueDir) * part + wholeCircle) % wholeCircle,
    mix(from.hsl[1], to.hsl[1]),
    mix(from.hsl[2], to.hsl[2]),
  ]
  const rgba = new RGBA()
  hslToRgb(mixed, rgba, true)
  const color = rgbColor(rgba.R, rgba.G, rgba.B)
  const alpha = mix(from.alpha, to.alpha)
  if (alpha < 1) color.addMod('alpha', Math.round(alpha * wholeAlpha))
  return color
}

/**
 * Returns how far the hue changes between two colours. It always changes in the direction of `hueDir`, even if the
 * other way is shorter, unless both hues are equal.
 */
function hueDifference([from]: Hsl, [to]: Hsl, hueDir: HueDirection): number {
  const clockwise = (to - from + wholeCircle) % wholeCircle
  const counterclockwise = clockwise - wholeCircle
  if (clockwise < sameHue) return clockwise
  return hueDir === HueDirection.ccw || -counterclockwise < sameHue ? counterclockwise : clockwise
}

/** Returns the components of a painted colour. Alpha is from 0 to 1. */
function partsOf(color: Readonly<CDrawingColor>, context: ColorContext): { readonly hsl: Hsl; readonly alpha: number } {
  const rgba = new RGBA()
  color.calculate(context, rgba)
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(rgba.R, rgba.G, rgba.B, hsl)
  return { hsl, alpha: rgba.A / 255 }
}
