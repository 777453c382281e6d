/** Writes and reads cells as records of the published binary workbook format. */
import { errorTextOfKind, type FormulaErrorKind } from '../../../cell/formula/error-value'
import type { Cell } from '../../../cell/model/cells/cell'
import { CellValueType } from '../../../cell/model/cells/cell-access'
import { textOfRuns } from '../../../cell/model/cells/cell-value'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import type { SharedStringTable } from './shared-strings'
import { storedFormula, type StoredFormula } from './stored-formulas'

export const CellRecord = {
  Blank: 1,
  PackedNumber: 2,
  Error: 3,
  Bool: 4,
  Number: 5,
  InlineText: 6,
  SharedText: 7,
  FormulaText: 8,
  FormulaNumber: 9,
  FormulaBool: 10,
  FormulaError: 11,
} as const

const errorCodes: readonly (readonly [FormulaErrorKind, number])[] = [
  ['nil', 0x00],
  ['div', 0x07],
  ['value', 0x0f],
  ['ref', 0x17],
  ['name', 0x1d],
  ['num', 0x24],
  ['na', 0x2a],
  ['getdata', 0x2b],
  ['uf', 0x80],
  ['calc', 0x81],
  ['spill', 0x82],
  ['busy', 0x83],
]
const codesByText = new Map(errorCodes.map(([kind, code]) => [errorTextOfKind(kind), code]))
const textsByCode = new Map(errorCodes.map(([kind, code]) => [code, errorTextOfKind(kind)]))
const notAvailable = 0x2a

/** Number of bytes for the column, the format and the flags of a cell. */
const headerBytes = 8
const alwaysCalculated = 2
/** Value that is stored instead of the length of a text if there is no text. */
const noText = 0xffffffff

/**
 * Writes an integer with seven bits in each byte, the lowest ones first. All bytes except the last have the high bit
 * set.
 */
export function writeVariable(stream: MemoryStream, value: number): void {
  let remaining = value
  for (; remaining > 0x7f; remaining >>>= 7) stream.writeByte((remaining & 0x7f) | 0x80)
  stream.writeByte(remaining)
}

export function readVariable(reader: BinaryStreamReader, mostBytes: number): number {
  let value = 0
  for (let i = 0; i < mostBytes; i++) {
    const byte = reader.readByte()
    value |= (byte & 0x7f) << (7 * i)
    if (byte < 0x80) break
  }
  return value
}

function writeHeader(stream: MemoryStream, type: number, valueBytes: number, column: number, format: number): void {
  stream.writeByte(type)
  writeVariable(stream, headerBytes + valueBytes)
  stream.writeInt32(column)
  stream.writeInt32(format)
}

/** Writes a cell. `format` is the index of its format in the file. */
export function writeCell(
  stream: MemoryStream,
  cell: Cell,
  format: number,
  formula: Readonly<StoredFormula> | undefined,
  strings: SharedStringTable,
): void {
  if (formula) {
    writeFormulaCell(stream, cell, format, formula)
    return
  }
  const { column } = cell
  switch (cell.valueType) {
    case CellValueType.Empty:
      writeHeader(stream, CellRecord.Blank, 0, column, format)
      break
    case CellValueType.Number:
      writeHeader(stream, CellRecord.Number, 8, column, format)
      stream.writeDouble(cell.number ?? 0)
      break
    case CellValueType.Bool:
      writeHeader(stream, CellRecord.Bool, 1, column, format)
      stream.writeByte(cell.number ?? 0)
      break
    case CellValueType.Error:
      writeHeader(stream, CellRecord.Error, 1, column, format)
      stream.writeByte(codesByText.get(cell.text ?? '') ?? notAvailable)
      break
    case CellValueType.String:
      writeHeader(stream, CellRecord.SharedText, 4, column, format)
      stream.writeInt32(strings.indexOf(cell.sharedTextId))
      break
  }
}

const tail = new MemoryStream()
/** Results of tailOf() for formulas that many cells refer to. */
const tails = new WeakMap<Readonly<StoredFormula>, Uint8Array>()

/**
 * Returns the bytes that follow the value in the record of a formula. They are put together first, because the record
 * begins with its length.
 */
