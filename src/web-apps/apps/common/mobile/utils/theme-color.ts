/** The colours of the screens' palettes, and the engine's colour objects that they stand for. */

import { createDefaultTheme } from '../../../../../engine/common/drawing/format/default-theme'
import { standardColors } from '../../../../../engine/common/drawing/format/color-variations'
import { themePalette, zyl_CColor } from '../../../../../engine/common/drawing/format/interface-colors'

export interface ThemeColorEntry {
  /** Six hex digits. */
  readonly color: string
  /** Place in the palette, from 1: the rows of ten lie one after another. */
  readonly effectId: number
  readonly effectValue: number
}

/** An entry of the theme, six hex digits, "transparent", or nothing. */
export type ColorValue = ThemeColorEntry | string | undefined

const hexOf = ({ r, g, b }: zyl_CColor) => ThemeColor.getHexColor(r, g, b)

let themeColors: readonly zyl_CColor[] | undefined
let standard: readonly string[] = standardColors.map(color => color.toString(16).padStart(6, '0'))

/** Until the engine sends the document's colours, those of the default theme. */
const currentThemeColors = () => (themeColors ??= themePalette({ theme: createDefaultTheme() }))

export const ThemeColor = {
  /** The engine's colours for the open document. */
  setColors(theme: readonly zyl_CColor[], standardOnes: readonly zyl_CColor[]): void {
    themeColors = theme
    standard = standardOnes.map(hexOf)
  },

  getEffectColors: (): readonly ThemeColorEntry[] =>
    currentThemeColors().map((color, index) => ({ color: hexOf(color), effectId: index + 1, effectValue: index + 1 })),

  getStandartColors: (): readonly string[] => standard,

  getHexColor: (r: number, g: number, b: number): string =>
    [r, g, b].map(channel => Math.round(channel).toString(16).padStart(2, '0')).join(''),

  /** A theme entry follows the theme; one whose colour and place do not belong together is a plain colour. */
  getRgbColor(value: ThemeColorEntry | string): zyl_CColor {
    const hex = (typeof value === 'string' ? value : value.color).replace('#', '')
    const ofTheme = typeof value === 'string' ? undefined : currentThemeColors()[value.effectId - 1]
    if (ofTheme && hexOf(ofTheme) === hex.toLowerCase()) return ofTheme
    const [r, g, b] = [0, 2, 4].map(start => Number.parseInt(hex.slice(start, start + 2), 16) || 0)
    return new zyl_CColor(r, g, b)
  },

  /** The theme entry of that colour, if there is one; else the value as it is. */
  colorValue2EffectId(value: ColorValue): ColorValue {
    if (typeof value !== 'string') return value
    const hex = value.replace('#', '').toLowerCase()
    return ThemeColor.getEffectColors().find(entry => entry.color === hex) ?? value
  },
}

/** Readable on white. */
const userColors = [
  0xb3261e, 0x9c4a00, 0x7a5900, 0x4c6300, 0x1f6b2c, 0x00695c, 0x00638a, 0x2b5797, 0x4b4fa8, 0x6f43a0, 0x8e3a83,
  0x9b3557,
]

/** The same colour for the same text, for a user whom the engine does not know. */
export function userColorFromText(text: string, asNumber: true): number
export function userColorFromText(text: string, asNumber?: false): string
export function userColorFromText(text: string, asNumber = false): number | string {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (hash * 31 + text.charCodeAt(index)) >>> 0
  const color = userColors[hash % userColors.length] ?? 0
  return asNumber ? color : `#${color.toString(16).padStart(6, '0')}`
}
