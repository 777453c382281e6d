import { runSelectionCommand } from '../../../common/drawing/control/command-protocol'
import { refitGroup } from '../../../common/drawing/control/grouping'
import {
  clearSelection,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../../../common/drawing/control/selection'
import { OleType } from '../../../common/drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../../../common/drawing/objects/embedded-object'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'

type ObjectUpdate = Parameters<CEmbeddedObjectShape['update']>[0]

/** What the editor of an embedded object gives back. */
export interface OleObjectData extends Omit<ObjectUpdate, 'data'> {
  readonly data?: string
  /** The workbook that the object holds from now on. */
  readonly workbookBinary?: Uint8Array
}

/**
 * The first selected embedded object holds and shows something else. It stays the same drawing, so that its effects and links stay
 * too, and is selected alone.
 */
export function replaceOleObject(
  presentation: CPresentation,
  { data, workbookBinary, ...shown }: OleObjectData,
): boolean {
  const { controller } = presentation.currentDrawings ?? {}
  const object = controller && getSelectedDrawings(controller).find(drawing => drawing instanceof CEmbeddedObjectShape)
  if (!object) return false
  const replace = (): void => {
    // Equations hold no workbook.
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
