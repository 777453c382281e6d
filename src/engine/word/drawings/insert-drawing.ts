import { createPicture } from '../../common/drawing/control/drawing-builders'
import { isInk } from '../../common/drawing/control/ink-tools'
import { getTextTargetDrawing } from '../../common/drawing/control/text-target'
import { emuPerMillimetre, millimetresPerPixel } from '../../common/base/constants/units'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import { drawingFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CPictureShape } from '../../common/drawing/objects/picture-shape'
import { Shape } from '../../common/drawing/objects/shape'
import { textRect } from '../../common/drawing/shape-text/text-frame'
import type { Point } from '../../common/graphics/matrix-2d'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { removeSelectedText } from '../blocks/enter-and-delete'
import type { Document } from '../document/document'
import { currentText } from '../document/position-types'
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
import { anchorLayoutAt, anchorPlaceAt, type PagePlace } from './anchors'
import { freshRelativeHeight } from './drawing-order'
import { selectOnly } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'

/** To the text on both sides of a new drawing, in mm. */
const usualDistance = 3.2
/** Pictures are at least as large, in mm. */
const smallest = 5

/** How drawings stand on the page that don't stand in their line. */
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

/** A drawing that stands nowhere yet, as large as what it carries. */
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
  /** In mm. */
  readonly width: number
  readonly height: number
  readonly pictureUrl?: string
  /** Goes before the picture, and has its own size. */
  readonly graphic?: GraphicObjectBase
  /** Text flows around it; otherwise it stands in the line. */
  readonly isFloating?: boolean
}

/** Where something comes into the text; what is selected has gone. */
export function paragraphForInsertion(document: Document): CParagraph | undefined {
  const text = currentText(document)
  selectedDrawings(text)?.makePlaceAround()
  removeSelectedText(text)
  return getCurrentParagraph(text)
}

/** Puts a drawing where the cursor stands, in the place of the selection, and selects it. Part of a step. */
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

/** A picture with its natural size, in pixels. */
export interface ImageRecord {
  readonly src: string
  readonly Image?: { readonly width: number; readonly height: number } | undefined
}

/** Puts pictures into the line, no wider than that. A single one is selected. Part of a step. */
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

/** In mm, for a picture in pixels that has so much room from left to right. */
export function sizeOfPicture(
  image: NonNullable<ImageRecord['Image']>,
  room: number,
): { width: number; height: number } {
  const natural = {
    width: Math.max(image.width * millimetresPerPixel, 1),
    height: Math.max(image.height * millimetresPerPixel, 1),
  }
  const width = Math.max(smallest, Math.min(Math.max(1, room), natural.width))
  return { width, height: Math.max(smallest, (width * natural.height) / natural.width) }
}

interface PictureRoom {
  readonly width: number
  readonly height: number
}

/** The room for a picture at the cursor: in a text box, a cell, a column or a header, between the indents. In mm. */
export function availablePictureSize(manager: WordDrawingsManager): PictureRoom {
  const paragraph = getCurrentParagraph(currentText(manager.document))
  const { width, height } = roomAround(manager, paragraph)
  const { Left = 0, Right = 0, FirstLine = 0 } = (paragraph && compiledProps(paragraph).ParaPr.Ind) ?? {}
  // In the first line there is less room, or none more than in the others.
  return { width: width - Left - Right - Math.max(FirstLine, 0), height }
}

function roomAround(manager: WordDrawingsManager, paragraph: CParagraph | undefined): PictureRoom {
  const { document } = manager
  const target = getTextTargetDrawing(manager)
  if (target instanceof Shape) {
    const { left, top, right, bottom } = textRect(target)
    const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = getBodyProps(target)
    const size = { width: right - left - lIns - rIns, height: bottom - top - tIns - bIns }
    if (size.width > 0 && size.height > 0) return size
  }
  const held = paragraph?.pages.at(-1)
  const { x, xLimit, y, yLimit } = document.getContentFrame(held?.page ?? 0)
  return { width: held ? held.xLimit - held.x : xLimit - x, height: yLimit - y }
}

/** Where the user has begun to draw, measured from the upper left corner in mm. Shapes begin there. */
function beginningOf(graphic: GraphicObjectBase): Point {
  const { values: [x, y] = [] } = (isInk(graphic) && graphic.props.spPr.geometry?.paths?.[0]?.commands?.[0]) || {}
  return { x: Number(x ?? 0) / emuPerMillimetre, y: Number(y ?? 0) / emuPerMillimetre }
}

/**
 * A new drawing stands on the page where it was drawn, in front of the text. The paragraph holds it in which it was begun. Part of a
 * step.
 */
export function anchorNewDrawing(manager: WordDrawingsManager, graphic: GraphicObjectBase, page: number): void {
  const { document } = manager
  drawingFields.deleted.set(graphic, false)
  const { offX: x = 0, offY: y = 0 } = graphic.getFrame()
  const beginning = beginningOf(graphic)
  const place = anchorPlaceAt(document, { x: x + beginning.x, y: y + beginning.y, page })
  if (!place) return
  transformFields.offX.set(graphic, 0)
  transformFields.offY.set(graphic, 0)
  const drawing = holderFor(graphic, floatingPlacement(WrapKind.None))
  drawing.relativeHeight = freshRelativeHeight(document)
  anchorAtPoint(manager, drawing, place, { x, y, page })
}

/** Anchors a new drawing at a place in the text, where it stands at the point of the page. */
export function anchorAtPoint(
  { layout }: WordDrawingsManager,
  drawing: CParagraphDrawing,
  place: TextPlace,
  { x, y, page }: PagePlace,
): void {
  const { paragraph } = place.run
  const box = layout.pageBoxOf(page)
  if (paragraph) moveToPoint(drawing, x, y, anchorLayoutAt(paragraph, page, box), box.page)
  putAtPlace(drawing, place)
}
