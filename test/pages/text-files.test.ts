/*
 * Compares pictures of documents before saving and after reopening, in an editor that runs in a
 * frame of a debug page. Samples are opened from one list and saved documents from another, and
 * both ways end in a picture taken once painting has come to rest.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { test, textIsStable } from './page-test'
import { pictureOfPages } from './seen-pages'

const frameOf = (page: Page) => page.frames().find(frame => frame.name() === 'frameEditor')!

/** Returns a picture of the visible pages, after all fonts are loaded and everything is painted. */
async function picture(page: Page): Promise<string> {
  await textIsStable(page)
  const view = frameOf(page).locator('#id_viewer')
  const read = () => view.evaluate(pictureOfPages)
  // Two equal readings in a row end the loop. With readings A, B, B it returns B after the third,
  // so a half-painted page is not taken for the result.
  let [before, now] = ['', await read()]
  while (now !== before) {
    // The loop waits for frames instead of a fixed time, because a busy machine paints late.
    await page.evaluate(async () => {
      for (let frames = 0; frames < 15; frames++) await new Promise(requestAnimationFrame)
    })
    ;[before, now] = [now, await read()]
  }
  return now
}

const open = async (page: Page, list: string, name = 'Contract'): Promise<string> => {
  await page.locator(list).getByText(name, { exact: true }).tap()
  // The log entry only has to exist, not to be visible.
  await page.locator('#log li', { hasText: /^onDocLoaded\b/ }).waitFor({ state: 'attached' })
  return picture(page)
}

test('a changed contract looks the same after it was saved and reopened', async ({ openPage }) => {
  const page = await openPage('editor91/debug/editor_debug.html')
  const opened = await open(page, '#samples')
  // The function is sent as source text and run in the frame. It can use only its parameter and
  // names known there, not variables of the test.
  const change = (step: (editor: WordEditor) => void) => frameOf(page).evaluate(`(${String(step)})(Zyl.editor)`)
  await change(editor => editor.zyl_enterText('Our '))
  await change(editor => editor.zyl_AcceptAllChanges())
  // Taps a cell in the table of prices.
  await page.touchscreen.tap(130, 280)
  await change(editor => editor.zyl_addTableRows('after'))
  const changed = await picture(page)
  // Without a visible change, the comparison after reopening would prove nothing.
  expect(changed).not.toBe(opened)
  await page.locator('summary').tap()
  await page.getByText('Save and quit').tap()
  expect(await open(page, '#saves')).toBe(changed)
  // Counts the rows of the first table in the document itself, including the added one.
  const tableRows = 'Zyl.editor.document.content.find(element => element.rows).rows.length'
  expect(await frameOf(page).evaluate(tableRows)).toBe(6)
})

test('an invitation shows the same picture and text box after it was saved and reopened', async ({ openPage }) => {
  const page = await openPage('editor91/debug/editor_debug.html')
  await open(page, '#samples', 'Invitation')
  await frameOf(page).evaluate(`Zyl.editor.zyl_enterText('Our ')`)
  const changed = await picture(page)
  await page.locator('summary').tap()
  await page.getByText('Save and quit').tap()
  expect(await open(page, '#saves', 'Invitation')).toBe(changed)
})
