import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CPdfAnnotation } from '../annotations/annotation'
import { annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { mergeFile } from '../document/merge-file'
import { pdfOf } from '../module/pdf-files.test-model'
import type { PdfEditor } from './pdf-editor'

beforeEach(() => {
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async () => createCanvas(1, 1) as unknown as HTMLImageElement
})

type Edit = (editor: PdfEditor, random: Random, count: number) => unknown

const edits: Readonly<Record<string, Edit>> = {
  move: (editor, random, count) => editor.zyl_movePages([random.below(count)], random.below(count)),
  remove: (editor, random, count) => editor.zyl_removePages([random.below(count)]),
  add: (editor, random, count) => editor.zyl_addPage(random.below(count + 1)),
  shape: editor => editor.AddShapeOnCurrentPage('ellipse'),
  comment: editor => editor.zyl_addComment(Object.assign(new zyl_CCommentData(), { text: 'Really?' })),
  undo: editor => editor.zyl_undo(),
  redo: editor => editor.zyl_redo(),
  redact(editor, random, count) {
    const [x, y] = [random.below(200), random.below(300)]
    addRedactMarks(editor.document, [
      { page: random.below(count), quads: [[x, y, x + 60, y, x, y + 40, x + 60, y + 40]] },
    ])
    return editor.zyl_applyRedaction()
  },
}

/** The text of each page, and how much stands on it. */
const describe = ({ document, viewer }: PdfEditor) =>
  document.pages.map(({ index, objects: { drawings, annotations } }) => [
    ...[viewer.file!.readText(index).map(({ text }) => text), drawings.length],
    annotations.filter(object => object instanceof CPdfAnnotation && object.props.redactionId === undefined).length,
  ])

test.each([1, 2, 3, 4, 5, 6, 7, 8])('pages come, go and are blacked out: %i', async seed => {
  const random = new Random(seed)
  const file = await pdfOf({ lines: ['One secret'], turn: (seed % 4) * 90 }, { lines: ['Two'] }, { lines: ['Three'] })
  annotate(file, 'Square', { C: [1, 0, 0], Contents: '(Box)' })
  const note = annotate(file, 'Text', { Contents: '(Why?)' })
  annotate(file, 'Text', { Contents: '(Because)', IRT: note })
  const other = await pdfOf({ lines: ['Other'] })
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
  while (editor.history.canRedo()) editor.zyl_redo()
  const edited = describe(editor)
  const saved = await editor.writeFile()
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile(), done.join()).toEqual(bytes)
  while (editor.history.canRedo()) editor.zyl_redo()
  expect(describe(editor), done.join()).toEqual(edited)
  expect(describe(await openInEditor(saved)), done.join()).toEqual(edited)
})
