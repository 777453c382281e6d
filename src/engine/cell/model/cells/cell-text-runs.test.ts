/*
 * Checks how runs of text are reduced to a common font, cut, completed for the editor and read
 * from binary data. The tests share three fonts: `plain` and `bold` differ only in boldness, while
 * `bigBold` also has another size and colour. The expected values therefore show which font a
 * property was taken from. Results are mapped to short arrays before most comparisons, so a
 * failure names the property that differs.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { RgbColor } from '../../format/cell-colors'
import { CellFont } from '../../format/cell-font'
import { storedFont } from '../../format/format-records'
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from './cell-access'
import { commonFont, type EditedText, isPlainIn, readTextRuns, runsForEditing, sliceRuns } from './cell-text-runs'

/**
 * `edit` compares colours with `red` by identity, so the fonts have to use this very object.
 */
const [red, blue] = [0xff0000, 0x0000ff].map(rgb => new RgbColor({ rgb }))
const plain = new CellFont({ size: 11, color: blue })
const bold = new CellFont({ size: 11, color: blue, bold: true })
const bigBold = new CellFont({ size: 20, color: red, bold: true })

// Where runs disagree, the property comes from `plain`: sizes 20 and 11 give 11, but the shared
// boldness stays. A run without a font counts as `plain`.
test.each<[name: string, runs: TextRun[], common: CellFont, isPlain: boolean]>([
  ['two bold runs', [new TextRun('a', bold), new TextRun('b', bold)], bold, true],
  ['bold runs of different sizes', [new TextRun('a', bigBold), new TextRun('b', bold)], bold, false],
  ['a bold run and one without a font', [new TextRun('a', bold), new TextRun('b')], plain, false],
  ['a plain run and one without a font', [new TextRun('a', plain), new TextRun('b')], plain, true],
])('finds the common font of %s', (_name, runs, common, isPlain) => {
  const found = commonFont(runs, plain)
  expect(found.isEqual(common)).toBe(true)
  expect(isPlainIn(found, runs)).toBe(isPlain)
})

test('a slice of runs keeps the fonts and contains no empty run', () => {
  const runs = [new TextRun('abc', bold), new TextRun('de'), new TextRun('f', bigBold)]
  const slice = (start: number, length?: number) =>
    sliceRuns(runs, start, length).map(({ text, font }) => [text, font?.size])
  // Position 3 is the border between "abc" and "de", where an empty rest of "abc" could be left
  // over.
  expect(slice(3)).toEqual([
    ['de', undefined],
    ['f', 20],
  ])
  expect(slice(1, 3)).toEqual([
    ['bc', 11],
    ['d', undefined],
  ])
  expect(slice(6)).toEqual([])
})

test('the cell editor gets complete fonts, on request those in which the text is displayed', () => {
  const italicRun = new TextRun('b', new CellFont({ italic: true }))
  const edit = (overrides: Partial<EditedText>) =>
    runsForEditing({ text: 'x', runs: undefined, ownFont: plain, shownFont: bigBold, ...overrides }).map(
      ({ text, font }) => [text, font.size, font.bold, font.italic, font.color === red ? 'red' : 'blue'],
    )
  expect(edit({})).toEqual([['x', 20, true, undefined, 'red']])
  // The italic run sets nothing else, so its size, boldness and colour come from `shownFont`. The
  // empty run is dropped.
  expect(edit({ runs: [new TextRun('a'), italicRun, new TextRun('')] })).toEqual([
    ['a', 20, true, undefined, 'red'],
    ['b', 20, true, true, 'red'],
  ])
  // Run "a" has exactly `ownFont` and is expected in `shownFont`. Run "b" differs from it and
  // keeps size 11, but still gets the displayed colour.
  const shown = { runs: [new TextRun('a', plain), new TextRun('b', bold)], asShown: true }
  expect(edit(shown)).toEqual([
    ['a', 20, true, undefined, 'red'],
    ['b', 11, true, undefined, 'red'],
  ])
  // Even without text and fonts there is one run, so the editor has a font to start with.
  const withoutFont = runsForEditing({ text: '', runs: [], ownFont: undefined, shownFont: undefined })
  expect(withoutFont).toHaveLength(1)
  expect(withoutFont[0]!.font.isEqual(DefaultStyles.font)).toBe(true)
})

test('runs are read from a stream, even if it ends early', () => {
  const stream = new MemoryStream()
  stream.writeInt32(4)
  stream.writeByte(1)
  stream.writeBool(true)
  const fontStart = stream.pos
  // Leaves four bytes for the length, which is only known once the font is written.
  stream.skip(4)
  storedFont.write(stream, bold)
  stream.writeLengthAt(fontStart)
  // Two strings follow, and they are joined into the single run "ab".
  stream.writeInt32(2)
  stream.writeString('a')
  stream.writeString('b')
  stream.writeByte(9)
  stream.writeByte(2)
  // The data ends after this string, and "c" must still be returned, without a font.
  stream.writeString('c')
  const { runs, hasFonts } = readTextRuns(new BinaryStreamReader(stream.getData()))
  expect(runs.map(({ text, font }) => [text, font?.bold])).toEqual([
    ['ab', true],
    ['c', undefined],
  ])
  expect(hasFonts).toBe(true)
})
