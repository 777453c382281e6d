/**
 * Returns the kerning of two glyphs from an old `kern` table, in font units, or 0 if the table doesn't have the pair.
 */
export type KernTable = (left: number, right: number) => number

const headerBytes = 4
const subtableHeaderBytes = 6
const pairHeaderBytes = 8
const pairBytes = 6

/**
 * Reads the horizontal pairs of format 0. Returns undefined if the table has none. Declared counts are limited to the
 * bytes that exist.
 */
export function readKernTable(table: Uint8Array): KernTable | undefined {
  const view = new DataView(table.buffer, table.byteOffset, table.byteLength)
  if (view.byteLength < headerBytes || view.getUint16(0) !== 0) return undefined
  const pairs = new Map<number, number>()
  let at = headerBytes
  for (let remaining = view.getUint16(2); remaining > 0; remaining--) {
    const first = at + subtableHeaderBytes + pairHeaderBytes
    if (first > view.byteLength) break
    const length = view.getUint16(at + 2)
    const coverage = view.getUint16(at + 4)
    const isHorizontal = (coverage & 1) === 1
    const isKerning = (coverage & 6) === 0
    const format = coverage >> 8
    if (format === 0 && isHorizontal && isKerning) {
      const count = Math.min(
        view.getUint16(at + subtableHeaderBytes),
        Math.floor((view.byteLength - first) / pairBytes),
      )
      const overrides = (coverage & 8) !== 0
      for (let i = 0, pair = first; i < count; i++, pair += pairBytes) {
        const key = view.getUint32(pair)
        const value = view.getInt16(pair + 4)
        pairs.set(key, overrides ? value : (pairs.get(key) ?? 0) + value)
      }
    }
    if (length < subtableHeaderBytes) break
    at += length
  }
  return pairs.size > 0 ? (l, r) => pairs.get(l * 0x10000 + r) ?? 0 : undefined
}
