import type { GraphicObjectsController } from '../drawing/control/controller'
import { endDrawingTool, hasInk, removeAllInk, startEraser, startPen } from '../drawing/control/commands/ink-tools'
import type { zyl_CStroke } from '../drawing/format/stroke-conversion'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** Commands for drawing by hand, which are the same in all editors. */
export interface InkCommands {
  /** Starts drawing with the finger, until `zyl_StopInkDrawer` is called. */
  zyl_StartDrawInk(stroke: zyl_CStroke): void
  zyl_StartInkEraser(): void
  /** Ends drawing and erasing. */
  zyl_StopInkDrawer(): void
  zyl_RemoveAllInks(): void
  zyl_HaveInks(): boolean
}

type FindDrawings<Editor> = (editor: Editor) => GraphicObjectsController | undefined

/**
 * Adds the ink commands to an editor. `find` returns the drawings of the open document. `prepare` does the same when a
 * tool is started, and first ends what the user was doing.
 */
export function registerInkCommands<Editor extends EditorBase>(
  editorClass: { readonly prototype: Editor },
  find: FindDrawings<Editor>,
  prepare = find,
): void {
  registerCommands(editorClass, 'none', {
    zyl_HaveInks(editor: Editor): boolean {
      const drawings = find(editor)
      return drawings !== undefined && hasInk(drawings)
    },

    zyl_StopInkDrawer(editor: Editor): void {
      const drawings = find(editor)
      if (drawings) endDrawingTool(drawings)
    },
  })
  registerCommands(editorClass, 'edit', {
    zyl_StartDrawInk(editor: Editor, stroke: zyl_CStroke): void {
      const drawings = prepare(editor)
      if (drawings) startPen(drawings, stroke)
    },

    zyl_StartInkEraser(editor: Editor): void {
      const drawings = prepare(editor)
      if (drawings) startEraser(drawings)
    },

    zyl_RemoveAllInks(editor: Editor): void {
      const drawings = find(editor)
      if (drawings) removeAllInk(drawings)
    },
  })
}
