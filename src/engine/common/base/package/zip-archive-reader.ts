import { BinaryStreamReader } from '../binary-stream-reader'
import { inflate } from '../deflate'
import { utf8Decode } from '../utf8'

interface ZipEntry {
  readonly name: string
  readonly isEncrypted: boolean
  readonly method: number
  readonly crc: number
  readonly size: number
  /** Where its own header stands, then its packed content, and where that ends. */
  readonly header: number
  readonly start: number
  readonly end: number
}

const Method = { Stored: 0, Deflated: 8 } as const
const Signature = { Entry: 0x04034b50, DirectoryEntry: 0x02014b50, DirectoryEnd: 0x06054b50 } as const
const entryHeaderSize = 30
const directoryEndSize = 22
const longestComment = 0xffff

/** Deflate cannot pack more into a byte. */
const highestRatio = 1032
/** What a phone can hold. */
const largestContent = 256 * 1024 * 1024

/** Reads entries of a zip archive that nobody vouches for, one at a time. */
export class ZipArchiveReader {
  private bytes: Uint8Array = new Uint8Array()
  private entries: ReadonlyMap<string, ZipEntry> = new Map()
  private readonly unpacked = new Set<ZipEntry>()
  /** How many bytes the entries that have yet to be read may have together. */
  private bytesLeft = 0
  private readonly maxBytes: number

  constructor(maxBytes = largestContent) {
    this.maxBytes = maxBytes
  }

  /** False when the bytes are no sound archive. Otherwise they are held until `close`. */
  open(bytes: Uint8Array): boolean {
    this.close()
    const entries = readDirectory(bytes)
    if (!entries) return false
    this.bytes = bytes
    this.entries = new Map(entries.map(entry => [entry.name, entry]))
    return true
  }

  /** The unpacked content of an entry; undefined when there is no such entry, or it cannot be read whole. */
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

/** The entries that the directory at the end lists; undefined when it is damaged or lets entries overlap. */
function readDirectory(bytes: Uint8Array): ZipEntry[] | undefined {
  const reader = new BinaryStreamReader(bytes)
  const directoryEnd = findDirectoryEnd(reader)
  if (directoryEnd === undefined) return undefined
  reader.seek(directoryEnd)
  reader.skip(10) // the signature, and how the archive lies on several disks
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

/** The directory's last record stands at the end of the archive, with a comment of any length behind it. */
function findDirectoryEnd(reader: BinaryStreamReader): number | undefined {
  const last = reader.size - directoryEndSize
  for (let at = last; at >= Math.max(0, last - longestComment); at--) {
    reader.seek(at)
    if (reader.readUInt32() !== Signature.DirectoryEnd) continue
    reader.skip(16) // all up to the length of the comment
    if (reader.readUInt16() === reader.left) return at
  }
  return undefined
}

/** Reads an entry of the directory behind its signature, and the length of the header that stands at the entry itself. */
function readEntry(reader: BinaryStreamReader): ZipEntry {
  reader.skip(4) // versions
  const isEncrypted = (reader.readUInt16() & 1) !== 0
  const method = reader.readUInt16()
  reader.skip(4) // the time of the last change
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
  reader.skip(22) // what the directory says as well
  const start = header + entryHeaderSize + reader.readUInt16() + reader.readUInt16()
  reader.seek(next)
  return { name, isEncrypted, method, crc, size, header, start, end: start + packedSize }
}

const remainders = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
  return value
})

/** The checksum of zip archives and PNG pictures, unsigned. */
export function crc32(bytes: Uint8Array): number {
  let value = -1
  for (let i = 0; i < bytes.length; i++) value = (value >>> 8) ^ remainders[(value ^ bytes[i]!) & 0xff]!
  return ~value >>> 0
}
