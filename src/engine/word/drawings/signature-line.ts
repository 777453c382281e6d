/*
 * Builds a signature shape, gives it a floating holder and adds that holder to the paragraph at
 * the cursor. The language is read from the selection before the new shape becomes the selection.
 * What is active at the end depends on whether an image address was passed.
 */
import { createSignatureLineShape } from '../../common/drawing/control/commands/drawing-builders'
import { addTextContent } from '../../common/drawing/objects/shape/shape-factory'
import type { CSignatureLine } from '../../common/drawing/format/signature-line'
import { moveCursorToStart } from '../blocks/container-cursor'
import { applyingToAll } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { getSelectionTextProps } from '../blocks/property-queries'
import { currentText } from '../document/position-types'
import { CDrawingPositionH, DrawingAlignH, DrawingRelationH } from '../text/floating/drawing-position'
import { WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { compiledProps } from '../text/paragraph/compiled-props'
import { addAtCursor } from '../text/typing/typing'
import { CTextPrItem } from '../text/run/text-pr-item'
import { freshRelativeHeight } from './drawing-order'
import { selectOnly } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { floatingPlacement, holderFor, paragraphForInsertion } from './insert-drawing'

/**
 * Inserts a signature line at the cursor. `imageAddress` is the address of a picture of the signature. Part of the
 * caller's undo step.
 */
export function insertSignatureLine(
  manager: WordDrawingsManager,
  settings: Readonly<CSignatureLine>,
  imageAddress?: string,
): CParagraphDrawing | undefined {
  const text = currentText(manager.document)
  const paragraph = paragraphForInsertion(manager.document)
  if (!paragraph) return undefined
  // Without an address the options have no such key at all, instead of one that is set to
  // undefined.
  const shape = createSignatureLineShape(settings, undefined, imageAddress === undefined ? {} : { imageAddress })
  const placement = floatingPlacement(WrapKind.None)
  // In a right-to-left paragraph of the document's own text, the shape is aligned to the right of
  // its column. Elsewhere the horizontal position from `floatingPlacement` stays.
  if (text === manager.document && compiledProps(paragraph).ParaPr.Bidi) {
    const { column: RelativeFrom } = DrawingRelationH
    placement.PositionH = new CDrawingPositionH({ RelativeFrom, Align: true, Value: DrawingAlignH.right })
  }
  const textContent = addTextContent(shape)
  const { Lang } = getSelectionTextProps(text) ?? {}
  // The shape's text takes over the language at the cursor. `applyingToAll` makes the setting
  // cover the whole content, not just a cursor position in it.
  if (text === manager.document && Lang?.Val !== undefined) {
    applyingToAll(textContent, content => addToParagraph(content, new CTextPrItem({ Lang })))
  }
  const drawing = holderFor(shape, placement)
  drawing.relativeHeight = freshRelativeHeight(manager.document)
  addAtCursor(paragraph, drawing)
  selectOnly(manager, shape)
  // Without an image the cursor moves into the shape's text. With one, just the shape stays
  // selected.
  if (imageAddress === undefined) {
    manager.activeText = shape
    moveCursorToStart(textContent)
  }
  return drawing
}
