/*
 * Tests form controls on a sheet by simulated presses and typing, then checks linked cells,
 * control states, undo, saved bytes and the clipboard. The shared `user` holds a fresh workbook
 * and view for each test. A test usually adds a control with `add`, which also lays out the
 * drawings, and then calls `press`, which turns shares of the control's size into canvas points
 * with `pointOn`. Layout must be current before a press, because those points come from the
 * control's transform and extent. Tests of held buttons replace the timers, so that repeated steps
 * run without real waiting.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { resetEngine } from '../../../common/base/reset-engine'
import '../../../common/binary/xlsy/registrations'
import '../../../common/binary/xlsy/form-controls'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { PayloadPrefix } from '../../../common/clipboard/payloads'
import { readSheetPayload, sheetPayload } from '../../../common/clipboard/sheet-payload'
import { selectDrawing } from '../../../common/drawing/control/selection/selection'
import { pointerState } from '../../../common/input/pointer-state'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle } from '../../model/cell-rectangle'
import { copyWorksheet, createWorksheet } from '../../model/book/workbook-sheets'
import '../../model/controls/copied-controls'
import { isFormControl } from '../../model/controls/control-fields'
import { CheckState, ControlType, ListSelection } from '../../model/controls/control-props'
import type { CFormControlShape } from '../../model/controls/control-shape'
import { checkStateOf, chosenEntry, isOptionChosen, valueOf } from '../../model/controls/control-values'
import { addFormControl } from '../../model/controls/form-controls.test-model'
import { buildLinkedCellPackage } from '../../model/controls/linked-cell-package'
import { anchorOf } from '../../model/drawings/sheet-drawings'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { setFormat } from '../../model/range/range-format'
import { insertRows } from '../../model/structure/insert-delete'
import { Workbook } from '../../model/workbook'
import { TestUser } from '../book/book-view.test-model'
import { propertiesOfDrawings } from '../clipboard/copied-workbook'
import { pasteDrawings } from '../clipboard/paste-drawings'
import { pressDrawings } from './drawing-gestures'
import './linked-cell-rights'
import { drawingAreas } from './sheet-drawing-area'
import { drawingObjectsOf } from './sheet-drawing-objects'

const { CheckBox, Option, GroupBox, Spin, ScrollBar, List, Drop, Label } = ControlType
let user: TestUser

beforeEach(() => {
  resetEngine()
  user = new TestUser()
})
// Runs even when a test fails halfway, so fake timers cannot leak into the next test.
afterEach(() => vi.useRealTimers())

/**
 * The conditional type drops the first parameter of `addFormControl`, the sheet, because the
 * helper always supplies that of the current user.
 */
const add = (...args: Parameters<typeof addFormControl> extends [unknown, ...infer Rest] ? Rest : never) => {
  const control = addFormControl(user.sheet, ...args)
  drawingObjectsOf(user.view).layOutAll()
  return control
}

/** Returns a point on the canvas for these shares of the control's width and height. */
function pointOn({ transform, extX, extY }: CFormControlShape, across: number, down: number) {
  const [area] = drawingAreas(user.view.activeSheetView)
  // Shares become lengths in the control's own coordinates, which the transform then maps to the
  // sheet and the area to the canvas. With an `extX` of 40, a share of 0.5 gives 20.
  const [x, y] = [across * extX, down * extY]
  return area!.toCanvas({ x: transform.mapX(x, y), y: transform.mapY(x, y) })
}

type Share = readonly [across: number, down: number]

/** Presses the mouse at the first position, moves it over the others, and releases it at the last one. */
function press(control: CFormControlShape, ...positions: readonly Share[]): void {
  // Without positions the press lands in the middle of the control, which makes `press(box)` a
  // plain tap.
  const [first = [0.5, 0.5], ...others] = positions
  pointerState.isPressed = true
  // `pointerState` must already say pressed here and must be released before `end`, as with a real
  // mouse. The result is undefined where nothing takes the press, hence the optional calls below.
  const drag = pressDrawings(user.view, pointOn(control, ...first), false)
  for (const position of others) drag?.move(pointOn(control, ...position))
  pointerState.isPressed = false
  drag?.end()
}

