/*
 * Checks how a sheet's cells, borders, condition marks and selection marks are painted. A typical
 * test builds a small workbook, wraps it in a view, draws that view and then compares pixels at
 * offsets from `cellsLeft` and `cellsTop`; others call a single painting function and look at its
 * result. The offsets rely on default columns 64 pixels wide and default rows 39 pixels high, so a
 * change of the default font or sizes shifts the points that are read. Mind the argument order:
 * `CellRectangle` takes the column before the row, while `changeCell` and `cellCache.get` take the
 * row first.
 */
import { describe, expect, test } from 'vitest'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import { HorizontalAlign } from '../../format/cell-alignment'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFormat } from '../../format/cell-format'
import { CondFormatIconSet, CondFormatType } from '../../format/format-names'
import { alignmentProperties, formatProperties } from '../../format/style-manager'
import { CellRectangle, lastSheetRow } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { CondIconSet, evenThresholds } from '../../model/conditional/icon-set'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { setFormat } from '../../model/range/range-format'
import { mergeCells } from '../../model/range/range-merge'
import { setFrozenCell, setViewSetting } from '../../model/sheet-settings'
import { setColumnsHidden, setFittedColumnWidth, setRowsHidden } from '../../model/lines/sheet-sizes'
import type { Workbook } from '../../model/workbook'
import { testWorkbook } from '../../model/workbook.test-model'
import type { Worksheet } from '../../model/worksheet'
import { fittedWidth } from '../sheet/fitted-width'
import { pixelsOf, testView } from '../sheet/sheet-view.test-model'
import { formulaRangeColors, viewSettings } from '../sheet/view-settings'
import { scrollTo } from '../sheet/visible-range'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { findIconOrBarRule, type MarkRule } from './format-marks'
import { layerAtPoint } from './pane-elements'
import { outlineEdgeAt, OutlinePart } from './range-outlines'
import { drawFormulaRanges, redrawSelectionMarks } from './selection-marks'
import { registerSheetLayer, SheetLayerLevel } from './sheet-layer'
import { drawCells } from './sheet-painter'
import { heavierLine, showFormat } from './shown-format'

const rgb = (color: number) => new RgbColor({ rgb: color }).share()
const line = (style: BorderStyle, color = 0) => new BorderSide({ style, color: rgb(color) }).share()

/**
 * Fills a range with one colour. A solid pattern is painted in its foreground colour, which is why
 * the colour goes into `fgColor`.
 */
function fill(sheet: Worksheet, address: string, color: number): void {
  const filled = new CellFill({ patternType: FillPattern.solid, fgColor: rgb(color) })
  setFormat(sheet.getRangeByAddress(address)!, formatProperties.fill, filled)
}

/**
 * Creates a workbook with fills, merged cells and borders. It has no text, which isn't mirrored in right-to-left
 * sheets.
 */
function plainWorkbook(): Workbook {
  const workbook = testWorkbook()
  const [sheet] = workbook.sheets
  fill(sheet!, 'B2', 0x3060a0)
  fill(sheet!, 'C4:D6', 0xa06030)
  mergeCells(sheet!.getRangeByAddress('C4:D6')!)
  // The start and end lines differ in style, so that a right-to-left picture that forgot to swap
  // them would not pass as a mirror image.
  const sides = { start: line(BorderStyle.thick), top: line(BorderStyle.thin), end: line(BorderStyle.double) }
  setFormat(sheet!.getRangeByAddress('E5')!, formatProperties.border, new CellBorder(sides))
  setFormat(
    sheet!.getRangeByAddress('G3')!,
    formatProperties.border,
    new CellBorder({ bottom: line(BorderStyle.medium) }),
  )
  return workbook
}

