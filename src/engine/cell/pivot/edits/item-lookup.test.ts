/*
 * Checks how a range or date group is recognised by its name, the first character of that name,
 * its lower bound or its number.
 */
import { expect, test } from 'vitest'
import { FieldGroup, GroupBy, PivotCacheField, RangeGrouping } from '../cache/cache-field'
import { groupItemMatches } from './item-lookup'

// Positions of minutes are one ahead of their numbers: ":01" is at position 2, so "1" finds it and
// "2" doesn't. February is both position and number 2.
test.each<[keyof typeof GroupBy, string, string, number, boolean]>([
  ['range', '20', '20-40', 2, true],
  ['range', '40', '20-40', 2, false],
  ['range', '-20', '-20-0', 1, true],
  ['range', '-20', '-20--10', 1, true],
  ['range', '1', '10-20', 2, false],
  ['range', '<', '<10', 0, true],
  ['months', 'feb', 'Feb', 2, true],
  ['months', '2', 'Feb', 2, true],
  ['minutes', '1', ':01', 2, true],
  ['minutes', '2', ':01', 2, false],
])('in groups by %s, "%s" finds the item "%s" at position %d: %s', (kind, text, itemText, item, expected) => {
  const fieldGroup = new FieldGroup({ rangePr: new RangeGrouping({ groupBy: GroupBy[kind] }) })
  expect(groupItemMatches(new PivotCacheField({ fieldGroup }), text, itemText, item)).toBe(expected)
})
