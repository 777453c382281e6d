/**
 * Measures styles and run properties. Layout reads the formatting of every paragraph, and a document has a record for
 * every run.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { CDocColor } from '../src/engine/word/text/props/doc-color'
import { allFonts } from '../src/engine/word/text/props/run-fonts'
import { CRunProps } from '../src/engine/word/text/props/run-props'
import { compileStyleProps } from '../src/engine/word/text/styles/compile-style-props'
import { addDefaultStyles } from '../src/engine/word/text/styles/default-styles'
import { CStyleCollection } from '../src/engine/word/text/styles/style-collection'
import { StyleType } from '../src/engine/word/text/styles/style-props'

/**
 * Runs twice and times the second run. 5,000,000 calls in 250 ms are 20,000 per ms, and divided by
 * 1000 that makes 20 million a second.
 */
function printRate(what: string, count: number, run: () => void): void {
  run()
  const start = performance.now()
  run()
  console.log(`${what}: ${(count / (performance.now() - start) / 1000).toFixed(2)} million a second`)
}

const styles = new CStyleCollection()
addDefaultStyles(styles)
const ids = styles.items.filter(style => style.type === StyleType.Paragraph).map(style => style.id)
let keepNext = 0
const lookups = 5_000_000
printRate('cached styles compiled', lookups, () => {
  for (let i = 0; i < lookups; i++) {
    // Counting gives the compiled result a use, so the engine has no ground to drop the read as
    // dead code.
    if (compileStyleProps(styles, ids[i % ids.length], StyleType.Paragraph).ParaPr.KeepNext) keepNext++
  }
})
const changes = 20_000
printRate('styles compiled after a change', changes, () => {
  for (let i = 0; i < changes; i++) {
    // Apart from this call and the counter, the loop does the same as the one above, so the gap
    // between the two rates is the cost of a change.
    styles.onChange()
    compileStyleProps(styles, ids[i % ids.length], StyleType.Paragraph)
  }
})

setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')
function printSize(what: string, create: (i: number) => CRunProps): void {
  const count = 200_000
  collectGarbage()
  const before = process.memoryUsage().heapUsed
  const records = Array.from({ length: count }, (_, i) => create(i))
  collectGarbage()
  // The heap is read before `records.length`, so the array is still in use during the collection
  // and the records stay reachable. The slots of the array count in the size too.
  const bytes = (process.memoryUsage().heapUsed - before) / records.length
  console.log(`${what}: ${bytes.toFixed(0)} bytes`)
}
printSize('an empty run record', () => new CRunProps())
printSize('a run record with size and colour', i => {
  return new CRunProps({ FontSize: i % 50, Color: new CDocColor({ r: i & 255, g: 0, b: 0 }) })
})
const source = new CRunProps({ Bold: true, RFonts: allFonts('Arimo') })
// `source` exists before the heap is first read, so parts that a copy shares with it don't count.
printSize('a copy of this record', () => source.copy())
