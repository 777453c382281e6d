/*
 * Runs random sequences of page edits, merging, pasting, form filling, redaction, undo and redo,
 * and checks the history as a whole afterwards. Each edit is awaited before the next one starts,
 * because some of them work asynchronously. `describe` sums up the fields, text and object counts
 * of each page, and is compared after a full undo and redo and after opening the saved file. The
 * fully undone document must even be saved as the very bytes that were opened.
 */
import type { PDFDocument } from '@cantoo/pdf-lib'
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CPdfAnnotation } from '../annotations/annotation'
import { annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { mergeFile } from '../document/merge-file'
import { CPdfField } from '../forms/field'
import { valueOf } from '../forms/field-values'
import { FormUser } from '../forms/form.test-model'
import { pdfOf } from '../module/pdf-files.test-model'
import { pagesPayload } from './page-payload'
import type { PdfEditor } from './pdf-editor'

beforeEach(() => {
  resetEngine()
  // The engine draws on canvases of a library here, as there is no browser. Every picture loads as
  // a blank one of 1 by 1 pixel.
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async () => createCanvas(1, 1) as unknown as HTMLImageElement
})

/**
 * `count` is the number of pages just before the edit, which keeps random page numbers in range. A
 * returned promise is awaited by the test.
 */
type Edit = (editor: PdfEditor, random: Random, count: number) => unknown

const edits: Readonly<Record<string, Edit>> = {
  move: (editor, random, count) => editor.zyl_movePages([random.below(count)], random.below(count)),
  remove: (editor, random, count) => editor.zyl_removePages([random.below(count)]),
  // There is one more place than there are pages: with three pages, 3 adds one at the end.
  add: (editor, random, count) => editor.zyl_addPage(random.below(count + 1)),
  shape: editor => editor.AddShapeOnCurrentPage('ellipse'),
  comment: editor => editor.zyl_addComment(Object.assign(new zyl_CCommentData(), { text: 'Really?' })),
  fill(editor, random) {
    const user = new FormUser(editor)
    const fields = editor.document.objectsOf('fields').filter(object => object instanceof CPdfField)
    const field = fields[random.below(fields.length)]
    if (!field) return
    // Widgets of one field share its name, like the two buttons of "size". The position among them
    // tells which one is tapped.
    user.tap(field.fullName, field.widgets.indexOf(field))
    // Fields that take no typing, such as check boxes, are changed by the tap alone.
    if (field.input) editor.input.replaceAroundCaret(0, 0, 'x', 0)
    user.leave()
  },
  async copy(editor, random, count) {
    const payload = await pagesPayload(editor, [random.below(count)])
    return editor.pasteData(ClipboardDataType.Internal, payload!)
  },
  // Undo and redo are drawn like other edits, so new edits also follow a partly undone history.
  undo: editor => editor.zyl_undo(),
  redo: editor => editor.zyl_redo(),
  redact(editor, random, count) {
    const [x, y] = [random.below(200), random.below(300)]
    // The corners go row by row around an area of 60 by 40. For x = 10 and y = 20 they are (10,
    // 20), (70, 20), (10, 60) and (70, 60).
    addRedactMarks(editor.document, [
      { page: random.below(count), quads: [[x, y, x + 60, y, x, y + 40, x + 60, y + 40]] },
    ])
    return editor.zyl_applyRedaction()
  },
}

/** Returns the fields, the text and the number of other objects of each page. */
const describe = ({ document, viewer }: PdfEditor) =>
  document.pages.map(({ index, objects: { drawings, annotations, fields } }) => [
    fields.flatMap(field =>
      field instanceof CPdfField ? [field.fullName, valueOf(field), field.props.isChecked === true] : [],
    ),
    viewer.file!.readText(index).map(({ text }) => text),
    drawings.length,
    annotations.filter(object => object instanceof CPdfAnnotation && object.props.redactionId === undefined).length,
  ])

/** The field "agree" is a text field in one file and a check box in the other. */
function addFields(file: PDFDocument, kind: 'text' | 'box'): void {
  const form = file.getForm()
  const boxOfRow = (row: number) => ({ x: 30, y: 50 + 30 * row, width: 60, height: 20 })
  const agree = kind === 'text' ? form.createTextField('agree') : form.createCheckBox('agree')
  agree.addToPage(file.getPage(0), boxOfRow(0))
  // The dot makes "net" a child of a parent field "price", so nested names are covered as well.
  form.createTextField('price.net').addToPage(file.getPage(1), boxOfRow(1))
  const size = form.createRadioGroup('size')
  // Option 2 goes on the first page and option 3 on the second. Removing one of these pages
  // therefore splits the radio group.
  for (const row of [2, 3]) size.addOptionToPage(`${row}`, file.getPage(row % 2), boxOfRow(row))
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'moving, deleting, pasting and blacking out pages can be undone and redone (seed %i)',
  async seed => {
    const random = new Random(seed)
    // Seeds 1 to 4 turn the first page by 90, 180, 270 and 0 degrees, and seeds 5 to 8 repeat
    // this.
    const file = await pdfOf({ lines: ['One secret'], turn: (seed % 4) * 90 }, { lines: ['Two'] }, { lines: ['Three'] })
    annotate(file, 'Square', { C: [1, 0, 0], Contents: '(Box)' })
    const note = annotate(file, 'Text', { Contents: '(Why?)' })
    // `IRT` makes this note a reply to the one above.
    annotate(file, 'Text', { Contents: '(Because)', IRT: note })
    addFields(file, 'text')
    // The second page is empty, but `addFields` needs it.
    const other = await pdfOf({ lines: ['Other'] }, {})
    addFields(other, 'box')
    annotate(other, 'Ink', { InkList: [[50, 50, 90, 90]] })
    const added = new Uint8Array(await other.save())
    const bytes = new Uint8Array(await file.save())
    const editor = await openInEditor(bytes)
    const merge: Edit = ({ document }, _random, count) => mergeFile(document, added, random.below(count + 1))
    const all = Object.entries({ ...edits, merge })
    const done: string[] = []
    for (let step = 0; step < 12; step++) {
      const [name, edit] = all[random.below(all.length)]!
      done.push(name)
      await edit(editor, random, editor.document.pages.length)
    }
    // The last random edits may have been undone. Going to the end of the history first makes
    // `edited` the state that the second redo loop reaches; otherwise that loop could run past it.
    while (editor.history.canRedo()) editor.zyl_redo()
    const edited = describe(editor)
    const saved = await editor.writeFile()
    while (editor.history.canUndo()) editor.zyl_undo()
    expect(await editor.writeFile(), done.join()).toEqual(bytes)
    while (editor.history.canRedo()) editor.zyl_redo()
    expect(describe(editor), done.join()).toEqual(edited)
    // Uses the bytes saved before everything was undone.
    expect(describe(await openInEditor(saved)), done.join()).toEqual(edited)
  },
)
