import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { applyTransitionToAll, setTransition, type TransitionFields } from '../model/commands/transition'
import type { CZylSlideTransition } from '../model/slide-transition'
import { PresentationEditor } from './presentation-editor'

const queries = {
  /** Returns the transition of the current slide, or undefined if there is no slide. */
  zyl_getSlideTransition(editor: PresentationEditor): Readonly<CZylSlideTransition> | undefined {
    return editor.presentation.currentSlide?.transition
  },
}

const commands = {
  /** Changes the transition of the selected slides. Fields that are left out keep their values. */
  zyl_setSlideTransition(editor: PresentationEditor, fields: TransitionFields): void {
    setTransition(editor.presentation, fields)
  },

  zyl_applyTransitionToAll(editor: PresentationEditor): void {
    applyTransitionToAll(editor.presentation)
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
