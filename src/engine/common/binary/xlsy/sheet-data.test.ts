/*
 * Builds small workbooks, saves them with XlsyFileWriter, opens the result with XlsyFileReader and
 * compares what comes back. Most tests go through the local reopen(), often twice, so that a loss
 * in either direction shows; a few look at the bytes themselves or assemble a payload by hand.
 * Many edit the opened workbook, save it again and undo the edits, to check that stored formulas
 * and ranges follow the cells. Row and column numbers in calls count from 0, while addresses such
 * as B2 count from 1. The import of the registrations is needed for its side effect, as it
 * registers the records being written and read.
 */
import { expect, test, vi } from 'vitest'
import { areCellColorsEqual, RgbColor } from '../../../cell/format/cell-colors'
import { CellFont } from '../../../cell/format/cell-font'
import { CellFormat } from '../../../cell/format/cell-format'
import { CondFormatType } from '../../../cell/format/format-names'
import { DateSystemSetting } from '../../../cell/format/numbers/serial-date'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { fontProperties } from '../../../cell/format/style-manager'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../../cell/model/cell-rectangle'
import { TextRun } from '../../../cell/model/cells/cell-access'
import { CellFormulaParent } from '../../../cell/model/cells/cell-formula-parent'
import { cellSeams } from '../../../cell/model/cells/cell-seams'
import { CellValue } from '../../../cell/model/cells/cell-value'
import { setRuns } from '../../../cell/model/cells/cell-values'
import { setDataTables } from '../../../cell/model/data-tables'
import { CommentData } from '../../../cell/model/comments/comment-data'
import { CondFormulaElement } from '../../../cell/model/conditional/cond-formula'
import { CondFormatRule } from '../../../cell/model/conditional/cond-format-rule'
import { AutoFilterModel } from '../../../cell/model/filters/auto-filter'
import { FilterColumn } from '../../../cell/model/filters/filter-column'
import { fillInsertedRows } from '../../../cell/model/filters/new-table-rows'
import { TopFilter } from '../../../cell/model/filters/top-filter'
import { ParsedFormula } from '../../../cell/formula/parsed-formula'
import { fillFormula } from '../../../cell/formula/range-formulas.test-model'
import { setFormat } from '../../../cell/model/range/range-format'
import { setValueText } from '../../../cell/model/range/range-values'
import { SheetHyperlink } from '../../../cell/model/sheet-hyperlink'
import type { SheetArea } from '../../../cell/model/sheet-range-set'
import { SheetColumn } from '../../../cell/model/lines/rows-columns'
import { setColumnsHidden, setRowHeight, setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { initAfterOpen } from '../../../cell/model/book/workbook-opening'
import { copyWorksheet } from '../../../cell/model/book/workbook-sheets'
import { insertRows, removeColumns, removeRows } from '../../../cell/model/structure/insert-delete'
import { moveBlock } from '../../../cell/model/structure/move-block'
import { TableColumn, TablePart, TableStyleInfo, TotalsRowFunction } from '../../../cell/model/tables/table-part'
import { Workbook } from '../../../cell/model/workbook'
import { recalculate, RecalculationKind } from '../../../cell/model/book/workbook-recalculation'
import { describeWorkbook, testWorkbook } from '../../../cell/model/workbook.test-model'
import { ActionDescription } from '../../base/history/zyl-dfh'
import { MemoryStream } from '../../base/memory-stream'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import { TableDirectoryWriter } from '../table-directory'
import { parseTextEnvelope, writeTextEnvelope } from '../text-envelope'
import { workbookRecords } from './record-kinds'
import { SheetRecord, WorkbookRecord, XlsyTable } from './record-numbers'
import './registrations'
import { FormulaType, StoredFormula } from './stored-formulas'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter, type WriteOptions } from './xlsy-file-writer'

/**
 * Saves the workbook and opens the bytes in a new one, leaving the given workbook in place for
 * comparison. Options with a selection produce a payload of copied cells, which is then read as a
 * paste instead of a document.
 */
function reopen(workbook: Workbook, options?: WriteOptions): Workbook {
  const opened = new Workbook()
  new XlsyFileReader(options?.selection ? 'paste' : 'document').read(
    new XlsyFileWriter(workbook).write(options),
    opened,
  )
  return opened
}

/** Returns the records of rows and cells, read as the published format describes them. */
function walk(bytes: Uint8Array): { readonly type: number; readonly size: number; readonly body: DataView }[] {
  const found = []
  let at = 0
  // Decodes a number of variable length: each byte holds seven bits, lowest first, and a byte of
  // 0x80 or more says that another follows. The bytes 0x91 0x01 give 0x11 + (1 << 7) = 145.
  const number = () => {
    let value = 0
    for (let shift = 0; ; shift += 7) {
      const byte = bytes[at++]!
      value |= (byte & 0x7f) << shift
      if (byte < 0x80) return value
    }
  }
  // Runs until record 146 has been collected, so the result includes that closing record. The
  // bytes passed in must contain it, because there is no other end condition.
  for (let type = 0; type !== 146;) {
    type = number()
    const size = number()
    // slice() copies the body into a buffer of its own, so offsets in the view count from the
    // start of the record and not from the start of the payload.
    found.push({ type, size, body: new DataView(bytes.slice(at, at + size).buffer) })
    at += size
  }
  return found
}

