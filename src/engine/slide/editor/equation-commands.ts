import { runTextCommand } from '../../common/drawing/control/text-commands'
import { getTextTargetContent } from '../../common/drawing/control/text-target'
import { registerEquationCommands, type EquationCommands } from '../../common/editor/equation-commands'
import { runAction } from '../model/actions'
import { addTextBox } from '../model/commands/new-shapes'
import { SlideAction } from '../model/slide-dfh'
import { PresentationEditor } from './presentation-editor'

registerEquationCommands(PresentationEditor, {
  textOf: ({ drawings }) => drawings && getTextTargetContent(drawings),

  change(editor, step, isNew = false) {
    const { presentation } = editor
    runAction(presentation, SlideAction.InsertText, () => {
      if (isNew && !(editor.drawings && getTextTargetContent(editor.drawings))) addTextBox(presentation)
      const { drawings } = editor
      if (drawings && getTextTargetContent(drawings))
        runTextCommand(drawings, step, { description: SlideAction.InsertText })
    })
  },
})

declare module './presentation-editor' {
  interface PresentationEditor extends EquationCommands {}
}
