/** Lists that a content control of the document offers: pictures, or entries to choose from. */

import type { ApplicationServices } from '../../services/application-services'
import { hasCommands } from '../../services/has-commands'
import type { ListItem } from '../../ui/long-list'
import { editingArea, placeAreaTarget } from '../../utils/editing-area'

/** A content control as the engine tells of it. */
export interface TouchedControl {
  readonly id: string
}

export interface ListControl extends TouchedControl {
  readonly items: readonly ListItem<string>[]
  /** As it stands in the document; empty while a placeholder does. */
  readonly text: string
  /** It takes other texts, too. */
  readonly isComboBox: boolean
}

declare module '../../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The user has touched a picture control; the point is in pixels of the editing area. */
    zyl_onShowImageActions: [control: TouchedControl, x: number, y: number]
    /** The same for a control with entries to choose from. */
    zyl_onShowListActions: [control: ListControl, x: number, y: number]
  }
}

declare module '../../services/contracts' {
  interface NotificationArguments {
    /** Also for the entries that a cell of a sheet offers, with what they stand for. */
    openDropdownList: [controlOrEntries: ListControl | readonly string[], values?: readonly string[]]
    openPdfDropdownList: [control: ListControl]
    openFormImageListPhone: [control: TouchedControl]
    openFormImageListTablet: [control: TouchedControl, x: number, y: number, areaHeight: number, listHeight: number]
  }
}

/** Of editors with content controls, which they name by their ids. */
export interface ContentControlCommands {
  /** The buttons of a touched control are drawn as pressed until then. */
  zyl_UncheckContentControlButtons(): void
  zyl_selectControlItem(control: string, value: string): void
  zyl_setControlText(control: string, text: string): void
  /** Puts the picture of an address there, or else one from the device: that is to be called inside the user's tap. */
  zyl_setControlPicture(control: string, address?: string): void
  zyl_removeControlPicture(control: string): void
}

const LIST_HEIGHT = 260
const UNCHECK_DELAY_MS = 500

export function showImageActions(services: ApplicationServices, control: TouchedControl, x: number, y: number): void {
  const { device, notifications, editorApi } = services
  if (device.isPhone) {
    notifications.trigger('openFormImageListPhone', control)
  } else {
    const areaHeight = editingArea()?.offsetHeight ?? 0
    const top = Math.min(y, areaHeight)
    placeAreaTarget('dropdown-image-list-target', { x, y: top })
    notifications.trigger('openFormImageListTablet', control, x, top, areaHeight, LIST_HEIGHT)
  }
  setTimeout(() => {
    const editor = editorApi.get()
    if (hasCommands<ContentControlCommands>(editor, 'zyl_UncheckContentControlButtons')) {
      editor.zyl_UncheckContentControlButtons()
    }
  }, UNCHECK_DELAY_MS)
}

export function showListActions(services: ApplicationServices, control: ListControl, x: number, y: number): void {
  const { device, notifications, stores } = services
  if (device.isTablet) placeAreaTarget('dropdown-list-target', { x, y })
  // A form of a PDF document has lists of its own.
  const isCorePDF = stores.storeDocumentInfo.dataDoc?.fileType === 'pdf'
  notifications.trigger(isCorePDF ? 'openPdfDropdownList' : 'openDropdownList', control)
}
