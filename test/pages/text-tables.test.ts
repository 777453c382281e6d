/*
 * Checks the caret, row height and cell selection of tables through the boxes drawn on a debug
 * page.
 */
import { expect } from 'vitest'
import { movedBox, stableBox, test, textIsStable } from './page-test'

test('a tap sets the cursor in a cell, typing makes the row higher, and a drag selects cells on two pages', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/text_tables.html')
  await textIsStable(page)
  const caret = () => stableBox(page.locator('#caret'))

  await page.touchscreen.tap(330, 150)
  const inCell = await caret()
  // The added words no longer fit on the line of the cell, so the caret moves down.
  await page.keyboard.type(' at least')
  await expect.poll(async () => (await caret()).y).toBeGreaterThan(inCell.y)
  const typed = await caret()

  // The text of the merged cell is rotated, and so is its cursor.
  await page.touchscreen.tap(52, 190)
  const turned = await movedBox(page.locator('#caret'), typed)
  expect(turned.width).toBeGreaterThan(turned.height)

  // The drag starts in a cell on the first page and ends on the next. Typing then has to remove
  // every rectangle of the selection.
  await page.mouse.move(130, 150)
  await page.mouse.down()
  await page.mouse.move(230, 420, { steps: 4 })
  await page.mouse.up()
  await expect.poll(() => page.locator('#selection div').count()).toBeGreaterThan(6)
  await page.keyboard.type('x')
  await expect.poll(() => page.locator('#selection div').count()).toBe(0)
})
