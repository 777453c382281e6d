import { broadcastArguments } from '../array-helpers'
import { compareValues } from '../comparisons'
import { errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { chosenValue, firstError, isArea, prepareArguments, valueOrArray } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { boolOperand, missingBranch, type ValueOperand } from '../value-operands'
import { visitArguments } from './argument-values'
import { bool, type FunctionOptions, scalarFunction } from './scalar-function'

/**
 * Returns the function AND, which one false value decides, or OR, which one true value decides. Texts and empty cells
 * in areas and arrays are ignored. A text as an argument is an error.
 */
function combineTruths(decisive: boolean) {
  return (args: readonly Operand[]): ValueOperand => {
    let result: boolean | undefined
    for (const operand of args) {
      if (operand.type === OperandType.String) return errorValue('value')
      const isArray = operand.type === OperandType.Array
      const values = isArea(operand) ? operand.getValues() : isArray ? operand.getMatrix().flat() : [operand]
      for (const value of values) {
        const isSkipped = value.type === OperandType.String || value.type === OperandType.Empty
        if (isSkipped && value !== operand) continue
        const truth = value.toBool()
        if (truth.type !== OperandType.Bool) return truth
        if (result !== decisive) result = truth.value
        if (result !== decisive) continue
        if (!isArray) return boolOperand(decisive)
        // For OR, an error after the decisive element still counts.
        if (!decisive) break
      }
      if (isArray && decisive && result) return boolOperand(true)
    }
    return result === undefined ? errorValue('value') : boolOperand(result)
  }
}

/**
 * Returns the chosen argument unchanged, so that it can be a reference. An array of conditions gives an array of
 * choices.
 */
function evaluateIf(args: readonly Operand[], place: FormulaPlace): Operand {
  const condition = valueOrArray(args[0]!, place)
  if (condition.type !== OperandType.Array) return choose(condition, args[1]!, args[2])
  return broadcastArguments([condition, ...args.slice(1)], ([element, whenTrue, whenFalse]) =>
    chosenValue(choose(element as ValueOperand, whenTrue!, whenFalse), place.cell),
  )!
}

/** Whether the next argument of IF is needed. With a single condition only the chosen branch is. */
function needsBranch(args: readonly Operand[], place: FormulaPlace): boolean {
  const condition = valueOrArray(args[0]!, place)
  if (condition.type === OperandType.Array) return true
  const truth = condition.toBool()
  return truth.type === OperandType.Bool && truth.value === (args.length === 1)
}

function choose<Choice extends Operand>(
  condition: ValueOperand,
  whenTrue: Choice,
  whenFalse: Choice | undefined,
): Choice | ValueOperand {
  const truth = condition.toBool()
  if (truth.type === OperandType.Error) return truth
  return truth.value ? whenTrue : (whenFalse ?? missingBranch)
}

function evaluateIfs(args: readonly Operand[], { cell }: FormulaPlace): Operand {
  const { values } = prepareArguments(args, cell, { takesFirstOfArray: true })
  for (let i = 0; i < values.length; i += 2) {
    const condition = values[i]!
    if (condition.type === OperandType.Error) return condition
    if (condition.type === OperandType.String) return errorValue('value')
    const value = values[i + 1]
    if (value === undefined) break
    const truth = condition.toBool()
    if (truth.type === OperandType.Bool && truth.value) return value
  }
  return errorValue('na')
}

/**
 * Whether the next argument of IFS is needed. After the first true condition only its value is, and after an error
 * nothing is.
 */
function needsNextOfIfs(args: readonly Operand[], place: FormulaPlace): boolean {
  for (let i = 0; i < args.length; i += 2) {
    const condition = valueOrArray(args[i]!, place)
    if (condition.type === OperandType.Array) return true
    const truth = condition.toBool()
    if (truth.type === OperandType.Error) return false
    if (truth.value) return i === args.length - 1
  }
  // The last condition is not true, so its value is not needed, but the next condition is.
  return args.length % 2 === 0
}

function evaluateSwitch(args: readonly Operand[], { cell }: FormulaPlace): Operand {
  const { values } = prepareArguments(args, cell, { takesFirstOfArray: true })
  const error = firstError(values)
  if (error) return error
  const [expression, ...cases] = values as readonly ValueOperand[]
  for (let i = 0; i < cases.length; i += 2) {
    const result = cases[i + 1]
    if (isSameValue(expression!, cases[i]!)) return result ?? errorValue('na')
    if (result === undefined) return cases[i]!
  }
  return errorValue('na')
}

/** Whether type, value and letter case are the same. An empty cell also equals 0, "" and false. */
function isSameValue(left: ValueOperand, right: ValueOperand): boolean {
  if (left.type === OperandType.Error || right.type === OperandType.Error) return false
  if (left.type === OperandType.Empty || right.type === OperandType.Empty) return compareValues(left, right) === 0
  return left.type === right.type && left.value === right.value
}

/** Returns true if an odd number of values is true. */
function exclusiveOr(args: readonly Operand[]): ValueOperand {
  let count = 0
  let trueCount = 0
  const error = visitArguments(args, (value, source) => {
    if (source !== 'argument' && (value.type === OperandType.String || value.type === OperandType.Empty))
      return undefined
    const truth = value.type === OperandType.String ? errorValue('value') : value.toBool()
    if (truth.type === OperandType.Error) return truth
    count++
    if (truth.value) trueCount++
    return undefined
  })
  return error ?? (count === 0 ? errorValue('value') : boolOperand(trueCount % 2 === 1))
}

/**
 * Declares a function that replaces errors with its second argument. Without an error the second argument is not
 * needed.
 */
function replaceErrors(
  name: string,
  isReplaced: (value: ValueOperand) => boolean,
  options: FunctionOptions = {},
): FunctionDeclaration {
  return {
    name,
    minArguments: 2,
    maxArguments: 2,
    returnKind: 'array',
    ...options,
    needsNextArgument([first], place) {
      const value = valueOrArray(first!, place)
      return value.type === OperandType.Array || isReplaced(value)
    },
    evaluate([first, second], place) {
      const value = valueOrArray(first!, place)
      if (value.type !== OperandType.Array) return isReplaced(value) ? second! : value
      return broadcastArguments([value, valueOrArray(second!, place)], ([element, replacement]) =>
        isReplaced(element as ValueOperand) ? (replacement as ValueOperand) : (element as ValueOperand),
      )!
    },
  }
}

const ofAllValues = { minArguments: 1, maxArguments: 255, returnKind: 'array', givesSeveral: 'never' } as const

registerFunctions('Logical', [
  scalarFunction('TRUE', [], () => true),
  scalarFunction('FALSE', [], () => false),
  scalarFunction('NOT', [bool], truth => !truth),
  {
    name: 'XOR',
    ...ofAllValues,
    maxArguments: 254,
    isNewer: true,
    evaluate: exclusiveOr,
  },
  replaceErrors('IFERROR', ({ type }) => type === OperandType.Error),
  replaceErrors('IFNA', value => value.type === OperandType.Error && value.kind === 'na', { isNewer: true }),
  { name: 'AND', ...ofAllValues, evaluate: combineTruths(false) },
  { name: 'OR', ...ofAllValues, evaluate: combineTruths(true) },
  {
    name: 'IF',
    minArguments: 2,
    maxArguments: 3,
    returnKind: 'array',
    needsNextArgument: needsBranch,
    evaluate: evaluateIf,
  },
  {
    name: 'IFS',
    minArguments: 2,
    maxArguments: 254,
    isNewer: true,
    needsNextArgument: needsNextOfIfs,
    evaluate: evaluateIfs,
  },
  { name: 'SWITCH', minArguments: 3, maxArguments: 254, isNewer: true, evaluate: evaluateSwitch },
])
