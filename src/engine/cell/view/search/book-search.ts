/** Searches a workbook and keeps the results. */
import { platform } from '../../../common/base/platform'
import { onResetEngine } from '../../../common/base/reset-engine'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { CellRectangle } from '../../model/cell-rectangle'
import { editedText } from '../../model/cells/displayed-text'
import { isCellFiltered } from '../../model/lines/filtered-rows'
import type { CellPosition } from '../../model/sheet-selection'
import { ChangeDocumentKind, type DocumentChange } from '../../model/book/workbook-events'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import type { SheetViewOwner } from '../view-events'
import { setSelection } from '../selection/change-selection'
import { nameOfRange } from '../selection/name-box'
import { type SearchOptions, SearchPattern, shownText } from '../../model/search/search-options'
import { compareInSearch, matchesIn, searchBounds } from '../../model/search/sheet-search'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called with the number of cells found so far. `isComplete` is true if the search has finished. */
    zyl_onSearchCount: [count: number, isComplete: boolean]
    /** Called with some of the rows for a list of search results. */
    zyl_onSearchResults: [rows: readonly SearchResultRow[]]
    /** Called when all rows for the list of search results were sent. */
    zyl_onSearchResultsEnd: []
    /** Called when the search results are out of date because a sheet was added. */
    zyl_onModifiedDocument: []
  }
}

type SearchResultRow = readonly [
  id: number,
  sheetName: string,
  definedName: string | undefined,
  reference: string,
  text: string,
  formula: string | undefined,
]

export interface SearchResult extends CellPosition {
  readonly sheet: Worksheet
}

interface StartOptions {
  /** Which result is selected: "first" can be the active cell itself, "next" is always after it. */
  readonly select?: 'first' | 'next' | 'nothing'
  /** Called once, with true when all results were found, or with false if the search was stopped before. */
  readonly done?: (isComplete: boolean) => void
}

/** A step to a result that wasn't found yet. The first step of a search can stay on the active cell. */
interface WaitingStep {
  readonly isForward: boolean
  readonly isFirst?: boolean
}

/** Longest time, in milliseconds, that the search works before it lets the page respond. */
const sliceTime = 20

/** Largest number of changed cells that are checked one by one. After larger changes the whole search starts again. */
const mostChangedCells = 10_000

/**
 * A search over a workbook. Results are numbered in the order of the search. A removed result leaves a gap. Results on
 * hidden sheets and in rows that a filter hides are kept, but not counted, selected, listed or replaced until they are
 * visible again.
 */
class BookSearch {
  readonly view: BookView
  /** Undefined if there is no search. */
  pattern: SearchPattern | undefined
  isHighlighted = false
  /** Number of the selected result. Undefined if none is selected. */
  current: number | undefined
  /** Whether a result is being selected. */
  isSelecting = false
  /** Whether cells are being replaced. Until that is finished, changed cells don't affect the results. */
  isReplacing = false
  private readonly results = new Map<number, SearchResult>()
  private readonly ids = new Map<string, number>()
  /** Number of visible results. Undefined if they have to be counted again. */
  private shownCount: number | undefined
  private nextId = 0
  private timer: ReturnType<typeof setTimeout> | undefined
  private streaming: ReturnType<typeof setTimeout> | undefined
  private streamedTo = -1
  private isComplete = true
  private done: StartOptions['done']
  /**
   * The sheet that was active when the search began. Only this one is searched, unless the search covers the workbook.
   */
  private sheet: Worksheet | undefined
  private waiting: WaitingStep | undefined

  constructor(view: BookView) {
    this.view = view
    view.workbook.eventBus.handle('changeDocument', (...change) => this.onDocumentChanged(...change))
  }

  /** Number of visible results. */
  get count(): number {
    if (this.shownCount === undefined) {
      this.shownCount = 0
      for (const result of this.results.values()) if (isShown(result)) this.shownCount++
    }
    return this.shownCount
  }

  get currentResult(): SearchResult | undefined {
    return this.current === undefined ? undefined : this.results.get(this.current)
  }

  /** Returns the visible results on a sheet in the order in which they were found. */
  resultsOf(sheet: Worksheet): readonly SearchResult[] {
    return [...this.results.values()].filter(result => result.sheet === sheet && isShown(result))
  }

  hasResult({ id }: Worksheet, row: number, column: number): boolean {
    return this.ids.has(keyOf(id, row, column))
  }

  // Searching

