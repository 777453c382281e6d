import type { PictureNames } from './picture-names'

/** Records inside records, deeper than in any document that is sound. */
const deepestRecord = 500
const longestArgumentList = 4096
/** Half characters are an error to it, and stay what they are when the units are read one by one. */
const utf16Decoder = new TextDecoder('utf-16le', { fatal: true, ignoreBOM: true })

/** Reads what `MemoryStream` wrote. Behind the end every number is 0 and every text empty, and the reader is `damaged`. */
export class BinaryStreamReader {
  pos = 0
  /** Something was declared or read that goes past the end. Whoever reads a file asks for this when all is read. */
  damaged = false
  /** Drawing colours stand here with the value that they were last painted as. */
  withComputedColors = false
  /** Set while drawings are read. */
  pictures: PictureNames | undefined = undefined
  readonly data: Uint8Array
  private end: number
  private depth = 0
  private readonly view: DataView

  /** `size`: how many of the bytes may be read. */
  constructor(data: Uint8Array, size = data.length) {
    this.data = data
    this.end = Math.min(size, data.length)
    this.view = new DataView(data.buffer, data.byteOffset, data.byteLength)
  }

  get size(): number {
    return this.end
  }

  get left(): number {
    return this.end - this.pos
  }

  getSize(): number {
    return this.end
  }

  getPosition(): number {
    return this.pos
  }

  seek(position: number): void {
    this.pos = 0
    this.advance(position)
  }

  /** Forwards only. */
  skip(count: number): void {
    this.advance(count)
  }

  /** Passes over a record that begins with its length. */
  skipRecord(): void {
    this.skip(this.readUInt32())
  }

  /**
   * Runs `read` for a record inside the one that is being read. Damaged input can nest records until the stack ends:
   * then the answer is undefined, and nothing is left to read.
   */
  readNested<Result>(read: () => Result): Result | undefined {
    if (this.depth === deepestRecord) {
      this.skip(Infinity)
      return undefined
    }
    this.depth++
    try {
      return read()
    } finally {
      this.depth--
    }
  }

  /**
   * Runs `read` for a record of `length` bytes, fewer where fewer are left: it cannot read past them. Afterwards the
   * reader stands behind them, however far `read` came.
   */
  readWithin<Result>(length: number, read: () => Result): Result | undefined {
    const outerEnd = this.end
    const innerEnd = this.pos + this.available(length)
    this.end = innerEnd
    try {
      return this.readNested(read)
    } finally {
      this.end = outerEnd
      this.pos = innerEnd
    }
  }

  /** From now on nothing can be read from `end` on. Whoever sets this puts the `size` back that was there before. */
  endAt(end: number): void {
    this.end = end
  }

  /** `length`, or what is left when that is less: the reader is then damaged. */
  available(length: number): number {
    if (length >= 0 && length <= this.left) return length
    this.damaged = true
    return this.left
  }

  readByte(): number {
    const at = this.advance(1)
    return at < 0 ? 0 : this.view.getUint8(at)
  }

  readSignedByte(): number {
    const at = this.advance(1)
    return at < 0 ? 0 : this.view.getInt8(at)
  }

  readBool(): boolean {
    return this.readByte() !== 0
  }

  readInt16(): number {
    const at = this.advance(2)
    return at < 0 ? 0 : this.view.getInt16(at, true)
  }

  readUInt16(): number {
    const at = this.advance(2)
    return at < 0 ? 0 : this.view.getUint16(at, true)
  }

  readInt32(): number {
    const at = this.advance(4)
    return at < 0 ? 0 : this.view.getInt32(at, true)
  }

  readUInt32(): number {
    const at = this.advance(4)
    return at < 0 ? 0 : this.view.getUint32(at, true)
  }

  readDouble(): number {
    const at = this.advance(8)
    return at < 0 ? 0 : this.view.getFloat64(at, true)
  }

  readReal64(): number {
    return this.readDouble()
  }

  /** A copy of the next bytes, fewer where the end comes first. */
  readBytes(length: number): Uint8Array {
    const start = this.pos
    this.pos += this.available(length)
    return this.data.slice(start, this.pos)
  }

  /** A count of bytes, then the text in UTF-16. */
  readString(): string {
    return this.readStringBytes(this.readUInt32())
  }

  /** `length` bytes of UTF-16. */
  readStringBytes(length: number): string {
    const end = this.pos + this.available(length)
    // Mostly a picture, as a data address: read unit by unit, it would delay the opening.
    const long = end - this.pos > 2 * longestArgumentList ? this.decodeUnits(end) : undefined
    if (long !== undefined) return long
    let text = ''
    while (end - this.pos >= 2) {
      const units = new Array<number>(Math.min((end - this.pos) >> 1, longestArgumentList))
      for (let i = 0; i < units.length; i++) units[i] = this.view.getUint16(this.pos + 2 * i, true)
      text += String.fromCharCode(...units)
      this.pos += 2 * units.length
    }
    this.pos = end
    return text
  }

  /** Undefined, and nothing is read, where there are half characters. */
  private decodeUnits(end: number): string | undefined {
    const wholeUnits = (end - this.pos) & ~1
    try {
      const text = utf16Decoder.decode(this.data.subarray(this.pos, this.pos + wholeUnits))
      this.pos = end
      return text
    } catch {
      return undefined
    }
  }

  /** Moves past the next bytes and gives their place, or -1 when there are not so many. */
  private advance(count: number): number {
    const at = this.pos
    if (count >= 0 && count <= this.end - at) {
      this.pos = at + count
      return at
    }
    this.pos = this.end
    this.damaged = true
    return -1
  }
}
