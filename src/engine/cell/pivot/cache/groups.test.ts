/*
 * Checks how a pivot field's values are sorted into groups: by number ranges, by parts of dates,
 * or by hand-picked items. The range tests build a grouping, take its names from `groupTexts`, and
 * use the position from `groupItemIndex` to look up a name, so both functions must count groups in
 * the same order. The last test groups selected items and then feeds the result to the ungrouping,
 * so its second half depends on its first.
 */
import { expect, test } from 'vitest'
import { SerialDate } from '../../format/numbers/serial-date'
import { SharedStrings } from '../../model/cells/shared-strings'
import { withDefaults } from '../table/own-kinds'
import { FieldGroup, GroupBy, PivotCacheField, RangeGrouping, SharedItems } from './cache-field'
import { groupSelected, ungroupSelected } from './field-group'
import { defaultRangeGrouping, groupItemIndex, groupTexts, normalized } from './range-groups'
import { PivotCacheRecordStore } from './record-store'

const { range, days, months } = GroupBy

/**
 * The field has bounds but no items, so the proposal must come from `minValue` and `maxValue`
 * alone.
 */
function fieldWith(minValue: number, maxValue: number): PivotCacheField {
  const flags = { containsNumber: true, containsString: false, containsSemiMixedTypes: false }
  return withDefaults(PivotCacheField, { sharedItems: withDefaults(SharedItems, { ...flags, minValue, maxValue }) })
}

// The interval comes from a thirtieth of the span. 30 / 30 = 1 goes up to the next power of ten,
// 10, whereas 3 / 30 = 0.1 stays 0.1, and 15 / 30 = 0.5 gives 1.
test.each([
  [0, 30, 10],
  [0, 3, 0.1],
  [0, 1.5, 0.1],
  [0, 15, 1],
  [0, 300, 100],
  [0, 450, 100],
  // All values are equal, so there is no step between them.
  [7, 7, 1],
])('for numbers from %d to %d, proposes ranges in steps of %d', (least, most, interval) => {
  const grouping = defaultRangeGrouping(fieldWith(least, most))
  expect([grouping.groupBy, grouping.startNum, grouping.endNum, grouping.groupInterval]).toEqual([
    range,
    least,
    most,
    interval,
  ])
})

test('proposes to group dates by months, up to the end of the last day', () => {
  const [minDate, maxDate] = [SerialDate.fromDate(2024, 0, 1), SerialDate.fromDate(2024, 0, 31)]
  const flags = { containsDate: true, containsString: false, containsNonDate: false }
  const sharedItems = withDefaults(SharedItems, { ...flags, minDate, maxDate })
  const grouping = defaultRangeGrouping(withDefaults(PivotCacheField, { sharedItems }))
  // Months count from 0, so month 1 and day 1 are 1 February: a last date without a time is moved
  // on by one day.
  expect([grouping.groupBy, grouping.endDate?.month, grouping.endDate?.day]).toEqual([months, 1, 1])
})

const rangeOf = (startNum: number, endNum: number, groupInterval: number): RangeGrouping =>
  normalized(withDefaults(RangeGrouping, { startNum, endNum, groupInterval }))

test('numbers are grouped into ranges, and the end value belongs to the last range', () => {
  const grouping = rangeOf(0, 100, 10)
  expect(groupTexts(grouping).length).toBe(12)
  // 100 / 10 would lead past the tenth range, but the end value is put back into it. Only 101
  // reaches the last group, 11.
  expect([-3, 0, 5, 10, 99.9, 100, 101].map(value => groupItemIndex(grouping, value, 11))).toEqual([
    0, 1, 1, 2, 10, 10, 11,
  ])
  expect(groupTexts(rangeOf(0, 0.3, 0.1))).toEqual(['<0', '0-0.1', '0.1-0.2', '0.2-0.3', '>0.3'])
  // The bounds are swapped, then the interval grows tenfold until at most 32,000 ranges remain:
  // 1e9 / 100,000 = 10,000, plus the two outer groups.
  const many = rangeOf(1e9, 0, 1)
  expect([many.startNum, many.groupInterval, groupTexts(many).length]).toEqual([0, 100_000, 10_002])
})

test.each([
  [-0.7, 2.05, 0.1, 0, '0-0.1'],
  [-20, 5, 0.1, 0.3, '0.3-0.4'],
  [0, 1e-6, 1e-7, 3e-7, '3e-7-4e-7'],
])('the bounds of ranges from %d to %d in steps of %d have no rounding errors', (start, end, interval, value, text) => {
  const grouping = rangeOf(start, end, interval)
  const texts = groupTexts(grouping)
  expect(texts[groupItemIndex(grouping, value, texts.length - 1)]).toBe(text)
})

