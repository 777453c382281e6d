import { crc32, deflateSync } from 'node:zlib'
import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import { test, textStands } from './page-test'

declare const Common: { EditorApi: { get(): SpreadsheetEditor | undefined } }

/** Runs in the host page before its own scripts: the app answers, and keeps what it gets to save. */
function installApp(): void {
  const app = window as unknown as { saved: string[]; JS_saveAppNotify(code: number): void }
  app.saved = []
  const answer = (operation: string, address: unknown): unknown => {
    if (operation === 'save2App') {
      app.saved.push(String(address))
      setTimeout(() => app.JS_saveAppNotify(0))
    }
    return operation === 'isKeyboardVisible' || ''
  }
  const offer = (_target: object, operation: string) => (address: unknown) => answer(operation, address)
  Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
}

interface Point {
  readonly x: number
  readonly y: number
}

/** Somebody with a budget on his phone. Points are pixels of the grid. */
class User {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
  }

  async open(file: { readonly path: string } | { readonly body: Buffer }): Promise<void> {
    await this.page.unroute('**/sample.xlsy')
    await this.page.route('**/sample.xlsy', route => route.fulfill(file))
    const fileuri = new URL('sample.xlsy', inject('siteAddress')).href
    const parameters = new URLSearchParams({ env: 'android', documentType: 'cell', filetype: 'xlsx', fileuri })
    await this.page.goto('about:blank')
    await this.page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await this.frame.locator('.sheet-tab').first().waitFor()
    await textStands(this.page)
  }

  async drag(from: Point, to: Point): Promise<void> {
    const client = await this.page.context().newCDPSession(this.page)
    const { x: left, y: top } = (await this.frame.locator('#ws-canvas-outer').boundingBox())!
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: Point) =>
      client.send('Input.dispatchTouchEvent', { type, touchPoints: at ? [{ x: left + at.x, y: top + at.y }] : [] })
    await send('touchStart', from)
    for (let step = 1; step <= 5; step++) {
      await send('touchMove', { x: from.x + ((to.x - from.x) * step) / 5, y: from.y + ((to.y - from.y) * step) / 5 })
    }
    await send('touchEnd')
  }

  async tap(position: Point): Promise<void> {
    await this.frame.locator('#ws-canvas-outer').tap({ position })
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

  /** Around the selected drawings: their places on the sheet, in mm. */
  selected(): Promise<{ x: number; y: number; width: number; height: number; name: string | undefined } | undefined> {
    return this.frame.locator('body').evaluate(() => {
      const { value } = Common.EditorApi.get()!.zyl_getSelectedDrawings() ?? {}
      if (!value) return undefined
      const { x = 0, y = 0 } = value.Position ?? {}
      return { x, y, width: value.Width ?? 0, height: value.Height ?? 0, name: value.Name }
    })
  }

  imageOfSelected(): Promise<string | undefined> {
    return this.frame
      .locator('body')
      .evaluate(() => Common.EditorApi.get()!.zyl_getSelectedDrawings()?.value.ImageUrl ?? undefined)
  }

  /** A picture of the sheet when it rests. */
  async grid(): Promise<Buffer> {
    await textStands(this.page)
    return this.frame.locator('#ws-canvas-outer').screenshot()
  }
}

/** Stripes in two colours. */
function photo(width: number, height: number): Buffer {
  const row = (y: number) => [0, ...Array.from({ length: width }, (_, x) => [x & 255, (y * 2) & 255, 120]).flat()]
  const chunk = (type: string, data: Buffer): Buffer => {
    const body = Buffer.concat([Buffer.from(type), data])
    const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    check.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, check])
  }
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0])
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  const pixels = deflateSync(Buffer.from(Array.from({ length: height }, (_, y) => row(y)).flat()))
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', pixels), chunk('IEND', Buffer.alloc(0))])
}

