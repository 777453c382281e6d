/**
 * Functions that are not part of the formula language. Only scripts that the user runs add them. Custom functions
 * stored in a document are kept as text and written back, but never run.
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

/** Declared type of a custom function's result. */
type CustomResultType = 'number' | 'string' | 'boolean'

export class CustomFunctionRegistry {
  private readonly workbook: Workbook
  /** Custom functions as the document stores them, or undefined. */
  text: string | undefined

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  /** Adds a function, or replaces the one of the same name. Formulas that call it are marked for recalculation. */
  add(declaration: FunctionDeclaration): void {
    registerFunctions('Custom', [declaration])
    this.replaceInFormulas(declaration)
  }

  /** Removes a function; upper and lower case make no difference. Returns false if there is no such function. */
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

  /**
   * Converts the array that a function returned. A flat array becomes one row. If the array is empty or any element
   * can't be shown in a cell, the whole result is an error.
   */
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
  const operand = ownOperand(element)
  if (type === 'number') return operand.toNumber()
  if (type === 'string') return operand.toText()
  return type === 'boolean' ? operand.toBool() : operand
}

function ownOperand(element: unknown): ValueOperand {
  if (element === undefined || element === null) return emptyOperand
  if (typeof element === 'boolean') return boolOperand(element)
  if (typeof element === 'number') return Number.isFinite(element) ? new NumberOperand(element) : errorValue('num')
  if (typeof element !== 'string') return errorValue('value')
  const kind = errorKindOfText(element)
  return errorTextOfKind(kind) === element ? errorValue(kind) : new StringOperand(element)
}
