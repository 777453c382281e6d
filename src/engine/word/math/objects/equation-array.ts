/*
 * Stacks the slots of an equation array as rows and lines up their alignment points in common
 * columns. `arrange` first derives the baselines from the measured slots.
 * `layoutEquationArrayColumns` then writes the same column list to the alignment of every row and
 * returns the total width for the arrangement. Both steps read results of the slots, so the rows
 * must be measured before.
 */
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import type { CMathSlot } from '../slot/math-slot'
import type { AlignmentColumn, AlignmentPoint } from '../text/alignment-offset'
import { arrangementOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { sizeOfRow } from './matrix'
import { CMathEquationArrayProps } from './object-props'
import { baselinesOf } from './row-spacing'

/** Rows that are aligned at their alignment marks. */
export class CMathEquationArray extends CMathObject {
  readonly kind = MathKind.EquationArray
  readonly classNumber = MathObjectDFH.EquationArray
  props: Readonly<CMathEquationArrayProps> = new CMathEquationArrayProps().share()
  override readonly alignsRows = true

  protected arrange(): Arrangement {
    const rows = this.arguments
    if (rows.length === 0) return nothingArranged
    const baselines = baselinesOf(
      rows.map(row => sizeOfRow([row])),
      this.props,
      this.glyphFont,
      this.axis,
    )
    return arrangementOf(
      layoutEquationArrayColumns(rows),
      rows.map((slot, i) => ({ slot, x: 0, y: baselines[i] ?? 0 })),
    )
  }
}

/**
 * Sets the horizontal positions of the alignment points in all rows. Returns the total width of the columns between
 * them, in mm.
 */
export function layoutEquationArrayColumns(rows: readonly CMathSlot[]): number {
  const columns: AlignmentColumn[] = []
  for (let index = 0; ; index++) {
    // Rows with fewer points drop out here, so a column is formed from the rows that reach this
    // index. The loop ends at the first index that no row has.
    const points = rows.flatMap(({ alignment }) => alignment.points[index] ?? [])
    if (points.length === 0) break
    columns.push(columnOf(points))
  }
  for (const { alignment } of rows) alignment.columns = columns
  return columns.reduce((sum, { width }) => sum + width, 0)
}

/**
 * Points without `behind` only need room as a whole. For (4, 6), (7, 2) and an unsplit 15,
 * `before` is 7, `behind` is 6, and the width is max(13, 15) = 15.
 */
function columnOf(points: readonly AlignmentPoint[]): AlignmentColumn {
  const most = (lengths: readonly number[]): number => Math.max(0, ...lengths)
  const aligned = points.filter(({ behind }) => behind !== undefined)
  const before = most(aligned.map(point => point.before))
  const behind = most(aligned.map(point => point.behind ?? 0))
  const whole = most(points.filter(point => point.behind === undefined).map(point => point.before))
  let reference = 0
  let largest = -1
  for (const point of points) {
    const part = Math.max(point.before, point.behind ?? 0)
    // On a tie the earlier row stays the reference.
    if (part <= largest) continue
    largest = part
    reference = point.before + (point.behind ?? 0)
  }
  return { width: Math.max(before + behind, whole), before, behind, reference }
}

registerMathObject(MathKind.EquationArray, MathObjectDFH.EquationArray, {
  create: id => new CMathEquationArray(id),
  // A missing or zero row count still gives one slot.
  countSlots: ({ props }) => Math.max((props instanceof CMathEquationArrayProps ? props.rowCount : undefined) ?? 1, 1),
})
