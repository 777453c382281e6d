/*
 * Checks the date functions in two ways. Tables of formulas pin single results, among them
 * rollovers, errors and date texts, while week numbers and working days are compared with slower,
 * independent calculations over many days. The locale and the date system are global state that
 * some tests change, so these tests put them back when they finish, because the other expectations
 * depend on them.
 */
import { describe, expect, onTestFinished, test } from 'vitest'
import { platform } from '../../../common/base/platform'
import { currentLocale, findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { DateSystemSetting, SerialDate } from '../../format/numbers/serial-date'
import { sheetOf } from '../formula.test-model'
import { testFunctions, valueText } from './functions.test-model'
import { weekNumberOf } from './dates'
import { countWorkingDays, moveWorkingDays } from './working-days'

test.each(['en-GB', 'fr-FR', 'es-ES', 'it-IT', 'pt-BR', 'nl-NL'])('Dates in %s begin with the day', tag => {
  const before = currentLocale()
  // Registered before the locale changes, so it is restored even if an expectation fails. Later
  // formulas need the month first: the holiday "12/4/2012" must be 4 December to lie between
  // October 2012 and March 2013.
  onTestFinished(() => setCurrentLocale(before))
  setCurrentLocale(findLocaleByTag(tag)!)
  // Each text must be 3 December 2020, serial number 44168. Read with the month first it would be
  // 12 March, and MONTH would give 3.
  for (const written of ['3.12.2020', '3/12/2020', '3-12-2020', '3 12 2020']) {
    expect([written, valueText(`DATEVALUE("${written}")`), valueText(`MONTH("${written}")`)]).toEqual([
      written,
      '44168',
      '12',
    ])
  }
})

/**
 * A1 is Friday 1 January 2021 and C1 the Monday after it. With C1 as a holiday, one working day
 * after A1 is therefore Tuesday, A1+4. A2 is a date text, so MONTH over A1:A3 has to read both
 * kinds: 1 + 2 + 1 = 4.
 */
const sheet = sheetOf([[44197, 'x', 44200], ['2021-02-03'], [44200]])
describe('dates', () =>
  testFunctions(
    [
      ['DATE(1900,2,29)', 60],
      ['DATE(99,1,1)=DATE(1999,1,1)', true],
      ['DATE(1899,1,1)=DATE(3799,1,1)', true],
      ['DATE(2021,13,1)=DATE(2022,1,1)', true],
      ['DATE(1900,0,1)', '#NUM!'],
      ['DATE(1E+300,1,1)', '#NUM!'],
      ['MONTH(60)', 2],
      ['MONTH(0)', 1],
      ['YEAR(0)', 1900],
      ['MONTH("Fri, 12 Mar 2021 10:00")', 3],
      ['YEAR("Item 5")', '#VALUE!'],
      ['MONTH("2021-01-02")', 1],
      ['MONTH({1,40;"x",70})', '{1,2;#VALUE!,3}'],
      ['SUM(MONTH(A1:A3))', 4],
      ['DAY(DATE(2021,5,31))', 31],
      ['DAY(2958466)', '#NUM!'],
      ['HOUR(0.75)&":"&MINUTE(0.78125)&":"&SECOND("4:48:18 PM")', '"18:45:18"'],
      ['HOUR(1-1E-9)', 0],
      ['HOUR("2021-03-12T10:30:00")&MINUTE("2021-03-12T10:30:00")', '"1030"'],
      ['DATEVALUE("10.30")', '#VALUE!'],
      ['TIME(25,0,0)=1/24', true],
      ['TIME(0,-1,0)', '#NUM!'],
      ['WEEKDAY(1)', 1],
      ['WEEKDAY(DATE(2008,2,14),2)', 4],
      ['WEEKDAY(DATE(2008,2,14),3)', 3],
      ['WEEKDAY(DATE(2008,2,14),16)', 6],
      ['WEEKDAY(1,4)', '#NUM!'],
      ['WEEKDAY(-1)', '#VALUE!'],
      ['WEEKNUM(DATE(2012,3,9))', 10],
      ['WEEKNUM(DATE(2012,3,9),2)', 11],
      ['WEEKNUM(DATE(2021,1,1),21)', 53],
      ['WEEKNUM(DATE(2024,12,31),21)', 1],
      ['ISOWEEKNUM(DATE(2012,3,9))', 10],
      ['EDATE(DATE(2021,1,31),1)=DATE(2021,2,28)', true],
      ['EDATE(DATE(2021,3,31),-1.9)=DATE(2021,2,28)', true],
      ['EDATE(TRUE,1)', '#VALUE!'],
      ['EOMONTH(DATE(2011,1,1),-3)=DATE(2010,10,31)', true],
      ['EOMONTH(1,1E+300)', '#NUM!'],
      ['EOMONTH(2958465,1)', '#NUM!'],
      ['DAYS("2021-03-15","2021-02-01")', 42],
      ['DAYS360(DATE(2011,1,30),DATE(2011,2,1))', 1],
      ['DAYS360(DATE(2011,3,1),DATE(2011,1,31))', -30],
      ['DATEDIF(DATE(2001,6,1),DATE(2002,8,15),"D")', 440],
      ['DATEDIF(DATE(2001,6,1),DATE(2002,8,15),"YD")', 75],
      ['DATEDIF(DATE(2001,1,31),DATE(2001,3,1),"MD")', 1],
      ['DATEDIF(DATE(2001,6,20),DATE(2002,8,15),"ym")', 1],
      ['DATEDIF(2,1,"D")', '#NUM!'],
      ['DATEVALUE("8/22/2011")', 40777],
      ['DATEVALUE("5")', '#VALUE!'],
      ['DATEVALUE("2023-02-29")', '#VALUE!'],
      ['DATEVALUE("2024-02-29")=DATE(2024,2,29)', true],
      ['DATEVALUE("2024-04-31T10:00:00")', '#VALUE!'],
      ['DATEVALUE("30-Feb-24")', '#VALUE!'],
      ['DATEVALUE("10:00 Feb 30, 2024")', '#VALUE!'],
      ['DAY("29 February 2024")', 29],
      ['DAY("31 June 2024")', '#VALUE!'],
      ['TIMEVALUE("2:24 AM")', 0.1],
      ['YEARFRAC(DATE(2012,1,1),DATE(2012,7,30))', 0.58055556],
      ['YEARFRAC(DATE(2012,7,30),DATE(2012,1,1),1)', 0.57650273],
      ['YEARFRAC(DATE(2012,1,1),DATE(2012,7,30),3)', 0.57808219],
      ['YEARFRAC(1,2,5)', '#NUM!'],
      ['NETWORKDAYS(DATE(2012,10,1),DATE(2013,3,1))', 110],
      ['NETWORKDAYS(DATE(2012,10,1),DATE(2013,3,1),{"11/22/2012","12/4/2012","1/21/2013"})', 107],
      ['NETWORKDAYS.INTL(DATE(2006,1,1),DATE(2006,2,1),7,{"2006/1/2","2006/1/16"})', 22],
      ['NETWORKDAYS.INTL(DATE(2006,2,1),DATE(2006,1,1),"0010001")', -22],
      ['NETWORKDAYS.INTL(1,2,"000001")', '#VALUE!'],
      ['NETWORKDAYS.INTL(1,2,8)', '#NUM!'],
      ['NETWORKDAYS.INTL(1,2,,{"x"})', '#VALUE!'],
      ['WORKDAY(DATE(2008,10,1),151)=DATE(2009,4,30)', true],
      ['WORKDAY(A1,0)', 44197],
      ['WORKDAY(A1,1,C1)=A1+4', true],
      ['WORKDAY(A1,1,A1:C3)=A1+4', true],
      ['WORKDAY(1,1E+15)>1E+15', true],
      ['WORKDAY.INTL(DATE(2012,1,1),90,11)=DATE(2012,4,14)', true],
      ['WORKDAY.INTL(DATE(2012,1,1),30,"1111111")', '#VALUE!'],
      ['WORKDAY.INTL(1,1E+15)', '#NUM!'],
    ],
    sheet,
  ))

test('The 1904 date system has its own serial numbers, and TODAY returns the local day', () => {
  onTestFinished(() => void (DateSystemSetting.uses1904 = false))
  // The months of Date count from 0, so this is 6 May 2021 at 23:30 local time. Half an hour
  // before midnight, a mix-up of local time and UTC can show up as a wrong day.
  const moment = new Date(2021, 4, 6, 23, 30)
  platform.now = () => moment.getTime()
  expect(valueText('TODAY()=DATE(2021,5,6)')).toBe('TRUE')
  expect(valueText('ROUND((NOW()-TODAY())*24,6)')).toBe('23.5')
  DateSystemSetting.uses1904 = true
  // Day 0 is 1 January 1904 in this system. That year has 366 days, so 366 is the first day of
  // 1905.
  expect(valueText('YEAR(366)')).toBe('1905')
  // From a Monday in January 1904 to the next Monday.
  expect(valueText('WORKDAY(10,5)')).toBe('17')
  expect(valueText('TODAY()=DATE(2021,5,6)')).toBe('TRUE')
  // 2957003 is 31 December 9999 here, 1462 less than in the 1900 system. The end of the next month
  // is off the calendar, and its error becomes the result of the whole text.
  expect(valueText('EOMONTH(2957003,0)&EOMONTH(2957003,1)')).toBe('#NUM!')
})

test('ISO week numbers match the calendar from 1901 to 2100', () => {
  const weekOf = (serial: number) => weekNumberOf(SerialDate.fromSerial(serial), [6, 7, 8, 9, 10, 4, 5], true)
  for (
    let day = new Date(Date.UTC(1901, 0, 1));
    day.getUTCFullYear() < 2101;
    day = new Date(day.getTime() + 86_400_000)
  ) {
    // An ISO week belongs to the year that contains its Thursday.
    const thursday = new Date(day.getTime() + (4 - (day.getUTCDay() || 7)) * 86_400_000)
    // Counts the Thursday's place in its own year and rounds up to whole weeks. For 1 January 2021
    // the Thursday is 31 December 2020, day 366, and 366 / 7 rounds up to 53.
    const week = Math.ceil(((thursday.getTime() - Date.UTC(thursday.getUTCFullYear(), 0, 1)) / 86_400_000 + 1) / 7)
    // 25569 is the serial number of 1 January 1970 in the 1900 system, so this fails if the 1904
    // setting is still on.
    if (weekOf(day.getTime() / 86_400_000 + 25569) !== week) throw new Error(`${day.toISOString()} is in week ${week}`)
  }
})

test('Working days match a count day by day', () => {
  let seed = 1
  // A generator with a fixed seed, so each run tests the same 500 rounds and a failure can be
  // repeated. The products stay far below 2^53 and are exact.
  const random = (count: number) => (seed = (seed * 48_271) % 2_147_483_647) % count
  for (let round = 0; round < 500; round++) {
    const weekend = Array.from({ length: 7 }, () => random(3) === 0)
    // Without any working day, the search for the reached day below would never end.
    if (weekend.every(Boolean)) continue
    const start = 18_000 + random(100)
    // Holidays are unsorted and can repeat or fall on a weekend. Such a day must still be left out
    // only once.
    const holidays = Array.from({ length: random(12) }, () => 18_000 + random(100))
    // Days are counted from 1 January 1970 here, not as serial numbers, and index 0 of the weekend
    // is Sunday.
    const isWorkingDay = (day: number) => !weekend[new Date(day * 86_400_000).getUTCDay()] && !holidays.includes(day)
    const end = 18_000 + random(100)
    let count = 0
    for (let day = Math.min(start, end); day <= Math.max(start, end); day++) if (isWorkingDay(day)) count++
    // Both ends count, and a reversed span gives a negative count. As toBe() tells 0 from -0, a
    // reversed span without working days must give -0.
    expect(countWorkingDays(start, end, weekend, holidays)).toBe(start <= end ? count : -count)
    const dayCount = random(80) - 40
    // The start is not counted itself. With 0 days the result is the start, even if that is a
    // holiday.
    let reached = start
    for (let remaining = Math.abs(dayCount); remaining > 0;) {
      reached += Math.sign(dayCount)
      if (isWorkingDay(reached)) remaining--
    }
    expect(moveWorkingDays(start, dayCount, weekend, holidays)).toBe(reached)
  }
})
