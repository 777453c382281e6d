/*
 * Checks how defined names are validated, edited, resolved and kept in step with changes to the
 * cells. The tests build a small workbook from rows of text, with cells separated by "|", define
 * names through the dependency graph, and compare formula texts and results as one string. Tests
 * that cover undo also compare a description of the whole workbook taken before and after. Changes
 * to cells run inside a history action, while names loaded as from a file bypass both history and
 * recalculation.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { CellRectangle, lastSheetColumn, wholeSheet } from '../model/cell-rectangle'
import { setTypedText } from '../model/cells/cell-values'
import { describeWorkbook, testWorkbook } from '../model/workbook.test-model'
import { addFilterOrTable } from '../model/filters/filter-creation'
import { resizeTable } from '../model/filters/table-structure'
import { deleteCells, insertCells } from '../model/structure/insert-delete'
import type { Workbook } from '../model/workbook'
import { recalculate, RecalculationKind } from '../model/book/workbook-recalculation'
import { moveWorksheet } from '../model/book/workbook-sheets'
import type { Worksheet } from '../model/worksheet'
import { registerMissingFunctions } from './missing-functions.test-model'
import type { NameRecord } from './changes/notices'
import { getRangesOfReference } from './text/reference-text'

beforeAll(registerMissingFunctions)

/**
 * An empty reference is enough where the record only identifies an existing name, because the
 * lookup uses just the name and the sheet id. As a new definition, an empty reference is refused.
 */
const nameOf = (name: string, reference: string, sheetId?: string): NameRecord => ({
  name,
  reference,
  sheetId,
  isTable: false,
})

/**
 * Gives the formula text and the result in one string, such as "total+1: 2", so one comparison
 * covers both. The text is the fallback when the cell has no number, which is how errors such as
 * #NAME? show up.
 */
function show(workbook: Workbook, address: string, sheet = workbook.sheets[0]!): string {
  const { r1, c1 } = CellRectangle.fromA1(address)!
  return sheet.visitCell(r1, c1, cell => `${cell?.formula?.text ?? ''}: ${cell?.number ?? cell?.text}`)
}

describe('checking a new name', () => {
  test.each([
    ['Total', 'ok'],
    ['A1', 'wrongName'],
    ['r1c1', 'wrongName'],
    ['1st', 'wrongName'],
    ['two words', 'wrongName'],
    ['true', 'wrongName'],
    ['taken', 'exists'],
    ['OTHER', 'ok'],
    ['_xlnm.Print_Area', 'reserved'],
  ])('the result for "%s" is "%s"', (text, reason) => {
    // The two names are in the scopes of different sheets, and the check only looks in the first
    // one. So "taken" exists, regardless of capitals, while "OTHER" is still free there.
    const { sheets, dependencyGraph } = testWorkbook({ Sheet1: ['1'], Sheet2: [] })
    dependencyGraph.editName(undefined, nameOf('Taken', 'Sheet1!$A$1', sheets[0]!.id))
    dependencyGraph.editName(undefined, nameOf('Other', 'Sheet1!$A$1', sheets[1]!.id))
    expect(dependencyGraph.names.check(text, sheets[0]!.id)).toEqual({ status: reason === 'ok', reason })
  })

  test('a name has at most 255 characters', () => {
    const { names } = testWorkbook({ Sheet1: [] }).dependencyGraph
    expect([255, 256].map(length => names.check('x'.repeat(length), undefined).reason)).toEqual(['ok', 'wrongName'])
  })
})

