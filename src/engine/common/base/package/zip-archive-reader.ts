import { BinaryStreamReader } from '../binary-stream-reader'
import { inflate } from '../deflate'
import { utf8Decode } from '../utf8'

interface ZipEntry {
  readonly name: string
  readonly isEncrypted: boolean
  readonly method: number
  readonly crc: number
  readonly size: number
  /** Position of the entry's own header in the archive. */
  readonly header: number
  /** Start of the compressed content. */
  readonly start: number
  /** End of the compressed content. */
  readonly end: number
}

const Method = { Stored: 0, Deflated: 8 } as const
const Signature = { Entry: 0x04034b50, DirectoryEntry: 0x02014b50, DirectoryEnd: 0x06054b50 } as const
const entryHeaderSize = 30
const directoryEndSize = 22
const longestComment = 0xffff

/** Highest compression ratio of the deflate format. */
const highestRatio = 1032
/** Largest total size of all contents, in bytes. Chosen so that it fits into a phone's memory. */
const largestContent = 256 * 1024 * 1024

/** Reads single entries of a zip archive from an untrusted source. */
export class ZipArchiveReader {
  private bytes: Uint8Array = new Uint8Array()
  private entries: ReadonlyMap<string, ZipEntry> = new Map()
  private readonly unpacked = new Set<ZipEntry>()
  /** Number of bytes that the entries which haven't been read yet may have in total. */
  private bytesLeft = 0
  private readonly maxBytes: number

  constructor(maxBytes = largestContent) {
    this.maxBytes = maxBytes
  }

  /** Opens an archive. Returns false if it is damaged. Otherwise the bytes stay in memory until `close`. */
  open(bytes: Uint8Array): boolean {
    this.close()
    const entries = readDirectory(bytes)
    if (!entries) return false
    this.bytes = bytes
    this.entries = new Map(entries.map(entry => [entry.name, entry]))
    return true
  }

  /**
   * Returns the unpacked content of an entry. Undefined if the entry doesn't exist, can't be read completely, or would
   * exceed the total size that is allowed for all contents.
   */
  file(name: string): Uint8Array | undefined {
    const entry = this.entries.get(name)
    if (!entry || entry.isEncrypted) return undefined
    if (!this.unpacked.has(entry)) {
      if (entry.size > this.bytesLeft) return undefined
      this.bytesLeft -= entry.size
      this.unpacked.add(entry)
    }
    const content = unpack(this.bytes.subarray(entry.start, entry.end), entry)
    return content?.length === entry.size && crc32(content) === entry.crc ? content : undefined
  }

  close(): void {
    this.bytes = new Uint8Array()
    this.entries = new Map()
    this.unpacked.clear()
    this.bytesLeft = this.maxBytes
  }
}

function unpack(packed: Uint8Array, { method, size }: ZipEntry): Uint8Array | undefined {
  if (size > packed.length * highestRatio) return undefined
  if (method === Method.Stored) return packed.slice()
  return method === Method.Deflated ? inflate(packed, size) : undefined
}

/**
 * Returns the entries listed in the directory at the end of the archive, or undefined if it is damaged or entries
 * overlap.
 */
function readDirectory(bytes: Uint8Array): ZipEntry[] | undefined {
  const reader = new BinaryStreamReader(bytes)
  const directoryEnd = findDirectoryEnd(reader)
  if (directoryEnd === undefined) return undefined
  reader.seek(directoryEnd)
  reader.skip(10) // signature and disk numbers
  const count = reader.readUInt16()
  const directoryLength = reader.readUInt32()
  const directory = reader.readUInt32()

  reader.seek(directory)
  const entries: ZipEntry[] = []
  while (entries.length < count) {
    if (reader.readUInt32() !== Signature.DirectoryEntry) return undefined
    entries.push(readEntry(reader))
  }
  const inOrder = entries.toSorted((a, b) => a.header - b.header)
  const areApart = inOrder.every(({ end }, i) => end <= (inOrder[i + 1]?.header ?? directory))
  const isWhole = reader.pos === directory + directoryLength && reader.pos <= directoryEnd
  return areApart && isWhole && !reader.damaged ? entries : undefined
}

/**
 * Returns the position of the directory's last record, or undefined if there is none. It is at the end of the archive,
 * before a comment of any length.
 */
function findDirectoryEnd(reader: BinaryStreamReader): number | undefined {
  const last = reader.size - directoryEndSize
  for (let at = last; at >= Math.max(0, last - longestComment); at--) {
    reader.seek(at)
    if (reader.readUInt32() !== Signature.DirectoryEnd) continue
    reader.skip(16) // everything up to the length of the comment
    if (reader.readUInt16() === reader.bytesLeft) return at
  }
  return undefined
}

/**
 * Reads an entry of the directory, whose signature has already been read. Also looks at the separate header before the
 * entry's content, because its length is only known there.
 */
function readEntry(reader: BinaryStreamReader): ZipEntry {
  reader.skip(4) // versions
  const isEncrypted = (reader.readUInt16() & 1) !== 0
  const method = reader.readUInt16()
  reader.skip(4) // time of the last change
  const crc = reader.readUInt32()
  const packedSize = reader.readUInt32()
  const size = reader.readUInt32()
  const nameLength = reader.readUInt16()
  const restLength = reader.readUInt16() + reader.readUInt16()
  reader.skip(8) // disk and file attributes
  const header = reader.readUInt32()
  const name = utf8Decode(reader.readBytes(nameLength))
  reader.skip(restLength)

  const next = reader.pos
  reader.seek(header)
  if (reader.readUInt32() !== Signature.Entry) reader.damaged = true
  reader.skip(22) // fields that the directory also contains
  const start = header + entryHeaderSize + reader.readUInt16() + reader.readUInt16()
  reader.seek(next)
  return { name, isEncrypted, method, crc, size, header, start, end: start + packedSize }
}

const remainders = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
  return value
})

/** Returns the checksum that zip archives and PNG pictures use, as an unsigned number. */
export function crc32(bytes: Uint8Array): number {
  let value = -1
  for (let i = 0; i < bytes.length; i++) value = (value >>> 8) ^ remainders[(value ^ bytes[i]!) & 0xff]!
  return ~value >>> 0
}
