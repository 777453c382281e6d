/** The places that a search over the workbook has found. */
import { platform } from '../../../common/base/platform'
import { onResetEngine } from '../../../common/base/reset-engine'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { CellRectangle } from '../../model/cell-rectangle'
import { editedText } from '../../model/cells/displayed-text'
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
    /** So many cells were found so far; `isComplete`: there are no more. */
    zyl_onSearchCount: [count: number, isComplete: boolean]
    /** Rows for a list of results, some at a time. */
    zyl_onSearchResults: [rows: readonly SearchResultRow[]]
    /** All of them were sent. */
    zyl_onSearchResultsEnd: []
    /** What was found is out of date: somebody has changed the sheets. */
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
  /** The first place becomes the selection: perhaps the active cell itself, or the next one behind it. */
  readonly select?: 'first' | 'next' | 'nothing'
  /** Called once: when all places were found, or with false when the search has ended before. */
  readonly done?: (isComplete: boolean) => void
}

/** A step that waits for its result. The first one of a search may stay on the active cell. */
interface WaitingStep {
  readonly isForward: boolean
  readonly isFirst?: boolean
}

/** Milliseconds of work between two chances to do something else. */
const sliceTime = 20

/** Where more cells change at once, the search begins anew. */
const mostChangedCells = 10_000

/** Results have numbers that rise in the order of the search. One that is gone leaves a gap. */
class BookSearch {
  readonly view: BookView
  /** Undefined while nothing is searched. */
  pattern: SearchPattern | undefined
  isHighlighted = false
  /** The number of the result that is selected. */
  current: number | undefined
  /** While a result is being selected: what is selected then does not begin another search. */
  isSelecting = false
  /** While cells are replaced, changes don't look for others, and the results stay. */
  isReplacing = false
  private readonly results = new Map<number, SearchResult>()
  private readonly ids = new Map<string, number>()
  private nextId = 0
  private timer: ReturnType<typeof setTimeout> | undefined
  private streaming: ReturnType<typeof setTimeout> | undefined
  private streamedTo = -1
  private isComplete = true
  private done: StartOptions['done']
  /** The one that was shown when the search began: all that it looks at unless it goes through the workbook. */
  private sheet: Worksheet | undefined
  private waiting: WaitingStep | undefined

  constructor(view: BookView) {
    this.view = view
    view.workbook.eventBus.handle('changeDocument', (...change) => this.onDocumentChanged(...change))
  }

  get count(): number {
    return this.results.size
  }

  get currentResult(): SearchResult | undefined {
    return this.current === undefined ? undefined : this.results.get(this.current)
  }

  /** In the order in which they were found. */
  resultsOf(sheet: Worksheet): readonly SearchResult[] {
    return [...this.results.values()].filter(result => result.sheet === sheet)
  }

  hasResult({ id }: Worksheet, row: number, column: number): boolean {
    return this.ids.has(keyOf(id, row, column))
  }

  // Searching

  /** Looks for the text anew, from the active cell on. */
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

  /** Results that come later are marked too. */
  highlight(isOn: boolean): void {
    if (this.isHighlighted === isOn) return
    this.isHighlighted = isOn
    this.view.requestMarks()
  }

  /** Ends the search: nothing is marked any more. */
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

