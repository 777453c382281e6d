/** Where copied cells come from. The clipboard carries it with them, so that other workbooks can be linked to them. */
import { relativeFilePath } from '../../../common/base/relative-file-path'
import { onResetEngine } from '../../../common/base/reset-engine'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { type CopiedGrid, linesInRuns } from '../../../common/clipboard/copied-grid'
import { CDocCoreFields } from '../../../common/drawing/format/document-properties'
import { currentLocale } from '../../format/numbers/locales'
import { lastSheetRow } from '../../model/cell-rectangle'
import { localDocumentPath } from '../../model/external/local-document'
import { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { PastedSource } from '../../model/book/workbook-links'

export interface CopiedPlace {
  readonly source: PastedSource
  /** Known in the page alone that has the workbook open. */
  readonly workbookId: string
  readonly sheetId: string
  /** Which rows and columns of the sheet were copied: hidden ones and those between several ranges were not. */
  readonly rows: readonly number[]
  readonly columns: readonly number[]
}

const pageId = Math.random().toString(36).slice(2)
const workbookIds = new WeakMap<Workbook, string>()
let workbookCount = 0

export function workbookIdOf(workbook: Workbook): string {
  let id = workbookIds.get(workbook)
  if (id === undefined) workbookIds.set(workbook, (id = pageId + ++workbookCount))
  return id
}

/** A workbook as it was called when cells of it were copied. */
class CopiedWorkbook {
  readonly properties: Readonly<CDocCoreFields>
  /** It may be large, and the user may have gone on to another one. */
  private readonly workbook: WeakRef<Workbook>
  private payload: string | undefined

  constructor({ sheet, rows, columns }: CopiedGrid, { title, fileKey, instanceId }: PastedSource) {
    this.workbook = new WeakRef(sheet.workbook)
    this.properties = new CDocCoreFields({
      title,
      language: currentLocale().tag,
      identifier: [workbookIdOf(sheet.workbook), sheet.id].join(' '),
      category: localDocumentPath() ?? fileKey,
      contentStatus: instanceId,
      keywords: [rows, columns].map(writeLines).join(' '),
    }).share()
  }

  /** All of the workbook, for links in this page: the clipboard has only what was copied. Undefined when it is gone. */
  workbookPayload(): string | undefined {
    const workbook = this.workbook.deref()
    if (this.payload === undefined && workbook) {
      this.payload = new TextDecoder().decode(new XlsyFileWriter(workbook).write({ properties: this.properties }))
    }
    return this.payload
  }
}

let lastCopied: CopiedWorkbook | undefined
onResetEngine(() => (lastCopied = undefined))

/** What the clipboard is told of the workbook. */
export function rememberCopiedWorkbook(grid: CopiedGrid, source: PastedSource): Readonly<CDocCoreFields> {
  lastCopied = new CopiedWorkbook(grid, source)
  return lastCopied.properties
}

/** The same for copied drawings: all that matters is whether they come back to where they were. */
export function propertiesOfDrawings({ workbook, id }: Worksheet): Readonly<CDocCoreFields> {
  return new CDocCoreFields({ identifier: [workbookIdOf(workbook), id].join(' ') }).share()
}

/** The properties came from the clipboard with something of that workbook. */
export function isCopyOf(workbook: Workbook, { identifier }: Readonly<CDocCoreFields>): boolean {
  return identifier?.split(' ')[0] === workbookIdOf(workbook)
}

/** The whole workbook that these properties were copied from. Undefined when that was in another page, or before another copy. */
export function openCopiedWorkbook(properties: Readonly<CDocCoreFields>): Workbook | undefined {
  const payload = lastCopied?.properties.isEqual(properties) ? lastCopied.workbookPayload() : undefined
  if (payload === undefined) return undefined
  const workbook = new Workbook()
  new XlsyFileReader('data').read(payload, workbook)
  return workbook
}

/** Undefined when the properties are those of no copy. */
export function readCopiedPlace(properties: Readonly<CDocCoreFields>): CopiedPlace | undefined {
  const { title = '', identifier, category, contentStatus: instanceId, keywords } = properties
  const [workbookId, sheetId] = identifier?.split(' ') ?? []
  const [rows, columns] = keywords?.split(' ').map(readLines) ?? []
  if (workbookId === undefined || sheetId === undefined || !rows || !columns) return undefined
  // Files of one machine name each other by their paths.
  const path = relativeFilePath(category?.replaceAll('\\', '/'), localDocumentPath()?.replaceAll('\\', '/'))
  const source = path === null ? { title, fileKey: category, instanceId } : { title: path }
  return { source, workbookId, sheetId, rows, columns }
}

/** Such as "0-4,7-7". */
function writeLines(lines: readonly number[]): string {
  return linesInRuns(lines)
    .map(run => run.join('-'))
    .join()
}

/** Undefined for lines that no sheet has, or out of order. */
function readLines(text: string): readonly number[] | undefined {
  const lines: number[] = []
  for (const run of text.split(',')) {
    const [first = NaN, last = NaN] = run.split('-').map(Number)
    const isInOrder = Number.isInteger(first) && first > (lines.at(-1) ?? -1) && last >= first && last <= lastSheetRow
    if (!isInOrder) return undefined
    for (let line = first; line <= last; line++) lines.push(line)
  }
  return lines
}
