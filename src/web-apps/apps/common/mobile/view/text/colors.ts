import type { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import type { ColorValue as TextColor } from '../../../../../../engine/word/blocks/text-properties'
import { type ColorValue, ThemeColor } from '../../utils/theme-color'

/** Returns the value by which palettes mark a text colour as selected, or `none` if there is no colour. */
export function paletteColor(color: TextColor | undefined, none?: string): ColorValue {
  return color ? ThemeColor.colorValue2EffectId(ThemeColor.getHexColor(...color)) : none
}

export function textColor(color: zyl_CColor | undefined): TextColor {
  return color ? [color.r, color.g, color.b] : null
}