test.each([1, 3])('a right-to-left sheet is the mirror image of a left-to-right one at pixel ratio %d', pixelRatio => {
  const pictureOf = (rightToLeft: boolean): SheetGridView => {
    const workbook = plainWorkbook()
    const [sheet] = workbook.sheets
    setViewSetting(sheet!, 'rightToLeft', rightToLeft)
    // Headers contain text, which would differ between the two pictures just as text in cells
    // would.
    setViewSetting(sheet!, 'showRowColHeaders', false)
    setFrozenCell(sheet!, { row: 2, column: 1 })
    const view = testView(workbook, { width: 500 * pixelRatio, height: 300 * pixelRatio, pixelRatio })
    // Scrolling by a fraction leaves a column partly covered by the frozen one, so that clipping
    // at the border of the panes is compared too.
    scrollTo(view, { horizontal: 1.4, vertical: 2 })
    return view.draw()
  }
  const [left, right] = [pixelsOf(pictureOf(false)), pixelsOf(pictureOf(true))]
  const width = 500 * pixelRatio
  const differences: number[][] = []
  for (let y = 0; y < 300 * pixelRatio; y++) {
    // Pixel x of one picture belongs to pixel width - 1 - x of the other: at pixel ratio 1, column
    // 0 is compared with column 499.
    for (let x = 0; x < width; x++) if (left(x, y) !== right(width - 1 - x, y)) differences.push([x, y])
  }
  // Three differing points are enough to locate a fault. The full list could have an entry for
  // every pixel and would swamp the failure message.
  expect(differences.slice(0, 3)).toEqual([])
})

describe('grid lines', () => {
  test('are not drawn in fills, merged cells and overflowing texts, or if they are turned off', () => {
    const workbook = testWorkbook({ Sheet1: ['A long text over the next cell', '', ''] })
    const [sheet] = workbook.sheets
    fill(sheet!, 'B2', 0xffffff)
    mergeCells(sheet!.getRangeByAddress('A3:B3')!)
    const view = testView(workbook)
    const { cellsLeft, cellsTop } = view
    // Reads the last pixel column of A, where the line between A and B would be, 3 pixels below
    // the top of a row; for row 3 that is y = 3 * 39 + 3 = 120. The view is drawn again on each
    // call, so a changed setting takes effect without further steps.
    const endOfA = (row: number) => pixelsOf(view.draw())(cellsLeft + 63, cellsTop + row * 39 + 3)
    const { gridLine, cellBackground } = viewSettings()
    // Row 0 has the overflowing text, row 1 borders on the filled B2, and row 2 is merged across
    // the edge. Only row 3 is plain and keeps its line.
    expect([0, 1, 2, 3].map(endOfA)).toEqual([cellBackground, cellBackground, cellBackground, gridLine])
    setViewSetting(sheet!, 'showGridLines', false)
    expect(endOfA(3)).toBe(cellBackground)
  })
})

test('texts overflow into view from columns that are scrolled away, but not from hidden ones', () => {
  const workbook = testWorkbook({ Sheet1: ['A text that is much longer than its column'] })
  const [sheet] = workbook.sheets
  const view = testView(workbook)
  // Looks for text in the top left corner of the visible cells. Any colour other than the
  // background and the grid lines counts, which also covers the blended edges of letters.
  const hasText = () => {
    const colorAt = pixelsOf(view.draw())
    const { cellsLeft, cellsTop } = view
    const { cellBackground, gridLine } = viewSettings()
    for (let x = 0; x < 60; x++) {
      for (let y = 0; y < 38; y++) {
        if (![cellBackground, gridLine].includes(colorAt(cellsLeft + x, cellsTop + y))) return true
      }
    }
    return false
  }
  scrollTo(view, { horizontal: 12.8 })
  // A and B are both scrolled away here, so the text of A1 has to pass the whole of B1 before it
  // shows up in C1.
  expect([view.visibleCellRange.c1, hasText()]).toEqual([2, true])
  // Text in B1 stops the overflow from A1, although B1 itself is out of view.
  const type = (text: string) => sheet!.changeCell(0, 1, cell => setTypedText(cell, text))
  // The change runs as an action of the history, because the `undo` below can only take back what
  // was recorded there.
  workbook.history.runAction(ActionDescription.Unnamed, () => type('x'))
  expect(hasText()).toBe(false)
  workbook.history.undo()
  expect(hasText()).toBe(true)
  setColumnsHidden(sheet!, true, 0)
  expect(hasText()).toBe(false)
})