function bytes(): Uint8Array {
  // Brings the layout up to date before writing, so that two results can be compared byte by byte.
  drawingObjectsOf(user.view).layOutAll()
  return new XlsyFileWriter(user.workbook).write()
}

describe('a tap', () => {
  test('checks and unchecks a check box, and updates its linked cell and dependent formulas', () => {
    const box = add(CheckBox, 'A1:B1', { fmlaLink: '$D$1', checked: CheckState.Mixed })
    user.select('E1')
    user.type('=IF(D1,1,2)')
    user.press('Enter')
    // D1 is still empty, and the linked cell outranks the control's own property, so the box
    // counts as unchecked although it was created as Mixed.
    expect(checkStateOf(box)).toBe(CheckState.Unchecked)
    press(box)
    expect([user.valueOf('D1'), user.valueOf('E1'), checkStateOf(box)]).toEqual(['TRUE', '1', CheckState.Checked])
    press(box)
    expect([user.valueOf('D1'), user.valueOf('E1'), checkStateOf(box)]).toEqual(['FALSE', '2', CheckState.Unchecked])
    // One undo takes back the second press in both places, the cell and the state of the box.
    user.workbook.history.undo()
    expect([user.valueOf('D1'), checkStateOf(box)]).toEqual(['TRUE', CheckState.Checked])
  })

  test('can change a cell on another sheet, and undo stays on that of the control', () => {
    const { workbook, sheet } = user
    // Creating the sheet is kept out of the history, so that the undo below meets the press and
    // not the new sheet.
    const other = workbook.history.withoutRecording(() => createWorksheet(workbook, 1, 'Other'))
    workbook.showSheet(sheet)
    press(add(CheckBox, 'A1:B1', { fmlaLink: 'Other!$D$1' }))
    // Row 0 and column 3 are D1. A checked box stores TRUE, which reads as the number 1, and a
    // missing or empty cell gives undefined.
    const linked = () => other.visitCell(0, 3, cell => cell?.number)
    expect(linked()).toBe(1)
    user.press('Control+z')
    expect([user.sheet, linked()]).toEqual([sheet, undefined])
    user.press('Control+y')
    expect([user.sheet, linked()]).toEqual([sheet, 1])
  })

  test('chooses an option, and deselects only the options of its group', () => {
    add(GroupBox, 'A1:B4')
    // The group box covers A1:B4, so the options in rows 2 and 3 form one group and those in rows
    // 6 and 7 another. Just the first option has a link, yet the whole group uses it: pressing the
    // second one writes 2 to D1.
    const [one, two] = [add(Option, 'A2:A2', { fmlaLink: 'D1' }), add(Option, 'A3:A3')]
    const [outside, other] = [add(Option, 'A6:A6', { checked: CheckState.Checked }), add(Option, 'A7:A7')]
    const chosen = () => [one, two, outside, other].map(isOptionChosen)
    press(two)
    expect([user.valueOf('D1'), ...chosen()]).toEqual(['2', false, true, true, false])
    press(one)
    press(other)
    // Pressing `other` deselects `outside`, its neighbour in the second group, and leaves D1 at 1
    // because that group has no link.
    expect([user.valueOf('D1'), ...chosen()]).toEqual(['1', true, false, false, true])
    user.select('D1')
    user.type('7')
    user.press('Enter')
    // No option of the group has number 7, so none of them stays chosen. The second group does not
    // depend on D1 and keeps its choice.
    expect(chosen()).toEqual([false, false, false, true])
  })

  test('opens the list of a combo box with the texts of its cells', () => {
    user = new TestUser(['Ann | x', '1.5 | y', 'Cy | z'])
    const combo = add(Drop, 'D1:E1', { fmlaRange: 'A1:B3', fmlaLink: 'F1', sel: 2 })
    const heard = user.hear('zyl_onFormControlList')
    press(combo)
    // The range is two columns wide, but the list takes its texts from the first column only.
    expect(heard).toEqual([[combo.id, ['Ann', '1.5', 'Cy'], undefined]])
    user.select('F1')
    user.type('3')
    user.press('Enter')
    // The linked cell counts entries from 1 and `chosenEntry` from 0, so 3 in F1 means index 2.
    expect(chosenEntry(combo)).toBe(2)
  })

  test('goes through a group box, and does nothing on a label', () => {
    const [box, label] = [add(GroupBox, 'A1:B4'), add(Label, 'D1:E2')]
    // An undefined result means that the group box does not take the press, which leaves it to
    // whatever lies beneath.
    expect(pressDrawings(user.view, pointOn(box, 0.5, 0.5), true)).toBeUndefined()
    press(label)
    expect([drawingObjectsOf(user.view).hasSelection, user.workbook.history.canUndo()]).toEqual([false, false])
  })
})

