/*
 * Edits a local copy of the date, slide number and footer settings and hands it to the engine only
 * when one of the two apply buttons is tapped. The copy and the date texts are read once, when the
 * page opens. Switches and text rows merge their change into the copy, and the rows below a switch
 * appear only while its value is defined. The format page reports its choice through a callback
 * that changes the same copy, so leaving without applying changes no slide.
 */
import { useState } from 'react'
import type { HeaderFooterSettings } from '../../../../../../engine/slide/model/commands/header-footer'
import type { DateTimeRecord } from '../../../../../../engine/slide/model/date-time-texts'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { useClosePanel } from '../../../../common/mobile/ui/panels'
import { OptionList, Row, Rows, SwitchRow, TextRow } from '../../../../common/mobile/ui/rows'
import { presentationOf } from '../../controller/presentation'

/** Short date, which is used until the user chooses another format. */
const usualDate: DateTimeRecord = { type: 'datetime1' }

/** Page for the date, slide number and footer text on slides. */
export function FooterPage() {
  const services = useServices()
  const pages = usePages()
  const close = useClosePanel()
  // Read by an initializer function, so the engine is asked only on the first render and later
  // renders keep the user's edits. Without settings from the engine, the form starts with date,
  // number and footer off.
  const [settings, setSettings] = useState(
    (): HeaderFooterSettings => presentationOf(services)?.zyl_getHeaderFooter() ?? { hasSlideNumber: false },
  )
  const [formats] = useState(() => presentationOf(services)?.zyl_getDateTimeFormats() ?? new Map<string, string>())
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  // Merges into the latest state. A field given as undefined overwrites the old one, which is how
  // a switch turns its part off: `{ footer: undefined }` hides the footer text row, while `{
  // footer: '' }` shows it empty.
  const change = (changed: Partial<HeaderFooterSettings>) => setSettings(before => ({ ...before, ...changed }))
  const { dateTime, hasSlideNumber, footer } = settings
  // `toAll` is the only difference between the two apply buttons. The settings go over whole, not
  // just the changed fields.
  const apply = (toAll: boolean) => {
    close()
    presentationOf(services)?.zyl_setHeaderFooter(settings, toAll)
  }
  const chooseFormat = () =>
    pages.open(
      <DateFormatPage
        formats={formats}
        current={dateTime?.type}
        // A fixed date starts with the text that was shown before.
        onChoose={type => change({ dateTime: type ? { type } : { text: formats.get(dateTime?.type ?? '') ?? '' } })}
      />,
    )
  return (
    <Page title={text('textDateAndFooter')}>
      <Rows>
        <SwitchRow
          title={text('textDate')}
          isOn={dateTime !== undefined}
          onChange={isOn => change({ dateTime: isOn ? usualDate : undefined })}
        />
        {dateTime && (
          <Row
            title={text('textDateFormat')}
            value={dateTime.type ? formats.get(dateTime.type) : text('textFixedDate')}
            opensPage
            onClick={chooseFormat}
          />
        )}
        {dateTime && !dateTime.type && (
          <TextRow
            title={text('textFixedDate')}
            value={dateTime.text ?? ''}
            onChange={fixed => change({ dateTime: { text: fixed } })}
          />
        )}
      </Rows>
      <Rows>
        <SwitchRow
          title={text('textSlideNumber')}
          isOn={hasSlideNumber}
          onChange={isOn => change({ hasSlideNumber: isOn })}
        />
      </Rows>
      <Rows>
        <SwitchRow
          title={text('textFooter')}
          isOn={footer !== undefined}
          onChange={isOn => change({ footer: isOn ? '' : undefined })}
        />
        {footer !== undefined && (
          <TextRow title={text('textFooterText')} value={footer} onChange={next => change({ footer: next })} />
        )}
      </Rows>
      <div className="page-buttons">
        <TextButton text={text('textApply')} onClick={() => apply(false)} />
        <TextButton isMain text={text('textApplyAll')} onClick={() => apply(true)} />
      </div>
    </Page>
  )
}

interface DateFormatPageProps {
  /** The current date and time in each format, by format type, such as "datetime1". */
  readonly formats: ReadonlyMap<string, string>
  /**
   * Undefined if the date is a fixed text, which then selects the last option of the list.
   */
  readonly current: string | undefined
  /** Called with the chosen format type, or undefined for a fixed date. */
  readonly onChoose: (type: string | undefined) => void
}

function DateFormatPage({ formats, current, onChoose }: DateFormatPageProps) {
  const { translation } = useServices()
  const { back } = usePages()
  // The list needs a string for each option, so the empty string stands for a fixed date and
  // becomes undefined here. Choosing "datetime1" passes "datetime1" on, and the caller stores `{
  // type: 'datetime1' }`; choosing the fixed date makes it store a `text` instead.
  const choose = (type: string) => {
    onChoose(type || undefined)
    back()
  }
  const fixed = { value: '', displayValue: translation.t('View.Add.textFixedDate') }
  return (
    <Page title={translation.t('View.Add.textDateFormat')}>
      <OptionList
        options={[...Array.from(formats, ([value, displayValue]) => ({ value, displayValue })), fixed]}
        value={current ?? ''}
        onChange={choose}
      />
    </Page>
  )
}
