/*
 * Tests the screens around the document together with the page of the host that embeds them.
 * `openSample` opens the editor inside such a page: `run` evaluates code next to the editor, while
 * `page.evaluate` calls the host's `docEditor` and reads the events that it received. Most checks
 * poll, because messages between the two pages arrive later than the call that causes them.
 */
import { describe, expect, inject } from 'vitest'
import { stableBox, test } from './page-test'
import { middleOf, mixColor, openSample, tablet, touchText, type Sample } from './shell-sample'

/** HTML that the host uses as the name of the user and of the document. */
const markup = '<img src=x onerror=alert(1)>'

test('the back button leads to the folder that the host names', async ({ openPage }) => {
  const { frame, run } = await openSample(openPage)
  // Replaces the click of links, so the test can read the address from the title and the page is
  // not left.
  await run('HTMLAnchorElement.prototype.click = function () { document.title = this.href }')
  await frame.locator('#btn-back').tap()
  await expect.poll(() => run('document.title')).toBe('https://example.com/')
})

test('a close request of the host asks about unsaved changes, and the back key closes the question', async ({
  openPage,
}) => {
  const { page, frame, run, pressBackKey } = await openSample(openPage)
  await touchText(frame)
  await page.keyboard.type('Changed')
  // The host's request leads to a question only if there are changes, so the test waits until the
  // editor knows about them.
  await expect.poll(() => run('Common.EditorApi.get().isDocumentModified()')).toBe(true)
  await page.evaluate('docEditor.requestClose()')
  const question = frame.getByRole('alertdialog')
  await question.getByText('Stay on this page').waitFor()
  expect(await pressBackKey()).toBe(1)
  await frame.locator('.dialog').waitFor({ state: 'detached' })
  // The back key gave 1 while it had a dialog to close, and gives 0 when none is left. The changes
  // must have survived the question.
  expect([await run('Common.EditorApi.get().isDocumentModified()'), await pressBackKey()]).toEqual([true, 0])
})

test('dialogs that wait behind an open one are shown one after the other, and each gets a response', async ({
  openPage,
}) => {
  const { page, frame, run, pressBackKey } = await openSample(openPage)
  await touchText(frame)
  await page.keyboard.type('Changed')
  await expect.poll(() => run('Common.EditorApi.get().isDocumentModified()')).toBe(true)
  const dialog = frame.locator('.dialog.modal-in')
  for (const expected of ['First', 'Stay on this page']) {
    // Both calls are made in one go, so the question has to wait behind the message. The second
    // round sends nothing and expects the question as soon as the message is closed.
    if (expected === 'First') await page.evaluate('docEditor.showMessage("", "First"); docEditor.requestClose()')
    await dialog.getByText(expected).waitFor()
    expect(await dialog.count()).toBe(1)
    expect(await pressBackKey()).toBe(1)
  }
  // The question can be asked again, and leaving undoes the changes.
  await page.evaluate('docEditor.requestClose()')
  await dialog.getByText('Leave this page').tap()
  await expect.poll(() => page.evaluate('frameEvents.at(-1).event')).toBe('onRequestClose')
  expect(await run('Common.EditorApi.get().isDocumentModified()')).toBe(false)
})

test('a long message begins with its first line, above its button, on a low screen with enlarged text', async ({
  openPage,
}) => {
  const { page, frame, run } = await openSample(openPage, { viewport: { width: 740, height: 360 } })
  // Phones enlarge the text of web views in the same way.
  await run('document.documentElement.style.setProperty("-webkit-text-size-adjust", "200%")')
  // The text has 320 characters, which is too much for a screen 360 pixels high with doubled
  // letters, so the message has to scroll inside its dialog.
  await page.evaluate(text => Reflect.get(window, 'docEditor').showMessage('', text), 'A long message. '.repeat(20))
  const button = frame.locator('.dialog-button')
  // A difference of 0 means that the enlarged label fits into its button.
  expect(await button.evaluate(({ clientHeight, scrollHeight }) => scrollHeight - clientHeight)).toBe(0)
  // The dialog must not have scrolled down to its end when it opened.
  expect(await frame.locator('.dialog-inner').evaluate(text => text.scrollTop)).toBe(0)
  const [text, buttons] = [await stableBox(frame.locator('.dialog-inner')), await stableBox(button)]
  expect(text.y).toBeGreaterThan(0)
  expect(buttons.y + buttons.height).toBeLessThan(360)
  await button.tap()
  await frame.locator('.dialog').waitFor({ state: 'detached' })
})

test('the host can take the focus out of the document and give it back', async ({ openPage }) => {
  const { page, frame, run } = await openSample(openPage)
  // Is true while the focused element lies inside the document area, whatever element takes the
  // keys there.
  const isTyping = () => run('document.activeElement.matches("#editor_sdk *")')
  await touchText(frame)
  await expect.poll(isTyping).toBe(true)
  await page.evaluate('docEditor.blurFocus()')
  await expect.poll(isTyping).toBe(false)
  await page.evaluate('docEditor.grabFocus()')
  await expect.poll(isTyping).toBe(true)
})

