/*
 * Checks the editor commands for tables, tables of contents and lists by running them on small
 * documents and comparing the resulting text, properties, layout or bytes. Many tests start from a
 * short notation: angle brackets enclose a table, a semicolon separates its rows, `¶` ends a
 * paragraph, a bar is the cursor and square brackets are the selection. Commands act at the
 * cursor, so the tests place it before a call. Measurements in mm need a finished layout.
 * Comparing bytes shows that an undo, or a repeated command, leaves nothing behind in the
 * document.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { moveCursorToElement } from '../blocks/container-cursor'
import { c_oZylTableSelectionType } from '../blocks/container-table-commands'
import { bytesOf, describe } from '../blocks/container.test-model'
import { pressKey } from '../document/document-keys'
import { moveCursorToPlace } from '../document/field-edits'
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'
import { selectCellRange } from '../tables/selected-cells'
import { getBorder, Side } from '../tables/cell-edges'
import { Table } from '../tables/table'
import { getRowProps } from '../tables/table-formatting'
import { PageOrientation } from '../sections/section-settings'
import { CFieldCharGroup } from '../text/fields/complex-field'
import { setInstruction } from '../text/fields/field-parts'
import { BreakKind } from '../text/item-contract'
import { CellMerge } from '../text/props/cell-props'
import { Jc } from '../text/props/paragraph-props'
import { TabKind, TabLeader } from '../text/props/tab-stops'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { setTabs } from '../text/paragraph/paragraph-setters'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import { defaultTableStyleNames } from '../text/styles/default-table-styles'
import { trackChanges } from '../text/props/track-changes-state'
import { getMarkerText, getText } from '../text/paragraph/paragraph-text'
import { c_oZylTOCStylesType } from '../text/styles/contents-styles'
import './registrations'
import { documentToText } from './text-file'
import { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const texts = ({ document }: WordEditor) =>
  document.paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '' }))

test('border lines are set around and between the selected cells, and removed on both sides of an edge', () => {
  const editor = new WordEditor()
  editor.zyl_addTable(3, 3)
  const table = editor.document.content.find(element => element instanceof Table)!
  const atStart = bytesOf(editor.document)
  selectCellRange(table, { row: 0, cell: 0 }, { row: 1, cell: 1 })
  // Gives four widths for a cell, in the order top, right, bottom, left. Neighbouring cells share
  // an edge, so a changed line must show up in both of them.
  const widths = () =>
    table.rows.map(({ cells }) =>
      cells.map(cell => [Side.Top, Side.Right, Side.Bottom, Side.Left].map(side => getBorder(cell, side).Size)),
    )
  const [, , untouched] = widths()
  // The selection is the upper left block of two by two cells. `right` is the edge between the
  // second and third columns, and `horizontal` the edge between the first two rows. The 2
  // therefore appears as the right side of one cell and the left side of its neighbour, or as a
  // bottom and the top below it. The third row has no part in either edge.
  editor.zyl_setTableProperty('borders', { lines: ['right', 'horizontal'], color: [255, 0, 0], width: 2 })
  // This corner cell touches none of the changed edges, so its top line supplies the original
  // width for the comparison.
  const line = table.rows[2]!.cells[2]!
  const thin = getBorder(line, Side.Top).Size
  expect(widths()).toEqual([
    [
      [thin, thin, 2, thin],
      [thin, 2, 2, thin],
      [thin, thin, thin, 2],
    ],
    [
      [2, thin, thin, thin],
      [2, 2, thin, thin],
      [thin, thin, thin, 2],
    ],
    untouched,
  ])
  const { drawn, first } = editor.zyl_getTableLines()!
  expect([[...drawn.values()], first]).toEqual([
    [true, true, true, true, true, true],
    { color: [0, 0, 0], width: thin },
  ])
  editor.zyl_setTableProperty('borders', { lines: ['horizontal'], color: null, width: 0 })
  selectCellRange(table, { row: 0, cell: 0 }, { row: 2, cell: 0 })
  const shown = editor.zyl_getTableLines()?.drawn
  // The first column is now selected over three rows. Its upper inner line has been removed and
  // its lower one is still there, so `horizontal` has no single answer and is undefined.
  // `vertical` is undefined because one column has no line between columns.
  expect(['left', 'horizontal', 'vertical'].map(line => shown?.get(line as 'left'))).toEqual([
    true,
    undefined,
    undefined,
  ])
  // Two border commands were run, so two undos must lead back to the initial bytes. Selecting
  // cells adds no step.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(bytesOf(editor.document)).toEqual(atStart)
})

test('a tap places the cursor in a list item of a table on a later page', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('line\n'.repeat(150))
  editor.zyl_addTable(1, 1)
  editor.zyl_setList('1.')
  editor.zyl_enterText('item')
  // `placement` is read next, and it is correct only after the layout has reached the item.
  finishLayout(document)
  const item = document.paragraphs.find(paragraph => getText(paragraph).includes('item'))!
  const { page, y } = item.placement
  expect(page).toBeGreaterThan(1)
  // Takes the cursor away from the item, so that the tap alone can bring it back.
  pressKey(document, { key: 'Home', ctrlKey: true, shiftKey: false, metaKey: false })
  // The point lies to the right of the short text, so the cursor lands behind `item`, and the
  // typed `s` makes it `items`.
  editor.pointer.down({ x: 150, y: y + 1, page })
  editor.pointer.up()
  editor.zyl_enterText('s')
  expect(getText(item)).toContain('items')
})

test('a selected table in a table can be copied and deleted', () => {
  const editor = new WordEditor()
  for (const text of ['outer', 'inner']) {
    // In the second pass the cursor is behind `outer`, so the new table is created inside a cell
    // of the first one.
    editor.zyl_addTable(1, 2)
    editor.zyl_enterText(text)
  }
  // Of the two tables around the cursor, the inner one is selected. Its two rows give two line
  // ends in the copied text, the second for an empty cell.
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  expect(editor.getNativeCopyData()).toMatchObject({ text: 'inner\r\n\r\n' })
  editor.zyl_removeSelected()
  expect(documentToText(editor.document)).not.toContain('inner')
})

test('rows become equally high, and an undo restores their heights', () => {
  const editor = new WordEditor()
  // The first argument is the number of columns and the second the number of rows. This table has
  // one column and two rows.
  editor.zyl_addTable(1, 2)
  editor.zyl_enterText('a\na\na')
  const heights = () => (editor.document.content[0] as Table).rows.map(({ parts }) => parts[0]?.height)
  const before = heights()
  editor.zyl_distributeTableRows()
  // The first row holds three lines and the second an empty one. Both get the height of the higher
  // row, so no text is cut off.
  expect(heights()).toEqual([before[0], before[0]])
  editor.zyl_undo()
  expect(heights()).toEqual(before)
})

test('after cells are merged, typing continues behind their text', () => {
  const editor = editorWith('<one|;two>¶')
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  editor.zyl_mergeTableCells()
  editor.zyl_enterText('!')
  // The merged cell keeps both texts as separate paragraphs. The cursor stands behind the last
  // one, where typing goes on.
  expect(describe(editor.document, { withMarks: false })).toBe('<one¶two!>¶')
})

test('Enter over the selected first line of a document that begins with a table stays in the cell', () => {
  const editor = editorWith('<[one]|;two>¶')
  pressKey(editor.document, { key: 'Enter', ctrlKey: false, shiftKey: false, metaKey: false })
  // The selected word is removed and the cell is split into two empty paragraphs, with the cursor
  // in the second. No paragraph appears above the table.
  expect(describe(editor.document)).toBe('<¶|;two>¶')
})

test('rejecting all changes keeps the texts of converted cells apart', () => {
  const editor = new WordEditor()
  editor.zyl_addTable(2, 1)
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_convertTableToText({ separator: ', ' })
  editor.zyl_RejectAllChanges()
  // The two empty cells became one paragraph that holds just the separator. It stays after the
  // rejection, since without it the texts of the two cells would run together. The empty string is
  // the paragraph below the table.
  expect(texts(editor)).toEqual([', ', ''])
})

// The two results are those of accepting and of rejecting. Rows `a` and `c` are removed with
// tracking, so accepting leaves `b`, while rejecting brings back all three texts. This must hold
// although the rows themselves no longer exist after the conversion or the merge.
test.each([
  ['converted to text', (editor: WordEditor) => editor.zyl_convertTableToText({}), ['b¶d', 'a¶b¶c¶d']],
  ['merged', (editor: WordEditor) => editor.zyl_mergeTableCells(), ['<b>¶d', '<a¶b¶c>¶d']],
])('text of rows that were removed before the table was %s can still be accepted and rejected', (_, step, results) => {
  const reviews = [() => editor.zyl_AcceptAllChanges(), () => editor.zyl_RejectAllChanges()]
  const editor = editorWith('<a|;b;c>¶d')
  const text = () => describe(editor.document, { withMarks: false })
  editor.zyl_SetTrackRevisions(true)
  // Tracked removal only marks a row, so the rows keep their indexes and 2 still means `c` in the
  // second pass.
  for (const row of [0, 2]) {
    selectCellRange(editor.document.content[0] as Table, { row, cell: 0 }, { row, cell: 0 })
    editor.zyl_removeTableRows()
  }
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  step(editor)
  const before = text()
  const reviewed = reviews.map(review => {
    review()
    const result = text()
    // Both reviews must start from the same state, so each is taken back at once. The final
    // comparison with `before` also checks these undos.
    editor.zyl_undo()
    return result
  })
  expect([reviewed, text()]).toEqual([results, before])
})

test('if only the first rows of a merged cell become text, the merged cell begins in the next row', () => {
  const editor = new WordEditor()
  editor.zyl_addTable(2, 3)
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Column)
  editor.zyl_mergeTableCells()
  const table = editor.document.content[0] as Table
  // Only the first row is selected, through its cell outside the merged column. The merged cell of
  // the first column begins in that row and continues in the two below.
  selectCellRange(table, { row: 0, cell: 1 }, { row: 0, cell: 1 })
  editor.zyl_convertTableToText({})
  const rest = editor.document.content.find(element => element instanceof Table)
  // The row that held the beginning of the merged cell is gone. The next row must take over as the
  // beginning, hence `false`, and the last row continues it. Otherwise the cell would continue
  // something that no longer exists.
  expect(rest?.rows.map(({ cells: [first] }) => first?.pr.VMerge === CellMerge.Continue)).toEqual([false, true])
})

test('a selected table whose cells are all merged becomes text completely', () => {
  const editor = editorWith('<a|;b>¶c')
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  editor.zyl_mergeTableCells()
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  editor.zyl_convertTableToText({})
  // The merged cell spans both rows. Both must be converted; a remaining row would leave a table
  // in the document.
  expect(editor.document.content.some(element => element instanceof Table)).toBe(false)
})

test('rows that stay a table when those above become text keep their bookmarks', () => {
  const editor = new WordEditor()
  editor.zyl_addTable(1, 2)
  const table = editor.document.content[0] as Table
  selectCellRange(table, { row: 1, cell: 0 }, { row: 1, cell: 0 })
  editor.zyl_addBookmark('Here')
  // The bookmark is in the second row, and the first row is the one that becomes text. The second
  // row must carry its bookmark along into the table that remains.
  selectCellRange(table, { row: 0, cell: 0 }, { row: 0, cell: 0 })
  editor.zyl_convertTableToText({})
  expect(editor.zyl_getBookmarks()).toEqual(['Here'])
})

test('a search finds text that is typed into a new part of a split cell', () => {
  const editor = new WordEditor()
  editor.zyl_addTable(1, 3)
  editor.zyl_selectTablePart(2)
  editor.zyl_mergeTableCells()
  // Three rows are merged, yet the document lists a single paragraph for them, plus the one below
  // the table. Splitting the cell therefore has to make paragraphs known that were not in the list
  // before.
  expect(editor.document.paragraphs).toHaveLength(2)
  editor.zyl_splitTableCell(1, 3)
  // Tab moves from the first part of the split cell to the next, so the word is typed into a part
  // that the split created.
  pressKey(editor.document, { key: 'Tab', ctrlKey: false, shiftKey: false, metaKey: false })
  editor.zyl_enterText('price')
  expect(editor.zyl_findText({ text: 'price' })).toBe(1)
})

test('repeated heading rows always begin with the first row, whichever row is selected', () => {
  const editor = new WordEditor()
  editor.zyl_addTable(1, 3)
  const table = editor.document.content.find(element => element instanceof Table)!
  // The three calls below work on the same table, one after the other, and each returns the state
  // of the rows at that moment.
  const repeat = (first: number, last: number, isOn = true) => {
    selectCellRange(table, { row: first, cell: 0 }, { row: last, cell: 0 })
    editor.zyl_setTableProperty('repeatsHeading', isOn)
    return table.rows.map(row => getRowProps(row).TableHeader === true)
  }
  // Heading rows form an unbroken block from the top. Choosing just the third row marks the first
  // one instead, choosing the first two marks both, and switching off at the third row clears the
  // whole block.
  expect([repeat(2, 2), repeat(0, 1), repeat(2, 2, false)]).toEqual([
    [true, false, false],
    [true, true, false],
    [false, false, false],
  ])
})

test('a table of contents can be changed and completely removed with the cursor in it', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One')
  editor.zyl_setParagraphStyle('heading 1')
  editor.zyl_AddTableOfContents(null)
  const contents = () => editor.zyl_getSelectionFormat().contents
  const [field] = document.fields.fields
  const before = texts(editor)
  if (!(field instanceof CFieldCharGroup)) throw new Error('The table of contents has no field')
  // The `\n "2-2"` part has no counterpart in the settings that are changed below. It is there to
  // check that a change of the settings keeps it.
  setInstruction(field, 'TOC \\o "1-3" \\n "2-2" \\h')
  const { separator } = field
  // Places the cursor directly behind the separator of the field, which is the start of the
  // visible result. The commands below find the table of contents through this cursor.
  moveCursorToPlace(document, { run: separator!.run!, position: 1 + separator!.run!.elements.indexOf(separator!) })
  expect(contents()?.settings).toMatchObject({ outlineEnd: 3, hyperlink: true })
  const { settings } = contents()!
  settings.put_StylesType(c_oZylTOCStylesType.Italic)
  settings.put_OutlineRange(1, 2)
  expect(editor.zyl_changeTableOfContents(settings)).toBe(true)
  expect(contents()).toMatchObject({ look: c_oZylTOCStylesType.Italic, settings: { outlineEnd: 2 } })
  // The instruction is rewritten with the new outline range, but the argument that was not touched
  // must survive.
  expect(field.instruction.argumentOf('n')).toBe('2-2')
  expect(editor.zyl_updateTableOfContents(true)).toBe(true)
  expect(contents()).toBeDefined()

  expect(editor.zyl_removeTableOfContents()).toBe(true)
  expect([document.fields.fields.length, contents()]).toEqual([0, undefined])
  expect(texts(editor)).toContain('One')
  editor.zyl_undo()
  // One undo takes back the removal alone. The texts still equal `before`, because the changed
  // look and range make no difference to the entry of a single heading of level 1.
  expect(texts(editor)).toEqual(before)
})

/** Opens a document with two headings and a table of contents that lists them. */
function withContents(): WordEditor {
  const editor = new WordEditor()
  const { document } = editor
  // The last line break leaves an empty paragraph behind the headings. The cursor is there, so the
  // table of contents is inserted below them.
  editor.zyl_enterText('One\nTwo\n')
  for (const heading of document.paragraphs.slice(0, 2)) {
    setParagraphStyle(heading, document.styles.findIdByName('heading 1'))
  }
  editor.zyl_AddTableOfContents(null)
  return editor
}

