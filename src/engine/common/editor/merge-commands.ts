import type { GraphicObjectsController } from '../drawing/control/controller'
import { canMergeShapes, mergeShapes, type MergeOperation } from '../drawing/control/commands/merge-shapes'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** Commands that join shapes or cut pieces out of them. */
export interface MergeCommands {
  /** Whether the selected shapes can be merged by this operation, or by any if none is given. */
  zyl_canMergeShapes(operation?: MergeOperation): boolean
  /**
   * Merges the selected shapes. Returns false if nothing has changed, because they can't be merged or nothing would be
   * left of them.
   */
  zyl_mergeShapes(operation: MergeOperation): Promise<boolean>
}

/**
 * Adds the merge commands to an editor. `find` returns the drawings of the open document, and `merge` inserts the new
 * shapes there.
 */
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
