import { rgb } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

/** A grid of words and coloured squares. Where each word stands, in points of the page. */
const places = Array.from({ length: 40 }, (_, index) => ({
  word: `w${index + 10}x`,
  left: 20 + (index % 4) * 70,
  top: 30 + Math.floor(index / 4) * 35,
}))

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

const covers = (mark: Box, box: Box): boolean =>
  mark.left <= box.left && mark.right >= box.right && mark.top <= box.top && mark.bottom >= box.bottom
const touches = (mark: Box, box: Box): boolean =>
  mark.left <= box.right && mark.right >= box.left && mark.top <= box.bottom && mark.bottom >= box.top

test.each([1, 2, 3, 4, 5, 6])('whatever lies under random marks %i is gone, and all beside them stays', async seed => {
  const random = new Random(seed)
  const file = await pdfOf({
    draw(page, font) {
      for (const { word, left, top } of places) {
        page.drawText(word, { x: left, y: 400 - top - 10, size: 10, font })
        page.drawRectangle({ x: left + 40, y: 400 - top - 10, width: 10, height: 10, color: rgb(1, 0, 0) })
      }
    },
  })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const marks = Array.from({ length: 3 }, () => {
    const [left, top] = [random.below(250), random.below(350)]
    return { left, top, right: left + 20 + random.below(60), bottom: top + 10 + random.below(60) }
  })
  const quads = marks.map(({ left, top, right, bottom }) => [...[left, top, right, top, left, bottom, right, bottom]])
  addRedactMarks(editor.document, [{ page: 0, quads }])
  expect(await editor.zyl_applyRedaction()).toBe(true)

  const again = await openInEditor(await editor.writeFile())
  const text = again.viewer.file!.readText(0).flatMap(line => line.text)
  const { data } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  const isRedAt = (x: number, y: number) => data[4 * (y * 300 + x)]! > 200 && data[4 * (y * 300 + x) + 1]! < 50
  const wrong: string[] = []
  for (const { word, left, top } of places) {
    // The letters are less than 30 points wide, and 10 high.
    const letters = { left, top: top - 2, right: left + 30, bottom: top + 13 }
    const [x, y] = [left + 45, top + 5]
    const dot = { left: x - 1, top: y - 1, right: x + 1, bottom: y + 1 }
    const isWord = text.some(line => line.includes(word))
    if (isWord ? marks.some(mark => covers(mark, letters)) : !marks.some(mark => touches(mark, letters))) {
      wrong.push(word)
    }
    if (isRedAt(x, y) ? marks.some(mark => covers(mark, dot)) : !marks.some(mark => touches(mark, dot))) {
      wrong.push(`square of ${word}`)
    }
  }
  expect(wrong).toEqual([])
})