test('the table of contents lists equations as text', async () => {
  const editor = withContents()
  moveCursorToElement(editor.document, editor.document.paragraphs[1]!, 'end')
  await editor.zyl_addEquation('a/(b+c)')
  // This paragraph belongs to the table of contents. Updating needs the cursor there, and it was
  // in the heading until now.
  moveCursorToElement(editor.document, editor.document.paragraphs[3]!, 'start')
  editor.zyl_updateTableOfContents(false)
  // Entries end with a page number, here 1, which keeps the headings themselves out of the result.
  expect(texts(editor).filter(text => text.endsWith('1'))).toEqual(['One 1', 'Twoa/(b+c) 1'])
})

test('the table of contents lists a heading after a page break with the page of its text, also for the first heading', () => {
  const editor = withContents()
  const { document } = editor
  const entries = () => texts(editor).filter(text => /\d$/.test(text))
  const breakBefore = (heading: CParagraph): void => {
    document.removeSelection()
    moveCursorToElement(document, heading, 'start')
    // The break goes into the heading paragraph, in front of its text. The paragraph thus begins
    // on one page while its text stands on the next, and the entry must give the page of the text.
    editor.zyl_addBreak(BreakKind.Page)
    moveCursorToElement(document, document.paragraphs[3]!, 'start')
    editor.zyl_updateTableOfContents(false)
  }
  const [one, two] = document.paragraphs
  breakBefore(two!)
  expect(entries()).toEqual(['One 1', 'Two 2'])
  breakBefore(one!)
  // The break before the first heading pushes everything down by one page: `One` moves from 1 to 2
  // and `Two` from 2 to 3.
  expect(entries()).toEqual(['One 2', 'Two 3'])
})

