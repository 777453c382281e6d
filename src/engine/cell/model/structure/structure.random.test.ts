/*
 * Random edits run on a real worksheet and on a plain grid of cells, and after each edit both must
 * describe the same texts, merged areas and links. `openSheet` fills both alike, `editOnce`
 * repeats an edit in the grid only if the sheet accepted it, and `markAreas` renumbers the areas
 * in the grid before each edit. The state of the workbook is also stored after each edit under its
 * position in the history. Undo, redo and a second undo must then reproduce these states. The seed
 * determines the random choices, so a failing case can be repeated.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../cell-rectangle'
import { addCellWatch } from '../cell-watches'
import { setTypedText } from '../cells/cell-values'
import { changePageBreak } from '../page/page-breaks'
import { SheetHyperlink } from '../sheet-hyperlink'
import { SheetRow } from '../lines/rows-columns'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { CellPosition } from '../sheet-selection'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { deleteCells, insertCells, insertColumns, insertRows, removeColumns, removeRows } from './insert-delete'
import { moveBlock } from './move-block'

/** A cell of the simple model with which the sheet is compared. */
interface PlainCell {
  /**
   * Undefined for formula cells too, because the model doesn't calculate.
   */
  text?: string
  /** Index of the merged area that contains the cell. */
  merge?: number
  /** Id of the link on the cell. */
  link?: number
  /** Index of the linked area that contains the cell. The pieces of a split link grow separately. */
  linkArea?: number
}

const size = 10
/** Number of rows and columns in the model, with room for cells that insertions push out of the edited square. */
const far = 60

class PlainSheet {
  readonly rows: PlainCell[][] = Array.from({ length: far }, () => Array.from({ length: far }, () => ({})))

  /**
   * Changes each column of the block, or each row if `isVertical` is false. `change` gets all cells of that column or
   * row.
   */
  private changeLines(
    { c1, r1, c2, r2 }: CellRectangle,
    isVertical: boolean,
    change: (line: PlainCell[]) => void,
  ): void {
    const [first, last] = isVertical ? [c1, c2] : [r1, r2]
    for (let index = first; index <= Math.min(last, far - 1); index++) {
      // Both branches build a new array, so `change` can splice it without affecting the grid
      // before the loop below writes the cells back.
      const line = isVertical ? this.rows.map(row => row[index]!) : [...this.rows[index]!]
      change(line)
      // An insertion makes the line longer than the grid, and the excess is cut off. A deletion
      // makes it shorter, and the missing cells at the end become new empty ones.
      line.length = far
      for (let i = 0; i < far; i++) {
        if (isVertical) this.rows[i]![index] = line[i] ?? {}
        else this.rows[index]![i] = line[i] ?? {}
      }
    }
  }

  /**
   * Shifts cells down or right. An area grows only if the cells on both sides of the insertion
   * belong to it. With a merged area in rows 2 to 4, inserting one row at 3 extends it to rows 2
   * to 5, but inserting at 2 only moves it, because row 1 is outside. At index 0 there is no cell
   * before, so nothing grows.
   */
  insert(block: CellRectangle, isVertical: boolean): void {
    const [at, count] = isVertical ? [block.r1, block.height] : [block.c1, block.width]
    this.changeLines(block, isVertical, line => {
      const before = line[at - 1]
      const behind = line[at]
      const cell: PlainCell = {}
      if (before?.merge !== undefined && before.merge === behind?.merge) cell.merge = before.merge
      // Areas are compared by `linkArea`, because two pieces of a split link have the same id and
      // the gap between them must stay without a link. The new cells get no `linkArea` until
      // `markAreas` runs again.
      if (before?.linkArea !== undefined && before.linkArea === behind?.linkArea) cell.link = before.link
      // Each inserted cell needs its own object. Otherwise a later change to one would show in all
      // of them.
      line.splice(at, 0, ...Array.from({ length: count }, () => ({ ...cell })))
    })
  }

