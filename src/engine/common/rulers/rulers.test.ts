/*
 * Checks the geometry of the rulers without a canvas or a view, on one page of 210 by 297 mm.
 * Drags run through the same three steps: a hit test finds the handle, a move creates a new state,
 * and applying it calls a method of a fake target that records the change. The moves are called
 * directly, so positions are not rounded to the grid. Marks, picture sizes and hatch sizes are
 * compared as plain numbers.
 */
import { describe, expect, test } from 'vitest'
import type { TableMarkup } from '../../word/tables/table-markup'
import { hatchTileSize } from './horizontal-ruler'
import { applyHorizontalDrag, hitHorizontalRuler, moveHorizontalHandle } from './horizontal-drags'
import { rulerPictureSize } from './ruler-cache'
import {
  RULER_OBJECT_TYPE_COLUMNS,
  RULER_OBJECT_TYPE_FOOTER,
  RULER_OBJECT_TYPE_HEADER,
  RULER_OBJECT_TYPE_PARAGRAPH,
  RULER_OBJECT_TYPE_TABLE,
  type RulerContext,
} from './ruler-kinds'
import { onGrid, rulerMarks, RulerUnit } from './ruler-marks'
import { RulerTabKind, type RulerState, type RulerTarget } from './ruler-target'
import {
  applyVerticalDrag,
  hitByFinger,
  hitTestVerticalRuler,
  moveVerticalHandle,
  VerticalDragKind,
} from './vertical-drags'

const paragraph: RulerContext = { kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph: undefined }
/**
 * The column borders are at 20, 50, 90 and 140 mm, because `columns` holds widths that add up from
 * `x`. The row borders are at 50, 60 and 80 mm.
 */
const markup: TableMarkup = {
  table: {} as TableMarkup['table'],
  page: 0,
  firstRow: 0,
  row: 0,
  cell: 0,
  x: 20,
  columns: [30, 40, 50],
  margins: Array.from({ length: 3 }, () => ({ left: 2, right: 2 })),
  rows: [
    { top: 50, height: 10 },
    { top: 60, height: 20 },
  ],
}
const table: RulerContext = { kind: RULER_OBJECT_TYPE_TABLE, table: markup, transform: undefined }

const tabAt = (position: number) => ({ position, kind: RulerTabKind.Left })

/**
 * On the page, the left indent is at 20 + 10 = 30 mm, the first line at 30 - 5 = 25, the right
 * indent at 190 - 5 = 185 and the tab at 20 + 40 = 60. The drags below start from these places.
 */
const stateOf = (context: RulerContext = paragraph): RulerState => ({
  page: 0,
  width: 210,
  height: 297,
  context,
  edges: { left: 20, top: 25, right: 190, bottom: 270 },
  text: { left: 20, right: 190 },
  indents: { left: 10, right: 5, firstLine: -5 },
  tabs: [tabAt(40)],
})

/** Drags on the horizontal ruler and returns the change that reaches the document. */
function drag(state: RulerState, from: readonly [x: number, y: number], to: readonly [x: number, y: number]): unknown {
  let told: unknown
  // Answers to any method name and keeps the last call. `changeTab` needs both arguments to tell a
  // moved tab from a removed one. Of other calls the first is kept, which drops the page index.
  const target = new Proxy({} as RulerTarget, {
    get:
      (_, name) =>
      (...args: unknown[]) =>
        (told = [name, ...(name === 'changeTab' ? args : args.slice(0, 1))]),
  })
  // If nothing is within 1 mm, no method is called and the result stays undefined.
  const handle = hitHorizontalRuler(state, ...from, 1)
  if (handle) applyHorizontalDrag(moveHorizontalHandle(state, handle, to[0]), handle, to[1], target)
  return told
}

