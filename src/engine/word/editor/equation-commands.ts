/*
 * Connects the equation commands shared between editors to the word editor, and adds the command
 * that turns pictures of equations back into equations. The shared commands get two functions, one
 * to find the text with the cursor and one to change it. Changes run as a document action of the
 * kind Equations.
 */
import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { registerEquationCommands, type EquationCommands } from '../../common/editor/equation-commands'
import { runAction } from '../document/actions'
import { acceptsInsertion } from '../document/control-rights'
import { DocumentAction } from '../document/document-dfh'
import { currentText } from '../document/position-types'
import { allDrawings, holderOf } from '../drawings/drawing-holders'
import { goBeside } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { convertToEquation } from '../text/floating/drawing-moves'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { WordEditor } from './word-editor'

registerEquationCommands(WordEditor, {
  textOf: ({ document }) => currentText(document),
  change({ document }, step, isNew = false) {
    // Only new equations need a place that accepts insertion. Changes to existing ones go straight
    // to the action.
    if (isNew && !acceptsInsertion(document)) return
    runAction(document, DocumentAction.Equations, () => step(currentText(document)))
  },
})

const ofDrawings = {
  /**
   * Converts the selected picture of an equation back to the equation. With `all`, every such picture in the document
   * is converted.
   */
  zyl_restoreEquationDrawings(editor: WordEditor, all: boolean): void {
    const { document } = editor
    const manager = drawingsOf(document)
    if (!manager) return
    const selected = holderOf(manager.selectedDrawings[0])
    // Without a selected picture the list is empty, and pictures that carry no equation are
    // dropped, so no action starts for nothing.
    const drawings = (all ? allDrawings(document) : selected ? [selected] : []).filter(({ equation }) => equation)
    if (drawings.length === 0) return
    // Two pictures in one paragraph give one entry here. These paragraphs are what the action
    // checks for locks.
    const elements = [...new Set(drawings.map(({ paragraph }) => paragraph))].filter(isParagraph)
    const restore = (): void => {
      // The cursor leaves the selected drawing before that drawing is replaced.
      goBeside(manager)
      for (const drawing of drawings) convertToEquation(drawing, { selects: drawing === selected })
    }
    runAction(document, DocumentAction.Equations, restore, { elements, kind: LockCheckKind.CheckContent })
  },
}

registerCommands(WordEditor, 'edit', ofDrawings)

declare module './word-editor' {
  interface WordEditor extends EquationCommands, RestrictedCommandMethods<typeof ofDrawings> {}
}