test('a text that is centred across one cell overflows on both sides, and one across several cells stays within them', () => {
  const workbook = testWorkbook({ Sheet1: ['| A rather long text'] })
  const [sheet] = workbook.sheets
  setFormat(sheet!.getRangeByAddress('B1')!, alignmentProperties.horizontal, HorizontalAlign.centerAcross)
  const view = testView(workbook)
  const { cellsLeft, cellsTop } = view
  // Reads the right edges of A, B and C, at x = 63, 127 and 191. A missing grid line means that a
  // text runs across that edge.
  const endsOf = () => [1, 2, 3].map(count => pixelsOf(view.draw())(cellsLeft + 64 * count - 1, cellsTop + 3))
  const { gridLine, cellBackground } = viewSettings()
  // The text is in B1. It is wider than its column and spreads evenly, so it crosses the edges A/B
  // and B/C but doesn't reach the end of C.
  expect(endsOf()).toEqual([cellBackground, cellBackground, gridLine])
  // Empty cells with the same alignment join the area of B1, which now reaches from B to D. The
  // text fits into it, so the line between A and B returns and those inside the area disappear.
  setFormat(sheet!.getRangeByAddress('C1:D1')!, alignmentProperties.horizontal, HorizontalAlign.centerAcross)
  expect(endsOf()).toEqual([gridLine, cellBackground, cellBackground])
})

test('if two texts overflow into the same empty cells, the first one stays readable', () => {
  const workbook = testWorkbook({ Sheet1: ['A long text that runs to the right | | | Another that runs to the left'] })
  const lastCell = workbook.sheets[0]!.getRangeByAddress('D1')!
  const view = testView(workbook)
  const firstColumns = () => {
    const { cellsLeft, cellsTop } = view.draw()
    // Covers A to C, which are 3 * 64 = 192 pixels wide, and leaves out D, whose own text moves
    // when its alignment changes.
    return view.cellCanvas.canvas!.getContext('2d')!.getImageData(cellsLeft, cellsTop, 3 * 64, 38).data
  }
  const before = firstColumns()
  // Aligned to the right, the text of D1 grows to the left into the empty B1 and C1, which the
  // text of A1 already uses.
  setFormat(lastCell, alignmentProperties.horizontal, HorizontalAlign.right)
  expect(firstColumns()).toEqual(before)
})

test('between two cells the heavier border is shown, or the darker one of equal borders', () => {
  // Returns the end line as the painter sees it, for a format that has no other border.
  const shown = (style: BorderStyle, color = 0) => {
    return showFormat(new CellFormat({ border: new CellBorder({ end: line(style, color) }) }), undefined).end
  }
  const { thick, double, medium, dashed, thin, hair } = BorderStyle
  // Runs from the heaviest style to the lightest. The loop below compares neighbours: thick with
  // double, double with medium, medium with dashed, and dashed with hair.
  const order = [thick, double, medium, dashed, hair].map(style => shown(style))
  for (const [index, heavier] of order.slice(0, -1).entries()) {
    // `toBe` compares identity, so the function has to return one of the lines it was given and
    // not a copy.
    expect(heavierLine(order[index + 1], heavier)).toBe(heavier)
  }
  const dark = shown(thin, 0x202020)
  expect([heavierLine(shown(thin, 0xff0000), dark), heavierLine(undefined, dark)]).toEqual([dark, dark])
})

test('of several rules with data bars or icons, the first one that has something to draw is used', () => {
  const bar = (priority: number): MarkRule => ({ priority, showsValue: true, bar: { from: 0, to: 1, color: 0 } })
  const icon = (priority: number, index = 0, showsValue = true): MarkRule => ({
    priority,
    showsValue,
    icon: { set: CondFormatIconSet['3Flags'], index },
  })
  // The bar with priority 1 comes after the one with priority 4, so the result can't depend on the
  // order in the list alone. Icon index 7 doesn't exist in a set of three flags, so that rule has
  // nothing to draw.
  const rules = [bar(4), icon(2, 7), icon(3, 1, false), bar(1), icon(5)]
  const priorities = (isTurned: boolean) =>
    (['bar', 'icon'] as const).map(kind => findIconOrBarRule(rules, kind, isTurned)?.priority)
  // Without turned text, the icon rule with priority 2 is passed over for its index and 3 is used.
  // With turned text, rule 3 drops out as well, because it hides the value, and 5 is left.
  expect([priorities(false), priorities(true)]).toEqual([
    [1, 3],
    [1, 5],
  ])
})

/**
 * Gives the range a rule with three icons. It replaces the conditional formats that the sheet had.
 */
function addIcons(sheet: Worksheet, range: CellRectangle): void {
  const ruleElements = [new CondIconSet({ valueObjects: evenThresholds(3) })]
  const rule = { type: CondFormatType.iconSet, priority: 1, ranges: [range], ruleElements }
  sheet.conditionalFormats = [new CondFormatRule(rule)]
}

