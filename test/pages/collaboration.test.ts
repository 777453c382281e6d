import { expect } from 'vitest'
import { test } from './page-test'

test('a letter goes from one person to the other with what was written into it', async ({ openPage }) => {
  const page = await openPage('editor91/debug/collaboration.html')
  const hears = (text: string) => page.locator('#log li', { hasText: text }).waitFor({ state: 'attached' })
  await hears('Ann Lee has the document')
  await page.touchscreen.tap(150, 220)
  await page.keyboard.press('Control+Home')
  await page.keyboard.type('Dear Bob, ')
  await hears('It has changes')
  await page.locator('summary').tap()
  await page.getByText('Bob Moss').tap()
  await hears('Bob Moss has the document')
  const editor = page.frameLocator('iframe').locator('body')
  expect(await editor.evaluate('Common.EditorApi.get().zyl_getDocumentHead(9)')).toBe('Dear Bob,')
})