describe('lists', () => {
  const items = Array.from({ length: 30 }, (_, i) => `row ${i + 1}`)

  test('a finger scrolls the rows, and a tap chooses one', () => {
    const list = add(List, 'A1:B8', { items, fmlaLink: 'D1' })
    press(list, [0.2, 0.01])
    expect(user.valueOf('D1')).toBe('1')
    pointerState.isPressed = true
    // Dragging from 0.9 to 0.1 of the height with the touch flag set moves the rows up without
    // choosing one, so D1 keeps its 1.
    const drag = pressDrawings(user.view, pointOn(list, 0.2, 0.9), true)
    drag?.move(pointOn(list, 0.2, 0.1))
    pointerState.isPressed = false
    drag?.end()
    expect(user.valueOf('D1')).toBe('1')
    press(list, [0.2, 0.01])
    // The same point at the top of the list now hits a later row, which proves that the drag
    // scrolled.
    expect(Number(user.valueOf('D1'))).toBeGreaterThan(5)
  })

  test('a list shows as many rows as on paper, although its cells are higher on the screen', () => {
    const list = add(List, 'A1:B8', { items, fmlaLink: 'D1' })
    press(list, [0.2, 0.45])
    // For row 5 to lie at 0.45 of the height, the list must show roughly 9 to 11 rows. If it
    // showed just one row for each of its 8 cells, the press would hit row 4, since 0.45 × 8 =
    // 3.6.
    expect(user.valueOf('D1')).toBe('5')
  })

  test('a tap adds or removes a row if several rows can be chosen', () => {
    const list = add(List, 'A1:B8', { items, selType: ListSelection.Multi, multiSel: '2, 5', fmlaLink: 'D1' })
    press(list, [0.2, 0.01])
    // The chosen rows are kept as sorted text that counts from 1, so row 1 is put before 2 and 5.
    expect(list.formProps.multiSel).toBe('1, 2, 5')
    press(list, [0.2, 0.01])
    // With multiple selection the linked cell stays empty, although `fmlaLink` names D1.
    expect([list.formProps.multiSel, user.valueOf('D1')]).toEqual(['2, 5', ''])
  })

  test('an arrow that is held paints the list only until its end', () => {
    vi.useFakeTimers()
    const list = add(List, 'A1:B8', { items })
    const redraw = vi.spyOn(list, 'redraw')
    // The bottom right corner holds the down arrow of the list's scroll bar, which repeats while
    // it is pressed.
    const drag = pressDrawings(user.view, pointOn(list, 0.99, 0.99), false)
    vi.advanceTimersByTime(5000)
    const steps = redraw.mock.calls.length
    // Without this check the test would also pass if the arrow never scrolled at all.
    expect(steps).toBeGreaterThan(0)
    vi.advanceTimersByTime(5000)
    // The first five seconds suffice to reach the last row, and from then on a held arrow must not
    // cause another redraw.
    expect(redraw).toHaveBeenCalledTimes(steps)
    drag?.end()
  })
})