  /** Starts a new search from the active cell. */
  start(options: SearchOptions, { select = 'nothing', done }: StartOptions = {}): void {
    this.stop()
    this.done = done
    this.begin(
      new SearchPattern(options),
      select === 'nothing' ? undefined : { isForward: true, isFirst: select === 'first' },
    )
  }

  private begin(pattern: SearchPattern, waiting: WaitingStep | undefined): void {
    this.clearResults()
    this.pattern = pattern
    this.waiting = waiting
    this.sheet = this.view.workbook.activeSheet
    this.isComplete = false
    this.run(this.search(pattern))
  }

  /** Turns the marking of results on or off, also for results that are found later. */
  highlight(isOn: boolean): void {
    if (this.isHighlighted === isOn) return
    this.isHighlighted = isOn
    this.view.requestMarks()
  }

  /** Ends the search and removes its marks. */
  stop(): void {
    this.clearResults()
    this.pattern = undefined
    this.finish(false)
  }

  private finish(isComplete: boolean): void {
    const { done } = this
    this.done = undefined
    done?.(isComplete)
  }

  private run(steps: Iterator<unknown>): void {
    const work = (): void => {
      this.timer = undefined
      const end = platform.elapsed() + sliceTime
      while (platform.elapsed() < end) {
        if (!steps.next().done) continue
        this.isComplete = true
        break
      }
      this.answerWaiting()
      this.tellCount()
      if (this.isComplete) this.finish(true)
      else this.timer = setTimeout(work)
    }
    work()
  }

  /**
   * Searches from the active cell to the end and then from the beginning to the active cell, so that result numbers
   * begin at the active cell.
   */
  private *search(pattern: SearchPattern): Generator<undefined, void> {
    const { sheets, activeSheet } = this.view.workbook
    if (!activeSheet) return
    const { scope, isByRows = true } = pattern.options
    const others =
      scope === 'workbook' ? [...sheets.slice(activeSheet.index + 1), ...sheets.slice(0, activeSheet.index)] : []
    const { activeCell } = activeSheet.selection
    const early: CellPosition[] = []
    for (const bounds of searchBounds(activeSheet, pattern.options)) {
      for (const found of matchesIn(activeSheet, bounds, pattern)) {
        if (!found) {
          yield undefined
          continue
        }
        if (compareInSearch(found, activeCell, isByRows) < 0) early.push(found)
        else this.addResult({ sheet: activeSheet, ...found })
      }
    }
    for (const sheet of others) {
      for (const bounds of searchBounds(sheet, { ...pattern.options, scope: 'sheet' })) {
        for (const found of matchesIn(sheet, bounds, pattern)) {
          if (found) this.addResult({ sheet, ...found })
          else yield undefined
        }
      }
    }
    for (const found of early) this.addResult({ sheet: activeSheet, ...found })
  }

  /** Adds a result and returns its number. A cell that was already found keeps its number. */
  addResult(result: SearchResult): number {
    const key = keyOf(result.sheet.id, result.row, result.column)
    const known = this.ids.get(key)
    if (known !== undefined) return known
    const id = this.nextId++
    this.results.set(id, result)
    this.ids.set(key, id)
    if (this.shownCount !== undefined && isShown(result)) this.shownCount++
    return id
  }

  private removeResult(id: number | undefined): void {
    const result = id === undefined ? undefined : this.results.get(id)
    if (id === undefined || !result) return
    this.results.delete(id)
    this.ids.delete(keyOf(result.sheet.id, result.row, result.column))
    if (this.shownCount !== undefined && isShown(result)) this.shownCount--
  }

  /** Removes the results of one sheet, or all of them. Numbers are only reused after all results were removed. */
  clearResults(sheet?: Worksheet): void {
    if (this.isReplacing) return
    if (sheet) {
      for (const [id, result] of this.results) if (result.sheet === sheet) this.removeResult(id)
    } else {
      clearTimeout(this.timer)
      clearTimeout(this.streaming)
      this.timer = this.streaming = undefined
      this.results.clear()
      this.ids.clear()
      this.shownCount = 0
      this.nextId = 0
      this.isComplete = true
      this.streamedTo = -1
      this.current = this.waiting = undefined
    }
    if (this.current !== undefined && !this.results.has(this.current)) this.current = undefined
    this.view.requestMarks()
  }

  private tellCount(): void {
    this.view.editor.raise('zyl_onSearchCount', this.count, this.isComplete)
    if (this.isHighlighted) this.view.requestMarks()
  }

  // Stepping