test('a number has its icon even if its format shows no digits', () => {
  const workbook = testWorkbook({ Sheet1: ['5 | 0'] })
  const [sheet] = workbook.sheets
  // A number format whose sections are all empty shows nothing for any value. The 0 in B1 is
  // hidden in another way, by the view setting below.
  sheet!.getRangeByAddress('A1')!.setNumberFormat(';;;')
  setViewSetting(sheet!, 'showZeros', false)
  addIcons(sheet!, new CellRectangle(0, 0, 1, 0))
  const view = testView(workbook)
  for (const column of [0, 1]) {
    const { text, conditionMarks } = view.cellCache.get(0, column)
    // The layout must exist but have no characters. If the icon were missing, its length would be
    // `undefined`, which `expect.any(Number)` rejects.
    expect([text?.layout.codePoints.length, conditionMarks?.icon?.length]).toEqual([0, expect.any(Number)])
  }
})

test('a number that begins at its icon is moved behind it, and a fitted column has room for both', () => {
  const workbook = testWorkbook({ Sheet1: ['5 | 5 | 5'] })
  const [sheet] = workbook.sheets
  setFormat(sheet!.getRangeByAddress('A1')!, alignmentProperties.horizontal, HorizontalAlign.left)
  setFormat(sheet!.getRangeByAddress('C1')!, alignmentProperties.horizontal, HorizontalAlign.center)
  const view = testView(workbook)
  // `fittedWidth` counts in widths of a digit, so the product is in pixels and can be compared
  // with the font height.
  const widths = () => [0, 1, 2].map(column => fittedWidth(view, new CellRectangle(column, 0)) * workbook.maxDigitWidth)
  const without = widths()
  addIcons(sheet!, new CellRectangle(0, 0, 2, 0))
  // Drops what the view kept from the first measurement, so that the texts are laid out again with
  // the icons.
  view.cellCache.clear()
  // Converts 11 points to pixels at 96 pixels per inch, which gives about 14.67.
  const fontHeight = (11 / 72) * 96
  const [left, right] = [0, 1].map(column => view.cellCache.get(0, column).text!.indent)
  // The number aligned to the left starts where the icon is and is indented by more than the font
  // height. The one in B1 is aligned to the right by default and needs no indent.
  expect([left! > fontHeight, right]).toEqual([true, 0])
  // A centred number has the same room on both sides.
  const added = widths().map((width, column) => Math.floor((width - without[column]!) / fontHeight))
  expect(added).toEqual([1, 1, 2])
})

test.each([0.8, 1.3, 2.6])('a text that a column was fitted to stays within it at zoom %d', zoom => {
  const workbook = testWorkbook({ Sheet1: ['iiiiiiiiiiiiiiiiiiii'] })
  // The width is measured once, at the default zoom, and has to be sufficient when the sheet is
  // drawn at another one.
  const width = fittedWidth(testView(workbook), new CellRectangle(0, 0))
  setFittedColumnWidth(workbook.sheets[0]!, true, width, 0)
  const view = testView(workbook, { zoom }).draw()
  expect(view.cellCache.get(0, 0).text!.metrics.width).toBeLessThan(view.columnWidth(0))
})

test.each(['visible', 'hidden'])('filter buttons are as high as a line of text if unused rows are %s', state => {
  const workbook = testWorkbook({ Sheet1: ['', '1'] })
  const [sheet] = workbook.sheets
  sheet!.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 1) }).share()
  setRowsHidden(sheet!, state === 'hidden', 2, lastSheetRow)
  const view = testView(workbook)
  const pixels = pixelsOf(view.draw())
  const column = Array.from({ length: view.rowHeight(0) }, (_, y) => pixels(view.cellsLeft + 50, view.cellsTop + y))
  // A1 is empty, so the first pixel of another colour from the top belongs to the button. It is
  // expected at 19, which leaves 39 - 19 = 20 pixels for the button. If nothing were found, the
  // index -1 would give 40 and the test would fail.
  const above = column.findIndex(color => color !== viewSettings().cellBackground)
  expect([view.rowHeight(0), view.rowHeight(0) - above]).toEqual([39, 20])
})

