import { beforeEach, expect, test, vi } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { selectDrawing } from '../../common/drawing/control/selection'
import { CConnectionProps } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import { createShape } from '../../common/drawing/objects/shape-factory'
import { insertDrawingIntoSheet } from '../model/drawings/sheet-drawings'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import { TestScreens } from './spreadsheet.test-model'

/** Plays the app with the clipboard of the phone. */
let clip = ''
const phone = {
  supportNativeClipboard: () => true,
  getClipboardData: () => clip,
  setClipboardData(type: string, text: string, html: string) {
    // Text and HTML share the field `txt`, and `type` tells which of the two it holds. Tests that
    // fill `clip` by hand have to use the same shape.
    clip = JSON.stringify({ type, txt: type === 'html' ? html : text })
  },
}

beforeEach(() => {
  resetEngine()
  vi.stubGlobal('MirvaleExt', phone)
  vi.spyOn(console, 'log').mockImplementation(() => {})
})

/**
 * The paste commands load fonts and pictures without handing their promise back, so awaiting the
 * command alone would look at the sheet too early.
 */
const settle = (): Promise<void> => new Promise(done => setTimeout(done, 20))

async function paste({ editor }: TestScreens): Promise<void> {
  await editor.zyl_Paste()
  await settle()
}

test('copied cells come to other places with formulas that follow', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | =A1*2', '2 | =A2*2'] })
  screens.select('A1:B2')
  await screens.editor.zyl_Copy()
  screens.select('A4')
  await paste(screens)
  expect(screens.rows('A4:B5')).toEqual(['1|=A4*2', '2|=A5*2'])
  expect(screens.errors).toEqual([])
  screens.editor.zyl_undo()
  expect(screens.rows('A4:B5')).toEqual([])
  // The whole paste is one step, so a single undo empties the history again.
  expect(screens.editor.history.canUndo()).toBe(false)
})

test('cut cells move, and formulas that name them follow', async () => {
  const screens = await TestScreens.open({ Sheet1: ['5 | | =A1'], Sheet2: [] })
  screens.select('A1')
  await screens.editor.zyl_Cut()
  // Cutting leaves the cells where they are; it is the paste below that moves them.
  expect(screens.rows('A1:C1')).toEqual(['5||=A1'])
  screens.select('B3')
  await paste(screens)
  expect(screens.rows('A1:C3')).toEqual(['||=B3', '', '|5'])
})

test('copied shapes come with the line between them', async () => {
  const screens = await TestScreens.open({ Sheet1: [] })
  const { sheet, editor } = screens
  const box = { x: 10, y: 10, width: 10, height: 10 }
  const [shape, line] = [createShape('rect', box), createShape('straightConnector1', box)]
  // The line names its start shape by id. The copy of the line must name the copied shape instead,
  // or it would stay tied to the first one.
  nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps({ stCxnId: shape.id, stCxnIdx: 2 }).share())
  sheet.workbook.history.runAction(0, () => {
    for (const drawing of [shape, line]) insertDrawingIntoSheet(sheet, drawing)
  })
  const { controller } = drawingObjectsOf(editor.view!)
  for (const drawing of [shape, line]) selectDrawing(controller, drawing, 0)
  await editor.zyl_Copy()
  await paste(screens)
  const [, , shapeCopy, lineCopy, ...others] = sheet.drawings.list
  expect(others).toEqual([])
  expect(lineCopy?.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ stCxnId: shapeCopy?.id, stCxnIdx: 2 })
})

test.each([
  ['a\tb\r\nc', ['a|b', 'c']],
  ['1,000\t=1+1\n', ['1000|=1+1']],
])('text %j', async (text, rows) => {
  clip = JSON.stringify({ type: 'text', txt: text })
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens)
  expect(screens.rows('A1:B2')).toEqual(rows)
})

test('a table of a web page comes in cell for cell', async () => {
  // The heading spans A1:B1, so "x" lands in C1 and reaches down to C2. The second row therefore
  // fills just A2 and B2, where `x:num` wins over the shown text: 0.25, not 25%.
  const html = `<table><tr><th colspan=2>Sum<td rowspan=2>x<tr><td>1.5<td x:num="0.25">25%</table><p>below</p>`
  clip = JSON.stringify({ type: 'html', txt: html })
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens)
  expect(screens.rows('A1:C3')).toEqual(['Sum||x', '1.5|0.25', 'below'])
  expect(screens.sheet.merges.all().map(({ range }) => range.toA1())).toEqual(['A1:B1', 'C1:C2'])
})
