import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { needCode } from '../../base/needs-code'
import { string } from '../../base/records/records'
import { BinaryCommonReader, ReadResult } from '../../base/records/type-length-records'
import { utf8Decode } from '../../base/utf8'
import { keptTablesOf } from './kept-tables'
import type { DocyReadState } from './read-state'
import type { DocySaveContext } from './save-context'

/** Table with the XML data of a document. Without the code for such data, it is kept unchanged. */
const customXmlTable = 12
const TableRecord = { Part: 0 } as const
const PartRecord = { ItemId: 0, Schemas: 1, Bytes: 2 } as const

type Code = typeof import('../../../word/controls/custom-xml/custom-xml-code')
let code: Code | undefined

/** Loads the code for XML data, which only a few documents have. */
export async function loadCustomXml(): Promise<void> {
  code ??= await import('../../../word/controls/custom-xml/custom-xml-code')
}

/**
 * Throws `NeedsCode` if the document has XML data and the code for it must be loaded. Must be called before anything
 * else is read, because reading begins again when the code is loaded.
 */
export function expectCustomXml({ document }: DocyReadState): void {
  if (!code && keptTablesOf(document).has(customXmlTable)) needCode(loadCustomXml)
}

/** Reads the XML data of a document. Content controls then show the values that they are bound to. */
export function readCustomXml({ document, isPaste }: DocyReadState): void {
  const body = isPaste ? undefined : keptTablesOf(document).get(customXmlTable)
  if (!body || !code) return
  const { CCustomXmlManager, CCustomXmlPart, CCustomXmlSchemaList } = code
  const stream = new BinaryStreamReader(body)
  const reader = new BinaryCommonReader(stream)
  const parts: InstanceType<typeof CCustomXmlPart>[] = []
  reader.readRecords(body.length, (type, length) => {
    if (type !== TableRecord.Part) return ReadResult.ReadUnknown
    let [itemId, text] = ['', '']
    const schemas = new CCustomXmlSchemaList()
    const result = reader.readRecords(length, (field, bodyLength) => {
      if (field === PartRecord.ItemId) itemId = stream.readStringBytes(bodyLength)
      else if (field === PartRecord.Schemas) schemas.read(stream)
      else if (field === PartRecord.Bytes) text = utf8Decode(stream.readBytes(bodyLength))
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
    parts.push(new CCustomXmlPart(itemId, text, schemas))
    return result
  })
  // Data that is damaged or in another encoding is not read, but saved again unchanged.
  const isRead = !stream.damaged && parts.every(({ content }) => !content.includes('\ufffd'))
  if (isRead) document.customXml = new CCustomXmlManager(parts, document)
}

/** Writes the XML data. Returns false if the table must be written as it was kept. */
export function writeCustomXml({ document, writer, stream }: DocySaveContext, table: number): boolean {
  const { parts = [] } = document.customXml ?? {}
  if (table !== customXmlTable || parts.length === 0) return false
  for (const { itemId, schemas, content } of parts) {
    writer.writeItem(TableRecord.Part, () => {
      writer.writeValue(PartRecord.ItemId, string, itemId)
      writer.writeItem(PartRecord.Schemas, () => schemas.write(stream))
      writer.writeItem(PartRecord.Bytes, () => stream.writeUtf8(content))
    })
  }
  return true
}
