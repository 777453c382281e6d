import { makeAutoObservable } from 'mobx'

/** Whether the search bar only searches, or replaces one place or all of them. */
export class SearchReplaceState {
  usereplace = false
  isReplaceAll = false

  constructor() {
    makeAutoObservable(this)
  }

  changeMode(mode: 'search' | 'replace' | 'replace-all'): void {
    this.usereplace = mode === 'replace'
    this.isReplaceAll = mode === 'replace-all'
  }

  get showsReplace(): boolean {
    return this.usereplace || this.isReplaceAll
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
}
