import type { CellFont } from '../../format/cell-font'
import type { CellFormat } from '../../format/cell-format'
import type { ParsedFormula } from '../../formula/formula-owner'
import type { SheetRow } from '../lines/rows-columns'
import type { Worksheet } from '../worksheet'

/** What a cell's value is: a boolean is held as the number 0 or 1, an error as its text. */
export const CellValueType = { Empty: 0, Number: 1, Bool: 2, String: 3, Error: 4 } as const
export type CellValueType = (typeof CellValueType)[keyof typeof CellValueType]

/** A piece of a cell's text with a font of its own; without one it has the cell's font. */
export class TextRun {
  /** The history writes objects of this class alone: others that look like one don't compile. */
  declare protected readonly isTextRun: true
  readonly text: string
  readonly font: Readonly<CellFont> | undefined

  constructor(text: string, font?: Readonly<CellFont>) {
    this.text = text
    this.font = font
  }
}

/**
 * One cell while a callback looks at it. It is written back when the callback returns, and must not be kept: the next
 * cell reuses it. Of number, text and runs at most one is set.
 */
export interface CellAccess {
  readonly sheet: Worksheet
  readonly row: number
  readonly column: number
  readonly valueType: CellValueType
  readonly number: number | undefined
  readonly text: string | undefined
  readonly runs: readonly TextRun[] | undefined
  /** Undefined without one of its own. */
  readonly format: CellFormat | undefined
  /** The format's number in `StyleCache`; 0 for none. */
  readonly formatId: number
  /** Cells of a shared or array formula have the same one. */
  readonly formula: ParsedFormula | undefined
}

/** Ends the walk with its result, unless that is undefined. */
export type Visit<Cell, Result> = (cell: Cell, row: number, column: number) => Result | undefined
/** `skippedRows`: how many hidden rows the walk has passed over on its way down to the cell. */
export type VisitExisting<Cell, Result> = (
  cell: Cell,
  row: number,
  column: number,
  skippedRows: number,
) => Result | undefined

export interface CellWalk<Result> {
  /** Rows that the sheet hides are passed over. */
  readonly skipHiddenRows?: boolean
  /** Gets each row that has a record, before its cells. What changes in the row is kept. */
  readonly visitRow?: (row: SheetRow, skippedRows: number) => Result | undefined
}
