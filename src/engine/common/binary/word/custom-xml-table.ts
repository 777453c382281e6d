import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { needCode } from '../../base/needs-code'
import { string } from '../../base/records/records'
import { BinaryCommonReader, ReadResult } from '../../base/records/type-length-records'
import { utf8Decode } from '../../base/utf8'
import { keptTablesOf } from './kept-tables'
import type { DocyReadState } from './read-state'
import type { DocySaveContext } from './save-context'

/** The XML data of a document. Without its code, the table is kept as it stands. */
const customXmlTable = 12
const TableRecord = { Part: 0 } as const
const PartRecord = { ItemId: 0, Schemas: 1, Bytes: 2 } as const

type Code = typeof import('../../../word/controls/custom-xml/custom-xml-code')
let code: Code | undefined

/** Few documents have such data: what knows it comes with the first of them. */
export async function loadCustomXml(): Promise<void> {
  code ??= await import('../../../word/controls/custom-xml/custom-xml-code')
}

/** To be called before anything else is read: who waits for the code reads from the start. */
export function expectCustomXml({ document }: DocyReadState): void {
  if (!code && keptTablesOf(document).has(customXmlTable)) needCode(loadCustomXml)
}

/** Values that controls are bound to come into their text. */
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
  // What can't be read, or stands in another encoding, comes back as it is.
  const isRead = !stream.damaged && parts.every(({ content }) => !content.includes('\ufffd'))
  if (isRead) document.customXml = new CCustomXmlManager(parts, document)
}

/** False when the table has to be written as it was kept. */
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
