/** A size of a sign that the font has. Its length in the direction of growth is a part of the font size. */
interface GlyphVariant {
  readonly glyph: number
  readonly length: number
}

/** One of the pieces of which a sign of any length is put together. All lengths are parts of the font size. */
interface AssemblyPart extends GlyphVariant {
  /** How far the neighbours before and behind can reach into it. */
  readonly startConnector: number
  readonly endConnector: number
  /** It can stand several times, or not at all. */
  readonly isExtender: boolean
}

export interface GlyphConstruction {
  readonly variants: readonly GlyphVariant[]
  /** From the bottom up, or from left to right; empty where the font has none. */
  readonly parts: readonly AssemblyPart[]
  /** How far neighbouring parts reach into each other at least. */
  readonly leastOverlap: number
}

// The table "MATH" of OpenType. Offsets are checked before they are followed: what leads out of the table counts as missing.

const constantBytes = 214
const recordCount = 51

/** In the order of the published table, as parts of the font size; undefined for a damaged table. */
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
    // Each value is followed by a correction for small screens.
    ...Array.from({ length: recordCount }, (_, i) => units(view.getInt16(start + 8 + 4 * i))),
    percent(8 + 4 * recordCount),
  ]
}

/** Undefined when the sign has one size only. */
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

/** Where a part of the table begins, whose distance from `start` stands at `start + at`. */
function offsetAt(view: DataView, start: number, at: number): number | undefined {
  if (start + at + 2 > view.byteLength) return undefined
  const offset = view.getUint16(start + at)
  return offset === 0 || start + offset + 2 > view.byteLength ? undefined : start + offset
}

/** A count, and as many records as the table has room for. */
function recordsAt<Item>(view: DataView, at: number, length: number, read: (at: number) => Item): readonly Item[] {
  if (at + 2 > view.byteLength) return []
  const room = Math.floor((view.byteLength - at - 2) / length)
  return Array.from({ length: Math.min(view.getUint16(at), room) }, (_, i) => read(at + 2 + i * length))
}

/** The place of a glyph in a list of glyphs, or of ranges of them. */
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
