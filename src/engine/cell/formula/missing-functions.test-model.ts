/** Simple worksheet functions for tests of recalculation that don't load the function library. */
import { isArea, isCell } from './function-arguments'
import { FunctionRegistry, registerFunctions } from './function-registry'
import type { FunctionDeclaration } from './formula-function'
import { OperandType } from './operand-types'
import { NumberOperand } from './value-operands'

const functions: readonly FunctionDeclaration[] = [
  {
    name: 'SUM',
    minArguments: 1,
    maxArguments: 255,
    argumentKinds: ['array'],
    // Flattens areas, arrays, cells and plain values into one list. Only number operands add to
    // the sum: a text or boolean counts as 0, even when it is written directly as an argument.
    evaluate(args) {
      const values = args.flatMap(arg =>
        isArea(arg)
          ? arg.getValues()
          : arg.type === OperandType.Array
            ? arg.getMatrix().flat()
            : isCell(arg)
              ? [arg.getValue()]
              : [arg],
      )
      // The first error in argument order becomes the result, before anything is added up.
      const error = values.find(value => value.type === OperandType.Error)
      return (
        error ??
        new NumberOperand(values.reduce((sum, value) => sum + (value.type === OperandType.Number ? value.value : 0), 0))
      )
    },
  },
  {
    name: 'ROW',
    minArguments: 0,
    maxArguments: 1,
    argumentKinds: ['reference'],
    // Rows count from 0 here, so r1 = 4 gives 5. Without a reference, the cell of the formula is
    // used.
    evaluate: ([reference], { cell }) =>
      new NumberOperand((reference && 'range' in reference ? reference.range : cell).r1 + 1),
  },
]

/**
 * Functions that the registry already knows are left out, so a library loaded earlier keeps its
 * own versions.
 */
export function registerMissingFunctions(): void {
  registerFunctions(
    'Mathematical',
    functions.filter(({ name }) => !FunctionRegistry.find(name)),
  )
}
