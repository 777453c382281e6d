/*
 * Checks that drawings and sparklines keep their places, sizes and contents while the sheet around
 * them changes, on the screen, on paper and through undo and redo. The tests change a sheet
 * through its model, the drawing controller or simulated presses. Positions are laid out on
 * demand, so the tests flush the canvases or call `layOutAll` before they read them. Several tests
 * record a list of states and then walk the history back and forth, comparing against that list.
 * Printed and drawn results are found by looking for pixels of one exact color.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylStrokeType } from '../../../common/base/constants/drawing-codes'
import { platform } from '../../../common/base/platform'
import { resetEngine } from '../../../common/base/reset-engine'
import { applyDrawingProps } from '../../../common/drawing/control/commands/apply-properties'
import { alignSelectionAt } from '../../../common/drawing/control/commands/arranging'
import { pointerDown, pointerMove, pointerUp } from '../../../common/drawing/control/controller'
import { buildGroup } from '../../../common/drawing/control/commands/grouping'
import { groupSelection, ungroupSelection } from '../../../common/drawing/control/commands/group-commands'
import { endDrawingTool, removeAllInk, startPen } from '../../../common/drawing/control/commands/ink-tools'
import { zyl_CImgProperty } from '../../../common/drawing/control/commands/interface-records'
import { currentPointer } from '../../../common/drawing/control/gestures/pointer-state'
import { clearSelection, selectAll, selectMember } from '../../../common/drawing/control/selection/selection'
import { typeText } from '../../../common/drawing/control/text/text-commands'
import { zyl_CStroke } from '../../../common/drawing/format/stroke-conversion'
import { CConnectionProps } from '../../../common/drawing/format/non-visual-properties'
import { CSignatureLine } from '../../../common/drawing/format/signature-line'
import { solidFillFromRgb } from '../../../common/drawing/format/fills'
import { CConnectorShape } from '../../../common/drawing/objects/shape/connector-shape'
import { drawingFields, shapeFields } from '../../../common/drawing/objects/drawing-props'
import { getPictureFill } from '../../../common/drawing/objects/picture/image-ids'
import type { CShapeGroup } from '../../../common/drawing/objects/shape/shape-group'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import { imageLoader } from '../../../common/images/image-loader'
import { pointerState } from '../../../common/input/pointer-state'
import { RgbColor } from '../../format/cell-colors'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { spanOf } from '../../model/drawings/anchor-spans'
import { distanceBetween } from '../../model/drawings/cell-places'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { setColumnsHidden, setColumnWidth, setRowHeight, setRowsHidden } from '../../model/lines/sheet-sizes'
import { applyFrozenCell } from '../../model/sheet-settings'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { SparklineAxis, SparklineGroup, SparklineType } from '../../model/sparklines/sparkline-group'
import { insertColumns, insertRows } from '../../model/structure/insert-delete'
import { addSparklineGroup } from '../../model/sparklines/sparkline-changes'
import { sparklinesFromRanges } from '../../model/sparklines/sparkline-ranges'
import { alignmentProperties } from '../../format/style-manager'
import { setFormat } from '../../model/range/range-format'
import { sortRange } from '../../model/range/range-sort'
import type { BookView } from '../book/book-view'
import { insertImageIntoSmartArtShape } from '../../model/book/workbook-drawings'
import { TestUser } from '../book/book-view.test-model'
import { insertSmartArt } from './insert-smart-art'
import { coverView } from '../book/covered-view'
import { isOnActiveCell } from '../input/grid-press'
import { calcPrintPages, drawPage } from '../print/print-pages'
import { selectHeaderRange } from '../selection/change-selection'
import { pixelsOf } from '../sheet/sheet-view.test-model'
import { pressDrawings, selectedDrawingsBox } from './drawing-gestures'
import './drawing-layer'
import { addShapeByPreset, insertPictures } from './insert-drawings'
import { applyPictureProps } from './picture-properties'
import { drawingAreas } from './sheet-drawing-area'
import { addSignatureLine } from './signature-lines'
import { drawingObjectsOf } from './sheet-drawing-objects'
import { type AxisLimits, computeGroupAxis } from './sparkline-axis'
import './sparkline-layer'
import { sparklineStylePreviews } from './sparkline-previews'
import { readValues, type SparklineValues } from './sparkline-values'
import { SparklineView } from './sparkline-view'

beforeEach(resetEngine)

/**
 * Selects the cell first, because a preset shape is placed at the active cell. The returned
 * drawing is the first one of the sheet, so a second call for the same user adds a shape but still
 * returns the earlier one.
 */
function withShape(user: TestUser, cell = 'C4') {
  const { view } = user
  const objects = drawingObjectsOf(view)
  const { r1: row, c1: column } = CellRectangle.fromA1(cell)!
  view.activeSheetView.model.selection.reset(new CellRectangle(column, row), { row, column })
  addShapeByPreset(objects, 'rect')
  view.canvases.flush()
  const [drawing] = objects.getDrawings()
  return { objects, drawing: drawing!, view }
}

