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
  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Table' }).tap()
  await user.choose('Table style')
  await undo()
  await expect.poll(tabs).toEqual(['Text', 'Paragraph'])
  expect(await frame.locator('.panel-page').count()).toBe(1)
})