test('rejecting all changes keeps the entries of a table of contents that was updated meanwhile', () => {
  const editor = withContents()
  const { document } = editor
  editor.zyl_SetTrackRevisions(true)
  moveCursorToElement(document, document.paragraphs[0]!, 'end')
  editor.zyl_enterText(' and more')
  moveCursorToElement(document, document.paragraphs[3]!, 'start')
  editor.zyl_updateTableOfContents(false)
  editor.zyl_RejectAllChanges()
  // The entry was updated while ` and more` was in the heading. Rejecting takes the words out of
  // the heading, but the entry stays as the update wrote it until the next update.
  expect(texts(editor)).toContain('One and more 1')
})

test('rejecting all changes removes a new table of contents with all of its paragraphs', () => {
  const editor = withContents()
  // The existing table is removed before tracking begins, so `before` describes a document in
  // which rejecting has nothing of it to restore.
  editor.zyl_removeTableOfContents()
  const before = texts(editor)
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_AddTableOfContents(null)
  editor.zyl_updateTableOfContents(false)
  // Makes sure that the tracked table really has entries. The comparison after the rejection would
  // otherwise say nothing about their paragraphs.
  expect(texts(editor)).toContain('Two 1')
  editor.zyl_RejectAllChanges()
  expect(texts(editor)).toEqual(before)
})

