import type { CellFormat } from '../../../cell/format/cell-format'
import { joinKeys } from '../../../cell/format/style-record'
import { converted, int32, type Kind } from '../../base/records/records'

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
