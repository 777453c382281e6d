/*
 * Lets the user give cells a number format, by kind or, for dates and times, from a longer list.
 * The engine supplies the choices with the codes to apply; this code adds the translated names of
 * the kinds. Both pages end in the same `onCellFormat`, which sets the code as the cells'
 * `numberFormat`. `DateFormats` gets that function as a prop and fetches its own list.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { FormatChoice } from '../../../../../../engine/cell/editor/format-choices'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows } from '../../../../common/mobile/ui/rows'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeCellSettings } from '../../stores/cell-settings'

/** Text keys of the number formats, in the order of the engine's kinds. */
const kindTexts = [
  'textGeneral',
  'textNumber',
  'textScientific',
  'textAccounting',
  'textCurrency',
  'textDate',
  'textTime',
  'textPercentage',
  'textFraction',
  'textPlainText',
]
/**
 * The keys must match entries of `kindTexts`, because `NumberFormatPage` filters by them. The
 * values are what `zyl_getDateFormats` takes. The order here is the order of the two rows, as a
 * `Map` keeps insertion order.
 */
const dateKinds: ReadonlyMap<string, 'date' | 'time'> = new Map([
  ['textDate', 'date'],
  ['textTime', 'time'],
])

/** Page for the number format of cells. Each format is shown with the value of the active cell. */
export const NumberFormatPage = observer(function NumberFormatPage() {
  const services = useServices()
  const pages = usePages()
  const { format } = storeCellSettings
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  const choices = spreadsheetOf(services)?.zyl_getNumberFormats() ?? []
  // Leaves out the kinds that have a page of their own. `kind` serves as index into `kindTexts`: 5
  // gives 'textDate' and is dropped, 1 gives 'textNumber' and stays. For cells with a date format
  // no row of the list is marked, as their kind isn't in it.
  const plain = choices.filter(({ kind }) => !dateKinds.has(kindTexts[kind] ?? ''))
  // Takes the format's code, not its kind, so the list above has to look up the code for the kind
  // that was tapped.
  const onCellFormat = (code: string) => spreadsheetOf(services)?.zyl_setCellProperty('numberFormat', code)
  return (
    <Page title={text('textNumberFormat')}>
      <OptionList
        options={plain.map(({ kind, displayValue }) => ({
          value: kind as number,
          displayValue: text(kindTexts[kind] ?? ''),
          note: displayValue,
        }))}
        value={format?.numberKind ?? -1}
        onChange={kind => onCellFormat(plain.find(each => each.kind === kind)?.value ?? '')}
      />
      <Rows>
        {[...dateKinds].map(([name, kind]) => (
          <Row
            key={kind}
            title={text(name)}
            opensPage
            onClick={() => pages.open(<DateFormats kind={kind} onCellFormat={onCellFormat} />)}
          />
        ))}
      </Rows>
    </Page>
  )
})

interface DateFormatsProps {
  readonly kind: 'date' | 'time'
  readonly onCellFormat: (code: string) => void
}

/**
 * Page with date or time formats, which are loaded after it has opened. It stays open, so that the user can try
 * several.
 */
function DateFormats({ kind, onCellFormat }: DateFormatsProps) {
  const services = useServices()
  // Empty until the engine has answered, so the page opens at once without rows.
  const [formats, setFormats] = useState<readonly FormatChoice[]>([])
  useEffect(() => {
    // Belongs to this run of the effect alone. A promise can't be cancelled, so its answer is
    // ignored once the flag is off.
    let isShown = true
    void spreadsheetOf(services)
      ?.zyl_getDateFormats(kind)
      .then(choices => isShown && setFormats(choices))
    // Runs when the page goes away and also before the effect runs again for another `kind`, so a
    // late list of dates can't replace one of times.
    return () => void (isShown = false)
  }, [services, kind])
  return (
    <Page title={services.translation.t(kind === 'date' ? 'View.Edit.textDate' : 'View.Edit.textTime')}>
      <Rows>
        {formats.map(({ displayValue, value }, index) => (
          <Row key={index} title={displayValue} onClick={() => onCellFormat(value)} />
        ))}
      </Rows>
    </Page>
  )
}
