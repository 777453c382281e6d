/*
 * Runs short scripts in an editor built from a one-line notation and checks their results, the
 * file written from the document and the undo history. The helper run gives each script the names
 * text and first and turns an error into a string, so values and errors are compared alike. Files
 * written before and after a script show that undo and redo restore more than the plain text. A
 * long table covers short scripts; the tests after it need more setup, such as locks, tracked
 * changes, selections, notes or a controlled clock.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { LockType } from '../../common/base/co-editing/object-lock'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { platform } from '../../common/base/platform'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { runScript } from '../../common/scripting/run-script'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { CBlockContentControl } from '../controls/block-control'
import { CContentControlSettings, ControlLock } from '../controls/control-settings'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { selectOnly } from '../drawings/drawing-selection'
import { moveCursorToPlace } from '../document/field-edits'
import { drawingsOf } from '../drawings/drawings-manager'
import { holderFor } from '../drawings/insert-drawing'
import { addItem } from '../text/run/run-content'
import type { WordEditor } from '../editor/word-editor'
import { editorWith } from '../editor/word-editor.test-model'
import { getSelectedText } from '../blocks/text-queries'
import { BreakKind, RunElementKind } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { setListRef } from '../text/paragraph/paragraph-setters'
import { getText } from '../text/paragraph/paragraph-text'
import { CParagraphProps } from '../text/props/paragraph-props'
import { CRunBreak } from '../text/run/simple-elements'
import { styleFields } from '../text/styles/style-changes'

beforeAll(() => realScriptEngine())
beforeEach(() => {
  platform.now = () => 1_700_000_000_000
})
// Two tests replace platform.elapsed, and without this the later ones would keep their stopped or
// racing clock. platform.now is assigned and not spied on, so it isn't restored here but set again
// before each test.
afterEach(() => vi.restoreAllMocks())

/**
 * Returns the value of the last expression in the code, or "! " and the message if the script
 * fails, such as "! no" for an error with the message "no". The code stands in a block, so a
 * second script in the same editor can declare text and first again. Both are fetched anew in each
 * run, so first is whatever item is at the top by then.
 */
async function run(editor: WordEditor, code: string): Promise<unknown> {
  const { value, error } = await runScript(
    editor,
    `{ const text = Api.GetDocument(), first = text.GetItem(0); ${code} }`,
  )
  return error ? `! ${error.message}` : value
}

// The script adds two paragraphs with bold text, and these changes must form one undo step.
// AddItem without a place adds at the end, behind the selected "e", so the selection has to stay
// as it was.
test('one undo reverts all text that a script has written', async () => {
  const editor = editorWith('on[e]|')
  const before = writeDocyFile(editor.document)
  const selection = editor.document.getSelectionState()
  const written = await run(
    editor,
    `for (const word of ['two', 'three']) {
      const paragraph = Api.CreateParagraph()
      paragraph.AddText(word).GetTextPr().SetBold(true)
      text.AddItem(paragraph)
    }
    text.GetText()`,
  )
  expect(written).toBe('one\r\ntwo\r\nthree\r\n')
  expect(editor.document.getSelectionState()).toEqual(selection)
  const after = writeDocyFile(editor.document)
  editor.zyl_undo()
  expect(writeDocyFile(editor.document)).toEqual(before)
  editor.zyl_redo()
  expect(writeDocyFile(editor.document)).toEqual(after)
})

// In both cases AddText("x") comes before the failure, so there is a change to take back.
// Otherwise the test would pass even if nothing were reverted.
test.for([
  ['an error', 'first.AddText("x"); throw new Error("no")', '! no'],
  ['a call of a missing function', 'first.AddText("x"); first.Nothing()', '! not a function'],
] as const)('%s reverts all changes of a script', async ([, code, message]) => {
  const editor = editorWith('one|')
  expect(await run(editor, code)).toBe(message)
  expect(editor.document.content[0]?.isEmpty()).toBe(false)
  expect(await run(editor, 'text.GetText()')).toBe('one\r\n')
  // The reverted changes must not stay behind as an undo step, or the user's next undo would have
  // no visible effect.
  expect(editor.history.canUndo()).toBe(false)
})

