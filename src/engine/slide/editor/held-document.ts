/*
 * Sets the presentation of an editor aside and brings it back, either for one callback or for
 * good. `hold` captures the parts when it is called, and `put` switches the editor, the theme
 * owner and the history in use together, so that they belong to the same presentation.
 */
import { useHistory } from '../../common/base/history/history'
import { registerThemeOwner } from '../../common/drawing/format/theme-refresh'
import type { HeldDocument } from '../../common/editor/document-io/shown-version'
import { refresh } from '../model/actions'
import { PresentationEditor } from './presentation-editor'

type PresentationParts = Pick<PresentationEditor, 'presentation' | 'history'>

function put(editor: PresentationEditor, parts: PresentationParts): void {
  Object.assign(editor, parts)
  registerThemeOwner(parts.presentation)
  useHistory(parts.history)
}

PresentationEditor.prototype.holdDocument = function (this: PresentationEditor): HeldDocument {
  return hold(this)
}

function hold(editor: PresentationEditor): HeldDocument {
  const { presentation, history, input, search, page } = editor
  const scroll = page?.scrollBesidePanel.positionWithoutPanel(page.slide.scroll)
  return {
    history,
    use(step) {
      // Read on each call, because the editor may show another presentation by now.
      const shown: PresentationParts = { presentation: editor.presentation, history: editor.history }
      put(editor, { presentation, history })
      try {
        return step()
      } finally {
        // Runs even if `step` throws. A promise from `step` isn't awaited, so its work must be
        // synchronous.
        put(editor, shown)
      }
    },
    restore() {
      editor.search.end()
      put(editor, { presentation, history })
      Object.assign(editor, { input, search })
      presentation.view = undefined
      page?.presentationOpened()
      if (scroll) page?.slide.scrollPage(scroll, { isPulled: true })
      refresh(presentation)
      editor.currentPageChanged()
    },
  }
}
