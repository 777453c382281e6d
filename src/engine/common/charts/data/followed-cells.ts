/** Keeps the charts of a workbook up to date when their cells change. */
import { runWithoutHistory } from '../../base/history/run-without-history'
import { registerRecalculationFollower } from '../../../cell/formula/formula-seams'
import { formulaSources } from '../../../cell/formula/calculation/formula-listening'
import { splitReferences } from '../../../cell/formula/text/reference-parser'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { CellRectangle } from '../../../cell/model/cell-rectangle'
// Imported first, because a copied sheet must have its charts before they can refer to the copy's cells.
import '../../../cell/model/drawings/drawings-with-sheets'
import { SheetDrawings } from '../../../cell/model/drawings/sheet-drawings'
import { registerSheetPart } from '../../../cell/model/sheet-parts'
import { registerStructureFollower, restoreOnUndo } from '../../../cell/model/structure/structure-followers'
import { onTableResized } from '../../../cell/model/tables/table-changes'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { outermostOf } from '../../drawing/control/commands/command-protocol'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { leavesOf } from '../../drawing/objects/shape/shape-group'
import { CChartDrawing } from '../model/chart-drawing'
import { type ChartReference, referencesOf } from '../model/data/chart-references'
import { type CategoryCache, categoryCache } from '../model/data/value-cache'
import {
  FollowedReference,
  type ReferenceHost,
  kindOf,
  readReference,
  referenceOnChartCopy,
  skipsHidden,
  withoutParentheses,
} from './cell-references'
import { removeDeletedSeries } from './deleted-series'
import { referenceText } from './range-grid'

/** References of a workbook's charts to its cells. */
class FollowedCells implements ReferenceHost {
  private readonly dirty = new Set<FollowedReference>()
  /** References of new charts whose cells have never been read. */
  private readonly unread = new Set<FollowedReference>()
  private readonly workbook: Workbook
  private readonly references = new Set<FollowedReference>()
  /**
   * References by sheet and text, so that charts with the same text share one. If moved cells give two references the
   * same text, only the first is listed here.
   */
  private readonly byText = new Map<string, FollowedReference>()
  /**
   * Places in each chart that use a reference. While cells move, texts can't tell the places apart, because one
   * reference can already have the text that another one is about to lose.
   */
  private readonly byChart = new Map<CChartDrawing, ReadonlyMap<FollowedReference, readonly ChartReference[]>>()
  private isRewriting = false

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  /**
   * Registers the references of the chart, and releases those that it no longer has. `sheet` is undefined for a removed
   * chart. New references are read with the next update, because files can contain old data for them, or none. Copied
   * charts keep their data until they are pasted, because their cells are not copied with them.
   */
  follow(chart: CChartDrawing, sheet: Worksheet | undefined): void {
    if (this.isRewriting) return
    const before = this.byChart.get(chart)
    const now = new Map<FollowedReference, ChartReference[]>()
    for (const chartReference of sheet ? referencesOf(chart) : []) {
      const reference = this.find(sheet!, chartReference.text)
      const chartReferences = now.get(reference)
      if (chartReferences) chartReferences.push(chartReference)
      else now.set(reference, [chartReference])
    }
    for (const reference of now.keys()) {
      reference.charts.add(chart)
      if (!before?.has(reference) && !this.workbook.isExcerpt) this.unread.add(reference)
    }
    if (now.size > 0) this.byChart.set(chart, now)
    else this.byChart.delete(chart)
    for (const reference of before?.keys() ?? []) if (!now.has(reference)) this.release(reference, chart)
  }

  private find(sheet: Worksheet, text: string): FollowedReference {
    const key = keyOf(sheet, text)
    let reference = this.byText.get(key)
    if (!reference) {
      this.byText.set(key, (reference = new FollowedReference(this, sheet, text)))
      this.references.add(reference)
      this.workbook.dependencyGraph.register(reference.formula)
    }
    return reference
  }

