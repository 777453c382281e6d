/** Links that formulas add to their cells. */
import { calculateForCell } from '../../model/cells/formula-results'
import type { Worksheet } from '../../model/worksheet'
import { singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { BoolOperand, NumberOperand, StringOperand, type ValueOperand } from '../value-operands'

/** Link targets, by the results of HYPERLINK. */
const targets = new WeakMap<Operand, string>()

/** Copies a value, because operands are shared and the link belongs to this result only. */
function ownCopy(value: ValueOperand): ValueOperand {
  switch (value.type) {
    case OperandType.Number:
      return new NumberOperand(value.value, value.format)
    case OperandType.Bool:
      return new BoolOperand(value.value)
    case OperandType.String:
      return new StringOperand(value.value)
    default:
      // An empty link name is shown as 0.
      return value.type === OperandType.Empty ? new NumberOperand(0) : value
  }
}

/** Returns the current link target of the formula in the cell, or undefined if its result is not a link. */
export function hyperlinkOfFormula(sheet: Worksheet, row: number, column: number): string | undefined {
  const formula = sheet.visitCell(row, column, cell => cell?.formula)
  const callsHyperlink = formula?.stack.some(
    entry => typeof entry === 'object' && entry.type === OperandType.Function && entry.declaration.name === 'HYPERLINK',
  )
  if (!formula || !callsHyperlink) return undefined
  const { r1, c1 } = formula.array?.range ?? { r1: row, c1: column }
  const result = calculateForCell(formula, sheet, r1, c1)
  const shown = result.type === OperandType.Array ? result.getElement(row - r1, column - c1) : result
  return (shown && targets.get(shown)) || undefined
}

registerFunctions('LookupAndReference', [
  {
    name: 'HYPERLINK',
    minArguments: 1,
    maxArguments: 2,
    evaluate([location, name], { cell }) {
      const target = singleValue(location!, cell).toText()
      if (target.type === OperandType.Error) return target
      const shown = name ? singleValue(name, cell) : target
      if (shown.type === OperandType.Error) return shown
      const result = ownCopy(shown)
      targets.set(result, target.value)
      return result
    },
  },
])
