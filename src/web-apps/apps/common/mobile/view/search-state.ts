import { makeAutoObservable } from 'mobx'

type SearchMode = 'search' | 'replace' | 'replace-all'

/** What is searched, and whether one place or all of them are replaced. It outlives the search bar. */
export class SearchReplaceState {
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

export interface SearchParameters {
  readonly find: string
  /** Only while something is replaced. */
  readonly replace?: string
  /** Only for the next and the previous place. */
  readonly forward?: boolean
  readonly caseSensitive?: boolean
  readonly highlight?: boolean
  /** Of sheets: the text has to be all that a cell holds. */
  readonly matchCell?: boolean
  /** 0: the sheet; 1: the workbook. */
  readonly searchIn?: number
  /** 0: down the columns; 1: along the rows. */
  readonly searchBy?: number
  /** 0: formulas and typed texts; 1: what cells show. */
  readonly lookIn?: number
}
