/*
 * Tests the forecast functions through formulas on a small sheet, and the smoothing model directly
 * where no formula reaches it. The sheet's columns have known continuations, so most expected
 * results can be calculated by hand.
 */
import { describe, expect, test } from 'vitest'
import { sheetOf } from '../../formula.test-model'
import { testFunctions, valueText } from '../functions.test-model'
import { randomNumbers } from './randoms.test-model'
import { SmoothingForecast } from './smoothing-forecast'

/**
 * The four numbers add up to 0, so the season doesn't shift the line below it.
 */
const pattern = [5, -3, -4, 2]
const random = randomNumbers(11)
/** Column A contains the steps, B a line with a season, C the first days of months, and D noise. */
const sheet = sheetOf(
  Array.from({ length: 16 }, (_row, i) => [
    i + 1,
    100 + 3 * i + pattern[i % 4]!,
    [45_658, 45_689, 45_717, 45_748, 45_778, 45_809, 45_839, 45_870][i],
    random(),
  ]),
)

test('Forecasts continue a line with a season', () => {
  expect(valueText('FORECAST.ETS.SEASONALITY(B1:B16,A1:A16)', sheet)).toBe('4')
  // Covers two seasons after the data. `i` counts from 0 but column A from 1, hence `i + 1`: point
  // 17 must give 100 + 48 + 5 = 153.
  for (let i = 16; i < 24; i++) {
    expect(Number(valueText(`FORECAST.ETS(${i + 1},B1:B16,A1:A16)`, sheet))).toBeCloseTo(
      100 + 3 * i + pattern[i % 4]!,
      9,
    )
  }
  expect(valueText('FORECAST.ETS.SEASONALITY(D1:D16,A1:A16)', sheet)).toBe('0')
})

// Points inside the series show how it was prepared. At point 2, the values 5 and 6 give the sum
// 11 or the median 5.5, and the missing point 4 is 0 without completion. The timeline 1, 2, 9
// fails because it has 3 of 9 steps, fewer than the required 70%.
describe('forecasts', () =>
  testFunctions(
    [
      ['FORECAST.ETS(3,B1:B16,A1:A16)', 102],
      ['FORECAST.ETS(16,D1:D16,A1:A16)=D16', true],
      ['FORECAST.ETS(9,{1,2,3,4},{1,2,3,4},0)', 9],
      ['FORECAST.ETS(4.5,{1,2,3,4},{1,2,3,4},0)', 4.5],
      // The months between the dates in column C have 28 to 31 days.
      ['FORECAST.ETS(DATE(2025,12,1),A1:A8,C1:C8,0)', 12],
      ['FORECAST.ETS.STAT(A1:A8,C1:C8,8)', 1],
      ['FORECAST.ETS(7,{1,2,3,5,6},{1,2,3,5,6},0)', 7],
      ['FORECAST.ETS(4,{1,2,3,5,6},{1,2,3,5,6},0,0)', 0],
      ['FORECAST.ETS(2,{1,5,2,6,3},{1,2,3,2,4},0,1,7)', 11],
      ['FORECAST.ETS(2,{1,5,2,6,3},{1,2,3,2,4},0,1,5)', 5.5],
      ['FORECAST.ETS(9,{1,2,3},{1,2,9},0)', '#NUM!'],
      ['FORECAST.ETS(9,{1,2,3,4},{1,2,3.5,4.5},0)', '#NUM!'],
      ['FORECAST.ETS(9,{1,2,3},{1,2},0)', '#N/A'],
      ['FORECAST.ETS(,{1,2,3},{1,2,3})', '#NUM!'],
      ['FORECAST.ETS(4,{1},{1})', '#NUM!'],
      ['FORECAST.ETS(9,{1,2,3,4},{1,2,3,4},3)', '#NUM!'],
      ['FORECAST.ETS(9,{1,2,3,4},{1,2,3,4},0,2)', '#NUM!'],
      ['FORECAST.ETS(9,{1,2,3,4},{1,2,3,4},0,0.5)', '#NUM!'],
      ['FORECAST.ETS.STAT({1,2,3,4},{1,2,3,4},1,0,1,7.5)', '#NUM!'],
      ['FORECAST.ETS.STAT({1,2,3,4},{1,2,3,4},1,0)', 0],
      ['FORECAST.ETS.STAT({1,2,3,4},{1,2,3,4},10,0)', '#VALUE!'],
      ['FORECAST.ETS.STAT(B1:B16,A1:A16,9)', 4],
      ['FORECAST.ETS.CONFINT(17,D1:D16,A1:A16,1.5)', '#NUM!'],
      ['FORECAST.ETS.CONFINT(16,D1:D16,A1:A16)', '#NUM!'],
      ['ROUND(FORECAST.ETS.CONFINT(17,D1:D16,A1:A16,0.9,0)/FORECAST.ETS.STAT(D1:D16,A1:A16,7,0),6)', 1.644854],
      ['FORECAST.ETS.CONFINT(20,D1:D16,A1:A16,0.9,4)>=FORECAST.ETS.CONFINT(17,D1:D16,A1:A16,0.9,4)', true],
    ],
    sheet,
  ))

// The worksheet functions always fit an additive season, so this calls `fit` itself. The values
// repeat 75, 25, 50, and the forecasts from point 12 must go on with them.
test('A season can be multiplied by the level instead of added to it', () => {
  const values = Array.from({ length: 12 }, (_value, i) => 50 * [1.5, 0.5, 1][i % 3]!)
  const series = { values, first: 0, step: 1, scale: (x: number) => x }
  const season = { length: 3, isAdditive: false }
  const model = SmoothingForecast.fit(series, season)!
  expect([12, 13, 14, 15].map(x => model.forecastAt(x))).toEqual(
    [75, 25, 50, 75].map(value => expect.closeTo(value, 9)),
  )
  // Zeros in the whole first season leave no level to multiply, and `fit` must report this with
  // undefined.
  expect(
    SmoothingForecast.fit({ ...series, values: values.map((value, i) => (i < 3 ? 0 : value)) }, season),
  ).toBeUndefined()
})