test('rows and cells are saved as records of the published format', () => {
  const workbook = testWorkbook({ Data: ['1.5 | text | TRUE | =1/0 | =A1*2'] })
  setRowHeight(workbook.sheets[0]!, 15, 0, 0, true)
  const { data } = parseTextEnvelope(new XlsyFileWriter(workbook).write({ form: 'raw' }))
  // The table directory is one byte for the count, then five for each table: its type and a
  // position of four bytes. The rows and cells are expected directly after it, opening with record
  // 145 (0x91 0x01) of size 0.
  const start = 1 + 5 * Object.keys(XlsyTable).length
  expect([...data.subarray(start, start + 3)]).toEqual([0x91, 0x01, 0x00])
  const records = walk(data.subarray(start))
  // Between the opening 145 and the closing 146 come the row (0) and its five cells in order:
  // number 5, shared text 7, boolean 4, formula with an error 11, formula with a number 9.
  expect(records.map(({ type }) => type)).toEqual([145, 0, 5, 7, 4, 11, 9, 146])
  const [, row, number, text, , error, formula] = records.map(({ body }) => body)
  // The row body starts with the row index and has the height at offset 8 in twentieths of a
  // point, so 15 points are stored as 300.
  expect([records[1]!.size, row!.getUint32(0, true), row!.getUint16(8, true)]).toEqual([17, 0, 300])
  // A cell body starts with its column, and the value begins at offset 8. The text holds 0 there,
  // its index in the list of shared texts, as it is the first one used.
  expect([number!.getFloat64(8, true), text!.getUint32(0, true), text!.getUint32(8, true)]).toEqual([1.5, 1, 0])
  // 0x07 is the code of #DIV/0!, the result of 1/0. The last formula gives 1.5 * 2 = 3. A number
  // cell takes 16 bytes: 8 before the value and 8 for the value.
  expect([error!.getUint8(8), formula!.getFloat64(8, true), records[2]!.size]).toEqual([0x07, 3, 16])
})

test('a workbook is damaged if its sheets are missing, or if the record of a row or cell contains the next cell', () => {
  const payload = new XlsyFileWriter(testWorkbook({ Data: ['1 | 2 | 3', '4'] })).write({ form: 'raw' })
  // The cases below change bytes in data and then open payload, so the two must share their
  // memory. That is why the payload is written in raw form.
  const { data } = parseTextEnvelope(payload)
  const open = () => new XlsyFileReader().read(payload, new Workbook())
  // Returns a function that opens the payload with one byte replaced. The byte is put back in
  // finally, because open() is expected to throw and the next case must start from an intact
  // payload.
  const openWith = (position: number, byte: number) => () => {
    const before = data[position]!
    data[position] = byte
    try {
      open()
    } finally {
      data[position] = before
    }
  }
  const view = new DataView(data.buffer, data.byteOffset)
  // Position of the first table, read from the directory: byte 0 is the count, byte 1 the type,
  // and the position starts at byte 2. The table begins with its length.
  const sheetsLength = view.getUint32(2, true)
  // 17 is the size of a row record, and the first one is found by searching for that byte. A
  // number cell takes 18 bytes in the payload: one for the type, one for the size and 16 for the
  // body.
  const [rowLength, numberBytes] = [data.indexOf(17, 31), 18]
  // Skips the 17 bytes of the row body and the type byte of the first cell, which leads to the
  // size byte of that cell.
  const cellLength = rowLength + 17 + 2
  // Checks the positions found above before they are used. A table length below 256 also means
  // that clearing its lowest byte makes the whole length 0.
  expect([data[cellLength], view.getUint16(sheetsLength, true) < 256]).toEqual([16, true])
  expect(open).not.toThrow()
  expect(openWith(sheetsLength, 0)).toThrow('damaged')
  // Adding exactly 18 makes the row take in its whole first cell and end where the second begins.
  // The records after it still parse, so the damage shows only in the size of the row itself.
  expect(openWith(rowLength, 17 + numberBytes)).toThrow('damaged')
  // The same for a cell: 16 + 18 bytes take in the neighbouring number, and what follows is again
  // a proper record.
  expect(openWith(cellLength, 16 + numberBytes)).toThrow('damaged')
})

test('an empty cell without a format is saved if its row has a format', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  setFormat(sheet.getRangeByAddress('2:2')!, fontProperties.bold, true)
  // Clears the format of B2, whose row is bold, and of B3, whose row has no format.
  for (const row of [1, 2]) sheet.changeCell(row, 1, cell => void (cell.format = undefined))
  const opened = reopen(workbook).sheets[0]!
  // B2 comes back with format 0, which keeps it apart from its bold row; if it were left out, it
  // would look bold. B3 has nothing to keep and is not saved.
  expect([1, 2].map(row => opened.visitCell(row, 1, cell => cell?.formatId))).toEqual([0, undefined])
  expect(opened.getRowFormat(1)?.font?.bold).toBe(true)
})

test('hiding all columns up to the last one leaves the columns before them visible after saving', () => {
  const workbook = testWorkbook()
  setColumnsHidden(workbook.sheets[0]!, true, 3, lastSheetColumn)
  const opened = reopen(workbook).sheets[0]!
  // Checks both sides of the border, columns 2 and 3, as well as the two ends of the sheet.
  expect([0, 2, 3, lastSheetColumn].map(column => opened.isColumnHidden(column))).toEqual([false, false, true, true])
})

test('filtered rows are not copied, and the remaining rows close up', () => {
  const workbook = testWorkbook({ Data: ['a', 'b', 'c', 'd', '=A2'] })
  const sheet = workbook.sheets[0]!
  // Only an applied filter makes a copy leave out hidden rows, so the filter needs a condition and
  // not just a range.
  const filterColumns = [new FilterColumn({ colId: 0, top10: new TopFilter({ val: 1 }) })]
  sheet.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 3), filterColumns })
  setRowsHidden(sheet, true, 1, 2)
  const opened = new Workbook()
  const payload = new XlsyFileWriter(workbook).write({ selection: { sheet, range: new CellRectangle(0, 0, 0, 4) } })
  const { pastedRange } = new XlsyFileReader('paste').read(payload, opened)
  // Two of the five copied rows are hidden, which leaves three.
  expect(pastedRange).toBe('A1:A3')
  const texts = [0, 1, 2, 3].map(row => opened.sheets[0]!.visitCell(row, 0, cell => cell?.text))
  // The last copied cell held =A2 and still shows b, although A2 itself is not part of the copy.
  // Row 4 of the payload stays empty because the rows closed up.
  expect(texts).toEqual(['a', 'd', 'b', undefined])
  // A whole column stays one. Otherwise each of its cells would be written.
  const whole = new XlsyFileWriter(workbook).write({
    selection: { sheet, range: new CellRectangle(0, 0, 0, lastSheetRow) },
  })
  expect(new XlsyFileReader('paste').read(whole, new Workbook()).pastedRange).toBe('A:A')
})

