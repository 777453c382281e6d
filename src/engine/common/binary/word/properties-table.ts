/*
 * Saves and loads the properties of a document. Core properties come from the document itself,
 * while records of other types are held as raw bytes when a file is read and written back after
 * the core record. The bytes are tied to the document by a `WeakMap`, so they don't outlive it.
 */
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { UnreadRecords } from '../../base/records/unread-records'
import { readCoreProps, writeCoreProps } from '../../drawing/format/document-properties'
import type { Document } from '../../../word/document/document'
import { trackChanges } from '../../../word/text/props/track-changes-state'
import type { DocyReadState } from './read-state'
import { PropertiesRecord } from './record-numbers'
import type { DocySaveContext } from './save-context'

/** What else a file tells of its document, such as properties that users have named. */
const unread = new WeakMap<Document, Uint8Array>()

/** Title, author and their like. Whoever writes them makes a new revision. */
export function writeProperties({ stream, document }: DocySaveContext): void {
  const writer = new DrawingBinaryWriter(stream)
  const { props } = document.coreProps
  // `||` also turns an empty user name into undefined.
  writer.writeChild(PropertiesRecord.Core, props, () =>
    writeCoreProps(writer, props, trackChanges.userName || undefined),
  )
  const others = unread.get(document)
  if (others) stream.writeBytes(others)
}

export function readProperties({ stream, document }: DocyReadState): void {
  const others = new UnreadRecords(stream)
  const reader = new DrawingBinaryReader(stream)
  reader.readChildren(type => {
    if (type === PropertiesRecord.Core) document.coreProps.props = readCoreProps(reader).share()
    else others.add()
  })
  // Without other records there is no entry, and saving writes the core record alone.
  if (others.bytes) unread.set(document, others.bytes)
}
