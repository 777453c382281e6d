/*
 * Offers the chart types and inserts the chosen one into the presentation. The panel closes first,
 * then the chart code loads, and only then are the settings created, given the type and handed to
 * the editor.
 */
import type { ChartType } from '../../../../../../engine/common/charts/model/chart-type'
import { loadChartCode } from '../../../../../../engine/common/editor/chart-code'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { useClosePanel } from '../../../../common/mobile/ui/panels'
import { ChartGallery } from '../../../../common/mobile/view/charts/chart-gallery'
import { presentationOf } from '../../controller/presentation'

/** The chart takes the place of a selected placeholder. It shows samples until somebody types other numbers. */
export function ChartPage() {
  const services = useServices()
  const close = useClosePanel()
  const insert = async (type: ChartType) => {
    close()
    await loadChartCode()
    // The editor is fetched after the wait, so it is the one in use at that moment. If it or its
    // chart methods are missing, nothing is inserted.
    const editor = presentationOf(services)
    const settings = editor?.zyl_getChartSettings?.(true)
    settings?.putType(type)
    if (settings) editor?.zyl_addChartDrawingObject?.(settings)
  }
  return (
    <Page title={services.translation.t('Charts.textChart')}>
      <ChartGallery onChoose={type => void insert(type)} />
    </Page>
  )
}
