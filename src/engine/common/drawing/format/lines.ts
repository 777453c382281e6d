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

/** What stands at an end of a line; a size that is not set is medium. */
export class CLineEndSpec extends record(
  { type: enumeration(LineEndType), w: enumeration(LineEndSize), len: enumeration(LineEndSize) },
  'flags',
) {
  /** In the unit of the line's width. */
  getEndWidth(lineWidth: number, minimum?: number): number {
    return drawnSize(this.w, lineWidth, minimum)
  }

  getEndLength(lineWidth: number, minimum?: number): number {
    return drawnSize(this.len, lineWidth, minimum)
  }
}

/** Sizes that grow with the line from a smallest one, in inches. */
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

/** How two pieces of a line meet. */
export class CLineJoin extends record(
  {
    type: enumeration(c_oZylLineJoinType),
    /** How far a mitre may reach, in 1/100,000 of the line's width. */
    limit: int32,
  },
  'flags',
) {}

/** A line without a width is this wide, in EMU. */
export const defaultLineWidth = 12_700

/** An outline, a connector, a line of a chart or the line style of a theme. */
export class CLineSpec extends record(
  {
    fill: comparable(CFillSpec),
    /** A `c_oDashType`; other numbers are kept. Null is an explicit solid line. */
    prstDash: clearable(int32),
    lineJoin: comparable(CLineJoin, (a, b) => (a.type === b.type ? a : undefined)),
    headEnd: comparable(CLineEndSpec),
    tailEnd: comparable(CLineEndSpec),
    algn: enumeration(PenAlignment),
    cap: enumeration(LineCap),
    cmpd: enumeration(CompoundLine),
    /** In EMU; fractions are kept. */
    w: double,
  },
  'flags',
) {
  /** What several selected drawings show as their outline. */
  compare(other: this | undefined): this | undefined {
    return other && this.copy().intersect(other)
  }

  /** Takes what `other` sets. A fill without a kind says nothing. */
  override merge(other: this): this {
    const { fill } = this
    super.merge(other)
    if (other.fill?.fill === undefined) this.fill = fill
    return this
  }

  /** A copy whose colours hold what is painted. */
  calculate(context: ColorContext): this {
    return calculateColors(this, context)
  }
}
