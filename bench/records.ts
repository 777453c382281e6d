/*
 * Measures how many run property records can be copied, compared, merged, written and read in a
 * second. A thousand records are built once and used by each case, and their property lists are
 * written to a stream before timing starts. The cases leave their results in a variable outside
 * the functions, which is read at the end so that the work counts as used.
 */
import { BinaryStreamReader } from '../src/engine/common/base/binary-stream-reader'
import { MemoryStream } from '../src/engine/common/base/memory-stream'
import { propertyList, SharedReading } from '../src/engine/common/base/records/forms'
import { bool, double, record } from '../src/engine/common/base/records/records'
import { CDocColor } from '../src/engine/word/text/props/doc-color'
import { CRunFonts, FontName } from '../src/engine/word/text/props/run-fonts'
import { CRunProps } from '../src/engine/word/text/props/run-props'

/** Returns run properties as in real texts: only a few of the many fields are set, and no two records share objects. */
function runProps(i: number): CRunProps {
  // Bold repeats after 2 records, the size after 3 and the colour after 5, so the same values come
  // back after 30 records, though in new objects.
  return new CRunProps({
    Bold: i % 2 === 0,
    FontSize: 10 + (i % 3),
    Color: new CDocColor({ r: i % 5, g: 0, b: 0 }),
    RFonts: new CRunFonts({ Latin: new FontName({ Name: 'Arimo' }) }),
  })
}

const count = 1000
const records = Array.from({ length: count }, (_, i) => runProps(i))
/**
 * The same values in separate objects, so a comparison has to look at the fields and cannot stop
 * at finding the same object.
 */
const equals = Array.from({ length: count }, (_, i) => runProps(i))
const upper = new CRunProps({ Italic: true, FontSize: 9 })

const fontSizes = propertyList(CRunProps, { Bold: 0, FontSize: 1 })
const file = new MemoryStream()
/**
 * A list is read by its length, so the end of each one is kept. The length is the end minus the
 * position of the reader, which stands at the end of the previous list.
 */
const ends = records.map(props => {
  fontSizes.write(file, props)
  return file.pos
})
const history = new MemoryStream()

/**
 * Other record types run through the same code, as in a running editor. Without them, the results would be too good.
 */
for (let i = 0; i < 50; i++) {
  // Declared inside the loop, so that 50 different classes come about, each with its own field
  // name from B0 to B49.
  class Other extends record({ A: double, [`B${i}`]: bool }) {}
  for (let round = 0; round < 200; round++) {
    const other = new Other({ A: round })
    other
      .copy()
      .merge(new Other({ A: 1 }))
      .isEqual(other)
    other.write(history)
  }
}

function measure(what: string, pass: () => void): void {
  const start = performance.now()
  let passes = 0
  // The clock is read once for a pass of 1,000 records, which keeps its own cost small. With 600
  // passes in 300 ms the result is 600 × 1,000 × 1,000 / 300, or 2.00 million a second.
  while (performance.now() - start < 300) {
    pass()
    passes++
  }
  const perSecond = (passes * count * 1000) / (performance.now() - start)
  console.log(`${what.padEnd(34)} ${(perSecond / 1e6).toFixed(2).padStart(8)} million a second`)
}

let result: unknown
measure('copy', () => {
  for (const props of records) result = props.copy()
})
measure('copy and change a field', () => {
  for (const props of records) props.copy().FontSize = 12
})
measure('compare with an equal record', () => {
  for (let i = 0; i < count; i++) result = records[i]!.isEqual(equals[i]!)
})
measure('compare with a copy', () => {
  for (const props of records) result = props.isEqual(props.copy())
})
measure('merge', () => {
  for (const props of records) result = props.copy().merge(upper)
})
measure('write and read the history form', () => {
  // Writing starts at the beginning in each pass, so the stream does not grow with the number of
  // passes.
  history.seek(0)
  for (const props of records) props.write(history)
  const reader = new BinaryStreamReader(history.getData())
  for (let i = 0; i < count; i++) result = new CRunProps().read(reader)
})
measure('read a property list', () => {
  const reader = new BinaryStreamReader(file.getData())
  for (const end of ends) result = fontSizes.read(reader, end - reader.pos)
})
measure('read a property list, shared', () => {
  const reader = new BinaryStreamReader(file.getData())
  // Bold and FontSize take just 2 × 3 = 6 different pairs of values among the thousand lists, so
  // the lists repeat often. A new SharedReading in each pass starts without what earlier passes
  // have read.
  const shared = new SharedReading(fontSizes)
  for (const end of ends) result = shared.read(reader, end - reader.pos)
})
if (result === undefined) throw new Error('Nothing was measured')
