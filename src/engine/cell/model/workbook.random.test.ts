import { describe, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { CellFont } from '../format/cell-font'
import { setCellFont } from './cells/cell-fonts'
import { setTypedText } from './cells/cell-values'
import { applyIncomingChanges, collectChangesToSend, readIncomingChanges } from './co-editing/change-stream'
import { isSameData } from './history/typed-values'
import type { Workbook } from './workbook'
import { copyWorksheet, createWorksheet, moveWorksheet, removeWorksheet } from './workbook-sheets'
import { describeWorkbook, testWorkbook } from './workbook.test-model'

/** Formulas read columns to the left of theirs, so that they never go in circles. */
function openWorkbook(): Workbook {
  resetEngine()
  return testWorkbook({
    Data: ['1 | =A1+A2 | =A1+B1', "2 | =Sums!A1 | 'quoted"],
    Sums: ['3 | =Data!A2*2 | =Total', '4 | text | =B1-Last!B1'],
    Last: ['5 | =Sums!A2'],
  })
}

const columns = ['A', 'B', 'C'] as const

/** One command of a user. */
function editOnce(workbook: Workbook, random: Random): void {
  const { sheets, history, dependencyGraph } = workbook
  const position = random.below(sheets.length)
  const sheet = sheets[position]!
  const column = random.below(3)
  const reference = (end: number) => {
    const prefix = random.pick('', `'${sheets[random.below(sheets.length)]!.name.replaceAll("'", "''")}'!`)
    return `${prefix}${columns[random.below(end)]}${1 + random.below(3)}`
  }
  const change = (step: Parameters<typeof sheet.changeCell>[2]) =>
    history.runAction(0, () => sheet.changeCell(random.below(3), column, step))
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
    () => {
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
  test.each(Array.from({ length: 12 }, (_, seed) => seed))('seed %i: undo, redo and others come to the same', seed => {
    const random = new Random(seed)
    const workbook = openWorkbook()
    const { history } = workbook
    const states = [describeState(workbook)]
    for (let step = 0; step < 25; step++) {
      editOnce(workbook, random)
      states[history.currentIndex + 1] = describeState(workbook)
    }
    while (history.undo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
    while (history.redo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])

    const recorded = history.unsentPoints.flatMap(({ items }) => items.filter(item => item.spanLength > 0))
    const changes = collectChangesToSend(workbook).map(({ bytes }) => bytes)
    const read = readIncomingChanges(workbook, changes)
    const isSame = read.map(
      (item, i) => 'data' in item && 'data' in recorded[i]! && isSameData(item.data, recorded[i].data),
    )
    expect([isSame.length, isSame.indexOf(false)]).toEqual([recorded.length, -1])
    const other = openWorkbook()
    applyIncomingChanges(other, readIncomingChanges(other, changes))
    expect(describeState(other)).toBe(describeState(workbook))
  })
})

/** Undo leads to the sheet that was changed, whichever was shown before. */
const describeState = (workbook: Workbook) => describeWorkbook(workbook).replace(' active', '')