test('formulas, links, comments and rules move with the rows of a filtered copy', () => {
  const workbook = testWorkbook({ Data: ['1 | =A1', '2 | =A2', '3 | =A3', '4 | =A4*2', '5 | =SUM(A1:A5)', '6'] })
  const sheet = workbook.sheets[0]!
  fillFormula(sheet, new CellRectangle(2, 0, 2, 3), 'A1+$A$1')
  const filterColumns = [new FilterColumn({ colId: 0, top10: new TopFilter({ val: 1 }) })]
  sheet.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 5), filterColumns })
  // Hides rows 1, 3 and 6. Rows 2, 4 and 5 remain and become rows 1, 2 and 3 of the copy, and the
  // expectations below follow from this.
  for (const row of [0, 2, 5]) setRowsHidden(sheet, true, row, row)
  const link = new SheetHyperlink({ hyperlink: 'https://example.com/' }).share()
  // A3 is hidden, so its link is dropped. The link of A4 arrives in A2.
  for (const row of [2, 3]) sheet.hyperlinks.add(new CellRectangle(0, row), link)
  // E2:F4 loses its hidden middle row and becomes E1:F2. The second area, G3:G4, shrinks to the
  // single cell G2 and is no longer a merged area in the copy.
  sheet.merges.add(new CellRectangle(4, 1, 5, 3), undefined)
  sheet.merges.add(new CellRectangle(6, 2, 6, 3), undefined)
  sheet.comments = [1, 2, 4].map(row => new CommentData({ row, column: 0, text: `${row}` }).share())

  // The first rule covers A4:A5. The second covers only the hidden A3, so the whole rule must
  // disappear.
  sheet.conditionalFormats = [new CellRectangle(0, 3, 0, 4), new CellRectangle(0, 2)].map(range => {
    const ruleElements = [new CondFormulaElement({ Text: 'A4>1' })]
    return new CondFormatRule({ type: CondFormatType.expression, ranges: [range], ruleElements }).share()
  })

  const payload = new XlsyFileWriter(workbook).write({ selection: { sheet, range: new CellRectangle(0, 0, 6, 5) } })
  const opened = new Workbook()
  expect(new XlsyFileReader('paste').read(payload, opened).pastedRange).toBe('A1:G3')
  const copied = opened.sheets[0]!
  const textAt = (row: number, column: number): string =>
    copied.visitCell(row, column, cell => cell && cellSeams.getFormulaText(cell, 'stored')) ?? ''
  const formulas = [0, 1, 2].map(row => [1, 2].map(column => textAt(row, column)))
  // An empty text means that only the value was copied. Column C refers to the hidden A1 through
  // $A$1, and the sum in B5 covers hidden rows, so neither can stay a formula.
  expect(formulas).toEqual([
    ['A1', ''],
    ['A2*2', ''],
    ['', ''],
  ])
  // B5 keeps the sum of all five numbers, 1 + 2 + 3 + 4 + 5 = 15, although only three of them are
  // copied.
  expect(copied.visitCell(2, 1, cell => cell?.number)).toBe(15)
  const rangesOf = (areas: readonly SheetArea[]) => areas.map(({ range }) => range.toA1())
  expect([rangesOf(copied.hyperlinks.all()), rangesOf(copied.merges.all())]).toEqual([['A2'], ['E1:F2']])
  expect(copied.comments.map(({ row, text }) => [row, text])).toEqual([
    [0, '1'],
    [2, '4'],
  ])
  const rules = copied.conditionalFormats.map(({ ranges, formulas: texts }) => [
    ranges?.map(range => range.toA1()).join(),
    ...texts,
  ])
  // The formula moves with the range of its rule: A4>1 on A4:A5 becomes A2>1 on A2:A3.
  expect(rules).toEqual([['A2:A3', 'A2>1']])
})

// Each case gives the address of a formula, its text and the text expected in the copy; an empty
// text means that only its value is copied. Row 4 is hidden, so cells below it move up by one: in
// C5, A5*B5 becomes A4*B4, while SUM(A2:A3) in C3 lies above the gap and does not change.
test.each([
  ['C5', 'A5*B5', 'A4*B4'],
  ['C3', 'SUM(A2:A3)', 'SUM(A2:A3)'],
  ['C5', 'A3+A5', ''],
  ['C5', 'SUM(A$2:A5)', ''],
  ['C6', 'SUM(A2:A5)', ''],
  // Rates above the list are not copied, and those in its first row stay there.
  ['C5', 'A5*$A$1*$A$2', 'A4*$A$1*$A$2'],
  ['C3', 'A3*$A$6', ''],
  ['C5', 'SUM(A:A)', ''],
  ['C5', 'SUM(E:E)', 'SUM(E:E)'],
])('a copy of A2:C6 without row 4 has a formula in %s only if it reads the same cells: %s', (address, text, copied) => {
  const workbook = testWorkbook({ Data: ['1|1', '2|2', '3|3', '4|4', '5|5', '6|6'] })
  const sheet = workbook.sheets[0]!
  const { c1, r1 } = CellRectangle.fromA1(address)!
  fillFormula(sheet, new CellRectangle(c1, r1), text)
  const filterColumns = [new FilterColumn({ colId: 0, top10: new TopFilter({ val: 1 }) })]
  sheet.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 5), filterColumns })
  setRowsHidden(sheet, true, 3)
  // Copies the range, reads it as a paste and returns the formula text found in the formula's
  // column at the given row.
  const textIn = (range: CellRectangle, row: number) => {
    const opened = new Workbook()
    new XlsyFileReader('paste').read(new XlsyFileWriter(workbook).write({ selection: { sheet, range } }), opened)
    return opened.sheets[0]!.visitCell(row, c1, cell => cell && cellSeams.getFormulaText(cell, 'stored'))
  }
  // The payload keeps the positions of the sheet and only closes the gap, so a formula below row 4
  // is looked up one row higher.
  expect(textIn(new CellRectangle(0, 1, 2, 5), r1 > 3 ? r1 - 1 : r1)).toBe(copied)
  // No row of a single cell is left out.
  expect(textIn(new CellRectangle(c1, r1), r1)).toBe(text)
})

