/*
 * Runs short scripts in a script engine and checks their results, the undo steps they leave and
 * the locks they respect. The large table feeds one test body, which writes the presentation to
 * bytes before the script, after it, after undo and after redo, and compares these. The other two
 * tests need the model itself: one reads the legend of a chart that a script added, the other sets
 * locks before the script runs.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { LockType } from '../../common/base/co-editing/object-lock'
import { platform } from '../../common/base/platform'
import { writePptyFile } from '../../common/binary/slide/ppty-file'
import type { CChartDrawing } from '../../common/charts/model/chart-drawing'
import { runScript } from '../../common/scripting/run-script'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import '../editor/registrations'
import { editorWithSlides } from '../editor/slides.test-model'
import { lockOf } from '../model/page-locks'

beforeAll(() => realScriptEngine())
// `AddComment` takes its times from `platform.now`, so a fixed clock makes the data of a comment
// independent of when the tests run.
beforeEach(() => {
  platform.now = () => 1_700_000_000_000
})

// Each row holds a script and the value of its last expression. The test wraps the script so that
// `talk` and `slide` are declared. The first slide starts with two drawings, so one that is added
// to it gets index 2, and a slide that is appended to the three gets index 3.
test.for([
  ['slide.GetItem(0).GetContent().GetText()', 'One\r\n'],
  ['slide.GetItem(0).GetContent().GetItem(0).AddText("!"); slide.GetItem(0).GetContent().GetText()', 'One!\r\n'],
  [
    'const first = slide.GetItem(0).GetContent().GetItem(0); first.SetHighlight("red"); first.GetItem(0).GetTextPr().GetHighlight()',
    'red',
  ],
  [
    'const added = talk.AddSlide(); added.GetItem(0).GetContent().GetItem(0).AddText("Four"); talk.GetItem(3).GetItem(0).GetContent().GetText()',
    'Four\r\n',
  ],
  [
    'const content = slide.GetItem(0).GetContent(); const added = Api.CreateParagraph(); added.AddText("Two"); [content.AddItem(added), content.AddItem(Api.CreateTable(1, 1)), content.GetText()]',
    [true, false, 'One\r\nTwo\r\n'],
  ],
  ['[slide.MoveTo(3), slide.MoveTo(2), talk.GetItem(2).GetItem(0).GetContent().GetText()]', [false, true, 'One\r\n']],
  ['[slide.AddComment(0, 0, ""), slide.AddComment(36000, 0, "why")]', [false, true]],
  [
    'const shape = Api.CreateShape("ellipse"); [slide.AddItem(shape), slide.AddItem(shape), shape.SetWrappingStyle("tight"), slide.GroupDrawings([shape, slide.GetItem(0)]), slide.GetCount()]',
    [true, false, false, null, 3],
  ],
  [
    'const [a, b] = [Api.CreateShape(), Api.CreateShape()]; slide.AddItem(a); slide.AddItem(b); [slide.GroupDrawings([a, b]).GetObjectKind(), slide.GetCount(), slide.GroupDrawings([])]',
    ['group', 3, null],
  ],
  [
    'const [a, b] = [Api.CreateShape(), Api.CreateShape()]; slide.AddItem(a); slide.AddItem(b); a.SetPlaceholder(Api.CreatePlaceholder("picture", 3)); b.SetPlaceholder(Api.CreatePlaceholder("picture")); JSON.parse(b.ToJSON()).nvSpPr.nvPr.ph.idx',
    4,
  ],
  ['[Api.CreatePlaceholder("x").GetType(), Api.CreatePlaceholder("date").GetType()]', ['body', 'date']],
  [
    'const [master] = talk.GetMasters(), theme = master.GetTheme(), schemes = [theme.GetColorScheme(), theme.GetFormatScheme(), theme.GetFontScheme()]; [Api.CreateTheme("x", master.GetLayouts()[0], ...schemes), Api.CreateTheme("x", master, ...schemes).GetObjectKind()]',
    [null, 'theme'],
  ],
  [
    'const table = Api.CreateTable(2, 2); slide.AddItem(table); const shown = slide.GetItem(2).GetTable(); const merged = shown.MergeCells([shown.GetCell(0, 0), shown.GetCell(0, 1)]); merged.SetShading("clear", 255, 0, 0); shown.SetShading("nil"); merged.SetShading("other"); merged.GetObjectKind()',
    'tableCell',
  ],
  [
    '[talk.InsertEquation("a/b", "mathml"), talk.GetCurrentSlide().GetCount(), talk.InsertEquation("a/b", "other"), talk.GetCurrentSlide().GetCount()]',
    [false, 2, true, 3],
  ],
  [
    'const art = Api.CreateTextArt(null, "Art", "textArchUp", null, null, 0, 0, 0, 0, 0); slide.AddItem(art); const place = JSON.parse(art.ToJSON()).spPr.xfrm.off; [place.x, place.y]',
    [0, 0],
  ],
  [
    'const copy = slide.Copy(); talk.AddItem(copy, 0); talk.GetItem(1).Remove(); [talk.GetCount(), talk.GetItem(0).GetItem(0).GetContent().GetText()]',
    [3, 'One\r\n'],
  ],
  [
    'const [read] = Api.FromJSON(slide.ToJSON()); talk.AddItem(read); talk.GetItem(3).GetItem(0).GetContent().GetText()',
    'One\r\n',
  ],
  [
    'const chart = Api.CreateChart({ type: "line", values: [[1, 2]] }); slide.AddItem(chart); chart.SetLegendPosition("left")',
    true,
  ],
] as const)('a script returns its result, and undo reverts its changes: %s', async ([code, expected]) => {
  const editor = await editorWithSlides(['One', 'text'], ['Two', ''], ['Three', ''])
  const { presentation } = editor
  const before = writePptyFile(presentation)
  // The braces form a block whose completion value is that of its last expression statement, and
  // this becomes `run.value`.
  const run = await runScript(editor, `{ const talk = Api.GetPresentation(), slide = talk.GetItem(0); ${code} }`)
  expect(run.error).toBeUndefined()
  expect(run.value).toEqual(expected)
  // Scripts that only read leave no undo step, so there is nothing to compare for them.
  if (!editor.history.canUndo()) return
  const after = writePptyFile(presentation)
  // A single undo must restore the bytes from before the script, so all changes of one script have
  // to form one step.
  editor.zyl_undo()
  expect(writePptyFile(presentation)).toEqual(before)
  editor.zyl_redo()
  expect(writePptyFile(presentation)).toEqual(after)
})

test('a chart that a script adds to a slide has a legend with large text', async () => {
  const editor = await editorWithSlides(['One', ''])
  const code = 'Api.GetPresentation().GetItem(0).AddItem(Api.CreateChart({ type: "line", values: [[1, 2], [3, 4]] }))'
  expect(await runScript(editor, code)).toMatchObject({ value: true })
  // Drawings are listed from back to front, so the one added last is at the end.
  const chart = editor.presentation.slides[0]!.drawings.at(-1) as CChartDrawing
  expect(chart.chart?.props.legend?.props.txPr?.ParaPr?.DefaultRunPr?.FontSize).toBe(14)
})

test('scripts cannot change slides and drawings that another user has locked', async () => {
  const editor = await editorWithSlides(['One', ''], ['Two', ''])
  const [one, two] = editor.presentation.slides
  // The lock is on the page here, and on a single drawing of the second slide below.
  lockOf(one!, 'page').acquire(LockType.Other, 'Ann')
  two!.drawings[0]!.lock = 'other'
  // The page lock makes `Remove` and `MoveTo` return false. The drawing lock makes `Remove` return
  // false and `AddText` null. The last call returns true, because a lock on a drawing does not
  // stop its slide from being removed.
  const code = `{
    const [one, two] = [0, 1].map(place => Api.GetPresentation().GetItem(place)), held = two.GetItem(0)
    const refused = [one.Remove(), one.MoveTo(1), held.Remove(), held.GetContent().GetItem(0).AddText('x')]
    refused.concat(two.Remove())
  }`
  expect((await runScript(editor, code)).value).toEqual([false, false, false, null, true])
})
