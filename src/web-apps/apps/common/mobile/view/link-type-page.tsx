import { useState } from 'react'
import { useServices } from '../services/services-context'
import { Page } from '../ui/pages'
import { OptionList } from '../ui/rows'

interface LinkTypePageProps<Type> {
  /** Types to choose from, each with the key of its text. */
  readonly types: readonly (readonly [type: Type, text: string])[]
  readonly curType: Type
  readonly changeType: (type: Type) => void
}

/** Page on which the user chooses what a link opens: an address, or a place in the document. */
export function LinkTypePage<Type>({ types, curType, changeType }: LinkTypePageProps<Type>) {
  const { translation } = useServices()
  const [shown, setShown] = useState(curType)
  const text = (name: string) => translation.t(`Add.${name}`)
  const choose = (type: Type) => {
    setShown(() => type)
    changeType(type)
  }
  return (
    <Page title={text('textLinkType')}>
      <OptionList
        options={types.map(([value, name]) => ({ value, displayValue: text(name) }))}
        value={shown}
        onChange={choose}
      />
    </Page>
  )
}