test('a star and a photo are inserted, written in, coloured, dragged, and come back from the file', async ({
  openPage,
}) => {
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  const user = new User(page)
  const { frame } = user
  await user.open({ path: 'src/editor91/debug/samples/budget.xlsy' })

  await user.select('B5')
  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab').nth(2).tap()
  await frame.getByLabel('Star', { exact: true }).tap()
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  const inserted = (await user.selected())!
  expect(inserted.name).toBe('Shape 1')
  const text = frame.getByLabel('Cell content')
  await text.tap()
  expect(await text.evaluate(field => [(field as HTMLTextAreaElement).value, field.matches(':focus')])).toEqual([
    '',
    false,
  ])

  // The second tap is for the text.
  const middle = { x: 157, y: 218 }
  await user.tap(middle)
  await page.keyboard.type('Hi')
  await frame.locator('#btn-edit').tap()
  await frame.getByText('Fill', { exact: true }).tap()
  await frame.getByLabel('ff0000').first().tap()
  await user.closePanel()

  // A finger passes over 0 on its way, and the line keeps its colour.
  const lineColor = () =>
    frame.locator('body').evaluate(() => {
      const { stroke } = Common.EditorApi.get()!.zyl_getSelectedDrawings()!.value.ShapeProperties!
      return stroke?.color && [stroke.color.r, stroke.color.g, stroke.color.b]
    })
  const lineBefore = await lineColor()
  await frame.locator('#btn-edit').tap()
  await frame.getByText('Line', { exact: true }).tap()
  for (const width of ['0', '3']) await frame.getByLabel('Line width').fill(width)
  expect(await lineColor()).toEqual(lineBefore)
  await user.closePanel()

  // From the cells that scroll over those that don't.
  await user.select('A1')
  await user.tap(middle)
  await user.drag({ x: 157, y: 240 }, { x: 217, y: 140 })
  const dragged = (await user.selected())!
  expect([dragged.x > inserted.x + 10, dragged.y < inserted.y - 20]).toEqual([true, true])

  await user.select('A6')
  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab').nth(1).tap()
  const chooser = page.waitForEvent('filechooser')
  await frame.getByText('Picture from library').tap()
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: photo(240, 160) })
  await expect.poll(async () => (await user.selected())?.name).toBe('Picture 1')
  const picture = (await user.selected())!

  await page.route('**/other.png', route => route.fulfill({ contentType: 'image/png', body: photo(60, 40) }))
  const address = new URL('other.png', inject('siteAddress')).href
  await frame.locator('#btn-edit').tap()
  await frame.getByText('Picture from address').tap()
  await frame.getByLabel('Address of the image').fill(address)
  const shown = await user.imageOfSelected()
  await frame.getByRole('button', { name: 'Insert image' }).tap()
  await expect.poll(() => user.imageOfSelected()).not.toBe(shown)
  await user.closePanel()

  await user.select('A1')
  expect(await user.selected()).toBeUndefined()
  await frame.locator('#btn-edit').tap()
  await frame.getByText('Cell', { exact: true }).tap()
  await frame.getByText('Insert rows above').tap()
  await user.closePanel()
  await user.select('D13')
  const before = await user.grid()

  await page.evaluate('JS_saveToQuit(0)')
  const saved = () => page.evaluate(() => (window as unknown as { saved: string[] }).saved)
  await expect.poll(async () => (await saved()).length).toBe(1)
  const [file = ''] = await saved()
  await user.open({ body: Buffer.from(file.slice(file.indexOf(',') + 1), 'base64') })
  expect((await user.grid()).equals(before)).toBe(true)
  await user.tap({ x: 60, y: 300 })
  const reopened = (await user.selected())!
  expect([reopened.name, reopened.y > picture.y + 5]).toEqual(['Picture 1', true])
  expect(reopened.width).toBeCloseTo(picture.width, 1)
})

test('a finger draws over the cells, and undo takes that back', async ({ openPage }) => {
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  const user = new User(page)
  const { frame } = user
  await user.open({ path: 'src/editor91/debug/samples/budget.xlsy' })
  await frame.locator('#btn-add').tap()
  await frame.getByRole('tab').last().tap()
  await frame.getByText('Draw by hand').tap()
  const eraser = frame.getByLabel('Eraser', { exact: true })
  expect(await eraser.isDisabled()).toBe(true)
  await user.drag({ x: 100, y: 240 }, { x: 217, y: 300 })
  await expect.poll(() => eraser.isEnabled()).toBe(true)
  await frame.locator('#btn-undo').tap()
  await expect.poll(() => eraser.isDisabled()).toBe(true)
})