// Each row has the text, the script and its result. In the text, | is the cursor, [ ] the
// selection and ¶ a paragraph boundary. Positions in a range count from 0, and the end is not
// included. The slash in "ab/cd" takes a position but has no text: a is 0, b 1, the slash 2, c 3
// and d 4. So 1 to 4 gives "bc", and 2 to 3 gives nothing. From 7 to 2 is read as 2 to 7. The end
// of a paragraph takes a position too, so 1 to 6 in "one¶two" gives "ne\r\ntw".
test.for([
  // Ranges
  ['ab/cd|', 'first.GetRange(0, 5).GetText()', 'abcd'],
  ['ab/cd|', 'first.GetRange(2, 3).GetText()', ''],
  ['ab/cd|', 'first.GetRange(7, 2).GetText()', 'cd'],
  ['ab/cd|', 'first.GetRange(1, 4).GetText()', 'bc'],
  ['one|¶two', 'text.GetRange(1, 6).GetText()', 'ne\r\ntw'],
  [
    'one|',
    'const range = first.GetRange(1, 2); [range.AddText(""), range.AddText("x"), range.AddText("y", "before"), first.GetText(), range.GetText()]',
    [false, true, true, 'oynxe\r\n', 'ynx'],
  ],
  ['one|', 'const range = first.GetRange(1, 1); range.AddText("x"); range.SetColor(255, 0, 0); range.GetText()', 'x'],
  ['|', 'const range = first.GetRange(); range.AddText("x"); range.AddText("y"); range.GetText()', 'xy'],
  ['one|', 'first.GetRange(0, 2).AddHyperlink("example.com/a%20b", "tip").GetLink()', 'http://example.com/a b'],
  ['one|¶two', 'text.GetRange(1, 6).AddHyperlink("example.com")', null],
  ['one|', 'first.GetRange(0, 2).AddHyperlink("no address")', null],
  [
    'one|',
    '[first.GetRange(0, 1).SetVertAlign("higher"), first.GetRange(0, 2).SetVertAlign("subscript") !== null, first.GetCount()]',
    [null, true, 2],
  ],
  ['one|', 'first.GetRange(1, 2).SetColor(300, 0, 0); first.GetItem(1).GetTextPr().GetColor()', [255, 0, 0]],
  ['one|', 'first.GetRange(1, 2).ToJSON().length > 10 && first.GetRange(1, 1).ToJSON()', ''],
  // Text and paragraph properties
  [
    'one|',
    'const look = first.GetItem(0).GetTextPr(); look.SetHighlight("none of these"); [look.GetHighlight(), look.SetHighlight("darkRed").GetHighlight()]',
    ['none', 'darkRed'],
  ],
  [
    'one|',
    'const look = first.GetParaPr(); [look.SetTabs([1, 2], ["left"]), look.SetTabs([720, 1440], ["left", "center"]), look.SetIndentLeft(720).GetIndentLeft(), look.GetAlignment()]',
    [false, true, 720, null],
  ],
  [
    'one|',
    'const look = first.GetParaPr(); [look.SetAlignment("center").GetAlignment(), look.SetSpaceBefore(240).GetSpaceBefore(), look.SetKeepNext(true).GetKeepNext(), look.SetPageBreakBefore("x").GetPageBreakBefore()]',
    ['center', 240, true, null],
  ],
  [
    'one|',
    'const look = first.GetTextPr().SetFontFamily("Arial").SetFontSize(12.5).SetFontSize(-1).SetColor(0, 0, 0, true); [look.GetFontFamily(), look.GetFontSize(), look.GetItalic(), look.GetColor()]',
    ['Arial', 12.5, null, 'auto'],
  ],
  [
    'one|',
    'const level = text.CreateList("•"); const done = [level.SetTemplateType("1)"), level.SetTemplateType("x"), level.SetCustomType("x", "", "left"), level.SetCustomType("decimalZero", "%1.", "right"), level.GetLevel(9)]; first.SetListLevel(level); done.concat(first.GetText(), first.SetListLevel(null), first.GetText())',
    [true, false, false, true, null, '01.one\r\n', true, 'one\r\n'],
  ],
  // Paragraphs
  [
    'one|',
    'first.InsertParagraph("two", "elsewhere"); first.InsertParagraph("zero", "before", true).GetText() + text.GetText()',
    'zero\r\nzero\r\none\r\ntwo\r\n',
  ],
  ['one|', '[first.InsertParagraph(5), first.InsertParagraph(first)]', [null, null]],
  [
    'one|',
    'const added = first.AddComment("why", "Ann"); [added.GetObjectKind(), text.GetCommentsReport().Ann[0].QuoteText, added.Remove(), text.GetCommentsReport()]',
    ['comment', 'one\r\n', true, {}],
  ],
  ['one|', '[first.AddComment(""), Api.CreateParagraph().AddComment("x")]', [null, null]],
  [
    'one|',
    '[text.GetItem(5), first.GetObjectKind(), first.Remove(), text.GetText()]',
    [null, 'paragraph', true, '\r\n'],
  ],
  // Captions and references
  ['one|', 'first.AddCaption("", "  "); text.GetText()', 'one\r\nTable 1\r\n'],
  ['one|', 'first.AddCaption("of it", "Figure", false, "Roman", true); text.GetText()', 'Figure I of it\r\none\r\n'],
  ['one|', 'first.AddCaption("x", "Table", false, "", false, 9); text.GetItem(1).GetText()', 'Table 1 x\r\n'],
  ['one|', 'text.GetHeader(0).GetItem(0).AddCaption()', false],
  ['one|¶two', 'first.AddNumberedCrossRef("paraNum", text.GetItem(1))', false],
  ['one|¶two', 'first.AddHeadingCrossRef("text", text.GetItem(1))', false],
  [
    'one|¶two',
    'text.GetItem(1).SetStyle("heading 1"); [first.AddHeadingCrossRef("text", text.GetItem(1)), first.GetText()]',
    [true, 'onetwo\r\n'],
  ],
  [
    'one|¶two',
    'text.GetItem(1).SetListLevel(text.CreateList("1.")); [first.AddNumberedCrossRef("paraNum", text.GetItem(1)), first.GetText()]',
    [true, 'one1\r\n'],
  ],
  [
    'one|¶two',
    'text.GetItem(1).SetListLevel(text.CreateList("•")); first.AddNumberedCrossRef("paraNum", text.GetItem(1))',
    false,
  ],
  [
    'one|¶two',
    'text.GetItem(1).AddCaption("", "Table"); [first.AddCaptionCrossRef("Table", "captionText", text.GetItem(2)), first.AddCaptionCrossRef("Table", "labelNumber", text.GetItem(2)), first.GetText()]',
    [false, true, 'oneTable 1\r\n'],
  ],
  ['one|', 'first.AddBookmarkCrossRef("text", "_Ref1")', false],
  // Documents
  ['one|', 'for (let i = 0; i < 99; i++) text.AddItem(first.Copy()); text.GetStatistics().PageCount > 1', true],
  ['one|', 'text.AddItem(Api.CreateDocumentCopy().GetItem(0).Copy())', false],
  [
    'one One|',
    '[text.SearchAndReplace({ searchString: "one", replaceString: "a\\tb" }), text.GetText({ TabSymbol: "<tab>" })]',
    [true, 'a<tab>b One\r\n'],
  ],
  [
    'one One|',
    '[text.SearchAndReplace({ searchString: "one", replaceString: "x", matchCase: false }), text.GetText()]',
    [true, 'x x\r\n'],
  ],
  ['one|', 'text.SearchAndReplace({ searchString: "two", replaceString: "x" })', false],
  ['one|', '[text.InsertContent([first]), text.GetText()]', [true, 'one\r\n']],
  [
    'one|',
    'const copy = Api.CreateDocumentCopy(); copy.GetItem(0).SetStyle("heading 1"); const added = Api.CreateParagraph(); added.AddText("X"); [text.InsertContent([added, copy.GetItem(0)]), text.GetText(), Object.values(JSON.parse(text.GetItem(1).ToJSON()).styleNames).includes("heading 1")]',
    [true, 'oneX\r\none\r\n\r\n', true],
  ],
  [
    'one two|',
    'const shape = Api.CreateShape(); shape.GetContent().GetItem(0).AddText("a b c"); first.AddItem(shape); text.GetHeader(0).GetItem(0).AddText("d"); text.GetStatistics().WordsCount',
    5,
  ],
  [
    'on[e]|¶two',
    'const added = Api.CreateParagraph(); added.AddText("X"); [text.InsertContent([added]), text.GetText()]',
    [true, 'onX\r\n\r\ntwo\r\n'],
  ],
  [
    'on[e]|',
    'const added = Api.CreateParagraph(); added.AddText("X"); [text.InsertContent([added], true), text.GetText()]',
    [true, 'onX\r\n'],
  ],
  ['one|', '[text.InsertWatermark(), text.GetHeader(0).GetItem(0).GetCount()]', [true, 3]],
  [
    'one|',
    'const given = text.GetCustomProperties(); [given.Add("a", 3), given.Add("b", 3.5), given.Add("c", new Date(NaN)), given.Add("a", true), given.Get("a"), given.Get("b")]',
    [true, true, false, true, true, 3.5],
  ],
  [
    'one two|',
    'text.GetStatistics()',
    { PageCount: 1, WordsCount: 2, ParagraphCount: 1, SymbolsCount: 6, SymbolsWSCount: 7 },
  ],
  [
    'one|',
    'const copy = Api.CreateDocumentCopy(); copy.GetItem(0).AddText("!"); [copy.GetText(), text.GetText()]',
    ['one!\r\n', 'one\r\n'],
  ],
  [
    'one|',
    '[text.InsertEquation("a/b"), text.InsertEquation("\\\\frac{c}{d}", "other"), first.GetText()]',
    [true, true, 'onea/b c/d\r\n'],
  ],
  [
    'one|',
    'let said = ""; text.Visit({ Run: run => run.GetText() === "two", Text: text => { said += text } }); said',
    'one',
  ],
  [
    'one|',
    'text.SearchAndReplace({ searchString: "one", replaceString: "a\\vb\\fc" }); const said = []; text.Visit({ Text: text => { said.push(text) } }); said.join("|")',
    'a\nb|c',
  ],
  ['one|', 'Api.FromJSON(first.ToJSON()).map(item => item.GetText())', ['one\r\n']],
  [
    'one|',
    'const content = Api.CreateShape().GetContent(); const added = Api.CreateParagraph(); added.AddText("x"); [content.AddItem(added, 0), content.AddItem(Api.CreateDocumentCopy().GetItem(0)), content.GetText()]',
    [true, false, 'x\r\n\r\n'],
  ],
  [
    'one|',
    'const table = Api.CreateTable(1, 1); const content = table.GetCell(0, 0).GetContent(); content.GetItem(0).AddText("x"); content.GetItem(0).SetStyle("heading 1"); const json = content.ToJSON(); [Api.FromJSON(json).map(item => item.GetText()), Object.values(JSON.parse(json).styleNames).includes("heading 1")]',
    [['x\r\n'], true],
  ],
  // Tables
  [
    'one|',
    'const table = Api.CreateTable(2, 2); text.AddItem(table, 0); table.GetCell(1, 1).GetContent().GetItem(0).AddText("x"); const merged = table.MergeCells([table.GetCell(1, 1), table.GetCell(0, 1)]); [merged.GetContent().GetText(), table.GetItem(1).Search("x").length, table.SplitCell(merged, 0, 2), table.SplitCell(merged, 1, 2) !== null, table.SetAlignment("up"), table.SetAlignment("center")]',
    ['x\r\n', 1, null, true, false, true],
  ],
  [
    'one|',
    'const table = Api.CreateTable(2, 2); text.AddItem(table); [table.GetCell(0, 0).SetBackgroundColor(-1, 0, 0), table.GetCell(0, 0).SetBackgroundColor(255, 0, 0, true), table.AddItem(), table.GetCount(), text.GetCount()]',
    [false, true, true, 3, 3],
  ],
  [
    'one|',
    'const table = Api.CreateTable(2, 2); text.AddItem(table, 0); table.MergeCells([table.GetCell(0, 0), table.GetCell(0, 1)]); table.GetCell(1, 1).GetContent().GetItem(0).AddText("1.5"); [text.ToMarkdown(), text.ToHtml(true)]',
    [
      '|  |  |\n| --- | --- |\n|  | 1.5 |\n\none',
      '<table><tr><td></td><td></td></tr><tr><td></td><td>1.5</td></tr></table><p>one</p>',
    ],
  ],
  [
    'one|',
    'const table = Api.CreateTable(2, 3); text.AddItem(table); table.GetCell(1, 0).GetContent().GetItem(0).AddText("x"); table.MergeCells([table.GetCell(1, 0), table.GetCell(2, 0)]); const row = table.GetItem(1); [row.Remove(), row.Remove(), table.GetCell(1, 0).GetContent().GetText(), table.AddItem(row), table.GetCount()]',
    [true, false, 'x\t', true, 3],
  ],
  [
    'one|',
    'const part = text.GetTableStyle("Table Grid").GetConditionalStyle("firstRow"); part.GetTextPr().SetBold(true); [part.GetType(), part.GetTextPr().GetBold(), text.GetTableStyle("Table Grid").GetConditionalStyle("x").GetTextPr().SetBold(true).GetBold()]',
    ['firstRow', true, null],
  ],
  [
    'one|',
    '[Api.CreateTable(0, 1), Api.CreateTable(1e9, 1e9), Api.CreateChart(null), Api.FromJSON("{"), Api.FromJSON(5)]',
    [null, null, null, null, null],
  ],
  [
    'one|',
    'const table = Api.CreateTable(1, 1), shape = Api.CreateShape(); [table.GetCell(0, 0).GetContent().AddItem(table), shape.GetContent().GetItem(0).AddItem(shape)]',
    [false, false],
  ],
  // A copied document has captions, references and comments of its own.
  [
    'one|¶two',
    'const copy = Api.CreateDocumentCopy(); const [a, b] = [copy.GetItem(0), copy.GetItem(1)]; [a.AddCaption("!", "Table"), a.AddCaptionCrossRef("Table", "entireCaption", copy.GetItem(1)), first.AddCaptionCrossRef("Table", "entireCaption", copy.GetItem(1)), copy.GetText(), b.AddComment("why", "Ann").GetObjectKind(), copy.GetCommentsReport().Ann.length, text.GetText(), text.GetCommentsReport()]',
    [true, true, false, 'oneTable 1!\r\nTable 1!\r\ntwo\r\n', 'comment', 1, 'one\r\ntwo\r\n', {}],
  ],
  // Drawings
  [
    'one|',
    'const shape = Api.CreateShape(); shape.SetWrappingStyle("square"); first.AddItem(shape); JSON.parse(first.ToJSON()).content.flatMap(run => run.content).find(({ type }) => type === "paraDrawing").drawingType',
    'anchor',
  ],
  [
    'one|',
    'first.AddItem(Api.CreateShape()); const { docPr, effectExtent, positionH, positionV, simplePos } = JSON.parse(first.ToJSON()).content.flatMap(run => run.content).find(({ type }) => type === "paraDrawing"); [docPr, effectExtent, positionH, positionV, simplePos, JSON.parse(text.ToJSON(false, false, false, true)).sectPr.type]',
    [
      {},
      { l: 0, t: 0, r: 0, b: 0 },
      { posOffset: 0, percent: false },
      { posOffset: 0, percent: false },
      { use: false, x: 0, y: 0 },
      'nextPage',
    ],
  ],
  [
    'one|',
    'const shape = Api.CreateShape(); [first.AddItem(shape), first.AddItem(shape), shape.SetWrappingStyle("tight"), shape.SetWrappingStyle("loose"), shape.AddBreak(2, "after"), shape.AddBreak(0, "before"), shape.GetObjectKind()]',
    [true, false, true, false, false, true, 'shape'],
  ],
  [
    'one|',
    'const shape = Api.CreateShape("rect", 36000, 72000, Api.CreateSolidFill(1, 2, 3)); shape.GetContent().GetItem(0).AddText("in"); first.AddItem(shape); [shape.SetLock("noMove", true), shape.GetLock("noMove"), shape.GetLock("x"), shape.GetContent().GetText(), shape.Remove(), first.GetText()]',
    [true, true, null, 'in\r\n', true, 'one\r\n'],
  ],
  [
    'one|',
    'const chart = Api.CreateChart({ type: "pie", values: [[1, 2]], categories: ["a", "b"] }); first.AddItem(chart); [chart.SetLegendPosition("none"), chart.SetLegendPosition("left"), chart.SetLegendPosition("away")]',
    [true, true, false],
  ],
  [
    'one|',
    'const art = Api.CreateTextArt(Api.CreateTextPr().SetBold(true), "Art", "textArchUp"); first.AddItem(art); art.GetContent().GetText()',
    'Art\r\n',
  ],
  ['one|', 'Api.CreatePicture("https://example.com/?secret", 1, 1)', null],
  [
    'one|',
    `const image = Api.CreatePicture('data:image/png;base64,AAAAAAAA', 360000, 360000); [first.AddItem(image), image.GetObjectKind(), image.SetFill(1), image.SetStroke(Api.CreateStroke(1, Api.CreateSolidFill(1, 2, 3)))]`,
    [true, 'image', false, true],
  ],
  [
    'one|',
    'const shape = Api.CreateShape(); first.AddItem(shape); const inner = shape.GetContent().GetItem(0); inner.AddText("in"); [inner.AddCaption(), inner.GetParaPr().SetBullet(Api.CreateNumbering("ArabicPeriod", 3)).GetBullet().GetObjectKind()]',
    [false, 'bullet'],
  ],
  [
    'one|',
    'const [a, b] = [Api.CreateShape(), Api.CreateShape("ellipse")]; first.AddItem(a); [text.ReplaceDrawing(a, b, true), text.ReplaceDrawing(b, a)]',
    [true, false],
  ],
] as const)(
  'in the text "%s", a script returns its result and can be undone: %s',
  async ([notation, code, expected]) => {
    const editor = editorWith(notation)
    const before = writeDocyFile(editor.document)
    // Refused arguments show in the result, for example as null or false, but a setter for text
    // properties returns its object unchanged. SetFontSize(-1) therefore leaves 12.5, because the
    // size is read as undefined and isn't applied. SetColor(0, 0, 0, true) is read as null, which
    // does count as a value, so the colour becomes "auto".
    expect(await run(editor, code)).toEqual(expected)
    const after = writeDocyFile(editor.document)
    // A script that changes nothing may leave no undo step, and then there is nothing to revert.
    // Otherwise one undo has to take back everything the script did, however many calls it made,
    // and one redo has to restore it.
    if (editor.history.canUndo()) {
      editor.zyl_undo()
      expect(writeDocyFile(editor.document)).toEqual(before)
      editor.zyl_redo()
    }
    expect(writeDocyFile(editor.document)).toEqual(after)
  },
)

