import { afterEach, expect, test, vi } from 'vitest'
import { CopiedData } from '../../../common/clipboard/clipboard-kinds'
import { createPicture } from '../../../common/drawing/control/drawing-builders'
import { selectDrawing } from '../../../common/drawing/control/selection'
import { createShape } from '../../../common/drawing/objects/shape-factory'
import { TestScreens } from '../../editor/spreadsheet.test-model'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'

afterEach(() => vi.unstubAllGlobals())

test('whole columns and rows are copied up to their own last cells', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a||c', 'b', '', '||d'] })
  const textOf = (address: string) => {
    screens.select(address)
    const copied = new CopiedData()
    screens.editor.fillCopyData(copied, 0)
    return copied.text
  }
  expect(['A:A', '2:2', 'A1:B4', '1:1048576', 'E:E'].map(textOf)).toEqual([
    'a\r\nb',
    'b',
    'a\t\r\nb\t\r\n\t\r\n\t',
    'a\t\tc\r\nb\t\t\r\n\t\t\r\n\t\td',
    '',
  ])
})

test('a host that copies by itself gets the payload, and the addresses of pictures at their places', async () => {
  vi.stubGlobal('NativeCorrectImageUrlOnCopy', (address: string) => `host:${address}`)
  const screens = await TestScreens.open({ Sheet1: ['a'] })
  const { editor, sheet } = screens
  expect(editor.copyForNativeHost()).toEqual({ data: expect.stringMatching(/^xslData;/), images: [] })
  const drawings = [createShape('rect', { x: 0, y: 0, width: 9, height: 9 }), createPicture('a.png', 9, 9)]
  sheet.workbook.history.runAction(0, () => drawings.forEach(drawing => insertDrawingIntoSheet(sheet, drawing)))
  for (const drawing of drawings) selectDrawing(drawingObjectsOf(editor.view!).controller, drawing, 0)
  expect(editor.copyForNativeHost()).toMatchObject({ images: [undefined, 'host:a.png'] })
  editor.isCopyingAllowed = false
  expect(editor.copyForNativeHost()).toBe(false)
})
