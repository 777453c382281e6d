/*
 * Exercises the commands for drawings from selection to undo: locking, restoring selections,
 * editing text, keys, properties, order, connectors and tables. Most tests select drawings on a
 * plain page, run a command or press a key, and then compare the drawings, the selection and the
 * undo steps in `page.history.points`. The page and its three shapes are built anew before every
 * test, so tests can change them freely. Where locking itself matters, a test replaces
 * `page.requestLock` to record what is asked for and to choose when the answer comes.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { Table } from '../../../../word/tables/table'
import { c_oZylFill, c_oZylStrokeType, TextAnchor } from '../../../base/constants/drawing-codes'
import { resetEngine } from '../../../base/reset-engine'
import { solidFillFromRgb } from '../../format/fills'
import { zyl_CColor } from '../../format/interface-colors'
import { CLineSpec } from '../../format/lines'
import { CTransform2D } from '../../format/transform'
import { zyl_CStroke } from '../../format/stroke-conversion'
import { CConnectionProps } from '../../format/non-visual-properties'
import { drawingFields, nonVisualFields, shapeFields, transformFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { Shape } from '../../objects/shape/shape'
import { CTableFrame } from '../../objects/table-frame'
import { createShape } from '../../objects/shape/shape-factory'
import { shapeWith, textOf } from '../../objects/shape/shapes.test-model'
import { applyDrawingProps } from './apply-properties'
import { runObjectsCommand, runSelectionCommand } from './command-protocol'
import { describeSelection } from './describe-selection'
import { pressDrawingKey } from '../gestures/drawing-keys'
import { buildGroup } from './grouping'
import { zyl_CFillSolid, zyl_CImgProperty, zyl_CShapeFill, zyl_CShapeProperty } from './interface-records'
import type { LockAnswer } from '../owner'
import { Hand, PlainPage } from '../plain-page.test-model'
import { clearSelection, getSelectedDrawings, selectAll, selectMember } from '../selection/selection'
import { restoreSelectionSnapshot, takeSelectionSnapshot } from '../selection/selection-snapshot'
import { removeSelection, typeText } from '../text/text-commands'
import { startTextEditOfSelection, TextEditResult } from '../text/text-editing'
import { getTextTargetContent, getTextTargetDrawing } from '../text/text-target'

let page: PlainPage
let shapes: readonly [Shape, Shape, Shape]

// The shapes stand in a row at x = 10, 60 and 110, each 40 wide and 20 high. Many expected numbers
// below follow from these boxes. The second one differs on purpose: it is an ellipse and has no
// text.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  shapes = [
    shapeWith('First', { box: [10, 10, 40, 20] }, page),
    shapeWith('', { box: [60, 10, 40, 20], preset: 'ellipse' }, page),
    shapeWith('Third', { box: [110, 10, 40, 20] }, page),
  ]
  page.fill(shapes)
})

const selected = (): readonly GraphicObjectBase[] => getSelectedDrawings(page.controller)
/**
 * Returns whether the key was handled, which is false for Delete when nothing is selected.
 */
const press = (key: string, ctrlKey = false): boolean =>
  pressDrawingKey(page.controller, { key, ctrlKey, shiftKey: false, metaKey: false })