describe('the theme', () => {
  // Compares the class of the page and the skin of the editor, because the screens and the
  // document must change together.
  const expectTheme = ({ run }: Sample, type: string) =>
    expect
      .poll(() => run('[document.body.className, Common.EditorApi.get().skin.name]'))
      .toEqual([`theme-type-${type}`, `theme-${type}`])

  test('follows the device until the user chooses one, even after a reload', async ({ openPage }) => {
    const sample = await openSample(openPage, { colorScheme: 'dark' })
    await expectTheme(sample, 'dark')
    await sample.frame.locator('#btn-settings').tap()
    await sample.frame.getByText('Light', { exact: true }).tap()
    await expectTheme(sample, 'light')
    await sample.reload()
    await expectTheme(sample, 'light')
    // If the host allows no choice, its own theme applies. Otherwise, the user could never change the last choice.
    await sample.page.addInitScript('native = { editorConfig: { theme: { type: "dark", select: false } } }')
    // The added script runs only when a page loads, so the host's setting takes effect with this
    // reload.
    await sample.reload()
    await expectTheme(sample, 'dark')
  })

  test('and colours are stored by the host if the web view stores nothing', async ({ openPage }) => {
    // Starts with an empty page, so that the script below is in place before any editor code runs.
    const page = await openPage('about:blank')
    await page.addInitScript(() => {
      // Leaves the host's own storage alone. In the frames, even reading the property throws, as
      // in web views that forbid storage.
      if (window === window.top) return
      Object.defineProperty(window, 'localStorage', {
        get() {
          throw new Error('SecurityError')
        },
      })
    })
    // Passes its own opener, which loads the sample in the prepared page instead of a new one.
    const sample = await openSample(async address => {
      await page.goto(new URL(address, inject('siteAddress')).href)
      return page
    })
    const { frame } = sample
    const settings = { 'mobile-mobile-custom-colors': 'abcdef', 'mobile-ui-theme-client': '{"type":"dark"}' }
    await page.evaluate(keys => Reflect.get(window, 'docEditor').serviceCommand('localstorage', { keys }), settings)
    // The dark theme shows that the host's answer has arrived. Only then is a colour mixed,
    // because it has to be added to the stored "abcdef" and not replace it.
    await expectTheme(sample, 'dark')
    await frame.locator('#btn-edit').tap()
    await mixColor(sample)
    await sample.pressBackKey()
    await frame.locator('#btn-settings').tap()
    await frame.getByText('Light', { exact: true }).tap()
    const messages = () =>
      page.evaluate('frameEvents.filter(({ event }) => event === "onInternalMessage").map(({ data }) => data.data)')
    // The order matters: one request for all keys with the common prefix, then one message for
    // each change. The new colour follows the old one after a comma, and the theme is sent as JSON
    // text.
    await expect.poll(messages).toEqual([
      { cmd: 'get', keys: 'mobile-' },
      { cmd: 'set', keys: { 'mobile-mobile-custom-colors': 'abcdef,4f81bd' } },
      { cmd: 'set', keys: { 'mobile-ui-theme-client': '{"id":"theme-light","type":"light","text":"Light"}' } },
    ])
  })
})

test('names and messages that contain HTML are shown as text', async ({ openPage }) => {
  const { page, frame, run, pressBackKey } = await openSample(openPage, tablet)
  await frame.locator('#editor-navbar').getByText(`${markup}.docx`).waitFor()
  await page.evaluate(text => Reflect.get(window, 'docEditor').showMessage('', text), markup)
  await frame.getByRole('alertdialog').getByText(markup).waitFor()
  await pressBackKey()
  // Raises the event for the cursor of another user directly, so no second editor has to be
  // connected to test the name on its label.
  await run(
    `Common.EditorApi.get().raise('zyl_onShowForeignCursorLabel', '${markup}', 9, 90, { get_r: () => 9, get_g: () => 9, get_b: () => 9 })`,
  )
  await frame.locator('.username-tip').getByText(markup).waitFor()
})

test('right-to-left languages mirror the screens, and English texts replace a missing locale file', async ({
  openPage,
  pageErrors,
}) => {
  const { frame } = await openSample(openPage, { query: '?lang=ar' })
  const back = await middleOf(frame.getByLabel('Back'))
  // Back is normally to the left of the settings, so a larger position shows that the bar is
  // mirrored.
  expect(back).toBeGreaterThan(await middleOf(frame.getByLabel('Settings')))
  await expect.poll(() => pageErrors).toEqual([expect.stringContaining('ar.json')])
  // Empties the array of the fixture itself, because the expected error must not count as a
  // failure of this test. A new array would not reach the fixture.
  pageErrors.length = 0
})
