import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { UserProtectedRange } from '../../src/engine/cell/model/protection/user-protected-range'
import { HashAlgorithm } from '../../src/engine/cell/model/protection/hash-algorithms'
import { SheetProtectionInfo } from '../../src/engine/cell/model/protection/sheet-protection-info'
import { testWorkbook } from '../../src/engine/cell/model/workbook.test-model'
import { computePasswordHashes } from '../../src/engine/common/base/password-hash'
import '../../src/engine/common/binary/xlsy/registrations'
import { XlsyFileWriter } from '../../src/engine/common/binary/xlsy/xlsy-file-writer'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import type { FrameExtension } from '../../src/web-apps/apps/common/mobile/host-extension/mirvale-ext'
import { test } from './page-test'

declare const MirvaleExt: FrameExtension
declare const Common: { EditorApi: { get(): SpreadsheetEditor | undefined } }

/** Somebody with a workbook on his phone, who touches cells. */
class User {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
  }

  async open(file: { readonly path: string } | { readonly body: Buffer }): Promise<void> {
    await this.page.addInitScript(() => {
      const offer = (_target: object, operation: string) => () => operation === 'isKeyboardVisible' || ''
      Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
    })
    await this.page.route('**/sample.xlsy', route => route.fulfill(file))
    const fileuri = new URL('sample.xlsy', inject('siteAddress')).href
    const parameters = new URLSearchParams({ env: 'android', documentType: 'cell', filetype: 'xlsx', fileuri })
    await this.page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await this.frame.locator('.sheet-tab').first().waitFor()
  }

  /** From the cell's last corner, in layout pixels of the grid. */
  private placeOf(cell: string): Promise<{ x: number; y: number }> {
    return this.frame.locator('body').evaluate((_body, address) => {
      const view = Common.EditorApi.get()!.view!.activeSheetView
      const { c1, r1 } = view.model.getRangeByAddress(address)!.rectangle
      const { x, y, width, height } = view.cellRect(c1, r1)
      return { x: x + width, y: y + height }
    }, cell)
  }

  async tapButton(cell: string): Promise<void> {
    // The menu of another column may still be closing.
    await this.frame.locator('.filter-sheet').waitFor({ state: 'detached' })
    const { x, y } = await this.placeOf(cell)
    await this.frame.locator('#ws-canvas-outer').tap({ position: { x: x - 16, y: y - 16 } })
    await this.frame.locator('.filter-sheet .long-list').waitFor()
  }

  /** Of all that the column holds, only these. */
  async showOnly(cell: string, ...values: string[]): Promise<void> {
    await this.tapButton(cell)
    const menu = this.frame.locator('.filter-sheet')
    await menu.getByText('Select all').tap()
    expect(await menu.getByText('Done').isDisabled()).toBe(true)
    for (const value of values) await menu.getByText(value, { exact: true }).tap()
    await menu.getByText('Done').tap()
    await menu.waitFor({ state: 'detached' })
  }

  async select(cell: string): Promise<void> {
    const name = this.frame.getByLabel('Cell name')
    await name.fill(cell)
    await name.press('Enter')
  }

  async type(cell: string, text: string): Promise<void> {
    await this.select(cell)
    const content = this.frame.getByLabel('Cell content')
    await content.tap()
    await content.fill(text)
    await content.press('Enter')
  }

  async drag(from: string, to: string): Promise<void> {
    const grid = (await this.frame.locator('#ws-canvas-outer').boundingBox())!
    const points = await Promise.all([this.placeOf(from), this.placeOf(to)])
    const [start, end] = points.map(({ x, y }) => ({ x: grid.x + x - 4, y: grid.y + y - 4 }))
    const session = await this.page.context().newCDPSession(this.page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', point?: { x: number; y: number }) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints: point ? [point] : [] })
    await touch('touchStart', start)
    for (const share of [0.3, 0.6, 1]) {
      await touch('touchMove', { x: start!.x + (end!.x - start!.x) * share, y: start!.y + (end!.y - start!.y) * share })
    }
    await touch('touchEnd')
  }

  /** The rows that show of the first column, and the cells of the table. */
  sheet(): Promise<string> {
    return this.frame.locator('body').evaluate(() => {
      const sheet = Common.EditorApi.get()!.workbook.activeSheet!
      const rows = Array.from({ length: 8 }, (_, row) => row + 1).filter(row => !sheet.isRowHidden(row))
      const texts = rows.map(row => sheet.visitCell(row, 0, cell => cell?.text ?? ''))
      return `${sheet.tables[0]?.ref?.toA1()} ${texts.filter(text => text !== '').join(', ')}`
    })
  }

  bytes(): Promise<string> {
    return this.frame.locator('body').evaluate(async () => {
      const address = await new Promise<string>(resolve => MirvaleExt.requestDownload(resolve))
      return (await fetch(address)).text()
    })
  }
}

