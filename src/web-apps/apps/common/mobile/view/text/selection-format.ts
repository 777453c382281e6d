import { createAtom } from 'mobx'
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import type { EngineEvents } from '../../../../../../engine/common/editor/event-registry'
import type { SelectionFormat } from '../../../../../../engine/word/editor/selection-format'
import type { TextEditor } from './text-editor'

const events = ['zyl_onCursorMove', 'zyl_onSelectionEnd', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const

/** Properties of the selection, which come from the engine. They are only requested while a screen shows them. */
export class FollowedSelection<Editor extends EditorBase, Format> {
  private readonly ask: (editor: Editor) => Format | undefined
  private editor: Editor | undefined
  private known: Format | undefined
  private readonly atom = createAtom('selection')

  constructor(ask: (editor: Editor) => Format | undefined) {
    this.ask = ask
  }

  /** Starts following the selection. `further` are additional events that can change the properties. */
  connect(editor: Editor, ...further: readonly (keyof EngineEvents)[]): void {
    this.editor = editor
    const changed = () => {
      this.known = undefined
      this.atom.reportChanged()
    }
    for (const event of [...events, ...further]) editor.zyl_registerCallback(event, changed)
  }

  /** Properties of the selection, or undefined if there is no command object, or if it returns none. */
  get format(): Format | undefined {
    this.atom.reportObserved()
    return (this.known ??= this.editor && this.ask(this.editor))
  }
}

/** Format of the text at the cursor. */
export const storeSelectionFormat = new FollowedSelection<TextEditor, SelectionFormat>(editor =>
  editor.zyl_getSelectionFormat(),
)
