import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { Field, FieldRecord } from '../../../common/base/records/records'

/**
 * Tables and cells have a history form of their own: a mask in which every border and every margin has its bit, where
 * other records have one for all borders together. `fields` are those of the mask, from the lowest bit on.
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
