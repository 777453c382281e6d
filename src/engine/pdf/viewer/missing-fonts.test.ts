/*
 * Opens generated PDF files in the editor and checks when fallback fonts are fetched, and that
 * their letters can be drawn, read, blacked out and restored. The fetch functions of the platform
 * are replaced by ones that read from disk, and `requests` logs the addresses fetched as bytes.
 * Fonts arrive some time after a page has asked for them, so its pixels are polled.
 */
import { readFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { drawChinese, pdfOf } from '../module/pdf-files.test-model'

const served = 'public/assets/editor91/v104/fonts/cn'
const requests: string[] = []

beforeEach(() => {
  resetEngine()
  requests.length = 0
  // This text isn't logged, so reading the list of fonts doesn't count as loading one.
  platform.fetchText = async () => readFileSync(`${served}/AllFonts.js`, 'utf8')
  platform.fetchBytes = async url => {
    requests.push(url)
    return new Uint8Array(readFileSync(`public${url}`))
  }
})

test.each([
  ['Chinese', '你好世界', undefined],
  ['Japanese', 'ひらがな', { BaseFont: 'HeiseiMin-W3', Ordering: 'Japan1', Encoding: 'UniJIS-UCS2-H' }],
  ['Korean', '안녕하세', { BaseFont: 'HYSMyeongJo-Medium', Ordering: 'Korea1', Encoding: 'UniKS-UCS2-H' }],
])('%s text is shown and blacked out, although its font is not in the file', async (_language, text, font) => {
  const source = await pdfOf({ lines: ['Hello'] }, { draw: page => drawChinese(page, text, 50, 300, font) })
  const editor = await openInEditor(await source.save())
  const file = editor.viewer.file!
  /** Whether there are dark pixels in the place of each letter. */
  const seen = () => {
    const { data } = file.module.getPagePixmap(1, 300, 400, 0xffffff)!
    // Letters are 12 pixels apart, from x = 50 where the text starts. For 62, columns 63 to 72 are
    // scanned, which stay within that letter's own 12 pixels.
    return [50, 62, 74, 86].map(left => {
      for (let y = 88; y < 102; y++) {
        for (let x = left + 1; x < left + 11; x++) if (data[4 * (300 * y + x)]! < 128) return true
      }
      return false
    })
  }
  seen()
  await vi.waitFor(() => expect(seen()).toEqual([true, true, true, true]))
  const [line] = file.readText(1)
  expect([line?.text, line!.metrics.ascent + line!.metrics.descent < 20]).toEqual([text, true])

  // The mark spans x from 63 to 73, so it only hits the second letter: 你好世界 becomes 你世界.
  addRedactMarks(editor.document, [{ page: 1, quads: [[63, 90, 73, 90, 63, 101, 73, 101]] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(file.readText(1).map(({ text: left }) => left.replaceAll(' ', ''))).toEqual([text[0]! + text.slice(2)])
  editor.zyl_undo()
  // Checked without waiting, so the font must still be available right after undo.
  expect(seen()).toEqual([true, true, true, true])
})

test('no font is loaded for a file that needs none', async () => {
  const editor = await openInEditor(await (await pdfOf({ lines: ['Hello'] })).save())
  editor.viewer.file!.getPagePiece(0, { width: 1, height: 1, matrix: new Matrix2D(), background: 0 })
  expect(requests).toEqual([])
})
