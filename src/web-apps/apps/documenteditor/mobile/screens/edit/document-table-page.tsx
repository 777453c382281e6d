/*
 * Adds alignment, text wrapping, repeated heading and fitting to content to the shared table page.
 * The rows show the table from the observed selection format and write one property at a time
 * through the editor.
 */
import { observer } from 'mobx-react-lite'
import { Jc } from '../../../../../../engine/word/text/props/paragraph-props'
import { TableLayout } from '../../../../../../engine/word/text/props/table-props'
import { useServices } from '../../../../common/mobile/services/services-context'
import { ChoiceRow, SwitchRow } from '../../../../common/mobile/ui/rows'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'
import { TablePage } from '../../../../common/mobile/view/text/table-pages'
import { wordEditorOf } from '../../controller/word-document'

export const DocumentTablePage = () => (
  <TablePage>
    <PlaceRows />
  </TablePage>
)

/** Settings for the alignment and layout of the table on its pages. */
const PlaceRows = observer(function PlaceRows() {
  const services = useServices()
  const { table } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // A function, so the editor is looked up when a setting changes and not when the rows are
  // rendered.
  const editor = () => wordEditorOf(services)
  // Without a table in the selection there is nothing to set, so the rows disappear.
  if (!table) return null
  const alignments = [
    { value: Jc.Left, icon: 'align-start', label: text('textAlignLeft') },
    { value: Jc.Center, icon: 'align-center', label: text('textAlignCenter') },
    { value: Jc.Right, icon: 'align-end', label: text('textAlignRight') },
  ]
  // The last switch reads and writes under different names. It is on for any layout other than
  // `Fixed`, including a missing one, and sends the boolean `fitsContent` instead of a layout
  // value.
  return (
    <>
      <ChoiceRow
        label={text('textAlign')}
        options={alignments}
        isOn={alignment => table.alignment === alignment}
        onChoose={alignment => editor()?.zyl_setTableProperty('alignment', alignment)}
      />
      <SwitchRow
        title={text('textTextAround')}
        isOn={table.hasTextAround}
        onChange={isOn => editor()?.zyl_setTableProperty('hasTextAround', isOn)}
      />
      <SwitchRow
        title={text('textRepeatHeading')}
        isOn={table.repeatsHeading}
        onChange={isOn => editor()?.zyl_setTableProperty('repeatsHeading', isOn)}
      />
      <SwitchRow
        title={text('textFitContent')}
        isOn={table.props.TableLayout !== TableLayout.Fixed}
        onChange={isOn => editor()?.zyl_setTableProperty('fitsContent', isOn)}
      />
    </>
  )
})
