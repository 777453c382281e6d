/*
 * Shows the gallery of diagrams, and on a choice closes the panel and has the engine insert the
 * diagram with the chosen id.
 */
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { useClosePanel } from '../../../../common/mobile/ui/panels'
import { SmartArtGallery } from '../../../../common/mobile/view/smart-art/smart-art-gallery'
import { presentationOf } from '../../controller/presentation'

/** Page for inserting a diagram. The diagram replaces a selected placeholder. */
export function SmartArtPage() {
  const services = useServices()
  const close = useClosePanel()
  const insert = (id: number) => {
    close()
    // The result is not awaited, so the panel is already closing while the diagram is being added.
    void presentationOf(services)?.zyl_addSmartArt(id)
  }
  return (
    <Page title={services.translation.t('Diagrams.textDiagram')}>
      <SmartArtGallery onChoose={insert} />
    </Page>
  )
}
