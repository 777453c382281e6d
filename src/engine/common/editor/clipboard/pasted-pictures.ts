import type { HtmlNode } from '../../clipboard/html/html-node'
import { hasPicturesElsewhere, loadHtmlPictures, type PictureIds } from '../../clipboard/html/html-pictures'
import { whilePicturesCome } from '../../page/picture-upload'
import type { DocumentEditor } from '../document-io/document-editor'

/** Loads the pictures of pasted HTML. */
export function loadPastedPictures(editor: DocumentEditor, html: HtmlNode): Promise<PictureIds> {
  const load = (): Promise<PictureIds> => loadHtmlPictures(html)
  return hasPicturesElsewhere(html) ? whilePicturesCome(editor, load) : load()
}
