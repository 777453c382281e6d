/*
 * Runs scripts that add charts and shapes to a sheet, and checks what each one leaves behind.
 * Every case opens a new workbook, runs its code and compares the returned value, the reported
 * messages and the drawings. The workbook is also written out before and after the script, so that
 * a single undo has to restore the first state and a single redo the second.
 */
import { beforeAll, expect, test } from 'vitest'
import { XlsyFileWriter } from '../../common/binary/xlsy/xlsy-file-writer'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { anchorOf } from '../model/drawings/sheet-drawings'
import { runInSheet } from './scripts.test-model'

beforeAll(() => realScriptEngine())

/**
 * Returns the name, first cell and end of each drawing. The end is the last cell, or the size in mm if the drawing has
 * no last cell.
 */
function drawingsOf({ sheet }: TestScreens): readonly string[] {
  return sheet.drawings.list.map(drawing => {
    const { kind, coords } = anchorOf(drawing)
    // Scripts pass lengths with 36000 to the millimetre, while these coordinates are in mm. An
    // offset of 36000 after column 2 therefore reads "2+1". A missing offset or size counts as 0.
    const { fromCol, fromColOff = 0, fromRow, fromRowOff = 0, toCol, toRow, extX = 0, extY = 0 } = coords
    const end = kind === 0 ? `${toCol} ${toRow}` : `${Math.round(extX)}x${Math.round(extY)}`
    return `${drawing.props.nonVisual.cNvPr.name}: ${fromCol}+${fromColOff} ${fromRow}+${fromRowOff} ${end}`
  })
}

/**
 * The messages are the rest of the tuple, so a case without them expects that nothing is reported.
 */
type Case = readonly [code: string, expected: unknown, drawings: readonly string[], ...messages: string[]]

// Corners given in reverse, as 5, 6 and then 2, 3, come out in order as "2+0 3+0 5 6". A shape
// turned by 90 degrees and sized 1080000 by 36000, which is 30 by 1 mm, is anchored as 1x30, with
// its sides exchanged.
test.for<Case>([
  [
    'sheet.AddChart("Data!$A$1:$B$4", false, "line", 2, 3, 1, 9, 12).SetLegendPosition("left")',
    true,
    ['Chart 1: 3+0 1+0 9 12'],
  ],
  [
    'at("B2").SetValue("=1+1"); sheet.AddChart("A1:B4", false, "nonsense", 2, 3600000, 1800000, 2, 36000, 4, 0); sheet.AddChart("nowhere", true, "pie")',
    null,
    ['Chart 1: 2+1 4+0 100x50'],
    'ChartReferenceError',
  ],
  [
    'const shape = sheet.AddShape(Api.CreateTextPr().SetBold(true), "Hello", "star5", Api.CreateSolidFill(255, 0, 0), null, 0, 720000, 360000, 1, 2, 36000, 0); sheet.AddShape(null, "Art", "textArchUp"); [shape.GetContent().GetText(), shape.SetPosition(5, 0, 6, 72000), shape.SetWrappingStyle("tight"), shape.SetLock("noMove", true), shape.GetLock("noMove"), shape.GetLock("none")]',
    ['Hello\r\n', true, false, true, true, null],
    ['Shape 1: 5+0 6+2 20x10', 'Shape 2: 0+0 0+0 51x51'],
  ],
  [
    'sheet.AddChart("A1:B4", false, "line", 2, 5, 6, 2, 3); sheet.AddChart("A1:B4", false, "line", 2, 1, 1, 1, 1); 0',
    0,
    ['Chart 1: 2+0 3+0 5 6', 'Chart 2: 1+0 1+0 2 2'],
  ],
  [
    'const shape = sheet.AddShape(null, "", "rect"); const chart = sheet.AddChart("A1:B4", false, "pie", 2, 0, 0, 4, 4); chart.SetPosition(1, 0, 1, 0); [shape.Remove(), shape.Remove()]',
    [true, false],
    ['Chart 1: 1+0 1+0 152x89'],
  ],
  [
    'const shape = sheet.AddShape(null, "On its side", "rect", null, null, 90, 720000, 360000); shape.SetSize(1080000, 36000); sheet.AddChart("A1:B4", false, "bar", 2, 0, 0, 4, 4).SetSize(720000, 720000)',
    true,
    ['Shape 1: 0+0 0+0 1x30', 'Chart 1: 0+0 0+0 1 1'],
  ],
  [
    'const text = sheet.AddShape(null, "Hello", "rect").GetContent(); const first = text.GetItem(0); first.AddText("!"); first.SetHighlight("red"); first.GetRange(0, 2).SetColor(255, 0, 0); [text.GetText(), first.AddComment("no", "Ann"), first.AddCaption("no"), first.AddHyperlink("example.com") !== null]',
    ['Hello!\r\n', null, false, true],
    ['Shape 1: 0+0 0+0 51x51'],
  ],
  [
    'const chart = sheet.AddChart("A1:B4", false, "line", 2, 3600000, 1800000, 2, 0, 4, 0); const copy = Api.FromJSON(chart.ToJSON()); [copy.GetObjectKind(), sheet.AddItem(copy, 5, 0, 6, 36000), sheet.AddItem(copy), sheet.AddItem("chart"), Api.FromJSON("{")]',
    ['chart', true, false, false, null],
    ['Chart 1: 2+0 4+0 100x50', 'Chart 1: 5+0 6+1 100x50'],
  ],
])(
  'a script that adds drawings has the expected result, and can be undone and redone: %s',
  async ([code, expected, drawings, ...messages]) => {
    const screens = await TestScreens.open({ Data: ['Fruit|Sold', 'Apples|3', 'Pears|5', 'Plums|2'] })
    // Joined into one string, so that two states can be compared with `===`. Comparing them
    // outside `expect` keeps a failure from printing the whole workbook.
    const bytes = (): string => new XlsyFileWriter(screens.editor.workbook).write({ form: 'raw' }).join()
    const before = bytes()
    expect(await runInSheet(screens, code)).toEqual({ value: expected, error: undefined, lines: messages })
    expect(drawingsOf(screens)).toEqual(drawings)
    const after = bytes()
    // One step has to take back the whole script, even where it adds several drawings and then
    // moves or resizes them.
    screens.editor.zyl_undo()
    expect(bytes() === before).toBe(true)
    screens.editor.zyl_redo()
    expect(bytes() === after).toBe(true)
  },
)
