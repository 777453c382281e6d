/**
 * Finds the source cells of a pivot cache. The source reference follows moved cells and renamed sheets, names and
 * tables.
 */
import type { FormulaOwner } from '../../formula/formula-owner'
import { OperandType, type StackEntry, type StructuredReference } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { sheetPrefixText } from '../../formula/text/reference-parser'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { CellRectangle } from '../../model/cell-rectangle'
import { restoreOnUndo } from '../../model/structure/structure-followers'
import type { TablePart } from '../../model/tables/table-part'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { withDefaults } from '../table/own-kinds'
import { CacheSource, CacheSourceType, type PivotCacheDefinition, WorksheetSource } from './pivot-cache'

type Cache = Readonly<PivotCacheDefinition>

// Source reference

/**
 * Returns the source as formula text without "=", such as "Data!A1:D5". Returns undefined if the source isn't in this
 * workbook, because other workbooks are never read.
 */
export function sourceText(workbook: Workbook, { cacheSource }: Pick<Cache, 'cacheSource'>): string | undefined {
  const { type, worksheetSource } = cacheSource ?? {}
  const isElsewhere = worksheetSource?.keptMarkup?.attributes.has('r:id')
  if (type !== CacheSourceType.worksheet || !worksheetSource || isElsewhere) return undefined
  const { sheet, ref, name } = worksheetSource
  const prefix = sheet === undefined ? '' : sheetPrefixText({ book: undefined, first: sheet, last: sheet })
  if (name === undefined) return ref === undefined ? undefined : prefix + ref
  const isTable = findTable(workbook, name) && !workbook.dependencyGraph.findName(name, undefined)
  return isTable ? `${name}[]` : prefix + name
}

/** Whether the file names the source cells, but not their sheet. `withSourceSheet` finds it. */
export function hasUnknownSheet({ cacheSource }: Pick<Cache, 'cacheSource'>): boolean {
  const { ref, sheet, name } = cacheSource?.worksheetSource ?? {}
  return ref !== undefined && sheet === undefined && name === undefined
}

interface PlacedTable {
  readonly sheet: Worksheet
  readonly table: Readonly<TablePart>
}

function findTable({ sheets }: Workbook, name: string): PlacedTable | undefined {
  const upperCaseName = name.toUpperCase()
  for (const sheet of sheets) {
    const table = sheet.tables.find(each => each.name.toUpperCase() === upperCaseName)
    if (table) return { sheet, table }
  }
  return undefined
}

function parse(text: string, workbook: Workbook, owner?: FormulaOwner): ParsedFormula | undefined {
  const [sheet] = workbook.sheets
  if (!sheet) return undefined
  const formula = new ParsedFormula(text, owner, sheet)
  return formula.parse({ isFromFile: true }).isFormula ? formula : undefined
}

/**
 * Reads a source that the user has typed. References without a sheet name refer to `sheet`. Returns undefined if the
 * text isn't a reference.
 */
export function sourceOfText(text: string, sheet: Worksheet): CacheSource | undefined {
  const formula = new ParsedFormula(text.replace(/^=/, ''), undefined, sheet)
  if (!formula.parse({ isFromFile: true }).isFormula) return undefined
  const names = namesOf(formula)
  if (!names) return undefined
  const worksheetSource = Object.assign(new WorksheetSource(), names)
  return withDefaults(CacheSource, { type: CacheSourceType.worksheet, worksheetSource })
}

type SourceNames = Pick<WorksheetSource, 'sheet' | 'ref' | 'name'>

/**
 * Returns the parts of the source reference. Returns undefined if the formula isn't a single reference; the saved
 * source is then kept.
 */
function namesOf({ stack, text }: ParsedFormula): SourceNames | undefined {
  const [operand, second] = stack
  if (typeof operand !== 'object' || second !== undefined) return undefined
  switch (operand.type) {
    case OperandType.Cell:
    case OperandType.Cell3D:
    case OperandType.Area:
    case OperandType.Area3D: {
      const { c1, r1, c2, r2 } = operand.range
      return { sheet: operand.sheet.name, ref: new CellRectangle(c1, r1, c2, r2).toA1(), name: undefined }
    }
    case OperandType.Name:
      return { sheet: undefined, ref: undefined, name: operand.value }
    case OperandType.Name3D:
      return { sheet: operand.sheet.name, ref: undefined, name: operand.value }
    case OperandType.Table:
      return { sheet: undefined, ref: undefined, name: text.replace(/\[\]$/, '') }
    default:
      return undefined
  }
}

// Following changes

class FollowedSource implements FormulaOwner {
  text: string
  private readonly workbook: Workbook
  private readonly cacheId: string
  private readonly formula: ParsedFormula | undefined

