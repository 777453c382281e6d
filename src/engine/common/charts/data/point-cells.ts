/** Gives series and points that are added to a chart cells in its own workbook, and clears those of removed ones. */
import { readReference } from '../../../cell/formula/changes/reference-shift'
import type { ParsedFormula } from '../../../cell/formula/parsed-formula'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../../../cell/model/cell-rectangle'
import { Range } from '../../../cell/model/range/range'
import { clearContents } from '../../../cell/model/range/cell-removal'
import { deleteCells, insertCells } from '../../../cell/model/structure/insert-delete'
import { moveBlock } from '../../../cell/model/structure/move-block'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { c_oZylError } from '../../base/constants/error-ids'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import { type ChartReference, referencesOf } from '../model/data/chart-references'
import { FollowedReference, type ReferenceHost, skipsHidden, withoutParentheses } from './cell-references'
import { CDataLabel } from '../model/parts/data-labels'
import { filledPart, referenceText } from './range-grid'

const { No } = c_oZylError.ID

/** The cells of all points: rows of a sheet if each series is a column, otherwise columns. */
interface PointCells {
  readonly sheet: Worksheet
  readonly areRows: boolean
  /** Row or column of the first point. */
  readonly first: number
  /** Row or column of the last point. */
  readonly last: number
  /** References to data of all points, such as the categories, with their cells. */
  readonly cells: ReadonlyMap<ChartReference, CellRectangle>
}

/** Returns the cells of a reference. */
const cellsOf = (workbook: Workbook, text: string): readonly Range[] =>
  workbook.sheets[0] ? getRangesOfReference(withoutParentheses(text), workbook.sheets[0], { isFormula: true }) : []

/**
 * Returns the cells of the chart's points. Undefined if its numbers and categories are not in the same rows or columns
 * of one sheet, or if some of these are hidden.
 */
function findPoints(workbook: Workbook, chart: CChartDrawing): PointCells | undefined {
  const series = seriesInOrder(chart.plotArea)
  const [numbers] = cellsOf(workbook, series[0]?.values?.f ?? '')
  if (!numbers || !series.every(({ values }) => values?.f)) return undefined
  const { sheet } = numbers
  const points = filledPart(sheet, numbers.rectangle)
  const areRows = points.isOneCell() ? !isNameBeside(workbook, chart, points) : points.width === 1
  const { first, last } = linesOf(points, areRows)
  const hidden = areRows ? sheet.countHiddenRows(first, last + 1) : sheet.countHiddenColumns(first, last + 1)
  if (hidden > 0 && skipsHidden(chart)) return undefined
  const needed = new Set(series.flatMap(({ categories, values }) => [categories, values]))
  const cells = new Map<ChartReference, CellRectangle>()
  for (const reference of referencesOf(chart)) {
    if (reference.role === 'name' || reference.part instanceof CDataLabel) continue
    const [range, other] = cellsOf(workbook, reference.text)
    const rectangle = range && !other && range.sheet === sheet ? filledPart(sheet, range.rectangle) : undefined
    const lines = rectangle && linesOf(rectangle, areRows)
    const isComplete = lines?.first === first && lines.last === last
    // Only categories can have several columns, or rows: one for each level.
    const isLine = reference.role === 'categories' || rectangle?.width === 1 || rectangle?.height === 1
    if (rectangle && isComplete && isLine) cells.set(reference, rectangle)
    else if (needed.has(reference.source)) return undefined
  }
  return { sheet, areRows, first, last, cells }
}

/** Whether the name of the first series is in the same row as its only number, so that each series is a row. */
function isNameBeside(workbook: Workbook, chart: CChartDrawing, { r1 }: CellRectangle): boolean {
  const [name] = cellsOf(workbook, seriesInOrder(chart.plotArea)[0]?.props.tx?.f ?? '')
  return name?.rectangle.r1 === r1
}

