import type { CellFont } from '../../format/cell-font'
import type { CellFormat } from '../../format/cell-format'
import type { ParsedFormula } from '../../formula/formula-owner'
import type { SheetRow } from '../lines/rows-columns'
import type { Worksheet } from '../worksheet'

/** Type of a cell's value. A boolean is stored as the number 0 or 1, an error as its text. */
export const CellValueType = { Empty: 0, Number: 1, Bool: 2, String: 3, Error: 4 } as const
export type CellValueType = (typeof CellValueType)[keyof typeof CellValueType]

/** Part of a cell's text with a font of its own. If `font` is undefined, the cell's font is used. */
export class TextRun {
  /**
   * Makes objects of other classes with the same fields a type error, because the history can only write `TextRun`
   * objects.
   */
  declare protected readonly isTextRun: true
  readonly text: string
  readonly font: Readonly<CellFont> | undefined

  constructor(text: string, font?: Readonly<CellFont>) {
    this.text = text
    this.font = font
  }
}

/**
 * One cell, as a callback sees it. Changes are stored when the callback returns. The object must not be kept after
 * that, because it is reused for the next cell. At most one of `number`, `text` and `runs` is set.
 */
export interface CellAccess {
  readonly sheet: Worksheet
  readonly row: number
  readonly column: number
  readonly valueType: CellValueType
  readonly number: number | undefined
  readonly text: string | undefined
  readonly runs: readonly TextRun[] | undefined
  /** Format of the cell, or undefined if it has none of its own. */
  readonly format: CellFormat | undefined
  /** Id of the format in `StyleCache`, or 0 if the cell has no format. */
  readonly formatId: number
  /** Formula of the cell, or undefined. All cells of a shared or array formula have the same object. */
  readonly formula: ParsedFormula | undefined
}

/** Callback for a position in a sheet. A result other than undefined ends the traversal and becomes its result. */
export type Visit<Cell, Result> = (cell: Cell, row: number, column: number) => Result | undefined
/** Callback for an existing cell. `skippedRows` is the number of hidden rows that the traversal has skipped so far. */
export type VisitExisting<Cell, Result> = (
  cell: Cell,
  row: number,
  column: number,
  skippedRows: number,
) => Result | undefined

export interface CellWalk<Result> {
  /** Whether hidden rows are skipped. */
  readonly skipHiddenRows?: boolean
  /** Called for each row that has a record, before the row's cells. Changes of the row are stored. */
  readonly visitRow?: (row: SheetRow, skippedRows: number) => Result | undefined
}
