import {
  c_oZylLineJoinType,
  CompoundLine,
  PenAlignment,
  LineCap,
  LineEndSize,
  LineEndType,
} from '../../base/constants/drawing-codes'
import { millimetresPerInch } from '../../base/constants/units'
import { clearable, double, enumeration, int32, record } from '../../base/records/records'
import type { ColorContext } from './colors'
import { comparable } from './field-kinds'
import { CFillSpec } from './fills'
import { calculateColors } from './record-colors'

/** Arrowhead or other shape at the end of a line. An unset size means medium. */
export class CLineEndSpec extends record(
  { type: enumeration(LineEndType), w: enumeration(LineEndSize), len: enumeration(LineEndSize) },
  'flags',
) {
  /** Returns the width in the unit of `lineWidth`. For the sizes in `inchSizes` this must be mm. */
  getEndWidth(lineWidth: number, minimum?: number): number {
    return drawnSize(this.w, lineWidth, minimum)
  }

  getEndLength(lineWidth: number, minimum?: number): number {
    return drawnSize(this.len, lineWidth, minimum)
  }
}

/**
 * Lengths of the arrowhead sizes that hardly depend on the line width, in inches. A small part of the line width is
 * added to them.
 */
const inchSizes: ReadonlyMap<LineEndSize, number> = new Map([
  [LineEndSize.size1, 0.0391],
  [LineEndSize.size2, 0.0508],
  [LineEndSize.size3, 0.0693],
  [LineEndSize.size4, 0.0898],
  [LineEndSize.size5, 0.1094],
  [LineEndSize.size6, 0.2473],
  [LineEndSize.size7, 0.499],
])

function drawnSize(size: LineEndSize | undefined, lineWidth: number, minimum = 2): number {
  const smallest = size === undefined ? undefined : inchSizes.get(size)
  if (smallest !== undefined) return smallest * millimetresPerInch + 0.028 * lineWidth
  const factor = size === LineEndSize.lg ? 5 : size === LineEndSize.sm ? 2 : 3
  return factor * Math.max(lineWidth, minimum)
}

/** Shape of the corner between two segments of a line. */
export class CLineJoin extends record(
  {
    type: enumeration(c_oZylLineJoinType),
    /** Largest length of a mitre, in 1/100,000 of the line's width. */
    limit: int32,
  },
  'flags',
) {}

/** Width of a line that has none set, in EMU. */
export const defaultLineWidth = 12_700

/** An outline, a connector, a line of a chart or a line style of a theme. */
export class CLineSpec extends record(
  {
    fill: comparable(CFillSpec),
    /** Dash style, a `c_oDashType`. Other numbers are kept. Null means an explicit solid line. */
    prstDash: clearable(int32),
    lineJoin: comparable(CLineJoin, (a, b) => (a.type === b.type ? a : undefined)),
    headEnd: comparable(CLineEndSpec),
    tailEnd: comparable(CLineEndSpec),
    algn: enumeration(PenAlignment),
    cap: enumeration(LineCap),
    cmpd: enumeration(CompoundLine),
    /** Width in EMU. Can be a fraction. */
    w: double,
  },
  'flags',
) {
  /**
   * Returns the common properties of two outlines, for several selected drawings. Returns undefined if `other` is
   * undefined.
   */
  compare(other: this | undefined): this | undefined {
    return other && this.copy().intersect(other)
  }

  /** Copies all properties that are set in `other`, except a fill without a type. */
  override merge(other: this): this {
    const { fill } = this
    super.merge(other)
    if (other.fill?.fill === undefined) this.fill = fill
    return this
  }

  /** Returns a copy whose colours contain their painted values. */
  calculate(context: ColorContext): this {
    return calculateColors(this, context)
  }
}
