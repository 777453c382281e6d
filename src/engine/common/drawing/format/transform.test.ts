/*
 * Checks that each part of a drawing's transform is recorded in the history and reported to its
 * owner through the matching update method alone. The test drawing writes each update call into a
 * list; the test changes some fields, undoes, redoes and then reads that list. The history is
 * replaced before each test, so undo can't reach a change from an earlier one.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../base/history/history'
import { changeFields } from '../../base/records/recorded-fields'
import { CTransform2D, createTransformFields, type TransformOwner } from './transform'

let history: History
beforeEach(() => {
  history = useHistory(new History())
})

class TestDrawing implements TransformOwner {
  readonly id = 'drawing'
  xfrm = new CTransform2D()
  readonly updates: string[] = []
  updatePosition = () => void this.updates.push('position')
  updateExtents = () => void this.updates.push('extents')
  updateChildOffset = () => void this.updates.push('child offset')
  updateChildExtents = () => void this.updates.push('child extents')
  updateFlip = () => void this.updates.push('flip')
  updateRotation = () => void this.updates.push('rotation')
}

const fields = createTransformFields<TestDrawing>(
  {
    get: drawing => drawing.xfrm,
    put(drawing, xfrm) {
      drawing.xfrm = xfrm
    },
  },
  {
    offX: 991_001,
    offY: 991_002,
    extX: 991_003,
    extY: 991_004,
    chOffX: 991_005,
    chOffY: 991_006,
    chExtX: 991_007,
    chExtY: 991_008,
    flipH: 991_009,
    flipV: 991_010,
    rot: 991_011,
  },
)

test.each([
  ['position', { offX: 1, offY: 2 }],
  ['extents', { extX: 1, extY: 2 }],
  ['child offset', { chOffX: 1, chOffY: 2 }],
  ['child extents', { chExtX: 1, chExtY: 2 }],
  ['flip', { flipH: true, flipV: false }],
  ['rotation', { rot: 1.5 }],
])('changing the transform updates only the %s, also in undo and redo', (update, request) => {
  const drawing = new TestDrawing()
  history.createPoint()
  changeFields(fields, drawing, request)
  expect(drawing.xfrm.toObject()).toEqual(request)
  history.undo()
  expect(drawing.xfrm.isEmpty()).toBe(true)
  history.redo()
  // One update is expected per field in each of the three steps. A position change sets two
  // fields, so 'position' must appear 2 × 3 = 6 times, while a rotation gives 3.
  expect(drawing.updates).toEqual(new Array(3 * Object.keys(request).length).fill(update))
})
