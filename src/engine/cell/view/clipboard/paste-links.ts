/** Copied cells are linked: references to them come to the target, in place of their contents. */
import { linesInRuns } from '../../../common/clipboard/copied-grid'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { formatProperties } from '../../format/style-manager'
import { functionSeams } from '../../formula/functions/function-seams'
import { sheetPrefixText } from '../../formula/text/reference-parser'
import { CellRectangle } from '../../model/cell-rectangle'
import { setFormatPart } from '../../model/cells/cell-changes'
import { CellValueData, emptyValue } from '../../model/cells/cell-value'
import { setValueData } from '../../model/cells/cell-values'
import { codeOf, isTextFormat } from '../../model/cells/typed-value'
import { Workbook } from '../../model/workbook'
import { addExternalReferenceFromPaste, type PastedCells } from '../../model/book/workbook-links'
import { workbookSeams } from '../../model/book/workbook-seams'
import { insertSheet } from '../../model/book/workbook-sheets'
import { Worksheet } from '../../model/worksheet'
import { type CopiedPlace, openCopiedWorkbook, readCopiedPlace, workbookIdOf } from './copied-workbook'

export const LinkSourceType = {
  SameSheet: 0,
  OtherSheet: 1,
  /** A workbook that this one has a link to. */
  KnownBook: -1,
  NewBook: -2,
} as const
export type LinkSourceType = (typeof LinkSourceType)[keyof typeof LinkSourceType]

/** Where links to copied cells lead. */
interface LinkSource {
  readonly type: LinkSourceType
  readonly place: CopiedPlace
  /** Of the target's own workbook. */
  readonly sheet?: Worksheet
}

/**
 * Undefined when nothing can be linked to the copied cells: their sheet is gone, nobody knows what their document is called, or it
 * is called like this one, to which a link would lead back.
 */
export function classifyLinkSource({ workbook, id }: Worksheet, { coreProps }: Workbook): LinkSource | undefined {
  const { SameSheet, OtherSheet, KnownBook, NewBook } = LinkSourceType
  const place = readCopiedPlace(coreProps.props)
  if (place?.workbookId === workbookIdOf(workbook)) {
    const sheet = workbook.sheetsById.get(place.sheetId)
    return sheet && { type: sheet.id === id ? SameSheet : OtherSheet, place, sheet }
  }
  if (!place?.source.title || place.source.title === functionSeams.getDocumentTitle(workbook)) return undefined
  const known = workbookSeams.findLink(workbook, place.source)
  return { type: known === 'new' ? NewBook : KnownBook, place }
}

/** What references to the copied cells are made of. */
interface LinkedCells extends Pick<CopiedPlace, 'rows' | 'columns'> {
  /** Names the sheet, unless they stand on the target's own. */
  readonly prefix: string
}

/** The target's workbook gets what the references need. Part of an action. Undefined when the cells can't be linked. */
export function linkCopiedCells(target: Worksheet, pasted: PastedSheet): LinkedCells | undefined {
  const link = classifyLinkSource(target, pasted.sheet.workbook)
  if (!link) return undefined
  const { place, sheet } = link
  const { rows, columns } = place
  if (sheet === target) return { rows, columns, prefix: '' }
  const { name } = sheet ?? pasted.sheet
  const book = sheet ? undefined : addBook(target.workbook, pasted, place)
  return { rows, columns, prefix: sheetPrefixText({ book, first: name, last: name }) }
}

/** The number that formulas have for the other workbook. */
function addBook(workbook: Workbook, pasted: PastedSheet, place: CopiedPlace): string {
  const sheet = sheetWithCells(pasted, place)
  const ranges = linesInRuns(place.rows).flatMap(([r1, r2]) =>
    linesInRuns(place.columns).map(([c1, c2]) => new CellRectangle(c1, r1, c2, r2)),
  )
  const cells = ranges.map((range): PastedCells => ({ sheet, range }))
  const link = addExternalReferenceFromPaste(workbook, cells, place.source, sheet.workbook)
  return String(workbook.externalReferences.findIndex(other => other === link) + 1)
}

/** A sheet on which the copied cells stand where their own workbook has them. */
function sheetWithCells({ sheet: pasted, range }: PastedSheet, { rows, columns }: CopiedPlace): Worksheet {
  const { coreProps } = pasted.workbook
  const own = openCopiedWorkbook(coreProps.props)?.getWorksheetByName(pasted.name)
  if (own) return own
  const workbook = new Workbook()
  const sheet = new Worksheet(workbook, 0)
  sheet.name = pasted.name
  insertSheet(workbook, sheet)
  workbook.history.withoutRecording(() => {
    pasted.visitExistingCells(range, ({ row, column, value, format }) => {
      const [sourceRow, sourceColumn] = [rows[row - range.r1], columns[column - range.c1]]
      if (sourceRow === undefined || sourceColumn === undefined) return
      sheet.changeCell(sourceRow, sourceColumn, copy => Object.assign(copy, { value, format }))
    })
  })
  return sheet
}

/** `block` is as large as the copied range. Where that is blank, it becomes blank. */
export function pasteLinks(
  { sheet: source, range }: PastedSheet,
  target: Worksheet,
  block: CellRectangle,
  { prefix, rows, columns }: LinkedCells,
): void {
  const blank = new CellValueData(emptyValue)
  target.visitExistingCells(block, cell => {
    if (!cell.isEmpty()) setValueData(cell, blank)
  })
  source.visitExistingCells(range, cell => {
    const [down, right] = [cell.row - range.r1, cell.column - range.c1]
    const [row, column] = [rows[down], columns[right]]
    if (cell.isEmpty() || row === undefined || column === undefined) return
    const text = prefix + new CellRectangle(column, row).toA1()
    target.changeCell(block.r1 + down, block.c1 + right, changed => {
      setValueData(changed, new CellValueData(cell.value, text))
      const { num } = cell.format ?? {}
      // Dates show as dates.
      if (!num || isTextFormat(cell.format) || !NumberFormatCache.get(codeOf(changed.format)).isGeneral()) return
      setFormatPart(changed, formatProperties.num, num)
    })
  })
}
