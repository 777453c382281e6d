/*
 * Checks the stored signatures and reading places against a `localStorage` replaced by a map. The
 * tests go through the public functions of both stores, and write to `values` directly only to
 * plant invalid content. Lowering `room` makes larger values fail as on a full device.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addStamp, readStamps, removeStamp } from './stamp-store'
import { findViewPlace, rememberViewPlace } from './view-history'

const values = new Map<string, string>()
/** Largest number of characters in a value that the device accepts. */
let room = Infinity

beforeEach(() => {
  values.clear()
  room = Infinity
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => values.get(name) ?? null,
    setItem(name: string, value: string) {
      if (value.length > room) throw new Error('QuotaExceededError')
      values.set(name, value)
    },
  })
})

afterEach(() => vi.unstubAllGlobals())

const picture = (name: unknown) => `data:image/png;base64,${String(name)}`

test('the last 20 documents open at the place where they were left', () => {
  for (let page = 1; page <= 21; page++) rememberViewPlace(`file ${page}`, { page, zoom: 1, left: 0, top: 800 })
  // Using file 2 again makes it the newest, so file 22 pushes out file 3 instead.
  rememberViewPlace('file 2', { page: 5, zoom: 1.5, left: 10, top: 700 })
  rememberViewPlace('file 22', { page: 1, zoom: 1, left: 0, top: 0 })
  expect(findViewPlace('file 1')).toBeUndefined()
  expect(findViewPlace('file 3')).toBeUndefined()
  expect(findViewPlace('file 2')).toMatchObject({ page: 5, zoom: 1.5, left: 10, top: 700 })
})

test('the newest 12 signatures are kept, or as many as the device has room for', () => {
  for (let name = 1; name <= 13; name++) addStamp(picture(name))
  expect(readStamps()).toEqual([13, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2].map(picture))
  removeStamp(picture(12))
  // As a JSON array, the three expected pictures take 83 characters, and a fourth would make 110.
  room = 100
  addStamp(picture('new'))
  expect(readStamps()).toEqual(['new', 13, 11].map(picture))
})

test('invalid values under the same names are ignored', () => {
  // Both values are valid JSON, so parsing succeeds and only a check of each entry can reject
  // them.
  values.set('pdf-stamps', '["https://elsewhere.example/x.png", 5]')
  values.set('pdf-view-history', '[null, {"document": "file", "page": "1"}]')
  expect(readStamps()).toEqual([])
  expect(findViewPlace('file')).toBeUndefined()
})
