import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { EditorApi } from './contracts'

/** Holds the frame's command object from the moment of "engineCreated" on. */
export class EditorHolder<Editor extends EditorBase> implements EditorApi<Editor> {
  private editor: Editor | undefined

  get(): Editor | undefined {
    return this.editor
  }

  set(editor: Editor): void {
    this.editor = editor
  }
}