describe('horizontal ruler', () => {
  // Expected values are distances rather than places on the page: the first line let go at 60 is
  // 60 - 30 = 30 mm from the left indent. The right indent stops at 190 - 150 = 40, which leaves
  // 10 mm for text. A margin stops at the page width of 210.
  test.each([
    ['the first line', [25, 1], [60, 1], ['setIndents', { firstLine: 30 }]],
    ['the left indent', [30, 4], [50, 4], ['setIndents', { left: 30, keepsFirstLines: true }]],
    ['the left indent and the first line', [30, 6], [50, 6], ['setIndents', { left: 30 }]],
    ['the right indent, to the least width', [185, 4], [0, 4], ['setIndents', { right: 150 }]],
    ['a tab', [60, 4], [70, 5.6], ['changeTab', tabAt(40), tabAt(50)]],
    ['a tab that is let go too low', [60, 4], [70, 5.7], ['changeTab', tabAt(40), undefined]],
    ['a tab that is let go too high', [60, 4], [70, 3], ['changeTab', tabAt(40), undefined]],
    ['a tab beyond the text', [60, 4], [195, 4], ['changeTab', tabAt(40), undefined]],
    ['the margin behind the indents', [20, 3], [30, 3], ['setEdges', { left: 30, top: 25, right: 190, bottom: 270 }]],
    ['a margin', [190, 4], [500, 4], ['setEdges', { left: 20, top: 25, right: 210, bottom: 270 }]],
    ['nothing', [100, 4], [70, 4], undefined],
  ] as const)('a drag moves or removes %s', (_, from, to, told) => {
    expect(drag(stateOf(), from, to)).toEqual(told)
  })

  // Distances count from the right edge here, so the tab is at 190 - 40 = 150 mm, and letting it
  // go at 140 gives 50. The indent named `right` is at 20 + 5 = 25.
  test.each([
    ['the first line', [185, 1], [150, 1], ['setIndents', { firstLine: 30 }]],
    ['the indent where lines begin', [180, 4], [160, 4], ['setIndents', { left: 30, keepsFirstLines: true }]],
    ['the other indent', [25, 4], [30, 4], ['setIndents', { right: 10 }]],
    ['a tab', [150, 4], [140, 4], ['changeTab', tabAt(40), tabAt(50)]],
  ] as const)('in right-to-left text, a drag moves %s', (_, from, to, told) => {
    const state = stateOf()
    expect(drag({ ...state, text: { ...state.text, isRightToLeft: true } }, from, to)).toEqual(told)
  })

  test('moving a table border keeps all others in place, and leaves the cells their smallest width', () => {
    const columnsAfter = (from: number, to: number) => {
      const [, moved] = drag({ ...stateOf(table), indents: undefined }, [from, 4], [to, 4]) as [string, TableMarkup]
      return [moved.x, ...moved.columns]
    }
    expect(columnsAfter(50, 60)).toEqual([20, 40, 30, 50])
    expect(columnsAfter(20, 10)).toEqual([10, 40, 40, 50])
    // The border stops at 20 + 30 + 6 = 56 mm, and the last column grows to 84 so that the table
    // still ends at 140.
    expect(columnsAfter(90, 0)).toEqual([20, 30, 6, 84])
    expect(columnsAfter(140, 150)).toEqual([20, 30, 40, 60])
  })

  test('moving a column edge keeps equal columns equal, and other columns in place', () => {
    const columns = [
      { left: 20, right: 100 },
      { left: 110, right: 190 },
    ]
    const after = (isEqualWidth: boolean, from: number, to: number) => {
      const context: RulerContext = { kind: RULER_OBJECT_TYPE_COLUMNS, columns: { columns, current: 0, isEqualWidth } }
      const [, moved] = drag({ ...stateOf(context), indents: undefined }, [from, 1], [to, 1]) as [
        string,
        { columns: unknown },
      ]
      return moved.columns
    }
    // The second column shrinks to 75 mm, so the first does too and ends at 20 + 75 = 95. The gap
    // grows from 10 to 20 mm.
    expect(after(true, 110, 115)).toEqual([
      { left: 20, right: 95 },
      { left: 115, right: 190 },
    ])
    // The edge stops at 110, where the next column begins, so columns can touch but not overlap.
    expect(after(false, 100, 150)).toEqual([{ left: 20, right: 110 }, columns[1]])
  })
})

