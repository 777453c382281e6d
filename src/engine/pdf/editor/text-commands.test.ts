/*
 * Builds small PDF files in memory, opens them in an editor, and drives text formatting, typing,
 * composing and undo through editor commands and `editor.input`. Results are checked on the live
 * objects or, for what has to survive saving, in a second editor that opens the bytes from
 * `writeFile`. Formatting acts on the current selection, so the tests first make an object active,
 * select its drawing or enter its text. The engine is reset before each test, so that nothing
 * carries over from one to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { resetEngine } from '../../common/base/reset-engine'
import { loadChartCode } from '../../common/editor/chart-code'
import { selectAll } from '../../word/blocks/container-selection'
import { plainTextOf } from '../../common/clipboard/plain-text'
import { pressDrawingKey } from '../../common/drawing/control/gestures/drawing-keys'
import { leaveDrawings, selectDrawing } from '../../common/drawing/control/selection/selection'
import { ensureTextTarget } from '../../common/drawing/control/text/text-editing'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { Jc } from '../../word/text/props/paragraph-props'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { setMouseDownObject } from '../document/active-object'
import { pdfOf } from '../module/pdf-files.test-model'
import { ViewerKeys } from '../viewer/viewer-keys'
import type { PdfViewerPage } from '../viewer/viewer-page'
import './chart-commands'

beforeEach(resetEngine)

const emptyFile = async () => new Uint8Array(await (await pdfOf({})).save())

test('a table keeps its style, bold text and highlights when the file is reopened', async () => {
  const editor = await openInEditor(await emptyFile())
  editor.zyl_addTable(2, 2)
  editor.zyl_setTableStyle('Table Bands 2')
  await editor.pasteData(1, 'Some words')
  // Selecting the whole text first makes the bold and the highlight below apply to the same words.
  selectAll(getEditedText(editor.drawings)!)
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_addMarkup('highlight', { r: 255, g: 220, b: 0 })
  // In a table, the highlight becomes a property of the text, so no annotation may appear on the
  // page.
  expect(allAnnotations(editor)).toEqual([])

  const again = await openInEditor(await editor.writeFile())
  const [table] = again.document.pages[0]!.objects.drawings
  setMouseDownObject(again.document, table)
  // The reopened editor has no selection yet, and the format query reads it from `drawings`, so
  // the table is put there directly.
  again.drawings.selectedDrawings.push(table!.drawing!)
  const { text, highlight, table: format } = again.zyl_getSelectionFormat()!
  expect([text.Bold, highlight, format?.styleName]).toEqual([true, [255, 220, 0], 'Table Bands 2'])
})

test('a user who may only comment can format annotations, but not shapes', async () => {
  const file = await pdfOf({})
  annotate(file, 'FreeText', { Contents: '(Free)', DA: '(0 g /Helv 12 Tf)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  editor.AddShapeOnCurrentPage('ellipse')
  const [shape] = editor.document.pages[0]!.objects.drawings
  const [remark] = allAnnotations(editor)
  editor.withholdRights(['edit'])
  // The step is taken after the setup, so an unchanged number shows that the refused command
  // recorded nothing.
  const steps = editor.history.getStep(0)
  setMouseDownObject(editor.document, shape)
  editor.zyl_setTextProperty('bold', true)
  expect(editor.history.getStep(0)).toBe(steps)
  // Replaces the whole selection in place, so that the array object stays the same.
  editor.drawings.selectedDrawings.splice(0, Infinity, remark!.drawing!)
  editor.zyl_setTextProperty('bold', true)
  // The set merges equal values: it is `{true}` only if there is at least one run and each one is
  // bold. Missing rich contents would give an empty set and fail.
  expect(new Set(remark!.props.richContents?.map(({ bold }) => bold))).toEqual(new Set([true]))
})

test('a chart fits on a narrow rotated page, and is still a chart when the file is reopened', async () => {
  const editor = await openInEditor(await (await pdfOf({ turn: 90, size: [600, 200] })).save())
  // The chart commands used below are optional members, and the chart code has to be loaded before
  // they are called.
  await loadChartCode()
  const rects: unknown[] = []
  editor.zyl_registerCallback('zyl_onSingleChartSelectionChanged', rect => rects.push(rect))
  editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)
  expect(rects.at(-1)).toMatchObject({ width: expect.any(Number) })
  const { top, bottom } = editor.drawings.selectedDrawings[0]!.bounds
  // The chart is limited by the 200 point side of the page: it reaches from 0 to 200 points, which
  // is about 70.6 mm.
  expect([top, bottom]).toEqual([expect.closeTo(0), expect.closeTo(200 * millimetresPerPoint)])
  setMouseDownObject(editor.document, undefined)
  expect(rects.at(-1)).toBeNull()
  const again = await openInEditor(await editor.writeFile())
  expect(again.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing!.kind)).toEqual(['chart'])
})

test('text that is typed into a free text keeps its lines and alignment when the file is reopened', async () => {
  const file = await pdfOf({})
  annotate(file, 'FreeText', { Contents: '(Free)', DA: '(0 g /Helv 12 Tf)' })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const [remark] = allAnnotations(editor)
  selectDrawing(editor.drawings, remark!.drawing!, 0)
  ensureTextTarget(editor.drawings)
  // With everything selected, the first typed text replaces "Free", which is why that word is
  // missing from the expected text.
  selectAll(getEditedText(editor.drawings)!)
  for (const text of ['One', '\t', '1', '\n', '\n', 'two']) editor.input.replaceAroundCaret(0, 0, text, 0)
  pressDrawingKey(editor.drawings, { key: 'Enter', ctrlKey: false, shiftKey: true, metaKey: false })
  for (const text of ['three', '\n', 'ש', 'לום']) editor.input.replaceAroundCaret(0, 0, text, 0)
  // Each break is a single `\r` here, whether it came from `\n` or from Shift+Enter.
  expect(remark!.comment!.text).toBe('One\t1\r\rtwo\rthree\rשלום')
  // The text box has grown with the text.
  expect(remark!.rect.bottom - remark!.rect.top).toBeGreaterThan(5 * 12)

  const again = await openInEditor(await editor.writeFile())
  const [read] = allAnnotations(again)
  expect(read!.comment!.text).toBe(remark!.comment!.text)
  const lines = read!.drawing!.getParagraphs!()
  expect(plainTextOf(lines)).toBe('One\t1\r\n\r\ntwo\r\nthree\r\nשלום\r\n')
  // The last paragraph is the Hebrew one. It must be right-to-left and aligned right, without
  // affecting the one before it.
  expect(lines.map(({ pr }) => [pr.Bidi, pr.Jc]).slice(-2)).toEqual([
    [undefined, Jc.Left],
    [true, Jc.Right],
  ])
})

test('typing while no object is selected creates a text box, and undo removes it', async () => {
  const bytes = await emptyFile()
  const editor = await openInEditor(bytes)
  const type = (text: string) => editor.input.replaceAroundCaret(0, 0, text, 0)
  // A blank doesn't create a text box.
  type(' ')
  expect(editor.history.canUndo()).toBe(false)
  type('H')
  type('i')
  const [box, ...others] = editor.document.pages[0]!.objects.drawings
  // The second letter has to go into the box that the first one created, not into another box.
  expect(others).toEqual([])
  expect(plainTextOf(box!.getParagraphs!())).toBe('Hi\r\n')
  while (editor.history.canUndo()) editor.zyl_undo()
  // Once all steps are undone, saving has to return exactly the bytes that were opened.
  expect(await editor.writeFile()).toEqual(bytes)
})

test('a word that the keyboard still composes is not underlined after its text box was left', async () => {
  const editor = await openInEditor(await emptyFile())
  const { viewer } = editor
  // Only `editor` is provided, so these calls must not need anything else from the page.
  const keys = new ViewerKeys({ editor } as PdfViewerPage)
  keys.replaceAroundCaret(0, 0, 'H', 1)
  keys.replaceAroundCaret(1, 0, 'Hi', 2)
  expect(viewer.composedText).toHaveLength(1)
  leaveDrawings(editor.drawings)
  // The composition ends after its text was left, so there is no edited text any more, but the
  // underline must still go.
  keys.endComposition()
  expect(viewer.composedText).toEqual([])
})

test('a composed word in a table is underlined where the table is', async () => {
  const editor = await openInEditor(await emptyFile())
  editor.zyl_addTable(1, 1)
  editor.input.replaceAroundCaret(0, 0, 'Hi', 2)
  const { composedText, caret } = editor.viewer
  // Without this check, the next one would also pass if both transforms were undefined.
  expect(caret!.transform).toBeDefined()
  expect(composedText.map(({ transform }) => transform)).toEqual([caret!.transform])
})

/** Types a word letter by letter with a keyboard that composes words. */
function compose(editor: Awaited<ReturnType<typeof openInEditor>>, word: string): void {
  // Each call replaces what was composed so far. For "One", these are (0, 0, 'O', 1), (1, 0, 'On',
  // 2) and (2, 0, 'One', 3).
  for (let end = 1; end <= word.length; end++) editor.input.replaceAroundCaret(end - 1, 0, word.slice(0, end), end)
  // Ending the composition after each word lets undo take back one word at a time.
  editor.input.endComposition()
}

