/*
 * Tests formulas with random edits and random expressions. The first test makes each edit in two
 * workbooks, one with shared formulas and one without, and expects equal descriptions, no stray
 * formula cells and no change after a full recalculation. It then walks the first workbook through
 * undo and redo and compares it with the states stored on the way. The second test changes the
 * inputs of a random formula and compares its results with those of a new workbook. Random numbers
 * come from a seeded generator, so an additional draw anywhere changes what follows it.
 */
import { beforeAll, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { CellRectangle, wholeSheet } from '../model/cell-rectangle'
import { setTypedText } from '../model/cells/cell-values'
import { visitFormulaCells } from '../model/cells/formula-cells'
import { describeWorkbook, testWorkbook } from '../model/workbook.test-model'
import {
  deleteCells,
  insertCells,
  insertColumns,
  insertRows,
  removeColumns,
  removeRows,
} from '../model/structure/insert-delete'
import { moveBlock } from '../model/structure/move-block'
import { renameWorksheet } from '../model/sheet-settings'
import type { Workbook } from '../model/workbook'
import { copyWorksheet, moveWorksheet, removeWorksheet } from '../model/book/workbook-sheets'
import type { Worksheet } from '../model/worksheet'
import { registerMissingFunctions } from './missing-functions.test-model'
import { enterArrayFormula, fillFormula } from './range-formulas.test-model'

beforeAll(registerMissingFunctions)

/**
 * References and blocks start within A1:H8, close to the filled cells A1:D4, so that edits often
 * hit something that a formula uses. It can't exceed the number of letters in `cell`, or column
 * names would become "undefined".
 */
const size = 8

/**
 * Draws the parts of an edit. Sheet names are read when a reference is drawn, so references follow
 * earlier renames, moves and removals.
 */
class Edits {
  readonly random: Random
  private readonly workbook: Workbook

  constructor(seed: number, workbook: Workbook) {
    this.random = new Random(seed)
    this.workbook = workbook
  }

  cell(): string {
    const dollar = () => this.random.pick('', '', '$')
    return `${dollar()}${'ABCDEFGH'[this.random.below(size)]}${dollar()}${1 + this.random.below(size)}`
  }

  reference(): string {
    const names = this.workbook.sheets.map(({ name }) => name)
    // Half of the references name no sheet. The last choice spans from the first to the last
    // sheet, which makes moving, copying or removing a sheet matter to the formula.
    const sheet = this.random.pick('', '', '', `'${names[0]}'!`, `'${names[1]}'!`, `'${names[0]}:${names.at(-1)}'!`)
    return (
      sheet +
      this.random.pick(
        () => this.cell(),
        () => this.cell(),
        () => `${this.cell()}:${this.cell()}`,
        () => this.random.pick('A:A', '3:4', 'B:$C', 'D3:D1048576'),
      )()
    )
  }

  /**
   * The choices are functions, so only the picked one draws further random numbers.
   */
  formula(): string {
    return this.random.pick(
      () => `${this.cell()}+1`,
      () => `SUM(${this.reference()})`,
      () => `SUM(${this.reference()},${this.reference()})*2`,
      () => `${this.cell()}-${this.cell()}`,
      () => 'Total+1',
      () => `ROW()+SUM(${this.reference()})`,
    )()
  }

  /**
   * A block is one to three rows high and wide. It can reach two cells beyond H8, so not every
   * block lies within the cells that references name.
   */
  block(): CellRectangle {
    const c1 = this.random.below(size)
    const r1 = this.random.below(size)
    return new CellRectangle(c1, r1, c1 + this.random.below(3), r1 + this.random.below(3))
  }
}

function start(): Workbook {
  const rows = ['1 | 2 | 3 | 4', '5 | 6 | 7 | 8', '9 | 10 | 11 | 12', '13 | 14 | 15 | 16']
  const workbook = testWorkbook({ Sheet1: rows, Other: rows })
  // The name starts with the value 6 + 7 + 10 + 11 = 34. Its reference is absolute, so it means
  // the same cells from wherever it is used.
  const name = { name: 'Total', reference: 'SUM(Sheet1!$B$2:$C$3)', sheetId: undefined, isTable: false }
  workbook.dependencyGraph.names.edit(undefined, name)
  return workbook
}

/** Makes the same random edit in all workbooks. Only the first workbook uses shared formulas. */
function edit(edits: Edits, workbooks: readonly Workbook[]): void {
  // Everything random is drawn here, before the loop over the workbooks. The steps run once for
  // each workbook and must not draw themselves, or the two workbooks would get different edits.
  const { random } = edits
  // Only the first two sheets are edited. They exist at every step, because a sheet is removed
  // only if there are more than two. Copying stops at four sheets.
  const sheetIndex = random.below(2)
  const other = random.below(2)
  const block = edits.block()
  const { r1, c1 } = block
  const text = edits.formula()
  const number = String(random.below(100))
  const spilled = `=${edits.block().toA1()}*2`
  const { r1: row, c1: column } = edits.block()
  const isCopy = random.below(2) === 0
  // Drawn outside the step, so that the copied sheet has the same id in both workbooks.
  const sheetId = `copy ${random.below(1e9)}`
  const step = random.pick<readonly ((sheet: Worksheet, isFirst: boolean) => unknown)[]>(
    (sheet, isFirst) => fillFormula(sheet, block, text, { isShared: isFirst }),
    (sheet, isFirst) => fillFormula(sheet, new CellRectangle(c1, r1, c1, r1 + 5), text, { isShared: isFirst }),
    sheet => sheet.changeCell(r1, c1, cell => setTypedText(cell, number)),
    sheet => sheet.changeCell(r1, c1, cell => setTypedText(cell, spilled)),
    sheet => sheet.changeCell(r1, c1, cell => setTypedText(cell, '')),
    sheet => insertRows(sheet, r1, block.r2),
    sheet => removeRows(sheet, r1, block.r2),
    sheet => insertColumns(sheet, c1, block.c2),
    sheet => removeColumns(sheet, c1, block.c2),
    sheet => insertCells(sheet, block, 'down'),
    sheet => insertCells(sheet, block, 'right'),
    sheet => deleteCells(sheet, block, 'up'),
    sheet => deleteCells(sheet, block, 'left'),
    sheet => moveBlock(sheet, block, { row, column }, { isCopy, targetSheet: sheet.workbook.sheets[other]! }),
    sheet => enterArrayFormula(sheet, block, spilled),
    sheet => renameWorksheet(sheet, `${sheetIndex} ${number}`),
    ({ workbook }) => moveWorksheet(workbook, sheetIndex, row % workbook.sheets.length),
    ({ workbook }) => workbook.sheets.length > 2 && removeWorksheet(workbook, sheetIndex),
    sheet =>
      sheet.workbook.sheets.length < 4 && copyWorksheet(sheet.workbook, sheet, { position: sheetIndex, sheetId }),
    sheet => editName(sheet, `Total${number}`, spilled.slice(1)),
  )
  // Each edit is an action of its own in the history, which lets the test undo the edits one by
  // one.
  for (const workbook of workbooks) {
    workbook.history.runAction(0, () => step(workbook.sheets[sheetIndex]!, workbook === workbooks[0]))
  }
}

/** Renames the only name of the workbook and changes its definition. */
function editName({ workbook }: Worksheet, name: string, reference: string): void {
  // The sheet name is read now because earlier edits may have renamed or moved the sheet. With the
  // block B2:C3 the definition becomes `SUM('Other'!B2:C3*2)`. `formula` still writes "Total"
  // afterwards, so later formulas can refer to a name that no longer exists.
  const [old] = workbook.dependencyGraph.namesOf(undefined)
  const sheetName = workbook.sheets[1]!.name
  workbook.dependencyGraph.editName(old, {
    name,
    reference: `SUM('${sheetName}'!${reference})`,
    sheetId: undefined,
    isTable: false,
  })
}

/**
 * Compares two descriptions of a workbook. Results of circular formulas depend on earlier calculations, so only their
 * texts are compared. After undo the results are compared too, because undo restores them.
 */
function expectSame(one: string, other: string, what: string, { isUndo = false } = {}): void {
  // One workbook containing " always" is enough to leave out the results of both. The first
  // workbook is recalculated fully after each step and the second isn't, so such results may
  // differ.
  const hasHistory = !isUndo && [one, other].some(state => state.includes(' always'))
  const comparable = (state: string) => {
    // An empty cell without a format is treated like a missing one.
    const text = state.replaceAll(/ #\d+| active| always|^[A-Z]+\d+ Empty\n/gm, '')
    // Without results, a line such as "B2 Number 5" shrinks to "B2" and is then removed
    // completely. Lines with more than an address and a result keep the rest.
    return hasHistory ? text.replaceAll(/ (Number|Error)\b.*/g, '').replaceAll(/^[A-Z]+\d+\n/gm, '') : text
  }
  expect(comparable(one), what).toBe(comparable(other))
}

/**
 * Returns cells whose formula isn't registered or has a range without the cell. Such cells wouldn't be recalculated.
 */
function strayCells(workbook: Workbook): string[] {
  const found: string[] = []
  for (const sheet of workbook.sheets) {
    visitFormulaCells(sheet, wholeSheet, (formula, row, column) => {
      // A shared or array formula belongs to all cells of its range, any other formula only to its
      // own cell.
      const range = (formula.shared ?? formula.array)?.range ?? formula.cell
      const isListening = workbook.dependencyGraph.isRegistered(formula)
      if (!isListening || !range.containsCell(row, column))
        found.push(`${new CellRectangle(column, row).toA1()} of ${range.toA1()}`)
    })
  }
  return found
}

function recalculateAll(workbook: Workbook): void {
  // All sheets are marked before the single calculation, so a formula can't read a result of
  // another sheet that still counts as up to date.
  for (const sheet of workbook.sheets) workbook.dependencyGraph.markRangeDirty(sheet.id, wholeSheet)
  workbook.dependencyGraph.recalculate()
}

test.each([1, 2, 3])(
  'seed %i: formulas follow random edits and undo, and show the same results after a full recalculation',
  seed => {
    const workbooks = [start(), start()]
    const [workbook] = workbooks as [Workbook, Workbook]
    const edits = new Edits(seed, workbook)
    const { history } = workbook
    // Descriptions by history index. The state before the first edit is included, as undo has to
    // get back there too.
    const states = new Map([[history.currentIndex, describeWorkbook(workbook)]])
    for (let step = 0; step < 25; step++) {
      edit(edits, workbooks)
      const [shared, single] = workbooks.map(describeWorkbook)
      expectSame(shared!, single!, `step ${step}`)
      expect(workbooks.flatMap(strayCells), `step ${step}`).toEqual([])
      // Only the first workbook is recalculated. Its description must stay exactly the same, so a
      // cell that an edit failed to mark as dirty shows up here.
      recalculateAll(workbook)
      expect(describeWorkbook(workbook), `step ${step}, calculated`).toBe(shared)
      // If an edit leaves the index unchanged, its state replaces the one stored under that index.
      states.set(history.currentIndex, shared!)
    }
    const expectState = (what: string) => {
      const state = states.get(history.currentIndex)!
      expectSame(describeWorkbook(workbook), state, `${what} ${history.currentIndex}`, { isUndo: true })
      expect(strayCells(workbook), `${what} ${history.currentIndex}`).toEqual([])
    }
    // Stopping at the lowest stored index keeps undo within the states that the map knows.
    const first = Math.min(...states.keys())
    while (history.currentIndex > first) {
      history.undo()
      expectState('undone to')
    }
    while (history.redo()) expectState('redone to')
    // Undoes everything again without comparing in between, to check that redone edits can be
    // undone as well.
    while (history.currentIndex > first) history.undo()
    expectState('undone again to')
  },
)

/** Returns a random expression that refers to the inputs A1:C3, which are numbers, texts or empty. */
function expression(random: Random, depth = 0): string {
  const part = (): string => expression(random, depth + 1)
  const simple = [() => 'A1:A3', () => 'A1:C1', () => 'A1:C3', () => 'B2', () => 'C:C', () => '{1;2}']
  // Ends the recursion: the fourth level consists only of references and a constant.
  if (depth === 3) return random.pick(...simple)()
  // The choices are functions here too. Otherwise every call would build all nested expressions
  // just to use one.
  return random.pick<readonly (() => string)[]>(
    ...simple,
    () => `${part()}*${part()}`,
    () => `IF(B2>1,${part()},${part()})`,
    () => `IFERROR(${part()},${part()})`,
    () => `CHOOSE(B2,${part()},${part()})`,
    () => `FILTER(A1:A3,B1:B3>1,${part()})`,
    () => `SEQUENCE(B2,C2)`,
    () => `OFFSET(A1,0,0,B2,C2)`,
    () => `INDIRECT("A1:A"&B2)`,
    () => `XLOOKUP(B2,A1:A3,A1:C3)`,
    // Sorting whole columns takes seconds.
    () => `SORT(${part().replaceAll('C:C', 'C1:C9')})`,
    () => `UNIQUE(${part()})`,
    () => `SUM(${part()})`,
    () => `B1:INDEX(B1:B3,B2)`,
    () => `ROW(A1:A3)`,
    () => `TEXTSPLIT(B2&",x",",")`,
  )()
}

test.each([1, 2, 3])('seed %i: changing inputs gives the same results as entering the formula again', seed => {
  const random = new Random(seed)
  // Formulas would be stopped on a busy machine.
  platform.elapsed = () => 0
  // The cells E1:M13. The formula is in E1, so its results spill away from the inputs in A1:C3.
  // Results beyond this area, such as the rest of a whole column, are not compared.
  const results = new CellRectangle(4, 0, 12, 12)
  const show = ({ sheets }: Workbook): string[] => {
    const shown: string[] = []
    sheets[0]!.visitExistingCells(results, cell => {
      if (!cell.isEmpty()) shown.push(`${cell.row},${cell.column}: ${cell.number ?? cell.text}`)
    })
    return shown
  }
  for (let round = 0; round < 40; round++) {
    const formula = `=${expression(random)}`
    const inputs = Array.from({ length: 3 }, () => Array.from({ length: 3 }, () => String(random.below(4))))
    const type = (workbook: Workbook, row: number, column: number, text: string) =>
      workbook.history.runAction(0, () => workbook.sheets[0]!.changeCell(row, column, cell => setTypedText(cell, text)))
    // Builds a workbook from the current inputs and enters the formula last, so no result in it
    // can be left over from earlier inputs.
    const enter = (): Workbook => {
      const workbook = testWorkbook({ Sheet1: inputs.map(row => row.join('|')) })
      type(workbook, 0, results.c1, formula)
      return workbook
    }
    const workbook = enter()
    // The changes add up in the same workbook. If B2 goes from 3 to 1 while C2 is 1,
    // `SEQUENCE(B2,C2)` shrinks from E1:E3 to E1, and the other two cells must become empty.
    for (let step = 0; step < 4; step++) {
      const [row, column] = [random.below(3), random.below(3)]
      const text = random.pick('', 'x', '1', '2', '3')
      // `enter` reads this array, so it has to change along with the workbook.
      inputs[row]![column] = text
      type(workbook, row, column, text)
      expect(show(workbook), `${formula} of ${inputs.join(' / ')}`).toEqual(show(enter()))
    }
  }
})
