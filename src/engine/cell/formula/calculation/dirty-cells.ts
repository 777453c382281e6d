// Changes since the last recalculation, and the changed cells that still have to be calculated.

import { RangeIndex2D } from '../../../common/base/trees/range-index-2d'
import { CellRectangle, packCell, unpackCell } from '../../model/cell-rectangle'
import type { Movement } from '../changes/reference-shift'
import { joinCells } from './area-sweep'
import { CellState, type FormulaCell } from './calculation-order'
import { CellMarks } from './cell-marks'

/** Number that is added to the `CellState` in a cell's mark if the cell has changed in the current run. */
const changedMark = 4

/** Number of changed cells above which they are joined to rectangles before their readers are searched. */
const singleCellLimit = 16

function rectanglesOf(cells: readonly number[]): readonly CellRectangle[] {
  if (cells.length > singleCellLimit) return joinCells(cells)
  return cells.map(cell => {
    const { row, column } = unpackCell(cell)
    return new CellRectangle(column, row)
  })
}

/** Changes of one sheet in the current run. */
class SheetChanges {
  readonly marks = new CellMarks()
  /** Changed cells, as numbers from `packCell`. */
  readonly cells: number[] = []
  /** Ranges that have changed. They don't overlap. */
  readonly ranges: CellRectangle[] = []
  /** Finds the `ranges` that overlap a new one. */
  readonly rangeSearch = new RangeIndex2D<CellRectangle>()
  /** Number of `cells` whose readers have been informed. */
  toldCells = 0
  /** Number of `ranges` whose readers have been informed. */
  toldRanges = 0
}

export class DirtyCells {
  private sheets = new Map<string, SheetChanges>()
  private readonly allNames = new Set<string>()
  private newNames: string[] = []
  private isAnythingNew = false

  /** Whether there are changes whose readers haven't been informed. */
  get hasNews(): boolean {
    return this.isAnythingNew
  }

  addCell(sheetId: string, row: number, column: number): void {
    const sheet = this.changesOf(sheetId)
    const mark = sheet.marks.get(row, column)
    if (mark >= changedMark) return
    sheet.marks.set(row, column, changedMark + CellState.OutOfDate)
    sheet.cells.push(packCell(row, column))
    this.isAnythingNew = true
  }

  /** Adds a changed range. Parts that have already changed are ignored. */
  addRange(sheetId: string, range: CellRectangle): void {
    const sheet = this.changesOf(sheetId)
    const pieces: CellRectangle[] = []
    let open = [range]
    for (const { data: known } of sheet.rangeSearch.searchRecords(range)) {
      // The known ranges are sorted by rows. A piece that ends above this range meets none of the following ones.
      pieces.push(...open.filter(({ r2 }) => r2 < known.r1))
      open = open.flatMap(piece => (piece.r2 < known.r1 ? [] : piece.difference(known)))
    }
    pieces.push(...open)
    if (pieces.length === 0) return
    for (const piece of pieces) {
      sheet.ranges.push(piece)
      sheet.rangeSearch.insert(piece, piece)
    }
    this.isAnythingNew = true
  }

  /** Adds a defined name or a table, in capitals. */
  addName(name: string): void {
    if (this.allNames.has(name)) return
    this.allNames.add(name)
    this.newNames.push(name)
    this.isAnythingNew = true
  }

  /** Returns the changes since the last call. Each one is returned only once in a run. */
  takeNews(): { readonly areas: ReadonlyMap<string, readonly CellRectangle[]>; readonly names: readonly string[] } {
    const areas = new Map<string, CellRectangle[]>()
    for (const [sheetId, sheet] of this.sheets) {
      const cells = sheet.cells.slice(sheet.toldCells)
      const changed = [...rectanglesOf(cells), ...sheet.ranges.slice(sheet.toldRanges)]
      if (changed.length > 0) areas.set(sheetId, changed)
      sheet.toldCells = sheet.cells.length
      sheet.toldRanges = sheet.ranges.length
    }
    const names = this.newNames
    this.newNames = []
    this.isAnythingNew = false
    return { areas, names }
  }

  /**
   * Yields the changed cells of this run that were added one by one, sheet by sheet in the order of their changes.
   * `changedRanges` yields all others.
   */
  *changedCells(): Generator<FormulaCell> {
    for (const [sheetId, { cells }] of this.sheets) {
      for (const cell of cells) yield { sheetId, ...unpackCell(cell) }
    }
  }

  *changedRanges(): Generator<readonly [sheetId: string, range: CellRectangle]> {
    for (const [sheetId, { ranges }] of this.sheets) for (const range of ranges) yield [sheetId, range]
  }

  /** Returns the areas that show new values, by sheet id, for the view. */
  describeAreas(): Map<string, readonly CellRectangle[]> {
    return new Map([...this.sheets].map(([id, { cells, ranges }]) => [id, [...joinCells(cells), ...ranges]]))
  }

  getState(sheetId: string, row: number, column: number): CellState {
    const mark = this.sheets.get(sheetId)?.marks.get(row, column) ?? 0
    return (mark % changedMark) as CellState
  }

  setState({ sheetId, row, column }: FormulaCell, state: CellState): void {
    const { marks } = this.changesOf(sheetId)
    marks.set(row, column, marks.get(row, column) - (marks.get(row, column) % changedMark) + state)
  }

  /** Moves the changes together with their cells, if these move before the recalculation. */
  follow(movement: Movement): void {
    const touched = movement.touched.filter(cells => this.sheets.has(cells.sheetId))
    if (touched.length === 0) return
    // A range is split into the parts that move and the rest.
    const piecesOf = (range: CellRectangle, sheetId: string): readonly CellRectangle[] => {
      const parts = touched.flatMap(cells => (cells.sheetId === sheetId && range.intersection(cells.range)) || [])
      return [...parts, ...parts.reduce((rest, part) => rest.flatMap(piece => piece.difference(part)), [range])]
    }
    const before = this.sheets
    this.sheets = new Map()
    for (const [sheetId, { cells, ranges }] of before) {
      for (const cell of cells) {
        const { row, column } = unpackCell(cell)
        const movedCell = movement.follow({ sheetId, range: new CellRectangle(column, row) })
        if (movedCell) this.addCell(movedCell.sheetId, movedCell.range.r1, movedCell.range.c1)
      }
      for (const range of ranges) {
        // If whole rows or columns move, a range isn't split. A thousand moves would otherwise leave it in as many
        // pieces.
        for (const piece of movement.movesWholeLines ? [range] : piecesOf(range, sheetId)) {
          const movedPiece = movement.follow({ sheetId, range: piece })
          if (movedPiece) this.addRange(movedPiece.sheetId, movedPiece.range)
        }
      }
    }
  }

  clear(): void {
    this.sheets.clear()
    this.allNames.clear()
    this.newNames = []
    this.isAnythingNew = false
  }

  private changesOf(sheetId: string): SheetChanges {
    let sheet = this.sheets.get(sheetId)
    if (!sheet) this.sheets.set(sheetId, (sheet = new SheetChanges()))
    return sheet
  }
}
