/** The cells that form controls name. */
import type { FormulaOwner } from '../../formula/formula-owner'
import { ParsedFormula } from '../../formula/parsed-formula'
import { getRangesOfReference } from '../../formula/text/reference-text'
import type { Range } from '../range/range'
import type { Worksheet } from '../worksheet'

export interface ReferenceHost {
  /** Something in the cells has changed. */
  cellsChanged(): void
  /** The cells have moved, or their sheet has another name. */
  referenceRewritten(reference: ControlReference, text: string): void
}

/** Follows the cells as a formula does. */
export class ControlReference implements FormulaOwner {
  readonly sheet: Worksheet
  private readonly host: ReferenceHost
  private readonly formula: ParsedFormula
  /** Undefined until somebody asks. */
  private known: readonly Range[] | undefined = undefined

  constructor(host: ReferenceHost, sheet: Worksheet, text: string) {
    this.host = host
    this.sheet = sheet
    this.formula = new ParsedFormula(text, this, sheet)
    this.formula.parse({ isFromFile: true })
    sheet.workbook.dependencyGraph.register(this.formula)
  }

  stop(): void {
    this.sheet.workbook.dependencyGraph.unregister(this.formula)
  }

  /** Undefined when the text names no cells. */
  get range(): Range | undefined {
    this.known ??= getRangesOfReference(this.formula.text, this.sheet, { isFormula: true })
    return this.known[0]
  }

  getCell(): undefined {
    return undefined
  }

  onFormulaDirty(): void {
    this.known = undefined
    this.host.cellsChanged()
  }

  onFormulaTextChanged(text: string): void {
    this.known = undefined
    this.host.referenceRewritten(this, text)
  }
}
