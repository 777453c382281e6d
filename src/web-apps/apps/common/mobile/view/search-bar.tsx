import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type ReactNode, useCallback, useEffect, useEffectEvent, useRef } from 'react'
import { useServices } from '../services/services-context'
import { IconButton, TextButton } from '../ui/buttons'
import { editingArea } from '../utils/editing-area'
import { type SearchParameters, searchState } from './search-state'

/** Functions with which an application searches its documents. */
export interface SearchController {
  /** Number of places that the last search found, or null to hide the number. */
  readonly numberSearchResults: number | null
  /** Whether found text can be replaced. The default is true. */
  readonly canReplace?: boolean
  setNumberSearchResults(count: number | null): void
  onchangeSearchQuery(query: string): void
  /**
   * Searches the document and returns whether something was found, or whether the search has started if its result
   * comes later. `isTyped` is true for a new search, and false for a step to the next or previous place.
   */
  onSearchQuery(parameters: SearchParameters, isTyped: boolean): boolean
  onReplaceQuery(parameters: SearchParameters): void
  onReplaceAllQuery(parameters: SearchParameters): void
  /** Called when the bar closes. */
  end(): void
}

const MAX_LENGTH = 255
/** Time after the last typed character at which the search starts, in ms. */
const PAUSE_MS = 400

interface SearchBarProps {
  readonly controller: SearchController
  /** Options of the application, such as whether upper and lower case are distinguished. */
  readonly extraParameters: Partial<SearchParameters>
}

/** Bar that is shown below the toolbar while the search is open. */
export const SearchBar = observer(function SearchBar({ controller, extraParameters }: SearchBarProps) {
  const { translation, stores, mainPanels, openPanels, editorApi } = useServices()
  const { searchQuery: query, replaceQuery: replacement, mode, isReplaceAll } = searchState
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  const isReplacing = mode !== 'search' && stores.storeAppOptions.canEditText && controller.canReplace !== false
  const canSearch = query.trim() !== ''
  const close = useCallback(() => mainPanels.closeOptions('search'), [mainPanels])

  const parameters = (forward?: boolean): SearchParameters => ({
    find: query,
    ...(isReplacing && { replace: replacement }),
    ...(forward !== undefined && { forward }),
    ...extraParameters,
  })
  const searchTyped = useEffectEvent(() => controller.onSearchQuery(parameters(), true))
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  const isTyped = useRef(false)
  useEffect(() => {
    // Text that is left from an earlier search is only searched for when the user presses a button.
    if (query === '' || !isTyped.current) return undefined
    pause.current = setTimeout(searchTyped, PAUSE_MS)
    return () => clearTimeout(pause.current)
  }, [query])
  // Other conditions, such as matching the case, change the number of results.
  const repeatSearch = useEffectEvent(() => {
    if (controller.numberSearchResults !== null) searchTyped()
  })
  const { highlight, ...conditions } = extraParameters
  const conditionsText = JSON.stringify(conditions)
  useEffect(() => repeatSearch(), [conditionsText])
  const isMarking = highlight === true && query !== ''
  useEffect(() => {
    const editor = editorApi.get()
    editor?.zyl_selectSearchingResults(isMarking)
    return () => editor?.zyl_selectSearchingResults(false)
  }, [editorApi, isMarking])
  useEffect(() => () => controller.end(), [controller])
  useEffect(() => openPanels.add(close, { coversDocument: false }), [openPanels, close])
  useClosingTap(close)

  const changeQuery = (value: string) => {
    isTyped.current = true
    searchState.changeSearchQuery(value)
    controller.onchangeSearchQuery(value)
    if (value === '') controller.setNumberSearchResults(null)
  }
  /** Searches immediately. If something is found, the search that waits for the end of typing is cancelled. */
  const search = (forward?: boolean) => {
    const isFound = controller.onSearchQuery(parameters(forward), forward === undefined)
    if (isFound) clearTimeout(pause.current)
  }
  /**
   * Replaces text. The search that waits for the end of typing is cancelled, because it would go past the next place.
   */
  const replace = () => {
    clearTimeout(pause.current)
    if (isReplaceAll) controller.onReplaceAllQuery(parameters())
    else controller.onReplaceQuery(parameters())
  }

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    close()
  }

  return (
    <div className="search-bar" role="search" onKeyDown={onKeyDown}>
      <div className="search-row">
        <IconButton
          id="idx-btn-search-settings"
          icon="settings"
          label={text('textSettings')}
          onClick={() => mainPanels.openOptions('searchSettings')}
        />
        <SearchField
          label={text('textSearch')}
          clearLabel={text('textClear')}
          value={query}
          isFocused
          onChange={changeQuery}
          onEnter={() => query !== '' && search()}
        >
          {controller.numberSearchResults !== null && (
            <output className="search-results">{controller.numberSearchResults}</output>
          )}
        </SearchField>
        <IconButton
          icon="previous"
          label={text('textPrevious')}
          isDisabled={!canSearch}
          onClick={() => search(false)}
        />
        <IconButton icon="collapse" label={text('textNext')} isDisabled={!canSearch} onClick={() => search(true)} />
        <IconButton icon="close" label={text('textClose')} onClick={close} />
      </div>
      {isReplacing && (
        <div className="search-row">
          <SearchField
            id="idx-replace-val"
            label={text('textReplace')}
            clearLabel={text('textClear')}
            value={replacement}
            onChange={value => searchState.changeReplaceQuery(value)}
          />
          <TextButton
            id={isReplaceAll ? 'replace-all-link' : 'replace-link'}
            text={text(isReplaceAll ? 'textReplaceAll' : 'textReplace')}
            isDisabled={!canSearch}
            onClick={replace}
          />
        </div>
      )}
    </div>
  )
})

interface SearchFieldProps {
  readonly id?: string
  readonly label: string
  readonly clearLabel: string
  readonly value: string
  /** Whether the field takes the focus when it appears. */
  readonly isFocused?: boolean
  readonly onChange: (value: string) => void
  readonly onEnter?: () => void
  /** Shown at the end of the field. */
  readonly children?: ReactNode
}

function SearchField(props: SearchFieldProps) {
  const { id, label, clearLabel, value, isFocused = false, onChange, onEnter, children } = props
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (!isFocused) return
    input.current?.focus()
    // Typing replaces the text of the last search.
    input.current?.select()
  }, [isFocused])
  const clear = () => {
    onChange('')
    input.current?.focus()
  }
  return (
    <div className="search-field">
      <input
        id={id}
        ref={input}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        maxLength={MAX_LENGTH}
        placeholder={label}
        aria-label={label}
        value={value}
        onChange={event => onChange(event.target.value)}
        onKeyDown={event => event.key === 'Enter' && onEnter?.()}
      />
      {children}
      {value !== '' && <IconButton icon="clear" label={clearLabel} onClick={clear} />}
    </div>
  )
}

/** Closes the search when the user taps on the document. It stays open while one scrolls or zooms. */
function useClosingTap(close: () => void): void {
  const closeNow = useEffectEvent(close)
  useEffect(() => {
    const area = editingArea()
    let start: PointerEvent | undefined
    // A second finger zooms.
    const press = (event: PointerEvent) => (start = event.isPrimary ? event : undefined)
    const release = (event: PointerEvent) => {
      if (start && Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) < 1) closeNow()
      start = undefined
    }
    area?.addEventListener('pointerdown', press)
    area?.addEventListener('pointerup', release)
    return () => {
      area?.removeEventListener('pointerdown', press)
      area?.removeEventListener('pointerup', release)
    }
  }, [])
}
