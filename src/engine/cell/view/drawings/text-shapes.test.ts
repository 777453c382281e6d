import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { createTextRun } from '../../../word/text/fields/field-result'
import { TestUser } from '../book/book-view.test-model'
import { drawingObjectsOf } from './sheet-drawing-objects'
import { makeTextShape } from './text-shapes'

beforeEach(resetEngine)

test('a shape for a text is as large as that, and no wider than 150 mm', () => {
  const { view, workbook } = new TestUser()
  const objects = drawingObjectsOf(view)
  const make = (text: string) => {
    const run = createTextRun(text)
    const shape = workbook.history.runAction(0, () => makeTextShape(objects, run))
    shape.recalculate()
    const [paragraph] = shape.textContent!.content
    expect(isParagraph(paragraph) && paragraph.content[0] !== run && paragraph.content.length > 1).toBe(true)
    return { shape, lines: isParagraph(paragraph) ? paragraph.lines.length : 0 }
  }
  const [short, longer, long] = ['one', 'one two three', 'one two three '.repeat(30)].map(make)
  expect([short!.lines, longer!.lines, long!.lines > 1]).toEqual([1, 1, true])
  expect(longer!.shape.extX).toBeGreaterThan(short!.shape.extX)
  expect(longer!.shape.extY).toBeCloseTo(short!.shape.extY)
  expect(long!.shape.extX).toBeCloseTo(150 + 2 * 2.54)
  expect([long!.shape.x, long!.shape.y]).toEqual([0, 0])
  expect(long!.shape.extY).toBeGreaterThan(2 * short!.shape.extY - 3)
  expect(objects.getDrawings()).toEqual([])
})