describe('spin buttons and scroll bars', () => {
  test('a spin button counts between its limits, and holding it down is one undo step', () => {
    vi.useFakeTimers()
    const spin = add(Spin, 'A1:A4', { min: 2, max: 7, inc: 2, fmlaLink: 'D1', val: 5 })
    // The empty linked cell counts as 0 and outranks `val`, even though 0 lies below the minimum
    // of 2.
    expect(valueOf(spin)).toBe(0)
    const drag = pressDrawings(user.view, pointOn(spin, 0.5, 0.2), false)
    // The upper half counts up at once, without waiting for a timer: 0 + 2 = 2.
    expect(user.valueOf('D1')).toBe('2')
    vi.advanceTimersByTime(300)
    expect(user.valueOf('D1')).toBe('4')
    vi.advanceTimersByTime(1000)
    drag?.end()
    vi.advanceTimersByTime(1000)
    // Further steps go from 4 to 6 and then to 8, which is cut to the maximum of 7.
    expect(user.valueOf('D1')).toBe('7')
    press(spin, [0.5, 0.8])
    // The lower half counts down from the limit itself: 7 - 2 = 5.
    expect(user.valueOf('D1')).toBe('5')
    // The first undo takes back the press on the lower half, the second the whole hold with all
    // its steps. D1 is empty again and `val` has its initial 5.
    user.workbook.history.undo()
    user.workbook.history.undo()
    expect([user.valueOf('D1'), spin.formProps.val]).toEqual(['', 5])
  })

  // Each case presses the upper half once, starting from 0. With a minimum of 9 and a maximum of
  // 3, the result is 3, so the maximum must be applied last.
  test.each<[string, ConstructorParameters<typeof Object>[0], number]>([
    ['without a maximum, the value stays 0', {}, 0],
    ['the maximum has priority over the minimum', { min: 9, max: 3 }, 3],
    ['an increment of 0 is treated as 1', { max: 3, inc: 0 }, 1],
  ])('spin button: %s', (_name, props, expected) => {
    const spin = add(Spin, 'A1:A4', props)
    press(spin, [0.5, 0.2])
    expect(valueOf(spin)).toBe(expected)
  })

  test('the thumb of a scroll bar follows the pointer from the point where it was pressed', () => {
    const bar = add(ScrollBar, 'A1:A12', { min: 10, max: 20, fmlaLink: 'D1' })
    // Typing 10 gives the linked cell the minimum, which puts the thumb at the start of its track,
    // where the first drag takes hold of it.
    user.select('D1')
    user.type('10')
    user.press('Enter')
    const { extX, extY } = bar
    // The track is what remains between two square arrow buttons, whose sides equal the bar's
    // width, and a margin of 1 at both ends.
    const length = extY - 2 * extX - 2
    // The thumb fills one eleventh of the track and can travel the other ten, which stand for the
    // ten steps from 10 to 20.
    const [start, travel] = [extX + 1, length * (10 / 11)]
    // Gives a point 0.2 inside the thumb's upper edge when the thumb has covered this part of its
    // travel. Part 0.5 corresponds to 10 + 0.5 × 10 = 15.
    const at = (part: number): Share => [0.5, (start + part * travel + 0.2) / extY]
    press(bar, at(0), at(0.2), at(0.5))
    expect(user.valueOf('D1')).toBe('15')
    // Part 3 lies far beyond the track, so the value stops at 20. This drag must start at 0.5,
    // where the previous one left the thumb.
    press(bar, at(0.5), at(3))
    expect(user.valueOf('D1')).toBe('20')
    user.workbook.history.undo()
    expect(user.valueOf('D1')).toBe('15')
  })

  test('a press beside the thumb scrolls by pages until the thumb is under the pointer', () => {
    vi.useFakeTimers()
    const bar = add(ScrollBar, 'A1:H1', { max: 100, page: 30, horiz: true })
    const drag = pressDrawings(user.view, pointOn(bar, 0.7, 0.5), false)
    expect(valueOf(bar)).toBe(30)
    vi.advanceTimersByTime(2000)
    drag?.end()
    // The pages lead over 30 and 60 to 90. There the thumb has reached the pointer, so scrolling
    // ends although the maximum of 100 would allow more.
    expect(valueOf(bar)).toBe(90)
  })
})