  private release(reference: FollowedReference, chart: CChartDrawing): void {
    reference.charts.delete(chart)
    if (reference.charts.size > 0) return
    const key = keyOf(reference.sheet, reference.text)
    if (this.byText.get(key) === reference) this.byText.delete(key)
    this.references.delete(reference)
    this.workbook.dependencyGraph.unregister(reference.formula)
    this.dirty.delete(reference)
    this.unread.delete(reference)
  }

  outdated(reference: FollowedReference): void {
    this.dirty.add(reference)
  }

  /** Replaces the old reference text in all charts that use it. Series whose cells were deleted are removed. */
  rewritten(reference: FollowedReference, text: string): void {
    const { sheet, text: before, charts } = reference
    // References on a deleted sheet are not changed, because undo restores the sheet with them.
    if (text === before || !this.workbook.sheetsById.has(sheet.id)) return
    const key = keyOf(sheet, before)
    if (this.byText.get(key) === reference) this.byText.delete(key)
    reference.text = text
    const newKey = keyOf(sheet, text)
    if (!this.byText.has(newKey)) this.byText.set(newKey, reference)
    this.dirty.add(reference)
    // Copied, because the references of the charts can have changed by the time of the undo.
    const concerned = [...charts]
    const referencesIn = (chart: CChartDrawing) => this.byChart.get(chart)?.get(reference) ?? []
    const renamed = concerned.flatMap(referencesIn)
    let restores: readonly (() => void)[] = []
    this.isRewriting = true
    try {
      if (areCellsDeleted(sheet, before, text)) {
        restores = concerned.map(chart => removeDeletedSeries(chart, referencesIn(chart)))
      }
      putTexts(renamed, text)
    } finally {
      this.isRewriting = false
    }
    restoreOnUndo(sheet, () => {
      putTexts(renamed, before)
      for (const restore of restores) restore()
      for (const chart of concerned) this.outdate(chart)
    })
  }

  /** Marks all references of the chart to be read again. */
  outdate(chart: CChartDrawing): void {
    for (const reference of this.byChart.get(chart)?.keys() ?? []) this.dirty.add(reference)
  }

  /** Marks references to rows or columns that were hidden or shown, so that they are read again. */
  outdateLines(sheet: Worksheet, areRows: boolean, first: number, last: number): void {
    for (const reference of this.references) {
      const isConcerned = formulaSources(reference.formula).ranges.some(({ sheet: sourceSheet, range }) => {
        const [from, to] = areRows ? [range.r1, range.r2] : [range.c1, range.c2]
        return sourceSheet === sheet && from <= last && to >= first
      })
      if (isConcerned) this.dirty.add(reference)
    }
  }

  get charts(): readonly CChartDrawing[] {
    return [...this.byChart.keys()]
  }

  /**
   * Adjusts the references of charts that show all rows of a table after the table got more or fewer rows. Added to the
   * undo history.
   */
  followTable(sheet: Worksheet, before: CellRectangle, after: CellRectangle): void {
    if (after.r1 === before.r1 && after.r2 === before.r2) return
    for (const { text, charts, sheet: chartSheet } of [...this.references]) {
      const [cells, others] = getRangesOfReference(text, chartSheet, { resolvesNames: false })
      if (!cells || others || cells.sheet !== sheet) continue
      const { c1, r1, c2, r2 } = cells.rectangle
      if (r1 !== before.r1 || r2 !== before.r2 || c1 < before.c1 || c2 > before.c2) continue
      const resized = referenceText([sheet.getRangeByIndexes(after.r1, c1, after.r2, c2)])
      for (const chart of [...charts]) {
        for (const reference of referencesOf(chart).filter(each => each.text === text)) {
          reference.setText(resized)
          // Stored in the history too, because a redo doesn't read the cells.
          reference.setCache(readReference(chartSheet, resized, reference.role, skipsHidden(chart)))
        }
      }
    }
  }

