/*
 * Checks where tables are placed, how far they reach beyond the text and how their rows are
 * divided among pages, by laying out small tables and comparing millimetres. Tests about
 * compatibility modes, floating objects and page sides put a table into a stub document; the later
 * ones, about repeated headings and rows, use a table in a frame of its own with a chosen height.
 * Properties are set first, then `layOut` runs, and the results are read from the table's
 * placement, column edges and parts.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { recordLetters } from '../../common/graphics/renderer.test-model'
import { CBlockContainer } from '../blocks/block-container'
import { recalculateContainer } from '../blocks/container-layout'
import type { ContainerDocument, ContainerKind } from '../blocks/container-owner'
import { paragraphsOf } from '../blocks/container-selection'
import { typeTextIn } from '../blocks/container-typing'
import { across, down } from '../text/floating/positions.test-model'
import type { LineInterval } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CellTextDirection } from '../text/props/cell-props'
import { CRunProps } from '../text/props/run-props'
import { BorderValue, CBorder, CTableMeasure, MeasureType } from '../text/props/shading-border-measure'
import { CTableBorders, TableLayout } from '../text/props/table-props'
import { CompatibilityMode } from '../text/props/text-constants'
import { cellFields, rowFields } from './row-cell-changes'
import type { Table } from './table'
import { tableFields, tableInline, tablePositionH, tablePositionV } from './table-changes'
import { setTableCellMargins } from './table-setters'
import { getLeftEdgeShift, getRightEdgeExtension } from './table-placement'
import { textTable } from './table.test-model'

beforeAll(() => installTestFonts('gg'))

/**
 * The text area is 10 mm smaller than the page on each side, so it is 100 mm wide. Expected
 * positions below follow from these two frames.
 */
const paper = { x: 0, y: 0, xLimit: 120, yLimit: 100 }
const text = { x: 10, y: 10, xLimit: 110, yLimit: 90 }

interface Given {
  readonly compatibilityMode?: number
  readonly floats?: readonly LineInterval[]
  readonly kind?: ContainerKind
  readonly isEvenPage?: boolean
}

/** Returns a table in the text of a document, which begins on its first page. */
function inDocument(
  rows: readonly string[],
  { compatibilityMode = CompatibilityMode.Newest, floats = [], kind = 'comment', isEvenPage = false }: Given = {},
): Table {
  const document: ContainerDocument = {
    compatibilityMode,
    floats: {
      // Every request gets the same intervals, whatever band or page is asked for, so a test
      // decides alone which objects are in the way.
      getIntervals: () => floats,
      getBottomInCell: () => -Infinity,
      isBesideText: () => true,
      refusesLine: () => false,
      // Without a stored place, `floatingPlace` uses the position that it has calculated itself.
      getTablePlace: () => undefined,
      texts: { layOutPart() {}, layOutBox() {}, drawInBox() {}, headersChanged() {}, bringPartsToPage() {} },
    },
    isEvenPage: () => isEvenPage,
    getPageFrame: () => paper,
    getContentFrame: () => text,
    runAction: () => false,
  }
  const container = new CBlockContainer(
    { id: 'text', containerKind: kind, document, onContentChanged() {} },
    { frame: text },
  )
  // The columns add up to 50 mm, so a table at the right edge of the 120 mm page begins at 70.
  const table = textTable(rows, { widths: [20, 30] })
  table.parent = undefined
  container.putIn(0, [table])
  return table
}

/**
 * Lays out the whole container, not just the table, because the container offers the table its
 * placement. The parts are read afterwards, since a layout may change them.
 */
function layOut(table: Table): Table['layout']['parts'] {
  const { parent } = table
  if (parent instanceof CBlockContainer) recalculateContainer(parent)
  return table.layout.parts
}

