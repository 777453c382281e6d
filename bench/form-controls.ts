/** Measures what form controls cost on a sheet that scrolls and calculates, and how long merging shapes takes. */
import { PlainPage } from '../src/engine/common/drawing/control/plain-page.test-model'
import { createMergedShapes } from '../src/engine/common/drawing/control/commands/merged-shapes'
import { CPathCommandList } from '../src/engine/common/drawing/geometry/path-commands'
import { straight, toGeometry } from '../src/engine/common/drawing/control/tracks/edited-outline'
import { shapeFields } from '../src/engine/common/drawing/objects/drawing-props'
import { addTextContent, createShape } from '../src/engine/common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../src/engine/common/drawing/objects/sheet-anchor'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import { ControlType } from '../src/engine/cell/model/controls/control-props'
import { setValue } from '../src/engine/cell/model/controls/control-values'
import { addFormControl } from '../src/engine/cell/model/controls/form-controls.test-model'
import { DrawingAnchor } from '../src/engine/cell/model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../src/engine/cell/model/drawings/sheet-drawings'
import { TestUser } from '../src/engine/cell/view/book/book-view.test-model'
import '../src/engine/cell/view/drawings/drawing-layer'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { scrollTo } from '../src/engine/cell/view/sheet/visible-range'
import { resetEngine } from '../src/engine/common/base/reset-engine'
import { measure } from './support/measure'

const screen = { width: 1170, height: 2000 }
const count = 500

/**
 * The round is also the scroll position, so successive rounds show different parts of the sheet.
 * The flush belongs to the step, which therefore includes more than the request to draw.
 */
function scroll({ view }: TestUser, round: number): void {
  scrollTo(view.activeSheetView, { vertical: round })
  view.requestDraw()
  view.canvases.flush()
}

const shapes = new TestUser([], screen)
shapes.workbook.history.withoutRecording(() => {
  // Each shape is anchored from column 1 of its row to column 2 of the next row, so there is one
  // shape per row. The anchor has to be set before the shape is inserted into the sheet.
  for (let row = 0; row < count; row++) {
    const shape = createShape('rect', { x: 0, y: 0, width: 10, height: 10 })
    typeTextIn(addTextContent(shape), 'Some words')
    const coords = new CAnchorCoords({ fromCol: 1, fromRow: row, toCol: 2, toRow: row + 1 }).share()
    shape.drawingBase = new DrawingAnchor(shape, { kind: AnchorKind.TwoCell, coords })
    insertDrawingIntoSheet(shapes.sheet, shape)
  }
})
measure(`a scroll step with ${count} shapes with text`, round => scroll(shapes, round))

resetEngine()
const form = new TestUser([], screen)
const { CheckBox, Option, Drop, Spin } = ControlType
form.workbook.history.withoutRecording(() => {
  // Starts at 1 because the number becomes part of references such as B1 and $D$1. Row 1 gets an
  // option button, row 2 a drop-down, row 3 a spinner and row 4 a check box, which makes 125 of
  // each type.
  for (let row = 1; row <= count; row++) {
    const type = [CheckBox, Option, Drop, Spin][row % 4]!
    addFormControl(form.sheet, type, `B${row}`, { caption: 'Some words', fmlaLink: `$D$${row}`, items: ['a', 'b'] })
  }
})
measure(`the same with ${count} form controls`, round => scroll(form, round))

/**
 * Types into the first row. Columns count from 0, so column 8 is I1 and column 0 is A1. Each call
 * is an action of its own in the history.
 */
const type = (user: TestUser, column: number, text: string): void =>
  user.workbook.history.runAction(0, () => user.sheet.changeCell(0, column, cell => void setTypedText(cell, text)))
// The controls are linked to D1 to D500, so a change of I1 concerns none of them. Compared with
// the next measurement, this shows what their mere presence adds to an edit.
measure('typing into a cell that no control uses', round => type(form, 8, String(round)))
measure('typing into a cell without any controls', round => type(shapes, 8, String(round)))

resetEngine()
/**
 * Column A stays empty and column B holds the formulas. All of them read A1, which is also the
 * linked cell of the scroll bar, so typing and sliding cause the same recalculation.
 */
const slider = new TestUser(Array.from({ length: 10_000 }, () => '| =$A$1*2'))
const bar = addFormControl(slider.sheet, ControlType.ScrollBar, 'D1:H1', { fmlaLink: '$A$1', max: 1000 })
measure('a number typed that 10,000 formulas use', round => type(slider, 0, String(round)), 20)
measure(
  'the same number set by a slider',
  round => slider.workbook.history.runAction(0, () => setValue(bar, round)),
  20,
)

resetEngine()
const page = new PlainPage()
/** Creates a gear wheel with `points` corners. */
const wheel = (x: number, points: number) => {
  // Even corners lie 30 from the centre (30, 30) and odd ones 20. With 200 points, corner 0 is at
  // (60, 30) and corner 50, a quarter turn on, at (30, 60).
  const at = (i: number) => {
    const [angle, radius] = [(2 * Math.PI * i) / points, i % 2 ? 20 : 30]
    return { x: 30 + radius * Math.cos(angle), y: 30 + radius * Math.sin(angle) }
  }
  // The last segment ends at corner `points`, which coincides with corner 0 only if `points` is
  // even. An odd number would give it the inner radius and leave the outline open there.
  const segments = Array.from({ length: points }, (_, i) => straight(at(i), at(i + 1)))
  const shape = createShape('rect', { x, y: 0, width: 60, height: 60 }, page.colorContext)
  shapeFields.geometry.put(
    shape,
    toGeometry([{ list: new CPathCommandList(), lines: [{ start: at(0), segments, isClosed: true }] }]),
  )
  return shape
}
// The second wheel is moved by 10, so the two share 50 of their 60 units of width and have to be
// cut against each other.
page.fill([wheel(0, 200), wheel(10, 200)])
measure('two shapes of 200 points united', () => void createMergedShapes(page.drawings, 'unite'), 20)
