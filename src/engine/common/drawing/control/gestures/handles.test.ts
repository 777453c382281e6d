/*
 * Drives the handles of selected drawings with simulated mouse and finger input and checks the
 * resulting frames, angles, outlines, selection and connector ties. A test puts drawings on a
 * plain page, selects them in code or with a click, lets a hand drag or tap, and then reads the
 * state back from the drawings, the controller or the undo history. Positions are in millimetres
 * on the page, so the expected frames follow from the distance dragged. The page and the mouse are
 * shared variables that are replaced before each test, while finger tests create their own hand
 * and set the hit distances before using it.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { getSelectedText } from '../../../../word/blocks/text-queries'
import { installTestFonts } from '../../../../../../test/fonts'
import { Random } from '../../../../../../test/random'
import { millimetresPerPixel } from '../../../base/constants/units'
import { platform } from '../../../base/platform'
import { resetEngine } from '../../../base/reset-engine'
import { Matrix2D } from '../../../graphics/matrix-2d'
import { solidFillFromRgb } from '../../format/fills'
import { CConnectionProps } from '../../format/non-visual-properties'
import { CConnectorShape } from '../../objects/shape/connector-shape'
import { OverlayCanvas } from '../../../graphics/overlay-canvas'
import { TrackDrawer } from '../../../graphics/track-drawer'
import { setLock } from '../../objects/drawing-locks'
import { nonVisualFields, shapeFields, transformFields } from '../../objects/drawing-props'
import { GeometryBuilder } from '../../geometry/geometry'
import { placedGroup } from '../../objects/drawings.test-model'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { hitDistances, setHitDistances } from '../../geometry/hit-distances'
import { CPictureShape } from '../../objects/picture/picture-shape'
import type { Shape } from '../../objects/shape/shape'
import { createShape } from '../../objects/shape/shape-factory'
import { addToGroup } from '../../objects/shape/shape-group'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { applyDrawingProps } from '../commands/apply-properties'
import { groupSelection } from '../commands/group-commands'
import { zyl_CShapeProperty } from '../commands/interface-records'
import { getSiteInfo } from '../connectors/connection-sites'
import { moveSelectionBy } from './committed-moves'
import { getFrameHandles } from './frame-handles'
import { drawOverlay } from '../overlay'
import { Hand, PlainPage } from '../plain-page.test-model'
import { getSelectedDrawings, selectDrawing } from '../selection/selection'
import { getTextTargetDrawing } from '../text/text-target'

let page: PlainPage
let mouse: Hand

// The hand is created last because it acts on the page it is given. A hand kept from an earlier
// test would still press on the old page.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  mouse = new Hand(page)
})

/** Creates a shape, 40 mm wide and 30 mm high, whose upper left corner is at the given position. */
function box(x: number, y: number, rot?: number): Shape {
  const shape = shapeWith('', { box: [x, y, 40, 30] }, page)
  shapeFields.fill.set(shape, solidFillFromRgb(200, 220, 240))
  transformFields.rot.set(shape, rot)
  return shape
}

/**
 * Adds to the selection and deselects nothing. Tests that go on to another drawing therefore click
 * an empty place first, unless they want both selected.
 */
function select(...drawings: readonly GraphicObjectBase[]): void {
  for (const drawing of drawings) selectDrawing(page.controller, drawing, 0)
}

/**
 * Rounds to hundredths of a millimetre, so that small floating-point errors don't break exact
 * comparisons. The values are those of the frame before rotation.
 */
const frameOf = ({ x, y, extX, extY }: GraphicObjectBase): readonly number[] =>
  [x, y, extX, extY].map(length => Math.round(length * 100) / 100)

