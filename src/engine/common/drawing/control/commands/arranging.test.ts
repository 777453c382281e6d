/*
 * Checks the commands that align, distribute, group, ungroup and nudge selected drawings, along
 * with the selection origin and the sorting by kind. Each test puts rectangles on a fresh page,
 * runs a command through the page's controller, and compares the resulting places, mostly the
 * drawings' x and y in page order. Undo steps are read from the page's history. The expected
 * numbers rest on a page of 200 by 200 mm, which is the fixture's default size. Fields that a test
 * sets directly need a recalculation before anything is measured.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import type { Point } from '../../../graphics/matrix-2d'
import { hitDistances } from '../../geometry/hit-distances'
import { resetEngine } from '../../../base/reset-engine'
import { CFillSpec, CGroupFillSpec, solidFillFromRgb } from '../../format/fills'
import { CConnectionProps } from '../../format/non-visual-properties'
import { setLock } from '../../objects/drawing-locks'
import { nonVisualFields, shapeFields, transformFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { createShape } from '../../objects/shape/shape-factory'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { bytesOf, shapeWith } from '../../objects/shape/shapes.test-model'
import { alignSelection, distributeSelection, type AlignmentSide } from './arranging'
import { getCornerBounds, getSelectionOrigin } from '../selection/selection-bounds'
import { groupSelection, ungroupSelection } from './group-commands'
import { sortDrawingsByKind } from '../selection/drawings-by-kind'
import { nudgeSelection } from './nudge'
import { PlainPage } from '../plain-page.test-model'
import { clearSelection } from '../selection/selection'

/**
 * Replaced before each test, because some tests change its size or grid and all of them add
 * drawings.
 */
let page: PlainPage

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
})

type Box = readonly [x: number, y: number, width: number, height: number]

/** Fills the page with rectangles and selects them. */
function fill(...boxes: readonly Box[]): readonly GraphicObjectBase[] {
  const shapes = boxes.map(box => shapeWith('', { box }, page))
  page.fill(shapes)
  page.select(...shapes)
  return shapes
}

/**
 * Rounds to thousandths. Adding 0 turns -0 into 0, which toEqual() would otherwise treat as a
 * different number.
 */
const round = (value: number): number => Math.round(value * 1000) / 1000 + 0
const positions = () => page.drawings.map(drawing => [round(drawing.x), round(drawing.y)])