  /** Selects the next or previous result. If it wasn't found yet, it is selected as soon as it is found. */
  step(isForward: boolean): void {
    const { pattern } = this
    if (!pattern || this.isReplacing) return
    if (!this.isInScope(this.view.workbook.activeSheet)) return this.begin(pattern, { isForward })
    this.waiting = { isForward }
    this.answerWaiting()
  }

  private answerWaiting(): void {
    const { waiting } = this
    if (!waiting) return
    this.forgetLeftResult()
    const id = this.nextResultId(waiting.isForward)
    if (id === undefined) {
      if (this.isComplete) this.waiting = undefined
      return
    }
    // Before the search continues at the other end, all results must be known, because there could be nearer ones.
    const wrapsAround = this.current !== undefined && (waiting.isForward ? id <= this.current : id >= this.current)
    if (wrapsAround && !this.isComplete) return
    this.waiting = undefined
    this.selectResult(id)
  }

  private isInScope(sheet: Worksheet | undefined): boolean {
    return this.pattern?.options.scope === 'workbook' || sheet === this.sheet
  }

  /** Forgets the selected result if the user has selected another cell since, so that the next step starts there. */
  private forgetLeftResult(): void {
    const result = this.currentResult
    const { activeSheet } = this.view.workbook
    const { row, column } = activeSheet?.selection.activeCell ?? {}
    if (result?.sheet !== activeSheet || result?.row !== row || result?.column !== column) this.current = undefined
  }

  /**
   * Returns the number of the next or previous result, continuing at the other end. Undefined if there are no results.
   * Removes results that no longer contain the text.
   */
  nextResultId(isForward = true): number | undefined {
    for (;;) {
      const id =
        this.current === undefined ? this.nearestResultId(isForward) : this.neighbourOf(this.current, isForward)
      const result = id === undefined ? undefined : this.results.get(id)
      if (id === undefined || !result) return undefined
      const { sheet, row, column } = result
      if (sheet.visitCell(row, column, cell => cell !== undefined && this.pattern?.matchesCell(cell))) return id
      this.removeResult(id)
      this.tellCount()
    }
  }

  private neighbourOf(current: number, isForward: boolean): number | undefined {
    const { nextId, results } = this
    const step = isForward ? 1 : nextId - 1
    for (let count = 0, id = (current + step) % nextId; count < nextId; count++, id = (id + step) % nextId) {
      const result = results.get(id)
      if (result && isShown(result)) return id
    }
    return undefined
  }

  /**
   * Returns the number of the result that is nearest to the active cell in the given direction, through the sheets in
   * order and back to the active one.
   */
  private nearestResultId(isForward: boolean): number | undefined {
    const { activeSheet, sheets } = this.view.workbook
    if (!activeSheet) return undefined
    const { isByRows } = this.pattern?.options ?? {}
    const sign = isForward ? 1 : -1
    let nearest: { readonly id: number; readonly distance: number; readonly result: SearchResult } | undefined
    for (const [id, result] of this.results) {
      if (!isShown(result)) continue
      const order = compareInSearch(result, activeSheet.selection.activeCell, isByRows) * sign
      const isBehind = result.sheet === activeSheet && order < (this.waiting?.isFirst ? 0 : 1)
      const away = ((result.sheet.index - activeSheet.index) * sign + sheets.length) % sheets.length
      const distance = isBehind ? sheets.length : away
      const isNearer =
        !nearest ||
        distance < nearest.distance ||
        (distance === nearest.distance && compareInSearch(result, nearest.result, isByRows) * sign < 0)
      if (isNearer) nearest = { id, distance, result }
    }
    return nearest?.id
  }

  /** Selects a result and shows its sheet. If the cell is already part of the selection, only the active cell moves. */
  selectResult(id: number): void {
    const result = this.results.get(id)
    if (!result) return
    const { sheet, row, column } = result
    const { view } = this
    this.isSelecting = true
    try {
      if (sheet !== view.workbook.activeSheet) view.workbook.showSheet(sheet)
      const { selection } = sheet
      if (selection.containsCell(row, column)) {
        selection.activeCell = { row, column }
        view.showCell(view.activeSheetView, { row, column })
        view.bus.trigger('selectionChanged')
        view.requestMarks()
      } else {
        setSelection(view.activeSheetView, new CellRectangle(column, row))
      }
    } finally {
      this.isSelecting = false
    }
    this.current = id
  }

  // Changes to the workbook

