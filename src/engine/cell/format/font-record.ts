import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { RgbColor, ThemeColor, type CellColor } from './cell-colors'
import { CellFont, CellUnderline, CellVertAlign, FontScheme } from './cell-font'

const leastHeight = 20
const twipsPerPoint = 20
const boldWeight = 700
const italicFlag = 2
const strikeFlag = 8

const underlines = new Map<number, CellUnderline>([
  [1, CellUnderline.single],
  [2, CellUnderline.double],
  [33, CellUnderline.singleAccounting],
  [34, CellUnderline.doubleAccounting],
])
const scripts = [undefined, CellVertAlign.superscript, CellVertAlign.subscript]
const schemes = [undefined, FontScheme.major, FontScheme.minor]

/** Reads the font record of binary workbooks, which is also used for text runs in cells. */
export function readFontRecord(stream: BinaryStreamReader): CellFont {
  const font = new CellFont()
  const height = stream.readUInt16()
  if (height >= leastHeight) font.size = height / twipsPerPoint
  const flags = stream.readUInt16()
  if (flags & italicFlag) font.italic = true
  if (flags & strikeFlag) font.strike = true
  if (stream.readUInt16() === boldWeight) font.bold = true
  font.vertAlign = scripts[stream.readUInt16()]
  font.underline = underlines.get(stream.readByte())
  // Skips the font family and the character set.
  stream.skip(3)
  font.color = readColor(stream)
  font.scheme = schemes[stream.readByte()]
  font.name = stream.readStringBytes(2 * stream.readUInt32())
  return font
}

const themeColorType = 3
/** Theme colours by their index in the record, where dark and light colours are swapped. */
const slotOfIndex = [1, 0, 3, 2]

function readColor(stream: BinaryStreamReader): CellColor | undefined {
  const flags = stream.readByte()
  const index = stream.readByte()
  const tint = stream.readInt16() / 32_767
  const [red = 0, green = 0, blue = 0] = stream.readBytes(4)
  if (flags >> 1 === themeColorType) {
    return new ThemeColor({ theme: slotOfIndex[index] ?? index, tint: tint === 0 ? undefined : tint })
  }
  return flags & 1 ? new RgbColor({ rgb: (red << 16) | (green << 8) | blue }) : undefined
}
