/*
 * Builds the formatting panel by deciding from the current selection which tabs it has. The
 * selection format, the selected drawings and the slide count come from stores and hooks, so the
 * tabs change with the selection while the panel is open. The slide tab is there for every
 * selection and comes last. The link tab reuses the form of the add panel.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { ChartTab } from '../../../../common/mobile/view/charts/chart-tab'
import { useSelectedChart } from '../../../../common/mobile/view/charts/selected-chart'
import { DrawingTab } from '../../../../common/mobile/view/drawings/drawing-tab'
import { useDrawingCaption, useSelectedDrawings } from '../../../../common/mobile/view/drawings/selected-drawings'
import { useEquationTab } from '../../../../common/mobile/view/text/equation-page'
import { ParagraphPage } from '../../../../common/mobile/view/text/paragraph-pages'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'
import { TablePage } from '../../../../common/mobile/view/text/table-pages'
import { TextPage } from '../../../../common/mobile/view/text/text-pages'
import { presentationOf } from '../../controller/presentation'
import { LinkForm } from '../add/link-pages'
import { AlignRow } from './align-page'
import { lists } from './bullet-pictures'
import { SlideTab } from './slide-tab'

/** Formatting panel of the presentation editor. */
export function EditPanel() {
  return (
    <Pages section="View.Edit">
      <EditView />
    </Pages>
  )
}

/** Tabs for the selected text, the objects around it and the slide. */
const EditView = observer(function EditView() {
  const services = useServices()
  const { countPages } = services.stores.storeToolbarSettings
  // Undo can remove the last slide.
  useEffect(() => {
    // Without slides there is nothing to format, so the panel closes itself. It runs after the
    // render in which the count became 0.
    if (countPages === 0) services.mainPanels.closeOptions('edit')
  }, [services, countPages])
  const text = (name: string) => services.translation.t(name)
  // While no format is known, `isOfDrawings` counts as true. This keeps the text and paragraph
  // tabs away until the selection is known to be in text.
  const { isOfChart, isOfDrawings = true, table } = storeSelectionFormat.format ?? {}
  const selected = useSelectedDrawings()
  const isChart = useSelectedChart() !== undefined
  // The selected frame of the notes is not a drawing that can be formatted.
  const drawings = presentationOf(services)?.presentation.focus === 'notes' ? undefined : selected
  const isInText = !isOfDrawings
  // The link is asked for only if drawings or text can carry it. With the frame of the notes
  // selected, both conditions fail and there is no link tab.
  const link = drawings || isInText ? presentationOf(services)?.zyl_getLink() : undefined
  // Built on every render, even if the tab is left out below, so that the caption hook inside is
  // called each time, as React requires. Charts get their own content, with the alignment row
  // placed in it.
  const drawingTab = {
    id: 'edit-drawing',
    caption: useDrawingCaption(),
    content: isChart ? (
      <ChartTab>
        <AlignRow />
      </ChartTab>
    ) : (
      <DrawingTab />
    ),
  }
  const equationTab = useEquationTab()
  // A failed condition leaves a value such as false in the list, which the `typeof` filter
  // removes. A table hides the drawing tab. The key of the link form is made from the link's
  // content, with the inner link reduced to its id: when another link is selected, the key changes
  // and the form starts again with that link's fields.
  const tabs = [
    ...equationTab,
    isInText && { id: 'edit-text', caption: text('View.Edit.textText'), content: <TextPage lists={lists} /> },
    isInText && { id: 'edit-paragraph', caption: text('View.Edit.textParagraph'), content: <ParagraphPage /> },
    table && { id: 'edit-table', caption: text('View.Edit.textTable'), content: <TablePage /> },
    drawings && !table && drawingTab,
    isOfChart && { id: 'edit-text', caption: text('View.Edit.textText'), content: <TextPage /> },
    link && {
      id: 'edit-link',
      caption: text('View.Edit.textLink'),
      content: <LinkForm key={JSON.stringify({ ...link, link: link.link?.id })} link={link} hasText={isInText} />,
    },
    { id: 'edit-slide', caption: text('View.Edit.textSlide'), content: <SlideTab /> },
  ]
  return <TabbedPage tabs={tabs.filter(tab => typeof tab === 'object')} />
})
