/*
 * Supplies the kinds of link target and the page on which the sheet of an internal link is chosen.
 * The choice goes to the caller through changeSheet(), while the page keeps a copy for its own
 * mark.
 */
import { useState } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { OptionList } from '../../../../common/mobile/ui/rows'

/** Kind of link target: "ext" for an address, "int" for cells of the workbook. */
export type LinkType = 'ext' | 'int'

/**
 * Pairs of the stored value and the name of its text.
 */
export const linkTypes = [
  ['ext', 'textExternalLink'],
  ['int', 'textInternalDataRange'],
] as const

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
  // The props are fixed when the page is opened, so without this state the mark would stay at the
  // old sheet after a tap.
  const [value, setValue] = useState(curSheet?.value)
  const choose = (next: string | undefined) => {
    // The list returns only a value, but the caller expects the whole choice. An unknown or
    // undefined value changes nothing.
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
