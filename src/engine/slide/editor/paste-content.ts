/** Pastes the content of the clipboard into presentations. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { history } from '../../common/base/history/history'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { runWithCode } from '../../common/base/needs-code'
import { readForPaste, type PastedText } from '../../common/binary/word/paste-reader'
import type { PastedContent } from '../../common/clipboard/clipboard-kinds'
import { readForeignPayload } from '../../common/clipboard/foreign-payload'
import { convertDrawings } from '../../common/clipboard/converted-drawings'
import { mathOfText } from '../../common/clipboard/html/html-equations'
import { isPictureMissing } from '../../common/clipboard/html/html-pictures'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { removeFonts } from '../../common/clipboard/merged-look'
import { SpecialPasteOption, type ButtonPlace } from '../../common/clipboard/paste-options-manager'
import { detectPayloads } from '../../common/clipboard/payloads'
import { paragraphsFromText, plainTextOf } from '../../common/clipboard/plain-text'
import { documentTextForShape } from '../../common/clipboard/document-text-for-shape'
import {
  pasteIntoNewTextBox,
  pasteIntoShapeText,
  pasteLinesIntoShapeText,
  type PastedShapeText,
} from '../../common/clipboard/shape-text-paste'
import { readShapeText } from '../../common/clipboard/shape-text-payload'
import { readSlides, type PastedSlides } from '../../common/clipboard/slide-payload'
import { convertTableForSlide, hasOwnLook } from '../../common/clipboard/table-for-slide'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import {
  getEditedText,
  getTextTargetContent,
  getTextTargetDrawing,
} from '../../common/drawing/control/text/text-target'
import type { RGBA } from '../../common/drawing/format/rgba'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { getColorBehindText } from '../../common/drawing/objects/shape/shape-appearance'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { Point } from '../../common/graphics/matrix-2d'
import { followSteps, pasteAndOffer } from '../../common/editor/clipboard/paste-offers'
import { loadPastedPictures, type PastedHtml } from '../../common/editor/clipboard/pasted-pictures'
import { refreshCursorPosition } from '../../word/blocks/container-cursor'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { getDirectTextProps } from '../../word/blocks/property-queries'
import { graphicOf } from '../../word/drawings/drawing-holders'
import { fitDrawing } from '../../common/drawing/control/commands/fit-drawing'
import { holderFor } from '../../word/drawings/insert-drawing'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { fillColor, isLegible, letterColor, white } from '../../word/text/drawing/text-colors'
import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { Jc } from '../../word/text/props/paragraph-props'
import type { CRunProps } from '../../word/text/props/run-props'
import { elementsOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { noRunProps } from '../../word/text/run/recorded-run-props'
import { runAction } from '../model/actions'
import { addTextBox, placeTextBox } from '../model/commands/new-shapes'
import { pasteDrawings, pasteSlides } from '../model/commands/paste-slides'
import { hasOtherDesign } from '../model/commands/pasted-masters'
import { createTableFrame } from '../model/commands/slide-tables'
import { defaultTableStyle } from '../model/default-table-style'
import { SlideAction } from '../model/slide-dfh'
import type { SlidePage } from '../model/slide-page'
import { createFrameOfCopy } from '../model/table-frames'
import { placePasted } from './place-pasted'
import type { PresentationEditor } from './presentation-editor'

const { SourceFormatting, MergeFormatting, KeepTextOnly } = SpecialPasteOption

/** Pastes the content. `selectAgain` restores the selection that it replaces, after anything that took time. */
export async function pasteContent(
  editor: PresentationEditor,
  pasted: PastedContent,
  selectAgain: () => void,
): Promise<void> {
  // Editing may have been forbidden while this code was loading.
  if (!editor.permits('edit')) return
  selectAgain()
  const { presentation } = editor
  const { payload, text } = pasted
  if (payload !== undefined && pastePayload(editor, payload)) return
  const formula = mathOfText(pasted, editor.zyl_getEquation() !== undefined)
  const charts = payload === undefined ? undefined : await readCharts(payload)
  const html = charts ? undefined : (formula ?? pasted.html ?? (payload && (await readForeignPayload(payload))))
  const pictures = html && (await loadPastedPictures(editor, html))
  if (editor.presentation !== presentation || !editor.permits('edit')) return
  selectAgain()
  if (charts) pasteBlocks(editor, charts)
  else if (html && pictures) pasteHtml(editor, { html, pictures, text })
  else if (text) pasteTyped(editor, text)
}

