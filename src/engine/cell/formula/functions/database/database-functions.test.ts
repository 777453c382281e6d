/*
 * Checks the database functions through formulas over a small sheet that holds both the records
 * and the criteria, and checks the merging of aggregates directly. Each formula is paired with the
 * result it must give, so one table covers field lookup, criteria matching and error cases.
 */
import { describe, expect, test } from 'vitest'
import { sheetOf } from '../../formula.test-model'
import { testFunctions } from '../functions.test-model'
import { DatabaseAggregate } from './database-aggregate'

/**
 * Columns A to D are the records and E to H the criteria. Height heads two criteria columns, so
 * E1:G2 asks for apples above 10 and below 16, which only the one of height 14 meets.
 */
const sheet = sheetOf([
  ['Tree', 'Height', 'Age', 'Yield', 'tree', 'HEIGHT', 'Height', 'Girth'],
  ['Apple', 18, 20, 14, 'Apple', '>10', '<16', 1],
  ['Pear', 12, 12, 10, 'Pear'],
  ['Cherry', 13, 14, '9 kg'],
  ['Apple', 14, undefined, 10],
  ['Pear', 9, 8, '#N/A'],
  ['Apple', 8, 9, 6],
  ['Tree'],
])

describe('records that meet criteria', () =>
  testFunctions(
    [
      ['DSUM(A1:D7,"yield",E1:E2)', 30],
      ['DSUM(A1:D7,"Yield",E1:G2)', 10],
      ['DSUM(A1:D7,2,E1:G3)', 35],
      ['DSUM(A1:D7,4,E1:E3)', '#N/A'],
      // All records meet empty criteria, even if these are below the last cell of the sheet.
      ['DSUM(A1:B7,2,A8:A9)', 74],
      ['DSUM(A1:B7,2,A20:A21)', 74],
      ['DAVERAGE(A1:D7,4,E1:E3)', 10],
      ['DAVERAGE(A1:D4,4,E1:E10)', 11],
      ['DCOUNT(A1:D7,"Age",E1:E2)', 2],
      ['DCOUNT(A1:D7,,E1:E2)', 3],
      ['DCOUNTA(A1:D7,"Yield",E1:E3)', 5],
      ['DGET(A1:D7,"Height",E1:G2)', 14],
      ['DGET(A1:D7,"Height",E1:E2)', '#NUM!'],
      ['DGET(A1:D7,"Height",{"Height";99})', '#VALUE!'],
      ['DMAX(A1:D7,"Height",E1:E3)', 18],
      ['DMIN(A1:D7,"Height",E1:E3)', 8],
      ['DPRODUCT(A1:D7,"Yield",E1:E2)', 840],
      ['DVAR(A1:D7,"Yield",E1:E2)', 16],
      ['DSTDEV(A1:D7,"Yield",E1:E2)', 4],
      ['DVAR(A1:D7,"Yield",E1:G2)', '#DIV/0!'],
      ['DVARP(A1:D7,"Yield",E1:E2)', 10.6666667],
      ['DSTDEVP(A1:D7,"Tree",E1:E2)', '#DIV/0!'],
      ['DSUM(A1:D7,"Yield",H1:H2)', '#VALUE!'],
      ['DSUM(A1:D7,"Girth",E1:E2)', '#DIV/0!'],
      ['DSUM(A1:D7,9,E1:E2)', '#DIV/0!'],
      ['DSUM(A1:D7,"Yield",5)', '#DIV/0!'],
    ],
    sheet,
  ))

test('Merged aggregates are equal to one aggregate of all their values', () => {
  const of = (...numbers: number[]) =>
    numbers.reduce((all, number) => all.merge(DatabaseAggregate.ofNumber(number)), new DatabaseAggregate())
  const joined = of(2, 4).merge(of(9)).merge(new DatabaseAggregate())
  expect(joined).toEqual(of(2, 4, 9))
  // Merging 9 into {2, 4}, with mean 3 and squares 2, gives mean 3 + 6 / 3 = 5 and squares 2 + 6 *
  // 6 * 2 / 3 = 26.
  expect([joined.mean, joined.squares]).toEqual([5, 26])
})
