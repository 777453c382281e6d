/** Reads the references in the fields of the solver. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { Range } from '../../model/range/range'
import type { Worksheet } from '../../model/worksheet'
import { operandOfCell } from '../cell-reading'
import { OperandType } from '../operand-types'
import { getRangesOfReference } from '../text/reference-text'
import type { TrialCell } from './trial-values'

const { ID } = c_oZylError

/** Largest number of cells in a reference. Larger areas are not plans, but whole columns that were tapped. */
const maximumCells = 10_000

type SolverField = 'objective' | 'variables'

/** Returns the range that the text refers to, or undefined if there isn't exactly one or it is too large. */
export function readSolverReference(text: string, sheet: Worksheet): Range | undefined {
  const ranges = getRangesOfReference(text.trim().replace(/^=/, ''), sheet)
  const { width, height } = ranges[0]?.rectangle ?? { width: 0, height: 0 }
  return ranges.length === 1 && width * height <= maximumCells ? ranges[0] : undefined
}

/** Returns the error id of a reference that can't be used in the field, or `ID.No` if it can. */
export function checkSolverReference(range: Range | undefined, field: SolverField): ErrorId {
  if (!range) return ID.SolverRangeError
  const { r1, c1 } = range.rectangle
  if (field === 'variables') {
    const hasFormula = cellsOf(range).some(({ sheet, row, column }) =>
      sheet.visitCell(row, column, cell => cell?.formula !== undefined),
    )
    return hasFormula ? ID.SolverVariableFormulaError : ID.No
  }
  return range.sheet.visitCell(r1, c1, cell => {
    if (cell?.formula === undefined) return ID.SolverObjectiveFormulaError
    if (operandOfCell(cell).type !== OperandType.Number) return ID.SolverObjectiveNumberError
    return range.isSingleCell() ? ID.No : ID.SolverSingleCellError
  })
}

/** Returns the cells of the range, row by row. */
export function cellsOf({ sheet, rectangle }: Range): TrialCell[] {
  const { r1, c1, width, height } = rectangle
  return Array.from({ length: width * height }, (_cell, i) => ({
    sheet,
    row: r1 + Math.floor(i / width),
    column: c1 + (i % width),
  }))
}
