/*
 * Checks how a paragraph treats an item with its own text, with the cursor directly in the
 * paragraph's text or between braces. One paragraph goes through typing, layout, drops at the
 * cursor's point and the hyperlink check, so each step relies on the state that the previous ones
 * left.
 */
import { expect, test } from 'vitest'
import { cursorPoint } from './cursor/cursor-point'
import { selectAll } from './cursor/paragraph-selection'
import { getNearPosAt } from './cursor/pointer-places'
import { cursorPlace } from './cursor/text-walk'
import { createTextRun } from './fields/field-result'
import { layOut } from './layout/layout.test-model'
import { TestContainer } from './paragraph/container.test-model'
import { canAddHyperlink } from './paragraph/hyperlink-range'
import { OwnText } from './paragraph/own-text.test-model'
import { textParagraph } from './paragraph/paragraph.test-model'
import { runsOf } from './paragraph/paragraph-content'
import { getText } from './paragraph/paragraph-text'
import { CRunProps } from './props/run-props'
import { addAtCursor, typeTextAtCursor } from './typing/typing'

test.each(['ab|cd', 'a{b|c}d'])('typing at the cursor goes into an item that has its own text: %j', notation => {
  const paragraph = textParagraph(notation, { parent: new TestContainer() })
  // Bold is set before the item is added, so that any formatting taken from the surrounding text
  // would show up in the item's runs.
  for (const run of runsOf(paragraph)) run.pr = new CRunProps({ Bold: true }).share()
  const item = new OwnText().fill([createTextRun('x')])
  addAtCursor(paragraph, item)
  typeTextAtCursor(paragraph, 'y')
  const options = { paragraphSeparator: '' }
  // The second text leaves out the item's own. If "y" had landed beside the item, it would be
  // "abycd".
  expect([getText(paragraph, options), getText(paragraph, { ...options, Math: false })]).toEqual(['abxycd', 'abcd'])
  expect([...runsOf(item)].some(({ pr }) => pr.Bold)).toBe(false)

  layOut(paragraph)
  const place = cursorPlace(paragraph)!
  const { x, y } = cursorPoint(paragraph, place)!
  const holders = [false, true].map(isDrawing => {
    const dropped = getNearPosAt(paragraph, 0, x, y + 1, { isDrawing })!.place
    dropped.release()
    return dropped.run?.parent
  })
  // At the same point, text goes into the item but a drawing goes next to it, into the item's
  // parent.
  expect(holders).toEqual([item, item.parent])

  expect(canAddHyperlink(paragraph)).toBe(false)
  selectAll(paragraph)
  expect(canAddHyperlink(paragraph)).toBe(false)
})
