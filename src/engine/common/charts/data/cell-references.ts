/** References of charts to cells, as formulas of the workbook. */
import type { FormulaOwner } from '../../../cell/formula/formula-owner'
import { referenceOnCopy } from '../../../cell/formula/changes/reference-on-copy'
import { ParsedFormula } from '../../../cell/formula/parsed-formula'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ReferenceRole } from '../model/data/chart-references'
import type { CategoryCache } from '../model/data/value-cache'
import { readCategories, readNumbers, readTexts } from './read-cells'

export interface ReferenceHost {
  /** Called when cells of the reference have changed, or when the reference now means different cells. */
  outdated(reference: FollowedReference): void
  /** Called when the cells have moved or their sheet was renamed. `text` is the new reference. */
  rewritten(reference: FollowedReference, text: string): void
}

/** A reference that charts of a sheet use. Charts with the same reference text share one object. */
export class FollowedReference implements FormulaOwner {
  readonly acceptsReferenceList = true
  readonly charts = new Set<CChartDrawing>()
  readonly sheet: Worksheet
  readonly formula: ParsedFormula
  text: string
  private readonly host: ReferenceHost

  constructor(host: ReferenceHost, sheet: Worksheet, text: string) {
    this.host = host
    this.sheet = sheet
    this.text = text
    this.formula = new ParsedFormula(withoutParentheses(text), this, sheet)
    this.formula.parse({ isFromFile: true })
  }

  getCell(): undefined {
    return undefined
  }

  onFormulaDirty(): void {
    this.host.outdated(this)
  }

  onFormatsChanged(): void {
    this.host.outdated(this)
  }

  onFormulaTextChanged(text: string): void {
    this.host.rewritten(this, isInParentheses(this.text) ? `(${text})` : text)
  }
}

const isInParentheses = (text: string): boolean => /^\(.*\)$/s.test(text)
/**
 * Returns the reference without parentheses around it. Files put lists of references in parentheses, which formulas
 * don't allow. The prefix "[0]!", which means the workbook itself, is removed too.
 */
export const withoutParentheses = (text: string): string =>
  (isInParentheses(text) ? text.slice(1, -1) : text).replaceAll('[0]!', '')

/**
 * Returns the reference for a chart that is copied with its sheet. Cells of the sheet `from` are replaced by those of
 * its copy `to`.
 */
export function referenceOnChartCopy(text: string, from: Worksheet, to: Worksheet): string {
  const [before, after] = [withoutParentheses(text), referenceOnCopy(withoutParentheses(text), from, to)]
  return before === after ? text : isInParentheses(text) ? `(${after})` : after
}

/** Returns the kind of data that a chart reads from the cells of a reference with this role. */
export const kindOf = (role: ReferenceRole): 'numbers' | 'categories' | 'texts' =>
  role === 'values' || role === 'sizes' ? 'numbers' : role === 'categories' ? 'categories' : 'texts'

/** Whether the chart leaves out cells in hidden rows and columns. */
export const skipsHidden = ({ chart }: CChartDrawing): boolean => chart?.props.plotVisOnly !== false

/** Returns the current content of the cells, or undefined if the text refers to no cells. */
export function readReference(
  sheet: Worksheet,
  text: string,
  role: ReferenceRole,
  withoutHidden = true,
): CategoryCache | undefined {
  const ranges = getRangesOfReference(text, sheet, { isFormula: true })
  if (ranges.length === 0) return undefined
  const kind = kindOf(role)
  // The name of a series is shown even if its cells are hidden.
  const options = { skipsHidden: withoutHidden && role !== 'name' }
  if (kind === 'texts') return readTexts(ranges, options)
  return kind === 'numbers' ? readNumbers(ranges, options) : readCategories(ranges, options)
}
