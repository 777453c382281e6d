/*
 * Checks the editing of outline points in two ways. Most tests go through the user's path: edit()
 * puts a shape on a fresh page, selects it and turns on point editing, then a simulated hand
 * presses and drags, and points() reads the resulting outline back in page coordinates. The others
 * call the outline functions directly on preset geometry, in the shape's own coordinates. The page
 * and the mouse are shared variables that are rebuilt before each test, so edit() has to run
 * before points() has a drawing to read.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { resetEngine } from '../../../base/reset-engine'
import { CConnectionProps } from '../../format/non-visual-properties'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import { presetGeometry } from '../../geometry/preset-geometries'
import { setLock } from '../../objects/drawing-locks'
import { nonVisualFields, transformFields } from '../../objects/drawing-props'
import { createShape } from '../../objects/shape/shape-factory'
import { bytesOf, shapeWith } from '../../objects/shape/shapes.test-model'
import { pressDrawingKey } from './drawing-keys'
import { Hand, PlainPage } from '../plain-page.test-model'
import { editPoints } from './point-editing'
import { clearSelection, selectDrawing } from '../selection/selection'
import {
  findOnOutline,
  insertPoint,
  moveHandle,
  movePoint,
  outlineOf,
  pointsOf,
  removePoint,
  type EditedOutline,
} from '../tracks/edited-outline'

let page: PlainPage
let mouse: Hand

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  mouse = new Hand(page)
})

type Place = readonly [x: number, y: number]

/**
 * The box is x, y, width and height, so the default rectangle has its corners at (20, 20), (60,
 * 20), (60, 50) and (20, 50). Selecting comes before editPoints(), which refuses unless exactly
 * one shape is selected.
 */
function edit(preset: string, box: readonly [number, number, number, number] = [20, 20, 40, 30]) {
  const shape = shapeWith('', { box, preset }, page)
  page.fill([shape])
  selectDrawing(page.controller, shape, 0)
  expect(editPoints(page.controller)).toBe(true)
  return shape
}

/**
 * Adding 0 turns -0 into 0. Rounding -0.001 gives -0, which toEqual() treats as different from 0.
 */
const round = (value: number): number => Math.round(value * 100) / 100 + 0
/** Returns the points of a drawing's first path, in page coordinates. */
function points(drawing = page.drawings[0]!): readonly Place[] {
  // The outline is in the drawing's own coordinates, from 0 to extX and extY. The transform adds
  // position, rotation and flip, so results can be compared with pointer positions even after the
  // box has changed.
  const { transform, extX, extY } = drawing
  const [line] = outlineOf(drawing.getGeometry()!, extX, extY)[0]!.lines
  return pointsOf(line!).map(({ x, y }) => [round(transform.mapX(x, y)), round(transform.mapY(x, y))])
}
const press = (key: string): boolean =>
  pressDrawingKey(page.controller, { key, ctrlKey: false, shiftKey: false, metaKey: false })

test('a tap of a finger on a point selects it, and the points can still be edited', () => {
  const shape = edit('rect')
  new Hand(page, { isFinger: true }).click([20, 20])
  expect([page.controller.activeGeometry, page.controller.activePoint?.index]).toEqual([shape, 0])
})

