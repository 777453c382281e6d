/*
 * Sends touch, keyboard and mouse input to the spreadsheet's debug page and checks what the editor
 * makes of it. `User` turns cell addresses into page positions, sends fingers there through the
 * DevTools protocol, and reads texts and selections back from the global `Zyl` in the page. The
 * finger tests get their user from a fixture that opens the sheet at `#frozen`, while the last two
 * tests open the page without touch and use the mouse.
 */
import type { CDPSession, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import { type Finger, fingersOf, timedTaps } from './fingers'
import { test as pageTest } from './page-test'

declare const Zyl: { editor: SpreadsheetEditor }

/** A user with a sheet on the phone. Positions are in pixels of the page, and cells are given by their addresses. */
class User {
  readonly page: Page
  private readonly protocol: CDPSession

  private constructor(page: Page, protocol: CDPSession) {
    this.page = page
    this.protocol = protocol
  }

  /**
   * The constructor can't wait, so users are made here, after the page has marked its body as
   * ready and the protocol session exists.
   */
  static async of(page: Page): Promise<User> {
    await page.waitForSelector('body[data-ready]')
    return new User(page, await page.context().newCDPSession(page))
  }

  async touch(type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: Finger[]): Promise<void> {
    // A finger is identified by its place in the list, so the order must stay the same from start
    // to move. `touchEnd` is sent without fingers, which lifts all of them.
    const touchPoints = fingers.map(([x, y], id) => ({ x, y, id }))
    await this.protocol.send('Input.dispatchTouchEvent', { type, touchPoints })
  }

  async tap(finger: Finger): Promise<void> {
    // If a busy page had to respond between the two events, the finger would rest so long that it selects.
    await Promise.all([this.touch('touchStart', finger), this.touch('touchEnd')])
  }

  async drag(from: readonly Finger[], to: readonly Finger[]): Promise<void> {
    const moveFingers = await fingersOf(this.page)
    await moveFingers(from, to)
    // One more frame gives the page a chance to handle the last move before a test reads the
    // result.
    await this.page.evaluate(() => new Promise(requestAnimationFrame))
  }

  /** Returns the middle of a cell, or its end corner if `atCorner` is true. */
  async placeOf(address: string, atCorner = false): Promise<Finger> {
    // The function runs in the page and can't see variables of the test, so the address and the
    // flag are passed as an argument.
    return this.page.evaluate(
      ([name, isCorner]) => {
        const { activeSheetView: sheet, canvases } = Zyl.editor.view!
        const { c1, r1 } = sheet.model.getRangeByAddress(name)!.rectangle
        const { x, y, width, height } = sheet.cellRect(c1, r1)
        const { left, top } = canvases.element!.getBoundingClientRect()
        const part = isCorner ? 1 : 0.5
        // `cellRect` is relative to the canvas, so the canvas position is added. With the canvas
        // at 0, a cell at x 60 that is 80 wide has its middle at 100 and its corner at 140.
        return [left + x + width * part, top + y + height * part] as const
      },
      [address, atCorner] as const,
    )
  }

  async tapCell(address: string): Promise<void> {
    await this.tap(await this.placeOf(address))
  }

  async doubleTapCell(address: string): Promise<void> {
    await this.doubleTap(await this.placeOf(address))
  }

  async doubleTap(finger: Finger): Promise<void> {
    const tapAt = await timedTaps(this.page)
    const now = Date.now()
    // The taps carry times 100 ms apart, so they count as a double tap even if the page takes
    // longer to respond.
    for (const time of [now, now + 100]) await tapAt(finger, time)
  }

  /** Drags the end corner of a cell into another cell. */
  async dragHandle(from: string, to: string): Promise<void> {
    // The drag ends in the middle of the target, where a few pixels more or less still hit the
    // same cell.
    await this.drag([await this.placeOf(from, true)], [await this.placeOf(to)])
  }

  textOf(address: string): Promise<string> {
    return this.page.evaluate(name => Zyl.editor.workbook.activeSheet!.getRangeByAddress(name)!.getValueText(), address)
  }

  selected(): Promise<string> {
    return this.page.evaluate(() => Zyl.editor.workbook.activeSheet!.selection.activeRange.toA1())
  }

  edited(): Promise<string> {
    return this.page.evaluate(() => Zyl.editor.view!.cellEditor.text)
  }
}

const test = pageTest.extend<{ user: User }>({
  // The fixture is set up for each test that asks for `user`, so edits don't carry over from one
  // test to the next.
  user: async ({ openPage }, use) => {
    await use(await User.of(await openPage('editor91/debug/spreadsheet.html#frozen')))
  },
})

describe('fingers on a sheet', () => {
  test('select the cells of a formula, which is recalculated when they change', async ({ user }) => {
    await user.tapCell('E2')
    await user.page.keyboard.type('=SUM(')
    await user.tapCell('B2')
    // Dragging the handle should not open the menu. If it does, an error appears in the page's
    // console.
    await user.page.evaluate(() => Zyl.editor.zyl_registerCallback('zyl_onShowPopMenu', () => console.error('A menu')))
    await user.dragHandle('B2', 'B9')
    // The bracket is still open while the range is dragged, and Enter completes the formula.
    expect(await user.edited()).toBe('=SUM(B2:B9')
    await user.page.keyboard.press('Enter')
    expect(await user.textOf('E2')).toBe('4400')
    await user.tapCell('B5')
    await user.page.keyboard.type('0')
    await user.page.keyboard.press('Enter')
    // B5 held 600, so replacing it with 0 lowers the sum from 4400 to 3800.
    expect(await user.textOf('E2')).toBe('3800')
    await user.page.click('#undo')
    expect([await user.textOf('E2'), await user.selected()]).toEqual(['4400', 'B5'])
  })

  test('drag different corners of a range that is already in a formula', async ({ user }) => {
    await user.page.evaluate(() => {
      Zyl.editor.workbook.activeSheet!.getRangeByAddress('A9')!.setValueText('=SUM(B$5:B6)+1')
    })
    await user.tapCell('A9')
    await user.doubleTapCell('A9')
    await expect.poll(() => user.edited()).toBe('=SUM(B$5:B6)+1')
    await user.page.keyboard.press('End')
    // B6 is the end of B5:B6, so its corner moves the end of the range to C7. The `$` stays with
    // the row of the start.
    await user.dragHandle('B6', 'C7')
    expect(await user.edited()).toBe('=SUM(B$5:C7)+1')
    // The end corner of C4 is also the top right corner of B5:C7. The opposite corner B7 stays, so
    // dragging to B4 gives B4:B7.
    await user.dragHandle('C4', 'B4')
    expect(await user.edited()).toBe('=SUM(B$4:B7)+1')
    await user.page.keyboard.press('End')
    // The end corner of A7 is the bottom left corner of B4:B7. B4 stays this time, and A8 makes it
    // A4:B8.
    await user.dragHandle('A7', 'A8')
    expect(await user.edited()).toBe('=SUM(A$4:B8)+1')
    await user.page.keyboard.press('Escape')
  })

  test('drag the corner of a range that is suggested with a function', async ({ user }) => {
    await user.tapCell('B9')
    const suggested = await user.page.evaluate(() => {
      const editor = Zyl.editor
      editor.zyl_insertInCell('MAX', 1, true)
      return editor.view!.cellEditor.text
    })
    // The suggested start depends on the numbers in the sheet, so only the end, just above B9, is
    // fixed.
    expect(suggested).toMatch(/^=MAX\(B\d:B8\)$/)
    await user.dragHandle('B8', 'B7')
    expect(await user.edited()).toBe(suggested.replace('B8', 'B7'))
    await user.page.keyboard.press('Escape')
  })

  test('open the cell editor with a double tap, and text composed there is entered into the cell', async ({ user }) => {
    await user.doubleTapCell('A3')
    await expect.poll(() => user.edited()).toBe('Food')
    await user.page.keyboard.press('End')
    const protocol = await user.page.context().newCDPSession(user.page)
    // Each composition replaces the one before, as with an input method: "k" becomes "か", then
    // "かな". The text inserted afterwards replaces the last one.
    for (const text of ['k', 'か', 'かな']) {
      await protocol.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    }
    expect(await user.edited()).toBe('Foodかな')
    await protocol.send('Input.insertText', { text: '仮名😀' })
    await user.page.keyboard.press('Enter')
    expect(await user.textOf('A3')).toBe('Food仮名😀')
    await user.tapCell('A3')
    expect(await user.selected()).toBe('A3')
    await user.page.click('#undo')
    expect(await user.textOf('A3')).toBe('Food')
  })

  test('end a composition with a tap on another cell, and continue to type there', async ({ user }) => {
    const { page } = user
    const protocol = await page.context().newCDPSession(page)
    const compose = (text: string) =>
      protocol.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    const isOpen = () => page.evaluate(() => Zyl.editor.view!.cellEditor.isOpen)
    await user.doubleTapCell('E2')
    await expect.poll(isOpen).toBe(true)
    await compose('one')
    await user.tapCell('E4')
    expect([await isOpen(), await user.textOf('E2'), await user.selected()]).toEqual([false, 'one', 'E4'])
    // No double tap is needed here: composing on the selected cell E4 starts its input.
    await compose('two')
    // The composition is still unfinished, and this call has to enter it into the cell all the
    // same.
    await page.evaluate(() => Zyl.editor.commitPendingInput())
    expect([await user.textOf('E2'), await user.textOf('E4')]).toEqual(['one', 'two'])
  })

  test('select a single cell if everything visible is selected, and otherwise open the menu', async ({ user }) => {
    // The array lives in the page, where the callback fills it. The handle lets the test read it
    // after the taps.
    const menus = await user.page.evaluateHandle(() => {
      const menuPositions: number[] = []
      Zyl.editor.zyl_registerCallback('zyl_onShowPopMenu', x => void menuPositions.push(x))
      return menuPositions
    })
    for (const [range, selected] of [
      ['A1:Z200', 'B5'],
      ['A4:B6', 'A4:B6'],
    ]) {
      await user.page.evaluate(name => Zyl.editor.zyl_setWorksheetRange(name!), range)
      await user.tapCell('B5')
      expect(await user.selected()).toBe(selected)
    }
    // The first range covers everything visible, so the tap just selects B5. The second keeps its
    // selection and opens the one menu counted here.
    expect(await menus.evaluate(positions => positions.length)).toBe(1)
  })

  test('type into the tapped cell of a selection or selected column, and open it with a double tap', async ({
    user,
  }) => {
    const { page } = user
    const [right] = await user.placeOf('B5', true)
    // A tap 2 pixels inside the right edge must hit the same cell as one in its middle. Enter
    // keeps the range A4:B6 selected, but leaves the column selection for B7, below the typed
    // cell.
    for (const [range, address, x, selected] of [
      ['A4:B6', 'B5', undefined, 'A4:B6'],
      ['A4:B6', 'B5', right - 2, 'A4:B6'],
      ['B:B', 'B6', right - 2, 'B7'],
    ] as const) {
      await page.evaluate(name => Zyl.editor.zyl_setWorksheetRange(name), range)
      const [middle, y] = await user.placeOf(address)
      const finger = [x ?? middle, y] as const
      await user.tap(finger)
      await page.keyboard.type('5')
      await page.keyboard.press('Enter')
      expect([await user.textOf(address), await user.selected()]).toEqual(['5', selected])
      await user.doubleTap(finger)
      await expect.poll(() => user.edited()).toBe('5')
      await page.keyboard.press('Escape')
      // Undo brings the old content back, so that the next case starts from the same sheet.
      await page.click('#undo')
    }
  })

  test('select the row that they touch, even at its very edge or next to a selected row', async ({ user }) => {
    const [, bottom] = await user.placeOf('A5', true)
    const heading = 12
    // 2 pixels above the lower edge is still row 5. 15 pixels below it is row 6, tapped while row
    // 5 is selected.
    for (const [y, row] of [
      [bottom - 2, 5],
      [bottom + 15, 6],
    ] as const) {
      await user.tap([heading, y])
      expect(await user.selected()).toBe(`${row}:${row}`)
    }
  })

  test('drag the end of a selected column sideways without scrolling the rows', async ({ user }) => {
    const { page } = user
    // D60 scrolls the sheet down. From the top, an unwanted jump to the first rows could not be
    // noticed.
    await page.evaluate(() => Zyl.editor.zyl_setWorksheetRange('D60'))
    const firstRow = () => page.evaluate(() => Zyl.editor.view!.activeSheetView.visibleCellRange.r1)
    const before = await firstRow()
    expect(before).toBeGreaterThan(3)
    const top = await page.evaluate(() => Zyl.editor.view!.canvases.element!.getBoundingClientRect().top)
    const [middle] = await user.placeOf('B1')
    const [end] = await user.placeOf('B1', true)
    await user.tap([middle, top + 12])
    expect(await user.selected()).toBe('B:B')
    await user.touch('touchStart', [end, top + 12])
    await user.touch('touchMove', [end + 50, top + 12])
    await expect.poll(() => user.selected()).toBe('B:C')
    // Scrolling during a drag would go on from frame to frame, so ten frames pass with the finger
    // still down before the first row is compared.
    for (let frames = 0; frames < 10; frames++) await page.evaluate(() => new Promise(requestAnimationFrame))
    expect(await firstRow()).toBe(before)
    await user.touch('touchEnd')
  })

  test('resize a selected column at its edge, or scroll along it', async ({ user }) => {
    const { page } = user
    await page.evaluate(() => Zyl.editor.zyl_setWorksheetRange('B:B'))
    const [x, y] = await user.placeOf('B9', true)
    const state = () =>
      page.evaluate(() => {
        const { visibleCellRange, model } = Zyl.editor.view!.activeSheetView
        // Columns are counted from 0, so this is B. It may have no width of its own, which is why
        // 0 stands in for it below.
        return { firstRow: visibleCellRange.r1, width: model.columns[1]?.width }
      })
    const before = await state()
    // Both drags start at the right edge of B, and the main direction decides: 150 pixels up
    // scrolls and keeps the width, while 50 pixels sideways resizes.
    await user.drag([[x, y]], [[x + 5, y - 150]])
    await expect.poll(async () => (await state()).firstRow).toBeGreaterThan(before.firstRow)
    expect((await state()).width).toBe(before.width)
    await user.drag([[x, y]], [[x + 50, y + 5]])
    await expect.poll(async () => (await state()).width).toBeGreaterThan(before.width ?? 0)
  })

  test('select more than the screen shows after a long press', async ({ user }) => {
    const { page } = user
    const [x, y] = await user.placeOf('C6')
    await user.touch('touchStart', [x, y])
    await expect.poll(() => user.selected()).toBe('C6')
    const { height } = page.viewportSize()!
    // The finger stays 5 pixels above the lower edge of the screen, where the sheet has to keep
    // scrolling and the selection has to grow with it.
    await user.touch('touchMove', [x, height - 5])
    const lastRow = () => page.evaluate(() => Zyl.editor.workbook.activeSheet!.selection.activeRange.r2)
    await expect.poll(lastRow).toBeGreaterThan(30)
    await user.touch('touchEnd')
  })

  test('keep the selected cells after a long press on them, or select others with the same finger', async ({
    user,
  }) => {
    const { page } = user
    await page.evaluate(() => Zyl.editor.zyl_setWorksheetRange('B4:C8'))
    const start = await user.placeOf('C5')
    // 800 ms without movement is meant to count as a long press.
    const rest = () => page.evaluate(() => new Promise(done => setTimeout(done, 800)))
    await user.touch('touchStart', start)
    await rest()
    // A move of 3 pixels is no more than an unsteady finger, so the selection must survive it. The
    // move to C7 further down starts a new one at the pressed cell C5.
    await user.touch('touchMove', [start[0] + 3, start[1] + 3])
    await user.touch('touchEnd')
    expect(await user.selected()).toBe('B4:C8')
    await user.touch('touchStart', start)
    await rest()
    await user.touch('touchMove', await user.placeOf('C7'))
    await user.touch('touchEnd')
    expect(await user.selected()).toBe('C5:C7')
  })

  test('scroll to the last row and back, zoom, and select across the frozen border', async ({ user }) => {
    const { page } = user
    const firstRow = () => page.evaluate(() => Zyl.editor.view!.activeSheetView.visibleCellRange.r1)
    await page.evaluate(() => Zyl.editor.zyl_setWorksheetRange('B1048576'))
    // The sheet is already at its last row, so dragging further up must not lose the place.
    await user.drag([[200, 600]], [[200, 200]])
    const last = await firstRow()
    expect(last).toBeGreaterThan(1_048_500)
    await user.drag([[200, 200]], [[200, 600]])
    await expect.poll(firstRow).toBeLessThan(last)
    await page.evaluate(() => Zyl.editor.zyl_setWorksheetRange('C4'))
    await user.dragHandle('C4', 'D6')
    expect(await user.selected()).toBe('C4:D6')
    // The end corner of B3 is where C4 begins, so this drags the start of C4:D6 to A1 while D6
    // stays.
    const [x, y] = await user.placeOf('B3', true)
    await user.drag([[x, y]], [await user.placeOf('A1')])
    expect(await user.selected()).toBe('A1:D6')
    const zoom = () => page.evaluate(() => Zyl.editor.zyl_getZoom())
    // The fingers move from 100 to 200 pixels apart, which doubles the zoom.
    await user.drag(
      [
        [150, 400],
        [250, 400],
      ],
      [
        [100, 400],
        [300, 400],
      ],
    )
    await expect.poll(zoom).toBe(2)
  })
})

test('a mouse can reach the last cell next to the scroll bars, and opens it with a double click', async ({
  openPage,
}) => {
  const user = await User.of(await openPage('editor91/debug/spreadsheet.html', { isMobile: false, hasTouch: false }))
  const { page } = user
  await page.evaluate(() => Zyl.editor.zyl_setWorksheetRange('XFD1048576'))
  const [x, y] = await user.placeOf('XFD1048576', true)
  // With the page's time standing still, a slow page can't see the two clicks as too far apart for
  // a double click.
  await page.clock.setFixedTime(Date.now())
  await page.mouse.dblclick(x - 10, y - 10)
  await expect.poll(() => page.evaluate(() => Zyl.editor.view!.cellEditor.isOpen)).toBe(true)
})

test('a right-to-left sheet scrolls to the left with the wheel and the scroll bar', async ({ openPage }) => {
  const user = await User.of(await openPage('editor91/debug/spreadsheet.html', { isMobile: false, hasTouch: false }))
  const { page } = user
  const scrolledAway = () =>
    page.evaluate(() => {
      const { activeSheetView: sheet } = Zyl.editor.view!
      // The offset of the first visible column is 0 while the sheet is at its start, whichever way
      // it runs.
      return sheet.horizontalOffset(sheet.visibleCellRange.c1)
    })
  await page.evaluate(() => Zyl.editor.zyl_setSheetViewSetting('rightToLeft', true))
  // Wheel events go to whatever is under the pointer, so it has to be over the grid first.
  await page.mouse.move(200, 300)
  await page.mouse.wheel(-100, 0)
  await expect.poll(scrolledAway).toBeGreaterThan(0)
  await page.mouse.wheel(100, 0)
  await expect.poll(scrolledAway).toBe(0)
  const bar = (await page.locator('.grid-scroll-bar.is-horizontal').boundingBox())!
  // This is near the left end of the bar, which is far from column A when the sheet runs from
  // right to left.
  await page.mouse.click(bar.x + 10, bar.y + 5)
  await expect.poll(scrolledAway).toBeGreaterThan(0)
})