test('Formulas follow a name that is defined, changed, renamed and removed, also in undo', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | 2 | =total+1'] })
  const { dependencyGraph: graph, history } = workbook
  const states: string[] = []
  // Saves the state before each change, so that the last entry is what the next undo must restore.
  const step = (change: () => unknown, shown: string) => {
    states.push(describeWorkbook(workbook))
    change()
    expect(show(workbook, 'C1')).toBe(shown)
  }
  step(() => {}, 'total+1: #NAME?')
  // The first step changes nothing and so leaves nothing to undo. Its state must go, or the loop
  // below would undo once too often.
  states.pop()
  step(() => graph.editName(undefined, nameOf('Total', 'Sheet1!$A$1')), 'total+1: 2')
  // Without an old name, an edit of an existing name replaces its definition: 1 + 2 from the sum,
  // plus 1, is 4.
  step(() => graph.editName(undefined, nameOf('Total', 'SUM(Sheet1!$A$1:$B$1)')), 'total+1: 4')
  // The old name is found despite its different capitals, and the formula's own text changes with
  // the renaming. Removing the name in the next step leaves the text alone and only turns the
  // result into an error.
  step(() => graph.editName(nameOf('total', ''), nameOf('Sum', 'SUM(Sheet1!$A$1:$B$1)')), 'Sum+1: 4')
  step(() => graph.removeName(nameOf('Sum', '')), 'Sum+1: #NAME?')
  while (states.length > 0) {
    history.undo()
    expect(describeWorkbook(workbook)).toBe(states.pop())
  }
  while (history.redo()) continue
  expect(show(workbook, 'C1')).toBe('Sum+1: #NAME?')
})

test('A formula waits for a missing name again when a renaming is undone', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =Later | =First'] })
  const { dependencyGraph: graph, history } = workbook
  graph.editName(undefined, nameOf('First', 'Sheet1!$A$1'))
  // Formulas that refer to First are rewritten to Later, so C1 joins B1, which had been waiting
  // for that name.
  graph.editName(nameOf('First', ''), nameOf('Later', 'Sheet1!$A$1'))
  expect([show(workbook, 'B1'), show(workbook, 'C1')]).toEqual(['Later: 1', 'Later: 1'])
  // Undo must not rename the readers of Later back to First, since B1 reads Later too but was
  // never renamed. The text of C1 comes back from the history instead.
  history.undo()
  expect([show(workbook, 'B1'), show(workbook, 'C1')]).toEqual(['Later: #NAME?', 'First: 1'])
})

test('A refused edit of a name changes nothing', () => {
  const workbook = testWorkbook({ Sheet1: ['1'] })
  const { dependencyGraph: graph, history } = workbook
  const errors: number[] = []
  workbook.eventBus.handle('zyl_onError', id => void errors.push(id))
  const first = graph.editName(undefined, nameOf('First', 'Sheet1!$A$1'))!
  graph.editName(undefined, nameOf('Second', 'Sheet1!$A$1'))
  const [before, points] = [describeWorkbook(workbook), history.points.length]
  // In order: the new name is taken, the name looks like a cell, the definition is empty, the
  // definition can't be parsed, and the name to change doesn't exist. Only the unparsable
  // definition triggers an error event, hence the single error expected below.
  expect([
    graph.editName(first, nameOf('Second', 'Sheet1!$A$1')),
    graph.editName(undefined, nameOf('A1', 'Sheet1!$A$1')),
    graph.editName(undefined, nameOf('Third', '')),
    graph.editName(undefined, nameOf('Third', '1+*')),
    graph.editName(nameOf('Missing', ''), nameOf('Third', '1')),
  ]).toEqual([undefined, undefined, undefined, undefined, undefined])
  expect([describeWorkbook(workbook), history.points.length, errors.length]).toEqual([before, points, 1])
})

test('Names of a sheet take precedence over names of the workbook', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =Rate'], Sheet2: ['2 | =Rate | =Sheet1!Rate'] })
  const { dependencyGraph: graph, sheets } = workbook
  const [sheet1, sheet2] = sheets as [(typeof sheets)[0], (typeof sheets)[0]]
  graph.editName(undefined, nameOf('Rate', 'Sheet2!$A$1'))
  const ownName = graph.editName(undefined, nameOf('Rate', 'Sheet1!$A$1', sheet1.id))!
  const all = () => [show(workbook, 'B1'), show(workbook, 'B1', sheet2), show(workbook, 'C1', sheet2)]
  expect(all()).toEqual(['Rate: 1', 'Rate: 2', 'Sheet1!Rate: 1'])
  // Renaming the sheet's name only rewrites formulas that resolve to it. B1 of the second sheet
  // has the same text but means the workbook's name, so it stays as it is.
  graph.editName(ownName, nameOf('Own', 'Sheet1!$A$1', sheet1.id))
  expect(all()).toEqual(['Own: 1', 'Rate: 2', 'Sheet1!Own: 1'])
})