test('moves, adds and removes points of a shape, each as one undo step', () => {
  const shape = edit('rect')
  const start = bytesOf(page.drawings)
  mouse.drag([20, 20], [10, 5])
  expect(points()).toEqual([
    [10, 5],
    [60, 20],
    [60, 50],
    [20, 50],
  ])
  // The box follows its points: the left edge moves from 20 to 10 and the top from 20 to 5, while
  // the right and bottom edges stay at 60 and 50. That leaves a size of 50 by 45.
  expect([shape.x, shape.y, shape.extX, shape.extY].map(round)).toEqual([10, 5, 50, 45])
  // (60, 35) is the middle of the right edge, away from both corners, so the press finds a place
  // for a new point. The drag inserts it and makes it the current point, which is why the next
  // Delete removes exactly this one.
  mouse.drag([60, 35], [80, 35])
  expect(points()).toEqual([
    [10, 5],
    [60, 20],
    [80, 35],
    [60, 50],
    [20, 50],
  ])
  press('Delete')
  expect(points()).toEqual([
    [10, 5],
    [60, 20],
    [60, 50],
    [20, 50],
  ])
  // If no point is selected, Delete doesn't remove the shape.
  press('Delete')
  expect([page.drawings, page.history.points.length, page.controller.activeGeometry]).toEqual([[shape], 3, shape])
  const end = bytesOf(page.drawings)
  for (let i = 0; i < 3; i++) page.undo()
  expect(bytesOf(page.drawings)).toBe(start)
  for (let i = 0; i < 3; i++) page.redo()
  expect(bytesOf(page.drawings)).toBe(end)
  press('Escape')
  expect([page.controller.activeGeometry, page.controller.selectedDrawings]).toEqual([undefined, [shape]])
})

test.each([
  ['rect', 0, false],
  ['ellipse', 1, false],
  ['star5', 4, true],
  ['heart', 2.5, true],
])('moving a point keeps the other points of a %s in place, rotated by %f and flipped: %s', (preset, rot, flipH) => {
  const shape = edit(preset)
  transformFields.rot.set(shape, rot)
  transformFields.flipH.set(shape, flipH)
  // Rotation and flip were written straight into the fields, so the page is recalculated before
  // points() reads the transform.
  page.recalculate()
  const before = points()
  const [moved, ...others] = before
  const to: Place = [moved![0] + 12, moved![1] - 7]
  mouse.drag(moved!, to)
  const [now, ...rest] = points()
  const near = (points: readonly Place[]) => points.map(point => point.map(value => expect.closeTo(value, 1)))
  // Moving a point changes the box, and with it the centre that the shape is rotated around.
  // Unless the position makes up for this, the untouched points would drift on the page.
  expect([[now], rest]).toEqual([near([to]), near(others)])
})

test('the handles of the pressed point bend the curves beside it', () => {
  edit('ellipse', [20, 20, 40, 40])
  const before = points()
  // Handles are offered only for the current point, so the left point has to be clicked before its
  // handle can be dragged.
  mouse.click([20, 40])
  // This is the handle of the curve to the top. Its control point is above the left point.
  const control = 40 - 20 * (4 / 3) * (Math.SQRT2 - 1)
  mouse.drag([20, control], [5, control])
  expect(points()).toEqual(before)
  // The curve now bulges to the left of its end points, and the box grows with it although no
  // point has moved.
  expect(page.drawings[0]!.x).toBeLessThan(19)
})

test('connectors stay attached to the connection sites of an edited shape', () => {
  const shape = edit('rect')
  const line = createShape('straightConnector1', { x: 60, y: 35, width: 40, height: 0 }, page.colorContext)
  nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps({ stCxnId: shape.id, stCxnIdx: 3 }).share())
  page.fill([line])
  mouse.drag([60, 50], [60, 90])
  const { transform } = line
  // The box grows from 30 to 70 high. A site that scaled with it would move to y = 55, but the
  // start of the line has to stay at 35.
  expect([transform.mapX(0, 0), transform.mapY(0, 0)]).toEqual([expect.closeTo(60, 1), expect.closeTo(35, 1)])
})

test('points can be edited only in unlocked shapes, until something else is pressed', () => {
  const shape = edit('rect')
  mouse.click([150, 150])
  expect(page.controller.activeGeometry).toBeUndefined()
  clearSelection(page.controller)
  expect(editPoints(page.controller)).toBe(false)
  selectDrawing(page.controller, shape, 0)
  setLock(shape, 'noEditPoints', true)
  expect(editPoints(page.controller)).toBe(false)
})

