import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { presentationOf } from '../../controller/presentation'
import { LayoutGrid } from '../layout-grid'

/** Adds a slide with the layout at index `layout`, and closes the panel. */
export function onSlideLayout(services: ApplicationServices, layout: number): void {
  presentationOf(services)?.AddSlide(layout)
  services.mainPanels.closeOptions('add')
}

export function SlideTab() {
  const services = useServices()
  return <LayoutGrid onChoose={layout => onSlideLayout(services, layout)} />
}
