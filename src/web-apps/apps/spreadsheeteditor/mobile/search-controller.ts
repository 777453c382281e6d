import { makeAutoObservable } from 'mobx'
import type { SearchOptions } from '../../../../engine/cell/model/search/search-options'
import type { SpreadsheetEditor } from '../../../../engine/cell/editor/spreadsheet-editor'
import type { SearchController } from '../../common/mobile/view/search-bar'
import type { SearchParameters } from '../../common/mobile/view/search-state'

/** Options for searching in a workbook. The numbers mean the same as in `SearchParameters`. */
export class SheetSearchOptions {
  caseSensitive = false
  matchCell = false
  highlight = true
  searchIn = 0
  searchBy = 1
  lookIn = 1

  constructor() {
    makeAutoObservable(this)
  }

  change(changed: Partial<Omit<SheetSearchOptions, 'change'>>): void {
    Object.assign(this, changed)
  }
}

/** Converts the parameters of the search bar into the options of the editor's commands. */
function searchOptionsOf(parameters: SearchParameters): SearchOptions {
  const { find, caseSensitive = false, matchCell = false, searchIn = 0, searchBy = 1, lookIn = 1 } = parameters
  return {
    findText: find,
    isCaseSensitive: caseSensitive,
    isWholeCell: matchCell,
    scope: searchIn === 1 ? 'workbook' : 'sheet',
    isByRows: searchBy === 1,
    inFormulas: lookIn === 0,
  }
}

/** Runs the queries of the search bar in the spreadsheet editor. */
export class SheetSearchController implements SearchController {
  numberSearchResults: number | null = null
  private readonly getEditor: () => SpreadsheetEditor | undefined
  /** Options of the last search, as JSON. A query with other options starts a new search. */
  private searched = ''

  constructor(getEditor: () => SpreadsheetEditor | undefined) {
    this.getEditor = getEditor
    makeAutoObservable<this, 'getEditor' | 'searched'>(this, { getEditor: false, searched: false })
    getEditor()?.zyl_registerCallback('zyl_onSearchCount', count => this.setNumberSearchResults(count))
  }

  setNumberSearchResults(count: number | null): void {
    this.numberSearchResults = count
  }

  onchangeSearchQuery(query: string): void {
    if (query === '') this.end()
  }

  onSearchQuery(parameters: SearchParameters, isTyped: boolean): boolean {
    const options = searchOptionsOf(parameters)
    const query = JSON.stringify(options)
    const editor = this.getEditor()
    if (isTyped || query !== this.searched) editor?.zyl_findText(options)
    else editor?.zyl_findNext(parameters.forward ?? true)
    this.searched = query
    return editor !== undefined
  }

  onReplaceQuery(parameters: SearchParameters): void {
    this.getEditor()?.zyl_replaceText(searchOptionsOf(parameters), parameters.replace ?? '', false)
  }

  onReplaceAllQuery(parameters: SearchParameters): void {
    this.getEditor()?.zyl_replaceText(searchOptionsOf(parameters), parameters.replace ?? '', true)
  }

  /** Ends the search after the search bar was closed or emptied. */
  end(): void {
    this.searched = ''
    this.setNumberSearchResults(null)
    this.getEditor()?.zyl_endFindText()
  }
}