test('reading a workbook with 1904 dates does not change the date system of the open document', () => {
  const workbook = testWorkbook()
  workbook.uses1904 = true
  const payload = new XlsyFileWriter(workbook).write()
  // DateSystemSetting is shared by the whole program, so each purpose of reading is tried. The
  // workbook read from the file must know its own date system while the shared setting stays as it
  // was.
  for (const purpose of ['paste', 'data', 'document'] as const) {
    const opened = new Workbook()
    new XlsyFileReader(purpose).read(payload, opened)
    expect([opened.uses1904, DateSystemSetting.uses1904]).toEqual([true, false])
  }
})

test('saving writes the current filter range as a hidden name, beside the name of the print area', () => {
  const workbook = testWorkbook({ Data: ['a'] })
  const sheet = workbook.sheets[0]!
  const name = { name: 'Print_Area', sheetId: sheet.id, reference: 'Data!$A$1', isTable: false }
  workbook.dependencyGraph.editName(undefined, name)
  sheet.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 3, 19) })
  const opened = reopen(workbook)
  // Shortens the filter from 20 rows to 10 after opening, so that the name read from the file no
  // longer matches it.
  opened.sheets[0]!.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 3, 9) })
  const namesOf = (book: Workbook) =>
    book.dependencyGraph.names.all().map(each => `${each.name} ${each.reference} ${each.isHidden}`)
  // The opened workbook still has the name with row 20, because changing the filter does not touch
  // the name. Only the next saving brings it up to row 10, and it must replace the old name
  // instead of adding a second one.
  expect(namesOf(opened)).toEqual(['Print_Area Data!$A$1 false', '_xlnm._FilterDatabase Data!$A$1:$D$20 true'])
  expect(namesOf(reopen(opened))).toEqual(['Print_Area Data!$A$1 false', '_xlnm._FilterDatabase Data!$A$1:$D$10 true'])
})

test('formulas that cannot be calculated keep their texts and values', () => {
  // The last formula fills two cells.
  const spilling = '_xlfn.ANCHORARRAY(A1)'
  const texts = ['COUNT((A1,A2))', '@A1', 'A1#', '_xlfn.SINGLE(A1)', spilling, spilling]
  const workbook = testWorkbook({ Data: ['1', '2'], Other: [] })
  const sheet = workbook.sheets[0]!
  const formulaAtRow = (row: number) => new ParsedFormula(texts[row]!, new CellFormulaParent(sheet, row, 1), sheet)
  // One formula object serves both B5 and B6, and its array range covers the two cells.
  const spill = formulaAtRow(4)
  const range = new CellRectangle(1, 4, 1, 5)
  spill.array = { range, base: new CellRectangle(1, 4), wantedRange: range }
  for (const [row, text] of texts.entries()) {
    sheet.changeCell(row, 1, cell => {
      const formula = text === spilling ? spill : formulaAtRow(row)
      // The values 3 to 8 are set by hand, so a recalculation that replaced any of them would
      // show.
      cell.value = CellValue.number(row + 3)
      cell.formula = formula
    })
  }
  const opened = reopen(workbook)
  // Saves the opened workbook once more and returns text and number of each cell in column B of
  // one sheet, so the checks cover what reaches the file and not only the state in memory.
  const saved = (index = 0) => {
    const cells: unknown[] = []
    reopen(opened).sheets[index]!.visitExistingCells(new CellRectangle(1, 0, 1, 9), ({ formula, number }) => {
      cells.push([formula?.text, number])
    })
    return cells
  }
  recalculate(opened, RecalculationKind.Full)
  expect(saved()).toEqual(texts.map((text, row) => [text, row + 3]))
  const keptCells: string[] = []
  // Collects the addresses that are reported when an edit affects a formula whose old value is
  // kept. Changing A1 must report B1 alone, and B1 must still hold 3.
  opened.eventBus.handle('zyl_onFormulaKept', cell => void keptCells.push(cell))
  opened.sheets[0]!.getRangeByAddress('A1')!.setValueText('7')
  expect([keptCells, saved()[0]]).toEqual([['B1'], [texts[0], 3]])
  opened.sheets[0]!.getRangeByAddress('A1')!.setValueText('1')
  insertRows(opened.sheets[0]!, 0)
  const moved = [
    'COUNT((A2,A3))',
    ...texts.slice(1, 3),
    '_xlfn.SINGLE(A2)',
    '_xlfn.ANCHORARRAY(A2)',
    '_xlfn.ANCHORARRAY(A2)',
  ]
  expect(saved()).toEqual(moved.map((text, row) => [text, row + 3]))
  const [data, other] = opened.sheets
  // Moves B2:B4 to B1 on the other sheet. The cells that COUNT refers to stay behind, so its
  // references now need the sheet name.
  moveBlock(data!, new CellRectangle(1, 1, 1, 3), { row: 0, column: 1 }, { targetSheet: other })
  const onOther = ['COUNT((Data!A2,Data!A3))', '@A1', 'A1#']
  expect(saved(1)).toEqual(onOther.map((text, row) => [text, row + 3]))
})

