import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { objectRegistry } from '../../common/base/object-registry'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { DrawingAction } from '../../common/drawing/control/commands/drawing-actions'
import { removeSelectedDrawings as removeSelectedMembers } from '../../common/drawing/control/commands/remove-drawings'
import { clearSelection } from '../../common/drawing/control/selection/selection'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { isControlDeletable } from '../controls/control-locks'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { showPlaceholder } from '../controls/placeholder'
import { unwrapControl } from '../controls/unwrap-control'
import { runAction } from '../document/actions'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import { removeItem } from '../text/containers/item-rows'
import { removeFromParagraph } from '../text/floating/drawing-moves'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { withoutEmptiedComments } from '../text/marks/comment-range'
import { holderOf } from './drawing-holders'
import { goBeside } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when a signature line has been removed or marked as removed. */
    zyl_onRemoveSignature: [id: string | undefined]
  }
}

/**
 * Removes the control whose placeholder picture is selected, unless a key was pressed. Returns false if no such picture
 * is selected.
 */
export function removeEmptyPicture(manager: WordDrawingsManager): boolean {
  const { document, selectedDrawings } = manager
  const control = controlsAround(holderOf(selectedDrawings[0])?.run).find(candidate => candidate.isPlaceholder())
  if (control && document.isEditingControls && isControlDeletable(control.settings)) {
    goBeside(manager)
    removeItem(control)
  }
  return control !== undefined
}

/**
 * Removes the selected drawings from the text, or the selected members from their group. While changes are tracked,
 * drawings stay and are marked as removed. Part of the caller's undo step.
 */
export function removeSelectedDrawings(manager: WordDrawingsManager): void {
  if (manager.activeGroup || manager.activeChart) {
    removeSelectedMembers(manager)
    return
  }
  const drawings = [...manager.selectedDrawings]
  goBeside(manager)
  removeDrawings(manager, drawings)
}

/**
 * Removes the content control of a removed picture. While forms are being filled in, the control shows its placeholder
 * instead.
 */
function leavePictureControl({ document }: WordDrawingsManager, control: CInlineContentControl): void {
  if (document.isFillingForms) showPlaceholder(control)
  else unwrapControl(control)
}

/** Removes drawings from their text. Part of the caller's undo step. */
export function removeDrawings(manager: WordDrawingsManager, drawings: readonly GraphicObjectBase[]): void {
  if (drawings.some(drawing => manager.selectedDrawings.includes(drawing))) clearSelection(manager)
  const paragraphs = new Set(drawings.flatMap(drawing => holderOf(drawing)?.paragraph ?? []))
  withoutEmptiedComments([...paragraphs], () => {
    for (const drawing of drawings) {
      const holder = holderOf(drawing)
      if (!holder) continue
      const [control] = controlsAround(holder.run)
      removeFromParagraph(holder)
      if (control?.settings.isPicture && control.isEmpty()) leavePictureControl(manager, control)
      if (!holder.run) drawingFields.deleted.set(drawing, true)
      const { signatureLine } = drawing.props
      if (signatureLine) manager.document.editor?.raise('zyl_onRemoveSignature', signatureLine.id)
    }
  })
}

/**
 * Removes drawings by their ids and keeps the cursor and selection. The id of a group member removes the whole group.
 * Does nothing if the first id is not that of a drawing.
 */
export function deleteDrawingsById(manager: WordDrawingsManager, ids: readonly string[]): void {
  const { document } = manager
  const found = ids.map(id => objectRegistry.get(id))
  if (!(found[0] instanceof GraphicObjectBase)) return
  const drawings = new Set(found.filter(object => object instanceof GraphicObjectBase).map(outermostOf))
  const state = saveDocumentState(document)
  const elements = [...drawings].map(drawing => holderOf(drawing)?.paragraph).filter(isParagraph)
  const parts = { elements, kind: LockCheckKind.CheckRemove }
  runAction(document, DrawingAction.Remove, () => removeDrawings(manager, [...drawings]), parts)
  loadDocumentState(document, state)
  state.release()
}