  constructor(workbook: Workbook, cacheId: string, text: string) {
    this.workbook = workbook
    this.cacheId = cacheId
    this.text = text
    this.formula = parse(text, workbook, this)
    if (this.formula) workbook.dependencyGraph.register(this.formula)
  }

  stop(): void {
    if (this.formula) this.workbook.dependencyGraph.unregister(this.formula)
  }

  getCell(): undefined {
    return undefined
  }

  /** Does nothing, because pivot tables show the values from their last refresh. */
  onFormulaDirty(): void {}

  onFormulaTextChanged(): void {
    const { workbook, cacheId, formula } = this
    const cache = workbook.pivotCaches.get(cacheId)
    const source = cache?.cacheSource
    const [sheet] = workbook.sheets
    if (!cache || !source?.worksheetSource || !formula || !sheet) return
    // Undo restores the old cache and parses its source again, because the current formula may have lost references.
    restoreOnUndo(sheet, () => {
      workbook.pivotCaches.set(cacheId, cache)
      resetCache(workbook, cache)
    })
    const names = namesOf(formula)
    if (!names) return
    const worksheetSource = Object.assign(source.worksheetSource.copy(), names)
    const cacheSource = Object.assign(source.copy(), { worksheetSource })
    workbook.pivotCaches.set(cacheId, Object.assign(cache.copy(), { cacheSource }).share())
    this.text = sourceText(workbook, { cacheSource }) ?? ''
  }
}

const followed = new WeakMap<Workbook, Map<string, FollowedSource>>()

function resetCache(workbook: Workbook, cache: Cache): void {
  const { id = '' } = cache
  let sources = followed.get(workbook)
  if (!sources) followed.set(workbook, (sources = new Map()))
  sources.get(id)?.stop()
  sources.delete(id)
  const text = sourceText(workbook, cache)
  if (text !== undefined && !hasUnknownSheet(cache)) sources.set(id, new FollowedSource(workbook, id, text))
}

/** Starts following the source of a cache that was added or whose source was replaced. */
export function followSource(workbook: Workbook, cache: Cache): void {
  const known = followed.get(workbook)?.get(cache.id ?? '')
  if (!known || known.text !== sourceText(workbook, cache)) resetCache(workbook, cache)
}

export function leaveSource(workbook: Workbook, id: string): void {
  followed.get(workbook)?.get(id)?.stop()
  followed.get(workbook)?.delete(id)
}

/**
 * Returns a source that refers to the cells of a removed table, including its headers. Returns undefined if the cache
 * has a different source, or if the table has no header row.
 */
export function sourceWithoutTable(
  workbook: Workbook,
  cache: Cache,
  sheet: Worksheet,
  { name, ref, filterRange, hasHeaderRow }: Readonly<TablePart>,
): Readonly<CacheSource> | undefined {
  const text = sourceText(workbook, cache)
  const source = cache.cacheSource
  if (!ref || !filterRange || !hasHeaderRow || !source?.worksheetSource) return undefined
  if (text?.toUpperCase() !== `${name}[]`.toUpperCase()) return undefined
  const names: SourceNames = { sheet: sheet.name, ref: filterRange.toA1(), name: undefined }
  return Object.assign(source.copy(), { worksheetSource: Object.assign(source.worksheetSource.copy(), names) })
}

// Source cells

export interface SourceCells {
  readonly sheet: Worksheet
  /** All data rows, without the header row. */
  readonly range: CellRectangle
  /** Column names of a table. Undefined if the names are in the row above the range. */
  readonly columnNames: readonly string[] | undefined
}

/** Returns the source cells, or undefined if the source isn't in this workbook or isn't a single area with data. */
export function findSourceCells(workbook: Workbook, cache: Pick<Cache, 'cacheSource'>): SourceCells | undefined {
  const text = sourceText(workbook, cache)
  const formula = text === undefined ? undefined : parse(text, workbook)
  const [operand] = formula?.stack ?? []
  if (text === undefined || !operand) return undefined
  if (isWholeTable(operand)) {
    const found = findTable(workbook, operand.tableName)
    const range = found?.table.dataRange
    const columnNames = found?.table.columns?.map(({ name = '' }) => name)
    return range && range.height > 0 ? { sheet: found!.sheet, range, columnNames } : undefined
  }
  const [area, second] = getRangesOfReference(text, workbook.sheets[0]!, { isFormula: true })
  if (!area || second) return undefined
  const { c1, r1, c2, r2 } = area.rectangle
  if (r1 === r2) return undefined
  return { sheet: area.sheet, range: new CellRectangle(c1, r1 + 1, c2, r2), columnNames: undefined }
}

function isWholeTable(operand: StackEntry): operand is StructuredReference {
  if (typeof operand !== 'object' || operand.type !== OperandType.Table) return false
  const { items, columns } = operand.selection
  return items.length + columns.length === 0
}
