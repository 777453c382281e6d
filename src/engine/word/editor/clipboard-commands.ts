/** Copying, cutting and pasting in text documents. */
import { ClipboardDataType, type CopyCollector } from '../../common/clipboard/clipboard-kinds'
import { copiedPicture, copiedPictureAddresses, pictureLength } from '../../common/clipboard/drawing-html'
import { isOnlyDrawings } from '../../common/clipboard/paste-processor'
import { blocksToHtml } from '../../common/clipboard/blocks-to-html'
import { textOfFragment } from '../../common/clipboard/plain-text'
import { clipboardOf, copyButtons, pasteButtons, textPasting } from '../../common/editor/clipboard/clipboards'
import { longestClip } from '../../common/editor/clipboard/native-clipboard'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { ActionFlag, request, runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { canCopyCut } from '../document/document-selection'
import { getDocumentSelection, setDocumentSelection } from '../document/document-states'
import { hasSelection } from '../document/selected-texts'
import { graphicOf } from '../drawings/drawing-holders'
import { copySelection, numbersOfCopies, payloadOfSelection } from './copied-selection'
import { removeFromMenu } from './remove-from-menu'
import { WordEditor } from './word-editor'

const { Text, Html, Internal, Image } = ClipboardDataType

/**
 * What a host gets when it writes the clipboard itself: the internal payload as `data`, the plain
 * text, and the picture addresses.
 */
interface NativeCopyData {
  readonly data: string
  readonly text: string
  /** Picture addresses by drawing index. Undefined for drawings without a picture. */
  readonly images: readonly (string | undefined)[]
}

const unrestricted = {
  canCopy(editor: WordEditor): boolean {
    const { document } = editor
    return canCopyCut(document)
  },

  // `kinds` is a set of flags, and a format is built only if its flag is set. An empty selection
  // puts nothing into the collector.
  fillCopyData(editor: WordEditor, collector: CopyCollector, kinds: number): void {
    const { document } = editor
    const fragment = copySelection(document)
    if (fragment.isEmpty) return
    const text = textOfFragment(fragment)
    if (kinds & Text) collector.setData(Text, text)
    const isOnPhone = clipboardOf(editor).handlesKeys
    // The clipboard of phones can't hold the HTML of longer texts.
    if (kinds & (Html | Image) && !(isOnPhone && text.length > longestClip)) {
      const content = fragment.elements.map(({ element }) => element)
      // The limit for pictures depends on how many drawings are copied. It applies only where the
      // phone's clipboard is in use, and elsewhere the length stays undefined.
      const longestPicture = isOnPhone ? pictureLength(fragment.drawings.length) : undefined
      const html = blocksToHtml(content, { longestPicture, numbers: numbersOfCopies(document, fragment) })
      if (kinds & Html) collector.setData(Html, html)
      // The picture is taken from the finished HTML, so the HTML is built even if only `Image` is
      // asked for. As soon as there is other content beside the drawings, no picture is offered.
      const picture = kinds & Image && isOnlyDrawings(content) ? copiedPicture(html) : undefined
      if (picture) collector.setData(Image, picture)
    }
    // This stands outside the length check above, so a long text on a phone loses its HTML but
    // keeps the internal payload.
    if (kinds & Internal) collector.setData(Internal, payloadOfSelection(document, fragment))
  },

  /**
   * Returns the copied content for hosts that copy by themselves. False if there is nothing to copy or copying isn't
   * allowed.
   */
  getNativeCopyData(editor: WordEditor): NativeCopyData | false {
    const { document, isCopyingAllowed } = editor
    // If copying isn't allowed, the selection isn't even copied, and the result is the same
    // `false` as for an empty one.
    const fragment = isCopyingAllowed ? copySelection(document) : undefined
    if (!fragment || fragment.isEmpty) return false
    // Holders without a graphic are dropped here, so the indexes of `images` count only the
    // drawings that have one.
    const drawings = fragment.drawings.flatMap(holder => graphicOf(holder) ?? [])
    return {
      data: payloadOfSelection(document, fragment),
      text: textOfFragment(fragment),
      images: copiedPictureAddresses(drawings),
    }
  },

  /** Loads the code for pasting ahead, so that the first paste takes no longer than the next ones. */
  loadPasteCode: (_editor: WordEditor) => import('./paste-content'),

  // Text that is still being composed is accepted first, so that the command works on a document
  // that includes it.
  prepareClipboardCommand(editor: WordEditor): void {
    editor.input.acceptComposed()
  },

  /** Remembers the selection and returns a function that restores it, unless the document has changed since. */
  holdSelection(editor: WordEditor): () => void {
    const { document, history } = editor
    const selection = getDocumentSelection(document)
    // The state is read now and compared when the returned function runs. Neither an edit in
    // between nor another document in the editor may get the old selection, as its positions
    // belong to the earlier content.
    const { currentState } = history
    return () => {
      if (editor.document !== document || history.currentState !== currentState) return
      setDocumentSelection(document, selection)
      request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
    }
  },
}

const clipboardEdits = {
  // Does only the removing half of a cut, so the content has to be on the clipboard before.
  // Without a selection it starts no action.
  completeCut(editor: WordEditor): void {
    const { document } = editor
    if (!hasSelection(document)) return
    runAction(document, DocumentAction.Remove, () => removeFromMenu(document, 'backwards'))
  },
}

// Copying and holding the selection need no permission, while the groups that change the text are
// registered for 'edit'. The interface below has to match: groups with a permission are typed with
// `RestrictedCommandMethods`.
registerCommands(WordEditor, 'none', unrestricted)
registerCommands(WordEditor, 'none', copyButtons)
registerCommands(WordEditor, 'edit', clipboardEdits)
registerCommands(WordEditor, 'edit', pasteButtons)
registerCommands(WordEditor, 'edit', textPasting)
declare module './word-editor' {
  interface WordEditor
    extends
      CommandMethods<typeof unrestricted>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof clipboardEdits>,
      RestrictedCommandMethods<typeof pasteButtons>,
      RestrictedCommandMethods<typeof textPasting> {}
}
