import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { Field, FieldRecord } from '../../../common/base/records/records'

/**
 * Writes a record of a table or a cell for the undo history. Every border and every margin has its own bit in the mask,
 * while other records have one bit for all borders together. `fields` belong to the bits of the mask, from the lowest
 * on.
 */
export function writeFlat(stream: MemoryStream, record: FieldRecord, fields: readonly Field[]): void {
  const values = fields.map(({ get }) => get(record))
  stream.writeInt32(values.reduce<number>((mask, value, i) => (value === undefined ? mask : mask | (1 << i)), 0))
  fields.forEach(({ kind }, i) => {
    if (values[i] !== undefined) kind.write(stream, values[i])
  })
}

export function readFlat(stream: BinaryStreamReader, record: FieldRecord, fields: readonly Field[]): void {
  record.clear()
  const mask = stream.readInt32()
  fields.forEach(({ kind, set }, i) => {
    if (mask & (1 << i)) set(record, kind.read(stream))
  })
}
