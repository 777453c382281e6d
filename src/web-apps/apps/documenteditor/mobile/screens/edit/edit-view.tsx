/*
 * Builds the tab bar for editing from the format of the current selection. EditView reads that
 * format from a shared store, so a new selection renders it again with other tabs. A selection of
 * drawings gets tabs of its own, while text gets tabs for itself and for the objects around it.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { useDrawingCaption, useSelectedDrawings } from '../../../../common/mobile/view/drawings/selected-drawings'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'
import { TextPage } from '../../../../common/mobile/view/text/text-pages'
import { useEquationTab } from '../../../../common/mobile/view/text/equation-page'
import { LinkForm } from '../link-form'
import { ContentsTablePage } from './contents-table-pages'
import { DrawingPage } from './drawing-pages'
import { HeaderFooterPage } from './header-footer-page'
import { DocumentParagraphPage } from './document-paragraph-page'
import { DocumentTablePage } from './document-table-page'
import { DocumentTextPage } from './document-text-page'

/** Formatting panel of the document editor. */
export function EditPanel() {
  return (
    <Pages section="Edit">
      <EditView />
    </Pages>
  )
}

/** Tabs for the selected drawing, or for the text at the cursor and the objects around it. */
const EditView = observer(function EditView() {
  const { translation, mainPanels } = useServices()
  // Without a format, the object tabs that depend on it drop out, but text and paragraph stay. The
  // link form below has a key made of address, anchor and text, because it copies the link into
  // its own state and must start again for another link.
  const { table, link, header, contents, isOfChart, isOfDrawings } = storeSelectionFormat.format ?? {}
  // Links in a table of contents can't be edited, because an update of the table creates them again.
  const linkForm = link && !contents && (
    <LinkForm
      key={JSON.stringify([link.address, link.anchor, link.text])}
      link={link}
      onDone={() => mainPanels.closeOptions('edit')}
    />
  )
  const headerCaption = (kind: 'header' | 'footer') =>
    translation.t(kind === 'header' ? 'Edit.textHeader' : 'Edit.textFooter')
  const equationTab = useEquationTab()
  const drawings = useSelectedDrawings()
  // Built even when no drawing is selected: the caption comes from a hook, and hooks have to run
  // in the same order at every render, so before the return below.
  const drawingTab = { id: 'edit-drawing', caption: useDrawingCaption(), content: <DrawingPage /> }
  if (drawings && isOfDrawings) {
    const chartText = { id: 'edit-text', caption: translation.t('Edit.textText'), content: <TextPage /> }
    // The key sets this bar apart from the one for text, so React mounts it anew instead of
    // keeping the state of the other tabs.
    return <TabbedPage key="drawing" tabs={[drawingTab, ...(isOfChart ? [chartText] : [])]} />
  }
  // The order here is the order of the tabs. A link in a table cell gives text, paragraph, table
  // and link.
  const tabs = [
    ...equationTab,
    { id: 'edit-text', caption: translation.t('Edit.textText'), content: <DocumentTextPage /> },
    { id: 'edit-paragraph', caption: translation.t('Edit.textParagraph'), content: <DocumentParagraphPage /> },
    ...(drawings ? [drawingTab] : []),
    ...(table ? [{ id: 'edit-table', caption: translation.t('Edit.textTable'), content: <DocumentTablePage /> }] : []),
    ...(header ? [{ id: 'edit-header', caption: headerCaption(header.kind), content: <HeaderFooterPage /> }] : []),
    ...(linkForm ? [{ id: 'edit-link', caption: translation.t('Edit.textLink'), content: linkForm }] : []),
    ...(contents
      ? [{ id: 'edit-contents', caption: translation.t('Edit.textContents'), content: <ContentsTablePage /> }]
      : []),
  ]
  return <TabbedPage tabs={tabs} />
})
