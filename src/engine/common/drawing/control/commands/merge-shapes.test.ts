/*
 * Tests merging of selected shapes on a plain page, from the check whether it is possible to the
 * new drawings and their undo. Fixed examples cover positions, names, texts, picture fills and
 * refused selections. Random shapes are then compared with the operations' definitions: the
 * outlines are recorded as paths before the merge, and points or areas of the new pieces are
 * checked against them. Each test gets a fresh page, which the helpers below share.
 */
import paper from 'paper/dist/paper-core'
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { Random } from '../../../../../../test/random'
import { resetEngine } from '../../../base/reset-engine'
import { getText } from '../../../../word/text/paragraph/paragraph-text'
import { CPictureFillSpec } from '../../format/fills'
import { nonVisualFields, transformFields } from '../../objects/drawing-props'
import { cornersOf, placedPicture } from '../../objects/drawings.test-model'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { setBlipFill } from '../../objects/picture/picture-fill-changes'
import { createShape } from '../../objects/shape/shape-factory'
import { bytesOf, shapeWith } from '../../objects/shape/shapes.test-model'
import { areaOf, type MergeOperation, pathToCompoundPath, uniteAll } from './boolean-paths'
import { groupSelection } from './group-commands'
import { canMergeShapes, figureOf, mergeShapes } from './merge-shapes'
import { PlainPage } from '../plain-page.test-model'

let page: PlainPage

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
})

type Box = readonly [x: number, y: number, width: number, height: number]
const shape = (preset: string, ...box: Box): GraphicObjectBase => shapeWith('', { preset, box }, page)

/** Fills the page with drawings and selects them. */
function fill(...drawings: readonly GraphicObjectBase[]): void {
  page.fill(drawings)
  page.select(...drawings)
}

/**
 * Takes any string, so that tests can also pass names that aren't operations.
 */
const merge = (operation: string): Promise<boolean> => mergeShapes(page.controller, operation)
/**
 * Lists the drawings in page order, rounded to 0.01 so that tiny differences in stored lengths
 * don't matter.
 */
const boxes = () =>
  page.drawings.map(({ x, y, extX, extY }) => [x, y, extX, extY].map(length => Math.round(length * 100) / 100))
/**
 * Joins everything that a drawing fills into one path in page coordinates, which makes drawings
 * with different rotations comparable.
 */
const figure = (drawing: GraphicObjectBase) =>
  uniteAll(figureOf(drawing).map(({ path, transform }) => pathToCompoundPath(path, transform)))!

describe('merging two rectangles', () => {
  // The rectangles span 10 to 50 by 10 to 40 and 30 to 70 by 20 to 50, so they share 30 to 50 by
  // 20 to 40. Only bounds are compared: "subtract" leaves an L shape whose box is still that of
  // the first rectangle.
  test.each<[MergeOperation, readonly Box[]]>([
    ['unite', [[10, 10, 60, 40]]],
    ['intersect', [[30, 20, 20, 20]]],
    ['subtract', [[10, 10, 40, 30]]],
    ['exclude', [[10, 10, 60, 40]]],
    [
      'divide',
      [
        [30, 20, 20, 20],
        [10, 10, 40, 30],
        [30, 20, 40, 30],
      ],
    ],
  ])('%s gives the expected pieces and can be undone', async (operation, expected) => {
    // This ellipse isn't merged and must stay the backmost drawing.
    const behind = shape('ellipse', 100, 100, 5, 5)
    fill(behind, shape('rect', 10, 10, 40, 30), shape('rect', 30, 20, 40, 30))
    const before = bytesOf(page.drawings)
    // fill() has selected the ellipse too, so the selection is narrowed to the rectangles.
    page.select(...page.drawings.slice(1))
    expect(await merge(operation)).toBe(true)
    expect(boxes()).toEqual([[100, 100, 5, 5], ...expected])
    expect(page.controller.selectedDrawings).toEqual(page.drawings.slice(1))
    const merged = bytesOf(page.drawings)
    page.history.undo()
    expect(bytesOf(page.drawings)).toEqual(before)
    page.history.redo()
    expect(bytesOf(page.drawings)).toEqual(merged)
  })
})

