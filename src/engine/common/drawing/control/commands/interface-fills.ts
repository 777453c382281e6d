/*
 * Converts fills between the document's format and the records that the user interface reads and
 * changes. On the way out, the kind of the fill decides which record carries the details, and
 * opacity travels beside it. On the way back, a field left undefined means "unchanged", so the
 * result starts from the old fill where the kinds match. Opacity is applied last, over whatever
 * was taken from the old fill.
 */
import { c_oZylFill } from '../../../base/constants/drawing-codes'
import type { ColorContext } from '../../format/colors'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CLinearShade,
  CPatternFillSpec,
  CPictureFillSpec,
  noFill,
} from '../../format/fills'
import { fromInterfaceColor, toInterfaceColor } from '../../format/interface-colors'
import { fillFromColor } from '../../objects/fill-from-color'
import {
  zyl_CFillBlip,
  zyl_CFillGrad,
  zyl_CFillHatch,
  zyl_CFillSolid,
  zyl_CShapeFill,
  type InterfaceFill,
} from './interface-records'

/**
 * Linear shades store their angle in these units, so 45 degrees in the interface is 2,700,000 in
 * the document.
 */
const unitsPerDegree = 60_000

/** Converts a fill to the form that the user interface displays. */
export function fillToInterface(fill: Readonly<CFillSpec>, context: ColorContext = {}): zyl_CShapeFill {
  return Object.assign(new zyl_CShapeFill(), {
    type: fill.type,
    fill: kindToInterface(fill, context),
    transparent: fill.transparent ?? 255,
  })
}

function kindToInterface({ fill }: Readonly<CFillSpec>, context: ColorContext): InterfaceFill | undefined {
  switch (fill?.type) {
    case c_oZylFill.FILL_TYPE_SOLID:
      return Object.assign(new zyl_CFillSolid(), { color: toInterfaceColor(fill.color, context) })
    case c_oZylFill.FILL_TYPE_GRADIENT:
      // The angle stays undefined for a gradient without `lin`, while a `lin` without an angle
      // counts as 0 degrees.
      return Object.assign(new zyl_CFillGrad(), {
        stops: (fill.gsLst ?? []).map(({ pos = 0, color }) => ({
          position: pos,
          color: toInterfaceColor(color, context),
        })),
        angle: fill.lin && (fill.lin.angle ?? 0) / unitsPerDegree,
      })
    case c_oZylFill.FILL_TYPE_PATTERN:
      return Object.assign(new zyl_CFillHatch(), {
        pattern: fill.ftype,
        fgColor: toInterfaceColor(fill.fgClr, context),
        bgColor: toInterfaceColor(fill.bgClr, context),
      })
    case c_oZylFill.FILL_TYPE_PICTURE:
      return Object.assign(new zyl_CFillBlip(), { url: fill.rasterImageId })
    default:
      return undefined
  }
}

/** Converts a fill from the user interface. Fields that it doesn't set are taken from `old`. */
export function fillFromInterface(
  interfaceFill: zyl_CShapeFill,
  old: Readonly<CFillSpec> | undefined,
): CFillSpec | undefined {
  const fill = kindFromInterface(interfaceFill, old)
  // Only undefined is skipped, so an opacity of 0 is applied too.
  if (fill && interfaceFill.transparent !== undefined) fill.transparent = interfaceFill.transparent
  return fill
}

function kindFromInterface(
  { type, fill }: zyl_CShapeFill,
  old: Readonly<CFillSpec> | undefined,
): CFillSpec | undefined {
  // This comes first, so that details left in the record can't bring a fill back.
  if (type === c_oZylFill.FILL_TYPE_NOFILL) return noFill()
  if (fill instanceof zyl_CFillSolid && fill.color) {
    // A gradient can't be the base, because it would stay a gradient.
    const base = type === c_oZylFill.FILL_TYPE_SOLID && old?.type === c_oZylFill.FILL_TYPE_GRADIENT ? undefined : old
    return fillFromColor(fromInterfaceColor(fill.color), base)
  }
  const before = old?.fill
  if (fill instanceof zyl_CFillGrad) {
    // The copy keeps the fields that the record lacks, such as the stops when only the angle
    // changes, and leaves `old` untouched.
    const gradient = before instanceof CGradientFillSpec ? before.copy() : new CGradientFillSpec({ rotWithShape: true })
    const { stops, angle } = fill
    if (stops) {
      // Stops are replaced as a whole list, not merged with the old ones.
      gradient.gsLst = stops.map(
        ({ position, color }) => new CGradientStop({ pos: position, color: fromInterfaceColor(color) }),
      )
    }
    if (angle !== undefined) {
      // An angle makes the gradient linear, so the path has to go. 22.5 degrees becomes 1,350,000.
      gradient.lin = new CLinearShade({ angle: Math.round(angle * unitsPerDegree), scale: true })
      gradient.path = undefined
    }
    return new CFillSpec({ fill: gradient, transparent: old?.transparent })
  }
  if (fill instanceof zyl_CFillHatch) {
    const pattern = before instanceof CPatternFillSpec ? before.copy() : new CPatternFillSpec()
    const { pattern: ftype, fgColor, bgColor } = fill
    if (ftype !== undefined) pattern.ftype = ftype
    if (fgColor) pattern.fgClr = fromInterfaceColor(fgColor)
    if (bgColor) pattern.bgClr = fromInterfaceColor(bgColor)
    return new CFillSpec({ fill: pattern, transparent: old?.transparent })
  }
  if (fill instanceof zyl_CFillBlip && fill.url !== undefined) {
    // Only the opacity is taken from the old fill here, not the stretching or tiling of an old
    // picture.
    return new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId: fill.url }), transparent: old?.transparent })
  }
  // Reached if the record has no usable details, for example when only the opacity changes.
  // Without an old fill the result is undefined.
  return old?.copy()
}
