import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { test, textStands } from './page-test'

declare const Common: { EditorApi: { get(): unknown } }

/** Runs in the host page before its own scripts: the app answers, with a clipboard that outlives the document. */
function installApp(): void {
  const answers: Record<string, (...args: string[]) => unknown> = {
    isKeyboardVisible: () => true,
    getClipboardData: () => sessionStorage.getItem('clip') ?? '',
    setClipboardData: (type, text, html) =>
      sessionStorage.setItem('clip', JSON.stringify({ type, txt: type === 'html' ? html : text })),
  }
  const offer = (_target: object, operation: string) => answers[operation] ?? (() => '')
  Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
}

const kinds = { word: ['docy', 'docx', 'texts/'], cell: ['xlsy', 'xlsx', ''] } as const

/** Somebody who goes from one document to the next on his phone. */
class User {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
  }

  async open(documentType: 'word' | 'cell', sample: string): Promise<void> {
    const [payload, filetype, folder] = kinds[documentType]
    await this.page.route(`**/${sample}.${payload}`, route =>
      route.fulfill({ path: `src/editor91/debug/samples/${folder}${sample}.${payload}` }),
    )
    const fileuri = new URL(`${sample}.${payload}`, inject('siteAddress')).href
    const parameters = new URLSearchParams({ env: 'android', documentType, filetype, fileuri })
    await this.page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await this.frame.locator('#btn-edit:not(:disabled)').waitFor()
    await textStands(this.page)
  }

  /** Fingers touch the place one after the other, each for so long. */
  async touch(x: number, y: number, ...times: readonly number[]): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page)
    for (const time of times) {
      await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
      await this.page.waitForTimeout(time)
      await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    }
  }

  async select(cells: string): Promise<void> {
    const box = this.frame.getByLabel('Cell name')
    await box.fill(cells)
    await box.press('Enter')
  }

  async contentOf(cell: string): Promise<string> {
    await this.select(cell)
    return this.frame.getByLabel('Cell content').inputValue()
  }

  inText<Result>(question: (editor: WordEditor) => Result): Promise<Result> {
    return this.frame.locator('body').evaluate(`(${String(question)})(Common.EditorApi.get())`)
  }

  inSheet<Result>(question: (editor: SpreadsheetEditor) => Result): Promise<Result> {
    return this.frame.locator('body').evaluate(`(${String(question)})(Common.EditorApi.get())`)
  }
}

test('rows of a budget come into a letter, and a paragraph into a cell', async ({ openPage }) => {
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  const user = new User(page)
  const { frame } = user
  await user.open('cell', 'budget')
  await user.select('A3:C6')
  await user.inSheet(editor => editor.zyl_Copy())

  await user.open('word', 'letter')
  const head = () => user.inText(editor => editor.zyl_getDocumentHead(2000).replace(/\s+/g, ' '))
  const atStart = await head()
  await page.touchscreen.tap(200, 330)
  await user.inText(editor => editor.zyl_Paste())
  await frame.getByLabel('Paste options').tap()
  expect(await head()).toContain('March 2,150.00')
  await frame.getByText('Text only', { exact: true }).tap()
  expect(await head()).toContain('Ann MillerMonth Income Costs January')
  await frame.locator('#btn-undo').tap()
  await frame.getByLabel('Paste options').waitFor({ state: 'detached' })
  expect(await head()).toBe(atStart)

  await user.touch(90, 187, 900)
  await frame.getByLabel('Cut', { exact: true }).tap()
  expect(await head()).not.toBe(atStart)

  await user.open('cell', 'budget')
  await user.select('F2')
  await user.inSheet(editor => editor.zyl_Paste())
  await frame.getByLabel('Paste options').waitFor()
  expect(await user.contentOf('F2')).toBe('Reed')
})

test('a cell is cut and pasted on another sheet with the menu', async ({ openPage }) => {
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  const user = new User(page)
  const { frame } = user
  await user.open('cell', 'budget')
  await user.touch(60, 250, 900)
  await frame.getByLabel('Cut', { exact: true }).tap()
  await frame.getByText('Monthly costs').tap()
  await user.touch(60, 250, 900)
  await frame.getByLabel('Paste', { exact: true }).tap()
  expect(await user.contentOf('A4')).toBe('January')
  await frame.getByText('Overview').tap()
  expect(await user.contentOf('A4')).toBe('')
})
