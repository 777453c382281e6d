/** SUBTOTAL and AGGREGATE, which apply other functions to the cells that a list shows. */
import { ArrayValue } from '../array-value'
import { errorValue } from '../error-value'
import type { FormulaPlace } from '../formula-function'
import { isReference, singleValue } from '../function-arguments'
import { FunctionRegistry, registerFunctions } from '../function-registry'
import { type MatrixOptions, type Operand, OperandType } from '../operand-types'

/** Functions that SUBTOTAL can call, in the order of their numbers from 1. */
const subtotalFunctions = [
  'AVERAGE',
  'COUNT',
  'COUNTA',
  'MAX',
  'MIN',
  'PRODUCT',
  'STDEV',
  'STDEVP',
  'SUM',
  'VAR',
  'VARP',
] as const
/** Functions that take a whole list and then a number. */
const listFunctions = ['LARGE', 'SMALL', 'PERCENTILE.INC', 'QUARTILE.INC', 'PERCENTILE.EXC', 'QUARTILE.EXC'] as const
const aggregateFunctions: readonly string[] = [...subtotalFunctions, 'MEDIAN', 'MODE.SNGL', ...listFunctions]

/** If the function number is above this, SUBTOTAL leaves out all hidden rows instead of only filtered ones. */
const allHiddenFrom = 100

function call(
  name: string | undefined,
  args: readonly Operand[],
  place: FormulaPlace,
  leavesOut: MatrixOptions,
): Operand {
  const declaration = name === undefined ? undefined : FunctionRegistry.find(name)
  if (!declaration) return errorValue('value')
  if (args.length < declaration.minArguments || args.length > declaration.maxArguments) return errorValue('value')
  return { ...declaration, leavesOut }.evaluate(args, place)
}

function wholeNumber(argument: Operand, { cell }: FormulaPlace): number | undefined {
  const number = singleValue(argument, cell).toNumber()
  return number.type === OperandType.Number ? Math.trunc(number.value) : undefined
}

function subtotal([choice, ...references]: readonly Operand[], place: FormulaPlace): Operand {
  const chosen = singleValue(choice!, place.cell)
  if (chosen.type === OperandType.Error) return chosen
  const number = wholeNumber(chosen, place) ?? 0
  const error = references.find(({ type }) => type === OperandType.Error)
  if (error) return error
  if (!references.every(isReference)) return errorValue('value')
  const leavesOutAll = number > allHiddenFrom
  return call(subtotalFunctions[number - 1 - (leavesOutAll ? allHiddenFrom : 0)], references, place, {
    skipHiddenRows: leavesOutAll ? 'all' : 'filtered',
    skipNestedSubtotals: true,
  })
}

/**
 * Calculates AGGREGATE. Options 0 to 3 leave out other subtotals, options 1, 3, 5 and 7 hidden rows, and options 2, 3,
 * 6 and 7 errors.
 */
function aggregate([choice, option, ...rest]: readonly Operand[], place: FormulaPlace): Operand {
  for (const argument of [choice!, option!]) {
    const value = singleValue(argument, place.cell)
    if (value.type === OperandType.Error) return value
  }
  const options = wholeNumber(option!, place)
  const number = wholeNumber(choice!, place) ?? 0
  if (options === undefined || options < 0 || options > 7) return errorValue('value')
  const skipErrors = [2, 3, 6, 7].includes(options)
  const args = skipErrors ? rest.map(withoutErrors) : rest
  return call(aggregateFunctions[number - 1], args, place, {
    ...(options % 2 === 1 && { skipHiddenRows: 'all' as const }),
    skipErrors,
    skipNestedSubtotals: options < 4,
  })
}

/**
 * Removes the errors from an array. Areas don't need this, because their errors are left out when the cells are read.
 */
function withoutErrors(argument: Operand): Operand {
  if (argument.type !== OperandType.Array) return argument
  const values = argument
    .getMatrix()
    .flat()
    .filter(({ type }) => type !== OperandType.Error)
  return values.length > 0 ? new ArrayValue([values]) : errorValue('num')
}

registerFunctions('Mathematical', [
  { name: 'SUBTOTAL', minArguments: 2, maxArguments: 255, argumentKinds: ['any', 'reference'], evaluate: subtotal },
  {
    name: 'AGGREGATE',
    minArguments: 3,
    maxArguments: 255,
    argumentKinds: ['any', 'any', 'array'],
    isNewer: true,
    evaluate: aggregate,
  },
])
