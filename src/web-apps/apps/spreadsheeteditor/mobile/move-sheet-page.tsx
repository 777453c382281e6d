import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useServices } from '../../common/mobile/services/services-context'
import { LongList } from '../../common/mobile/ui/long-list'
import { Page, Pages } from '../../common/mobile/ui/pages'
import { Panel } from '../../common/mobile/ui/panels'
import { spreadsheetOf } from './controller/spreadsheet'
import { movedSheet } from './sheet-menu'
import { storeWorksheets, type WorksheetsStore } from './stores/worksheets'

const TABLET_HEIGHT = 420
/** Position that means "after the last sheet". */
const atEnd = -255

/** Panel that asks before which sheet another sheet is moved. */
export const MoveSheetPanel = observer(function MoveSheetPanel() {
  const services = useServices()
  const moved = movedSheet.get()
  const close = () => runInAction(() => movedSheet.set(undefined))
  const move = (position: number) => {
    close()
    if (moved !== undefined) spreadsheetOf(services)?.zyl_moveWorksheet(moved, position)
  }
  return (
    <Panel
      isOpen={moved !== undefined}
      onClose={close}
      target=".sheet-tab[aria-current='true']"
      phoneKind="sheet"
      phoneClass="move-sheet"
      tabletId="move-sheet-popover"
      tabletHeight={TABLET_HEIGHT}
    >
      <Pages section="View.Edit">
        <MoveSheetPage storeWorksheets={storeWorksheets} onMenuMoveClick={move} />
      </Pages>
    </Panel>
  )
})

interface MoveSheetPageProps {
  readonly storeWorksheets: WorksheetsStore
  /** Called with the new position, which also counts hidden sheets, or with `atEnd`. */
  readonly onMenuMoveClick: (position: number) => void
}

const MoveSheetPage = observer(function MoveSheetPage({ storeWorksheets: store, onMenuMoveClick }: MoveSheetPageProps) {
  const { translation } = useServices()
  return (
    <Page title={translation.t('Statusbar.textMoveBefore')}>
      <LongList
        items={[...movePlaces(store), { caption: translation.t('Statusbar.textMoveToEnd'), value: atEnd }]}
        onChoose={onMenuMoveClick}
      />
    </Page>
  )
})

/** Returns the visible sheets before which another sheet can be put, with their positions in the store's list. */
export function movePlaces({ sheets }: Pick<WorksheetsStore, 'sheets'>): readonly { caption: string; value: number }[] {
  return sheets.flatMap(({ name, hidden }, position) => (hidden ? [] : { caption: name, value: position }))
}
