/** Copying, cutting and pasting in presentations. */
import { blocksToHtml } from '../../common/clipboard/blocks-to-html'
import { ClipboardDataType, CopiedData, type CopyCollector } from '../../common/clipboard/clipboard-kinds'
import { copiedPicture, copiedPictureAddresses, pictureLength } from '../../common/clipboard/drawing-html'
import { textOfFragment } from '../../common/clipboard/plain-text'
import { shapeTextPayload } from '../../common/clipboard/shape-text-payload'
import { slidesToHtml, tablesAndPicturesToHtml, textOfDrawings } from '../../common/clipboard/slide-html'
import { slidePayload } from '../../common/clipboard/slide-payload'
import { isSelectionEmpty } from '../../word/blocks/container-selection'
import { fromBackToFront, getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { clipboardOf, copyButtons, pasteButtons, textPasting } from '../../common/editor/clipboard/clipboards'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { refresh } from '../model/actions'
import { copySelection } from '../model/commands/copy-selection'
import { removeSelection } from '../model/commands/text-input'
import { getPresentationSelection, setPresentationSelection } from '../model/selection-states'
import { PresentationEditor } from './presentation-editor'

const { Text, Html, Internal, Image } = ClipboardDataType

interface NativeCopyData {
  readonly data: string
  readonly text: string
  /**
   * Address of the picture of each copied drawing, in the order of the drawings. Undefined for drawings without a
   * picture.
   */
  readonly images: readonly (string | undefined)[]
}

/**
 * Registered below under 'none', while the commands that change the presentation are registered
 * under 'edit'.
 */
const unrestricted = {
  canCopy(editor: PresentationEditor): boolean {
    const { drawings, presentation } = editor
    // With the focus on the thumbnails, slides alone decide: a selected drawing doesn't count, and
    // a master view offers nothing to copy.
    if (presentation.focus === 'thumbnails') return !presentation.isMasterView && presentation.slides.length > 0
    // While text is being edited, its selection decides. A bare cursor in a shape gives false,
    // even if that shape is among the selected drawings.
    const text = drawings && getEditedText(drawings)
    return text ? !isSelectionEmpty(text) : (drawings?.selectedDrawings.length ?? 0) > 0
  },

  // Hands the collector one entry for each kind whose bit is set in `kinds`. An empty selection
  // leaves the collector untouched, which `getNativeCopyData` relies on.
  fillCopyData(editor: PresentationEditor, collector: CopyCollector, kinds: number): void {
    const { presentation } = editor
    const copied = copySelection(presentation)
    const { text, drawings, slides } = copied
    const content = text?.elements.map(({ element }) => element) ?? []
    if (content.length + drawings.length + slides.length === 0) return
    if (kinds & Text) {
      // Loose drawings come first, then those of each slide in slide order: two slides with 3 and
      // 1 drawings give a list of 4.
      const all = [...drawings, ...slides.flatMap(slide => slide.drawings)]
      collector.setData(Text, text ? textOfFragment(text) : textOfDrawings(all))
    }
    // The picture is taken out of the HTML, so the HTML is built even if only `Image` is
    // requested.
    if (kinds & (Html | Image)) {
      // On a phone, the slides themselves need as much room in the clipboard as their pictures.
      const longestPicture = clipboardOf(editor).handlesKeys ? pictureLength(2 * slides.length) : undefined
      // Edited text goes first, then whole slides, then drawings. `isOfCells` may be undefined, so
      // the comparison turns it into a plain boolean.
      const html = text
        ? blocksToHtml(content)
        : slides.length > 0
          ? slidesToHtml(slides, longestPicture)
          : tablesAndPicturesToHtml(copied.originals, { isSelectedOnly: copied.isOfCells === true })
      if (kinds & Html) collector.setData(Html, html)
      const picture = kinds & Image && !text ? copiedPicture(html) : undefined
      if (picture) collector.setData(Image, picture)
    }
    // Stays undefined if `Internal` isn't requested, and then nothing is set for it.
    const payload = kinds & Internal ? (text ? shapeTextPayload(text) : slidePayload(presentation, copied)) : undefined
    if (payload !== undefined) collector.setData(Internal, payload)
    if (text) return
    // Slides get two shorter versions, offered with their design first and without it second.
    // Drawings alone get just the first.
    for (const hasDesign of slides.length > 0 ? [true, false] : [true]) {
      // Passed as a function, so that a shorter payload is built only if the collector asks for
      // it. Collectors without this method skip the offer.
      collector.offerShorterPayload?.(() => slidePayload(presentation, copied, { isShort: true, hasDesign }))
    }
  },

  /** Returns the copied data for hosts that copy by themselves, or false if nothing can be copied. */
  getNativeCopyData(editor: PresentationEditor): NativeCopyData | false {
    // `fillCopyData` doesn't check this permission itself, so it has to be checked before calling
    // it.
    if (!editor.isCopyingAllowed) return false
    const copied = new CopiedData()
    // Leaving out `Html` and `Image` skips building the HTML; the picture addresses are gathered
    // separately below.
    unrestricted.fillCopyData(editor, copied, Text | Internal)
    const { text = '', internal } = copied
    const { drawings } = editor
    const images = copiedPictureAddresses(drawings ? fromBackToFront(drawings, getSelectedDrawings(drawings)) : [])
    // With nothing selected, `fillCopyData` returns early and `internal` is never set, which
    // becomes false here.
    return internal === undefined ? false : { data: internal, text, images }
  },

  /** Loads the code for pasting ahead, so that the first paste takes no longer than the next ones. */
  loadPasteCode: (_editor: PresentationEditor) => import('./paste-content'),

  prepareClipboardCommand(editor: PresentationEditor): void {
    editor.input.acceptComposed()
  },

  /** Remembers the selection and returns a function that restores it, unless the presentation has changed since. */
  holdSelection(editor: PresentationEditor): () => void {
    const { presentation, history } = editor
    const selection = getPresentationSelection(presentation)
    const { currentState } = history
    return () => {
      // Both are compared by identity. After a change, the remembered selection could point to
      // content that is no longer there.
      if (editor.presentation !== presentation || history.currentState !== currentState) return
      setPresentationSelection(presentation, selection)
      refresh(presentation)
    }
  },
}

const edits = {
  // Only removes the selection, so the copying has to be finished before this runs.
  completeCut(editor: PresentationEditor): void {
    removeSelection(editor.presentation)
  },
}

registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'none', copyButtons)
registerCommands(PresentationEditor, 'edit', edits)
registerCommands(PresentationEditor, 'edit', pasteButtons)
registerCommands(PresentationEditor, 'edit', textPasting)
/**
 * Gives the registered commands their types on the editor. A new group needs both a registration
 * above and an entry here: `CommandMethods` for 'none', `RestrictedCommandMethods` for 'edit'.
 */
declare module './presentation-editor' {
  interface PresentationEditor
    extends
      CommandMethods<typeof unrestricted>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof edits>,
      RestrictedCommandMethods<typeof pasteButtons>,
      RestrictedCommandMethods<typeof textPasting> {}
}
