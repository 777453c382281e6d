import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { EditorApi } from './contracts'

/** Holder of the frame's command object, which is set at "engineCreated". */
export class EditorHolder<Editor extends EditorBase> implements EditorApi<Editor> {
  private editor: Editor | undefined

  get(): Editor | undefined {
    return this.editor
  }

  set(editor: Editor): void {
    this.editor = editor
  }
}
