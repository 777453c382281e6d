import type { BrowserContextOptions, FrameLocator, Locator, Page } from 'playwright-core'
import { describe, expect, inject } from 'vitest'
import { standingBox, test } from './page-test'

/** HTML that the host uses as the name of the user and of the document. */
const markup = '<img src=x onerror=alert(1)>'
const samplePage = 'editor91/debug/shell_sample.html'

const tablet: BrowserContextOptions = { viewport: { width: 820, height: 1180 } }

type OpenPage = (address: string, options?: BrowserContextOptions) => Promise<Page>

/** Opens the sample page, and returns the page and its editor frame when the document is open. */
async function openSample(openPage: OpenPage, options?: BrowserContextOptions & { query?: string }) {
  const page = await openPage(samplePage + (options?.query ?? ''), options)
  const frame = page.frameLocator('iframe')
  const isReady = () => frame.locator('#btn-edit:not(.disabled)').waitFor()
  await isReady()
  return {
    page,
    frame,
    run: (script: string): Promise<unknown> => frame.locator('body').evaluate(script),
    /** Closes the topmost panel, menu or dialog. Returns 0 if nothing was open. */
    pressBackKey: () => page.evaluate('JS_tryClosePopup()'),
    reload: async () => {
      await page.reload()
      await isReady()
    },
  }
}

const touchText = (frame: FrameLocator) => frame.locator('#word_mobile_element').tap({ position: { x: 100, y: 100 } })

type Sample = Awaited<ReturnType<typeof openSample>>

/** Waits until the screens have sent exactly these requests to the sample application since the last call. */
async function expectRequests({ run }: Sample, ...expected: string[]): Promise<void> {
  await expect.poll(() => run('requests')).toEqual(expected)
  await run('requests.length = 0')
}

/** Adds the colour with which the colour wheel begins, and waits until the application has stored it. */
async function mixColor(sample: Sample): Promise<void> {
  await sample.frame.getByText('Custom color', { exact: true }).tap()
  await sample.frame.locator('#add-new-color').tap()
  await expectRequests(sample, 'color 4f81bd')
}

async function middleOf(element: Locator): Promise<number> {
  const box = await element.boundingBox()
  return box ? box.x + box.width / 2 : Number.NaN
}

test('every button of the toolbar can be reached on a small phone', async ({ openPage }) => {
  const { frame } = await openSample(openPage, { viewport: { width: 320, height: 568 } })
  const boxes = await Promise.all(
    (await frame.locator('#editor-navbar .icon-button').all()).map(each => each.boundingBox()),
  )
  const overlaps = boxes.filter((box, index) => box && box.x < (boxes[index - 1] ? right(boxes[index - 1]) : 0))
  expect([boxes.length, overlaps, Math.max(...boxes.map(right)) <= 320]).toEqual([7, [], true])
})

const right = (box: { x: number; width: number } | null | undefined) => (box ? box.x + box.width : 0)

describe.each([
  ['phone', {}, '.edit-sheet'],
  ['tablet', tablet, '#edit-popover'],
])('on a %s', (_device, options, panel) => {
  test('a palette colour can be chosen, and a mixed colour is still there after a reload', async ({ openPage }) => {
    const sample = await openSample(openPage, options)
    const { frame, reload } = sample
    await frame.locator('#btn-edit').tap()
    await frame.locator(panel).locator('.color-cell[aria-label="4f81bd"]').tap()
    await frame.locator('.color-cell[aria-label="c00000"]').tap()
    await expectRequests(sample, 'color 4f81bd 5', 'color c00000')
    await expect.poll(() => frame.locator('.color-cell.active').count()).toBe(1)
    await mixColor(sample)
    await reload()
    await frame.locator('#btn-edit').tap()
    await frame.locator('.palette-colors').last().locator('[aria-label="4f81bd"]').waitFor()
  })
})

test('the panel on a tablet points at its button, and the back key closes its pages one by one', async ({
  openPage,
}) => {
  const { frame, pressBackKey } = await openSample(openPage, tablet)
  const button = frame.locator('#btn-edit')
  await button.tap()
  const distance = async () => Math.abs((await middleOf(frame.locator('.popover-arrow'))) - (await middleOf(button)))
  await expect.poll(distance).toBeLessThan(2)
  await frame.getByRole('tab', { name: 'Text' }).tap()
  await frame.getByText('Font').tap()
  await frame.getByText('Tinos').tap()
  expect([await pressBackKey(), await pressBackKey(), await pressBackKey()]).toEqual([1, 1, 0])
  await frame.locator('#edit-popover').waitFor({ state: 'detached' })
})

