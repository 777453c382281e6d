import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { outermostOf } from '../../common/drawing/control/command-protocol'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { CShapeTextBody } from '../../common/drawing/shape-text/shape-text-body'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { replaceFoundText, type FoundText } from '../blocks/replace-found-text'
import { replaceMisspelledWord } from '../blocks/replace-misspelled-word'
import { isClosedToTyping } from '../document/control-rights'
import { ActionFlag, request, runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { selectBetween, textEntryOf } from '../document/field-edits'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import { currentText } from '../document/position-types'
import type { SearchRequest } from '../document/search/document-search'
import { getContentPos } from '../text/cursor/paragraph-selection'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getMisspelledWordAt } from '../text/paragraph/spelling-pass'
import { elementBehind, placeAt } from '../text/cursor/text-walk'
import { ReviewType } from '../text/props/review-info'
import { WordEditor } from './word-editor'

const searchCommands = {
  /**
   * Selects the next place with the text, or the one before. Answers how many are found; while that grows, it is told with
   * `zyl_onSearchCountChanged`.
   */
  zyl_findText(editor: WordEditor, wanted: SearchRequest, forward = true): number {
    const { search, document } = editor
    const isNew = search.begin(wanted)
    if (search.selectNext(forward)) request(document, ActionFlag.All)
    if (isNew) editor.redrawPages()
    return search.count
  },

  zyl_endFindText(editor: WordEditor): void {
    editor.search.end()
    editor.redrawPages()
  },
}

/** In documents, only the shapes of diagrams have their text like those of slides. */
function diagramsWith(paragraphs: readonly CParagraph[]): ReadonlySet<GraphicObjectBase> {
  const shapes = paragraphs.flatMap(({ parent }) => {
    const owner = containerOf(parent)?.owner
    return owner instanceof CShapeTextBody && owner.shape instanceof Shape ? [owner.shape] : []
  })
  return new Set(shapes.map(outermostOf))
}

const replaceCommands = {
  /**
   * Replaces what the last step of the search has selected, and goes on to the next place; where nothing is selected, it only
   * goes there. With `all`, everything is replaced in one step. Answers how many places were.
   */
  zyl_replaceText(editor: WordEditor, wanted: SearchRequest, text: string, all: boolean): number {
    const { search, document } = editor
    search.begin(wanted)
    const selected = all ? undefined : search.selected
    const found = all ? search.findAll() : selected ? [selected] : []
    const held = saveDocumentState(document, { keepsView: all })
    const open = found.filter(place => isOpen(editor, place))
    const [first] = open
    if (first) {
      // What the cursor stands in does not matter.
      selectBetween(document, first.start, first.end)
      const elements = open.flatMap(({ start }) => start.run.paragraph ?? [])
      const parts = editor.isLimitedToRanges ? undefined : { elements, kind: LockCheckKind.CheckElementContent }
      const description = all ? ActionDescription.ReplaceAll : DocumentAction.InsertText
      const replace = (): void => {
        const watched = Array.from(diagramsWith(elements), diagram => diagram.watchMembers?.())
        for (const place of open) replaceFoundText(textEntryOf(document), place, text)
        for (const end of watched) end?.()
      }
      if (!runAction(document, description, replace, parts)) open.length = 0
    }
    if (all) loadDocumentState(document, held)
    held.release()
    if (!all && search.selectNext(true)) request(document, ActionFlag.All)
    editor.raise('zyl_onSearchCountChanged', search.count)
    return open.length
  },

  /** The misspelled word at the cursor, of which `zyl_onSpelling` tells, becomes another one. */
  zyl_replaceMisspelledWord(editor: WordEditor, suggestion: string): void {
    const { document } = editor
    const paragraph = getCurrentParagraph(currentText(document))
    const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
    const word = place && getMisspelledWordAt(paragraph, place)
    if (!word) return
    runAction(document, DocumentAction.InsertText, () =>
      replaceMisspelledWord(textEntryOf(document), paragraph, word, suggestion),
    )
  },
}

/**
 * Somebody else can hold the paragraph, and the text can be marked as removed: it has been replaced already. Of a restricted
 * document, parts can be open to the user.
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
