/** Functions that summarise one field of the records that meet criteria. */
import { errorValue, type FormulaErrorKind } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { firstError, isArea, matrixArgument } from '../../function-arguments'
import { registerFunctions } from '../../function-registry'
import { type Matrix, OperandType } from '../../operand-types'
import { emptyOperand, type ValueOperand } from '../../value-operands'
import { numberOrError, type PlainResult, scalarFunction, type ArgumentReader, value } from '../scalar-function'
import { DatabaseAggregate } from './database-aggregate'
import { fieldColumn, matchingRecords } from './matching-records'

/** Reads an area or an array. Any other value gives the #DIV/0! error. */
const table: ArgumentReader<Matrix> = {
  kind: 'array',
  read: (operand, _place, leavesOut) => matrixArgument(operand, { leavesOut }),
}

/**
 * Reads a table of criteria. Rows below the sheet's last cell are not read, so an empty row is added for them, which
 * all records meet.
 */
const criteriaTable: ArgumentReader<Matrix> = {
  kind: 'array',
  read(operand, place, leavesOut) {
    const rows = table.read(operand, place, leavesOut)
    if ('type' in rows || !isArea(operand) || rows.length >= operand.range.height) return rows
    const [headings = [], ...others] = rows
    return operand.range.height > 1 ? [headings, ...others, []] : rows
  },
}

type Compute = (values: readonly ValueOperand[]) => PlainResult

function databaseFunction(name: string, compute: Compute, countsRecords = false): FunctionDeclaration {
  return scalarFunction(name, [table, value, criteriaTable], (records, field, criteria) => {
    const column = fieldColumn(records, field)
    const isWholeRecord = countsRecords && field.type === OperandType.Empty
    if (records.length === 0 || (column === undefined && !isWholeRecord)) return errorValue('div')
    const matching = matchingRecords(records, criteria)
    if (!matching) return errorValue('value')
    if (column === undefined) return matching.length
    return compute(matching.map(record => record[column] ?? emptyOperand))
  })
}

type Finish = (aggregate: DatabaseAggregate) => number | FormulaErrorKind

/**
 * Returns a function that summarises the numbers among the values. If there are errors among them, it returns the first
 * one.
 */
function ofNumbers(finish: Finish): Compute {
  return values => {
    const aggregate = new DatabaseAggregate()
    for (const each of values) aggregate.merge(DatabaseAggregate.ofValue(each))
    if (aggregate.hasError) return firstError(values)!
    return numberOrError(finish(aggregate))
  }
}

/** Returns a function that summarises numbers and texts that begin with a number. Other values are ignored. */
function ofLeadingNumbers(finish: Finish): Compute {
  return values => {
    const aggregate = new DatabaseAggregate()
    for (const each of values) {
      const number = Number.parseFloat(String(each.value))
      if (Number.isFinite(number)) aggregate.merge(DatabaseAggregate.ofNumber(number))
    }
    return numberOrError(finish(aggregate))
  }
}

/** Returns a function that reads a result, or returns 0 if there are no numbers. */
const ifAny = (read: (aggregate: DatabaseAggregate) => number) => (aggregate: DatabaseAggregate) =>
  aggregate.numericCount === 0 ? 0 : read(aggregate)
const average: Finish = ({ sum, numericCount }) => (numericCount === 0 ? 'div' : sum / numericCount)

registerFunctions('Database', [
  databaseFunction('DAVERAGE', ofLeadingNumbers(average)),
  databaseFunction('DCOUNT', values => values.filter(({ type }) => type === OperandType.Number).length, true),
  databaseFunction('DCOUNTA', values => values.filter(({ type }) => type !== OperandType.Empty).length, true),
  databaseFunction('DGET', ([only, ...others]) => {
    if (!only) return errorValue('value')
    return others.length > 0 ? errorValue('num') : only
  }),
  databaseFunction('DMAX', ofNumbers(ifAny(({ max }) => max))),
  databaseFunction('DMIN', ofNumbers(ifAny(({ min }) => min))),
  databaseFunction('DPRODUCT', ofNumbers(ifAny(({ product }) => product))),
  databaseFunction(
    'DSTDEV',
    ofLeadingNumbers(aggregate => aggregate.deviation(false)),
  ),
  databaseFunction(
    'DSTDEVP',
    ofNumbers(aggregate => aggregate.deviation(true)),
  ),
  databaseFunction(
    'DSUM',
    ofNumbers(({ sum }) => sum),
  ),
  databaseFunction(
    'DVAR',
    ofNumbers(aggregate => aggregate.variance(false)),
  ),
  databaseFunction(
    'DVARP',
    ofNumbers(aggregate => aggregate.variance(true)),
  ),
])
