/** Rows for inserting a picture from the device or from an address. */
import { type ReactNode, useState } from 'react'
import type { ApplicationServices } from '../services/application-services'
import { useServices } from '../services/services-context'
import { TextButton } from '../ui/buttons'
import { Page, usePages } from '../ui/pages'
import { Row, Rows, TextRow } from '../ui/rows'
import { warn } from './warn'

interface PictureSourcesProps {
  readonly title?: string
  readonly isDisabled?: boolean
  /** Called during the tap, so that the phone's file chooser can open. */
  readonly onLibrary: () => void
  readonly onAddress: (address: string) => void
  /** Additional rows. */
  readonly children?: ReactNode
}

export function PictureSources({ title, isDisabled = false, onLibrary, onAddress, children }: PictureSourcesProps) {
  const { translation } = useServices()
  const pages = usePages()
  const askForAddress = () => pages.open(<PictureAddressPage onInsert={onAddress} />)
  return (
    <Rows {...(title !== undefined && { title })}>
      <Row
        title={translation.t('Add.textPictureFromLibrary')}
        icon="image"
        isDisabled={isDisabled}
        onClick={onLibrary}
      />
      <Row
        title={translation.t('Add.textPictureFromURL')}
        icon="link"
        opensPage
        isDisabled={isDisabled}
        onClick={askForAddress}
      />
      {children}
    </Rows>
  )
}

function PictureAddressPage({ onInsert }: { readonly onInsert: (address: string) => void }) {
  const services = useServices()
  const [typed, setTyped] = useState('')
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const insert = () => {
    const address = readPictureAddress(services, typed)
    if (address !== undefined) onInsert(address)
  }
  return (
    <Page title={text('textPasteImageUrl')}>
      <Rows>
        <TextRow placeholder={text('textImageURL')} inputMode="url" value={typed} onChange={setTyped} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textInsertImage')} isDisabled={typed === ''} onClick={insert} />
      </div>
    </Page>
  )
}

/**
 * Returns the address without blanks and line ends, which are common in pasted text. If the address can't be used,
 * tells the user and returns undefined.
 */
export function readPictureAddress(
  services: Pick<ApplicationServices, 'dialogs' | 'translation'>,
  typed: string,
): string | undefined {
  const address = typed.replace(/\s/g, '')
  if (/^(?:https?|ftp):\/\/./i.test(address)) return address
  void warn(services, services.translation.t(address === '' ? 'Add.textEmptyImgUrl' : 'Add.txtNotUrl'))
  return undefined
}