describe('drawings on the grid', () => {
  test.each([
    ['left-to-right sheet', false, 0],
    ['right-to-left sheet', true, 0],
    ['frozen rows and columns', false, 3],
  ])('stay on their cells at every zoom, with unchanged anchors: %s', (_name, rightToLeft, frozen) => {
    const user = new TestUser()
    const { model } = user.view.activeSheetView
    // The view settings are replaced by a changed copy instead of being changed in place, since
    // `share` hands out objects that others may hold too.
    model.view = Object.assign(model.view.copy(), { rightToLeft }).share()
    if (frozen > 0) applyFrozenCell(model, new CellRectangle(frozen, frozen))
    const { drawing, view, objects } = withShape(user)
    const { coords } = anchorOf(drawing)
    for (const zoom of [0.5, 0.9, 1.1, 1.75, 3, 1]) {
      view.setZoom(zoom)
      view.canvases.flush()
      objects.layOutAll()
      const sheetView = view.activeSheetView
      const area = drawingAreas(sheetView)[0]!
      // On a right-to-left sheet columns start at their right edge, so the corner that belongs to
      // C4 is the right one, at `x + extX`.
      const corner = area.toCanvas({ x: drawing.x + (rightToLeft ? drawing.extX : 0), y: drawing.y })
      // C4 has the zero-based column 2 and row 3. The offset of the pane is subtracted because
      // frozen rows and columns split the sheet into panes that scroll separately.
      const left = sheetView.columnLeft(2) - area.pane.offsetX
      expect(Math.abs(corner.x - sheetView.toCanvasX(left))).toBeLessThan(1)
      expect(Math.abs(corner.y - (sheetView.rowTop(3) - area.pane.offsetY))).toBeLessThan(1)
      // Compares identity, not just values: zooming must not even replace the coordinates by equal
      // ones, or rounding could creep into the anchor.
      expect(anchorOf(drawing).coords).toBe(coords)
    }
  })

  test.each([
    ['rect', 'E10', true],
    ['line', 'C4', false],
  ])('a new %s at %s moves when a column is inserted before it', (preset, cell, rightToLeft) => {
    const user = new TestUser()
    const { model } = user.view.activeSheetView
    model.view = Object.assign(model.view.copy(), { rightToLeft }).share()
    const objects = drawingObjectsOf(user.view)
    const { r1: row, c1: column } = CellRectangle.fromA1(cell)!
    model.selection.reset(new CellRectangle(column, row), { row, column })
    addShapeByPreset(objects, preset)
    const anchor = anchorOf(objects.getDrawings()[0]!)
    const { width } = anchor
    // The shape begins exactly at the corner of its cell. This is the edge case for the insertion
    // below, which happens at that same column: E has index 4, and the anchor must go to 5 instead
    // of staying and stretching.
    expect(anchor.coords).toMatchObject({ fromCol: column, fromColOff: 0, fromRow: row, fromRowOff: 0 })
    insertColumns(model, column)
    user.view.canvases.flush()
    expect([anchor.coords.fromCol, anchor.width]).toEqual([column + 1, expect.closeTo(width)])
  })

  test('a shape is still drawn while only text that extends beyond it is visible', () => {
    const { drawing, objects, view } = withShape(new TestUser())
    // Forty lines need far more height than the shape has, so the text runs out below it.
    typeText(objects.controller, 'Line\n'.repeat(40), 0)
    view.canvases.flush()
    const { left, right, bottom } = drawing.bounds
    // Lays out a strip of height 10 that starts the given distance below the shape. At 60 the
    // strip still meets the overflowing text, and at 400 it is past the end of it.
    const shownBelow = (distance: number) =>
      objects.layOutIn({ left, right, top: bottom + distance, bottom: bottom + distance + 10 })
    expect([shownBelow(60), shownBelow(400)]).toEqual([[drawing], []])
  })

  test('a shape that is rotated beyond the edge of the sheet is moved back onto it', () => {
    const { drawing, objects } = withShape(new TestUser(), 'A1')
    // The order matters: the shape is first made 60 wide and 10 high at the top of the sheet. A
    // quarter turn around its center at 5 would make it reach from -25 to 35, so it has to be
    // moved down by 25 and ends up from 0 to 60.
    applyDrawingProps(objects.controller, Object.assign(new zyl_CImgProperty(), { Width: 60, Height: 10 }))
    applyDrawingProps(objects.controller, Object.assign(new zyl_CImgProperty(), { Rotation: Math.PI / 2 }))
    objects.layOutAll()
    const { top, bottom } = drawing.bounds
    expect([top, bottom]).toEqual([expect.closeTo(0), expect.closeTo(60)])
  })

  test('redo moves a shape back onto its sheet again', () => {
    const { drawing, objects } = withShape(new TestUser())
    const { history } = objects.sheet.workbook
    // A top of -3 lies outside the sheet, so the shape has to be moved back as part of this step.
    // Redo must repeat that correction as well.
    alignSelectionAt(objects.controller, 'top', -3)
    addShapeByPreset(objects, 'ellipse')
    selectAll(objects.controller)
    groupSelection(objects.controller)
    const { xfrm } = drawing.props.spPr
    // Takes back the grouping, the ellipse and the alignment, but not the insertion of the first
    // shape, which is still needed for the comparison.
    for (let i = 0; i < 3; i++) history.undo()
    while (history.canRedo()) history.redo()
    expect(drawing.props.spPr.xfrm.offY).toBe(xfrm.offY)
  })

  test('a drag anchors a shape to other cells, unless the sheet is protected', () => {
    const { view, drawing, objects } = withShape(new TestUser())
    const [area] = drawingAreas(view.activeSheetView)
    // Points are given relative to the current position of the shape, so the same drag can be
    // repeated after the shape was moved and put back.
    const at = (x: number, y: number) => area!.toCanvas({ x: drawing.x + x, y: drawing.y + y })
    const drag = (): void => {
      // The pressed state is set by hand, because `pressDrawings` is called directly and no
      // pointer event has set it.
      pointerState.isPressed = true
      const press = pressDrawings(view, at(12, 18), false)!
      press.move(at(30, 24))
      press.move(at(42, 38))
      press.end()
    }
    const before = anchorOf(drawing).coords
    drag()
    const after = anchorOf(drawing).coords
    expect([after.fromCol! > before.fromCol!, after.fromRow! > before.fromRow!]).toEqual([true, true])
    view.workbook.history.undo()
    expect(anchorOf(drawing).coords).toEqual(before)
    // Undo has restored the anchor. The layout brings `drawing.x` and `drawing.y` in line with it,
    // so that the next drag grabs the shape where it is.
    objects.layOutAll()

    const { model } = view.activeSheetView
    model.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
    drag()
    // Protection still lets the press select the shape, but the drag leaves its anchor alone.
    // Adding another shape is refused too, so the count stays at 1.
    expect([objects.hasSelection, anchorOf(drawing).coords]).toEqual([true, before])
    addShapeByPreset(objects, 'rect')
    expect(objects.getDrawings()).toHaveLength(1)
  })
})

