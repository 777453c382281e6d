// How references follow cells that are inserted, deleted or moved. What cannot follow becomes the ref error.

import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { ErrorValue } from '../error-value'
import { OperandType, type AreaOperand, type RefOperand, type StackEntry } from '../operand-types'

/** Cells of a sheet. */
export interface SheetRange {
  readonly sheetId: string
  readonly range: CellRectangle
}

/** Where cells, and the references to them, are after a change of a sheet's structure. */
export interface Movement {
  /** The same object when nothing changes for the cells; undefined when none of them is left. */
  follow(place: SheetRange): SheetRange | undefined
  /** What takes the cells back. A reference that lost something does not find it again. */
  readonly reverse: Movement
  /** The cells that move or go. References that don't meet them stay. */
  readonly touched: readonly SheetRange[]
  /** The cells that are deleted or overwritten. */
  readonly removed: readonly SheetRange[]
  /** Where cells stand that have moved. */
  readonly arrived: readonly SheetRange[]
  /** Lines at which something else happens to a cell, or to the edge of a reference, than in the line before. */
  readonly rowEdges: readonly number[]
  readonly columnEdges: readonly number[]
  /** Cells keep their neighbours in the same row and column, because whole lines move. */
  readonly movesWholeLines: boolean
}

/** Cells are inserted in `block`, or deleted from it with a negative offset, and what lies behind moves. */
export function shiftMovement(sheetId: string, block: CellRectangle, offset: CellOffset): Movement {
  const isVertical = offset.rows !== 0
  let reverse: Movement | undefined
  const touched = isVertical
    ? new CellRectangle(block.c1, block.r1, block.c2, lastSheetRow)
    : new CellRectangle(block.c1, block.r1, lastSheetColumn, block.r2)
  return {
    follow(place) {
      if (place.sheetId !== sheetId) return place
      const range = place.range.shift(block, offset)
      if (range === place.range) return place
      return range && { sheetId, range }
    },
    get reverse() {
      return (reverse ??= shiftMovement(sheetId, block, { rows: -offset.rows, columns: -offset.columns }))
    },
    touched: [{ sheetId, range: touched }],
    removed: offset.rows + offset.columns < 0 ? [{ sheetId, range: block }] : [],
    arrived: [{ sheetId, range: touched }],
    rowEdges: [block.r1, block.r2 + 1, ...(isVertical ? [lastSheetRow + 1 - Math.abs(offset.rows)] : [])],
    columnEdges: [block.c1, block.c2 + 1, ...(isVertical ? [] : [lastSheetColumn + 1 - Math.abs(offset.columns)])],
    movesWholeLines: isVertical
      ? block.c1 === 0 && block.c2 === lastSheetColumn
      : block.r1 === 0 && block.r2 === lastSheetRow,
  }
}

/**
 * The cells of `source` move, perhaps to another sheet, and overwrite those that stand there: references wholly inside
 * the source go along, other ones wholly inside the destination are lost.
 */
export function blockMovement(source: SheetRange, offset: CellOffset, targetSheetId: string): Movement {
  const target = { sheetId: targetSheetId, range: translated(source.range, offset) }
  const isWithin = (place: SheetRange, other: SheetRange) =>
    place.sheetId === other.sheetId && other.range.contains(place.range)
  return {
    follow(place) {
      if (isWithin(place, source)) return { sheetId: targetSheetId, range: translated(place.range, offset) }
      return isWithin(place, target) ? undefined : place
    },
    get reverse() {
      return blockMovement(target, { rows: -offset.rows, columns: -offset.columns }, source.sheetId)
    },
    touched: [source, target],
    removed: (source.sheetId === targetSheetId ? target.range.difference(source.range) : [target.range]).map(range => ({
      sheetId: targetSheetId,
      range,
    })),
    arrived: [target],
    rowEdges: [source.range.r1, source.range.r2 + 1, target.range.r1, target.range.r2 + 1],
    columnEdges: [source.range.c1, source.range.c2 + 1, target.range.c1, target.range.c2 + 1],
    movesWholeLines: false,
  }
}

