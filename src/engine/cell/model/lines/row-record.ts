/**
 * Reads and writes the header of a row in the cell data of files. The record has a published format.
 */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { CellFormat } from '../../format/cell-format'
import type { SheetRow } from './rows-columns'

const rowHeaderType = 0
const bodySize = 17
const twipsPerPoint = 20

const Flag = { Collapsed: 8, Hidden: 16, CustomHeight: 32, HasFormat: 64 } as const

/** Formats of a file. A format that is not in the table yet is added. */
export interface FormatTable {
  indexOf(format: Readonly<CellFormat>): number
}

/** Writes a row with `rowOffset` added to its number. Returns true if the record contains nothing but that number. */
export function writeRowRecord(stream: MemoryStream, row: SheetRow, rowOffset: number, formats: FormatTable): boolean {
  const { index, format, height = 0, outlineLevel, collapsed, hidden, customHeight } = row
  const formatIndex = format ? formats.indexOf(format) : 0
  const twips = Math.trunc(height * twipsPerPoint) & 0x1fff
  const flags =
    Math.max(0, Math.min(outlineLevel, 7)) |
    (collapsed ? Flag.Collapsed : 0) |
    (hidden ? Flag.Hidden : 0) |
    (customHeight ? Flag.CustomHeight : 0) |
    (format ? Flag.HasFormat : 0)
  stream.writeByte(rowHeaderType)
  stream.writeByte(bodySize)
  stream.writeInt32((index + rowOffset) & 0xfffff)
  stream.writeInt32(formatIndex)
  stream.writeInt16(twips)
  stream.writeByte(0)
  stream.writeByte(flags)
  stream.writeByte(0)
  stream.writeInt32(0)
  return formatIndex === 0 && twips === 0 && flags === 0
}

/** Reads a record into a new row. Returns false if the record contains nothing but the number of the row. */
export function readRowRecord(
  reader: BinaryStreamReader,
  row: SheetRow,
  formatAt: (index: number) => CellFormat | undefined,
): boolean {
  row.index = reader.readInt32() & 0xfffff
  const formatIndex = reader.readInt32()
  const twips = reader.readUInt16() & 0x1fff
  reader.skip(1)
  const flags = reader.readByte()
  skipSpans(reader)
  if (flags & Flag.HasFormat) row.format = formatAt(formatIndex)
  if (twips > 0) row.height = twips / twipsPerPoint
  row.outlineLevel = flags & 7
  row.collapsed = (flags & Flag.Collapsed) !== 0
  row.hidden = (flags & Flag.Hidden) !== 0
  row.customHeight = (flags & Flag.CustomHeight) !== 0
  if (!row.customHeight) row.fileHeight = row.height
  return twips > 0 || flags !== 0
}

/** Skips the positions of filled columns, which other programs add. */
function skipSpans(reader: BinaryStreamReader): void {
  const [countOffset, spanBytes] = [1, 8]
  if (reader.bytesLeft < countOffset + 4) return
  reader.skip(countOffset)
  reader.skip(Math.min(reader.readUInt32() * spanBytes, reader.bytesLeft))
}