// The second run goes through undo and redo without drawing in between, so row heights are not
// measured at the intermediate steps and just the end states can be compared.
test.each([true, false])(
  'when rows grow with their text, drawings move and resize as their anchors require (drawn after each step: %s)',
  isShown => {
    const user = new TestUser(Array.from({ length: 12 }, () => 'a text that takes several lines'))
    const { view, workbook } = user
    const objects = drawingObjectsOf(view)
    const { TwoCell, OneCell, Absolute } = AnchorKind
    // An absolute anchor depends on the row heights after each step, which are only measured if the sheet is drawn in
    // between.
    const kinds = isShown ? [TwoCell, OneCell, Absolute] : [TwoCell, OneCell]
    const drawings = kinds.map(editAs => {
      const drawing = createShape('rect', { x: 30, y: 20 + 1 / 3, width: 20, height: 20 })
      // All of these anchors are stored with two cells, and `editAs` decides how they react:
      // `TwoCell` moves and resizes, `OneCell` moves but keeps its size, and `Absolute` does
      // neither.
      drawing.drawingBase = new DrawingAnchor(drawing, { kind: TwoCell, editAs })
      workbook.history.runAction(0, () => objects.insertDrawing(drawing))
      return drawing
    })
    // Flushing measures the rows that grow with their text. The coordinates are copied into plain
    // objects, so later changes of an anchor can't alter a recorded state.
    const look = () => {
      view.canvases.flush()
      return drawings.map(drawing => anchorOf(drawing).coords.toObject())
    }
    // Uses the row heights on paper, because the screen shows rows of default height taller than rows that have grown.
    const startOf = ({ coords, sheet }: DrawingAnchor) =>
      distanceBetween({ line: 0, offset: 0 }, spanOf(coords, true).from, row => sheet!.places!.rows.exactSize(row))
    const boxes = () => drawings.map(anchorOf).map(anchor => [startOf(anchor), anchor.height])
    const wrap = (address: string) =>
      setFormat(user.sheet.getRangeByAddress(address)!, alignmentProperties.wrapText, true)
    const states = [look()]
    // Has to come after the first `look`, which measures the wrapped and unwrapped rows that the
    // distances are computed from.
    const before = boxes()
    const steps = [
      () => wrap('A3'),
      () => wrap('A1'),
      () => insertRows(user.sheet, 1),
      () => wrap('A5'),
      () => insertColumns(user.sheet, 0),
    ]
    for (const step of steps) {
      step()
      states.push(look())
    }
    const after = boxes()
    // Returns how far the start and the height of a drawing have changed, as a pair of rounded
    // numbers without sign.
    const grown = (index: number) =>
      after[index]!.map((value, side) => Math.round(Math.abs(value - before[index]![side]!)))
    // In the order of `kinds`, the first drawing becomes higher, the second moves down with an
    // unchanged height, and the third stays where it is.
    expect(grown(0)[1]).toBeGreaterThan(10)
    expect([grown(1)[0]! > 5, grown(1)[1]]).toEqual([true, 0])
    if (isShown) expect(grown(2)).toEqual([0, 0])
    // The last state is the current one, so it is left out. The five steps give six states, and
    // the five undos must lead back through the fifth to the first.
    for (const state of states.slice(0, -1).toReversed()) {
      workbook.history.undo()
      if (isShown) expect(look()).toEqual(state)
    }
    expect(look()).toEqual(states[0])
    for (const state of states.slice(1)) {
      workbook.history.redo()
      if (isShown) expect(look()).toEqual(state)
    }
    expect(look()).toEqual(states.at(-1))
  },
)

test('a picture at the bottom of a row that is as high as its text keeps its place there when the row is sorted', () => {
  const user = new TestUser(['two, in a text that takes several lines', 'one'])
  const { view, workbook, sheet } = user
  const objects = drawingObjectsOf(view)
  setFormat(sheet.getRangeByAddress('A1:A2')!, alignmentProperties.wrapText, true)
  // The wrapped row must have its full height before the picture is inserted, because the anchor
  // of the picture is derived from the row heights at that moment.
  view.canvases.flush()
  // The picture reaches from 12 to 16 below the top of the sheet. It belongs to row 0 just because
  // the wrapped text has made that row high enough.
  const picture = createShape('rect', { x: 30, y: 12, width: 10, height: 4 })
  picture.drawingBase = new DrawingAnchor(picture, { editAs: AnchorKind.OneCell })
  workbook.history.runAction(0, () => objects.insertDrawing(picture))
  const look = () => {
    view.canvases.flush()
    const { fromRow, fromRowOff = 0 } = anchorOf(picture).coords
    return [fromRow, Math.round(fromRowOff), Math.round(anchorOf(picture).height)]
  }
  const before = look()
  // "one" comes before "two", so the rows change places and the picture goes from row 0 to row 1.
  // Its offset of 12 must survive, although the height of its new row also has to follow the text
  // that moved there.
  sortRange(sheet.getRangeByAddress('A1:D2')!, [{ line: 0 }])
  const places = [look()]
  workbook.history.undo()
  places.push(look())
  workbook.history.redo()
  expect([before, ...places, look()]).toEqual([
    [0, 12, 4],
    [1, 12, 4],
    [0, 12, 4],
    [1, 12, 4],
  ])
})