test('results of formulas with INDIRECT or OFFSET, and of one that takes too long, stay the same when a workbook is opened', () => {
  // The first formula adds the x rows of the sheets Jan and Feb, 1 + 2 = 3, and the second counts
  // one row with Feb. The third reaches a sheet whose name begins with a digit and has no quotes.
  // The last multiplies 9999 rows by 702 columns, about seven million products, and NOW() makes it
  // due for calculation whenever the workbook is opened.
  const workbook = testWorkbook({
    Total: [
      `Jan | =SUMPRODUCT(SUMIF(INDIRECT("'"&A1:A2&"'!B:B"),"x",INDIRECT("'"&A1:A2&"'!C:C")))`,
      'Feb | =SUMPRODUCT(SUBTOTAL(103,OFFSET(A1,ROW(A1:A2)-1,0)),--(A1:A2="Feb"))',
      ' | =INDIRECT("1月!A1")',
      ' | =SUM(ROW($1:$9999)*COLUMN($A:$ZZ))+NOW()*0',
    ],
    Jan: [' | x | 1'],
    Feb: [' | x | 2'],
    '1月': ['4'],
  })
  const results = ({ sheets: [total] }: Workbook) =>
    [0, 1, 2, 3].map(row => total!.visitCell(row, 1, cell => cell?.value))
  workbook.sheets[0]!.changeCell(3, 1, cell => {
    // This value is not the true result of the slow formula, so it would be replaced if the
    // calculation ran to its end.
    cell.value = CellValue.number(5)
  })
  expect(results(workbook)).toEqual([3, 1, 4, 5].map(CellValue.number))
  const opened = reopen(workbook)
  initAfterOpen(opened)
  // Goes through saving and opening a second time, so that a value changed by the first
  // recalculation would also be found.
  const again = reopen(opened)
  initAfterOpen(again)
  expect(results(again)).toEqual(results(workbook))
})

test('newer functions are saved with the prefix _xlfn, also in table totals', () => {
  const workbook = testWorkbook({ Data: ['A', '1', '=CONCAT(Sales[A])'] })
  // The column asks for a custom total but gets no formula of its own here. The text expected
  // below comes from the total cell A3.
  const columns = [new TableColumn({ name: 'A', totalsRowFunction: TotalsRowFunction.custom })]
  const ref = new CellRectangle(0, 0, 0, 2)
  workbook.sheets[0]!.tables = [new TablePart({ ref, displayName: 'Sales', totalsRowCount: 1, columns }).share()]
  const bytes = new XlsyFileWriter(workbook).write({ form: 'raw' })
  // Texts are stored with two bytes for each character. Removing the zero bytes leaves plain
  // letters that the pattern can find.
  const text = new TextDecoder('latin1').decode(bytes).replaceAll('\0', '')
  // One match comes from the cell and one from the total of the table column. On reading, the
  // prefix is taken off again.
  expect(text.match(/[\w.]*CONCAT\(Sales/g)).toEqual(['_xlfn.CONCAT(Sales', '_xlfn.CONCAT(Sales'])
  expect(reopen(workbook).sheets[0]!.tables[0]?.columns?.[0]?.totalsRowFormula).toBe('CONCAT(Sales[A])')
})

test('formulas of table columns follow renamed columns and moved cells, and undo restores them', () => {
  const workbook = testWorkbook({ Data: ['A|B|C', '1|2|3'] })
  // One formula that can be parsed, one that cannot, and a column without any.
  const formulas = ['Sales[[#This Row],[B]]*$E$1', 'no (formula', undefined]
  const columns = ['A', 'B', 'C'].map((name, i) => new TableColumn({ name, calculatedColumnFormula: formulas[i] }))
  const ref = new CellRectangle(0, 0, 2, 1)
  workbook.sheets[0]!.tables = [new TablePart({ ref, displayName: 'Sales', columns }).share()]
  initAfterOpen(workbook)
  const opened = reopen(reopen(workbook))
  const [sheet] = opened.sheets
  const saved = () => reopen(opened).sheets[0]!.tables[0]!.columns!.map(column => column.calculatedColumnFormula)
  expect(saved()).toEqual(formulas)
  sheet!.getRangeByAddress('B1')!.setValueText('Price')
  // The first formula follows the new column name. The text that cannot be parsed is no longer
  // saved once the header above it has changed.
  expect(saved()).toEqual(['Sales[[#This Row],[Price]]*$E$1', undefined, undefined])
  insertRows(sheet!, 0)
  expect(saved()[0]).toBe('Sales[[#This Row],[Price]]*Data!$E$2')
  removeColumns(sheet!, 1)
  // Removing column B destroys the reference to its table column, and the cell E2 becomes D2.
  expect(saved()[0]).toBe('#REF!*Data!$D$2')
  // undo() returns false once nothing is left to undo. After that even the text that cannot be
  // parsed must be back.
  while (opened.history.undo()) continue
  expect(saved()).toEqual(formulas)
})

test('the formula of a table column keeps its references when the first row is deleted, and follows its cells', () => {
  const workbook = testWorkbook({ Data: ['A|B', '1|=A2*2+B1', '3|=A3*2+B2', '4|=A4*2+B3'] })
  const columns = ['A', 'B'].map(name => new TableColumn({ name }))
  columns[1]!.calculatedColumnFormula = 'A2*2+B1'
  workbook.sheets[0]!.tables = [
    new TablePart({ ref: new CellRectangle(0, 0, 1, 3), displayName: 'Sums', columns }).share(),
  ]
  initAfterOpen(workbook)
  const sheet = workbook.sheets[0]!
  const saved = () => reopen(workbook).sheets[0]!.tables[0]!.columns![1]!.calculatedColumnFormula
  // Deletes the first data row. The stored formula is written as seen from the first data row, so
  // its text stays A2*2+B1 for the row that has moved up.
  removeRows(sheet, 1)
  expect(saved()).toBe('A2*2+B1')
  // A single changed cell counts as an exception and leaves the formula of the column alone.
  sheet.getRangeByAddress('B2')!.setValueText('=A2*5')
  expect(saved()).toBe('A2*2+B1')
  // Now both remaining data rows follow the new pattern, so it becomes the formula of the column.
  sheet.getRangeByAddress('B3')!.setValueText('=A3*5')
  expect(saved()).toBe('A2*5')
})

// Each case gives the formula of the column, the data rows and the formula expected after the
// insertion. B1 in the second and third case is the header, which does not move when a row is
// added below it.
test.each([
  ['A2*2', ['1|=A2*2', '3|=A3*2', '4|=A4*2'], 'A2*2'],
  ['SUM(B1,A2)', ['1|=SUM(B1,A2)', '3|=SUM(B2,A3)', '4|=SUM(B3,A4)'], 'SUM(B1,A2)'],
  // The only cell is no example, because it still refers to the header.
  ['SUM(B1,A2)', ['1|=SUM(B1,A2)'], 'SUM(Data!B1,Data!A3)'],
])('after a row is inserted above the first of a table, the column formula %s with the cells %j is %s', (...texts) => {
  const [formula, rows, expected] = texts
  const workbook = testWorkbook({ Data: ['A|B', ...rows] })
  const [sheet] = workbook.sheets
  const columns = ['A', 'B'].map(name => new TableColumn({ name }))
  columns[1]!.calculatedColumnFormula = formula
  sheet!.tables = [
    new TablePart({ ref: new CellRectangle(0, 0, 1, rows.length), displayName: 'Sums', columns }).share(),
  ]
  initAfterOpen(workbook)
  const saved = () => reopen(workbook).sheets[0]!.tables[0]!.columns![1]!.calculatedColumnFormula
  // Inserting and filling are one action, so the single undo below takes back both.
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    insertRows(sheet!, 1)
    fillInsertedRows(sheet!, new CellRectangle(0, 1, lastSheetColumn, 1))
  })
  expect(saved()).toBe(expected)
  workbook.history.undo()
  expect(saved()).toBe(formula)
})

