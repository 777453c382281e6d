import type { Document } from '../../../word/document/document'
import { TableDirectoryWriter } from '../table-directory'
import { writeTextEnvelope } from '../text-envelope'
import { DocyBodyWriter } from './body-writer'
import { writeComments } from './comments-table'
import { writeCustomXml } from './custom-xml-table'
import { writeDeepTexts } from './deep-texts'
import { writeHeadersFooters } from './header-footer-table'
import { writerOf } from './drawing-objects'
import { keptTablesOf } from './kept-tables'
import { writeNotes } from './notes-table'
import { writeNumbering } from './numbering-table'
import { writeOtherTable } from './other-table'
import { writeProperties } from '../properties-table'
import { DocyTable } from './record-numbers'
import { DocySaveContext } from './save-context'
import { writeSettings } from './settings-table'
import { writeStyles } from './styles-table'

/**
 * Writes a text document as a payload. Each table adds to lists that later tables write. `keptTables` are unread tables
 * by their numbers, which are written last. `userName` is the name of the user who saves the document.
 */
export function writeDocyFile(
  document: Document,
  keptTables = keptTablesOf(document),
  userName?: string,
): Uint8Array<ArrayBuffer> {
  const context = new DocySaveContext(document)
  const { stream } = context
  writerOf(context).nameIn(stream)
  const directory = new TableDirectoryWriter(stream, Object.keys(DocyTable).length + keptTables.size)
  directory.writeTable(DocyTable.Content, () => new DocyBodyWriter(context).writeContent(document.content, true))
  writeSharedTables(context, directory)
  directory.writeTable(DocyTable.Settings, () => writeSettings(context))
  directory.writeTable(DocyTable.Properties, () => writeProperties(context, userName))
  directory.writeTable(DocyTable.Other, () => writeOtherTable(context))
  for (const [id, body] of keptTables)
    directory.writeTable(id, () => writeCustomXml(context, id) || stream.writeBytes(body))
  return writeTextEnvelope('DOCY', stream.getData())
}

/** Writes the tables that the text refers to. Copied text has them too, except for headers and footers. */
export function writeSharedTables(context: DocySaveContext, directory: TableDirectoryWriter): void {
  const { document, footnotes, endnotes } = context
  directory.writeTable(DocyTable.Footnotes, () => writeNotes(context, footnotes, document.footnotes))
  directory.writeTable(DocyTable.Endnotes, () => writeNotes(context, endnotes, document.endnotes))
  if (!context.collector) directory.writeTable(DocyTable.HeadersFooters, () => writeHeadersFooters(context))
  directory.writeTable(DocyTable.DeepTexts, () => writeDeepTexts(new DocyBodyWriter(context)))
  directory.writeTable(DocyTable.Comments, () => writeComments(context))
  directory.writeTable(DocyTable.Numbering, () => writeNumbering(context))
  directory.writeTable(DocyTable.Styles, () => writeStyles(context))
}
