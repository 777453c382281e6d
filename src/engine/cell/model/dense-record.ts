import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { record, type RecordClass, type Rows } from '../../common/base/records/records'

/** The base class of a record in whose history form the fields with a default always stand; the others have a flag in front. */
export function denseRecord<const R extends Rows>(rows: R): RecordClass<R>
export function denseRecord(rows: Rows): RecordClass<Rows> {
  return class DenseRecord extends record(rows, 'flags') {
    override write(stream: MemoryStream): void {
      for (const { kind, get } of DenseRecord.fields) {
        const value = get(this) ?? kind.fallback
        if (kind.fallback === undefined) stream.writeBool(value !== undefined)
        if (value !== undefined) kind.write(stream, value)
      }
    }

    override read(stream: BinaryStreamReader): this {
      this.clear()
      for (const { kind, set } of DenseRecord.fields) {
        if (kind.fallback !== undefined || stream.readBool()) set(this, kind.read(stream))
      }
      return this
    }
  }
}
