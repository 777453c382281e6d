/*
 * Lays out a grid of cells that are kept as one flat list, row by row. The column count comes from
 * the stored column runs or, without them, from the number of cells, and cutting the list by it
 * gives the rows. Arranging measures these rows, finds the width and start of the columns, and
 * then shifts each cell within its column.
 */
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { MathAlignment, MathKind, MathSpacing, spacingFactors } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import type { CMathSlot } from '../slot/math-slot'
import type { MathDrawState } from '../text/math-drawing'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { matrixColumnAlignment, matrixColumnCount } from './matrix-columns'
import { CMathMatrixProps } from './object-props'
import { baselinesOf, millimetresOf, multipleOf } from './row-spacing'

/** Gap between columns for a stored multiple of 1, as a part of the font size. */
const columnUnit = 0.21163

/** A matrix, whose cells are its arguments. */
export class CMathMatrixObj extends CMathObject {
  readonly kind = MathKind.Matrix
  readonly classNumber = MathObjectDFH.Matrix
  props: Readonly<CMathMatrixProps> = new CMathMatrixProps().share()

  /**
   * At least 1 even without cells, so `rows` and `currentCell` can divide by it.
   */
  get columnCount(): number {
    return matrixColumnCount(this.props, this.content.length)
  }

  /** The cells, row by row. In a damaged matrix, the last row can be incomplete. */
  get rows(): readonly (readonly CMathSlot[])[] {
    const { arguments: cells, columnCount } = this
    return Array.from({ length: Math.ceil(cells.length / columnCount) }, (_, row) =>
      cells.slice(row * columnCount, (row + 1) * columnCount),
    )
  }

  /** The cell with the cursor. */
  get currentCell(): { readonly row: number; readonly column: number } {
    const { columnCount, cursor } = this
    return { row: Math.floor(cursor.index / columnCount), column: cursor.index % columnCount }
  }

  protected arrange(): Arrangement {
    const { rows, props, glyphFont, axis } = this
    if (rows.length === 0) return nothingArranged
    const baselines = baselinesOf(rows.map(sizeOfRow), props, glyphFont, axis)
    const least = millimetresOf(props.columnSpacing)
    // Cells missing from an incomplete last row count as 0 wide.
    const widths = Array.from({ length: this.columnCount }, (_, column) =>
      Math.max(least, ...rows.map(row => row[column]?.width ?? 0)),
    )
    const gap = this.columnGap
    // Widths of 4, 6 and 5 with a gap of 2 start at 0, 6 and 14, which makes 19 in total.
    const starts = widths.map((_, column) => widths.slice(0, column).reduce((sum, width) => sum + width + gap, 0))
    const slots = rows.flatMap((row, rowIndex) =>
      row.map((slot, column) => {
        const free = (widths[column] ?? 0) - slot.width
        const alignment = matrixColumnAlignment(props, column)
        // In a column of 10, a cell of 4 shifts by 0, 6 or 3.
        const shift = alignment === MathAlignment.Start ? 0 : alignment === MathAlignment.End ? free : free / 2
        return { slot, x: (starts[column] ?? 0) + shift, y: baselines[rowIndex] ?? 0 }
      }),
    )
    return arrangementOf((starts.at(-1) ?? 0) + (widths.at(-1) ?? 0), slots)
  }

  /** Gap between columns, in mm. */
  private get columnGap(): number {
    const { columnGapRule = MathSpacing.Single, columnGap } = this.props
    const em = this.glyphFont.size * millimetresPerPoint
    if (columnGapRule === MathSpacing.Exactly) return millimetresOf(columnGap)
    if (columnGapRule === MathSpacing.Multiple) return multipleOf(columnGap) * columnUnit * em
    return spacingFactors[columnGapRule] * em
  }

  /**
   * An empty cell that isn't drawn still takes up its room, because `arrange` ignores this
   * setting.
   */
  protected override drawSlot(state: MathDrawState, slot: CMathSlot): void {
    if (!this.props.hidesPlaceholders || !slot.isEmpty()) super.drawSlot(state, slot)
  }
}

/**
 * The row needs at least one cell, as `Math.max` gives -Infinity for none.
 */
export function sizeOfRow(row: readonly CMathSlot[]): { readonly ascent: number; readonly descent: number } {
  return {
    ascent: Math.max(...row.map(({ ascent }) => ascent)),
    descent: Math.max(...row.map(descentOf)),
  }
}

registerMathObject(MathKind.Matrix, MathObjectDFH.Matrix, {
  create: id => new CMathMatrixObj(id),
  countSlots({ props }) {
    if (!(props instanceof CMathMatrixProps)) return 1
    // Infinity lifts the cap by the number of cells. Two rows and a run of three columns give 6.
    // Without columns the count stays infinite and is taken as 1, which gives 2.
    const columns = matrixColumnCount(props, Infinity)
    return Math.max(props.rowCount ?? 1, 1) * (Number.isFinite(columns) ? columns : 1)
  },
})
