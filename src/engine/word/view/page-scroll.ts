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
  return selected && isInSight(page, selected.start) ? { ...selected.start, height: selected.height } : undefined
}

/**
 * Sets how much of the view's lower part is covered by a panel, in layout pixels. The selection is scrolled into the
 * rest of the view, unless it is higher than that and partly visible. The rest can also show the end of the document.
 */
export function coverView(page: WordEditorPage, height: number): void {
  const { view, editor } = page
  const covered = Math.max(height, 0)
  if (covered === view.coveredHeight) return
  view.coveredHeight = covered
  page.contentResized()
  const selected = covered > 0 ? findSelection(editor.document, view) : undefined
  if (selected && !selected.isPartSeen) page.scrollTo({ ...selected.start, height: selected.height })
}