test('a double click on a drawing does not edit the cell below it, and selecting a header deselects drawings', () => {
  const user = new TestUser()
  const { view } = withShape(user)
  const sheet = view.activeSheetView
  // The point lies within C4, which `withShape` has made the active cell, but the shape covers it
  // there.
  expect(isOnActiveCell(view, { x: sheet.columnLeft(2) + 20, y: sheet.rowTop(3) + 10 })).toBe(false)
  // Presses the column header 5 pixels right of where the cells begin and halfway down the header,
  // which hits column A.
  const selectColumn = () => selectHeaderRange(sheet, sheet.cellsLeft + 5, sheet.cellsTop / 2)
  selectColumn()
  addShapeByPreset(drawingObjectsOf(view), 'rect')
  // Makes sure that the second press has a selected drawing to deselect.
  expect(view.isDrawingSelected).toBe(true)
  selectColumn()
  expect([view.isDrawingSelected, user.selected]).toEqual([false, 'A:A at A1'])
})

test('a drawing whose text is edited is scrolled into view while a panel covers it', () => {
  const { view, objects } = withShape(new TestUser(), 'B13')
  typeText(objects.controller, 'x', 0)
  const bottom = () => selectedDrawingsBox(view, true)!.bottom
  const before = bottom()
  // The drawing must start out lower than 260, or the check after covering the view would pass
  // without any scrolling.
  expect(before).toBeGreaterThan(260)
  coverView(view, 240)
  expect(bottom()).toBeLessThanOrEqual(260)
  coverView(view, 0)
  // Uncovering the view has to undo the scrolling exactly, not just leave the drawing visible.
  expect(bottom()).toBe(before)
})

test.each([false, true])('a group and its members stay on their cells, right-to-left: %s', rightToLeft => {
  const user = new TestUser()
  const { sheet, workbook } = user
  sheet.view = Object.assign(sheet.view.copy(), { rightToLeft }).share()
  const { objects } = withShape(user)
  // The second shape is in column F, so the column inserted later at index 4 falls between the two
  // shapes and widens their group.
  withShape(user, 'F9')
  const { controller } = objects
  const states: unknown[] = []
  // Lays out the drawings and appends their kinds, rounded bounds and anchors to `states`. The
  // last entry is therefore the current state.
  const note = () => {
    objects.layOutAll()
    states.push(
      objects.getDrawings().map(drawing => {
        const { left, top, w, h } = drawing.bounds
        return [drawing.kind, ...[left, top, w, h].map(Math.round), anchorOf(drawing).coords.toObject()]
      }),
    )
  }
  note()
  selectAll(controller)
  groupSelection(controller)
  note()
  // The group and its members become wider with the cells.
  insertColumns(sheet, 4)
  note()
  ungroupSelection(controller)
  note()
  // `toReversed` makes a copy, so the states that `note` adds during undo and redo don't get into
  // the list that is being compared.
  const back = states.toReversed()
  expect(objects.getDrawings()).toHaveLength(2)
  // The first entry is the current, ungrouped state. The three undos must bring back the group
  // with the inserted column, the group without it, and the two separate shapes.
  for (const state of back.slice(1)) {
    workbook.history.undo()
    note()
    expect(states.at(-1)).toEqual(state)
  }
  for (const state of back.toReversed().slice(1)) {
    workbook.history.redo()
    note()
    expect(states.at(-1)).toEqual(state)
  }
})

test('unlocked texts can be edited on a protected sheet, also within groups', () => {
  const user = new TestUser()
  const { objects, drawing } = withShape(user)
  const { controller } = objects
  addShapeByPreset(objects, 'ellipse')
  // A copy is needed, because removing the shapes from the sheet below changes the list of its
  // drawings.
  const shapes = [...objects.getDrawings()]
  user.workbook.history.withoutRecording(() => {
    // The shapes leave the sheet before they become members of the group, so that they don't
    // belong to both.
    for (const shape of shapes) objects.removeDrawing(shape)
    const group = buildGroup(shapes)!
    objects.insertDrawing(group)
    // Unlocks the text of the rectangle alone. The ellipse keeps its locked text, so on the
    // protected sheet typing succeeds for the first member and fails for the second.
    drawingFields.fLocksText.set(drawing, false)
    // The protection comes after the changes to the drawings, which it would otherwise concern as
    // well.
    user.sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
    const canType = shapes.map(shape => {
      clearSelection(controller)
      selectMember(controller, group, shape, 0)
      return typeText(controller, 'x', 0)
    })
    expect(canType).toEqual([true, false])
  })
})

test('resizing or hiding all rows and columns does not stretch shapes, and undo restores everything', () => {
  const user = new TestUser()
  const { objects, drawing } = withShape(user)
  const { sheet, workbook } = user
  const size = () => {
    user.view.canvases.flush()
    objects.layOutAll()
    return [drawing.extX, drawing.extY].map(Math.round)
  }
  // The size is measured before the anchor is read, because array elements are evaluated in order
  // and `size` lays out the drawing.
  const [before, { coords }] = [size(), anchorOf(drawing)]
  // These changes reach to the last column or row of the sheet. The last one sets a width while
  // the columns are hidden by the step before it.
  const changes = [
    () => setColumnWidth(sheet, 30, 0, lastSheetColumn),
    () => setRowHeight(sheet, 40, 0, lastSheetRow, true),
    () => setColumnsHidden(sheet, true, 0, lastSheetColumn),
    () => setColumnWidth(sheet, 30, 0, lastSheetColumn),
  ]
  // Applies one change and then measures, so a distortion shows up at the step that causes it.
  const sizes = changes.map(change => (change(), size()))
  expect(sizes).toEqual(Array(changes.length).fill(before))
  for (const _ of changes) workbook.history.undo()
  expect([size(), anchorOf(drawing).coords.toObject()]).toEqual([before, coords.toObject()])
})

