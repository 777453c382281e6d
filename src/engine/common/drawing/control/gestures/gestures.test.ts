/*
 * Checks what presses, drags and taps do to drawings, groups and text on a plain page, mostly by
 * comparing the selection and the positions afterwards. Simulated hands send the input through the
 * page, as a mouse or as a finger, since the two differ in reach and in when text editing starts.
 * The page and both hands are created anew for each test, so that no selection or undo step
 * carries over. Coordinates are in mm, and most expected numbers follow from boxes of 40 by 30 mm.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { isSelectionEmpty } from '../../../../word/blocks/container-selection'
import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { millimetresPerPixel } from '../../../base/constants/units'
import { resetEngine } from '../../../base/reset-engine'
import { noFill, solidFillFromRgb } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { hitDistances, setHitDistances } from '../../geometry/hit-distances'
import { presetGeometry } from '../../geometry/preset-geometries'
import { setLock } from '../../objects/drawing-locks'
import { drawingFields, shapeFields, transformFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CPictureShape } from '../../objects/picture/picture-shape'
import type { Shape } from '../../objects/shape/shape'
import type { CShapeGroup } from '../../objects/shape/shape-group'
import { bytesOf, setShapeText, shapeWith, textOf } from '../../objects/shape/shapes.test-model'
import { moveSelectionBy } from './committed-moves'
import { cancelGesture } from '../controller'
import { buildGroup } from '../commands/grouping'
import { Hand, PlainPage } from '../plain-page.test-model'
import { getSelectedDrawings } from '../selection/selection'
import { CTrackGuideState } from '../states/guide'
import { CMarqueeSelectState } from '../states/marquee'
import { typeText } from '../text/text-commands'
import { getEditedText, getTextTargetDrawing } from '../text/text-target'
import { getTouchAnswers, takesFinger } from './touch-answers'
import { CGuideTrack } from '../tracks/guide'

let page: PlainPage
let mouse: Hand
let finger: Hand

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  // The hands are bound to the page, so they have to be created again after it.
  mouse = new Hand(page)
  finger = new Hand(page, { isFinger: true })
})

/** Creates a shape, 40 mm wide and 30 mm high, whose upper left corner is at the given position. */
function box(x: number, y: number, text = ''): Shape {
  const shape = shapeWith(text, { box: [x, y, 40, 30] }, page)
  // With a fill, the whole box can be pressed even without text. The red value of 200 is expected
  // again in the test of group colours.
  shapeFields.fill.set(shape, solidFillFromRgb(200, 220, 240))
  return shape
}

/**
 * Rounds to hundredths of a millimetre, so that floating-point errors don't fail the comparisons.
 */
const placeOf = ({ x, y }: GraphicObjectBase): readonly number[] => [x, y].map(length => Math.round(length * 100) / 100)
const selected = (): readonly GraphicObjectBase[] => getSelectedDrawings(page.controller)

