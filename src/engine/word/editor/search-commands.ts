import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeTextBody } from '../../common/drawing/shape-text/shape-text-body'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { replaceFoundText, type FoundText } from '../blocks/replace-found-text'
import { replaceMisspelledWord } from '../blocks/replace-misspelled-word'
import { isClosedToTyping } from '../document/control-rights'
import { runAction, showSelectedText } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { selectBetween, textEntryOf } from '../document/field-edits'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import { currentText } from '../document/position-types'
import type { SearchRequest } from '../document/search/document-search'
import { readReplacementCodes } from '../document/search/replacement-codes'
import { drawingsOf } from '../drawings/drawings-manager'
import { fitShapesAround } from '../drawings/fit-to-text'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getMisspelledWordAt } from '../text/paragraph/spelling-pass'
import { cursorPlace, elementBehind } from '../text/cursor/text-walk'
import { ReviewType } from '../text/props/review-info'
import { WordEditor } from './word-editor'

const searchCommands = {
  /**
   * Selects the next or previous occurrence of a text. Returns the number of occurrences found so far.
   * `zyl_onSearchCountChanged` is raised when this number grows.
   */
  zyl_findText(editor: WordEditor, request: SearchRequest, forward = true): number {
    const { search, document } = editor
    const isNew = search.begin(request)
    if (search.selectNext(forward)) showSelectedText(document)
    if (isNew) editor.redrawPages()
    return search.count
  },

  zyl_endFindText(editor: WordEditor): void {
    editor.search.end()
    editor.redrawPages()
  },
}

/**
 * Returns the diagrams whose shapes contain the paragraphs. In text documents, only shapes in diagrams have a
 * `CShapeTextBody`.
 */
function diagramsWith(paragraphs: readonly CParagraph[]): ReadonlySet<GraphicObjectBase> {
  const shapes = paragraphs.flatMap(({ parent }) => {
    const owner = containerOf(parent)?.owner
    return owner instanceof CShapeTextBody && owner.shape instanceof Shape ? [owner.shape] : []
  })
  return new Set(shapes.map(outermostOf))
}

const replaceCommands = {
  /**
   * Replaces the selected occurrence and moves to the next one. If none is selected, it only moves. With `all`, every
   * occurrence is replaced in one undo step. `replacement` can contain codes such as `^t` for a tab. Returns the number of
   * replaced occurrences.
   */
  zyl_replaceText(editor: WordEditor, request: SearchRequest, replacement: string, all: boolean): number {
    const { search, document } = editor
    const text = readReplacementCodes(replacement)
    search.begin(request)
    const selected = all ? undefined : search.selected
    const found = all ? search.findAll() : selected ? [selected] : []
    const state = saveDocumentState(document, { keepsView: all })
    const open = found.filter(occurrence => isOpen(editor, occurrence))
    const [first] = open
    if (first) {
      // Selects the text to replace, so that the place of the cursor doesn't matter.
      selectBetween(document, first.start, first.end)
      const elements = open.flatMap(({ start }) => start.run.paragraph ?? [])
      const parts = editor.isLimitedToRanges ? undefined : { elements, kind: LockCheckKind.CheckElementContent }
      const description = all ? ActionDescription.ReplaceAll : DocumentAction.InsertText
      const replace = (): void => {
        const watched = Array.from(diagramsWith(elements), diagram => diagram.watchMembers?.())
        for (const occurrence of open) replaceFoundText(textEntryOf(document), occurrence, text)
        const manager = drawingsOf(document)
        if (manager) fitShapesAround(manager, elements)
        for (const end of watched) end?.()
      }
      if (!runAction(document, description, replace, parts)) open.length = 0
    }
    if (all) loadDocumentState(document, state)
    state.release()
    if (!all && search.selectNext(true)) showSelectedText(document)
    editor.raise('zyl_onSearchCountChanged', search.count)
    return open.length
  },

  /** Replaces the misspelled word at the cursor, which `zyl_onSpelling` has reported. */
  zyl_replaceMisspelledWord(editor: WordEditor, suggestion: string): void {
    const { document } = editor
    const paragraph = getCurrentParagraph(currentText(document))
    const place = paragraph && cursorPlace(paragraph)
    const word = place && getMisspelledWordAt(paragraph, place)
    if (!word) return
    runAction(document, DocumentAction.InsertText, () =>
      replaceMisspelledWord(textEntryOf(document), paragraph, word, suggestion),
    )
  },
}

/**
 * Whether a found text may be replaced. False if another user has locked its paragraph, if it is marked as removed, or
 * if it is in a control that doesn't allow typing. In a restricted document, the text is selected to find out whether
 * the user may edit it.
 */
function isOpen(editor: WordEditor, { start, end }: FoundText): boolean {
  if (elementBehind(start)?.run.reviewType === ReviewType.Removed || start.run.paragraph?.lock.isHeldByOther())
    return false
  if (isClosedToTyping(start)) return false
  if (!editor.isLimitedToRanges) return true
  selectBetween(editor.document, start, end)
  return editor.permits('edit')
}

registerCommands(WordEditor, 'none', searchCommands)
registerCommands(WordEditor, 'edit', replaceCommands)
declare module './word-editor' {
  interface WordEditor
    extends CommandMethods<typeof searchCommands>, RestrictedCommandMethods<typeof replaceCommands> {}
}
