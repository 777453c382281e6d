import { encodeBase64 } from './base64'
import type { CPackageWriteContext } from './package/package-write-context'
import type { PictureNames } from './picture-names'

const defaultCapacity = 256
const encoder = new TextEncoder()

/**
 * A growable byte buffer. Its content is everything before `pos`. Numbers are little-endian. `BinaryStreamReader` reads
 * what this class writes.
 */
export class MemoryStream {
  data: Uint8Array<ArrayBuffer>
  pos = 0
  /** Whether each drawing colour is followed by the RGB value that it was last painted with. */
  withComputedColors = false
  /** Maps picture ids to the picture names of the file. Set only while drawings are written. */
  pictures: PictureNames | undefined
  /** State of the package that is being written. Set only while its parts are written. */
  context: CPackageWriteContext | undefined
  private view: DataView

  constructor(capacity = defaultCapacity) {
    this.data = new Uint8Array(capacity)
    this.view = new DataView(this.data.buffer)
  }

  /** Discards the content and starts again with a buffer of exactly `capacity` bytes. */
  init(capacity: number): void {
    this.data = new Uint8Array(capacity)
    this.view = new DataView(this.data.buffer)
    this.pos = 0
  }

  getPosition(): number {
    return this.pos
  }

  /** Returns the content without copying it. Writing more to the stream can change it or leave it outdated. */
  getData(): Uint8Array<ArrayBuffer> {
    return this.data.subarray(0, this.pos)
  }

  toBase64(): string {
    return encodeBase64(this.getData())
  }

  /**
   * Moves to another position: to fill a place reserved with `skip`, to return to the end, or to discard everything
   * after the position.
   */
  seek(position: number): void {
    this.ensure(position - this.pos)
    this.pos = position
  }

  /** Reserves `count` bytes without writing them. */
  skip(count: number): void {
    this.ensure(count)
    this.pos += count
  }

  writeByte(value: number): void {
    this.ensure(1)
    this.data[this.pos++] = value
  }

  writeSignedByte(value: number): void {
    this.writeByte(value)
  }

  writeBool(value: boolean): void {
    this.writeByte(value ? 1 : 0)
  }

  /** Writes a signed or unsigned 16-bit number. */
  writeInt16(value: number): void {
    this.ensure(2)
    this.view.setInt16(this.pos, value, true)
    this.pos += 2
  }

  /** Writes a signed or unsigned 32-bit number. */
  writeInt32(value: number): void {
    this.ensure(4)
    this.view.setInt32(this.pos, value, true)
    this.pos += 4
  }

  /** Fills four bytes that `skip` has reserved at `position`. The position of the stream doesn't change. */
  writeInt32At(position: number, value: number): void {
    this.view.setInt32(position, value, true)
  }

  writeDouble(value: number): void {
    this.ensure(8)
    this.view.setFloat64(this.pos, value, true)
    this.pos += 8
  }

  writeReal64(value: number): void {
    this.writeDouble(value)
  }

  writeBytes(bytes: Uint8Array): void {
    this.ensure(bytes.length)
    this.data.set(bytes, this.pos)
    this.pos += bytes.length
  }

  /** Writes a text in UTF-16, after its number of bytes. */
  writeString(text: string): void {
    this.writeInt32(text.length * 2)
    this.writeStringBytes(text)
  }

  /** Writes a text in UTF-16 without its length, for records that store the length elsewhere. */
  writeStringBytes(text: string): void {
    this.ensure(text.length * 2)
    const { data } = this
    let { pos } = this
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i)
      data[pos++] = unit
      data[pos++] = unit >> 8
    }
    this.pos = pos
  }

  /** Writes a text in UTF-8 without its length. An unpaired surrogate becomes U+FFFD. */
  writeUtf8(text: string): void {
    this.ensure(text.length * 3)
    const { data } = this
    let { pos } = this
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i)
      if (unit >= 0x80) {
        pos += encoder.encodeInto(text.slice(i), data.subarray(pos)).written
        break
      }
      data[pos++] = unit
    }
    this.pos = pos
  }

  /** Writes a text in the format of print and export commands. */
  writeCommandString(text: string): void {
    this.writeString(text)
  }

  /** Writes a character in UTF-16, after its number of UTF-16 units as 16 bits. */
  writeCodePointUtf16(codePoint: number): void {
    const text = String.fromCodePoint(codePoint)
    this.writeInt16(text.length)
    this.writeStringBytes(text)
  }

  /** Writes a character in one to six bytes. Values above U+10FFFF use the longer forms of RFC 2279. */
  writeCodePointUtf8(codePoint: number): void {
    this.ensure(6)
    if (codePoint < 0x80) {
      this.data[this.pos++] = codePoint
      return
    }
    let following = 1
    while (following < 5 && codePoint >= 2 ** (5 * following + 6)) following++
    const lengthMark = (0xff80 >> following) & 0xff
    this.data[this.pos++] = lengthMark | (codePoint >> (6 * following))
    while (following-- > 0) this.data[this.pos++] = 0x80 | ((codePoint >> (6 * following)) & 0x3f)
  }

  writeXmlTextChar(codePoint: number): void {
    this.writeXmlChar(codePoint, xmlTextEntities)
  }

  /** Writes a character of an XML attribute value in double quotes, escaped if necessary. */
  writeXmlAttributeChar(codePoint: number): void {
    this.writeXmlChar(codePoint, xmlAttributeEntities)
  }

  /** Runs `write` with `owner` as its `this` and puts the number of written bytes in front of them. */
  writeLengthPrefixed<Owner>(owner: Owner, write: (this: Owner, stream: MemoryStream) => void): void {
    const start = this.pos
    this.skip(4)
    write.call(owner, this)
    this.writeLengthAt(start)
  }

  /**
   * Fills the four bytes reserved at `start` with the number of bytes that follow them. The position doesn't change.
   */
  writeLengthAt(start: number): void {
    this.writeInt32At(start, this.pos - start - 4)
  }

  private writeXmlChar(codePoint: number, entities: ReadonlyMap<number, string>): void {
    const entity = entities.get(codePoint)
    if (entity === undefined) this.writeCodePointUtf8(codePoint)
    else this.writeUtf8(entity)
  }

  private ensure(count: number): void {
    const needed = this.pos + count
    if (needed <= this.data.length) return
    // Some extra space, because copying a long record again would cost as much as writing it.
    const larger = new Uint8Array(Math.max(this.data.length * 2, needed + (needed >> 3)))
    larger.set(this.data)
    this.data = larger
    this.view = new DataView(larger.buffer)
  }
}

function entityTable(entities: Readonly<Record<string, string>>): ReadonlyMap<number, string> {
  return new Map(Object.entries(entities).map(([character, entity]) => [character.charCodeAt(0), entity]))
}

export const xmlTextEntities = entityTable({ '&': '&amp;', "'": '&apos;', '<': '&lt;', '>': '&gt;' })
export const xmlAttributeEntities = entityTable({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' })