describe('alignSelection()', () => {
  // The box around both runs from 10 to 80 across and from 10 to 50 down. With 'center', for
  // example, the common centre is 45, so the widths of 40 and 20 give x = 25 and x = 35.
  const boxes: readonly Box[] = [
    [10, 30, 40, 20],
    [60, 10, 20, 10],
  ]
  // Each row holds the side, the places after aligning both drawings to each other, and the place
  // of the first one when it is aligned alone. For 'right', that is 200 - 40 = 160.
  test.each<[AlignmentSide, readonly (readonly number[])[], readonly number[]]>([
    [
      'left',
      [
        [10, 30],
        [10, 10],
      ],
      [0, 30],
    ],
    [
      'right',
      [
        [40, 30],
        [60, 10],
      ],
      [160, 30],
    ],
    [
      'center',
      [
        [25, 30],
        [35, 10],
      ],
      [80, 30],
    ],
    [
      'top',
      [
        [10, 10],
        [60, 10],
      ],
      [10, 0],
    ],
    [
      'bottom',
      [
        [10, 30],
        [60, 40],
      ],
      [10, 180],
    ],
    [
      'middle',
      [
        [10, 20],
        [60, 25],
      ],
      [10, 90],
    ],
  ])('%s: aligns several drawings to each other, and a single one to the page', (side, together, alone) => {
    fill(...boxes)
    alignSelection(page.controller, side)
    expect(positions()).toEqual(together)
    const points = page.history.points.length
    // Aligning again moves nothing and must not add an undo step. If it did, the single undo below
    // would only return to the aligned places instead of the initial ones.
    alignSelection(page.controller, side)
    page.undo()
    expect([positions(), points]).toEqual([boxes.map(([x, y]) => [x, y]), 1])
    page.select(page.drawings[0]!)
    alignSelection(page.controller, side)
    expect(positions()[0]).toEqual(alone)
  })

  test('aligns a rotated drawing by its outermost corner', () => {
    const [square] = fill([50, 50, 20, 20])
    // At 45° the corners lie 10·√2 ≈ 14.1 mm from the centre, beyond the unrotated edge at 10 mm.
    // Aligning by the drawing's x would therefore leave a corner outside the page.
    transformFields.rot.set(square!, Math.PI / 4)
    page.recalculate()
    alignSelection(page.controller, 'left')
    expect(getCornerBounds(square!).left).toBeCloseTo(0)
  })

  test('moves a connector along with the shapes that it connects', () => {
    const [first, second] = fill([10, 30, 40, 20], [60, 10, 20, 10])
    const line = createShape('straightConnector1', { x: 50, y: 15, width: 10, height: 25 }, page.colorContext)
    // Site 3 is the middle of a rectangle's right edge and site 1 the middle of its left edge, as
    // the expected ends below show.
    const ties = { stCxnId: first!.id, stCxnIdx: 3, endCxnId: second!.id, endCxnIdx: 1 }
    nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps(ties).share())
    // This adds to the drawings that are already there, so the rectangles keep indexes 0 and 1.
    page.fill([line])
    page.select(first!, second!, line)
    // They are three drawings, so they aren't spread over the page.
    distributeSelection(page.controller, 'x')
    // The line is left out of the row, which leaves two shapes with a gap of (80 - 10 - 60) / 1 =
    // 10. They already have that gap, so they stay.
    expect(positions().slice(0, 2)).toEqual([
      [10, 30],
      [60, 10],
    ])
    alignSelection(page.controller, 'right')
    expect(line.props.nonVisual.cNvCxnSpPr.toObject()).toEqual(ties)
    const { transform, extX, extY } = line
    const ends = [
      [transform.mapX(0, 0), transform.mapY(0, 0)],
      [transform.mapX(extX, extY), transform.mapY(extX, extY)],
    ]
    // The first shape moves to x = 40, so its right edge is at 80, while the second stays at 60.
    // The line now runs leftwards and upwards, so its ends are mapped through the transform, which
    // includes flips, instead of being read from x and y.
    expect(ends).toEqual([
      [expect.closeTo(80), expect.closeTo(40)],
      [expect.closeTo(60), expect.closeTo(15)],
    ])
  })

  // Only the start of the line is tied to a selected shape. Its other end must stay at the
  // unselected one, at (100, 85), so the line is stretched rather than moved as a whole.
  test('a connector between a selected shape and another one follows', () => {
    const [first, second, third] = fill([10, 30, 40, 20], [100, 80, 20, 10], [60, 10, 20, 10])
    const line = createShape('straightConnector1', { x: 50, y: 40, width: 50, height: 45 }, page.colorContext)
    const ties = { stCxnId: first!.id, stCxnIdx: 3, endCxnId: second!.id, endCxnIdx: 1 }
    nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps(ties).share())
    page.fill([line])
    const ends = () => {
      const { transform, extX, extY } = line
      return [transform.mapX(0, 0), transform.mapY(0, 0), transform.mapX(extX, extY), transform.mapY(extX, extY)].map(
        round,
      )
    }
    // The tops are at 30 and 10, so the first shape moves up by 20 and the start of the line goes
    // from y = 40 to y = 20.
    page.select(first!, third!, line)
    alignSelection(page.controller, 'top')
    expect([positions()[0], ends(), line.props.nonVisual.cNvCxnSpPr.toObject()]).toEqual([
      [10, 10],
      [50, 20, 100, 85],
      ties,
    ])
    distributeSelection(page.controller, 'x')
    expect([positions()[0], positions()[2]]).toEqual([
      [10, 10],
      [60, 10],
    ])
    // The line still counts, so the shape isn't aligned to the page.
    page.select(first!, line)
    // The line's top is at 20 and the shape's at 10, so the common top is the shape's own and
    // nothing moves. Aligned to the page, the shape would go to y = 0.
    alignSelection(page.controller, 'top')
    expect([positions()[0], ends()]).toEqual([
      [10, 10],
      [50, 20, 100, 85],
    ])
  })

  test('does not move a single drawing on a sheet, which has no size', () => {
    page.size = undefined
    fill([10, 30, 40, 20])
    alignSelection(page.controller, 'right')
    distributeSelection(page.controller, 'x')
    // The empty list of points shows that no undo step is created either.
    expect([positions(), page.history.points]).toEqual([[[10, 30]], []])
  })
})

