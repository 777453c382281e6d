import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import type { Room } from '../../common/drawing/control/commands/fit-drawing'
import { isInk } from '../../common/drawing/control/commands/ink-tools'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { emuPerMillimetre, millimetresPerPixel } from '../../common/base/constants/units'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import { drawingFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CPictureShape } from '../../common/drawing/objects/picture/picture-shape'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { textRect } from '../../common/drawing/shape-text/text-frame'
import type { Point } from '../../common/graphics/matrix-2d'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { acceptsInsertion } from '../document/control-rights'
import type { Document } from '../document/document'
import { currentText } from '../document/position-types'
import { makePlaceInTexts } from '../document/selected-texts'
import { moveToPoint, putAtPlace } from '../text/floating/drawing-moves'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import {
  CDrawingExtent,
  CDrawingPlacement,
  CParagraphDrawing,
  DrawingType,
  WrapKind,
} from '../text/floating/paragraph-drawing'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { TextPlace } from '../text/cursor/text-walk'
import { addAtCursor } from '../text/typing/typing'
import { anchorLayoutAt, anchorPlaceAt, anchorPlaceIn, type PagePlace } from './anchors'
import { holderOf, shapeAround } from './drawing-holders'
import { freshRelativeHeight } from './drawing-order'
import { selectOnly } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'

/** Horizontal distance between a new drawing and the text beside it, in mm. */
const usualDistance = 3.2
/** Smallest width and height of inserted pictures, in mm. */
const smallest = 5

/** Returns the default placement of a floating drawing. */
export function floatingPlacement(wrap: WrapKind): CDrawingPlacement {
  return new CDrawingPlacement({
    DrawingType: DrawingType.Anchor,
    WrapKind: wrap,
    BehindDoc: false,
    DistL: usualDistance,
    DistT: 0,
    DistR: usualDistance,
    DistB: 0,
    PositionH: new CDrawingPositionH({ RelativeFrom: DrawingRelationH.column, Value: 0 }),
    PositionV: new CDrawingPositionV({ RelativeFrom: DrawingRelationV.paragraph, Value: 0 }),
  })
}

/** Returns a new text element for a graphic, with its size. It isn't inserted yet. */
export function holderFor(graphic: GraphicObjectBase, placement = new CDrawingPlacement()): CParagraphDrawing {
  const drawing = new CParagraphDrawing()
  graphic.recalculate()
  const { extX: Width, extY: Height } = graphic.getFrame()
  drawing.extent = new CDrawingExtent({ Width, Height }).share()
  drawing.placement = placement.share()
  drawing.graphic = graphic
  return drawing
}

interface InsertedDrawing {
  /** Width in mm. */
  readonly width: number
  /** Height in mm. */
  readonly height: number
  readonly pictureUrl?: string
  /** Drawing that is inserted instead of a picture. It keeps its own size. */
  readonly graphic?: GraphicObjectBase
  /** Whether text flows around the drawing. Otherwise it is inline. */
  readonly isFloating?: boolean
}

/**
 * Removes the selection and returns the paragraph in which something will be inserted. Returns undefined if only text
 * is possible there. A selection outside drawings then remains.
 */
export function paragraphForInsertion(document: Document): CParagraph | undefined {
  selectedDrawings(currentText(document))?.makePlaceAround()
  return acceptsInsertion(document) ? getCurrentParagraph(makePlaceInTexts(document)) : undefined
}

/** Inserts a drawing at the cursor instead of the selection, and selects it. Part of the caller's undo step. */
export function insertDrawing(
  manager: WordDrawingsManager,
  { width, height, pictureUrl = '', graphic, isFloating = false }: InsertedDrawing,
): CParagraphDrawing | undefined {
  const { document } = manager
  const paragraph = paragraphForInsertion(document)
  if (!paragraph) return undefined
  const shown = graphic ?? createPicture(pictureUrl, width, height)
  drawingFields.deleted.set(shown, false)
  const drawing = holderFor(shown, isFloating ? floatingPlacement(WrapKind.Square) : undefined)
  if (isFloating) drawing.relativeHeight = freshRelativeHeight(document)
  addAtCursor(paragraph, drawing)
  selectOnly(manager, shown)
  return drawing
}

