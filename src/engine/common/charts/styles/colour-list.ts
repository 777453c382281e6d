import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { lazy } from '../../base/lazy'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { drawingMods, type ColorVariation } from '../../drawing/format/color-variations'
import { schemeColor, type CDrawingColor } from '../../drawing/format/colors'
import { CChartColors, ColorMethod } from './style-definition'

const { accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot

/** In per cent: how much of the lightness stays, and what is added. */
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

/** The accents of the theme, then all of them again in other shades. */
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

/** From half of the lightness, 0, through the colour itself to halfway to white, 1. */
function shade(place: number): CColorModifierList {
  const off = Math.max(0, Math.round(100 * place) - 50)
  return drawingMods({ mod: place <= 0.5 ? 50 + Math.round(100 * place) : 100 - off, off })
}

/** The colour of one of `count` places. */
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
  const place = count > 1 ? Math.min(index / (count - 1), 1) : 0.5
  const { acrossLinear, acrossLinearReversed, withinLinearReversed } = ColorMethod
  const isAcross = method === acrossLinear || method === acrossLinearReversed
  const isReversed = method === acrossLinearReversed || method === withinLinearReversed
  const color = isAcross ? (colors[index % colors.length] ?? first) : first
  return changed(color, shade(isReversed ? 1 - place : place))
}

const lists = new WeakMap<Readonly<CChartColors>, readonly Readonly<CDrawingColor>[]>()

/** Those of `count` series or points. Each of them asks in turn, so the last list is kept. */
export function colorsFor(colors: Readonly<CChartColors>, count: number): readonly Readonly<CDrawingColor>[] {
  const known = lists.get(colors)
  if (known?.length === count) return known
  const list = Array.from({ length: count }, (_, index) => colorAt(colors, index, count).share())
  lists.set(colors, list)
  return list
}
