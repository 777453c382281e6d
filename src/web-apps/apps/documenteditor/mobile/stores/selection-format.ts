import { createAtom } from 'mobx'
import type { SelectionFormat } from '../../../../../engine/word/editor/selection-format'
import type { WordEditor } from '../../../../../engine/word/editor/word-editor'

/** What stands at the cursor. The engine is asked only while some screen shows it. */
class SelectionFormatStore {
  private editor: WordEditor | undefined
  private known: SelectionFormat | undefined
  private readonly atom = createAtom('selection format')

  connect(editor: WordEditor): void {
    this.editor = editor
    const changed = () => {
      this.known = undefined
      this.atom.reportChanged()
    }
    for (const event of ['zyl_onCursorMove', 'zyl_onSelectionEnd', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const) {
      editor.zyl_registerCallback(event, changed)
    }
  }

  /** Undefined until there is a command object. */
  get format(): SelectionFormat | undefined {
    this.atom.reportObserved()
    return (this.known ??= this.editor?.zyl_getSelectionFormat())
  }
}

export const storeSelectionFormat = new SelectionFormatStore()
