import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import { test, textStands } from './page-test'

declare const Common: { EditorApi: { get(): SpreadsheetEditor | undefined } }

/** Somebody with the list of customers on his phone. */
async function openSheet(page: Page): Promise<FrameLocator> {
  await page.addInitScript(() => {
    const offer = (_target: object, operation: string) => () => operation === 'isKeyboardVisible' || ''
    Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
  })
  await page.route('**/sample.xlsy', route => route.fulfill({ path: 'src/editor91/debug/samples/customers.xlsy' }))
  const fileuri = new URL('sample.xlsy', inject('siteAddress')).href
  const parameters = new URLSearchParams({ env: 'android', documentType: 'cell', filetype: 'xlsx', fileuri })
  await page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
  const frame = page.frameLocator('iframe[name=frameEditor]')
  await frame.locator('.sheet-tab').first().waitFor()
  await textStands(page)
  return frame
}

const hiddenRows = (frame: FrameLocator): Promise<string> =>
  frame.locator('body').evaluate(() => {
    const sheet = Common.EditorApi.get()!.workbook.activeSheet!
    return [1, 2, 3, 4, 5, 6, 7, 8].filter(row => sheet.isRowHidden(row - 1)).join(' ')
  })

test('groups of rows fold and unfold by touch, frozen and from right to left too', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const frame = await openSheet(page)
  const grid = frame.locator('#ws-canvas-outer')
  const { width } = (await grid.boundingBox())!
  /** Right to left, places count from the other side. */
  const tap = async (x: number, row: number, isMirrored = false): Promise<void> => {
    const y = await frame.locator('body').evaluate((_body, index) => {
      const box = Common.EditorApi.get()!.view!.activeSheetView.cellRect(0, index - 1)
      return box.y + box.height / 2
    }, row)
    await grid.tap({ position: { x: isMirrored ? width - x : x, y } })
  }
  await frame.locator('body').evaluate(() => {
    const editor = Common.EditorApi.get()!
    const sheet = editor.workbook.activeSheet!
    const select = (address: string) => {
      const { rectangle } = sheet.getRangeByAddress(address)!
      sheet.selection.reset(rectangle, { row: rectangle.r1, column: rectangle.c1 })
    }
    select('2:6')
    editor.zyl_changeOutline(true)
    select('3:4')
    editor.zyl_changeOutline(true)
    select('A1')
  })
  for (const isMirrored of [false, true]) {
    await tap(44, 5, isMirrored)
    await expect.poll(() => hiddenRows(frame)).toBe('3 4')
    await tap(20, 7, isMirrored)
    await expect.poll(() => hiddenRows(frame)).toBe('2 3 4 5 6')
    await tap(20, 7, isMirrored)
    await expect.poll(() => hiddenRows(frame)).toBe('3 4')
    await tap(44, 5, isMirrored)
    await expect.poll(() => hiddenRows(frame)).toBe('')
    await frame.locator('body').evaluate(() => {
      const editor = Common.EditorApi.get()!
      const sheet = editor.workbook.activeSheet!
      sheet.selection.reset(sheet.getRangeByAddress('B3')!.rectangle, { row: 2, column: 1 })
      editor.zyl_freezePane()
      sheet.views = [Object.assign(sheet.view.copy(), { rightToLeft: true })]
      editor.view!.requestDraw()
    })
  }
})
