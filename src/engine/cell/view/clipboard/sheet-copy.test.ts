/*
 * Checks what reaches the clipboard when cells, text in shapes, text in an open cell editor or
 * drawings are copied from a sheet, and in some cases what a later paste makes of it. Each test
 * opens its own workbook from strings in which | separates the cells of a row. Where only the copy
 * matters, a CopiedData collects the formats directly. The tests that go on to paste install a
 * test phone first and read the copied data back from its clip.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { installTestPhone } from '../../../../../test/phone'
import { ClipboardDataType, CopiedData } from '../../../common/clipboard/clipboard-kinds'
import { createPicture } from '../../../common/drawing/control/commands/drawing-builders'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import { copyFrame } from '../../../common/drawing/control/tracks/box-track'
import { writeFrame } from '../../../common/drawing/control/commands/written-frame'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { paragraphsOf, selectAll } from '../../../word/blocks/container-selection'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { CParagraphIndent } from '../../../word/text/props/indent-spacing'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { TestScreens } from '../../editor/spreadsheet.test-model'
import { CellFont, CellVertAlign } from '../../format/cell-font'
import { TextRun } from '../../model/cells/cell-access'
import { CellValue } from '../../model/cells/cell-value'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { applyToColumn } from '../../model/filters/filter-apply'
import { TopFilter } from '../../model/filters/top-filter'
import { mergeCells } from '../../model/range/range-merge'
import { describeWorkbook } from '../../model/workbook.test-model'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { openCellEditor } from '../book/cell-editing'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'

// A stubbed global would otherwise still be there in the tests that follow, even after a failed
// one.
afterEach(() => vi.unstubAllGlobals())

test('whole columns and rows are copied up to their last used cells', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a||c', 'b', '', '||d'] })
  const textOf = (address: string) => {
    screens.select(address)
    const copied = new CopiedData()
    // The text is expected although the mask 0 names no format.
    screens.editor.fillCopyData(copied, 0)
    return copied.text
  }
  // Column A is used down to row 2, so A:A gives two rows although column C is used down to row 4.
  // The whole sheet ends at C4. A1:B4 is an ordinary range and keeps its empty last rows, while
  // E:E has no used cell and gives an empty text.
  expect(['A:A', '2:2', 'A1:B4', '1:1048576', 'E:E'].map(textOf)).toEqual([
    'a\r\nb',
    'b',
    'a\t\r\nb\t\r\n\t\r\n\t',
    'a\t\tc\r\nb\t\t\r\n\t\t\r\n\t\td',
    '',
  ])
})

test('text that is copied between shapes keeps formats that only shapes have', async () => {
  const phone = installTestPhone()
  const screens = await TestScreens.open({ Sheet1: ['', '', 'cut'] })
  const { editor, sheet } = screens
  const { controller } = drawingObjectsOf(editor.view!)
  screens.select('A3')
  // Cutting leaves the cell in place until it is pasted, so A3 can show at the end whether this
  // cut was still carried out.
  await editor.zyl_Cut()
  screens.select('A1')
  const edit = () => {
    const shape = createShape('rect', { x: 0, y: 0, width: 50, height: 50 })
    sheet.workbook.history.runAction(0, () => insertDrawingIntoSheet(sheet, shape))
    // Selecting a drawing adds it to the selection, so the shape of an earlier call has to be
    // deselected first.
    clearSelection(controller)
    selectDrawing(controller, shape, 0)
    editor.zyl_editShapeText()
    return getEditedText(controller)!
  }
  const source = edit()
  await editor.pasteData(ClipboardDataType.Text, 'one\r\ntwo')
  const [first] = paragraphsOf(source)
  // Only the first paragraph gets the indent, so the second shows that it doesn't spread.
  first!.pr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 12 }) }).share()
  selectAll(source)
  await editor.zyl_Cut()
  expect(getText(paragraphsOf(source)[0]!).trim()).toBe('')
  const target = edit()
  await editor.zyl_Paste()
  const indents = () => paragraphsOf(target).map(paragraph => [getText(paragraph).trim(), paragraph.pr.Ind.Left])
  expect(indents()).toEqual([
    ['one', 12],
    ['two', undefined],
  ])
  // Changes the paste that was just made: the text stays, but the indent of 12 goes.
  editor.zyl_SpecialPaste('textOnly')
  expect(indents()[0]).toEqual(['one', undefined])

  clearSelection(controller)
  // With no shape selected the paste goes to the cells from A1 on. The payload is embedded in a
  // longer string, so it is taken up to the next quote or backslash.
  await editor.pasteData(ClipboardDataType.Internal, /pptData;[^"\\]*/.exec(phone.clip)![0])
  expect(screens.rows()).toEqual(['one', 'two', 'cut'])
})

