/** Copying, cutting and pasting in text documents. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { ClipboardDataType, type ClipboardValues, type CopyCollector } from '../../common/clipboard/clipboard-kinds'
import { CommonCopyProcessor } from '../../common/clipboard/copy-processor'
import { copiedPicture, pictureLength } from '../../common/clipboard/drawing-html'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { HtmlNode } from '../../common/clipboard/html/html-node'
import { isPictureMissing } from '../../common/clipboard/html/html-pictures'
import { SpecialPasteOption } from '../../common/clipboard/paste-options-manager'
import { CommonPasteProcessor, isOnlyDrawings, plainTextOf } from '../../common/clipboard/paste-processor'
import { copiedPictureAddresses } from '../../common/clipboard/picture-addresses'
import { detectPayloads, payloadText } from '../../common/clipboard/payloads'
import { readForPaste, type PastedText } from '../../common/binary/word/paste-reader'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { copyButtons, pasteButtons } from '../../common/editor/clipboard/clipboard-buttons'
import { longestClip } from '../../common/editor/clipboard/native-clipboard'
import { clipboardOf, pasteOptionsOf } from '../../common/editor/clipboard/clipboards'
import { loadPastedPictures } from '../../common/editor/clipboard/pasted-pictures'
import { History } from '../../common/base/history/history'
import { createPicture } from '../../common/drawing/control/drawing-builders'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { getEditedText } from '../../common/drawing/control/text-target'
import { getCurrentParagraph, refreshCursorPosition } from '../blocks/container-cursor'
import type { CBlockContainer } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { getSelectionBounds } from '../blocks/container-selection'
import { removeSelected } from '../blocks/enter-and-delete'
import { CSelectedFragment } from '../blocks/selected-fragment'
import { ActionFlag, request, runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { currentText } from '../document/position-types'
import { hasSelection, selectedTexts } from '../document/selected-texts'
import { holderOf } from '../drawings/drawing-holders'
import { drawingsOf } from '../drawings/drawings-manager'
import { selectOnly } from '../drawings/drawing-selection'
import { availablePictureSize, holderFor } from '../drawings/insert-drawing'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { CParagraph } from '../text/paragraph/paragraph'
import { getContentPos } from '../text/paragraph/paragraph-selection'
import { CTextRun } from '../text/run/text-run'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { WordEditor } from './word-editor'

const { Text, Html, Internal, Image } = ClipboardDataType
const copyOptions = { withComments: true, withBookmarks: true }

/** Removed text that waits for somebody to accept it would come back as any other. Alone, it is what the user means. */
function copyText(text: CBlockContainer): CSelectedFragment {
  const fragment = copySelected(text, { ...copyOptions, withoutRemoved: true })
  const isEmpty = fragment.elements.every(({ element }) => isParagraph(element) && element.isEmpty())
  return isEmpty ? copySelected(text, copyOptions) : fragment
}

/** What is selected: text, text in a drawing, or drawings. */
function copySelection({ document }: WordEditor): CSelectedFragment {
  const manager = drawingsOf(document)
  const edited = manager && getEditedText(manager)
  if (edited) return copyText(edited)
  const drawings = manager?.selectedDrawings.flatMap(drawing => holderOf(drawing) ?? []) ?? []
  if (drawings.length > 0) {
    const fragment = new CSelectedFragment()
    const paragraph = new CParagraph()
    const run = new CTextRun()
    run.fill([...new Set(drawings)].map(drawing => drawing.copy()))
    paragraph.fill([run])
    fragment.add(paragraph, false)
    return fragment
  }
  const fragment = new CSelectedFragment()
  for (const text of selectedTexts(document)) {
    for (const { element, isSelectedWhole } of copyText(text).elements) {
      fragment.add(element, isSelectedWhole)
    }
  }
  return fragment
}

type PasteStep = (option: SpecialPasteOption) => boolean

