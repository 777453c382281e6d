/*
 * Checks what number formats show for numbers, dates and texts, and how their codes are read,
 * classified, rewritten and converted back. Most tests build a format from a code and compare its
 * text, while those on caching and on changes of locale go through the shared cache or compare the
 * returned runs by identity. Calls without a locale depend on the current one, which is state
 * shared by the tests. The last tests run all offered date codes and random codes through the same
 * steps, to find cases that the tables don't list.
 */
import { afterEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { DateFormatsByLcid, TimeFormatsByLcid } from './date-time-codes'
import { findLocale, neutralLocale, setCurrentLocale } from './locales'
import { NumberFormat, NumberFormatCache, NumberFormatKind, NumberFormatSyntax } from './number-format'
import { NumberFormatSection } from './number-format-section'
import { DateSystem, runWithDateSystem } from './serial-date'

const american = findLocale(1033)!
const german = findLocale(1031)!
// Some tests change the current locale and leave it changed. Without this reset, the tests after
// them would show German or Polish separators.
afterEach(() => setCurrentLocale(american))

// Some results need several steps. 999.96 as "##0.0E+0" first rounds to 1000.0, which has too many
// digits for its exponent, so it becomes 1.0E+3. Each percent sign multiplies by 100, so 0.5 as
// "0%%" is 5000%%. A comma after the last integer digit divides by 1000, even before a decimal
// point: 1500 as "0,.0" is 1.5. The minus sign depends on the rounded number, so -0.001 with two
// places has none, while "0.0E+0" keeps its digits and its sign.
test.each([
  // Published examples.
  ['$#,##0.00', 1234.567, '$1,234.57'],
  ['# ?/?', 4.34, '4 1/3'],
  ['0.00E+00', 12200000, '1.22E+07'],
  ['0000000', 1234, '0001234'],
  ['#,', 12000, '12'],
  ['[<=9999999]###-####;(###) ###-####', 1234567898, '(123) 456-7898'],
  ['[<=9999999]###-####;(###) ###-####', 5551234, '555-1234'],
  ["##0° 00' 00''", 123456, "12° 34' 56''"],
  // Numbers are rounded by their decimal digits, not by the binary fraction.
  ['0.00', 1.005, '1.01'],
  ['0.0%', 0.285, '28.5%'],
  ['0', 0.5, '1'],
  ['0.0', 9.96, '10.0'],
  // Zero has no minus sign, unless its section contains one.
  ['#,##0.00', -0.001, '0.00'],
  ['0%', -0.004, '0%'],
  ['# ?/?', -0.01, '0    '],
  ['0.0;-0.0', -0.01, '-0.0'],
  ['0.0E+0', -0.001, '-1.0E-3'],
  ['"less"', -1, '-less'],
  // Placeholders.
  ['0.##', 5, '5.'],
  ['0.0#0', 5.1, '5.100'],
  ['.00', 12.3, '12.30'],
  ['#', 0, ''],
  ['0##', 5, '005'],
  ['0,000', 12, '0,012'],
  ['???', 5, '  5'],
  ['0.0??', 5.5, '5.5  '],
  ['#,##0.00,,', 1234567891, '1,234.57'],
  ['0,.0', 1500, '1.5'],
  ['0%%', 0.5, '5000%%'],
  ['0%', 0, '0%'],
  ['0.0#,', 0, '0.0'],
  ['##0.0E+0', 12345, '12.3E+3'],
  ['##0.0E+0', 999.96, '1.0E+3'],
  ['0.0E-00', 0.00012, '1.2E-04'],
  ['0.00E+00', 0, '0.00E+00'],
  // Literals.
  ['"a;b"\\;0;(0)', 5, 'a;b;5'],
  ['0" р."', 5, '5 р.'],
  ['General" kg"', -1.5, '-1.5 kg'],
  ['[Red][<=100]', 5, '5'],
  ['[=0]"";General', 0, ''],
  ['[=0]"";General', -2, '-2'],
  ['р.0', 5, 'р.5'],
  ['_(* #,##0_)', 5, ' 5 '],
])('the number format %s shows %d as "%s"', (code, value, text) => {
  expect(new NumberFormat(code).formatToText(value)).toBe(text)
})

test('numbers are rounded and grouped as the platform does it', () => {
  const random = new Random(1)
  for (let i = 0; i < 2000; i++) {
    const decimalPlaces = random.below(6)
    // At most 15 significant digits are kept, so that each value has a short decimal form which a
    // double can hold.
    const value = Number(((random.next() - 0.5) * 10 ** random.below(14)).toPrecision(1 + random.below(15)))
    const code = decimalPlaces > 0 ? `#,##0.${'0'.repeat(decimalPlaces)}` : '#,##0'
    // This sign display leaves out the minus of a number that is rounded to zero, as the formats
    // do. The default would give "-0".
    const expected = value.toLocaleString('en-US', {
      minimumFractionDigits: decimalPlaces,
      maximumFractionDigits: decimalPlaces,
      signDisplay: 'negative',
    })
    // The codes differ only in their decimal places, so the cache returns the same few formats
    // again and again, and the test also covers their reuse. The message names the value, as the
    // loop has no test title of its own.
    expect(NumberFormatCache.get(code).formatToText(value), `${value} as ${code}`).toBe(expected)
  }
})

// Missing parts become spaces, so that fractions stay aligned in a column: 0.97 in eighths rounds
// to 8/8, which is carried to 1 and leaves four spaces for the gap and "?/8". A fixed denominator
// isn't reduced, so a half stays 8/16. Without an integer placeholder, the whole number goes into
// the numerator, as in 3/2.
test.each([
  ['?/?', 0.5, '1/2'],
  ['?/?', 1.5, '3/2'],
  ['?/?', 3, '3/1'],
  ['?/?', 0.01, '0/1'],
  ['# ?/?', 0, '0    '],
  ['# ?/?', 0.5, ' 1/2'],
  ['# ?/8', 0.97, '1    '],
  ['# ??/??', 5.25, '5  1/4 '],
  ['# ??/16', -2.5, '-2  8/16'],
  // The fraction is that of the stored number: 12.3 - 12 is slightly more than 0.3.
  ['# ?/?', 12.3, '12 1/3'],
  ['# ?? / ??', 12.5, '12  1 / 2 '],
  ['# ?? / ??', 5, '5        '],
  ['# ???/???', Math.PI, '3  16/113'],
  ['?/????????????', Math.PI, '5419351/1725033     '],
])('the fraction format %s shows %d as "%s"', (code, value, text) => {
  expect(new NumberFormat(code).formatToText(value)).toBe(text)
})

// Times are rounded to the smallest unit that can be shown, at least to whole seconds, and then
// cut off. 119.9 seconds become 120 and show 2 minutes, but 0.999 of a day is 23:58:33.6 and still
// shows 23:58. 0.999999 rounds up to a full day and shows midnight. Russian month names have
// another form beside a day than beside a year alone. For the ids F800 and x-systime, the code
// that follows is ignored in favour of the locale's own format.
test.each([
  ['m/d/yyyy h:mm AM/PM', 43831.5625, '1/1/2020 1:30 PM'],
  ['yy-mm-dd', 43831, '20-01-01'],
  ['dddd, mmmm d, yyyy', 43831, 'Wednesday, January 1, 2020'],
  ['mmm mmmmm ddd', 43831, 'Jan J Wed'],
  ['h:mm:ss', 0.999999, '0:00:00'],
  ['h:mm', 0.999, '23:58'],
  ['h:mm', (5 * 3600 + 119.9) / 86_400, '5:02'],
  ['[m]', 119.9 / 86_400, '2'],
  ['hh.000', 0.5 + 0.25 / 86_400, '12.250'],
  ['mm:ss.00', 0.123456, '57:46.60'],
  ['[h]:mm:ss', 1.5, '36:00:00'],
  ['[mm]:ss', 0.0625, '90:00'],
  ['[ss].0', 0.00001, '00.9'],
  ['hh "h" m "m"', 0.0625, '01 h 30 m'],
  ['d m', 43861, '31 1'],
  ['h A/P', 0.75, '6 P'],
  ['[$-407]d. mmmm yyyy', 43891, '1. März 2020'],
  ['[$-419]d mmmm yyyy', 43831, '1 января 2020'],
  ['[$-419]mmmm yyyy', 43831, 'январь 2020'],
  ['[$-FC19]dd mmmm', 43831, '01 января'],
  ['[$-en-GB,1]d mmm', 43831, '1 Jan'],
  ['[$-411]ggge"年"m"月"d"日" aaa', 43831, '令和2年1月1日 水'],
  ['[$-404]e/m/d', 43831, '109/1/1'],
  ['[$-804]aaaa', 43831, '星期三'],
  ['[DBNum1][$-804]yyyy"年"m"月"d"日"', 44196, '二〇二〇年十二月三十一日'],
  ['[$-D07041E]d mmmm bbbb', 43831, '1 มกราคม 2563'],
  ['[$-1170401]B2dd/mm/yyyy', 36526, '24/09/1420'],
  ['[$-F800]0', 43831, 'Wednesday, January 1, 2020'],
  ['[$-x-systime]h', 0.5, '12:00:00 PM'],
])('the date format %s shows the serial number %d as "%s"', (code, serial, text) => {
  expect(new NumberFormat(code).formatToText(serial)).toBe(text)
})

test('in East Asian locales, names of months and weekdays are English unless the code sets a language', () => {
  const locale = findLocale(1041)!
  const show = (code: string, syntax?: NumberFormatSyntax) =>
    NumberFormatCache.get(code, syntax).formatToText(43831, { locale })
  // No language is set in the code, so "ddd" takes its name from the neutral locale, while "aaa"
  // still takes it from the Japanese one.
  expect(show('d-mmm ddd aaa')).toBe('1-Jan Wed 水')
  expect(show('[$-411]ddd')).toBe('水')
  // A date pattern of a text document isn't a spreadsheet code, so the English names don't apply
  // to it.
  expect(show('dddd', NumberFormatSyntax.FieldDatePattern)).toBe('水曜日')
})

// "General" writes the integer part with units such as ten and hundred, but "0.0" replaces digit
// by digit. A fraction has no units in either case. In the Chinese results, a gap of zeros between
// digits is read as a single zero sign.
test('shows numbers in East Asian numerals', () => {
  const show = (code: string, value: number): string => new NumberFormat(code).formatToText(value)
  expect(show('[DBNum1][$-804]General', 100_305)).toBe('十万〇三百〇五')
  expect(show('[DBNum1][$-804]General', 201_000)).toBe('二十万一千')
  expect(show('[DBNum1][$-411]General', 1234)).toBe('千二百三十四')
  expect(show('[DBNum2][$-411]General', 101)).toBe('壱百壱')
  expect(show('[DBNum2][$-804]0.0', 123.4)).toBe('壹贰叁.肆')
  expect(show('[DBNum2][$-804]General', 15.45)).toBe('壹拾伍.肆伍')
  expect(show('[DBNum3][$-804]#,##0', 1234)).toBe('１,２３４')
  // Neither the code nor the American locale names a language with such numerals, so the digits
  // stay.
  expect(show('[DBNum1]0', 12)).toBe('12')
})

// A last section with "@" is for texts and doesn't count as the one for negative numbers, so -1
// keeps its minus in `0;"<"@">"`. A section that only negative numbers can reach drops the minus:
// after "[>=0]0", the value -5 shows 5. If a lone condition isn't met, as for 12.5 with "[<10]",
// the number is shown as in "General".
test('chooses the section for each value', () => {
  const show = (code: string, ...values: (number | string)[]): string =>
    values.map(value => new NumberFormat(code).formatToText(value)).join('|')
  expect(show('0.0', 1, -1, 0, 'text')).toBe('1.0|-1.0|0.0|text')
  expect(show('0;(0)', 1, -1, 0, 'text')).toBe('1|(1)|0|text')
  expect(show('0;-0;"zero";"<"@">"', 1, -1, 0, 'text')).toBe('1|-1|zero|<text>')
  expect(show('0;"<"@">"', 1, -1, 'text')).toBe('1|-1|<text>')
  expect(show(';;;', 1, -1, 0, 'text')).toBe('|||')
  expect(show('0;-0;0;General', 'text')).toBe('text')
  expect(show('"id "@', 1, 'text')).toBe('1|id text')
  expect(show('[<0]"minus "0;[>=100]"many";0', -5, 100, 7, 'text')).toBe('minus 5|many|7|text')
  expect(show('[>=0]0;0', -5)).toBe('5')
  expect(show('[>9]0;[<-9]0', -50, 5)).toBe('50|')
  expect(show('[<10]0" few"', 5, 12.5)).toBe('5 few|12.5')
  expect(show('0', Number.NaN, Infinity)).toBe('NaN|Infinity')
})

// "_(" reserves the width of a bracket, and the missing digit of "?" that of a zero. Such runs
// carry text for measuring and are marked as skipped. The star marks the next character as
// repeated. Separate runs are needed because each mark applies to a whole run.
test('text that fills a cell or reserves space is a run of its own', () => {
  const runs = new NumberFormat('[Red]_(* 0.0?').format(5)
  expect(runs.map(({ text, format }) => [text, format?.skip, format?.repeat])).toEqual([
    ['(', true, undefined],
    [' ', undefined, true],
    ['5.0', undefined, undefined],
    ['0', true, undefined],
  ])
  for (const { format } of runs) expect(format?.color?.getRgb(undefined)).toBe(0xff0000)
  expect(new NumberFormat('* 0').format(5, { withoutWidth: true })).toEqual([{ text: '5' }])
  // The palette number is the number in the brackets plus 7, so "[Color3]" takes entry 10, which
  // is red.
  expect(new NumberFormat('[Color3]0').format(5)[0]?.format?.color?.getRgb(undefined)).toBe(0xff0000)
})

// Either no condition accepts the value, or the date is out of range: 2958465 is 9999-12-31, the
// last day that can be shown, so the next number fails.
test.each([
  ['[>5]0;[<-5]0', 1],
  ['m/d/yyyy', -1],
  ['m/d/yyyy', 2_958_466],
])('the format %s fills the cell with "#" for the value %d', (code, value) => {
  const [run, ...rest] = new NumberFormat(code).format(value)
  expect([run?.text, run?.format?.repeat, rest.length]).toEqual(['#', true, 0])
})

const severalNumbers = ['0/0/0', '0.0 ?/?', '# ?/? 0', '0E+0E+0', '0E+0 ?/?']
// Most codes are their own titles. The last one gets a title in words, because 256 zeros would be
// unreadable.
test.each([
  ...['0;0;0;@;0', '"open', '[open', 'yyyy 0', '0 @', ...severalNumbers].map(code => [code, code]),
  ['a code with 256 characters', '0'.repeat(256)],
])('the number format %s is invalid', (_, code) => {
  const format = new NumberFormat(code)
  // An invalid format still shows numbers as "General" does, and keeps its code unchanged, so that
  // nothing the user typed is lost.
  expect([format.valid, format.formatToText(1.5), format.toString()]).toEqual([false, '1.5', code])
})

test('numbers have the separators of the locale that is given or current at each call', () => {
  const format = NumberFormatCache.get('#,##0.00')
  const indian = findLocale(1081)!
  const swiss = { ...neutralLocale, groupSeparator: "'" }
  // The American locale comes first and last, so a cached result that ignores the locale would be
  // noticed.
  const shown = [american, german, indian, swiss, american].map(locale => format.formatToText(1234567.5, { locale }))
  expect(shown).toEqual(['1,234,567.50', '1.234.567,50', '12,34,567.50', "1'234'567.50", '1,234,567.50'])
  setCurrentLocale(german)
  expect(format.formatToText(1234567.5)).toBe('1.234.567,50')
})

// A separator is read by its place in the code. The German dot groups digits in "#.##0,0" but
// stays a literal in "dd.mm.yyyy". The French group separator is a no-break space, and a typed
// plain space is accepted for it, except where it stands between an integer and a fraction as in
// "# ?/?".
test('reads codes with the separators of the locale, as users type them', () => {
  const show = (lcid: number, code: string, value: number): string => {
    const locale = findLocale(lcid)!
    return new NumberFormat(code, { locale, usesLocaleSeparators: true }).formatToText(value, { locale })
  }
  expect(show(1031, '#.##0,0', 1234.5)).toBe('1.234,5')
  expect(show(1031, 'dd.mm.yyyy', 43831)).toBe('01.01.2020')
  expect(show(1036, '# ##0,0 "km"', 1234567.5)).toBe('1\u00a0234\u00a0567,5 km')
  expect(show(1036, '# ?/?', 1.5)).toBe('1 1/2')
  expect(new NumberFormat('#,##0.00').toString(german)).toBe('#.##0,00')
})

test('results are cached separately for each date system', () => {
  const format = NumberFormatCache.get('yyyy-mm-dd')
  const shown = () => format.formatToText(100)
  // The middle call uses the 1904 system, in which day 0 is 1 January 1904. The third call must
  // find the first result again, not that of the second.
  expect([shown(), runWithDateSystem(true, shown), shown()]).toEqual(['1900-04-09', '1904-04-10', '1900-04-09'])
  expect(format.formatToText(-1, { dateSystem: DateSystem.From1970 })).toBe('1969-12-31')
  const before = (code: string) => NumberFormatCache.get(code).formatToText(-0.25, { dateSystem: DateSystem.From1904 })
  // The 1904 system allows negative times. A section for negative numbers shows them with its own
  // brackets in place of the minus.
  expect(['h:mm', '[h]:mm', 'h:mm;(h:mm)'].map(before)).toEqual(['-6:00', '-6:00', '(6:00)'])
})

// The runs are compared by identity, which shows that they come from the cache. Only a code with a
// repeated character, such as "*-0", has a different result without a width, so only that one
// needs a second entry.
test('a result is cached once, or twice if it depends on the width of a cell', () => {
  const plain = new NumberFormat('0.0')
  expect(plain.format(5, { withoutWidth: true })).toBe(plain.format(5))
  const filling = new NumberFormat('*-0')
  expect(filling.format(5)).toBe(filling.format(5))
  expect(filling.format(5, { withoutWidth: true })).not.toEqual(filling.format(5))
  expect(plain.format(5, { withoutCache: true })).not.toBe(plain.format(5))
})

test('a text that looks like a number is shown as a number only if the caller asks for it', () => {
  const format = new NumberFormat('0.00;-0.00;0.00;"text: "@')
  expect(format.formatToText('12.345')).toBe('text: 12.345')
  expect(format.formatToText('12.345', { readsNumbers: true })).toBe('12.35')
  // JavaScript converts a blank text to 0, so blanks have to be excluded before the conversion, or
  // this would show 0.00.
  expect(format.formatToText(' ', { readsNumbers: true })).toBe('text:  ')
})

// Case matters, and differently in each syntax: "M" is the month and "m" the minute in text
// documents, but in PDF forms "m" is the month and "M" the minute. A marker for AM or PM turns
// even "HH" into a 12-hour clock, so 13:30 shows 01:30.
test.each([
  ['M/d/yyyy h:mm am/pm', NumberFormatSyntax.FieldDatePattern, '1/2/2020 1:30 PM'],
  ["dddd 'the' d MMMM, HH:mm a", NumberFormatSyntax.FieldDatePattern, 'Thursday the 2 January, 01:30 PM'],
  ['mm/dd/yy h:MM tt', NumberFormatSyntax.FormDatePattern, '01/02/20 1:30 PM'],
  ["D 'day' S", NumberFormatSyntax.FormDatePattern, 'D day S'],
])('shows a date with the pattern %s', (pattern, syntax, text) => {
  expect(NumberFormatCache.get(pattern, syntax).formatToText(43832.5625)).toBe(text)
})

test('in a digit pattern, "#" becomes a space if its digit is missing', () => {
  expect(NumberFormatCache.get('##0.0#', NumberFormatSyntax.DigitPattern).formatToText(5)).toBe('  5.0 ')
})

// Only the lower 16 bits of the number in the brackets are the locale id: 1170401 gives 0x0401,
// which is 1025, and 2000000 gives 0. That 0 differs from undefined, which means that the code has
// no id at all.
test.each([
  ['[$-1170401]B2dd mmmm, yyyy', { lcid: 1025 }],
  ['[$-2000000]h:mm:ss', { lcid: 0 }],
  ['[DBNum1][$-404]e', { dbNum: 1, lcid: 0x404, hasCurrency: false }],
  ['[$€-407]0', { currencyString: '€', lcid: 0x407, hasCurrency: true }],
  ['0р.', { hasCurrency: true }],
  ['0 €', { hasCurrency: true }],
  ['[<=-5.5]0', { condition: { operator: '<=', value: -5.5 } }],
])('reads the settings of section %s', (code, settings) => {
  const section = new NumberFormatSection()
  expect(section.parse(code)).toBe(true)
  expect(section).toMatchObject(settings)
})

test('a format with the currency symbol of the locale is a currency format', () => {
  const section = new NumberFormatSection()
  // The neutral locale has an empty currency symbol. Every text contains the empty string, so
  // without the filter for empty signs each format would count as a currency format.
  section.parse('0" x"', { locale: neutralLocale })
  expect(section.hasCurrency).toBe(false)
  // The cache is asked anew for each locale, because a section looks for the currency sign while
  // it is parsed. A format parsed under the American locale would keep the wrong kind for Polish.
  const kindOfZloty = () => NumberFormatCache.get('0" zł"').kind
  expect(kindOfZloty()).toBe(NumberFormatKind.Number)
  setCurrentLocale(findLocale(1045)!)
  expect(kindOfZloty()).toBe(NumberFormatKind.Currency)
})

// The second argument is the change in decimal places. The third is the shown number, which tells
// how many places "General" has now: 1.5 has one, so one more gives "0.00". Undefined means that
// the code can't be changed that way. New places repeat the last placeholder, so "0.##" becomes
// "0.###". Sections without digits stay as they are, but "??" after a dash grows and shrinks
// along, to keep the columns aligned.
test('rewrites a code with more or fewer decimal places', () => {
  const rewrite = (code: string, change: number, shown = 1.5) => new NumberFormat(code).rewriteCode(change, shown)
  expect(rewrite('General', 1)).toBe('0.00')
  expect(rewrite('General', -1)).toBe('0')
  expect(rewrite('General', 1, 1e30)).toBe('0.0E+00')
  expect(rewrite('General', -1, 5)).toBeUndefined()
  expect(rewrite('#,##0_);[Red](#,##0);"-"', 2)).toBe('#,##0.00_);[Red](#,##0.00);"-"')
  expect(rewrite('0.00%', -2)).toBe('0%')
  expect(rewrite('0.0E+00', 1)).toBe('0.00E+00')
  expect(rewrite('0,', 1)).toBe('0.0,')
  expect(rewrite('0.##', 1)).toBe('0.###')
  expect(rewrite('0.', 1)).toBe('0.0')
  expect(rewrite('.0', -1)).toBeUndefined()
  expect(rewrite('#,##0.00;-#,##0.00;_* "-"??_)', 1)).toBe('#,##0.000;-#,##0.000;_* -???_)')
  expect(rewrite('#,##0.00;-#,##0.00;_* "-"??_)', -2)).toBe('#,##0;-#,##0;_* -_)')
  for (const code of ['m/d/yy', '@', '# ?/?', '0;;0 0 0 0 0']) expect(rewrite(code, -1)).toBeUndefined()
})

test.each([
  ['General', NumberFormatKind.General],
  ['0.00', NumberFormatKind.Number],
  ['0.00E+00', NumberFormatKind.Scientific],
  ['_("$"* #,##0_)', NumberFormatKind.Accounting],
  ['"$"#,##0', NumberFormatKind.Currency],
  ['d-mmm h:mm', NumberFormatKind.Date],
  ['[h]:mm', NumberFormatKind.Time],
  ['0%', NumberFormatKind.Percent],
  ['# ?/?', NumberFormatKind.Fraction],
  ['@', NumberFormatKind.Text],
  ['[=0]"";yyyy-mm-dd', NumberFormatKind.Date],
  ['[<1]h:mm;0', NumberFormatKind.Time],
  ['р.0', NumberFormatKind.Currency],
  [';;;', NumberFormatKind.None],
])('recognises the kind of %s', (code, kind) => {
  const format = new NumberFormat(code)
  // The names are changed because `Date` would hide the global object.
  const { Date: date, Time: time } = NumberFormatKind
  expect([format.kind, format.isDateTime()]).toEqual([kind, kind === date || kind === time])
})

test('every offered date and time code is valid, shows a text, and can be converted to a code with the same tokens', () => {
  expect([DateFormatsByLcid.size, TimeFormatsByLcid.size]).toEqual([252, 252])
  expect(DateFormatsByLcid.get(1033)?.slice(0, 2)).toEqual(['yyyy-mm-dd;@', 'm/d;@'])
  expect(DateFormatsByLcid.get(1041)).toBeUndefined()
  const codes = new Set([...DateFormatsByLcid.values(), ...TimeFormatsByLcid.values()].flat())
  const tokensOf = ({ positive, text }: NumberFormat) => JSON.stringify([positive.tokens, text.tokens])
  // All faulty codes are collected before the check, so that a failure lists every one of them
  // instead of only the first.
  const faulty = [...codes].filter(code => {
    const format = new NumberFormat(code)
    const isShown =
      format.valid && format.isDateTime() && format.text.isTextSection && format.formatToText(43831.5) !== ''
    return !isShown || tokensOf(new NumberFormat(format.toString())) !== tokensOf(format)
  })
  expect(faulty).toEqual([])
})

/**
 * The atoms are separated by spaces, so none can contain one. Some are incomplete on purpose, such
 * as a lone quote, bracket or backslash, and one has a character of two UTF-16 units.
 */
const atoms =
  '0 # ? . , % E+ e- / @ General "a;b" \\x \\" _) *- ; [Red] [>5] [$€-407] [h] y m d h s ( aaa g e b B2 AM/PM 8 р. _😀 [ " \\'

test.each([1, 2, 3])('random codes with seed %i show every value, and can be converted to equivalent codes', seed => {
  const random = new Random(seed)
  const values = [0, 1, -1234.5678, 1e300, -1e-300, 43831.56, Number.MAX_VALUE, 'text', '']
  const tokensOf = ({ conditionalSections, positive, negative, zero, text }: NumberFormat) =>
    (conditionalSections ?? [positive, negative, zero, text]).map(section => section.tokens)
  for (let i = 0; i < 1000; i++) {
    const code = Array.from({ length: 1 + random.below(7) }, () => random.pick(...atoms.split(' '))).join('')
    const format = new NumberFormat(code)
    // The values are shown before invalid codes are left out, because these mustn't throw either.
    const shown = values.map(value => format.formatToText(value))
    if (!format.valid) continue
    expect(tokensOf(new NumberFormat(format.toString())), code).toEqual(tokensOf(format))
    // The code is written with German separators and read back with them. The values are then
    // shown in the current locale both times, so the texts must be equal.
    const typed = new NumberFormat(format.toString(german), { locale: german, usesLocaleSeparators: true })
    expect(
      values.map(value => typed.formatToText(value)),
      code,
    ).toEqual(shown)
  }
})
