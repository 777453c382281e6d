import { useHistory } from '../../common/base/history/history'
import type { HeldDocument } from '../../common/editor/document-io/shown-version'
import { ActionFlag, request } from '../document/actions'
import { c_oZylDisplayModeInReview } from '../document/review/display-modes'
import { setDisplayModeInReview } from '../document/review/review-display'
import { registerFieldDocument } from '../text/fields/field-document'
import { WordEditor } from './word-editor'

type DocumentParts = Pick<WordEditor, 'document' | 'history'>

/** Makes a document and its undo history the current ones of the editor. */
function put(editor: WordEditor, parts: DocumentParts): void {
  Object.assign(editor, parts)
  registerFieldDocument(parts.document)
  useHistory(parts.history)
  parts.document.updateTracking()
}

WordEditor.prototype.holdDocument = function (this: WordEditor): HeldDocument {
  return hold(this)
}

function hold(editor: WordEditor): HeldDocument {
  const { document, history, pointer, search, input } = editor
  const { isReviewPreview, reviewMode, viewPort } = document
  const restorePlace = editor.page?.holdPlace()
  // Ends a review preview, because the document may have to be saved while it isn't shown.
  setDisplayModeInReview(document, c_oZylDisplayModeInReview.Edit, { tellsScreens: false })
  return {
    history,
    use(step) {
      const shown: DocumentParts = { document: editor.document, history: editor.history }
      put(editor, { document, history })
      try {
        return step()
      } finally {
        put(editor, shown)
      }
    },
    restore() {
      editor.search.end()
      put(editor, { document, history })
      Object.assign(editor, { pointer, search, input })
      document.viewPort = viewPort
      document.onLookChanged()
      // Changes that were visible stay visible, even if the mode is a preview.
      if (isReviewPreview) setDisplayModeInReview(document, reviewMode, { tellsScreens: false })
      else document.reviewMode = reviewMode
      request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
      restorePlace?.()
    },
  }
}
