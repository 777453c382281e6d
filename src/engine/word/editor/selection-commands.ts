/** Commands that move the cursor or change the selection, and queries for them. */
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { getSelectedText } from '../blocks/text-queries'
import { ActionFlag, request, runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { goToPlace } from '../document/commands/cursor-commands'
import { DocumentOutline } from '../document/fields/document-outline'
import { selectAllOrForm } from '../document/form-filling'
import { hasSelection, selectedTexts } from '../document/selected-texts'
import { getStartPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { rulesAround } from '../text/typing/typing'
import { removeFromMenu } from './remove-from-menu'
import { WordEditor } from './word-editor'

/** Heading in the outline of a document. */
export interface OutlineEntry {
  /** Identifier for `zyl_goToHeading`. */
  readonly id: string
  readonly text: string
  /** Outline level, from 0. */
  readonly level: number
  /** Whether the cursor is in the heading or in the text below it. */
  readonly isCurrent: boolean
}

const selectionCommands = {
  zyl_selectAll(editor: WordEditor): void {
    const { document } = editor
    selectAllOrForm(document)
    request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
    editor.page?.touch?.showNextMenu()
  },

  /** Returns the selected text. Returns "" for a placeholder, or if the selection extends over several paragraphs. */
  zyl_getSelectedText(editor: WordEditor): string {
    const [text, ...others] = selectedTexts(editor.document)
    const paragraph = text && getCurrentParagraph(text)
    if (others.length > 0 || (paragraph && rulesAround(paragraph)?.isPlaceholder())) return ''
    return (text && getSelectedText(text, { isOneParagraph: true })) ?? ''
  },

  /** Returns the headings in the order of the text. */
  zyl_getOutline(editor: WordEditor): readonly OutlineEntry[] {
    const { document } = editor
    const headings = new DocumentOutline(document).outline
    const cursor = getCurrentParagraph(document)
    const cursorIndex = cursor ? document.fields.indexOf(cursor) : -1
    const current = headings.findLast(({ paragraph }) => document.fields.indexOf(paragraph) <= cursorIndex)
    return headings.map(heading => {
      const { paragraph, text, level } = heading
      return { id: paragraph.id, text, level, isCurrent: heading === current }
    })
  },

  /** Moves the cursor to the start of a heading. Does nothing if the heading has been removed. */
  zyl_goToHeading(editor: WordEditor, id: string): void {
    const { document } = editor
    const heading = document.paragraphs.find(paragraph => paragraph.id === id)
    const place = heading && placeAt(heading, getStartPos(heading))
    if (place) goToPlace(document, place)
  },
}

const removalCommands = {
  /** Removes the selection. Does nothing if there is none. */
  zyl_removeSelected(editor: WordEditor): void {
    const { document } = editor
    if (!hasSelection(document)) return
    runAction(document, DocumentAction.Remove, () => removeFromMenu(document, 'forwards'))
  },
}

registerCommands(WordEditor, 'none', selectionCommands)
registerCommands(WordEditor, 'edit', removalCommands)
declare module './word-editor' {
  interface WordEditor
    extends CommandMethods<typeof selectionCommands>, RestrictedCommandMethods<typeof removalCommands> {}
}
