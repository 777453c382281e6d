import type { MathPoint, MathSize } from '../math-layout'
import type { CMathSlot } from '../slot/math-slot'
import type { MathDrawState } from '../text/math-drawing'
import type { MathPiece } from '../text/math-piece'
import type { CMathObject } from './math-object'

/** What stands in a cell: an argument, or a part that the object has made for itself. */
export type MathCell = CMathSlot | CMathObject

export type RowAlignment = 'baseline' | 'top' | 'bottom'
export type ColumnAlignment = 'centre' | 'left' | 'right'

interface Row {
  readonly ascent: number
  readonly height: number
  readonly highest: number
}

/** Rows and columns of cells. Its baseline is that of the first row, unless the object says otherwise. Lengths in mm. */
export class MathGrid implements MathSize {
  /** By rows. */
  cells: readonly (readonly MathCell[])[] = []
  rowGap = 0
  columnGap = 0
  /** For each row, or for the rows that have one; the others are aligned by their baselines. */
  rowAlignments: readonly (RowAlignment | undefined)[] = []
  /** The others are centred. */
  columnAlignments: readonly (ColumnAlignment | undefined)[] = []

  rows: readonly Row[] = []
  columnWidths: readonly number[] = []
  width = 0
  height = 0
  ascent = 0

  measure(): void {
    const { cells, rowGap, columnGap } = this
    for (const row of cells) for (const cell of row) cell.measure()
    const columns = Math.max(0, ...cells.map(row => row.length))
    this.columnWidths = Array.from({ length: columns }, (_, column) =>
      Math.max(0, ...cells.map(row => row[column]?.width ?? 0)),
    )
    this.rows = cells.map(row => {
      const ascent = Math.max(0, ...row.map(cell => cell.ascent))
      const descent = Math.max(0, ...row.map(cell => cell.height - cell.ascent))
      return { ascent, height: ascent + descent, highest: Math.max(0, ...row.map(cell => cell.height)) }
    })
    const gaps = (count: number, gap: number): number => Math.max(count - 1, 0) * gap
    this.width = sum(this.columnWidths) + gaps(columns, columnGap)
    this.height = sum(this.rows.map(({ height }) => height)) + gaps(cells.length, rowGap)
    this.ascent = this.rows[0]?.ascent ?? 0
  }

  /** Where a cell stands in its row and column: from the left end of the column, and from the top of the row. */
  align(row: number, column: number): MathPoint {
    const cell = this.cells[row]?.[column]
    const size = this.rows[row]
    if (!cell || !size) return { x: 0, y: 0 }
    const free = (this.columnWidths[column] ?? 0) - cell.width
    const { [column]: horizontal = 'centre' } = this.columnAlignments
    const { [row]: vertical = 'baseline' } = this.rowAlignments
    return {
      x: horizontal === 'centre' ? free / 2 : horizontal === 'right' ? free : 0,
      y: vertical === 'baseline' ? size.ascent - cell.ascent : vertical === 'bottom' ? size.highest - cell.height : 0,
    }
  }

  /** The point is the top left corner. */
  place({ x: left, y: top }: Readonly<MathPoint>, piece: MathPiece): void {
    let y = top
    this.cells.forEach((row, rowIndex) => {
      let x = left
      row.forEach((cell, column) => {
        const offset = this.align(rowIndex, column)
        placeCell(cell, { x: x + offset.x, y: y + offset.y }, piece)
        x += (this.columnWidths[column] ?? 0) + this.columnGap
      })
      y += (this.rows[rowIndex]?.height ?? 0) + this.rowGap
    })
  }

  draw(state: MathDrawState, object: CMathObject): void {
    for (const row of this.cells) for (const cell of row) state.drawCell(cell, object)
  }
}

/** Places a slot or a part with its top left corner at the point. */
export function placeCell(cell: MathCell, { x, y }: Readonly<MathPoint>, piece: MathPiece): void {
  const isSlot = cell.itemKind === 'mathSlot'
  cell.setPosition({ x, y: isSlot ? y + cell.ascent : y }, piece)
}

function sum(lengths: readonly number[]): number {
  return lengths.reduce((total, length) => total + length, 0)
}
