/** Pastes text into a shape, with the formatting that shapes support. */
import { BulletType } from '../base/constants/drawing-codes'
import { runWithoutHistory } from '../base/history/run-without-history'
import type { PastedText } from '../binary/word/paste-reader'
import { parseDeclarations } from './html/css-text-parser'
import { HtmlNode, TextNode } from './html/html-node'
import { mergeFormatting, removeFonts } from './merged-look'
import { SpecialPasteOption } from './paste-options-manager'
import { PastedDirection } from './pasted-direction'
import { paragraphsFromText } from './plain-text'
import { DrawingAction } from '../drawing/control/commands/drawing-actions'
import type { GraphicObjectsController } from '../drawing/control/controller'
import { runTextCommand } from '../drawing/control/text/text-commands'
import { getEditedText, getTextTargetContent, getTextTargetDrawing } from '../drawing/control/text/text-target'
import { createShapeText } from '../drawing/objects/shape/shape-copy'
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
import { findBullet } from '../../word/text/layout/list-marker-layout'
import { bulletText } from '../../word/text/numbering/shape-bullets'
import { sharedRunProps } from '../../word/text/paragraph/compile-formatting'
import { moveCursorTo } from '../../word/text/paragraph/content-correction'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf, isItemParent, readableItemsOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { textOfItem } from '../../word/text/paragraph/paragraph-text'
import { isTextRun } from '../../word/text/cursor/content-pos'
import { getDirectRunProps } from '../../word/text/paragraph/paragraph-run-props'
import { sideOfText } from '../../word/text/typing/typed-direction'
import { CParagraphIndent } from '../../word/text/props/indent-spacing'
import type { CParagraphProps } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import { noRunProps } from '../../word/text/run/recorded-run-props'

const { SourceFormatting, MergeFormatting, KeepTextOnly } = SpecialPasteOption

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
  option?: SpecialPasteOption,
): boolean {
  return pasteIntoShapeText(controller, { ...pasted, isLastMarkCopied: true }, option)
}

/**
 * Pastes text into the shape text that is being edited. Whole paragraphs replace an empty one, and so do several
 * paragraphs that were copied without the last mark. Returns false if there is nothing to insert, or if it isn't allowed
 * there.
 */
export function pasteIntoShapeText(
  controller: GraphicObjectsController,
  pasted: PastedShapeText,
  option: SpecialPasteOption = SourceFormatting,
): boolean {
  // Links in chart texts become plain text.
  const keepsLinks = option !== KeepTextOnly && !getTextTargetDrawing(controller)?.innerSelection
  const edited = getEditedText(controller)
  const fragment = toDrawingParagraphs(pasted, { option, keepsLinks, target: edited && getCurrentParagraph(edited) })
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
  pasteIntoShapeText(controller, { content, isLastMarkCopied: /\n\r?$/.test(text), isFromShape: true })
}

interface DrawingTextOptions {
  readonly option: SpecialPasteOption
  readonly keepsLinks: boolean
  /** The paragraph with the cursor. */
  readonly target: CParagraph | undefined
}

/** Copies pasted text for a shape. Tables are replaced by the paragraphs in their cells. */
function toDrawingParagraphs(
  { content, isLastMarkCopied, isFromShape = false, isPlain = false }: PastedShapeText,
  { option, keepsLinks, target }: DrawingTextOptions,
): CSelectedFragment {
  const fragment = new CSelectedFragment()
  const paragraphs = paragraphsOf({ content })
  const hasLook = option !== KeepTextOnly
  const direction = new PastedDirection(target)
  runWithoutHistory(() => {
    // A part of a paragraph has no number, whether its formatting is kept or not.
    const hasNumbers = !hasLook && (isLastMarkCopied || paragraphs.length > 1)
    const numbers = hasNumbers ? numbersOf(paragraphs) : []
    for (const [i, paragraph] of paragraphs.entries()) {
      const copy = new CParagraph(undefined, { isInDocument: false })
      const items = keepsLinks
        ? withoutContainers(paragraph.content, isFromShape)
        : // Without links and containers, an equation becomes text in one line.
          Array.from(readableItemsOf(paragraph), item => (isTextRun(item) ? item : createTextRun(textOfItem(item))))
      const number = numbers[i] ? [createTextRun(numbers[i])] : []
      copy.fill([...number, ...items.flatMap(item => item.copy({}) ?? [])])
      const pr = hasLook && isFromShape ? paragraph.pr : direction.of(paragraph, hasLook)
      const { DefaultRunPr: ofParagraph = noRunProps } = pr
      const lookOf = (own: Readonly<CRunProps>): Readonly<CRunProps> =>
        hasLook ? sharedRunProps(ofParagraph.copy().merge(own)) : noRunProps
      // The text can become a part of another paragraph, and other text a part of this one.
      copy.pr = Object.assign(pr.copy(), { DefaultRunPr: undefined }).share()
      for (const run of runsOf(copy)) run.pr = lookOf(run.pr)
      copy.markPr = endRunOf(copy)!.pr = lookOf(paragraph.markPr)
      fragment.add(copy, isLastMarkCopied || i < paragraphs.length - 1)
    }
    const around = target ? getDirectRunProps(target).share() : noRunProps
    const { FontSize, FontSizeCS } = around
    if (option === MergeFormatting) {
      for (const paragraph of fragment.getParagraphs()) removeFonts(paragraph)
      mergeFormatting(fragment, { paragraph: target && withoutPlace(target.pr), run: around })
    } else {
      // Text without a look gets that of the text there, and other text at least its size.
      const takesAll = isPlain || !hasLook
      const run = takesAll ? around : new CRunProps({ FontSize, FontSizeCS }).share()
      mergeFormatting(fragment, { run }, true)
    }
  })
  fragment.linkElements()
  return fragment
}

/** Returns the properties without direction, alignment, indents and list. */
function withoutPlace(props: Readonly<CParagraphProps>): Readonly<CParagraphProps> {
  const noPlace = { Bidi: undefined, Jc: undefined, Ind: new CParagraphIndent(), Bullet: undefined, Lvl: undefined }
  return Object.assign(props.copy(), noPlace).share()
}

/** Returns the number of each list item as text, with a tab. Other paragraphs, also those with a bullet, have none. */
function numbersOf(paragraphs: readonly CParagraph[]): readonly (string | undefined)[] {
  // Paragraphs know their number only in a text.
  const { content } = createShapeText(text => paragraphs.flatMap(paragraph => paragraph.copy({}, text) ?? []))
  return content.filter(isParagraph).map(paragraph => {
    const shown = findBullet(paragraph)
    return shown?.bullet.type === BulletType.number ? `${bulletText(shown)}\t` : undefined
  })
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
