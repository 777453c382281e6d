/*
 * Applies seeded random edits to an opened PDF and checks that undo and redo bring back exactly
 * what saving would write. The test draws names from `edits`, whose entries choose their targets
 * through `pick` and `select`, and compares the strings that `describe` builds before and after.
 * One `Random` is passed to all edits, so a seed repeats its sequence, and the names of the edits
 * done so far are the message of a failed comparison. At the end the file is saved and opened
 * again to compare the numbers of objects.
 */
import { beforeEach, expect, test } from 'vitest'
import { c_oZylStrokeType } from '../../common/base/constants/drawing-codes'
import { zyl_CShapeProperty } from '../../common/drawing/control/commands/interface-records'
import { ensureTextTarget } from '../../common/drawing/control/text/text-editing'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { canRotate } from '../../common/drawing/objects/drawing-locks'
import { changeOrder } from '../../common/drawing/control/commands/drawing-order'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CPdfAnnotation } from '../annotations/annotation'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { setMouseDownObject } from '../document/active-object'
import { pageObjectHooks } from '../document/page-object'
import { pdfOf } from '../module/pdf-files.test-model'
import type { PdfEditor } from './pdf-editor'

// Creating an editor registers a codec, a file writer and a history in modules that outlive it, so
// the engine is reset before each seed.
beforeEach(resetEngine)

const red = { r: 200, g: 30, b: 30 }

/**
 * Pools the drawings and annotations of all pages, but not the form fields. If nothing is left,
 * the result is undefined, which the callers have to handle.
 */
function pick(editor: PdfEditor, random: Random) {
  const objects = editor.document.pages.flatMap(({ objects: { drawings, annotations } }) => [
    ...drawings,
    ...annotations,
  ])
  return objects[random.below(objects.length)]
}

/** Selects a random object. Returns false if it has no drawing. */
function select(editor: PdfEditor, random: Random): boolean {
  const { drawing, page } = pick(editor, random) ?? {}
  // The active object and the selected drawings are separate states. Both are emptied, so that the
  // choice of an earlier step doesn't mix with the new one.
  setMouseDownObject(editor.document, undefined)
  clearSelection(editor.drawings)
  if (drawing && page) selectDrawing(editor.drawings, drawing, page.index)
  return drawing !== undefined
}

/**
 * An edit may do nothing if its random target doesn't suit it. The test neither uses nor awaits
 * the result, so an edit has to make its change before it returns.
 */
const edits: Readonly<Record<string, (editor: PdfEditor, random: Random) => unknown>> = {
  mark(editor, random) {
    editor.zyl_selectAll()
    editor.zyl_addMarkup((['highlight', 'underline', 'strikeout'] as const)[random.below(3)]!, red)
  },
  comment: editor => editor.zyl_addComment(Object.assign(new zyl_CCommentData(), { text: 'Really?' })),
  shape: (editor, random) => editor.AddShapeOnCurrentPage(['ellipse', 'textRect', 'line'][random.below(3)]!),
  table: editor => editor.zyl_addTable(2, 2),
  move(editor, random) {
    // Each offset lies between -10 and 9.
    if (select(editor, random)) moveSelectionBy(editor.drawings, random.below(20) - 10, random.below(20) - 10)
  },
  write(editor, random) {
    if (!select(editor, random)) return
    ensureTextTarget(editor.drawings)
    // Not every object can hold text, so the edit ends here if no text is being edited.
    if (!getEditedText(editor.drawings)) return
    // Covers plain text, a line break, right-to-left letters and a tab. `editor.input` is the
    // drawing input as long as a drawing is selected.
    for (const text of ['some ', '\n', 'שלום', '\t']) editor.input.replaceAroundCaret(0, 0, text, 0)
  },
  line(editor, random) {
    if (!select(editor, random)) return
    const { STROKE_COLOR, STROKE_NONE } = c_oZylStrokeType
    // Each choice fills in just one aspect of the stroke: a colour, no line at all, or a width.
    // This also tests changes that leave the other properties unset.
    const choices = [{ type: STROKE_COLOR, color: new zyl_CColor(255, 0, 0) }, { type: STROKE_NONE }, { width: 1 }]
    const stroke = Object.assign(new zyl_CStroke(), choices[random.below(3)])
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CShapeProperty(), { stroke }))
  },
  turn(editor, random) {
    const { drawing, page } = pick(editor, random) ?? {}
    if (!drawing || !page || !canRotate(drawing)) return
    // The angle runs from 0 to 6.27 radians, just short of a full turn. A draw of 157 gives 1.57,
    // about a quarter turn. The frame is a copy, so the drawing itself changes only within the
    // step below, where the history can record it.
    const frame = { ...copyFrame(drawing), rot: random.below(628) / 100 }
    editor.document.pageDrawings.runStep(0, () => writeFrame(drawing, frame))
  },
  order(editor, random) {
    const { drawing, page } = pick(editor, random) ?? {}
    const order = (['front', 'back', 'forward', 'backward'] as const)[random.below(4)]!
    if (!drawing || !page) return
    // Unlike `select`, this doesn't call `clearSelection` first. The drawing to reorder is passed
    // explicitly below.
    selectDrawing(editor.drawings, drawing, page.index)
    editor.document.pageDrawings.runStep(0, () => changeOrder(editor.drawings, [drawing], order))
  },
  rewrite(editor, random) {
    const annotation = pick(editor, random)
    if (!(annotation instanceof CPdfAnnotation) || !annotation.comment) return
    // The new data starts from the existing comment and keeps its id, so that only the text is
    // replaced.
    const comment = new zyl_CCommentData(annotation.comment, annotation.id)
    comment.zyl_putText(`Number ${random.below(100)}`)
    editor.zyl_changeComment(annotation.id, comment)
  },
  remove(editor, random) {
    setMouseDownObject(editor.document, pick(editor, random))
    editor.zyl_removeSelected()
  },
  erase: editor => editor.zyl_RemoveAllInks(),
  addPage: (editor, random) => editor.zyl_addPage(random.below(4)),
  // The page numbers here don't depend on how many pages there are. With three pages, 3 lies
  // behind the last one, so the command also has to cope with a page that doesn't exist.
  removePage: (editor, random) => editor.zyl_removePages([random.below(4)]),
  movePage: (editor, random) => editor.zyl_movePages([random.below(3)], random.below(3)),
}

