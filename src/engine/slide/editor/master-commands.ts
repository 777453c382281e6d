import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { refresh } from '../model/actions'
import { insertLayout, setMastersPreserve } from '../model/commands/layouts-and-masters'
import { setMasterView } from '../model/current-page'
import { PresentationEditor } from './presentation-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the user stops preserving masters that no slide uses. Call `answer` to say whether they may be
     * removed.
     */
    zyl_onRemoveUnpreserveMasters: [answer: (mayRemove: boolean) => void]
  }
}

const unrestricted = {
  /** Shows masters and their layouts for editing instead of slides, or the slides again. */
  zyl_setMasterView(editor: PresentationEditor, isOn: boolean): void {
    setMasterView(editor.presentation, isOn)
    refresh(editor.presentation)
  },
}

const commands = {
  zyl_addLayout(editor: PresentationEditor): void {
    insertLayout(editor.presentation)
  },

  /** Sets whether the selected masters are kept when no slide uses them any more. */
  zyl_setMastersPreserve(editor: PresentationEditor, isOn: boolean): void {
    setMastersPreserve(editor.presentation, isOn, answer => editor.raise('zyl_onRemoveUnpreserveMasters', answer))
  },
}

registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands> {}
}
