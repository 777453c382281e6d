/*
 * Drives the word editor in the host page's frame by taps on visible texts and labels. `open` has
 * to run first: it installs the simulated app and a route for the sample, loads the page and waits
 * for the enabled edit button. After that, taps change the document, `ask` reads the editor's
 * state, and `bytes` fetches the file.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { inject } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import type { FrameExtension } from '../../src/web-apps/apps/common/mobile/host-extension/mirvale-ext'
import { textStands } from './page-test'

declare const MirvaleExt: FrameExtension
declare const Common: { EditorApi: { get(): WordEditor | undefined } }

/** Runs in the host page before its own scripts: the app answers. */
function installApp(): void {
  // Whatever operation is asked for, the proxy offers a function: it returns true for
  // `isKeyboardVisible` and an empty string otherwise.
  const offer = (_target: object, operation: string) => () => operation === 'isKeyboardVisible' || ''
  Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
}

/** Somebody with a contract on his phone. */
export class User {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
  }

  async open(sample: string, options: Record<string, string> = {}): Promise<void> {
    await this.page.addInitScript(installApp)
    // The address is the same for each sample; only the file behind it differs. Like the init
    // script, the route must exist before `goto`.
    await this.page.route('**/sample.docy', route =>
      route.fulfill({ path: `src/editor91/debug/samples/texts/${sample}.docy` }),
    )
    const fileuri = new URL('sample.docy', inject('siteAddress')).href
    const document = { documentType: 'word', filetype: 'docx', fileuri }
    const parameters = new URLSearchParams({ env: 'android', ...document, ...options })
    await this.page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await this.frame.locator('#btn-edit:not(:disabled)').waitFor()
    await textStands(this.page)
  }

  /** In the page or menu that is on top. */
  async choose(...texts: string[]): Promise<void> {
    // Locators are resolved anew at each tap, so a text can be on the page that the previous
    // choice opened.
    const top = this.frame.locator('.modal-in .panel-page:not([inert]), .modal-in:not(:has(.panel-page))').last()
    for (const text of texts) await top.getByText(text, { exact: true }).last().tap()
  }

  async press(...labels: string[]): Promise<void> {
    for (const label of labels) {
      await this.frame.locator('.panel-page:not([inert])').last().getByLabel(label, { exact: true }).tap()
    }
  }

  async back(): Promise<void> {
    await this.frame.locator('.panel-page:not([inert])').last().getByText('Back', { exact: true }).tap()
  }

  async closePanel(): Promise<void> {
    await this.frame.locator('.panel-page:not([inert])').getByLabel('Close', { exact: true }).tap()
    await this.frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  }

  ask<Result>(question: (editor: WordEditor) => Result): Promise<Result> {
    // The function travels as source text, so it can use only its parameter and the frame's
    // globals.
    return this.frame.locator('body').evaluate(`(${String(question)})(Common.EditorApi.get())`)
  }

  /** The document's file as it would be saved now. */
  bytes(): Promise<string> {
    return this.frame.locator('body').evaluate(async () => {
      const address = await new Promise<string>(resolve => MirvaleExt.requestDownload(resolve))
      return (await fetch(address)).text()
    })
  }
}
