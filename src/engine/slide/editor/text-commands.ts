/*
 * Gives the presentation editor its commands for selecting, reading, typing, formatting and
 * removing text. The commands take the editor first and leave the work to the shared text
 * functions or to those of the slide model. Edited text is reached through the controller of the
 * current drawings, which may be missing. Loading the module registers two tables, one that needs
 * no right and one that needs the right to edit, and adds the matching methods to the type of the
 * editor.
 */
import { runTextCommand } from '../../common/drawing/control/text/text-commands'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { clearPlaceholderListStyle } from '../../common/drawing/shape-text/placeholder-list-style'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { type DrawnTextCommands, registerDrawnTextCommands } from '../../common/editor/drawn-text-commands'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { isSelectionEmpty } from '../../word/blocks/container-selection'
import { addToParagraph, typeTextIn } from '../../word/blocks/container-typing'
import { removeSelectedText } from '../../word/blocks/enter-and-delete'
import { clearFormatting } from '../../word/blocks/format-commands'
import { getSelectedText } from '../../word/blocks/text-queries'
import type { InsertTextOptions } from '../../word/document/insert-text'
import { spacedText } from '../../word/text/cursor/smart-spacing'
import { typingPlace } from '../../word/text/cursor/text-walk'
import { CTextPrItem } from '../../word/text/run/text-pr-item'
import { prepareTyping, removeSelection, typeText } from '../model/commands/text-input'
import { selectAll } from '../model/commands/selection'
import { SlideAction } from '../model/slide-dfh'
import { PresentationEditor } from './presentation-editor'

const unrestricted = {
  /** Selects all text of the edited drawing, or else all drawings. In the list of slides, it selects all slides. */
  zyl_selectAll(editor: PresentationEditor): void {
    selectAll(editor.presentation)
    editor.page?.focusedTouch?.showNextMenu()
  },

  /** Returns the selected text, or "" if it is not within one paragraph. */
  zyl_getSelectedText(editor: PresentationEditor): string {
    // Without current drawings or edited text, this stays empty and the result falls through to
    // "".
    const { currentDrawings } = editor.presentation
    const text = currentDrawings && getTextTargetContent(currentDrawings.controller)
    return (text && getSelectedText(text, { isOneParagraph: true })) ?? ''
  },
}

const commands = {
  zyl_clearFormatting(editor: PresentationEditor): void {
    editor.formatTexts(text => clearFormatting(text), { special: clearPlaceholderListStyle })
  },

  /**
   * Types text at the cursor. If nothing is selected and the title of the slide is empty, the text becomes the title.
   * Returns whether the text was entered.
   */
  zyl_enterText(editor: PresentationEditor, text: string | readonly number[]): boolean {
    return typeText(editor.presentation, text)
  },

  zyl_insertText(editor: PresentationEditor, text: string, options: InsertTextOptions = {}): boolean {
    const { presentation } = editor
    const { hasSmartSpacing = false, props } = options
    // currentDrawings is read only after prepareTyping has run, so the text goes to the controller
    // that is current by then. If either is missing, nothing is inserted and the result is false.
    if (!prepareTyping(presentation) || !presentation.currentDrawings) return false
    const insert = (into: Parameters<typeof typeTextIn>[0]): void => {
      // The selection is removed first, so that the place for smart spacing is taken where the
      // text will really go.
      removeSelectedText(into)
      const paragraph = getCurrentParagraph(into)
      const place = paragraph && typingPlace(paragraph)
      // The formatting goes in before the text, because it is meant for what is typed after it.
      if (props) addToParagraph(into, new CTextPrItem(props))
      // Without a paragraph or a place in it, the text is typed as it is, even if smart spacing
      // was asked for.
      typeTextIn(into, hasSmartSpacing && place ? spacedText(text, place) : text)
    }
    return runTextCommand(presentation.currentDrawings.controller, insert, { description: SlideAction.InsertText })
  },

  /** Removes the selected text, drawings or slides. Nothing happens without a selection. */
  zyl_removeSelected(editor: PresentationEditor): void {
    const { currentDrawings, focus } = editor.presentation
    const text = currentDrawings && getTextTargetContent(currentDrawings.controller)
    // A mere cursor in a text is the one case that is left out here. With the focus on the list of
    // slides, an edited text doesn't matter, and without edited text, removeSelection decides what
    // there is to remove.
    if (focus === 'thumbnails' || !text || !isSelectionEmpty(text)) removeSelection(editor.presentation)
  },
}

registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'edit', commands)
registerDrawnTextCommands(PresentationEditor)
/**
 * The types are derived from the same tables that are registered above, so a command added to a
 * table needs no declaration of its own.
 */
declare module './presentation-editor' {
  interface PresentationEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands>, DrawnTextCommands {}
}
