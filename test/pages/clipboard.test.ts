/*
 * Moves content through the clipboard between a workbook and a letter, and between two sheets. The
 * results are read from the start of the text or from a cell, and undo has to restore the text as
 * it was.
 */
import { expect } from 'vitest'
import { DocumentUser, SheetUser } from './editor-user'
import { test } from './page-test'

test('cells of a budget can be pasted into a letter, and a word of the letter into a cell', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const [inSheet, inText] = [new SheetUser(page), new DocumentUser(page)]
  const { frame } = inText
  await inSheet.open('budget')
  await inSheet.select('A3:C6')
  await inSheet.ask(editor => editor.zyl_Copy())

  await inText.open('letter')
  // Tabs and ends of paragraphs become single spaces, so the expected strings don't depend on how
  // cells are separated.
  const head = () => inText.ask(editor => editor.zyl_getDocumentHead(2000).replace(/\s+/g, ' '))
  const atStart = await head()
  await page.touchscreen.tap(200, 330)
  await inText.ask(editor => editor.zyl_Paste())
  await frame.getByLabel('Paste options').tap()
  expect(await head()).toContain('March 2,150.00')
  await frame.getByText('Text only', { exact: true }).tap()
  // As text only, the cells continue the paragraph that was tapped, so "Month" directly follows
  // "Miller".
  await expect.poll(head).toContain('Ann MillerMonth Income Costs January')
  // The next letters go on in the text.
  expect(await frame.locator('textarea:focus').count()).toBe(1)
  await frame.locator('#btn-undo').tap()
  await frame.getByLabel('Paste options').waitFor({ state: 'detached' })
  // One undo takes back the paste together with the later choice of its form.
  expect(await head()).toBe(atStart)

  // Holding selects the word at this place, which turns up in F2 as "Reed".
  await inText.hold([90, 187])
  await frame.getByLabel('Cut', { exact: true }).tap()
  await expect.poll(head).not.toBe(atStart)

  await inSheet.open('budget')
  await inSheet.select('F2')
  await inSheet.ask(editor => editor.zyl_Paste())
  await frame.getByLabel('Paste options').waitFor()
  expect(await inSheet.contentOf('F2')).toBe('Reed')
})

test('a cell can be cut and pasted on another sheet with the menu', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  const { frame } = user
  await user.open('budget')
  await user.hold([60, 250])
  await frame.getByLabel('Cut', { exact: true }).tap()
  await frame.getByText('Monthly costs').tap()
  // The same place on the other sheet is also A4, as the contents below show.
  await user.hold([60, 250])
  await frame.getByLabel('Paste', { exact: true }).tap()
  // Pasting takes a moment, because its code has to be loaded first.
  await frame.locator('#btn-undo:not(:disabled)').waitFor()
  expect(await user.contentOf('A4')).toBe('January')
  await frame.getByText('Overview').tap()
  expect(await user.contentOf('A4')).toBe('')
})
