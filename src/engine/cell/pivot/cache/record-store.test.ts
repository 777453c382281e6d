/*
 * Checks the typed-array store against small type-and-value tuples. `add` and `storeOf` write the
 * tuples through the store's own adding methods, while `valuesOf` and `runsOf` turn its contents
 * back into plain arrays that can be compared. The first tests use fixed inputs, and the last
 * applies random steps to a store and an ordinary array side by side.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { SharedStrings } from '../../model/cells/shared-strings'
import { PivotValueType, SharedItemAttributes } from './cache-value'
import { PivotCacheRecordStore } from './record-store'

const { Missing, Bool, Date: DateType, Error: ErrorType, Number: NumberType, String: StringType } = PivotValueType
/**
 * Must equal `missingMark` for numbers, otherwise the tests no longer reach the `isReal` handling.
 */
const marker = 0x7fffffff

type Value = readonly [type: PivotValueType, val?: number | string | boolean]

function add(store: PivotCacheRecordStore, [type, val]: Value): void {
  if (type === StringType) store.addString(String(val))
  else store.addValue(type, Number(val ?? 0))
}

function storeOf(...values: readonly Value[]): PivotCacheRecordStore {
  const store = new PivotCacheRecordStore(new SharedStrings())
  for (const value of values) add(store, value)
  return store
}

const valuesOf = (store: PivotCacheRecordStore): Value[] =>
  Array.from({ length: store.size }, (_, index): Value => {
    // `get` reuses one object for its results, so the fields are taken out before the next call.
    const { type = Missing, val } = store.get(index)
    return val === undefined ? [type] : [type, val]
  })
const runsOf = ({ runs }: PivotCacheRecordStore) => runs.map(({ type, from, to }) => [type, from, to])

test('missing values do not interrupt a run of values of one type', () => {
  const store = storeOf(
    [Missing],
    [Missing],
    [NumberType, 5],
    [Missing],
    [NumberType, 6],
    [Bool, true],
    [NumberType, 1],
  )
  // The two leading missing values open a run of their own, which turns into a number run once 5
  // arrives at position 2. The missing value at 3 joins it, so it ends at 5. The last number
  // starts a new run because a boolean lies between.
  expect(runsOf(store)).toEqual([
    [NumberType, 0, 5],
    [Bool, 5, 6],
    [NumberType, 6, 7],
  ])
  expect(valuesOf(store).slice(0, 5)).toEqual([[Missing], [Missing], [NumberType, 5], [Missing], [NumberType, 6]])
  const empty = storeOf([Missing], [Missing])
  // Position 2 is past the end, so its type is undefined and not `Missing`.
  expect([empty.runs[0]?.values, valuesOf(empty), empty.get(2).type]).toEqual([
    undefined,
    [[Missing], [Missing]],
    undefined,
  ])
})

test('the marker for a missing number can also be stored as a real number', () => {
  // In the second store, positions 1 and 2 hold the same stored number, and only the `isReal`
  // attribute tells them apart.
  for (const store of [storeOf([NumberType, marker]), storeOf([NumberType, 1], [NumberType, marker], [Missing])]) {
    const values = valuesOf(store)
    const items = storeOf()
    expect(values).toContainEqual([NumberType, marker])
    store.convertToIndexes(items)
    expect(valuesOf(items)).toEqual(values)
  }
})

test('values can be replaced by positions of shared items', () => {
  const store = storeOf([NumberType, 5], [StringType, 'a'], [NumberType, 5], [Missing], [Missing], [DateType, 5])
  const items = store.emptyCopy()
  store.convertToIndexes(items)
  // Item numbers count from 1. The date 5 gets its own item, 4, because equal numbers of different
  // types are kept apart.
  expect([...(store.indexes ?? [])]).toEqual([1, 2, 1, 3, 3, 4])
  expect(valuesOf(items)).toEqual([[NumberType, 5], [StringType, 'a'], [Missing], [DateType, 5]])
})

test('a store behaves like a plain list when values are added, removed and converted', () => {
  const random = new Random(1)
  // No two samples may differ only in case or rounding, because conversion would merge them and
  // the values read back would differ from the list.
  const samples: readonly Value[] = [
    ...([[Missing], [Missing], [Bool, true], [Bool, false], [DateType, 45_000.5], [ErrorType, 3]] as const),
    ...([
      [NumberType, 1],
      [NumberType, marker],
      [NumberType, 0.1],
      [StringType, 'a'],
      [StringType, ''],
    ] as const),
  ]
  for (let round = 0; round < 60; round++) {
    const store = storeOf()
    const list: { value: Value; caption?: string }[] = []
    const check = (): void => {
      expect(valuesOf(store)).toEqual(list.map(({ value }) => value))
      expect(list.map((_, index) => store.get(index).attributes?.c)).toEqual(list.map(({ caption }) => caption))
      // Neighbouring runs may have the same type after a removal, so only gaps and overlaps are
      // checked.
      expect(store.runs.every(({ from }, i) => from === (store.runs[i - 1]?.to ?? 0))).toBe(true)
    }
    for (let step = 0; step < 40; step++) {
      if (random.below(4) === 0 && list.length > 0) {
        const index = random.below(list.length)
        store.remove(index)
        list.splice(index, 1)
        continue
      }
      const value = samples[random.below(samples.length)]!
      const caption = random.below(5) === 0 ? `c${step}` : undefined
      const attributes = caption === undefined ? undefined : new SharedItemAttributes({ c: caption }).share()
      if (attributes && value[0] !== StringType) store.addValue(value[0], Number(value[1] ?? 0), attributes)
      else if (attributes) store.addString(String(value[1]), attributes)
      else add(store, value)
      list.push(caption === undefined ? { value } : { value, caption })
    }
    check()
    const copy = store.copy()
    expect(copy.isEqual(store)).toBe(true)
    const items = store.emptyCopy()
    copy.convertToIndexes(items)
    const found = valuesOf(items)
    // Captions are not compared, because conversion adds items without attributes.
    expect([...(copy.indexes ?? [])].map(stored => found[stored - 1])).toEqual(list.map(({ value }) => value))
    expect(new Set(found.map(value => JSON.stringify(value))).size).toBe(found.length)
  }
})
