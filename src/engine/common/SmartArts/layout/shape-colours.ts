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

/** Returns the colour that the list gives a shape, or undefined if the colour of the style applies. */
export function getColorForShape(
  { list = [], meth = ColorMethod.repeat, hueDir = HueDirection.cw }: Readonly<CSmartArtColorList>,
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
  const [from, to] = [hslOf(first, context), hslOf(second, context)]
  // The hue always changes in the direction of `hueDir`, even if the other way is shorter.
  const clockwise = (to.hsl[0] - from.hsl[0] + wholeCircle) % wholeCircle
  const way = hueDir === HueDirection.cw ? clockwise : clockwise - wholeCircle
  const mixed: Hsl = [
    (from.hsl[0] + way * part + wholeCircle) % wholeCircle,
    from.hsl[1] + (to.hsl[1] - from.hsl[1]) * part,
    from.hsl[2] + (to.hsl[2] - from.hsl[2]) * part,
  ]
  const color = new RGBA()
  hslToRgb(mixed, color, true)
  return rgbColor(color.R, color.G, color.B)
}

function hslOf(color: Readonly<CDrawingColor>, context: ColorContext): { readonly hsl: Hsl } {
  const rgba = new RGBA()
  color.calculate(context, rgba)
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(rgba.R, rgba.G, rgba.B, hsl)
  return { hsl }
}
