/** Functions over one field of the records that meet criteria. */
import { type ErrorValue, errorValue, type FormulaErrorKind } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { matrixArgument } from '../../function-arguments'
import { registerFunctions } from '../../function-registry'
import { type Matrix, OperandType } from '../../operand-types'
import { emptyOperand, type ValueOperand } from '../../value-operands'
import { type PlainResult, scalarFunction, type Taking, value } from '../scalar-function'
import { deviationOf, varianceOf } from '../statistics/summaries'
import { fieldColumn, matchingRecords } from './matching-records'

/** An area or an array; everything else is the div error. */
const table: Taking<Matrix> = {
  kind: 'array',
  take: (operand, _place, leavesOut) => matrixArgument(operand, { leavesOut }),
}

type Compute = (values: readonly ValueOperand[]) => PlainResult

function databaseFunction(name: string, compute: Compute, countsRecords = false): FunctionDeclaration {
  return scalarFunction(name, [table, value, table], (records, field, criteria) => {
    const column = fieldColumn(records, field)
    const isWholeRecord = countsRecords && field.type === OperandType.Empty
    if (records.length === 0 || (column === undefined && !isWholeRecord)) return errorValue('div')
    const matching = matchingRecords(records, criteria)
    if (!matching) return errorValue('value')
    if (column === undefined) return matching.length
    return compute(matching.map(record => record[column] ?? emptyOperand))
  })
}

/** The first error among the values is the result. */
function ofNumbers(compute: (numbers: readonly number[]) => number | FormulaErrorKind): Compute {
  return values => {
    const error = values.find((each): each is ErrorValue => each.type === OperandType.Error)
    if (error) return error
    return plainResult(compute(values.flatMap(each => (each.type === OperandType.Number ? [each.value] : []))))
  }
}

/** Texts that begin with a number count with it; everything else that is no number does not. */
function ofLeadingNumbers(compute: (numbers: readonly number[]) => number | FormulaErrorKind): Compute {
  return values =>
    plainResult(
      compute(values.map(each => Number.parseFloat(String(each.value))).filter(number => Number.isFinite(number))),
    )
}

function plainResult(result: number | FormulaErrorKind): number | ErrorValue {
  return typeof result === 'number' ? result : errorValue(result)
}

const sumOf = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0)

registerFunctions('Database', [
  databaseFunction(
    'DAVERAGE',
    ofLeadingNumbers(numbers => (numbers.length === 0 ? 'div' : sumOf(numbers) / numbers.length)),
  ),
  databaseFunction('DCOUNT', values => values.filter(({ type }) => type === OperandType.Number).length, true),
  databaseFunction('DCOUNTA', values => values.filter(({ type }) => type !== OperandType.Empty).length, true),
  databaseFunction('DGET', ([only, ...others]) => {
    if (!only) return errorValue('value')
    return others.length > 0 ? errorValue('num') : only
  }),
  databaseFunction(
    'DMAX',
    ofNumbers(numbers => numbers.reduce((a, b) => Math.max(a, b), numbers[0] ?? 0)),
  ),
  databaseFunction(
    'DMIN',
    ofNumbers(numbers => numbers.reduce((a, b) => Math.min(a, b), numbers[0] ?? 0)),
  ),
  databaseFunction(
    'DPRODUCT',
    ofNumbers(numbers => (numbers.length === 0 ? 0 : numbers.reduce((product, number) => product * number, 1))),
  ),
  databaseFunction(
    'DSTDEV',
    ofLeadingNumbers(numbers => deviationOf(numbers, false)),
  ),
  databaseFunction(
    'DSTDEVP',
    ofNumbers(numbers => deviationOf(numbers, true)),
  ),
  databaseFunction('DSUM', ofNumbers(sumOf)),
  databaseFunction(
    'DVAR',
    ofNumbers(numbers => varianceOf(numbers, false)),
  ),
  databaseFunction(
    'DVARP',
    ofNumbers(numbers => varianceOf(numbers, true)),
  ),
])