test('a chosen bullet is also used at a lower list level, and choosing it again changes nothing', () => {
  const editor = new WordEditor()
  const marker = () => getMarkerText(editor.document.paragraphs[1]!)
  editor.zyl_enterText('One')
  editor.zyl_setList('•')
  pressKey(editor.document, { key: 'Enter', ctrlKey: false, shiftKey: false, metaKey: false })
  editor.zyl_enterText('Two')
  editor.zyl_changeIndent(true)
  // The second item is one level lower, where the preset `•` shows `◦`. The preset that is
  // reported is still `•`, not the marker of the level.
  expect([editor.zyl_getSelectionFormat().list, marker()]).toEqual(['•', '◦'])
  // Here the cursor is at the lower level. The chosen bullet must appear there itself, not a
  // different marker that belongs to that level.
  editor.zyl_setList('♦')
  expect([editor.zyl_getSelectionFormat().list, marker()]).toEqual(['♦', '♦'])
  const before = bytesOf(editor.document)
  editor.zyl_setList('♦')
  expect(bytesOf(editor.document)).toEqual(before)
})

test('a paragraph can get the list preset "Chapter"', () => {
  const editor = new WordEditor()
  editor.zyl_enterText('Start')
  editor.zyl_setList('Chapter')
  expect(editor.zyl_getSelectionFormat().list).toBe('Chapter')
  expect(editor.zyl_getDocumentHead(50)).toContain('Start')
})

