/*
 * Tests typing, input method composition, selection, copying and undo on a debug page, judging
 * them by the boxes of the caret, the selection and the composed text. Each step compares the
 * caret with the box from the step before, so their order matters.
 */
import { expect } from 'vitest'
import { type Box, movedBox, stableBox, test, textIsStable } from './page-test'

test('text in boxes can be typed, composed, selected with handles, copied and undone', async ({ openPage }) => {
  const page = await openPage('editor91/debug/text_containers.html')
  await textIsStable(page)
  const caret = () => stableBox(page.locator('#caret'))
  const caretAfter = (before: Box) => movedBox(page.locator('#caret'), before)

  // Enter at the end of a list item begins the next item, and a second Enter ends the list.
  await page.touchscreen.tap(100, 171)
  await page.keyboard.press('End')
  const start = await caret()
  await page.keyboard.press('Enter')
  const item = await caretAfter(start)
  expect(item.y).toBeGreaterThan(start.y)
  await page.keyboard.press('Enter')
  const outside = await caretAfter(item)
  // The second Enter adds no line: the caret stays at the same height and only moves left, out of
  // the indent of the list.
  expect([outside.y, outside.x < item.x]).toEqual([item.y, true])

  const keyboard = await page.context().newCDPSession(page)
  // The caret goes behind the five letters, so the underline has to be as wide as the distance the
  // caret has moved.
  await keyboard.send('Input.imeSetComposition', { text: 'plums', selectionStart: 5, selectionEnd: 5 })
  const underlined = await stableBox(page.locator('#composed div'))
  expect(underlined.width).toBeCloseTo((await caretAfter(outside)).x - outside.x, 0)
  await keyboard.send('Input.insertText', { text: 'pears' })
  await expect.poll(() => page.locator('#composed div').count()).toBe(0)
  // Three steps undo the composed word, the second Enter and the first. Composing and committing
  // therefore have to count as one step.
  for (let step = 0; step < 3; step++) await page.click('#undo')
  await expect.poll(caret).toEqual(start)

  // A double click selects a word, a handle extends the selection into the next paragraph, and the copy is pasted
  // elsewhere.
  await page.mouse.dblclick(60, 85)
  await expect.poll(() => page.locator('#selection div').count()).toBe(1)
  const handle = await stableBox(page.locator('#end'))
  await page.mouse.move(handle.x, handle.y + 10)
  await page.mouse.down()
  await page.mouse.move(handle.x + 20, handle.y + 70, { steps: 4 })
  await page.mouse.up()
  await expect.poll(() => page.locator('#selection div').count()).toBeGreaterThan(2)
  await page.click('#copy')
  const before = await caret()
  await page.touchscreen.tap(200, 400)
  const firstEnd = await caretAfter(before)
  await page.click('#paste')
  // The copy spans two paragraphs, so pasting it ends on a lower line.
  expect((await caretAfter(firstEnd)).y).toBeGreaterThan(firstEnd.y)
})
