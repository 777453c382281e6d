/**
 * Records with which the user interface reads and changes selected drawings and their text. Undefined fields are not
 * changed.
 */
import type { CDrawingPositionH, CDrawingPositionV } from '../../../../word/text/floating/drawing-position'
import type { WrapKind } from '../../../../word/text/floating/paragraph-drawing'
import type { Bounds } from '../../../../word/text/layout/layout-records'
import type { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import {
  c_oZylFill,
  type PresetPattern,
  type TextAnchor,
  type TextAutofit,
  type VerticalText,
} from '../../../base/constants/drawing-codes'
import type { Point } from '../../../graphics/matrix-2d'
import type { zyl_CColor } from '../../format/interface-colors'
import type { zyl_CStroke } from '../../format/stroke-conversion'

type Accessors<Fields> = {
  [Name in keyof Fields & string as `get_${Name}`]: () => Fields[Name]
} & {
  [Name in keyof Fields & string as `put_${Name}`]: (value: Fields[Name]) => void
}

/**
 * Creates a class with the given fields, and `get_Name` and `put_Name` methods for each. `fields` contains the initial
 * values.
 */
function interfaceRecord<Fields extends object>(fields: Fields): new () => Fields & Accessors<Fields>
function interfaceRecord(fields: object): new () => object {
  class InterfaceRecord {
    constructor() {
      Object.assign(this, fields)
    }
  }
  for (const name of Object.keys(fields)) {
    Object.defineProperties(InterfaceRecord.prototype, {
      [`get_${name}`]: {
        value(this: object): unknown {
          return Reflect.get(this, name)
        },
      },
      [`put_${name}`]: {
        value(this: object, value: unknown): void {
          Reflect.set(this, name, value)
        },
      },
    })
  }
  return InterfaceRecord
}

/** Declares a field of a record that is undefined at first. */
const field = <Value>(): Value | undefined => undefined

export class zyl_CFillSolid extends interfaceRecord({ color: field<zyl_CColor>() }) {}

/** One colour of a gradient. `position` is in 1/100,000 of its length. */
interface GradientStopInfo {
  readonly position: number
  readonly color: zyl_CColor
}

export class zyl_CFillGrad extends interfaceRecord({
  stops: field<readonly GradientStopInfo[]>(),
  /** Angle in degrees, clockwise from the direction to the right. */
  angle: field<number>(),
}) {}

export class zyl_CFillHatch extends interfaceRecord({
  pattern: field<PresetPattern>(),
  fgColor: field<zyl_CColor>(),
  bgColor: field<zyl_CColor>(),
}) {}

export class zyl_CFillBlip extends interfaceRecord({ url: field<string>() }) {}

export type InterfaceFill = zyl_CFillSolid | zyl_CFillGrad | zyl_CFillHatch | zyl_CFillBlip

export class zyl_CShapeFill extends interfaceRecord({
  type: c_oZylFill.FILL_TYPE_NONE as c_oZylFill,
  /** Details of the fill, in the record that belongs to `type`. */
  fill: field<InterfaceFill>(),
  /** Opacity from 0 (transparent) to 255 (opaque). */
  transparent: field<number>(),
}) {}

export interface TextArtInfo {
  /** Name of a preset from `text-warp-presets`. "textNoShape" means no warp. */
  readonly form?: string | undefined
  readonly fill?: zyl_CShapeFill | undefined
  readonly stroke?: zyl_CStroke | undefined
}

/** Fields of both pictures and shapes. Lengths are in mm. */
const common = {
  Width: field<number>(),
  Height: field<number>(),
  Position: field<Point>(),
  /** Rotation in radians, clockwise. */
  Rotation: field<number>(),
  LockAspect: field<boolean>(),
  Name: field<string>(),
  Title: field<string>(),
  Description: field<string>(),
  /** Whether the drawing can't be changed at present. Read-only. */
  Locked: field<boolean>(),
}

export class zyl_CShapeProperty extends interfaceRecord({
  ...common,
  /** Name of the preset shape. */
  type: field<string>(),
  fill: field<zyl_CShapeFill>(),
  stroke: field<zyl_CStroke>(),
  /** Distances between the shape's sides and its text, in mm. */
  Insets: field<Partial<Bounds>>(),
  Anchor: field<TextAnchor>(),
  TextDirection: field<VerticalText>(),
  Columns: field<{ readonly count: number; readonly spacing: number }>(),
  Autofit: field<TextAutofit>(),
  TextArt: field<TextArtInfo>(),
  /** Whether the shape belongs to a picture. Read-only. */
  FromImage: field<boolean>(),
  /** Whether the outline can't be replaced by another preset, as that of a connector. Read-only. */
  HasFixedForm: field<boolean>(),
}) {}

/** Move of a drawing in front of others or behind them. */
export type DrawingOrder = 'front' | 'forward' | 'backward' | 'back'

export class zyl_CImgProperty extends interfaceRecord({
  ...common,
  ImageUrl: field<string>(),
  /** Requested change of the stacking order. Write-only. */
  Order: field<DrawingOrder>(),
  ShapeProperties: field<zyl_CShapeProperty>(),
  /**
   * Whether the drawing is a slicer. Slicers get their appearance from their own styles, without fill and line.
   * Read-only.
   */
  IsSlicer: field<boolean>(),

  // The fields below are used only in text documents.

  /** Whether the drawing is part of a text line, like a character. */
  IsInline: field<boolean>(),
  /** Whether the user can choose the text wrapping. Read-only. */
  CanFloat: field<boolean>(),
  WrapKind: field<WrapKind>(),
  Distances: field<Partial<Bounds>>(),
  PositionH: field<Readonly<CDrawingPositionH>>(),
  PositionV: field<Readonly<CDrawingPositionV>>(),
  BehindText: field<boolean>(),
  AllowOverlap: field<boolean>(),
  MoveWithText: field<boolean>(),
}) {}

/**
 * A bullet as the gallery shows it. `type` is 0 for a character, 1 for a number and -1 for none. `subtype` is its
 * number in the gallery, from 1, or `customSubtype` for a character or picture that isn't there.
 */
export interface BulletChoice {
  readonly type: number
  readonly subtype: number
  readonly custom?: { readonly character?: string; readonly font?: string; readonly imageId?: string }
}

export class CParagraphPropsInfo extends interfaceRecord({
  Ind: field<CParagraphProps['Ind']>(),
  Jc: field<CParagraphProps['Jc']>(),
  Spacing: field<CParagraphProps['Spacing']>(),
  Bidi: field<boolean>(),
  Tabs: field<CParagraphProps['Tabs']>(),
  /** Distance between default tab stops, in mm. */
  DefaultTab: field<number>(),
  Bullet: field<BulletChoice>(),

  // The fields below describe the text.

  Subscript: field<boolean>(),
  Superscript: field<boolean>(),
  Strikeout: field<boolean>(),
  DStrikeout: field<boolean>(),
  SmallCaps: field<boolean>(),
  AllCaps: field<boolean>(),
  /** Additional space between characters, in mm. */
  TextSpacing: field<number>(),

  // The fields below are read-only.

  ContextualSpacing: field<boolean>(),
  KeepLines: field<boolean>(),
  KeepNext: field<boolean>(),
  PageBreakBefore: field<boolean>(),
  WidowControl: field<boolean>(),
  Shd: field<CParagraphProps['Shd']>(),
  Brd: field<CParagraphProps['Brd']>(),
  Lvl: field<number>(),
  StyleName: field<string>(),
  /** Distance of the text above the baseline, in mm. */
  TextPosition: field<number>(),
}) {}

/** Types of objects that can be at the cursor, with the records that describe them. */
interface SelectedObjectValues {
  paragraph: CParagraphPropsInfo
  image: zyl_CImgProperty
  shape: zyl_CImgProperty
  chart: zyl_CImgProperty
}

type Entries = {
  [Kind in keyof SelectedObjectValues]: { readonly kind: Kind; readonly value: SelectedObjectValues[Kind] }
}

/**
 * Description of one object at the cursor. `zyl_onFocusObject` sends one for each object that contains the cursor, from
 * the outside in.
 */
export type CSelectedObjectInfo = Entries[keyof SelectedObjectValues]

declare module '../../../editor/event-registry' {
  interface EngineEvents {
    /** Called when the cursor or the selection has changed, or the properties of the objects there. */
    zyl_onFocusObject: [objects: readonly CSelectedObjectInfo[]]
  }
}