test('exceptions in the first and last row of a table leave the formula of its column as it is', () => {
  // Only the middle cell follows the column formula A2*2; the first and last rows multiply by 3
  // instead.
  const workbook = testWorkbook({ Data: ['A|B', '1|=A2*3', '3|=A3*2', '4|=A4*3'] })
  const columns = ['A', 'B'].map(name => new TableColumn({ name }))
  columns[1]!.calculatedColumnFormula = 'A2*2'
  workbook.sheets[0]!.tables = [
    new TablePart({ ref: new CellRectangle(0, 0, 1, 3), displayName: 'Sums', columns }).share(),
  ]
  initAfterOpen(workbook)
  const opened = reopen(workbook)
  const [sheet] = opened.sheets
  const saved = (index = 0) => reopen(opened).sheets[index]!.tables[0]!.columns![1]!.calculatedColumnFormula
  expect(saved()).toBe('A2*2')
  // An edit that is undone must leave no trace in the formula of the column.
  sheet!.getRangeByAddress('B4')!.setValueText('=A4*7')
  opened.history.undo()
  copyWorksheet(opened, sheet!)
  // Index 1 is the copied sheet, whose table must have the same formula as the original.
  expect([saved(0), saved(1)]).toEqual(['A2*2', 'A2*2'])
  insertRows(sheet!, 0)
  expect(saved()).toBe('Data!A3*2')
  // With the three data cells now agreeing on a factor of 3, the formula of the column changes to
  // theirs, both here and in a copy made afterwards.
  for (const row of [3, 4, 5]) sheet!.getRangeByAddress(`B${row}`)!.setValueText(`=A${row}*3`)
  copyWorksheet(opened, sheet!)
  expect([saved(0), saved(2)]).toEqual(['A3*3', 'A3*3'])
})

test('copied tables keep their column formulas, which then refer to the copy', () => {
  const workbook = testWorkbook({ Data: ['A|B|C|4', '1|2|3'] })
  // A reference to a column of the table itself, references to cells beside the table, and a text
  // that cannot be parsed.
  const formulas = ['Sales[[#This Row],[B]]*2', 'Data!$D$1*Data!E2', 'no (formula']
  const columns = ['A', 'B', 'C'].map((name, i) => new TableColumn({ name, calculatedColumnFormula: formulas[i] }))
  const ref = new CellRectangle(0, 0, 2, 1)
  workbook.sheets[0]!.tables = [
    new TablePart({ ref, displayName: 'Sales', columns, tableStyleInfo: new TableStyleInfo() }).share(),
  ]
  initAfterOpen(workbook)
  const opened = reopen(workbook)
  const [sheet] = opened.sheets
  // Copies the table four rows down on the same sheet, so its relative reference E2 becomes E6
  // there, while $D$1 stays.
  opened.history.runAction(0, () =>
    moveBlock(sheet!, ref, { row: 4, column: 0 }, { isCopy: true, targetSheet: sheet! }),
  )
  // The sheet is copied before the header is renamed and the row inserted. These two edits must
  // therefore show only on the first sheet.
  copyWorksheet(opened, sheet!)
  sheet!.getRangeByAddress('B5')!.setValueText('Price')
  insertRows(sheet!, 0)
  const saved = reopen(opened).sheets.map(({ tables }) =>
    tables.map(table => table.columns!.map(column => column.calculatedColumnFormula)),
  )
  // Each copied table has a new name and refers to itself by it. On the first sheet the inserted
  // row turns $D$1 into $D$2, E2 into E3 and E6 into E7. Only the original table keeps the text
  // that cannot be parsed.
  expect(saved).toEqual([
    [
      ['Sales[[#This Row],[B]]*2', 'Data!$D$2*Data!E3', 'no (formula'],
      ['Table1[[#This Row],[Price]]*2', 'Data!$D$2*Data!E7', undefined],
    ],
    [
      ['Table2[[#This Row],[B]]*2', "'Data (1)'!$D$1*'Data (1)'!E2", undefined],
      ['Table3[[#This Row],[B]]*2', "'Data (1)'!$D$1*'Data (1)'!E6", undefined],
    ],
  ])
})

