/** Reads the numbers that formulas take from tables and bookmarks. Text that is marked as removed doesn't count. */
import { translate } from '../../../common/base/translate'
import type { CBlockContainer } from '../../blocks/block-container'
import { paragraphsOf } from '../../blocks/container-selection'
import { headingRows } from '../../tables/heading-rows'
import type { Table } from '../../tables/table'
import { CDocTableCell } from '../../tables/table-cell'
import { startOf, updateStructure } from '../../tables/table-structure'
import { CSimpleField } from '../../text/containers/simple-field'
import { stretchesOfResult } from '../../text/fields/field-editing'
import type { FieldDocument, FormulaContext } from '../../text/fields/field-document'
import { collectFields } from '../../text/fields/field-manager'
import { FieldKind } from '../../text/fields/instruction-rows'
import { noBookmarkText } from '../../text/fields/reference-results'
import { RunElementKind } from '../../text/item-contract'
import type { CDocElementBase } from '../../text/paragraph/doc-element-base'
import { CParagraph } from '../../text/paragraph/paragraph'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import { remainingRunsOf, runsOf } from '../../text/paragraph/paragraph-content'
import type { TextStretch } from '../../text/revisions/run-revisions'
import type { CRunElement } from '../../text/run/run-element'
import { FormulaError, type FormulaValue } from './formula-functions'
import { FieldFormulaParser, readCellNumber, type FormulaReferences } from './formula-parser'
import { nameOfCell, type CellDirection, type CellRange } from './formula-tokens'

/** Returns the innermost table cell around a paragraph. */
export function cellAround(paragraph: CParagraph | undefined): CDocTableCell | undefined {
  let text: CBlockContainer | undefined = containerOf(paragraph?.parent)
  // Other containers can lie between the paragraph and the cell, so the walk goes outwards until a
  // cell owns the container. Outside of tables it ends with undefined.
  while (text && !(text.owner instanceof CDocTableCell)) text = text.outerContainer
  return text?.owner instanceof CDocTableCell ? text.owner : undefined
}

/** Index of the last column whose cells are named in the error message when they are missing. */
const lastNamedColumn = 63

/**
 * Counts cells by their place in the row, not by grid column as cellsTowards does. The slices cut
 * off what lies beyond the table: 3:12 in a table of five rows gives rows 3 to 5. An empty result
 * means that the range is missing.
 */
function cellsOfRange({ rows }: Table, range: CellRange): readonly CDocTableCell[] {
  const { firstRow, lastRow, firstColumn, lastColumn } = range
  return rows.slice(firstRow, lastRow + 1).flatMap(({ cells }) => cells.slice(firstColumn, lastColumn + 1))
}

/**
 * Returns all cells on one side of another, the farthest first. A merged cell is returned once. Above and below, rows
 * that are repeated as headings are left out.
 */
export function cellsTowards(cell: CDocTableCell, direction: CellDirection): readonly CDocTableCell[] {
  const { table, row } = cell
  if (!table || !row) return []
  updateStructure(table)
  const headings = new Set(headingRows(table))
  const isBeside = direction === 'LEFT' || direction === 'RIGHT'
  const isBefore = direction === 'LEFT' || direction === 'ABOVE'
  const [start, end] = [cell.column, cell.column + cell.span]
  const found = new Set<CDocTableCell>()
  // A cell merged downwards covers the rows up to lastRow, so the cells below it begin after that
  // row.
  const rows = isBeside ? [row] : isBefore ? table.rows.slice(0, row.index) : table.rows.slice(cell.lastRow + 1)
  for (const otherRow of rows) {
    if (!isBeside && headings.has(otherRow)) continue
    for (const other of otherRow.cells) {
      // Above and below, a cell matches if it shares at least one column. For a cell in columns 1
      // and 2 (start 1, end 3), one at column 2 with span 2 matches, and one at column 3 doesn't.
      const matches = isBeside
        ? isBefore
          ? other.column < start
          : other.column >= end
        : other.column < end && other.column + other.span > start
      // Parts of a merged cell lead to the same start cell, and the set keeps it once.
      if (matches) found.add(startOf(other))
    }
  }
  found.delete(cell)
  // Rows and cells were visited from the top left, which is farthest first for LEFT and ABOVE; the
  // other directions are reversed.
  return isBefore ? [...found] : [...found].toReversed()
}

/** Returns the parts of these paragraphs that show results of formulas. */
function formulaResults(paragraphs: readonly CParagraph[]): readonly TextStretch[] {
  const fields = paragraphs.flatMap(({ content }) => collectFields(content))
  return fields
    .filter(({ instruction }) => instruction.kind === FieldKind.Formula)
    .flatMap(field =>
      field instanceof CSimpleField
        ? Array.from(runsOf(field), run => ({ run, position: 0, count: run.elements.length }))
        : stretchesOfResult(field),
    )
}

/**
 * Line ends keep numbers apart: paragraphs with 12 and 500 count as 512, while a space between
 * them would make one number, 12500. Elements that are neither a character, a line end nor a tab
 * add nothing.
 */