describe('vertical ruler', () => {
  const edges = { isHeader: true, top: 12, bottom: 30 }
  const header: RulerContext = { kind: RULER_OBJECT_TYPE_HEADER, edges }
  const footer: RulerContext = { kind: RULER_OBJECT_TYPE_FOOTER, edges: { ...edges, isHeader: false } }

  // Pairs of close points pin down the limits: 0.8 and 4.2 across the ruler still hit, and a row
  // border is hit at 2.9 mm but not at 3.
  test.each([
    ['the ruler of a paragraph', 0.79, 25, 'None', paragraph],
    ['the ruler of a paragraph', 0.8, 26, 'TopMargin', paragraph],
    ['the ruler of a paragraph', 4.2, 270, 'BottomMargin', paragraph],
    ['the ruler of a header', 2, 12, 'Top', header],
    ['the ruler of a header', 2, 30, 'Bottom', header],
    ['the ruler of a footer', 2, 30, 'None', footer],
    ['the ruler of a table', 2, 47.1, 'Row', table],
    ['the ruler of a table', 2, 47, 'None', table],
    ['the ruler of a table', 2, 82.9, 'Row', table],
    ['the ruler of a table without rows', 2, 50, 'None', { ...table, table: { ...markup, rows: [] } } as RulerContext],
  ] as const)('on %s, the point %f, %f hits a mark of the kind %s', (_name, x, y, kind, context) => {
    expect(hitTestVerticalRuler(stateOf(context), x, y).kind).toBe(VerticalDragKind[kind])
  })

  test('a finger takes the nearest mark', () => {
    const hits = [52, 53, 57, 59, 64].map(y => hitByFinger(stateOf(table), 2, y, 1).index)
    // 53 and 57 are both 3 mm from the nearest border, which is already too far. -1 means that no
    // border was hit.
    expect(hits).toEqual([0, -1, -1, 1, -1])
    expect([27.9, 28.1].map(y => hitByFinger(stateOf(paragraph), 2, y, 1).kind)).toEqual([1, 0])
    // With 0.5 as the last argument, a margin 5 mm away is hit, although 3.1 mm is too far with 1.
    expect(hitByFinger(stateOf(paragraph), 2, 30, 0.5).kind).toBe(1)
  })

  test('moving a row border down takes height from the row below', () => {
    const state = stateOf(table)
    const hit = hitTestVerticalRuler(state, 2, 60)
    let rows: unknown
    const target = { setTable: (moved: TableMarkup) => (rows = moved.rows) } as unknown as RulerTarget
    applyVerticalDrag(moveVerticalHandle(state, hit, 65), hit, target)
    // The lower edge of the second row stays at 65 + 15 = 80 mm.
    expect(rows).toEqual([
      { top: 50, height: 15 },
      { top: 65, height: 15 },
    ])
  })
})

test('marks are counted in both directions from the text, and numbers that would touch are left out', () => {
  const numbers = (unit: RulerUnit, pixels: number) =>
    rulerMarks(unit, { start: 0, end: 60, origin: 20 }, pixels).flatMap(({ text, position }) =>
      text === undefined ? [] : [`${text}@${Math.round(position)}`],
    )
  expect(numbers(RulerUnit.Centimetre, 4)).toEqual(['1@10', '1@30', '2@40', '3@50', '4@60', '2@0'].toSorted(byPlace))
  // Numbers 10 mm apart would be 10 pixels apart, less than the required 18, so every second one
  // is left out.
  expect(numbers(RulerUnit.Centimetre, 1)).toEqual(['2@0', '2@40', '4@60'])
  expect(numbers(RulerUnit.Inch, 4)).toEqual(['1@45'])
  expect(numbers(RulerUnit.Point, 4)).toEqual(['36@7', '36@33', '72@45', '108@58'])
  // With no pixels per mm, doubling the distance could never reach the minimum, so the result must
  // be empty.
  expect(rulerMarks(RulerUnit.Point, { start: 0, end: 60, origin: 20 }, 0)).toEqual([])
  // 4.2 mm from the origin is 3.36 grid steps of 1.25, which rounds to 3 steps, or 3.75 mm.
  expect(onGrid(RulerUnit.Centimetre, 24.2, 20)).toBe(23.75)
})

/**
 * Sorts by the place after the `@`, since `rulerMarks` returns marks in page order.
 */
const byPlace = (a: string, b: string) => Number(a.split('@')[1]) - Number(b.split('@')[1])

test('pictures of rulers and hatch patterns fit the pixels of the screen', () => {
  expect(rulerPictureSize('horizontal', 210, 1, 1)).toMatchObject({ width: 803, height: 30 })
  expect(rulerPictureSize('vertical', 297, 1, 1.5)).toMatchObject({ width: 28, height: 1700 })
  // Each string lists width, height, line width and gap, in the order in which `hatchTileSize`
  // creates them. At 1.5 the width is 7 * 1.5 = 10.5, rounded to 11. At 0.3 the line width is
  // raised from 0 to 1.
  expect([0.3, 1, 1.25, 1.5, 2, 2.5].map(ratio => Object.values(hatchTileSize(ratio)).join(' '))).toEqual([
    '2 2 1 1',
    '7 8 1 1',
    '7 8 1 1',
    '11 12 1 2',
    '14 16 2 2',
    '18 20 2 3',
  ])
})