describe('a command', () => {
  // Always turns the first shape, whatever is selected, so the tests can tell the effect of a
  // command from its handling of the selection.
  const turnFirst = (): void => transformFields.rot.set(shapes[0], 1)

  test('waits for its lock, and then restores the selection for which it was called', () => {
    const asked: (readonly GraphicObjectBase[])[] = []
    let answer: LockAnswer = () => {}
    // Keeps the callback instead of calling it, so the test can change the selection while the
    // command is still waiting.
    page.requestLock = (drawings, then) => {
      asked.push(drawings)
      answer = then
      return true
    }
    page.select(shapes[0])
    // True only means that the command was accepted, as the shape isn't turned before the lock is
    // granted. `extra` adds a drawing to the lock without selecting it.
    expect(runSelectionCommand(page.controller, turnFirst, { extra: [shapes[1]] })).toBe(true)
    page.select(shapes[2])
    // A refused lock must leave no trace: no undo step, and the selection made in the meantime
    // stays.
    answer(false, false)
    expect([page.history.points, selected()]).toEqual([[], [shapes[2]]])
    // The same request is now granted. The command runs with the first shape selected again,
    // although the third was selected while it waited. Both requested shapes end up with the lock
    // 'own'.
    answer(true, false)
    expect([shapes[0].rot, selected(), shapes.map(({ lock }) => lock)]).toEqual([
      1,
      [shapes[0]],
      ['own', 'own', 'none'],
    ])
    expect(asked).toEqual([[shapes[0], shapes[1]]])
    // No lock is requested, so the selection isn't restored.
    page.select(shapes[2])
    expect(runObjectsCommand(page.controller, turnFirst, [shapes[0]], { skipsLock: true })).toBe(true)
    expect([selected(), asked.length]).toEqual([[shapes[2]], 1])
    // On a locked page the command is turned down at once, with undefined instead of true.
    page.isLocked = true
    expect(runSelectionCommand(page.controller, turnFirst)).toBeUndefined()
  })

  test('locks a group once for all its members, and ends properly after an error', () => {
    const group = buildGroup(shapes)!
    const asked: unknown[] = []
    page.requestLock = (drawings, then) => {
      asked.push(drawings)
      // Answers immediately, so the error thrown by the command reaches the caller of
      // `runObjectsCommand()` and can be caught below.
      then(true, true)
      return true
    }
    const events: string[] = []
    Object.assign(page, { events: { raise: (name: string) => events.push(name) } })
    // Changes and recalculates the shape before it throws, so both the stored and the calculated
    // rotation have to be taken back.
    const fail = (): void => {
      turnFirst()
      shapes[0].recalculate()
      throw new Error('Half-way')
    }
    expect(() => runObjectsCommand(page.controller, fail, [shapes[0], shapes[2]])).toThrow('Half-way')
    // Two members were passed, but the one request names just their group. The end event must
    // follow even after an error, or listeners would consider the action still running.
    expect([asked, events]).toEqual([[[group]], ['zyl_onUserActionStart', 'zyl_onUserActionEnd']])
    // The stored rotation is undefined again rather than 0, as it was before the command, and the
    // abandoned change can't be undone because it left no step.
    expect([shapes[0].props.spPr.xfrm.rot, shapes[0].rot, page.history.points]).toEqual([undefined, 0, []])
  })
})

describe('the selection', () => {
  test('selectAll() selects the drawings of the page from front to back, and keeps text being edited', () => {
    selectAll(page.controller)
    // The page lists its drawings from back to front, hence the reversed order.
    expect(selected()).toEqual(shapes.toReversed())
    page.select(shapes[0])
    startTextEditOfSelection(page.controller)
    selectAll(page.controller)
    expect([selected(), getTextTargetDrawing(page.controller)]).toEqual([[shapes[0]], shapes[0]])
  })

  test('can be restored for text and drawings, as far as they still exist', () => {
    const { controller } = page
    // Each entry holds a snapshot, a function that reads the current state, and what that function
    // returned when the snapshot was taken.
    const states: (readonly [ReturnType<typeof takeSelectionSnapshot>, () => unknown, unknown])[] = []
    const note = (state: () => unknown): void => void states.push([takeSelectionSnapshot(controller), state, state()])
    page.select(shapes[0])
    startTextEditOfSelection(controller)
    note(() => [getTextTargetDrawing(controller)?.id, shapes[0].textContent!.selection.isUsed])
    page.select(shapes[1], shapes[2])
    note(() => selected().map(({ id }) => id))
    clearSelection(controller)
    // Goes through the list twice, so the text selection is restored both from an empty selection
    // and from selected drawings.
    for (const [snapshot, state, expected] of [...states, ...states]) {
      restoreSelectionSnapshot(controller, snapshot)
      expect(state()).toEqual(expected)
    }
    // A snapshot can outlive its drawings. Restoring one whose only drawing is deleted gives an
    // empty selection, not an error.
    drawingFields.deleted.set(shapes[0], true)
    restoreSelectionSnapshot(controller, states[0]![0])
    expect([selected(), getTextTargetDrawing(controller)]).toEqual([[], undefined])
  })
})

test('text can be edited in only one drawing at a time, and not if it is protected', () => {
  page.select(shapes[0], shapes[2])
  // With two drawings selected it would be unclear whose text is meant, so nothing starts.
  expect(startTextEditOfSelection(page.controller)).toBe(TextEditResult.None)
  page.select(shapes[0])
  expect(startTextEditOfSelection(page.controller)).toBe(TextEditResult.Started)
  page.select(shapes[1])
  // The result is a set of flags. Starting in the ellipse, which was created without text, also
  // reports a change, unlike starting in the first shape.
  expect(startTextEditOfSelection(page.controller)).toBe(TextEditResult.Started | TextEditResult.Changed)
  expect(textOf(shapes[1])).toBe('')
  page.canEdit = false
  page.select(shapes[0])
  expect(startTextEditOfSelection(page.controller)).toBe(TextEditResult.None)
})

