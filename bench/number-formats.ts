/**
 * Measures number formats. Every visible cell needs its text while a sheet scrolls, and every typed or pasted text is
 * parsed.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { findLocale } from '../src/engine/cell/format/numbers/locales'
import { NumberFormat, NumberFormatCache } from '../src/engine/cell/format/numbers/number-format'
import { TypedNumberParser } from '../src/engine/cell/format/numbers/typed-numbers'

// The flag is set while the process runs, so the existing global object has no `gc`. A context
// created afterwards does have one, and the next line fetches it from there.
setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')

function printRate(what: string, count: number, run: (index: number) => unknown): void {
  for (let i = 0; i < count / 4; i++) run(i)
  const start = performance.now()
  for (let i = 0; i < count; i++) run(i)
  const seconds = (performance.now() - start) / 1000
  console.log(`${what.padEnd(44)} ${(count / seconds / 1e6).toFixed(2).padStart(7)} million a second`)
}

const codes = ['General', '0.00', '#,##0.00', '0%', 'm/d/yyyy', '_("$"* #,##0.00_);_("$"* (#,##0.00)']
const formats = codes.map(code => NumberFormatCache.get(code))
const values = Array.from({ length: 1000 }, (_, index) => index * 37.25)
// The 6 formats and 1,000 values form only 3,000 different pairs, which come again and again.
// Nearly all calls therefore repeat an earlier one, unlike those in the loop below.
printRate('format known values', 10_000_000, i => formats[i % formats.length]!.format(values[i % 1000]!))
for (const [index, format] of formats.entries()) {
  printRate(`format new values as ${codes[index]}`, 500_000, i => format.format(i / 7))
}
// Calls the constructor directly and not `NumberFormatCache`, so that each of the six codes is
// really parsed every time.
printRate('parse a code', 200_000, i => new NumberFormat(codes[i % codes.length]!))

const german = findLocale(1031)!
printRate('read typed numbers', 500_000, i => TypedNumberParser.parse(String(i / 4)))
const texts = ['1,234.5', '12.5%', '$5', '1/2/20', '2-Jan-2020', '1:30 pm', 'a word', 'Room 12', '(5)', '1e3']
printRate('read typed texts', 500_000, i => TypedNumberParser.parse(texts[i % texts.length]!))
printRate('read German dates', 500_000, () => TypedNumberParser.parse('2.1.2020', german))
/**
 * Consists of digits only, so no character early in the text shows that it isn't a number.
 */
const longest = '1'.repeat(32_767)
printRate('read the longest text of a cell', 2000, () => TypedNumberParser.parse(longest))

// Garbage is collected before both readings of the heap, so the difference is what is still held
// after the formatting, such as cached results. Without this, the discarded texts would count too.
collectGarbage()
const memory = process.memoryUsage().heapUsed
for (let i = 0; i < 1_000_000; i++) formats[1]!.format(i / 3)
collectGarbage()
const megabytes = (process.memoryUsage().heapUsed - memory) / 1e6
console.log(`a million different numbers leave ${megabytes.toFixed(1)} MB behind`)
