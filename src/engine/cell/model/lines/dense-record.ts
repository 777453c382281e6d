import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { fieldsFor, record, type RecordClass, type Rows } from '../../../common/base/records/records'

/**
 * Creates the base class of a record with its own form in the history: fields with a default value are always written,
 * and each other field follows a flag that tells whether it is set. Fields that are `notFor('write')` are left out.
 */
export function denseRecord<const R extends Rows>(rows: R): RecordClass<R>
export function denseRecord(rows: Rows): RecordClass<Rows> {
  return class DenseRecord extends record(rows, 'flags') {
    private static readonly written = fieldsFor(DenseRecord, 'write')

    override write(stream: MemoryStream): void {
      for (const { kind, get } of DenseRecord.written) {
        const value = get(this) ?? kind.fallback
        if (kind.fallback === undefined) stream.writeBool(value !== undefined)
        if (value !== undefined) kind.write(stream, value)
      }
    }

    override read(stream: BinaryStreamReader): this {
      this.clear()
      for (const { kind, set } of DenseRecord.written) {
        if (kind.fallback !== undefined || stream.readBool()) set(this, kind.read(stream))
      }
      return this
    }
  }
}
