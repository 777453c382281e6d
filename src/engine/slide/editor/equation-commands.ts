/*
 * Connects the shared equation commands to slides by telling them which text is edited and how to
 * change it. A new equation outside any text first gets a text box, and the whole change runs as
 * one action.
 */
import { runTextCommand } from '../../common/drawing/control/text/text-commands'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { registerEquationCommands, type EquationCommands } from '../../common/editor/equation-commands'
import { runAction } from '../model/actions'
import { addTextBox, placeTextBox } from '../model/commands/new-shapes'
import { SlideAction } from '../model/slide-dfh'
import { PresentationEditor } from './presentation-editor'

registerEquationCommands(PresentationEditor, {
  textOf: ({ drawings }) => drawings && getTextTargetContent(drawings),

  change(editor, step, isNew = false) {
    const { presentation } = editor
    runAction(presentation, SlideAction.InsertText, () => {
      // Decided before a box is added, since afterwards there may be a text target either way.
      const isInText = editor.drawings !== undefined && getTextTargetContent(editor.drawings) !== undefined
      const box = isNew && !isInText ? addTextBox(presentation) : undefined
      // Read only now, because adding the box can change which drawings and text are active.
      const { drawings } = editor
      if (drawings && getTextTargetContent(drawings))
        runTextCommand(drawings, step, { description: SlideAction.InsertText })
      // Placed last, when the box already holds the equation.
      if (box && presentation.currentPage) placeTextBox(presentation.currentPage, box)
    })
  },
})

declare module './presentation-editor' {
  interface PresentationEditor extends EquationCommands {}
}
