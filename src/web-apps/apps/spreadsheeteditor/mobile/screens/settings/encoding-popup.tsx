/*
 * Asks how to write a text file and then starts the download. The `openEncoding` notification
 * brings the choices and the download options, which are kept as the request while the dialog
 * opens. The delimiter is picked on a page of its own, opened from a row in the dialog. Confirming
 * puts the code page and the delimiter into the received options object and hands that object to
 * the editor.
 */
import { useEffect, useState } from 'react'
import type { CsvOptions } from '../../../../../../engine/cell/editor/file-queries'
import type { zyl_CDownloadOptions } from '../../../../../../engine/common/editor/document-io/write-document'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows } from '../../../../common/mobile/ui/rows'
import { encodingChoices, EncodingDialog } from '../../../../common/mobile/view/encoding-dialog'
import { spreadsheetOf } from '../../controller/spreadsheet'

interface Request {
  readonly choices: CsvOptions
  readonly mode: number
  readonly options: zyl_CDownloadOptions
}

/**
 * Each delimiter leads to the last part of its translation key, so `;` is labelled with
 * `View.Settings.txtSemicolon`. A delimiter that the editor offers needs an entry here to get a
 * label.
 */
const delimiterTexts: ReadonlyMap<string, string> = new Map([
  [',', 'txtComma'],
  [';', 'txtSemicolon'],
  ['\t', 'txtTab'],
  [':', 'txtColon'],
  [' ', 'txtSpace'],
])

/** Dialog for saving a sheet as plain text. It asks for the encoding and the delimiter between cells. */
export function EncodingPopup() {
  const services = useServices()
  const { notifications, translation } = services
  const [request, setRequest] = useState<Request>()
  const [isOpen, setIsOpen] = useState(false)
  const [delimiter, setDelimiter] = useState(',')
  useEffect(() => {
    const open = (_kind: number, choices: CsvOptions, mode: number, options: zyl_CDownloadOptions) => {
      setRequest({ choices, mode, options })
      // Each request starts with the first delimiter offered, not with the one chosen last time. A
      // comma stands in for an empty list.
      setDelimiter(choices.delimiters[0] ?? ',')
      setIsOpen(true)
    }
    notifications.on('openEncoding', open)
    return () => notifications.off('openEncoding', open)
  }, [notifications])
  // Nothing is shown before the first request. This return has to stay below the hooks, because
  // React needs the same hooks in each render. After closing, the request is kept and only
  // `isOpen` turns false.
  if (!request) return null

  const { choices, mode, options } = request
  const delimiters = choices.delimiters.map(value => ({
    value,
    displayValue: translation.t(`View.Settings.${delimiterTexts.get(value)}`),
  }))
  const save = (codePage: number) => {
    setIsOpen(false)
    // The options must be complete before the next line, which passes this same object to the
    // editor.
    options.zyl_setAdvancedOptions({ codePage, delimiter })
    void spreadsheetOf(services)?.zyl_DownloadAs(options)
  }
  return (
    <EncodingDialog
      isOpen={isOpen}
      encodeData={encodingChoices.filter(({ value }) => choices.encodings.includes(value))}
      valueEncoding={-1}
      mode={mode}
      onSaveFormat={save}
      closeModal={() => setIsOpen(false)}
    >
      <DelimiterRow delimiters={delimiters} value={delimiter} onChange={setDelimiter} />
    </EncodingDialog>
  )
}

interface DelimiterProps {
  readonly delimiters: readonly { readonly value: string; readonly displayValue: string }[]
  readonly value: string
  readonly onChange: (value: string) => void
}

function DelimiterRow({ delimiters, value, onChange }: DelimiterProps) {
  const { translation } = useServices()
  const pages = usePages()
  const title = translation.t('View.Settings.textDelimiter')
  // The page keeps the value it had at this click. That is enough, since the page closes as soon
  // as a delimiter is chosen.
  const open = () => pages.open(<DelimiterPage delimiters={delimiters} value={value} onChange={onChange} />)
  return (
    <Rows title={title}>
      <Row title={delimiters.find(each => each.value === value)?.displayValue ?? ''} opensPage onClick={open} />
    </Rows>
  )
}

function DelimiterPage({ delimiters, value, onChange }: DelimiterProps) {
  const { translation } = useServices()
  const { back } = usePages()
  const choose = (next: string) => {
    onChange(next)
    back()
  }
  return (
    <Page title={translation.t('View.Settings.textDelimiter')}>
      <OptionList options={delimiters} value={value} onChange={choose} />
    </Page>
  )
}
