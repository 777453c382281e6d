/*
 * Checks that a free text with a callout behaves as one object, although it is drawn as a group of
 * a text box and lines. Each test opens a small file built in memory, acts on the group or one
 * part through the editor, and then looks either at the drawing and annotation in the open editor
 * or at the result of saving and reopening. Engine state such as the history is shared, so it is
 * reset before each test, and reopening has to hand the history back before undo can go on.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { c_oZylStrokeType } from '../../common/base/constants/drawing-codes'
import { useHistory } from '../../common/base/history/history'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType, CopiedData } from '../../common/clipboard/clipboard-kinds'
import { zyl_CImgProperty, zyl_CShapeProperty } from '../../common/drawing/control/commands/interface-records'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { pressDrawingKey } from '../../common/drawing/control/gestures/drawing-keys'
import { selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { copyCode } from '../editor/copy-code'
import type { PdfEditor } from '../editor/pdf-editor'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(() => {
  resetEngine()
  // Node has no canvas element, so a library supplies one, and the cast bridges the two types.
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
})

/**
 * Millimetres per point: moves are given to the editor in mm, while the expected callouts are in
 * points.
 */
const mm = 25.4 / 72
/**
 * Indexes into the group's `spTree`: the text box comes first, then the line from the knee to the
 * tip.
 */
const box = 0
const line = 1

/**
 * Opens a page with a free text in the box from (150, 100) to (250, 150). Its callout goes from (150, 125) through
 * (100, 125) to (50, 200).
 */
async function openCallout(entries: Record<string, unknown> = {}): Promise<PdfEditor> {
  const file = await pdfOf({})
  // In the file, y runs upwards from the bottom of the page, so 275 here is 125 in the editor and
  // 200 stays 200. `RD` takes 100 off the left of `Rect` and 50 off its bottom, which leaves the
  // box.
  const callout = { RD: [100, 0, 0, 50], CL: [50, 200, 100, 275, 150, 275], LE: 'OpenArrow' }
  const text = { Rect: [50, 200, 250, 300], Contents: '(Here)', DA: '(0 g /Helv 12 Tf)' }
  annotate(file, 'FreeText', { ...text, ...callout, ...entries })
  return openInEditor(new Uint8Array(await file.save()))
}

function selectPart(editor: PdfEditor, part: number): void {
  const group = allAnnotations(editor)[0]!.drawing as CShapeGroup
  selectMember(editor.drawings, group, group.spTree[part]!, 0)
}

/** Saves and opens the file, and returns texts, callouts, colours and border widths of its free texts. */
async function saved(editor: PdfEditor) {
  const annotations = allAnnotations(await openInEditor(await editor.writeFile()))
  // The other editor has started a history of its own.
  useHistory(editor.history)
  return annotations.map(({ comment, drawing, props }) => {
    // The colour is read from the pen of the reopened line, so it shows what is drawn and not just
    // what the annotation stores.
    const { R, G, B } = (drawing as CShapeGroup).spTree[line]!.pen!.fill!.getRGBAColor()
    return {
      text: comment?.text,
      callout: props.callout?.map(Math.round),
      color: [R, G, B],
      width: props.border?.width,
    }
  })
}

test('the text of a callout is on the same page as the callout, also after the page is moved', async () => {
  const editor = await openCallout()
  const group = allAnnotations(editor)[0]!.drawing as CShapeGroup
  // Text content keeps its page in `startPage`, unlike the drawings. Collected in a set, a single
  // part left on another page makes the comparison fail.
  const pages = () =>
    [group, ...group.allDrawings, (group.spTree[box] as Shape).textContent].map(part =>
      part instanceof GraphicObjectBase ? part.page : part?.startPage,
    )
  editor.zyl_addPage(0)
  expect(new Set(pages())).toEqual(new Set([1]))
  editor.zyl_undo()
  expect(new Set(pages())).toEqual(new Set([0]))
})

const whole = { text: 'Here', callout: [50, 200, 100, 125, 150, 125] }