describe('pressing', () => {
  test('with the right button, keeps what is selected under the pointer, because the menu refers to it', () => {
    const boxes = [box(10, 10, 'one two'), box(60, 10, 'three'), box(110, 10)]
    const [first, second, third] = boxes as [Shape, Shape, Shape]
    page.fill(boxes)
    const right = new Hand(page, { button: 'right' })
    // The presses at y = 38 hit the boxes near their lower edge, away from the text in the middle,
    // so they select drawings instead of placing a caret.
    mouse.click([130, 38])
    new Hand(page, { shift: true }).click([80, 38])
    right.click([80, 25])
    // The second box was already part of the selection, so both stay selected, in the order in
    // which they were added. The first box below wasn't, and so replaces them.
    expect(selected()).toEqual([third, second])
    right.click([30, 38])
    expect(selected()).toEqual([first])
    right.click([30, 25])
    expect([selected(), getTextTargetDrawing(page.controller)]).toEqual([[first], undefined])
    mouse.click([30, 25], 3)
    const text = getEditedText(page.controller)!
    // The right button has to come first: it keeps the words selected by the triple click, whereas
    // the left click then reduces them to a caret.
    const isSelected = [right, mouse].map(hand => (hand.click([30, 25]), !isSelectionEmpty(text)))
    expect(isSelected).toEqual([true, false])
  })

  test('selects the topmost drawing, and clears the selection if no drawing is hit', () => {
    const [below, above] = [box(10, 10), box(30, 20)]
    page.fill([below, above])
    // The point (35, 25) lies in both boxes, and (15, 15) only in the lower one. A click that hits
    // nothing returns false.
    expect(mouse.click([35, 25])).toBe(true)
    expect(selected()).toEqual([above])
    expect(mouse.click([15, 15])).toBe(true)
    expect(selected()).toEqual([below])
    expect([above.selected, below.selected]).toEqual([false, true])
    expect(mouse.click([190, 190])).toBe(false)
    expect(selected()).toEqual([])
  })

  // Runs with and without text, because a plain click in the middle of text would place the caret
  // there instead of changing the selection.
  test.each(['', 'Some text'])(
    'adds drawings to the selection with Ctrl or Shift, and removes them with Ctrl: "%s"',
    text => {
      const [left, right] = [box(10, 10, text), box(60, 10, text)]
      page.fill([left, right])
      mouse.click([30, 25])
      new Hand(page, { shift: true }).click([80, 25])
      expect(selected()).toEqual([left, right])
      const withCtrl = new Hand(page, { ctrl: true })
      withCtrl.click([80, 25])
      expect(selected()).toEqual([left])
      withCtrl.click([30, 25])
      expect(selected()).toEqual([])
    },
  )

  test('a finger moves a thin shape by its middle, and the menu does not cover the rotation handle', () => {
    const stroke = box(10, 50)
    transformFields.extY.set(stroke, 0.5)
    page.fill([stroke])
    // The stroke reaches only from y = 50 to 50.5. If a handle took this press, the drag below
    // would change the height instead of moving the stroke by (10, 20).
    finger.click([30, 50.2])
    // The rotation handle lies this far above the upper edge, so the menu has to begin even
    // higher.
    expect(getTouchAnswers(page.controller).object!.top).toBeLessThan(50 - hitDistances.rotationHandle)
    finger.drag([30, 50.2], [40, 70.2])
    expect([...placeOf(stroke), stroke.extY]).toEqual([20, 70, 0.5])
  })

  test.each([true, false])(
    'a selected slanting line leaves the shapes beside it to fingers (connector: %s)',
    isConnector => {
      const [left, right] = [box(10, 10), box(100, 100)]
      const line = shapeWith('', { preset: isConnector ? 'lineWithArrow' : 'rect', box: [10, 10, 130, 120] }, page)
      // A line can also be an ordinary shape with the outline of a line, and has to behave like a
      // connector.
      if (!isConnector) shapeFields.geometry.set(line, presetGeometry('line'))
      page.fill([left, right, line])
      // The line runs from (10, 10) to (140, 130), so its middle is at (75, 70), where neither box
      // lies.
      finger.click([75, 70])
      expect(selected()).toEqual([line])
      finger.drag([75, 70], [85, 70])
      expect([left, right, line].map(({ x }) => x)).toEqual([10, 100, 20])
      // This point is inside the frame of the selected line, which now starts at x = 20, but more
      // than 11 mm from the line itself. The box below it gets the tap.
      finger.click([30, 35])
      expect(selected()).toEqual([left])
    },
  )

  test.each([
    // what is under the finger        height  x   y      hit
    ['a small shape beside its connector', 6, 30, 13, 'shape'],
    ['the connector at a small shape', 6, 30, 15.5, 'line'],
    ['the connector outside the shape', 6, 32, 20, 'line'],
    ['a large shape near a line on it', 80, 32, 50, 'line'],
    ['a large shape far from the line on it', 80, 40, 50, 'shape'],
  ])('a finger near a line selects the line or the shape below it: %s', (_what, height, x, y, hit) => {
    setHitDistances(millimetresPerPixel, true)
    const shape = box(10, 10)
    transformFields.extY.set(shape, height)
    // The line runs down from (30, 16) to (30, 66). With a height of 6, the shape ends exactly
    // where the line begins, while with a height of 80 it lies behind the whole line.
    const line = shapeWith('', { preset: 'lineWithArrow', box: [30, 16, 0, 50] }, page)
    page.fill([shape, line])
    // The second round first selects the line by a tap near its lower end. Its handles must not
    // change which drawing the tap hits.
    for (const isLineSelected of [false, true]) {
      if (isLineSelected) finger.click([30, 64])
      finger.click([x, y])
      expect(selected()).toEqual([hit === 'line' ? line : shape])
    }
  })

  test.each(['alone', 'in a group'])('taps on text that extends beyond its shape edit the text (shape %s)', context => {
    const [back, other] = [box(10, 60), box(150, 150)]
    const shape = box(10, 10, 'Line\n'.repeat(20))
    // The other shape behind lies under the tapped text, so the tap would find it if only the
    // frame of the upper shape counted.
    page.fill(context === 'alone' ? [back, shape] : [back, buildGroup([shape, other])!])
    // The shape ends at y = 40, so this point is 30 mm below it and hits only the overflowing
    // text.
    const onText = [14, 70] as const
    // In a group, the taps select the group, then the member, then start editing its text. Alone,
    // the shape needs only two, and the third must leave the text active.
    for (let i = 0; i < 3; i++) finger.click(onText)
    expect(getTextTargetDrawing(page.controller)).toBe(shape)
  })

  test('a press passes through a box without text, fill and line, unless it is selected', () => {
    // The box covers the lower shape completely, so without passing through it no press could
    // reach the text.
    const [below, above] = [box(10, 10, 'Some text'), shapeWith('', { box: [0, 0, 80, 60] }, page)]
    shapeFields.fill.set(above, noFill())
    shapeFields.ln.set(above, new CLineSpec({ fill: noFill() }))
    page.fill([below, above])
    const onText = [30, 25] as const
    for (let i = 0; i < 2; i++) finger.click(onText)
    expect(getTextTargetDrawing(page.controller)).toBe(below)
    // Only 1 mm from the lower edge, the box can be selected although it is invisible.
    finger.click([70, 59])
    expect(selected()).toEqual([above])
    // The same point that reached the lower shape before now drags the selected box by (10, 10),
    // and the lower shape stays.
    finger.drag(onText, [40, 35])
    expect([below, above].map(placeOf)).toEqual([
      [10, 10],
      [10, 10],
    ])
    // With a letter in it, the box can be seen.
    typeText(page.controller, 'x', 0)
    // Clears the selection first, because a selected box would take the press even without a
    // letter. The centre is computed from the current frame, not from the initial numbers.
    finger.click([190, 190])
    const [x, y] = [above.x + above.extX / 2, above.y + above.extY / 2]
    finger.click([x, y])
    expect(selected()).toEqual([above])
  })

  test('an empty text box on a larger shape can be pressed again', () => {
    const [below, above] = [box(10, 10), shapeWith('', { box: [15, 15, 30, 20] }, page)]
    shapeFields.fill.set(above, noFill())
    shapeFields.ln.set(above, new CLineSpec({ fill: noFill() }))
    // Two things differ from the box in the test before: it is smaller than the shape below it,
    // and it is given a text, though an empty one.
    setShapeText(above, '')
    page.fill([below, above])
    for (const hand of [finger, mouse]) {
      // Deselects the box, so that the next press has to find it by itself.
      hand.click([190, 190])
      hand.click([30, 25])
      expect(selected()).toEqual([above])
    }
  })

  test('asking for the cursor changes nothing', () => {
    const shape = box(10, 10, 'Text')
    page.fill([shape])
    // The box isn't selected, so a point near its corner offers moving and not resizing.
    expect([mouse.cursorAt([12, 12]), mouse.cursorAt([30, 25]), mouse.cursorAt([150, 150])]).toEqual([
      'move',
      'text',
      undefined,
    ])
    // No selection, no changed event mode and no notification may result from the question.
    expect([selected(), page.controller.eventMode, page.heard]).toEqual([[], 0, []])
  })

  test('ignores locked drawings', () => {
    const shape = box(10, 10)
    page.fill([shape])
    setLock(shape, 'noSelect', true)
    expect(mouse.click([30, 25])).toBe(false)
  })
})

