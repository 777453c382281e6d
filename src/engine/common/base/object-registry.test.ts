/*
 * Checks how long the registry can find an object by its id, by forcing garbage collection and
 * then looking the id up. The tests keep only the ids of the objects they look up, because a
 * strong reference of their own would hide whether anything else still holds the object.
 */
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
  // The flag must be set before the new context is created, because `gc` is only defined in
  // contexts made afterwards.
  setFlagsFromString('--expose-gc')
  collectGarbage = runInNewContext('gc')
})

/**
 * Collects garbage first, in a new turn of the event loop, because weak references keep their objects until the current
 * turn ends.
 */
async function isFound(id: string): Promise<boolean> {
  await new Promise(resolve => setTimeout(resolve))
  collectGarbage()
  return objectRegistry.get(id) !== undefined
}

test('finds an object as long as the document or the history needs it', async () => {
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

test('finds an object that another user removed when the removal is undone', async () => {
  const history = useHistory(new History())
  const root = objectRegistry.whileLoading(() => {
    const heading = new Heading()
    heading.below.push(new Heading())
    return heading
  })
  const id = root.below[0]?.id ?? ''
  history.createPoint()
  headingsBelow.remove(root, 0)
  // The bytes are taken before the undo, so that the same removal can be loaded afterwards as if
  // another user had sent it.
  const removal = changeBytes(history)
  history.undo()
  history.dropRedo()
  loadChanges(history, removal)
  expect([root.below.length, await isFound(id)]).toEqual([0, true])
})

test.each(['whileLoading', 'whileCreatingMany'] as const)('releases objects of %s after others', async step => {
  const load = () => objectRegistry[step](() => [new Heading().id, new Heading().id])
  const [first = '', second = ''] = load()
  expect([await isFound(first), await isFound(second)]).toEqual([true, true])
  // Registering one ordinary object makes two strong references weak, just enough for both
  // headings.
  new Heading()
  expect([await isFound(first), await isFound(second)]).toEqual([false, false])
  const [other = ''] = load()
  // The second run releases the objects of the first before it starts, without an ordinary object
  // in between.
  load()
  expect(await isFound(other)).toBe(false)
})

test('keeps no memory for dropped objects', async () => {
  const used: number[] = []
  for (let round = 0; round < 6; round++) {
    for (let i = 0; i < 20_000; i++) new Heading()
    await isFound('')
    used.push(process.memoryUsage().heapUsed)
  }
  // The first two rounds are left out as warm-up. From the third to the last, 60,000 more headings
  // are created, so a leftover entry for each would have to fit into less than 17 bytes to pass.
  const [, , early = 0] = used
  expect((used.at(-1) ?? 0) - early).toBeLessThan(1_000_000)
})