test('A range can begin at the cell of a name, as in First:A3', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =SUM(First:A3)', '2', '3'] })
  workbook.dependencyGraph.editName(undefined, nameOf('First', 'Sheet1!$A$1'))
  // Changes A2, which is neither the cell of the name nor written in the formula, to prove that
  // the whole range is watched: 1 + 7 + 3 = 11.
  workbook.history.runAction(0, () => workbook.sheets[0]!.changeCell(1, 0, cell => setTypedText(cell, '7')))
  expect(show(workbook, 'B1')).toBe('SUM(First:A3): 11')
})

test('Names that refer to each other in a circle are errors', () => {
  const workbook = testWorkbook({ Sheet1: ['=One'] })
  workbook.dependencyGraph.editName(undefined, nameOf('One', 'Two+1'))
  // One is still being resolved when Two asks for it again, which yields #NAME? instead of endless
  // recursion.
  workbook.dependencyGraph.editName(undefined, nameOf('Two', 'One+1'))
  expect(show(workbook, 'A1')).toBe('One: #NAME?')
})

test('Names that are nested too deeply are errors, but formulas with them can be typed', () => {
  const workbook = testWorkbook({ Sheet1: ['1'] })
  const { names } = workbook.dependencyGraph
  names.load(nameOf('n_0', 'Sheet1!$A$1'))
  // Each name adds 1 to the one before, so n_60 is 1 + 60 = 61 and needs 61 nested names, within
  // the limit of 64. n_4999 reaches the limit and becomes an error.
  for (let i = 1; i < 5000; i++) names.load(nameOf(`n_${i}`, `n_${i - 1}+1`))
  const type = (column: number, text: string) =>
    workbook.history.runAction(0, () => workbook.sheets[0]!.changeCell(0, column, cell => setTypedText(cell, text)))
  expect([type(1, '=n_60'), type(2, '=n_4999')]).toEqual([true, true])
  expect([show(workbook, 'B1'), show(workbook, 'C1')]).toEqual(['n_60: 61', 'n_4999: #NAME?'])
})

test('A reference without "$" in a name is relative to the cell that uses the name', () => {
  const workbook = testWorkbook({ Sheet1: ['=Below | =Below', '5 | 6'] })
  // The reference is stored as if the reader were A1, so it means one row down in the same column:
  // A2 for A1, and B2 for B1.
  workbook.dependencyGraph.editName(undefined, nameOf('Below', 'Sheet1!A2'))
  expect([show(workbook, 'A1'), show(workbook, 'B1')]).toEqual(['Below: 5', 'Below: 6'])
  workbook.history.runAction(0, () => workbook.sheets[0]!.changeCell(1, 1, cell => setTypedText(cell, '7')))
  expect(show(workbook, 'B1')).toBe('Below: 7')
})

