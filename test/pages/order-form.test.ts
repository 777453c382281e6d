/*
 * Fills in an order by touching its form controls at positions given as cell ranges, and checks
 * the cells whose values change with them. Undoing everything has to restore the exact bytes. The
 * order is then saved with an additional row and continued by a second user on a new page.
 */
import { expect } from 'vitest'
import { type Point, SheetUser } from './editor-user'
import { test } from './page-test'

class User extends SheetUser {
  /**
   * Returns a point in the area from the first cell to the last. `across` and `down` are relative to its size, from 0
   * to 1.
   */
  private async pointOn([first, last = first]: readonly string[], across: number, down = 0.5): Promise<Point> {
    // A single cell such as `C3` has no second name, so it is both the first and the last.
    const [from, to] = [await this.boxOf(first!), await this.boxOf(last!)]
    // If the first cell starts at 100 and the last one at 200 with a width of 50, `across` 0.5
    // gives 100 + 0.5 × 150 = 175.
    return [from.x + across * (to.x + to.width - from.x), from.y + down * (to.y + to.height - from.y)]
  }

  async tapOn(cells: string, across = 0.5, down?: number): Promise<void> {
    await this.tap(...(await this.pointOn(cells.split(':'), across, down)))
  }

  async slideOn(cells: string, from: number, to: number): Promise<void> {
    const [start, end] = [await this.pointOn(cells.split(':'), from), await this.pointOn(cells.split(':'), to)]
    await this.dragOnGrid(start, end)
  }

  values(...cells: readonly string[]): Promise<readonly string[]> {
    return this.ask(
      ({ workbook }, names) => names.map(name => workbook.activeSheet!.getRangeByAddress(name)!.getValueText()),
      cells,
    )
  }
}

test('an order can be filled in with form controls, saved, and continued after reopening', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  const { frame } = user
  await user.open('order')
  const before = await user.bytes()
  expect(await user.values('D19')).toEqual(['30.20'])

  await user.tapOn('A6:C6')
  await user.tapOn('A11:C11')
  await user.tapOn('C3', 0.5, 0.2)
  await user.tapOn('B2:C2')
  await frame.locator('.dropdown-list').getByText('Plum cake').tap()
  await expect.poll(() => user.values('D2', 'D3', 'D6', 'D9', 'D19')).toEqual(['5', '2', 'FALSE', '3', '57.00'])
  await user.slideOn('B4:C4', 0.44, 0.9)
  expect(await user.values('D4', 'D19')).toEqual(['30', '47.00'])
  // Redo brings the input back after the comparison, because the saved file needs it.
  await user.pressAll('undo')
  expect(await user.bytes()).toBe(before)
  await user.pressAll('redo')

  await user.select('A1')
  // The new row moves everything down by one: the sum from D19 to D20, the control at C3 to C4.
  await user.ask(editor => editor.zyl_insertLines('rows'))
  const saved = await user.saveToQuit()
  const next = new User(await openPage('about:blank'))
  await next.open(saved)
  await next.tapOn('A7:C7')
  // Taps the lower part of the control whose upper part was tapped before. Its value goes from 2
  // to 1.
  await next.tapOn('C4', 0.5, 0.8)
  expect(await next.values('D4', 'D7', 'D20')).toEqual(['1', 'TRUE', '34.50'])
})