/** Pastes data that was copied in this program. Returns false if it has no format that slides can read. */
function pastePayload(editor: PresentationEditor, payload: string): boolean {
  const copied = readShapeText(payload)
  if (copied) {
    pasteText(editor, copied)
    return true
  }
  const slides = readSlides(payload)
  if (slides) return pasteCopiedSlides(editor, slides)
  const { doc } = detectPayloads(payload)
  const pastedText = doc === undefined ? undefined : readForPaste(doc)
  return pastedText !== undefined && pasteBlocks(editor, pastedText)
}

/** Reads charts that were copied from a sheet, so that they stay charts. */
async function readCharts(payload: string): Promise<PastedText | undefined> {
  if (detectPayloads(payload).xls === undefined) return undefined
  const { chartsForText } = await import('../../common/clipboard/charts-for-text')
  return runWithCode(() => chartsForText(payload, drawing => holderFor(drawing)))
}

function pasteCopiedSlides(editor: PresentationEditor, pasted: PastedSlides): boolean {
  const { presentation, history } = editor
  const { presentation: source, isOfDrawings } = pasted
  if (isOfDrawings) {
    const drawings = source.slides[0]?.drawings ?? []
    if (presentation.focus !== 'notes') return pasteDrawings(presentation, drawings, pasted)
    const content = drawings.flatMap((drawing): readonly BlockElement[] =>
      drawing instanceof CTableFrame && drawing.table ? [drawing.table] : (drawing.getParagraphs?.() ?? []),
    )
    return pasteBlocks(editor, { content, isLastMarkCopied: false })
  }
  // Some copies had no room for the design of the slides.
  if (source.slides.every(({ master }) => !master)) return pasteSlides(presentation, pasted, false)
  if (!hasOtherDesign(presentation, source)) return pasteSlides(presentation, pasted, true)
  followSteps(editor, history.stepListeners)
  return pasteAndOffer(editor, {
    options: [SourceFormatting, MergeFormatting],
    paste: option => pasteSlides(presentation, pasted, option === SourceFormatting),
    whereabouts: () => presentation.currentPage,
    place: () => buttonPlace(editor, { x: 0, y: 0 }),
  })
}

function pasteHtml(editor: PresentationEditor, { html, pictures, text }: PastedHtml): void {
  if (isPictureMissing(html, pictures)) editor.reportError(c_oZylError.ID.PictureNotLoadedError)
  const blocks = blocksFromHtml(html, {
    pictures,
    width: editor.presentation.size.width,
    createPicture: (id, width, height) => holderFor(createPicture(id, width, height)),
  })
  if (!pasteBlocks(editor, blocks) && text) pasteTyped(editor, text)
}

/** Pastes plain text. Carriage returns alone are ignored, so that they do not replace the selection. */
function pasteTyped(editor: PresentationEditor, text: string): void {
  if (/^\r*$/.test(text)) return
  if (editor.drawings && getEditedText(editor.drawings)) pasteLinesIntoShapeText(editor.drawings, text)
  else {
    const content = paragraphsFromText(text, { side: Jc.Left })
    pasteText(editor, { content, isLastMarkCopied: false, isFromShape: true })
  }
}

const drawingsIn = (paragraph: CParagraph): readonly GraphicObjectBase[] =>
  elementsOf(paragraph).flatMap(element => (element instanceof CParagraphDrawing ? (graphicOf(element) ?? []) : []))

function isEditingText({ drawings }: PresentationEditor): boolean {
  return drawings !== undefined && getEditedText(drawings) !== undefined
}

function colorOfPage({ presentation: { editedPage: page } }: PresentationEditor): Readonly<RGBA> | undefined {
  return page && fillColor(page.backgroundFill, page.colorContext)
}

/** Returns the colour behind pasted text: that of the edited shape, or else that of the page. */
function colorBehindText(editor: PresentationEditor): Readonly<RGBA> | undefined {
  const edited = editor.drawings && getTextTargetDrawing(editor.drawings)
  return (edited && getColorBehindText(edited)) ?? colorOfPage(editor)
}

/**
 * Replaces colours with which text couldn't be read, such as black on a dark slide, by that of the text around. Without
 * a colour there, the text has the usual one.
 */
