/*
 * Runs scripts in the debug page for scripts and compares the paragraphs of the document before
 * and after each step. The texts stored in `before` and `after` are the reference for undo, redo
 * and the interrupted script, so the steps depend on their order.
 */
import { expect } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { test } from './page-test'

test('a script can write a chapter with a table, its caption and references, and one undo removes everything', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/scripts.html?sample=Made%20elsewhere')
  await page.waitForSelector('body[data-ready]')
  /** Returns the text of each paragraph, without list numbers. */
  const text = () =>
    page.evaluate(() =>
      (window as unknown as { editor: WordEditor }).editor.document.paragraphs.map(({ content }) => {
        // Items write their text into this object, so each paragraph gets a new one. Empty
        // separators keep extra characters out of the result.
        const request = { text: '', paragraphSeparator: '', cellSeparator: '', rowSeparator: '' }
        for (const item of content) item.collectText(request)
        return request.text
      }),
    )
  const said = page.locator('#console')
  const before = await text()

  await page.locator('#example').selectOption('Report')
  await page.locator('#run').tap()
  // The tap doesn't wait for the script, so the text is read only once its output has appeared.
  await expect.poll(() => said.textContent()).toContain('PageCount')
  const after = await text()
  expect(after.filter(line => !before.includes(line) && /harvest|fruit/.test(line))).toEqual([
    // Entry in the table of contents, with its page number.
    expect.stringMatching(/^4\.\s+How the harvest went\s+\d$/),
    'How the harvest went',
    'It was a good year. More stands in Table 1, after the chapter How the harvest went',
    'Table 1 Baskets of fruit',
  ])

  await page.locator('#undo').tap()
  await expect.poll(text).toEqual(before)
  await page.locator('#redo').tap()
  await expect.poll(text).toEqual(after)

  // An endless script is stopped and changes nothing, and the next script runs.
  await page.locator('#code').fill('for (;;) Api.GetDocument().GetItem(0).AddText("x")')
  await page.locator('#run').tap()
  await expect.poll(() => said.textContent()).toContain('interrupted')
  expect(await text()).toEqual(after)
  // The two parts are joined only when the script runs, so its source alone could not satisfy the
  // check below.
  await page.locator('#code').fill('"still " + "here"')
  await page.locator('#run').tap()
  await expect.poll(() => said.textContent()).toContain('still here')
})