test('a control follows its cells when rows are inserted, and undo restores the same file', () => {
  const box = add(CheckBox, 'A5:B5', { fmlaLink: 'Sheet1!$D$5' })
  const { workbook, sheet } = user
  const before = bytes()
  insertRows(sheet, 0)
  expect(box.formProps.fmlaLink).toBe('Sheet1!$D$6')
  // The inserted row moved the box, so its geometry must be renewed before `press` looks for its
  // middle.
  drawingObjectsOf(user.view).layOutAll()
  press(box)
  expect(user.valueOf('D6')).toBe('TRUE')
  // The first undo takes back the press, the second the inserted row. Comparing whole files also
  // covers the link and the anchor.
  workbook.history.undo()
  workbook.history.undo()
  expect(bytes()).toEqual(before)
  press(box)
  expect(user.valueOf('D5')).toBe('TRUE')
  workbook.history.undo()
  workbook.history.redo()
  expect(user.valueOf('D5')).toBe('TRUE')
})

test('controls on a copied sheet are linked to the cells of the copy', () => {
  add(CheckBox, 'A1:B1', { fmlaLink: 'Sheet1!D1' })
  copyWorksheet(user.workbook, user.sheet, { name: 'Copy' })
  const copy = user.workbook.sheets.find(({ name }) => name === 'Copy')
  // The link names its sheet explicitly, so the copy has to exchange that name; otherwise its box
  // would change the original sheet.
  expect(copy?.drawings.list.filter(isFormControl).map(({ formProps }) => formProps.fmlaLink)).toEqual(['Copy!D1'])
})

test('a control changes only cells that the user may change, even if the control itself is locked', () => {
  const { sheet } = user
  const [locked, free] = [add(CheckBox, 'A1:B1', { fmlaLink: 'D1' }), add(CheckBox, 'A2:B2')]
  // Cells are locked by default, so the protection blocks D1. The second box has no link and
  // therefore changes no cell, which is why it still works with `objects` set.
  sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
  const heard = user.hear('zyl_onError')
  press(locked)
  press(free)
  expect([checkStateOf(locked), checkStateOf(free), user.valueOf('D1')]).toEqual([
    CheckState.Unchecked,
    CheckState.Checked,
    '',
  ])
  // Exactly one error is reported, the one for the refused change of D1.
  expect(heard.map(([id]) => id)).toEqual([c_oZylError.ID.ProtectedSheetCellError])
})

test('controls can change unlocked cells even if no cell can be selected', () => {
  const { sheet } = user
  const [locked, open] = [add(CheckBox, 'A1:B1', { fmlaLink: 'D1' }), add(CheckBox, 'A2:B2', { fmlaLink: 'D2' })]
  setFormat(sheet.getRangeByAddress('D2')!, formatProperties.locked, false)
  // These flags forbid what they name. Selection is ruled out for both kinds of cells, so whether
  // a control may write depends on the cell's lock alone.
  const forbidden = { sheet: true, selectLockedCells: true, selectUnlockedCells: true }
  sheet.protection = new SheetProtectionInfo(forbidden).share()
  const heard = user.hear('zyl_onError')
  press(locked)
  press(open)
  expect([user.valueOf('D1'), user.valueOf('D2')]).toEqual(['', 'TRUE'])
  expect(heard.map(([id]) => id)).toEqual([c_oZylError.ID.ProtectedSheetCellError])
})

