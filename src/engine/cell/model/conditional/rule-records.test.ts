/*
 * Tests the records of conditional formats and data validation, and the functions that merge,
 * shift and separate their ranges. Records are written to a stream and read back, or merged with
 * each other, and then compared field by field. The range tests take and expect A1 texts, with
 * spaces between ranges, so their results also depend on the order of the ranges.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { RgbColor } from '../../format/cell-colors'
import { c_oZylCfvoType, CondFormatIconSet, CondFormatTimePeriod, CondFormatType } from '../../format/format-names'
import { CellRectangle } from '../cell-rectangle'
import { ValidationFormula } from '../validation/validation-formula'
import { ValidationRule, ValidationType } from '../validation/validation-rule'
import { CondColorScale } from './color-scale'
import { CondFormatRule } from './cond-format-rule'
import { CondFormulaElement } from './cond-formula'
import { CondValueObject } from './cond-value-object'
import { CondDataBar } from './data-bar'
import { CondIconSet, evenThresholds } from './icon-set'
import { mergeRanges, shiftRanges, withoutOverlaps } from './range-list'

const range = (text: string) => CellRectangle.fromA1(text)!
const ranges = (text: string) => text.split(' ').map(range)

test('rules can be written in the history format and read back', () => {
  const bar = new CondDataBar()
  bar.applyPreset(0)
  // The list mixes elements of several kinds, so reading has to recognise each element by itself
  // and not by the rule's type.
  const rule = new CondFormatRule({
    aboveAverage: false,
    dxf: Object.assign(new CellFormat(), { font: new CellFont({ bold: true }) }),
    priority: 3,
    timePeriod: CondFormatTimePeriod.lastWeek,
    type: CondFormatType.dataBar,
    ruleElements: [
      bar,
      new CondFormulaElement({ Text: 'A1>0' }),
      new CondIconSet({ iconSet: CondFormatIconSet['5Boxes'] }),
      new CondColorScale({
        valueObjects: [new CondValueObject({ type: c_oZylCfvoType.percent, val: '10' })],
        colors: [new RgbColor({ rgb: 0x123456 })],
      }),
    ],
    ranges: ranges('B2:D10 F1'),
  })
  const stream = new MemoryStream()
  rule.write(stream)
  const read = new CondFormatRule().read(new BinaryStreamReader(stream.getData()))
  // Fields that the rule leaves out are compared at their default values, which is why the
  // expected rule is a copy with defaults, merged with the original.
  expect(read.toObject()).toEqual(rule.copy().setDefaults().merge(rule).toObject())

  const validation = new ValidationRule({
    ranges: ranges('B2:C3'),
    type: ValidationType.list,
    formula1: new ValidationFormula({ text: '"a,b"' }),
    list: new ValidationFormula({ text: '"a"' }),
  })
  const other = new MemoryStream()
  validation.write(other)
  const readValidation = new ValidationRule().read(new BinaryStreamReader(other.getData()))
  // `list` was set above but isn't carried through the stream.
  expect(readValidation.list).toBeUndefined()
  expect(readValidation.isEqual(validation.copy().setDefaults().merge(validation))).toBe(true)
  expect(readValidation.ranges).toEqual(validation.ranges)
})

test('merging two rules only replaces default values, also in the elements of their lists', () => {
  const bar = new CondDataBar({ maxLength: 80 })
  const other = new CondDataBar({ maxLength: 70, minLength: 5, color: new RgbColor({ rgb: 1 }) })
  const rule = new CondFormatRule({ aboveAverage: false, ruleElements: [bar] })
  rule.merge(new CondFormatRule({ aboveAverage: true, rank: 4, ruleElements: [other] }))
  // `aboveAverage` keeps its false although the other rule says true, while `rank` was not set and
  // is taken over.
  expect(rule.toObject()).toMatchObject({ aboveAverage: false, rank: 4 })
  expect(rule.ruleElements?.[0]?.toObject()).toMatchObject({ maxLength: 80, minLength: 5, color: { rgb: 1 } })
  rule.merge(new CondFormatRule({ ruleElements: [other, other] }))
  // Lists of different lengths aren't combined, so the second element is not added.
  expect(rule.ruleElements).toHaveLength(1)
})

// In the third case A1:B2 and C1:D2 stay apart although they would join on their own: the
// additional A3 keeps the whole from being one rectangle. The last case shows that the order of
// the ranges doesn't matter.
test.each([
  ['A1:B2 C1:D2', 'A1:D2'],
  ['A1:B2 A4:B5', 'A1:B2 A4:B5'],
  ['A1:B2 C1:D2 A3', 'A1:B2 C1:D2 A3'],
  ['A3:B4 A1:B2', 'A1:B4'],
])('merges the ranges %s to %s', (before, expected) => {
  expect(
    mergeRanges(ranges(before))
      .map(one => one.toA1())
      .join(' '),
  ).toBe(expected)
})

// In the second case, two rows are inserted in columns B and C only. Rows 2 to 4 stay, column D
// stays at D5:D10, and B5:C10 moves down to B7:C12.
test.each([
  // Insertions, for a range as wide as the block and for a wider one.
  ['A1:A10', 'A5', 1, 'A1:A11'],
  ['B2:D10', 'B5:C6', 2, 'B2:D4 D5:D10 B7:C12'],
  // Deletions. Only cells below the deleted ones move up.
  ['A1:C3', 'B1:C2', -2, 'A1:A3 B1:C1'],
  ['A6:C10', 'B5:C6', -2, 'A6:A10 B5:C8'],
  ['A1:A2', 'A1:A2', -2, ''],
])('the ranges %s, after the cells at %s were shifted by %i rows, are "%s"', (before, block, rows, expected) => {
  const shifted = shiftRanges(ranges(before), range(block), { rows, columns: 0 })
  expect(shifted.map(one => one.toA1()).join(' ')).toBe(expected)
})

test('overlapping ranges are replaced by ranges that contain each cell once', () => {
  const found = withoutOverlaps(ranges('C1:D9 A1:A2 B2:C3 A2:B2'))
  // C1:D9 has 18 cells, A1:A2 adds 2, B2:C3 adds only B2 and B3, and A2:B2 adds none, which makes
  // 22.
  expect(found.reduce((count, { width, height }) => count + width * height, 0)).toBe(22)
  expect(found.some((one, i) => found.slice(0, i).some(other => one.intersects(other)))).toBe(false)
})

// Thirds are rounded to whole numbers, so the last of three thresholds is 67.
test('thresholds of new icon sets divide the numbers evenly', () => {
  expect(
    [3, 4, 5].map(count =>
      evenThresholds(count)
        .map(({ val }) => val)
        .join(),
    ),
  ).toEqual(['0,33,67', '0,25,50,75', '0,20,40,60,80'])
})
