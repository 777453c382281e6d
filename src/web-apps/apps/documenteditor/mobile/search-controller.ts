/*
 * Carries out the search bar's requests with commands of the word editor and keeps the number of
 * results. A search sets that number at once from what the command returns, and the engine's
 * callback replaces it whenever the count changes later. Null means that no search is active,
 * while 0 means that nothing was found. The user's choices for case and highlighting live in a
 * separate observable object.
 */
import { makeAutoObservable } from 'mobx'
import type { SearchRequest } from '../../../../engine/word/document/search/document-search'
import type { WordEditor } from '../../../../engine/word/editor/word-editor'
import type { SearchController } from '../../common/mobile/view/search-bar'
import { type SearchParameters, SearchReplaceState } from '../../common/mobile/view/search-state'

/** What the user has chosen for searching in a text. */
export class DocumentSearchOptions {
  caseSensitive = false
  /** Whether all found places are marked. */
  highlight = true

  constructor() {
    makeAutoObservable(this)
  }

  /**
   * Fields that aren't named keep their value: `{ caseSensitive: true }` leaves `highlight` alone.
   * As a method it becomes a MobX action, so observers see several changes as one.
   */
  change(changed: Partial<Omit<DocumentSearchOptions, 'change'>>): void {
    Object.assign(this, changed)
  }
}

/**
 * Only the text and the case rule reach the engine; highlighting isn't part of the request.
 */
function requestOf({ find, caseSensitive = false }: SearchParameters): SearchRequest {
  return { text: find, matchCase: caseSensitive }
}

/** Turns the search bar's wishes into commands. */
export class TextSearchController implements SearchController {
  readonly state = new SearchReplaceState()
  numberSearchResults: number | null = null
  private readonly getEditor: () => WordEditor | undefined

  constructor(getEditor: () => WordEditor | undefined) {
    this.getEditor = getEditor
    // The private field has to be named in the type argument, or TypeScript rejects it among the
    // overrides.
    makeAutoObservable<this, 'getEditor'>(this, { state: false, getEditor: false })
    // Needs the editor to exist when the controller is created. The commands below ask for the
    // editor anew each time.
    getEditor()?.zyl_registerCallback('zyl_onSearchCountChanged', count => this.setNumberSearchResults(count))
  }

  setNumberSearchResults(count: number | null): void {
    this.numberSearchResults = count
  }

  /**
   * Other changes of the text do nothing here; the search itself comes through `onSearchQuery`.
   */
  onchangeSearchQuery(query: string): void {
    if (query === '') this.end()
  }

  /** True when something was found. */
  onSearchQuery(parameters: SearchParameters, _isTyped: boolean): boolean {
    // Searches forward unless told otherwise. Without an editor, the result is 0, so the search
    // counts as unsuccessful.
    const count = this.getEditor()?.zyl_findText(requestOf(parameters), parameters.forward ?? true) ?? 0
    this.setNumberSearchResults(count)
    return count > 0
  }

  onReplaceQuery(parameters: SearchParameters): void {
    this.getEditor()?.zyl_replaceText(requestOf(parameters), parameters.replace ?? '', false)
  }

  onReplaceAllQuery(parameters: SearchParameters): void {
    this.getEditor()?.zyl_replaceText(requestOf(parameters), parameters.replace ?? '', true)
  }

  /** The bar has gone, or is empty. */
  end(): void {
    this.setNumberSearchResults(null)
    this.getEditor()?.zyl_endFindText()
  }
}
