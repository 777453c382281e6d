import { useEffect, useState } from 'react'
import { c_oZylPopUpSelectorType } from '../../../../engine/common/base/constants/pop-up-selector'
import { useCoveredDocument } from '../../common/mobile/main/covered-document'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { useServices } from '../../common/mobile/services/services-context'
import { type ListItem, LongList } from '../../common/mobile/ui/long-list'
import { Panel, usePanelKit } from '../../common/mobile/ui/panels'
import { spreadsheetOf } from './controller/spreadsheet'

const TABLET_HEIGHT = 410
const SHEET_CLASS = 'dropdown-list-sheet'

/** The captions themselves are the values when there are no others. */
export function dropdownItems(items: readonly string[], values?: readonly string[]): readonly ListItem<string>[] {
  return items.map((caption, place) => ({ caption, value: values ? (values[place] ?? caption) : caption }))
}

type ChooseRow = (place: number) => void

declare module '../../common/mobile/services/contracts' {
  interface NotificationArguments {
    /** The list of a form control; `chosen` is the place of its row, from 0. */
    openFormControlList: [captions: readonly string[], chosen: number | undefined, choose: ChooseRow]
  }
}

interface ControlRows {
  readonly items: readonly ListItem<number>[]
  readonly chosen: number | undefined
  readonly choose: ChooseRow
}

/** The list that a cell or a form control offers. */
export function DropdownList() {
  const services = useServices()
  const { notifications, device } = services
  const [items, setItems] = useState<readonly ListItem<string>[]>([])
  const [rows, setRows] = useState<ControlRows>()
  const [isOpen, setIsOpen] = useState(false)
  const closeModal = () => setIsOpen(false)
  useEffect(() => {
    const open = (captions: unknown, values?: readonly string[]) => {
      if (!Array.isArray(captions)) return
      setItems(dropdownItems(captions.map(String), values))
      setRows(undefined)
      setIsOpen(true)
    }
    const openRows = (captions: readonly string[], chosen: number | undefined, choose: ChooseRow) => {
      setRows({ items: captions.map((caption, value) => ({ caption, value })), chosen, choose })
      setIsOpen(true)
    }
    notifications.on('openDropdownList', open)
    notifications.on('openFormControlList', openRows)
    return () => {
      notifications.off('openDropdownList', open)
      notifications.off('openFormControlList', openRows)
    }
  }, [notifications])
  const isSheetOpen = isOpen && !device.isTablet
  const canOpen = usePanelKit(isOpen, closeModal)
  useCoveredDocument(isSheetOpen && canOpen, SHEET_CLASS)
  useEffect(() => {
    if (!isSheetOpen) return undefined
    // Another cell that is touched would get what the list offers to this one.
    const closeOutside = ({ target }: PointerEvent) => {
      if (!(target instanceof Element && target.closest(`.${SHEET_CLASS}`))) setIsOpen(false)
    }
    document.addEventListener('pointerdown', closeOutside, true)
    return () => document.removeEventListener('pointerdown', closeOutside, true)
  }, [isSheetOpen])
  return (
    <Panel
      isOpen={isOpen}
      onClose={closeModal}
      target="#dropdown-list-target"
      phoneKind="sheet"
      phoneClass={SHEET_CLASS}
      tabletId="dropdown-list-popover"
      tabletHeight={TABLET_HEIGHT}
    >
      <div className="page-content dropdown-list">
        {rows ? (
          <LongList
            items={rows.items}
            current={rows.chosen ?? -1}
            onChoose={place => {
              closeModal()
              rows.choose(place)
            }}
          />
        ) : (
          <LongList items={items} onChoose={value => onChangeItemList(services, value, closeModal)} />
        )}
      </div>
    </Panel>
  )
}

/** The list closes before the cell changes: what the cell asks about its value comes over the sheet. */
export function onChangeItemList(
  services: Pick<ApplicationServices, 'editorApi'>,
  value: string,
  closeModal: () => void,
): void {
  closeModal()
  spreadsheetOf(services)?.zyl_insertInCell(value, c_oZylPopUpSelectorType.None, false)
}
