/*
 * Taps into text of shapes and reads its direction from the box of the caret, then types until a
 * text box needs another line.
 */
import { expect } from 'vitest'
import { movedBox, stableBox, test, textIsStable } from './page-test'

test('a tap sets the cursor in rotated and vertical text of shapes, and a text box grows with its text', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/text_shapes.html')
  await textIsStable(page)
  const caret = () => stableBox(page.locator('#caret'))

  // In the rotated box, the cursor is rotated with the text.
  await page.touchscreen.tap(290, 165)
  const turned = await caret()
  // A bounding box grows wider as a thin caret turns: 20 pixels long and turned by 30 degrees, it
  // is about 10 wide.
  expect(turned.width).toBeGreaterThan(4)
  // In vertical text, the cursor is horizontal.
  await page.touchscreen.tap(302, 420)
  const lying = await movedBox(page.locator('#caret'), turned)
  expect(lying.width).toBeGreaterThan(2 * lying.height)

  await page.touchscreen.tap(130, 500)
  const before = await movedBox(page.locator('#caret'), lying)
  await page.keyboard.press('End')
  await page.keyboard.type(' and more, until the text needs another line')
  // Half a caret height tells a new line from a small shift.
  await expect.poll(async () => (await caret()).y).toBeGreaterThan(before.y + before.height / 2)
  await page.click('#undo')
})
