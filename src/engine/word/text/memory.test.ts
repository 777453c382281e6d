/*
 * Runs one editing cycle on the same paragraph over and over and checks that the heap hardly
 * grows. Each cycle pastes, splits, undoes and previews, then clears what it collected, so that
 * growth between the two measurements points to objects that something still holds.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { History, useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import { TestContainer } from './paragraph/container.test-model'
import { CParagraph } from './paragraph/paragraph'
import { textParagraph } from './paragraph/paragraph.test-model'
import { insertContentItems } from './paragraph/paragraph-content'
import { applyRunProps } from './paragraph/paragraph-run-props'
import { removeSelection, selectAll } from './cursor/paragraph-selection'
import { splitParagraph } from './paragraph/split-join'

test('repeated copying, pasting, undo and preview do not leak memory', async () => {
  setFlagsFromString('--expose-gc')
  // The flag applies only to contexts created after it is set, so `gc` is fetched from a new one.
  const collectGarbage: () => void = runInNewContext('gc')
  const history = useHistory(new History())
  const parent = new TestContainer()
  const paragraph = objectRegistry.whileLoading(() => textParagraph('one two/ three|', { parent }))

  const useOnce = (): void => {
    history.createPoint()
    // The last item is left out, and items whose `copy` returns undefined are dropped.
    const copies = paragraph.content.slice(0, -1).flatMap(item => item.copy({}) ?? [])
    insertContentItems(paragraph, 1, copies)
    splitParagraph(paragraph, new CParagraph(parent))
    history.undo()
    history.beginPreview()
    selectAll(paragraph)
    applyRunProps(paragraph, { Bold: true })
    removeSelection(paragraph)
    history.endPreview()
    history.getRecalcData()
    history.resetRecalcIndex()
    // Emptied in place, because entries piling up here would count as growth.
    parent.changed.length = 0
  }
  const usedAfter = async (rounds: number): Promise<number> => {
    for (let round = 0; round < rounds; round++) useOnce()
    // Objects used during one turn of the event loop are kept until it ends.
    await new Promise(resolve => setTimeout(resolve))
    collectGarbage()
    return process.memoryUsage().heapUsed
  }
  // These first rounds also fill caches, which then belong to the baseline.
  const before = await usedAfter(500)
  // Over 1000 rounds this allows about 1 kB each.
  expect((await usedAfter(1000)) - before).toBeLessThan(1_000_000)
})
