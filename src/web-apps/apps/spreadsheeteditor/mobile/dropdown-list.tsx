import { useEffect, useState } from 'react'
import { c_oZylPopUpSelectorType } from '../../../../engine/common/base/constants/pop-up-selector'
import { useCoveredDocument } from '../../common/mobile/main/covered-document'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { useServices } from '../../common/mobile/services/services-context'
import { type ListItem, LongList } from '../../common/mobile/ui/long-list'
import { usePanelKit } from '../../common/mobile/ui/kit-panel'
import { Panel } from '../../common/mobile/ui/panels'
import { spreadsheetOf } from './controller/spreadsheet'

const TABLET_HEIGHT = 410
const SHEET_CLASS = 'dropdown-list-sheet'

/** Returns the rows of a list. Without `values`, each caption is also the value of its row. */
export function dropdownItems(items: readonly string[], values?: readonly string[]): readonly ListItem<string>[] {
  return items.map((caption, index) => ({ caption, value: values ? (values[index] ?? caption) : caption }))
}

type ChooseRow = (index: number) => void

declare module '../../common/mobile/services/contracts' {
  interface NotificationArguments {
    /** Opens the list of a form control. `chosen` is the index of the selected row, from 0. */
    openFormControlList: [captions: readonly string[], chosen: number | undefined, choose: ChooseRow]
  }
}

interface ControlRows {
  readonly items: readonly ListItem<number>[]
  readonly chosen: number | undefined
  readonly choose: ChooseRow
}

/** List of the values that a cell or a form control offers. */
export function DropdownList() {
  const services = useServices()
  const { notifications, device, translation } = services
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
    // If the user touches another cell, the list closes. Otherwise that cell would get the chosen value.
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
      label={translation.t('ContextMenu.menuChooseFromList')}
    >
      <div className="page-content dropdown-list">
        {rows ? (
          <LongList
            items={rows.items}
            current={rows.chosen ?? -1}
            onChoose={index => {
              closeModal()
              rows.choose(index)
            }}
          />
        ) : (
          <LongList items={items} onChoose={value => onChangeItemList(services, value, closeModal)} />
        )}
      </div>
    </Panel>
  )
}

/**
 * Enters the chosen value into the cell. The list closes first, because a question about the value appears over the
 * sheet.
 */
export function onChangeItemList(
  services: Pick<ApplicationServices, 'editorApi'>,
  value: string,
  closeModal: () => void,
): void {
  closeModal()
  spreadsheetOf(services)?.zyl_insertInCell(value, c_oZylPopUpSelectorType.None, false)
}