describe('moving', () => {
  test('a drag is one undo step, and undo selects the drawing again', () => {
    const shape = box(10, 10)
    page.fill([shape])
    // The distance is (31, 27), which takes the corner from (10, 10) to (41, 37).
    mouse.drag([20, 20], [51, 47])
    expect(placeOf(shape)).toEqual([41, 37])
    expect(page.history.points).toHaveLength(1)
    // Clears the selection, so that the undo has to restore it along with the position.
    mouse.click([190, 190])
    page.undo()
    expect([placeOf(shape), selected()]).toEqual([[10, 10], [shape]])
    page.redo()
    expect(placeOf(shape)).toEqual([41, 37])
  })

  test('tiny moves do not move a drawing', () => {
    const shape = box(10, 10)
    page.fill([shape])
    // The finger moves 2 mm and the mouse about 0.6 mm. Both stay below their thresholds, so not
    // even an empty undo step may appear.
    finger.drag([20, 20], [22, 20])
    mouse.drag([20, 20], [20.5, 20.3])
    expect([placeOf(shape), page.history.points.length]).toEqual([[10, 10], 0])
  })

  test('a drag moves all selected drawings that are not locked, and a click selects only one', () => {
    const [left, middle, right] = [box(10, 10), box(60, 10), box(110, 10)]
    page.fill([left, middle, right])
    setLock(right, 'noMove', true)
    mouse.click([30, 25])
    const withShift = new Hand(page, { shift: true })
    withShift.click([80, 25])
    withShift.click([130, 25])
    // Moves by (7, 37). The locked box stays in place but remains selected, hence the count of
    // three below.
    mouse.drag([30, 25], [37, 62])
    expect([left, middle, right].map(placeOf)).toEqual([
      [17, 47],
      [67, 47],
      [110, 10],
    ])
    expect(selected()).toHaveLength(3)
    mouse.click([80, 60])
    expect(selected()).toEqual([middle])
  })

  test('a drawing snaps to the edges of others and stays on its sheet', () => {
    const [fixed, moved] = [box(100, 100), box(10, 10)]
    page.fill([fixed, moved])
    // The distance of (89, 50) would put the left edge at 99. That is 1 mm from the left edge of
    // the fixed box, so it snaps to 100.
    mouse.drag([20, 20], [109, 70])
    expect(placeOf(moved)).toEqual([100, 60])
    // Without a size, the page acts as a sheet whose edges stop drawings. The drag would lead to
    // (-60, -7) and ends at (0, 0).
    page.size = undefined
    mouse.drag([110, 70], [-50, 3])
    expect(placeOf(moved)).toEqual([0, 0])
    moveSelectionBy(page.controller, 3, 2)
    moveSelectionBy(page.controller, -5, 0)
    expect(placeOf(moved)).toEqual([0, 2])
    // Resizing also stops at the edge of the sheet, and keeps the proportions if they are locked.
    const sizeOf = (): readonly number[] => [moved.x, moved.y, moved.extX, moved.extY].map(Math.round)
    // Drags the upper left corner. The left edge is already at 0, so the width stays 40, while the
    // top moves up by 2 and the height grows to 32.
    mouse.drag([0, 2], [-30, -10])
    expect(sizeOf()).toEqual([0, 0, 40, 32])
    moveSelectionBy(page.controller, 20, 4)
    setLock(moved, 'noChangeAspect', true)
    // The top can rise by only 4 mm, which gives a height of 36. The proportion of 40 to 32 then
    // makes the width 45, and the right edge stays at 60, so x becomes 15.
    mouse.drag([20, 4], [-30, -10])
    expect(sizeOf()).toEqual([15, 0, 45, 36])
    // On a sheet from right to left, the columns begin at the right edge.
    page.rightEdge = 70
    // The right edge would reach 110, but stops at 70, so x is 70 - 45 = 25.
    moveSelectionBy(page.controller, 50, 10)
    expect(sizeOf()).toEqual([25, 10, 45, 36])
    moveSelectionBy(page.controller, -5, 0)
    // Drags the handle in the middle of the right side. The width stops at 50, and the height
    // stays the same despite the locked proportions, unlike at a corner.
    mouse.drag([65, 28], [90, 28])
    expect(sizeOf()).toEqual([20, 10, 50, 36])
  })

  test('a drawing does not move in read-only mode', () => {
    const shape = box(10, 10)
    page.fill([shape])
    page.canEdit = false
    mouse.drag([20, 20], [50, 50])
    // Selecting still works without the right to edit, and the refused drag must not leave a
    // gesture running.
    expect([placeOf(shape), selected(), page.controller.isIdle]).toEqual([[10, 10], [shape], true])
  })
})

