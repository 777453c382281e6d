import { solidFill } from '../../common/drawing/format/fills'
import { fromInterfaceColor, zyl_CColor } from '../../common/drawing/format/interface-colors'
import type { RGBA } from '../../common/drawing/format/rgba'
import { CDocColor } from '../text/props/doc-color'
import { allFonts } from '../text/props/run-fonts'
import { HighlightNone, VertAlign, type RunPropsRequest } from '../text/props/run-props'
import { CShading, ShdClear } from '../text/props/shading-border-measure'

/** A colour as red, green and blue, 0 to 255. Null is the automatic colour. */
export type ColorValue = readonly [red: number, green: number, blue: number] | null

/** Returns null for the automatic colour, and for no colour. */
export function colorValueOf(color: Readonly<RGBA> | undefined): ColorValue {
  return color ? [color.R, color.G, color.B] : null
}

function colorOf(value: ColorValue): CDocColor {
  const [r, g, b] = value ?? [0, 0, 0]
  return new CDocColor({ r, g, b, Auto: value === null })
}

/** Returns shading in the given colour. For null, it is an automatic shading, which hides that of a style. */
export function shadingOf(value: ColorValue): CShading {
  const [r, g, b] = value ?? [255, 255, 255]
  return new CShading({ Value: ShdClear, Fill: new CDocColor({ r, g, b, Auto: value === null }) })
}

const flag = (name: 'Bold' | 'Italic' | 'Underline') => {
  return (isOn: boolean): RunPropsRequest => ({ [name]: isOn })
}

/** Returns the setter of one of two properties that exclude each other: switching it on switches the other off. */
const either = (name: 'Strikeout' | 'DStrikeout' | 'Caps' | 'SmallCaps', other: typeof name) => {
  return (isOn: boolean): RunPropsRequest => ({ [name]: isOn, ...(isOn && { [other]: false }) })
}

/**
 * Text properties that the app's screens can change, by their names in `zyl_setTextProperty`. Font sizes are in points,
 * lengths in mm.
 */
export const textProperties = {
  bold: flag('Bold'),
  italic: flag('Italic'),
  underline: flag('Underline'),
  strikeout: either('Strikeout', 'DStrikeout'),
  doubleStrikeout: either('DStrikeout', 'Strikeout'),
  allCaps: either('Caps', 'SmallCaps'),
  smallCaps: either('SmallCaps', 'Caps'),
  fontName: (name: string): RunPropsRequest => ({ RFonts: allFonts(name) }),
  fontSize: (size: number): RunPropsRequest => ({ FontSize: size, FontSizeCS: size }),
  color: (color: ColorValue | zyl_CColor): RunPropsRequest => {
    if (color instanceof zyl_CColor && color.value !== undefined)
      return { Unifill: solidFill(fromInterfaceColor(color)) }
    const plain = color instanceof zyl_CColor ? ([color.r, color.g, color.b] as const) : color
    return { Color: colorOf(plain), Unifill: null }
  },
  /** Sets the highlight colour; null removes it, and also a shading. */
  highlight: (color: ColorValue): RunPropsRequest =>
    color ? { Highlight: colorOf(color) } : { Highlight: HighlightNone, HighlightColor: null, Shd: shadingOf(null) },
  superscript: (isOn: boolean): RunPropsRequest => ({ VertAlign: isOn ? VertAlign.SuperScript : VertAlign.Baseline }),
  subscript: (isOn: boolean): RunPropsRequest => ({ VertAlign: isOn ? VertAlign.SubScript : VertAlign.Baseline }),
  letterSpacing: (spacing: number): RunPropsRequest => ({ Spacing: spacing }),
  position: (height: number): RunPropsRequest => ({ Position: height }),
}

export type TextProperty = keyof typeof textProperties
/** Value of a text property. A colour follows the theme only if it is a `zyl_CColor`. */
export type TextPropertyValue = boolean | number | string | ColorValue | zyl_CColor

/** Returns the formatting change for a property that the app's screens set. */
export function requestFor(name: TextProperty, value: TextPropertyValue): RunPropsRequest {
  const toRequest: (value: never) => RunPropsRequest = textProperties[name]
  return Reflect.apply(toRequest, undefined, [value])
}