  /** Begins behind the active cell and comes round to it, so that the numbers go on from there. */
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
      if (sheet.isHidden) continue
      for (const bounds of searchBounds(sheet, { ...pattern.options, scope: 'sheet' })) {
        for (const found of matchesIn(sheet, bounds, pattern)) {
          if (found) this.addResult({ sheet, ...found })
          else yield undefined
        }
      }
    }
    for (const found of early) this.addResult({ sheet: activeSheet, ...found })
  }

  /** Answers the number of the result; a cell that was found before keeps its own. */
  addResult(result: SearchResult): number {
    const key = keyOf(result.sheet.id, result.row, result.column)
    const known = this.ids.get(key)
    if (known !== undefined) return known
    const id = this.nextId++
    this.results.set(id, result)
    this.ids.set(key, id)
    return id
  }

  private removeResult(id: number | undefined): void {
    const result = id === undefined ? undefined : this.results.get(id)
    if (id === undefined || !result) return
    this.results.delete(id)
    this.ids.delete(keyOf(result.sheet.id, result.row, result.column))
  }

  /** Of one sheet, or all. Numbers are not dealt again while others are left. */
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

  /** Selects the next result, or the one before; one that is still looked for is selected when it is found. */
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
    // Round the end there may be others that were not found yet.
    const goesRound = this.current !== undefined && (waiting.isForward ? id <= this.current : id >= this.current)
    if (goesRound && !this.isComplete) return
    this.waiting = undefined
    this.selectResult(id)
  }

  private isInScope(sheet: Worksheet | undefined): boolean {
    return this.pattern?.options.scope === 'workbook' || sheet === this.sheet
  }

  /** The user has selected another cell since: the next step begins there. */
  private forgetLeftResult(): void {
    const result = this.currentResult
    const { activeSheet } = this.view.workbook
    const { row, column } = activeSheet?.selection.activeCell ?? {}
    if (result?.sheet !== activeSheet || result?.row !== row || result?.column !== column) this.current = undefined
  }

  /** Goes round at both ends; undefined without results. Whatever does not hold the text any more is dropped on the way. */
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
      if (results.has(id)) return id
    }
    return undefined
  }

  /** Seen from the active cell, over the sheets in their order and round to it. */
  private nearestResultId(isForward: boolean): number | undefined {
    const { activeSheet, sheets } = this.view.workbook
    if (!activeSheet) return undefined
    const { isByRows } = this.pattern?.options ?? {}
    const sign = isForward ? 1 : -1
    let nearest: { readonly id: number; readonly distance: number; readonly result: SearchResult } | undefined
    for (const [id, result] of this.results) {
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

  /** Shows the sheet of the result. When its cell is selected already, only the active cell moves there. */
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
        setSelection(view.activeSheetView, new CellRectangle(column, row), true)
      }
    } finally {
      this.isSelecting = false
    }
    this.current = id
  }

  // While the workbook changes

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
      // `cellsChanged` hears of it, and of formulas with other results.
      case ChangeDocumentKind.SheetRenamed:
      // Results know their sheets, not their names.
    }
  }

  /** These cells have other contents, or show something else. */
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

  private searchCell(pattern: SearchPattern, place: SearchResult): void {
    const { sheet, row, column } = place
    if (sheet.visitCell(row, column, cell => cell !== undefined && pattern.matchesCell(cell))) this.addResult(place)
    else this.removeResult(this.ids.get(keyOf(sheet.id, row, column)))
  }

  /** Cells have other places. The change goes on: what it leads to is searched afterwards. */
  private searchAgain(pattern: SearchPattern): void {
    const { waiting } = this
    this.clearResults()
    this.timer = setTimeout(() => this.begin(pattern, waiting))
  }

  // For a list of results

  /** Sends the results to the interface, as many at a time as leave the page answering. */
  streamResults(): void {
    this.streamedTo = Math.max(this.streamedTo, 0)
    const end = platform.elapsed() + sliceTime
    const rows: SearchResultRow[] = []
    while (this.streamedTo < this.nextId && platform.elapsed() < end) {
      const id = this.streamedTo++
      const result = this.results.get(id)
      if (result) rows.push(rowOf(id, result))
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

const keyOf = (sheetId: string, row: number, column: number): string => `${sheetId}-${column}-${row}`

let searches = new WeakMap<object, BookSearch>()
onResetEngine(() => (searches = new WeakMap()))

/** The search of a workbook's view; created when it is asked for the first time. */
export function searchOf(view: BookView): BookSearch {
  const known = searches.get(view)
  if (known) return known
  const search = new BookSearch(view)
  searches.set(view, search)
  return search
}

/** Undefined when nobody has searched yet. */
export function findSearchOf(view: SheetViewOwner): BookSearch | undefined {
  return searches.get(view)
}