describe('groups', () => {
  let first: Shape
  let second: Shape
  let group: CShapeGroup

  beforeEach(() => {
    first = box(10, 10)
    second = box(70, 60, 'Inside')
    page.fill([first, second])
    group = buildGroup([first, second])!
    // The members were put on the page before they were grouped. The list is emptied so that they
    // exist only inside the group, not also beside it.
    page.drawings.length = 0
    page.fill([group])
  })

  test('the first click selects the group, the second one a member, which can then be dragged alone', () => {
    mouse.click([20, 20])
    expect(selected()).toEqual([group])
    mouse.click([20, 20])
    expect([page.controller.activeGroup, selected()]).toEqual([group, [first]])
    mouse.drag([20, 20], [26, 33])
    const { transform } = first
    // Positions are read through the transform, which maps the member's own origin to the page, so
    // they can be compared with page coordinates.
    expect([transform.mapX(0, 0), transform.mapY(0, 0)].map(Math.round)).toEqual([16, 23])
    expect([second.transform.mapX(0, 0), second.transform.mapY(0, 0)].map(Math.round)).toEqual([70, 60])
    // The group's box has adapted to its members.
    expect(placeOf(group)).toEqual([16, 23])
    page.undo()
    expect([placeOf(group), selected()]).toEqual([[10, 10], [first]])
  })

  test('shapes keep their colours when they are added to a group', () => {
    const [yellow, styled, empty] = [box(10, 100), shapeWith('', {}, page), shapeWith('', { preset: 'textRect' }, page)]
    // The brushes are read after this calculation. The test sets a fill only for the first shape;
    // the other two have to get theirs without one.
    buildGroup([yellow, styled, empty])!.recalculate()
    const { FILL_TYPE_SOLID, FILL_TYPE_NOFILL } = c_oZylFill
    expect([yellow, styled, empty].map(({ brush }) => [brush?.type, brush?.getRGBAColor().R])).toEqual([
      [FILL_TYPE_SOLID, 200],
      [FILL_TYPE_SOLID, 79],
      [FILL_TYPE_NOFILL, 0],
    ])
  })

  test('a click between the members does not enter the group', () => {
    mouse.click([20, 20])
    // The point is inside the group's box, which spans (10, 10) to (110, 90), but in neither
    // member.
    finger.click([90, 30])
    expect([page.controller.activeGroup, selected()]).toEqual([undefined, [group]])
  })
})

