/*
 * Checks the conversions between serial numbers, calendar dates and times of day, through the
 * plain functions as well as through `SerialDate`. Both read the same date system, which is state
 * of the module, so a test that changes it could affect the next one. The expected values
 * concentrate on the edges: the 29 February 1900 that only serial numbers have, the first and last
 * valid days, and rounding at midnight.
 */
import { afterEach, expect, test } from 'vitest'
import {
  DateSystem,
  DateSystemSetting,
  millisecondsPerDay,
  numberFormatDateParts,
  runWithDateSystem,
  SerialDate,
  serialOfDay,
} from './serial-date'

afterEach(() => {
  DateSystemSetting.uses1904 = false
})

test.each([
  // Serial number, year, month, day, weekday.
  [0, 1900, 1, 0, 6],
  [1, 1900, 1, 1, 0],
  [59, 1900, 2, 28, 2],
  [60, 1900, 2, 29, 3],
  [61, 1900, 3, 1, 4],
  [43831, 2020, 1, 1, 3],
  [2958465, 9999, 12, 31, 5],
])('converts the serial number %i in the 1900 system', (serial, year, month, day, weekday) => {
  expect(numberFormatDateParts(serial)).toMatchObject({ year, month, day, weekday })
  const date = SerialDate.fromSerial(serial)
  expect([date.year, date.month + 1, date.day, date.weekday]).toEqual([year, month, day, weekday])
  expect(date.toSerial()).toBe(serial)
  // Serial number 0 is left out because it is shown as day 0 of January 1900, and `serialOfDay`
  // rejects days below 1.
  if (serial > 0) expect(serialOfDay(year, month, day)).toBe(serial)
})

test('serial numbers in the 1904 system are 1,462 lower, and the system is reset after the callback', () => {
  runWithDateSystem(true, () => {
    expect(DateSystemSetting.dayOffset).toBe(24107)
    expect(numberFormatDateParts(0)).toMatchObject({ year: 1904, month: 1, day: 1 })
    expect(serialOfDay(2020, 1, 1)).toBe(43831 - 1462)
    // This day would be -1, and the 1904 system starts at 0.
    expect(serialOfDay(1903, 12, 31)).toBeUndefined()
  })
  // The previous system must come back even if the callback throws, or later conversions would
  // count from the wrong day.
  expect(() =>
    runWithDateSystem(true, () => {
      throw new Error('unreadable')
    }),
  ).toThrow('unreadable')
  expect(DateSystemSetting.uses1904).toBe(false)
})

test('serial numbers since March 1900 match the calendar, and the system that counts from 1970 also has earlier days', () => {
  // Starts at 61, 1 March 1900, because the numbers below it are shifted by the additional 29
  // February. Steps of 17 days reach every weekday.
  for (let serial = 61; serial < 80_000; serial += 17) {
    const date = new Date((serial - 25569) * millisecondsPerDay)
    const parts = { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() }
    expect(numberFormatDateParts(serial)).toMatchObject({ ...parts, weekday: date.getUTCDay() })
  }
  const birthday = serialOfDay(1899, 12, 31, DateSystem.From1970)!
  expect(birthday).toBe(Date.UTC(1899, 11, 31) / millisecondsPerDay)
  const parts = numberFormatDateParts(birthday, 1, DateSystem.From1970)
  expect(parts).toMatchObject({ year: 1899, month: 12, day: 31, weekday: 0 })
  expect(serialOfDay(1900, 2, 29, DateSystem.From1970)).toBeUndefined()
})

// 29 February 2021 is caught because it gets the same number as 1 March. 31 December 1899 would be
// 0, but the 1900 system starts at 1 here.
test.each([
  [2021, 2, 29],
  [2021, 13, 1],
  [2021, 4, 31],
  [2021, 4, 0],
  [1899, 12, 31],
  [10000, 1, 1],
])('there is no serial number for the date %i-%i-%i', (year, month, day) => {
  expect(serialOfDay(year, month, day)).toBeUndefined()
})

test('times are rounded to the unit that is shown, also into the next day', () => {
  // This is 23:59:59.6. Rounded to whole seconds it makes 86,400,000 milliseconds, a full day, so
  // the time becomes 0 and the day goes up by one.
  const almostMidnight = 43831 + 86399.6 / 86400
  expect(numberFormatDateParts(almostMidnight, 1000)).toMatchObject({ day: 2, hour: 0, minute: 0, second: 0 })
  expect(numberFormatDateParts(almostMidnight)).toMatchObject({ day: 1, hour: 23, second: 59, millisecond: 600 })
  // The fraction for 13:35 is slightly too small.
  expect(numberFormatDateParts(13 / 24 + 35 / 1440)).toMatchObject({ hour: 13, minute: 35 })
  for (const noDate of [-1, 2958466, Number.NaN, Infinity]) expect(numberFormatDateParts(noDate)).toBeUndefined()
})

test('days, months and years can be added beyond the end of a month or year', () => {
  const serialAfter = (change: (date: SerialDate) => SerialDate, ...date: [number, number, number]) =>
    change(SerialDate.fromDate(...date)).toSerial()
  // `fromDate` counts months from 0, but `serialOfDay` from 1. Day 31 of February 2021, which has
  // 28 days, is 3 March.
  expect(serialAfter(date => date.addMonths(1), 2021, 0, 31)).toBe(serialOfDay(2021, 3, 3))
  expect(serialAfter(date => date.addYears(-1), 2020, 1, 29)).toBe(serialOfDay(2019, 3, 1))
  expect(serialAfter(date => date.addDays(-1), 1900, 2, 1)).toBe(60)
  // Month 12 is January 2022, and its day 0 is the day before it.
  expect(SerialDate.fromDate(2021, 12, 0).toSerial()).toBe(serialOfDay(2021, 12, 31))
})

test('a date that is created from a time or an ISO text keeps its time of day', () => {
  const date = SerialDate.fromIsoText('2020-03-01T13:30:15')!
  // 48,615 is 13:30:15 in seconds: 46,800 + 1,800 + 15.
  expect(date.toSerialWithTime()).toBeCloseTo(43891 + 48615 / 86400, 9)
  expect([date.hours, date.minutes, date.seconds, date.dayOfYear]).toEqual([13, 30, 15, 61])
  expect(SerialDate.fromTime(date.time).toSerialWithTime()).toBe(date.toSerialWithTime())
  expect(date.truncate().time).toBe(Date.UTC(2020, 2, 1))
  expect(date.isLeapYear()).toBe(true)
  expect(SerialDate.fromIsoText('tomorrow')).toBeUndefined()
})
