import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { pagesPayload } from '../editor/page-payload'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

test('copied pages come into another file with what stands on them', async () => {
  const source = await pdfOf({ lines: ['Secret'] }, { lines: ['Shown'] })
  source.getForm().createTextField('price').addToPage(source.getPage(1))
  const from = await openInEditor(new Uint8Array(await source.save()))
  from.zyl_movePages([1], 0)
  from.AddShapeOnCurrentPage('ellipse')
  const payload = (await pagesPayload(from, [0]))!

  const target = await pdfOf({ lines: ['One'] }, { lines: ['Two'] })
  annotate(target, 'Text', { Contents: '(Why?)' })
  const bytes = new Uint8Array(await target.save())
  const editor = await openInEditor(bytes)
  await editor.pasteData(ClipboardDataType.Internal, payload)
  const texts = () => editor.document.pages.map((_page, index) => editor.viewer.file!.readText(index)[0]?.text)
  expect(texts()).toEqual(['One', 'Shown', 'Two'])
  expect(editor.document.pages.map(({ objects }) => objects.drawings.length)).toEqual([0, 1, 0])

  const again = await openInEditor(await editor.writeFile())
  expect(again.document.pages.map(({ objects }) => [objects.drawings.length, objects.fields.length])).toEqual([
    [0, 0],
    [1, 1],
    [0, 0],
  ])
  expect(allAnnotations(again).map(({ comment }) => comment?.text)).toEqual(['Why?'])

  editor.zyl_undo()
  expect(texts()).toEqual(['One', 'Two'])
  expect(await editor.writeFile()).toEqual(bytes)
  editor.zyl_redo()
  expect(texts()).toEqual(['One', 'Shown', 'Two'])
})