describe('edges', () => {
  test.each([
    ['LastOlder', undefined, 0.75, 1.5],
    ['LastOlder', 1, 0.75 + 1 + 1.5 + 0.5, 0.75 + 1 + 1.5 + 1.5],
    ['Newest', undefined, 0, 0],
  ] as const)(
    'in the compatibility mode %s, a table with the cell spacing %s extends beyond the text by %f and %f mm',
    (mode, spacing, left, right) => {
      // Without spacing, the larger of half the border and the margin counts: max(0.75, 0.5) =
      // 0.75 at the left and max(0.75, 1.5) = 1.5 at the right. With spacing, half the table
      // border, the spacing, the cell border and the margin are added up: 3.75 and 4.75. The
      // newest mode shifts nothing.
      const table = inDocument(['a;b'], { compatibilityMode: CompatibilityMode[mode] })
      const border = new CBorder({ Value: BorderValue.Single, Size: 1.5 })
      tableFields.TableBorders.set(table, new CTableBorders({ Left: border, Right: border, InsideV: border }))
      setTableCellMargins(table, 0.5, 0, 1.5, 0)
      tableFields.TableCellSpacing.set(table, spacing)
      // The shift is 0 or negative, so it is negated to compare lengths. For a shift of 0 this
      // gives -0, which `closeTo` accepts but a plain 0 in `toEqual` would not.
      expect([-getLeftEdgeShift(table), getRightEdgeExtension(table)]).toEqual([
        expect.closeTo(left),
        expect.closeTo(right),
      ])
    },
  )

  test('in older compatibility modes, the text in a table of 100 % width aligns with the text around the table', () => {
    for (const [compatibilityMode, width] of [
      [CompatibilityMode.LastOlder, 103],
      [CompatibilityMode.Newest, 100],
    ] as const) {
      const table = inDocument(['a;b'], { compatibilityMode })
      setTableCellMargins(table, 1.5, 0, 1.5, 0)
      tableFields.TableW.set(table, new CTableMeasure({ Type: MeasureType.Pct, W: 100 }))
      layOut(table)
      // The last edge is the table's width. In the older mode, the margins of 1.5 mm on both sides
      // are added to the 100 mm of text, which gives 103.
      expect(table.layout.edges.at(-1)).toBeCloseTo(width)
    }
  })

  // An object counts as near the left edge if it begins before 10 + 3.2 = 13.2, so 12 moves the
  // table and 14 doesn't. The table then begins 0.001 mm after the object. The third object
  // touches both edges and leaves no room, so x stays 10 and y becomes 40.001.
  test.each([
    ['near the edge of a table moves it', { left: 12, right: 30, bottom: 40 }, [30.001, 10]],
    ['further away does not move the table', { left: 14, right: 30, bottom: 40 }, [10, 10]],
    ['that leaves no room moves the table below it', { left: 10, right: 109.9, bottom: 40 }, [10, 40.001]],
  ] as const)('in older compatibility modes, an object %s', (_, float, position) => {
    const table = inDocument(['a;b'], { compatibilityMode: CompatibilityMode.LastOlder, floats: [float] })
    layOut(table)
    expect([table.placement.x, table.placement.y]).toEqual(position.map(value => expect.closeTo(value, 3)))
  })

  test.each([
    ['only a little wider than', 43, [70.001, 10]],
    ['too wide for', 45, [10, 40.001]],
  ])(
    'in older compatibility modes, a table %s the room beside an object stays beside it or moves below',
    (_, W, position) => {
      // The object leaves 110 - 70.001 = 39.999 mm. A table may exceed this by 3 mm plus its reach
      // beyond both edges, which is enough for 43 mm but not for 45.
      const floats = [{ left: 10, right: 70, bottom: 40 }]
      for (const layout of [TableLayout.AutoFit, TableLayout.Fixed]) {
        const table = inDocument(['a;b'], { compatibilityMode: CompatibilityMode.LastOlder, floats })
        tableFields.TableLayout.set(table, layout)
        tableFields.TableW.set(table, new CTableMeasure({ Type: MeasureType.Mm, W }))
        layOut(table)
        expect([table.placement.x, table.placement.y]).toEqual(position.map(value => expect.closeTo(value, 3)))
        // The table keeps its preferred width in both cases: it overlaps the object slightly
        // instead of being narrowed.
        expect(table.layout.edges.at(-1)).toBeCloseTo(W)
      }
    },
  )
})

describe('floating tables', () => {
  // Aligns the table with the right edge of the page and puts it `offset` mm below the top of the
  // page. It can be called again to move the table.
  function float(table: Table, offset: number): void {
    tableInline.set(table, false)
    tablePositionH.set(table, across('right', 'page'))
    tablePositionV.set(table, down(offset, 'page'))
  }

  test('are placed at their own position, but never beyond the page', () => {
    const table = inDocument(['a;b', 'c;d'])
    float(table, 50)
    expect(layOut(table)).toMatchObject([{ x: 70, top: 50 }])
    // At 99 mm, only 1 mm would be left on the page, so the table is moved up until its bottom is
    // at 100.
    float(table, 99)
    const [page] = layOut(table)
    expect(page!.bottom).toBeCloseTo(paper.yLimit)
    // Another layout moves nothing.
    table.parent?.onElementChanged(table)
    expect(layOut(table)[0]!.bottom).toBeCloseTo(paper.yLimit)
  })

  test.each([false, true])('can be placed at the inner side of the page: even page %s', isEven => {
    const table = inDocument(['a;b'], { isEvenPage: isEven })
    float(table, 50)
    tablePositionH.set(table, across('inside', 'page'))
    // The inner side is the left one on odd pages and the right one on even pages, where 120 - 50
    // = 70.
    expect(layOut(table)[0]!.x).toBe(isEven ? 70 : 0)
  })

  test('continue on the next page if they are too high, but not in a header', () => {
    const rows = Array.from({ length: 30 }, () => 'a;b')
    const pages = (kind: ContainerKind) => {
      const table = inDocument(rows, { kind })
      float(table, 20)
      return layOut(table).map(({ first, last, top }) => [first, last, top])
    }
    const [first, second, ...others] = pages('comment')
    // A table higher than the page is split within the text area, so it begins at 10 instead of
    // the requested 20. Row 29 ends the second part, and there is no third one.
    expect([first?.[0], first?.[2], second?.[1], others]).toEqual([0, text.y, 29, []])
    expect(pages('header')).toHaveLength(1)
  })
})

