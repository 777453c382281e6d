/**
 * Writes the number and date formats of each locale, and the date and time codes that are offered for it: `node
 * scripts/build-locale-formats.ts`. They come from the locale data of the running Node. The result is committed,
 * because phones have different data.
 */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import './source-imports.ts'

const { languageRows } = await import('../src/web-apps/apps/common/mobile/lang/language-rows.ts')

/** Ids of offered locales that are not next to each other. */
const otherLocales = [
  1060, 1061, 1062, 1148, 1150, 1164, 1169, 2049, 2052, 2055, 2057, 2058, 2060, 2064, 2067, 2068, 2070, 2072, 2073,
  2074, 2077, 2092, 2094, 2098, 2107, 2108, 2110, 2115, 2117, 2118, 2128, 2137, 2141, 2143, 2144, 2145, 2151, 2155,
  2163, 3073, 3076, 3079, 3081, 3082, 3084, 3098, 3131, 3152, 3179, 4097, 4100, 4103, 4105, 4106, 4108, 4122, 4155,
  4191, 5121, 5124, 5127, 5129, 5130, 5132, 5146, 5179, 6145, 6153, 6154, 6156, 6170, 6203, 7169, 7177, 7178, 7180,
  7194, 7227, 8193, 8201, 8202, 8204, 8218, 8251, 9217, 9225, 9226, 9228, 9242, 9275, 10241, 10249, 10250, 10252, 10266,
  11265, 11273, 11274, 11276, 12289, 12297, 12298, 12300, 13313, 13321, 13322, 13324, 14337, 14345, 14346, 14348, 15361,
  15369, 15370, 15372, 16385, 16393, 16394, 17417, 17418, 18441, 18442, 19466, 20490, 21514, 22538, 64546, 64547, 64551,
]
/** Ids of the locales for which date and time codes are offered. */
const offeredLocales = [
  ...range(1025, 1040),
  ...range(1042, 1057),
  ...range(1064, 1083),
  ...range(1085, 1146),
  ...range(1152, 1160),
  ...otherLocales,
]
/**
 * Ids of all locales with formats. Japanese, Ukrainian, Belarusian and Lithuanian have no code lists under their usual
 * ids.
 */
const locales = [...offeredLocales, 1041, 1058, 1059, 1063].sort((a, b) => a - b)

/** Language tags by locale id, where the usual tag is missing or differs from the one in the locale data. */
const tagCorrections = new Map([
  [1034, 'es-ES'],
  [1075, 've-ZA'],
  [1085, 'yi-001'],
  [1119, 'tzm-MA'],
  [1131, 'qu-BO'],
  [1164, 'fa-AF'],
  [2074, 'sr-Latn-RS'],
  [2144, 'ks-Deva-IN'],
  [2155, 'qu-EC'],
  [3098, 'sr-Cyrl-RS'],
  [3152, 'dz-BT'],
  [3179, 'qu-PE'],
  [7180, 'fr-029'],
  [22538, 'es-419'],
  [64546, 'uk-UA'],
  [64547, 'be-BY'],
  [64551, 'lt-LT'],
])
const tags = new Map(languageRows.map(([lcid, tag]) => [lcid, tag]))

/** Regions and their ISO 4217 currency codes. All other regions use the euro. */
const currencyRows =
  '029 XCD 419 USD AE AED AF AFN AL ALL AM AMD AR ARS AU AUD AZ AZN BA BAM BD BDT BH BHD BN BND BO BOB BR BRL BT BTN ' +
  'BW BWP BY BYN BZ BZD CA CAD CD CDF CH CHF CI XOF CL CLP CM XAF CN CNY CO COP CR CRC CW XCG CZ CZK DK DKK DO DOP ' +
  'DZ DZD EC USD EG EGP ER ERN ET ETB FO DKK GB GBP GE GEL GL DKK GT GTQ HK HKD HN HNL HT HTG HU HUF ID IDR IL ILS ' +
  'IN INR IQ IQD IR IRR IS ISK JM JMD JO JOD JP JPY KE KES KG KGS KH KHR KR KRW KW KWD KZ KZT LA LAK LB LBP LI CHF ' +
  'LK LKR LY LYD MA MAD MD MDL MK MKD ML XOF MM MMK MN MNT MO MOP MV MVR MX MXN MY MYR NG NGN NI NIO NO NOK NP NPR ' +
  'NZ NZD OM OMR PA PAB PE PEN PH PHP PK PKR PL PLN PR USD PY PYG QA QAR RO RON RS RSD RU RUB RW RWF SA SAR SE SEK ' +
  'SG SGD SN XOF SO SOS SV USD SY SYP TH THB TJ TJS TM TMT TN TND TR TRY TT TTD TW TWD UA UAH US USD UY UYU UZ UZS ' +
  'VE VES VN VND YE YER ZA ZAR ZW USD'
