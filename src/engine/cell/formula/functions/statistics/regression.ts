/** The functions LINEST, LOGEST, TREND and GROWTH. */
import { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { isArea } from '../../function-arguments'
import { registerFunctions } from '../../function-registry'
import { OperandType } from '../../operand-types'
import { NumberOperand, type ValueOperand } from '../../value-operands'
import { AreaOperand } from '../../reference-operands'
import { visitAreaValues } from '../area-values'
import { bool, numberOrError, optional, orEmpty, scalarFunction, type ArgumentReader } from '../scalar-function'
import { dataArray } from './data-arguments'
import { type Fit, type FitStatistics, regressionCore } from '../../../../common/base/statistics/least-squares'

/** Arrangement of the variables: each is a column or a row. With a single variable, any arrangement is possible. */
type Orientation = 'columns' | 'rows' | 'any'

/**
 * What a fit needs, once checked: `variables[k][i]` is the value of variable k at observation i,
 * and each variable has as many values as `y`. For exponential functions `y` already holds
 * logarithms. `orientation` is kept so that `predict` can split new points in the same way.
 */
interface Known {
  readonly y: readonly number[]
  readonly variables: readonly (readonly number[])[]
  readonly orientation: Orientation
}

/** A table of numbers, row by row. */
interface Grid {
  /**
   * The number in row r and column c is at `r * columnCount + c`, which `variablesOf` relies on.
   */
  readonly rowCount: number
  readonly columnCount: number
  readonly numbers: readonly number[]
}

/** Reads a table of numbers. Other values and empty cells in it are errors. */
const grid: ArgumentReader<Grid> = {
  kind: 'array',
  read(argument, place) {
    const numbers: number[] = []
    if (isArea(argument)) {
      const { width, height } = argument.range
      // Values of areas are read without creating an object for each.
      const error = visitAreaValues<ErrorValue>(new AreaOperand(argument.range, argument.sheet), {
        number(value) {
          numbers.push(value)
        },
        other: value => (value.type === OperandType.Error ? value : errorValue('value')),
      })
      if (error) return error
      // A cell that reaches neither callback leaves the list short. An area of 2 × 3 cells with
      // one gap gives 5 numbers instead of 6, and the numbers after the gap would move to wrong
      // positions.
      return numbers.length === width * height ? { rowCount: height, columnCount: width, numbers } : errorValue('value')
    }
    const data = dataArray.read(argument, place)
    if (data.type === OperandType.Error) return data
    const error = data.visitElements((element, count) => {
      if (element.type === OperandType.Error) return element
      // An element that stands for several positions would be added just once here, so the list
      // would no longer fit the row and column counts.
      if (element.type !== OperandType.Number || count > 1) return errorValue('value')
      numbers.push(element.value)
      return undefined
    })
    return error ?? { rowCount: data.rowCount, columnCount: data.columnCount, numbers }
  },
}

function readKnown(data: Grid, x: Grid | undefined, isExponential: boolean): Known | ErrorValue {
  const { numbers, rowCount, columnCount } = data
  // Logarithms need positive numbers, so a single 0 or negative value makes the whole fit
  // impossible.
  if (isExponential && numbers.some(value => value <= 0)) return errorValue('num')
  const y = isExponential ? numbers.map(Math.log) : numbers
  // Without known x, the observations are numbered from 1: three values of y get the variable 1,
  // 2, 3.
  if (!x) return { y, variables: [y.map((_value, i) => i + 1)], orientation: 'any' }
  // Tables of the same shape are paired element by element as one variable, even if y has several
  // rows and columns. Otherwise y must be a single column or row: 5 × 1 values of y with 5 × 2
  // values of x give two variables in columns.
  const isSameShape = x.rowCount === rowCount && x.columnCount === columnCount
  const orientation = isSameShape ? 'any' : columnCount === 1 ? 'columns' : 'rows'
  if (!isSameShape && columnCount > 1 && rowCount > 1) return errorValue('ref')
  const variables = variablesOf(x, orientation)
  // The variables come from one table and have equal lengths, so the first stands for the others.
  return variables[0]!.length === y.length ? { y, variables, orientation } : errorValue('ref')
}

function variablesOf({ rowCount, columnCount, numbers }: Grid, orientation: Orientation): (readonly number[])[] {
  if (orientation === 'any') return [numbers]
  const [variableCount, length] = orientation === 'columns' ? [columnCount, rowCount] : [rowCount, columnCount]
  const [variableStep, step] = orientation === 'columns' ? [1, columnCount] : [columnCount, 1]
  // In a table with 3 rows and 2 columns, variable 1 in the orientation "columns" starts at index
  // 1 and moves by 2, which gives the indices 1, 3 and 5. In 2 rows of 3 columns, variable 1 in
  // the orientation "rows" takes 3, 4 and 5.
  return Array.from({ length: variableCount }, (_variable, k) =>
    Array.from({ length }, (_value, i) => numbers[k * variableStep + i * step]!),
  )
}

const knownX = optional<Grid | undefined>(grid, undefined)
const skippedX = orEmpty<Grid | undefined>(grid, undefined)
const wholeArrays = { returnKind: 'array', givesSeveral: 'always' } as const

/**
 * Declares LINEST or LOGEST, which return the coefficients from the last variable to the first, and then the constant.
 * Optional rows below them contain statistics about the fit.
 */
function estimate(name: string, isExponential: boolean): FunctionDeclaration {
  return scalarFunction(
    name,
    [grid, knownX, orEmpty(bool, true), optional(bool, false)],
    (data, x, hasConstant, hasStatistics) => {
      const known = readKnown(data, x, isExponential)
      // `Known` has no property `type`, so its presence tells an error from data.
      if ('type' in known) return known
      const fit = regressionCore(known.y, known.variables, hasConstant)
      // The exponential fit is a line through the logarithms, so its results must be converted
      // back. For y = 2, 4, 8 at x = 1, 2, 3, the line has the slope ln 2 and the constant 0,
      // which become the factor 2 and the constant 1.
      const scale = isExponential ? Math.exp : (value: number) => value
      const rows = [[...fit.coefficients.toReversed(), fit.constant].map(value => numberOrError(scale(value)))]
      // These rows aren't scaled back: for an exponential fit they describe the line through the
      // logarithms.
      if (hasStatistics) rows.push(...statisticsRows(fit.statistics))
      const missing = errorValue('na')
      // The last three rows of the statistics have two entries each. With two variables the result
      // is three columns wide, and their third column is filled with #N/A.
      return ArrayValue.of(rows.length, fit.coefficients.length + 1, (row, column) => rows[row]![column] ?? missing)
    },
    wholeArrays,
  )
}

function statisticsRows(statistics: FitStatistics): (NumberOperand | ErrorValue)[][] {
  const { coefficientErrors, constantError, degrees, explained, residual, rank } = statistics
  const total = explained + residual
  // With 90 explained, 10 residual, rank 1 and 5 degrees, this is 90 / (10 / 5) = 45. If the
  // residual or the degrees are 0, the ratio has no meaning, and NaN is passed on instead of
  // Infinity or 0.
  const strength = residual === 0 || degrees === 0 ? NaN : explained / rank / (residual / degrees)
  // The errors are reversed like the coefficients, so that each is in the column of its
  // coefficient. With the numbers above, the second row contains 90 / 100 = 0.9 and the square
  // root of 2.
  return [
    [...coefficientErrors.toReversed().map(numberOrError), numberOrError(constantError ?? 'na')],
    [total === 0 ? 1 : explained / total, degrees === 0 ? 0 : Math.sqrt(residual / degrees)].map(numberOrError),
    [strength, degrees].map(numberOrError),
    [explained, residual].map(numberOrError),
  ]
}

/** Declares TREND or GROWTH, which return the values of the fitted line at new points or at the known ones. */
function predict(name: string, isExponential: boolean): FunctionDeclaration {
  return scalarFunction(
    name,
    [grid, skippedX, skippedX, orEmpty(bool, true)],
    (data, x, newX, hasConstant) => {
      const known = readKnown(data, x, isExponential)
      if ('type' in known) return known
      // With one known variable, a new table of any shape is a list of points. With several, it
      // must be arranged like the known x, and the next check requires the same number of
      // variables.
      const variables = newX
        ? variablesOf(newX, known.variables.length === 1 ? 'any' : known.orientation)
        : known.variables
      if (variables.length !== known.variables.length) return errorValue('ref')
      const fit = regressionCore(known.y, known.variables, hasConstant)
      const values = variables[0]!.map((_value, i) => valueAt(fit, variables, i, isExponential))
      const shape = newX ?? data
      const isList = known.variables.length > 1
      // With several variables in columns, each row of the new table is one point, so 4 × 2 new
      // values give 4 × 1 results. With one variable, the result keeps the shape of the new
      // points, or of y if there are none.
      const rowCount = isList && known.orientation === 'rows' ? 1 : shape.rowCount
      const columnCount = isList && known.orientation === 'columns' ? 1 : shape.columnCount
      // The index also works for lists of points, because one of the two counts is then 1 and the
      // index is the number of the point.
      return ArrayValue.of(rowCount, columnCount, (row, column) => values[row * columnCount + column]!)
    },
    wholeArrays,
  )
}

function valueAt(fit: Fit, variables: readonly (readonly number[])[], i: number, isExponential: boolean): ValueOperand {
  // The sum starts with the constant: the constant 1 and the coefficients 2 and 3 give 1 + 8 + 15
  // = 24 at the point (4, 5).
  const value = fit.coefficients.reduce((sum, coefficient, k) => sum + coefficient * variables[k]![i]!, fit.constant)
  return numberOrError(isExponential ? Math.exp(value) : value)
}

registerFunctions('Statistical', [
  estimate('LINEST', false),
  estimate('LOGEST', true),
  predict('TREND', false),
  predict('GROWTH', true),
])