// Parts with "$" move with the inserted cells, while relative parts stay, as they count from the
// reader. Relative parts wrap around at the sheet's edge: from column D, XFC is three columns
// further, which is B. Likewise XFB1048576 means column A in the row above, so the first row reads
// an empty cell as 0.
test.each([
  // name               inserted  name afterwards       results
  ['Data!$B1', '1:1', 'Data!$B1', [10, 30, 40]],
  ['Data!$B1', 'A:A', 'Data!$C1', [10, 30, 40]],
  ['Data!XFC$1', '1:1', 'Data!XFC$2', [10, 10, 10]],
  ['SUM(Data!$B$1:$B1)', '1:1', 'SUM(Data!$B$2:$B1)', [10, 40, 80]],
  ['Data!XFB1048576', '1:1', 'Data!XFB1048576', [0, 1, 3]],
  ['SUM(Data!$B:$B)', '1:1', 'SUM(Data!$B:$B)', [80, 80, 80]],
])('With the name %s, formulas read the same cells after %s is inserted and the second row deleted', (...row) => {
  const [reference, inserted, text, results] = row
  const workbook = testWorkbook({ Data: ['1 | 10', '2 | 20', '3 | 30', '4 | 40'] })
  const [sheet] = workbook.sheets as [Worksheet]
  const { history, dependencyGraph } = workbook
  dependencyGraph.editName(undefined, nameOf('Rate', reference))
  history.runAction(0, () =>
    sheet.visitEveryCell(CellRectangle.fromA1('D1:D4')!, cell => void setTypedText(cell, '=Rate')),
  )
  const before = describeWorkbook(workbook)
  insertCells(sheet, CellRectangle.fromA1(inserted)!, 'down')
  // The row is searched by its value because the insertion may have moved it. Going column by
  // column matters: with XFB1048576, a formula in column D also shows 2, but one row lower.
  const second = sheet.visitExistingByColumn(wholeSheet, ({ number, row: at }) => (number === 2 ? at : undefined))!
  deleteCells(sheet, new CellRectangle(0, second, lastSheetColumn, second), 'up')
  const found: unknown[] = []
  sheet.visitExistingCells(wholeSheet, ({ formula, number }) => {
    if (formula) found.push(number)
  })
  expect([dependencyGraph.findName('Rate', undefined)?.reference, found]).toEqual([text, results])
  // Insertion and deletion are separate steps in the history, so both must be undone to get back
  // to the saved state.
  history.undo()
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('A name for all rows of a table grows with the table, unless its reference is relative', () => {
  const workbook = testWorkbook({ Data: ['Size', '1', '2'] })
  const [sheet] = workbook.sheets as [Worksheet]
  const { names } = workbook.dependencyGraph
  addFilterOrTable(sheet, CellRectangle.fromA1('A1:A3')!, 'TableStyleMedium2')
  names.edit(undefined, nameOf('Sizes', 'Data!$A$2:$A$3'))
  names.edit(undefined, nameOf('NextTwo', 'Data!A2:A3'))
  resizeTable(sheet, sheet.tables[0]!, CellRectangle.fromA1('A1:A4')!)
  const textOf = (name: string) => names.find(name, undefined)?.reference
  expect([textOf('Sizes'), textOf('NextTwo')]).toEqual(['Data!$A$2:$A$4', 'Data!A2:A3'])
})

test('A relative reference in a name is updated when a result fills more cells and when undo restores deleted cells', () => {
  const workbook = testWorkbook({ Sheet1: ['=Below | 1', '=IF(B1=1,B2:B3,B2:B4) | 4', ' | 5', ' | 6'] })
  const [sheet] = workbook.sheets as [Worksheet]
  workbook.dependencyGraph.editName(undefined, nameOf('Below', 'Sheet1!A4'))
  // With 1 in B1, the result of A2 fills only A2:A3, so A4 is empty and reads as 0. With 2 it
  // fills A2:A4, and A4 becomes 6 without being edited itself.
  expect(show(workbook, 'A1')).toBe('Below: 0')
  workbook.history.runAction(0, () => sheet.changeCell(0, 1, cell => setTypedText(cell, '2')))
  expect(show(workbook, 'A1')).toBe('Below: 6')
  deleteCells(sheet, new CellRectangle(0, 3), 'up')
  // Deletes the reader after the cell it reads, so undo brings back the reader first and A4 only
  // afterwards. The name must then find A4 again.
  deleteCells(sheet, new CellRectangle(0, 0, 0, 2), 'up')
  workbook.history.undo()
  workbook.history.undo()
  expect(show(workbook, 'A1')).toBe('Below: 6')
})

test('Definitions from files keep their texts, even if they are unusual or very long', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =Long'] })
  const { names } = workbook.dependencyGraph
  const definitions = { Odd: '(Sheet1!$A$1,Sheet1!$B$2)', Long: `Sheet1!$A$1${'+Sheet1!$A$1'.repeat(999)}` }
  for (const [name, reference] of Object.entries(definitions)) {
    names.load(nameOf(name, reference))
    expect(names.find(name, undefined)?.reference).toBe(reference)
  }
  // Loading a name doesn't recalculate its readers, so B1 needs this to get its value: 1 + 999
  // times 1 = 1000.
  recalculate(workbook, RecalculationKind.Full)
  expect(show(workbook, 'B1')).toBe('Long: 1000')
  // Renaming passes the unchanged definition along, which is accepted even if it would be refused
  // as a new one.
  const renamed = workbook.dependencyGraph.editName(nameOf('Odd', ''), nameOf('Even', definitions.Odd))
  expect(renamed?.reference).toBe(definitions.Odd)
})

test('A name can refer to several areas', () => {
  const workbook = testWorkbook({
    Sheet1: ['1 | =Parts', '2 | =SUM(Parts,A1)+COUNT(Parts)', ' | =IF(TRUE,SUM(1,Parts),0)', ' | =ABS(Parts)', ' || 4'],
  })
  workbook.dependencyGraph.editName(undefined, nameOf('Parts', 'Sheet1!$A$1:$A$2,Sheet1!$C$5'))
  const ranges = getRangesOfReference('Parts', workbook.sheets[0]!)
  expect(ranges.map(({ rectangle }) => rectangle.toA1())).toEqual(['A1:A2', 'C5'])
  const shown = ['B1', 'B2', 'B3', 'B4'].map(address => show(workbook, address).split(': ')[1])
  // The areas hold 1, 2 and 4. B2 is 7 + 1 for the sum plus 3 for the count, and B3 is 1 + 7.
  // Where a single value is needed, as in B1 and ABS, several areas give #VALUE!.
  expect(shown).toEqual(['#VALUE!', '11', '8', '#VALUE!'])
})

test('A name keeps referring to the sheet on which it was defined', () => {
  const workbook = testWorkbook({ Sheet1: ['1', '=Here'], Other: ['5'] })
  workbook.showSheet(workbook.sheets[1]!)
  const name = workbook.dependencyGraph.editName(undefined, nameOf('Here', '$A$1'))
  // The active sheet supplied the missing sheet name in the definition. After the move, Sheet1 is
  // at index 1, and the name must follow the sheet Other and not its old position.
  moveWorksheet(workbook, 1, 0)
  expect([name?.reference, show(workbook, 'A2', workbook.sheets[1])]).toEqual(['Other!$A$1', 'Here: 5'])
})

test('The list of names leaves out hidden and built-in ones, and broken ones on request', () => {
  const workbook = testWorkbook({ Sheet1: ['1'], Sheet2: [] })
  const { dependencyGraph: graph, sheets } = workbook
  graph.editName(undefined, nameOf('b', 'Sheet1!$A$1'))
  graph.editName(undefined, nameOf('a', 'Sheet1!$A$1', sheets[0]!.id))
  graph.editName(undefined, nameOf('d', '#REF!+1', sheets[1]!.id))
  graph.editName(undefined, { ...nameOf('hidden', '1'), isHidden: true })
  // An edit accepts a built-in name, although the check for new names reports it as reserved. The
  // list has to filter it out.
  graph.editName(undefined, nameOf('_xlnm.Print_Area', 'Sheet1!$A$1', sheets[0]!.id))
  const list = (...args: Parameters<typeof graph.names.list>) => graph.names.list(...args).map(({ name }) => name)
  expect([
    list({ kind: 'sheet' }),
    list({ kind: 'sheetAndWorkbook' }),
    list({ kind: 'all' }),
    list({ kind: 'all', skipsBroken: true }),
  ]).toEqual([['a'], ['a', 'b'], ['a', 'b', 'd'], ['a', 'b']])
})
