/*
 * Compares the calendar calculations with those of the platform's `Intl` formatter, on sample days
 * spread from 1900 into 2068.
 */
import { expect, test } from 'vitest'
import { findEra, hijriDay } from './calendars'
import { millisecondsPerDay } from './serial-date'

/** Returns a function that converts a time to year, month and day in the platform's own calendar. */
function platformCalendar(calendar: string): (time: number) => number[] {
  // Latin digits let `Number` read the parts, and UTC keeps the day from shifting with the local
  // time zone.
  const format = new Intl.DateTimeFormat(`en-u-ca-${calendar}-nu-latn`, { timeZone: 'UTC', dateStyle: 'short' })
  return time => {
    const parts = new Map(format.formatToParts(time).map(part => [part.type, Number(part.value)]))
    return [parts.get('year')!, parts.get('month')!, parts.get('day')!]
  }
}

/**
 * Steps of 41 days are longer than a month, so neighbouring samples never share one.
 */
const days = Array.from({ length: 1500 }, (_, index) => Date.UTC(1900, 0, 1) + index * 41 * millisecondsPerDay)

function calendarDay(time: number) {
  const date = new Date(time)
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() }
}

test('Hijri dates are those of the tabular calendar', () => {
  const platformDay = platformCalendar('islamic-civil')
  for (const time of days) {
    // Relies on `hijriDay` creating its properties in the order year, month, day.
    expect(Object.values(hijriDay(calendarDay(time)))).toEqual(platformDay(time))
  }
})

test('finds the Japanese era of a date', () => {
  const platformDay = platformCalendar('japanese')
  for (const time of days) {
    const day = calendarDay(time)
    const era = findEra(day, 'ja-JP')!
    // The first year of an era counts as 1, so 2020 is year 2 of the era from 2019.
    expect(day.year - era.firstYear + 1).toBe(platformDay(time)[0])
  }
  expect(findEra({ year: 1860, month: 1, day: 1 }, 'ja-JP')).toBeUndefined()
  expect(findEra({ year: 2020, month: 1, day: 1 }, 'en-US')).toBeUndefined()
})
