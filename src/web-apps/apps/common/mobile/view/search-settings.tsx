/*
 * Shows a panel whose option list writes the chosen mode to the shared `searchState`. The search
 * bar reads the same state to decide whether it shows a field for the replacement and whether its
 * button replaces one place or all. Whether the panel is open is kept in `mainPanels`, not here.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useCallback } from 'react'
import { useServices } from '../services/services-context'
import { Page, Pages } from '../ui/pages'
import { Panel } from '../ui/panels'
import { OptionList } from '../ui/rows'
import { searchState } from './search-state'

interface SearchSettingsProps {
  readonly canReplace?: boolean | undefined
  /** Rows with the application's own options. */
  readonly extraSearchOptions?: ReactNode
}

const TABLET_HEIGHT = 300

/** Panel in which the user chooses between searching and replacing. */
export const SearchSettings = observer(function SearchSettings(props: SearchSettingsProps) {
  // A missing `canReplace` counts as true, but replacing is still offered only if the user can
  // edit text.
  const { canReplace = true, extraSearchOptions } = props
  const { translation, mainPanels, stores } = useServices()
  const close = useCallback(() => mainPanels.closeOptions('searchSettings'), [mainPanels])
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  // 'search' must stay first, because `slice(0, 1)` below keeps just this entry when replacing
  // isn't possible.
  const modes = [
    { value: 'search', displayValue: text('textFind') },
    { value: 'replace', displayValue: text('textFindAndReplace') },
    { value: 'replace-all', displayValue: text('textFindAndReplaceAll') },
  ] as const
  return (
    <Panel
      isOpen={mainPanels.isOpen('searchSettings')}
      onClose={close}
      target="#idx-btn-search-settings"
      phoneClass="search-settings-popup"
      tabletId="idx-search-settings"
      tabletHeight={TABLET_HEIGHT}
    >
      <Pages section="Common.Search">
        <Page title={text('textSettings')}>
          <OptionList
            options={canReplace && stores.storeAppOptions.canEditText ? modes : modes.slice(0, 1)}
            value={searchState.mode}
            onChange={mode => searchState.changeMode(mode)}
          />
          {extraSearchOptions}
        </Page>
      </Pages>
    </Panel>
  )
})