describe('resizing', () => {
  // A side handle takes only the movement across its side: [50, 25] to [62, 90] adds 12 to the
  // width of 40, and the 65 downwards are ignored. Dragging the left side from 10 to 60 passes the
  // right side at 50, so the frame then spans 50 to 60. A side dropped exactly on the opposite one
  // leaves a width of 1 instead of 0.
  test.each([
    ['a side', [50, 25], [62, 90], [10, 10, 52, 30]],
    ['a corner', [10, 10], [20, 5], [20, 5, 30, 35]],
    ['a side past the other one', [10, 25], [60, 25], [50, 10, 10, 30]],
    ['a side onto the other one', [50, 25], [10, 25], [10, 10, 1, 30]],
  ] as const)('resizes a drawing by dragging %s', (_handle, from, to, frame) => {
    const shape = box(10, 10)
    page.fill([shape])
    select(shape)
    mouse.drag(from, to)
    expect(frameOf(shape)).toEqual(frame)
    // A whole drag makes one history point, however many steps the pointer takes, so a single undo
    // restores the frame.
    expect(page.history.points).toHaveLength(1)
    page.undo()
    expect(frameOf(shape)).toEqual([10, 10, 40, 30])
  })

  test('corners keep the proportions with Shift or if they are locked, but sides do not', () => {
    const [plain, picture] = [box(10, 10), box(10, 100)]
    page.fill([plain, picture])
    setLock(picture, 'noChangeAspect', true)
    select(plain)
    // The corner moves by 40 and 30, which doubles both lengths and so already fits the
    // proportions of 4 to 3.
    new Hand(page, { shift: true }).drag([50, 40], [90, 70])
    expect(frameOf(plain)).toEqual([10, 10, 80, 60])
    // The click selects the picture. Its corner at [50, 130] can be dragged only after that,
    // because handles belong to selected drawings.
    mouse.click([30, 115])
    mouse.drag([50, 130], [70, 145])
    expect(frameOf(picture)).toEqual([10, 100, 60, 45])
    // The picture is now 60 by 45, so the middle of its right side is at 100 + 22.5. Dragging it
    // by 20 changes the width alone, in spite of the lock.
    mouse.drag([70, 122.5], [90, 122.5])
    expect(frameOf(picture)).toEqual([10, 100, 80, 45])
  })

  test('resizes other selected drawings in proportion, depending on their rotation', () => {
    const [leader, upright, lying] = [box(10, 10), box(70, 10), box(100, 100, Math.PI / 2)]
    page.fill([leader, upright, lying])
    select(leader, upright, lying)
    // The width of the leader grows from 40 to 60, a factor of 1.5 that the others take over. In
    // the shape rotated by 90° the upper middle handle points right, so its height grows from 30
    // to 45 while its width stays 40.
    mouse.drag([50, 25], [70, 25])
    expect([leader, upright].map(frameOf)).toEqual([
      [10, 10, 60, 30],
      [70, 10, 60, 30],
    ])
    // The left side of the rotated shape stays at its position on the page.
    expect([lying.extX, lying.extY, Math.round(lying.bounds.left)]).toEqual([40, 45, 105])
  })

  test('locked drawings have no handles for the locked changes', () => {
    const shape = box(10, 10)
    page.fill([shape])
    setLock(shape, 'noResize', true)
    setLock(shape, 'noRot', true)
    select(shape)
    // The first point is 1 mm outside the lower right corner, the second about 8 mm above the
    // frame, where the rotation handle would be. In cursor mode startHandleGesture() doesn't look
    // at locks, so locked handles must already be missing when the frame is searched.
    expect([mouse.cursorAt([51, 41]), mouse.cursorAt([30, 2])]).toEqual(['move', undefined])
  })
})

test('the rotation handle rotates all selected drawings and snaps to right angles', () => {
  const [first, second] = [box(50, 50), box(120, 120, 1)]
  page.fill([first, second])
  select(first, second)
  // The handle is 30 pixels above the frame.
  const handle = 50 - (30 * 25.4) / 96
  // The middle of the first shape is at [70, 65], so the pointer ends about 1.4° past the
  // direction to the right and the turn snaps to 90°. The second shape gets the same turn added to
  // its own angle and doesn't snap itself.
  mouse.drag([70, handle], [110, 66])
  expect(first.rot).toBeCloseTo(Math.PI / 2)
  expect(second.rot).toBeCloseTo(1 + Math.PI / 2)
  expect(page.heard).toContain('turn 2')
})

