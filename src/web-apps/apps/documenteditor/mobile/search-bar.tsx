/*
 * Joins the common search bar and its settings with two switches for documents, for case and for
 * highlighting. The switches write into the observable `options`; this component then renders
 * again and gives the bar the new values as extra parameters. The bar and the settings work with
 * the same controller, the settings through its state.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../common/mobile/services/services-context'
import { Rows, SwitchRow } from '../../common/mobile/ui/rows'
import { SearchBar, type SearchController } from '../../common/mobile/view/search-bar'
import { SearchSettings } from '../../common/mobile/view/search-settings'
import type { DocumentSearchOptions } from './search-controller'

interface DocumentSearchBarProps {
  readonly controller: SearchController
  readonly options: DocumentSearchOptions
}

export const DocumentSearchBar = observer(function DocumentSearchBar({ controller, options }: DocumentSearchBarProps) {
  const { translation } = useServices()
  // Read here, during this component's own render, so that MobX renders it again on a change. The
  // bar receives plain booleans.
  const { caseSensitive, highlight } = options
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