/** Width and height in pixels. */
interface PictureSize {
  readonly width: number
  readonly height: number
}

/** Address of a picture with its size in pixels. */
export interface ImageRecord {
  readonly src: string
  readonly Image?: PictureSize | undefined
}

/**
 * Inserts inline pictures and shrinks those that are wider than their line. A single picture is selected. Part of the
 * caller's undo step.
 */
export function insertPictures(manager: WordDrawingsManager, images: readonly ImageRecord[]): void {
  const { document } = manager
  const size = availablePictureSize(manager)
  const paragraph = paragraphForInsertion(document)
  if (!paragraph) return
  const pictures: CPictureShape[] = []
  for (const { src, Image } of images) {
    if (!Image) continue
    const { width, height } = sizeOfPicture(Image, size.width)
    const picture = createPicture(src, width, height)
    addAtCursor(paragraph, holderFor(picture))
    pictures.push(picture)
  }
  const [picture] = pictures
  if (images.length === 1 && picture) selectOnly(manager, picture)
}

/** Returns the size in mm for a picture whose natural size is in pixels. `room` is the available width in mm. */
function sizeOfPicture(image: PictureSize, room: number): { width: number; height: number } {
  const natural = {
    width: Math.max(image.width * millimetresPerPixel, 1),
    height: Math.max(image.height * millimetresPerPixel, 1),
  }
  const width = Math.max(smallest, Math.min(Math.max(1, room), natural.width))
  return { width, height: Math.max(smallest, (width * natural.height) / natural.width) }
}

/** Height that a line needs below an inline picture, in mm. */
const restOfLine = 1

/**
 * Returns the room for something that must be seen as a whole, in mm. Its height is that of the page, and infinite in
 * text boxes, which can grow.
 */
export function roomOnPage(manager: WordDrawingsManager): Room {
  const { width, height } = availablePictureSize(manager)
  if (getTextTargetDrawing(manager) instanceof Shape) return { width, height: Infinity }
  const paragraph = getCurrentParagraph(currentText(manager.document))
  const { Before = 0 } = (paragraph && compiledProps(paragraph).ParaPr.Spacing) ?? {}
  return { width, height: height - Before - restOfLine }
}

/**
 * Returns the size of a picture in pixels. It is smaller than the natural one if the picture would otherwise be higher
 * than the page, even after it was fitted to the width of the text.
 */
export function sizeForPage(manager: WordDrawingsManager, natural: PictureSize): PictureSize {
  const room = roomOnPage(manager)
  const { width, height } = sizeOfPicture(natural, room.width)
  if (height <= room.height) return natural
  return { width: (width * room.height) / height / millimetresPerPixel, height: room.height / millimetresPerPixel }
}

/**
 * Returns the room for a picture at the cursor, in mm: the text box, cell, column or header without the paragraph's
 * indents.
 */
export function availablePictureSize(manager: WordDrawingsManager): Room {
  const paragraph = getCurrentParagraph(currentText(manager.document))
  const { width, height } = roomAround(manager, paragraph)
  const { Left = 0, Right = 0, FirstLine = 0 } = (paragraph && compiledProps(paragraph).ParaPr.Ind) ?? {}
  // An indented first line has less room than the others, but a hanging one doesn't have more.
  return { width: width - Left - Right - Math.max(FirstLine, 0), height }
}

