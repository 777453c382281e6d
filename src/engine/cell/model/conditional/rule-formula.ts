/** Formulas of conditional formats and data validation. Their texts are relative to the first cell of the rule. */
import { operandOfCell } from '../../formula/cell-reading'
import { unfinished } from '../../formula/calculation-budget'
import { errorValue } from '../../formula/error-value'
import { evaluateStack } from '../../formula/evaluate-formula'
import { formulaSources, type ListenedRange } from '../../formula/calculation/formula-listening'
import type { FormulaOwner } from '../../formula/formula-owner'
import { singleValue } from '../../formula/function-arguments'
import { cellsWithinEdges, referenceAround } from '../../formula/changes/rule-references'
import type { StructureNotice } from '../../formula/changes/notices'
import {
  OperandType,
  type AreaOperand,
  type Operand,
  type RefOperand,
  type StackEntry,
} from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { isCellReference, referencedCells, replaceCells } from '../../formula/changes/reference-shift'
import type { ValueOperand } from '../../formula/value-operands'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { baseOf, boundsOf, type RangeList } from './range-list'

/** Owner of a rule's formula. */
export interface RuleFormulaHost {
  /** Called when a cell that the formula reads for any cell of the rule has changed. */
  formulaDirty(): void
  /** Called when the text of the formula has changed, because something in it was renamed or its sheet was removed. */
  formulaRewritten(from: string, to: string): void
}

export class RuleFormula implements FormulaOwner {
  private readonly sheet: Worksheet
  private readonly text: string
  private readonly host: RuleFormulaHost
  private readonly formula: ParsedFormula
  private readonly base: CellRectangle
  /** Whether the text is a valid formula. If not, the formula never has a value. */
  readonly isFormula: boolean
  /** Value of a formula that is only a number or a text, otherwise undefined. */
  private readonly constant: ValueOperand | undefined
  /** Ranges that the formula reads for all cells of the rule together. */
  private readonly listened: readonly { readonly sheetId: string; readonly range: CellRectangle }[]

  /**
   * Whether a calculation was stopped because it took too long. Then no other cell is calculated until something
   * changes.
   */
  private isStopped = false

  constructor(sheet: Worksheet, text: string, ranges: RangeList, host: RuleFormulaHost) {
    this.sheet = sheet
    this.text = text
    this.host = host
    this.base = baseOf(ranges)
    this.formula = new ParsedFormula(text, this, sheet)
    this.isFormula = this.formula.parse({ isFromFile: true }).isFormula
    const [only, second] = this.formula.stack
    const isConstant =
      typeof only === 'object' && (only.type === OperandType.Number || only.type === OperandType.String)
    this.constant = isConstant && second === undefined ? only : undefined
    const range = boundsOf(ranges)
    const references = this.formula.stack.flatMap(entry => referencedCells(entry) ?? [])
    const { r1, c1 } = cellsWithinEdges(references, { range, base: this.base })
    const sourcesFrom = (cell: CellRectangle): readonly ListenedRange[] => {
      const spread = new ParsedFormula('', undefined, sheet)
      spread.stack = this.stackAt(cell.r1, cell.c1)
      spread.shared = { range, base: cell }
      return formulaSources(spread).ranges
    }
    const isAcrossEdge = r1 !== this.base.r1 || c1 !== this.base.c1
    const sources = [...sourcesFrom(this.base), ...(isAcrossEdge ? sourcesFrom(new CellRectangle(c1, r1)) : [])]
    this.listened = sources.map(source => ({ sheetId: source.sheet.id, range: source.range }))
  }

  listen(): void {
    const { dependencyGraph } = this.sheet.workbook
    dependencyGraph.register(this.formula)
    for (const { sheetId, range } of this.listened) dependencyGraph.addListener(sheetId, range, this.formula)
  }

  stop(): void {
    const { dependencyGraph } = this.sheet.workbook
    dependencyGraph.unregister(this.formula)
    for (const { sheetId, range } of this.listened) dependencyGraph.removeListener(sheetId, range, this.formula)
  }

  /** Calculates the formula for a cell. The result can also be a reference or several values. */
  resultAt(row: number, column: number): Operand {
    if (!this.isFormula) return errorValue('name')
    const place = { cell: new CellRectangle(column, row), sheet: this.sheet, isArrayFormula: false }
    if (this.isStopped) return unfinished
    try {
      const result = evaluateStack(this.stackAt(row, column), place)
      this.isStopped = result === unfinished
      return result
    } catch {
      return errorValue('value')
    }
  }

  valueAt(row: number, column: number): ValueOperand {
    if (this.constant) return this.constant
    return singleValue(this.resultAt(row, column), new CellRectangle(column, row))
  }

  /** Whether the formula, as the cell reads it, refers to cells and all of them are empty. */
  readsOnlyEmptyCells(row: number, column: number): boolean {
    const references = this.stackAt(row, column).filter(isCellReference)
    const isEmpty = ({ sheet, range }: RefOperand | AreaOperand): boolean =>
      !sheet.visitExistingCells(range, cell => operandOfCell(cell).type !== OperandType.Empty || undefined)
    return references.length > 0 && references.every(isEmpty)
  }

  private stackAt(row: number, column: number): readonly StackEntry[] {
    const { base, formula } = this
    if (row === base.r1 && column === base.c1) return formula.stack
    return formula.stack.map(entry => replaceCells(entry, range => referenceAround(range, base, row, column)))
  }

  // Implementation of FormulaOwner

  getCell(): undefined {
    return undefined
  }

  onFormulaDirty(): void {
    this.isStopped = false
    this.host.formulaDirty()
  }

  onFormulaTextChanged(text: string): void {
    this.host.formulaRewritten(this.text, text)
  }

  /** Marks movements of cells as handled, because rules are moved together with their ranges. */
  handleNotice({ kind }: StructureNotice): boolean {
    return kind === 'shift' || kind === 'move'
  }
}
