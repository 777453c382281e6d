import { CFieldChar, type FieldCharData, type FormTickBox } from '../../../word/text/fields/field-char'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { FieldCharRecord, FormCheckBoxRecord, FormDataRecord } from './record-numbers'

const kinds = ['begin', 'separator', 'end'] as const

export function writeFieldChar(writer: BinaryCommonWriter, { charKind, data }: CFieldChar): void {
  writer.writeItem(FieldCharRecord.Kind, () => writer.stream.writeByte(kinds.indexOf(charKind)))
  if (data) writer.stream.writeBytes(data.stored)
}

export function readFieldChar(reader: BinaryCommonReader, length: number): CFieldChar {
  const { stream } = reader
  const others = new BinaryCommonWriter(new MemoryStream())
  let kind: CFieldChar['charKind'] = 'end'
  let tickBox: FormTickBox | undefined
  reader.readRecords(length, (type, bodyLength) => {
    if (type === FieldCharRecord.Kind) kind = kinds[stream.readByte()] ?? 'end'
    else {
      const body = stream.readBytes(bodyLength)
      others.writeItem(type, () => others.stream.writeBytes(body))
      if (type === FieldCharRecord.FormData) tickBox = readTickBox(body)
    }
    return ReadResult.ReadOk
  })
  const stored = others.stream.getData().slice()
  return new CFieldChar(kind, stored.length > 0 ? { stored, tickBox } : undefined)
}

/**
 * Reads the data of a field character from `stored`, the bytes that the data of another one contains. Damaged records
 * are left out.
 */
export function readFieldCharData(stored: Uint8Array): FieldCharData | undefined {
  return readFieldChar(new BinaryCommonReader(new BinaryStreamReader(stored)), stored.length).data
}

/**
 * Returns the tick box of a form field, or undefined for other kinds of form fields. Damaged data doesn't make the
 * document damaged, because it is saved again unchanged.
 */
function readTickBox(formData: Uint8Array): FormTickBox | undefined {
  const stream = new BinaryStreamReader(formData)
  const reader = new BinaryCommonReader(stream)
  let isBox = false
  let size: number | undefined
  let isTickedAtFirst = false
  let isTicked: boolean | undefined
  reader.readRecords(formData.length, (data, dataLength) => {
    if (data !== FormDataRecord.CheckBox) return ReadResult.ReadUnknown
    isBox = true
    return reader.readRecords(dataLength, type => {
      if (type === FormCheckBoxRecord.Size) size = stream.readInt32() / 2
      else if (type === FormCheckBoxRecord.IsTickedAtFirst) isTickedAtFirst = stream.readBool()
      else if (type === FormCheckBoxRecord.IsTicked) isTicked = stream.readBool()
      return ReadResult.ReadOk
    })
  })
  const isSized = size !== undefined && size >= 1 && size <= largestBox
  return isBox ? { isTicked: isTicked ?? isTickedAtFirst, size: isSized ? size : undefined } : undefined
}

/** Largest size of a tick box, in points. */
const largestBox = 1638