test('keys move and delete drawings, and begin and end editing their text', () => {
  expect(press('Delete')).toBe(false)
  page.select(shapes[0])
  press('ArrowRight')
  // One press moves the shape by 1 mm, from 10 to 11. Rounding to thousandths hides errors of the
  // conversion between units.
  expect(Math.round(shapes[0].x * 1000)).toBe(11_000)
  press('Enter')
  expect(getTextTargetDrawing(page.controller)).toBe(shapes[0])
  // While text is edited, deleting keys act on the text and not on the shape. One Backspace
  // removes all of "First", so Enter has selected the whole text.
  press('Backspace')
  expect(textOf(shapes[0])).toBe('')
  // Escape leaves the text but keeps the shape selected, which is why the next Delete removes the
  // shape itself.
  press('Escape')
  expect([getTextTargetDrawing(page.controller), selected()]).toEqual([undefined, [shapes[0]]])
  press('Delete')
  expect([page.drawings, selected()]).toEqual([shapes.slice(1), []])
  // The three steps are the deleted shape, the deleted text and the move. Enter and Escape must
  // not add steps of their own, or x wouldn't be back at 10.
  for (let i = 0; i < 3; i++) page.undo()
  expect([page.drawings, shapes[0].x, textOf(shapes[0])]).toEqual([shapes, 10, 'First'])
  page.canEdit = false
  page.select(shapes[0])
  expect([removeSelection(page.controller), page.drawings.length]).toEqual([false, 3])
})

test('deleting the last member of a group also deletes the group', () => {
  const group = buildGroup(shapes)!
  // Empties the list in place, so that the group takes the place of its members on the page.
  page.drawings.length = 0
  page.fill([group])
  const { controller } = page
  selectMember(controller, group, shapes[0], 0)
  expect(press('Delete')).toBe(true)
  // The group shrinks to the members that are left: its left edge moves from 10 to 60, where the
  // second shape begins.
  expect([group.spTree, Math.round(group.x)]).toEqual([shapes.slice(1), 60])
  for (const member of shapes.slice(1)) selectMember(controller, group, member, 0)
  press('Delete')
  expect(page.drawings).toEqual([])
  // One undo brings back the group with two members, the other the first member and the old left
  // edge.
  page.undo()
  page.undo()
  expect([page.drawings, group.spTree, Math.round(group.x)]).toEqual([[group], shapes, 10])
})