const linesOf = ({ c1, r1, c2, r2 }: CellRectangle, areRows: boolean): { first: number; last: number } =>
  areRows ? { first: r1, last: r2 } : { first: c1, last: c2 }

/** Returns the same cells in other rows or columns. */
const inLines = ({ c1, r1, c2, r2 }: CellRectangle, areRows: boolean, first: number, last: number): CellRectangle =>
  areRows ? new CellRectangle(c1, first, c2, last) : new CellRectangle(first, r1, last, r2)

/** Returns the cells that a formula reads. If several cells share it, these are the ones that the first cell reads. */
const cellsReadBy = ({ cell, stack }: ParsedFormula): readonly Range[] =>
  stack.flatMap(entry => {
    const read = readReference(entry, cell)
    return read ? new Range(read.sheet, read.range) : []
  })

// Points

/**
 * Gives the chart cells for more or fewer points. Formulas that read the points also read new ones. Returns false if the
 * cells can't be used for that.
 */
export function resizePoints(workbook: Workbook, chart: CChartDrawing, count: number): boolean {
  const points = findPoints(workbook, chart)
  if (!points) return false
  const { sheet, areRows, first, last, cells } = points
  const end = first + count - 1
  const isInserted = end > last && !hasRoom(points, end)
  if (isInserted && !followReferences(workbook, chart, () => insertPoints(points, end - last))) return false
  const before = textsOf(chart)
  for (const [reference, rectangle] of cells) {
    reference.setText(referenceText([new Range(sheet, inLines(rectangle, areRows, first, end))]))
  }
  if (end < last) clearUnusedCells(workbook, before, textsOf(chart))
  return true
}

/** Returns the cells of all points, from the first column to the last one, or from the first row. */
const areaOf = ({ cells }: PointCells): CellRectangle => [...cells.values()].reduce((all, each) => all.union(each))

/**
 * Whether the points can go on up to the row or column `end`: the cells there are blank, and no total or table ends with
 * the last point, because it would leave out new ones.
 */
function hasRoom(points: PointCells, end: number): boolean {
  const { sheet, areRows, last } = points
  const area = areaOf(points)
  if (sheet.hasContents(inLines(area, areRows, last + 1, end))) return false
  const lastPoint = inLines(area, areRows, last, last)
  const readers = [...sheet.workbook.dependencyGraph.readersOf(sheet.id, lastPoint)]
  const read = readers.flatMap(cellsReadBy).filter(range => range.sheet === sheet)
  const ranges = [...read.map(({ rectangle }) => rectangle), ...sheet.tables.flatMap(({ ref }) => ref ?? [])]
  return !ranges.some(range => {
    const lines = linesOf(range, areRows)
    return range.intersects(lastPoint) && lines.first < last && lines.last === last
  })
}

/**
 * Makes room for new points after the last one. Rows or columns are inserted before it, so that totals include them, and
 * the last point moves back to its place. Other cells only move if there is something after the points. Returns false if
 * the cells can't be moved.
 */
function insertPoints(points: PointCells, count: number): boolean {
  const { sheet, areRows, first, last } = points
  const area = areaOf(points)
  const after = inLines(area, areRows, last + 1, areRows ? lastSheetRow : lastSheetColumn)
  // A range with a single point can't grow before it.
  const start = first === last ? last + 1 : last
  return [...(sheet.hasContents(after) ? [] : [area]), wholeSheet].some(lines => {
    const added = inLines(lines, areRows, start, start + count - 1)
    if (insertCells(sheet, added, areRows ? 'down' : 'right') !== No) return false
    const lastPoint = inLines(lines, areRows, last + count, last + count)
    if (start > last || moveBlock(sheet, lastPoint, { row: added.r1, column: added.c1 }) === No) return true
    // The last point can't move if it is merged with the one before.
    deleteCells(sheet, added, areRows ? 'up' : 'left')
    return false
  })
}

