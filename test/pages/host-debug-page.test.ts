/*
 * Uses the debug page as a developer would and follows what the editor asks of the app through the
 * page's log. The first test changes a sample, lets a save fail, repeats it with success and
 * reopens the saved file. The second passes the address of a description and checks where the page
 * goes with it.
 */
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { test } from './page-test'
import { writeTitle } from './small-presentation'

const address = 'editor91/debug/editor_debug.html'

const siteAddress = (path: string) => new URL(path, inject('siteAddress')).href

const editor = (page: Page) => page.frameLocator('iframe[name=frameEditor]')

/** Waits until the app has been asked for `operation`, and returns all operations that it was asked for, in order. */
async function askedUpTo(page: Page, operation: string): Promise<string[]> {
  // The word boundary keeps longer names that start alike from matching. Entries count even while
  // the log is hidden. waitFor fails if several entries match, so the log must contain the
  // operation just once.
  await page.locator('#log li', { hasText: new RegExp(`^${operation}\\b`) }).waitFor({ state: 'attached' })
  const entries = await page.locator('#log li').allTextContents()
  return entries.map(entry => entry.split(' ', 1)[0] ?? '')
}

test('a changed sample stays open if saving fails, and reopens with its change after a successful save', async ({
  openPage,
}) => {
  const page = await openPage(address)
  await page.getByText('Talk', { exact: true }).tap()
  await askedUpTo(page, 'onDocLoaded')
  await writeTitle(page.frame('frameEditor')!, 'Dear developer,')
  const asked = await askedUpTo(page, 'documentModified')
  // Only names that start with "on" or end in "Modified" are compared, so other requests may come
  // in between.
  expect(asked.filter(operation => /^on|Modified$/.test(operation))).toEqual([
    'onInited',
    'onDocLoaded',
    'documentModified',
  ])

  // Taps on the summary open and close its details in turn: open for "Back", closed for the
  // question in the frame, and open again for the controls below.
  await page.locator('summary').tap()
  await page.getByText('Back', { exact: true }).tap()
  await page.locator('summary').tap()
  await editor(page).getByText('Stay on this page').tap()
  await page.locator('summary').tap()

  await page.getByLabel('Saves fail').check()
  await page.getByText('Save and quit').tap()
  await askedUpTo(page, 'hideLoading')
  expect(await page.locator('#loading').isHidden()).toBe(true)
  // If a failed save cleared this mark, the change could be lost without a question.
  expect(await editor(page).locator('body').evaluate('MirvaleExt.isDocumentModified()')).toBe(true)

  await page.getByLabel('Saves fail').uncheck()
  await page.getByText('Save and quit').tap()
  await page.locator('#saves').getByText('Talk').tap()
  await askedUpTo(page, 'onDocLoaded')
  expect(await page.evaluate('JS_getDocumentHead()')).toMatch(/^Dear developer, What to do/)
})

test('the description of a document is only read from the same site', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const described = { fileuri: 'data:,x', filetype: 'docx', documentType: 'word', env: 'ios', lang: 'fr' }
  let foreignRequests = 0
  await page.route('**/described.json', route => route.fulfill({ json: described }))
  await page.route('https://elsewhere.example/**', route => {
    foreignRequests++
    return route.abort()
  })
  await page.goto(siteAddress(`${address}?doc_url=https://elsewhere.example/described.json`))
  expect(foreignRequests).toBe(0)
  // Both the description and the address give a language. The address wins, so "de" is expected
  // and not "fr". The described env isn't passed on, and debug is added.
  await page.goto(siteAddress(`${address}?doc_url=/described.json&lang=de`))
  await page.waitForURL(/editor_inapp\.html/)
  expect(Object.fromEntries(new URL(page.url()).searchParams)).toEqual({
    fileuri: 'data:,x',
    filetype: 'docx',
    documentType: 'word',
    lang: 'de',
    debug: '1',
  })
})
