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

/** A formula of a cell, a defined name, a chart, or whoever else calculates. */
export class ParsedFormula {
  /** Under this id the formula listens to the dependency graph; no other one has it. */
  readonly listenerId = ++formulaCount
  readonly owner: FormulaOwner | undefined
  readonly sheet: Worksheet
  /** Undefined for the formula of a single cell. */
  shared: FormulaRange | undefined
  array: FormulaRange | undefined
  /** The formula is calculated in every recalculation. */
  isCalculatedAlways = false
  /** The last calculated value. */
  value: Operand | undefined
  private entries: readonly StackEntry[] | undefined
  /** Undefined until it is needed again after the entries have changed. */
  private storedText: string | undefined
  /** The same: whether an entry cannot be calculated here. */
  private lacksSomething: boolean | undefined

  constructor(text: string, owner: FormulaOwner | undefined, sheet: Worksheet) {
    this.storedText = text
    this.owner = owner
    this.sheet = sheet
  }

  /** Without "=", in the stored form; until the formula could be parsed, as it was given. */
  get text(): string {
    return (this.storedText ??= this.getText('stored'))
  }

  /** As the user reads it, or as files have it. */
  getText(form: FormulaForm): string {
    return this.entries ? formulaText(this.entries, this.cell, form) : (this.storedText ?? '')
  }

  get isParsed(): boolean {
    return this.entries !== undefined
  }

  /** False for a text of a file that is no formula here, and for one with a function or an operator that is missing. */
  get isCalculable(): boolean {
    if (!this.entries) return false
    this.lacksSomething ??= this.entries.some(isMissing)
    return !this.lacksSomething
  }

  /** The output stack; empty for a text that is no formula. */
  get stack(): readonly StackEntry[] {
    return this.entries ?? []
  }

  /** Puts other references in place of those that were parsed. A text that could not be read has none, and stays. */
  set stack(entries: readonly StackEntry[]) {
    if (entries.length === 0) return
    this.entries = entries
    this.storedText = undefined
    this.lacksSomething = undefined
  }

  /** The cell that relative places count from. */
  get cell(): CellRectangle {
    return (this.shared ?? this.array)?.base ?? this.owner?.getCell() ?? firstCell
  }

  /**
   * Reads the text that the formula was made with; `isFormula` of the result says whether it is one. Otherwise there is no
   * stack, and the text stays.
   */
  parse(options: ParseOptions = {}): ParseResult {
    const acceptsReferenceList = this.owner?.acceptsReferenceList === true
    const acceptsUnions = options.isFromFile === true && this.owner?.getCell() !== undefined
    const site = { sheet: this.sheet, cell: this.cell }
    const text = this.storedText ?? ''
    const { stack, result } = parseFormulaText(text, site, { acceptsReferenceList, acceptsUnions, ...options })
    this.entries = stack
    this.lacksSomething = undefined
    // It is written anew when it is asked for. That of a file is kept, unless functions have other names there.
    if (stack && !(options.isFromFile && !text.includes('_xl'))) this.storedText = undefined
    // While a document is read, not all cells are there yet. The recalculation finds the circles then.
    if (result.isFormula && !options.isFromFile && options.cursor === undefined && this.owner?.getCell()) {
      this.isCalculatedAlways ||= readsOwnCell(this.stack, this.getPlace())
    }
    return result
  }

  /** The name of the function that gives the formula's value; undefined when an operator or an operand does. */
  getFunctionName(): string | undefined {
    const last = this.stack.findLast(entry => typeof entry === 'number' || entry.type !== OperandType.Parentheses)
    return typeof last === 'object' && last.type === OperandType.Function ? last.declaration.name : undefined
  }

  /** Other subtotals leave the formula's cell out. */
  isSubtotal(): boolean {
    const name = this.getFunctionName()
    return name === 'SUBTOTAL' || name === 'AGGREGATE'
  }

  /** The value for the formula's own cell, or for another place. */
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

/** The formula that a user or a script enters. Parentheses that are missing at its end are added. */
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