  /** Updates all new charts, and those whose cells have changed. */
  update(): void {
    for (const reference of this.unread) if (this.hasCellsOf(reference)) this.dirty.add(reference)
    this.unread.clear()
    if (this.dirty.size === 0) return
    const texts = new Map<CChartDrawing, Set<string>>()
    for (const { charts, text } of this.dirty) {
      for (const chart of charts) {
        const known = texts.get(chart)
        if (known) known.add(text)
        else texts.set(chart, new Set([text]))
      }
    }
    const caches = new Map<string, CategoryCache | undefined>()
    for (const [chart, changed] of texts) {
      const sheet = sheetOf(chart)
      if (!sheet) continue
      const withoutHidden = skipsHidden(chart)
      for (const reference of referencesOf(chart)) {
        const { text, role, cache: before } = reference
        if (!changed.has(text)) continue
        const key = `${withoutHidden} ${kindOf(role)} ${keyOf(sheet, text)}`
        const cache = caches.has(key) ? caches.get(key) : readReference(sheet, text, role, withoutHidden)
        caches.set(key, cache)
        if (cache && !(before && categoryCache.isSame(before, cache))) reference.putCache(cache)
      }
    }
    this.dirty.clear()
  }

  /** Whether the cells are in this workbook. Links to others don't always have copies of the cells that charts show. */
  private hasCellsOf({ sheet, text }: FollowedReference): boolean {
    const ranges = getRangesOfReference(text, sheet, { isFormula: true })
    return ranges.every(range => this.workbook.sheetsById.has(range.sheet.id))
  }
}

const keyOf = ({ id }: Worksheet, text: string): string => `${id} ${text}`

/**
 * Whether all cells of a reference were deleted. Returns false if their whole sheet was deleted, so that charts on
 * other sheets keep its data.
 */
function areCellsDeleted(sheet: Worksheet, before: string, after: string): boolean {
  const isDeleted = splitReferences(withoutParentheses(after)).every(part => part === '#REF!')
  return isDeleted && getRangesOfReference(before, sheet, { resolvesNames: false }).length > 0
}

function putTexts(references: readonly ChartReference[], text: string): void {
  runWithoutHistory(() => {
    for (const reference of references) reference.setText(text)
  })
}

/** Returns the sheet of the chart. Undefined for charts in texts or on slides, and for deleted charts. */
export function sheetOf(chart: CChartDrawing): Worksheet | undefined {
  const { parent } = outermostOf(chart)
  if (!chart.isPlaced || !(parent instanceof SheetDrawings)) return undefined
  return parent.workbook.sheetsById.get(parent.sheetId)
}

const books = new WeakMap<Workbook, FollowedCells>()
const bookOfChart = new WeakMap<CChartDrawing, FollowedCells>()

/** Called when the chart was added or deleted, or now refers to different cells. */
export function followCells(chart: CChartDrawing): void {
  const sheet = sheetOf(chart)
  const before = bookOfChart.get(chart)
  let book = sheet && books.get(sheet.workbook)
  if (sheet && !book) books.set(sheet.workbook, (book = new FollowedCells(sheet.workbook)))
  if (before !== book) before?.follow(chart, undefined)
  if (!book) return void bookOfChart.delete(chart)
  bookOfChart.set(chart, book)
  book.follow(chart, sheet)
}

/** Returns the charts that show cells of the workbook. */
export const chartsOfWorkbook = (workbook: Workbook): readonly CChartDrawing[] => books.get(workbook)?.charts ?? []

const chartsIn = (drawings: readonly GraphicObjectBase[]): readonly CChartDrawing[] =>
  drawings.flatMap(leavesOf).filter(drawing => drawing instanceof CChartDrawing)

registerSheetPart({
  copyRecorded(source, target) {
    for (const chart of chartsIn(target.drawings.list)) {
      for (const reference of referencesOf(chart)) {
        const text = referenceOnChartCopy(reference.text, source, target)
        if (text !== reference.text) reference.setText(text)
      }
    }
  },
})

registerRecalculationFollower(workbook => books.get(workbook)?.update())

onTableResized((sheet, before, after) => books.get(sheet.workbook)?.followTable(sheet, before, after))

registerStructureFollower({
  resize: (sheet, { areRows, first, last }) => books.get(sheet.workbook)?.outdateLines(sheet, areRows, first, last),
})
