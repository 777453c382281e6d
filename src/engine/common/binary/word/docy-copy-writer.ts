import { bool } from '../../base/records/records'
import type { Document } from '../../../word/document/document'
import type { Table } from '../../../word/tables/table'
import type { BlockElement } from '../../../word/text/block-element'
import { TableDirectoryWriter } from '../table-directory'
import { writeTextEnvelope } from '../text-envelope'
import { DocyBodyWriter } from './body-writer'
import { writeSharedTables } from './docy-file-writer'
import { writerOf } from './drawing-objects'
import { writeOtherTable } from './other-table'
import { BlockRecord, DocyTable } from './record-numbers'
import { DocyCopyCollector, DocySaveContext } from './save-context'

/**
 * Writes copied text as a payload, with the styles, lists, notes and comments that it uses. The elements are those of
 * the document, or copies of what is selected in it.
 */
export class DocyCopyWriter {
  readonly document: Document
  private readonly steps: ((body: DocyBodyWriter) => void)[] = []
  private readonly tables = new Map<number, Uint8Array>()
  private isLastMarkCopied = true

  constructor(document: Document) {
    this.document = document
  }

  /**
   * Adds elements with the content controls around them. `withLastMark` tells whether the last paragraph was copied
   * with its mark.
   */
  writeElements(elements: readonly BlockElement[], withLastMark: boolean): void {
    this.isLastMarkCopied = withLastMark
    this.steps.push(body => body.writeContent(elements))
  }

  /** Adds a table. `firstColumn` and `lastColumn` are the columns of its grid that were copied. */
  writeTable(table: Table, firstColumn?: number, lastColumn?: number): void {
    this.isLastMarkCopied = true
    this.steps.push(body => body.writeTable(table, firstColumn, lastColumn))
  }

  /** Adds a table of the payload, which is stored beside the text under its own number. */
  addTable(id: number, body: Uint8Array): void {
    this.tables.set(id, body)
  }

  /**
   * Returns a payload with everything that was added so far. It has the theme of the document if `withTheme` is set, so
   * that the text looks the same in documents with another theme.
   */
  getPayload({ withTheme = false } = {}): string {
    const context = new DocySaveContext(this.document, new DocyCopyCollector())
    const { writer, stream } = context
    writerOf(context).nameIn(stream)
    const directory = new TableDirectoryWriter(stream, Object.keys(DocyTable).length + this.tables.size)
    directory.writeTable(DocyTable.Content, () => {
      const body = new DocyBodyWriter(context)
      for (const step of this.steps) step(body)
      writer.writeValue(BlockRecord.LastMark, bool, this.isLastMarkCopied)
    })
    writeSharedTables(context, directory)
    if (withTheme) directory.writeTable(DocyTable.Other, () => writeOtherTable(context))
    for (const [id, body] of this.tables) directory.writeTable(id, () => stream.writeBytes(body))
    return new TextDecoder().decode(writeTextEnvelope('DOCY', stream.getData()))
  }
}