test('the search runs once after typing, goes to other results, replaces text, and ends with a tap on the document', async ({
  openPage,
}) => {
  const sample = await openSample(openPage)
  const { page, frame, run } = sample
  await frame.locator('#btn-search').tap()
  await frame.locator('.search-field input').focus()
  // Runs inside the page, so that a busy machine causes no pause between the letters.
  await run('for (const letter of "abc") document.execCommand("insertText", false, letter)')
  const options = '"caseSensitive":false,"highlight":true}'
  await expectRequests(sample, `search {"find":"abc",${options}`)
  await frame.getByLabel('Previous result').tap()
  await expectRequests(sample, `search {"find":"abc","forward":false,${options}`)

  await frame.locator('#idx-btn-search-settings').tap()
  await frame.getByText('Find and replace', { exact: true }).tap()
  await frame.getByLabel('Close', { exact: true }).tap()
  await frame.locator('#idx-replace-val').fill('x')
  await frame.locator('#replace-link').tap()
  await expectRequests(sample, `replace {"find":"abc","replace":"x",${options}`)
  await frame.locator('#editor_sdk').tap({ position: { x: 200, y: 500 } })
  await frame.locator('#idx-replace-val').waitFor({ state: 'detached' })

  await frame.locator('#btn-search').tap()
  await frame.locator('#idx-replace-val').waitFor()
  await page.waitForTimeout(500)
  expect(await run('requests')).toEqual([])

  // If the user goes to the next result right after typing, only that search runs, from the place that is visible.
  await run(`(async () => {
    document.execCommand('selectAll')
    document.execCommand('insertText', false, 'd')
    await new Promise(done => setTimeout(done))
    document.querySelector('[aria-label="Next result"]').click()
  })()`)
  await page.waitForTimeout(500)
  expect(await run('requests')).toEqual([`search {"find":"d","replace":"x","forward":true,${options}`])
})

test('a panel or dialog that is closing receives no touches', async ({ openPage }) => {
  const { page, frame, run } = await openSample(openPage)
  const showMessage = () => page.evaluate('docEditor.showMessage("", "First")')
  for (const [open, selector] of [
    [() => frame.locator('#btn-settings').tap(), '.popup'],
    [() => frame.locator('#btn-edit').tap(), '.sheet-modal'],
    [showMessage, '.dialog'],
  ] as const) {
    await open()
    await standingBox(frame.locator(`${selector}.modal-in`))
    // Runs in the page, because closing takes less than half a second.
    const isTouched = await run(`(async () => {
      const closing = document.querySelector('${selector}')
      const { left, bottom } = closing.getBoundingClientRect()
      parent.JS_tryClosePopup()
      while (closing.matches('.modal-in')) await new Promise(requestAnimationFrame)
      return closing.contains(document.elementFromPoint(left + 20, bottom - 20))
    })()`)
    expect([selector, isTouched]).toEqual([selector, false])
    await frame.locator(selector).waitFor({ state: 'detached' })
  }
})

test('the context menu opens only if nothing else is open', async ({ openPage }) => {
  const sample = await openSample(openPage)
  const { frame, run, pressBackKey } = sample
  const showMenu = () => run('Common.EditorApi.get().raise("zyl_onShowPopMenu", 150, 300)')
  await frame.locator('#btn-settings').tap()
  await frame.locator('.settings-popup').waitFor()
  await showMenu()
  expect(await frame.locator('#idx-context-menu-popover').count()).toBe(0)
  await pressBackKey()
  await frame.locator('.settings-popup').waitFor({ state: 'detached' })
  await showMenu()
  // The engine can hide the menu and show it elsewhere without a pause.
  await frame.getByText('More').waitFor()
  await run(`(editor => {
    editor.raise('zyl_onHidePopMenu')
    editor.raise('zyl_onShowPopMenu', 150, 500)
  })(Common.EditorApi.get())`)
  await expect.poll(async () => (await frame.getByText('More').boundingBox())?.y).toBeGreaterThan(400)
  await frame.getByText('More').tap()
  await frame.getByText('Delete').tap()
  await expectRequests(sample, 'menu delete')
})

test('the back button leads to the folder that the host names', async ({ openPage }) => {
  const { frame, run } = await openSample(openPage)
  await run('HTMLAnchorElement.prototype.click = function () { document.title = this.href }')
  await frame.locator('#btn-back').tap()
  await expect.poll(() => run('document.title')).toBe('https://example.com/')
})

test('a phone in landscape format shows a whole page of a panel, and the colour wheel with its button', async ({
  openPage,
}) => {
  const { frame } = await openSample(openPage, { viewport: { width: 844, height: 390 } })
  await frame.locator('#btn-edit').tap()
  await frame.getByText('Custom color', { exact: true }).tap()
  for (const part of [frame.locator('.color-wheel'), frame.locator('#add-new-color')]) {
    await expect.poll(async () => bottom(await part.boundingBox())).toBeLessThanOrEqual(390)
  }
})

