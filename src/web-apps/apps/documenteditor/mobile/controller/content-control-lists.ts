/** Lists that a content control of the document offers: pictures, or entries to choose from. */

import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { editingArea, placeAreaTarget } from '../../../common/mobile/utils/editing-area'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The user has touched a picture control; the point is in pixels of the editing area. */
    zyl_onShowImageActions: [control: unknown, x: number, y: number]
    /** The same for a control with entries to choose from. */
    zyl_onShowListActions: [control: unknown, x: number, y: number]
  }
}

declare module '../../../common/mobile/services/contracts' {
  interface NotificationArguments {
    /** Also for the entries that a cell of a sheet offers, with what they stand for. */
    openDropdownList: [controlOrEntries: unknown, values?: readonly string[]]
    openPdfDropdownList: [control: unknown]
    openFormImageListPhone: [control: unknown]
    openFormImageListTablet: [control: unknown, x: number, y: number, areaHeight: number, listHeight: number]
  }
}

/** Such an editor draws the buttons of a touched control as pressed until it is told otherwise. */
interface ControlButtons {
  zyl_UncheckContentControlButtons(): void
}

const hasControlButtons = (editor: object): editor is ControlButtons => 'zyl_UncheckContentControlButtons' in editor

const LIST_HEIGHT = 260
const UNCHECK_DELAY_MS = 500

export function showImageActions(services: ApplicationServices, control: unknown, x: number, y: number): void {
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
    if (editor && hasControlButtons(editor)) editor.zyl_UncheckContentControlButtons()
  }, UNCHECK_DELAY_MS)
}

export function showListActions(services: ApplicationServices, control: unknown, x: number, y: number): void {
  const { device, notifications, stores } = services
  if (device.isTablet) placeAreaTarget('dropdown-list-target', { x, y })
  // A form of a PDF document has lists of its own.
  const isCorePDF = stores.storeDocumentInfo.dataDoc?.fileType === 'pdf'
  notifications.trigger(isCorePDF ? 'openPdfDropdownList' : 'openDropdownList', control)
}
