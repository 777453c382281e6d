import { CColorModifierList, type Hsl, rgbToHsl } from './color-modifiers'
import type { RGBA } from './rgba'

/** A lighter or darker variation of a palette colour. */
export interface ColorVariation {
  /** Share of the colour's lightness that is kept, in percent. */
  readonly mod: number
  /** Lightness that is added, in percent. */
  readonly off: number
}

const variations = (...rows: readonly (readonly [mod: number, off?: number])[]): readonly ColorVariation[] =>
  rows.map(([mod, off = 0]) => ({ mod, off }))

const ofWhite = variations([95], [85], [75], [65], [50])
const ofBlack = variations([50, 50], [65, 35], [75, 25], [85, 15], [95, 5])
const ofDark = variations([10, 90], [25, 75], [50, 50], [75, 25], [90, 10])
const ofLight = variations([90], [75], [50], [25], [10])
const ofOthers = variations([20, 80], [40, 60], [60, 40], [75], [50])

/** Returns the five variations of a colour that the palette offers. */
export function colorVariations({ R, G, B }: Readonly<RGBA>): readonly ColorVariation[] {
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(R, G, B, hsl)
  const lightness = hsl[2] / 255
  if (lightness === 1) return ofWhite
  if (lightness === 0) return ofBlack
  return lightness < 0.2 ? ofDark : lightness > 0.8 ? ofLight : ofOthers
}

/** Returns the modifiers for a variation in presentations, charts and drawings on sheets. */
export function drawingMods({ mod, off }: ColorVariation): CColorModifierList {
  const lightnessModifier = ['lumMod', mod * 1000] as const
  return off === 0
    ? CColorModifierList.of(lightnessModifier)
    : CColorModifierList.of(lightnessModifier, ['lumOff', off * 1000])
}

/** Returns the modifiers for a variation in word-processing text. */
export function wordMods({ mod, off }: ColorVariation): CColorModifierList {
  return CColorModifierList.of([off === 0 ? 'wordShade' : 'wordTint', Math.round((255 * mod) / 100)])
}

/** Returns the tint for a variation in cells, from -1 (black) to 1 (white). */
export function sheetTint({ mod, off }: ColorVariation): number {
  return (off === 0 ? mod - 100 : off) / 100
}
