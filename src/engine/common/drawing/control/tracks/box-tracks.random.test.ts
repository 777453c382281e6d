/*
 * Runs the move, rotate and resize tracks and the grouping commands on random scenes of nested,
 * rotated and flipped drawings. Each test seeds its own generator and names the round in its
 * messages, so a failing scene can be found again. Positions are compared on the page, through the
 * transforms of the drawings, while the drag there and back compares the stored frame. Ending a
 * track only writes a frame, so the drawings are recalculated before their page positions are
 * read.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../../test/random'
import { cornersOf, placedGroup, placedPicture } from '../../objects/drawings.test-model'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { addToGroup, CShapeGroup } from '../../objects/shape/shape-group'
import { buildGroup, refitGroup } from '../commands/grouping'
import { getCardDirection, getHandleByDirection, handleSides, type HandleIndex } from '../gestures/handle-directions'
import { CGroupResizeTrack } from './group-resize'
import { CMoveTrack } from './move'
import { CResizeTrack, resizeTo } from './resize'
import { CRotateTrack } from './rotate'

interface Scene {
  readonly top: CShapeGroup
  readonly inner: CShapeGroup
  readonly pictures: readonly GraphicObjectBase[]
  readonly free: GraphicObjectBase
}

/**
 * Returns a group that holds a picture and an inner group with two more, and one free picture. All are rotated, flipped
 * and scaled at random.
 */
function randomScene(random: Random): Scene {
  // Sides start at 5 or more, so no box is empty before a drag. The angle is in radians and can
  // exceed a full turn of about 6.28.
  const randomFrame = () => ({
    x: random.next() * 50,
    y: random.next() * 50,
    width: 5 + random.next() * 50,
    height: 5 + random.next() * 50,
    rot: random.next() * 7,
    flipH: random.pick(true, false),
    flipV: random.pick(true, false),
  })
  // Factors from 0.5 to 1.5 for each axis make lengths inside a group differ from lengths on the
  // page.
  const scale = () => [0.5 + random.next(), 0.5 + random.next()] as const
  const [top, inner] = [placedGroup(randomFrame(), scale()), placedGroup(randomFrame(), scale())]
  const pictures = [placedPicture(randomFrame()), placedPicture(randomFrame()), placedPicture(randomFrame())]
  const [first, ...others] = pictures
  if (first) addToGroup(top, first)
  addToGroup(top, inner)
  for (const picture of others) addToGroup(inner, picture)
  // The place of a member depends on the groups around it, so this waits until the whole tree is
  // built.
  top.recalculate()
  return { top, inner, pictures, free: placedPicture(randomFrame()) }
}

/**
 * Maps a side of -1, 0 or 1 to the start, middle or end of the box. With extX 40, side 0 gives x =
 * 20 and side 1 gives x = 40.
 */
const pointOf = ({ transform, extX, extY }: GraphicObjectBase, handle: HandleIndex): readonly [number, number] => {
  const [sideX, sideY] = handleSides[handle]
  const [x, y] = [((sideX + 1) / 2) * extX, ((sideY + 1) / 2) * extY]
  return [transform.mapX(x, y), transform.mapY(x, y)]
}

/**
 * A missing expected value becomes NaN, which fails the comparison instead of passing unnoticed.
 */
function expectNear(now: readonly number[], expected: readonly number[], message = ''): void {
  now.forEach((value, i) => expect(Math.abs(value - (expected[i] ?? NaN)), message).toBeLessThan(1e-6))
}

