import { double, enumeration, nested, record } from '../../../common/base/records/records'
import { CFillSpec } from '../../../common/drawing/format/fills'
import { CStyleRef } from '../../../common/drawing/format/shape-styles'
import { automaticBlack, CDocColor } from './doc-color'

/**
 * Patterns of a shading. `nil` means no shading, and `clear` shows only the fill colour. The others are drawn in
 * `Color` on top of the fill.
 */
export const ShadingKind = {
  nil: 0,
  clear: 1,
  diagCross: 2,
  diagStripe: 3,
  horzCross: 4,
  horzStripe: 5,
  pct10: 6,
  pct12: 7,
  pct15: 8,
  pct20: 9,
  pct25: 10,
  pct30: 11,
  pct35: 12,
  pct37: 13,
  pct40: 14,
  pct45: 15,
  pct5: 16,
  pct50: 17,
  pct55: 18,
  pct60: 19,
  pct62: 20,
  pct65: 21,
  pct70: 22,
  pct75: 23,
  pct80: 24,
  pct85: 25,
  pct87: 26,
  pct90: 27,
  pct95: 28,
  reverseDiagStripe: 29,
  solid: 30,
  thinDiagCross: 31,
  thinDiagStripe: 32,
  thinHorzCross: 33,
  thinHorzStripe: 34,
  thinReverseDiagStripe: 35,
  thinVertStripe: 36,
  vertStripe: 37,
} as const
export type ShadingKind = (typeof ShadingKind)[keyof typeof ShadingKind]
export const { nil: ShdNil, clear: ShdClear } = ShadingKind

/** The background of characters, a paragraph, a cell or a table. */
export class CShading extends record({
  Value: enumeration(ShadingKind).default(ShdNil),
  /** Colour of the pattern. `Unifill` and `ThemeColor` express the same colour in terms of the theme. */
  Color: nested(CDocColor),
  Unifill: nested(CFillSpec),
  ThemeColor: nested(CFillSpec),
  Fill: nested(CDocColor),
  ThemeFill: nested(CFillSpec),
  /** Reference to a fill style of the theme, in tables of presentations. */
  FillRef: nested(CStyleRef),
}) {
  /**
   * Sets the properties that the object contains. Without an object, there is no shading. A `clear` shading without a
   * fill is filled with its theme colour.
   */
  override setFromObject(object: object | null | undefined): this {
    const shading = super.setFromObject.call(new CShading(), object ?? { Value: ShdNil })
    this.Value = shading.Value
    if (shading.Value === ShdNil) {
      if (shading.Color) this.Color = undefined
      return this
    }
    this.merge(shading)
    if (this.Value === ShdClear && !this.ThemeFill && !this.Fill) this.ThemeFill = this.Unifill
    return this
  }
}

/** Kind for a field with a shading. Objects for it are converted by the rules of `setFromObject`. */
export const shading = nested(CShading)
shading.fromPlain = plain => (typeof plain === 'object' && plain ? new CShading().setFromObject(plain) : undefined)

export const BorderValue = { None: 0, Single: 1 } as const
export type BorderValue = (typeof BorderValue)[keyof typeof BorderValue]

/** A border line of a paragraph, a cell or a table. Lengths are in mm. */
export class CBorder extends record({
  Value: enumeration(BorderValue).default(BorderValue.None),
  Color: nested(CDocColor).default(automaticBlack),
  /** The colour in terms of the theme. */
  Unifill: nested(CFillSpec),
  Size: double.default(0),
  /** Distance to the text. */
  Space: double.default(0),
}) {
  get hasLine(): boolean {
    return this.Value === BorderValue.Single
  }
}

/** Explicitly no border line. */
export const noBorder = new CBorder().setDefaults().share()

export const MeasureType = { Auto: 0, Mm: 1, Nil: 2, Pct: 3 } as const
export type MeasureType = (typeof MeasureType)[keyof typeof MeasureType]

/** A width in a table. `W` is in mm or per cent, depending on `Type`. */
export class CTableMeasure extends record({
  Type: enumeration(MeasureType).default(MeasureType.Auto),
  W: double.default(0),
}) {}

export function millimetres(width: number): CTableMeasure {
  return new CTableMeasure({ Type: MeasureType.Mm, W: width })
}

/** Whether a given height is a minimum, ignored or exact. */
export const HRule = { AtLeast: 0, Auto: 1, Exact: 2 } as const
export type HRule = (typeof HRule)[keyof typeof HRule]

export class CTableRowHeight extends record({
  /** Height in mm. */
  Value: double.default(0),
  HRule: enumeration(HRule).default(HRule.Auto),
}) {}
