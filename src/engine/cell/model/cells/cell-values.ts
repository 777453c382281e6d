/** What puts values into cells. Every change is recorded, and what depends on the cell is calculated again. */
import type { CellFont } from '../../format/cell-font'
import { CellNumberFormat } from '../../format/cell-format'
import { generalCode } from '../../format/numbers/format-tokens'
import { NumberFormatCache } from '../../format/numbers/number-format'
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
import { codeOf, isTextFormat, readTypedText, type TypedContent } from './typed-value'

/**
 * The cell takes what the user typed: a formula, a number, date or time, a truth value, an error or a text. False when it is a
 * wrong formula; the cell then stays as it is.
 */
export function setTypedText(cell: Cell, text: string, entry: FormulaEntry = {}): boolean {
  const isText = isTextFormat(cell.format)
  const { arrayRange } = entry
  // The first cell of an array formula decides for all of them.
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
    setContent(cell, readTypedText(text, isText))
  }
  return true
}

function isFormulaText(text: string): boolean {
  return text.length > 1 && text.startsWith('=')
}

interface RunsEntry {
  /** Completes the fonts of the runs. */
  readonly font?: Readonly<CellFont>
  /** An address in the text does not become a link. */
  readonly withoutDetection?: boolean
}

/**
 * The same for a text in several fonts. Where it stays a text, the font that all runs have in common becomes that of the cell,
 * unless the cell is a link.
 */
export function setRuns(
  cell: Cell,
  runs: readonly TextRun[],
  { font, withoutDetection = false }: RunsEntry = {},
): boolean {
  const { sheet, row, column } = cell
  const text = textOfRuns(runs)
  const isText = isTextFormat(cell.format)
  if (isFormulaText(text) && !isText) return setTypedText(cell, text)
  const content = readTypedText(text, isText)
  if (!withoutDetection) cellSeams.detectInText(cell, text)
  if (content.value.type !== CellValueType.String || cellSeams.hasHyperlink(sheet, row, column)) {
    setContent(cell, content)
    return true
  }
  const kept = sliceRuns(runs, Number(content.hasApostrophe), MaxCellTextLength)
  const complete = font ? kept.map(run => new TextRun(run.text, run.font?.copy().over(font).share() ?? font)) : kept
  const cellFont = cell.format?.font ?? DefaultStyles.font
  const common = commonFont(complete, cellFont)
  setContent(cell, isPlainIn(common, complete) ? content : { ...content, value: CellValue.runs(complete) })
  if (!common.isEqual(cellFont)) setCellFont(cell, common, { keepsRuns: true })
  return true
}

function setContent(cell: Cell, { value, code, hasApostrophe }: TypedContent): void {
  recordValueChange(cell, () => replaceContent(cell, value))
  if (code !== undefined && code !== generalCode && NumberFormatCache.get(codeOf(cell.format)).isGeneral()) {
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

/** Puts a value or a formula into the cell, as a script, a paste or the history has it. */
export function setValueData(cell: Cell, data: CellValueData): void {
  recordValueChange(cell, () => {
    if (data.formula === undefined) replaceContent(cell, data.value)
    else cellSeams.restoreFormula(cell, data)
  })
  tellValueChanged(cell)
}

/**
 * Runs a change that gives the cell another formula or value; the old value goes before, unless its formula is always
 * calculated. `isLocal`: the change follows from another one, and each user's copy makes it by itself.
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
