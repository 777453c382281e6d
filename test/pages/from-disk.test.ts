import { pathToFileURL } from 'node:url'
import { expect, inject } from 'vitest'
import { test } from './page-test'

test('the host page opened from disk builds the editor frame', async ({ openPage }) => {
  const file = pathToFileURL(`${inject('siteDirectory')}/editor91/editor_inapp.html`).href
  const page = await openPage(`${file}?fileuri=report.docx&filetype=docx`)
  await page.waitForSelector('iframe[name=frameEditor]')
  // Browsers that keep files apart refuse both of these.
  expect(await page.locator('script[type=module], [crossorigin]').count()).toBe(0)
})
