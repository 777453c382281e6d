import type { BinaryStreamReader } from '../binary-stream-reader'
import type { FieldRecord } from './field-record'
import type { Form } from './form'

interface KnownRecord<Record> {
  readonly data: Uint8Array
  readonly start: number
  readonly length: number
  readonly record: Record
}

/**
 * Reads records and returns the same shared record for equal bytes, because a text has many runs but few formats. Use
 * one instance per file, because it keeps the file's bytes. Only for records whose length is known before they are
 * read.
 */
export class SharedReading<Record extends FieldRecord> {
  private readonly form: Pick<Form<Record>, 'read'>
  private readonly byHash = new Map<number, KnownRecord<Record>>()

  constructor(form: Pick<Form<Record>, 'read'>) {
    this.form = form
  }

  read(stream: BinaryStreamReader, declaredLength: number): Record {
    const { data, pos: start } = stream
    const length = stream.available(declaredLength)
    let hash = length
    for (let i = start; i < start + length; i++) hash = (Math.imul(hash, 31) + (data[i] ?? 0)) | 0
    const known = this.byHash.get(hash)
    if (known?.length === length && sameBytes(known, data, start)) {
      stream.skip(length)
      return known.record
    }
    const record = this.form.read(stream, length).share()
    this.byHash.set(hash, { data, start, length, record })
    return record
  }
}

function sameBytes(known: KnownRecord<unknown>, data: Uint8Array, start: number): boolean {
  for (let i = 0; i < known.length; i++) if (known.data[known.start + i] !== data[start + i]) return false
  return true
}