// The expected x values are in page order, not in the order of the row. With three drawings, the
// gap is (120 - 10 - 50) / 2 = 30, so the middle one starts at 10 + 20 + 30 = 60. Spread over the
// page, two drawings of 50 mm in total leave 150, which is split into three gaps of 50. If they
// are wider than the page, the gap is negative: 200 - 250 = -50, so they overlap and end exactly
// at the page's edge.
test.each<[string, readonly Box[], boolean, readonly number[]]>([
  [
    'three: the outer ones stay',
    [
      [100, 0, 20, 9],
      [10, 0, 20, 9],
      [35, 0, 10, 9],
    ],
    false,
    [100, 10, 60],
  ],
  [
    'two are spread over the page',
    [
      [100, 0, 20, 9],
      [10, 0, 30, 9],
    ],
    false,
    [130, 50],
  ],
  [
    'three are spread over the page on request',
    [
      [100, 0, 20, 9],
      [10, 0, 20, 9],
      [35, 0, 20, 9],
    ],
    true,
    [145, 35, 90],
  ],
  [
    'two that are wider than the page',
    [
      [0, 0, 150, 9],
      [10, 0, 100, 9],
    ],
    false,
    [50, 0],
  ],
])('distributes drawings horizontally: %s', (_, boxes, toPage, expected) => {
  fill(...boxes)
  distributeSelection(page.controller, 'x', { toPage })
  expect(positions().map(([x]) => x)).toEqual(expected)
})

describe('a group', () => {
  // Three corners are enough to pin down position, size, rotation and flips, since the fourth
  // follows from them.
  const corners = (drawing: GraphicObjectBase) => {
    const { transform, extX, extY } = drawing
    return [
      [0, 0],
      [extX, 0],
      [extX, extY],
    ].map(([x = 0, y = 0]) => [round(transform.mapX(x, y)), round(transform.mapY(x, y))])
  }

  test('takes the place of its frontmost member, and ungrouping restores the previous order and selection', () => {
    const [first, second, third] = fill([10, 10, 20, 20], [50, 30, 20, 20], [0, 0, 10, 10])
    const before = positions()
    // Selected in reverse, to show that the members' order in the group comes from the page and
    // not from the selection.
    page.select(second!, first!)
    groupSelection(page.controller)
    const [group] = page.controller.selectedDrawings
    expect([page.drawings, (group as CShapeGroup).spTree]).toEqual([
      [group, third],
      [first, second],
    ])
    ungroupSelection(page.controller)
    expect([page.drawings, page.controller.selectedDrawings, positions()]).toEqual([
      [first, second, third],
      [first, second],
      before,
    ])
    // One undo step for grouping and one for ungrouping.
    expect(page.history.points).toHaveLength(2)
  })

  test.each([
    [0, false, false],
    [Math.PI / 2, false, false],
    [1, true, false],
    [5, false, true],
    [2, true, true],
  ])(
    'ungrouping keeps the members in place (group rotated by %f rad, flipped horizontally: %s, vertically: %s)',
    (rot, flipH, flipV) => {
      const members = fill([10, 10, 20, 20], [50, 30, 20, 20], [80, 10, 30, 10])
      // The member has a rotation and a flip of its own, which ungrouping must combine with those
      // of the group.
      transformFields.rot.set(members[1]!, 0.5)
      transformFields.flipH.set(members[1]!, true)
      groupSelection(page.controller)
      const group = page.controller.selectedDrawings[0] as CShapeGroup
      transformFields.rot.set(group, rot)
      transformFields.flipH.set(group, flipH)
      transformFields.flipV.set(group, flipV)
      // The group is scaled, so its members appear larger than their own sizes.
      transformFields.extX.set(group, 2 * group.extX)
      transformFields.extY.set(group, 2 * group.extY)
      shapeFields.fill.set(group, solidFillFromRgb(1, 2, 3))
      // This member takes its fill from the group, so its green value is 2. Ungrouping has to keep
      // that colour although the group is gone.
      shapeFields.fill.set(members[0]!, new CFillSpec({ fill: new CGroupFillSpec() }))
      page.recalculate()
      const shown = () => [members.map(corners), members[0]!.brush?.getRGBAColor().G]
      const before = shown()
      // Compared after undo, to show that the stored data is restored exactly and not just the
      // appearance.
      const bytes = bytesOf(page.drawings)
      ungroupSelection(page.controller)
      expect([shown(), group.deleted, page.drawings]).toEqual([before, true, members])
      page.undo()
      expect([bytesOf(page.drawings), shown()]).toEqual([bytes, before])
    },
  )

  test("needs at least two members, and can't be ungrouped if it is locked against that", () => {
    const shapes = fill([10, 10, 20, 20], [50, 30, 20, 20])
    page.select(shapes[0]!)
    // With a single drawing selected, grouping leaves the page as it is.
    groupSelection(page.controller)
    expect(page.drawings).toEqual(shapes)
    page.select(...shapes)
    groupSelection(page.controller)
    const [group] = page.drawings
    setLock(group!, 'noUngrp', true)
    ungroupSelection(page.controller)
    expect(page.drawings).toEqual([group])
  })
})