test('dragging an adjustment handle changes the shape', () => {
  const shape = shapeWith('', { preset: 'roundRect', box: [10, 10, 60, 60] }, page)
  page.fill([shape])
  select(shape)
  // The handle ends 18 mm from the left side of a shape 60 mm wide, and 18 / 60 of 100000 is
  // 30000. The precision of -1 allows a difference of less than 5.
  mouse.drag([20, 10], [28, 10])
  expect(Number(shape.getGeometry()?.adjustments?.[0]?.value)).toBeCloseTo(30_000, -1)
  // Starts where the previous drag left the handle. The pointer goes beyond the right side at 70,
  // but the value stops at 50000, half of the width.
  mouse.drag([28, 10], [90, 10])
  expect(shape.getGeometry()?.adjustments?.[0]?.value).toBe('50000')
})

test('a finger resizes a text box of one line at its corner, moves it in the middle and edits its text with a tap', () => {
  const pixel = millimetresPerPixel
  const line = shapeWith('Some words', { box: [20, 20, 60, 13 * pixel] }, page)
  page.fill([line])
  select(line)
  setHitDistances(pixel, true)
  const finger = new Hand(page, { isFinger: true })
  // A function, because the corner has to be read again after the box was resized or moved.
  const insideCorner = (): readonly [number, number] => [line.x + line.extX - 2 * pixel, line.y + line.extY - 2 * pixel]
  const [x, y] = insideCorner()
  // The finger presses 2 pixels inside the corner, yet the box grows by exactly 10 and 5. The
  // offset between press and handle is kept during the drag, so the corner doesn't jump to the
  // finger.
  finger.drag([x, y], [x + 10, y + 5])
  expect([line.x, line.y, line.extX, line.extY]).toEqual(
    [20, 20, 70, 13 * pixel + 5].map(length => expect.closeTo(length)),
  )
  page.undo()
  // The press is halfway along the box and 6 pixels below its upper side, of 13. Here the finger
  // has to move the box although the handles are close.
  finger.drag([50, 20 + 6 * pixel], [60, 40 + 6 * pixel])
  expect([line.x, line.y, line.extX, line.extY]).toEqual([30, 40, 60, 13 * pixel].map(length => expect.closeTo(length)))
  // The same place that resized the box when dragged starts text editing when tapped.
  finger.click(insideCorner())
  expect(getTextTargetDrawing(page.controller)).toBe(line)
})

test('the rotation handle is drawn where it can be pressed, even before the first press', () => {
  const shape = box(50, 50)
  page.fill([shape])
  select(shape)
  // The page is shown at half a pixel per millimetre.
  const area = { left: 0, top: 0, right: 100, bottom: 100, width: 200, height: 200 }
  const drawer = new TrackDrawer(new OverlayCanvas(platform.createCanvas(100, 100)), () => area)
  const drawn = vi.spyOn(drawer, 'drawFrame')
  // Drawing comes before setHitDistances(), as on a page that nobody has pressed yet. The call
  // below then sets the distances for this scale, 2 mm per pixel, and the drawn handle has to
  // match them.
  drawOverlay(page.controller, drawer, 0)
  const { rotationHandle } = drawn.mock.lastCall![1]
  setHitDistances(2, false)
  // The position is relative to the shape: 20 is half of its width, and a negative y is above its
  // upper side.
  expect(rotationHandle).toMatchObject({ x: 20, y: -hitDistances.rotationHandle })
})

test('a finger in the middle of a star moves it, and on its adjustment handle changes the shape', () => {
  const star = shapeWith('', { preset: 'star5', box: [50, 50, 30, 30] }, page)
  page.fill([star])
  select(star)
  setHitDistances(millimetresPerPixel, true)
  const finger = new Hand(page, { isFinger: true })
  // The press is exactly in the middle of the star. It must move the star by 10 and 5 rather than
  // catch an adjustment handle nearby.
  finger.drag([65, 65], [75, 70])
  expect([frameOf(star), page.heard]).toEqual([[60, 55, 30, 30], expect.arrayContaining(['move 1'])])
  // The middle of the star is now at [75, 70], so this press is 5 mm above it.
  finger.drag([75, 65], [75, 60])
  expect(page.heard).toContain('resize 1')
})

