import { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../base/records/attribute-block-records'
import { recordList } from '../base/records/forms'
import { UnreadRecords } from '../base/records/unread-records'
import { CDocAppProps, readCoreProps, writeCoreProps, type CDocCoreProps } from '../drawing/format/document-properties'
import { PropertiesRecord } from './word/record-numbers'
import { appPropsNumbers } from './xlsy/record-numbers'

/** A text document or a presentation with its properties. */
interface DescribedDocument {
  readonly coreProps: CDocCoreProps
  /** Properties that programs have stored. Missing if this kind of document doesn't support them. */
  appProps?: Readonly<CDocAppProps>
  /** Properties that users have defined themselves. Missing if this kind of document doesn't support them. */
  customProps?: Uint8Array | undefined
}

const storedAppProps = recordList(CDocAppProps, appPropsNumbers)

/**
 * Program properties as they were read. They can contain more than `CDocAppProps`, and are written back as long as
 * nothing has changed.
 */
const readAppProps = new WeakMap<Readonly<CDocAppProps>, Uint8Array>()

/** Other document properties in a file. They are not read, but saved again unchanged. */
const unread = new WeakMap<DescribedDocument, Uint8Array>()

/** Writes the properties of a document, such as its title and author, as `savedCoreProps` returns them. */
export function writeProperties(
  { stream, document }: { readonly stream: MemoryStream; readonly document: DescribedDocument },
  userName?: string,
): void {
  const writer = new DrawingBinaryWriter(stream)
  const { appProps, coreProps, customProps } = document
  const { props } = coreProps
  writer.writeChild(PropertiesRecord.App, appProps?.hasAny() ? appProps : undefined, noted => {
    const body = readAppProps.get(noted)
    if (body) stream.writeBytes(body)
    else storedAppProps.write(stream, noted)
  })
  writer.writeChild(PropertiesRecord.Core, props, () => writeCoreProps(writer, props, userName))
  writer.writeChild(PropertiesRecord.Custom, customProps, body => stream.writeBytes(body))
  const others = unread.get(document)
  if (others) stream.writeBytes(others)
}

const readBody = (stream: BinaryStreamReader): Uint8Array => stream.readBytes(stream.available(stream.readUInt32()))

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
    else if (type === PropertiesRecord.Custom && 'customProps' in document) document.customProps = readBody(stream)
    else if (type === PropertiesRecord.App && 'appProps' in document) {
      const body = readBody(stream)
      document.appProps = storedAppProps.read(new BinaryStreamReader(body), body.length).share()
      readAppProps.set(document.appProps, body)
    } else others.add()
  })
  if (others.bytes) unread.set(document, others.bytes)
}
