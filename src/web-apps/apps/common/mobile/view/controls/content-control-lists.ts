/** Lists that a content control of the document offers: pictures, or entries to choose from. */

import type {
  ControlActions,
  DateControl,
  ListControl,
  TouchedControl,
} from '../../../../../../engine/word/view/control-marks'
import type { ApplicationServices } from '../../services/application-services'
import { hasCommands } from '../../services/has-commands'
import { editingArea, placeAreaTarget } from '../../utils/editing-area'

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
  zyl_selectControlItem(control: string, value: string): void
  zyl_setControlText(control: string, text: string): void
  /** A day such as "2026-12-24"; an empty text takes it away. */
  zyl_setControlDate(control: string, date: string): void
  /** Puts the picture of an address there, or else one from the device: that is to be called inside the user's tap. */
  zyl_setControlPicture(control: string, address?: string): void
  zyl_removeControlPicture(control: string): void
  /** A form for a picture that was touched looks as before. */
  zyl_UncheckContentControlButtons(): void
}

const LIST_HEIGHT = 260
/** Milliseconds for which a touched form stands out. */
const TOUCH_TIME = 500

/** Opens what suits a control that the user has touched. */
export function showControlActions(services: ApplicationServices, actions: ControlActions, x: number, y: number): void {
  if (actions.type === 'list') showListActions(services, actions.obj, x, y)
  else if (actions.type === 'picture') showImageActions(services, actions.obj, x, y)
  // The editing area takes the focus at the end of the tap.
  else setTimeout(() => showDateField(services, actions.obj, x, y))
}

/** The device has its own field for dates. It opens only inside the user's tap. */
function showDateField({ editorApi }: ApplicationServices, { id, day }: DateControl, x: number, y: number): void {
  const area = editingArea()
  if (!area) return
  const field = document.createElement('input')
  Object.assign(field, { type: 'date', value: day })
  // Only the device's own dialog is seen.
  Object.assign(field.style, {
    position: 'absolute',
    left: `${x}px`,
    top: `${y}px`,
    width: '1px',
    height: '1px',
    opacity: 0,
  })
  field.addEventListener('change', () => {
    const editor = editorApi.get()
    if (hasCommands<ContentControlCommands>(editor, 'zyl_setControlDate')) editor.zyl_setControlDate(id, field.value)
  })
  field.addEventListener('blur', () => field.remove())
  area.append(field)
  field.focus({ preventScroll: true })
  try {
    field.showPicker()
  } catch {
    // The field stands there, and can be touched.
  }
}

function showImageActions(services: ApplicationServices, control: TouchedControl, x: number, y: number): void {
  const { device, editorApi, notifications } = services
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
    if (hasCommands<ContentControlCommands>(editor, 'zyl_UncheckContentControlButtons'))
      editor.zyl_UncheckContentControlButtons()
  }, TOUCH_TIME)
}

function showListActions(services: ApplicationServices, control: ListControl, x: number, y: number): void {
  const { device, notifications, stores } = services
  if (device.isTablet) placeAreaTarget('dropdown-list-target', { x, y })
  // A form of a PDF document has lists of its own.
  const isCorePDF = stores.storeDocumentInfo.dataDoc?.fileType === 'pdf'
  notifications.trigger(isCorePDF ? 'openPdfDropdownList' : 'openDropdownList', control)
}