  transfer(source: CellRectangle, { row, column }: CellPosition, isCopy: boolean): void {
    const { r1, c1, r2, c2 } = source
    // The cells are copied before the source is emptied, because source and target can overlap.
    const cells = this.rows.slice(r1, r2 + 1).map(line => line.slice(c1, c2 + 1).map(cell => ({ ...cell })))
    if (!isCopy) fill(this, source, (_cell, r, c) => (this.rows[r]![c] = {}))
    cells.forEach((line, r) =>
      line.forEach((cell, c) => {
        // Cells that would land outside the grid are dropped. `editOnce` uses this to discard
        // cells that move to another sheet.
        const target = this.rows[row + r]
        if (target && column + c < far) target[column + c] = cell
      }),
    )
  }

  /** Keeps the text and the link of merged areas that lose their first cell. */
  private keepMergedContents(block: CellRectangle): void {
    // Cells are collected row by row, so the first entry of each area is its top left cell, which
    // holds the contents. This relies on distinct merge numbers: a copied area has the number of
    // its source until `markAreas` runs.
    const areas = new Map<number, { cell: PlainCell; isDeleted: boolean }[]>()
    this.rows.forEach((cells, row) =>
      cells.forEach((cell, column) => {
        if (cell.merge === undefined) return
        const area = areas.get(cell.merge) ?? []
        areas.set(cell.merge, [...area, { cell, isDeleted: block.containsCell(row, column) }])
      }),
    )
    for (const [first, ...others] of areas.values()) {
      const rest = others.filter(({ isDeleted }) => !isDeleted).map(({ cell }) => cell)
      // Nothing has to be rescued if the first cell stays or the whole area is deleted.
      if (!first!.isDeleted || rest.length === 0) continue
      const { text, link, linkArea } = first!.cell
      // If an area covers rows 2 and 3 from column 0 and row 2 is deleted, the text of cell 2/0
      // goes to cell 3/0, the new first cell.
      rest[0]!.text = text
      // If a remaining cell still belongs to the same linked area, the link survives by itself.
      // Otherwise it is given to all that is left of the merged area.
      if (link !== undefined && !rest.some(cell => cell.linkArea === linkArea)) {
        for (const cell of rest) cell.link = link
      }
    }
  }

  delete(block: CellRectangle, isVertical: boolean): void {
    // This must come before the splice, which removes the cells whose contents are rescued.
    this.keepMergedContents(block)
    const [at, count] = isVertical ? [block.r1, block.height] : [block.c1, block.width]
    this.changeLines(block, isVertical, line => void line.splice(at, count))
    const cells = this.rows.flat()
    for (const cell of cells) {
      // A single remaining cell is no longer a merged area.
      if (cell.merge !== undefined && cells.filter(({ merge }) => merge === cell.merge).length === 1) delete cell.merge
    }
  }

  describe(): string {
    return this.rows.map(row => row.map(describeCell).join('|')).join('\n')
  }
}

/**
 * A merged cell with text 3/4 and link 5 gives `3/4m5`. The merge number is left out because the
 * sheet and the model number their areas differently.
 */
const describeCell = ({ text = '', merge, link }: PlainCell) => `${text}${merge === undefined ? '' : 'm'}${link ?? ''}`

/** Checks that inserting cells and deleting them again changes nothing. */
function insertAndDelete(sheet: Worksheet, random: Random): void {
  const before = describeState(sheet.workbook)
  const [row, column, isVertical] = [random.below(size), random.below(size), random.pick(true, false)]
  const range = random.pick(
    new CellRectangle(column, row, column + random.below(3), row + random.below(3)),
    new CellRectangle(0, row, lastSheetColumn, row + 1),
    new CellRectangle(column, 0, column + 1, lastSheetRow),
  )
  if (insertCells(sheet, range, isVertical ? 'down' : 'right') === 0) {
    expect(deleteCells(sheet, range, isVertical ? 'up' : 'left')).toBe(0)
  }
  // This also covers a refused insertion, which must leave the workbook as it was.
  expect(describeState(sheet.workbook)).toBe(before)
}

