import { makeAutoObservable } from 'mobx'

type SearchMode = 'search' | 'replace' | 'replace-all'

class SearchReplaceState {
  searchQuery = ''
  replaceQuery = ''
  usereplace = false
  isReplaceAll = false

  constructor() {
    makeAutoObservable(this)
  }

  changeSearchQuery(query: string): void {
    this.searchQuery = query
  }

  changeReplaceQuery(query: string): void {
    this.replaceQuery = query
  }

  changeMode(mode: SearchMode): void {
    this.usereplace = mode === 'replace'
    this.isReplaceAll = mode === 'replace-all'
  }

  get mode(): SearchMode {
    if (this.isReplaceAll) return 'replace-all'
    return this.usereplace ? 'replace' : 'search'
  }
}

/** Text to search for, its replacement, and the mode of the search. They are kept when the search bar closes. */
export const searchState = new SearchReplaceState()

export interface SearchParameters {
  readonly find: string
  /** Replacement, or undefined if nothing is replaced. */
  readonly replace?: string
  /** Whether to go to the next place, or to the previous one. Undefined for a new search. */
  readonly forward?: boolean
  readonly caseSensitive?: boolean
  readonly highlight?: boolean
  /** Whether the text must be the whole content of a cell. Only used for sheets. */
  readonly matchCell?: boolean
  /** Where to search: 0 is the sheet, 1 is the workbook. */
  readonly searchIn?: number
  /** Direction of the search: 0 goes down the columns, 1 goes along the rows. */
  readonly searchBy?: number
  /** Content to search: 0 means formulas and typed text, 1 means the text that cells show. */
  readonly lookIn?: number
}
