import type { ChartType } from '../../../../../../engine/common/charts/model/types/chart-type'
import { loadChartCode } from '../../../../../../engine/common/editor/chart-code'
import type { ChartCommands } from '../../../../../../engine/common/editor/chart-commands'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import { Page } from '../../ui/pages'
import { useClosePanel } from '../../ui/panels'
import { ChartGallery } from './chart-gallery'

/**
 * Page on which the user chooses the type of a new chart. The chart replaces a selected placeholder, or is added to the
 * document. It shows sample numbers until the user types others.
 */
export function NewChartPage() {
  const services = useServices()
  const close = useClosePanel()
  const insert = async (type: ChartType) => {
    close()
    await loadChartCode()
    const editor = services.editorApi.get()
    if (hasCommands<ChartCommands>(editor, 'insertNewChart')) editor.insertNewChart(type)
  }
  return (
    <Page title={services.translation.t('Charts.textChart')}>
      <ChartGallery onChoose={type => void insert(type)} />
    </Page>
  )
}