test.each([
  ['I', true],
  ['ו', false],
  ['I', false],
])(
  'the caption "%s" is next to its filter button, not underneath it (right-to-left sheet: %s)',
  (caption, rightToLeft) => {
    const workbook = testWorkbook({ Sheet1: [caption, '1'] })
    const [sheet] = workbook.sheets
    // Aligns the caption to the side of the button, where the two would overlap if no room were
    // kept.
    const side = rightToLeft ? HorizontalAlign.left : HorizontalAlign.right
    setFormat(sheet!.getRangeByIndexes(0, 0), alignmentProperties.horizontal, side)
    setViewSetting(sheet!, 'rightToLeft', rightToLeft)
    sheet!.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 1) }).share()
    const view = testView(workbook)
    const pixels = pixelsOf(view.draw())
    // Reads 34 pixels, from 10 to 43 after the start of the column, which is before the button. In
    // a right-to-left sheet they are counted from the right edge of the canvas.
    const shown = Array.from({ length: 34 }, (_, x) => {
      const fromStart = view.cellsLeft + 10 + x
      return pixels(rightToLeft ? view.cellCanvas.width - fromStart : fromStart, view.cellsTop + 30)
    })
    expect(shown.some(color => color !== viewSettings().cellBackground)).toBe(true)
  },
)

describe('marks above the cells', () => {
  test('frame the selection in every pane of a frozen sheet, and highlight its headers', () => {
    const workbook = testWorkbook()
    const [sheet] = workbook.sheets
    setFrozenCell(sheet!, { row: 1, column: 1 })
    const view = testView(workbook)
    sheet!.selection.reset(new CellRectangle(0, 0, 2, 2))
    scrollTo(view, { horizontal: 6.4 })
    redrawSelectionMarks(view)
    const overlay = view.overlayCanvas!.canvas!.getContext('2d')!
    // The fourth byte of a pixel is its alpha. The overlay is transparent where nothing is marked,
    // so alpha alone tells a line (255), the light fill (30) and an untouched place (0) apart.
    const alphaAt = (x: number, y: number) => overlay.getImageData(x, y, 1, 1).data[3]
    const { cellsLeft, cellsTop } = view
    // The edge of C3 is visible after the frozen column. There is no line along the inner border of the panes.
    expect(alphaAt(cellsLeft + 127, cellsTop + 60)).toBe(255)
    expect([alphaAt(cellsLeft + 64, cellsTop + 60), alphaAt(cellsLeft + 300, cellsTop + 60)]).toEqual([30, 0])
    // The points are in the headers of A, C and D, since B is scrolled away behind the frozen
    // column. D isn't selected.
    expect([alphaAt(cellsLeft + 20, 5), alphaAt(cellsLeft + 100, 5), alphaAt(cellsLeft + 200, 5)]).toEqual([
      255, 255, 0,
    ])
  })

  test('give equal ranges of a formula the same colour, and start again after the last colour', () => {
    const view = testView(testWorkbook())
    const colors: number[] = []
    const overlay = view.overlayCanvas!
    // Binding keeps the original method usable after it is replaced on the same object below.
    const setFillColor = overlay.setFillColor.bind(overlay)
    overlay.setFillColor = (color, alpha) => {
      // Calls without an alpha value are passed on but not recorded, so that one colour is noted
      // for each range.
      if (alpha !== undefined) colors.push(formulaRangeColors.indexOf(color))
      setFillColor(color, alpha)
    }
    const ranges = [0, 1, 0, 2, 3, 4, 5, 6, 7, 8].map(row => ({ range: new CellRectangle(0, row) }))
    drawFormulaRanges(view, [...ranges, { range: new CellRectangle(2, 2), hasFirstColor: true }])
    // The third range equals the first and takes its colour without using up a new one. Rows 0 to
    // 7 get the colours 0 to 7, row 8 begins again at 0, and the last range asks for the first
    // colour itself.
    expect(colors).toEqual([0, 1, 0, 2, 3, 4, 5, 6, 7, 0, 0])
  })

  test('can be grabbed at their edges', () => {
    const view = testView(testWorkbook())
    const { cellsLeft: x, cellsTop: y } = view
    const range = new CellRectangle(1, 1, 2, 2)
    // The range B2:C3 extends from 64 to 192 horizontally and from 39 to 117 vertically, relative
    // to the first cell.
    const at = (dx: number, dy: number) => outlineEdgeAt(view, range, OutlinePart.ResizeHandles, x + dx, y + dy)
    // The points are on the left edge, on the bottom right corner, one pixel above the top edge,
    // and inside. An edge returns its own column or row together with the last one of the other
    // direction, so the left edge gives column 1 and row 2.
    expect([at(64, 60), at(192, 117), at(100, 38), at(100, 60)]).toEqual([
      { cursor: 'ew-resize', column: 1, row: 2 },
      { cursor: 'nwse-resize', column: 2, row: 2 },
      { cursor: 'ns-resize', column: 2, row: 1 },
      undefined,
    ])
  })
})

