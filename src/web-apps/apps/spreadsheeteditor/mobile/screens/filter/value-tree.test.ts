/*
 * Checks how ticked dates are merged into a year, with a tree built by `valueTree` from the same
 * values.
 */
import { expect, test } from 'vitest'
import type { AutoFilterValueItem } from '../../../../../../engine/cell/model/filters/filter-dialog-values'
import { DateTimeGrouping } from '../../../../../../engine/cell/model/filters/date-group'
import { chosenValues, valueTree } from './value-tree'

test('a completely ticked year becomes one value, apart from dates that cells also have as text', () => {
  const dateOf = (month: number, isAlsoText = false): AutoFilterValueItem => {
    const date = { year: 2024, month, day: 2, hour: 0, minute: 0, second: 0, dateTimeGrouping: DateTimeGrouping.day }
    return { val: `${month}`, text: `${month}/2/2024`, visible: true, date, isAlsoText }
  }
  const values = [dateOf(1), dateOf(3, true), { val: 'x', text: 'x', visible: true }]
  const tree = valueTree(values, { blank: '', monthName: String })
  // Both dates of 2024 are ticked, so one item for the year replaces them. March also exists as
  // text and returns as a second item without a date. The third value is unticked and stays in the
  // list with `visible` false.
  const chosen = chosenValues(values, tree, new Set([0, 1]))
  expect(chosen.map(({ text, visible, date }) => [text, visible, date?.dateTimeGrouping])).toEqual([
    ['2024', true, DateTimeGrouping.year],
    ['3/2/2024', true, undefined],
    ['x', false, undefined],
  ])
})