const currencies = new Map(
  Array.from(currencyRows.matchAll(/(\w+) (\w+)/g), ([, region = '', currency = '']) => [region, currency] as const),
)

function range(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}

/** Returns `tag` if Node has data for it, otherwise the tag of the language that most people in the region read. */
function dataTag(tag: string): string {
  if (Intl.DateTimeFormat.supportedLocalesOf(tag).length > 0) return tag
  const region = new Intl.Locale(tag).region ?? 'US'
  return `${new Intl.Locale(`und-${region}`).maximize().language}-${region}`
}

/**
 * A Thursday morning. Its day, month, hour, minute and second have one digit, which shows where a locale pads numbers.
 */
const morning = Date.UTC(2026, 2, 5, 9, 4, 7)
const afternoon = morning + 6 * 3_600_000

type DatePart = Intl.DateTimeFormatPart

/** Removes marks that change the writing direction, and replaces thin spaces with no-break spaces. */
function clean(text: string): string {
  return text.replace(/[\u061c\u200e\u200f]/g, '').replace(/[\u2009\u202f]/g, '\u00a0')
}

function dateParts(tag: string, options: Intl.DateTimeFormatOptions, time = morning): DatePart[] {
  const format = new Intl.DateTimeFormat(`${tag}-u-ca-gregory-nu-latn`, { timeZone: 'UTC', ...options })
  return format.formatToParts(time).map(({ type, value }) => ({ type, value: clean(value) }))
}

function partOf(tag: string, type: DatePart['type'], options: Intl.DateTimeFormatOptions, time?: number): string {
  return dateParts(tag, options, time).find(part => part.type === type)?.value ?? ''
}

function joined(parts: readonly DatePart[]): string {
  return parts.map(part => part.value).join('')
}

const months = range(0, 11).map(month => Date.UTC(2026, month, 5))
const weekdays = range(4, 10).map(day => Date.UTC(2026, 0, day))
const isNumber = (name: string): boolean => /^\d*$/.test(name)

/**
 * Returns the names of the twelve months. Where a locale writes a number instead of a name, the name comes from
 * `fallback`.
 */
function monthNames(tag: string, options: Intl.DateTimeFormatOptions, fallback: readonly string[]): string[] {
  return months.map((time, month) => {
    const name = partOf(tag, 'month', options, time)
    return isNumber(name) ? fallback[month]! : name
  })
}

function isEastAsian(tag: string): boolean {
  return /^(ja|ko|zh)\b/.test(tag)
}

