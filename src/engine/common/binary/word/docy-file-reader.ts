/*
 * Fills an existing document from a payload. The text envelope is unwrapped into a stream, and one
 * read state carries the stream, the document and the options through all steps. Tables are looked
 * up by number in a directory, so the order of reading is set here and not by their order in the
 * payload. The check for damage follows the last table, and only then are drawings, tables and
 * custom XML finished. A read that throws may therefore leave the document partly filled.
 */
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import type { Document } from '../../../word/document/document'
import { repairGrid, repairVMerge } from '../../../word/tables/table-repair'
import { runWithoutTrackedRevisions } from '../../../word/text/props/track-changes-state'
import { addDefaultStyles } from '../../../word/text/styles/default-styles'
import { TableDirectory } from '../table-directory'
import { parseTextEnvelope } from '../text-envelope'
import { DocyBodyReader } from './body-reader'
import { readComments } from './comments-table'
import { expectCustomXml, readCustomXml } from './custom-xml-table'
import { readDeepTexts } from './deep-texts'
import { finishDrawings, loaderOf } from './drawing-objects'
import { readHeadersFooters } from './header-footer-table'
import { keepTables } from './kept-tables'
import { readNotes } from './notes-table'
import { readNumbering } from './numbering-table'
import { readOtherTable } from './other-table'
import { readProperties } from '../properties-table'
import { DocyReadState, type ReadOptions } from './read-state'
import { DocyTable } from './record-numbers'
import { beginSettings, readSettings } from './settings-table'
import { linkStyles, readStyles } from './styles-table'

/**
 * Reads into a new document. Throws if the payload is damaged. Returns the state after reading, which has further
 * results, such as whether tracked changes were left out.
 */
export function readDocyFile(payload: string | Uint8Array, document: Document, options?: ReadOptions): DocyReadState {
  const state = new DocyReadState(document, parseTextEnvelope(payload), options)
  // The wrappers span the repairs at the end too, so nothing that is done to fill the document
  // counts as an edit.
  objectRegistry.whileLoading(() => runWithoutHistory(() => runWithoutTrackedRevisions(() => readTables(state))))
  return state
}

/** Reads the tables, each after those that it refers to. */
function readTables(state: DocyReadState): void {
  const { document, stream, isPaste, footnotes, endnotes } = state
  const directory = new TableDirectory(stream)
  loaderOf(state).nameIn(stream)
  keepTables(state, directory)
  if (!isPaste) {
    expectCustomXml(state)
    beginSettings(state)
  }
  directory.readTable(DocyTable.Other, () => readOtherTable(state))
  // A paste skips the properties and settings of the payload, so those of the document stay as
  // they are.
  if (!isPaste) {
    directory.readTable(DocyTable.Properties, () => readProperties(state))
    directory.readTable(DocyTable.Settings, () => readSettings(state))
  }
  directory.readTable(DocyTable.Styles, () => readStyles(state))
  directory.readTable(DocyTable.Numbering, () => readNumbering(state))
  // Needs both tables above. It stands outside `readTable`, so it also runs for a payload that has
  // neither.
  linkStyles(state)
  directory.readTable(DocyTable.Comments, () => readComments(state))
  directory.readTable(DocyTable.Footnotes, () => readNotes(state, footnotes, document.footnotes))
  directory.readTable(DocyTable.Endnotes, () => readNotes(state, endnotes, document.endnotes))
  directory.readTable(DocyTable.HeadersFooters, () => readHeadersFooters(state))
  directory.readTable(DocyTable.Content, () => {
    // `bytesLeft` is taken inside the callback, where it is the length of this table.
    state.elementCount = new DocyBodyReader(state).readInto(document, stream.bytesLeft)
  })
  // Follows the content, notes and headers, as in the writer, where earlier tables add to the
  // lists that later ones write.
  directory.readTable(DocyTable.DeepTexts, () => readDeepTexts(new DocyBodyReader(state)))
  // Missing or damaged content would be lost with the next save.
  if (stream.damaged || !directory.ids.includes(DocyTable.Content)) throw new Error('The payload is damaged')
  finishDrawings(state)
  finishLoading(state)
  readCustomXml(state)
  document.propertyBinding.begin()
}

/** Repairs common faults of files. Must be called when everything is read. */
function finishLoading({ document, tables, isPaste }: DocyReadState): void {
  // Pasted content gets the repairs below but no default styles.
  if (!isPaste) addDefaultStyles(document.styles)
  for (const table of tables) {
    repairVMerge(table)
    repairGrid(table)
  }
}
