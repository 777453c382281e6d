import { useState } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows, TextRow } from '../../../../common/mobile/ui/rows'
import { ShapeGallery } from '../../../../common/mobile/view/shape-gallery'
import { wordEditorOf } from '../../controller/word-document'

export function PictureTab() {
  const services = useServices()
  const pages = usePages()
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const choose = () => {
    // The chooser has to open inside of the tap.
    void wordEditorOf(services)?.zyl_addImage()
    services.mainPanels.closeOptions('add')
  }
  const insert = (address: string) => {
    services.mainPanels.closeOptions('add')
    void wordEditorOf(services)?.AddImageUrl([address])
  }
  return (
    <Rows>
      <Row title={text('textPictureFromLibrary')} icon="image" onClick={choose} />
      <Row
        title={text('textPictureFromURL')}
        icon="link"
        opensPage
        onClick={() => pages.open(<PictureAddressPage onChoose={insert} />)}
      />
    </Rows>
  )
}

/** Addresses are often pasted with blanks and line ends. Answers a text's key for one that cannot be used. */
export function readPictureAddress(typed: string): { readonly address: string } | { readonly problem: string } {
  const address = typed.replace(/\s/g, '')
  if (address === '') return { problem: 'textEmptyImgUrl' }
  return /^(?:https?|ftp):\/\/./i.test(address) ? { address } : { problem: 'txtNotUrl' }
}

export function PictureAddressPage({ onChoose }: { readonly onChoose: (address: string) => void }) {
  const services = useServices()
  const [address, setAddress] = useState('')
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const insert = () => {
    const found = readPictureAddress(address)
    if ('problem' in found) {
      const message = { title: text('notcriticalErrorTitle'), text: text(found.problem) }
      void services.dialogs.alert(message, text('textOk'))
      return
    }
    onChoose(found.address)
  }
  return (
    <Page title={text('textPictureFromURL')}>
      <Rows>
        <TextRow
          title={text('textImageURL')}
          placeholder={text('textPasteImageUrl')}
          inputMode="url"
          value={address}
          onChange={setAddress}
        />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textInsertImage')} isDisabled={address === ''} onClick={insert} />
      </div>
    </Page>
  )
}

export function ShapeTab() {
  const services = useServices()
  const insert = (preset: string) => {
    services.mainPanels.closeOptions('add')
    wordEditorOf(services)?.AddShapeOnCurrentPage(preset)
  }
  return <ShapeGallery onChoose={insert} />
}
