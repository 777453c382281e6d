import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'

/** Drawing instructions for the appearance of an annotation or a field in a PDF file. */
export interface PdfContent {
  /** Width in points. */
  readonly width: number
  /** Height in points. */
  readonly height: number
  /** PDF operators, with y upwards. */
  readonly operators: string
  /** Opacity and blending that the operators refer to as G0, G1 and so on. */
  readonly paints: readonly ContentPaint[]
  /** PNG and JPEG files that the operators refer to as P0, P1 and so on. */
  readonly pictures: readonly Uint8Array[]
}

export interface ContentPaint {
  /** Opacity from 0 to 1. */
  readonly opacity: number
  /** Whether colours are multiplied with those below, which show through. */
  readonly isMultiplied: boolean
}

/** Quality of photos that are compressed as JPEG, from 0 to 1. */
export const photoQuality = 0.92

/** Whether a picture with this id or address is a photo, which has no transparency and would be large as a PNG file. */
export const isPhotoName = (id: string): boolean => /\.jpe?g$|^data:image\/jpeg/i.test(id)

export function packContent({ width, height, operators, paints, pictures }: PdfContent): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  stream.writeDouble(width)
  stream.writeDouble(height)
  stream.writeString(operators)
  stream.writeInt32(paints.length)
  for (const { opacity, isMultiplied } of paints) {
    stream.writeDouble(opacity)
    stream.writeBool(isMultiplied)
  }
  stream.writeInt32(pictures.length)
  for (const picture of pictures) {
    stream.writeInt32(picture.length)
    stream.writeBytes(picture)
  }
  return stream.getData()
}

export function unpackContent(bytes: Uint8Array): PdfContent {
  const reader = new BinaryStreamReader(bytes)
  const [width, height, operators] = [reader.readDouble(), reader.readDouble(), reader.readString()]
  const paints = Array.from({ length: reader.available(reader.readUInt32()) }, () => ({
    opacity: reader.readDouble(),
    isMultiplied: reader.readBool(),
  }))
  const pictures = Array.from({ length: reader.available(reader.readUInt32()) }, () =>
    reader.readBytes(reader.readUInt32()),
  )
  return { width, height, operators, paints, pictures }
}