test('dynamic array results still change their size after saving', () => {
  // D1 lists the letters whose number in column B is 1, and E1 takes as many rows of column B as
  // B1 says. Both start with a single cell.
  const opened = reopen(testWorkbook({ Data: ['a|1||=FILTER(A1:A3,B1:B3=1)|=OFFSET(B1,0,0,B1)', 'b|0', 'c|0'] }))
  const [sheet] = opened.sheets
  const shown = () =>
    [0, 1, 2].map(row =>
      [3, 4].map(column => sheet!.visitCell(row, column, cell => cell?.text ?? cell?.number)).join('|'),
    )
  expect(shown()).toEqual(['a|1', '|', '|'])
  sheet!.getRangeByAddress('B2')!.setValueText('1')
  sheet!.getRangeByAddress('B1')!.setValueText('2')
  // With B1 = 2 and B2 = 1 the filter finds only b, while OFFSET now returns the two rows 2 and 1.
  // One result moves on and the other grows, which works only if both are still dynamic after
  // saving.
  expect(shown()).toEqual(['b|2', '|1', '|'])
})

test('a data table stays in the saved file until an edit changes its cells or input cell', () => {
  const workbook = testWorkbook({ Data: ['5', ' | =A1*2 | 1', '7 | 14 | 7', '8 | 16 | 8', '9'] })
  // The table covers B3:C4, and A1 is its input cell.
  const ref = new CellRectangle(1, 2, 2, 3)
  setDataTables(workbook.sheets[0]!, [
    new StoredFormula({ t: FormulaType.dataTable, ref, r1: new CellRectangle(0, 0), dtr: false }).share(),
  ])
  const opened = reopen(reopen(workbook))
  const sheet = opened.sheets[0]!
  const saved = () => {
    const tables = reopen(opened).sheets[0]!.dataTables
    return tables.map(({ formula }) => `${formula.ref?.toA1()} ${formula.r1?.toA1()} ${formula.dtr}`).join()
  }
  expect([saved(), sheet.visitCell(2, 1, cell => cell?.number)]).toEqual(['B3:C4 A1 false', 14])
  // Each edit comes with the table expected in the file afterwards. A table that moves as a whole
  // is kept, with its input cell adjusted if that moves too. It is dropped when a row is inserted
  // inside it, its input cell is deleted or moved into it, or one of its cells is overwritten.
  const changes: [change: () => void, after: string][] = [
    [() => insertRows(sheet, 0), 'B4:C5 A2 false'],
    [() => insertRows(sheet, 1), 'B4:C5 A1 false'],
    [() => insertRows(sheet, 3), ''],
    [() => removeRows(sheet, 0), ''],
    [() => moveBlock(sheet, new CellRectangle(0, 0), { row: 2, column: 1 }), ''],
    [() => setValueText(sheet.getRangeByAddress('C4')!, '3'), ''],
  ]
  for (const [change, after] of changes) {
    change()
    expect(saved()).toBe(after)
    // Undoing each edit gives the next one the same starting point, and also shows that a dropped
    // table comes back.
    opened.history.undo()
    expect(saved()).toBe('B3:C4 A1 false')
  }
})

test('rows and cells of older files can be opened', () => {
  const stream = new MemoryStream()
  const writer = new BinaryCommonWriter(stream)
  const directory = new TableDirectoryWriter(stream, 2)
  const long = (type: number, value: number) => {
    stream.writeByte(type)
    stream.writeByte(4)
    stream.writeInt32(value)
  }
  // Writes a cell as nested records for address, type, formula and value. Address and formula are
  // optional; a cell without an address takes the place after the one before it.
  const cell = (ref: string | undefined, value: number, type: number, formula?: string) =>
    writer.writeItem(0, () => {
      if (ref) writer.writeItem(0, () => stream.writeStringBytes(ref))
      writer.writeItem(3, () => stream.writeByte(type))
      if (formula) {
        writer.writeItem(4, () => {
          stream.writeByte(12)
          stream.writeByte(0)
          stream.writeString(formula)
        })
      }
      writer.writeItem(5, () => stream.writeDouble(value))
    })
  const cells = (write: () => void) => {
    stream.writeByte(7)
    stream.writeByte(0)
    writer.writeItemWithLength(write)
  }
  directory.writeTable(XlsyTable.SharedStrings, () => {
    writer.writeItem(0, () => writer.writeItem(0, () => stream.writeStringBytes('old')))
  })
  directory.writeTable(XlsyTable.Worksheets, () =>
    writer.writeItem(0, () => {
      // The cells come before the number of their row, and the next row has no number.
      writer.writeItem(SheetRecord.Row, () => {
        cells(() => {
          // The value 0 is an index into the shared texts, which contain only old. The next cell
          // has no address and therefore becomes C3.
          cell('B3', 0, 3)
          cell(undefined, 8, 2, 'D3*2')
        })
        long(0, 3)
      })
      writer.writeItem(SheetRecord.Row, () => {
        stream.writeByte(2)
        stream.writeByte(8)
        stream.writeDouble(30)
        // This row has no number and follows row 3, so its only cell is A4.
        cells(() => cell(undefined, 1, 0))
      })
    }),
  )
  // The payload is turned into text so that the version in its header can be replaced for each run
  // of the loop.
  const payload = new TextDecoder('latin1').decode(writeTextEnvelope('XLSY', stream.getData()))
  for (const version of [1, 2]) {
    const opened = new Workbook()
    new XlsyFileReader().read(payload.replace('v10', `v${version}`), opened)
    const text = describeWorkbook(opened)
    expect(text).toContain('B3 String "old"\nC3 =D3*2 Number 8\nA4 Bool 1')
    // Row 4 has a height but no statement whether it is custom. In version 1 such a height counts
    // as custom, in version 2 it does not.
    expect(opened.sheets[0]!.rows.load(3)?.customHeight).toBe(version < 2)
    // The payload has no styles at all, yet the opened workbook must have the style Normal.
    expect(opened.cellStyles.all.map(({ name }) => name)).toEqual(['Normal'])
  }
})