/** Returns the line of `nameLines` for a language. Lists that repeat another one are left empty. */
function nameLine(tag: string): string {
  const weekdayNames = (weekday: 'long' | 'short' | 'narrow') =>
    weekdays.map(time => partOf(tag, 'weekday', { weekday }, time))
  const designator = (time: number) => partOf(tag, 'dayPeriod', { timeStyle: 'short', hour12: true }, time)

  const numbered = months.map(time => joined(dateParts(tag, { month: 'long' }, time)))
  // Greek month names are in the nominative only beside a year.
  const long = monthNames(tag, { month: 'long', ...(tag === 'el-GR' && { year: 'numeric' }) }, numbered)
  const longBesideDay = monthNames(tag, { month: 'long', day: 'numeric' }, long)
  const short = monthNames(tag, { month: 'short' }, long)
  // Short names beside a day differ for grammatical reasons only if the full names do too. Other languages just add a
  // dot.
  const isInflected = longBesideDay.join() !== long.join()
  const shortBesideDay = isInflected ? monthNames(tag, { month: 'short', day: 'numeric' }, short) : short
  return [
    long.join(','),
    isInflected ? longBesideDay.join(',') : '',
    short.join(','),
    shortBesideDay.join() === short.join() ? '' : shortBesideDay.join(','),
    weekdayNames('long').join(','),
    weekdayNames('short').join(','),
    isEastAsian(tag) ? weekdayNames('narrow').join(',') : '',
    designator(morning) || 'AM',
    designator(afternoon) || 'PM',
  ].join('|')
}

/**
 * Returns the format code of a formatted date or time, such as "d.m.yyyy". `monthName` is the code of a month that is
 * not a number.
 */
function codeOf(parts: readonly DatePart[], monthName = 'mmmm'): string {
  const padded = (letter: string, value: string): string => letter.repeat(value.length > 1 ? 2 : 1)
  const code = parts
    .map(({ type, value }) => {
      switch (type) {
        case 'year':
          return value.length > 2 ? 'yyyy' : 'yy'
        case 'month':
          return isNumber(value) ? padded('m', value) : monthName
        case 'day':
          return padded('d', value)
        case 'weekday':
          return 'dddd'
        case 'hour':
          return padded('h', value)
        case 'minute':
          return 'mm'
        case 'second':
          return 'ss'
        case 'dayPeriod':
          return 'AM/PM'
        case 'literal':
          return literalCode(value.replaceAll('\u00a0', ' '))
        default:
          return ''
      }
    })
    .join('')
  return code.replaceAll('""', '').replaceAll('  ', ' ').trim()
}

/** Returns separators unchanged, and any other text in quotes. */
function literalCode(text: string): string {
  return /^[ ,./:-]*$/.test(text) ? text : `"${text}"`
}

const orderDigits = new Map([
  ['day', ['0', '1']],
  ['month', ['2', '3']],
  ['year', ['5', '5']],
])

function localeLine(lcid: number, tag: string, names: number): string {
  const data = dataTag(tag)
  const currency = currencies.get(new Intl.Locale(tag).region ?? '') ?? 'EUR'
  const options = { useGrouping: 'always', minimumFractionDigits: 1 } as const
  const number = new Intl.NumberFormat(`${data}-u-nu-latn`, options).formatToParts(123_456_789_012.5)
  const separator = (type: string) => clean(number.find(part => part.type === type)?.value ?? '')
  const sizes = number
    .filter(part => part.type === 'integer')
    .slice(1)
    .map(part => part.value.length)
    .reverse()
  const groupSizes = sizes.filter((size, index) => size !== sizes[index - 1])

  const price = new Intl.NumberFormat(`${data}-u-nu-latn`, { style: 'currency', currency }).formatToParts(5)
  const symbolPlace = price.findIndex(part => part.type === 'currency')
  const numberPlace = price.findIndex(part => part.type === 'integer')
  const isBefore = symbolPlace < numberPlace
  const hasBlank = price.some(
    (part, index) => part.type === 'literal' && clean(part.value) !== '' && index > Math.min(symbolPlace, numberPlace),
  )
  const pattern = isBefore ? (hasBlank ? 9 : 0) : hasBlank ? 8 : 5

  const shortDate = dateParts(data, { dateStyle: 'short' })
  const fields = shortDate.filter(part => orderDigits.has(part.type))
  const order = fields.map(({ type, value }) => orderDigits.get(type)![value.length > 1 ? 1 : 0])
  const firstField = shortDate.findIndex(part => orderDigits.has(part.type))
  const dateSeparator = shortDate[firstField + 1]!.value.replaceAll('\u00a0', ' ')
  return [
    lcid,
    tag,
    names,
    // Japanese data has a full-width yen sign, but nobody types it that way.
    clean(price[symbolPlace]!.value).replace('￥', '¥'),
    pattern,
    separator('decimal'),
    separator('group'),
    groupSizes.join(','),
    order.join(''),
    dateSeparator,
    codeOf(dateParts(data, { dateStyle: 'full' })),
    codeOf(dateParts(data, { timeStyle: 'medium' })),
  ].join('|')
}