test('a list is filtered, sorted and grown by touch, and undoing it all gives the file of the start', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  await user.open({ path: 'src/editor91/debug/samples/customers.xlsy' })
  const { frame } = user
  const atStart = await user.bytes()

  await user.showOnly('C1', '2018', '2019', '2020')
  await expect.poll(() => user.sheet()).toBe('A1:E7 Aydın Market, Café Lumière, Északi Pékség')
  expect(await frame.getByRole('status').textContent()).toBe('3 of 6 rows are shown')
  await user.showOnly('A1', 'Aydın Market', 'Café Lumière')
  await expect.poll(() => user.sheet()).toBe('A1:E7 Aydın Market, Café Lumière')

  await user.tapButton('A1')
  await frame.getByLabel('Sort from largest to smallest').tap()
  await expect.poll(() => user.sheet()).toBe('A1:E7 Café Lumière, Aydın Market')

  await user.type('A8', 'Gelato')
  await expect.poll(() => user.sheet()).toContain('A1:E8')
  await frame.getByText('Leave it out of the table').tap()
  await expect.poll(() => user.sheet()).toContain('A1:E7')

  await user.tapButton('C1')
  await frame.getByText('Clear filter').tap()
  await user.tapButton('A1')
  await frame.getByText('Clear filter').tap()
  await expect.poll(() => user.sheet()).toContain('Fjord Sport')

  await user.select('E5')
  await user.drag('E7', 'E8')
  await expect.poll(() => user.sheet()).toContain('A1:E8')

  const undo = frame.locator('#btn-undo:not(:disabled)')
  while ((await undo.count()) > 0) await undo.tap()
  await user.select('A1')
  expect(await user.bytes()).toBe(atStart)
})

/** A protected sheet, of which a password unlocks the first column. */
async function protectedFile(password: string): Promise<Buffer> {
  const workbook = testWorkbook({ Sheet1: ['1 | 2', '3 | 4'] })
  const [sheet] = workbook.sheets
  const hashed = { saltValue: 'AAEC', spinCount: 10 }
  const [hashValue] = await computePasswordHashes([{ password, salt: 'AAEC', spinCount: 10, algorithm: 'SHA-512' }])
  const algorithmName = HashAlgorithm['SHA-512']
  const ranges = [sheet!.getRangeByAddress('A1:A9')!.rectangle]
  sheet!.passwordRanges = [new UserProtectedRange({ ranges, name: 'mine', hashValue, algorithmName, ...hashed })]
  sheet!.protection = new SheetProtectionInfo({ sheet: true }).share()
  return Buffer.from(new XlsyFileWriter(workbook).write())
}

test('a password is asked for once, and a wrong one changes nothing', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  await user.open({ body: await protectedFile('sesame') })
  const { frame } = user
  const answer = async (password: string): Promise<void> => {
    const field = frame.getByLabel('Password for these cells')
    expect(await field.getAttribute('type')).toBe('password')
    await field.fill(password)
    await frame.locator('.dialog.modal-in').getByText('OK').tap()
  }
  const content = frame.getByLabel('Cell content')
  await user.select('A1')
  await content.tap()
  await answer('wrong')
  await frame.getByText('The password is wrong.').waitFor()
  await frame.locator('.dialog.modal-in').getByText('OK').tap()
  await content.tap()
  await answer('sesame')
  await expect
    .poll(() => frame.locator('body').evaluate(() => Common.EditorApi.get()!.view!.cellEditor.isOpen))
    .toBe(true)
  await content.fill('7')
  await content.press('Enter')
  await user.type('A2', '8')
  await user.select('A1')
  expect(await content.inputValue()).toBe('7')
  await user.select('A2')
  expect(await content.inputValue()).toBe('8')
})
