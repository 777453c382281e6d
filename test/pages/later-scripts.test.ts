/*
 * Lets scripts under `parts/` fail, hang or break, and checks what the user then sees in the frame
 * of the editor. Each test starts on a blank page, because a route or an init script has to be in
 * place before the editor sends its first requests. The errors that a test causes on purpose are
 * taken out of `pageErrors` once they have been checked.
 */
import { expect, inject } from 'vitest'
import { DocumentUser } from './editor-user'
import { test } from './page-test'

test('screens open offline after the document has been open for a moment', async ({ openPage, pageErrors }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { frame, page } = user
  // Only the first request for this script fails, so a second attempt can succeed.
  await page.route('**/parts/add-view-*.js', route => route.abort(), { times: 1 })
  await user.open('contract')
  // Each poll sends another `online` event, so it doesn't matter if the first one comes before the
  // failure.
  const hasAll = () =>
    frame.locator('script[type=later]').evaluateAll(scripts => {
      // After the failure, this continues when the connection is back.
      dispatchEvent(new Event('online'))
      const fetched = performance.getEntriesByType('resource').map(({ name }) => name)
      // `every` is true for an empty list, so the length shows that the script elements are there
      // at all.
      return scripts.length > 0 && scripts.every(script => fetched.includes((script as HTMLScriptElement).src))
    })
  await expect.poll(hasAll).toBe(true)
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('add-view')])
  // From here on, new requests for parts fail. The three panels can open only with what was
  // fetched before.
  await page.route('**/parts/**', route => route.abort())
  for (const panel of ['add', 'edit', 'settings'] as const) {
    await user.openPanel(panel)
    await user.closePanel()
  }
})

test('a screen that fails to load shows a message, and opens with a later tap', async ({ openPage, pageErrors }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { frame, page } = user
  // The last asterisk also covers addresses with a query after `.js`.
  const settings = '**/parts/settings-view-*.js*'
  await page.route(settings, route => route.abort())
  await user.open('contract')
  await user.openPanel('settings')
  await frame.getByRole('status').getByText('Check the connection').waitFor()
  expect(await frame.getByRole('dialog').count()).toBe(0)
  expect(pageErrors.splice(0).join()).toContain('settings-view')
  await page.unroute(settings)
  await user.openPanel('settings')
  await user.closePanel()
})

test('a screen that loads slowly shows a message until it opens', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { frame, page } = user
  let goOn = () => {}
  // The promise runs its callback at once, so `goOn` is already the resolving function when the
  // test calls it.
  const isFree = new Promise<void>(resolve => (goOn = resolve))
  await page.route('**/parts/settings-view-*.js*', route => isFree.then(() => route.continue()))
  await user.open('contract')
  await frame.locator('#btn-settings').tap()
  const sign = frame.getByRole('status').getByText('Please wait')
  await sign.waitFor()
  goOn()
  await user.closePanel()
  // `count` doesn't wait, so the message has to be gone by the time the panel is closed.
  expect(await sign.count()).toBe(0)
})

test('if the web view is too old for the scripts, the user is told to update it', async ({ openPage, pageErrors }) => {
  const page = await openPage('about:blank')
  await page.addInitScript(() => Reflect.deleteProperty(String.prototype, 'toWellFormed'))
  // The script is delivered, but throws when it runs, because `Array` has no such function.
  await page.route('**/parts/engine-base-*.js*', route => route.fulfill({ body: 'Array.fromTheFuture()' }))
  await page.goto(new URL('editor91/editor_inapp.html?filetype=docx&fileuri=data:,a', inject('siteAddress')).href)
  await page.frameLocator('iframe').getByText('Update the system web view and try again').waitFor()
  // The script fails again when it is fetched a second time, and then the page gives up.
  await expect.poll(() => pageErrors.at(-1)).toContain('did not load')
  pageErrors.length = 0
})
