import type { Document } from '../../../word/document/document'
import type { TableDirectory } from '../table-directory'
import type { DocyReadState } from './read-state'
import { DocyTable } from './record-numbers'

/** Tables of documents that aren't in `DocyTable`, by their numbers. They are unknown, or read separately. */
export const keptTables = new WeakMap<Document, ReadonlyMap<number, Uint8Array>>()

const none: ReadonlyMap<number, Uint8Array> = new Map()

export function keptTablesOf(document: Document): ReadonlyMap<number, Uint8Array> {
  return keptTables.get(document) ?? none
}

const readTables = new Set<number>(Object.values(DocyTable))

export function keepTables({ document }: DocyReadState, directory: TableDirectory): void {
  const tables = directory.keepOthers(readTables)
  if (tables.size > 0) keptTables.set(document, tables)
}
