/**
 * Functions that put values into cells. Every change is recorded, and formulas that depend on the cell are calculated
 * again.
 */
import type { CellFont } from '../../format/cell-font'
import { CellNumberFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { formatProperties } from '../../format/style-manager'
import { ZylCH } from '../history/change-kinds'
import { ChangeDocumentKind } from '../book/workbook-events'
import type { Cell } from './cell'
import { CellValueType, TextRun } from './cell-access'
import { recordValueChange, replaceContent, setFormatPart } from './cell-changes'
import { setCellFont } from './cell-fonts'
import { cellSeams, type FormulaEntry } from './cell-seams'
import { commonFont, isPlainIn, sliceRuns } from './cell-text-runs'
import { CellValue, type CellValueData, emptyValue, MaxCellTextLength, textOfRuns } from './cell-value'
import { codeOf, isTextFormat, readTypedText, takesTypedFormat, type TypedContent } from './typed-value'

/**
 * Enters a text as if the user had typed it: as a formula, number, date, time, boolean, error or text. Returns false if
 * it is an invalid formula; the cell then stays unchanged.
 */
export function setTypedText(cell: Cell, text: string, entry: FormulaEntry = {}): boolean {
  const isText = isTextFormat(cell.format)
  const { arrayRange } = entry
  // The first cell of an array formula parses it for all cells.
  const isFollowing = arrayRange !== undefined && (arrayRange.r1 !== cell.row || arrayRange.c1 !== cell.column)
  const formula =
    isFormulaText(text) && (!isText || isFollowing) ? cellSeams.parseFormula(cell, text, entry) : undefined
  if (formula === 'refused') return false
  if (!formula && isFollowing && isFormulaText(text)) return true
  if (formula) {
    recordValueChange(cell, () => {
      cell.value = emptyValue
      cellSeams.attachFormula(cell, formula)
    })
    finishEntry(cell, false)
  } else {
    setContent(cell, readTypedText(text, cell.format))
  }
  return true
}

function isFormulaText(text: string): boolean {
  return text.length > 1 && text.startsWith('=')
}

interface RunsEntry {
  /** Font for all properties that the fonts of the runs leave out. */
  readonly font?: Readonly<CellFont>
  /**
   * Font in which the cell is displayed, for example by a conditional format. Properties that the runs have from it
   * don't become properties of the cell.
   */
  readonly shownFont?: Readonly<CellFont>
  /** Whether an address in the text is not turned into a link. */
  readonly withoutDetection?: boolean
}

/**
 * Enters a text with several fonts as if the user had typed it. The font properties that all runs have in common become
 * the font of the cell, unless the cell has a link or becomes empty. Returns false if it is an invalid formula.
 */
export function setRuns(
  cell: Cell,
  runs: readonly TextRun[],
  { font, shownFont, withoutDetection = false }: RunsEntry = {},
): boolean {
  const text = textOfRuns(runs)
  const cellFont = cell.format?.font ?? DefaultStyles.font
  if (isFormulaText(text) && !isTextFormat(cell.format)) {
    if (!setTypedText(cell, text)) return false
    applyTextFont(cell, commonFont(runs, cellFont), shownFont)
    return true
  }
  const content = readTypedText(text, cell.format)
  if (!withoutDetection) cellSeams.detectInText(cell, text)
  const { type } = content.value
  if (type === CellValueType.Empty || hasLink(cell)) {
    setContent(cell, content)
    return true
  }
  const typedRuns = sliceRuns(runs, Number(content.hasApostrophe), MaxCellTextLength)
  const complete = font
    ? typedRuns.map(run => new TextRun(run.text, run.font?.copy().over(font).share() ?? font))
    : typedRuns
  const common = commonFont(complete, cellFont)
  const isPlain = type !== CellValueType.String || isPlainIn(common, complete)
  setContent(cell, isPlain ? content : { ...content, value: CellValue.runs(complete) })
  applyTextFont(cell, common, shownFont)
  return true
}

function hasLink({ sheet, row, column }: Cell): boolean {
  return cellSeams.hasHyperlink(sheet, row, column)
}

/** Gives the cell the font of its text, without the properties that are the same in `shownFont`. */
function applyTextFont(cell: Cell, font: Readonly<CellFont>, shownFont: Readonly<CellFont> | undefined): void {
  if (hasLink(cell)) return
  const cellFont = cell.format?.font ?? DefaultStyles.font
  const nextFont = shownFont ? font.copy().keepDifferences(shownFont).over(cellFont).share() : font
  if (!nextFont.isEqual(cellFont)) setCellFont(cell, nextFont, { keepsRuns: true })
}

function setContent(cell: Cell, { value, code, hasApostrophe }: TypedContent): void {
  recordValueChange(cell, () => replaceContent(cell, value))
  if (code !== undefined && takesTypedFormat(codeOf(cell.format), code)) {
    setFormatPart(cell, formatProperties.num, new CellNumberFormat({ code }))
  }
  finishEntry(cell, hasApostrophe)
}

function finishEntry(cell: Cell, hasApostrophe: boolean): void {
  if (cell.exists && hasApostrophe !== (cell.format?.quotePrefix ?? false)) {
    setFormatPart(cell, formatProperties.quotePrefix, hasApostrophe || undefined)
  }
  if (cell.isEmpty()) cellSeams.removeHyperlink(cell.sheet, cell.row, cell.column)
  tellValueChanged(cell)
}

/** Sets the value or the formula of a cell, for scripts, pasted cells and the history. */
export function setValueData(cell: Cell, data: CellValueData): void {
  recordValueChange(cell, () => {
    if (data.formula === undefined) replaceContent(cell, data.value)
    else cellSeams.restoreFormula(cell, data)
  })
  tellValueChanged(cell)
}

/**
 * Runs `change`, which sets a new formula or value, and records it. The old value is removed first, unless the cell has
 * a formula that is always recalculated. `isLocal` marks a consequence of another change, which every user's copy of
 * the workbook makes by itself.
 */
export function changeWithHistory(cell: Cell, change: () => void, { isLocal = false } = {}): void {
  const kind = isLocal ? ZylCH.Cell.ValueChangedLocally : ZylCH.Cell.ValueChanged
  recordValueChange(
    cell,
    () => {
      if (cell.valueType !== CellValueType.Empty && !cell.formula?.isCalculatedAlways) cell.value = emptyValue
      change()
    },
    kind,
  )
}

function tellValueChanged(cell: Cell): void {
  const { id, workbook } = cell.sheet
  if (!workbook.isReplaying) cellSeams.contentChanged(cell)
  workbook.eventBus.trigger('changeDocument', ChangeDocumentKind.CellValueChanged, cell, undefined, id)
}
