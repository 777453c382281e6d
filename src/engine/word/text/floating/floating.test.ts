/*
 * Checks how drawings and floating tables are positioned, sized, wrapped, moved, removed and sent
 * to other users. The position tests work on plain numbers: `calcFor` fills a calculator from the
 * shared `box`, `anchor` and `page`, and a test calls `calculateX` and `calculateY` before it
 * clamps the result or reads offsets. Other tests build a drawing around a `TestGraphic` and
 * insert it at a paragraph's cursor where its run or its measured size matters. History, change
 * tracking and the object registry are shared between tests, so a new history is installed before
 * each one.
 */
import { beforeEach, describe as group, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { loadChanges } from '../../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../../common/base/history/history'
import { changeBytes } from '../../../common/base/history/sent-changes'
import { objectRegistry } from '../../../common/base/object-registry'
import { resetEngine } from '../../../common/base/reset-engine'
import { CNvCommonProps } from '../../../common/drawing/format/non-visual-properties'
import { isNormalRotation } from '../../../common/drawing/format/rotation'
import type { Bounds } from '../layout/layout-records'
import { layOut } from '../layout/layout.test-model'
import { TestContainer } from '../paragraph/container.test-model'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { addAtCursor } from '../typing/typing'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { FrameWrap } from '../props/frame-props'
import { trackChanges } from '../props/track-changes-state'
import type { AnchoredGraphic } from './anchored-graphic'
import { getAnchorContent, moveToPoint, removeFromParagraph } from './drawing-moves'
import {
  CDrawingPositionCalc,
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingAlignH,
  DrawingAlignV,
  DrawingRelationH,
  DrawingRelationV,
  type AnchorLayout,
  type PlacedObject,
} from './drawing-position'
import { getOuterBounds } from './drawing-room'
import { CFloatingTableWrap } from './floating-table-wrap'
import {
  CDrawingExtent,
  CDrawingPlacement,
  CEffectExtent,
  CParagraphDrawing,
  drawingExtent,
  anchorFields,
  drawingGraphic,
  DrawingType,
  WrapKind,
} from './paragraph-drawing'
import { isWatermarkDrawing } from './watermark-names'

/** A graphic of 20 by 10 mm. */
class TestGraphic implements AnchoredGraphic {
  readonly id = objectRegistry.newId()
  extX = 20
  extY = 10
  rot = 0
  canBeWatermark = true
  hasRelativeSize = false
  positions: (readonly number[])[] = []
  /**
   * Follows the last recorded move, or starts at 0, 0 before the first one. At 30 by 15 it is
   * larger than `extX` by `extY`, so a size of 30 by 15 in a result can only have come from here.
   */
  get bounds(): Bounds {
    const [x = 0, y = 0] = this.positions.at(-1) ?? []
    return { left: x, top: y, right: x + 30, bottom: y + 15 }
  }
  moveTo(...position: readonly [x: number, y: number, page: number]): void {
    this.positions.push(position)
  }
  /**
   * The copy has an id of its own and isn't registered, so a reference to it can't be resolved
   * through the registry.
   */
  copy(): TestGraphic {
    return new TestGraphic()
  }
  recalculate(): void {}
  draw(): void {}
}

/**
 * Assigns the extent and placement directly instead of through `drawingExtent` and `anchorFields`,
 * so the setup records no changes. The drawing has no run until it is inserted.
 */
function drawingWith(placement: Partial<CDrawingPlacement> = {}, graphic = new TestGraphic()): CParagraphDrawing {
  const drawing = new CParagraphDrawing()
  drawing.graphic = graphic
  drawing.extent = new CDrawingExtent({ Width: 20, Height: 10 }).share()
  drawing.placement = new CDrawingPlacement(placement).share()
  return drawing
}

/**
 * The bar in `a|b` is the cursor, so the drawing lands between the two letters. Insertion sets
 * `drawing.run` and measures the drawing, which tests of its size rely on.
 */
function paragraphWith(drawing: CParagraphDrawing, parent = new TestContainer()): CParagraph {
  const paragraph = textParagraph('a|b', { parent })
  addAtCursor(paragraph, drawing)
  return paragraph
}

beforeEach(() => {
  useHistory(new History())
})

const page: Bounds = { left: 0, top: 0, right: 210, bottom: 297 }
const anchor: AnchorLayout = {
  page: 3,
  isEvenPage: false,
  x: 60,
  lineTop: 90,
  paragraphTop: 80,
  column: { left: 30, right: 100 },
  text: { left: 20, top: 25, right: 180, bottom: 270 },
}
const noEffects = { left: 0, top: 0, right: 0, bottom: 0 }
const box: PlacedObject = { width: 20, height: 10, rotation: 0, effectExtent: noEffects, isInCell: false }

/**
 * Overrides replace whole entries: a new `column`, for example, must give both of its edges. The
 * calculator has no useful position until `calculateX` and `calculateY` have been called.
 */
function calcFor(object: Partial<PlacedObject> = {}, on: Partial<AnchorLayout> = {}): CDrawingPositionCalc {
  const calc = new CDrawingPositionCalc()
  calc.Set({ ...box, ...object }, { ...anchor, ...on }, page)
  return calc
}

/**
 * Renamed because `page` is already the name of the page's bounds here.
 */
const { page: byPage, column } = DrawingRelationH
const aligned = (Value: number) => ({ Align: true, Value })

// The box is 20 mm wide. Centred between the margins at 20 and 180 it begins at 100 - 10 = 90.
// Turned by 90 degrees it covers only 10 mm, but x still belongs to the unturned box: at the right
// edge it covers 200 to 210, its centre is 205 and x is 195. In a cell the cell's edges replace
// those of the page and margins, so 50 per cent gives 40 + 15 = 55, while `character` still counts
// from the anchor at 60.
test.each<[keyof typeof DrawingRelationH, keyof typeof DrawingAlignH | object, number, number, number, number]>([
  // measured from, place                  odd   even  turned  in a cell from 40 to 70
  ['page', { Value: 5 }, 5, 5, 5, 45],
  ['column', { Value: 5 }, 35, 35, 35, 45],
  ['character', { Value: -5 }, 55, 55, 55, 55],
  ['page', { Percent: true, Value: 50 }, 105, 105, 105, 55],
  ['margin', 'center', 90, 90, 90, 45],
  ['page', 'right', 190, 190, 195, 50],
  ['page', 'left', 0, 0, -5, 40],
  ['page', 'inside', 0, 190, -5, 40],
  ['insideMargin', { Value: 1 }, 1, 181, 1, 41],
  ['outsideMargin', { Value: 1 }, 181, 1, 181, 71],
  ['rightMargin', 'center', 185, 185, 185, 60],
])(
  'relative to %s, the horizontal position %j is %d mm on odd pages, %d on even pages, %d if rotated and %d in a cell',
  (reference, placement, odd, even, turned, inCell) => {
    const position = new CDrawingPositionH({
      RelativeFrom: DrawingRelationH[reference],
      ...(typeof placement === 'string' ? aligned(DrawingAlignH[placement]) : placement),
    })
    const cell = { left: 40, top: 50, right: 70, bottom: 60 }
    const calcs = [
      calcFor(),
      calcFor({}, { isEvenPage: true }),
      calcFor({ rotation: Math.PI / 2 }),
      calcFor({ isInCell: true }, { cell }),
    ]
    expect(calcs.map(calc => calc.calculateX(position))).toEqual([odd, even, turned, inCell])
  },
)

// The box is 10 mm high. Centred in the top margin, from 0 to 25, it begins at 12.5 - 5 = 7.5. On
// this odd page `insideMargin` gives the same result as `bottomMargin`, 270 + 2.
test.each<[keyof typeof DrawingRelationV, keyof typeof DrawingAlignV | object, number]>([
  ['paragraph', { Value: 5 }, 85],
  ['line', { Value: -5 }, 85],
  ['margin', 'bottom', 260],
  ['topMargin', 'center', 7.5],
  ['bottomMargin', { Value: 2 }, 272],
  ['insideMargin', { Value: 2 }, 272],
  ['page', { Percent: true, Value: 10 }, 29.7],
])('relative to %s, the vertical position %j is %d mm', (reference, placement, y) => {
  const position = new CDrawingPositionV({
    RelativeFrom: DrawingRelationV[reference],
    ...(typeof placement === 'string' ? aligned(DrawingAlignV[placement]) : placement),
  })
  expect(calcFor().calculateY(position)).toBeCloseTo(y, 9)
})

group('random positions', () => {
  test('returns the offsets with which a drawing was placed', () => {
    const random = new Random(1)
    for (let round = 0; round < 300; round++) {
      // The rotation is in radians, so values below 7 cover a full turn.
      const calc = calcFor({ rotation: random.below(7) }, { isEvenPage: random.below(2) === 0 })
      const Value = random.below(4000) / 10 - 200
      const across = random.pick(...Object.values(DrawingRelationH))
      const down = random.pick(...Object.values(DrawingRelationV))
      calc.calculateX(new CDrawingPositionH({ RelativeFrom: across, Value }))
      calc.calculateY(new CDrawingPositionV({ RelativeFrom: down, Value }))
      // Reading an offset must undo the calculation exactly, for each reference, rotation and
      // parity of the page, because moving a drawing stores such an offset.
      expect(calc.getHorizontalOffset(across)).toBeCloseTo(Value, 9)
      expect(calc.getVerticalOffset(down)).toBeCloseTo(Value, 9)
    }
  })

  test('boxes that must not overlap are moved apart, even if their sizes are invalid', () => {
    const random = new Random(2)
    // Sums of these values can become NaN, as with Infinity + -Infinity, and edges can be in
    // reverse order. At 1e300, adding a small distance changes nothing, so a search that advances
    // in small steps would stand still.
    const length = () => random.pick(random.below(200), random.below(200), Infinity, -Infinity, Number.NaN, 1e300)
    for (let round = 0; round < 300; round++) {
      const calc = calcFor({ width: length(), height: length() })
      const others = Array.from({ length: 8 }, () => {
        const [left, top] = [length(), length()]
        return { left, top, right: left + length(), bottom: top + length(), isWrapped: true, allowsOverlap: true }
      })
      calc.calculateX(new CDrawingPositionH({ Value: length() }))
      calc.calculateY(new CDrawingPositionV({ Value: length() }))
      calc.clampPosition(page, { allowsOverlap: false, isWrapped: true, isFree: true }, others)
      expect([calc.x, calc.y].every(Number.isFinite)).toBe(true)
    }
    const calc = calcFor()
    const other = { left: 0, top: 0, right: 40, bottom: 20, isWrapped: true, allowsOverlap: true }
    // Clamping changes the calculator's x and y, so both are calculated again for each obstacle.
    const seen = [other, { ...other, right: 200 }, { ...other, isWrapped: false }].map(obstacle => {
      calc.calculateX(new CDrawingPositionH({ RelativeFrom: byPage, Value: 10 }))
      calc.calculateY(new CDrawingPositionV({ RelativeFrom: DrawingRelationV.page, Value: 10 }))
      calc.clampPosition(page, { allowsOverlap: false, isWrapped: true }, [obstacle])
      return [calc.x, calc.y]
    })
    // The drawing covers 10 to 30 across and 10 to 20 down. It moves to the right of the first
    // obstacle, just past 40. Beside the second it would end at about 220, beyond the page's 210,
    // so it moves below instead. An obstacle without wrapping doesn't push it. One side that
    // forbids overlap is enough, since the obstacles allow it.
    expect(seen).toEqual([
      [40.001, 10],
      [10, 20.001],
      [10, 10],
    ])
  })
})

test('a rotated drawing stays on the page, including its effects', () => {
  const effectExtent = { left: 1, top: 2, right: 3, bottom: 4 }
  const seen = [0, Math.PI / 2].map(rotation => {
    const calc = calcFor({ rotation, effectExtent })
    calc.calculateX(new CDrawingPositionH({ RelativeFrom: byPage, Value: 300 }))
    calc.calculateY(new CDrawingPositionV({ RelativeFrom: DrawingRelationV.page, Value: -50 }))
    calc.clampPosition(page, { allowsOverlap: true, isWrapped: false })
    return [calc.x, calc.y]
  })
  // Unturned, x is 210 - 20 - 3 = 187 and y is the top effect, 2. Turned, the drawing covers 10 by
  // 20 around its centre, but the effects keep their sides: the centre is at 202, and 202 + 5 + 3
  // = 210. Vertically, 12 - 10 - 2 = 0.
  expect(seen).toEqual([
    [187, 2],
    [192, 7],
  ])
})

test.each([0, 44, 46, 134, 136, 224, 226, 314, 316, -1, 400])(
  'a rotation by %i degrees swaps width and height only if it is nearer to 90 or 270 degrees than to 0 or 180',
  degrees => {
    // The remainder of a negative number is negative in JavaScript, hence the second step: -1
    // becomes 179, which counts as unturned. 400 becomes 40, also unturned, and 226 becomes 46,
    // which swaps the sides.
    const turn = ((degrees % 180) + 180) % 180
    expect(isNormalRotation((degrees * Math.PI) / 180)).toBe(turn < 45 || turn > 135)
  },
)

test('a drawing has the size of its extent or, without one, of its graphic', () => {
  const effects = new CEffectExtent({ Left: 1, Top: 2, Right: 3, Bottom: 4 })
  const turned = Object.assign(new TestGraphic(), { rot: Math.PI / 2 })
  const unset = drawingWith()
  unset.extent = undefined
  const drawings = [drawingWith({ EffectExtent: effects }), drawingWith({ EffectExtent: effects }, turned), unset]
  for (const drawing of drawings) paragraphWith(drawing)
  // Effects are added after the turn: 20 + 1 + 3 by 10 + 2 + 4, then 10 + 1 + 3 by 20 + 2 + 4.
  expect(drawings.map(({ width, height }) => [width, height])).toEqual([
    [24, 16],
    [14, 26],
    [30, 15],
  ])
  const anchored = drawingWith({ EffectExtent: effects, DrawingType: DrawingType.Anchor, DistL: 5, DistB: 6 }, turned)
  Object.assign(anchored, { x: 100, y: 50 })
  // The turned drawing has its centre at 110, 55 and covers 105 to 115 by 45 to 65. Effects widen
  // this to 104 to 118 by 43 to 69, and the distances to the text add 5 on the left and 6 below.
  expect(getOuterBounds(anchored)).toEqual({ left: 99, top: 43, right: 118, bottom: 75 })
})

test('a moved drawing keeps the reference from which its position is measured', () => {
  const drawing = drawingWith({
    DrawingType: DrawingType.Anchor,
    PositionH: new CDrawingPositionH({ RelativeFrom: column, ...aligned(DrawingAlignH.right) }),
  })
  paragraphWith(drawing)
  moveToPoint(drawing, 50, 100, anchor, page)
  const { PositionH, PositionV } = drawing.placement
  expect([drawing.x, drawing.y, drawing.page]).toEqual([50, 100, 3])
  // The alignment gives way to an offset from the same reference: 50 - 30 from the column and 100
  // - 80 from the paragraph.
  expect([PositionH?.toObject(), PositionV?.toObject()]).toEqual([
    { RelativeFrom: 'column', Value: 20 },
    { RelativeFrom: 'paragraph', Value: 20 },
  ])
  // With horizontal movement turned off, the 70 is ignored and x stays at 50.
  moveToPoint(drawing, 70, 120, anchor, page, { horizontally: false })
  expect([drawing.x, drawing.y]).toEqual([50, 120])
})

// The line begins at 20 and is 10 mm wide, so the drawing exceeds it by 10. That negative space is
// shared out like any other: centring moves the start back by 5, right alignment by 10.
test.each([
  ['Center', 15],
  ['Right', 10],
  ['Left', 20],
  ['Justify', 20],
] as const)('an inline drawing wider than its line, with the alignment %s, begins at %i', (alignment, x) => {
  const paragraph = textParagraph('|')
  addAtCursor(paragraph, drawingWith())
  paragraph.pr = new CParagraphProps({ Jc: Jc[alignment] }).share()
  const { lines } = layOut(paragraph, { x: 20, width: 10 })
  expect(lines[0]?.ranges[0]?.visibleX).toBeCloseTo(x)
})

test('removes a drawing, or marks it as removed while changes are tracked', () => {
  const [common, added] = [drawingWith(), drawingWith()]
  const paragraph = paragraphWith(common)
  trackChanges.isOn = true
  trackChanges.userId = 'me'
  addAtCursor(paragraph, added)
  // `added` was inserted while changes were tracked, so it disappears at once. `common` was there
  // before and is only marked. Its second removal must leave the mark as it is.
  for (const drawing of [added, common, common]) removeFromParagraph(drawing)
  expect([describe(paragraph).replace('|', ''), added.run, common.run?.reviewType]).toEqual(['a<6>b', undefined, 2])
  // Tracking is shared state that `beforeEach` doesn't reset. With it off, even a marked drawing
  // is really taken out.
  trackChanges.isOn = false
  removeFromParagraph(common)
  expect(describe(paragraph).replace('|', '')).toBe('ab')
})

test('recognises watermarks in headers and footers by their name or their gallery', () => {
  const header = new TestContainer()
  header.headerFooterKind = 'header'
  const name = (text: string) => new CNvCommonProps({ name: text }).share()
  // Each rejected case misses one condition: the drawing is inline, has an ordinary name, or isn't
  // in a header or footer. In the last case the gallery makes up for the ordinary name.
  const cases: readonly (readonly [DrawingType, string, TestContainer])[] = [
    [DrawingType.Anchor, '1 PowerPlusWaterMarkObject2', header],
    [DrawingType.Inline, '1 PowerPlusWaterMarkObject2', header],
    [DrawingType.Anchor, 'Picture 1', header],
    [DrawingType.Anchor, '1 PowerPlusWaterMarkObject2', new TestContainer()],
    [
      DrawingType.Anchor,
      'Picture 1',
      Object.assign(new TestContainer(), { headerFooterKind: 'footer', docPartGallery: 'Watermarks' }),
    ],
  ]
  const seen = cases.map(([type, text, parent]) => {
    const drawing = drawingWith({ DrawingType: type })
    drawing.docPr = name(text)
    paragraphWith(drawing, parent)
    return isWatermarkDrawing(drawing)
  })
  expect(seen).toEqual([true, false, false, false, true])
})

test('text in a shape belongs to the text that contains the shape', () => {
  const body = new TestContainer()
  const drawing = drawingWith()
  paragraphWith(drawing, body)
  // The shape's text leads back to the body through the run that holds the drawing, so the drawing
  // has to be inserted first.
  const shape = Object.assign(new TestContainer(), { holder: drawing.run })
  expect([getAnchorContent(drawing), getAnchorContent(shape), getAnchorContent(body)]).toEqual([body, body, body])
})

// The table is 30 mm wide and takes 3.175 mm more on each side: at 20 it covers 16.825 to 53.175.
// Narrow gaps are taken as well: 2.825 mm remain on the left at 6, so the interval starts at 0,
// whereas the 4.825 mm at 8 stay free. At 104 even the widened table begins beyond the line's end
// at 100, so nothing is taken.
test.each([
  // wrap               x   the table takes
  [undefined, 5, [[0, 38.175]]],
  ['Around', 20, [[16.825, 53.175]]],
  ['Tight', 8, [[4.825, 41.175]]],
  ['Tight', 6, [[0, 39.175]]],
  ['Around', 65, [[61.825, 100]]],
  ['None', 20, []],
  ['NotBeside', 20, [[0, 100]]],
  ['NotBeside', 104, []],
] as const)(
  'a floating table with the wrap %s at %i mm takes the intervals %j from the lines beside it',
  (wrap, x, expected) => {
    const table = new CFloatingTableWrap({
      id: 'x',
      lastPage: 0,
      y: 50,
      width: 30,
      height: 20,
      verticalDistance: 5,
      x,
      wrap: wrap && FrameWrap[wrap],
    })
    const lineAt = (top: number) => ({
      left: 0,
      right: 100,
      leftLimit: 0,
      rightLimit: 100,
      top,
      bottom: top + 5,
      innerTop: top + 1,
      innerBottom: top + 4,
    })
    const intervals = table.getWrapIntervals(lineAt(60), [])
    expect(intervals.map(({ left, right }) => [left, right])).toEqual(expected)
    // With its vertical distance the table reaches from 45 to 75. The line from 30 to 35 ends
    // above that and the one from 80 to 85 begins below it.
    expect([table.getWrapIntervals(lineAt(30), []), table.getWrapIntervals(lineAt(80), [])]).toEqual([[], []])
  },
)

test('other users receive a new drawing and its copy with their complete placement', () => {
  // Both users must create the same objects in the same order after a reset, so that the ids in
  // the sent changes refer to the same paragraph and graphic on either side.
  const open = () => {
    resetEngine()
    const history = useHistory(new History())
    const [paragraph, graphic] = objectRegistry.whileLoading(() => {
      const known = new TestGraphic()
      objectRegistry.register(known)
      return [textParagraph('a|b', { parent: new TestContainer() }), known] as const
    })
    return { history, paragraph, graphic }
  }
  const drawingsOf = (paragraph: CParagraph) =>
    paragraph.content
      .flatMap(item => ('elements' in item ? (item.elements as readonly unknown[]) : []))
      .filter(element => element instanceof CParagraphDrawing)

  const mine = open()
  mine.history.createPoint()
  // This placement isn't recorded as a change. It travels with the insertion, because `writeBody`
  // adds it to the reference, while the later change of `DistL` is sent separately.
  const drawing = drawingWith({ DrawingType: DrawingType.Anchor, WrapKind: WrapKind.Tight, DistL: 3 }, mine.graphic)
  addAtCursor(mine.paragraph, drawing)
  anchorFields.DistL.set(drawing, 4)
  drawingExtent.set(drawing, new CDrawingExtent({ Width: 5, Height: 6 }))
  const copy = drawing.copy()
  // Replaces the graphic made by `TestGraphic.copy`, which the other user couldn't find by its id.
  copy.graphic = mine.graphic
  addAtCursor(mine.paragraph, copy)
  // Removing the graphic has to arrive too: the first drawing ends up without one, its copy keeps
  // it.
  drawingGraphic.set(drawing, undefined)
  const sent = changeBytes(mine.history)
  const lookOf = (paragraph: CParagraph) =>
    drawingsOf(paragraph).map(({ placement, extent, graphic }) => [
      placement.toObject(),
      extent?.Width,
      graphic !== undefined,
    ])
  // Taken before the second `open`, which resets the engine's shared state.
  const expected = lookOf(mine.paragraph)

  const other = open()
  expect(loadChanges(other.history, sent).skipped).toBe(0)
  expect(lookOf(other.paragraph)).toEqual(expected)
  // Equal lists could also both be empty. This makes sure that there are two drawings, and that
  // the copy took over the extent set before it was made.
  expect(expected.map(([, width]) => width)).toEqual([5, 5])
})
