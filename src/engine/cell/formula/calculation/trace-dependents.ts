import { c_oZylError } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle, packCell, unpackCell } from '../../model/cell-rectangle'
import { formulaAt, visitFormulaCells } from '../../model/cells/formula-cells'
import type { Worksheet } from '../../model/worksheet'
import { dependentsOf, precedentsOf, type TracedCells } from './trace-collection'

/** The parts of a sheet's view that tracing needs. */
interface TraceView {
  /** Title of the document, used as the name of this workbook in paths such as "[Budget]Sheet1!A1". */
  readonly documentTitle: string
  /** Returns the active cell, or the first cell of an active merged area. */
  getActiveCell(): { readonly row: number; readonly column: number }
  /** Returns the point at which arrows to and from the cell end, in the view's own unit. */
  getCellPoint(row: number, column: number): { readonly x: number; readonly y: number }
}

interface ArrowEnd {
  readonly x: number
  readonly y: number
  readonly cell: CellRectangle
  /** The area that the arrow refers to, if `cell` is the first cell of one. */
  readonly area?: CellRectangle
}

/** Cells on another sheet or in another workbook. */
interface ExternalEntry {
  readonly range: CellRectangle
  readonly sheet: string
  /** Address with its workbook and sheet, such as "[Book]Sheet!A1:B2". */
  readonly path: string
  readonly isInThisWorkbook: boolean
}

interface CellArrow {
  readonly from: ArrowEnd
  readonly to: ArrowEnd
}

/** An arrow to or from the icon that represents cells outside the sheet. */
interface ExternalArrow {
  readonly from: { readonly x: number; readonly y: number }
  readonly to: { readonly x: number; readonly y: number }
  readonly entries: readonly ExternalEntry[]
}

interface TraceOptions {
  /** Whether the cell was reached through an area that contains it. */
  readonly isFromArea?: boolean
  /** Whether the call is part of tracing all formulas of an area. */
  readonly isRecursive?: boolean
}

/** A change on the sheet that can affect its arrows. */
type TracedChange =
  | { readonly kind: 'cell'; readonly row: number; readonly column: number }
  /** Cells were inserted or deleted. */
  | { readonly kind: 'cellsMoved' }
  /**
   * Beginning or end of a change of many cells. At the end, the first cell of `range` and the packed `cell` need no
   * update.
   */
  | {
      readonly kind: 'manyCells'
      readonly isBeginning: boolean
      readonly range?: CellRectangle
      readonly cell?: number
    }

interface AreaEntry {
  readonly range: CellRectangle
  /** Whether the formulas in the area have been traced too. */
  isProcessed: boolean
}

/** Marks a link between two single cells. Any other link is the key of the area at one of its ends. */
const cellLink = 1
type Link = typeof cellLink | string

/** Position of the icon for cells outside the sheet, relative to the point of the cell. */
const externalOffset = { x: -20, y: -20 }

/**
 * The arrows of a sheet that show which cells a formula reads and which formulas read a cell. There is one object for
 * each sheet, and the sheet's view draws the arrows.
 */
export class TraceDependents {
  arrows: (CellArrow | ExternalArrow)[] = []
  private readonly sheet: Worksheet
  private readonly view: TraceView
  /** Links from a cell to the cells that read it. The cells are numbers from `packCell`. */
  private readonly links = new Map<number, Map<number, Link>>()
  private readonly areas = new Map<string, AreaEntry>()
  /**
   * Cells outside the sheet that a formula reads. The keys are the cells of the formulas, as numbers from `packCell`.
   */
  private readonly externals = new Map<number, Map<string, ExternalEntry>>()
  /**
   * Cells outside the sheet whose formulas read a cell. The keys are the cells that are read, as numbers from
   * `packCell`.
   */
  private readonly externalReaders = new Map<number, Map<string, ExternalEntry>>()
  /** Cells whose precedents have been traced, as numbers from `packCell`. */
  private readonly tracedBack = new Set<number>()
  /** Cells whose dependents have been traced, as numbers from `packCell`. */
  private readonly tracedForth = new Set<number>()
  private readonly visitedAreas = new Set<string>()
  /** Whether a change of many cells is in progress. */
  private isSuspended = false