/** Date and time codes by locale id, for locales whose lists are fixed and don't come from the locale data. */
const fixedCodes = new Map<number, { dates: string; times: string }>([
  [
    1025,
    {
      dates:
        '[$-1170000]B2dd/mm/yyyy|[$-1170000]B2dd/mm/yy|[$-1170000]B2yyyy-mm-dd|[$-2170000]B2dd/mm/yyyy|' +
        '[$-2170000]B2dd/mm/yy|[$-2170000]B2yyyy-mm-dd|[$-1170401]B2dd mmmm, yyyy|[$-1170401]B2dddd, dd mmmm, yyyy',
      times:
        '[$-1000000]h:mm:ss|[$-1000401]h:mm AM/PM|[$-1000409]h:mm AM/PM|[$-2000000]h:mm:ss|[$-2000401]h:mm AM/PM|' +
        '[$-2000409]h:mm AM/PM',
    },
  ],
  [
    1033,
    {
      dates:
        'yyyy-mm-dd|m/d|m/d/yy|mm/dd/yy|[$-409]d-mmm|[$-409]d-mmm-yy|[$-409]dd-mmm-yy|[$-409]mmm-yy|[$-409]mmmm-yy|' +
        '[$-409]mmmm d, yyyy|[$-409]m/d/yy h:mm AM/PM|m/d/yy h:mm|[$-409]mmmmm|[$-409]mmmmm-yy|m/d/yyyy|' +
        '[$-409]d-mmm-yyyy',
      times:
        'h:mm|[$-409]h:mm AM/PM|h:mm:ss|[$-409]h:mm:ss AM/PM|mm:ss.0|[h]:mm:ss|[$-409]m/d/yy h:mm AM/PM|m/d/yy h:mm',
    },
  ],
  [
    2052,
    {
      dates:
        'yyyy-mm-dd|[DBNum1][$-804]yyyy"年"m"月"d"日"|[DBNum1][$-804]yyyy"年"m"月"|[DBNum1][$-804]m"月"d"日"|' +
        'yyyy"年"m"月"d"日"|yyyy"年"m"月"|m"月"d"日"|[$-804]aaaa|[$-804]aaa|yyyy/m/d|[$-409]yyyy/m/d h:mm AM/PM|' +
        'yyyy/m/d h:mm|yy/m/d|m/d|m/d/yy|mm/dd/yy|[$-409]d-mmm|[$-409]d-mmm-yy|[$-409]dd-mmm-yy|[$-409]mmm-yy|' +
        '[$-409]mmmm-yy|[$-409]mmmmm|[$-409]mmmmm-yy',
      times:
        'h:mm|[$-409]h:mm AM/PM|h:mm:ss|[$-409]h:mm:ss AM/PM|h"时"mm"分"|h"时"mm"分"ss"秒"|上午/下午h"时"mm"分"|' +
        '上午/下午h"时"mm"分"ss"秒"|[DBNum1][$-804]h"时"mm"分"|[DBNum1][$-804]上午/下午h"时"mm"分"',
    },
  ],
  [
    64551,
    {
      dates: 'yyyy-mm-dd|yyyy.mm.dd|[$-FC27]yyyy "m." mmmm d "d."|[$-427]yyyy "m." mmmm d "d."',
      times: 'hh:mm:ss|hh:mm',
    },
  ],
])

