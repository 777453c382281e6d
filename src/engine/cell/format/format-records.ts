/** Field kinds that read and write style records in saved spreadsheets. */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { propertyList, recordList, repeated } from '../../common/base/records/forms'
import { byte, converted, double, int32, Kind, nested, record, string } from '../../common/base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../common/base/records/type-length-records'
import { CellAlignment, HorizontalAlign } from './cell-alignment'
import { BorderSide, CellBorder } from './cell-border'
import { RgbColor, ThemeColor, type CellColor } from './cell-colors'
import { CellFill, CellGradient, CellGradientStop, FillPattern } from './cell-fill'
import { CellFont } from './cell-font'
import { CellFormat, CellNumberFormat } from './cell-format'

class StoredColor extends record({ rgb: int32, theme: byte, tint: double }) {}

export const storedColor: Kind<CellColor> = converted(
  propertyList(StoredColor, { rgb: 0, theme: 1, tint: 2 }),
  color => new StoredColor(color instanceof RgbColor ? { rgb: color.rgb } : { theme: color.theme, tint: color.tint }),
  ({ rgb, theme, tint }) => {
    if (theme !== undefined) return new ThemeColor({ theme, tint })
    return rgb === undefined ? undefined : new RgbColor({ rgb })
  },
)

export const storedFont = propertyList(CellFont, {
  bold: 0,
  color: [1, storedColor],
  italic: 2,
  name: 3,
  scheme: 4,
  strike: 5,
  size: 6,
  underline: 7,
  vertAlign: 8,
})

/** Side of a border. Without a line, it is stored without a colour. */
const storedSide = converted(
  propertyList(BorderSide, { style: 0, color: [1, storedColor] }),
  (side: BorderSide) => (side.hasLine() ? side : new BorderSide({ style: side.style })),
  side => side,
)

export const storedBorder = converted(
  recordList(CellBorder, {
    bottom: [0, storedSide],
    diagonal: [1, storedSide],
    end: [2, storedSide],
    horizontal: [3, storedSide],
    start: [4, storedSide],
    top: [5, storedSide],
    vertical: [6, storedSide],
    diagonalDown: 7,
    diagonalUp: 8,
  }),
  (border: CellBorder) => {
    const stored = border.copy()
    stored.diagonalDown = border.diagonalDown || undefined
    stored.diagonalUp = border.diagonalUp || undefined
    return stored
  },
  border => border,
)

const patternFill = recordList(CellFill, { patternType: 0, fgColor: [1, storedColor], bgColor: [2, storedColor] })
const gradientStop = propertyList(CellGradientStop, { position: 0, color: [1, storedColor] })
const gradientFill = recordList(CellGradient, {
  type: 0,
  left: 1,
  top: 2,
  right: 3,
  bottom: 4,
  degree: 5,
  stops: [6, repeated(gradientStop)],
})

class StoredFill extends record({ pattern: nested(CellFill), gradient: nested(CellGradient) }) {}
const fillRecords = recordList(StoredFill, { pattern: [0, patternFill], gradient: [1, gradientFill] })

function fillKind(colorsOf: (fill: CellFill) => CellFill): Kind<CellFill> {
  return converted(
    fillRecords,
    fill => new StoredFill(fill.gradient ? { gradient: fill.gradient } : { pattern: colorsOf(fill) }),
    ({ pattern, gradient }) =>
      gradient ? new CellFill({ gradient }) : pattern && colorsOf(pattern.copy()).normalise(),
  )
}

export const storedFill = fillKind(fill => fill)

/**
 * Swaps the two colours of a fill that is solid or has no pattern. Differential formats store the visible colour of a
 * solid fill as its background colour.
 */
export function withDifferentialColors(fill: CellFill): CellFill {
  const { patternType = FillPattern.none, fgColor, bgColor } = fill
  if (patternType !== FillPattern.solid && patternType !== FillPattern.none) return fill
  return new CellFill({ patternType: fill.patternType, fgColor: bgColor, bgColor: fgColor })
}

const storedDxfFill = fillKind(withDifferentialColors)

const { center, storedCenter, justify, left, right, centerAcross } = HorizontalAlign
const alignOfCode = [center, storedCenter, justify, justify, undefined, justify, left, right, centerAcross]