test("letting text flow around a table keeps the table's height, and the table can then be aligned right", () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('word after word '.repeat(50))
  // The cursor goes to the start so that the long text comes after the table and can flow around
  // it.
  pressKey(document, { key: 'Home', ctrlKey: true, shiftKey: false, metaKey: false })
  editor.zyl_addTable(2, 2)
  const table = document.content.find(element => element instanceof Table)!
  const height = () => {
    finishLayout(document)
    const { top, bottom } = table.getPartBounds(0)
    return bottom - top
  }
  const inLine = height()
  editor.zyl_setTableProperty('hasTextAround', true)
  expect(editor.zyl_getSelectionFormat().table).toMatchObject({ hasTextAround: true })
  // The values are compared with a small tolerance, because the two layouts may differ by
  // rounding.
  expect(height()).toBeCloseTo(inLine)
  const side = () => {
    finishLayout(document)
    return table.getPartBounds(0).left
  }
  // Without one of its two columns the table is narrower than the text area, which gives it room
  // to move to the right.
  editor.zyl_removeTableColumns()
  const left = side()
  editor.zyl_setTableProperty('alignment', Jc.Right)
  expect(editor.zyl_getSelectionFormat().table?.alignment).toBe(Jc.Right)
  expect(side()).toBeGreaterThan(left)
})

