import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { lazy } from '../../base/lazy'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { drawingMods, type ColorVariation } from '../../drawing/format/color-variations'
import { schemeColor, type CDrawingColor } from '../../drawing/format/colors'
import { CChartColors, ColorMethod } from './style-definition'

const { accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot

/** Variations of a colour: how much of its lightness is kept, and how much is added, in per cent. */
const variations: readonly ColorVariation[] = [
  { mod: 60, off: 0 },
  { mod: 80, off: 20 },
  { mod: 80, off: 0 },
  { mod: 60, off: 40 },
  { mod: 50, off: 0 },
  { mod: 70, off: 30 },
  { mod: 70, off: 0 },
  { mod: 50, off: 50 },
]

/** The accent colours of the theme, followed by all of them in other shades. */
export const defaultColors = lazy(() =>
  new CChartColors({
    id: 10,
    method: ColorMethod.cycle,
    colors: [accent1, accent2, accent3, accent4, accent5, accent6].map(slot => schemeColor(slot)),
    variations: [new CColorModifierList(), ...variations.map(drawingMods)],
  }).share(),
)

function changed(color: Readonly<CDrawingColor>, mods: Readonly<CColorModifierList> | undefined): CDrawingColor {
  const result = color.copy()
  if (mods?.mods) result.mods = (color.mods ?? new CColorModifierList()).with(...mods.mods)
  return result
}

/**
 * Returns the change that turns a colour into one of its shades. `lightness` is 0 for half as light, 0.5 for the colour
 * itself, and 1 for halfway to white.
 */
function shade(lightness: number): CColorModifierList {
  const off = Math.max(0, Math.round(100 * lightness) - 50)
  return drawingMods({ mod: lightness <= 0.5 ? 50 + Math.round(100 * lightness) : 100 - off, off })
}

/** Returns the colour of the series or point with this index, out of `count`. */
export function colorAt(
  { method = ColorMethod.cycle, colors = [], variations: shades = [] }: Readonly<CChartColors>,
  index: number,
  count: number,
): Readonly<CDrawingColor> {
  const [first = schemeColor(accent1)] = colors
  if (method === ColorMethod.cycle) {
    const round = Math.floor(index / Math.max(colors.length, 1))
    return changed(colors[index % colors.length] ?? first, shades[round % Math.max(shades.length, 1)])
  }
  const lightness = count > 1 ? Math.min(index / (count - 1), 1) : 0.5
  const { acrossLinear, acrossLinearReversed, withinLinearReversed } = ColorMethod
  const isAcross = method === acrossLinear || method === acrossLinearReversed
  const isReversed = method === acrossLinearReversed || method === withinLinearReversed
  const color = isAcross ? (colors[index % colors.length] ?? first) : first
  return changed(color, shade(isReversed ? 1 - lightness : lightness))
}

const lists = new WeakMap<Readonly<CChartColors>, readonly Readonly<CDrawingColor>[]>()

/**
 * Returns the colours of `count` series or points. The last list is kept, because each series or point needs it in
 * turn.
 */
export function colorsFor(colors: Readonly<CChartColors>, count: number): readonly Readonly<CDrawingColor>[] {
  const known = lists.get(colors)
  if (known?.length === count) return known
  const list = Array.from({ length: count }, (_, index) => colorAt(colors, index, count).share())
  lists.set(colors, list)
  return list
}
