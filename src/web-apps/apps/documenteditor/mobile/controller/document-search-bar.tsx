import { List, ListItem, Toggle } from 'framework7-react'
import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../../../common/mobile/main/services-context'
import { SearchBar, type SearchController } from '../../../common/mobile/view/search-bar'
import { SearchSettings } from '../../../common/mobile/view/search-settings'

/** What the user has chosen for searching in a text. */
export class DocumentSearchOptions {
  caseSensitive = false
  /** Whether all found places are marked. */
  highlight = true

  constructor() {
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
  useEffect(() => editorApi.get()?.zyl_selectSearchingResults(highlight), [editorApi, highlight])
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  return (
    <>
      <SearchBar controller={controller} extraParameters={{ caseSensitive, highlight }} />
      <SearchSettings
        state={controller.state}
        extraSearchOptions={
          <List>
            <ListItem title={text('textCaseSensitive')}>
              <Toggle
                slot="after"
                id="toggle-case-sensitive"
                checked={caseSensitive}
                onToggleChange={flag => options.changeCaseSensitive(flag)}
              />
            </ListItem>
            <ListItem title={text('textHighlight')}>
              <Toggle
                slot="after"
                id="toggle-mark-results"
                checked={highlight}
                onToggleChange={flag => options.changeHighlight(flag)}
              />
            </ListItem>
          </List>
        }
      />
    </>
  )
})