test('scripts and searches replace text with tabs, all kinds of breaks and no-break hyphens', async () => {
  // Lists the elements of the first paragraph as code points or, for elements without one, as
  // kinds. A break is put in an array, so that its break kind can't be mistaken for an element
  // kind or a code point with the same number.
  const written = () =>
    [...runsOf(editor.document.paragraphs[0]!)]
      .flatMap(({ elements }) => elements)
      .map(element => (element instanceof CRunBreak ? [element.breakKind] : (element.codePoint ?? element.kind)))
  const editor = editorWith('one|')
  // String.raw keeps the backslashes, so they are turned into characters by the script's own
  // string. In order, they give a tab, a line break, a page break, a column break and a no-break
  // hyphen.
  await run(editor, String.raw`text.SearchAndReplace({ searchString: "one", replaceString: "\t\v\f\u000E\u001E" })`)
  const byScript = written()
  // Brings back the word "one", which the second replacement has to find.
  editor.zyl_undo()
  // The search has codes of its own for the same five items. They are in the same order, so both
  // ways must give equal elements.
  editor.zyl_replaceText({ text: 'one' }, '^t^l^m^n^~', true)
  const breaks = [BreakKind.Line, BreakKind.Page, BreakKind.Column].map(kind => [kind])
  // The paragraph end is an element too and has to stay behind the replaced text. 0x2011 is the
  // code point of the no-break hyphen.
  const expected = [RunElementKind.Tab, ...breaks, 0x2011, RunElementKind.ParagraphEnd]
  expect([byScript, written()]).toEqual([expected, expected])
})

