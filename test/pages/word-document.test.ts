import { expect } from 'vitest'
import { test } from './page-test'

test('a long document shows at once, is typed into, formatted, selected over a page and undone', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/word_document.html?pages=300')
  await page.waitForSelector('body[data-ready]')
  await expect.poll(async () => Number(await page.textContent('#count'))).toBeGreaterThan(300)
  // Until all fonts have come, the text moves.
  await page.waitForLoadState('networkidle')
  const caret = async () => (await page.locator('#caret').boundingBox())!

  await page.touchscreen.tap(200, 300)
  await page.keyboard.press('End')
  const start = await caret()
  await page.keyboard.press('Enter')
  await page.keyboard.type('A heading')
  const typed = await caret()
  expect(typed.y).toBeGreaterThan(start.y)
  await page.click('#heading')
  await page.click('#center')
  expect((await caret()).x).toBeGreaterThan(typed.x + 50)
  await page.click('#table')
  await page.keyboard.type('cell')
  await page.keyboard.press('Tab')
  expect((await caret()).x).toBeGreaterThan(100)
  for (let steps = 0; steps < 8; steps++) await page.click('#undo')
  expect(await caret()).toEqual(start)

  // Two presses select a word; its end is dragged onto the next page.
  await page.mouse.dblclick(150, 520)
  const handle = (await page.locator('#end').boundingBox())!
  await page.mouse.move(handle.x, handle.y + 10)
  await page.mouse.down()
  await page.mouse.move(220, 760, { steps: 4 })
  await page.mouse.up()
  const boxes = await page.locator('#selection div').count()
  expect(boxes).toBeGreaterThan(4)
  // A page further down is there as well.
  await page.locator('#view').evaluate(view => view.scrollTo(0, 100_000))
  await expect.poll(() => page.locator('#pages canvas').count()).toBeGreaterThan(1)
  expect(await page.locator('#selection div').count()).toBe(0)
})
