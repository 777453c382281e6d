/*
 * Writes style values to a memory stream, reads them back from the bytes and compares them with
 * the originals. The helpers `written` and `throughFile` do this, with sample colours and styles
 * that the tests share. Bytes typed by hand and a look at the stored fill cover what a round trip
 * hides, namely changes that writing and reading both make and that cancel out.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { record, type Kind } from '../../common/base/records/records'
import { CellAlignment, HorizontalAlign, VerticalAlign } from './cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from './cell-border'
import { CellThemeSlot, RgbColor, ThemeColor } from './cell-colors'
import { CellFill, CellGradient, CellGradientStop, CellGradientType, FillPattern } from './cell-fill'
import { CellFont, CellUnderline, CellVertAlign, FontScheme } from './cell-font'
import { CellFormat, CellNumberFormat } from './cell-format'
import { differentialFormat, readAlignment, readDxf, storedBorder, storedFill, writeDxf } from './format-records'

const red = new RgbColor({ rgb: 0xff0000 })
const blue = new RgbColor({ rgb: 0x0000ff })
const accent = new ThemeColor({ theme: CellThemeSlot.accent1, tint: -0.25 })

function written(write: (stream: MemoryStream) => void): BinaryStreamReader {
  const stream = new MemoryStream()
  write(stream)
  return new BinaryStreamReader(stream.getData())
}

function throughFile<Value>(kind: Kind<Value, unknown>, value: Value): Value | undefined {
  const reader = written(stream => kind.write(stream, value))
  return kind.read(reader, reader.bytesLeft)
}

const gradient = new CellFill({
  gradient: new CellGradient({
    type: CellGradientType.path,
    left: 0.5,
    right: 0.5,
    stops: [new CellGradientStop({ position: 0, color: red }), new CellGradientStop({ position: 1, color: accent })],
  }),
})
/**
 * Fills all five parts that `writeDxf` stores. `diagonalUp` has to be true, because a false flag
 * is stored as undefined. The two colours of the solid fill differ, so a swap on only one side
 * would be noticed.
 */
const format = new CellFormat({
  align: new CellAlignment({
    horizontal: HorizontalAlign.justify,
    vertical: VerticalAlign.top,
    indent: 2,
    wrapText: true,
  }),
  border: new CellBorder({
    start: new BorderSide({ style: BorderStyle.thin, color: accent }),
    vertical: new BorderSide({ style: BorderStyle.hair }),
    diagonalUp: true,
  }),
  fill: new CellFill({ patternType: FillPattern.solid, fgColor: blue, bgColor: red }),
  font: new CellFont({
    name: 'Ubuntu | Ωμέγα',
    scheme: FontScheme.none,
    size: 10.5,
    bold: false,
    italic: true,
    underline: CellUnderline.doubleAccounting,
    color: red,
    vertAlign: CellVertAlign.superscript,
  }),
  num: new CellNumberFormat({ code: '0.00" m²"' }),
})

test('a differential format is unchanged after it was written and read, in files and in the history', () => {
  const file = written(stream => writeDxf(stream, format))
  expect(readDxf(file, file.bytesLeft).isEqual(format)).toBe(true)

  class Condition extends record({ dxf: differentialFormat }) {}
  const history = written(stream => new Condition({ dxf: format }).write(stream))
  const condition = new Condition().read(history)
  expect(condition.dxf?.isEqual(format)).toBe(true)
  // The length in front of the format must match its body exactly, or fields after it would be
  // read from the wrong position.
  expect([history.bytesLeft, history.damaged]).toEqual([0, false])
})