/** Pastes, and offers the other ways to do it. */
function pasteWithOptions(
  editor: WordEditor,
  options: readonly SpecialPasteOption[],
  paste: PasteStep,
  chosen = options[0] ?? SpecialPasteOption.SourceFormatting,
): boolean {
  const manager = pasteOptionsOf(editor)
  manager.end()
  const isPasted = manager.whilePasting(() => paste(chosen))
  if (!isPasted || options.length === 0) return isPasted
  const cursor = cursorOf(editor)
  manager.offer({
    options,
    chosen,
    isCurrent: () => cursorOf(editor) === cursor,
    place: () => cursorPlace(editor),
    pasteAgain(option) {
      const next = options.find(name => name === option)
      editor.zyl_undo()
      pasteWithOptions(editor, options, paste, next)
    },
  })
  endOffersWithSteps(editor)
  return true
}

/** A name for the place of the cursor, while nobody changes the text. */
function cursorOf({ document }: WordEditor): string {
  const paragraph = getCurrentParagraph(currentText(document))
  const position = paragraph && getContentPos(paragraph)
  const levels = Array.from({ length: (position?.depth ?? -1) + 1 }, (_, level) => position?.get(level))
  return [paragraph?.id, hasSelection(document), ...levels].join()
}

const watched = new WeakSet<History>()

/** What the user does next ends the offer. */
function endOffersWithSteps(editor: WordEditor): void {
  const { history } = editor
  if (watched.has(history)) return
  watched.add(history)
  history.stepListeners.add(() => pasteOptionsOf(editor).end())
}

/** Behind the pasted content, in layout pixels. */
function cursorPlace({ document, viewPort }: WordEditor): { readonly x: number; readonly y: number } | undefined {
  const end = getSelectionBounds(currentText(document))?.end
  const cursor = end ?? refreshCursorPosition(currentText(document), { keepsRealX: true })
  return cursor && viewPort?.toScreen({ x: cursor.x, y: cursor.y + cursor.height, page: cursor.page })
}

function pasteContent(editor: WordEditor, read: () => PastedText): boolean {
  const processor = new CommonPasteProcessor(editor.document)
  const options = processor.optionsFor(read())
  return pasteWithOptions(editor, options, option => {
    const isPasted = processor.pasteText(read(), option)
    if (isPasted && options.length === 0) selectPastedDrawings(editor, processor.pasted?.drawings)
    return isPasted
  })
}

/** One drawing alone is what the user goes on with. */
function selectPastedDrawings({ document }: WordEditor, drawings: readonly CParagraphDrawing[] = []): void {
  const manager = drawingsOf(document)
  const [{ graphic } = {}, ...others] = drawings
  if (!manager || others.length > 0 || !(graphic instanceof GraphicObjectBase)) return
  selectOnly(manager, graphic)
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
}

/** False when the payload can't be read. */
function pastePayload(editor: WordEditor, payload: string): boolean {
  const { doc } = detectPayloads(payload)
  if (doc === undefined) return false
  try {
    readForPaste(doc)
  } catch {
    return false
  }
  return pasteContent(editor, () => readForPaste(doc))
}

async function pasteHtml(editor: WordEditor, element: HtmlNode, text: string | undefined): Promise<void> {
  const { document } = editor
  const pictures = await loadPastedPictures(editor, element)
  if (editor.document !== document || !editor.permits('edit')) return
  if (isPictureMissing(element, pictures)) editor.reportError(c_oZylError.ID.PictureNotLoadedError)
  const manager = drawingsOf(document)
  const options = {
    pictures,
    width: manager ? availablePictureSize(manager).width : 0,
    createPicture: (id: string, width: number, height: number) => holderFor(createPicture(id, width, height)),
  }
  const [first, ...others] = blocksFromHtml(element, options).content
  const isEmpty = others.length === 0 && (!first || (isParagraph(first) && first.isEmpty()))
  if (!isEmpty) pasteContent(editor, () => blocksFromHtml(element, options))
  else if (text) pastePlainText(editor, text)
}

/** Cells come as their HTML would. */
async function pasteForeignPayload(editor: WordEditor, payload: string, text: string | undefined): Promise<void> {
  // Few pastes need all that can read a workbook.
  const { payloadAsHtml } = await import('../../common/clipboard/payload-as-html')
  const html = await payloadAsHtml(payload)
  if (html) await pasteHtml(editor, html, text)
  else if (text) pastePlainText(editor, text)
}

