/**
 * Measures a scroll step on a phone screen full of cells, and the layout of a sheet with a million rows when it opens.
 */
import { CellBorder, BorderSide, BorderStyle } from '../src/engine/cell/format/cell-border'
import { RgbColor } from '../src/engine/cell/format/cell-colors'
import { CellFormat } from '../src/engine/cell/format/cell-format'
import { CellFill, FillPattern } from '../src/engine/cell/format/cell-fill'
import { fontProperties, formatProperties } from '../src/engine/cell/format/style-manager'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { registerFormatSource } from '../src/engine/cell/model/formatting-layers/format-sources'
import { setFormat } from '../src/engine/cell/model/range/range-format'
import { setColumnWidth, setRowHeight } from '../src/engine/cell/model/lines/sheet-sizes'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import { testView } from '../src/engine/cell/view/sheet/sheet-view.test-model'
import { refreshLayout, scrollPosition, scrollTo } from '../src/engine/cell/view/sheet/visible-range'
import { measure } from './support/measure'

/**
 * Replaces the drawing context with one that only counts calls, because the painting time of the browser isn't measured
 * here.
 */
function replaceContext(canvas: HTMLCanvasElement): { calls: number } {
  const counter = { calls: 0 }
  // Every method shares this one function, so the result is a single total for all kinds of calls.
  const count = () => {
    counter.calls++
  }
  // The names are split at the spaces, and each becomes a method that counts and returns nothing.
  // Drawing code that calls a method outside this list fails, so a new kind of call has to be
  // added here.
  const names =
    'save restore setTransform transform translate scale beginPath moveTo lineTo closePath rect fill stroke clip'
  const context = Object.fromEntries(
    `${names} setLineDash fillRect clearRect drawImage`.split(' ').map(name => [name, count]),
  )
  // The own property hides the `getContext` of the prototype, so whoever asks this canvas for a
  // context from now on gets the counting one.
  Object.assign(canvas, { getContext: () => context })
  return counter
}

// Ten conditions cover columns 0 to 30 in all rows, but only priorities 0 to 2 ever give a format.
// The cell in row 10, column 2 has the sum 12 and is red by priority 2. In column 5 the sum is 15,
// which only matches priority 5, so all ten are asked in vain.
registerFormatSource((_sheet, layers) => {
  const red = new CellFormat({
    fill: new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb: 0xffd0d0 }) }),
  }).share()
  layers.setConditions(
    Array.from({ length: 10 }, (_, priority) => ({
      priority,
      dxf: red,
      ranges: [new CellRectangle(0, 0, 30, 1_048_575)],
      getFormat: (row: number, column: number) => ((row + column) % 10 === priority && priority < 3 ? red : undefined),
    })),
  )
})

function denseWorkbook(firstRow: number) {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  for (let row = firstRow; row < firstRow + 400; row++) {
    for (let column = 0; column < 10; column++) {
      // Columns 0, 3, 6 and 9 get one of at most 100 different texts, the others digits. Row 10,
      // column 2 gives 10 × 2 × 7919 = 158380.
      sheet.changeCell(row, column, cell =>
        setTypedText(cell, column % 3 === 0 ? `Item ${row % 100}` : String((row * column * 7919) % 1e6)),
      )
    }
  }
  // Both ends of a range belong to it, hence 399 for 400 rows.
  const range = sheet.getRangeByIndexes(firstRow, 0, firstRow + 399, 9)
  const thin = new BorderSide({ style: BorderStyle.thin, color: new RgbColor({ rgb: 0x909090 }) }).share()
  setFormat(range, formatProperties.border, new CellBorder({ start: thin, top: thin, end: thin, bottom: thin }))
  // Columns 1 and 2 get one font and columns 3 and 4 another, so the font changes several times
  // within each drawn row.
  setFormat(sheet.getRangeByIndexes(firstRow, 1, firstRow + 399, 2), fontProperties.name, 'Arial')
  setFormat(sheet.getRangeByIndexes(firstRow, 3, firstRow + 399, 4), fontProperties.name, 'Times New Roman')
  setColumnWidth(sheet, 5, 0, 9)
  setRowHeight(sheet, 12, firstRow, firstRow + 399, true)
  return workbook
}

const scrollSteps = 60

// The same sheet is measured near the top and a million rows down, which shows whether a step
// costs more with many rows above it.
for (const firstRow of [10, 1_000_000]) {
  const view = testView(denseWorkbook(firstRow), { width: 390 * 3, height: 800 * 3, pixelRatio: 3 })
  const counter = replaceContext(view.cellCanvas.canvas!)
  // The canvas is handed over again after its context was replaced. In the opposite order the view
  // could keep a context that it had fetched earlier.
  view.cellCanvas.setCanvas(view.cellCanvas.canvas!)
  refreshLayout(view)
  scrollTo(view, { vertical: (view.rowRecords.top(firstRow) + 1) / 30 })
  // The position is read back from the view, so the steps below start where the view really
  // stands.
  const { vertical } = scrollPosition(view)
  // These passes warm up the code and go through 60 positions again and again, from 0 to 59 / 3
  // beyond the start.
  for (let pass = 0; pass < 300; pass++) {
    scrollTo(view, { vertical: vertical + (pass % 60) / 3 })
    view.draw()
  }
  // The calls of the warm-up must not be in the count, because the average below divides by the
  // measured steps only.
  counter.calls = 0
  measure(
    `a scroll step at row ${firstRow}`,
    pass => {
      scrollTo(view, { vertical: vertical + pass / 3 })
      view.draw()
    },
    scrollSteps,
  )
  // Both corners are visible cells, hence the added 1: rows 10 to 49 and columns 0 to 9 make 40 ×
  // 10 = 400 cells.
  const { r1, r2, c1, c2 } = view.visibleCellRange
  console.log(
    `   ${(r2 - r1 + 1) * (c2 - c1 + 1)} cells, ${Math.round(counter.calls / scrollSteps)} calls of the canvas a step`,
  )
}

const tall = testWorkbook()
for (let row = 0; row < 1_000_000; row += 1) {
  const record = tall.sheets[0]!.allRows.copyFor(row)
  // The heights 15, 16 and 17 take turns, so no two neighbouring rows are equally high.
  record.height = 15 + (row % 3)
  tall.sheets[0]!.rows.store(record)
}
const tallView = testView(tall)
measure(
  'a sheet with a million rows is laid out',
  () => {
    // Without this call, later passes could reuse the layout of the first one.
    tallView.outdateLayout()
    refreshLayout(tallView)
  },
  9,
)
