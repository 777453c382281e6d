/*
 * Checks that the formatting of runs, paragraphs, tables, rows and cells survives being written
 * and read, and that values of older files are understood. Round trips go through `bytesOf` and
 * `read`, while `readList` puts a property list together by hand, for input such as lengths in
 * millimetres or a missing kind. Expected numbers are those in the file: lengths in 1/1440 inch
 * and line spacing in 1/240 of a line.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { randomBytes } from '../../../../../test/random-records'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { double, type Field, type FieldRecord, int32, type Kind } from '../../base/records/records'
import { rgbColor } from '../../drawing/format/colors'
import { CFontRef } from '../../drawing/format/shape-styles'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import { CDocColor } from '../../../word/text/props/doc-color'
import { CFramePr, FrameWrap, FrameXAlign, FrameYAlign } from '../../../word/text/props/frame-props'
import { CParagraphSpacing, LineRule } from '../../../word/text/props/indent-spacing'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CReviewInfo } from '../../../word/text/props/review-info'
import { CRunProps } from '../../../word/text/props/run-props'
import {
  CShading,
  CTableRowHeight,
  HRule,
  millimetres,
  ShadingKind,
} from '../../../word/text/props/shading-border-measure'
import { CCellMargins, CTableProps } from '../../../word/text/props/table-props'
import { CTableCellProps } from '../../../word/text/props/cell-props'
import { CTableRowProps } from '../../../word/text/props/row-props'
import { themeColorFill, WordThemeColor } from '../../../word/text/props/theme-color-fill'
import { storedColor, storedShading, themeColorBlock, CThemeColorBlock } from './color-records'
import { storedFrame } from './frame-records'
import { storedParagraphProps, storedSpacing } from './paragraph-props'
import { BorderProperty, FrameProperty, ReviewRecord, ShadingProperty, SpacingProperty } from './record-numbers'
import { readReviewInfo, writeReviewInfo } from './review-info'
import { storedRunProps } from './run-props'
import { storedBorder } from './border-records'
import { storedCellProps, storedRowProps, storedTableProps } from './table-props'

function bytesOf<Value>(kind: Kind<Value>, value: Value): Uint8Array {
  const stream = new MemoryStream()
  kind.write(stream, value)
  return stream.getData()
}

const read = <Value>(kind: Kind<Value>, bytes: Uint8Array) => kind.read(new BinaryStreamReader(bytes), bytes.length)

type Property = (writer: BinaryCommonWriter) => void

/**
 * Returns a function instead of bytes, so that `readList` can write several properties to one
 * stream in the order given.
 */
function property<Value>(number: number, kind: Kind<Value>, value: Value): Property {
  return writer => writer.writeProperty(number, kind, value)
}

/** Returns the value that is read from a list of these properties. */
function readList<Value>(kind: Kind<Value>, ...properties: readonly Property[]): Value | undefined {
  // Without any properties the stream stays empty and the kind reads zero bytes, which is how an
  // empty shading is tested.
  const stream = new MemoryStream()
  for (const write of properties) write(new BinaryCommonWriter(stream))
  return read(kind, stream.getData())
}

/** Values for properties that are not saved with just any value. */
const givenValues = new Map<string, unknown>([
  ['Shd', new CShading({ Value: ShadingKind.clear })],
  ['TableHeader', true],
  ['Height', new CTableRowHeight({ Value: 5, HRule: HRule.Exact })],
  ['TableCellSpacing', 1],
  ['TableCellMar', new CCellMargins({ Left: millimetres(1) })],
  ['NoWrap', true],
  ['TableCaption', 'caption'],
  ['TableDescription', 'description'],
  ['FontRef', new CFontRef({ color: rgbColor(1, 2, 3) })],
])

// The field list of each type drives the test, so a new field is covered at once. It needs an
// entry in `givenValues` only if random values don't suit it.
test.each<[string, Kind<FieldRecord>, { new (): FieldRecord; readonly fields: readonly Field[] }]>([
  ['runs', storedRunProps, CRunProps],
  ['paragraphs', storedParagraphProps, CParagraphProps],
  ['tables', storedTableProps, CTableProps],
  ['rows', storedRowProps, CTableRowProps],
  ['cells', storedCellProps, CTableCellProps],
])('every property of %s is saved, and is the same when it is written again', (_, form, type) => {
  for (const { name, kind, set, get } of type.fields) {
    // A new generator with the same seed for each field makes a failure repeatable and independent
    // of the other fields.
    const random = new Random(1)
    const record = new type()
    // Sets undefined if the map has no entry. The record then stays empty and the loop below looks
    // for a value.
    set(record, givenValues.get(name))
    // Random bytes can give no value at all, so this goes on until the field has one.
    while (!record.hasAny()) set(record, kind.read(new BinaryStreamReader(randomBytes(random))))
    const bytes = bytesOf(form, record)
    const found = read(form, bytes)
    expect(found && get(found), name).toBeDefined()
    // Compares bytes, not values, because the first writing may round a random value. After that
    // nothing may change any more.
    expect(found && bytesOf(form, found), name).toEqual(bytes)
  }
})

test('values that need no rounding are read exactly as they were written', () => {
  const props = new CRunProps({
    FontSize: 10.3,
    Color: new CDocColor({ r: 1, g: 2, b: 3 }),
    Unifill: themeColorFill(WordThemeColor.accent2, 120),
    Highlight: -1,
    PrChange: {
      before: new CRunProps({ Bold: true }),
      info: new CReviewInfo({ UserName: 'Ann', UserId: 'a', DateTime: 5000 }),
    },
  })
  expect(read(storedRunProps, bytesOf(storedRunProps, props))?.toObject()).toEqual(props.toObject())
})