  constructor(sheet: Worksheet, view: TraceView) {
    this.sheet = sheet
    this.view = view
  }

  get isEmpty(): boolean {
    return this.tracedBack.size === 0 && this.tracedForth.size === 0
  }

  /** Adds arrows from all cells that the formula at `position` reads. The default is the active cell. */
  tracePrecedents(position?: { readonly row: number; readonly column: number }, options: TraceOptions = {}): void {
    const { isFromArea = false, isRecursive = false } = options
    if (!position) this.visitedAreas.clear()
    const { row, column } = position ?? this.view.getActiveCell()
    const areaKey = !isRecursive && isFromArea ? this.areaKeyAt(row, column) : undefined
    if (areaKey !== undefined) {
      this.traceArea(areaKey)
    } else if (formulaAt(this.sheet, row, column)) {
      this.collectPrecedents(packCell(row, column))
      this.draw()
    } else if (!isFromArea) {
      this.reportNothing()
    }
  }

  /** Adds arrows to all cells whose formulas read the cell. */
  traceDependents(position = this.view.getActiveCell()): void {
    const cell = packCell(position.row, position.column)
    if (this.collectDependents(cell)) this.draw()
    else this.reportNothing()
  }

  private reportNothing(): void {
    const { eventBus } = this.sheet.workbook
    eventBus.trigger('zyl_onError', c_oZylError.ID.NothingToTraceError, c_oZylError.Level.Ordinary)
  }

  private areaKeyAt(row: number, column: number): string | undefined {
    for (const [key, { range }] of this.areas) if (range.containsCell(row, column)) return key
    return undefined
  }

  /** Traces the precedents of all formulas in the area. Each area is traced only once per command. */
  private traceArea(key: string): void {
    const area = this.areas.get(key)!
    area.isProcessed = true
    if (this.visitedAreas.has(key)) return
    this.visitedAreas.add(key)
    const cells: { row: number; column: number }[] = []
    visitFormulaCells(this.sheet, area.range, (_formula, row, column) => void cells.push({ row, column }))
    for (const cell of cells) this.tracePrecedents(cell, { isFromArea: true, isRecursive: true })
  }

  private collectPrecedents(cell: number): void {
    this.tracedBack.add(cell)
    const { row, column } = unpackCell(cell)
    for (const cells of precedentsOf(this.sheet, row, column)) {
      if (cells.sheet === this.sheet)
        this.link(packCell(cells.range.r1, cells.range.c1), cell, this.areaLink(cells.range))
      else this.addExternal(this.externals, cell, cells)
    }
  }

  private collectDependents(cell: number): boolean {
    const { row, column } = unpackCell(cell)
    const found = dependentsOf(this.sheet, row, column)
    for (const cells of found) {
      if (cells.sheet === this.sheet)
        this.link(cell, packCell(cells.range.r1, cells.range.c1), this.areaLink(cells.range))
      else this.addExternal(this.externalReaders, cell, cells)
    }
    if (found.length > 0) this.tracedForth.add(cell)
    return found.length > 0
  }

  private areaLink(range: CellRectangle): Link {
    if (range.isOneCell()) return cellLink
    const key = range.toA1().replaceAll('$', '')
    if (!this.areas.has(key)) this.areas.set(key, { range, isProcessed: false })
    return key
  }

  private link(from: number, to: number, link: Link): void {
    const links = this.links.get(from) ?? new Map<number, Link>()
    this.links.set(from, links.set(to, link))
  }

  private addExternal(
    entries: Map<number, Map<string, ExternalEntry>>,
    cell: number,
    { range, sheetName, link }: TracedCells,
  ): void {
    this.addExternalReference(cell, `${link ?? ''}${sheetName}!${range.toA1()}`, range, sheetName, link, entries)
  }