test('a default table style is added to the document when a table first uses it, and removed by undo', () => {
  const editor = new WordEditor()
  const { document } = editor
  const [atStart, count] = [bytesOf(document), document.styles.items.length]
  editor.zyl_addTable(2, 2, 'Table Bands 2')
  const styleName = () => editor.zyl_getSelectionFormat().table?.styleName
  expect(styleName()).toBe('Table Bands 2')
  editor.zyl_setTableStyle('Table Grid')
  editor.zyl_setTableStyle('Table Bands 2')
  editor.zyl_setTableStyle('unknown')
  // The table style is added once, although it is chosen twice. `Table Grid` adds nothing to the
  // list, and an unknown name leaves both the list and the current style of the table as they
  // were.
  expect([styleName(), document.styles.items.length]).toEqual(['Table Bands 2', count + 1])
  // Undoing to the very beginning must also remove the added style, which the number of styles and
  // the bytes confirm.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect([document.styles.items.length, bytesOf(document)]).toEqual([count, atStart])
})

test.each(defaultTableStyleNames)('all cells of a table in the style "%s" have the same font and size', name => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addTable(3, 4, name)
  // Three columns and four rows include edge cells as well as inner ones, which a table style may
  // format differently. The paragraph below the table is in this list too, so its font and size
  // are compared with those of the cells.
  const looks = document.paragraphs.map(paragraph => {
    const { RFonts, FontSize } = compiledProps(paragraph).TextPr
    return [RFonts.Latin?.Name, FontSize].join()
  })
  expect(new Set(looks).size).toBe(1)
})