test.each(['a text box', 'a table', 'a free text'])('after undo and redo, typing continues in %s', async kind => {
  const file = await pdfOf({})
  // Without `Contents`, the free text starts empty and adds nothing to the texts compared below.
  annotate(file, 'FreeText', { DA: '(0 g /Helv 12 Tf)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [remark] = allAnnotations(editor)
  // A text box needs no preparation, because typing without a selection creates one.
  if (kind === 'a table') editor.zyl_addTable(1, 1)
  if (kind === 'a free text') selectDrawing(editor.drawings, remark!.drawing!, 0)
  if (kind === 'a free text') ensureTextTarget(editor.drawings)
  // Empty paragraphs are dropped, because `flatMap` flattens the empty list to nothing.
  const text = () => editor.document.getAllParagraphs().flatMap(paragraph => plainTextOf([paragraph]).trim() || [])
  compose(editor, 'One')
  const cursor = editor.viewer.cursorOnPage
  compose(editor, ' two')
  // The spy starts after the typing, so it only counts the scrolling that undo causes.
  const scroll = vi.spyOn(editor.viewer, 'showCursor')
  editor.zyl_undo()
  expect(editor.viewer.cursorOnPage).toEqual(cursor)
  expect(scroll).toHaveBeenCalledOnce()
  // Nothing is selected again after undo, so this word only lands behind "One" if undo has kept
  // the text active and restored the cursor.
  compose(editor, ' three')
  expect(text()).toEqual(['One three'])
  editor.zyl_undo()
  editor.zyl_redo()
  compose(editor, ' four')
  expect(text()).toEqual(['One three four'])
})

test('Hebrew and Arabic words in a new text box are as large as other words', async () => {
  const editor = await openInEditor(await emptyFile())
  editor.AddShapeOnCurrentPage('textRect')
  // `FontSizeCS` is the size for complex scripts such as Hebrew and Arabic and is stored apart
  // from `FontSize`, so both have to be set in a new box.
  expect(editor.zyl_getSelectionFormat()!.text).toMatchObject({ FontSize: 12, FontSizeCS: 12 })
})
