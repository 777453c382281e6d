import { PDFDict, PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { expect } from 'vitest'
import type { CPdfAnnotation } from '../../src/engine/pdf/annotations/annotation'
import { test } from './page-test'
import { PdfUser } from './pdf-user'

test('words are marked, another mark is deleted, and the saved file has what is seen', async ({ openPage }) => {
  const user = new PdfUser(await openPage('about:blank'))
  await user.open('annotated')
  const { frame, page } = user
  const highlights = () =>
    user.ask(({ document }) =>
      (document.pages[0]!.objects.annotations as object[] as CPdfAnnotation[])
        .filter(({ type }) => type === 8)
        .map(({ comment }) => comment?.text ?? ''),
    )
  const [remark] = await highlights()

  await user.hold(await user.placeOf('owner'))
  await frame.getByText('Highlight', { exact: true }).tap()
  await expect.poll(highlights).toEqual([remark, ''])
  await page.touchscreen.tap(...(await user.placeOf('840 a')))
  await frame.getByText('Delete', { exact: true }).tap()
  await expect.poll(highlights).toEqual([''])

  const saved = await PDFDocument.load(await user.saveToQuit())
  const entries = saved.getPage(0).node.Annots()!.asArray()
  const kinds = entries.map(entry => String(saved.context.lookupMaybe(entry, PDFDict)?.get(PDFName.of('Subtype'))))
  expect(kinds.filter(kind => kind === '/Highlight')).toHaveLength(1)
  expect(await user.pressAll('undo')).toBe(2)
  expect(await highlights()).toEqual([remark])
})
