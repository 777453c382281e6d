// What has changed since the last recalculation, and what of it is still to be calculated.

import { RangeIndex2D } from '../../../common/base/trees/range-index-2d'
import { CellRectangle, packCell, unpackCell } from '../../model/cell-rectangle'
import type { Movement } from '../changes/reference-shift'
import { joinCells } from './area-sweep'
import { CellState, type FormulaCell } from './calculation-order'
import { CellMarks } from './cell-marks'

/** A cell's mark is its `CellState`, with this added when it changed in the present run. */
const changedMark = 4

/** More changed cells than this are joined to rectangles before their readers are looked for. */
const singleCellLimit = 16

function rectanglesOf(cells: readonly number[]): readonly CellRectangle[] {
  if (cells.length > singleCellLimit) return joinCells(cells)
  return cells.map(cell => {
    const { row, column } = unpackCell(cell)
    return new CellRectangle(column, row)
  })
}

class SheetChanges {
  readonly marks = new CellMarks()
  /** All that changed in this run; the readers of the last ones have not heard of it yet. */
  readonly cells: number[] = []
  readonly ranges: CellRectangle[] = []
  /** Finds those of the ranges that overlap another one. */
  readonly rangeSearch = new RangeIndex2D<CellRectangle>()
  toldCells = 0
  toldRanges = 0
}

export class DirtyCells {
  private sheets = new Map<string, SheetChanges>()
  private readonly allNames = new Set<string>()
  private newNames: string[] = []
  private isAnythingNew = false

  /** Something changed whose readers have not heard of it. */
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

  /** Only what did not change before is news. */
  addRange(sheetId: string, range: CellRectangle): void {
    const sheet = this.changesOf(sheetId)
    const pieces: CellRectangle[] = []
    let open = [range]
    for (const { data: known } of sheet.rangeSearch.searchRecords(range)) {
      // They come by rows: what ends above this one meets none of the next thousand.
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

  /** A defined name or a table, in capitals. */
  addName(name: string): void {
    if (this.allNames.has(name)) return
    this.allNames.add(name)
    this.newNames.push(name)
    this.isAnythingNew = true
  }

  /** What changed since the last call: each thing comes once in a run. */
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

  /** Everything that changed in this run, in the order in which it did. */
  *changedCells(): Generator<FormulaCell> {
    for (const [sheetId, { cells }] of this.sheets) {
      for (const cell of cells) yield { sheetId, ...unpackCell(cell) }
    }
  }

  *changedRanges(): Generator<readonly [sheetId: string, range: CellRectangle]> {
    for (const [sheetId, { ranges }] of this.sheets) for (const range of ranges) yield [sheetId, range]
  }

  /** For the view: what shows another value, sheet by sheet. */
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

  /** Cells moved before the recalculation came. */
  follow(movement: Movement): void {
    const touched = movement.touched.filter(place => this.sheets.has(place.sheetId))
    if (touched.length === 0) return
    // What moves goes along, and the rest stays.
    const piecesOf = (range: CellRectangle, sheetId: string): readonly CellRectangle[] => {
      const parts = touched.flatMap(place => (place.sheetId === sheetId && range.intersection(place.range)) || [])
      return [...parts, ...parts.reduce((rest, part) => rest.flatMap(piece => piece.difference(part)), [range])]
    }
    const before = this.sheets
    this.sheets = new Map()
    for (const [sheetId, { cells, ranges }] of before) {
      for (const cell of cells) {
        const { row, column } = unpackCell(cell)
        const place = movement.follow({ sheetId, range: new CellRectangle(column, row) })
        if (place) this.addCell(place.sheetId, place.range.r1, place.range.c1)
      }
      for (const range of ranges) {
        // Where whole lines move it follows as one: a thousand of them would leave it in as many pieces.
        for (const piece of movement.movesWholeLines ? [range] : piecesOf(range, sheetId)) {
          const place = movement.follow({ sheetId, range: piece })
          if (place) this.addRange(place.sheetId, place.range)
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
