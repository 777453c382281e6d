import { createAtom } from 'mobx'
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import type { EngineEvents } from '../../../../../../engine/common/editor/event-registry'
import type { SelectionFormat } from '../../../../../../engine/word/editor/selection-format'
import type { TextEditor } from './text-editor'

const events = ['zyl_onCursorMove', 'zyl_onSelectionEnd', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const

/** What the engine says of the selection. It is asked only while some screen shows that. */
export class FollowedSelection<Editor extends EditorBase, Format> {
  private readonly ask: (editor: Editor) => Format | undefined
  private editor: Editor | undefined
  private known: Format | undefined
  private readonly atom = createAtom('selection')

  constructor(ask: (editor: Editor) => Format | undefined) {
    this.ask = ask
  }

  /** `further` are events with which the answer changes too. */
  connect(editor: Editor, ...further: readonly (keyof EngineEvents)[]): void {
    this.editor = editor
    const changed = () => {
      this.known = undefined
      this.atom.reportChanged()
    }
    for (const event of [...events, ...further]) editor.zyl_registerCallback(event, changed)
  }

  /** Undefined until there is a command object, and while it has no answer. */
  get format(): Format | undefined {
    this.atom.reportObserved()
    return (this.known ??= this.editor && this.ask(this.editor))
  }
}

/** What stands at the cursor. */
export const storeSelectionFormat = new FollowedSelection<TextEditor, SelectionFormat>(editor =>
  editor.zyl_getSelectionFormat(),
)
