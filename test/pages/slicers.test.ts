import { expect } from 'vitest'
import type { SlicerShape } from '../../src/engine/cell/pivot/slicer/slicer-shape'
import { SheetUser, type Point } from './editor-user'
import { test } from './page-test'

class User extends SheetUser {
  /** Returns the position of a button in a slicer, in pixels of the grid. Both indexes begin at 0. */
  buttonAt(panel: number, button: number): Promise<Point> {
    return this.ask(
      (editor, [drawing, index]) => {
        const view = editor.view!
        const shape = view.activeSheetView.model.drawings.list[drawing]!
        // The header is 8 mm high, and the buttons are 6.7 mm high, with gaps between them.
        const point = { x: shape.x + 10, y: shape.y + 12.6 + 7.34 * index, page: 0 }
        const { x, y } = view.activeSheetView.model.drawings.viewPort!.toScreen(point)
        return [x, y] as Point
      },
      [panel, button] as const,
    )
  }

  /** Returns the texts of a slicer's buttons. Those of selected buttons are in capitals. */
  buttons(panel: number): Promise<string> {
    return this.ask((editor, drawing) => {
      const shape = editor.view!.activeSheetView.model.drawings.list[drawing] as SlicerShape
      const texts = shape.shown!.values.map(({ text, visible }) => (visible ? text.toUpperCase() : text.toLowerCase()))
      return texts.join(' ')
    }, panel)
  }
}

test('slicers filter their table with a tap or a drag, also after the file was saved and reopened', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  await user.open('slicers')
  expect(await user.buttons(0)).toBe('EAST NORTH SOUTH WEST')
  await user.tap(...(await user.buttonAt(0, 1)))
  await expect.poll(() => user.buttons(0)).toBe('east NORTH south west')
  await user.dragOnGrid(await user.buttonAt(0, 2), await user.buttonAt(0, 3))
  await expect.poll(() => user.buttons(0)).toBe('east north SOUTH WEST')
  expect(await user.pressAll('undo')).toBe(2)
  expect(await user.buttons(0)).toBe('EAST NORTH SOUTH WEST')
  await user.tap(...(await user.buttonAt(0, 0)))
  await expect.poll(() => user.buttons(0)).toBe('EAST north south west')

  await user.open(await user.saveToQuit())
  expect(await user.buttons(0)).toBe('EAST north south west')
})
