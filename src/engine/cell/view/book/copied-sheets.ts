/** Inserts copies of sheets from other workbooks. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { runWithCode } from '../../../common/base/needs-code'
import { readCopiedSheet } from '../../../common/clipboard/sheet-payload'
import { loadFonts } from '../../../common/libfont/font-loader'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { referenceTo } from '../../formula/reference-operands'
import type { Workbook } from '../../model/workbook'
import { copyWorksheet } from '../../model/book/workbook-sheets'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from './book-view'

/** A sheet of another workbook, or its text from the clipboard. */
export type SheetPayload = string | Worksheet

/**
 * Inserts copies of the sheets, in this order, before the sheet at `position`, and shows the last one. References
 * between the sheets then refer to the copies. If a payload can't be read, nothing is inserted. `fontsOf` returns the
 * fonts that a workbook needs before its sheets are drawn.
 */
export async function insertCopiedSheets(
  view: BookView,
  payloads: readonly SheetPayload[],
  position: number,
  names: readonly string[],
  fontsOf: (workbook: Workbook) => Parameters<typeof loadFonts>[0],
): Promise<void> {
  const { editor, coEditing, workbook } = view
  if (coEditing.isGloballyLocked || !editor.permits('edit')) return
  const sources = await runWithCode(() =>
    payloads.flatMap(payload => (typeof payload === 'string' ? readCopiedSheet(payload) : payload) ?? []),
  )
  if (sources.length === 0 || sources.length < payloads.length) {
    editor.reportError(c_oZylError.ID.SheetCopyLossError)
    return
  }
  const fonts = [...new Set(sources.map(source => source.workbook))].flatMap(fontsOf)
  await loadFonts(fonts)
  if (view.workbook !== workbook || !editor.permits('edit')) return
  const copies: { readonly source: Worksheet; readonly book: Workbook | undefined; readonly copy: Worksheet }[] = []
  let hasLost = false
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    sources.forEach((source, index) => {
      const payload = payloads[index]
      const options = { position: position + index, ...(typeof payload === 'string' ? { clipboardText: payload } : {}) }
      const name = names[index]
      const copied = copyWorksheet(workbook, source, name === undefined ? options : { ...options, name })
      hasLost ||= copied.hasLostSlicer
      const copy = workbook.getWorksheetByName(copied.newSheetName)
      // Each clipboard text is read into its own workbook, even if the sheets come from the same one.
      if (copy) copies.push({ source, book: typeof payload === 'string' ? undefined : source.workbook, copy })
    })
    for (const { book, copy } of copies) {
      const neighbours = copies.filter(other => other.book === book)
      leadToCopies(copy, new Map(neighbours.map(other => [other.source.name.toUpperCase(), other.copy])))
    }
  })
  const last = copies.at(-1)
  if (last) workbook.showSheet(last.copy)
  if (hasLost) editor.reportError(c_oZylError.ID.SheetCopyLossError)
}

/**
 * Redirects references between the copied sheets to the copies. The formulas still contain the sheet names of the old
 * workbook, which other sheets may have here.
 */
function leadToCopies(copy: Worksheet, copies: ReadonlyMap<string, Worksheet>): void {
  const { dependencyGraph: graph } = copy.workbook
  const lead = (entry: StackEntry): StackEntry => {
    if (typeof entry === 'number') return entry
    if (entry.type === OperandType.Unbound) {
      const { book, first, last } = entry.prefix
      const sheet = book === undefined && first === last ? copies.get(first.toUpperCase()) : undefined
      return sheet && typeof entry.target !== 'string' ? referenceTo(entry.target, sheet, { isNamed: true }) : entry
    }
    if (!('range' in entry) || !entry.isSheetNamed || entry.sheet !== entry.lastSheet || entry.sheet === copy)
      return entry
    const sheet = copies.get(entry.sheet.name.toUpperCase())
    return sheet ? entry.onSheet(sheet, { isNamed: true }) : entry
  }
  graph.visitCellFormulas(formula => {
    const stack = formula.stack.map(lead)
    if (stack.every((entry, index) => entry === formula.stack[index])) return
    graph.changeFormula(formula, () => {
      formula.stack = stack
    })
    graph.markFormulaDirty(formula)
  }, copy.id)
}