function describeSheet(sheet: Worksheet): string {
  const plain = new PlainSheet()
  sheet.visitExistingCells(wholeSheet, (cell, row, column) => {
    if (!cell.formula) plain.rows[row]![column]!.text = cell.text
  })
  for (const { range } of sheet.merges.all()) fill(plain, range, cell => (cell.merge = 1))
  for (const { range, data } of sheet.hyperlinks.all()) fill(plain, range, cell => (cell.link = Number(data.hyperlink)))
  return plain.describe()
}

function fill(
  { rows }: PlainSheet,
  { c1, r1, c2, r2 }: CellRectangle,
  change: (cell: PlainCell, row: number, column: number) => void,
): void {
  for (let row = r1; row <= r2; row++) {
    for (let column = c1; column <= c2; column++) change(rows[row]![column]!, row, column)
  }
}

function markAreas(sheet: Worksheet, plain: PlainSheet): void {
  // Old link numbers are removed first because an edit can split, copy or delete areas. `link`
  // stays, since it is part of what is compared.
  for (const cell of plain.rows.flat()) delete cell.linkArea
  sheet.merges.all().forEach(({ range }, index) => fill(plain, range, cell => (cell.merge = index)))
  sheet.hyperlinks.all().forEach(({ range }, index) => fill(plain, range, cell => (cell.linkArea = index)))
}

function openSheet(random: Random): { sheet: Worksheet; plain: PlainSheet } {
  const workbook = testWorkbook({ Data: [], Sums: ['=Data!B2+Data!C3 | =Data!A1'] })
  const sheet = workbook.sheets[0]!
  const plain = new PlainSheet()
  workbook.history.withoutRecording(() => {
    for (let row = 0; row < size; row++) {
      for (let column = 0; column < size; column++) {
        const text = `${row}/${column}`
        const reference = `${random.pick('A', 'C', 'E')}${1 + random.below(size)}`
        const kind = random.pick('empty', 'text', 'formula')
        // Formulas are only in columns F to J and refer only to A, C and E, so none reads another
        // formula or itself. A formula chosen for an earlier column leaves the cell empty.
        if (kind === 'formula' && column > 4) type(sheet, row, column, `=${reference}&"."`)
        if (kind !== 'text') continue
        // The apostrophe makes the entry a text. Without it, 3/4 could be read as a date.
        type(sheet, row, column, `'${text}`)
        plain.rows[row]![column]!.text = text
      }
      const record = new SheetRow(row)
      // Heights and widths differ from line to line, so a line that ends up in the wrong place
      // changes the description.
      record.height = 10 + row
      record.outlineLevel = row % 3
      sheet.rows.store(record)
      sheet.getColumn(row).width = row
    }
    for (let i = 0; i < 3; i++) {
      const line = random.below(size)
      addCellWatch(sheet, new CellRectangle(line, random.below(size)))
      changePageBreak(sheet, i === 0, undefined, { id: line, manual: true })
    }
    for (let id = 0; id < 12; id++) {
      const [row, column] = [random.below(size), random.below(size)]
      const range = new CellRectangle(column, row, column + random.below(3), row + random.below(3))
      // Even ids become merged areas and odd ones links. Areas of the same kind must not overlap,
      // but a link may overlap a merged area.
      if (id % 2 === 0) {
        if (range.isOneCell() || sheet.merges.meeting(range).length > 0) continue
        sheet.merges.add(range, undefined)
        fill(plain, range, cell => (cell.merge = id))
      } else if (sheet.hyperlinks.meeting(range).length === 0) {
        sheet.hyperlinks.add(range, new SheetHyperlink({ hyperlink: String(id) }))
        fill(plain, range, cell => (cell.link = id))
      }
    }
  })
  // Cells are filled row by row, so a formula can be older than the cell it reads.
  workbook.dependencyGraph.recalculate()
  return { sheet, plain }
}

function type(sheet: Worksheet, row: number, column: number, text: string): void {
  sheet.changeCell(row, column, cell => setTypedText(cell, text))
}

/** Describes the workbook without its active sheet, because undo activates the sheet that was changed. */
const describeState = (workbook: Workbook) => describeWorkbook(workbook).replace(' active', '')