test('only one piece has the name and text of the first selected shape, and drawings in front stay there', async () => {
  const [back, front] = [
    shapeWith('Back', { box: [0, 0, 20, 20] }, page),
    shapeWith('Front', { box: [15, 0, 20, 20] }, page),
  ]
  fill(back, front, shape('rect', 90, 90, 5, 5))
  nonVisualFields.cNvPr.set(front, Object.assign(front.props.nonVisual.cNvPr.copy(), { name: 'My shape' }))
  // The front shape is selected first, so its name and text must survive, although the other one
  // comes first on the page.
  page.select(front, back)
  await merge('divide')
  const texts = page.drawings.map(
    drawing =>
      drawing
        .getParagraphs?.()
        .map(paragraph => getText(paragraph).trim())
        .join() ?? '',
  )
  expect(texts.filter(text => text !== '')).toEqual(['Front'])
  expect(page.drawings.filter(({ props }) => props.nonVisual.cNvPr.name === 'My shape')).toHaveLength(1)
  // The unselected rectangle was in front of both shapes and must still be the last drawing.
  expect(boxes().at(-1)).toEqual([90, 90, 5, 5])
})

test.each([
  { x: 10, y: 10, width: 40, height: 20 },
  { x: 10, y: 10, width: 40, height: 20, rot: Math.PI / 2 },
  { x: 10, y: 10, width: 40, height: 20, rot: 0.5, flipH: true },
  { x: 10, y: 10, width: 40, height: 20, rot: 4, flipV: true },
])('a merged picture becomes a picture fill at the same position: %j', async frame => {
  const picture = placedPicture(frame)
  setBlipFill(picture, new CPictureFillSpec({ rasterImageId: 'a' }))
  // Recorded before the merge, which removes the picture from the page.
  const before = cornersOf(picture)
  fill(picture, shape('rect', 100, 10, 30, 30))
  expect(await merge('unite')).toBe(true)
  const [merged] = page.drawings
  const { fill: look } = merged!.props.spPr
  const { l = 0, t = 0, r = 0, b = 0 } = (look?.fill instanceof CPictureFillSpec && look.fill.stretch?.fillRect) || {}
  const { transform, extX, extY } = merged!
  // Maps a point given in percent of the new shape's box to the page. In the first case the box is
  // 120 by 30 and the picture 40 by 20, so its right edge is at 33.3% and its bottom edge at
  // 66.7%.
  const corner = (x: number, y: number) => [
    expect.closeTo(transform.mapX((x / 100) * extX, (y / 100) * extY), 3),
    expect.closeTo(transform.mapY((x / 100) * extX, (y / 100) * extY), 3),
  ]
  // Three corners are enough to reveal a wrong position, size, rotation or flip.
  expect(before).toEqual([...corner(l, t), ...corner(r, t), ...corner(l, b)])
})

describe('what cannot be merged is not changed', () => {
  test.each<[string, (others: readonly GraphicObjectBase[]) => void]>([
    ['a single shape', ([one]) => page.select(one!)],
    ['pictures alone', () => fill(placedPicture({}), placedPicture({}))],
    ['a line', ([one]) => fill(one!, createShape('line', { x: 0, y: 0, width: 30, height: 30 }))],
    [
      'a group',
      ([one, two, three]) => (
        page.select(one!, two!),
        groupSelection(page.controller),
        page.select(page.drawings[1]!, three!)
      ),
    ],
    ['a shape that another user has locked', ([one]) => void (one!.lock = 'other')],
  ])('%s', async (_name, prepare) => {
    // These rectangles overlap and are all selected, so they could be merged if `prepare` didn't
    // get in the way.
    const shapes = [0, 5, 10].map(x => shape('rect', x, 0, 10, 10))
    fill(...shapes)
    prepare(shapes)
    // Copied after `prepare`, because some cases add drawings or group them.
    const before = [...page.drawings]
    expect([canMergeShapes(page.controller), await merge('unite')]).toEqual([false, false])
    expect(page.drawings).toEqual(before)
  })

  test('an unknown operation, separate rectangles, and circles without a common area', async () => {
    fill(shape('ellipse', 0, 0, 20, 20), shape('ellipse', 18, 18, 20, 20))
    // Operation names are case-sensitive, so "Unite" is refused. The circles' centres are about
    // 25.5 apart, more than the two radii of 10 together, so nothing is left to intersect.
    expect(await Promise.all(['Unite', 'intersect'].map(merge))).toEqual([false, false])
    // The quick check compares only bounds, which overlap from 18 to 20. That the result is empty
    // shows only during the merge itself.
    expect(canMergeShapes(page.controller, 'intersect')).toBe(true)
    fill(shape('rect', 0, 0, 20, 20), shape('rect', 50, 50, 20, 20))
    expect(canMergeShapes(page.controller, 'intersect')).toBe(false)
    // fill() adds to the page, so the two circles are still there beside the rectangles.
    expect(page.drawings).toHaveLength(4)
  })
})

