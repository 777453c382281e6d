import { Link, List, ListItem, Navbar, NavRight, Page } from 'framework7-react'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useState } from 'react'
import { useServices } from '../main/services-context'
import { Panel } from '../ui/panels'
import type { SearchReplaceState } from './search-state'

interface SearchSettingsProps {
  readonly state: SearchReplaceState
  /** The application's own options, as rows of a list. */
  readonly extraSearchOptions?: ReactNode
}

/** Chooses between searching and replacing. */
export const SearchSettings = observer(function SearchSettings({ state, extraSearchOptions }: SearchSettingsProps) {
  const { translation, mainPanels, stores } = useServices()
  const [close] = useState(() => () => mainPanels.closeOptions('searchSettings'))
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  const modes = [
    { mode: 'search', title: text('textFind'), isChosen: !state.showsReplace },
    { mode: 'replace', title: text('textFindAndReplace'), isChosen: state.usereplace },
    { mode: 'replace-all', title: text('textFindAndReplaceAll'), isChosen: state.isReplaceAll },
  ] as const
  return (
    <Panel
      isOpen={mainPanels.isOpen('searchSettings')}
      onClosed={close}
      target="#idx-btn-search-settings"
      phoneClass="search-settings-popup"
      tabletId="idx-search-settings"
    >
      <Page>
        <Navbar title={text('textSettings')}>
          <NavRight>
            <Link onClick={close}>{text('textDone')}</Link>
          </NavRight>
        </Navbar>
        <List>
          {modes.slice(0, stores.storeAppOptions.isViewer ? 1 : undefined).map(({ mode, title, isChosen }) => (
            <ListItem
              key={mode}
              radio
              radioIcon="start"
              title={title}
              checked={isChosen}
              onChange={() => state.changeMode(mode)}
            />
          ))}
        </List>
        {extraSearchOptions}
      </Page>
    </Panel>
  )
})
