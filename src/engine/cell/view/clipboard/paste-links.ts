/** Pastes references to the copied cells instead of their contents. */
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
import type { CopiedRows } from './paste-targets'

export const LinkSourceType = {
  SameSheet: 0,
  OtherSheet: 1,
  /** A workbook to which this one already has a link. */
  KnownBook: -1,
  /** A workbook to which a link must be added. */
  NewBook: -2,
} as const
export type LinkSourceType = (typeof LinkSourceType)[keyof typeof LinkSourceType]

/** Source of copied cells to which links can refer. */
interface LinkSource {
  readonly type: LinkSourceType
  readonly place: CopiedPlace
  /** Sheet of the copied cells, if it is in the target's workbook. */
  readonly sheet?: Worksheet
}

/**
 * Returns the source to which links refer. Undefined if the copied cells can't be linked: their sheet no longer exists,
 * the name of their document is unknown, or it equals the name of this document, to which a link would lead back.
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

/** Parts of the references to the copied cells. */
interface LinkedCells extends Pick<CopiedPlace, 'rows' | 'columns'> {
  /** Text before each reference, with the name of the sheet. Empty if the cells are on the target sheet. */
  readonly prefix: string
}

/**
 * Returns the parts of the references to the copied cells, and adds a link to their workbook if necessary. Must be
 * called in an action. Returns undefined if the cells can't be linked.
 */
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

/** Adds a link to the other workbook, and returns its number in formulas. */
function addBook(workbook: Workbook, pasted: PastedSheet, place: CopiedPlace): string {
  const sheet = sheetWithCells(pasted, place)
  const ranges = linesInRuns(place.rows).flatMap(([r1, r2]) =>
    linesInRuns(place.columns).map(([c1, c2]) => new CellRectangle(c1, r1, c2, r2)),
  )
  const cells = ranges.map((range): PastedCells => ({ sheet, range }))
  const link = addExternalReferenceFromPaste(workbook, cells, place.source, sheet.workbook)
  return String(workbook.externalReferences.findIndex(other => other === link) + 1)
}

/** Returns a sheet on which the copied cells have the same positions as in their own workbook. */
function sheetWithCells({ sheet: pasted, range }: PastedSheet, { rows, columns }: CopiedPlace): Worksheet {
  const { coreProps } = pasted.workbook
  const copiedSheet = openCopiedWorkbook(coreProps.props)?.getWorksheetByName(pasted.name)
  if (copiedSheet) return copiedSheet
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

/** Returns the parts of the references to some of the copied rows. */
export function linksOfRows(links: LinkedCells, { first, count }: CopiedRows): LinkedCells {
  return { ...links, rows: links.rows.slice(first, first + count) }
}

/**
 * Writes references into `block`, which has the size of the copied range. Cells that are blank in the source are
 * cleared.
 */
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
      // The number format is copied, so that dates are shown as dates.
      if (!num || isTextFormat(cell.format) || !NumberFormatCache.get(codeOf(changed.format)).isGeneral()) return
      setFormatPart(changed, formatProperties.num, num)
    })
  })
}
