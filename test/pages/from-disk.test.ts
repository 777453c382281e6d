/*
 * Opens the built site through file: addresses, as an app does that carries the editor with it. An
 * init script puts a simulated app into the page before its own scripts run, and the page then
 * gets the letter as a data: address. One test expects the document to load, the other expects an
 * error in a browser of its own.
 */
import { readFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { chromiumOptions } from './chromium'
import { test } from './page-test'

type AppPage = Window & { calls: string[] }

/** Opens a letter on the page from disk, with a simulated app that records its calls. */
async function openLetter(page: Page): Promise<void> {
  const site = pathToFileURL(inject('siteDirectory')).href
  await page.addInitScript(resources => {
    const calls: string[] = []
    const answers = new Map<PropertyKey, unknown>([
      ['isInGlobal', true],
      ['fontsHost', resources],
      ['i18nHost', resources],
    ])
    // The proxy has a function for whatever name is asked for. A call is recorded as its name and
    // arguments with spaces between them, so "onDocLoaded" without arguments is exactly that
    // string. Operations without an answer return an empty string.
    const get =
      (_: object, operation: string) =>
      (...args: unknown[]) => {
        calls.push([operation, ...args].join(' '))
        return answers.get(operation) ?? ''
      }
    Object.assign(window, { calls, MirvaleNative: new Proxy({}, { get }) })
  }, `${site}/assets`)
  const letter = readFileSync('src/editor91/debug/samples/texts/letter.docy', 'base64')
  const parameters = { env: 'android', documentType: 'word', filetype: 'docx', fileuri: `data:;base64,${letter}` }
  await page.goto(`${site}/editor91/editor_inapp.html?${new URLSearchParams(parameters)}`)
}

test('pages opened from disk load a document and notify the app', async ({ openPage }) => {
  const page = await openPage('about:blank')
  await openLetter(page)
  await page.waitForFunction(() => (window as unknown as AppPage).calls.includes('onDocLoaded'))
  // Browsers refuse module scripts from disk, but the browser of this test is set up to accept them.
  const frame = page.frameLocator('iframe')
  for (const view of [page, frame]) expect(await view.locator('script[type=module]').count()).toBe(0)
  // Screens are loaded from separate scripts.
  await frame.locator('#btn-settings').tap()
  await frame.getByRole('dialog').getByText('Settings', { exact: true }).waitFor()
})

test('if files may not read other files, both the app and the user are told', async ({ onTestFinished }) => {
  // Access between files is set for a browser as a whole, so this test can't share one with the
  // test above.
  const browser = await chromium.launch(chromiumOptions())
  onTestFinished(() => browser.close())
  const page = await browser.newPage()
  await openLetter(page)
  await page.getByText('This document cannot be opened here.').waitFor()
  const calls = await page.evaluate(() => (window as unknown as AppPage).calls)
  // The list must have exactly one entry, so a page that called the app for something else as well
  // would fail.
  expect(calls).toEqual([expect.stringMatching(/^editorErr 7880 .*files/)])
})
