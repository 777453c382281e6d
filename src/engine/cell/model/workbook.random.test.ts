/*
 * Runs 25 random commands per seed on a small workbook and checks that its history leads back to
 * the recorded states. After each command the state is stored as text under its place in the
 * history, and undoing and then redoing everything must meet the same texts. Finally the recorded
 * changes are turned into bytes, read back and applied to a second, freshly opened workbook, which
 * must end up with the same text. The seed fixes the sequence, so a failing run can be repeated.
 */
import { describe, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { CellFont } from '../format/cell-font'
import { CellRectangle, lastSheetColumn, lastSheetRow } from './cell-rectangle'
import { setCellFont } from './cells/cell-fonts'
import { setTypedText } from './cells/cell-values'
import { applyIncomingChanges, collectChangesToSend, readIncomingChanges } from './co-editing/change-stream'
import { isSameData } from './history/typed-values'
import { changeOutlineLevels, setCollapsed, setSummaryBehind } from './lines/sheet-outline'
import { renameWorksheet, setFrozenCell, setSheetHidden, setViewSetting, viewSettings } from './sheet-settings'
import { resetRowHeights, setColumnWidth, setFittedColumnWidth, setRowHeight } from './lines/sheet-sizes'
import { insertRows, removeColumns } from './structure/insert-delete'
import { moveBlock } from './structure/move-block'
import type { Workbook } from './workbook'
import { copyWorksheet, createWorksheet, moveWorksheet, removeWorksheet } from './book/workbook-sheets'
import { describeWorkbook, testWorkbook } from './workbook.test-model'

/**
 * Opens a workbook in which formulas only read columns to the left of their own, so that no circular references arise.
 */
function openWorkbook(): Workbook {
  // The compared texts contain sheet ids and format numbers, so both workbooks of one seed have to
  // start from the same engine state to get equal ones.
  resetEngine()
  return testWorkbook({
    Data: ['1 | =A1+A2 | =A1+B1', "2 | =Sums!A1 | 'quoted"],
    Sums: ['3 | =Data!A2*2 | =Total', '4 | text | =B1-Last!B1'],
    Last: ['5 | =Sums!A2'],
  })
}

const columns = ['A', 'B', 'C'] as const

/** Runs one random command. */
function editOnce(workbook: Workbook, random: Random): void {
  const { sheets, history, dependencyGraph } = workbook
  const position = random.below(sheets.length)
  const sheet = sheets[position]!
  const column = random.below(3)
  // `end` is the column of the cell being typed into and is itself excluded: for C it is 2, which
  // leaves A and B. Quotes in sheet names are doubled, as in 'It''s'!B3.
  const reference = (end: number) => {
    const prefix = random.pick('', `'${sheets[random.below(sheets.length)]!.name.replaceAll("'", "''")}'!`)
    return `${prefix}${columns[random.below(end)]}${1 + random.below(3)}`
  }
  const first = random.below(4)
  const lines = { areRows: random.pick(true, false), first, last: random.pick(first, first + 2) }
  // One time in five the range covers the whole sheet. Otherwise it has one line or three, such as
  // 2 to 4.
  if (random.below(5) === 0) Object.assign(lines, { first: 0, last: lines.areRows ? lastSheetRow : lastSheetColumn })
  const change = (step: Parameters<typeof sheet.changeCell>[2]) =>
    history.runAction(0, () => sheet.changeCell(random.below(3), column, step))
  // The commands are closures and just the picked one runs, so the random numbers inside the
  // others are not drawn. Typing a formula does nothing in column A, which has no column to its
  // left, and column removal starts at D or later. Both keep formulas free of circles.
  random.pick(
    () => change(cell => setTypedText(cell, random.pick('7', '12%', 'abc', '', "'0"))),
    () =>
      column > 0 &&
      change(cell => setTypedText(cell, `=${reference(column)}+${random.pick(reference(column), 'Total')}`)),
    () =>
      change(cell => setCellFont(cell, new CellFont({ bold: random.pick(true, false), size: random.pick(11, 14) }))),
    () => createWorksheet(workbook, random.below(sheets.length + 1), random.pick('New', 'Data', undefined)),
    () => copyWorksheet(workbook, sheet, { position: random.below(sheets.length + 1) }),
    () => moveWorksheet(workbook, position, random.below(sheets.length)),
    () => removeWorksheet(workbook, position),
    () => renameWorksheet(sheet, random.pick('New', 'Data', "It's", 'x'.repeat(32))),
    () => setSheetHidden(sheet, random.pick(true, false)),
    () => setViewSetting(sheet, random.pick(...viewSettings), random.pick(true, false)),
    () => setFrozenCell(sheet, { row: random.below(3), column: random.below(3) }),
    () => setSummaryBehind(sheet, random.pick(true, false), random.pick(true, false)),
    () => changeOutlineLevels(sheet, lines, level => level + random.pick(1, -1)),
    () => setCollapsed(sheet, lines.areRows, lines.last + 1, true),
    () => setRowHeight(sheet, random.pick(20, 0, 500), lines.first, lines.last, random.pick(true, false)),
    () => resetRowHeights(sheet, lines.first, lines.last),
    () => setColumnWidth(sheet, random.pick(10, 0, 20), lines.first, lines.last),
    () => setFittedColumnWidth(sheet, true, random.pick(8.7109375, 12), lines.first, lines.last),
    () => insertRows(sheet, lines.first, Math.min(lines.last, 5)),
    () => removeColumns(sheet, 3 + random.below(3)),
    () =>
      moveBlock(
        sheet,
        new CellRectangle(0, 0, 2, 1),
        { row: random.below(5), column: 0 },
        { isCopy: random.pick(true, false) },
      ),
    () => {
      // Names point to column A, where no command types a formula, so a formula with Total in B or
      // C cannot close a circle.
      const reference = `'${sheet.name}'!$A$${1 + random.below(3)}`
      const name = random.pick('Total', 'Rate', 'total')
      dependencyGraph.editName(undefined, {
        name,
        sheetId: random.pick(undefined, sheet.id),
        reference,
        isTable: false,
      })
    },
  )()
}

describe('random commands', () => {
  test.each(Array.from({ length: 12 }, (_, seed) => seed))(
    'seed %i: undo, redo and other users arrive at the same state',
    seed => {
      const random = new Random(seed)
      const workbook = openWorkbook()
      const { history } = workbook
      const states = [describeState(workbook)]
      for (let step = 0; step < 25; step++) {
        editOnce(workbook, random)
        // Slot 0 holds the opened state, so after three recorded points the index is 2 and the
        // state goes to slot 3. A command that records nothing writes to the same slot again.
        states[history.currentIndex + 1] = describeState(workbook)
      }
      while (history.undo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
      // Has to run to the end, because the second workbook is later compared with the newest
      // state.
      while (history.redo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])

      const recorded = history.unsentPoints.flatMap(({ items }) => items.filter(item => item.spanLength > 0))
      const changes = collectChangesToSend(workbook).map(({ bytes }) => bytes)
      const read = readIncomingChanges(workbook, changes)
      const isSame = read.map(
        (item, i) => 'data' in item && 'data' in recorded[i]! && isSameData(item.data, recorded[i].data),
      )
      // Checks the count together with the position of the first difference, so that a failure
      // tells which item it was. -1 means that no item differs.
      expect([isSame.length, isSame.indexOf(false)]).toEqual([recorded.length, -1])
      const other = openWorkbook()
      // The bytes are read again for this workbook, as the first reading was made for the one that
      // sent them.
      applyIncomingChanges(other, readIncomingChanges(other, changes))
      expect(describeState(other)).toBe(describeState(workbook))
    },
  )
})

/** Describes the workbook without its active sheet, because undo activates the sheet that it changes. */
const describeState = (workbook: Workbook) => describeWorkbook(workbook).replace(' active', '')
