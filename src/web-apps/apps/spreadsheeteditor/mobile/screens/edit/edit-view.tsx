import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { CellPage } from './cell-page'
import { TextPage } from './text-page'

/** The panel for formatting. */
export function EditPanel() {
  return (
    <Pages section="View.Edit">
      <EditView />
    </Pages>
  )
}

const EditView = observer(function EditView() {
  const { translation } = useServices()
  const tabs = [
    { id: 'edit-text', caption: translation.t('View.Edit.textText'), content: <TextPage /> },
    { id: 'edit-cell', caption: translation.t('View.Edit.textCell'), content: <CellPage /> },
  ]
  return <TabbedPage tabs={tabs} />
})
