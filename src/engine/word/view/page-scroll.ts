import { isInSight } from '../../common/page/page-scroll'
import { hasSelection } from '../document/selected-texts'
import { findSelection } from '../document/selection-display'
import type { PageRect } from '../text/block-element'
import type { WordEditorPage } from './word-editor-page'

export function isCaretInSight(page: WordEditorPage): boolean {
  const { caretOnPage } = page.view
  return caretOnPage !== undefined && isInSight(page, caretOnPage)
}

/**
 * Returns the position of the selection, or of the caret while text is entered. Returns undefined if its start isn't
 * visible.
 */
export function findUsedPlace(page: WordEditorPage): PageRect | undefined {
  const { view, editor, textInput } = page
  if (!hasSelection(editor.document)) return textInput.hasFocus && isCaretInSight(page) ? view.caretOnPage : undefined
  const selected = findSelection(editor.document, view)
  return selected && isInSight(page, selected.start) ? selected.rect : undefined
}
