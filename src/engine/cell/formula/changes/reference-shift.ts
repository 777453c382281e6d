// How references follow cells that are inserted, deleted or moved. References that can't follow become the #REF! error.

import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { ErrorValue } from '../error-value'
import { OperandType, type AreaOperand, type RefOperand, type StackEntry } from '../operand-types'

/** Cells of a sheet. */
export interface SheetRange {
  readonly sheetId: string
  readonly range: CellRectangle
}

/** Tells where cells, and the references to them, are after a change of a sheet's structure. */
export interface Movement {
  /** Returns the new place of the cells: the same object if nothing changes, undefined if none of them is left. */
  follow(cells: SheetRange): SheetRange | undefined
  /** The opposite movement. It doesn't restore the parts that a reference has lost. */
  readonly reverse: Movement
  /** Cells that move or are deleted. References that don't intersect them stay the same. */
  readonly touched: readonly SheetRange[]
  /** Cells that are deleted or overwritten. */
  readonly removed: readonly SheetRange[]
  /** Places of the moved cells after the movement. */
  readonly arrived: readonly SheetRange[]
  /** Rows at which cells, or the edges of references, begin to move differently than in the row before. */
  readonly rowEdges: readonly number[]
  /** Columns at which cells, or the edges of references, begin to move differently than in the column before. */
  readonly columnEdges: readonly number[]
  /** Whether cells keep their neighbours in the same row and column, because whole rows or columns move. */
  readonly movesWholeLines: boolean
}

/**
 * Returns how cells move when cells are inserted in `block`, or deleted from it if the offset is negative. The cells
 * below `block` move, or those to its right if the offset has no rows.
 */
