/*
 * Runs drags without a pointer: each test builds a drawing, creates a track on it, passes it a
 * size or position and calls `end`, which writes the result to be checked. Groups are recalculated
 * before the track is created and again before their members are read.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { resetEngine } from '../../../base/reset-engine'
import { CPictureFillSpec } from '../../format/fills'
import { CTextWarp } from '../../format/text-body-properties'
import { placedGroup, placedPicture } from '../../objects/drawings.test-model'
import { setBlipFill } from '../../objects/picture/picture-fill-changes'
import { addToGroup } from '../../objects/shape/shape-group'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { CCommentMoveTrack } from '../gestures/comment-move-track'
import { CXYAdjustmentTrack } from './adjust'
import { CGroupResizeTrack } from './group-resize'
import { CResizeTrack } from './resize'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('resizing a picture while it is cropped changes the visible part of the picture', () => {
  const whole = placedPicture({ x: 10, y: 10, width: 100, height: 80 })
  const picture = placedPicture({ x: 30, y: 30, width: 40, height: 40 })
  setBlipFill(picture, new CPictureFillSpec({ rasterImageId: 'a' }))
  picture.cropObject = whole
  // Handle 3 moves the right side, so the visible part grows from 30–70 to 30–90. Within the whole
  // picture, which begins at 10 and is 100 wide, that is 20% to 80%. Vertically, 30–70 within
  // 10–90 stays 25% to 75%.
  const track = new CResizeTrack(picture, 3)
  track.track({ width: 60, height: 40 })
  track.end()
  const { l, t, r, b } = picture.props.blipFill?.srcRect ?? {}
  expect([l, t, r, b]).toEqual([20, 25, 80, 75])
})

test('widening a group makes members that are rotated by 90° taller', () => {
  const group = placedGroup({ width: 100, height: 50 })
  const inner = placedGroup({ x: 50, width: 50, height: 50 })
  // Turned by 90°, the first picture looks 10 wide and 20 high around its centre (20, 15).
  // Doubling the group's width moves the centre to (40, 15) and doubles the visible width, which
  // is `extY`. The unrotated frame therefore begins at (30, 5) and measures 20 by 20.
  const [lying, deep] = [
    placedPicture({ x: 10, y: 10, width: 20, height: 10, rot: Math.PI / 2 }),
    placedPicture({ width: 10, height: 10 }),
  ]
  addToGroup(inner, deep)
  addToGroup(group, lying)
  addToGroup(group, inner)
  group.recalculate()
  const track = new CGroupResizeTrack(group, 3)
  track.track({ width: 200, height: 50 })
  // Taken before `end`, so that the preview can be compared with what the document contains
  // afterwards.
  const preview = track.placeOf(deep)
  track.end()
  group.recalculate()
  expect([lying, inner, deep].map(({ x, y, extX, extY }) => [x, y, extX, extY])).toEqual([
    [30, 5, 20, 20],
    [100, 0, 100, 50],
    [0, 0, 20, 10],
  ])
  expect([preview.transform.e, preview.extX]).toEqual([deep.transform.e, deep.extX])
})

test("a group can't be resized below its smallest size and isn't flipped", () => {
  const group = placedGroup({ width: 100, height: 50 })
  addToGroup(group, placedPicture({ width: 100, height: 50 }))
  group.recalculate()
  const track = new CGroupResizeTrack(group, 4)
  // The negative width ends up as 1 with the left side still at 0, while the height is simply
  // halved.
  track.track({ width: -30, height: 25 })
  track.end()
  group.recalculate()
  expect([group.x, group.extX, group.extY, group.flipH]).toEqual([0, 1, 25, false])
})

test('an adjustment handle can change the shape of warped text', () => {
  const prstTxWarp = new CTextWarp({ prst: 'textWave1' })
  const shape = shapeWith('Wave', { body: { prstTxWarp } })
  // A function, because the second track must read the handle's position anew from the changed
  // shape.
  const trackHandle = () => new CXYAdjustmentTrack(shape, { polar: false, index: 0, isOfText: true })
  const track = trackHandle()
  const { x, y } = track.handlePoint
  track.track(x, y + 2)
  track.end()
  shape.recalculate()
  expect(trackHandle().handlePoint).toEqual({ x: expect.closeTo(x), y: expect.closeTo(y + 2) })
})

test('dragging a comment moves its icon, which is larger if the comment has replies', () => {
  const positions: number[][] = []
  const comment = { x: 10, y: 20, replies: [{}], setPosition: (x: number, y: number) => void positions.push([x, y]) }
  const track = new CCommentMoveTrack(comment)
  // Nothing has moved yet, so this call must not set a position. Only the later one does, at 10 +
  // 5 and 20 - 5.
  track.end()
  track.track(5, -5)
  const { posX, extX, maxX } = track.getBounds()
  track.end()
  expect([positions, posX, maxX - extX]).toEqual([[[15, 15]], 15, 15])
  expect(extX).toBeGreaterThan(new CCommentMoveTrack({ ...comment, replies: [] }).getBounds().extX)
})
