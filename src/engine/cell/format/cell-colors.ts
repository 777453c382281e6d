import { codeOfName, ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { double, int32 } from '../../common/base/records/records'
import { defaultColorMap } from '../../common/drawing/format/color-mapping'
import { hslToRgb, rgbToHsl, type Hsl } from '../../common/drawing/format/color-modifiers'
import { sheetTint } from '../../common/drawing/format/color-variations'
import type { ThemeColors } from '../../common/drawing/format/colors'
import { OneOf, variant } from '../../common/drawing/format/field-kinds'
import type { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { RGBA } from '../../common/drawing/format/rgba'
import { joinKeys } from './style-record'

/** Type code that is stored before the fields of a colour. */
export const CellColorType = { rgb: 1, theme: 2 } as const

/** Numbers by which cells refer to the colours of a theme. */
export const CellThemeSlot = {
  lt1: 0,
  dk1: 1,
  lt2: 2,
  dk2: 3,
  accent1: 4,
  accent2: 5,
  accent3: 6,
  accent4: 7,
  accent5: 8,
  accent6: 9,
  hlink: 10,
  folHlink: 11,
} as const
const themeSlots = Object.keys(CellThemeSlot).map(name => codeOfName(ThemeColorSlot, name))

/** Colour of a cell or of its text. `getRgb` returns it as 0xRRGGBB. */
export type CellColor = RgbColor | ThemeColor

export class RgbColor extends variant(CellColorType.rgb, { rgb: int32 }) {
  getRgb(): number {
    return this.rgb ?? 0
  }

  getKey(): string {
    return joinKeys([this.type, this.rgb])
  }
}

/**
 * Colour of the theme. `theme` is a `CellThemeSlot`. `tint` ranges from -1 (black) to 1 (white), and is undefined for
 * the unchanged colour.
 */
export class ThemeColor extends variant(CellColorType.theme, { theme: int32, tint: double }) {
  /** Returns the colour as 0xRRGGBB. It is black if there is no theme or the theme doesn't have the colour. */
  getRgb(theme: ThemeColors | undefined): number {
    const slot = themeSlots[this.theme ?? -1]
    const color = slot === undefined ? undefined : theme?.getSlotColor(slot)
    return color === undefined ? 0 : tinted(color, this.tint ?? 0)
  }

  getKey(): string {
    return joinKeys([this.type, this.theme, this.tint])
  }
}

function tinted(color: Readonly<RGBA>, tint: number): number {
  if (tint === 0) return color.number
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(color.R, color.G, color.B, hsl)
  const lightness = hsl[2]
  hsl[2] = Math.trunc(tint < 0 ? lightness * (1 + tint) : lightness * (1 - tint) + 255 * tint)
  const result = new RGBA()
  hslToRgb(hsl, result, true)
  return result.number
}

/** Converts a colour that the user has chosen. Colours of the theme, with their variations, remain theme colours. */
export function cellColorFromInterface({ r, g, b, value, mods }: zyl_CColor): CellColor {
  const slot = value === undefined ? undefined : (defaultColorMap.getSlot(value) ?? value)
  const theme = themeSlots.indexOf(slot)
  if (slot === undefined || theme < 0) return new RgbColor({ rgb: new RGBA(r, g, b).number })
  const mod = mods?.find('lumMod')?.val
  if (mod === undefined) return new ThemeColor({ theme })
  const off = mods?.find('lumOff')?.val ?? 0
  return new ThemeColor({ theme, tint: sheetTint({ mod: mod / 1000, off: off / 1000 }) })
}

/** Field of a record that contains a colour. Two different colours have nothing in common, not even equal fields. */
export const cellColor = new OneOf<CellColor>(() => undefined)
cellColor.register(RgbColor, ThemeColor)

export function areCellColorsEqual(a: Readonly<CellColor> | undefined, b: Readonly<CellColor> | undefined): boolean {
  return a === b || (a !== undefined && b !== undefined && cellColor.isSame(a, b))
}

const indexedColors = [
  0x000000, 0xffffff, 0xff0000, 0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff, 0x800000, 0x008000, 0x000080,
  0x808000, 0x800080, 0x008080, 0xc0c0c0, 0x808080, 0x9999ff, 0x993366, 0xffffcc, 0xccffff, 0x660066, 0xff8080,
  0x0066cc, 0xccccff, 0x000080, 0xff00ff, 0xffff00, 0x00ffff, 0x800080, 0x800000, 0x008080, 0x0000ff, 0x00ccff,
  0xccffff, 0xccffcc, 0xffff99, 0x99ccff, 0xff99cc, 0xcc99ff, 0xffcc99, 0x3366ff, 0x33cccc, 0x99cc00, 0xffcc00,
  0xff9900, 0xff6600, 0x666699, 0x969696, 0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399,
  0x333333,
]

/**
 * Returns a colour, as 0xRRGGBB, of the standard palette that older files refer to by number. The palette begins with
 * 8, and 0 to 7 mean the same colours as 8 to 15. Returns undefined for other numbers, including those of system
 * colours.
 */
export function indexedColor(index: number): number | undefined {
  return indexedColors[index >= 0 && index < 8 ? index : index - 8]
}
