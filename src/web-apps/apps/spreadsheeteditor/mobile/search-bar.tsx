/*
 * Shows the search bar together with the settings for searching a workbook. The controls write to
 * the shared options object through `change`, this observer renders again, and the new values
 * reach the search bar as extra parameters. The controller compares the converted options with
 * those of the last search, so after a change of `matchCell`, for example, the next query starts a
 * new search instead of moving to the next match.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../common/mobile/services/services-context'
import { OptionList, Rows, SwitchRow } from '../../common/mobile/ui/rows'
import { SearchBar } from '../../common/mobile/view/search-bar'
import { SearchSettings } from '../../common/mobile/view/search-settings'
import type { SheetSearchController, SheetSearchOptions } from './search-controller'

interface SheetSearchBarProps {
  readonly controller: SheetSearchController
  readonly options: SheetSearchOptions
}

/** Settings with two values, of which exactly one is chosen. */
const choices = [
  { name: 'searchIn', title: 'textSearchIn', values: ['textSheet', 'textWorkbook'] },
  { name: 'searchBy', title: 'textSearchBy', values: ['textByColumns', 'textByRows'] },
  { name: 'lookIn', title: 'textLookIn', values: ['textFormulas', 'textValues'] },
] as const

export const SheetSearchBar = observer(function SheetSearchBar({ controller, options }: SheetSearchBarProps) {
  const { translation } = useServices()
  // Reading the options during the render is what makes the observer follow them.
  const { caseSensitive, matchCell, highlight, searchIn, searchBy, lookIn } = options
  const text = (name: string) => translation.t(`Common.Search.${name}`)
  // In the lists, the position of a text in `values` is the number stored in the option, so the
  // order of the texts matters. For example, `textByRows` has index 1, and `searchOptionsOf`
  // searches by rows when `searchBy` is 1; `textFormulas` has index 0, which it takes as searching
  // in formulas.
  return (
    <>
      <SearchBar
        controller={controller}
        extraParameters={{ caseSensitive, matchCell, highlight, searchIn, searchBy, lookIn }}
      />
      <SearchSettings
        extraSearchOptions={
          <>
            {choices.map(({ name, title, values }) => (
              <OptionList
                key={name}
                title={text(title)}
                options={values.map((value, index) => ({ value: index, displayValue: text(value) }))}
                value={options[name]}
                onChange={value => options.change({ [name]: value })}
              />
            ))}
            <Rows>
              <SwitchRow
                id="toggle-match-case"
                title={text('textCaseSensitive')}
                isOn={caseSensitive}
                onChange={isOn => options.change({ caseSensitive: isOn })}
              />
              <SwitchRow
                id="toggle-match-cell"
                title={text('textMatchCell')}
                isOn={matchCell}
                onChange={isOn => options.change({ matchCell: isOn })}
              />
              <SwitchRow
                id="toggle-mark-results"
                title={text('textHighlight')}
                isOn={highlight}
                onChange={isOn => options.change({ highlight: isOn })}
              />
            </Rows>
          </>
        }
      />
    </>
  )
})