// The comment is added to the copy and removed from it again, and true is the result of Remove.
// The history that is checked is that of the editor, which must stay empty.
test('changes of a copied document leave no undo step', async () => {
  const editor = editorWith('one|')
  const code = 'Api.CreateDocumentCopy().GetItem(0).AddComment("why", "Ann").Remove()'
  expect([await run(editor, code), editor.history.canUndo()]).toEqual([true, false])
})

test('a selected drawing that a script removes with its paragraph is no longer listed', async () => {
  const editor = editorWith('one|¶two')
  await run(editor, 'first.AddItem(Api.CreateShape())')
  const [holder] = allDrawings(editor.document)
  selectOnly(drawingsOf(editor.document)!, graphicOf(holder!)!)
  // The function count asks for the list again on each call. The first number has to be taken
  // before first.Remove(), and the second shows that the removed shape is no longer selected.
  const code = 'const count = () => text.GetSelectedDrawings().length; const before = count(); first.Remove()'
  expect(await run(editor, `${code}; [before, count()]`)).toEqual([1, 0])
})

test('table rows that a script adds or removes are tracked changes', async () => {
  const editor = editorWith('one|')
  // The table has one column and three rows, with "x" in the first row. It is made before tracking
  // is switched on, so it isn't a tracked change itself and stays when all changes are rejected.
  await run(
    editor,
    'text.AddItem(Api.CreateTable(1, 3), 0); text.GetItem(0).GetCell(0, 0).GetContent().GetItem(0).AddText("x")',
  )
  editor.zyl_SetTrackRevisions(true)
  const changed =
    'const table = text.GetItem(0); table.GetItem(0).Remove(); table.AddItem(null, 1); Object.values(text.GetReviewReport()).flat().map(({ Type }) => Type)'
  expect(await run(editor, changed)).toEqual(['RowsRem', 'RowsAdd'])
  // Rejecting takes out the added row and keeps the removed one, so there are three rows and "x"
  // is in the first cell.
  editor.zyl_RejectAllChanges()
  expect(
    await run(editor, 'const table = text.GetItem(0); [table.GetCount(), table.GetCell(0, 0).GetContent().GetText()]'),
  ).toEqual([3, 'x\r\n'])
})

