import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import type { FrameExtension } from '../../src/web-apps/apps/common/mobile/host-extension/mirvale-ext'
import { test } from './page-test'

declare const MirvaleExt: FrameExtension
declare const Common: { EditorApi: { get(): SpreadsheetEditor | undefined } }

/** Runs in the host page before its own scripts: the app answers, and keeps what it gets to save. */
function installApp(): void {
  const app = window as unknown as { saved: string[]; isKeyboardAway?: boolean; JS_saveAppNotify(code: number): void }
  app.saved = []
  const answer = (operation: string, address: unknown): unknown => {
    if (operation === 'save2App') {
      app.saved.push(String(address))
      setTimeout(() => app.JS_saveAppNotify(0))
    }
    return operation === 'isKeyboardVisible' ? !app.isKeyboardAway : ''
  }
  const offer = (_target: object, operation: string) => (address: unknown) => answer(operation, address)
  Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
}

/** Somebody with a workbook on his phone. */
class User {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
  }

  async open(sample: string, options: Record<string, string> = {}): Promise<void> {
    await this.page.addInitScript(installApp)
    await this.page.route('**/sample.xlsy', route =>
      route.fulfill({ path: `src/editor91/debug/samples/${sample}.xlsy` }),
    )
    const fileuri = new URL('sample.xlsy', inject('siteAddress')).href
    const document = { documentType: 'cell', filetype: 'xlsx', fileuri }
    const parameters = new URLSearchParams({ env: 'android', ...document, ...options })
    await this.page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await this.frame.locator('.sheet-tab').first().waitFor()
  }

  /** In the page or menu that is on top. */
  async choose(...texts: string[]): Promise<void> {
    const top = this.frame.locator('.modal-in .panel-page:not([inert]), .modal-in:not(:has(.panel-page))').last()
    for (const text of texts) await top.getByText(text, { exact: true }).last().tap()
  }

  async closePanel(): Promise<void> {
    await this.frame.locator('.panel-page:not([inert])').getByLabel('Close', { exact: true }).tap()
    await this.frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  }

  async select(cells: string): Promise<void> {
    const box = this.frame.getByLabel('Cell name')
    await box.fill(cells)
    await box.press('Enter')
  }

  content(): Promise<string> {
    return this.frame.getByLabel('Cell content').inputValue()
  }

  async contentOf(cell: string): Promise<string> {
    await this.select(cell)
    return this.content()
  }

  sheets(): Promise<string[]> {
    return this.frame.locator('.sheet-tab').allTextContents()
  }

  async openSheetMenu(): Promise<void> {
    await this.frame.locator('.sheet-tab[aria-current=true]').tap()
  }

  /** The document's file as it would be saved now. */
  bytes(): Promise<string> {
    return this.frame.locator('body').evaluate(async () => {
      const address = await new Promise<string>(resolve => MirvaleExt.requestDownload(resolve))
      return (await fetch(address)).text()
    })
  }
}

test('a budget is changed in every way, and undoing it all gives the file of the start', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('budget')
  const { frame } = user
  const atStart = await user.bytes()

  await user.select('A9')
  await frame.locator('#btn-edit').tap()
  await user.choose('Cell', 'Insert rows above')
  await user.closePanel()
  expect(await user.contentOf('A10')).toBe('June')

  await user.select('B9')
  await frame.locator('#btn-add').tap()
  await user.choose('SUM')
  await frame.getByLabel('Enter', { exact: true }).tap()
  expect(await user.content()).toBe('=SUM(B4:B8)')

  await user.select('B4:D4')
  await frame.locator('#btn-add').tap()
  await user.choose('SUM')
  expect(await user.contentOf('E4')).toBe('=SUM(B4:D4)')

  await user.select('B:B')
  await frame.locator('#btn-edit').tap()
  await user.choose('Cell', 'Number format', 'Currency')
  await user.closePanel()

  await user.select('A3:B3')
  await frame.locator('#btn-edit').tap()
  await user.choose('Cell', 'Merge cells')
  await frame.getByRole('alertdialog').getByText('OK').tap()
  await user.closePanel()

  await user.select('A5')
  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab').last().tap()
  await user.choose('Sort and filter')
  await frame.getByLabel('Sort from smallest to largest').tap()
  await expect.poll(() => user.contentOf('A4')).toBe('April')

  await user.openSheetMenu()
  await user.choose('Rename sheet')
  await frame.locator('.modal-in input').fill('Year')
  await user.choose('OK')
  await expect.poll(() => user.sheets()).toEqual(['Year', 'Monthly costs'])
  await user.openSheetMenu()
  await user.choose('Move', '(Move to the end)')
  await expect.poll(() => user.sheets()).toEqual(['Monthly costs', 'Year'])

  await frame.locator('#btn-search').tap()
  await frame.getByLabel('Search settings').tap()
  await user.choose('Find and replace all', 'Workbook')
  await user.closePanel()
  await frame.getByRole('textbox', { name: 'Search' }).fill('Sum')
  await frame.getByRole('textbox', { name: 'Replace' }).fill('Total')
  await frame.getByText('Replace all').tap()
  await expect.poll(() => user.contentOf('A10')).toBe('Total')
  await frame.getByLabel('Close search').tap()

  const undo = frame.locator('#btn-undo:not(:disabled)')
  while ((await undo.count()) > 0) await undo.tap()
  expect(await user.sheets()).toEqual(['Overview', 'Monthly costs'])
  // The file also tells what is selected.
  await frame.locator('.sheet-tab').first().tap()
  await user.select('A1')
  expect(await user.bytes()).toBe(atStart)
})

