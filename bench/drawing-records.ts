/**
 * Measures colours and text frames. Text layout resolves a colour for every run, and compiles the frame of every text.
 */
import { TextAnchor, ThemeColorSlot } from '../src/engine/common/base/constants/drawing-codes'
import { CColorModifierList } from '../src/engine/common/drawing/format/color-modifiers'
import { schemeColor } from '../src/engine/common/drawing/format/colors'
import { createDefaultTheme } from '../src/engine/common/drawing/format/default-theme'
import { RGBA } from '../src/engine/common/drawing/format/rgba'
import { CTextAutofit, CTextBodyProps } from '../src/engine/common/drawing/format/text-body-properties'

/**
 * The loops below and the division in `printRate` share this number, so each measured run must do
 * exactly this many steps.
 */
const count = 3_000_000

function printRate(what: string, run: () => void): void {
  // The first run warms up the code and isn't timed. Everything a run changes outside itself
  // therefore happens twice.
  run()
  const start = performance.now()
  const memory = process.memoryUsage().heapUsed
  run()
  const seconds = (performance.now() - start) / 1000
  // A garbage collection during the run can leave the heap smaller than before. The difference is
  // then negative, and 0 is printed instead.
  const bytes = Math.max(0, process.memoryUsage().heapUsed - memory) / count
  console.log(`${what}: ${(count / seconds / 1e6).toFixed(1)} million a second, ${bytes.toFixed(1)} bytes each`)
}

const context = { theme: createDefaultTheme() }
/**
 * All calculations write into this one object, so the bytes printed for colours don't include a
 * new result for each step.
 */
const painted = new RGBA()
const mods = CColorModifierList.of(['lumMod', 60_000], ['lumOff', 40_000])
/**
 * The three colours share one list of modifiers and differ only in their theme slot.
 */
const colors = [ThemeColorSlot.accent1, ThemeColorSlot.accent2, ThemeColorSlot.tx1].map(slot => schemeColor(slot, mods))
printRate('scheme colours with two modifiers', () => {
  // The index goes round the three colours, so neighbouring steps never calculate the same one.
  for (let i = 0; i < count; i++) colors[i % colors.length]?.calculate(context, painted)
})

/** Equal text frames that share no objects. */
const frames = Array.from(
  { length: 2 },
  () =>
    new CTextBodyProps({
      anchor: TextAnchor.ctr,
      lIns: 1,
      rIns: 1,
      numCol: 2,
      upright: true,
      textFit: new CTextAutofit({ fontScale: 90_000 }),
    }),
)
let equalCount = 0
printRate('text frames copied and compared', () => {
  // The copy is compared with the other frame, not with its own source. Shared parts therefore
  // can't shorten the comparison, and it has to look at the values.
  for (let i = 0; i < count; i++) if (frames[0]?.copy().isEqual(frames[1]!)) equalCount++
})
// `printRate` runs the loop twice, so 2 × 3,000,000 comparisons must have succeeded. Using the
// counter also gives the results of the loop an effect.
if (equalCount !== 2 * count) throw new Error('Equal text frames differ')
