/*
 * Checks that an observer of the store is told about each change of the selected drawing.
 */
import { autorun } from 'mobx'
import { expect, test } from 'vitest'
import { zyl_CImgProperty } from '../../../../../engine/common/drawing/control/commands/interface-records'
import { storeFocusObjects } from './focus-objects'

test('screens follow the selected drawing, and receive its own properties', () => {
  const seen: unknown[] = []
  const stop = autorun(() => seen.push(storeFocusObjects.shapeObject))
  const drawing = new zyl_CImgProperty()
  storeFocusObjects.resetShapeObject(drawing)
  storeFocusObjects.resetShapeObject(undefined)
  stop()
  // `autorun` also runs once at the start, so two changes give three entries, the first being the
  // initial value.
  expect(seen).toHaveLength(3)
  expect(seen[1]).toBe(drawing)
  expect(seen[2]).toBeUndefined()
})
