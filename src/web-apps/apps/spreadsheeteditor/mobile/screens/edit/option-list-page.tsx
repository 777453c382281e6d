import { useState } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows } from '../../../../common/mobile/ui/rows'
import type { OptionPageRow } from './option-pages'

interface OptionPageProps<Owner> {
  readonly page: OptionPageRow<Owner>
  /** The options, the current one, and who hears of the choice. */
  readonly owner: Owner
}

/** One of the pages of `optionPages`. Those without marks stay open, so that the user can try several. */
export function OptionPage<Owner>({ page, owner }: OptionPageProps<Owner>) {
  const { translation } = useServices()
  const { back } = usePages()
  const options = page.list(owner)
  const [chosen, setChosen] = useState(() => options.findIndex(({ isCurrent }) => isCurrent))
  const choose = (place: number) => {
    setChosen(place)
    options[place]?.choose()
    back()
  }
  return (
    <Page title={translation.t(page.title)}>
      {page.isRadio ? (
        <OptionList
          options={options.map(({ displayValue }, place) => ({ displayValue, value: place }))}
          value={chosen}
          onChange={choose}
        />
      ) : (
        <Rows>
          {options.map(({ displayValue, choose: apply }, place) => (
            <Row key={place} title={displayValue} onClick={apply} />
          ))}
        </Rows>
      )}
    </Page>
  )
}
