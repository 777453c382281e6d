/** Lists that a content control of the document offers: pictures, or entries to choose from. */

import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

declare module '../../../common/mobile/services/contracts' {
  interface NotificationArguments {
    openDropdownList: [control: unknown]
    openPdfDropdownList: [control: unknown]
    openFormImageListPhone: [control: unknown]
    openFormImageListTablet: [control: unknown, x: number, y: number, areaHeight: number, listHeight: number]
  }
}

/** The engine draws the buttons of a touched control as pressed until it is told otherwise. */
interface ControlButtons {
  zyl_UncheckContentControlButtons(): void
}

const LIST_HEIGHT = 260
const UNCHECK_DELAY_MS = 500

export function showImageActions(
  services: ApplicationServices,
  editor: EditorBase & ControlButtons,
  control: unknown,
  x: number,
  y: number,
): void {
  const { device, notifications } = services
  if (device.isPhone) {
    notifications.trigger('openFormImageListPhone', control)
  } else {
    const areaHeight = document.getElementById('editor_sdk')?.offsetHeight ?? 0
    const top = Math.min(y, areaHeight)
    placeTarget('dropdown-image-list-target', x, top)
    notifications.trigger('openFormImageListTablet', control, x, top, areaHeight, LIST_HEIGHT)
  }
  setTimeout(() => editor.zyl_UncheckContentControlButtons(), UNCHECK_DELAY_MS)
}

/** `isCorePDF` tells a form of a PDF document from a control of a text document. */
export function showListActions(
  { device, notifications }: ApplicationServices,
  control: unknown,
  { x, y, isCorePDF = false }: { readonly x: number; readonly y: number; readonly isCorePDF?: boolean },
): void {
  if (device.isTablet) placeTarget('dropdown-list-target', x, y)
  notifications.trigger(isCorePDF ? 'openPdfDropdownList' : 'openDropdownList', control)
}

/** On a tablet the list points at an invisible element in the editing area. */
function placeTarget(id: string, x: number, y: number): void {
  let target = document.getElementById(id)
  if (!target) {
    target = document.createElement('div')
    target.id = id
    target.style.position = 'absolute'
    document.getElementById('editor_sdk')?.append(target)
  }
  target.style.left = `${x}px`
  target.style.top = `${y}px`
}
