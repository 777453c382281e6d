/*
 * Measures the cost of recorded changes: the time and memory of a million field changes, undoing
 * and redoing 100,000, and letters with an undo step each. All parts share one history and 1,000
 * headings, so later parts run on top of what earlier ones recorded. The point before the 100,000
 * changes separates them from the first million.
 */
import { History, useHistory } from '../src/engine/common/base/history/history'
import { Heading, headingFields, letters } from '../src/engine/common/base/history/outline.test-model'
import { objectRegistry } from '../src/engine/common/base/object-registry'

const headings = objectRegistry.whileLoading(() => Array.from({ length: 1000 }, () => new Heading()))

function eachHeading(count: number, change: (heading: Heading, i: number) => void): void {
  for (let i = 0; i < count; i++) change(headings[i % headings.length]!, i)
}

function measure(what: string, count: number, step: () => void): void {
  const start = performance.now()
  step()
  const seconds = (performance.now() - start) / 1000
  const rate = `${(count / seconds / 1e6).toFixed(2)} million a second`
  console.log(`${what.padEnd(34)} ${`${seconds.toFixed(2)} s`.padStart(8)} ${rate.padStart(24)}`)
}

const history = useHistory(new History())

history.createPoint()
const memoryBefore = process.memoryUsage()
measure('1,000,000 one-field changes', 1e6, () => eachHeading(1e6, (heading, i) => headingFields.Level.set(heading, i)))
const memory = process.memoryUsage()
/**
 * Contents of array buffers lie outside the JavaScript heap, so `heapUsed` alone would miss what
 * is recorded in typed arrays.
 */
const bytes = (memory.heapUsed + memory.arrayBuffers - memoryBefore.heapUsed - memoryBefore.arrayBuffers) / 1e6
console.log(`${'memory of each of these changes'.padEnd(34)} ${bytes.toFixed(0).padStart(8)} bytes`)

history.createPoint()
eachHeading(100_000, (heading, i) => headingFields.Level.set(heading, -i))
measure('undo of 100,000 changes', 1e5, () => history.undo())
measure('redo of 100,000 changes', 1e5, () => history.redo())

measure('200,000 letters, each an undo step', 2e5, () =>
  eachHeading(2e5, heading => {
    history.createPoint()
    // Appends at the end, so each of the 1,000 headings grows by 200 letters.
    letters.insert(heading, heading.letters.length, ['a'])
  }),
)
