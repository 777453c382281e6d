/** The tables of one face that are read here: copies, by their tags. */
export type FaceTables = ReadonlyMap<string, Uint8Array>

const collectionTag = 'ttcf'
const mostFaces = 1000
const headerBytes = 12
const entryBytes = 16

/** With the least length at which each is one. */
const neededTables = [
  ['head', 54],
  ['hhea', 36],
  ['maxp', 6],
  ['hmtx', 0],
] as const
const outlineTables = ['glyf', 'CFF ', 'CFF2']
const readTables = ['hhea', 'OS/2', 'kern']

/** For each face of a font file its tables; undefined for one that can't be drawn with, since it is cut off or no font. */
export function readFaceTables(bytes: Uint8Array): readonly (FaceTables | undefined)[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (view.byteLength < headerBytes) return []
  if (tagAt(view, 0) !== collectionTag) return [readFace(bytes, view, 0)]
  const count = Math.min(view.getUint32(8), mostFaces, Math.floor((view.byteLength - headerBytes) / 4))
  return Array.from({ length: count }, (_, face) => readFace(bytes, view, view.getUint32(headerBytes + 4 * face)))
}

function readFace(bytes: Uint8Array, view: DataView, start: number): FaceTables | undefined {
  if (start + headerBytes > view.byteLength) return undefined
  const lengths = new Map<string, number>()
  const tables = new Map<string, Uint8Array>()
  for (let left = view.getUint16(start + 4), entry = start + headerBytes; left > 0; left--, entry += entryBytes) {
    if (entry + entryBytes > view.byteLength) return undefined
    const tag = tagAt(view, entry)
    const offset = view.getUint32(entry + 8)
    const length = view.getUint32(entry + 12)
    // Other tables are not missed: a file may end with a signature that was taken away.
    if (offset + length > view.byteLength) continue
    lengths.set(tag, length)
    if (readTables.includes(tag)) tables.set(tag, bytes.slice(offset, offset + length))
  }
  const isWhole =
    neededTables.every(([tag, least]) => (lengths.get(tag) ?? -1) >= least) &&
    outlineTables.some(tag => (lengths.get(tag) ?? 0) > 0)
  return isWhole ? tables : undefined
}

function tagAt(view: DataView, at: number): string {
  return String.fromCharCode(...[0, 1, 2, 3].map(index => view.getUint8(at + index)))
}
