/*
 * Chooses the formatting tabs that fit the current selection in a PDF file. The choice combines
 * the format in storeSelectionFormat, the selected drawings or chart, and the type of the selected
 * annotation. When nothing is left to format, the view renders nothing and closes the panel.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { PdfAnnotationType } from '../../../../../engine/pdf/module/pdf-codes'
import { useServices } from '../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../common/mobile/ui/pages'
import { ChartTab } from '../../../common/mobile/view/charts/chart-tab'
import { useSelectedChart } from '../../../common/mobile/view/charts/selected-chart'
import { ArrangeRows, DrawingTab } from '../../../common/mobile/view/drawings/drawing-tab'
import { useDrawingCaption, useSelectedDrawings } from '../../../common/mobile/view/drawings/selected-drawings'
import { choicePages } from '../../../common/mobile/view/text/choice-pages'
import { ParagraphPage } from '../../../common/mobile/view/text/paragraph-pages'
import { storeSelectionFormat } from '../../../common/mobile/view/text/selection-format'
import { TablePage } from '../../../common/mobile/view/text/table-pages'
import { TextPage } from '../../../common/mobile/view/text/text-pages'
import { pdfEditorOf } from '../controller/pdf-file'

/** Panel for formatting the selected object. */
export function EditPanel() {
  return (
    <Pages section="Edit">
      <EditView />
    </Pages>
  )
}

/**
 * Defined once outside the component, so TextPage gets the same array on every render.
 */
const lists = [choicePages.bullets, choicePages.numbers]

/** Annotations that have no area to fill. */
const strokes: readonly PdfAnnotationType[] = [
  PdfAnnotationType.Line,
  PdfAnnotationType.PolyLine,
  PdfAnnotationType.Ink,
]

/** Tabs for the selected object, or for the text at the cursor and the object around it. */
const EditView = observer(function EditView() {
  const services = useServices()
  const { translation, mainPanels } = services
  const text = (name: string) => translation.t(`Edit.${name}`)
  // Without a format the selection counts as one of drawings, which keeps the text and paragraph
  // tabs away.
  const { isOfDrawings = true, table } = storeSelectionFormat.format ?? {}
  const drawings = useSelectedDrawings()
  const isChart = useSelectedChart() !== undefined
  const { type } = pdfEditorOf(services)?.zyl_getSelectedAnnotation() ?? {}
  const isOfAnnotation = type !== undefined
  // The appearance of a stamp is stored in the file and can't be changed.
  const isStamp = type === PdfAnnotationType.Stamp
  // A selection that isn't an annotation has no type and keeps the fill settings. An Ink
  // annotation is in the list, so its tab is shown without them.
  const hasFill = type === undefined || !strokes.includes(type)
  // This tab is built even when it isn't shown, because useDrawingCaption is a hook and React
  // needs the same hooks in the same order on every render.
  const drawingTab = {
    id: 'edit-drawing',
    caption: useDrawingCaption(),
    content: isChart ? <ChartTab /> : isStamp ? <ArrangeRows /> : <DrawingTab hasFill={hasFill} />,
  }
  // A condition that fails leaves a value that isn't an object, and the filter drops it. With the
  // cursor in a table outside annotations, the tabs are text, paragraph and table; the drawing tab
  // gives way to the table. Text inside an annotation gets a plain text tab and no paragraph tab.
  const tabs = [
    !isOfDrawings && {
      id: 'edit-text',
      caption: text('textText'),
      content: <TextPage lists={lists} isPlain={isOfAnnotation} />,
    },
    !isOfDrawings &&
      !isOfAnnotation && { id: 'edit-paragraph', caption: text('textParagraph'), content: <ParagraphPage /> },
    table && { id: 'edit-table', caption: text('textTable'), content: <TablePage /> },
    drawings && !table && drawingTab,
  ].filter(tab => typeof tab === 'object')
  const isEmpty = tabs.length === 0
  // Undo can remove the selected object.
  useEffect(() => {
    if (isEmpty) mainPanels.closeOptions('edit')
  }, [mainPanels, isEmpty])
  // Effects run after rendering, so this render must already cope with having no tabs.
  return isEmpty ? null : <TabbedPage tabs={tabs} />
})
