/** Clipboard payload for form fields. Their records follow a number that identifies the kind of content. */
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
/** Distance between a pasted field and its original in both directions, in points. */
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

/**
 * Returns new fields, which are not on a page yet. `body` is the payload without its prefix. Names that are already in
 * use are removed.
 */
export function readPdfFieldsPayload(form: CPdfForm, body: string): readonly CPdfField[] {
  const reader = new BinaryStreamReader(decodeBase64(body) ?? new Uint8Array())
  const fields: CPdfField[] = []
  if (reader.readInt32() !== fieldsFollow) return fields
  while (reader.bytesLeft > 0 && !reader.damaged && reader.readByte() === recordKind) {
    // The length includes its own four bytes.
    const info = readFieldRecord(new BinaryStreamReader(reader.readBytes(reader.readUInt32() - 4)))
    if (!info) continue
    const props = info.props.copy()
    if (form.fieldOf(props.name ?? '') || fields.some(field => field.props.name === props.name)) props.name = undefined
    fields.push(createField(info.type, props.share(), info.data))
  }
  return fields
}

/** Adds the copied fields to the current page in one undo step. Returns false if the payload contains no fields. */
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