describe('nudging with an arrow key', () => {
  test('moves by 1 mm, or by one pixel with Ctrl', () => {
    fill([10, 10, 20, 20])
    nudgeSelection(page.controller, 'x', 1)
    nudgeSelection(page.controller, 'y', -1)
    expect(positions()).toEqual([[11, 9]])
    nudgeSelection(page.controller, 'x', -1, true)
    // Compared to three digits only, because positions() has already rounded to thousandths.
    expect(positions()[0]![0]).toBeCloseTo(11 - hitDistances.pixel, 3)
  })

  test('moves the leading edge to the next grid line', () => {
    const toLine = (value: number): number => Math.round(value / 5) * 5
    // Overrides the grid of this test's page only, with lines every 5 mm.
    Object.assign(page, { gridSpacing: 5, snapToGrid: ({ x, y }: Point) => ({ x: toLine(x), y: toLine(y) }) })
    fill([11, 10, 18, 20])
    nudgeSelection(page.controller, 'x', 1)
    // Moving right, the right edge leads: it goes from 29 to 30, so x becomes 12, and then to 35,
    // so x becomes 17. Moving left, the left edge leads and goes from 17 to 15.
    expect(positions()).toEqual([[12, 10]])
    nudgeSelection(page.controller, 'x', 1)
    expect(positions()).toEqual([[17, 10]])
    nudgeSelection(page.controller, 'x', -1)
    expect(positions()).toEqual([[15, 10]])
  })
})

test("the origin of the selection is the corner of its bounds, or of the edited text's shape", () => {
  const [first] = fill([10, 20, 10, 10], [30, 5, 10, 10])
  // The left edge comes from the first shape and the top from the second, so the corner belongs to
  // neither of them.
  expect(getSelectionOrigin(page.controller, 0)).toEqual({ x: 10, y: 5, page: 0 })
  page.controller.activeText = first
  expect(getSelectionOrigin(page.controller, 0)).toEqual({ x: 10, y: 20, page: 0 })
  clearSelection(page.controller)
  // With nothing selected, the origin is zero on whichever page is passed in.
  expect(getSelectionOrigin(page.controller, 3)).toEqual({ x: 0, y: 0, page: 3 })
})

test('drawings are sorted by kind, on request including those in groups', () => {
  fill([0, 0, 10, 10], [20, 0, 10, 10], [40, 0, 10, 10])
  page.select(...page.drawings.slice(1))
  groupSelection(page.controller)
  const count = (looksInside: boolean) => {
    const { shapes, groups, images } = sortDrawingsByKind(page.drawings, { looksInside })
    return [shapes.length, groups.length, images.length]
  }
  // Looking inside adds the two members to the shapes, but the group itself is still counted.
  expect([count(false), count(true)]).toEqual([
    [1, 1, 0],
    [3, 1, 0],
  ])
})
