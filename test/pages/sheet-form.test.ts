/*
 * Fills in a workbook with a long calendar and a form, and then walks through all changes with
 * undo and redo. `User` adds taps on cells, the menu at a cell and changes of the sheet to the
 * common sheet user. The saved bytes before and after the walk must be equal, so every step in
 * between counts, and an added change also alters the expected number of steps.
 */
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { test } from './page-test'

class User extends SheetUser {
  private readonly menu = this.frame.locator('.pop-menu.modal-in')

  async tapCell(cell: string): Promise<void> {
    const { x, y, width, height } = await this.boxOf(cell)
    await this.tap(x + width / 2, y + height / 2)
  }

  /** Chooses an item of the menu at a cell. The menu opens with a tap on the selected cell. */
  async chooseAt(cell: string, item: string): Promise<void> {
    await this.select(cell)
    await this.tapCell(cell)
    // An item can be found by its label, by its text or by both. Without `first`, two matches
    // would make the tap fail.
    await this.menu
      .getByLabel(item, { exact: true })
      .or(this.menu.getByText(item, { exact: true }))
      .first()
      .tap()
    // An open menu could catch the next tap, so the method ends only when it is gone.
    await this.menu.waitFor({ state: 'detached' })
  }

  async type(cell: string, text: string): Promise<void> {
    await this.select(cell)
    await this.page.keyboard.type(text)
    await this.page.keyboard.press('Enter')
  }

  /** Shows a sheet. The tab of the current sheet is not tapped, because that would open its menu. */
  async showSheet(name: string): Promise<void> {
    const tab = this.frame.locator('.sheet-tab').getByText(name, { exact: true })
    if ((await tab.getAttribute('aria-current')) === 'false') await tab.tap()
  }

  /** Whether a part of the selection is visible. */
  seesSelection(): Promise<boolean> {
    return this.ask(({ view }) => {
      const { model } = view!.activeSheetView
      // Frozen and scrolling cells are in separate panes, and it is enough if one of them shows
      // part of the selection.
      return view!.activeSheetView.panes().some(({ range }) => range.intersects(model.selection.activeRange))
    })
  }
}

test('a form and its calendar can be filled in, and undo and redo scroll to each change', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('form')

  // More rows are frozen than the phone has room for.
  const lastRow = () => user.ask(({ view }) => view!.activeSheetView.visibleCellRange.r2)
  // At most 20 swipes are made, so a sheet that doesn't scroll fails at the check below instead of
  // looping forever.
  for (let swipes = 0; (await lastRow()) < 89 && swipes < 20; swipes++) await user.drag([200, 600], [200, 200])
  expect(await lastRow()).toBeGreaterThanOrEqual(89)

  await user.select('C80')
  await page.keyboard.type('=')
  // During the typing of a formula, a tap on a cell adds its reference instead of selecting it.
  await user.tapCell('A80')
  await page.keyboard.type('*2')
  await page.keyboard.press('Enter')
  expect(await user.contentOf('C80')).toBe('=A80*2')
  await user.chooseAt('C80', 'Copy')
  await user.chooseAt('C82', 'Paste')
  // The copy is two rows lower, so its relative reference moves from A80 to A82.
  await expect.poll(() => user.content()).toBe('=A82*2')

  await user.select('B80:B85')
  await user.openPanel('edit', 'Cell')
  await user.choose('Style', 'Good')
  await user.closePanel()
  expect(await user.ask(editor => editor.zyl_getDocumentHead(2000))).toContain(' 80 2025-03-21 ')

  await user.showSheet('Form')
  await user.type('B1', '25')
  expect(await user.contentOf('B1')).toBe('25%')
  await user.select('B2')
  const { x, y, width, height } = await user.boxOf('B2')
  await user.tap(x + width + 14, y + height / 2)
  await frame.locator('.dropdown-list').getByText('1-2').tap()
  // The apostrophe marks the entry as text. Otherwise, 1-2 could be read as a date.
  await expect.poll(() => user.content()).toBe("'1-2")
  await page.evaluate(() =>
    sessionStorage.setItem('clip', JSON.stringify({ type: 'html', txt: '<p>From the web</p>' })),
  )
  await user.chooseAt('B3', 'Paste')
  await expect.poll(() => user.content()).toBe('From the web')
  await user.type('B3', 'My own')
  expect(await user.contentOf('B3')).toBe('My own')

  // Selects A1 on both sheets and ends on the same one, so that selections and the shown sheet
  // can't make the bytes differ.
  const savedAt = async (): Promise<string> => {
    for (const sheet of ['Form', 'Calendar']) {
      await user.showSheet(sheet)
      await user.select('A1')
    }
    return user.bytes()
  }
  const saved = await savedAt()
  for (const button of ['undo', 'redo']) {
    let steps = 0
    for (; await frame.locator(`#btn-${button}`).isEnabled(); steps++) {
      // Moves far away before each step, so the selection can be visible afterwards only if undo
      // or redo scrolled to it.
      await user.ask(({ view }) => view!.showCell(view!.activeSheetView, { row: 400, column: 20 }))
      await frame.locator(`#btn-${button}`).tap()
      expect(await user.seesSelection()).toBe(true)
    }
    // The seven changes are the formula, its copy, the style, the percentage, the choice from the
    // list, the pasted text and the text typed over it.
    expect(steps).toBe(7)
  }
  expect(await savedAt()).toBe(saved)
})
