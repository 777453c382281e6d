/** Calendars other than the Gregorian one. */
import { readCjkNumber } from './cjk-numerals'
import { type CalendarDay, millisecondsPerDay } from './serial-date'

const firstHijriDay = -492_148
const daysInCycle = 10_631
const yearsInCycle = 30

const arabicMonths = 'محرم,صفر,ربيع الأول,ربيع الآخر,جمادى الأولى,جمادى الآخرة,رجب,شعبان,رمضان,شوال,ذو القعدة,ذو الحجة'
const latinMonths =
  'Muharram,Safar,Rabiʻ I,Rabiʻ II,Jumada I,Jumada II,Rajab,Shaʻban,Ramadan,Shawwal,Dhuʻl-Qiʻdah,Dhuʻl-Hijjah'

/** Converts a date to the tabular Hijri calendar, which has 11 leap years in 30 years. */
export function hijriDay({ year, month, day }: CalendarDay): CalendarDay {
  const days = Date.UTC(year, month - 1, day) / millisecondsPerDay - firstHijriDay
  const hijriYear = Math.floor((yearsInCycle * days + daysInCycle + 15) / daysInCycle)
  const dayOfYear = days - daysBeforeYear(hijriYear)
  const hijriMonth = Math.min(12, Math.floor(dayOfYear / 29.5) + 1)
  return { year: hijriYear, month: hijriMonth, day: dayOfYear - Math.ceil(29.5 * (hijriMonth - 1)) + 1 }
}

function daysBeforeYear(year: number): number {
  return 354 * (year - 1) + Math.floor((3 + 11 * year) / yearsInCycle)
}

export function hijriMonthNames(languageTag: string): readonly string[] {
  return (languageTag.startsWith('ar') ? arabicMonths : latinMonths).split(',')
}

/** Era by which years are counted. */
interface Era {
  /** Start of the first day, in milliseconds since 1970 (UTC). */
  readonly firstDay: number
  readonly firstYear: number
  readonly names: readonly [letter: string, short: string, full: string]
}

const era = (year: number, month: number, day: number, ...names: Era['names']): Era => ({
  firstDay: Date.UTC(year, month - 1, day),
  firstYear: year,
  names,
})
/** Eras since 1868, the latest one first. */
const japaneseEras = [
  era(2019, 5, 1, 'R', '令', '令和'),
  era(1989, 1, 8, 'H', '平', '平成'),
  era(1926, 12, 25, 'S', '昭', '昭和'),
  era(1912, 7, 30, 'T', '大', '大正'),
  era(1868, 1, 25, 'M', '明', '明治'),
]
const taiwaneseEras = [era(1912, 1, 1, '民國', '民國', '中華民國')]

function erasOf(languageTag: string): readonly Era[] {
  return languageTag.startsWith('ja') ? japaneseEras : languageTag === 'zh-TW' ? taiwaneseEras : []
}

/**
 * Returns the era of a date. Undefined if the language doesn't count years by eras, or if the date is before all of
 * them.
 */
export function findEra({ year, month, day }: CalendarDay, languageTag: string): Era | undefined {
  const time = Date.UTC(year, month - 1, day)
  return erasOf(languageTag).find(each => time >= each.firstDay)
}

/**
 * Returns the year that a text such as "令和2" or "R2" means, or undefined for other texts. "元" is the first year of an
 * era.
 */
export function findEraYear(text: string, languageTag: string): number | undefined {
  for (const { names, firstYear } of erasOf(languageTag)) {
    const name = names.findLast(each => text.startsWith(each))
    const numeral = name && text.slice(name.length)
    const year = numeral === '元' ? 1 : readCjkNumber(numeral ?? '', false)
    if (year !== undefined) return firstYear + year - 1
  }
  return undefined
}
