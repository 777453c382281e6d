/** The functions CHITEST, FTEST, TTEST and ZTEST. */
import { registerFunctions } from '../../function-registry'
import { errorValue } from '../../error-value'
import { integer, number, numberOrError, optional, scalarFunction } from '../scalar-function'
import { dataArray, numbersOf } from './data-arguments'
import { momentsOf } from '../../../../common/base/statistics/moments'
import { normalDistribution } from './normal'
import { chiSquareTestCore, fTestCore, tTestCore } from './test-cores'

// Wraps the test cores, which return either a number or an error kind, so that `numberOrError` can
// turn both into a cell result. The t test's `tails` is checked here because the core multiplies
// by it unchecked, while ZTEST is calculated in place.
registerFunctions('Statistical', [
  scalarFunction('CHITEST', [dataArray, dataArray], (actual, expected) =>
    numberOrError(chiSquareTestCore(actual, expected)),
  ),
  scalarFunction('FTEST', [dataArray, dataArray], (first, second) =>
    numberOrError(fTestCore(numbersOf(first), numbersOf(second))),
  ),
  scalarFunction('TTEST', [dataArray, dataArray, integer, integer], (first, second, tails, type) =>
    tails === 1 || tails === 2 ? numberOrError(tTestCore(first, second, tails, type)) : errorValue('num'),
  ),
  scalarFunction(
    'ZTEST',
    [dataArray, number, optional<number | undefined>(number, undefined)],
    (data, x, deviation) => {
      if (deviation !== undefined && deviation <= 0) return errorValue('num')
      const { count, mean, squares } = momentsOf(numbersOf(data))
      // A single number gives 0 / 0, so this can be NaN until the count check below.
      const known = deviation ?? Math.sqrt(squares / (count - 1))
      if (count <= 1 || known === 0) return errorValue('div')
      // Subtracting the mean from x makes the argument negative when the mean is larger: mean 5, x
      // 4, count 4 and deviation 2 give -1.
      return normalDistribution(((x - mean) * Math.sqrt(count)) / known)
    },
  ),
])