test('layers are drawn in their panes and hit from top to bottom', () => {
  const workbook = testWorkbook()
  const drawn: string[] = []
  const layer = (level: SheetLayerLevel, name: string) => ({
    level,
    draw: () => void drawn.push(name),
    // Layers stay registered, so that this one must not be hit in the sheets of other test files.
    hitTest: ({ model }: SheetGridView) =>
      name === 'sparkline' && model.workbook === workbook ? { cursor: 'move', target: name } : undefined,
  })
  // The upper layer is registered first, so the expected order can only come from the levels.
  registerSheetLayer(layer(SheetLayerLevel.Drawings, 'drawing'))
  registerSheetLayer(layer(SheetLayerLevel.Cells, 'sparkline'))
  setFrozenCell(workbook.sheets[0]!, { row: 1, column: 0 })
  const view = testView(workbook).draw()
  // One frozen row makes two panes, so a layer is drawn twice. The lower level is finished in both
  // panes before the upper one starts.
  expect(drawn).toEqual(['sparkline', 'sparkline', 'drawing', 'drawing'])
  // The drawing is above but reports no hit, so the search goes on to the layer below it.
  expect(layerAtPoint(view, view.cellsLeft + 5, view.cellsTop + 5)?.target).toBe('sparkline')
  // This point is in the corner of the headers, outside the panes.
  expect(layerAtPoint(view, 1, 1)).toBeUndefined()
})

test('a range of cells can be drawn on any context and at any position', () => {
  const view = testView(plainWorkbook())
  // Borrows the canvas of another view that is never drawn, so its pixels are transparent until
  // `drawCells` paints on it.
  const page = testView(testWorkbook()).cellCanvas
  const [left, top] = [view.columnLeft(1), view.rowTop(1)]
  // The last two numbers are subtracted from the usual positions of the cells, so B2 lands at x =
  // 7 and y = 9.
  drawCells(view, page, new CellRectangle(1, 1, 2, 3), left - 7, top - 9, { gridLines: false })
  // Reads the pixels at x = 6 and x = 7. The first is just outside the range and stays
  // transparent, the second is the first one with the fill of B2.
  const { data } = page.canvas!.getContext('2d')!.getImageData(6, 9, 2, 1)
  expect(Array.from(data)).toEqual([0, 0, 0, 0, 0x30, 0x60, 0xa0, 255])
})

test('cells can also be drawn with a renderer that records commands', () => {
  const workbook = testWorkbook({ Sheet1: ['A text that is cut | 12', 'turned', 'x'] })
  const [sheet] = workbook.sheets
  const cell = (address: string) => sheet!.getRangeByAddress(address)!
  setFormat(cell('A2'), alignmentProperties.textRotation, 45)
  setFormat(cell('B3'), formatProperties.fill, new CellFill({ patternType: FillPattern.gray125 }))
  setFormat(
    cell('A3'),
    formatProperties.border,
    new CellBorder({ diagonal: line(BorderStyle.double), diagonalUp: true }),
  )
  const view = testView(workbook)
  const calls: [name: string, ...args: unknown[]][] = []
  // Stands in for a renderer: a property that the target lacks is returned as a function that
  // records its name and arguments. Only `kind` has a real value, and recorded calls return
  // nothing.
  const renderer = new Proxy({ kind: 'commandStream' } as unknown as RendererBase, {
    get: (target, name) =>
      Reflect.get(target, name) ?? ((...args: unknown[]) => void calls.push([String(name), ...args])),
  })
  view.cellCanvas.setRenderer(renderer, 600, 500)
  drawCells(view, view.cellCanvas, new CellRectangle(0, 0, 1, 2), 0, 0)
  const count = (method: string) => calls.filter(([name]) => name === method).length
  // The texts have 23 characters without spaces. The limit is lower, which leaves room for letters
  // of A1 that are cut off at the 12 in B1.
  expect(count('fillGlyph')).toBeGreaterThan(15)
  // The only pattern is the one in B3.
  expect(count('setBrushTexture')).toBe(1)
  // Saved and restored states have to balance, or a clip or rotation of one cell would also apply
  // to what is drawn after it.
  expect([count('saveState') > 3, count('restoreState')]).toEqual([true, count('saveState')])
})