// A multiple is stored times 240, with or without a rule: 1.5 × 240 = 360. With `AtLeast` the
// value is a length: 5 mm × 1440 / 25.4 = 283.46, stored as 283.
test.each([
  ['a multiple', { Line: 1.5, LineRule: LineRule.Auto }, 360],
  ['a multiple without a rule', { Line: 1.5 }, 360],
  ['at least 5 mm', { Line: 5, LineRule: LineRule.AtLeast }, 283],
])('line spacing is written and read as %s', (_, spacing, stored) => {
  const bytes = bytesOf(storedSpacing, new CParagraphSpacing(spacing))
  // Skips the number and the value type of the first property, one byte each. `LineValue` must
  // therefore be written first.
  expect(new BinaryStreamReader(bytes.subarray(2)).readInt32()).toBe(stored)
  // One decimal leaves room for the rounding: 283 is read as 4.99 mm.
  expect(read(storedSpacing, bytes)?.Line).toBeCloseTo(spacing.Line, 1)
})

test('the rule of line spacing can follow its value, and lengths in older files are in mm', () => {
  const exact = property(SpacingProperty.LineRule, CParagraphSpacing.rows.LineRule, LineRule.Exact)
  const spacing = readList(
    storedSpacing,
    property(SpacingProperty.LineValue, int32, 1440),
    exact,
    property(SpacingProperty.Before, double, 3),
  )
  // With `Exact`, 1440 is one inch, or 25.4 mm. If the reader divided before it knew the rule, the
  // result would be 1440 / 240 = 6. `Before` stays 3 because no `BeforeTwips` is there to take its
  // place.
  expect([spacing?.Line, spacing?.Before]).toEqual([25.4, 3])
  expect(readList(storedBorder, property(BorderProperty.SizeMm, double, 2))?.Size).toBe(2)
})

test('a frame offset in a file can mean an alignment, but is never written as one', () => {
  // The same number means the centre for X and the top for Y. The result has an alignment and no
  // offset.
  const frame = readList(
    storedFrame,
    property(FrameProperty.X, int32, -4),
    property(FrameProperty.Y, int32, -4),
    property(FrameProperty.Wrap, CFramePr.rows.DropCap, 2),
  )
  expect(frame?.toObject()).toEqual({ XAlign: 'Center', YAlign: 'Top', Wrap: 'None' })
  expect([frame?.XAlign, frame?.YAlign, frame?.Wrap]).toEqual([FrameXAlign.Center, FrameYAlign.Top, FrameWrap.None])
  // A real offset of -4 would be read as an alignment, so it is written as -3. That moves the
  // frame by 1/1440 inch, about 0.018 mm.
  const moved = read(storedFrame, bytesOf(storedFrame, new CFramePr({ X: (-4 * 25.4) / 1440 })))
  expect(moved?.X).toBeCloseTo((-3 * 25.4) / 1440)
  expect(moved?.XAlign).toBeUndefined()
})

test('a shading without a kind gets the kind "clear" if it has a colour, otherwise "nil"', () => {
  const fill = property(ShadingProperty.Fill, storedColor, new CDocColor({ r: 9, g: 9, b: 9 }))
  const accent = new CThemeColorBlock({ kind: WordThemeColor.accent2 })
  // Looks for the automatic colour, which a plain white without `Auto` doesn't pass.
  const isWhite = (shading?: CShading) => shading?.Color?.Auto === true && shading.Color.r === 255
  const filled = readList(storedShading, fill)
  const empty = readList(storedShading)
  const themed = readList(storedShading, property(ShadingProperty.Unifill, themeColorBlock, accent))
  expect([filled?.Value, isWhite(filled)]).toEqual([ShadingKind.clear, true])
  expect([empty?.Value, isWhite(empty)]).toEqual([ShadingKind.nil, true])
  // The file has just `Unifill`, but reading sets `ThemeFill` to the same colour too.
  for (const themeFill of [themed?.Unifill, themed?.ThemeFill]) {
    expect(themeFill?.isEqual(themeColorFill(ThemeColorSlot.accent2)!)).toBe(true)
  }
})

test('the time of a tracked change is saved to the second, and left out if there is none', () => {
  const write = (info: CReviewInfo) => {
    const stream = new MemoryStream()
    writeReviewInfo(new BinaryCommonWriter(stream), info)
    return stream.getData()
  }
  const bytes = write(new CReviewInfo({ UserId: 'a', DateTime: 1_700_000_000_123 }))
  // Skips the nine bytes that come before the date. The last check of this test shows that nine
  // bytes are also all that is written without a user and a time.
  const dateRecord = bytes.subarray(9)
  expect(dateRecord[0]).toBe(ReviewRecord.Date)
  expect(new BinaryStreamReader(dateRecord.subarray(1)).readString()).toBe('2023-11-14T22:13:20Z')
  // The 123 milliseconds are lost, so the time comes back as a whole second.
  expect(readReviewInfo(new BinaryStreamReader(bytes), bytes.length).toObject()).toEqual({
    UserId: 'a',
    DateTime: 1_700_000_000_000,
  })
  // A time of 0 counts as none, so no date record follows.
  expect(write(new CReviewInfo({ DateTime: 0 }))).toHaveLength(9)
})