const bottom = (box: { y: number; height: number } | null) => (box ? box.y + box.height : Number.NaN)

test('a close request of the host asks about unsaved changes, and the back key closes the question', async ({
  openPage,
}) => {
  const { page, frame, run, pressBackKey } = await openSample(openPage)
  await touchText(frame)
  await page.keyboard.type('Changed')
  await expect.poll(() => run('Common.EditorApi.get().isDocumentModified()')).toBe(true)
  await page.evaluate('docEditor.requestClose()')
  const question = frame.getByRole('alertdialog')
  await question.getByText('Stay on this page').waitFor()
  expect(await pressBackKey()).toBe(1)
  await frame.locator('.dialog').waitFor({ state: 'detached' })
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
    if (expected === 'First') await page.evaluate('docEditor.showMessage("", "First"); docEditor.requestClose()')
    await dialog.getByText(expected).waitFor()
    expect(await dialog.count()).toBe(1)
    expect(await pressBackKey()).toBe(1)
  }
  // The question can be asked again, and saving continues.
  await page.evaluate('docEditor.requestClose()')
  await dialog.getByText('Leave this page').tap()
  await expect.poll(() => page.evaluate('frameEvents.at(-1).event')).toBe('onRequestClose')
  expect(await run('Common.EditorApi.get().isDocumentModified()')).toBe(false)
})

test('the host can take the focus out of the document and give it back', async ({ openPage }) => {
  const { page, frame, run } = await openSample(openPage)
  const isTyping = () => run('document.activeElement.matches("#editor_sdk *")')
  await touchText(frame)
  await expect.poll(isTyping).toBe(true)
  await page.evaluate('docEditor.blurFocus()')
  await expect.poll(isTyping).toBe(false)
  await page.evaluate('docEditor.grabFocus()')
  await expect.poll(isTyping).toBe(true)
})

describe('the theme', () => {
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
    // If the host forbids a choice, the user's last choice must not apply for ever.
    await sample.page.addInitScript('native = { editorConfig: { theme: { type: "dark", select: false } } }')
    await sample.reload()
    await expectTheme(sample, 'dark')
  })

  test('and colours are stored by the host if the web view stores nothing', async ({ openPage }) => {
    const page = await openPage('about:blank')
    await page.addInitScript(() => {
      if (window === window.top) return
      Object.defineProperty(window, 'localStorage', {
        get() {
          throw new Error('SecurityError')
        },
      })
    })
    const sample = await openSample(async address => {
      await page.goto(new URL(address, inject('siteAddress')).href)
      return page
    })
    const { frame } = sample
    const kept = { 'mobile-mobile-custom-colors': 'abcdef', 'mobile-ui-theme-client': '{"type":"dark"}' }
    await page.evaluate(keys => Reflect.get(window, 'docEditor').serviceCommand('localstorage', { keys }), kept)
    await expectTheme(sample, 'dark')
    await frame.locator('#btn-edit').tap()
    await mixColor(sample)
    await sample.pressBackKey()
    await frame.locator('#btn-settings').tap()
    await frame.getByText('Light', { exact: true }).tap()
    const messages = () =>
      page.evaluate('frameEvents.filter(({ event }) => event === "onInternalMessage").map(({ data }) => data.data)')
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
  await run(
    `Common.EditorApi.get().raise('zyl_onShowForeignCursorLabel', '${markup}', 9, 90, { get_r: () => 9, get_g: () => 9, get_b: () => 9 })`,
  )
  await frame.locator('.username-tip').getByText(markup).waitFor()
})

test('the toolbar is hidden while the user scrolls down, and the engine is notified', async ({ openPage }) => {
  const { run } = await openSample(openPage)
  const scrollTo = (offset: number) => run(`Common.EditorApi.get().raise('zyl_onScroll', ${offset})`)
  const sizes = () => run('[Common.EditorApi.get().topOffset, document.querySelector("#id_main").clientHeight]')
  const withBar = [44, 800]
  await expect.poll(sizes).toEqual(withBar)
  await scrollTo(100)
  await expect.poll(sizes).toEqual([0, 844])
  await scrollTo(50)
  await expect.poll(sizes).toEqual(withBar)
})

test('right-to-left languages mirror the screens, and English texts replace a missing locale file', async ({
  openPage,
  pageErrors,
}) => {
  const { frame } = await openSample(openPage, { query: '?lang=ar' })
  const back = await middleOf(frame.getByLabel('Back'))
  expect(back).toBeGreaterThan(await middleOf(frame.getByLabel('Settings')))
  await expect.poll(() => pageErrors).toEqual([expect.stringContaining('ar.json')])
  pageErrors.length = 0
})
