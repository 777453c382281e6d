import { c_oZylFill, DrawingColorKind, ThemeColorSlot } from '../base/constants/drawing-codes'
import { schemeColor } from '../drawing/format/colors'
import { solidFill, type CFillSpec } from '../drawing/format/fills'

const { bg1, bg2, tx1, tx2, lt1, lt2, dk1, dk2 } = ThemeColorSlot
/** Colours that are swapped on dark slides, and the colours that they have on paper. */
const colorsOnPaper: ReadonlyMap<ThemeColorSlot | undefined, ThemeColorSlot> = new Map([
  [bg1, lt1],
  [bg2, lt2],
  [tx1, dk1],
  [tx2, dk2],
])

/** Returns the fill with the colour that it has on a light background, even if it is on a dark slide. */
export function asOnPaper(fill: Readonly<CFillSpec>): Readonly<CFillSpec> {
  const color = fill.fill?.type === c_oZylFill.FILL_TYPE_SOLID ? fill.fill.color : undefined
  const slot = color?.color?.type === DrawingColorKind.scheme ? colorsOnPaper.get(color.color.id) : undefined
  return slot === undefined ? fill : solidFill(schemeColor(slot, color?.mods))
}