const storedHorizontal = converted<HorizontalAlign, number>(
  byte,
  align => align,
  code => alignOfCode[code],
)
const storedIndent = converted<number, number>(
  int32,
  indent => indent,
  indent => Math.max(0, indent),
)

export const storedAlignment = propertyList(CellAlignment, {
  horizontal: [0, storedHorizontal],
  indent: [1, storedIndent],
  readingOrder: 2,
  relativeIndent: 3,
  shrinkToFit: 4,
  textRotation: 5,
  vertical: 6,
  wrapText: 7,
})

export function writeAlignment(stream: MemoryStream, alignment: CellAlignment): void {
  storedAlignment.write(stream, alignment)
}

/** Reads an alignment. The fields that it sets are added to a copy of `base`. */
export function readAlignment(stream: BinaryStreamReader, length: number, base?: CellAlignment): CellAlignment {
  const alignment = base?.copy() ?? new CellAlignment()
  stream.readWithin(length, () => storedAlignment.readFields(stream, alignment))
  return alignment
}

/** Number format as it is stored in files. Built-in formats can be stored without their code. */
export class StoredNumberFormat extends record({ code: string, id: int32 }) {}
export const storedNumberFormat = propertyList(StoredNumberFormat, { code: 0, id: 1 })

/** Numbers that a file gives to its number formats. */
export interface NumberFormatIds {
  /** Returns the number of a format, or undefined if the format must not be written. */
  getId(code: string): number | undefined
  getCode(id: number, code: string | undefined): string | undefined
}

const firstFreeId = 164
/** Numbers for records outside a workbook file, where the code alone identifies the number format. */
const codesOnly: NumberFormatIds = { getId: () => firstFreeId, getCode: (_id, code) => code }

const DxfRecord = { Alignment: 0, Border: 1, Fill: 2, Font: 3, NumFmt: 4 } as const

/** Writes the body of a differential format. */
export function writeDxf(stream: MemoryStream, format: CellFormat, ids = codesOnly): void {
  const writer = new BinaryCommonWriter(stream)
  writer.writeValue(DxfRecord.Alignment, storedAlignment, format.align)
  writer.writeValue(DxfRecord.Border, storedBorder, format.border)
  writer.writeValue(DxfRecord.Fill, storedDxfFill, format.fill)
  writer.writeValue(DxfRecord.Font, storedFont, format.font)
  const code = format.num?.code
  const id = code === undefined ? undefined : ids.getId(code)
  if (id !== undefined) writer.writeValue(DxfRecord.NumFmt, storedNumberFormat, new StoredNumberFormat({ code, id }))
}

/** Reads the body of a differential format, which has `length` bytes. */
export function readDxf(stream: BinaryStreamReader, length: number, ids = codesOnly): CellFormat {
  const format = new CellFormat()
  new BinaryCommonReader(stream).readRecords(length, (type, bodyLength) => {
    switch (type) {
      case DxfRecord.Alignment:
        format.align = readAlignment(stream, bodyLength, format.align)
        break
      case DxfRecord.Border:
        format.border = storedBorder.read(stream, bodyLength)
        break
      case DxfRecord.Fill:
        format.fill = storedDxfFill.read(stream, bodyLength)
        break
      case DxfRecord.Font:
        format.font = storedFont.read(stream, bodyLength)
        break
      case DxfRecord.NumFmt: {
        const { id, code } = storedNumberFormat.read(stream, bodyLength)
        const known = id === undefined ? undefined : ids.getCode(id, code)
        if (known !== undefined) format.num = new CellNumberFormat({ code: known })
        break
      }
      default:
        return ReadResult.ReadUnknown
    }
    return ReadResult.ReadOk
  })
  return format
}

/**
 * Field of a record that contains a differential format. In the history, the format is stored as a record of type 0.
 */
export const differentialFormat = nested(CellFormat)
differentialFormat.write = (stream, format) =>
  new BinaryCommonWriter(stream).writeItem(0, () => writeDxf(stream, format))
differentialFormat.read = stream => {
  stream.readByte()
  const length = stream.available(stream.readUInt32())
  return readDxf(stream, length)
}