test('resizing keeps the opposite handle in place and brings the dragged handle to the pointer', () => {
  const random = new Random(1)
  for (let round = 0; round < 200; round++) {
    const { top, inner, pictures, free } = randomScene(random)
    const drawing = random.pick(top, inner, free, ...pictures)
    const handle = random.below(8) as HandleIndex
    // The eight handles go round the box, so the opposite one is four further: handle 6 gives (6 +
    // 4) % 8 = 2.
    const opposite = ((handle + 4) % 8) as HandleIndex
    const direction = getCardDirection(drawing, handle)
    // The track is given a direction instead of an index, so the conversion has to be reversible
    // for any rotation and flip.
    expect(getHandleByDirection(drawing, direction)).toBe(handle)
    const track =
      drawing instanceof CShapeGroup ? new CGroupResizeTrack(drawing, direction) : new CResizeTrack(drawing, direction)
    // Both points must be read before the drag ends, because they are derived from the box that it
    // changes.
    const [fixed, pulled] = [pointOf(drawing, opposite), pointOf(drawing, handle)]
    // The pointer lands up to 40 away on each axis, which can be past the opposite side and so
    // flip the box.
    const pointer = { x: pulled[0] + random.next() * 80 - 40, y: pulled[1] + random.next() * 80 - 40, shift: false }
    resizeTo([track], track, pointer)
    track.end()
    top.recalculate()
    // The free picture is outside the top group, so recalculating that group does not reach it.
    free.recalculate()
    const message = `round ${round}`
    // After a flip, another handle can be at the fixed corner.
    const corners = ([0, 1, 2, 3, 4, 5, 6, 7] as const).map(index => pointOf(drawing, index))
    expect(Math.min(...corners.map(([x, y]) => Math.hypot(x - fixed[0], y - fixed[1]))), message).toBeLessThan(1e-6)
    // Even indexes are corners. Only these can follow the pointer in both directions, as a handle
    // in the middle of a side changes one dimension. Groups and boxes of about 1 or less are held
    // to the fixed point alone.
    const isCorner = handle % 2 === 0
    const isSmall = drawing.extX < 1.001 || drawing.extY < 1.001
    if (isCorner && !isSmall && !(drawing instanceof CShapeGroup)) {
      const nearest = Math.min(...corners.map(([x, y]) => Math.hypot(x - pointer.x, y - pointer.y)))
      expect(nearest, message).toBeLessThan(1e-6)
    }
  }
})

test('dragging a drawing away and back leaves its frame unchanged', () => {
  const random = new Random(2)
  for (let round = 0; round < 100; round++) {
    const { top, inner, pictures, free } = randomScene(random)
    const drawing = random.pick(top, inner, free, ...pictures)
    const before = drawing.props.spPr.xfrm
    const move = new CMoveTrack(drawing)
    move.track(12, -7, 0)
    // Offsets count from the start of the drag, not from the previous call, so zero means back at
    // the origin.
    move.track(0, 0, 0)
    move.end()
    const rotation = new CRotateTrack(drawing)
    rotation.track(1)
    rotation.track(0)
    rotation.end()
    if (!(drawing instanceof CShapeGroup)) {
      const resize = new CResizeTrack(drawing, getCardDirection(drawing, 2))
      const [x, y] = pointOf(drawing, 2)
      resizeTo([resize], resize, { x: x + 90, y: y - 30, shift: false })
      resizeTo([resize], resize, { x, y, shift: false })
      resize.end()
    }
    expect(drawing.props.spPr.xfrm.isEqual(before), `round ${round}`).toBe(true)
  }
})

test('creating a group, or adapting its box to its members, leaves the drawings in it in place', () => {
  const random = new Random(3)
  for (let round = 0; round < 100; round++) {
    const { top, inner, pictures, free } = randomScene(random)
    const member = random.pick(...pictures)
    // Corners are a flat list of alternating x and y, so even places shift by 11 and odd ones by
    // -13: 5, 20 becomes 16, 7.
    const expected = cornersOf(member).map((value, i) => value + (i % 2 === 0 ? 11 : -13))
    const others = pictures.filter(picture => picture !== member)
    const before = others.map(cornersOf)
    const track = new CMoveTrack(member)
    track.track(11, -13, 0)
    track.end()
    // Fitting the box to the moved member changes the group's own frame, yet the other members
    // must stay where they were on the page.
    if (member.group) refitGroup(member.group)
    top.recalculate()
    expectNear(cornersOf(member), expected, `moved, round ${round}`)
    others.forEach((picture, i) => expectNear(cornersOf(picture), before[i] ?? [], `stayed, round ${round}`))
    refitGroup(inner)
    const frames = [top, inner].map(({ props }) => props.spPr.xfrm)
    // A second fit finds nothing left to adapt, so neither group's stored frame may change.
    refitGroup(inner)
    expect([top, inner].map(({ props }) => props.spPr.xfrm)).toEqual(frames)

    const all = [...pictures, free]
    const corners = all.map(cornersOf)
    // Mixes a whole group with a single picture, so both nested and direct members must keep their
    // corners under the new parent.
    const group = buildGroup([top, free])
    group?.recalculate()
    all.forEach((picture, i) => expectNear(cornersOf(picture), corners[i] ?? [], `grouped, round ${round}`))
  }
})