describe('text', () => {
  test('a mouse click places the caret at once, and dragging the frame moves the shape', () => {
    const shape = box(10, 10, 'Some text')
    page.fill([shape])
    mouse.click([30, 25])
    expect(getTextTargetDrawing(page.controller)).toBe(shape)
    // A drag that starts in the text selects characters, so the position must not change.
    mouse.drag([22, 25], [38, 25])
    expect(shape.textContent!.selection.isUsed).toBe(true)
    expect(placeOf(shape)).toEqual([10, 10])
    // Starts on the upper edge, away from the handles at the corner and in the middle. It moves
    // the shape by (11, 27) and ends the editing of its text.
    mouse.drag([18, 10], [29, 37])
    expect([placeOf(shape), getTextTargetDrawing(page.controller)]).toEqual([[21, 37], undefined])
  })

  test('the first tap selects a shape, the second one edits its text, and touches elsewhere scroll', () => {
    const shape = box(50, 50, 'Some text')
    page.fill([shape])
    // A touch that isn't taken is left to scrolling.
    const isTaken = (x: number, y: number): boolean => takesFinger(page.controller, { x, y, page: 0 }) !== undefined
    expect(isTaken(70, 65)).toBe(false)
    finger.click([70, 65])
    expect([selected(), getTextTargetDrawing(page.controller)]).toEqual([[shape], undefined])
    expect([isTaken(70, 65), isTaken(150, 150)]).toEqual([true, false])
    finger.click([70, 65])
    expect(getTextTargetDrawing(page.controller)).toBe(shape)
    // During editing, a touch inside the text scrolls again, but the handle at the lower right
    // corner is still taken.
    expect([isTaken(70, 65), isTaken(90, 80)]).toEqual([false, true])
    page.canEdit = false
    expect(isTaken(90, 80)).toBe(false)
  })

  test('a double click on an empty shape starts editing its text, which changes nothing until something is typed', () => {
    const [shape, other] = [box(10, 10), box(100, 100)]
    page.fill([shape, other])
    const before = bytesOf(page.drawings)
    // The undone drag leaves a step that can be redone. A new undo step would discard it, so redo
    // being available further down proves that starting to edit adds none.
    mouse.drag([120, 115], [130, 115])
    page.undo()
    mouse.click([30, 25])
    mouse.click([30, 25], 2)
    expect([getTextTargetDrawing(page.controller), textOf(shape)]).toEqual([shape, ''])
    expect([bytesOf(page.drawings), page.history.canUndo(), page.history.canRedo()]).toEqual([before, false, true])

    const type = (text: string) => typeText(page.controller, text, 0)
    // The second round types into the text again after an undo, which works only if the editing
    // has survived it.
    for (const words of ['A', 'Another']) {
      type(words)
      const after = bytesOf(page.drawings)
      expect([textOf(shape), shape.ownText]).toEqual([words, shape.textContent])
      page.undo()
      // The cursor stays in the text.
      expect([bytesOf(page.drawings), getTextTargetDrawing(page.controller)]).toEqual([before, shape])
      page.redo()
      expect([bytesOf(page.drawings), textOf(shape)]).toEqual([after, words])
      // Returns to the empty shape, which the next round expects as its starting state.
      page.undo()
    }
  })
})

