/** Determines which branch of an IF or SWITCH is calculated. */
import { compareValues } from '../comparisons'
import { evaluateStack } from '../evaluate-formula'
import type { FormulaPlace } from '../formula-function'
import { singleValue } from '../function-arguments'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import type { StackPart } from './call-groups'

interface Branches {
  /** Parts that are always calculated. */
  readonly conditions: readonly StackPart[]
  /** Returns the branch for the current values, or undefined if there is none. */
  choose(place: FormulaPlace): StackPart | undefined
}

/** Returns the branches of a call of IF or SWITCH, or undefined for other functions. */
export function branchesOf(name: string, args: readonly StackPart[]): Branches | undefined {
  if (name === 'IF') {
    const [condition = [], whenTrue, whenFalse] = args
    return {
      conditions: [condition],
      choose(place) {
        const truth = evaluatePart(condition, place).toBool()
        if (truth.type !== OperandType.Bool) return undefined
        return truth.value ? whenTrue : whenFalse
      },
    }
  }
  return name === 'SWITCH' ? switchBranches(args) : undefined
}

/**
 * Returns the branches of SWITCH. Its arguments are an expression, pairs of a value and a result, and optionally a
 * default.
 */
function switchBranches([expression = [], ...rest]: readonly StackPart[]): Branches {
  const pairCount = Math.floor(rest.length / 2)
  const pairs = Array.from({ length: pairCount }, (_pair, i) => [rest[2 * i]!, rest[2 * i + 1]!] as const)
  return {
    conditions: [expression, ...pairs.map(([value]) => value)],
    choose(place) {
      const expressionValue = evaluatePart(expression, place)
      const pair = pairs.find(([value]) => isEqual(expressionValue, evaluatePart(value, place)))
      return pair ? pair[1] : rest[2 * pairCount]
    },
  }
}

function isEqual(left: ValueOperand, right: ValueOperand): boolean {
  return left.type !== OperandType.Error && right.type !== OperandType.Error && compareValues(left, right) === 0
}

function evaluatePart(part: StackPart, place: FormulaPlace): ValueOperand {
  return singleValue(evaluateStack(part, place), place.cell)
}
