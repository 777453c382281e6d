import { removeFormulaPictures } from '../../clipboard/html/formula-pictures'
import type { HtmlNode } from '../../clipboard/html/html-node'
import { hasPicturesElsewhere, loadHtmlPictures, type PictureIds } from '../../clipboard/html/html-pictures'
import { whilePicturesCome } from '../../page/picture-upload'
import type { DocumentEditor } from '../document-io/document-editor'

/** HTML that is pasted with its pictures. */
export interface PastedHtml {
  readonly html: HtmlNode
  readonly pictures: PictureIds
  /** Text to paste if the HTML has no content. */
  readonly text: string | undefined
}

/** Loads the pictures of pasted HTML. Pictures of formulas are removed if the HTML also contains the formulas. */
export function loadPastedPictures(editor: DocumentEditor, html: HtmlNode): Promise<PictureIds> {
  removeFormulaPictures(html)
  const load = (): Promise<PictureIds> => loadHtmlPictures(html)
  return hasPicturesElsewhere(html) ? whilePicturesCome(editor, load) : load()
}
