/**
 * Measures typed letters and formatting. Every typed letter is an element, a change and a part of an undo step, and
 * layout reads the formatting of every run.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { ActionDescription } from '../src/engine/common/base/history/zyl-dfh'
import { compiledRunProps } from '../src/engine/word/text/paragraph/compiled-props'
import { CParagraph } from '../src/engine/word/text/paragraph/paragraph'
import { typeTextAtCursor } from '../src/engine/word/text/typing/typing'
import { addText } from '../src/engine/word/text/run/run-content'
import { CTextRun } from '../src/engine/word/text/run/text-run'

/**
 * Runs the work once and divides: 200,000 letters in 500 ms are printed as 400,000 a second.
 */
function printRate(what: string, count: number, run: () => void): void {
  const start = performance.now()
  run()
  const rate = (count / (performance.now() - start)) * 1000
  console.log(`${what}: ${Math.round(rate).toLocaleString('en')} a second`)
}

function paragraphWithRun(): CTextRun {
  const paragraph = new CParagraph()
  const run = new CTextRun(paragraph)
  paragraph.fill([run])
  return run
}

// The flag takes effect for contexts created after it is set, so gc is fetched from a new context
// instead of from the global object of this one.
setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')
const count = 1_000_000
const letters = 'Some words, as they stand in a text. '
/**
 * 37 characters repeated 27,028 times give 1,000,036, which are then cut to exactly a million.
 */
const text = letters.repeat(Math.ceil(count / letters.length)).slice(0, count)

// Garbage is collected before both readings of the heap, so the difference counts what stays
// alive. The runs do stay alive, as they are used again further down.
collectGarbage()
const before = process.memoryUsage().heapUsed
const pages = Array.from({ length: 1000 }, () => paragraphWithRun())
// Run i gets the characters from i × 1,000 up to (i + 1) × 1,000, so each holds a thousand.
pages.forEach((run, i) => addText(run, text.slice((i * count) / 1000, ((i + 1) * count) / 1000)))
collectGarbage()
console.log(`a character of a million: ${((process.memoryUsage().heapUsed - before) / count).toFixed(0)} bytes`)

/**
 * Put to use after the heap was read, so this history holds none of the text filled in above.
 */
const history = useHistory(new History())
for (const [where, run] of [
  ['on an empty page', paragraphWithRun()],
  ['after 1,000 letters', pages[500]!],
] as const) {
  printRate(`letters typed ${where}`, 200_000, () => {
    for (let i = 0; i < 200_000; i++) {
      // Each letter gets an undo point of its own. The text keeps growing: the second case starts
      // with 1,000 letters and ends with about 201,000.
      history.createPoint(ActionDescription.TypeText)
      if (run.paragraph) typeTextAtCursor(run.paragraph, 'a')
    }
  })
}

let size = 0
printRate('lookups of compiled properties', 10_000_000, () => {
  // Goes round the thousand runs, so that the lookups do not keep hitting the same one. Adding up
  // the sizes uses each result.
  for (let i = 0; i < 10_000_000; i++) size += compiledRunProps(pages[i % 1000]!).FontSize ?? 0
})