test('text that is selected in a cell is copied with its formatting only if it differs from the cell', async () => {
  const { editor, sheet } = await TestScreens.open({ Sheet1: [''] })
  const { cellEditor } = editor.view!
  const raised = new CellFont({ vertAlign: CellVertAlign.superscript }).share()
  sheet.changeCell(
    0,
    0,
    cell => (cell.value = CellValue.runs([new TextRun('10'), new TextRun('3', raised), new TextRun(' kg')])),
  )
  // An open cell editor takes precedence over selected drawings and cells when copying.
  openCellEditor(editor.view!, {})
  const copy = (start: number, end: number) => {
    cellEditor.select(start, end)
    // A fresh collector is needed for each copy, because no HTML is set for plain text and that of
    // the copy before would remain.
    const copied = new CopiedData()
    editor.fillCopyData(copied, ClipboardDataType.Text | ClipboardDataType.Html)
    return [copied.text, copied.html]
  }
  // Characters 0 to 4 of "103 kg" end after the space, which pre-wrap preserves. Characters 0 to 2
  // lie in the plain run, so they need no HTML.
  const html = '<span style="white-space:pre-wrap">10<span style="vertical-align:super">3</span> </span>'
  expect([copy(0, 4), copy(0, 2)]).toEqual([
    ['103 ', html],
    ['10', undefined],
  ])
})

test('a merged area whose first row is hidden by a filter is copied with its text', async () => {
  const phone = installTestPhone()
  const screens = await TestScreens.open({ Sheet1: ['Kind|Sum', 'Fruit|1', '|2', '|3'] })
  const { editor, sheet } = screens
  mergeCells(sheet.getRangeByAddress('A2:A4')!)
  addFilterOrTable(sheet, sheet.getRangeByAddress('A1:B4')!.rectangle)
  // The two highest sums, 2 and 3, stay visible. Row 2 is hidden, and it holds the text of the
  // merged area.
  applyToColumn(sheet, undefined, 'B1', { filter: new TopFilter({ val: 2 }) })
  const before = describeWorkbook(sheet.workbook)
  for (const ranges of [['3:3', '4:4'], ['A2:B4']]) {
    screens.select(...ranges)
    await editor.zyl_Copy()
    // Copying shows the text in a visible row only for the moment, so the workbook must be
    // unchanged afterwards.
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  }
  expect(phone.clip).toContain('Fruit')
  screens.select('D6')
  await editor.zyl_Paste()
  // The hidden row is left out, so three rows become two. The range is one row higher to reveal a
  // surplus row.
  expect(screens.rows('D6:E8')).toEqual(['Fruit|2', '|3'])
})

test('a host that copies by itself gets the payload and the addresses of the copied pictures', async () => {
  vi.stubGlobal('NativeCorrectImageUrlOnCopy', (address: string) => `host:${address}`)
  const screens = await TestScreens.open({ Sheet1: ['a'] })
  const { editor, sheet } = screens
  expect(editor.copyForNativeHost()).toEqual({ data: expect.stringMatching(/^xslData;/), images: [] })
  const drawings = [createShape('rect', { x: 0, y: 0, width: 9, height: 9 }), createPicture('a.png', 9, 9)]
  sheet.workbook.history.runAction(0, () => drawings.forEach(drawing => insertDrawingIntoSheet(sheet, drawing)))
  for (const drawing of drawings) selectDrawing(drawingObjectsOf(editor.view!).controller, drawing, 0)
  // The shape has no picture address, but its entry remains as undefined, so the images stay in
  // the order of the drawings.
  expect(editor.copyForNativeHost()).toMatchObject({ images: [undefined, 'host:a.png'] })
  editor.isCopyingAllowed = false
  expect(editor.copyForNativeHost()).toBe(false)
})

test('a wide shape that is rotated by 90 degrees is copied as a high, narrow picture', async () => {
  const { editor, sheet } = await TestScreens.open({ Sheet1: [] })
  editor.zyl_addShapeOnSheet('rect')
  const shape = sheet.drawings.list[0]!
  sheet.workbook.history.runAction(0, () =>
    writeFrame(shape, { ...copyFrame(shape), extX: 60, extY: 20, rot: Math.PI / 2 }),
  )
  const copied = new CopiedData()
  editor.fillCopyData(copied, ClipboardDataType.Html)
  // If nothing matches, both sizes become 0 and the comparison fails instead of the destructuring.
  const [, width = 0, height = 0] = /width="(\d+)" height="(\d+)"/.exec(copied.html ?? '')?.map(Number) ?? []
  // Dividing by 10 turns the tolerance of 0.5 into 5 pixels: about 77 by 228 is expected, with the
  // sides swapped by the rotation.
  expect([width / 10, height / 10]).toEqual([expect.closeTo(7.7, 0), expect.closeTo(22.8, 0)])
})