test('a triangle can lose only one point, and inserting a point does not change a curve', () => {
  const triangle = outlineOf(presetGeometry('triangle'), 10, 10)
  const place = { path: 0, line: 0, index: 0 }
  const less = removePoint(triangle, place)
  const count = (outline: EditedOutline) => pointsOf(outline[0]!.lines[0]!).length
  // A line with two points can't lose another, so the second removal gives back the same outline.
  expect([count(triangle), count(less), removePoint(less, place)]).toEqual([3, 2, less])
  const circle = outlineOf(presetGeometry('ellipse'), 10, 10)
  // A point on the circle around (5, 5) with radius 5, at an angle of 0.4 radians: about (9.61,
  // 6.95).
  const on = { x: 5 + 5 * Math.cos(0.4), y: 5 + 5 * Math.sin(0.4) }
  const found = findOnOutline(circle, on, 0.1)!
  const more = insertPoint(circle, found)
  expect(count(more)).toBe(5)
  expect(pointsOf(more[0]!.lines[0]!)[found.index + 1]).toEqual({
    x: expect.closeTo(on.x, 1),
    y: expect.closeTo(on.y, 1),
  })
  expect(findOnOutline(more, { x: 5 - 5 * Math.cos(0.3), y: 5 + 5 * Math.sin(0.3) }, 0.01)).toBeDefined()
  // Straight lines beside a moved point stay straight.
  const wide = movePoint(triangle, place, { x: -5, y: 10 })
  // The moved corner is now at (-5, 10) and the top is still at (5, 0), so a straight edge has its
  // middle at (0, 5).
  expect(findOnOutline(wide, { x: 0, y: 5 }, 1e-6)).toBeDefined()
})

test('moves a point in the separate paths of fill and line together, and keeps the text in place', () => {
  const shape = edit('can', [20, 20, 40, 40])
  const textBefore = new CalculatedGeometry(shape.getGeometry()!, shape.extX, shape.extY).rect
  const outline = outlineOf(presetGeometry('can'), 40, 40)
  const [first] = pointsOf(outline[0]!.lines[0]!)
  const moved = movePoint(outline, { path: 0, line: 0, index: 0 }, { x: -5, y: first!.y })
  // Collects points from all paths that are still at the old position. One left behind would pull
  // fill and line apart.
  const atOld = moved
    .flatMap(({ lines }) => lines.flatMap(pointsOf))
    .filter(({ x, y }) => x === first!.x && y === first!.y)
  expect(atOld).toEqual([])

  mouse.drag([20 + first!.x, 20 + first!.y], [10, 20 + first!.y])
  const { rect } = new CalculatedGeometry(shape.getGeometry()!, shape.extX, shape.extY)
  // The text rectangle is relative to the shape, whose left edge has moved. Adding the new x on
  // one side and the old 20 on the other compares positions on the page.
  expect([rect.l + shape.x, rect.r + shape.x]).toEqual([
    expect.closeTo(20 + textBefore.l, 1),
    expect.closeTo(20 + textBefore.r, 1),
  ])
})

test('adds, bends and removes a point in the paths of fill and line together', () => {
  const can = outlineOf(presetGeometry('can'), 40, 40)
  const counts = (outline: EditedOutline) => outline.map(({ lines }) => lines.flatMap(pointsOf).length)
  // The point is on the left side, which both paths contain.
  const found = findOnOutline(can, { x: 0, y: 20 }, 0.1)!
  const more = insertPoint(can, found)
  const place = { ...found, index: found.index + 1 }
  const added = counts(more).map((count, path) => count - counts(can)[path]!)
  // The middle path doesn't contain the left side, so it gains no point.
  expect(added).toEqual([1, 0, 1])
  const bent = moveHandle(more, place, 'after', { x: -9, y: 25 })
  // Either control point counts, so the check doesn't depend on the direction in which a path runs
  // along the side.
  const isBent = bent.map(({ lines }) =>
    lines.some(({ segments }) => segments.some(({ control1, control2 }) => control1.x === -9 || control2.x === -9)),
  )
  expect(isBent).toEqual([true, false, true])
  expect(counts(removePoint(more, place))).toEqual(counts(can))
})
