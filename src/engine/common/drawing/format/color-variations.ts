import { CColorModifierList, type Hsl, rgbToHsl } from './color-modifiers'
import type { RGBA } from './rgba'

/** A lighter or darker variation of a palette colour: how much of its lightness stays, and what is added, in per cent. */
export interface ColorVariation {
  readonly mod: number
  readonly off: number
}

const variations = (...rows: readonly (readonly [mod: number, off?: number])[]): readonly ColorVariation[] =>
  rows.map(([mod, off = 0]) => ({ mod, off }))

const ofWhite = variations([95], [85], [75], [65], [50])
const ofBlack = variations([50, 50], [65, 35], [75, 25], [85, 15], [95, 5])
const ofDark = variations([10, 90], [25, 75], [50, 50], [75, 25], [90, 10])
const ofLight = variations([90], [75], [50], [25], [10])
const ofOthers = variations([20, 80], [40, 60], [60, 40], [75], [50])

/** The five variations that the palette offers of a colour. */
export function colorVariations({ R, G, B }: Readonly<RGBA>): readonly ColorVariation[] {
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(R, G, B, hsl)
  const lightness = hsl[2] / 255
  if (lightness === 1) return ofWhite
  if (lightness === 0) return ofBlack
  return lightness < 0.2 ? ofDark : lightness > 0.8 ? ofLight : ofOthers
}

/** As presentations, spreadsheets' drawings and charts have it. */
export function drawingMods({ mod, off }: ColorVariation): CColorModifierList {
  const kept = ['lumMod', mod * 1000] as const
  return off === 0 ? CColorModifierList.of(kept) : CColorModifierList.of(kept, ['lumOff', off * 1000])
}

/** As word-processing text has it. */
export function wordMods({ mod, off }: ColorVariation): CColorModifierList {
  return CColorModifierList.of([off === 0 ? 'wordShade' : 'wordTint', Math.round((255 * mod) / 100)])
}

/** As cells have it: from -1, black, to 1, white. */
export function sheetTint({ mod, off }: ColorVariation): number {
  return (off === 0 ? mod - 100 : off) / 100
}
