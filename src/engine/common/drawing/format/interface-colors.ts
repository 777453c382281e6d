import { DrawingColorKind, ThemeColorSlot } from '../../base/constants/drawing-codes'
import type { CColorModifierList } from './color-modifiers'
import { colorVariations, drawingMods, type ColorVariation } from './color-variations'
import { rgbColor, schemeColor, type CDrawingColor, type ColorContext } from './colors'
import { RGBA } from './rgba'

/** A colour as the user interface displays and returns it. */
export class zyl_CColor {
  r: number
  g: number
  b: number
  a: number
  /** Whether the colour is chosen automatically to suit the background. */
  Auto = false
  /** Theme colour that this colour follows, or undefined if it doesn't follow the theme. */
  value: ThemeColorSlot | undefined
  /** Modifiers of the theme colour. */
  mods: CColorModifierList | undefined

  constructor(red = 0, green = 0, blue = 0, alpha = 255) {
    this.r = red
    this.g = green
    this.b = blue
    this.a = alpha
  }

  get type(): DrawingColorKind {
    return this.value === undefined ? DrawingColorKind.rgb : DrawingColorKind.scheme
  }
}

/** Converts a colour for the user interface. Without a context, the result is the colour as it was last calculated. */
export function toInterfaceColor(color: Readonly<CDrawingColor>, context: ColorContext = {}): zyl_CColor {
  const painted = color.RGBA?.copy() ?? new RGBA()
  color.calculate(context, painted)
  const result = new zyl_CColor(painted.R, painted.G, painted.B, painted.A)
  if (color.color?.type === DrawingColorKind.scheme) {
    result.value = color.color.id
    result.mods = color.mods
  }
  return result
}

export function fromInterfaceColor({ r, g, b, a, value, mods }: zyl_CColor): CDrawingColor {
  const color = value === undefined ? rgbColor(r, g, b) : schemeColor(value, mods)
  if (value === undefined && a !== 255) color.addMod('alpha', Math.round((a / 255) * 100_000))
  color.RGBA = new RGBA(r, g, b, a)
  return color
}

const { bg1, tx1, bg2, tx2, accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot
const paletteSlots = [bg1, tx1, bg2, tx2, accent1, accent2, accent3, accent4, accent5, accent6]

/**
 * Returns the theme's colours in six rows of ten: first the colours themselves, then one row for each variation.
 * `modsOf` converts a variation to modifiers, which are different in word-processing text.
 */
export function themePalette(
  context: ColorContext,
  modsOf: (variation: ColorVariation) => CColorModifierList = drawingMods,
): zyl_CColor[] {
  const columns = paletteSlots.map(slot => {
    const base = new RGBA()
    schemeColor(slot).calculate(context, base)
    return [undefined, ...colorVariations(base).map(modsOf)].map(mods =>
      toInterfaceColor(schemeColor(slot, mods), context),
    )
  })
  return [0, 1, 2, 3, 4, 5].flatMap(row => columns.flatMap(column => column[row] ?? []))
}

/** Standard colours in the form 0xRRGGBB. */
const standardColors = [
  0xc00000, 0xff0000, 0xffc000, 0xffff00, 0x92d050, 0x00b050, 0x00b0f0, 0x0070c0, 0x002060, 0x7030a0,
]

/** Returns the colours that are offered in addition to the theme's colours. They are always the same. */
export function standardPalette(): zyl_CColor[] {
  return standardColors.map(rgb => new zyl_CColor(rgb >> 16, (rgb >> 8) & 0xff, rgb & 0xff))
}