function tailOf(formula: Readonly<StoredFormula>): Uint8Array {
  const known = tails.get(formula)
  if (known) return known
  tail.seek(0)
  tail.writeInt16(formula.ca ? alwaysCalculated : 0)
  // There are no tokens. The formula is in the bytes after them.
  tail.writeInt32(0)
  tail.writeLengthPrefixed(undefined, () => storedFormula.write(tail, formula))
  const bytes = tail.getData()
  if (formula.text === undefined) tails.set(formula, bytes.slice())
  return bytes
}

function writeFormulaCell(stream: MemoryStream, cell: Cell, format: number, formula: Readonly<StoredFormula>): void {
  const { column, valueType, number = 0 } = cell
  const rest = tailOf(formula)
  switch (valueType) {
    case CellValueType.Number:
      writeHeader(stream, CellRecord.FormulaNumber, 8 + rest.length, column, format)
      stream.writeDouble(number)
      break
    case CellValueType.Bool:
      writeHeader(stream, CellRecord.FormulaBool, 1 + rest.length, column, format)
      stream.writeByte(number)
      break
    case CellValueType.Error:
      writeHeader(stream, CellRecord.FormulaError, 1 + rest.length, column, format)
      stream.writeByte(codesByText.get(cell.text ?? '') ?? notAvailable)
      break
    default: {
      const isEmpty = valueType === CellValueType.Empty
      const text = cell.text ?? (cell.runs ? textOfRuns(cell.runs) : '')
      writeHeader(stream, CellRecord.FormulaText, 4 + text.length * 2 + rest.length, column, format)
      stream.writeInt32(isEmpty ? noText : text.length)
      stream.writeStringBytes(text)
    }
  }
  stream.writeBytes(rest)
}

/** Reads the value after the header of a record into `cell`, and returns the cell's formula if it has one. */
export function readCellContent(
  reader: BinaryStreamReader,
  type: number,
  cell: Cell,
  textIds: readonly number[],
): StoredFormula | undefined {
  switch (type) {
    case CellRecord.PackedNumber:
      setNumber(cell, unpackNumber(reader.readInt32()))
      break
    case CellRecord.Number:
    case CellRecord.FormulaNumber:
      setNumber(cell, reader.readDouble())
      break
    case CellRecord.Bool:
    case CellRecord.FormulaBool:
      cell.valueType = CellValueType.Bool
      cell.number = reader.readByte() === 0 ? 0 : 1
      break
    case CellRecord.Error:
    case CellRecord.FormulaError:
      cell.valueType = CellValueType.Error
      cell.text = textsByCode.get(reader.readByte()) ?? errorTextOfKind('na')
      break
    case CellRecord.SharedText:
      cell.setSharedText(textIds[reader.readUInt32()] ?? 0)
      break
    case CellRecord.InlineText:
    case CellRecord.FormulaText: {
      const length = reader.readUInt32()
      if (length === noText) break
      cell.valueType = CellValueType.String
      cell.text = reader.readStringBytes(length * 2)
      break
    }
    default:
  }
  return type >= CellRecord.FormulaText ? readFormula(reader) : undefined
}

function readFormula(reader: BinaryStreamReader): StoredFormula {
  const flagBytes = 2
  reader.skip(flagBytes)
  reader.skipRecord()
  return storedFormula.read(reader, reader.readUInt32())
}

/** Sets the number of a cell. Values that are not finite, which files can contain, become an error. */
function setNumber(cell: Cell, value: number): void {
  cell.valueType = Number.isFinite(value) ? CellValueType.Number : CellValueType.Error
  if (Number.isFinite(value)) cell.number = value
  else cell.text = errorTextOfKind('num')
}

const packed = new DataView(new ArrayBuffer(8))

/**
 * Returns a number that is packed into 30 bits: an integer, or the upper half of a double. The lowest bit of `value`
 * means that the result is in hundredths.
 */
function unpackNumber(value: number): number {
  const isHundredth = (value & 1) !== 0
  const isWhole = (value & 2) !== 0
  packed.setInt32(0, value & ~3)
  const number = isWhole ? value >> 2 : packed.getFloat64(0)
  return isHundredth ? number / 100 : number
}
