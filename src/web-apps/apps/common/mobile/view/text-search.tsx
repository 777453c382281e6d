/** Search in text documents, presentations and PDF files. Workbooks have a search bar of their own. */
import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { SearchRequest } from '../../../../../engine/word/document/search/document-search'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { Rows, SwitchRow } from '../ui/rows'
import { SearchBar, type SearchController } from './search-bar'
import { SearchSettings } from './search-settings'
import type { SearchParameters } from './search-state'

interface SearchedEditor {
  /** Goes to the next or previous occurrence of the text, and returns the number of all occurrences. */
  zyl_findText(request: SearchRequest, forward?: boolean): number | undefined
  zyl_endFindText(): void
  /** Replaces found text. Missing if nothing can be replaced. */
  zyl_replaceText?(request: SearchRequest, text: string, all: boolean): unknown
}

/** Options that the user has chosen for searching text. */
export class TextSearchOptions {
  caseSensitive = false
  /** Whether all found places are marked. */
  highlight = true

  constructor() {
    makeAutoObservable(this)
  }

  change(changed: Partial<Omit<TextSearchOptions, 'change'>>): void {
    Object.assign(this, changed)
  }
}

function requestOf({ find, caseSensitive = false }: SearchParameters): SearchRequest {
  return { text: find, matchCase: caseSensitive }
}

/** Controller that turns actions in the search bar into commands of the editor. */
export class TextSearchController implements SearchController {
  numberSearchResults: number | null = null
  private readonly getEditor: () => SearchedEditor | undefined

  constructor(getEditor: () => EditorBase | undefined) {
    this.getEditor = () => {
      const editor = getEditor()
      return hasCommands<SearchedEditor>(editor, 'zyl_findText', 'zyl_endFindText') ? editor : undefined
    }
    makeAutoObservable<this, 'getEditor'>(this, { getEditor: false, canReplace: false })
    getEditor()?.zyl_registerCallback('zyl_onSearchCountChanged', count => this.setNumberSearchResults(count))
  }

  get canReplace(): boolean {
    return this.getEditor()?.zyl_replaceText !== undefined
  }

  setNumberSearchResults(count: number | null): void {
    this.numberSearchResults = count
  }

  onchangeSearchQuery(query: string): void {
    if (query === '') this.end()
  }

  /** Returns whether something was found. */
  onSearchQuery(parameters: SearchParameters, _isTyped: boolean): boolean {
    const count = this.getEditor()?.zyl_findText(requestOf(parameters), parameters.forward ?? true) ?? 0
    this.setNumberSearchResults(count)
    return count > 0
  }

  onReplaceQuery(parameters: SearchParameters): void {
    this.getEditor()?.zyl_replaceText?.(requestOf(parameters), parameters.replace ?? '', false)
  }

  onReplaceAllQuery(parameters: SearchParameters): void {
    this.getEditor()?.zyl_replaceText?.(requestOf(parameters), parameters.replace ?? '', true)
  }

  /** Called when the search bar closes or becomes empty. */
  end(): void {
    this.setNumberSearchResults(null)
    this.getEditor()?.zyl_endFindText()
  }
}

const chosenOptions = new TextSearchOptions()

/** Controller of the last search. It is kept so that the text stays in the search bar. */
let lastSearch: TextSearchController | undefined

/** Search bar of an application whose editor finds text. */
export function TextSearch() {
  const { editorApi } = useServices()
  const [controller] = useState(() => (lastSearch ??= new TextSearchController(() => editorApi.get())))
  return <TextSearchBar controller={controller} options={chosenOptions} />
}

interface TextSearchBarProps {
  readonly controller: SearchController
  readonly options: TextSearchOptions
}

export const TextSearchBar = observer(function TextSearchBar({ controller, options }: TextSearchBarProps) {
  const { translation } = useServices()
  const { caseSensitive, highlight } = options
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  return (
    <>
      <SearchBar controller={controller} extraParameters={{ caseSensitive, highlight }} />
      <SearchSettings
        canReplace={controller.canReplace}
        extraSearchOptions={
          <Rows>
            <SwitchRow
              id="toggle-case-sensitive"
              title={text('textCaseSensitive')}
              isOn={caseSensitive}
              onChange={isOn => options.change({ caseSensitive: isOn })}
            />
            <SwitchRow
              id="toggle-mark-results"
              title={text('textHighlight')}
              isOn={highlight}
              onChange={isOn => options.change({ highlight: isOn })}
            />
          </Rows>
        }
      />
    </>
  )
})