describe('properties', () => {
  const shapeProps = (fields: Partial<zyl_CShapeProperty>): zyl_CShapeProperty =>
    Object.assign(new zyl_CShapeProperty(), fields)

  test('differing values are undefined, and only changed values are applied', () => {
    page.select(shapes[0], shapes[1])
    const { kind, value } = describeSelection(page.controller)!
    const { ShapeProperties: shape } = value
    expect([kind, value.Width, value.Position, shape?.type, shape?.Anchor]).toEqual([
      'shape',
      40,
      undefined,
      undefined,
      TextAnchor.ctr,
    ])
    // Applying an unchanged description must do nothing. The undefined type stands for "differs",
    // so the ellipse must not turn into a rectangle.
    applyDrawingProps(page.controller, value)
    expect([page.history.points, shapes[0].x, shapes[1].getGeometry()?.preset]).toEqual([[], 10, 'ellipse'])

    const color = new zyl_CColor(10, 20, 30)
    const fill = Object.assign(new zyl_CShapeFill(), {
      type: c_oZylFill.FILL_TYPE_SOLID,
      fill: Object.assign(new zyl_CFillSolid(), { color }),
    })
    const stroke = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_NONE })
    // Five properties for two shapes make a single undo step. Height isn't given, so it stays 20
    // while the width becomes 30.
    applyDrawingProps(page.controller, shapeProps({ fill, stroke, type: 'star5', Width: 30, Anchor: TextAnchor.b }))
    expect(page.history.points).toHaveLength(1)
    for (const drawing of shapes.slice(0, 2)) {
      expect([drawing.brush?.getRGBAColor().G, drawing.pen?.fill?.type, drawing.extX, drawing.extY]).toEqual([
        20,
        c_oZylFill.FILL_TYPE_NOFILL,
        30,
        20,
      ])
      expect(drawing.getGeometry()?.preset).toBe('star5')
    }
    page.undo()
    expect([shapes[0].extX, shapes[0].getGeometry()?.preset]).toEqual([40, 'rect'])
  })

  test('lines that differ keep their common fields, and a missing line its width', () => {
    const { STROKE_COLOR, STROKE_NONE } = c_oZylStrokeType
    // Line widths are stored in EMU, 36000 to a millimetre, but described in mm: 36000 is shown as
    // 1.
    const line = (green: number, w: number) => new CLineSpec({ fill: solidFillFromRgb(0, green, 0), w }).share()
    const describe = (...drawings: Shape[]) => {
      page.recalculate()
      page.select(...drawings)
      const { type, width, color } = describeSelection(page.controller)!.value.ShapeProperties!.stroke!
      return [type, width, color?.g]
    }
    shapeFields.ln.set(shapes[0], line(10, 36000))
    shapeFields.ln.set(shapes[1], line(20, 36000))
    // Only the green parts differ, 10 and 20, so the colour as a whole is undefined while type and
    // width survive.
    expect(describe(shapes[0], shapes[1])).toEqual([STROKE_COLOR, 1, undefined])
    shapeFields.ln.set(shapes[1], line(10, 72000))
    expect(describe(shapes[0], shapes[1])).toEqual([STROKE_COLOR, undefined, 10])
    // Placeholders usually have a width at most.
    drawingFields.style.set(shapes[2], undefined)
    // Without a style and a fill, nothing gives this line a colour. It is described as "none", yet
    // its width of 1 mm must not get lost.
    shapeFields.ln.set(shapes[2], new CLineSpec({ w: 36000 }).share())
    expect(describe(shapes[2]).slice(0, 2)).toEqual([STROKE_NONE, 1])
  })

  test('size and position of groups and their members are those on the page', () => {
    transformFields.rot.set(shapes[0], 0.5)
    page.recalculate()
    const group = buildGroup(shapes)!
    page.drawings.length = 0
    page.fill([group])
    // Applies the same change twice, then checks that the description shows the wanted values.
    // Rounding to three decimals allows for the scaling inside groups.
    const give = (changes: Partial<zyl_CImgProperty>): void => {
      for (let i = 0; i < 2; i++) applyDrawingProps(page.controller, Object.assign(new zyl_CImgProperty(), changes))
      const { Width, Height, Rotation, Position } = describeSelection(page.controller)!.value
      const shown = JSON.stringify({ Width, Height, Rotation, Position }, (_name, value: unknown) =>
        typeof value === 'number' ? Math.round(value * 1000) / 1000 : value,
      )
      expect(JSON.parse(shown)).toMatchObject(changes)
    }
    page.select(group)
    give({ Width: 70, Height: 50 })
    give({ Rotation: 1, Position: { x: 20, y: 30 } })
    const { transform } = shapes[2]
    // Remembers where the third shape is on the page, since changing its neighbour must not shift
    // it, even when the group's own box has to adapt.
    const corner = [transform.mapX(0, 0), transform.mapY(0, 0)]
    selectMember(page.controller, group, shapes[1], 0)
    give({ Width: 30 })
    give({ Position: { x: 90, y: 80 } })
    expect([transform.mapX(0, 0), transform.mapY(0, 0)]).toEqual(corner.map(length => expect.closeTo(length)))
    // Each change was applied twice, but the second time changes nothing and adds no undo step.
    expect(page.history.points).toHaveLength(4)
  })

  test('"no fill" is stored explicitly, and a new colour keeps the transparency', () => {
    shapeFields.fill.set(shapes[0], Object.assign(solidFillFromRgb(1, 2, 3), { transparent: 100 }))
    page.select(shapes[0])
    const solid = Object.assign(new zyl_CFillSolid(), { color: new zyl_CColor(9, 9, 9) })
    const fill = Object.assign(new zyl_CShapeFill(), { type: c_oZylFill.FILL_TYPE_SOLID, fill: solid })
    // The new fill says nothing about transparency, so the 100 stored before has to remain.
    applyDrawingProps(page.controller, shapeProps({ fill }))
    expect(shapes[0].props.spPr.fill?.transparent).toBe(100)
    const none = Object.assign(new zyl_CShapeFill(), { type: c_oZylFill.FILL_TYPE_NOFILL })
    applyDrawingProps(page.controller, shapeProps({ fill: none }))
    expect(shapes[0].props.spPr.fill?.type).toBe(c_oZylFill.FILL_TYPE_NOFILL)
  })

  // Index 0 is the back of the page. For 'forward' with shapes 0 and 1, shape 1 goes first, giving
  // 0, 2, 1, and then shape 0, giving 2, 0, 1. In the opposite sequence shape 0 would be blocked
  // by shape 1. Shape 2 is already in front, so moving it forward changes nothing.
  test.each([
    ['front', [0, 1], [2, 0, 1]],
    ['back', [1, 2], [1, 2, 0]],
    ['forward', [0, 1], [2, 0, 1]],
    ['forward', [2], [0, 1, 2]],
    ['backward', [1], [1, 0, 2]],
  ] as const)('order "%s" for the shapes %j results in the order %j', (Order, moved, expected) => {
    page.select(...moved.map(index => shapes[index]))
    applyDrawingProps(page.controller, Object.assign(new zyl_CImgProperty(), { Order }))
    expect(page.drawings.map(drawing => shapes.findIndex(shape => shape === drawing))).toEqual(expected)
  })
})

