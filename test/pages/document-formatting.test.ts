import { expect } from 'vitest'
import { User } from './document-user'
import { test } from './page-test'

test('pages about a shape or a table close when undo takes it away', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const undo = () => frame.locator('#btn-undo').tap()
  const tabs = () => frame.getByRole('tab').allTextContents()

  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab', { name: 'Shape' }).tap()
  await user.press('Star')
  await frame.locator('#btn-edit').tap()
  await user.choose('Line', 'Line color')
  await undo()
  await expect.poll(tabs).toEqual(['Text', 'Paragraph'])
  expect(await frame.locator('.panel-page').count()).toBe(1)
  await user.closePanel()

  await page.touchscreen.tap(200, 250)
  await frame.locator('#btn-add').tap()
  await user.choose('Insert table')
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Table' }).tap()
  await user.choose('Table style')
  await undo()
  await expect.poll(tabs).toEqual(['Text', 'Paragraph'])
  expect(await frame.locator('.panel-page').count()).toBe(1)
})

test('what is formatted or typed stays in sight', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const scroll = () => user.ask(editor => editor.page!.view.scroll.y)
  const caret = () => user.ask(editor => editor.page!.view.toScreen(editor.page!.view.caretOnPage!).y)

  await page.touchscreen.tap(200, 700)
  // There the panel begins, in the view.
  const edge = 844 / 2 - 44
  expect(await caret()).toBeGreaterThan(edge)
  await frame.locator('#btn-edit').tap()
  await expect.poll(caret).toBeLessThan(edge)
  expect(await caret()).toBeGreaterThan(0)
  await user.closePanel()

  // The top of the page with the star is out of sight now.
  const before = await scroll()
  expect(before).toBeGreaterThan(100)
  await page.touchscreen.tap(200, 100)
  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab', { name: 'Shape' }).tap()
  await user.press('Star')
  await expect.poll(() => user.ask(editor => editor.zyl_getSelectedDrawings()?.kind)).toBe('shape')
  const middle = await user.ask(editor => {
    const { Position, Width, Height } = editor.zyl_getSelectedDrawings()!.value
    const { view } = editor.page!
    return view.toScreen({ x: Position!.x + Width! / 2, y: Position!.y + Height! / 2, page: view.visiblePages.first })
  })
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  // Below the bar, and away from the star's handle.
  await page.touchscreen.tap(middle.x, middle.y + 44 + 12)
  await page.keyboard.type('Star')
  expect(await user.ask(editor => editor.page!.view.caret?.transform !== undefined)).toBe(true)
  await page.waitForTimeout(100)
  expect(await scroll()).toBe(before)
})
