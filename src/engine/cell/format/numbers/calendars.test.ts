import { expect, test } from 'vitest'
import { findEra, hijriDay } from './calendars'
import { millisecondsPerDay } from './serial-date'

/** Answers year, month and day as the platform's own calendar has them. */
function platformCalendar(calendar: string): (time: number) => number[] {
  const format = new Intl.DateTimeFormat(`en-u-ca-${calendar}-nu-latn`, { timeZone: 'UTC', dateStyle: 'short' })
  return time => {
    const parts = new Map(format.formatToParts(time).map(part => [part.type, Number(part.value)]))
    return [parts.get('year')!, parts.get('month')!, parts.get('day')!]
  }
}

const days = Array.from({ length: 1500 }, (_, index) => Date.UTC(1900, 0, 1) + index * 41 * millisecondsPerDay)

function calendarDay(time: number) {
  const date = new Date(time)
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() }
}

test('the Hijri calendar is that of its tables', () => {
  const platformDay = platformCalendar('islamic-civil')
  for (const time of days) {
    expect(Object.values(hijriDay(calendarDay(time)))).toEqual(platformDay(time))
  }
})

test('years of Japanese eras', () => {
  const platformDay = platformCalendar('japanese')
  for (const time of days) {
    const day = calendarDay(time)
    const era = findEra(day, 'ja-JP')!
    expect(day.year - era.firstYear + 1).toBe(platformDay(time)[0])
  }
  expect(findEra({ year: 1860, month: 1, day: 1 }, 'ja-JP')).toBeUndefined()
  expect(findEra({ year: 2020, month: 1, day: 1 }, 'en-US')).toBeUndefined()
})
