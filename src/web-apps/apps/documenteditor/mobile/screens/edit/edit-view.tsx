import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { storeSelectionFormat } from '../../stores/selection-format'
import { LinkForm } from '../link-form'
import { ParagraphPage } from './paragraph-pages'
import { TablePage } from './table-pages'
import { TextPage } from './text-pages'

/** The panel for formatting. */
export function EditPanel() {
  return (
    <Pages section="Edit">
      <EditView />
    </Pages>
  )
}

/** A tab for each thing around the cursor, the innermost first. */
const EditView = observer(function EditView() {
  const { translation, mainPanels } = useServices()
  const { table, link } = storeSelectionFormat.format ?? {}
  const linkForm = link && <LinkForm key={link.text} link={link} onDone={() => mainPanels.closeOptions('edit')} />
  const tabs = [
    { id: 'edit-text', caption: translation.t('Edit.textText'), content: <TextPage /> },
    { id: 'edit-paragraph', caption: translation.t('Edit.textParagraph'), content: <ParagraphPage /> },
    ...(table ? [{ id: 'edit-table', caption: translation.t('Edit.textTable'), content: <TablePage /> }] : []),
    ...(linkForm ? [{ id: 'edit-link', caption: translation.t('Edit.textLink'), content: linkForm }] : []),
  ]
  return <TabbedPage tabs={tabs} />
})
