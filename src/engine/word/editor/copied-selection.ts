/** Copies the selection of a text document for the clipboard: text, text in a drawing, or drawings. */
import { withOtherTexts } from '../../common/clipboard/copied-resources'
import { textPayload } from '../../common/clipboard/text-payload'
import { fromBackToFront } from '../../common/drawing/control/selection/selection'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { copyMembers } from '../../common/drawing/control/commands/grouping'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { tieCopies } from '../../common/drawing/objects/shape/connector-ties'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CBlockContainer } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { paragraphsOf } from '../blocks/container-selection'
import { CSelectedFragment } from '../blocks/selected-fragment'
import type { Document } from '../document/document'
import { getSelectedParagraphs } from '../document/document-selection'
import { drawnTexts } from '../document/document-texts'
import { selectedTexts } from '../document/selected-texts'
import { holderOf } from '../drawings/drawing-holders'
import { drawingsOf } from '../drawings/drawings-manager'
import { placementBeside } from '../drawings/group-drawings'
import { holderFor } from '../drawings/insert-drawing'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { removeItem } from '../text/containers/item-rows'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { marksOf } from '../text/marks/mark-index'
import { CMoveMark } from '../text/marks/move-mark'
import { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CopyOptions } from '../text/run/run-copy'
import { CTextRun } from '../text/run/text-run'

/**
 * Returns a copy of the selection, which is empty if nothing is selected. Texts are copied without tracked changes, or
 * with them if `withChanges` is set.
 */
export function copySelection(document: Document, { withChanges = false } = {}): CSelectedFragment {
  const manager = drawingsOf(document)
  const edited = manager && getEditedText(manager)
  const inOrder = (drawings: readonly GraphicObjectBase[] = []): readonly GraphicObjectBase[] =>
    manager ? fromBackToFront(manager, drawings) : []
  const holders = inOrder(manager?.selectedDrawings).flatMap(drawing => holderOf(drawing) ?? [])
  const [holder] = holders
  const members = inOrder(manager?.activeGroup?.selection.selectedDrawings)
  const fragment = new CSelectedFragment()
  const drawings: NonNullable<CopyOptions['drawings']> = new Map()
  const options: CopyOptions = { withComments: true, withBookmarks: true, drawings }
  if (edited || holders.length === 0) {
    for (const text of edited ? [edited] : selectedTexts(document)) {
      const copy = withChanges ? copySelected(text, { ...options, withReviewInfo: true }) : copyText(text, options)
      for (const { element, isSelectedWhole } of copy.elements) fragment.add(element, isSelectedWhole)
    }
  } else {
    const drawingOptions = { ...options, ...(withChanges ? { withReviewInfo: true } : { withoutRemoved: true }) }
    const run = new CTextRun()
    run.fill(
      holder && members.length > 0
        ? copiesOfMembers(holder, members, drawingOptions)
        : holders.map(holder => holder.copy(drawingOptions)),
    )
    const paragraph = new CParagraph()
    paragraph.fill([run])
    fragment.add(paragraph, false)
  }
  if (withChanges) endMoves(fragment)
  tieCopies(drawings)
  // The copies find their styles and lists through their parent.
  for (const { element } of fragment.elements) element.parent ??= document
  fragment.linkElements()
  return fragment
}

/** Returns copies of group members, each in its own drawing with the wrapping of the group. */
function copiesOfMembers(
  holder: CParagraphDrawing,
  members: readonly GraphicObjectBase[],
  text: CopyOptions,
): readonly CParagraphDrawing[] {
  const copies = copyMembers(members, { text, ...(text.drawings && { idMap: text.drawings }) })
  return runWithoutHistory(() =>
    copies.map(copy => {
      const { offX, offY } = copy.getFrame()
      transformFields.offX.set(copy, 0)
      transformFields.offY.set(copy, 0)
      if (holder.isInline) return holderFor(copy)
      const PositionH = new CDrawingPositionH({ RelativeFrom: DrawingRelationH.page, Value: offX })
      const PositionV = new CDrawingPositionV({ RelativeFrom: DrawingRelationV.page, Value: offY })
      const drawing = holderFor(copy, Object.assign(placementBeside(holder), { PositionH, PositionV }))
      drawing.relativeHeight = holder.relativeHeight
      return drawing
    }),
  )
}

/**
 * Copies the selected text without text that is marked as removed, which would be pasted as ordinary text. If nothing
 * else is selected, the removed text is copied.
 */
function copyText(text: CBlockContainer, options: CopyOptions): CSelectedFragment {
  const fragment = copySelected(text, { ...options, withoutRemoved: true })
  const isEmpty = fragment.elements.every(({ element }) => isParagraph(element) && element.isEmpty())
  return isEmpty ? copySelected(text, options) : fragment
}

/**
 * Makes moved text plainly added or removed, also in drawings, because the other place of the move isn't copied with
 * it.
 */
function endMoves({ elements }: CSelectedFragment): void {
  const content = elements.map(({ element }) => element)
  const paragraphs = paragraphsOf({ content: [...content, ...drawnTexts({ content }).flatMap(text => text.content)] })
  for (const run of paragraphs.flatMap(paragraph => [...runsOf(paragraph)])) {
    if (!run.reviewInfo?.MoveType) continue
    const info = run.reviewInfo.copy()
    info.MoveType = undefined
    run.reviewInfo = info.share()
  }
  runWithoutHistory(() => {
    for (const mark of marksOf({ paragraphs: paragraphsOf({ content }), otherParagraphs: [] }))
      if (mark instanceof CMoveMark) removeItem(mark)
  })
}

/**
 * Returns the payload of the selection. It has a second copy of the text with its tracked changes, if there are any.
 */
export function payloadOfSelection(document: Document, fragment: CSelectedFragment): string {
  const anchors = drawingsOf(document)?.selectedDrawings.flatMap(drawing => holderOf(drawing)?.paragraph ?? []) ?? []
  const content = withOtherTexts([...getSelectedParagraphs(document), ...anchors])
  const hasChanges = paragraphsOf({ content }).some(holdsChanges)
  return textPayload(fragment, document, hasChanges ? copySelection(document, { withChanges: true }) : undefined)
}

function holdsChanges(paragraph: CParagraph): boolean {
  if (paragraph.pr.PrChange || paragraph.parent?.rowChange) return true
  return [...runsOf(paragraph)].some(({ reviewInfo, pr }) => reviewInfo !== undefined || pr.PrChange !== undefined)
}

/** Returns the list numbers that the copied paragraphs have in the document. */
export function numbersOfCopies(
  document: Document,
  fragment: CSelectedFragment,
): ReadonlyMap<CParagraph, readonly number[]> {
  const [originals, copies] = [getSelectedParagraphs(document), fragment.getParagraphs()]
  if (originals.length !== copies.length) return new Map()
  return new Map(
    copies.flatMap((copy, i) => {
      const numbers = document.getNumbers(originals[i]!)
      return numbers ? [[copy, numbers]] : []
    }),
  )
}
