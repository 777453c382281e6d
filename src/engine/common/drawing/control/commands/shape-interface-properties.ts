/*
 * Builds the user interface's description of a shape from a partial set of engine properties. Fill
 * and stroke go through their own converters, and only the fill uses the color context. The other
 * values are passed on under the interface's names, with position and text columns each combined
 * from two separate inputs.
 */
import type { Bounds } from '../../../../word/text/layout/layout-records'
import type { TextAnchor, TextAutofit, VerticalText } from '../../../base/constants/drawing-codes'
import type { ColorContext } from '../../format/colors'
import type { CFillSpec } from '../../format/fills'
import type { CLineSpec } from '../../format/lines'
import { lineToUiStroke } from '../../format/stroke-conversion'
import { fillToInterface } from './interface-fills'
import { zyl_CShapeProperty, type TextArtInfo } from './interface-records'

/** Properties of a shape in the engine's types. Lengths are in mm, angles in radians. */
interface ShapeProperties {
  readonly type: string | undefined
  readonly fill: Readonly<CFillSpec> | undefined
  readonly stroke: Readonly<CLineSpec> | undefined
  /**
   * Has no counterpart in the result: it only reaches the stroke conversion, where a missing value
   * counts as false.
   */
  readonly canChangeArrows: boolean
  readonly isPicture: boolean
  readonly hasFixedForm: boolean
  readonly locked: boolean
  readonly lockAspect: boolean
  /**
   * Displayed only together with `y`. The test is for undefined, so a shape at 0, 0 still gets a
   * position.
   */
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  readonly rot: number
  readonly name: string | undefined
  readonly title: string | undefined
  readonly description: string | undefined
  /**
   * Handed over as the same object, so the result shares it with the caller.
   */
  readonly insets: Partial<Bounds>
  readonly anchor: TextAnchor | undefined
  readonly vert: VerticalText | undefined
  readonly autofit: TextAutofit | undefined
  readonly columnNumber: number | undefined
  readonly columnSpacing: number | undefined
  readonly textArt: TextArtInfo
}

/** Converts properties to the form that the user interface displays. Missing ones stay undefined. */
export function createUiShapeProperties(
  props: Partial<ShapeProperties> = {},
  context: ColorContext = {},
): zyl_CShapeProperty {
  // A column count of 2 without spacing gives { count: 2, spacing: 0 }, while spacing without a
  // count gives no columns.
  const { canChangeArrows = false, columnNumber, columnSpacing = 0, fill, stroke, x, y } = props
  // Object.assign also copies undefined values, so a missing property replaces whatever the new
  // object held under that name.
  return Object.assign(new zyl_CShapeProperty(), {
    type: props.type,
    fill: fill && fillToInterface(fill, context),
    stroke: stroke && lineToUiStroke(stroke, { canChangeArrows }),
    FromImage: props.isPicture,
    HasFixedForm: props.hasFixedForm,
    Locked: props.locked,
    LockAspect: props.lockAspect,
    Position: x === undefined || y === undefined ? undefined : { x, y },
    Width: props.w,
    Height: props.h,
    Rotation: props.rot,
    Name: props.name,
    Title: props.title,
    Description: props.description,
    Insets: props.insets,
    Anchor: props.anchor,
    TextDirection: props.vert,
    Autofit: props.autofit,
    Columns: columnNumber === undefined ? undefined : { count: columnNumber, spacing: columnSpacing },
    TextArt: props.textArt,
  })
}