test('connectors follow shapes that are resized or moved without dragging', () => {
  const line = createShape('straightConnector1', { x: 0, y: 0, width: 1, height: 1 }, page.colorContext)
  page.fill([line])
  const ties = { stCxnId: shapes[0].id, stCxnIdx: 3, endCxnId: shapes[2].id, endCxnIdx: 1 }
  // Tying the line doesn't move it yet: it is still 1 wide when everything is undone at the end.
  nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps(ties).share())
  page.select(shapes[2])
  applyDrawingProps(
    page.controller,
    Object.assign(new zyl_CShapeProperty(), { Position: { x: 110, y: 60 }, Width: 30 }),
  )
  const { left, top, right, bottom } = line.bounds
  // The line runs from the middle of the first shape's right side, (50, 20), to the middle of the
  // third shape's left side, (110, 60 + 20 / 2).
  expect([left, top, right, bottom].map(Math.round)).toEqual([50, 20, 110, 70])
  // The fourth connection site of a triangle is at its bottom.
  const asked: unknown[] = []
  page.requestLock = (drawings, then) => {
    asked.push(drawings)
    then(true, true)
    return true
  }
  page.select(shapes[0])
  applyDrawingProps(page.controller, Object.assign(new zyl_CShapeProperty(), { type: 'rtTriangle' }))
  // The start moves to the middle of the bottom side: 10 + 40 / 2 = 30 and 10 + 20 = 30.
  expect([line.bounds.left, line.bounds.top].map(Math.round)).toEqual([30, 30])
  // The connector isn't selected but changes too, so it must be part of the same lock request.
  expect(asked).toEqual([[shapes[0], line]])
  page.undo()
  page.undo()
  expect([line.extX, shapes[2].y]).toEqual([1, 10])
})

test('Tab moves through the cells of a table, and a finger can tap into a cell near the edge', () => {
  const frame = new CTableFrame()
  const table = new Table(undefined, { rows: 2, columns: 2, grid: [30, 30], presentation: true })
  drawingFields.table.put(frame, table)
  shapeFields.xfrm.put(frame, new CTransform2D({ offX: 20, offY: 100, extX: 60, extY: 20 }).share())
  page.fill([frame])
  const [mouse, finger] = [new Hand(page), new Hand(page, { isFinger: true })]
  mouse.click([25, 105])
  expect(getTextTargetDrawing(page.controller)).toBe(frame)
  // The upper border of the table serves to move it, even while its text is edited.
  expect(mouse.cursorAt([40, 100])).toBe('move')
  const cell = () => table.getContainers().indexOf(getTextTargetContent(page.controller)!)
  // Starts in cell 0. The fourth Tab leaves the last cell, 3, and adds a row, whose first cell is
  // 4.
  const visited = Array.from({ length: 4 }, () => {
    press('Tab')
    return cell()
  })
  expect([visited, table.rows.length]).toEqual([[1, 2, 3, 4], 3])
  // If whole cells are selected, starting to edit their text empties them.
  typeText(page.controller, 'Text', 0)
  selectAll(page.controller)
  expect(startTextEditOfSelection(page.controller)).toBe(TextEditResult.Started | TextEditResult.Changed)
  expect(frame.getParagraphs().every(paragraph => paragraph.isEmpty())).toBe(true)
  // This point is only 2 mm from the left and upper edges. A finger must still reach the text
  // there instead of grabbing the border.
  finger.click([22, 102])
  expect(getTextTargetDrawing(page.controller)).toBe(frame)
  expect(cell()).toBe(0)
  // Dragging the border by (10, 20) moves the frame from (20, 100) to (30, 120).
  mouse.drag([40, 100], [50, 120])
  expect([Math.round(frame.x), Math.round(frame.y)]).toEqual([30, 120])
})