/** Signs that are no text take the place of none. */
function pastePlainText(editor: WordEditor, text: string): boolean {
  if (/^\r*$/.test(text)) return false
  return pasteWithOptions(editor, [], () => new CommonPasteProcessor(editor.document).pastePlainText(text))
}

function textOf({ elements }: CSelectedFragment): string {
  const text = plainTextOf(elements.map(({ element }) => element))
  return elements.at(-1)?.isSelectedWhole ? text : text.replace(/\r\n$/, '')
}

interface NativeCopyData {
  readonly data: string
  readonly text: string
  readonly images: readonly (string | undefined)[]
}

const clipboardQueries = {
  canCopy(editor: WordEditor): boolean {
    const { document } = editor
    return hasSelection(document) || (drawingsOf(document)?.selectedDrawings.length ?? 0) > 0
  },

  fillCopyData(editor: WordEditor, collector: CopyCollector, kinds: number): void {
    const fragment = copySelection(editor)
    if (fragment.isEmpty) return
    const content = fragment.elements.map(({ element }) => element)
    const text = textOf(fragment)
    const processor = new CommonCopyProcessor(editor.document)
    // Phones could not take it: the payload alone is kept.
    const isOnPhone = clipboardOf(editor).takesKeys
    const withHtml = !isOnPhone || text.length <= longestClip
    fragment.linkElements()
    const longestPicture = isOnPhone ? pictureLength(fragment.drawings.length) : undefined
    processor.copyElements(fragment, { withHtml, longestPicture })
    if (kinds & Text) collector.setData(Text, text)
    if (kinds & Html && withHtml) collector.setData(Html, processor.html)
    const picture = kinds & Image && isOnlyDrawings(content) ? copiedPicture(processor.html) : undefined
    if (picture) collector.setData(Image, picture)
    if (kinds & Internal) collector.setData(Internal, processor.payload)
  },

  /** For hosts that copy by themselves. `images`: an address for each picture, at the place that it has among the drawings. */
  getNativeCopyData(editor: WordEditor): NativeCopyData | false {
    const fragment = editor.isCopyingAllowed ? copySelection(editor) : undefined
    if (!fragment || fragment.isEmpty) return false
    fragment.linkElements()
    const processor = new CommonCopyProcessor(editor.document)
    processor.copyElements(fragment, { withHtml: false })
    const drawings = fragment.drawings.flatMap(({ graphic }) => (graphic instanceof GraphicObjectBase ? graphic : []))
    return { data: processor.payload, text: textOf(fragment), images: copiedPictureAddresses(drawings) }
  },

  prepareClipboardCommand(editor: WordEditor): void {
    editor.commitPendingInput()
  },
}

const clipboardEdits = {
  completeCut(editor: WordEditor): void {
    const { document } = editor
    runAction(document, DocumentAction.Remove, () => removeSelected(currentText(document), 'backwards'))
  },

  pasteData<Kind extends ClipboardDataType>(
    editor: WordEditor,
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): void {
    const payload = kind === Internal ? payloadText(data) : undefined
    if (payload !== undefined && pastePayload(editor, payload)) return
    const html = data instanceof HtmlNode ? data : element
    const plain = kind === Text && typeof data === 'string' ? data : text
    if (html) void pasteHtml(editor, html, plain)
    else if (payload !== undefined) void pasteForeignPayload(editor, payload, plain)
    else if (plain) pastePlainText(editor, plain)
  },
}

registerCommands(WordEditor, 'none', clipboardQueries)
registerCommands(WordEditor, 'none', copyButtons)
registerCommands(WordEditor, 'edit', clipboardEdits)
registerCommands(WordEditor, 'edit', pasteButtons)
declare module './word-editor' {
  interface WordEditor
    extends
      CommandMethods<typeof clipboardQueries>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof clipboardEdits>,
      RestrictedCommandMethods<typeof pasteButtons> {}
}
