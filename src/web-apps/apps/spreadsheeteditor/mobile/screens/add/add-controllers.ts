/** Commands of the panel for inserting. Each command closes the panel. */
import { c_oZylPopUpSelectorType } from '../../../../../../engine/common/base/constants/pop-up-selector'
import { c_oZylSelectionType } from '../../../../../../engine/common/base/constants/selection-type'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { showKeyboardForShape } from '../../../../common/mobile/view/drawings/insert-tabs'
import { spreadsheetOf } from '../../controller/spreadsheet'

/**
 * The commands need only these two services. `onAddComment` also asks for notifications, and
 * `hideAddComment` does without the panel.
 */
type Services = Pick<ApplicationServices, 'editorApi' | 'mainPanels'>

const close = ({ mainPanels }: Services) => mainPanels.closeOptions('add')

export function onInsertFunction(services: Services, name: string): void {
  const editor = spreadsheetOf(services)
  // `name` isn't the localized name, so it is translated before it goes into the cell. Without an
  // editor, the whole call is skipped, including its arguments.
  editor?.zyl_insertInCell(editor.zyl_getFormulaLocaleName(name), c_oZylPopUpSelectorType.Func, true)
  close(services)
  // The user types the arguments of the function next.
  editor?.textInput?.focusAsNeeded()
}

export function onShapeClick(services: Services, preset: string): void {
  spreadsheetOf(services)?.zyl_addShapeOnSheet(preset)
  close(services)
  // Passed as a function, so the text input is looked up when `showKeyboardForShape` calls it, not
  // here.
  showKeyboardForShape(preset, () => spreadsheetOf(services)?.textInput)
}

export function onInsertByFile(services: Services): void {
  // The result isn't awaited, so the panel closes without waiting for the image.
  void spreadsheetOf(services)?.zyl_addImage()
  close(services)
}

export function onInsertByUrl(services: Services, address: string): void {
  close(services)
  void spreadsheetOf(services)?.zyl_addImageDrawingObject([address])
}

export function onAddComment(services: Services & Pick<ApplicationServices, 'notifications'>): void {
  close(services)
  services.notifications.trigger('addcomment')
}

/** Whether the row for adding a comment is hidden, for example because the cell already has a comment. */
export function hideAddComment(services: Pick<Services, 'editorApi'>): boolean {
  const editor = spreadsheetOf(services)
  // A missing editor also hides the row, since `permits` then gives undefined.
  if (!editor?.permits('comment') || !editor.zyl_canAddComment()) return true
  const info = editor.zyl_getCellInfo()
  const isCells = info?.zyl_getSelectionType() === c_oZylSelectionType.RangeCells
  // Without `info`, `isCells` is false and the first test already returns true. An unlocked cell
  // with 0 comments shows the row; 1 comment or an undefined list hides it.
  return !isCells || info.zyl_getLocked() || info.zyl_getComments()?.length !== 0
}
