/** Fields on their way through the clipboard: as records behind a number that says what follows. */
import { decodeBase64, encodeBase64 } from '../../common/base/base64'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { PayloadPrefix } from '../../common/clipboard/payloads'
import { doAction } from '../document/history-actions'
import { recordKind } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { FormAction } from './field-dfh'
import { widgetFields } from './field-props'
import { readFieldRecord, writeFieldRecord } from './field-record'
import type { CPdfForm } from './form'
import { addField, copyField, getDefaultFieldName } from './form-editing'
import { createField } from './new-field'

const fieldsFollow = 1
/** In points: the copy lies beside what it was made of. */
const step = 10

export function fieldsPayload(fields: readonly CPdfField[]): string | undefined {
  const copies = fields.flatMap(field => copyField(field) ?? [])
  if (copies.length === 0) return undefined
  const stream = new MemoryStream()
  stream.writeInt32(fieldsFollow)
  for (const { type, props, data } of copies) {
    writeFieldRecord(stream, { type, props, data, objectNumber: 0, page: -1, parent: 0 })
  }
  return PayloadPrefix.pdf + encodeBase64(stream.getData())
}

/** New fields, which stand on no page yet. `body` has no prefix. Names that are taken are replaced. */
export function readPdfFieldsPayload(form: CPdfForm, body: string): readonly CPdfField[] {
  const reader = new BinaryStreamReader(decodeBase64(body) ?? new Uint8Array())
  const fields: CPdfField[] = []
  if (reader.readInt32() !== fieldsFollow) return fields
  while (reader.left > 0 && !reader.damaged && reader.readByte() === recordKind) {
    // The length counts itself.
    const info = readFieldRecord(new BinaryStreamReader(reader.readBytes(reader.readUInt32() - 4)))
    if (!info) continue
    const props = info.props.copy()
    if (form.fieldOf(props.name ?? '') || fields.some(field => field.props.name === props.name)) props.name = undefined
    fields.push(createField(info.type, props.share(), info.data))
  }
  return fields
}

/** False when the text has none. One undo step. */
export function pasteFields(form: CPdfForm, body: string): boolean {
  const fields = readPdfFieldsPayload(form, body)
  const { document } = form
  if (fields.length === 0) return false
  return doAction(document, FormAction.Edit, () => {
    for (const field of fields) {
      const { left, top, right, bottom } = field.bounds
      if (field.props.name === undefined) widgetFields.name.set(field, getDefaultFieldName(form, field.type))
      widgetFields.rect.set(field, [left + step, top + step, right + step, bottom + step])
      addField(form, field, document.editor?.viewer.currentPage ?? 0)
      form.format(field)
    }
    return true
  })
}