test.each([
  ['text', box],
  ['line', line],
])('if its %s is selected, a callout is reordered, copied and deleted as a whole', async (_part, part) => {
  const editor = await openCallout()
  const group = allAnnotations(editor)[0]!.drawing as CShapeGroup
  // A copy, because comparing `spTree` with itself would hide a reordering in place.
  const members = [...group.spTree]
  selectPart(editor, part)
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Order: 'front' }))
  expect(group.spTree).toEqual(members)
  await copyCode.load()
  selectPart(editor, part)
  const copied = new CopiedData()
  editor.fillCopyData(copied, ClipboardDataType.Internal)
  editor.zyl_removeSelected()
  expect(await saved(editor)).toEqual([])
  await editor.pasteData(ClipboardDataType.Internal, copied.internal!)
  expect(await saved(editor)).toMatchObject([whole])
  // The first undo takes back the paste and the second the deletion, so the one callout left is
  // the original.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(await saved(editor)).toMatchObject([whole])
})

test('the line of a callout ends at its box wherever the box is moved, and its tip stays', async () => {
  const editor = await openCallout()
  selectPart(editor, box)
  moveSelectionBy(editor.drawings, 10 * mm, 40 * mm)
  // The line ends at the left side, halfway down the box. Moving the box from (150, 100) to (160,
  // 140) shifts end and knee by (10, 40), so (150, 125) becomes (160, 165), and the tip stays at
  // (50, 200).
  const moved = { text: 'Here', callout: [50, 200, 110, 165, 160, 165] }
  expect(await saved(editor)).toMatchObject([moved])
  moveSelectionBy(editor.drawings, 0, -40 * mm)
  expect(await saved(editor)).toMatchObject([{ ...moved, callout: [50, 200, 110, 125, 160, 125] }])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(await saved(editor)).toMatchObject([whole])
})

test('a callout at the lower edge of its box stays there when the box grows with its text', async () => {
  // Seen from the top, the end is at (200, 150) on the lower edge, and the knee is 20 points below
  // it.
  const editor = await openCallout({ CL: [50, 100, 200, 230, 200, 250] })
  selectPart(editor, box)
  editor.input.replaceAroundCaret(0, 0, '\n'.repeat(6), 0)
  const { rect = [], differences = [], callout = [] } = allAnnotations(editor)[0]!.props
  // The last difference is the distance from the lower edge of the box to that of the annotation's
  // rectangle, which also encloses the callout.
  const bottom = rect[3]! - differences[3]!
  expect(bottom).toBeGreaterThan(160)
  // Indexes 3 and 5 are the y values of knee and end. Both must have moved down by the full growth
  // of the box.
  expect([callout[3]! - bottom, callout[5]! - bottom].map(Math.round)).toEqual([20, 0])
})

test.each([1, 0])('the colour of a selected line is that of the callout, with a border of %i points', async W => {
  const editor = await openCallout({ BS: { W, S: 'S' } })
  selectPart(editor, line)
  const color = new zyl_CColor(255, 0, 0)
  const stroke = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, color })
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CShapeProperty(), { stroke }))
  // The width must come back as `W`: with 0, the line takes the colour but the annotation still
  // has no border.
  expect(await saved(editor)).toMatchObject([{ ...whole, color: [255, 0, 0], width: W }])
})

test.each(['Enter', 'letter'])('a key (%s) edits the text of a selected callout', async key => {
  const editor = await openCallout()
  selectDrawing(editor.drawings, allAnnotations(editor)[0]!.drawing!, 0)
  // Enter leads to the existing text being replaced by the next input, whereas typing directly
  // appends to it.
  if (key === 'Enter') pressDrawingKey(editor.drawings, { key, ctrlKey: false, shiftKey: false, metaKey: false })
  editor.input.replaceAroundCaret(0, 0, 'x', 0)
  expect(await saved(editor)).toMatchObject([{ ...whole, text: key === 'Enter' ? 'x' : 'Herex' }])
})

test('the line of a callout without a border stays when that choice is repeated, undone and redone', async () => {
  const editor = await openCallout()
  const [annotation] = allAnnotations(editor)
  const stroke = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_NONE })
  // Reads the pen anew on each call, since a change can replace it.
  const shownLine = () => (annotation!.drawing as CShapeGroup).spTree[line]!.pen
  selectDrawing(editor.drawings, annotation!.drawing!, 0)
  const chosen = [1, 2].map(() => {
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CShapeProperty(), { stroke }))
    return shownLine()
  })
  // Goes back to the state of the opened file and then forward through both choices.
  while (editor.history.canUndo()) editor.zyl_undo()
  while (editor.history.canRedo()) editor.zyl_redo()
  // The three values are the opacity after the first choice, after the repeated one and after
  // redoing. A line without a pen would give undefined.
  expect([...chosen, shownLine()].map(pen => pen?.fill?.getRGBAColor().A)).toEqual([255, 255, 255])
})
