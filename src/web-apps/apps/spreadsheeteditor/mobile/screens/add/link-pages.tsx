import { useState } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { OptionList } from '../../../../common/mobile/ui/rows'

/** "ext" leads to an address, "int" to cells of the workbook. */
export type LinkType = 'ext' | 'int'

interface LinkTypePageProps {
  readonly curType: LinkType
  readonly changeType: (type: LinkType) => void
}

export function LinkTypePage({ curType, changeType }: LinkTypePageProps) {
  const { translation } = useServices()
  const [type, setType] = useState(curType)
  const text = (name: string) => translation.t(`View.Add.${name}`)
  const types = [
    { value: 'ext', displayValue: text('textExternalLink') },
    { value: 'int', displayValue: text('textInternalDataRange') },
  ] as const
  const choose = (next: LinkType) => {
    setType(next)
    changeType(next)
  }
  return (
    <Page title={text('textLinkType')}>
      <OptionList<LinkType> options={types} value={type} onChange={choose} />
    </Page>
  )
}

interface SheetChoice {
  readonly value: string
  readonly caption: string
}

interface LinkSheetPageProps {
  readonly curSheet: SheetChoice | undefined
  readonly sheets: readonly SheetChoice[]
  readonly changeSheet: (sheet: SheetChoice) => void
}

export function LinkSheetPage({ curSheet, sheets, changeSheet }: LinkSheetPageProps) {
  const { translation } = useServices()
  const [value, setValue] = useState(curSheet?.value)
  const choose = (next: string | undefined) => {
    const sheet = sheets.find(each => each.value === next)
    if (!sheet) return
    setValue(next)
    changeSheet(sheet)
  }
  return (
    <Page title={translation.t('View.Add.textSheet')}>
      <OptionList
        options={sheets.map(sheet => ({ value: sheet.value, displayValue: sheet.caption }))}
        value={value}
        onChange={choose}
      />
    </Page>
  )
}
