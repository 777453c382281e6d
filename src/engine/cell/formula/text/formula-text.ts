/** Writes the text of a formula from its output stack. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { FunctionDeclaration } from '../formula-function'
import { functionFileName } from '../function-registry'
import { OperandType, type OperatorOperand, type StackEntry } from '../operand-types'
import { arrayLiteralText, elementText } from './array-literal'
import { type FormulaForm, type FormulaNotation, formulaNotation } from './formula-language'
import { type FormulaReference, isFormulaReference } from './parse-result'
import { toR1C1 } from './r1c1'
import { sheetPrefixText } from './reference-parser'
import { structuredReferenceText } from './structured-reference'

/** Returns the text of a formula. In R1C1 style, relative references are counted from `cell`. */
export function formulaText(stack: readonly StackEntry[], cell: CellRectangle, form: FormulaForm = 'stored'): string {
  const notation = formulaNotation(form)
  const { argument } = notation.separators
  // Works as a stack of finished texts: operands add one, and operators and functions replace
  // theirs with the combined text.
  const texts: string[] = []
  let argumentCount = 0
  for (const entry of stack) {
    // A bare number is the argument count of the function that follows it directly, not a constant
    // of the formula.
    if (typeof entry === 'number') {
      argumentCount = entry
      continue
    }
    switch (entry.type) {
      case OperandType.Function: {
        // Takes only the function's own arguments. For "5+IF(1,2)" the texts are 5, 1 and 2, and a
        // count of 2 leaves 5 for the operator. A count of 0 takes nothing.
        const args = texts.splice(texts.length - argumentCount, argumentCount)
        texts.push(`${functionText(entry.declaration, notation)}(${joinTexts(args, argument)})`)
        break
      }
      case OperandType.Operator:
        writeOperator(entry, texts)
        break
      case OperandType.Parentheses:
        // Parentheses have their own entry because no other step adds them by priority; without it
        // "(1+2)*3" would be written as "1+2*3".
        texts.push(`(${texts.pop()})`)
        break
      // These markers have no text of their own, and must not add one, or the next function would
      // take it as an argument.
      case OperandType.ArrayArgumentStart:
      case OperandType.ArrayArgumentEnd:
      case OperandType.ArgumentGate:
        break
      case OperandType.Array:
        texts.push(arrayLiteralText(entry, notation))
        break
      default:
        texts.push(isFormulaReference(entry) ? referenceText(entry, cell, notation) : elementText(entry, notation))
    }
  }
  // Several texts are a list of references.
  return joinTexts(texts, argument)
}

/** Joins texts without copying them, unlike `join`. This matters for deeply nested functions. */
function joinTexts(texts: readonly string[], separator: string): string {
  let joined = texts[0] ?? ''
  for (let i = 1; i < texts.length; i++) joined += separator + texts[i]
  return joined
}

function writeOperator({ name, argumentCount }: OperatorOperand, texts: string[]): void {
  // The right operand was added last, so it has to be taken first; otherwise "1-2" would become
  // "2-1".
  const right = texts.pop()
  if (argumentCount === 2) texts.push(`${texts.pop()}${name}${right}`)
  else if (name === '%') texts.push(`${right}%`)
  else texts.push((name === 'un_minus' ? '-' : '+') + right)
}

function functionText(declaration: FunctionDeclaration, { form, words }: FormulaNotation): string {
  if (form === 'file') return functionFileName(declaration)
  return form === 'screen' ? words.functionName(declaration.name) : declaration.name
}

/** Returns the text of a reference, including the sheet if the reference names it. */
function referenceText(reference: FormulaReference, cell: CellRectangle, notation: FormulaNotation): string {
  // Only R1C1 style needs the formula's cell: a relative A1 is written as "R[-1]C[-1]" from B2,
  // but as "RC" from A1 itself.
  const cellsText = (range: CellRectangle) => (notation.isR1C1 ? toR1C1(range, cell) : range.toA1())
  switch (reference.type) {
    case OperandType.Table:
      return structuredReferenceText(reference, notation)
    case OperandType.Unbound: {
      const { prefix, target } = reference
      // The target is either a name, written as it stands, or a range, which follows the notation
      // like other cells.
      return sheetPrefixText(prefix) + (typeof target === 'string' ? target : cellsText(target))
    }
    case OperandType.Name:
      return reference.value
    case OperandType.Name3D:
      return sheetText(reference.sheet) + reference.value
    default: {
      // The sheet is written only if the formula named it, so a reference without a sheet doesn't
      // gain one.
      const { range, sheet, lastSheet, isSheetNamed } = reference
      return (isSheetNamed ? sheetText(sheet, lastSheet) : '') + cellsText(range)
    }
  }
}

/**
 * A missing last sheet is replaced by the first, so a single sheet is passed on as a span with
 * equal ends. The names are read from the sheets at the time of writing.
 */
function sheetText(first: Worksheet, last = first): string {
  return sheetPrefixText({ book: undefined, first: first.name, last: last.name })
}
