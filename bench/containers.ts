/*
 * Measures whether editing a block container gets slower with its length, by doing the same steps
 * among 10 and among 10,000 paragraphs. Each round pastes the text, lays it out, puts the cursor
 * in the middle and then types, splits and deletes there, so every step works on what the one
 * before has left. Hit tests over the whole height follow. The last part weighs empty containers
 * on the heap.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { installTestFonts } from '../test/fonts'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { CBlockContainer } from '../src/engine/word/blocks/block-container'
import { moveCursorToElement } from '../src/engine/word/blocks/container-cursor'
import { elementIndexAt } from '../src/engine/word/blocks/container-hit-tests'
import { recalculateContainer } from '../src/engine/word/blocks/container-layout'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { addNewParagraph, removeSelected } from '../src/engine/word/blocks/enter-and-delete'
import '../src/engine/word/text/registrations'
import { medianTime, print } from './support/measure'

installTestFonts('gg')
const history = useHistory(new History())

const line = 'x'.repeat(99) + ' '

for (const count of [10, 10_000]) {
  const container = new CBlockContainer(undefined, { frame: { x: 0, y: 0, xLimit: 200, yLimit: 1e9 } })
  history.createPoint()
  const start = performance.now()
  typeTextIn(container, Array.from({ length: count }, () => line).join('\n'))
  // The elapsed time is taken before the layout below, so it covers only the insertion of the
  // text.
  print(`${count} pasted paragraphs`, performance.now() - start, 'ms')
  recalculateContainer(container)
  // The shift halves the count: the cursor goes to paragraph 5 of 10, or 5000 of 10,000, with as
  // many paragraphs to move behind it as before it.
  moveCursorToElement(container, container.content[count >> 1]!, 'end')
  // Wraps a step in an action of its own and lays out the container afterwards, so the times below
  // are those of an edit with its layout.
  const edit = (step: () => void) => () => {
    history.startAction(0)
    step()
    history.finishAction()
    recalculateContainer(container)
  }
  print(`a letter typed among ${count} paragraphs`, medianTime(edit(() => typeTextIn(container, 'x'))), 'ms')
  print(`Enter among ${count} paragraphs`, medianTime(edit(() => addNewParagraph(container))), 'ms')
  print(
    `Backspace among ${count} paragraphs`,
    medianTime(edit(() => void removeSelected(container, 'backwards'))),
    'ms',
  )
  const { bottom } = container.columns[0]!.bounds
  const hits = 10_000
  // The median is in milliseconds for 10,000 hits. Times 1000 and divided by the hits, 20 ms
  // become 2 µs for one hit.
  print(
    `a hit test in ${count} paragraphs`,
    (medianTime(() => {
      // The tested heights go evenly from the top almost to the bottom, so hits near the start and
      // near the end both count.
      for (let i = 0; i < hits; i++) elementIndexAt(container, 10, (bottom * i) / hits, 0)
    }, 5) *
      1000) /
      hits,
    'µs',
  )
}

/**
 * This array keeps the containers reachable, or the collection before the second reading could
 * remove them.
 */
const created: CBlockContainer[] = []
const containers = 20_000
setFlagsFromString('--expose-gc')
/**
 * The flag is set while the program runs, so `gc` is fetched from a new context, which is created
 * after the flag and has the function.
 */
const collectGarbage = runInNewContext('gc') as () => void
collectGarbage()
const before = process.memoryUsage().heapUsed
for (let i = 0; i < containers; i++) created.push(new CBlockContainer())
collectGarbage()
print('a new container', (process.memoryUsage().heapUsed - before) / containers, 'bytes')
