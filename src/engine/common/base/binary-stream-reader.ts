import type { PictureNames } from './picture-names'

/** Largest depth of nested records. No undamaged document reaches it. */
const deepestRecord = 500
/** Largest number of UTF-16 units that are passed to one call of `String.fromCharCode`. */
const longestArgumentList = 4096
/** Decoder for long texts. It throws on unpaired surrogates, which are then read unit by unit and kept. */
const utf16Decoder = new TextDecoder('utf-16le', { fatal: true, ignoreBOM: true })

/** Reads what `MemoryStream` wrote. Past the end, every number is 0, every text is empty, and `damaged` is set. */
export class BinaryStreamReader {
  pos = 0
  /** Whether the data declared or needed more bytes than there are. Check this after reading a file. */
  damaged = false
  /** Whether each drawing colour is followed by the RGB value that it was last painted with. */
  withComputedColors = false
  /** Maps the picture names of the file to picture ids. Set only while drawings are read. */
  pictures: PictureNames | undefined = undefined
  readonly data: Uint8Array
  private end: number
  private depth = 0
  private readonly view: DataView

  /** `size` is the number of bytes that may be read. */
  constructor(data: Uint8Array, size = data.length) {
    this.data = data
    this.end = Math.min(size, data.length)
    this.view = new DataView(data.buffer, data.byteOffset, data.byteLength)
  }

  get size(): number {
    return this.end
  }

  /** Number of bytes that can still be read. */
  get bytesLeft(): number {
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

  /** Moves forwards by `count` bytes. */
  skip(count: number): void {
    this.advance(count)
  }

  /** Skips a record that begins with its length. */
  skipRecord(): void {
    this.skip(this.readUInt32())
  }

  /**
   * Runs `read` for a nested record. If damaged input nests records too deeply, returns undefined and moves to the end,
   * so that the stack doesn't overflow.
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
   * Runs `read` for a record of `length` bytes, or fewer if fewer are left. `read` can't read past the record.
   * Afterwards the position is the end of the record, however much `read` has read.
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

  /** Sets the position at which reading ends. The caller must restore the previous `size` afterwards. */
  endAt(end: number): void {
    this.end = end
  }

  /** Returns `length`, or the number of bytes left if that is less. In that case the reader is marked as damaged. */
  available(length: number): number {
    if (length >= 0 && length <= this.bytesLeft) return length
    this.damaged = true
    return this.bytesLeft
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

  /** Returns a copy of the next `length` bytes, or of fewer if the data ends before. */
  readBytes(length: number): Uint8Array {
    const start = this.pos
    this.pos += this.available(length)
    return this.data.slice(start, this.pos)
  }

  /** Reads a text in UTF-16 that begins with its number of bytes. */
  readString(): string {
    return this.readStringBytes(this.readUInt32())
  }

  /** Reads a text of `length` bytes in UTF-16. */
  readStringBytes(length: number): string {
    const end = this.pos + this.available(length)
    // A long text is usually a picture as a data URL. Reading it unit by unit would delay the opening.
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

  /** Decodes UTF-16 up to `end`. Returns undefined, and doesn't move, if the text contains unpaired surrogates. */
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

  /** Moves forwards by `count` bytes and returns the old position, or -1 if there are fewer bytes. */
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