test.each([
  ['solid', { patternType: FillPattern.solid, fgColor: blue, bgColor: red }, [red, blue]],
  ['without a fill', { patternType: FillPattern.none, fgColor: blue }, [undefined, blue]],
  ['striped', { patternType: FillPattern.darkUp, fgColor: blue, bgColor: red }, [blue, red]],
])('stores the colours of a differential format that is %s', (_name, fill, [foreground, background]) => {
  const file = written(stream => writeDxf(stream, new CellFormat({ fill: new CellFill(fill) })))
  // Skips the type byte and the four bytes of the length in front of the fill, the only record
  // here. `slice` leaves `file` at its start, so the whole format can still be read below.
  const fillBody = new BinaryStreamReader(file.data.slice(5))
  const stored = storedFill.read(fillBody, file.bytesLeft - 5)!
  expect([stored.fgColor?.getKey(), stored.bgColor?.getKey()]).toEqual([foreground?.getKey(), background?.getKey()])
  expect(readDxf(file, file.bytesLeft).fill?.isEqual(new CellFill(fill))).toBe(true)
})

test('other fills and borders are unchanged after they were written and read', () => {
  const solid = new CellFill({ patternType: FillPattern.solid, fgColor: blue, bgColor: red })
  expect(throughFile(storedFill, solid)?.isEqual(solid)).toBe(true)
  expect(throughFile(storedFill, gradient)?.isEqual(gradient)).toBe(true)
  // A fill with a colour but no pattern type becomes solid, because reading normalises it.
  expect(throughFile(storedFill, new CellFill({ fgColor: red }))?.patternType).toBe(FillPattern.solid)

  // Neither the colour of a side without a line nor a false diagonal flag is stored, so both are
  // missing from the expected border.
  const bare = new CellBorder({ top: new BorderSide({ style: BorderStyle.none, color: red }), diagonalDown: false })
  const expected = new CellBorder({ top: new BorderSide({ style: BorderStyle.none }) })
  expect(throughFile(storedBorder, bare)?.isEqual(expected)).toBe(true)
})

test('reads alignments that other programs have written', () => {
  // The bytes are the property number, 1 for a value of one byte, and the code itself. Code 4 has
  // no alignment in the table and code 9 lies behind its end, so both give undefined.
  const horizontal = (code: number): HorizontalAlign | undefined =>
    readAlignment(new BinaryStreamReader(new Uint8Array([0, 1, code])), 3).horizontal
  const { center, storedCenter, justify, left, right, centerAcross } = HorizontalAlign
  expect([0, 1, 2, 3, 4, 5, 6, 7, 8, 9].map(horizontal)).toEqual([
    center,
    storedCenter,
    justify,
    justify,
    undefined,
    justify,
    left,
    right,
    centerAcross,
    undefined,
  ])

  // Property 1 is the indent, here the little-endian number -3, which is raised to 0. It replaces
  // the 5 of the base, while `wrapText` is kept because the bytes don't mention it.
  const indentOfMinus3 = new BinaryStreamReader(new Uint8Array([1, 4, 0xfd, 0xff, 0xff, 0xff]))
  const alignment = readAlignment(indentOfMinus3, 6, new CellAlignment({ indent: 5, wrapText: true }))
  expect(alignment.isEqual(new CellAlignment({ indent: 0, wrapText: true }))).toBe(true)
})

test('number formats are stored with the numbers that the file gives them', () => {
  // "0%" is stored with the number 9, and on reading that number decides the code, not the stored
  // text. Other codes get no number, so no record is written and nothing comes back.
  const ids = {
    getId: (code: string) => (code === '0%' ? 9 : undefined),
    getCode: (id: number, code: string | undefined) => (id === 9 ? 'built in' : code),
  }
  const readBack = (code: string): string | undefined => {
    const file = written(stream => writeDxf(stream, new CellFormat({ num: new CellNumberFormat({ code }) }), ids))
    return readDxf(file, file.bytesLeft, ids).num?.code
  }
  expect([readBack('0%'), readBack('0.0')]).toEqual(['built in', undefined])
})

test('reading a truncated differential format marks the reader as damaged', () => {
  const file = written(stream => writeDxf(stream, format))
  // Stops one byte short of the full size. `readDxf` is still told the full length, so it must run
  // out of bytes.
  for (let size = 0; size < file.size; size++) {
    const reader = new BinaryStreamReader(file.data, size)
    readDxf(reader, file.size)
    expect(reader.damaged).toBe(true)
  }
})
