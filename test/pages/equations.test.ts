import { expect } from 'vitest'
import { standingBox, test, textStands } from './page-test'

test('a part of an equation is tapped, typed into, selected and deleted, and all of it is undone', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/equations.html')
  await textStands(page)
  const picture = () => page.evaluate(() => document.querySelector('canvas')!.toDataURL())
  const before = await picture()
  const caret = () => standingBox(page.locator('#caret'))

  // The denominator of the first fraction.
  await page.touchscreen.tap(210, 309)
  const below = await caret()
  await page.keyboard.press('ArrowUp')
  const above = await caret()
  expect(above.y).toBeLessThan(below.y)
  await page.keyboard.press('ArrowDown')

  await page.keyboard.type('+7')
  await expect.poll(picture).not.toBe(before)
  const typed = await picture()
  await page.keyboard.press('Shift+ArrowLeft')
  await page.keyboard.press('Shift+ArrowLeft')
  await expect.poll(() => page.evaluate(() => document.getElementById('start')!.hidden)).toBe(false)
  await page.keyboard.press('Backspace')
  await expect.poll(picture).not.toBe(typed)
  await page.keyboard.press('Home')
  await page.keyboard.press('Home')
  await page.keyboard.press('Enter')
  for (let steps = 0; steps < 6; steps++) await page.click('#undo')
  await expect.poll(picture).toBe(before)
})