test('references to bookmarks and notes show their text or number', async () => {
  const editor = editorWith('o[n]e|¶two')
  // The bookmark covers the selected "n", which is the text that a reference to it must show.
  editor.zyl_addBookmark('here')
  editor.zyl_addFootnote()
  // After a footnote is added, typing goes into the note. Selecting the empty range at the start
  // of the paragraph brings the cursor back to the text, so the endnote is added there.
  await run(editor, 'first.GetRange(0, 0).Select()')
  editor.zyl_addEndnote()
  const code = `
    const last = text.GetItem(1), [[footnote], [endnote]] = [text.GetFootnotes(), text.GetEndnotes()]
    const done = [
      last.AddBookmarkCrossRef('text', 'here'),
      last.AddBookmarkCrossRef('text', 'there'),
      last.AddFootnoteCrossRef('footnoteNum', footnote.GetItem(0)),
      last.AddFootnoteCrossRef('footnoteNum', endnote.GetItem(0)),
      last.AddEndnoteCrossRef('endnoteNum', endnote.GetItem(0)),
    ]
    done.concat(last.GetText())`
  // No bookmark is called "there", and an endnote can't be the target of a footnote reference, so
  // these two calls are refused and add no text. The other three append to "two": "n" from the
  // bookmark, "1" for the footnote and "i" for the endnote.
  expect(await run(editor, code)).toEqual([true, false, true, false, true, 'twon1i\r\n'])
})