test("ink can't be drawn or erased on a protected sheet", () => {
  const { view, sheet } = new TestUser()
  const objects = drawingObjectsOf(view)
  const { controller } = objects
  // Draws one stroke through three points and returns the number of drawings on the sheet. The
  // tool is ended each time, so that a refused stroke leaves nothing active for the next call.
  const draw = () => {
    startPen(controller, Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width: 1 }))
    const pointer = { ...currentPointer(true), isPressed: true }
    pointerDown(controller, pointer, 10, 10, 0)
    pointerMove(controller, pointer, 20, 15, 0)
    pointerMove(controller, pointer, 30, 10, 0)
    pointerUp(controller, { ...pointer, isPressed: false }, 30, 10, 0)
    endDrawingTool(controller)
    return objects.getDrawings().length
  }
  expect(draw()).toBe(1)
  // Ink marks cells, so it is moved and resized with them.
  expect(anchorOf(objects.getDrawings()[0]!).editAs).toBe(AnchorKind.TwoCell)
  // With protected objects a second stroke must not be added, and erasing must keep the first one.
  // Both are checked by the count staying at 1.
  sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
  expect(draw()).toBe(1)
  removeAllInk(controller)
  expect(objects.getDrawings()).toHaveLength(1)
  // Protection info without settings lifts the protection. This shows that erasing does work and
  // that it was the protection that prevented it before.
  sheet.protection = new SheetProtectionInfo().share()
  removeAllInk(controller)
  expect(objects.getDrawings()).toEqual([])
})

/** Returns the position of the fill of `withFill` on the first printed page, in pixels of 0.5 mm. */
function printedBox(view: BookView) {
  // 420 by 594 pixels for a page of 210 by 297 mm gives two pixels per millimeter.
  const canvas = platform.createCanvas(420, 594)
  const context = canvas.getContext('2d')!
  const size = { width: canvas.width, height: canvas.height, widthMm: 210, heightMm: 297 }
  const print = calcPrintPages(view.workbook)
  drawPage(print, 0, new CanvasGraphics(context, size), 2)
  const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
  // Collects the indexes of pixels with exactly the fill color, at four bytes per pixel. Blended
  // pixels at the edges don't match, so the box can be slightly smaller than the drawing.
  const pixels = Array.from({ length: data.length / 4 }, (_, i) => i).filter(
    i => data[4 * i] === 0x12 && data[4 * i + 1] === 0x34 && data[4 * i + 2] === 0x56,
  )
  // The remainder gives the column and the quotient gives the row: index 845 is column 5 in row 2.
  const columns = pixels.map(i => i % 420)
  // The indexes ascend, so the first one lies in the top row and the last one in the bottom row.
  // Without a matching pixel `top` and `height` become NaN, for which a check such as `height > 0`
  // is false.
  const [left, top] = [Math.min(...columns), Math.floor(pixels[0]! / 420)]
  const [width, height] = [Math.max(...columns) - left + 1, Math.floor(pixels.at(-1)! / 420) - top + 1]
  return { pages: print.pages, left, top, width, height }
}

/**
 * The three numbers must stay the same as those that `printedBox` looks for.
 */
const withFill = (drawing: GraphicObjectBase): void => shapeFields.fill.set(drawing, solidFillFromRgb(0x12, 0x34, 0x56))

test('a printed drawing covers its cells, and its position on the screen does not change', () => {
  const { view, drawing } = withShape(new TestUser(['1']))
  withFill(drawing)
  view.canvases.flush()
  // Remembers the layout on the screen before printing, which lays out the same drawing objects
  // with the row heights used on paper. These values have to be restored afterwards.
  const { x, y, extX, extY, transform } = drawing
  const { pages, left, top, width, height } = printedBox(view)
  expect(pages).toHaveLength(1)
  const { cellOrigin, range } = pages[0]!
  // The sheet has a value in A1 alone. The printed range must nevertheless reach at least column
  // index 3 and row index 4, because the shape starts in C4 and extends beyond it.
  expect([range.c2 >= 3, range.r2 >= 4]).toEqual([true, true])
  // The drawing begins after two columns and three rows.
  expect([left > 2 * (cellOrigin.x + 20), top > 2 * (cellOrigin.y + 10), width * height > 1000]).toEqual([
    true,
    true,
    true,
  ])
  expect([drawing.x, drawing.y, drawing.extX, drawing.extY]).toEqual([x, y, extX, extY])
  expect(drawing.transform).toEqual(transform)
})

test('a new shape has the same size on paper as on the screen, where rows are taller', () => {
  const { view } = new TestUser(['1'])
  const drawing = createShape('rect', { x: 30, y: 20, width: 40, height: 40 })
  withFill(drawing)
  view.workbook.history.runAction(0, () => drawingObjectsOf(view).insertDrawing(drawing))
  view.canvases.flush()
  expect([drawing.extX, drawing.extY].map(Math.round)).toEqual([40, 40])
  const { width, height } = printedBox(view)
  // 40 mm are 80 pixels on the page, and 80 / 20 is 4. The rounding tolerates differences of a few
  // millimeters, but not a shape that has shrunk along with the lower rows on paper.
  expect([width, height].map(pixels => Math.round(pixels / 20))).toEqual([4, 4])
})

test('a picture that is as high as its row on the screen is not printed while this row is hidden', () => {
  const { view, sheet, workbook } = new TestUser(['1'])
  const objects = drawingObjectsOf(view)
  const { rows } = objects.places!
  // Takes the start and size of row index 3 as they are on the screen, so the picture fills this
  // row exactly.
  const picture = createShape('rect', { x: 0, y: rows.start(3), width: 10, height: rows.size(3) })
  withFill(picture)
  workbook.history.runAction(0, () => objects.insertDrawing(picture))
  // While the row is hidden, the printed range shrinks to the row of A1 and no pixel of the fill
  // is found. Showing the row again must bring both back.
  const lastRows = [false, true, false].map(isHidden => {
    setRowsHidden(sheet, isHidden, 3)
    view.canvases.flush()
    const { pages, height } = printedBox(view)
    return [pages[0]!.range.r2, height > 0]
  })
  expect(lastRows).toEqual([
    [4, true],
    [0, false],
    [4, true],
  ])
})