function editOnce(sheet: Worksheet, plain: PlainSheet, random: Random): void {
  const [row, column] = [random.below(size), random.below(size)]
  const count = 1 + random.below(3)
  const block = new CellRectangle(column, row, column + random.below(3), row + random.below(3))
  const wide = new CellRectangle(column, row, column + 4, row + 4)
  const target = { row: random.below(size), column: random.below(size) }
  const rows = new CellRectangle(0, row, far - 1, row + count - 1)
  const columns = new CellRectangle(column, 0, column + count - 1, far - 1)
  // The edits return 0 on success, so the right side of `||` changes the model only then. After a
  // refusal, the comparison in the test expects an unchanged sheet.
  random.pick(
    () => insertRows(sheet, row, row + count - 1) || plain.insert(rows, true),
    () => removeRows(sheet, row, row + count - 1) || plain.delete(rows, true),
    () => insertColumns(sheet, column, column + count - 1) || plain.insert(columns, false),
    () => removeColumns(sheet, column, column + count - 1) || plain.delete(columns, false),
    () => insertCells(sheet, block, 'down') || plain.insert(block, true),
    () => insertCells(sheet, block, 'right') || plain.insert(block, false),
    () => deleteCells(sheet, block, 'up') || plain.delete(block, true),
    () => deleteCells(sheet, block, 'left') || plain.delete(block, false),
    () => moveBlock(sheet, block, target) || plain.transfer(block, target, false),
    () => moveBlock(sheet, block, target) || plain.transfer(block, target, false),
    () => moveBlock(sheet, wide, target) || plain.transfer(wide, target, false),
    () => {
      // Merged areas and links that are only partly in the block aren't copied.
      if (sheet.merges.crossing(block).length + sheet.hyperlinks.crossing(block).length > 0) return
      if (moveBlock(sheet, block, target, { isCopy: true }) === 0) plain.transfer(block, target, true)
    },
    () => {
      const targetSheet = sheet.workbook.sheets[1]!
      if (moveBlock(sheet, block, target, { targetSheet }) === 0)
        plain.transfer(block, { row: far - 9, column: far - 9 }, false)
      // The model has no second sheet. The block was put in the last 9 rows and columns, and
      // moving these to row 60, which doesn't exist, removes it.
      plain.transfer(new CellRectangle(far - 9, far - 9, far - 1, far - 1), { row: far, column: far }, false)
    },
    () => void moveBlock(sheet.workbook.sheets[1]!, block, target, { isCopy: true }),
  )()
}

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'seed %i: texts, merged areas and links move with their cells, and undo and redo restore each state',
  seed => {
    const random = new Random(seed)
    const { sheet, plain } = openSheet(random)
    const { workbook } = sheet
    const { history } = workbook
    expect(describeSheet(sheet)).toBe(plain.describe())
    for (let i = 0; i < 5; i++) insertAndDelete(sheet, random)
    // Removes the steps of `insertAndDelete`, so that undo ends at the state stored first.
    history.clear()
    const states = [describeState(workbook)]
    // An edit inserts at most 3 lines. An area that ends at index 11 is therefore pushed to 11 +
    // 15 * 3 = 56 at most, which is still inside the grid of 60.
    for (let step = 0; step < 15; step++) {
      markAreas(sheet, plain)
      editOnce(sheet, plain, random)
      expect(describeSheet(sheet), `step ${step}`).toBe(plain.describe())
      const merges = sheet.merges.all()
      // Each merged area may meet only itself. The descriptions can't show an overlap, because
      // they mark a cell as merged only once.
      expect(merges.every(({ range }) => sheet.merges.meeting(range).length === 1)).toBe(true)
      // A refused edit adds no step and writes to the same place again.
      states[history.currentIndex + 1] = describeState(workbook)
    }
    while (history.undo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
    while (history.redo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
    // Undoing once more checks that redone changes can be reversed like the original ones.
    while (history.undo()) expect(describeState(workbook)).toBe(states[history.currentIndex + 1])
  },
)
