import type { GraphicObjectsController } from '../drawing/control/controller'
import { canMergeShapes, mergeShapes, type MergeOperation } from '../drawing/control/merge-shapes'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** Shapes that become one, or cut pieces out of each other. */
export interface MergeCommands {
  /** Whether what is selected can be merged: at all, or in this way. */
  zyl_canMergeShapes(operation?: MergeOperation): boolean
  /** False when nothing has changed: the shapes can't be merged, or nothing would be left of them. */
  zyl_mergeShapes(operation: MergeOperation): Promise<boolean>
}

/** `find` answers the drawings of the open document, `merge` puts the new shapes there. */
export function registerMergeCommands<Editor extends EditorBase, Drawings extends GraphicObjectsController>(
  editorClass: { readonly prototype: Editor },
  find: (editor: Editor) => Drawings | undefined,
  merge: (drawings: Drawings, operation: unknown) => Promise<boolean> = mergeShapes,
): void {
  registerCommands(editorClass, 'none', {
    zyl_canMergeShapes(editor: Editor, operation?: unknown): boolean {
      const drawings = find(editor)
      return drawings !== undefined && canMergeShapes(drawings, operation)
    },
  })
  registerCommands(editorClass, 'edit', {
    async zyl_mergeShapes(editor: Editor, operation: unknown): Promise<boolean> {
      const drawings = find(editor)
      return drawings !== undefined && (await merge(drawings, operation))
    },
  })
}
