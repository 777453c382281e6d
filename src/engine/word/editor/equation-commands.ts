import { registerEquationCommands, type EquationCommands } from '../../common/editor/equation-commands'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { currentText } from '../document/position-types'
import { WordEditor } from './word-editor'

registerEquationCommands(WordEditor, {
  textOf: ({ document }) => currentText(document),
  change({ document }, step) {
    runAction(document, DocumentAction.Equations, () => step(currentText(document)))
  },
})

declare module './word-editor' {
  interface WordEditor extends EquationCommands {}
}
