import { ThemeColorSlot } from '../../../common/base/constants/drawing-codes'
import {
  type ColorVariation,
  colorVariations,
  drawingMods,
  sheetTint,
} from '../../../common/drawing/format/color-variations'
import type { ThemeColors } from '../../../common/drawing/format/colors'
import { zyl_CColor } from '../../../common/drawing/format/interface-colors'
import { RGBA } from '../../../common/drawing/format/rgba'
import { type CellColor, CellThemeSlot, ThemeColor } from '../../format/cell-colors'

const { bg1, tx1, bg2, tx2, accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot
/** Slots of the palette, by the numbers that cells use for the colours of a theme. */
const slotOfCellTheme: Readonly<Partial<Record<number, ThemeColorSlot>>> = {
  [CellThemeSlot.lt1]: bg1,
  [CellThemeSlot.dk1]: tx1,
  [CellThemeSlot.lt2]: bg2,
  [CellThemeSlot.dk2]: tx2,
  [CellThemeSlot.accent1]: accent1,
  [CellThemeSlot.accent2]: accent2,
  [CellThemeSlot.accent3]: accent3,
  [CellThemeSlot.accent4]: accent4,
  [CellThemeSlot.accent5]: accent5,
  [CellThemeSlot.accent6]: accent6,
}

const unchanged: ColorVariation = { mod: 100, off: 0 }
/** Largest difference between equal tints, because files round them. */
const tintTolerance = 0.005

/**
 * Converts a cell's colour for the interface. If the palette contains it, the result refers to its slot there, so that
 * the interface can find it.
 */
export function toInterfaceColor(color: Readonly<CellColor> | undefined, theme: ThemeColors | undefined): zyl_CColor {
  if (!color) return Object.assign(new zyl_CColor(), { Auto: true })
  const shown = colorOf(color.getRgb(theme))
  const result = new zyl_CColor(shown.R, shown.G, shown.B)
  const slot = color instanceof ThemeColor ? slotOfCellTheme[color.theme ?? -1] : undefined
  if (!(color instanceof ThemeColor) || slot === undefined) return result
  const { theme: index, tint = 0 } = color
  const base = colorOf(new ThemeColor({ theme: index }).getRgb(theme))
  const variation = [unchanged, ...colorVariations(base)].find(
    offered => Math.abs(sheetTint(offered) - tint) < tintTolerance,
  )
  if (!variation) return result
  result.value = slot
  if (variation !== unchanged) result.mods = drawingMods(variation)
  return result
}

function colorOf(rgb: number): RGBA {
  return new RGBA(rgb >> 16, (rgb >> 8) & 0xff, rgb & 0xff)
}
