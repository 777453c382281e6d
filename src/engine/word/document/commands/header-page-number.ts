/*
 * Adds a page number to a header or footer, or realigns an existing one. The content is examined
 * first, and this decides between aligning, appending and replacing. New runs and paragraphs are
 * built and filled on their own, and are added to the content only when complete. The helpers at
 * the end create these pieces but leave it to the caller to place them.
 */
import { addElements, removeElements } from '../../blocks/container-content'
import { paragraphsOf } from '../../blocks/container-selection'
import { createWatermarkControl } from '../../controls/watermark-control'
import type { CHeaderFooterPart } from '../../sections/header-footer-part'
import { CSimpleField } from '../../text/containers/simple-field'
import { collectFields } from '../../text/fields/field-manager'
import { FieldKind } from '../../text/fields/instruction-rows'
import { CParagraphDrawing } from '../../text/floating/paragraph-drawing'
import { isWatermarkDrawing } from '../../text/floating/watermark-names'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { elementsOf } from '../../text/paragraph/paragraph-content'
import { setFramePr } from '../../text/paragraph/paragraph-setters'
import { FrameAnchor, FrameXAlign } from '../../text/props/frame-props'
import { CParagraphProps, Jc } from '../../text/props/paragraph-props'
import type { CRunElement } from '../../text/run/run-element'
import { CPageNumberItem, CParagraphEndMark } from '../../text/run/simple-elements'
import { CTextRun } from '../../text/run/text-run'
import type { Document } from '../document'
import { setSeenAlignment } from '../paragraph-style-commands'

/**
 * Shows the page number in a header or footer. If a paragraph has a number already, only that paragraph is aligned.
 * Otherwise, the number gets its own paragraph below the existing content. In an empty header or footer, it replaces
 * the empty paragraphs, and a watermark is kept. Must be called inside an action.
 */
export function insertPageNumberContent({ styles }: Document, part: CHeaderFooterPart, alignment: Jc): void {
  const { content, kind } = part
  const paragraphs = paragraphsOf(content)
  const numbered = paragraphs.find(hasPageNumber)
  if (numbered) return alignNumber(numbered, alignment)
  const PStyle = styles.findIdByName(kind)
  const first = createParagraph(part, { PStyle, Jc: alignment })
  const number = createRun(first, new CPageNumberItem())
  // Taken before anything is added, since it serves both as the index for new paragraphs and as
  // the number of old ones to remove.
  const { length } = content.content
  const watermark = paragraphs.flatMap(elementsOf).find(isWatermark)
  // The watermark is compared by identity, so only the first one found counts as blank. A second
  // watermark, a table or any text leads to the appending branch.
  const isBlank = (element: CRunElement): boolean => element instanceof CParagraphEndMark || element === watermark
  if (!content.content.every(element => isParagraph(element) && elementsOf(element).every(isBlank))) {
    first.fill([number])
    return addElements(content, length, [first])
  }
  // The watermark is copied because its original disappears with the old paragraphs below.
  first.fill(watermark ? [number, createWatermarkControl(createRun(first, watermark.copy()))] : [number])
  // Adding comes before removing, so the content is never left without a paragraph. With two old
  // paragraphs, the new ones get the indexes 2 and 3, and removing two from index 0 leaves just
  // the new ones.
  addElements(content, length, [first, createParagraph(part, { PStyle })])
  removeElements(content, 0, length)
}

function hasPageNumber(paragraph: CParagraph): boolean {
  // A number can be a field or a single element in a run, so both forms are checked. Simple fields
  // hold their kind themselves, the others in their instruction.
  const kinds = collectFields(paragraph.content).map(field =>
    field instanceof CSimpleField ? field.kind : field.instruction.kind,
  )
  return kinds.includes(FieldKind.Page) || elementsOf(paragraph).some(element => element instanceof CPageNumberItem)
}

function isWatermark(element: CRunElement): boolean {
  return element instanceof CParagraphDrawing && isWatermarkDrawing(element)
}

/** Aligns a paragraph with a page number. Its frame is aligned too, because frames are as narrow as their text. */
function alignNumber(paragraph: CParagraph, alignment: Jc): void {
  setSeenAlignment(paragraph, alignment)
  // The properties are shared, so the frame is changed as a copy and shared again before it is
  // set.
  const frame = paragraph.pr.FramePr?.copy()
  if (!frame) return
  const { Left, Center, Right } = FrameXAlign
  // Any alignment other than centered or right puts the frame on the left.
  frame.XAlign = alignment === Jc.Center ? Center : alignment === Jc.Right ? Right : Left
  // The horizontal alignment of the frame is relative to its anchor, so it is tied to the margins
  // to match the text area.
  frame.HAnchor = FrameAnchor.Margin
  setFramePr(paragraph, frame.share())
}

function createParagraph(
  { content }: CHeaderFooterPart,
  props: ConstructorParameters<typeof CParagraphProps>[0],
): CParagraph {
  const paragraph = content.createParagraph()
  paragraph.pr = new CParagraphProps(props).share()
  return paragraph
}

/**
 * The paragraph is only passed to the run here. The run appears in it once the caller passes it to
 * `fill`, directly or inside the watermark control.
 */
function createRun(paragraph: CParagraph, element: CRunElement): CTextRun {
  const run = new CTextRun(paragraph)
  run.fill([element])
  return run
}