test('headings are repeated on each later page, unless no line fits below them', () => {
  const heights = (heading: string, yLimit: number) => {
    const table = textTable(
      [heading, ...Array.from({ length: 9 }, () => 'row')],
      {},
      { frame: { x: 0, y: 0, xLimit: 50, yLimit } },
    )
    rowFields.TableHeader.set(table.rows[0]!, true)
    // Each page becomes one number: the tens digit tells whether the heading is repeated, the
    // units count the page's own rows. 14 is a repeated heading with four rows. This works for
    // fewer than ten rows per page.
    return layOut(table).map(page => (page.headingTop === undefined ? 0 : 1) * 10 + page.last - page.first + 1)
  }
  expect(heights('top', 21)).toEqual([5, 14, 11])
  // The heading of four lines nearly fills the 17 mm, so it stands alone on the first page and
  // isn't repeated. The other nine rows follow as 4, 4 and 1.
  expect(heights('a\nb\nc\nd', 17)).toEqual([1, 4, 4, 1])
})

test.each([
  [30, 0],
  // This text doesn't fit below the repeated heading.
  [36, undefined],
])('a row with a text of %d pt begins on the page on which all of its cells can begin', (size, headingTop) => {
  // The label would still fit on the first page, but the large text beside it can't begin there,
  // so the whole row moves to the second one.
  const table = textTable(['row;', 'row;', 'large;label'], {}, { frame: { x: 0, y: 0, xLimit: 50, yLimit: 17 } })
  rowFields.TableHeader.set(table.rows[0]!, true)
  const [large] = paragraphsOf(table.rows[2]!.cells[0]!.content)
  for (const run of runsOf(large!)) run.pr = new CRunProps({ FontSize: size }).share()
  const parts = layOut(table).map(part => [part.last, part.headingTop])
  expect(parts).toEqual([
    [1, undefined],
    [2, headingTop],
  ])
})

test('in cells with vertical text, East Asian letters are upright, also in repeated headings', () => {
  const table = textTable(['語a', '', '', '', '', ''], {}, { frame: { x: 0, y: 0, xLimit: 50, yLimit: 21 } })
  rowFields.TableHeader.set(table.rows[0]!, true)
  cellFields.TextDirection.set(table.rows[0]!.cells[0]!, CellTextDirection.tbrl)
  const anglesOn = (part: number): readonly number[] =>
    recordLetters(renderer => table.drawPart(part, renderer)).map(({ angle }) => angle)
  // Six rows need two pages of 21 mm, and the second begins with the repeated heading. The other
  // cells are empty, so each part draws just the two letters: the East Asian one at 0 degrees, the
  // Latin one at 90.
  expect(layOut(table).map((_, part) => anglesOn(part))).toEqual([
    [0, 90],
    [0, 90],
  ])
})

test('a row keeps its place when the one below changes, even if no line fits below the headings', () => {
  const table = textTable(
    ['a\nb\nc\nd', ...Array.from({ length: 9 }, () => 'row')],
    {},
    { frame: { x: 0, y: 0, xLimit: 50, yLimit: 17 } },
  )
  rowFields.TableHeader.set(table.rows[0]!, true)
  // With fixed columns, the typed letters can't change the column widths, so any movement would
  // come from dividing the rows among pages.
  tableFields.TableLayout.set(table, TableLayout.Fixed)
  const placesAfterLetter = () => {
    // Row 6 is the second row on its page, so row 5 above it is the one that could wrongly move
    // when the layout resumes near the change.
    typeTextIn(table.rows[6]!.cells[0]!.content, 'x')
    layOut(table)
    return table.rows.map(({ parts }) => parts.map(({ y }) => y))
  }
  const places = placesAfterLetter()
  // While the font is still loading, the second layout starts from the beginning, too.
  for (let i = 0; i < 2; i++) expect(placesAfterLetter()).toEqual(places)
})
