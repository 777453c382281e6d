/**
 * Describes the source of copied cells. The description is part of the clipboard contents, so that other workbooks can
 * be linked to the cells.
 */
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
  /** Id of the workbook, which is only known on the page on which the workbook is open. */
  readonly workbookId: string
  readonly sheetId: string
  /** Indexes of the copied rows. Hidden rows, and rows between several ranges, are not copied. */
  readonly rows: readonly number[]
  /** Indexes of the copied columns. Hidden columns, and columns between several ranges, are not copied. */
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

/** Workbook from which cells were copied, with its title and file key at that time. */
class CopiedWorkbook {
  readonly properties: Readonly<CDocCoreFields>
  /** Weak reference, because the workbook may be large and the user may have opened another one. */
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

  /**
   * Returns the whole workbook as a file, for links on this page; the clipboard contains only the copied cells.
   * Undefined if the workbook no longer exists.
   */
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

/** Remembers the workbook of copied cells, and returns its description for the clipboard. */
export function rememberCopiedWorkbook(grid: CopiedGrid, source: PastedSource): Readonly<CDocCoreFields> {
  lastCopied = new CopiedWorkbook(grid, source)
  return lastCopied.properties
}

/**
 * Returns the description for copied drawings. It only identifies their sheet, which shows whether they are pasted
 * where they came from.
 */
export function propertiesOfDrawings({ workbook, id }: Worksheet): Readonly<CDocCoreFields> {
  return new CDocCoreFields({ identifier: [workbookIdOf(workbook), id].join(' ') }).share()
}

/** Whether the properties, which come from the clipboard, describe something that was copied from this workbook. */
export function isCopyOf(workbook: Workbook, { identifier }: Readonly<CDocCoreFields>): boolean {
  return identifier?.split(' ')[0] === workbookIdOf(workbook)
}

/**
 * Opens the whole workbook that the properties describe. Returns undefined if it was copied on another page, if other
 * cells have been copied since, or if the workbook no longer exists.
 */
export function openCopiedWorkbook(properties: Readonly<CDocCoreFields>): Workbook | undefined {
  const payload = lastCopied?.properties.isEqual(properties) ? lastCopied.workbookPayload() : undefined
  if (payload === undefined) return undefined
  const workbook = new Workbook()
  new XlsyFileReader('data').read(payload, workbook)
  return workbook
}

/** Returns the source of copied cells, or undefined if the properties don't describe one. */
export function readCopiedPlace(properties: Readonly<CDocCoreFields>): CopiedPlace | undefined {
  const { title = '', identifier, category, contentStatus: instanceId, keywords } = properties
  const [workbookId, sheetId] = identifier?.split(' ') ?? []
  const [rows, columns] = keywords?.split(' ').map(readLines) ?? []
  if (workbookId === undefined || sheetId === undefined || !rows || !columns) return undefined
  // Files on the same machine refer to each other by their paths.
  const path = relativeFilePath(category?.replaceAll('\\', '/'), localDocumentPath()?.replaceAll('\\', '/'))
  const source = path === null ? { title, fileKey: category, instanceId } : { title: path }
  return { source, workbookId, sheetId, rows, columns }
}

/** Writes indexes of rows or columns as ranges, such as "0-4,7-7". */
function writeLines(lines: readonly number[]): string {
  return linesInRuns(lines)
    .map(run => run.join('-'))
    .join()
}

/** Reads indexes of rows or columns. Returns undefined if they are out of order or outside the sheet. */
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