test('a town is picked from the cell and a wrong one refused; the saved list opens as it was left', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  await user.open('customers')
  const { frame, page } = user
  await user.select('B3')
  const { x, y } = await frame.locator('body').evaluate(() => {
    const { x, y, width, height } = Common.EditorApi.get()!.zyl_getActiveCellCoord()!
    return { x: x + width + 14, y: y + height / 2 }
  })
  const grid = frame.locator('#ws-canvas-outer')
  const list = frame.locator('.dropdown-list')
  await grid.tap({ position: { x, y } })
  await list.waitFor()
  await grid.tap({ position: { x, y: y + 60 } })
  await list.waitFor({ state: 'detached' })
  await user.select('B3')
  await grid.tap({ position: { x, y } })
  await list.getByText('Bergen').tap()
  await expect.poll(() => user.content()).toBe('Bergen')

  const text = frame.getByLabel('Cell content')
  await text.tap()
  await text.fill('Nowhere')
  await text.press('Enter')
  const question = frame.getByRole('alertdialog')
  expect(await question.textContent()).toContain('There are no customers in this town.')
  await question.getByText('Discard').tap()
  expect(await user.contentOf('B3')).toBe('Bergen')

  for (const town of ['Lyon', 'Bergen']) {
    await text.tap()
    await text.fill(town)
    await frame.getByLabel('Enter', { exact: true }).tap()
    await expect.poll(() => user.content()).toBe(town)
  }

  await page.evaluate('JS_saveToQuit(0)')
  const saved = () => page.evaluate(() => (window as unknown as { saved: string[] }).saved)
  await expect.poll(async () => (await saved()).length).toBe(1)
  const [file = ''] = await saved()
  await page.unroute('**/sample.xlsy')
  const body = Buffer.from(file.slice(file.indexOf(',') + 1), 'base64')
  await page.route('**/sample.xlsy', route => route.fulfill({ body }))
  await page.reload()
  await frame.locator('.sheet-tab').first().waitFor()
  expect(await user.contentOf('B3')).toBe('Bergen')
})

test('functions are offered beside the edited cell, above the keyboard', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  for (const cell of ['B4', 'D24']) {
    await user.select(cell)
    const text = frame.getByLabel('Cell content')
    await text.tap()
    await page.setViewportSize({ width: 390, height: 500 })
    await text.fill('=su')
    const edges = async (selector: string): Promise<{ top: number; bottom: number }> => {
      const { y: top, height } = (await frame.locator(selector).boundingBox())!
      return { top, bottom: top + height }
    }
    const isBeside = async (): Promise<boolean> => {
      const [list, edited] = [await edges('#functions-list li >> nth=0'), await edges('.cell-editor')]
      return (list.top >= edited.bottom || list.bottom <= edited.top) && edited.bottom <= 500 && list.bottom <= 500
    }
    await expect.poll(isBeside).toBe(true)
    await frame.getByText('SUM', { exact: true }).tap()
    await expect.poll(() => user.content()).toBe('=SUM(')
    await frame.getByLabel('Discard input').tap()
    await page.setViewportSize({ width: 390, height: 844 })
  }
})

test('who types goes on typing after a menu, the name box and a panel, and sees what he formats', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  await user.open('budget')
  const { frame, page } = user
  const cell = () =>
    frame.locator('body').evaluate(() => {
      const { x, y, width, height } = Common.EditorApi.get()!.zyl_getActiveCellCoord()!
      const { top } = document.getElementById('ws-canvas-outer')!.getBoundingClientRect()
      return { x: x + width / 2, y: top + y + height / 2 }
    })

  await user.select('C18')
  const { x, y } = await cell()
  await page.touchscreen.tap(x, y)
  const menu = frame.locator('.pop-menu.modal-in')
  await menu.waitFor()
  await page.keyboard.type('Note')
  await menu.waitFor({ state: 'detached' })

  await frame.locator('#btn-edit').tap()
  await frame.getByRole('tab', { name: 'Cell', exact: true }).waitFor()
  const panelTop = async () => (await frame.locator('.sheet-modal').boundingBox())!.y
  await expect.poll(async () => (await panelTop()) - (await cell()).y).toBeGreaterThan(0)
  await user.closePanel()
  await page.keyboard.type('s')
  await page.keyboard.press('Enter')
  expect(await user.contentOf('C18')).toBe('Notes')

  await page.evaluate(() => Object.assign(window, { isKeyboardAway: true }))
  await frame.locator('#btn-add').tap()
  await user.choose('IF')
  await page.keyboard.type('1,2,3)')
  await page.keyboard.press('Enter')
  expect(await user.contentOf('C18')).toBe('=IF(1,2,3)')
})
