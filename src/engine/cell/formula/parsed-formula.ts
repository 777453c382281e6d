import { CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import { evaluateStack } from './evaluate-formula'
import type { FormulaPlace } from './formula-function'
import type { FormulaForm } from './text/formula-language'
import type { FormulaOwner, FormulaRange } from './formula-owner'
import { type ParseOptions, parseFormulaText } from './text/formula-parser'
import { formulaText } from './text/formula-text'
import { isMissingNewerFunction } from './function-registry'
import { type Operand, OperandType, type StackEntry } from './operand-types'
import { referenceUnion } from './operators'
import type { ParseResult } from './text/parse-result'
import { readsOwnCell } from './calculation/self-reference'

let formulaCount = 0
const firstCell = new CellRectangle(0, 0)

/** A formula of a cell, a defined name, a chart or any other owner. */
export class ParsedFormula {
  /** Unique id under which the formula is registered in the dependency graph. Newer formulas have higher ids. */
  readonly listenerId = ++formulaCount
  readonly owner: FormulaOwner | undefined
  readonly sheet: Worksheet
  /** Range of the cells that share this formula. Undefined for the formula of a single cell. */
  shared: FormulaRange | undefined
  /** Range of the array formula. Undefined for any other formula. */
  array: FormulaRange | undefined
  /** Whether every recalculation calculates the formula. */
  isCalculatedAlways = false
  /** Value of the last calculation. */
  value: Operand | undefined
  private entries: readonly StackEntry[] | undefined
  /** Text of the formula, or undefined if it must be created again because the entries have changed. */
  private storedText: string | undefined
  /**
   * Whether the formula contains a union of references, or a newer function that this program doesn't have. Undefined
   * until this is needed.
   */
  private lacksSomething: boolean | undefined

  constructor(text: string, owner: FormulaOwner | undefined, sheet: Worksheet) {
    this.storedText = text
    this.owner = owner
    this.sheet = sheet
  }

  /** Text in the stored form, without "=". A formula that couldn't be parsed has the text with which it was created. */
  get text(): string {
    return (this.storedText ??= this.getText('stored'))
  }

  /** Returns the text as users see it or as files contain it, without "=". */
  getText(form: FormulaForm): string {
    return this.entries ? formulaText(this.entries, this.cell, form) : (this.storedText ?? '')
  }

  get isParsed(): boolean {
    return this.entries !== undefined
  }

  /**
   * Whether the formula can be calculated. False if it couldn't be parsed, or if it contains a union of references or a
   * newer function that this program doesn't have.
   */
  get isCalculable(): boolean {
    if (!this.entries) return false
    this.lacksSomething ??= this.entries.some(isMissing)
    return !this.lacksSomething
  }

  /** Entries of the parsed formula, or an empty list if the text is not a formula. */
  get stack(): readonly StackEntry[] {
    return this.entries ?? []
  }

  /**
   * Replaces the parsed entries, for example to change references. An empty list is ignored, so that a text that
   * couldn't be parsed stays.
   */
  set stack(entries: readonly StackEntry[]) {
    if (entries.length === 0) return
    this.entries = entries
    this.storedText = undefined
    this.lacksSomething = undefined
  }

  /** Cell from which relative references are counted. */
  get cell(): CellRectangle {
    return (this.shared ?? this.array)?.base ?? this.owner?.getCell() ?? firstCell
  }

  /**
   * Parses the text with which the formula was created. `isFormula` of the result tells whether it is a formula. If
   * not, the stack is empty and the text stays.
   */
  parse(options: ParseOptions = {}): ParseResult {
    const acceptsReferenceList = this.owner?.acceptsReferenceList === true
    const acceptsUnions = options.isFromFile === true && this.owner?.getCell() !== undefined
    const site = { sheet: this.sheet, cell: this.cell }
    const text = this.storedText ?? ''
    const { stack, result } = parseFormulaText(text, site, { acceptsReferenceList, acceptsUnions, ...options })
    this.entries = stack
    this.lacksSomething = undefined
    // The text is created again when it is needed. The text from a file is kept unless it contains prefixed function
    // names.
    if (stack && !(options.isFromFile && !text.includes('_xl'))) this.storedText = undefined
    // While a document is read, some cells don't exist yet. The recalculation finds circular references later.
    if (result.isFormula && !options.isFromFile && options.cursor === undefined && this.owner?.getCell()) {
      this.isCalculatedAlways ||= readsOwnCell(this.stack, this.getPlace())
    }
    return result
  }

  /** Returns the name of the outermost function, or undefined if the value comes from an operator or an operand. */
  getFunctionName(): string | undefined {
    const last = this.stack.findLast(entry => typeof entry === 'number' || entry.type !== OperandType.Parentheses)
    return typeof last === 'object' && last.type === OperandType.Function ? last.declaration.name : undefined
  }

  /** Whether other subtotals skip the cell of this formula. */
  isSubtotal(): boolean {
    const name = this.getFunctionName()
    return name === 'SUBTOTAL' || name === 'AGGREGATE'
  }

  /** Calculates the value for the formula's own cell, or for another place. */
  calculate(place: Partial<FormulaPlace> = {}): Operand {
    this.value = evaluateStack(this.stack, { ...this.getPlace(), ...place })
    return this.value
  }

  private getPlace(): FormulaPlace {
    const { cell, sheet, array } = this
    return { cell, sheet, isArrayFormula: array !== undefined, arrayRange: array?.range }
  }
}

function isMissing(entry: StackEntry): boolean {
  if (typeof entry === 'number') return false
  return entry === referenceUnion || (entry.type === OperandType.Function && isMissingNewerFunction(entry.declaration))
}

/** Returns the text of a formula on a sheet that consists of these entries. */
export function textOfStack(stack: readonly StackEntry[], sheet: Worksheet): string {
  const formula = new ParsedFormula('', undefined, sheet)
  formula.stack = stack
  return formula.text
}

/** Parses a formula that a user or a script enters, and adds missing parentheses at its end. */
export function enterFormula(
  text: string,
  owner: FormulaOwner,
  sheet: Worksheet,
  form: FormulaForm,
): { readonly formula: ParsedFormula; readonly result: ParseResult } {
  const formula = new ParsedFormula(text, owner, sheet)
  const result = formula.parse({ form })
  return result.correctedText === undefined
    ? { formula, result }
    : enterFormula(result.correctedText, owner, sheet, form)
}