function replaceHiddenColors(
  paragraph: CParagraph,
  background: Readonly<RGBA>,
  { TextFill, Unifill, Color }: Readonly<CRunProps> = noRunProps,
): void {
  const { colorContext } = surroundingsOf(paragraph)
  for (const run of runsOf(paragraph)) {
    const color = letterColor(run.pr, colorContext)
    if (!color || run.pr.HighlightColor || isLegible(color, background)) continue
    run.pr = Object.assign(run.pr.copy(), { TextFill, Unifill, Color }).share()
  }
}

/** Converts paragraphs of a document to text for the edited slide or its notes. */
function textForSlide(editor: PresentationEditor, paragraphs: readonly CParagraph[]): readonly CParagraph[] {
  const background = colorBehindText(editor)
  const edited = editor.drawings && getEditedText(editor.drawings)
  const around = edited && getDirectTextProps(edited)
  const texts = documentTextForShape(paragraphs)
  if (background) for (const paragraph of texts) replaceHiddenColors(paragraph, background, around)
  return texts
}

/** Returns the paragraphs of the content, and a line for each row of a table, with tabs between the cells. */
function linesOf(content: readonly BlockElement[]): readonly CParagraph[] {
  return content.flatMap(element => (isParagraph(element) ? element : paragraphsFromText(plainTextOf([element]))))
}

/** Pastes text, tables and drawings. Returns false if there is no content. */
function pasteBlocks(editor: PresentationEditor, pasted: PastedBlocks): boolean {
  const { content } = pasted
  const paste = (option: SpecialPasteOption): boolean => insertBlocks(editor, pasted, option)
  const isOnlyDrawings = content.every(isParagraph) && plainTextOf(content).trim() === ''
  return isOnlyDrawings ? runPaste(editor, () => paste(SourceFormatting)) : pasteInOneOfSeveralWays(editor, paste)
}

type PastedBlocks = Pick<PastedText, 'content' | 'isLastMarkCopied' | 'isPlain'>

/**
 * Pastes text into the edited text or a new text box, and tables and drawings onto the slide. Notes get only the text.
 * Returns false if there is no content. Must be called within an undo step.
 */
function insertBlocks(
  editor: PresentationEditor,
  { content, isLastMarkCopied, isPlain = false }: PastedBlocks,
  option: SpecialPasteOption,
): boolean {
  const { presentation } = editor
  const isInText = isEditingText(editor)
  const tables = content.filter((element: BlockElement) => element instanceof Table)
  const graphics = content.filter(isParagraph).flatMap(drawingsIn)
  const hasOthers = tables.length + graphics.length > 0
  const isInNotes = presentation.focus === 'notes'
  const isTextAlone = !hasOthers || isInNotes || option === KeepTextOnly
  const elements = isTextAlone ? linesOf(content) : content
  const paragraphs = elements.filter(isParagraph)
  const texts = textForSlide(editor, paragraphs)
  const lastText = texts.findLastIndex(paragraph => !paragraph.isEmpty())
  const hasText = lastText >= 0
  // On a slide, tables and drawings are often followed by paragraphs that only separate them.
  const last = hasOthers && !isInNotes ? lastText : texts.length - 1
  // A paragraph that is followed by something was copied with its mark.
  const isWhole = isLastMarkCopied || paragraphs[last] !== elements.at(-1)
  const text = { content: texts.slice(0, last + 1), isLastMarkCopied: isWhole, isPlain }
  if (isTextAlone) return hasText && insertTextAlone(editor, text, option)

  const drawings = runWithoutHistory(() =>
    convertDrawings(graphics, { isDocument: false }).map(drawing => fitDrawing(drawing, presentation.size)),
  )
  if (hasText) insertText(editor, text, option)
  const textDrawing = hasText && editor.drawings ? getTextTargetDrawing(editor.drawings) : undefined
  const { currentPage } = presentation
  presentation.focus = 'slide'
  if (currentPage) {
    const frames = tables.map(table => frameFor(editor, currentPage, table, option))
    // The default table style may just have been added. If this were noticed later, the new tables would be laid out
    // twice.
    history.getRecalcData()
    placePasted(currentPage, { tables: frames, drawings, textDrawing, isNewText: !isInText })
  }
  return hasText || drawings.length + tables.length > 0
}

/**
 * Creates a frame for a pasted table at the position of new tables. A table without a style of its own gets that of new
 * tables.
 */