function textOf(elements: Iterable<CRunElement>): string {
  let text = ''
  for (const { kind, codePoint } of elements) {
    if (codePoint !== undefined) text += String.fromCodePoint(codePoint)
    else if (kind === RunElementKind.ParagraphEnd || kind === RunElementKind.Break) text += '\n'
    else if (kind === RunElementKind.Tab) text += '\t'
  }
  return text
}

export function textOfCell({ content }: CDocTableCell): string {
  return textOf(
    paragraphsOf(content).flatMap(paragraph => [...remainingRunsOf(paragraph)].flatMap(run => run.elements)),
  )
}

/**
 * Returns the text of a cell without results of formulas. A formula reads its own cell in this way, because every
 * update would otherwise add the last result.
 */
function textWithoutResults({ content }: CDocTableCell): string {
  const paragraphs = paragraphsOf(content)
  const results = formulaResults(paragraphs)
  const elements = paragraphs.flatMap(paragraph =>
    Array.from(remainingRunsOf(paragraph), run => {
      // A result can cover a part of a run. If 777 stands in one run and the result has position 0
      // and count 1, elements 1 and 2 remain, which is the typed 77.
      const runResults = results.filter(result => result.run === run)
      return run.elements.filter(
        (_, i) => !runResults.some(({ position, count }) => position <= i && i < position + count),
      )
    }),
  )
  return textOf(elements.flat())
}

/** Finds the numbers in a document that its formulas refer to. */
class DocumentReferences implements FormulaReferences {
  private readonly document: FieldDocument
  private readonly decimalSeparator: string

  constructor(document: FieldDocument, decimalSeparator: string) {
    this.document = document
    this.decimalSeparator = decimalSeparator
  }

  private numbersIn(cells: readonly CDocTableCell[], formulaCell: CDocTableCell | undefined): readonly number[] {
    return cells.flatMap(cell => {
      const text = cell === formulaCell ? textWithoutResults(cell) : textOfCell(cell)
      // A cell without a number adds no entry instead of a 0, so it doesn't lower an average.
      return readCellNumber(text, this.decimalSeparator) ?? []
    })
  }

  /**
   * With a name, the range applies to the table around the start of that bookmark, otherwise to
   * the table of the formula. Cells that exist but hold no numbers give an empty list, not an
   * error.
   */
  getCells(range: CellRange, paragraph: CParagraph | undefined, name?: string): FormulaValue {
    const bookmark = name === undefined ? undefined : this.document.bookmarks.find(name)
    if (name !== undefined && !bookmark) return new FormulaError(noBookmarkText())
    const formulaCell = cellAround(paragraph)
    const table = bookmark ? cellAround(bookmark.start.paragraph)?.table : formulaCell?.table
    const cells = table ? cellsOfRange(table, range) : []
    if (cells.length > 0) return this.numbersIn(cells, formulaCell)
    // The message names the first cell of the range, for example B9. Index 63 is column BL, so
    // from BM on the general message is used, as it is outside of tables.
    const isNamed = table && range.firstColumn <= lastNamedColumn
    return new FormulaError(
      isNamed ? `${nameOfCell(range)} ${translate('is not in the table.')}` : translate('Error! Wrong reference.'),
    )
  }

  getDirection(direction: CellDirection, paragraph: CParagraph | undefined): FormulaValue {
    const formulaCell = cellAround(paragraph)
    if (!formulaCell) return new FormulaError(translate('Error! Wrong reference.'))
    return this.numbersIn(cellsTowards(formulaCell, direction), formulaCell)
  }

  getBookmark(name: string): FormulaValue {
    const { bookmarks, fields } = this.document
    const bookmark = bookmarks.find(name)
    if (!bookmark) return new FormulaError(noBookmarkText())
    const { start, end } = bookmark
    const elements: CRunElement[] = []
    // Walks from the first paragraph of the bookmark to its last. Blocks between them that aren't
    // paragraphs, such as tables, add nothing.
    for (let next: CDocElementBase | undefined = start.paragraph; next; next = next.next) {
      for (const run of next instanceof CParagraph ? remainingRunsOf(next) : []) {
        if (fields.compare(start, run) < 0 && fields.compare(run, end) < 0) elements.push(...run.elements)
      }
      // The check comes after the runs are collected, because runs of the last paragraph that lie
      // before the bookmark's end still count.
      if (next === end.paragraph) break
    }
    // Unlike a cell, a bookmark without a number counts as 0.
    return readCellNumber(textOf(elements), this.decimalSeparator) ?? 0
  }
}

/** Computes the formula of a field. The text is empty if the formula is empty. */
export function evaluateFieldFormula(
  document: FieldDocument,
  formula: string,
  { paragraph, listSeparator, decimalSeparator, format }: FormulaContext,
): { readonly text: string } | { readonly error: string } {
  if (formula.trim() === '') return { text: '' }
  const references = new DocumentReferences(document, decimalSeparator)
  // The paragraph tells the references which cell is the formula's own. Errors can come from
  // reading the formula or, later, from evaluating it, and both are returned as a message. The
  // format is set before resultText is called.
  const parsed = new FieldFormulaParser(listSeparator, decimalSeparator, references).parse(formula, paragraph)
  if (parsed instanceof FormulaError) return { error: parsed.message }
  parsed.format = format
  const error = parsed.evaluate()
  return error ? { error: error.message } : { text: parsed.resultText() ?? '' }
}
