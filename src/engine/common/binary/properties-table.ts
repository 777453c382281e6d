import type { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../base/records/attribute-block-records'
import { UnreadRecords } from '../base/records/unread-records'
import { readCoreProps, writeCoreProps, type CDocCoreProps } from '../drawing/format/document-properties'
import { trackChanges } from '../../word/text/props/track-changes-state'
import { PropertiesRecord } from './word/record-numbers'

/** A text document or a presentation. */
interface DescribedDocument {
  readonly coreProps: CDocCoreProps
  /** What users have noted under names of their own; missing where nobody asks for it. */
  customProps?: Uint8Array | undefined
}

/** What else a file tells of its document. */
const unread = new WeakMap<DescribedDocument, Uint8Array>()

/** Title, author and their like. Whoever writes them makes a new revision. */
export function writeProperties({
  stream,
  document,
}: {
  readonly stream: MemoryStream
  readonly document: DescribedDocument
}): void {
  const writer = new DrawingBinaryWriter(stream)
  const { props } = document.coreProps
  writer.writeChild(PropertiesRecord.Core, props, () =>
    writeCoreProps(writer, props, trackChanges.userName || undefined),
  )
  writer.writeChild(PropertiesRecord.Custom, document.customProps, body => stream.writeBytes(body))
  const others = unread.get(document)
  if (others) stream.writeBytes(others)
}

export function readProperties({
  stream,
  document,
}: {
  readonly stream: BinaryStreamReader
  readonly document: DescribedDocument
}): void {
  const others = new UnreadRecords(stream)
  const reader = new DrawingBinaryReader(stream)
  reader.readChildren(type => {
    if (type === PropertiesRecord.Core) document.coreProps.props = readCoreProps(reader).share()
    else if (type === PropertiesRecord.Custom && 'customProps' in document) {
      document.customProps = stream.readBytes(stream.available(stream.readUInt32()))
    } else others.add()
  })
  if (others.bytes) unread.set(document, others.bytes)
}
