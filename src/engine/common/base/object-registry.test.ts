import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { beforeAll, expect, test } from 'vitest'
import { loadChanges } from './co-editing/load-changes'
import { History, useHistory } from './history/history'
import { Heading, headingsBelow } from './history/outline.test-model'
import { changeBytes } from './history/sent-changes'
import { objectRegistry } from './object-registry'

let collectGarbage: () => void
beforeAll(() => {
  setFlagsFromString('--expose-gc')
  collectGarbage = runInNewContext('gc')
})

/** What was touched in one turn of the event loop stays until its end. */
async function isFound(id: string): Promise<boolean> {
  await new Promise(resolve => setTimeout(resolve))
  collectGarbage()
  return objectRegistry.get(id) !== undefined
}

test('an object is found as long as the document or the history needs it', async () => {
  const history = useHistory(new History())
  const root = new Heading()
  const insertHeading = (): string => {
    history.createPoint()
    const heading = new Heading()
    headingsBelow.insert(root, 0, [heading])
    return heading.id
  }
  const id = insertHeading()
  expect(await isFound(id)).toBe(true)
  history.undo()
  expect(await isFound(id)).toBe(true)
  history.dropRedo()
  expect(await isFound(id)).toBe(false)
})

test('what another user has removed is found when it comes back', async () => {
  const history = useHistory(new History())
  const root = objectRegistry.whileLoading(() => {
    const heading = new Heading()
    heading.below.push(new Heading())
    return heading
  })
  const id = root.below[0]?.id ?? ''
  history.createPoint()
  headingsBelow.remove(root, 0)
  const removal = changeBytes(history)
  history.undo()
  history.dropRedo()
  loadChanges(history, removal)
  expect([root.below.length, await isFound(id)]).toEqual([0, true])
})

test('what was loaded is let go when others come', async () => {
  const load = () => objectRegistry.whileLoading(() => [new Heading().id, new Heading().id])
  const [first = '', second = ''] = load()
  expect([await isFound(first), await isFound(second)]).toEqual([true, true])
  new Heading()
  expect([await isFound(first), await isFound(second)]).toEqual([false, false])
  const [other = ''] = load()
  load()
  expect(await isFound(other)).toBe(false)
})

test('dropped objects leave no trace', async () => {
  const used: number[] = []
  for (let round = 0; round < 6; round++) {
    for (let i = 0; i < 20_000; i++) new Heading()
    await isFound('')
    used.push(process.memoryUsage().heapUsed)
  }
  const [, , early = 0] = used
  expect((used.at(-1) ?? 0) - early).toBeLessThan(1_000_000)
})
