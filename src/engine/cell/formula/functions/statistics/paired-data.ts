/** Functions for the correlation, the covariance and the regression line of pairs of numbers. */
import { type ErrorValue, errorValue, type FormulaErrorKind } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { sheetsBetween } from '../../formula-sheets'
import { isArea } from '../../function-arguments'
import { registerFunctions } from '../../function-registry'
import { type Operand, OperandType } from '../../operand-types'
import { AreaOperand } from '../../reference-operands'
import { visitAreaValues } from '../area-values'
import {
  type FunctionOptions,
  number,
  numberOrError,
  operand,
  scalarFunction,
  type ArgumentReader,
} from '../scalar-function'
import { dataArray, withoutFiller } from './data-arguments'
import { meanOf } from '../../../../common/base/statistics/moments'

/** The numbers of an argument and their positions in it, row by row. */
interface DataList {
  /**
   * Counts all positions, also those without a number, because the lengths of two lists are
   * compared by it. Only the total matters, so 2 rows of 3 match 3 rows of 2.
   */
  readonly length: number
  /**
   * Has one entry for each entry of `numbers`. `readPairs` goes through both lists once and relies
   * on ascending positions.
   */
  readonly positions: number[]
  readonly numbers: number[]
}

interface Pairs {
  readonly count: number
  readonly meanX: number
  readonly meanY: number
  /** Sum of the squared deviations of x from its mean. */
  readonly xx: number
  /** Sum of the squared deviations of y from its mean. */
  readonly yy: number
  /** Sum of the products of both deviations. */
  readonly xy: number
}

/**
 * What a function tolerates in its arguments. An option that is left out means that such arguments
 * give an error.
 */
interface Accepted {
  /** Whether areas over several sheets are accepted. */
  readonly sheets?: boolean
  /** Whether lists of different lengths are accepted. The rest of the longer one is ignored. */
  readonly lengths?: boolean
}

function readList(argument: Operand, accepted: Accepted): DataList | ErrorValue {
  const positions: number[] = []
  const numbers: number[] = []
  const add = (position: number, value: number): void => {
    positions.push(position)
    numbers.push(value)
  }
  if (argument.type === OperandType.Error) return argument
  if (argument.type === OperandType.Array) {
    const { rowCount, columnCount } = argument
    withoutFiller(argument).visitElements((element, _count, row, column) => {
      // Other elements are skipped but keep their position: {1,"a",3} gives the positions 0 and 2
      // and the length 3.
      if (element.type === OperandType.Number) add(row * columnCount + column, element.value)
    })
    return { length: rowCount * columnCount, positions, numbers }
  }
  if (!isArea(argument)) return errorValue('value')
  const sheets = sheetsBetween(argument.sheet, argument.lastSheet)
  if (sheets.length === 0) return errorValue('ref')
  if (sheets.length > 1 && !accepted.sheets) return errorValue('value')
  const { c1, r1, width, height } = argument.range
  for (const [i, sheet] of sheets.entries()) {
    // Each sheet gets its own block of positions, so the same cell on two sheets is never
    // confused. With an area of 2 columns and 3 rows, the first cell on the second sheet has
    // position 6.
    const start = i * width * height
    visitAreaValues(new AreaOperand(argument.range, sheet), {
      number(value, row, column) {
        add(start + (row - r1) * width + column - c1, value)
      },
    })
  }
  return { length: sheets.length * width * height, positions, numbers }
}

