/*
 * Chooses the tabs of the formatting panel by what is selected. With drawings selected it shows
 * any equation tabs, then the drawing or chart, then the text tab if the store has a cell format.
 * Otherwise it shows the tabs for text and cell. `EditPanel` puts the `Pages` container around
 * them, through which the tabs open further pages.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { ChartTab } from '../../../../common/mobile/view/charts/chart-tab'
import { useSelectedChart } from '../../../../common/mobile/view/charts/selected-chart'
import { DrawingTab } from '../../../../common/mobile/view/drawings/drawing-tab'
import { useDrawingCaption, useSelectedDrawings } from '../../../../common/mobile/view/drawings/selected-drawings'
import { useEquationTab } from '../../../../common/mobile/view/text/equation-page'
import { storeCellSettings } from '../../stores/cell-settings'
import { CellPage } from './cell-page'
import { FormatFields } from './format-fields'
import { TextPage } from './text-page'

/** Formatting panel of the spreadsheet editor. */
export function EditPanel() {
  return (
    <Pages section="View.Edit">
      <EditView />
    </Pages>
  )
}

const EditView = observer(function EditView() {
  const { translation } = useServices()
  const drawings = useSelectedDrawings()
  const isChart = useSelectedChart() !== undefined
  const text = { id: 'edit-text', caption: translation.t('View.Edit.textText'), content: <TextPage /> }
  const content = isChart ? <ChartTab hasLayout /> : <DrawingTab />
  const drawing = { id: 'edit-drawing', caption: useDrawingCaption(), content }
  // This hook, like those above, has to run before the early return below, as React needs the same
  // hooks in the same order at each render.
  const equation = useEquationTab()
  if (drawings) return <TabbedPage tabs={[...equation, drawing, ...(storeCellSettings.format ? [text] : [])]} />
  // Only the text of cells is wrapped here, so the sheet's ban on formatting doesn't disable the
  // text tab beside a drawing. `CellPage` needs no wrapper, as it wraps its own fields.
  const cellText = { ...text, content: <FormatFields>{text.content}</FormatFields> }
  const tabs = [cellText, { id: 'edit-cell', caption: translation.t('View.Edit.textCell'), content: <CellPage /> }]
  return <TabbedPage tabs={tabs} />
})
