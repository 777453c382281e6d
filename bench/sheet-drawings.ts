/** Measures what drawings cost when a sheet scrolls, and when rows are inserted above them. */
import { createShape } from '../src/engine/common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../src/engine/common/drawing/objects/sheet-anchor'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { DrawingAnchor } from '../src/engine/cell/model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../src/engine/cell/model/drawings/sheet-drawings'
import { addSparklineGroup } from '../src/engine/cell/model/sparklines/sparkline-changes'
import { SparklineGroup, SparklineType } from '../src/engine/cell/model/sparklines/sparkline-group'
import { sparklinesFromRanges } from '../src/engine/cell/model/sparklines/sparkline-ranges'
import { insertRows } from '../src/engine/cell/model/structure/insert-delete'
import { TestUser } from '../src/engine/cell/view/book/book-view.test-model'
import '../src/engine/cell/view/drawings/drawing-layer'
import '../src/engine/cell/view/drawings/sparkline-layer'
import { scrollTo } from '../src/engine/cell/view/sheet/visible-range'
import { measure } from './support/measure'

const screen = { width: 1170, height: 2000 }

/**
 * Moves one row further with each round, so that there is something new to draw. Asking for a draw
 * is not enough for timing: flush carries it out before the pass ends.
 */
function scroll({ view }: TestUser, round: number): void {
  scrollTo(view.activeSheetView, { vertical: 100 + round })
  view.requestDraw()
  view.canvases.flush()
}

/**
 * Has the same screen size as the sheet with drawings, so that the two times can be compared.
 */
const plain = new TestUser([], screen)
measure('a scroll step of a sheet without drawings', round => scroll(plain, round))

const user = new TestUser([], screen)
const sheet = user.view.activeSheetView.model
// Keeps 5,000 insertions out of the undo steps.
user.workbook.history.withoutRecording(() => {
  for (let index = 0; index < 5000; index++) {
    const shape = createShape('rect', { x: 0, y: 0, width: 10, height: 10 })
    // Each drawing reaches from its row to the next one, and the following drawing starts two rows
    // down: drawing 3 spans rows 6 to 7, the last one 9,998 to 9,999.
    const row = index * 2
    const coords = new CAnchorCoords({ fromCol: 1, fromRow: row, toCol: 2, toRow: row + 1 }).share()
    shape.drawingBase = new DrawingAnchor(shape, { kind: AnchorKind.TwoCell, coords })
    insertDrawingIntoSheet(sheet, shape)
  }
})
measure('the same with 5,000 drawings, 20 of which show', round => scroll(user, round))
// Inserting at index 0 puts the row above all drawings, so the anchors of all 5,000 have to move
// in each pass.
measure('a row inserted above 5,000 drawings', () => void insertRows(sheet, 0), 20)

/**
 * 120 rows of 12 numbers between −3 and 13, so the small charts also get negative values: row 2
 * and column 9 give 18 % 17 − 3 = −2.
 */
const charts = new TestUser(
  Array.from({ length: 120 }, (_, row) => Array.from({ length: 12 }, (__, i) => ((row * i) % 17) - 3).join('|')),
  { width: 3000, height: 4000 },
)
const { model } = charts.view.activeSheetView
// Half the size lets more rows and columns show at once, and with them more of the small charts.
charts.view.setZoom(0.5)
/**
 * Taking off 100 cancels the 100 that scroll adds, so round 0 shows the sheet from its first row.
 * This has to run before the charts are added, as it is the time they are compared with.
 */
const before = measure('a scroll step among 120 rows of numbers', round => scroll(charts, round - 100), 40)
// Nine columns, 12 to 20, with 120 charts each make 1,080.
for (let column = 12; column < 21; column++) {
  // The data are columns 0 to 11 of 120 rows, and the target below is one column of 120 cells, so
  // each row of numbers gets a chart beside it.
  const data = { sheetName: model.name, range: new CellRectangle(0, 0, 11, 119) }
  const sparklines = sparklinesFromRanges(data, new CellRectangle(column, 0, column, 119))
  const type = column % 2 ? SparklineType.line : SparklineType.column
  addSparklineGroup(model, new SparklineGroup({ type, sparklines }))
}
const after = measure('the same with 1,000 small charts', round => scroll(charts, round - 100), 40)
console.log('difference for 1,000 small charts'.padEnd(52), `${(after - before).toFixed(3).padStart(8)} ms`)