test('custom properties that a script adds are stored in the file', async () => {
  const editor = editorWith('one|')
  const noted = await run(editor, 'text.GetCustomProperties().Add("a", "b")')
  // Read by a second script and from a copy of the document, so the property has to be kept with
  // the document and go along when it is copied.
  const read = await run(editor, 'Api.CreateDocumentCopy().GetCustomProperties().Get("a")')
  expect([noted, read]).toEqual([true, 'b'])
})

test('with restricted editing, a script runs only if its changes are discarded', async () => {
  const editor = editorWith('one|')
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyComments)
  const code = 'Api.GetDocument().GetItem(0).AddText("!"); Api.GetDocument().GetText()'
  expect((await runScript(editor, code)).error).toBeDefined()
  // The script sees its own change while it runs. The result has a single "!", so the refused run
  // before it has written nothing. Afterwards the change is gone from the document.
  expect((await runScript(editor, code, { withoutEdit: true })).value).toBe('one!\r\n')
  expect(getText(editor.document.paragraphs[0]!)).toBe('one\r\n')
})

test('a script changes no text that another user is editing or that a control protects', async () => {
  const editor = editorWith('one|¶two¶three')
  const [first, second] = editor.document.paragraphs
  first!.lock.acquire(LockType.Other, 'Ann')
  const settings = new CContentControlSettings({ lock: ControlLock.ContentLocked }).share()
  // The script meets the control, not the paragraph, as item 1 of the text. The paragraph is item
  // 0 of the control, so the script reaches it through held.
  second!.controls = [new CBlockContentControl(settings)]
  // A refused AddText returns null and a refused Remove returns false. SetBold returns its object
  // in either case, so the refusal shows only in GetBold: the owner returns false, the properties
  // stay as they were, and the unset value is read as null.
  expect(
    await run(
      editor,
      `const held = text.GetItem(1), inner = held.GetItem(0)
      const refused = [first.AddText('x'), inner.AddText('x'), inner.Remove(), first.GetTextPr().SetBold(true).GetBold()]
      refused.concat(held.GetObjectKind(), text.GetText())`,
    ),
  ).toEqual([null, null, false, null, 'blockContentControl', 'one\r\ntwo\r\nthree\r\n'])
  expect(editor.history.canUndo()).toBe(false)
})