export function shiftMovement(sheetId: string, block: CellRectangle, offset: CellOffset): Movement {
  const isVertical = offset.rows !== 0
  let reverse: Movement | undefined
  const touched = isVertical
    ? new CellRectangle(block.c1, block.r1, block.c2, lastSheetRow)
    : new CellRectangle(block.c1, block.r1, lastSheetColumn, block.r2)
  return {
    follow(cells) {
      if (cells.sheetId !== sheetId) return cells
      const range = cells.range.shift(block, offset)
      if (range === cells.range) return cells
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
 * Returns the movement of the cells of `source` to another place, possibly on another sheet, where they overwrite other
 * cells. References wholly inside the source follow. Other references wholly inside the destination are lost, unless
 * most of their cells are in the source, too. These remain.
 */
export function blockMovement(source: SheetRange, offset: CellOffset, targetSheetId: string): Movement {
  const target = { sheetId: targetSheetId, range: translated(source.range, offset) }
  const isWithin = (cells: SheetRange, other: SheetRange) =>
    cells.sheetId === other.sheetId && other.range.contains(cells.range)
  return {
    follow(cells) {
      if (!isWithin(cells, source) && !isWithin(cells, target)) return cells
      const moved = cells.sheetId === source.sheetId ? cells.range.intersection(source.range) : undefined
      if (!moved || 2 * countCells(moved) <= countCells(cells.range)) return undefined
      const { c1, r1, c2, r2 } = moved
      const range = new CellRectangle(c1, r1, c2, r2, cells.range.absolute)
      return { sheetId: targetSheetId, range: translated(range, offset) }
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

/** Cells of a sheet that references leave, and the equally large range to which they then refer. */
export interface ReferenceMove {
  readonly from: CellRectangle
  readonly to: CellRectangle
}

/**
 * Returns the movement of references to cells in the ranges of `from`. References that would be torn apart stay. No
 * cells move.
 */
export function referenceMovement(sheetId: string, moves: readonly ReferenceMove[]): Movement {
  const ranges = moves.flatMap(({ from, to }) => [from, to])
  let reverse: Movement | undefined
  return {
    follow(cells) {
      const offset = cells.sheetId === sheetId ? commonOffset(cells.range, moves) : undefined
      return offset ? { sheetId, range: translated(cells.range, offset) } : cells
    },
    get reverse() {
      return (reverse ??= referenceMovement(
        sheetId,
        moves.map(({ from, to }) => ({ from: to, to: from })),
      ))
    },
    touched: ranges.map(range => ({ sheetId, range })),
    removed: [],
    arrived: [],
    rowEdges: ranges.flatMap(({ r1, r2 }) => [r1, r2 + 1]),
    columnEdges: ranges.flatMap(({ c1, c2 }) => [c1, c2 + 1]),
    movesWholeLines: false,
  }
}

/**
 * Returns the offset by which references to all cells of the range move, or undefined if they have none in common. There
 * can be thousands of moves, whose ranges don't overlap.
 */
function commonOffset(range: CellRectangle, moves: readonly ReferenceMove[]): CellOffset | undefined {
  let offset: CellOffset | undefined
  let movedCells = 0
  for (const { from, to } of moves) {
    const part = from.intersection(range)
    if (!part) continue
    const [rows, columns] = [to.r1 - from.r1, to.c1 - from.c1]
    if (offset && (offset.rows !== rows || offset.columns !== columns)) return undefined
    offset = { rows, columns }
    movedCells += countCells(part)
  }
  return movedCells === countCells(range) ? offset : undefined
}

/**
 * Whether the entry refers to cells of a single sheet and follows them. References over several sheets stay as they
 * are.
 */
export function isCellReference(entry: StackEntry): entry is RefOperand | AreaOperand {
  if (typeof entry === 'number') return false
  const { type } = entry
  if (type === OperandType.Cell || type === OperandType.Cell3D) return true
  return (type === OperandType.Area || type === OperandType.Area3D) && entry.sheet === entry.lastSheet
}

/** Returns the cells of one sheet that an entry reads in a formula of `cell`, also by a name, or undefined. */
export function readReference(entry: StackEntry, cell: CellRectangle): RefOperand | AreaOperand | undefined {
  const found = typeof entry === 'object' && 'resolveToArea' in entry ? entry.resolveToArea(cell) : entry
  return isCellReference(found) ? found : undefined
}

/**
 * Returns the cells that the entry refers to, on any sheets, or undefined if there are none. In a copy of the formula
 * in another place, these are different cells.
 */
export function referencedCells(entry: StackEntry): CellRectangle | undefined {
  if (typeof entry === 'number') return undefined
  if ('range' in entry) return entry.range
  return entry.type === OperandType.Unbound && typeof entry.target !== 'string' ? entry.target : undefined
}

/** Replaces the cells that the entry refers to. It becomes the #REF! error if `replace` returns undefined. */
export function replaceCells(
  entry: StackEntry,
  replace: (range: CellRectangle) => CellRectangle | undefined,
): StackEntry {
  const before = referencedCells(entry)
  if (!before || typeof entry === 'number') return entry
  const range = replace(before)
  if (range === before) return entry
  if ('range' in entry) return entry.withRange(range)
  return entry.type === OperandType.Unbound ? entry.withTarget(range) : entry
}

/**
 * Whether a formula that refers to the cells reads the same values in the same arrangement after the movement. Areas
 * must move as whole rows or columns, because a single value from an area depends on the formula's own row and column.
 */
export function keepsValues(cells: SheetRange, movement: Movement): boolean {
  const next = movement.follow(cells)
  if (next === cells) return !movement.touched.some(other => meets(other, cells))
  if (!next || next.range.width !== cells.range.width || next.range.height !== cells.range.height) return false
  return movement.movesWholeLines || cells.range.isOneCell()
}

function meets(one: SheetRange, other: SheetRange): boolean {
  return one.sheetId === other.sheetId && one.range.intersects(other.range)
}

/** The sheet of a formula and the sheets that it refers to. */
interface FormulaSheets {
  /**
   * Sheet of the formula after the movement, or undefined if it is in no cell, such as the formula of a defined name.
   */
  readonly ownSheet: Worksheet | undefined
  find(sheetId: string): Worksheet | undefined
}

/** Moves the references of a formula along with their cells. Returns the same list if nothing changes. */
export function followReferences(
  stack: readonly StackEntry[],
  movement: Movement,
  sheets: FormulaSheets,
): readonly StackEntry[] {
  const followed = stack.map(entry => {
    if (!isCellReference(entry)) return entry
    const cells = { sheetId: entry.sheet.id, range: entry.range }
    return placeReference(entry, movement.follow(cells), sheets)
  })
  return followed.some((entry, i) => entry !== stack[i]) ? followed : stack
}

/**
 * Moves a reference to the cells in `target`. Without them it becomes the #REF! error. The sheet is named from then on
 * if it is not the formula's own sheet.
 */
export function placeReference(
  reference: RefOperand | AreaOperand,
  target: SheetRange | undefined,
  sheets: FormulaSheets,
): RefOperand | AreaOperand | ErrorValue {
  const sheet = target && sheets.find(target.sheetId)
  if (!sheet) return reference.withRange(undefined)
  const mustBeNamed = sheet !== sheets.ownSheet
  const placed =
    sheet === reference.sheet && (reference.isSheetNamed || !mustBeNamed)
      ? reference
      : reference.onSheet(sheet, { isNamed: mustBeNamed })
  return target.range === reference.range ? placed : placed.withRange(target.range)
}

/**
 * Returns the references in a formula. References to several sheets or other workbooks have an empty sheet id, because
 * they stay the same when cells move.
 */
export function referencesOf(stack: readonly StackEntry[]): readonly SheetRange[] {
  return stack.flatMap(entry => {
    const range = referencedCells(entry)
    return range ? [{ sheetId: isCellReference(entry) ? entry.sheet.id : '', range }] : []
  })
}

/** Moves all references of a formula to new cells, which are given in the order of `referencesOf`. */
export function placeReferences(
  stack: readonly StackEntry[],
  targets: readonly (SheetRange | undefined)[],
  sheets: FormulaSheets,
): readonly StackEntry[] {
  let next = 0
  return stack.map(entry =>
    isCellReference(entry)
      ? placeReference(entry, targets[next++], sheets)
      : replaceCells(entry, () => targets[next++]?.range),
  )
}

const countCells = ({ width, height }: CellRectangle): number => width * height

/** Moves all edges of a range, including absolute ones. */
function translated({ c1, r1, c2, r2, absolute }: CellRectangle, { rows, columns }: CellOffset): CellRectangle {
  return new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows, absolute)
}
