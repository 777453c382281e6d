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
  return (
    <Rows>
      <Row title={text('textPictureFromLibrary')} icon="image" onClick={choose} />
      <Row
        title={text('textPictureFromURL')}
        icon="link"
        opensPage
        onClick={() => pages.open(<PictureAddressPage />)}
      />
    </Rows>
  )
}

function PictureAddressPage() {
  const services = useServices()
  const [address, setAddress] = useState('')
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const insert = () => {
    services.mainPanels.closeOptions('add')
    void wordEditorOf(services)?.AddImageUrl([address.trim()])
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
        <TextButton isMain text={text('textInsertImage')} isDisabled={!URL.canParse(address.trim())} onClick={insert} />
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
