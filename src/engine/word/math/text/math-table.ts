/**
 * A size in which the font has a character. `length` is measured in the direction of growth, as a part of the font
 * size.
 */
interface GlyphVariant {
  readonly glyph: number
  readonly length: number
}

/** One of the parts from which a character of any length is assembled. All lengths are parts of the font size. */
interface AssemblyPart extends GlyphVariant {
  /** Length by which the previous part can overlap this one. */
  readonly startConnector: number
  /** Length by which the next part can overlap this one. */
  readonly endConnector: number
  /** Whether the part can be repeated or left out. */
  readonly isExtender: boolean
}

export interface GlyphConstruction {
  readonly variants: readonly GlyphVariant[]
  /** Parts from bottom to top or from left to right. Empty if the font has none. */
  readonly parts: readonly AssemblyPart[]
  /** Least overlap of neighbouring parts, as a part of the font size. */
  readonly leastOverlap: number
}

// Reads the OpenType table "MATH". Every offset is checked first. Data outside the table is treated as missing.

const constantBytes = 214
const recordCount = 51

/**
 * Returns the constants in the order of the OpenType table, as parts of the font size. Returns undefined for a damaged
 * table.
 */
export function readMathConstants(table: Uint8Array, unitsPerEm: number): readonly number[] | undefined {
  const view = viewOf(table)
  const start = offsetAt(view, 0, 4)
  if (start === undefined || start + constantBytes > view.byteLength) return undefined
  const percent = (at: number): number => view.getInt16(start + at) / 100
  const units = (value: number): number => value / unitsPerEm
  return [
    percent(0),
    percent(2),
    units(view.getUint16(start + 4)),
    units(view.getUint16(start + 6)),
    // Each value is followed by a correction for small screens, which is skipped.
    ...Array.from({ length: recordCount }, (_, i) => units(view.getInt16(start + 8 + 4 * i))),
    percent(8 + 4 * recordCount),
  ]
}

/** Returns the larger forms of a glyph, or undefined if it has only one size. */
export function findConstruction(
  table: Uint8Array,
  glyph: number,
  direction: 'upright' | 'lying',
  unitsPerEm: number,
): GlyphConstruction | undefined {
  const view = viewOf(table)
  const start = offsetAt(view, 0, 8)
  if (start === undefined || start + 10 > view.byteLength) return undefined
  const [uprightCount, lyingCount] = [view.getUint16(start + 6), view.getUint16(start + 8)]
  const isUpright = direction === 'upright'
  const coverage = offsetAt(view, start, isUpright ? 2 : 4)
  const index = coverage === undefined || glyph === 0 ? undefined : coverageIndex(view, coverage, glyph)
  if (index === undefined || index >= (isUpright ? uprightCount : lyingCount)) return undefined
  const construction = offsetAt(view, start, 10 + 2 * (index + (isUpright ? 0 : uprightCount)))
  if (construction === undefined) return undefined
  const variants = recordsAt(view, construction + 2, 4, at => ({
    glyph: view.getUint16(at),
    length: view.getUint16(at + 2) / unitsPerEm,
  }))
  const assembly = offsetAt(view, construction, 0)
  const parts =
    assembly === undefined
      ? []
      : recordsAt(view, assembly + 4, 10, at => ({
          glyph: view.getUint16(at),
          startConnector: view.getUint16(at + 2) / unitsPerEm,
          endConnector: view.getUint16(at + 4) / unitsPerEm,
          length: view.getUint16(at + 6) / unitsPerEm,
          isExtender: (view.getUint16(at + 8) & 1) !== 0,
        }))
  return { variants, parts, leastOverlap: view.getUint16(start) / unitsPerEm }
}

function viewOf(table: Uint8Array): DataView {
  return new DataView(table.buffer, table.byteOffset, table.byteLength)
}

/**
 * Reads the offset at `start + at`, which counts from `start`. Returns the position in the table, or undefined if there
 * is none.
 */
function offsetAt(view: DataView, start: number, at: number): number | undefined {
  if (start + at + 2 > view.byteLength) return undefined
  const offset = view.getUint16(start + at)
  return offset === 0 || start + offset + 2 > view.byteLength ? undefined : start + offset
}

/** Reads a count and that many records, but no more than the table has room for. */
function recordsAt<Item>(view: DataView, at: number, length: number, read: (at: number) => Item): readonly Item[] {
  if (at + 2 > view.byteLength) return []
  const room = Math.floor((view.byteLength - at - 2) / length)
  return Array.from({ length: Math.min(view.getUint16(at), room) }, (_, i) => read(at + 2 + i * length))
}

/** Returns the index of a glyph in a coverage table, which lists glyphs or ranges of glyphs. */
function coverageIndex(view: DataView, start: number, glyph: number): number | undefined {
  const format = view.getUint16(start)
  if (format === 1) {
    const index = recordsAt(view, start + 2, 2, at => view.getUint16(at)).indexOf(glyph)
    return index < 0 ? undefined : index
  }
  const ranges = recordsAt(view, start + 2, 6, at => ({
    first: view.getUint16(at),
    last: view.getUint16(at + 2),
    index: view.getUint16(at + 4),
  }))
  const range = ranges.find(({ first, last }) => first <= glyph && glyph <= last)
  return range && range.index + glyph - range.first
}