test('pictures far down a list keep their size however often their rows are hidden and shown', () => {
  const { view, sheet, workbook } = new TestUser(['1'])
  const pictures = [900, 901, 902].map(row => {
    const picture = createShape('rect', { x: 0, y: 0, width: 10, height: 4 })
    // Each picture starts at the top of its row and ends 4 below it in the same row, which is the
    // height that must be kept.
    const coords = new CAnchorCoords({ fromRow: row, toRow: row, toRowOff: 4, toCol: 1 }).share()
    picture.drawingBase = new DrawingAnchor(picture, { editAs: AnchorKind.OneCell, coords })
    insertDrawingIntoSheet(sheet, picture)
    return anchorOf(picture)
  })
  const look = () => {
    view.canvases.flush()
    // Reads `coords` from the anchor anew on each call, because the anchor may get other
    // coordinates when rows change.
    return pictures.map(({ coords: { fromRow, toRow, toRowOff = 0 }, height }) => [
      fromRow,
      toRow,
      Math.round(toRowOff),
      Math.round(height),
    ])
  }
  const before = look()
  expect(before[0]).toEqual([900, 900, 4, 4])
  // Repeating the round trip would add up even a small loss of size per round.
  for (let time = 0; time < 3; time++) {
    // Hides the first and the third row in one undo step, and leaves the picture between them
    // visible.
    workbook.history.runAction(0, () => [900, 902].forEach(row => setRowsHidden(sheet, true, row)))
    // A hidden picture still reports its height of 4. That it can't be seen is told by `isHidden`
    // instead, so the size is not lost while the row has no height.
    expect(look().map(([, , , height]) => height)).toEqual([4, 4, 4])
    expect(pictures.map(({ isHidden }) => isHidden)).toEqual([true, false, true])
    setRowsHidden(sheet, false, 900, 902)
    expect(look()).toEqual(before)
  }
})

test('whether a picture is hidden is found out at once, even if all unused rows are hidden', () => {
  const { view, sheet } = new TestUser(['1'])
  // Hides the rows that have no settings of their own, which includes row 900 and those below it.
  sheet.allRows.hidden = true
  view.canvases.flush()
  const picture = createShape('rect', { x: 0, y: 0, width: 10, height: 50 })
  // The anchor has one cell and a size. Looking for the row in which a height of 50 ends would
  // find no visible height in the rows below.
  const coords = new CAnchorCoords({ fromRow: 900, toRow: 900, extX: 10, extY: 50 }).share()
  picture.drawingBase = new DrawingAnchor(picture, { kind: AnchorKind.OneCell, coords })
  insertDrawingIntoSheet(sheet, picture)
  // The spy still calls the real method, and its number of calls shows how many row sizes were
  // looked up. Below 100 means that the rest of the sheet was not walked through.
  const fullSize = vi.spyOn(drawingObjectsOf(view).places!.rows, 'fullSize')
  expect(anchorOf(picture).isHidden).toBe(true)
  expect(fullSize.mock.calls.length).toBeLessThan(100)
})

test('adding a signature line again changes the existing one', () => {
  const { view, editor } = new TestUser()
  const objects = drawingObjectsOf(view)
  const look = { width: 60, height: 30, imageAddress: 'https://x.example/line.png' }
  addSignatureLine(objects, new CSignatureLine({ signer: 'Ada' }), look)
  const line = objects.getDrawings()[0]!.props.signatureLine!
  // Starting from a copy of the existing line makes this a change: the sheet still has one
  // drawing, with the new signer.
  addSignatureLine(objects, Object.assign(line.copy(), { signer: 'Zoë' }), look)
  expect(objects.getDrawings().map(({ props }) => props.signatureLine?.signer)).toEqual(['Zoë'])
  view.workbook.history.runAction(0, () => void objects.removeDrawing(objects.getDrawings()[0]!))
  expect([editor.events.includes('zyl_onAddSignature'), objects.getDrawings()]).toEqual([true, []])
  // The three undos take back the removal, the change of the signer and the first addition, so the
  // sheet is empty again.
  for (let step = 0; step < 3; step++) view.workbook.history.undo()
  expect(objects.getDrawings()).toEqual([])
})

test('a loaded picture replaces another one at once, and an empty address keeps the picture', async () => {
  const { view } = new TestUser()
  // Pictures come from a small canvas instead of the network, whatever their address is.
  platform.loadPicture = async () => platform.createCanvas(40, 30) as unknown as HTMLImageElement
  // Both pictures are loaded in advance. The replacement below can then be checked directly after
  // the call, without waiting.
  await new Promise<void>(resolve =>
    imageLoader.load(['https://x.example/old.png', 'https://x.example/new.png'], resolve),
  )
  const objects = drawingObjectsOf(view)
  insertPictures(objects, ['https://x.example/old.png'])
  const [picture] = objects.getDrawings()
  // The title changes in both rounds, which shows that the properties are applied even when the
  // address is empty and the picture stays.
  for (const ImageUrl of ['https://x.example/new.png', '']) {
    applyPictureProps(objects, Object.assign(new zyl_CImgProperty(), { ImageUrl, Title: `with "${ImageUrl}"` }))
    expect(picture!.props.nonVisual.cNvPr.title).toBe(`with "${ImageUrl}"`)
    expect(getPictureFill(picture!)?.rasterImageId).toBe('https://x.example/new.png')
  }
})

