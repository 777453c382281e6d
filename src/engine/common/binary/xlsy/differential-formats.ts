import type { CellFormat } from '../../../cell/format/cell-format'
import { readDxf, writeDxf, type NumberFormatIds } from '../../../cell/format/format-records'
import { joinKeys } from '../../../cell/format/style-record'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { converted, int32, Kind } from '../../base/records/records'

/** The differential formats of a file: records name them by their places here. */
export class DifferentialFormats {
  private readonly formats: Readonly<CellFormat>[] = []
  private readonly places = new Map<string, number>()

  /** `first`: those that a file had, at the same places. */
  constructor(first: readonly Readonly<CellFormat>[] = []) {
    for (const format of first) this.append(format)
  }

  get all(): readonly Readonly<CellFormat>[] {
    return this.formats
  }

  /** The place of an equal one, which is added if there is none. */
  add(format: Readonly<CellFormat>): number {
    return this.places.get(keyOf(format)) ?? this.append(format)
  }

  /** Takes the next place even if there is an equal one. */
  append(format: Readonly<CellFormat>): number {
    const place = this.formats.push(format) - 1
    const key = keyOf(format)
    if (!this.places.has(key)) this.places.set(key, place)
    return place
  }

  get(place: number): Readonly<CellFormat> | undefined {
    return this.formats[place]
  }

  /** The field of a record that holds a format, in files that have it here. */
  readonly reference: Kind<CellFormat> = converted(
    int32,
    format => this.add(format),
    place => this.get(place),
  )
}

/** Differential formats don't stand in the cache of cell formats, so the keys of their parts count. */
function keyOf({ border, fill, font, num, align }: Readonly<CellFormat>): string {
  return joinKeys([border, fill, font, num, align])
}

/** The body that such a format has in the list, or alone: then its number format needs no number. */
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

  read(stream: BinaryStreamReader, length = stream.left): CellFormat {
    return readDxf(stream, length, this.ids)
  }
}
