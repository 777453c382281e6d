/*
 * Copies from one document and pastes into another, or into another place, through the clipboard
 * of a simulated phone. The document is built from sample bytes in a fresh engine, and the pasted
 * text is compared with the copied text. Two of the tests run both with the full clipboard and
 * with the payload dropped, and they also check that a single undo brings back the exact bytes
 * from before. The clipboard belongs to the phone, which is installed once per test, so it
 * outlasts the engine resets that come with each opened document.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { installTestPhone, type TestPhone } from '../../../test/phone'
import { Random } from '../../../test/random'
import '../../engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../../engine/cell/editor/spreadsheet-editor'
import { setSelection } from '../../engine/cell/view/selection/change-selection'
import { displayedText } from '../../engine/cell/model/cells/displayed-text'
import { CellRectangle } from '../../engine/cell/model/cell-rectangle'
import { XlsyFileWriter } from '../../engine/common/binary/xlsy/xlsy-file-writer'
import { XlsyFileReader } from '../../engine/common/binary/xlsy/xlsy-file-reader'
import { plainTextOf } from '../../engine/common/clipboard/plain-text'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { platform } from '../../engine/common/base/platform'
import { readDocyFile } from '../../engine/common/binary/word/docy-file-reader'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { writeDocyFile } from '../../engine/common/binary/word/docy-file-writer'
import { selectBodyRange } from '../../engine/word/document/document-selection'
import type { BlockElement } from '../../engine/word/text/block-element'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { sampleTexts } from './sample-files/texts'
import { sampleWorkbooks } from './sample-files/workbooks'

let phone: TestPhone

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  phone = installTestPhone()
})

/**
 * Starts the engine afresh, as loading a page would. The clock stands still, so that the time
 * cannot make two written files differ.
 */
function newPage(): void {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_800_000_000_000
}

async function openText(name: string): Promise<WordEditor> {
  newPage()
  const bytes = sampleTexts[name]!()
  // Producing the sample bytes may itself use the engine, so the engine is reset again before the
  // bytes are read.
  newPage()
  const editor = new WordEditor()
  editor.document = editor.createDocument()
  objectRegistry.whileLoading(() => readDocyFile(bytes, editor.document))
  await editor.documentOpened()
  return editor
}

/**
 * Any run of whitespace becomes one space, so that texts can be compared regardless of how
 * paragraphs and table cells are separated.
 */
const textOf = (content: readonly BlockElement[]): string => plainTextOf(content).replace(/\s+/g, ' ').trim()

test.each([
  ['payload', false],
  ['HTML', true],
])('pastes a part of a contract into a letter from the %s on the clipboard', async (_, isHtmlOnly) => {
  // The fixed seed gives the same ranges in every run, so a failure can be repeated.
  const random = new Random(7)
  for (let round = 0; round < 6; round++) {
    const source = await openText('contract')
    // The last three blocks are kept free, because `last` can lie up to three blocks further on.
    // With 10 blocks, `first` is at most 6 and `last` at most 9.
    const first = random.below(source.document.content.length - 3)
    const last = first + random.below(4)
    selectBodyRange(source.document, first, last)
    const copied = textOf(source.document.content.slice(first, last + 1))
    await source.zyl_Copy()
    if (isHtmlOnly) phone.dropPayload()

    const target = await openText('letter')
    const before = Buffer.from(writeDocyFile(target.document))
    await target.zyl_Paste()
    expect(textOf(target.document.content)).toContain(copied)
    target.zyl_undo()
    // The paste has to be one step in the history: after one undo, nothing may be left to undo.
    expect(target.history.canUndo()).toBe(false)
    expect(Buffer.from(writeDocyFile(target.document)).equals(before)).toBe(true)
  }
})

async function openWorkbook(name: string): Promise<SpreadsheetEditor> {
  newPage()
  const bytes = sampleWorkbooks[name]!()
  newPage()
  const editor = new SpreadsheetEditor()
  editor.workbook = editor.createWorkbook()
  new XlsyFileReader().read(bytes, editor.workbook)
  await editor.documentOpened()
  return editor
}

const rangeOf = (address: string): CellRectangle => CellRectangle.fromA1(address)!

function shownTexts({ workbook }: SpreadsheetEditor, range: CellRectangle): string[] {
  const texts: string[] = []
  workbook.activeSheet!.visitEveryCell(range, cell => {
    texts.push(displayedText(cell))
  })
  return texts
}

test.each([
  ['payload', false],
  ['HTML', true],
])('pastes cells of a budget in another place from the %s on the clipboard', async (_, isHtmlOnly) => {
  for (const address of ['A1:B4', 'A3:B9', 'B4:B5', 'A12:A12']) {
    const editor = await openWorkbook('budget')
    const { activeSheetView } = editor.view!
    const source = rangeOf(address)
    // The target has the size of the source and starts at column 7 and row 20. For A1:B4, which is
    // 2 wide and 4 high, it covers columns 7 to 8 and rows 20 to 23.
    const target = new CellRectangle(7, 20, 6 + source.width, 19 + source.height)
    const copied = shownTexts(editor, source)
    // Both files that are compared are written with A1 selected, here and after the undo, so that
    // the selection cannot make their bytes differ.
    setSelection(activeSheetView, rangeOf('A1'))
    const before = Buffer.from(new XlsyFileWriter(editor.workbook).write())
    setSelection(activeSheetView, source)
    await editor.zyl_Copy()
    if (isHtmlOnly) phone.dropPayload()
    // Only the top left cell of the target is selected. The paste has to fill the rest from the
    // size of the copied range.
    setSelection(activeSheetView, new CellRectangle(target.c1, target.r1))
    await editor.zyl_Paste()
    expect(shownTexts(editor, target)).toEqual(copied)
    editor.zyl_undo()
    setSelection(activeSheetView, rangeOf('A1'))
    expect(editor.history.canUndo()).toBe(false)
    expect(Buffer.from(new XlsyFileWriter(editor.workbook).write()).equals(before)).toBe(true)
  }
})

test('pastes rows of a budget into a letter as a table, and a paragraph into a cell', async () => {
  const budget = await openWorkbook('budget')
  setSelection(budget.view!.activeSheetView, rangeOf('A3:D5'))
  await budget.zyl_Copy()
  const letter = await openText('letter')
  await letter.zyl_Paste()
  // The amounts are expected as the sheet displays them, with separators and two decimals, not as
  // the bare numbers.
  expect(textOf(letter.document.content)).toContain('Month Income Costs Left January 1,900.00 1,816.00 84.00')

  selectBodyRange(letter.document, 0, 0)
  await letter.zyl_Copy()
  const sheet = await openWorkbook('budget')
  setSelection(sheet.view!.activeSheetView, rangeOf('F2'))
  await sheet.zyl_Paste()
  expect(shownTexts(sheet, rangeOf('F2'))).not.toEqual([''])
})
