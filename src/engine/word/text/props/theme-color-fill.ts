import { ThemeColorSlot } from '../../../common/base/constants/drawing-codes'
import { CColorModifierList } from '../../../common/drawing/format/color-modifiers'
import { schemeColor } from '../../../common/drawing/format/colors'
import { solidFill, type CFillSpec } from '../../../common/drawing/format/fills'

const { accent1, accent2, accent3, accent4, accent5, accent6, bg1, bg2, dk1, dk2 } = ThemeColorSlot
const { folHlink, hlink, lt1, lt2, tx1, tx2 } = ThemeColorSlot

/** Theme colours as text documents name them. Each value except `none` is the number of the colour's slot. */
export const WordThemeColor = {
  accent1,
  accent2,
  accent3,
  accent4,
  accent5,
  accent6,
  background1: bg1,
  background2: bg2,
  dark1: dk1,
  dark2: dk2,
  followedHyperlink: folHlink,
  hyperlink: hlink,
  light1: lt1,
  light2: lt2,
  none: ThemeColorSlot.phClr,
  text1: tx1,
  text2: tx2,
} as const
export type WordThemeColor = (typeof WordThemeColor)[keyof typeof WordThemeColor]

/**
 * Returns the fill for a theme colour, lightened by `tint` or darkened by `shade`, each from 0 to 255. Undefined for
 * `none`.
 */
export function themeColorFill(
  color: WordThemeColor | undefined,
  tint?: number | null,
  shade?: number | null,
): CFillSpec | undefined {
  if (color === undefined || color === WordThemeColor.none) return undefined
  const mods: [name: string, value: number][] = []
  if (typeof tint === 'number') mods.push(['wordTint', tint])
  if (typeof shade === 'number') mods.push(['wordShade', shade])
  return solidFill(schemeColor(color, mods.length > 0 ? CColorModifierList.of(...mods) : undefined))
}
