/*
 * Lets the user choose the size and style of a table, then closes the panel, inserts the table and
 * asks for the keyboard, in this order.
 */
import { showKeyboardAfterPanel } from '../../../../common/mobile/main/soft-keyboard'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { useClosePanel } from '../../../../common/mobile/ui/panels'
import { NewTable } from '../../../../common/mobile/view/text/new-table'
import { presentationOf } from '../../controller/presentation'

/** Page for inserting a table. The table replaces a selected placeholder. */
export function TablePage() {
  const services = useServices()
  const close = useClosePanel()
  const insert = (columns: number, rows: number, styleName?: string) => {
    close()
    presentationOf(services)?.zyl_addTable(columns, rows, styleName)
    // Passed as a function, so the text input is looked up when the helper calls it and not
    // before.
    void showKeyboardAfterPanel(() => presentationOf(services)?.page?.textInput)
  }
  return (
    <Page title={services.translation.t('View.Add.textTable')}>
      <NewTable onInsert={insert} />
    </Page>
  )
}