/** Reads pairs of numbers. Only positions at which both lists have a number are used. */
function readPairs(first: Operand, second: Operand, accepted: Accepted): Pairs | ErrorValue {
  // The y values are the first argument. Their error is returned before x is read, so it wins if
  // both lists have one. Only errors have a `type`, which tells them from lists.
  const y = readList(first, accepted)
  if ('type' in y) return y
  const x = readList(second, accepted)
  if ('type' in x) return x
  if (x.length !== y.length && !accepted.lengths) return errorValue('na')
  const [xs, ys]: [number[], number[]] = [[], []]
  let next = 0
  for (const [i, position] of y.positions.entries()) {
    // Both lists are walked in step, and `next` never goes back. With y at 0, 2, 3 and x at 0, 1,
    // 3, the positions 0 and 3 become pairs. Positions past the end of a shorter list find no
    // partner and drop out.
    while (next < x.positions.length && x.positions[next]! < position) next++
    if (x.positions[next] !== position) continue
    xs.push(x.numbers[next]!)
    ys.push(y.numbers[i]!)
  }
  // The means come after the pairing, so that a number without a partner has no influence on them.
  const [meanX, meanY] = [meanOf(xs), meanOf(ys)]
  let [xx, yy, xy] = [0, 0, 0]
  for (const [i, value] of xs.entries()) {
    const [dx, dy] = [value - meanX, ys[i]! - meanY]
    xx += dx * dx
    yy += dy * dy
    xy += dx * dy
  }
  // Without pairs, the count and all three sums are 0. The functions that divide have to check for
  // this themselves.
  return { count: xs.length, meanX, meanY, xx, yy, xy }
}

/**
 * Declares a function of y values and x values, both read by `reader`. An error from reading is
 * passed on, and `compute` sees only the sums, never the lists.
 */
function pairFunction(
  name: string,
  accepted: Accepted,
  compute: (pairs: Pairs) => number | FormulaErrorKind,
  reader: ArgumentReader<Operand> = operand,
  options?: FunctionOptions,
): FunctionDeclaration {
  return scalarFunction(
    name,
    [reader, reader],
    (first, second) => {
      const pairs = readPairs(first, second, accepted)
      return 'type' in pairs ? pairs : numberOrError(compute(pairs))
    },
    options,
  )
}

function correlation({ xx, yy, xy }: Pairs): number | 'div' {
  if (xx === 0 || yy === 0) return 'div'
  // Dividing by one root after the other avoids the product of xx and yy, which overflows if both
  // are 1e200. Rounding can push the quotient slightly beyond 1 or -1, so it is limited.
  return Math.max(-1, Math.min(1, xy / Math.sqrt(xx) / Math.sqrt(yy)))
}

/** Returns the value of the regression line at x. */
function lineAt(x: number, { count, meanX, meanY, xx, xy }: Pairs): number | 'div' {
  // The line goes through the point of both means. For the points (1, 2) and (3, 6), the means are
  // 2 and 4, xx is 2 and xy is 4, so the value at 0 is 4 + 2 * (0 - 2) = 0.
  return count === 0 || xx === 0 ? 'div' : meanY + (xy / xx) * (x - meanX)
}

function squaredCorrelation(pairs: Pairs): number | 'div' {
  const result = correlation(pairs)
  return typeof result === 'number' ? result * result : result
}

const sheets = { sheets: true } as const
const newer = { isNewer: true } as const

registerFunctions('Statistical', [
  pairFunction('CORREL', sheets, correlation),
  pairFunction('PEARSON', sheets, correlation),
  pairFunction('RSQ', {}, squaredCorrelation),
  pairFunction('COVAR', { lengths: true }, ({ count, xy }) => (count === 0 ? 'div' : xy / count)),
  pairFunction('COVARIANCE.P', {}, ({ count, xy }) => (count === 0 ? 'div' : xy / count), dataArray, newer),
  pairFunction('COVARIANCE.S', {}, ({ count, xy }) => (count < 2 ? 'div' : xy / (count - 1)), dataArray, newer),
  pairFunction('SLOPE', sheets, ({ xx, xy }) => (xx === 0 ? 'div' : xy / xx)),
  pairFunction('INTERCEPT', { sheets: true, lengths: true }, pairs => lineAt(0, pairs)),
  pairFunction('STEYX', {}, ({ count, xx, yy, xy }) => {
    if (xx === 0 || yy === 0 || count < 3) return 'div'
    // The difference is the sum of the squared distances from the line. Rounding can make it
    // slightly negative if the points lie on the line, and the root would then be NaN. Slope and
    // intercept are both estimated, hence count - 2.
    return Math.sqrt(Math.max(0, yy - (xy * xy) / xx) / (count - 2))
  }),
  scalarFunction('FORECAST', [number, operand, operand], (x, knownY, knownX) => {
    const pairs = readPairs(knownY, knownX, sheets)
    return 'type' in pairs ? pairs : numberOrError(lineAt(x, pairs))
  }),
])