describe('a tap on a handle', () => {
  let finger: Hand

  beforeEach(() => {
    setHitDistances(millimetresPerPixel, true)
    finger = new Hand(page, { isFinger: true })
  })

  test('selects the drawing below the handle, but a drag from there resizes', () => {
    const [above, below] = [box(10, 10), box(10, 41)]
    page.fill([above, below])
    select(above)
    // The point is 3 mm below the lower middle handle of the selected shape and already on the
    // other one, which starts at 41. Without a movement the press counts for the drawing there.
    finger.click([30, 43])
    expect(getSelectedDrawings(page.controller)).toEqual([below])
    // Now the lower shape is selected, and the press is 2 mm above its upper middle handle, on the
    // other shape. The handle wins: the upper side goes from 41 to 51 and the height from 30 to
    // 20.
    finger.drag([30, 39], [30, 49])
    expect([frameOf(above), frameOf(below)]).toEqual([
      [10, 10, 40, 30],
      [10, 51, 40, 20],
    ])
  })

  test('beside all drawings keeps the selection', () => {
    const shape = box(50, 50)
    page.fill([shape])
    select(shape)
    finger.click([70, 50 - hitDistances.rotationHandle])
    // The controller must be idle again, because the press on the handle had begun a drag that the
    // tap has to end.
    expect([getSelectedDrawings(page.controller), page.controller.isIdle]).toEqual([[shape], true])
    expect(getTextTargetDrawing(page.controller)).toBeUndefined()
  })

  test('places the cursor in the edited text, and several quick taps select words and paragraphs', () => {
    const shape = shapeWith('First words', { box: [10, 10, 60, 30] }, page)
    page.fill([shape])
    const onText = [14, 25] as const
    // These two taps bring the text into editing, so that the counted taps below act on the text
    // and not on the shape.
    finger.click(onText)
    finger.click(onText)
    const selectedAfter = (taps: number): string | undefined => {
      finger.click(onText, taps)
      return getSelectedText(shape.textContent!)
    }
    // The calls run in this order on the same text. A selected paragraph includes its line break.
    expect([1, 2, 3].map(selectedAfter)).toEqual(['', 'First', 'First words\r\n'])
  })
})

test('several drawings stay selected when a finger is held on the text or the edge of one of them', () => {
  const shapes = [10, 80].map(y => shapeWith('First words', { box: [10, y, 60, 30] }, page))
  page.fill(shapes)
  select(...shapes)
  new Hand(page, { isResting: true }).click([14, 25], 2)
  new Hand(page, { isFinger: true, isResting: true }).click([10, 15])
  expect([getSelectedDrawings(page.controller), getTextTargetDrawing(page.controller)]).toEqual([shapes, undefined])
  // The same place without resting is a tap, which reduces the selection to the shape below the
  // finger. This shows that it was the holding that kept both selected.
  new Hand(page, { isFinger: true }).click([10, 15])
  expect(getSelectedDrawings(page.controller)).toEqual([shapes[0]])
})

test('a selected shape or group stays selected as a whole when a finger is held on it', () => {
  const shape = shapeWith('First words', { box: [10, 10, 60, 30] }, page)
  const group = placedGroup({ x: 10, y: 80, width: 60, height: 30 })
  addToGroup(group, shapeWith('Second words', { box: [0, 0, 60, 30] }, page))
  page.fill([shape, group])
  for (const [drawing, point] of [
    [shape, [14, 25]],
    [group, [14, 95]],
  ] as const) {
    // Replaces the selection, unlike select() above. In the second round only the group may be
    // selected.
    page.select(drawing)
    new Hand(page, { isFinger: true, isResting: true }).click(point)
    expect([getSelectedDrawings(page.controller), getTextTargetDrawing(page.controller)]).toEqual([
      [drawing],
      undefined,
    ])
  }
})

