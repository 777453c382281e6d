import { Link, Subnavbar } from 'framework7-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../main/services-context'
import type { SearchParameters, SearchReplaceState } from './search-state'

/** What an application does with a search. */
export interface SearchController {
  readonly state: SearchReplaceState
  /** How many places the last search found; null hides the number. */
  readonly numberSearchResults: number | null
  setNumberSearchResults(count: number | null): void
  onchangeSearchQuery(query: string): void
  /** `isTyped` tells a new search from a step to the next place. Answers whether something was found. */
  onSearchQuery(parameters: SearchParameters, isTyped: boolean): boolean
  onReplaceQuery(parameters: SearchParameters): void
  onReplaceAllQuery(parameters: SearchParameters): void
}

const MAX_LENGTH = 255
/** The search waits until the user has stopped typing. */
const PAUSE_MS = 400

interface SearchBarProps {
  readonly controller: SearchController
  /** Options of the application's own, such as the case of letters. */
  readonly extraParameters?: Partial<SearchParameters>
}

/** Stands below the bar while the search is open. */
export const SearchBar = observer(function SearchBar({ controller, extraParameters }: SearchBarProps) {
  const { translation, stores, mainPanels, editorApi } = useServices()
  const { state } = controller
  const [query, setQuery] = useState('')
  const [replacement, setReplacement] = useState('')
  const field = useRef<HTMLInputElement>(null)
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  const isReplacing = state.showsReplace && !stores.storeAppOptions.isViewer
  const canSearch = query.trim() !== ''
  const close = () => mainPanels.closeOptions('search')

  const parameters = (forward?: boolean): SearchParameters => ({
    find: query,
    ...(isReplacing && { replace: replacement }),
    ...(forward !== undefined && { forward }),
    ...extraParameters,
  })
  const searchTyped = useEffectEvent(() => controller.onSearchQuery(parameters(), true))
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => {
    if (query === '') return undefined
    pause.current = setTimeout(searchTyped, PAUSE_MS)
    return () => clearTimeout(pause.current)
  }, [query])
  useEffect(() => field.current?.focus(), [])
  useEffect(() => {
    const editor = editorApi.get()
    return () => editor?.zyl_selectSearchingResults(false)
  }, [editorApi])
  useClosingTap(close)

  const changeQuery = (value: string) => {
    setQuery(value)
    controller.onchangeSearchQuery(value)
    if (value !== '') return
    controller.setNumberSearchResults(null)
    editorApi.get()?.zyl_selectSearchingResults(false)
  }
  const step = (forward: boolean) => canSearch && controller.onSearchQuery(parameters(forward), false)

  return (
    <Subnavbar className="searchbar-holder">
      <div className="searchbar-rows">
        <div className="search-row">
          <BarButton
            id="idx-btn-search-settings"
            icon="settings"
            label={text('textSettings')}
            isEnabled
            onClick={() => mainPanels.openOptions('searchSettings')}
          />
          <input
            ref={field}
            type="search"
            enterKeyHint="search"
            maxLength={MAX_LENGTH}
            placeholder={text('textSearch')}
            value={query}
            onChange={event => changeQuery(event.target.value)}
            onKeyDown={event => {
              const isFound = event.key === 'Enter' && query !== '' && controller.onSearchQuery(parameters(), true)
              if (isFound) clearTimeout(pause.current)
            }}
          />
          {controller.numberSearchResults !== null && (
            <span className="search-results">{controller.numberSearchResults}</span>
          )}
          <BarButton icon="previous" label={text('textPrevious')} isEnabled={canSearch} onClick={() => step(false)} />
          <BarButton icon="collapse" label={text('textNext')} isEnabled={canSearch} onClick={() => step(true)} />
          <BarButton icon="close" label={text('textClose')} isEnabled onClick={close} />
        </div>
        {isReplacing && (
          <div className="search-row">
            <input
              id="idx-replace-val"
              type="search"
              maxLength={MAX_LENGTH}
              placeholder={text('textReplace')}
              value={replacement}
              onChange={event => setReplacement(event.target.value)}
            />
            {state.isReplaceAll ? (
              <Link
                id="replace-all-link"
                className={canSearch ? '' : 'disabled'}
                onClick={() => controller.onReplaceAllQuery(parameters())}
              >
                {text('textReplaceAll')}
              </Link>
            ) : (
              <Link
                id="replace-link"
                className={canSearch ? '' : 'disabled'}
                onClick={() => controller.onReplaceQuery(parameters())}
              >
                {text('textReplace')}
              </Link>
            )}
          </div>
        )}
      </div>
    </Subnavbar>
  )
})

interface BarButtonProps {
  readonly id?: string
  readonly icon: string
  readonly label: string
  readonly isEnabled: boolean
  readonly onClick: () => void
}

function BarButton({ id, icon, label, isEnabled, onClick }: BarButtonProps) {
  return (
    <Link id={id} iconOnly aria-label={label} className={isEnabled ? '' : 'disabled'} onClick={onClick}>
      <Icon name={icon} />
    </Link>
  )
}

/** A tap on the document closes the search; a drag scrolls. */
function useClosingTap(close: () => void): void {
  const closeNow = useEffectEvent(close)
  useEffect(() => {
    const area = document.getElementById('editor_sdk')
    let start: PointerEvent | undefined
    const press = (event: PointerEvent) => (start = event)
    const release = (event: PointerEvent) => {
      const moved = start ? Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) : 0
      start = undefined
      if (moved < 1) closeNow()
    }
    area?.addEventListener('pointerdown', press)
    area?.addEventListener('pointerup', release)
    return () => {
      area?.removeEventListener('pointerdown', press)
      area?.removeEventListener('pointerup', release)
    }
  }, [])
}
