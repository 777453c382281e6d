/*
 * Follows one caret through a tap, the Home key, a typed letter and an arrow key, comparing its
 * box after each step with an earlier one, so the steps can't change places.
 */
import { expect } from 'vitest'
import { movedBox, stableBox, test, textIsStable } from './page-test'

test('a tap sets the cursor in laid-out text, and typed text appears there', async ({ openPage }) => {
  const page = await openPage('editor91/debug/paragraph_layout.html')
  const caret = () => stableBox(page.locator('#caret'))
  // A line that still moved while fonts load could leave the spot at y = 128 before the tap.
  await textIsStable(page)
  await page.touchscreen.tap(200, 128)
  const tapped = await caret()
  expect(Math.abs(tapped.x - 200)).toBeLessThan(10)
  expect(tapped.y).toBeLessThan(128)
  expect(tapped.y + tapped.height).toBeGreaterThan(128)

  await page.keyboard.press('Home')
  const start = await movedBox(page.locator('#caret'), tapped)
  expect(start.x).toBeLessThan(tapped.x)
  const picture = () => page.evaluate(() => document.querySelector('canvas')!.toDataURL())
  // Taken before the key press, so that the poll has an older picture to differ from.
  const before = await picture()
  await page.keyboard.type('m')
  await expect.poll(picture).not.toBe(before)
  const typed = await movedBox(page.locator('#caret'), start)
  expect(typed.x).toBeGreaterThan(start.x)
  // A font that was loaded in between can move the line by a fraction of a pixel.
  expect(Math.abs(typed.y - start.y)).toBeLessThan(3)
  await page.keyboard.press('ArrowDown')
  await expect.poll(async () => (await caret()).y).toBeGreaterThan(typed.y)
})