function frameFor(
  editor: PresentationEditor,
  page: SlidePage,
  table: Table,
  option: SpecialPasteOption,
): GraphicObjectBase {
  const { presentation } = editor
  const converted = convertTableForSlide(table)
  const texts = paragraphsOf({ content: [converted] })
  if (option === MergeFormatting) for (const paragraph of texts) removeFonts(paragraph)
  const background = colorOfPage(editor)
  for (const { pr, content } of converted.rows.flatMap(({ cells }) => cells)) {
    if (!background || pr.Shd) continue
    for (const paragraph of paragraphsOf(content)) replaceHiddenColors(paragraph, background)
  }
  const { size } = presentation
  const { offY: y = 0, extX: usualWidth = 0, extY: height = 0 } = createTableFrame(1, 1, size).props.spPr.xfrm
  if (!hasOwnLook(converted)) {
    converted.styleId = defaultTableStyle(presentation)
    // Most cells of new tables are light, also on dark slides.
    for (const paragraph of texts) replaceHiddenColors(paragraph, white)
  }
  const { width: pageWidth, height: pageHeight } = size
  return createFrameOfCopy(converted, table, { page, pageWidth, pageHeight, usualWidth, y, height })
}

/** Runs a paste as one undo step. Returns what `paste` returns, or false if the paste was refused. */
function runPaste({ presentation }: PresentationEditor, paste: () => boolean): boolean {
  let isPasted = false
  runAction(presentation, SlideAction.Paste, () => {
    isPasted = paste()
  })
  return isPasted
}

/** Pastes content, and offers the other ways to do it. Returns false if there is nothing to paste. */
function pasteInOneOfSeveralWays(editor: PresentationEditor, paste: (option: SpecialPasteOption) => boolean): boolean {
  followSteps(editor, editor.history.stepListeners)
  return pasteAndOffer(editor, {
    options: [SourceFormatting, MergeFormatting, KeepTextOnly],
    paste: option => runPaste(editor, () => paste(option)),
    whereabouts: () => editor.drawings && (getEditedText(editor.drawings) ?? getSelectedDrawings(editor.drawings)[0]),
    place: () => placeBehindPasted(editor),
  })
}

function pasteText(editor: PresentationEditor, pasted: PastedShapeText): void {
  pasteInOneOfSeveralWays(editor, option => insertTextAlone(editor, pasted, option))
}

/** Pastes into the edited text, or else into a new text box at a free place. Must be called within an undo step. */
function insertTextAlone(editor: PresentationEditor, pasted: PastedShapeText, option: SpecialPasteOption): boolean {
  const isInText = isEditingText(editor)
  const isInserted = insertText(editor, pasted, option)
  const box = editor.drawings && getTextTargetDrawing(editor.drawings)
  const { currentPage } = editor.presentation
  if (!isInText && currentPage && box instanceof Shape) placeTextBox(currentPage, box)
  return isInserted
}

/** Pastes into the edited text, or else into a new text box. Must be called within an undo step. */
function insertText(editor: PresentationEditor, pasted: PastedShapeText, option: SpecialPasteOption): boolean {
  const isInText = isEditingText(editor)
  if (!isInText) addTextBox(editor.presentation)
  const { drawings } = editor
  return drawings !== undefined && (isInText ? pasteIntoShapeText : pasteIntoNewTextBox)(drawings, pasted, option)
}

/**
 * Returns the position below the cursor, at the end of the pasted text. Without a cursor, it is the lower right corner of
 * the first selected drawing.
 */
function placeBehindPasted(editor: PresentationEditor): ButtonPlace | undefined {
  const { drawings } = editor
  if (!drawings) return undefined
  const text = getTextTargetContent(drawings)
  const cursor = text && refreshCursorPosition(text, { keepsX: true })
  if (!cursor) {
    const [first] = getSelectedDrawings(drawings)
    return first && buttonPlace(editor, { x: first.bounds.right, y: first.bounds.bottom })
  }
  const [x, y] = [cursor.x, cursor.y + cursor.height]
  const { transform } = text
  return buttonPlace(editor, transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y })
}

/** Converts a point of the edited slide or notes, in mm, to layout pixels of the element with all views. */
function buttonPlace({ page }: PresentationEditor, point: Point): ButtonPlace | undefined {
  const stage = page?.focusedStage ?? page?.slide
  return stage && page?.viewToPlace(stage.view, stage.toScreen(point))
}