function codeLine(lcid: number, tag: string): string {
  const fixed = fixedCodes.get(lcid)
  if (fixed) return [lcid, fixed.dates, fixed.times].join('\t')
  const data = dataTag(tag)
  const bracket = `[$-${lcid.toString(16).toUpperCase()}]`
  // East Asian locales use English names in these codes.
  const western = isEastAsian(data) ? '[$-409]' : bracket
  const code = (options: Intl.DateTimeFormatOptions): string => {
    const plain = codeOf(dateParts(data, options), options.dateStyle === 'medium' ? 'mmm' : 'mmmm')
    return /mmm|ddd|AM/.test(plain) ? bracket + plain : plain
  }
  const shortDate = code({ dateStyle: 'short' })
  const dates = [
    shortDate.replace(/y+/, 'yyyy'),
    shortDate.replace(/y+/, 'yy'),
    'yyyy-mm-dd',
    code({ day: 'numeric', month: 'numeric' }),
    code({ dateStyle: 'medium' }),
    code({ dateStyle: 'long' }),
    code({ dateStyle: 'full' }),
    code({ year: 'numeric', month: 'long' }),
    ...['d-mmm', 'd-mmm-yy', 'mmm-yy'].map(each => western + each),
  ]
  const times = [
    code({ timeStyle: 'short' }),
    code({ timeStyle: 'medium' }),
    'h:mm',
    'h:mm:ss',
    `${western}h:mm AM/PM`,
    `${western}h:mm:ss AM/PM`,
    'mm:ss.0',
    '[h]:mm:ss',
    `${shortDate} h:mm`,
  ]
  return [lcid, [...new Set(dates)].join('|'), [...new Set(times)].join('|')].join('\t')
}

const nameLines: string[] = []
const localeLines: string[] = []
const codeLines: string[] = []
for (const lcid of locales) {
  const tag = tagCorrections.get(lcid) ?? tags.get(lcid)
  if (tag === undefined) throw new Error(`Locale ${lcid} has no language tag`)
  const names = nameLine(dataTag(tag))
  if (!nameLines.includes(names)) nameLines.push(names)
  localeLines.push(localeLine(lcid, tag, nameLines.indexOf(names)))
  if (offeredLocales.includes(lcid)) codeLines.push(codeLine(lcid, tag))
}

const source = `CLDR ${process.versions.cldr}, written by scripts/build-locale-formats.ts.`
const folder = fileURLToPath(new URL('../src/engine/cell/format/numbers/', import.meta.url))
const text = (lines: readonly string[]): string => {
  const whole = lines.join('\n')
  if (/[~`\\]/.test(whole)) throw new Error('The data holds a character that stands for another one in the file')
  return whole.replaceAll('\u00a0', '~')
}

writeFileSync(
  `${folder}locale-rows.ts`,
  `// ${source}

/**
 * Names of months and weekdays. Each line contains the months, months beside a day, short months, short months beside a
 * day, weekdays from Sunday on, short weekdays, weekdays with one letter (East Asia), and the words for morning and
 * afternoon. An empty list of months is the same as the list before it. \`~\` is a no-break space.
 */
export const nameLines = \`
${text(nameLines)}\`

/**
 * Formats of all locales. Each line contains the locale id, language tag, index of the line in \`nameLines\`, currency
 * symbol, currency pattern, decimal separator, group separator, group sizes, field order of the short date, date
 * separator, long date code and time code. \`~\` is a no-break space.
 */
export const localeLines = \`
${text(localeLines)}\`
`,
)

writeFileSync(
  `${folder}date-time-codes.ts`,
  `// ${source}

/**
 * Formats that are offered for each locale: its id, date codes and time codes. The ";@" at the end of each code is left
 * out.
 */
const codeLines = \`
${text(codeLines)}\`

const rows = codeLines
  .trim()
  .split('\\n')
  .map(line => line.split('\\t'))

function codesByLcid(column: 1 | 2): ReadonlyMap<number, readonly string[]> {
  return new Map(rows.map(row => [Number(row[0]), row[column]!.split('|').map(code => \`\${code};@\`)]))
}

/**
 * Date codes that are offered for a locale, in their order on the screen. Screens load this module only when they show
 * the codes, because it is large and nothing else needs it.
 */
export const DateFormatsByLcid = codesByLcid(1)
/** Time codes that are offered for a locale, in their order on the screen. */
export const TimeFormatsByLcid = codesByLcid(2)
`,
)