test('bold, italic and colour missing in the font of a text run are the default ones, not those of the cell', () => {
  const workbook = testWorkbook({ Sheet1: ['x'] })
  const [sheet] = workbook.sheets
  // This font is not given to the cell. It only serves below as the base over which the fonts of
  // the runs are laid.
  const cellFont = new CellFont({ size: 20, bold: true, italic: true, color: new RgbColor({ rgb: 0xff0000 }) })
  sheet!.changeCell(0, 0, cell => {
    setRuns(cell, [new TextRun('cell '), new TextRun('own', new CellFont({ name: 'Arial' }).share())])
  })
  const shown = reopen(workbook).sheets[0]!.visitCell(0, 0, cell => cell!.runs!.map(({ font }) => font?.over(cellFont)))
  // A run without a font keeps none, so it looks like its cell.
  expect(shown[0]).toBeUndefined()
  const { name, size, bold, italic, color } = shown[1]!
  // The size was missing in the run and comes from the cell font. Bold and italic are false
  // instead of true, so the run must have got its own default values for them when it was read.
  expect([name, size, bold, italic]).toEqual(['Arial', 20, false, false])
  expect(areCellColorsEqual(color, DefaultStyles.font.color)).toBe(true)
})

test('saved rows have the default height of the sheet only if it is custom', () => {
  const heightsAfter = (customHeight: boolean) => {
    const workbook = testWorkbook({ Sheet1: ['x', 'x', 'x'] })
    const [sheet] = workbook.sheets
    // Sets the default height of the sheet. The three rows below it differ on purpose: one is
    // plain, one has a format and one is hidden.
    Object.assign(sheet!.allRows, { height: 15, customHeight })
    setFormat(sheet!.getRangeByAddress('2:2')!, fontProperties.bold, true)
    setRowsHidden(sheet!, true, 2)
    const { rows } = reopen(workbook).sheets[0]!
    return [0, 1, 2].map(row => rows.load(row)?.height)
  }
  // A default height that is not custom must not be written into the rows, not even into those
  // saved for their format or for being hidden.
  expect(heightsAfter(false)).toEqual([undefined, undefined, undefined])
  expect(heightsAfter(true)).toEqual([15, 15, 15])
})

test('rows and columns that a file hides with a size of 0 get the usual size when they are shown', () => {
  const workbook = testWorkbook({ Sheet1: ['x'] })
  const [sheet] = workbook.sheets
  // The default height of 0 hides rows that have no record of their own, such as row 6 in the
  // check below.
  Object.assign(sheet!.allRows, { height: 0, customHeight: true })
  sheet!.putColumn(1, Object.assign(new SheetColumn(1), { width: 0, customWidth: true }))
  const read = reopen(workbook).sheets[0]!
  expect([read.isRowHidden(5), read.isColumnHidden(1)]).toEqual([true, true])
  setRowsHidden(read, false, 5)
  setColumnsHidden(read, false, 1)
  // Showing one row also brings the default height of the sheet back to 15, and the row itself
  // does not count as having a custom height.
  expect([read.isRowHidden(5), read.format.defaultRowHeight, read.rows.load(5)?.customHeight]).toEqual([
    false,
    15,
    false,
  ])
  expect([read.isColumnHidden(1), read.columns[1]?.width]).toEqual([false, undefined])
})

test('records that cannot be read, and the formats that they refer to, are saved unchanged', () => {
  const workbook = testWorkbook()
  const part = Uint8Array.of(1, 2, 3)
  const first = new CellFormat({ font: new CellFont({ bold: true }) })
  const second = new CellFormat({ font: new CellFont({ italic: true }) })
  // Keeps the real method before it is replaced. Calling workbookRecords.write inside the
  // replacement would call the replacement again without end.
  const write = workbookRecords.write.bind(workbookRecords)
  // Adds to the regular records a part that the reader does not know, and two formats that such a
  // part could refer to by their index.
  const withPart = vi.spyOn(workbookRecords, 'write').mockImplementation((owner, context) => {
    write(owner, context)
    for (const format of [first, second]) context.differentialFormats.add(format)
    context.writer.writeItem(WorkbookRecord.FirstFurtherPart, () => context.stream.writeBytes(part))
  })
  const payload = new XlsyFileWriter(workbook).write()
  // From here on the real writer is used, so the part can reach the second file only by being kept
  // from the first.
  withPart.mockRestore()

  const opened = new Workbook()
  new XlsyFileReader().read(payload, opened)
  // The rule uses an equal copy of the second format. Saving must find the existing entry, so the
  // list still has two formats in their old order, including the first, which no rule uses.
  opened.sheets[0]!.conditionalFormats = [new CondFormatRule({ dxf: second.copy() }).share()]
  const again = new XlsyFileWriter(opened).write()
  // The kept part appears as its type, its length 3 in four bytes with the lowest first, and the
  // three unchanged bytes.
  expect(new TextDecoder('latin1').decode(parseTextEnvelope(again).data)).toContain(
    `${String.fromCharCode(WorkbookRecord.FirstFurtherPart)}\x03\0\0\0\x01\x02\x03`,
  )
  const { differentialFormats } = new XlsyFileReader().read(again, new Workbook())
  expect(differentialFormats.all.map(({ font }) => [font?.bold, font?.italic])).toEqual([
    [true, undefined],
    [undefined, true],
  ])
  const copied = new Workbook()
  new XlsyFileReader('data').read(again, copied)
  // A workbook opened only for its data does not carry everything along, so saving it gives a
  // shorter file.
  expect(new XlsyFileWriter(copied).write().length).toBeLessThan(again.length)
})
