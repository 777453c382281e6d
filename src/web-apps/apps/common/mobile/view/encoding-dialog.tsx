import { type ReactNode, useState } from 'react'
import { textEncodings, UTF8_CODE_PAGE } from '../../../../../engine/common/editor/document-io/text-encodings'
import { useServices } from '../services/services-context'
import { TextButton } from '../ui/buttons'
import { Page, Pages, usePages } from '../ui/pages'
import { Popup } from '../ui/panels'
import { OptionList, Row, Rows } from '../ui/rows'

interface EncodingChoice {
  /** Number of the code page. */
  readonly value: number
  readonly displayValue: string
  readonly lcid: number
}

/** All encodings in which text files can be written. */
export const encodingChoices: readonly EncodingChoice[] = textEncodings.map(({ codePage, name }) => ({
  value: codePage,
  displayValue: name,
  lcid: codePage,
}))

export const DOWNLOAD_MODE = 2

interface EncodingDialogProps {
  readonly isOpen: boolean
  readonly encodeData: readonly EncodingChoice[]
  /** Encoding that is selected at first, or -1 for UTF-8. */
  readonly valueEncoding: number
  /** With `DOWNLOAD_MODE`, there are buttons to download and to cancel. Otherwise there is only one button. */
  readonly mode: number
  readonly onSaveFormat: (encoding: number) => void
  readonly closeModal: () => void
  /** Additional rows of an application, such as the delimiter of tables. */
  readonly children?: ReactNode
}

/** Dialog that asks in which encoding a file is written. */
export function EncodingDialog({ isOpen, closeModal, ...rest }: EncodingDialogProps) {
  return (
    <Popup isOpen={isOpen} onClose={closeModal} className="encoding-popup">
      <Pages section="Settings">
        <EncodingPage closeModal={closeModal} {...rest} />
      </Pages>
    </Popup>
  )
}

function EncodingPage(props: Omit<EncodingDialogProps, 'isOpen'>) {
  const { encodeData, valueEncoding, mode, onSaveFormat, closeModal, children } = props
  const { translation } = useServices()
  const pages = usePages()
  const text = (name: string) => translation.t(`Settings.${name}`)
  const [value, setValue] = useState(() => startEncoding(encodeData, valueEncoding))
  const chosen = encodeData.find(each => each.value === value)
  const save = () => onSaveFormat(value)
  const openList = () => pages.open(<EncodingList encodeData={encodeData} value={value} onChange={setValue} />)
  return (
    <Page title={text('textChooseTxtOptions')}>
      <Rows title={text('textEncoding')}>
        <Row title={chosen?.displayValue ?? ''} opensPage onClick={openList} />
      </Rows>
      {children}
      <div className="page-buttons">
        {mode === DOWNLOAD_MODE && <TextButton text={text('textCancel')} onClick={closeModal} />}
        <TextButton isMain text={text(mode === DOWNLOAD_MODE ? 'textDownload' : 'txtOk')} onClick={save} />
      </div>
    </Page>
  )
}

/** Returns the encoding that is selected at first. If -1 is given and UTF-8 isn't offered, it is the first one. */
function startEncoding(encodings: readonly EncodingChoice[], value: number): number {
  if (value !== -1) return value
  return (encodings.find(({ lcid }) => lcid === UTF8_CODE_PAGE) ?? encodings[0])?.value ?? UTF8_CODE_PAGE
}

interface EncodingListProps {
  readonly encodeData: readonly EncodingChoice[]
  readonly value: number
  readonly onChange: (value: number) => void
}

function EncodingList({ encodeData, value, onChange }: EncodingListProps) {
  const { translation } = useServices()
  const { back } = usePages()
  const choose = (next: number) => {
    onChange(next)
    back()
  }
  return (
    <Page title={translation.t('Settings.txtDownloadTxt')}>
      <OptionList
        title={translation.t('Settings.textChooseEncoding')}
        options={encodeData.map(each => ({ ...each, note: String(each.lcid) }))}
        value={value}
        onChange={choose}
      />
    </Page>
  )
}
