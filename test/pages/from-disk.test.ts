import { readFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { expect, inject } from 'vitest'
import { test } from './page-test'

type AppPage = Window & { calls: string[] }

test('pages opened from disk load a document and tell the app', async ({ openPage }) => {
  const site = pathToFileURL(inject('siteDirectory')).href
  const page = await openPage('about:blank')
  await page.addInitScript(resources => {
    const calls: string[] = []
    const answers = new Map<PropertyKey, unknown>([
      ['isInGlobal', true],
      ['fontsHost', resources],
      ['i18nHost', resources],
    ])
    const get = (_: object, operation: string) => () => {
      calls.push(operation)
      return answers.get(operation) ?? ''
    }
    Object.assign(window, { calls, MirvaleNative: new Proxy({}, { get }) })
  }, `${site}/assets`)

  const letter = readFileSync('src/editor91/debug/samples/texts/letter.docy', 'base64')
  const parameters = { env: 'android', documentType: 'word', filetype: 'docx', fileuri: `data:;base64,${letter}` }
  await page.goto(`${site}/editor91/editor_inapp.html?${new URLSearchParams(parameters)}`)
  await page.waitForFunction(() => (window as unknown as AppPage).calls.includes('onDocLoaded'))
  // Browsers refuse module scripts from disk; this one was told not to.
  const frame = page.frameLocator('iframe')
  for (const place of [page, frame]) expect(await place.locator('script[type=module]').count()).toBe(0)
  // Screens come from scripts of their own.
  await frame.locator('#btn-settings').tap()
  await frame.getByRole('dialog').getByText('Settings', { exact: true }).waitFor()
})