describe('on slides', () => {
  test.each([
    [
      [5, 5],
      [52, 42],
    ],
    [
      [52, 42],
      [5, 5],
    ],
  ] as const)('a rectangle from %s to %s selects the drawings that are completely inside', (from, to) => {
    // The rectangle spans (5, 5) to (52, 42). The first box ends at (50, 40) and fits, while the
    // second reaches (70, 50) and is only touched.
    const [inside, partly] = [box(10, 10), box(30, 20)]
    page.fill([inside, partly])
    const { controller } = page
    // Sets the state directly instead of pressing, so the gesture starts as a selection rectangle
    // in either direction.
    const draw = (): void => {
      controller.setPointerState(new CMarqueeSelectState(controller, from[0], from[1]))
      mouse.move(to)
    }
    draw()
    mouse.release(to)
    expect([selected(), controller.selectionRect, controller.isIdle]).toEqual([[inside], undefined, true])
    // The second rectangle is cancelled, which has to remove it and keep the selection made by the
    // first.
    draw()
    cancelGesture(controller)
    expect([selected(), controller.selectionRect]).toEqual([[inside], undefined])
  })

  test('a guide reports its position during a drag and keeps it afterwards', () => {
    const { controller } = page
    const raise = vi.fn<(...event: unknown[]) => void>()
    // The page gets a mock as its event target, so that the reports of the guide can be read.
    Object.assign(page, { events: { raise } })
    const guide = { isHorizontal: true, position: 20, setPosition: vi.fn<(position: number) => void>() }
    const drag = (y: number): void => {
      const track = new CGuideTrack(guide, { width: 200, height: 200 })
      controller.setPointerState(new CTrackGuideState(controller, track, 50, 20))
      mouse.move([70, y])
      mouse.release([70, y])
    }
    // The guide is released where it started, at 20, so nothing is reported or stored.
    drag(20)
    expect([raise.mock.calls, guide.setPosition.mock.calls]).toEqual([[], []])
    // Reports are rounded to tenths, while the guide keeps the exact value. Negative positions
    // don't go to the nearest tenth: -1.26 is reported as -1.2. Each drag reports once, although
    // it both moves and releases.
    for (const y of [12.349, 12.35, -1.26]) drag(y)
    expect(raise.mock.calls.map(([name, value]) => [name, value])).toEqual(
      [12.3, 12.4, -1.2].map(value => ['zyl_onTrackGuide', value]),
    )
    expect(guide.setPosition.mock.calls).toEqual([[12.349], [12.35], [-1.26]])
  })
})

test('dragging a picture without a position or a size causes no errors', () => {
  const [lost, flat] = [new CPictureShape(), box(20, 20)]
  page.fill([lost, flat])
  // A width of zero could turn a scale into a division by zero, so the position is checked for
  // finite numbers below.
  transformFields.extX.set(flat, 0)
  page.recalculate()
  drawingFields.deleted.set(lost, false)
  expect(() => mouse.drag([20, 30], [40, 40])).not.toThrow()
  expect([lost.x, flat.x].every(Number.isFinite)).toBe(true)
})