test.each([
  ['copied together are below each other', true, [0, 0, 0, 8], [0, 55, 110, 8]],
  ['chosen together are a little beside each other', false, [0, 8, 16, 24], [0, 8, 16, 24]],
])('pictures that were %s, and a later one begins elsewhere', (_, isColumn, across, down) => {
  const { view } = new TestUser()
  const objects = drawingObjectsOf(view)
  insertPictures(objects, ['one', 'two', 'three'], { isColumn })
  // The second call must not cover the first picture. In both cases the new one begins beside an
  // occupied place: at 8 and 8 after a column, or at 24 and 24 after three pictures that were
  // already shifted by 8 each.
  insertPictures(objects, ['next'], { isColumn })
  const places = objects.getDrawings().map(({ x, y }) => [x, y].map(Math.round))
  // The positions are compared relative to the first picture, so the test doesn't depend on where
  // the active cell is.
  const [[left = 0, top = 0] = []] = places
  expect(places.map(([x = 0]) => x - left)).toEqual(across)
  expect(places.map(([, y = 0]) => y - top)).toEqual(down)
})

test.each([
  ['textRect', 'left-to-right', 8],
  ['rect', 'right-to-left', -8],
])('shapes (%s) that are added at the same cell of a %s sheet begin beside each other', (preset, direction, step) => {
  const { view } = new TestUser()
  const { model } = view.activeSheetView
  model.view = Object.assign(model.view.copy(), { rightToLeft: direction === 'right-to-left' }).share()
  const objects = drawingObjectsOf(view)
  for (let i = 0; i < 3; i++) addShapeByPreset(objects, preset)
  const [first, ...others] = objects.getDrawings()
  // The shapes step down by 8 each time and sideways in the reading direction, so the third one is
  // at 16 and 16, or at -16 and 16 on a right-to-left sheet.
  expect(others.map(({ x, y }) => [x - first!.x, y - first!.y].map(Math.round))).toEqual([
    [step, 8],
    [2 * step, 16],
  ])
})

test('a picture can be inserted into a single shape of a diagram', async () => {
  const { view } = new TestUser()
  platform.loadPicture = async () => platform.createCanvas(40, 30) as unknown as HTMLImageElement
  const picture = 'https://x.example/new.png'
  await new Promise<void>(resolve => imageLoader.load([picture], resolve))
  const objects = drawingObjectsOf(view)
  insertSmartArt(objects, 2)
  const [placeholder, text] = (objects.getDrawings()[0] as CShapeGroup).allDrawings
  const others: string[] = []
  // The first id belongs to a shape of the diagram, which gets the picture as its fill. No shape
  // has the second id, so the picture is handed to `receive` instead and ends up in `others` once.
  for (const drawingId of [placeholder!.id, 'nowhere']) {
    insertImageIntoSmartArtShape([picture], { drawingId, receive: images => others.push(...images) })
  }
  expect([placeholder!, text!].map(shape => getPictureFill(shape)?.rasterImageId)).toEqual([picture, undefined])
  // The shape that got the picture is also the one selected within its group.
  expect([others, objects.controller.activeGroup?.selection.selectedDrawings]).toEqual([[picture], [placeholder]])
})

test('a connector follows its shape to other cells, even if it has not been drawn yet', () => {
  const user = new TestUser()
  const { objects, drawing, view } = withShape(user)
  const line = new CConnectorShape()
  // The connector takes over the position and geometry of an ordinary line shape that starts at
  // the corner of the rectangle.
  line.props = createShape('line', { x: drawing.x, y: drawing.y, width: 40, height: 40 }).props
  // Ties the end of the connector to the rectangle by its id, so moving the rectangle must
  // recompute the connector.
  line.setCNvCxnSpPr(new CConnectionProps({ endCxnId: drawing.id, endCxnIdx: 0 }).share())
  view.workbook.history.runAction(0, () => objects.insertDrawing(line))
  // The canvases are not flushed after the insertion, so the connector has to follow without a
  // layout from an earlier drawing.
  const { coords } = anchorOf(line)
  view.setZoom(1.5)
  const Position = { x: drawing.x + 60, y: drawing.y + 30 }
  applyDrawingProps(objects.controller, Object.assign(new zyl_CImgProperty(), { Position }))
  const { toCol = 0, toRow = 0 } = anchorOf(line).coords
  expect([toCol > coords.toCol!, toRow > 3]).toEqual([true, true])
})