  /** Called when rows or sheets may have been hidden or shown. */
  visibilityChanged(): void {
    if (!this.pattern || this.isReplacing) return
    const before = this.count
    this.shownCount = undefined
    if (this.count !== before) this.tellCount()
  }

  onDocumentChanged(...[kind]: DocumentChange): void {
    const { pattern, view } = this
    if (!pattern || this.isReplacing) return
    switch (kind) {
      case ChangeDocumentKind.CellsShifted:
        return this.searchAgain(pattern)
      case ChangeDocumentKind.SheetAdded:
        view.editor.raise('zyl_onModifiedDocument')
        return this.searchAgain(pattern)
      case ChangeDocumentKind.SheetRemoved:
        for (const { sheet } of this.results.values()) {
          if (!view.workbook.sheetsById.has(sheet.id)) this.clearResults(sheet)
        }
        return this.tellCount()
      case ChangeDocumentKind.CellValueChanged:
      // `cellsChanged` handles these changes, as well as formulas with new results.
      case ChangeDocumentKind.SheetRenamed:
      // Results refer to sheets by object, not by name.
    }
  }

  /** Updates the results after the contents or the displayed text of cells have changed. */
  cellsChanged(sheetId: string, ranges: readonly CellRectangle[]): void {
    const { pattern } = this
    const sheet = this.view.workbook.sheetsById.get(sheetId)
    if (!pattern || !sheet || this.isReplacing || !this.isInScope(sheet)) return
    const count = ranges.reduce((sum, { width, height }) => sum + width * height, 0)
    if (count > mostChangedCells) return this.searchAgain(pattern)
    const before = this.count
    for (const { c1, r1, c2, r2 } of ranges) {
      for (let row = r1; row <= r2; row++) {
        for (let column = c1; column <= c2; column++) this.searchCell(pattern, { sheet, row, column })
      }
    }
    if (this.count !== before) this.tellCount()
  }

  private searchCell(pattern: SearchPattern, result: SearchResult): void {
    const { sheet, row, column } = result
    if (sheet.visitCell(row, column, cell => cell !== undefined && pattern.matchesCell(cell))) this.addResult(result)
    else this.removeResult(this.ids.get(keyOf(sheet.id, row, column)))
  }

  /** Starts the search again after a large change, such as moved cells. It waits until the change is finished. */
  private searchAgain(pattern: SearchPattern): void {
    const { waiting } = this
    this.clearResults()
    this.timer = setTimeout(() => this.begin(pattern, waiting))
  }

  // List of results

  /** Sends the results to the interface, a few at a time so that the page stays responsive. */
  streamResults(): void {
    this.streamedTo = Math.max(this.streamedTo, 0)
    const end = platform.elapsed() + sliceTime
    const rows: SearchResultRow[] = []
    while (this.streamedTo < this.nextId && platform.elapsed() < end) {
      const id = this.streamedTo++
      const result = this.results.get(id)
      if (result && isShown(result)) rows.push(rowOf(id, result))
    }
    this.view.editor.raise('zyl_onSearchResults', rows)
    if (this.streamedTo < this.nextId) {
      this.streaming = setTimeout(() => this.streamResults(), sliceTime)
    } else {
      this.streamedTo = -1
      this.streaming = undefined
      this.view.editor.raise('zyl_onSearchResultsEnd')
    }
  }
}

function rowOf(id: number, { sheet, row, column }: SearchResult): SearchResultRow {
  const cells = new CellRectangle(column, row)
  return sheet.visitCell(row, column, cell => [
    id,
    sheet.name,
    nameOfRange(sheet, cells),
    ReferenceParser.rangeText(cells),
    cell ? shownText(cell) : '',
    cell?.formula ? editedText(cell) : undefined,
  ])
}

const isShown = ({ sheet, row, column }: SearchResult): boolean =>
  !sheet.isHidden && !isCellFiltered(sheet, row, column)

const keyOf = (sheetId: string, row: number, column: number): string => `${sheetId}-${column}-${row}`

let searches = new WeakMap<object, BookSearch>()
onResetEngine(() => (searches = new WeakMap()))

/** Returns the search of a workbook's view. It is created on the first call. */
export function searchOf(view: BookView): BookSearch {
  const known = searches.get(view)
  if (known) return known
  const search = new BookSearch(view)
  searches.set(view, search)
  return search
}

/** Returns the search of a workbook's view, or undefined if there hasn't been one yet. */
export function findSearchOf(view: SheetViewOwner): BookSearch | undefined {
  return searches.get(view)
}