test('a saved file keeps controls, their order among the drawings, and their unused properties', () => {
  const { sheet, workbook } = user
  const objects = drawingObjectsOf(user.view)
  workbook.history.withoutRecording(() => {
    objects.insertDrawing(createShape('rect', { x: 10, y: 10, width: 20, height: 10 }))
    // A list has no use for a caption or a direction, but both must survive saving. The caption
    // also checks a letter outside ASCII.
    add(List, 'A1:B4', { items: ['one', 'two'], sel: 2, multiSel: '1', horiz: false, caption: 'Zoë' })
    objects.insertDrawing(createShape('ellipse', { x: 10, y: 10, width: 20, height: 10 }))
  })
  const payload = bytes()
  const opened = new Workbook()
  new XlsyFileReader('document').read(payload, opened)
  const { list } = opened.sheets[0]!.drawings
  expect(list.map(({ kind }) => kind)).toEqual(['shape', 'control', 'shape'])
  const [, control] = list
  expect(
    control && isFormControl(control) && control.formProps.isEqual(sheet.drawings.list.find(isFormControl)!.formProps),
  ).toBe(true)
  // Writing the opened workbook again must give identical bytes, so nothing may be lost or
  // reordered in reading.
  expect(new XlsyFileWriter(opened).write()).toEqual(payload)
})

test('the package of a control contains its linked cell, but nothing else of the workbook', () => {
  const spin = add(Spin, 'A1:A4', { max: 9, fmlaLink: '$D$3' })
  press(spin, [0.5, 0.2])
  user.select('E3')
  user.type('other')
  user.press('Enter')
  // The default of an empty array makes the expectation below fail readably, rather than the
  // destructuring throw, if the package is empty.
  const [[name, linked] = []] = buildLinkedCellPackage(spin, user.workbook)
  expect([name, linked?.range.rectangle.toA1(), linked?.range.getValueText()]).toEqual(['Sheet1', 'D3', '1'])
  // Four columns reach from A to D, so the text in E3 was left out. Building the package adds no
  // sheet to the user's own workbook.
  expect([linked?.sheet.cellColumnCount, user.workbook.sheets.length]).toEqual([4, 1])
  // A link that is no cell reference gives an empty package instead of an error.
  expect(buildLinkedCellPackage(add(Spin, 'A9:A9', { fmlaLink: 'no cell' }), user.workbook).size).toBe(0)
})

test('a copied control is pasted with its linked cell, and the paste can be undone', () => {
  const [linked, other] = [add(CheckBox, 'B2:C2', { fmlaLink: '$E$1', caption: 'Gift' }), add(Label, 'B4:C4')]
  const { controller } = drawingObjectsOf(user.view)
  // Just one of the two controls is selected, and so the payload must contain a single drawing.
  selectDrawing(controller, linked, 0)
  const payload = sheetPayload(user.sheet, [], propertiesOfDrawings(user.sheet))
  // The reader expects the payload without its leading format prefix.
  const pasted = readSheetPayload(payload.slice(PayloadPrefix.xls.length))!
  expect(pasted.sheet.drawings.list).toHaveLength(1)
  // Column 1 and row 9, counted from 0, are B10. The pasted control must be anchored in that row.
  user.sheet.selection.reset(new CellRectangle(1, 9))
  pasteDrawings(user.view, pasted)
  const [, , copy] = user.sheet.drawings.list
  // The pasted link keeps its text and still names E1, although the control itself moved down.
  expect(isFormControl(copy!) && [copy.formProps.fmlaLink, anchorOf(copy).coords.fromRow]).toEqual(['$E$1', 9])
  expect(controller.selectedDrawings).toEqual([copy])
  user.workbook.history.undo()
  expect(user.sheet.drawings.list).toEqual([linked, other])
})
