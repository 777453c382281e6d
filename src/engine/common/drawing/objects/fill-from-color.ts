import type { CDrawingColor } from '../format/colors'
import { CFillSpec, CGradientFillSpec, CGradientStop, solidFill, solidFillFromRgb } from '../format/fills'

const opaque = 255
/** Value of the modifier "alpha" for an opaque colour. */
const wholeAlpha = 100_000

const alphaOf = (color: Readonly<CDrawingColor>): number => color.getMod('alpha')?.val ?? wholeAlpha

function withAlpha(color: Readonly<CDrawingColor>, alpha: number | undefined): CDrawingColor {
  const changed = color.copy()
  changed.mods = color.mods?.without('alpha')
  if (alpha !== undefined) changed.addMod('alpha', alpha)
  return changed
}

/**
 * Returns the fill that results from applying a colour to an old fill. Gradients keep the positions of their stops, and
 * transparency is kept. Without a colour, the result is opaque black.
 */
export function fillFromColor(
  color: Readonly<CDrawingColor> | undefined,
  oldFill: Readonly<CFillSpec> | undefined,
): CFillSpec {
  if (!color) return solidFillFromRgb(0, 0, 0)
  const old = oldFill?.fill
  if (old instanceof CGradientFillSpec) {
    const { gsLst = [], lin, path, rotWithShape } = old
    const stops = gsLst.map(stop => {
      const isSheer = stop.color.getMod('alpha') !== undefined
      const alpha = isSheer ? (alphaOf(color) * alphaOf(stop.color)) / wholeAlpha : color.getMod('alpha')?.val
      return new CGradientStop({ pos: stop.pos, color: withAlpha(color, alpha) })
    })
    return new CFillSpec({ fill: new CGradientFillSpec({ gsLst: stops, lin, path, rotWithShape }) })
  }
  const fill = solidFill(withAlpha(color, undefined))
  fill.transparent = (alphaOf(color) / wholeAlpha) * (oldFill?.transparent ?? opaque)
  return fill
}
