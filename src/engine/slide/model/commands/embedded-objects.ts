import { runSelectionCommand } from '../../../common/drawing/control/commands/command-protocol'
import { refitGroup } from '../../../common/drawing/control/commands/grouping'
import {
  clearSelection,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../../../common/drawing/control/selection/selection'
import { OleType } from '../../../common/drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../../../common/drawing/objects/embedded-object'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'

type ObjectUpdate = Parameters<CEmbeddedObjectShape['update']>[0]

/** Result of editing an embedded object. */
export interface OleObjectData extends Omit<ObjectUpdate, 'data'> {
  readonly data?: string
  /** The new workbook of the object. */
  readonly workbookBinary?: Uint8Array
}

/**
 * Replaces the content and picture of the first selected embedded object and selects it alone. It remains the same
 * drawing, so its effects and links are kept. Returns false if no such object is selected.
 */
export function replaceOleObject(
  presentation: CPresentation,
  { data, workbookBinary, ...shown }: OleObjectData,
): boolean {
  const { controller } = presentation.currentDrawings ?? {}
  const object = controller && getSelectedDrawings(controller).find(drawing => drawing instanceof CEmbeddedObjectShape)
  if (!object) return false
  const replace = (): void => {
    // Equations contain no workbook.
    const content = object.props.oleType === OleType.formula ? data : (workbookBinary ?? data)
    object.update({ ...shown, ...(content !== undefined && { data: content }) })
    const { activeGroup } = controller
    clearSelection(controller)
    if (activeGroup) {
      refitGroup(activeGroup)
      selectMember(controller, activeGroup, object, 0)
    } else selectDrawing(controller, object, 0)
  }
  return runSelectionCommand(controller, replace, { description: SlideAction.Drawings }) === true
}
