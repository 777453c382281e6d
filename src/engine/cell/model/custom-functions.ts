/**
 * Functions beside those of the formula language. What a document brings along is kept and written back as text: nothing of it is run.
 * Only scripts that the user runs add some.
 */
import { ArrayValue } from '../formula/array-value'
import { errorKindOfText, errorTextOfKind, errorValue, type ErrorValue } from '../formula/error-value'
import type { FunctionDeclaration } from '../formula/formula-function'
import { registerFunctions, UnknownFunction, unregisterFunction } from '../formula/function-registry'
import { boolOperand, emptyOperand, NumberOperand, StringOperand, type ValueOperand } from '../formula/value-operands'
import { type FunctionOperand, OperandType, type StackEntry } from '../formula/operand-types'
import type { Workbook } from './workbook'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_onRemoveCustomFunction: []
  }
}

/** What a custom function says that it gives. */
type CustomResultType = 'number' | 'string' | 'boolean'

export class CustomFunctionRegistry {
  private readonly workbook: Workbook
  /** As the document has them. */
  text: string | undefined

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  /** Also in the place of an earlier one of the same name. Formulas that call it are calculated again. */
  add(declaration: FunctionDeclaration): void {
    registerFunctions('Custom', [declaration])
    this.replaceInFormulas(declaration)
  }

  /** In any case. False when there is no such function. */
  remove(name: string): boolean {
    const key = name.toUpperCase()
    if (!unregisterFunction('Custom', key)) return false
    this.replaceInFormulas(new UnknownFunction(key))
    this.workbook.eventBus.trigger('zyl_onRemoveCustomFunction')
    return true
  }

  private replaceInFormulas(declaration: FunctionDeclaration): void {
    const { dependencyGraph: graph } = this.workbook
    const calls = (entry: StackEntry): entry is FunctionOperand =>
      typeof entry === 'object' && entry.type === OperandType.Function && entry.declaration.name === declaration.name
    graph.visitFormulas(formula => {
      if (!formula.stack.some(calls)) return
      graph.changeFormula(formula, () => {
        formula.stack = formula.stack.map(entry => (calls(entry) ? { ...entry, declaration } : entry))
      })
      graph.markFormulaDirty(formula)
    })
  }

  /** The array that a function has given: a flat one is a row. An element that no cell can show is an error, and the whole. */
  arrayResult(value: readonly unknown[], type?: CustomResultType): ArrayValue | ErrorValue {
    const rows = value.some(Array.isArray) ? value.map(row => (Array.isArray(row) ? row : [row])) : [value]
    const width = Math.max(0, ...rows.map(row => row.length))
    if (width === 0) return errorValue('value')
    const converted: ValueOperand[][] = []
    for (const row of rows) {
      const operands: ValueOperand[] = []
      for (const element of row) {
        const operand = toOperand(element, type)
        if (operand.type === OperandType.Error) return operand
        operands.push(operand)
      }
      while (operands.length < width) operands.push(errorValue('na'))
      converted.push(operands)
    }
    return new ArrayValue(converted)
  }
}

function toOperand(element: unknown, type: CustomResultType | undefined): ValueOperand {
  const own = ownOperand(element)
  if (type === 'number') return own.toNumber()
  if (type === 'string') return own.toText()
  return type === 'boolean' ? own.toBool() : own
}

function ownOperand(element: unknown): ValueOperand {
  if (element === undefined || element === null) return emptyOperand
  if (typeof element === 'boolean') return boolOperand(element)
  if (typeof element === 'number') return Number.isFinite(element) ? new NumberOperand(element) : errorValue('num')
  if (typeof element !== 'string') return errorValue('value')
  const kind = errorKindOfText(element)
  return errorTextOfKind(kind) === element ? errorValue(kind) : new StringOperand(element)
}