test('text that a script selects stays selected', async () => {
  const editor = editorWith('one| two')
  // The space is at position 3, so 4 to 7 covers "two". Select is the exception to the rule that a
  // script leaves the selection alone: the cursor after "one" must not come back when the script
  // ends.
  expect(await run(editor, 'first.GetRange(4, 7).Select()')).toBe(true)
  expect(getSelectedText(editor.document)).toBe('two')
})

test.each([
  ['a table with many cells', 'Api.CreateTable(2, 200)'],
  ['the layout of many pages', 'first.AddText("\\n".repeat(9000))'],
  ['the replacement of many words', 'text.SearchAndReplace({ searchString: "a", replaceString: "b" })'],
])('%s stops when the script runs out of time, and is undone', async (_, code) => {
  const editor = editorWith(`${'a '.repeat(200)}|`)
  const before = writeDocyFile(editor.document)
  // Time passes by readings of the clock and not by the speed of the machine, so a fast machine
  // can't finish the script within the limit.
  let time = 0
  // Each reading of the clock moves it on by 100 ms.
  vi.spyOn(platform, 'elapsed').mockImplementation(() => (time += 100))
  // AddText("new") makes a change before the time runs out, so there is something to undo. The
  // file must then have neither this word nor a part of the work that was interrupted.
  expect(await run(editor, `first.AddText("new"); ${code}; first.AddText("end")`)).toBe('! interrupted')
  expect(writeDocyFile(editor.document)).toEqual(before)
})

test('a script that nests too many tables is undone, and the user can still type', async () => {
  const editor = editorWith('one|')
  const before = writeDocyFile(editor.document)
  // The clock is stopped, so that a slow machine doesn't end the script before its tables are too deep.
  vi.spyOn(platform, 'elapsed').mockReturnValue(0)
  // Each turn puts a table into the only cell of the one before, so the depth grows by one, up to
  // 600 if nothing stops it. Place 0 puts the table before the paragraph that the cell already
  // has.
  const nest = `let place = text
    for (let count = 0; count < 600; count++) {
      const table = Api.CreateTable(1, 1)
      place.AddItem(table, 0)
      place = table.GetCell(0, 0).GetContent()
    }`
  expect(await run(editor, nest)).toBe('! stack overflow')
  expect(writeDocyFile(editor.document)).toEqual(before)
  // Typing goes on after "one", where the cursor was, so neither the text nor the cursor may
  // suffer from the overflow.
  editor.zyl_enterText('!')
  expect(await run(editor, 'text.GetText()')).toBe('one!\r\n')
})

test('a script removes a paragraph from the list of its style', async () => {
  const editor = editorWith('one|')
  editor.zyl_setParagraphStyle('Heading 1')
  const [paragraph] = editor.document.paragraphs
  const list = await run(editor, 'const list = text.CreateList("1."); first.SetListLevel(list); first.GetText()')
  // Gives the style the list reference of the paragraph. This has to come before the paragraph's
  // own reference is cleared, because it is read from there.
  styleFields.ParaPr.set(
    editor.document.styles.get(paragraph!.pr.PStyle)!,
    new CParagraphProps({ NumPr: paragraph!.pr.NumPr }),
  )
  // From here on, the paragraph is in the list only through its style. SetListLevel(null) finds no
  // reference of the paragraph to remove and must keep the style's list from applying, so that
  // "1." is gone.
  setListRef(paragraph!, undefined)
  expect([list, await run(editor, 'first.SetListLevel(null); first.GetText()')]).toEqual(['1.one\r\n', 'one\r\n'])
})