describe('connectors', () => {
  // Ties the start to site 3 of one drawing and the end to site 1 of another. Only the ids and
  // site indexes are stored, so the line stays at its initial place until a change of one of the
  // drawings takes it along.
  function tied(preset: string, start: GraphicObjectBase, end: GraphicObjectBase): CConnectorShape {
    const line = createShape(preset, { x: 0, y: 0, width: 10, height: 10 }, page.colorContext)
    if (!(line instanceof CConnectorShape)) throw new Error(`${preset} is no connector`)
    const ties = new CConnectionProps({ stCxnId: start.id, stCxnIdx: 3, endCxnId: end.id, endCxnIdx: 1 })
    nonVisualFields.cNvCxnSpPr.put(line, ties)
    return line
  }

  // Maps the local corners through the transform, so that start and end keep their order even if
  // the connector is flipped or rotated.
  const endsOf = ({ transform, extX, extY }: GraphicObjectBase): readonly number[] => [
    transform.mapX(0, 0),
    transform.mapY(0, 0),
    transform.mapX(extX, extY),
    transform.mapY(extX, extY),
  ]

  // A missing site gives NaN. Comparisons with NaN fail, so the test can't pass without a site.
  const siteOf = (drawing: GraphicObjectBase, index: number): readonly number[] => {
    const { x = NaN, y = NaN } = drawing.calculatedGeometry?.connectionSites[index] ?? {}
    return [drawing.transform.mapX(x, y), drawing.transform.mapY(x, y)]
  }

  test('follow the shapes that they are attached to through random changes', () => {
    // The fixed seed repeats the same sequence of changes in each run, and the round number in the
    // message tells where a failure began.
    const random = new Random(5)
    const [one, other] = [box(20, 20), box(120, 120)]
    const lines = ['line', 'bentConnector3', 'curvedConnector3'].map(preset => tied(preset, one, other))
    page.fill([one, other, ...lines])
    for (let round = 0; round < 30; round++) {
      mouse.click([195, 199])
      const drawing = random.pick(one, other)
      select(drawing)
      const { transform, extX, extY } = drawing
      // A drag from the middle moves the shape, one from the lower right corner resizes it. The
      // point is mapped through the current transform, because earlier rounds may have moved,
      // resized or flipped the shape.
      const [px, py] = random.pick([extX / 2, extY / 2], [extX, extY])
      const from = [transform.mapX(px, py), transform.mapY(px, py)] as const
      mouse.drag(from, [from[0] + random.next() * 40 - 20, from[1] + random.next() * 40 - 20])
      for (const line of lines) {
        const expected = [...siteOf(one, 3), ...siteOf(other, 1)]
        endsOf(line).forEach((coordinate, i) =>
          expect(Math.abs(coordinate - (expected[i] ?? NaN)), `${round}`).toBeLessThan(0.01),
        )
      }
    }
    const after = lines.map(endsOf)
    // Undoing everything and redoing it has to bring the connectors back to the same ends, so
    // their changes must be in the history too.
    while (page.history.canUndo()) page.undo()
    while (page.history.canRedo()) page.redo()
    expect(lines.map(endsOf)).toEqual(after)
  })

  test('keep their manually adjusted route if both shapes move together', () => {
    const [one, other] = [box(20, 20), box(120, 120)]
    const line = tied('bentConnector3', one, other)
    page.fill([one, other, line])
    select(one)
    // Brings the line from its initial place to the sites, so that the ends measured below are
    // those of an attached line.
    moveSelectionBy(page.controller, 1, 0)
    const geometry = new GeometryBuilder(line.getGeometry()).setAdjValue('adj1', '70000').build()
    shapeFields.geometry.set(line, geometry)
    const ends = endsOf(line)
    // The first shape is still selected, so both move by 5 and 7. The line is shifted as a whole
    // and its adjustment of 70000 must remain.
    select(other)
    moveSelectionBy(page.controller, 5, 7)
    expect(line.getGeometry()?.adjustments).toEqual(geometry.adjustments)
    // Even indexes are x coordinates and shift by 5, odd ones are y coordinates and shift by 7.
    expect(endsOf(line)).toEqual(ends.map((coordinate, i) => expect.closeTo(coordinate + (i % 2 === 0 ? 5 : 7))))
  })

  test('leave a shape outwards even if it is flipped and rotated', () => {
    const [wave, other] = [shapeWith('', { preset: 'wave', box: [60, 60, 40, 30] }, page), box(140, 140)]
    transformFields.flipH.set(wave, true)
    transformFields.rot.set(wave, Math.PI / 2)
    page.fill([wave, other])
    // The expected list also fixes the number of sites at four. A shape without calculated
    // geometry would give undefined and fail.
    const outwards = wave.calculatedGeometry?.connectionSites.map((_, index) => {
      const info = getSiteInfo({ drawing: wave, index }, wave, new Matrix2D())
      return info?.dir
    })
    expect(outwards).toEqual([0, 1, 2, 3])
  })

  test('are detached when dragged away, and attached where they are dropped', () => {
    const [one, other] = [box(20, 20), box(120, 120)]
    const line = tied('line', one, other)
    page.fill([one, other, line])
    select(one)
    moveSelectionBy(page.controller, 5, 0)
    const [startX = 0, startY = 0] = endsOf(line)
    mouse.click([195, 5])
    select(line)
    // The upper side of the other shape is at 120 and its middle at 140, so the end is dropped 0.5
    // mm from site 0 and snaps to it.
    mouse.drag([startX, startY], [140, 120.5])
    const { stCxnId, stCxnIdx } = line.props.nonVisual.cNvCxnSpPr
    expect([stCxnId, stCxnIdx]).toEqual([other.id, 0])
    // Moves the line alone. Both ends are now tied to a shape that stays behind, so both ties are
    // dropped.
    moveSelectionBy(page.controller, 10, 10)
    expect(line.props.nonVisual.cNvCxnSpPr.isEqual(new CConnectionProps())).toBe(true)
  })

  test.each([
    ['moved', () => moveSelectionBy(page.controller, 5, 0)],
    [
      'placed',
      () => {
        // After grouping, the first selected drawing is the group. Both cases shift it by 5, once
        // as a move and once through its properties.
        const { x, y } = page.controller.selectedDrawings[0]!
        const moved = Object.assign(new zyl_CShapeProperty(), { Position: { x: x + 5, y } })
        applyDrawingProps(page.controller, moved)
      },
    ],
  ])('in a %s group stay attached only to shapes in the group', (_name, move) => {
    const [one, other] = [box(20, 20), box(120, 120)]
    const line = tied('line', one, other)
    page.fill([one, other, line])
    select(one)
    selectDrawing(page.controller, line, 0)
    groupSelection(page.controller)
    move()
    // The tie to the shape outside the group is gone, while the one to its neighbour in the group
    // remains.
    expect(line.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ stCxnId: one.id, stCxnIdx: 3 })
    const ends = endsOf(line)
    // Deselects the group, so that only the outside shape moves and a remaining tie would show in
    // the ends of the line.
    mouse.click([195, 199])
    select(other)
    moveSelectionBy(page.controller, 20, 20)
    expect(endsOf(line)).toEqual(ends)
  })
})

