/** Pastes text into a shape, with the formatting that shapes support. */
import { runWithoutHistory } from '../base/history/run-without-history'
import type { PastedText } from '../binary/word/paste-reader'
import { parseDeclarations } from './html/css-text-parser'
import { HtmlNode, TextNode } from './html/html-node'
import { adoptTextSize } from './document-text-for-shape'
import { mergerWith } from './merged-look'
import { PastedDirection } from './pasted-direction'
import { paragraphsFromText } from './plain-text'
import { DrawingAction } from '../drawing/control/commands/drawing-actions'
import type { GraphicObjectsController } from '../drawing/control/controller'
import { runTextCommand } from '../drawing/control/text/text-commands'
import { getEditedText, getTextTargetContent, getTextTargetDrawing } from '../drawing/control/text/text-target'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { getCurrentParagraph, moveCursorToElement } from '../../word/blocks/container-cursor'
import { removeElements } from '../../word/blocks/container-content'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { removeSelectedText } from '../../word/blocks/enter-and-delete'
import { insertAtCursor } from '../../word/blocks/fragment-insertion'
import { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { createTextRun } from '../../word/text/fields/field-result'
import type { ParagraphItem } from '../../word/text/item-contract'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { moveCursorTo } from '../../word/text/paragraph/content-correction'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf, isItemParent, readableItemsOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { textOfItem } from '../../word/text/paragraph/paragraph-text'
import { isTextRun } from '../../word/text/cursor/content-pos'
import { getDirectRunProps } from '../../word/text/paragraph/paragraph-run-props'
import { sideOfText } from '../../word/text/typing/typed-direction'
import { CRunProps } from '../../word/text/props/run-props'
import { noRunProps } from '../../word/text/run/recorded-run-props'

/** Copied text that is pasted into a shape. Text of a document was converted with `documentTextForShape`. */
export interface PastedShapeText extends Pick<PastedText, 'content' | 'isLastMarkCopied' | 'isPlain'> {
  /** Whether the text was typed or copied from a shape, so that it keeps all its formatting. */
  readonly isFromShape?: boolean
}

/**
 * Pastes text into a new text box, in which the cursor is. Its paragraphs become those of the box, even if they were
 * copied without their marks. Returns false if there is nothing to insert.
 */
export function pasteIntoNewTextBox(
  controller: GraphicObjectsController,
  pasted: PastedShapeText,
  hasLook: boolean,
): boolean {
  return pasteIntoShapeText(controller, { ...pasted, isLastMarkCopied: true }, hasLook)
}

/**
 * Pastes text into the shape text that is being edited. Whole paragraphs replace an empty one, and so do several
 * paragraphs that were copied without the last mark. Returns false if there is nothing to insert, or if it isn't allowed
 * there. `hasLook`: whether formatting and links are kept.
 */
export function pasteIntoShapeText(
  controller: GraphicObjectsController,
  pasted: PastedShapeText,
  hasLook: boolean,
): boolean {
  // Links in chart texts become plain text.
  const keepsLinks = hasLook && !getTextTargetDrawing(controller)?.innerSelection
  const edited = getEditedText(controller)
  const fragment = toDrawingParagraphs(pasted, { hasLook, keepsLinks, target: edited && getCurrentParagraph(edited) })
  // If there is nothing to insert, the selected text isn't removed.
  if (fragment.elements.every(({ element, isSelectedWhole }) => !isSelectedWhole && element.isEmpty())) return false
  let isInserted = false
  runTextCommand(
    controller,
    text => {
      removeSelectedText(text)
      const target = getTextTargetContent(controller) ?? text
      const last = fragment.elements.at(-1)
      const isEmpty = getCurrentParagraph(target)?.isEmpty() === true
      const replacesEmpty = isEmpty && (fragment.elements.length > 1 || last?.isSelectedWhole === true)
      if (replacesEmpty && last) fragment.elements.splice(-1, 1, { ...last, isSelectedWhole: true })
      isInserted = insertAtCursor(fragment, text)
      if (isInserted && replacesEmpty) removeEmptyParagraph(target)
    },
    { description: DrawingAction.InsertText },
  )
  return isInserted
}

/** Removes the empty paragraph with the cursor, and moves the cursor to the end of the pasted ones before it. */
function removeEmptyParagraph(text: CBlockContainer): void {
  const empty = getCurrentParagraph(text)
  const pastedLast = empty?.previous
  if (!isParagraph(pastedLast) || !empty?.isEmpty()) return
  moveCursorToElement(text, pastedLast, 'end')
  const end = endRunOf(pastedLast)
  // The end of the paragraph is behind a formula that it ends with.
  if (end) moveCursorTo(pastedLast, { run: end, position: 0 })
  removeElements(text, empty.index)
}

/** Pastes a paragraph for each line of `text`, with the formatting of the text at the cursor. */
export function pasteLinesIntoShapeText(controller: GraphicObjectsController, text: string): void {
  const edited = getEditedText(controller)
  const paragraph = edited && getCurrentParagraph(edited)
  const content = paragraphsFromText(text, {
    paragraph: paragraph?.pr,
    run: paragraph && getDirectRunProps(paragraph).share(),
    side: paragraph && sideOfText(paragraph),
  })
  pasteIntoShapeText(controller, { content, isLastMarkCopied: /\n\r?$/.test(text), isFromShape: true }, true)
}

interface DrawingTextOptions {
  readonly hasLook: boolean
  readonly keepsLinks: boolean
  /** The paragraph with the cursor. */
  readonly target: CParagraph | undefined
}

/** Copies pasted text for a shape. Tables are replaced by the paragraphs in their cells. */
function toDrawingParagraphs(
  { content, isLastMarkCopied, isFromShape = false, isPlain = false }: PastedShapeText,
  { hasLook, keepsLinks, target }: DrawingTextOptions,
): CSelectedFragment {
  const fragment = new CSelectedFragment()
  const paragraphs = paragraphsOf({ content })
  const around = target ? getDirectRunProps(target).share() : noRunProps
  // Text without a look gets that of the text there, and other text at least its size.
  const complete = mergerWith(hasLook && !isPlain ? new CRunProps({ FontSize: around.FontSize }).share() : around, true)
  const direction = new PastedDirection(target)
  runWithoutHistory(() => {
    const copies = paragraphs.map(paragraph => {
      const copy = new CParagraph(undefined, { isInDocument: false })
      copy.pr = hasLook && isFromShape ? paragraph.pr : direction.of(paragraph, hasLook)
      const items = keepsLinks
        ? withoutContainers(paragraph.content, isFromShape)
        : // Without links and containers, an equation becomes text in one line.
          Array.from(readableItemsOf(paragraph), item => (isTextRun(item) ? item : createTextRun(textOfItem(item))))
      copy.fill(items.flatMap(item => item.copy({}) ?? []))
      if (!hasLook) for (const run of runsOf(copy)) run.pr = noRunProps
      return copy
    })
    if (hasLook && !isFromShape) {
      const { unscaled } = surroundingsOf(target)
      adoptTextSize(copies, ({ pr }) => unscaled.text(pr, around).FontSize)
    }
    for (const [i, copy] of copies.entries()) {
      copy.markPr = complete(copy.markPr)
      for (const run of runsOf(copy)) run.pr = complete(run.pr)
      fragment.add(copy, isLastMarkCopied || i < copies.length - 1)
    }
  })
  fragment.linkElements()
  return fragment
}

/** Replaces containers that only documents support, such as fields and content controls, with their content. */
function withoutContainers(items: readonly ParagraphItem[], isFromShape: boolean): readonly ParagraphItem[] {
  return items.flatMap(item => {
    const isKept = item.hasOwnText || item.itemKind === 'hyperlink' || (isFromShape && item.itemKind === 'simpleField')
    return isKept || !isItemParent(item) ? item : withoutContainers(item.content, isFromShape)
  })
}

/**
 * Replaces each link with a `span` that contains its text. Of the formatting, only bold, italics and lines that the
 * link sets itself are kept.
 */
export function flattenLinks(html: HtmlNode): void {
  for (const link of [...html.all()]) {
    const { parent } = link
    if (link.name !== 'a' || !parent) continue
    const ownStyle = parseDeclarations(link.attribute('style') ?? '')
    const style = ['text-decoration:none', 'font-style:normal', 'font-weight:normal'].map(usual => {
      const [name = ''] = usual.split(':')
      const value = ownStyle.get(name)
      return value ? `${name}:${value}` : usual
    })
    const text = Object.assign(new HtmlNode('span', new Map([['style', style.join(';')]])), { parent })
    text.children.push(Object.assign(new HtmlNode(TextNode), { text: link.innerText, parent: text }))
    parent.children[parent.children.indexOf(link)] = text
  }
}
