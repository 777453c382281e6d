/*
 * Plays touch gestures on the grid by calling the delegate's methods directly, without real
 * pointer events. Each test sets up a view through `TestUser` and gives the delegate a stub
 * manager with just the fields its gesture reads, above all the touch mode. The result is then
 * read from the sheet, the cell editor or the drawing selection. The delegate takes layout pixels,
 * whereas `columnLeft` and `rowTop` give canvas pixels, which is why the tests divide them by
 * `pixelRatio`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { clearSelection } from '../../../common/drawing/control/selection/selection'
import { startTextEditOfSelection } from '../../../common/drawing/control/text/text-editing'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import { pointerState } from '../../../common/input/pointer-state'
import { TouchMode } from '../../../common/input/touch/gestures'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { setColumnsHidden, setRowsHidden } from '../../model/lines/sheet-sizes'
import { pixelsOfWidth } from '../../model/sheet-format'
import { setViewSetting } from '../../model/sheet-settings'
import { getSelectedText } from '../../../word/blocks/text-queries'
import { typeTextIn } from '../../../word/blocks/container-typing'
import { TestUser } from '../book/book-view.test-model'
import { selectedDrawingsBox } from '../drawings/drawing-gestures'
import { addShapeByPreset } from '../drawings/insert-drawings'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import '../filters/filter-buttons'
import { GridTouchDelegate } from './grid-touch-delegate'
import type { GridTouchManager } from './grid-touch-manager'
import { lastEdges } from './touched-selection'

// On a right-to-left sheet a column grows to the left, so a finger moving by -10 must widen it by
// 10, just as +10 does on other sheets.
test.each([
  ['the right', false, 10],
  ['the left', true, -10],
])(
  'a finger drags %s edge of a selected column, whose width changes by the same distance',
  (_side, isMirrored, distance) => {
    const user = new TestUser()
    const { view, sheet } = user
    setViewSetting(sheet, 'rightToLeft', isMirrored)
    user.select('B:B')
    // `EdgeTrack` makes `pointerDown` begin a resize instead of an ordinary press.
    const manager = { mode: TouchMode.EdgeTrack, gesture: { isMoved: true } }
    const delegate = new GridTouchDelegate(view, () => manager as unknown as GridTouchManager)
    const endHandle = delegate.getSelectionBounds()!.end!
    // The handle can be computed only once the delegate exists, so it is added afterwards to the
    // object that the callback already returns.
    Object.assign(manager, { endHandle })
    const before = view.activeSheetView.columnWidth(1)
    const edge = lastEdges(view, endHandle)!
    const event = {} as PointerEvent
    delegate.pointerDown(event, edge)
    delegate.pointerMove(event, { x: edge.x + distance, y: edge.y })
    delegate.pointerUp()
    // The sheet doesn't store the width in pixels, so it is converted before the comparison. Index
    // 1 is column B.
    expect(pixelsOfWidth(sheet.columns[1]!.width!, user.workbook.maxDigitWidth)).toBe(before + Math.abs(distance))
  },
)

test('a tap on the edge of a column header moves the focus from the formula bar to the cell, like other taps', () => {
  const user = new TestUser()
  const { view } = user
  const { cellEditor, activeSheetView } = view
  user.select('D4')
  // The equals sign begins a formula, so the tap below picks cells for it instead of ending the
  // edit.
  user.type('=')
  cellEditor.isInBar = true
  const delegate = new GridTouchDelegate(view, () => ({ mode: TouchMode.Waiting }) as unknown as GridTouchManager)
  const { pixelRatio } = activeSheetView
  // The point is 2 canvas pixels left of where column B begins and inside the header row. It
  // therefore lies on the resizable edge but still belongs to column A, which gives `=A:A`.
  delegate.pointerDown({} as PointerEvent, { x: (activeSheetView.columnLeft(1) - 2) / pixelRatio, y: 2 })
  delegate.pointerUp()
  expect([cellEditor.text, user.input.inputKind()]).toEqual(['=A:A', 'plain'])
})

test.each([
  ['a long press keeps', TouchMode.LongPressDrag, '1:1048576'],
  ['a tap ends', TouchMode.Waiting, 'B3'],
])('%s the selection of the whole sheet', (_gesture, mode, selected) => {
  const user = new TestUser()
  const { activeSheetView } = user.view
  user.select('1:1048576')
  const delegate = new GridTouchDelegate(user.view, () => ({ mode }) as unknown as GridTouchManager)
  const { pixelRatio } = activeSheetView
  // Columns and rows count from 0, so column 1 and row 2 are cell B3. The 5 canvas pixels keep the
  // point off the cell's borders.
  const cell = { x: (activeSheetView.columnLeft(1) + 5) / pixelRatio, y: (activeSheetView.rowTop(2) + 5) / pixelRatio }
  delegate.pointerDown({} as PointerEvent, cell)
  delegate.pointerUp()
  expect(activeSheetView.model.selection.activeRange.toA1()).toBe(selected)
})

test.each([
  ['tap', TouchMode.Waiting],
  ['long press', TouchMode.LongPressDrag],
])('with a selected drawing, a %s on a cell selects only this cell', (_gesture, mode) => {
  const user = new TestUser()
  const { activeSheetView } = user.view
  // The range contains the cell touched later, B19. Without a selected drawing, a long press
  // inside a selection could keep it, as the test above shows for the whole sheet.
  user.select('A1:B20')
  addShapeByPreset(drawingObjectsOf(user.view), 'rect')
  const delegate = new GridTouchDelegate(user.view, () => ({ mode }) as unknown as GridTouchManager)
  const { pixelRatio } = activeSheetView
  const cell = { x: (activeSheetView.columnLeft(1) + 5) / pixelRatio, y: (activeSheetView.rowTop(18) + 5) / pixelRatio }
  delegate.pointerDown({} as PointerEvent, cell)
  delegate.pointerUp()
  expect(activeSheetView.model.selection.activeRange.toA1()).toBe('B19')
})

// The second and third cases touch the same point, 15 pixels below the drawing. Only `isMoved`
// differs, and it decides between a tap on the cell and a drag of the handle.
test.each([
  ['a tap near its edge keeps it selected', 5, false, true],
  ['a tap farther below, on its handle, selects the cell there', 15, false, false],
  ['a finger can drag the handle from there', 15, true, true],
])('with a selected drawing, %s', (_, distance, isMoved, isSelected) => {
  const { view } = new TestUser()
  addShapeByPreset(drawingObjectsOf(view), 'rect')
  const { left, bottom } = selectedDrawingsBox(view)!
  const manager = { mode: TouchMode.DrawingTrack, gesture: { isMoved } } as unknown as GridTouchManager
  const delegate = new GridTouchDelegate(view, () => manager)
  delegate.pointerDown({} as PointerEvent, { x: left + 5, y: bottom + distance })
  delegate.pointerUp()
  expect(view.isDrawingSelected).toBe(isSelected)
})

test.each(['rows', 'columns'])('zooming in beside the last of a few visible %s does not leave an empty view', kind => {
  // Rows 0 to 2 or columns 0 and 1 stay visible, so the fingers near the bottom right corner can
  // lie beyond the last of them.
  const { view, sheet } = new TestUser()
  if (kind === 'rows') setRowsHidden(sheet, true, 3, lastSheetRow)
  else setColumnsHidden(sheet, true, 2, lastSheetColumn)
  const delegate = new GridTouchDelegate(view, () => ({}) as unknown as GridTouchManager)
  const { width, height } = view.canvases.viewSize
  const fingers = { x: width - 10, y: height - 10 }
  // Both points are equal, so the gesture zooms without moving the sheet.
  delegate.setZoom(150, fingers, fingers)
  delegate.gestureEnded()
  const { visibleCellRange, scrolledX, scrolledY } = view.activeSheetView
  // The view must still begin at the first row or column with no scrolled part, although the zoom
  // is centred near the opposite corner.
  expect(kind === 'rows' ? [visibleCellRange.r1, scrolledY] : [visibleCellRange.c1, scrolledX]).toEqual([0, 0])
})

test('a finger also selects a picture from beside it, but not if it is on a filter button', () => {
  const user = new TestUser(['Name', 'Ada'])
  const { view, sheet } = user
  const { controller } = drawingObjectsOf(view)
  user.select('B2')
  addShapeByPreset(drawingObjectsOf(view), 'rect')
  const delegate = new GridTouchDelegate(view, () => ({ mode: TouchMode.Waiting }) as unknown as GridTouchManager)
  const isSelectedByTap = (): boolean => {
    // The selection is cleared before each tap, since the new shape, or the shape hit by the first
    // tap, would otherwise count as selected by this one.
    clearSelection(controller)
    view.canvases.flush()
    const { pixelRatio } = view.activeSheetView
    const corner = {
      x: view.activeSheetView.columnLeft(1) / pixelRatio,
      y: view.activeSheetView.rowTop(1) / pixelRatio,
    }
    // The point is 7 pixels left of and above the corner of B2, so it lies in A1. The filter added
    // later covers A1:A2, and its header cell is the one touched here.
    delegate.pointerDown({} as PointerEvent, { x: corner.x - 7, y: corner.y - 7 })
    // The press is cancelled rather than released, so the check covers what `pointerDown` alone
    // selects.
    delegate.pointerCancel()
    return view.isDrawingSelected
  }
  expect(isSelectedByTap()).toBe(true)
  addFilterOrTable(sheet, new CellRectangle(0, 0, 0, 1))
  expect(isSelectedByTap()).toBe(false)
})

describe('in the text of a shape', () => {
  beforeEach(() => {
    resetEngine()
    installTestFonts()
  })
  // `pointerState` is shared by the whole module, so a click count of 2 left behind would turn the
  // next test's tap into a double tap.
  afterEach(() => void (pointerState.clickCount = 0))

  // The last column is the expected number of `showMenu` calls: the double tap asks for the menu
  // once, the long press not at all.
  test.each([
    ['long press', TouchMode.LongPressDrag, 1, 0],
    ['double tap', TouchMode.Waiting, 2, 1],
  ])('a %s selects a word', (_gesture, mode, clickCount, menus) => {
    const { view } = new TestUser()
    const objects = drawingObjectsOf(view)
    addShapeByPreset(objects, 'rect')
    startTextEditOfSelection(objects.controller)
    const text = getEditedText(objects.controller)!
    typeTextIn(text, 'word')
    // The typed text must be laid out before the tap, because the point is turned into a place in
    // the text by its layout.
    objects.layOutAll()
    const { left, top, right, bottom } = selectedDrawingsBox(view, true)!
    const showMenu = vi.fn()
    const delegate = new GridTouchDelegate(view, () => ({ mode, showMenu }) as unknown as GridTouchManager)
    pointerState.clickCount = clickCount
    delegate.pointerDown({} as PointerEvent, { x: (left + right) / 2, y: (top + bottom) / 2 })
    delegate.pointerUp()
    expect([getSelectedText(text), showMenu.mock.calls.length]).toEqual(['word', menus])
  })
})