test('dragging handles of drawings without a size never produces invalid numbers', () => {
  const flat = box(60, 60)
  transformFields.extX.set(flat, 0)
  transformFields.extY.set(flat, 0)
  const group = placedGroup({ x: 100, y: 100, width: 30, height: 20 })
  addToGroup(group, box(0, 0))
  // A group scales its content by the ratio of its size to these inner lengths, so zero and NaN
  // test divisions that have no useful result.
  transformFields.chExtX.set(group, 0)
  transformFields.chExtY.set(group, Number.NaN)
  const lost = new CPictureShape()
  page.fill([flat, group, lost])
  for (const drawing of page.drawings) {
    for (const { index } of getFrameHandles(drawing)) {
      mouse.click([195, 199])
      select(drawing)
      // The handles are read again for each index, because the previous drags may have changed the
      // frame. If the handle no longer exists, the drag starts at the upper left corner.
      const { x, y } = getFrameHandles(drawing).find(handle => handle.index === index) ?? { x: 0, y: 0 }
      const { transform } = drawing
      const from = [transform.mapX(x, y), transform.mapY(x, y)] as const
      mouse.drag(from, [from[0] + 30, from[1] + 17])
      mouse.drag([from[0] + 30, from[1] + 17], from)
    }
    // A missing rotation counts as 0, because Number.isFinite() returns false for undefined.
    const { offX, offY, extX, extY, rot = 0 } = drawing.props.spPr.xfrm
    const { a, b, c, d, e, f } = drawing.transform
    expect([offX, offY, extX, extY, rot, a, b, c, d, e, f].every(Number.isFinite)).toBe(true)
  }
})
