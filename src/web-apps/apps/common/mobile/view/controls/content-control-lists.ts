/** Functions that open the list, picture commands or date field of a touched content control. */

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
    /**
     * Triggered to show the entries of a content control, or those that a cell of a sheet offers. For a cell, `values`
     * are the contents that the entries stand for.
     */
    openDropdownList: [controlOrEntries: ListControl | readonly string[], values?: readonly string[]]
    openPdfDropdownList: [control: ListControl]
    openFormImageListPhone: [control: TouchedControl]
    openFormImageListTablet: [control: TouchedControl, x: number, y: number, areaHeight: number, listHeight: number]
  }
}

/** Commands for content controls, which are identified by their ids. */
export interface ContentControlCommands {
  zyl_selectControlItem(control: string, value: string): void
  zyl_setControlText(control: string, text: string): void
  /** Sets a date, such as "2026-12-24". An empty text removes it. */
  zyl_setControlDate(control: string, date: string): void
  /**
   * Inserts the picture at an address. Without an address, the user chooses a picture on the device, which is only
   * possible during a tap.
   */
  zyl_setControlPicture(control: string, address?: string): void
  zyl_removeControlPicture(control: string): void
  /** Removes the highlight from a picture form that the user has touched. */
  zyl_UncheckContentControlButtons(): void
}

const LIST_HEIGHT = 260
/** Time for which a touched form is highlighted, in ms. */
const TOUCH_TIME = 500

/** Opens the list, the picture commands or the date field of a control that the user has touched. */
export function showControlActions(services: ApplicationServices, actions: ControlActions, x: number, y: number): void {
  if (actions.type === 'list') showListActions(services, actions.obj, x, y)
  else if (actions.type === 'picture') showImageActions(services, actions.obj, x, y)
  // The editing area takes the focus at the end of the tap, so the field must wait for that.
  else setTimeout(() => showDateField(services, actions.obj, x, y))
}

/** Opens the device's own dialog for dates. This is only possible shortly after the user's tap. */
function showDateField({ editorApi }: ApplicationServices, { id, day }: DateControl, x: number, y: number): void {
  const area = editingArea()
  if (!area) return
  const field = document.createElement('input')
  Object.assign(field, { type: 'date', value: day })
  // The field is invisible, because only the device's dialog should be seen.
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
    // The field stays on the page and can be touched.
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
  // Forms of PDF documents have their own lists.
  const isCorePDF = stores.storeDocumentInfo.dataDoc?.fileType === 'pdf'
  notifications.trigger(isCorePDF ? 'openPdfDropdownList' : 'openDropdownList', control)
}