test('with tracked changes, the text of removed table rows is struck through', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addTable(1, 2)
  editor.zyl_enterText('x')
  // Tracking starts after the table and its text exist. The removal is therefore the only tracked
  // change, and no insertion mark gets into the drawing.
  trackChanges.isOn = true
  editor.zyl_removeTableRows()
  finishLayout(document)
  const lines: string[] = []
  const renderer = silentRenderer({ beginCommand: (name: string) => lines.push(name) })
  drawDocumentPage(document, 0, renderer)
  expect(lines).toContain('strike')
})

// The names follow the order of the paragraphs. Inside a heading, the table splits it and both
// halves stay headings. Behind a heading, an ordinary paragraph follows the table. Above a heading
// there is no paragraph before the table, so the cell comes first.
test.each([
  ['behind a heading', 'one|', ['heading 1', 'Normal', 'Normal']],
  ['inside a heading', 'on|e', ['heading 1', 'Normal', 'heading 1']],
  ['above a heading', '|one', ['Normal', 'heading 1']],
])('the cells of a table %s contain ordinary text', (_place, notation, expected) => {
  const editor = editorWith(notation)
  const { styles } = editor.document
  setParagraphStyle(editor.document.paragraphs[0]!, styles.findIdByName('heading 1'))
  editor.zyl_addTable(1, 1)
  const { Paragraph: usual } = styles.props
  // A paragraph without a style of its own has the default paragraph style, so that name is used
  // for it.
  const names = editor.document.paragraphs.map(({ pr }) => styles.get(pr.PStyle ?? usual)?.props.Name)
  expect(names).toEqual(expected)
})