describe('sparklines', () => {
  test('are printed in their cells, even if these are otherwise empty', () => {
    const { view } = new TestUser(['1 | 2'])
    const { model } = view.activeSheetView
    const data = { sheetName: model.name, range: new CellRectangle(0, 0, 1, 0) }
    // The values are in A1:B1 and the sparkline goes to column index 3, which is D1. This cell has
    // no content of its own, yet it must extend the printed range to A1:D1.
    const sparklines = sparklinesFromRanges(data, new CellRectangle(3, 0))
    // This is the color that `printedBox` looks for.
    const colorSeries = new RgbColor({ rgb: 0x123456 })
    addSparklineGroup(model, new SparklineGroup({ type: SparklineType.column, sparklines, colorSeries }))
    const { pages, left } = printedBox(view)
    expect(pages[0]!.range.toA1()).toBe('A1:D1')
    expect(left).toBeGreaterThan(0)
  })

  test('the gallery contains each style, and the index of the style that the group has', () => {
    const { view } = new TestUser()
    const usual = Object.assign(new SparklineGroup().setDefaults(), { negative: true })
    const previews = sparklineStylePreviews(view, usual)
    // The list holds 36 images, followed by the index of the style that matches the group. The
    // size of the set shows that no two images are equal.
    expect(previews).toHaveLength(37)
    expect(previews.at(-1)).toBe(30)
    expect(new Set(previews).size).toBe(37)
    expect(previews[0]).toMatch(/^data:image\/png;base64,/)
    // Changes `usual` itself. Without a color for the low point the group matches none of the
    // styles, which gives the index -1.
    const columns = sparklineStylePreviews(view, Object.assign(usual, { colorLow: undefined }), SparklineType.column)
    expect([columns[0] === previews[0], columns.at(-1)]).toEqual([false, -1])
  })

  const { group, individual } = SparklineAxis

  // Limits lie slightly inside the extremes: 1, 4 and -2 give -1.99 to 3.99. Several equal values
  // get limits around them, such as 4.91 and 5.09 for three fives. With a single value one side
  // stays open: 3 has just a maximum and -3 just a minimum. Gaps are skipped, and without numbers
  // there are no limits.
  test.each<[SparklineValues[], AxisLimits]>([
    [[[5], [5], [5]], { min: 4.91, max: 5.09 }],
    [[[3]], { min: undefined, max: 2.99 }],
    [[[-3]], { min: -2.99, max: undefined }],
    [[[0.001], [0.002]], { min: 0.0011, max: 0.0019 }],
    [[[0.001]], { min: undefined, max: 0.0009 }],
    [[[1, undefined, 4], [-2]], { min: -1.99, max: 3.99 }],
    [[[undefined]], {}],
  ])('a group with the values %j has the common axis limits %j', (values, limits) => {
    const shared = new SparklineGroup({ minAxisType: group, maxAxisType: group })
    const found = computeGroupAxis(shared, values)
    // An open limit counts as 0 here on both sides of the comparison, because `toBeCloseTo` needs
    // numbers.
    expect(found.min ?? 0).toBeCloseTo(limits.min ?? 0, 5)
    expect(found.max ?? 0).toBeCloseTo(limits.max ?? 0, 5)
    // With individual axes there is nothing to share, so the same values give no limits.
    expect(computeGroupAxis(new SparklineGroup({ minAxisType: individual, maxAxisType: individual }), values)).toEqual(
      {},
    )
  })

  test('a whole column of numbers can be shown', () => {
    // Passing this many numbers as separate arguments, as in `Math.max(...numbers)`, can exceed
    // the call stack. The extremes must be found in another way.
    const numbers = Array.from({ length: 400_000 }, (_, index) => index)
    expect(() => new SparklineView(new SparklineGroup({ high: true }), numbers)).not.toThrow()
  })

  test('the distances between values on a date axis depend on their dates', () => {
    const { view } = new TestUser(['1 | 1 | 1 |', '6 | 1 | 2'])
    const sheetView = view.activeSheetView
    const { model } = sheetView
    const data = { sheetName: model.name, range: CellRectangle.fromA1('A1:C1')! }
    const colorSeries = new RgbColor({ rgb: 0x336699 })
    const sparklines = sparklinesFromRanges(data, CellRectangle.fromA1('E1')!)
    // The second row gives the dates 6, 1 and 2 for the three values, deliberately out of order.
    // The axis therefore runs from day 1 to day 6 and has six places.
    const dates = { dateAxis: true, dateRange: `${model.name}!A2:C2` }
    addSparklineGroup(model, new SparklineGroup({ type: SparklineType.column, colorSeries, sparklines, ...dates }))
    view.canvases.flush()
    const color = pixelsOf(sheetView)
    const [left, width] = [sheetView.columnLeft(4), sheetView.columnWidth(4)]
    const y = sheetView.rowTop(0) + Math.round(sheetView.rowHeight(0) / 2)
    // Samples the middle of each sixth of the cell, inside a margin of 3 pixels. The dates 1, 2
    // and 6 fill the places 0, 1 and 5, and the days between them stay empty.
    const shown = [0, 1, 2, 3, 4, 5].map(day => color(Math.round(left + 3 + ((width - 6) * (day + 0.5)) / 6), y))
    expect(shown.map(pixel => pixel === 0x336699)).toEqual([true, true, false, false, false, true])
  })

  test('results that change without an edit are shown', () => {
    const { view } = new TestUser(['=RANDBETWEEN(1,1E9) | 5'])
    const { workbook } = view
    const [group, formula] = [new SparklineGroup(), `${workbook.activeSheet!.name}!A1:B1`]
    const [before] = readValues(workbook, formula, group)
    // No cell was edited, so the recalculation has to be forced. The values must then be read
    // anew, not taken from an earlier reading. Two equal random numbers are possible, but with a
    // chance of one in a billion.
    workbook.dependencyGraph.recalculate(undefined, { evenWhenClean: true })
    const [after, other] = readValues(workbook, formula, group)
    expect([before === after, other]).toEqual([false, 5])
  })

  test('the heights of columns are proportional to their numbers', () => {
    const { view } = new TestUser(['1 | 2 | -1 | 0 |'])
    const sheetView = view.activeSheetView
    const { model } = sheetView
    const data = { sheetName: model.name, range: CellRectangle.fromA1('A1:D1')! }
    const colorSeries = new RgbColor({ rgb: 0x336699 })
    const sparklines = sparklinesFromRanges(data, CellRectangle.fromA1('E1')!)
    addSparklineGroup(model, new SparklineGroup({ type: SparklineType.column, colorSeries, sparklines }))
    view.canvases.flush()
    const color = pixelsOf(sheetView)
    const [left, top] = [sheetView.columnLeft(4), sheetView.rowTop(0)]
    const [width, height] = [sheetView.columnWidth(4), sheetView.rowHeight(0)]
    // The shares are the centers of four equal columns, such as 0.125 for the first quarter. The
    // height of a column is the number of its pixels with the series color along a vertical line.
    const heights = [0.125, 0.375, 0.625, 0.875].map(share => {
      const x = left + 3 + (width - 6) * share
      return Array.from({ length: height }, (_, y) => color(x, top + y)).filter(pixel => pixel === 0x336699).length
    })
    const [one = 0, two = 0, minus = 0, zero] = heights
    // With the precision 0 the ratio may differ from 2 by less than 0.5, which leaves room for
    // heights in whole pixels.
    expect(two / one).toBeCloseTo(2, 0)
    // The column for -1 is as long as that for 1, give or take a pixel, and 0 draws nothing. The
    // last check makes sure that the columns are high enough for the ratio to mean something.
    expect([Math.abs(minus - one) <= 1, zero, one > 2]).toEqual([true, 0, true])
  })
})
