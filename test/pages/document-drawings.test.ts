import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import type { FrameExtension } from '../../src/web-apps/apps/common/mobile/host-extension/mirvale-ext'
import { test, textStands } from './page-test'

declare const MirvaleExt: FrameExtension
declare const Common: { EditorApi: { get(): WordEditor } }

/** Runs in the host page before its own scripts: the app answers. */
function installApp(): void {
  const offer = (_target: object, operation: string) => () => operation === 'isKeyboardVisible' || ''
  Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
}

const photo = 'src/editor91/debug/sample-sheet.png'

/** Somebody with a letter on his phone. */
class User {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
  }

  async open(file: string | Buffer): Promise<void> {
    const { page, frame } = this
    await page.unroute('**/sample.docy')
    await page.route('**/sample.docy', route =>
      route.fulfill(typeof file === 'string' ? { path: file } : { body: file }),
    )
    const fileuri = new URL('sample.docy', inject('siteAddress')).href
    const parameters = new URLSearchParams({ env: 'android', documentType: 'word', filetype: 'docx', fileuri })
    await page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await frame.locator('#btn-edit:not(:disabled)').waitFor()
    await textStands(page)
  }

  async choose(panel: 'edit' | 'add', ...texts: string[]): Promise<void> {
    await this.frame.locator(`#btn-${panel}`).tap()
    for (const text of texts) {
      const shown = this.frame.locator('.panel-page:not([inert])').last()
      await shown
        .getByText(text, { exact: true })
        .or(shown.getByLabel(text, { exact: true }))
        .last()
        .tap()
    }
  }

  async closePanel(): Promise<void> {
    await this.frame.locator('.panel-page:not([inert])').getByLabel('Close', { exact: true }).tap()
    await this.frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  }

  async drag(from: readonly [number, number], to: readonly [number, number]): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page)
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', [x, y]: readonly [number, number]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] })
    await send('touchStart', from)
    for (let step = 1; step <= 8; step++) {
      await send('touchMove', [from[0] + ((to[0] - from[0]) * step) / 8, from[1] + ((to[1] - from[1]) * step) / 8])
      await this.page.evaluate(() => new Promise(requestAnimationFrame))
    }
    await send('touchEnd', to)
    await session.detach()
  }

  ask<Result>(question: (editor: WordEditor) => Result): Promise<Result> {
    return this.frame.locator('body').evaluate(`(${String(question)})(Common.EditorApi.get())`)
  }

  bytes(): Promise<string> {
    return this.frame.locator('body').evaluate(async () => {
      const address = await new Promise<string>(resolve => MirvaleExt.requestDownload(resolve))
      return (await fetch(address)).text()
    })
  }
}

const kinds = (editor: WordEditor) => editor.zyl_getSelectedDrawings()?.kind

test('a photo and a star come into a letter, which flows around them on both pages', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  const { page, frame } = user
  const panel = frame.locator('.panel-page:not([inert])').last()
  await page.addInitScript(installApp)
  // A saved file says when it was written.
  await page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('src/editor91/debug/samples/texts/contract.docy')
  const start = await user.bytes()

  await user.choose('add', 'Shape', 'Star')
  await user.choose('edit', 'Wrap', 'Tight')
  await panel.getByText('Back', { exact: true }).tap()
  await user.closePanel()
  const star = () =>
    user.ask(editor => {
      const { x, y } = editor.zyl_getSelectedDrawings()!.value.Position!
      return [Math.round(x), Math.round(y)]
    })
  expect(await star()).toEqual([53, 96])
  // Its middle goes from the middle of the first page to the upper part of the second.
  await user.drag([195, 245], [195, 560])
  expect(await star()).toEqual([53, 51])
  await page.touchscreen.tap(195, 555)
  await page.keyboard.type('Star')

  await page.touchscreen.tap(190, 118)
  expect(await user.ask(kinds)).toBeUndefined()
  const chooser = page.waitForEvent('filechooser')
  await user.choose('add', 'Picture', 'Picture from library')
  await (await chooser).setFiles(photo)
  await expect.poll(() => user.ask(kinds)).toBe('image')
  await user.choose('edit', 'Wrap', 'Square')
  await panel.getByText('Back', { exact: true }).tap()
  await user.closePanel()
  await user.ask(editor => editor.zyl_setWatermark({ text: 'Draft' }))

  const end = await user.bytes()
  while (await user.ask(editor => editor.history.canUndo())) await frame.locator('#btn-undo').tap()
  expect(await user.bytes()).toBe(start)
  await user.open(Buffer.from(end))
  // The photo has moved text and star further down.
  await page.touchscreen.tap(195, 725)
  expect(await user.ask(kinds)).toBe('shape')
  await page.touchscreen.tap(195, 250)
  expect(await user.ask(kinds)).toBe('image')
})
