/*
 * Opens an offer that takes prices from another workbook, and follows the sum through three
 * answers: no update, an update whose file can't be loaded, and one that works. Reloading the page
 * brings the question back each time, with the old sum still in place.
 */
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { test } from './page-test'

const oldSum = 510
const newSum = 559

test('an offer gets the current prices of another workbook if the user wants that and the file can be loaded', async ({
  openPage,
  pageErrors,
}) => {
  const page = await openPage('editor91/debug/editor_debug.html')
  const user = new SheetUser(page)
  const sum = () => user.ask(editor => editor.workbook.activeSheet!.visitCell(4, 3, cell => cell?.number))
  const question = user.frame.getByText('This workbook contains values from other files')
  await page.getByText('Offer with linked prices').tap()
  await question.waitFor()
  await user.choose("Don't update")
  await question.waitFor({ state: 'detached' })
  expect(await sum()).toBe(oldSum)

  await page.reload()
  await question.waitFor()
  const isPriceList = ({ pathname }: URL) => /prices.*\.xlsy$/.test(pathname)
  // Has to be set before the user agrees, since that starts the request. An aborted request is
  // reported as `ERR_FAILED`.
  await page.route(isPriceList, route => route.abort())
  await user.choose('Update')
  await user.frame.getByText('No new values could be loaded from Prices.xlsx.').waitFor()
  expect(await sum()).toBe(oldSum)
  expect(pageErrors.splice(0).join()).toContain('ERR_FAILED')

  await page.unroute(isPriceList)
  await page.reload()
  await question.waitFor()
  await user.choose('Update')
  await expect.poll(sum).toBe(newSum)
  // The whole update has to be a single step for undo.
  expect(await user.pressAll('undo')).toBe(1)
  expect(await sum()).toBe(oldSum)
})