test('every value belongs to the group whose range contains it', () => {
  for (const [start, end, interval] of [
    [0, 95, 10],
    [-1.5, 7.25, 0.1],
    [-20, 5, 0.1],
    [1e6, 1e6 + 3, 0.1],
    [3, 3, 1],
  ] as const) {
    const grouping = rangeOf(start, end, interval)
    const texts = groupTexts(grouping)
    // Quarter steps hit the bounds as well as values between them. Rounding keeps errors from
    // adding up over the loop.
    for (let value: number = start; value <= end; value = Number((value + interval / 4).toFixed(6))) {
      const text = texts[groupItemIndex(grouping, value, texts.length - 1)]!
      // The separator is the first dash after a digit, so minus signs survive: "-20--19.9" gives
      // -20 and -19.9. The outer groups, such as "<0", don't match, so a value placed there makes
      // the test fail.
      const [from, to] = /^(.*?\d)-(.*)$/.exec(text)!.slice(1).map(Number)
      expect(value >= from! && (value < to! || value === end), `${value} is in group ${text}`).toBe(true)
    }
  }
})

const dateGrouping = (groupBy: GroupBy, groupInterval = 1): RangeGrouping => {
  const [startDate, endDate] = [SerialDate.fromDate(2023, 0, 1), SerialDate.fromDate(2024, 11, 31)]
  return withDefaults(RangeGrouping, { groupBy, groupInterval, startDate, endDate })
}

// Counts include the two outer groups. The two years have 731 days, so steps of 7 need 105 ranges,
// and the last one runs past the end date. Single days always take 366 positions.
test.each([
  ['days', 1, '1-Jan', '31-Dec', 368],
  ['days', 7, '1/1/2023 - 1/7/2023', '12/29/2024 - 1/4/2025', 107],
  ['months', 1, 'Jan', 'Dec', 14],
  ['quarters', 1, 'Qtr1', 'Qtr4', 6],
  ['years', 1, '2023', '2024', 4],
  ['hours', 1, '00', '23', 26],
  ['seconds', 1, ':00', ':59', 62],
] as const)('groups dates by %s in steps of %d', (groupBy, interval, first, last, count) => {
  const texts = groupTexts(dateGrouping(GroupBy[groupBy], interval))
  expect([texts[0], texts[1], texts.at(-2), texts.at(-1), texts.length]).toEqual([
    '<1/1/2023',
    first,
    last,
    '>12/31/2024',
    count,
  ])
})

test('a day of the year belongs to the same group in all years', () => {
  const groupOf = (year: number, month: number, day: number): string | undefined => {
    const grouping = dateGrouping(days)
    // 367 is the last of the 368 positions. 1 March is day 60 in 2023 and day 61 in 2024, but both
    // get position 61 because 29 February keeps its place.
    return groupTexts(grouping)[groupItemIndex(grouping, SerialDate.fromDate(year, month, day), 367)]
  }
  expect([
    groupOf(2023, 2, 1),
    groupOf(2024, 2, 1),
    groupOf(2024, 1, 29),
    groupOf(2023, 0, 1),
    groupOf(2022, 5, 1),
  ]).toEqual(['1-Mar', '1-Mar', '29-Feb', '1-Jan', '<1/1/2023'])
})

// Selected items

function listOf(...texts: readonly string[]): PivotCacheRecordStore {
  const store = new PivotCacheRecordStore(strings)
  for (const text of texts) store.addString(text)
  return store
}
const strings = new SharedStrings()
const textsOf = ({ groupItems: items }: Readonly<FieldGroup>) =>
  Array.from({ length: items?.size ?? 0 }, (_, index) => items!.get(index).val)

test('new groups get free names, and ungrouping puts their items in place of the group', () => {
  const base = listOf('A', 'B', 'C', 'D')
  // `discretePr` holds, for each base item, the position of its group. "Group1" is already taken
  // here, so the new group becomes "Group2".
  const group = new FieldGroup({ groupItems: listOf('A', 'Group1', 'C', 'D'), discretePr: [0, 1, 2, 3] })
  const { group: grouped, newPositions } = groupSelected(group, new Set([0, 2]))!
  expect([textsOf(grouped), [...newPositions].sort((a, b) => a[0] - b[0])]).toEqual([
    ['Group1', 'D', 'Group2'],
    [
      [0, 2],
      [1, 0],
      [2, 2],
      [3, 1],
    ],
  ])
  expect(grouped.discretePr).toEqual([2, 0, 2, 1])
  expect(groupSelected(group, new Set())?.group.isEqual(group)).toBe(true)

  const back = ungroupSelected(grouped, base, new Set([2]))!
  expect([textsOf(back.group), back.group.discretePr]).toEqual([
    ['Group1', 'D', 'A', 'C'],
    [2, 0, 3, 1],
  ])
  // The key is the old position of the dissolved group. Its map leads from the base items A (0)
  // and C (2) to their new positions.
  expect(back.parts.get(2)).toEqual(
    new Map([
      [0, 2],
      [2, 3],
    ]),
  )
  expect(groupSelected(new FieldGroup({ rangePr: new RangeGrouping() }), new Set([0]))).toBeUndefined()
})
