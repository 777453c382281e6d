import { findSelection } from '../document/selection-display'
import type { WordEditorPage } from './word-editor-page'

export function isCaretInSight({ view }: WordEditorPage): boolean {
  if (!view.caretOnPage) return false
  const { x, y, height, page } = view.caretOnPage
  const from = view.toScreen({ x, y, page })
  const bottom = view.toScreen({ x, y: y + height, page }).y
  return from.x >= 0 && from.x <= view.size.width && bottom > 0 && from.y < view.openSize.height
}

/**
 * Sets how much of the view's lower part is covered by a panel, in layout pixels. The selection is scrolled into the
 * rest of the view, which can also show the end of the document.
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
