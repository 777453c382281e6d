/*
 * Offers sorting in two directions and a switch for the filter, for the cells that are selected at
 * the moment of the tap. Sorting first asks the editor for advice, which decides whether the
 * neighbouring cells are included, whether the user has to choose, or whether sorting is refused.
 * The filter switch has no such steps: it shows the state from the cell info and passes a change
 * straight to the editor.
 */
import { observer } from 'mobx-react-lite'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { warn } from '../../../../common/mobile/view/warn'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeCellSettings } from '../../stores/cell-settings'
import { storeWorksheets } from '../../stores/worksheets'

/** Sort order: "down" begins with the smallest value, "up" with the greatest. */
type SortDirection = 'down' | 'up'

export const SortFilterPage = observer(function SortFilterPage() {
  const services = useServices()
  // The page takes its texts from "View.Add" even when CellActions opens it, which otherwise uses
  // "View.Edit".
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  const editor = spreadsheetOf(services)
  // On a phone, cells can be selected above the open page. Reading their format updates the page.
  const info = storeCellSettings.format && editor?.zyl_getCellInfo()
  // Sorting is an action and not a state, so neither of these choices is ever shown as on.
  const directions = [
    { value: 'down', icon: 'sort-ascending', label: text('textSortAscending') },
    { value: 'up', icon: 'sort-descending', label: text('textSortDescending') },
  ] as const
  return (
    <Page title={text('textSortAndFilter')}>
      <Rows title={text('textSortByColumn').replace('{0}', editor?.zyl_getSortColumn() ?? '')}>
        <ChoiceRow<SortDirection>
          label={text('textSortAndFilter')}
          options={directions}
          isOn={() => false}
          onChoose={direction => void onInsertSort(services, direction)}
        />
        {!storeWorksheets.wsLock && (
          <SwitchRow
            title={text('textFilter')}
            isOn={info?.zyl_getAutoFilterInfo()?.zyl_getIsAutoFilter() ?? false}
            onChange={isOn => editor?.zyl_setFilter(isOn)}
          />
        )}
      </Rows>
    </Page>
  )
})

/** Sorts the selected cells. If necessary, first asks the user whether the cells beside them are sorted, too. */
async function onInsertSort(services: ApplicationServices, direction: SortDirection): Promise<void> {
  const { dialogs, translation, mainPanels } = services
  const editor = spreadsheetOf(services)
  if (!editor) return
  const text = (name: string) => translation.t(`View.Add.${name}`)
  // The advice is read once, before the question, and decides everything that follows.
  const advice = editor.zyl_getSortAdvice()
  // With any advice other than the ones handled here, expands stays false and only the selected
  // cells are sorted.
  let expands = advice === 'SortExpandSilently'
  if (advice === 'SortAskExpand') {
    const answer = await dialogs.ask({
      title: text('textSortAndFilter'),
      text: text('txtExpandSort'),
      answers: [
        { text: text('txtExpand'), isBold: true },
        { text: text('txtSortSelected') },
        { text: text('textCancel') },
      ],
      isVertical: true,
    })
    // The answers are numbered in the order above: 0 includes the neighbouring cells, 1 sorts only
    // the selection. Cancelling, or closing without an answer, leaves the cells and the panel
    // alone.
    if (answer !== 0 && answer !== 1) return
    expands = answer === 0
  }
  if (advice === 'SortExpandLocked' || advice === 'UserRangeDeniedError') return warn(services, text('txtLockSort'))
  // The panel hides the sheet on a phone.
  mainPanels.closeOptions('add')
  // The first argument asks for descending order, so 'up' gives true and 'down' gives false.
  editor.zyl_sortCells(direction === 'up', expands)
}
