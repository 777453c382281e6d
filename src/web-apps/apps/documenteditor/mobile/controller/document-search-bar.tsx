/*
 * Shows the search bar for a text together with its two extra settings, case sensitivity and
 * highlighting. The switches change a MobX store, which makes the observing component draw again.
 * The new values then reach the search as extra parameters, while an effect tells the engine
 * whether to mark the found places.
 */
import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../../../common/mobile/services/services-context'
import { Rows, SwitchRow } from '../../../common/mobile/ui/rows'
import { SearchBar, type SearchController } from '../../../common/mobile/view/search-bar'
import { SearchSettings } from '../../../common/mobile/view/search-settings'

/** What the user has chosen for searching in a text. */
export class DocumentSearchOptions {
  caseSensitive = false
  /** Whether all found places are marked. */
  highlight = true

  constructor() {
    // Makes the fields observable and the methods actions, so fields should change through the
    // methods.
    makeAutoObservable(this)
  }

  changeCaseSensitive(flag: boolean): void {
    this.caseSensitive = flag
  }

  changeHighlight(flag: boolean): void {
    this.highlight = flag
  }
}

interface DocumentSearchBarProps {
  readonly controller: SearchController
  readonly options: DocumentSearchOptions
}

export const DocumentSearchBar = observer(function DocumentSearchBar({ controller, options }: DocumentSearchBarProps) {
  const { editorApi, translation } = useServices()
  const { caseSensitive, highlight } = options
  // An empty query turns marking off whatever the switch says.
  const isMarking = highlight && controller.state.searchQuery !== ''
  // Runs when marking goes on or off, not for each letter. Typing "a" into an empty field changes
  // isMarking from false to true, and going on to "ab" leaves it true, so the engine isn't called
  // again.
  useEffect(() => editorApi.get()?.zyl_selectSearchingResults(isMarking), [editorApi, isMarking])
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  return (
    <>
      <SearchBar controller={controller} extraParameters={{ caseSensitive, highlight }} />
      <SearchSettings
        state={controller.state}
        extraSearchOptions={
          <Rows>
            <SwitchRow
              id="toggle-case-sensitive"
              title={text('textCaseSensitive')}
              isOn={caseSensitive}
              onChange={flag => options.changeCaseSensitive(flag)}
            />
            <SwitchRow
              id="toggle-mark-results"
              title={text('textHighlight')}
              isOn={highlight}
              onChange={flag => options.changeHighlight(flag)}
            />
          </Rows>
        }
      />
    </>
  )
})
