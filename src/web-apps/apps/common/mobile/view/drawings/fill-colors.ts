import { c_oZylFill } from '../../../../../../engine/common/base/constants/drawing-codes'
import {
  zyl_CFillSolid,
  zyl_CShapeFill,
} from '../../../../../../engine/common/drawing/control/commands/interface-records'
import type { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import { type ColorValue, ThemeColor } from '../../utils/theme-color'

const { FILL_TYPE_SOLID, FILL_TYPE_NOFILL } = c_oZylFill

/** Returns the value by which palettes mark the fill, or undefined for gradients, patterns and pictures. */
export function colorOfFill(fill: zyl_CShapeFill | undefined): ColorValue {
  if (fill?.type === FILL_TYPE_NOFILL) return 'transparent'
  const color = fill?.fill instanceof zyl_CFillSolid ? fill.fill.color : undefined
  return color && ThemeColor.getPaletteValue(color)
}

/** Returns a fill with the given colour. Without a colour, nothing is filled. */
export function fillOfColor(color: zyl_CColor | undefined): zyl_CShapeFill {
  const solid = color && { type: FILL_TYPE_SOLID, fill: Object.assign(new zyl_CFillSolid(), { color }) }
  return Object.assign(new zyl_CShapeFill(), solid ?? { type: FILL_TYPE_NOFILL })
}
