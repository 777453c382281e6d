/** The references of charts as formulas of their workbook. */
import type { FormulaOwner } from '../../../cell/formula/formula-owner'
import { referenceOnCopy } from '../../../cell/formula/changes/reference-on-copy'
import { ParsedFormula } from '../../../cell/formula/parsed-formula'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ReferenceRole } from '../model/chart-references'
import type { CategoryCache } from '../model/value-cache'
import { readCategories, readNumbers, readTexts } from './read-cells'

export interface ReferenceHost {
  /** Cells of the reference have other values, or it names others. */
  outdated(reference: FollowedReference): void
  /** Its cells have moved, or their sheet has another name. */
  rewritten(reference: FollowedReference, text: string): void
}

/** A reference as charts of a sheet have it: those with the same text share one. */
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
/** A list of references stands in them in files, but not in formulas. */
export const withoutParentheses = (text: string): string =>
  (isInParentheses(text) ? text.slice(1, -1) : text).replaceAll('[0]!', '')

/** The same reference for a chart on the copy of its sheet: it reads the copy's cells. */
export function referenceOnChartCopy(text: string, from: Worksheet, to: Worksheet): string {
  const [before, after] = [withoutParentheses(text), referenceOnCopy(withoutParentheses(text), from, to)]
  return before === after ? text : isInParentheses(text) ? `(${after})` : after
}

/** What charts read out of the cells. */
export const kindOf = (role: ReferenceRole): 'numbers' | 'categories' | 'texts' =>
  role === 'values' || role === 'sizes' ? 'numbers' : role === 'categories' ? 'categories' : 'texts'

/** Cells in hidden rows and columns count as not there. */
export const skipsHidden = ({ chart }: CChartDrawing): boolean => chart?.props.plotVisOnly !== false

/** What the cells hold at the moment; undefined when the text names none. */
export function readReference(
  sheet: Worksheet,
  text: string,
  role: ReferenceRole,
  withoutHidden = true,
): CategoryCache | undefined {
  const ranges = getRangesOfReference(text, sheet, { isFormula: true })
  if (ranges.length === 0) return undefined
  const kind = kindOf(role)
  // The name of a series stays where its cells are hidden.
  const options = { skipsHidden: withoutHidden && role !== 'name' }
  if (kind === 'texts') return readTexts(ranges, options)
  return kind === 'numbers' ? readNumbers(ranges, options) : readCategories(ranges, options)
}