test.each([
  ['at the start of a paragraph that ends with bold text', 'one [two]|', 'Home', false],
  ['between bold and other text', 'one [two]| three', 'ArrowRight', true],
  ['behind bold text', 'one [two]|', 'End', true],
])('a table %s looks like the text there', (_place, notation, key, isBold) => {
  const editor = editorWith(notation)
  editor.zyl_setTextProperty('bold', true)
  // The key ends the selection and decides where the table goes: Home leads to `one `, which is
  // not bold, while ArrowRight and End lead behind the bold word.
  pressKey(editor.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
  editor.zyl_addTable(1, 1)
  expect(editor.zyl_getSelectionFormat().text.Bold ?? false).toBe(isBold)
})

test.each<[string, (editor: WordEditor) => unknown]>([
  ['a link', editor => editor.zyl_addHyperlink({ address: 'http://a.example', text: 'two' })],
  ['an equation', editor => editor.zyl_addEquation('x=1')],
])('a table that is inserted inside %s looks like the text before it', async (_, add) => {
  const editor = editorWith('one |')
  await add(editor)
  // After the insertion the cursor is behind the link or equation. One step to the left brings it
  // inside.
  pressKey(editor.document, { key: 'ArrowLeft', ctrlKey: false, shiftKey: false, metaKey: false })
  editor.zyl_addTable(1, 1)
  // The second paragraph is the cell. Its mark must have no formatting of its own, so nothing of
  // the look of the link or equation has passed into the table.
  expect(editor.document.paragraphs[1]!.markPr.toObject()).toEqual({})
})

test('text in a new table has the colour of the table style, whatever colour the text around it has', () => {
  const colorIn = (textColor: zyl_CColor | null) => {
    const editor = editorWith('one|')
    editor.zyl_setTextProperty('color', textColor)
    editor.zyl_addTable(1, 1, 'Table Filled Headers 2')
    return editor.zyl_getSelectionFormat().color
  }
  // One document has grey text and the other text without a set colour. Equal results show that
  // the cell takes its colour from the table style.
  expect(colorIn(new zyl_CColor(69, 69, 69))).toEqual(colorIn(null))
})

test('the cells of a table behind a list item are outside the list, without its indent', () => {
  const editor = editorWith('one|')
  editor.zyl_setList('1.')
  editor.zyl_addTable(1, 1)
  const [item, cell, below] = editor.document.paragraphs.map(compiledProps)
  // The indents are those of the list item, the cell and the paragraph below the table. The last
  // one still belongs to the list.
  expect([item?.ParaPr.Ind.Left, cell?.ParaPr.Ind.Left, below?.ParaPr.Ind.Left].map(Boolean)).toEqual([
    true,
    false,
    true,
  ])
  // The cell has no paragraph properties at all. An indent that is merely set back to zero would
  // not pass this check.
  expect(editor.document.paragraphs[1]!.pr.toObject()).toEqual({})
})

/** Returns the position of the page numbers in a table of contents, and the width of the text there, in mm. */
function endAndWidth({ document }: WordEditor): readonly number[] {
  const entry = document.paragraphs.find(({ pr }) => pr.Tabs)!
  const { x, xLimit } = entry.parts[0]!
  // Stops of the kind `Clear` only cancel inherited ones and have no place on the line, so the
  // last stop of another kind is the one for the page numbers.
  const { Pos, Value, Leader } = entry.pr.Tabs!.findLast(({ Value: kind }) => kind !== TabKind.Clear)!
  expect([Value, Leader]).toEqual([TabKind.Right, TabLeader.Dot])
  return [Math.round(Pos!), Math.round(xLimit - x)]
}

test.each([
  ['at the edge', 0],
  ['beyond the edge', 6],
])('page numbers of a table of contents with a tab %s are at the edge when the page is turned', (_, distance) => {
  const editor = withContents()
  for (const paragraph of editor.document.paragraphs) {
    // The stops are copied before they are moved, because the stored ones are shared. With 6, the
    // stop ends up 6 mm to the right of the text edge.
    const stops = paragraph.pr.Tabs?.map(stop => Object.assign(stop.copy(), { Pos: stop.Pos! + distance }).share())
    if (stops) setTabs(paragraph, stops)
  }
  const before = endAndWidth(editor)
  editor.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  const [end, width] = endAndWidth(editor)
  expect([end === width, width! > before[1]!]).toEqual([true, true])
  editor.zyl_setPageSetup({ orientation: PageOrientation.Portrait })
  // In both cases the stop has followed the edge to the wider page and back. One that began 6 mm
  // beyond the edge now lies exactly on it and does not return to its old distance.
  expect(endAndWidth(editor)).toEqual([before[1], before[1]])
  editor.zyl_undo()
  editor.zyl_undo()
  // The two undos take back both page turns, and with them the changed stops, so the distance of 6
  // mm is there again.
  expect(endAndWidth(editor)).toEqual(before)
})

test('the page numbers of a new table of contents are at the edge of its page, column or cell', () => {
  const endOf = (prepare: (editor: WordEditor) => void) => {
    const editor = editorWith('|Title')
    editor.zyl_setParagraphStyle('heading 1')
    prepare(editor)
    editor.zyl_AddTableOfContents(null)
    return endAndWidth(editor)
  }
  // The cases differ in what limits the line: the margins of the page, one of two columns, or a
  // table cell, into which `zyl_addTable` has moved the cursor.
  const ends = [
    endOf(editor => editor.zyl_setPageSetup({ width: 297, height: 210, left: 20, right: 20 })),
    endOf(editor => editor.zyl_setColumns({ num: 2, space: 10, equalWidth: true })),
    endOf(editor => editor.zyl_addTable(2, 1)),
  ]
  expect(ends.map(([end, width]) => end === width)).toEqual([true, true, true])
  // The width of the page less both margins is 297 - 20 - 20 = 257 mm. The known number shows that
  // the stop follows the actual page, not just that both values agree.
  expect(ends[0]).toEqual([257, 257])
})
