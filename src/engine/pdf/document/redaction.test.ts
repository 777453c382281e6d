import { inflateSync } from 'node:zlib'
import { PDFDocument, PDFRawStream, type PDFPage, rgb } from '@cantoo/pdf-lib'
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

/** All that stands in the file, with its streams unpacked. */
async function contentOf(bytes: Uint8Array): Promise<string> {
  const raw = await PDFDocument.load(bytes)
  return raw.context
    .enumerateIndirectObjects()
    .map(([, object]) => {
      if (!(object instanceof PDFRawStream)) return object.toString()
      const { contents, dict } = object
      const isPacked = dict.toString().includes('FlateDecode')
      return dict.toString() + Buffer.from(isPacked ? inflateSync(contents) : contents).toString('latin1')
    })
    .join('\n')
}

const quad = (left: number, top: number, right: number, bottom: number) => [
  ...[left, top, right, top, left, bottom, right, bottom],
]

async function picture(file: PDFDocument) {
  const canvas = createCanvas(40, 40)
  const context = canvas.getContext('2d')
  context.fillStyle = '#f00'
  context.fillRect(0, 0, 40, 40)
  return file.embedPng(new Uint8Array(canvas.toBuffer('image/png')))
}

test('what is blacked out is gone from the file, and all beside it is as before', async () => {
  const file = await pdfOf({ lines: ['Agreed price', 'secret 4711 end', 'Last line'] }, { lines: ['Other page'] })
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  const image = await picture(file)
  for (const page of [first, second]) page.drawImage(image, { x: 50, y: 100, width: 40, height: 40 })
  first.drawSvgPath('M 0 0 C 30 30 60 0 90 40', { x: 150, y: 140, borderColor: rgb(0, 0, 1), borderWidth: 2 })
  annotate(file, 'Text', { Rect: [90, 275, 110, 285], Contents: '(4711 it is)' })
  annotate(file, 'Text', { Rect: [250, 275, 270, 285], Contents: '(Beside it)' })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const { document, viewer } = editor
  const found = viewer.file!.readText(0)[1]!
  const start = found.text.indexOf('4711')
  const { x, y, ascent, descent } = found.metrics
  const { start: from, end: to } = found.spanOf(start, start + 4)
  addRedactMarks(document, [
    {
      page: 0,
      quads: [quad(x + from, y - ascent, x + to, y + descent), quad(50, 270, 70, 300), quad(150, 250, 200, 300)],
    },
  ])
  const pixelAt = (page: number, left: number, top: number) => {
    const { data, width } = viewer.file!.module.getPagePixmap(page, 300, 400, 0xffffff)!
    return [...data.subarray(4 * (top * width + left), 4 * (top * width + left) + 3)]
  }
  expect([pixelAt(0, 60, 285), pixelAt(1, 60, 285)]).toEqual([
    [255, 0, 0],
    [255, 0, 0],
  ])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(viewer.file!.readText(0).map(({ text }) => text)).toEqual(['Agreed price', 'secret end', 'Last line'])
  expect(viewer.file!.readText(1)[0]!.text).toBe('Other page')
  expect([pixelAt(0, 60, 285), pixelAt(0, 80, 285), pixelAt(1, 60, 285)]).toEqual([
    [0, 0, 0],
    [255, 0, 0],
    [255, 0, 0],
  ])
  const saved = await editor.writeFile()
  const content = await contentOf(saved)
  // The number's letters stand in a page's content as their codes.
  expect(['Beside it', '4711', '34373131'].map(text => content.includes(text))).toEqual([true, false, false])
  const again = await openInEditor(saved)
  expect(again.viewer.file!.readText(0)[1]!.text).toBe('secret end')

  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
  expect(viewer.file!.readText(0)[1]!.text).toBe('secret 4711 end')
})
