import { DrawingColorKind, ThemeColorSlot } from '../../base/constants/drawing-codes'
import type { CColorModifierList } from './color-modifiers'
import { colorVariations, drawingMods, type ColorVariation } from './color-variations'
import { rgbColor, schemeColor, type CDrawingColor, type ColorContext } from './colors'
import { RGBA } from './rgba'

/** A colour as the screens show it and give it back. */
export class zyl_CColor {
  r: number
  g: number
  b: number
  a: number
  /** The colour that suits what is behind it. */
  Auto = false
  /** The slot of a colour that follows the theme, with its modifiers; undefined for all other colours. */
  value: ThemeColorSlot | undefined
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

/** Without a context the colour is shown as it was last calculated. */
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
 * The theme's colours in six rows of ten: the colours themselves, then a row for each variation. `modsOf` says how the
 * document has variations: word-processing text has its own way.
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

/** 0xRRGGBB. */
const standardColors = [
  0xc00000, 0xff0000, 0xffc000, 0xffff00, 0x92d050, 0x00b050, 0x00b0f0, 0x0070c0, 0x002060, 0x7030a0,
]

/** What is offered beside the theme's colours, whatever the theme is. */
export function standardPalette(): zyl_CColor[] {
  return standardColors.map(rgb => new zyl_CColor(rgb >> 16, (rgb >> 8) & 0xff, rgb & 0xff))
}