const presets = ['rect', 'ellipse', 'donut', 'star5', 'frame', 'heart', 'plus', 'can', 'wedgeEllipseCallout', 'moon']
/**
 * Tells for each operation whether a point belongs to the result, given whether it is in the first
 * and in the second shape. "divide" equals "unite" here, because its pieces together cover the
 * same area.
 */
const isIn: Readonly<Record<MergeOperation, (one: boolean, other: boolean) => boolean>> = {
  unite: (one, other) => one || other,
  divide: (one, other) => one || other,
  intersect: (one, other) => one && other,
  subtract: (one, other) => one && !other,
  exclude: (one, other) => one !== other,
}

// The seed determines all random choices, so a failing case can be repeated by its number.
test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'merged shapes contain exactly the points that the operation requires (seed %i)',
  async seed => {
    const random = new Random(seed)
    const shapes = [0, 1].map(() => {
      const [x, y] = [random.below(40), random.below(40)]
      const placed = shape(random.pick(...presets), x, y, 20 + random.below(40), 20 + random.below(40))
      transformFields.rot.set(placed, random.pick(0, 0.6, Math.PI / 2))
      transformFields.flipH.set(placed, random.pick(true, false))
      return placed
    })
    fill(...shapes)
    // The order matters for "subtract": `one` is the shape selected first, from which the other is
    // cut.
    const [one, other] = shapes.map(figure)
    const operation = random.pick(...(Object.keys(isIn) as MergeOperation[]))
    // Some random pairs can't be merged, such as distant shapes with "intersect". Such seeds check
    // nothing further.
    if (!(await merge(operation))) return
    const pieces = page.drawings.map(figure)
    for (let i = 0; i < 200; i++) {
      // Unrotated shapes end below 100, so the range starting at -5 also covers points outside
      // them.
      const point = new paper.Point(random.next() * 110 - 5, random.next() * 110 - 5)
      // Files store whole EMUs, so points on the outline can be on either side.
      const isOnLine = [one!, other!].some(path => path.getNearestPoint(point).getDistance(point) < 0.01)
      if (isOnLine) continue
      const count = pieces.filter(piece => piece.contains(point)).length
      // The count must be exactly 0 or 1, so pieces that overlap fail as well as missing ones.
      expect(count).toBe(Number(isIn[operation](one!.contains(point), other!.contains(point))))
    }
  },
)

test('dividing many shapes covers their whole area exactly once', async () => {
  const random = new Random(3)
  const stars = Array.from({ length: 30 }, () => shape('star5', random.below(60), random.below(60), 20, 20))
  fill(...stars)
  // Areas where stars overlap count once here, unlike in the sum of the single stars.
  const area = areaOf(uniteAll(stars.map(figure))!)
  expect(await merge('divide')).toBe(true)
  // More pieces than stars means that overlaps have really been cut out.
  expect(page.drawings.length).toBeGreaterThan(30)
  // Gaps would make the sum smaller than the united area and overlaps larger. The precision of 0
  // digits allows a difference below 0.5.
  expect(page.drawings.reduce((sum, piece) => sum + areaOf(figure(piece)), 0)).toBeCloseTo(area, 0)
})