/** Returns everything that saving would write. */
async function describe({ document }: PdfEditor): Promise<string> {
  // `Promise.all` keeps the order of the hooks, so two descriptions can be compared as strings.
  const changes = await Promise.all(pageObjectHooks().map(async hooks => hooks.writeChanges(document)))
  // Shows the order of the pages by their place in the opened file. Added pages all read "new", so
  // this list can't tell two of them apart.
  const pages = document.pages.map(({ entry }) => entry.originIndex ?? 'new')
  return JSON.stringify([
    pages,
    changes.map(({ records, removed }) => [records.map(bytes => Buffer.from(bytes).toString('base64')), removed]),
  ])
}

test.each(Array.from({ length: 5 }, (_, seed) => seed + 1))(
  'random edits can be undone and redone (seed %i)',
  async seed => {
    const random = new Random(seed)
    // The file has three pages, the last one without text.
    const file = await pdfOf({ lines: ['One', 'Two'] }, { lines: ['Three'] }, {})
    annotate(file, 'Ink', { InkList: [[60, 290, 70, 300, 80, 285]] })
    annotate(file, 'Square', { C: [1, 0, 0] })
    annotate(file, 'Text', { Contents: '(Why?)' })
    annotate(file, 'FreeText', { Contents: '(Free)', DA: '(0 g /Helv 12 Tf)' })
    annotate(file, 'Line', { L: [50, 100, 150, 120], LL: 10, Cap: true, Contents: '(5 m)' })
    // A text box with a callout line. `RD` takes 90 off the left and 50 off the bottom of `Rect`,
    // which leaves a box from 140 to 250 across and from 250 to 300 up. The line ends on its lower
    // edge, at (150, 250).
    annotate(file, 'FreeText', {
      Rect: [50, 200, 250, 300],
      Contents: '(Here)',
      CL: [60, 210, 150, 250],
      RD: [90, 0, 0, 50],
    })
    annotate(file, 'Polygon', { C: [0], Vertices: [50, 280, 80, 310, 100, 280], BE: { S: 'C', I: 1 } })
    // The picture is 60 by 40, the same size as the stamp's `Rect`, so it is shown unscaled.
    const look = file.context.flateStream('0 0 60 40 re f', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 60, 40] })
    annotate(file, 'Stamp', { Rect: [100, 50, 160, 90], AP: { N: file.context.register(look) } })
    const editor = await openInEditor(new Uint8Array(await file.save()))
    // Makes sure that all eight annotations were read. Otherwise the edits would silently cover
    // fewer kinds.
    expect(allAnnotations(editor)).toHaveLength(8)
    const names = Object.keys(edits)
    const first = await describe(editor)
    const done: string[] = []
    for (let step = 0; step < 25; step++) {
      const name = names[random.below(names.length)]!
      done.push(name)
      edits[name]!(editor, random)
      const edited = await describe(editor)
      // An edit that did nothing can still get past this check if earlier steps exist. Then the
      // last of those is undone and redone, which must lead to the same description too.
      if (!editor.history.canUndo()) continue
      editor.zyl_undo()
      editor.zyl_redo()
      expect(await describe(editor), done.join()).toBe(edited)
    }
    const last = await describe(editor)
    while (editor.history.canUndo()) editor.zyl_undo()
    expect(await describe(editor), done.join()).toBe(first)
    while (editor.history.canRedo()) editor.zyl_redo()
    expect(await describe(editor), done.join()).toBe(last)

    // Each new editor puts its own history in use, so `editor` is only read from here on.
    const again = await openInEditor(await editor.writeFile())
    const counts = ({ document }: PdfEditor) =>
      document.pages.map(({ objects }) => [objects.drawings.length, objects.annotations.length])
    expect(counts(again), done.join()).toEqual(counts(editor))
  },
)
