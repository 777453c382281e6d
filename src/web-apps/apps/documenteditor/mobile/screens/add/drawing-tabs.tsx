/*
 * Connects the shared picture and shape choosers to the document editor, closing the panel with
 * each choice.
 */
import { useServices } from '../../../../common/mobile/services/services-context'
import { PictureSources } from '../../../../common/mobile/view/picture-sources'
import { ShapeGallery } from '../../../../common/mobile/view/shape-gallery'
import { wordEditorOf } from '../../controller/word-document'

export function PictureTab() {
  const services = useServices()
  const close = () => services.mainPanels.closeOptions('add')
  const choose = () => {
    // The panel closes without waiting for the picture, since the result is not awaited.
    void wordEditorOf(services)?.zyl_addImage()
    close()
  }
  const insert = (address: string) => {
    close()
    // The engine takes a list of addresses, so the single one is wrapped in an array.
    void wordEditorOf(services)?.AddImageUrl([address])
  }
  return <PictureSources onLibrary={choose} onAddress={insert} />
}

export function ShapeTab() {
  const services = useServices()
  const insert = (preset: string) => {
    services.mainPanels.closeOptions('add')
    wordEditorOf(services)?.AddShapeOnCurrentPage(preset)
  }
  return <ShapeGallery onChoose={insert} />
}
