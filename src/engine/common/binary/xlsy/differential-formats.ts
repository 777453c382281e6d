import type { CellFormat } from '../../../cell/format/cell-format'
import { readDxf, writeDxf, type NumberFormatIds } from '../../../cell/format/format-records'
import { joinKeys } from '../../../cell/format/style-record'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { converted, int32, Kind } from '../../base/records/records'

/** The differential formats of a file. Records refer to them by their indexes in this list. */
export class DifferentialFormats {
  private readonly formats: Readonly<CellFormat>[] = []
  private readonly indexes = new Map<string, number>()

  /** `first` are formats that a file already had. They keep their indexes. */
  constructor(first: readonly Readonly<CellFormat>[] = []) {
    for (const format of first) this.append(format)
  }

  get all(): readonly Readonly<CellFormat>[] {
    return this.formats
  }

  /** Returns the index of an equal format. The format is added if there is none. */
  add(format: Readonly<CellFormat>): number {
    return this.indexes.get(keyOf(format)) ?? this.append(format)
  }

  /** Adds the format at the next index, even if there is an equal one. */
  append(format: Readonly<CellFormat>): number {
    const index = this.formats.push(format) - 1
    const key = keyOf(format)
    if (!this.indexes.has(key)) this.indexes.set(key, index)
    return index
  }

  get(index: number): Readonly<CellFormat> | undefined {
    return this.formats[index]
  }

  /** File format of a field that contains a cell format in the model, and the index of that format in files. */
  readonly reference: Kind<CellFormat> = converted(
    int32,
    format => this.add(format),
    index => this.get(index),
  )
}

/**
 * Returns a key that equal formats share. It consists of the keys of their parts, because differential formats are not
 * in the cache of cell formats.
 */
function keyOf({ border, fill, font, num, align }: Readonly<CellFormat>): string {
  return joinKeys([border, fill, font, num, align])
}

/**
 * Returns the form of a differential format. Without `ids`, it is stored alone, and its number format needs no number.
 */
export function storedDxf(ids?: NumberFormatIds): Kind<CellFormat> {
  return new StoredDxf(ids)
}

class StoredDxf extends Kind<CellFormat> {
  private readonly ids: NumberFormatIds | undefined

  constructor(ids: NumberFormatIds | undefined) {
    super()
    this.ids = ids
  }

  write(stream: MemoryStream, format: CellFormat): void {
    writeDxf(stream, format, this.ids)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CellFormat {
    return readDxf(stream, length, this.ids)
  }
}