  /**
   * Records that the formula of a cell reads another sheet or, if `entries` is `externalReaders`, that another sheet
   * reads the cell. `cell` is a number from `packCell`, and `link` is the number of the other workbook, from 1.
   */
  addExternalReference(
    cell: number,
    key: string,
    range: CellRectangle,
    sheet: string,
    link?: number,
    entries = this.externals,
  ): void {
    const book = link === undefined ? this.view.documentTitle : this.linkedBook(link)
    const path = `[${book}]${sheet}!${range.toA1().replaceAll('$', '')}`
    const known = entries.get(cell) ?? new Map<string, ExternalEntry>()
    entries.set(cell, known.set(key, { range, sheet, path, isInThisWorkbook: link === undefined }))
  }

  private linkedBook(link: number): string {
    const reference = this.sheet.workbook.externalReferences[link - 1]
    return reference && 'path' in reference ? reference.path : ''
  }

  // Arrows

  /** Rebuilds the list of arrows, which the view then draws. */
  draw(): void {
    this.arrows = []
    for (const [from, links] of this.links) {
      for (const to of links.keys()) {
        const [start, end] = [this.pointOf(from), this.pointOf(to)]
        this.addArrow(from, to, start.x, start.y, end.x, end.y)
      }
    }
    for (const cell of new Set([...this.externals.keys(), ...this.externalReaders.keys()])) {
      const { x, y } = this.pointOf(cell)
      this.addExternalArrow(cell, x, y, x + externalOffset.x, y + externalOffset.y)
    }
  }

  private pointOf(cell: number) {
    const { row, column } = unpackCell(cell)
    return this.view.getCellPoint(row, column)
  }

  addArrow(from: number, to: number, x1: number, y1: number, x2: number, y2: number): void {
    const areaOf = (one: number, other: number) => {
      const link = this.links.get(one)?.get(other)
      return typeof link === 'string' ? this.areas.get(link)?.range : undefined
    }
    const end = (cell: number, x: number, y: number): ArrowEnd => {
      const { row, column } = unpackCell(cell)
      const area = areaOf(from, to)
      const isFirstOfArea = area?.r1 === row && area.c1 === column
      return { x, y, cell: new CellRectangle(column, row), ...(isFirstOfArea && { area }) }
    }
    this.arrows.push({ from: end(from, x1, y1), to: end(to, x2, y2) })
  }

  addExternalArrow(cell: number | undefined, x1: number, y1: number, x2: number, y2: number): void {
    if (cell === undefined) return
    const entries = [this.externals, this.externalReaders].flatMap(all => [...(all.get(cell)?.values() ?? [])])
    this.arrows.push({ from: { x: x1, y: y1 }, to: { x: x2, y: y2 }, entries })
  }

  // Changes of the sheet

  clear(): void {
    for (const all of [this.links, this.areas, this.externals, this.externalReaders]) all.clear()
    for (const all of [this.tracedBack, this.tracedForth, this.visitedAreas]) all.clear()
    this.arrows = []
  }

  onSheetChange(change: TracedChange): void {
    if (change.kind === 'manyCells') {
      this.isSuspended = change.isBeginning
      if (!change.isBeginning && change.range) this.refreshRange(change.range, change.cell)
    } else if (this.isSuspended) {
      return
    } else if (change.kind === 'cellsMoved') {
      this.clear()
    } else {
      this.refresh([packCell(change.row, change.column)])
    }
  }

  private refreshRange(range: CellRectangle, except = packCell(range.r1, range.c1)): void {
    if (this.isEmpty) return
    if (range.getType() === c_oZylSelectionType.RangeMax) {
      this.clear()
      return
    }
    const first = packCell(range.r1, range.c1)
    this.refresh(
      [...new Set([...this.tracedBack, ...this.tracedForth])].filter(cell => {
        const { row, column } = unpackCell(cell)
        return cell !== except && cell !== first && range.containsCell(row, column)
      }),
    )
  }

  /** Traces everything again if one of the cells has been traced. `cells` contains numbers from `packCell`. */
  private refresh(cells: readonly number[]): void {
    if (!cells.some(cell => this.tracedBack.has(cell) || this.tracedForth.has(cell))) return
    for (const all of [this.links, this.areas, this.externals, this.externalReaders]) all.clear()
    for (const cell of this.tracedBack) this.collectPrecedents(cell)
    for (const cell of this.tracedForth) this.collectDependents(cell)
    this.draw()
  }
}
