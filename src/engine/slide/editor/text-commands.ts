import { runTextCommand } from '../../common/drawing/control/text-commands'
import { getTextTargetContent } from '../../common/drawing/control/text-target'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { clearPlaceholderListStyle } from '../../common/drawing/shape-text/placeholder-list-style'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { addToParagraph, enterText } from '../../word/blocks/container-typing'
import { removeSelectedText } from '../../word/blocks/enter-and-delete'
import { changeFontSize, clearFormatting } from '../../word/blocks/format-commands'
import { getSelectedText } from '../../word/blocks/text-queries'
import { requestFor, type TextProperty, type TextPropertyValue } from '../../word/blocks/text-properties'
import type { InsertTextOptions } from '../../word/document/insert-text'
import { spacedText } from '../../word/text/cursor/smart-spacing'
import { typingPlace } from '../../word/text/cursor/text-walk'
import type { RunPropsRequest } from '../../word/text/props/run-props'
import { CTextPrItem } from '../../word/text/run/text-pr-item'
import { prepareTyping, removeSelection, typeText } from '../model/commands/text-input'
import { selectAll } from '../model/commands/selection'
import { SlideAction } from '../model/slide-dfh'
import { PresentationEditor } from './presentation-editor'

/** On slides, colours of text are fills. */
function requestOnSlide(name: TextProperty, value: TextPropertyValue): RunPropsRequest {
  if (name !== 'color') return requestFor(name, value)
  return { Unifill: Array.isArray(value) ? solidFillFromRgb(value[0], value[1], value[2]) : null, Color: null }
}

const queries = {
  /** All text of the drawing that is edited, or else all drawings, or in their list all slides. */
  zyl_selectAll(editor: PresentationEditor): void {
    selectAll(editor.presentation)
  },

  /** As far as it stands in one paragraph; empty otherwise. */
  zyl_getSelectedText(editor: PresentationEditor): string {
    const { currentDrawings } = editor.presentation
    const text = currentDrawings && getTextTargetContent(currentDrawings.controller)
    return (text && getSelectedText(text, { isOneParagraph: true })) ?? ''
  },
}

const commands = {
  /** Of the selected text, of that at the cursor, or of all selected drawings. */
  zyl_setTextProperty(editor: PresentationEditor, name: TextProperty, value: TextPropertyValue): void {
    const request = requestOnSlide(name, value)
    editor.formatTexts(text => addToParagraph(text, new CTextPrItem(request)))
  },

  /** One step up or down. */
  zyl_changeFontSize(editor: PresentationEditor, increase: boolean): void {
    editor.formatTexts(text => changeFontSize(text, increase))
  },

  zyl_clearFormatting(editor: PresentationEditor): void {
    editor.formatTexts(text => clearFormatting(text), { special: clearPlaceholderListStyle })
  },

  /** Where nothing is selected, it becomes the title of the slide, if there is none yet. */
  zyl_enterText(editor: PresentationEditor, text: string | readonly number[]): boolean {
    return typeText(editor.presentation, text)
  },

  zyl_insertText(editor: PresentationEditor, text: string, options: InsertTextOptions = {}): boolean {
    const { presentation } = editor
    const { hasSmartSpacing = false, props } = options
    if (!prepareTyping(presentation) || !presentation.currentDrawings) return false
    const insert = (into: Parameters<typeof enterText>[0]): void => {
      removeSelectedText(into)
      const paragraph = getCurrentParagraph(into)
      const place = paragraph && typingPlace(paragraph)
      if (props) addToParagraph(into, new CTextPrItem(props))
      enterText(into, hasSmartSpacing && place ? spacedText(text, place) : text)
    }
    return runTextCommand(presentation.currentDrawings.controller, insert, { description: SlideAction.InsertText })
  },

  /** Nothing happens without a selection. */
  zyl_removeSelected(editor: PresentationEditor): void {
    const { currentDrawings, focus } = editor.presentation
    const text = currentDrawings && getTextTargetContent(currentDrawings.controller)
    if (focus === 'thumbnails' || !text || isSelectionUse(text)) removeSelection(editor.presentation)
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
