/** What the screens read and write of selected drawings and their text. Fields that are not set stay as they are. */
import type { CDrawingPositionH, CDrawingPositionV } from '../../../word/text/floating/drawing-position'
import type { WrapKind } from '../../../word/text/floating/paragraph-drawing'
import type { Bounds } from '../../../word/text/layout/layout-records'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import {
  c_oZylFill,
  type PresetPattern,
  type TextAnchor,
  type TextAutofit,
  type VerticalText,
} from '../../base/constants/drawing-codes'
import type { Point } from '../../graphics/matrix-2d'
import type { zyl_CColor } from '../format/interface-colors'
import type { zyl_CStroke } from '../format/stroke-conversion'

type Accessors<Fields> = {
  [Name in keyof Fields & string as `get_${Name}`]: () => Fields[Name]
} & {
  [Name in keyof Fields & string as `put_${Name}`]: (value: Fields[Name]) => void
}

/** A class with these fields, and `get_Name` and `put_Name` for each. The values of the table are those of a new record. */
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

/** A field of that type, which is unset at first. */
const field = <Value>(): Value | undefined => undefined

export class zyl_CFillSolid extends interfaceRecord({ color: field<zyl_CColor>() }) {}

/** In 1/100,000 of the way. */
interface GradientStopInfo {
  readonly position: number
  readonly color: zyl_CColor
}

export class zyl_CFillGrad extends interfaceRecord({
  stops: field<readonly GradientStopInfo[]>(),
  /** In degrees, clockwise from the direction to the right. */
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
  /** That of the type. */
  fill: field<InterfaceFill>(),
  /** From 0 to 255, which is opaque. */
  transparent: field<number>(),
}) {}

export interface TextArtInfo {
  /** A name of `text-warp-presets`; "textNoShape" lets the letters stand upright. */
  readonly form?: string | undefined
  readonly fill?: zyl_CShapeFill | undefined
  readonly stroke?: zyl_CStroke | undefined
}

/** What pictures and shapes both have. Lengths are in mm. */
const common = {
  Width: field<number>(),
  Height: field<number>(),
  Position: field<Point>(),
  /** In radians, clockwise. */
  Rotation: field<number>(),
  LockAspect: field<boolean>(),
  Name: field<string>(),
  Title: field<string>(),
  Description: field<string>(),
  /** Can't be changed now. Only read. */
  Locked: field<boolean>(),
}

export class zyl_CShapeProperty extends interfaceRecord({
  ...common,
  /** The name of the preset. */
  type: field<string>(),
  fill: field<zyl_CShapeFill>(),
  stroke: field<zyl_CStroke>(),
  /** Between the shape and its text. */
  Insets: field<Partial<Bounds>>(),
  Anchor: field<TextAnchor>(),
  TextDirection: field<VerticalText>(),
  Columns: field<{ readonly count: number; readonly spacing: number }>(),
  Autofit: field<TextAutofit>(),
  TextArt: field<TextArtInfo>(),
  /** It is a picture that the shape belongs to. Only read. */
  FromImage: field<boolean>(),
  /** It can't get the outline of another preset, as form controls. Only read. */
  HasFixedForm: field<boolean>(),
}) {}

/** Where a drawing goes among the others. */
export type DrawingOrder = 'front' | 'forward' | 'backward' | 'back'

export class zyl_CImgProperty extends interfaceRecord({
  ...common,
  ImageUrl: field<string>(),
  /** Only written. */
  Order: field<DrawingOrder>(),
  ShapeProperties: field<zyl_CShapeProperty>(),
  /** Its look comes from a style of its own, without fill and line. Only read. */
  IsSlicer: field<boolean>(),

  // Only in text documents

  /** In its line, like a letter. */
  IsInline: field<boolean>(),
  /** The user can choose how it stands in its text. Only read. */
  CanFloat: field<boolean>(),
  WrapKind: field<WrapKind>(),
  Distances: field<Partial<Bounds>>(),
  PositionH: field<Readonly<CDrawingPositionH>>(),
  PositionV: field<Readonly<CDrawingPositionV>>(),
  BehindText: field<boolean>(),
  AllowOverlap: field<boolean>(),
  MoveWithText: field<boolean>(),
}) {}

/** A bullet of the gallery. Type 0 is a sign, 1 a number, -1 none; the subtype counts the gallery's, from 1 on. */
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
  /** In mm. */
  DefaultTab: field<number>(),
  Bullet: field<BulletChoice>(),

  // Of the text

  Subscript: field<boolean>(),
  Superscript: field<boolean>(),
  Strikeout: field<boolean>(),
  DStrikeout: field<boolean>(),
  SmallCaps: field<boolean>(),
  AllCaps: field<boolean>(),
  /** Between letters, in mm. */
  TextSpacing: field<number>(),

  // Only read

  ContextualSpacing: field<boolean>(),
  KeepLines: field<boolean>(),
  KeepNext: field<boolean>(),
  PageBreakBefore: field<boolean>(),
  WidowControl: field<boolean>(),
  Shd: field<CParagraphProps['Shd']>(),
  Brd: field<CParagraphProps['Brd']>(),
  Lvl: field<number>(),
  StyleName: field<string>(),
  /** Above the line, in mm. */
  TextPosition: field<number>(),
}) {}

/** What can stand at the cursor, and what the screens get for it. Whoever brings a kind adds it here. */
interface SelectedObjectValues {
  paragraph: CParagraphPropsInfo
  image: zyl_CImgProperty
  shape: zyl_CImgProperty
  chart: zyl_CImgProperty
}

type Entries = {
  [Kind in keyof SelectedObjectValues]: { readonly kind: Kind; readonly value: SelectedObjectValues[Kind] }
}

/** From the outside in, `zyl_onFocusObject` tells one for each thing that the cursor stands in. */
export type CSelectedObjectInfo = Entries[keyof SelectedObjectValues]

declare module '../../editor/event-registry' {
  interface EngineEvents {
    /** The cursor or the selection is another one, or what stands there looks different. */
    zyl_onFocusObject: [objects: readonly CSelectedObjectInfo[]]
  }
}