/** A reference to cells of one sheet, which follows them. Those over several sheets stay as they are. */
export function isCellReference(entry: StackEntry): entry is RefOperand | AreaOperand {
  if (typeof entry === 'number') return false
  const { type } = entry
  if (type === OperandType.Cell || type === OperandType.Cell3D) return true
  return (type === OperandType.Area || type === OperandType.Area3D) && entry.sheet === entry.lastSheet
}

/** The cells that the entry names, on whatever sheets: a copy of the formula in another place names other ones. */
export function namedCells(entry: StackEntry): CellRectangle | undefined {
  if (typeof entry === 'number') return undefined
  if ('range' in entry) return entry.range
  return entry.type === OperandType.Unbound && typeof entry.target !== 'string' ? entry.target : undefined
}

/** The entry with other cells in place of those that it names, or the ref error. An entry that names none stays. */
export function replaceCells(
  entry: StackEntry,
  replace: (range: CellRectangle) => CellRectangle | undefined,
): StackEntry {
  const before = namedCells(entry)
  if (!before || typeof entry === 'number') return entry
  const range = replace(before)
  if (range === before) return entry
  if ('range' in entry) return entry.withRange(range)
  return entry.type === OperandType.Unbound ? entry.withTarget(range) : entry
}

/**
 * Whether a formula that refers to the cells reads the same values as before, in the same arrangement. A single value out of
 * an area depends on the formula's own row and column, so for areas these have to move as whole lines.
 */
export function keepsValues(place: SheetRange, movement: Movement): boolean {
  const next = movement.follow(place)
  if (next === place) return !movement.touched.some(other => meets(other, place))
  if (!next || next.range.width !== place.range.width || next.range.height !== place.range.height) return false
  return movement.movesWholeLines || place.range.isOneCell()
}

function meets(one: SheetRange, other: SheetRange): boolean {
  return one.sheetId === other.sheetId && one.range.intersects(other.range)
}

/** The sheets that a formula stands on and refers to. */
interface FormulaSheets {
  /** Where the formula stands after the movement; undefined for one without a place, such as that of a name. */
  readonly own: Worksheet | undefined
  find(sheetId: string): Worksheet | undefined
}

/** The formula's entries with the references that follow; the same list when all of them stay. */
export function followReferences(
  stack: readonly StackEntry[],
  movement: Movement,
  sheets: FormulaSheets,
): readonly StackEntry[] {
  const followed = stack.map(entry => {
    if (!isCellReference(entry)) return entry
    const place = { sheetId: entry.sheet.id, range: entry.range }
    return placeReference(entry, movement.follow(place), sheets)
  })
  return followed.some((entry, i) => entry !== stack[i]) ? followed : stack
}

/**
 * The reference in another place, the ref error without one. It names its sheet from then on when that is not the
 * formula's own any more.
 */
export function placeReference(
  reference: RefOperand | AreaOperand,
  place: SheetRange | undefined,
  sheets: FormulaSheets,
): RefOperand | AreaOperand | ErrorValue {
  const sheet = place && sheets.find(place.sheetId)
  if (!sheet) return reference.withRange(undefined)
  const isNamed = reference.type === OperandType.Cell3D || reference.type === OperandType.Area3D
  const mustBeNamed = sheet !== sheets.own
  const placed =
    sheet === reference.sheet && (isNamed || !mustBeNamed)
      ? reference
      : reference.onSheet(sheet, { isNamed: mustBeNamed })
  return place.range === reference.range ? placed : placed.withRange(place.range)
}

/** Moves all edges, the absolute ones too. */
function translated({ c1, r1, c2, r2, absolute }: CellRectangle, { rows, columns }: CellOffset): CellRectangle {
  return new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows, absolute)
}