test('a copied paragraph has notes of its own, and none in a header', async () => {
  const editor = editorWith('one|')
  editor.zyl_addFootnote()
  editor.zyl_enterText('note')
  // Copies the note in three ways: with the paragraph into the text, with the paragraph into a
  // header, and with runs into the same paragraph. Both runs are fetched before the loop adds to
  // the paragraph, so items 1 and 2 are the original ones.
  await run(
    editor,
    `text.AddItem(first.Copy())
    text.GetHeader(0).AddItem(first.Copy())
    for (const run of [first.GetItem(1), first.GetItem(2)]) first.AddItem(run.Copy())`,
  )
  // One note is the original, one comes from the paragraph copied into the text and one from the
  // copied runs. The header adds none.
  expect(await run(editor, 'text.GetFootnotes().map(note => note.GetText().trim())')).toEqual(['note', 'note', 'note'])
  // A change in the first note must not show in the second, so a copy needs content of its own and
  // not just another reference to the same note.
  expect(
    await run(editor, 'text.GetFootnotes()[0].GetItem(0).AddText("d"); text.GetFootnotes()[1].GetText().trim()'),
  ).toBe('note')
})

test('a shape without text gets one only when a script writes into it', async () => {
  const editor = editorWith('one|')
  const { document } = editor
  // The shape is added without history, so the undo at the end takes back only what the script
  // did.
  runWithoutHistory(() => {
    const shape = createShape(
      'rect',
      { x: 0, y: 0, width: 20, height: 10 },
      { theme: document.theme, isWordShape: true },
    )
    drawingFields.deleted.set(shape, false)
    addItem([...runsOf(document.paragraphs[0]!)][0]!, 0, holderFor(shape))
  })
  // The scripts reach the shape through GetSelectedDrawings()[0], so it is selected before both of
  // them.
  const select = () => selectOnly(drawingsOf(document)!, graphicOf(allDrawings(document)[0]!)!)
  select()
  const before = writeDocyFile(document)
  const content = 'text.GetSelectedDrawings()[0].GetContent()'
  expect(await run(editor, `${content}.GetText().trim()`)).toBe('')
  // Reading must not create the missing text in the shape, or a script that only looks would
  // change the file.
  expect(writeDocyFile(document)).toEqual(before)
  select()
  // GetContent is called twice here. The second call has to find the text that was created when
  // AddText wrote through the first.
  expect(await run(editor, `${content}.GetItem(0).AddText("new"); ${content}.GetText().trim()`)).toBe('new')
  editor.zyl_undo()
  expect(writeDocyFile(document)).toEqual(before)
})

test('headers and footers that a script only reads stay as they are', async () => {
  const editor = editorWith('one|¶two¶three')
  // Puts a section break after "one" and after "two", both three letters long. This gives three
  // sections with the indexes 0 to 2.
  for (const paragraph of editor.document.paragraphs.slice(0, 2)) {
    moveCursorToPlace(editor.document, { run: [...runsOf(paragraph)][0]!, position: 3 })
    editor.zyl_addSectionBreak('nextPage')
  }
  await run(editor, 'text.GetHeader(0).GetItem(0).AddText("head")')
  const before = writeDocyFile(editor.document)
  // Gives one string for each section: the headers and footers of all three kinds, joined and
  // without white space, so that empty ones add nothing. Sections 1 and 2 have no header of their
  // own and show that of section 0.
  const read = `[0, 1, 2].flatMap(i => ['default', 'first', 'even'].map(kind => text.GetHeader(i, kind).GetText() + text.GetFooter(i, kind).GetText()).join('').replaceAll(/\\s/g, ''))`
  expect(await run(editor, read)).toEqual(['head', 'head', 'head'])
  // The script has asked for nine headers and nine footers. None may be created by that, or the
  // file would change.
  expect(writeDocyFile(editor.document)).toEqual(before)

  // GetFooter(1) is called twice, and "footed" shows that both calls write into the same footer.
  // Section 2 follows section 1 and shows it too, while section 0 stays without a footer.
  await run(editor, 'text.GetFooter(1).GetItem(0).AddText("foot"); text.GetFooter(1).GetItem(0).AddText("ed")')
  expect(await run(editor, read)).toEqual(['head', 'headfooted', 'headfooted'])
  await run(editor, 'text.InsertWatermark("draft")')
  expect(await run(editor, read)).toEqual(['head', 'headfooted', 'headfooted'])
  // The three sections share one header, so the watermark is there once and not three times.
  expect(allDrawings(editor.document)).toHaveLength(1)
  // Goes back past the section breaks to the start. Reading the header must still work then and
  // give empty text.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await run(editor, 'text.GetHeader(0).GetText().trim()')).toBe('')
})
