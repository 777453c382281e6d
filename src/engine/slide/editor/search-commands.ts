/*
 * Adds the commands for finding and replacing text and for correcting a misspelled word to the
 * presentation editor. The search object of the editor holds the request, the matches and the
 * selected match between calls, so finding and replacing continue from the same place. Changes to
 * text run as undo steps, and then the view is refreshed and scrolled to the next match.
 */
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { runTextCommand } from '../../common/drawing/control/text/text-commands'
import {
  getEditedText,
  getTextTargetContent,
  getTextTargetDrawing,
} from '../../common/drawing/control/text/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { drawSelectionInColumn, findFirstSelectionRect } from '../../word/blocks/container-drawing'
import { replaceFoundText } from '../../word/blocks/replace-found-text'
import { replaceMisspelledWord } from '../../word/blocks/replace-misspelled-word'
import { cursorPlace } from '../../word/text/cursor/text-walk'
import { getMisspelledWordAt } from '../../word/text/paragraph/spelling-pass'
import { refresh, runAction } from '../model/actions'
import { SlideAction } from '../model/slide-dfh'
import { getPresentationSelection, setPresentationSelection } from '../model/selection-states'
import { textEntryOf, type SlideSearchRequest } from '../model/slide-search'
import { PresentationEditor } from './presentation-editor'

function scrollToSelectedText({ drawings, presentation }: PresentationEditor): void {
  const text = drawings && getEditedText(drawings)
  // The selection is drawn into a target that is only asked for its first rectangle, so the place
  // comes from the same code that paints the selection. It stays undefined if no text is being
  // edited.
  const found =
    text &&
    findFirstSelectionRect(target => {
      for (const column of text.columns.keys()) drawSelectionInColumn(text, column, target)
    })
  if (found) presentation.currentSlide?.viewPort?.scrollTo({ ...found, page: 0 })
}

const unrestricted = {
  /** Selects the next match, or the previous one if `forward` is false. Returns the number of matches. */
  zyl_findText(editor: PresentationEditor, request: SlideSearchRequest, forward = true): number {
    const { search, presentation } = editor
    const isNew = search.begin(request)
    const isFound = search.selectNext(forward)
    refresh(presentation)
    if (isFound) scrollToSelectedText(editor)
    // Marks of matches change on all slides when `begin` reports a new search. Stepping through
    // the matches of the same one needs no such redraw.
    if (isNew) editor.redrawPages()
    return search.count
  },

  zyl_endFindText(editor: PresentationEditor): void {
    editor.search.end()
    editor.redrawPages()
  },
}

const commands = {
  /**
   * Replaces the selected match and selects the next one. If none is selected, it only selects the next one. With
   * `all`, all matches are replaced in one undo step. Returns the number of replaced matches.
   */
  zyl_replaceText(editor: PresentationEditor, request: SlideSearchRequest, text: string, all: boolean): number {
    const { search, presentation } = editor
    search.begin(request)
    // Has to be read before the texts change, because it is restored after replacing all.
    const selection = getPresentationSelection(presentation)
    // A single replacement needs a selected match. The first call after a new request may
    // therefore replace nothing, return 0 and just select a match, which the next call replaces.
    const mayReplace = search.count > 0 && (all || search.hasSelected)
    let replaced = 0
    if (mayReplace) {
      const description = all ? ActionDescription.ReplaceAll : SlideAction.InsertText
      runAction(presentation, description, () => {
        replaced = search.replace((entry, place) => replaceFoundText(entry, place, text), all)
      })
    }
    if (all) setPresentationSelection(presentation, selection)
    // Skipped with `all`, where it would move the selection that has just been restored.
    const isFound = !all && search.selectNext(true)
    refresh(presentation)
    if (isFound) scrollToSelectedText(editor)
    editor.raise('zyl_onSearchCountChanged', search.count)
    return replaced
  },

  /** Replaces the misspelled word at the cursor, which `zyl_onSpelling` has reported. */
  zyl_replaceMisspelledWord(editor: PresentationEditor, suggestion: string): void {
    const { drawings } = editor
    const drawing = drawings && getTextTargetDrawing(drawings)
    const text = drawings && getTextTargetContent(drawings)
    const paragraph = text && getCurrentParagraph(text)
    const place = paragraph && cursorPlace(paragraph)
    const word = place && getMisspelledWordAt(paragraph, place)
    // Each step above gives undefined if the one before it did, so this also covers an editor
    // without a page or a cursor that is in no text. The command then does nothing and adds no
    // undo step.
    if (!drawing || !word) return
    const replace = (): void => replaceMisspelledWord(textEntryOf(drawing), paragraph, word, suggestion)
    runTextCommand(drawings, replace, { description: SlideAction.InsertText })
  },
}

// Finding works without any restriction, while the replacing commands are registered as edits.
registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'edit', commands)
/**
 * Makes the registered commands known to the type checker as methods of the class. They exist at
 * run time only once this module has been imported.
 */
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands> {}
}