function roomAround(manager: WordDrawingsManager, paragraph: CParagraph | undefined): Room {
  const { document } = manager
  const target = getTextTargetDrawing(manager)
  if (target instanceof Shape) {
    const { left, top, right, bottom } = textRect(target)
    const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = getBodyProps(target)
    const size = { width: right - left - lIns - rIns, height: bottom - top - tIns - bIns }
    if (size.width > 0 && size.height > 0) return size
  }
  const part = paragraph?.parts.at(-1)
  const { x, xLimit, y, yLimit } = document.getContentFrame(part?.page ?? 0)
  return { width: part ? part.xLimit - part.x : xLimit - x, height: yLimit - y }
}

/**
 * Returns the point where the user began to draw ink, in mm from the drawing's upper left corner. For shapes, this is
 * the corner itself.
 */
function beginningOf(graphic: GraphicObjectBase): Point {
  const { values: [x, y] = [] } = (isInk(graphic) && graphic.props.spPr.geometry?.paths?.[0]?.commands?.[0]) || {}
  return { x: Number(x ?? 0) / emuPerMillimetre, y: Number(y ?? 0) / emuPerMillimetre }
}

/**
 * Largest horizontal gap between strokes of the same figure, in mm. The dot of an "i" in a signature can be beside low
 * letters, and is then compared with a high one further away.
 */
const widestGap = 20

/**
 * Returns the paragraph of the ink figure, such as a signature, that a new stroke continues. Strokes of a figure have
 * the same width and are side by side. Marks that are one below the other, such as ticks in a list, are separate.
 */
function paragraphOfFigure(
  { owner }: WordDrawingsManager,
  stroke: GraphicObjectBase,
  page: number,
): CParagraph | undefined {
  if (!isInk(stroke)) return undefined
  const { offX = 0, offY = 0, extX = 0, extY = 0 } = stroke.getFrame()
  const isSideBySide = ({ x, y, width, height }: CParagraphDrawing): boolean =>
    x <= offX + extX + widestGap &&
    offX <= x + width + widestGap &&
    // The middle of the lower one is beside the other.
    Math.abs(y + height / 2 - offY - extY / 2) <= Math.max(height, extY) / 2
  const lineWidth = stroke.props.spPr.ln?.w
  return owner
    .getDrawings(page)
    .filter(other => isInk(other) && other.props.spPr.ln?.w === lineWidth && !shapeAround(other))
    .flatMap(other => holderOf(other) ?? [])
    .findLast(isSideBySide)?.paragraph
}

/**
 * Places a new drawing on the page where it was drawn, in front of the text. It is anchored to the paragraph where the
 * user began to draw, and ink that continues a figure to the paragraph of that figure. Part of the caller's undo step.
 */
export function anchorNewDrawing(manager: WordDrawingsManager, graphic: GraphicObjectBase, page: number): void {
  const { document } = manager
  drawingFields.deleted.set(graphic, false)
  const { offX: x = 0, offY: y = 0 } = graphic.getFrame()
  const beginning = beginningOf(graphic)
  const begun = { x: x + beginning.x, y: y + beginning.y, page }
  const paragraph = paragraphOfFigure(manager, graphic, page)
  const place = paragraph ? anchorPlaceIn(paragraph, begun) : anchorPlaceAt(document, begun)
  if (!place) return
  transformFields.offX.set(graphic, 0)
  transformFields.offY.set(graphic, 0)
  const drawing = holderFor(graphic, floatingPlacement(WrapKind.None))
  drawing.relativeHeight = freshRelativeHeight(document)
  anchorAtPoint(manager, drawing, place, { x, y, page })
}

/** Anchors a new drawing in the text and positions it at a point of the page. */
export function anchorAtPoint(
  { layout }: WordDrawingsManager,
  drawing: CParagraphDrawing,
  place: TextPlace,
  { x, y, page }: PagePlace,
): void {
  const { paragraph } = place.run
  const box = layout.pageBoxOf(page)
  if (paragraph) moveToPoint(drawing, x, y, anchorLayoutAt(paragraph, { x, y, page }, box), box.page)
  putAtPlace(drawing, place)
}
