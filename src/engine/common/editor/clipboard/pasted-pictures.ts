import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../base/constants/async-actions'
import type { HtmlNode } from '../../clipboard/html/html-node'
import { hasPicturesElsewhere, loadHtmlPictures, type PictureIds } from '../../clipboard/html/html-pictures'
import type { DocumentEditor } from '../document-io/document-editor'

const fetching = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Upload] as const

/** The pictures of pasted HTML. While some are fetched, the user sees it. */
export async function loadPastedPictures(editor: DocumentEditor, html: HtmlNode): Promise<PictureIds> {
  if (!hasPicturesElsewhere(html)) return loadHtmlPictures(html)
  editor.raise('zyl_onStartAction', ...fetching)
  try {
    return await loadHtmlPictures(html)
  } finally {
    editor.raise('zyl_onEndAction', ...fetching)
  }
}
