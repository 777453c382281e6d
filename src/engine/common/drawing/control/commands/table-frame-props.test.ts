/*
 * Checks how table properties are applied to a frame with a 2 × 2 table that stands alone on a
 * page. Each test starts from a fresh engine and frame, selects the frame, runs the command and
 * reads the result back from the model. The cases differ in whether the frame is merely selected,
 * its text is being edited, or its text is rotated.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { moveCursorToStart } from '../../../../word/blocks/container-cursor'
import { cellFields } from '../../../../word/tables/row-cell-changes'
import { Table } from '../../../../word/tables/table'
import { CellTextDirection } from '../../../../word/text/props/cell-props'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { resetEngine } from '../../../base/reset-engine'
import { drawingFields, shapeFields } from '../../objects/drawing-props'
import { CTransform2D } from '../../format/transform'
import { CTableFrame } from '../../objects/table-frame'
import { PlainPage } from '../plain-page.test-model'
import { selectDrawing } from '../selection/selection'
import { setTableFrameProps } from './table-frame-props'

let page: PlainPage
let frame: CTableFrame

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  // Built outside the history, so that the undo in the first test concerns the command and not
  // this setup.
  frame = runWithoutHistory(() => {
    const created = new CTableFrame()
    // Two columns of 30 mm add up to the frame's width of 60 mm.
    const grid = [30, 30]
    drawingFields.table.set(created, new Table(undefined, { columns: 2, rows: 2, grid, presentation: true }))
    shapeFields.xfrm.set(created, new CTransform2D({ offX: 10, offY: 10, extX: 60, extY: 20 }))
    return created
  })
  page.fill([frame])
})

const heights = () => frame.table!.rows.map(({ pr }) => pr.Height?.Value)

test('changes name, position and rows of a selected table in one undo step, and nothing without a table', () => {
  // Nothing is selected yet, so the command finds no frame and returns false.
  expect(setTableFrameProps(page.controller, { rowHeight: 9 })).toBe(false)
  selectDrawing(page.controller, frame, 0)
  // The row height of 0 is raised to the minimum of 1 mm, and the missing description has to stay
  // undefined.
  const props = {
    caption: 'Prices',
    name: 'T1',
    rowHeight: 0,
    box: { x: 25 },
    properties: { background: [1, 2, 3] },
  } as const
  expect(setTableFrameProps(page.controller, props)).toBe(true)
  const { title, name, descr } = frame.props.nonVisual.cNvPr
  expect([title, name, descr, frame.x, heights()]).toEqual(['Prices', 'T1', undefined, 25, [1, 1]])
  expect(frame.table!.rows.flatMap(({ cells }) => cells.map(({ pr }) => pr.Shd !== undefined))).toEqual(
    Array(4).fill(true),
  )
  // A single undo must restore both the position and the row heights, which shows that they share
  // one step.
  page.undo()
  expect([frame.x, heights()]).toEqual([10, [undefined, undefined]])
})

test('changes only the row with the cursor while text in the table is edited', () => {
  selectDrawing(page.controller, frame, 0)
  // With the frame as active text, the command no longer applies to all cells, so the cursor
  // decides which row changes.
  page.controller.activeText = frame
  moveCursorToStart(frame.content)
  setTableFrameProps(page.controller, { rowHeight: 12 })
  expect(heights()).toEqual([12, undefined])
})

test('rotated text moves with its table', () => {
  const [cell] = frame.table!.rows[0]!.cells
  runWithoutHistory(() => cellFields.TextDirection.set(cell!, CellTextDirection.tbrl))
  // The direction was set directly on the cell, so the layout is renewed before its transform is
  // read.
  frame.onContentChanged()
  frame.recalculate()
  // Lines run down, and the first one begins at the right edge of the cell.
  const start = () => [cell!.content.transform!.mapX(0, 0), cell!.content.transform!.mapY(0, 0)].map(Math.round)
  // The first column's right edge is at 10 + 30 = 40 mm. After the move to 25 it is at 55 mm.
  const before = start()
  selectDrawing(page.controller, frame, 0)
  setTableFrameProps(page.controller, { box: { x: 25 } })
  expect([before, start()]).toEqual([
    [40, 10],
    [55, 10],
  ])
})