/** Runs a change that moves cells, and lets the references of the chart follow them. */
function followReferences<Result>(workbook: Workbook, chart: CChartDrawing, move: () => Result): Result {
  const { dependencyGraph, sheets } = workbook
  const host: ReferenceHost = { outdated() {}, rewritten: (reference, text) => (reference.text = text) }
  const references = referencesOf(chart)
  const followed = references.map(({ text }) => new FollowedReference(host, sheets[0]!, text))
  for (const { formula } of followed) dependencyGraph.register(formula)
  const result = move()
  for (const [index, { formula, text }] of followed.entries()) {
    dependencyGraph.unregister(formula)
    if (text !== references[index]?.text) references[index]?.setText(text)
  }
  return result
}

// Series

/** References of a new series. */
interface SeriesPlace {
  /** Undefined if the other series have no cells for their names. */
  readonly name: string | undefined
  readonly values: string
}

/** Returns blank cells beside those of the chart for a new series. Undefined if there are none. */
export function findSeriesPlace(workbook: Workbook, chart: CChartDrawing): SeriesPlace | undefined {
  const points = findPoints(workbook, chart)
  if (!points) return undefined
  const { sheet, areRows, first, last, cells } = points
  const [name] = cellsOf(workbook, seriesInOrder(chart.plotArea).at(-1)?.props.tx?.f ?? '')
  const nameLine = name?.sheet === sheet ? linesOf(name.rectangle, areRows).last : first
  const start = Math.min(nameLine, first)
  // Series are columns if the points are rows.
  const used = [...cells.values()].map(range => linesOf(range, !areRows).last)
  for (let line = Math.max(...used) + 1; line <= (areRows ? lastSheetColumn : lastSheetRow); line++) {
    const cellsBetween = (from: number, to: number): Range =>
      new Range(sheet, inLines(new CellRectangle(line, line), areRows, from, to))
    const isHidden = areRows ? sheet.isColumnHidden(line) : sheet.isRowHidden(line)
    if (isHidden || sheet.hasContents(cellsBetween(start, last).rectangle)) continue
    return {
      name: start < first ? referenceText([cellsBetween(start, start)]) : undefined,
      values: referenceText([cellsBetween(first, last)]),
    }
  }
  return undefined
}

// Cells that are no longer needed

/** Returns the texts of all references of the chart. */
export const textsOf = (chart: CChartDrawing): readonly string[] => referencesOf(chart).map(({ text }) => text)

/**
 * Clears the cells that the chart showed with the references `before`, but not with `after`. A total of these and other
 * cells of the chart goes on without them. All of them stay if one has a formula or is read by any other formula,
 * because numbers without their names would be of no use.
 */
export function clearUnusedCells(workbook: Workbook, before: readonly string[], after: readonly string[]): void {
  const used = after.flatMap(text => cellsOf(workbook, text))
  const unused = before
    .flatMap(text => cellsOf(workbook, text))
    .flatMap(({ sheet, rectangle }) =>
      used
        .filter(range => range.sheet === sheet)
        .reduce((left, range) => left.flatMap(part => part.difference(range.rectangle)), [filledPart(sheet, rectangle)])
        .map(part => new Range(sheet, part)),
    )
  const isTotal = (formula: ParsedFormula): boolean =>
    cellsReadBy(formula).some(({ sheet, rectangle }) =>
      [used, unused].every(cells => cells.some(each => each.sheet === sheet && each.rectangle.intersects(rectangle))),
    )
  const isNeeded = unused.some(({ sheet, rectangle }) => {
    const hasFormula = sheet.visitExistingByColumn(rectangle, cell => cell.formula !== undefined || undefined)
    return hasFormula || [...workbook.dependencyGraph.readersOf(sheet.id, rectangle)].some(reader => !isTotal(reader))
  })
  if (!isNeeded) for (const { sheet, rectangle } of unused) clearContents(sheet, rectangle)
}
