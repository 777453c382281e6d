import { getPasteOffset, moveBy } from '../../common/drawing/control/commands/pasted-copies'
import type { DrawingKind, GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { Point } from '../../common/graphics/matrix-2d'
import { gap, placeInRows } from '../../common/drawing/control/commands/place-in-rows'
import { boxAround, boxOf } from '../model/drawing-boxes'
import { drawingsOn } from '../model/slide-drawings'
import { addDrawing, type PageSize, type SlidePage } from '../model/slide-page'
import {
  findFreePlaceholder,
  findPicturesInPlace,
  middleOf,
  placeObject,
  selectPlaced,
  vacatePlaceholder,
  type PlacedKind,
} from '../model/commands/place-objects'
import { placeInBox } from '../model/place-in-box'
import { fillTogether } from '../model/shared-places'

interface PastedDrawings {
  readonly tables: readonly GraphicObjectBase[]
  readonly drawings: readonly GraphicObjectBase[]
  /** Drawing with the text that was copied together with them. */
  readonly textDrawing?: GraphicObjectBase | undefined
  /** Whether that drawing is a new text box, which can be moved. */
  readonly isNewText?: boolean
}

/** Part of a slide, in mm. Without a position, it begins at the top left corner. */
type Area = PageSize & Partial<Point>

/** Kinds of drawings that fill an empty placeholder, as inserted ones do. */
const placedKinds: Partial<Record<DrawingKind, PlacedKind>> = {
  picture: 'picture',
  tableFrame: 'table',
  chart: 'chart',
  smartArt: 'diagram',
}

/**
 * Adds and selects new tables and drawings whose places in their own document mean nothing on a slide. A single one
 * without text fills an empty placeholder, and so does a drawing whose text was pasted into another text. Otherwise,
 * tables are below the text and each other, then drawings if there is room for all of them. If there isn't, drawings
 * are beside a new text box, smaller below another text, or in the middle. Must be called within an undo step.
 */
export function placePasted(
  page: SlidePage,
  { tables, drawings, textDrawing, isNewText = false }: PastedDrawings,
): void {
  const others = [...page.drawings]
  const pasted = [...tables, ...drawings]
  const canFill = !textDrawing || (!isNewText && tables.length === 0)
  if (canFill && pasted.length === 1 && fillPlaceholder(page, pasted[0]!)) return
  for (const drawing of pasted) {
    addDrawing(page, drawing)
    drawing.recalculate()
  }
  const [first, bottom] = isNewText ? [textDrawing] : [undefined, textDrawing && bottomOfText(textDrawing)]
  const column = [...(first ? [first] : []), ...tables]
  const hasRoom = heightOf([...column, ...drawings]) <= page.size.height - (bottom ?? 0)
  const isBelow = (textDrawing !== undefined || tables.length > 0) && hasRoom
  if (isBelow) for (const drawing of drawings) moveBy(drawing, (page.size.width - drawing.extX) / 2 - drawing.x, 0)
  else {
    const makeRoom = (): Area => (textDrawing ? makeRoomAtText(page.size, first, bottom) : middleOf(page))
    moveToMiddle(drawings, page.size, () => (tables.length > 0 ? page.size : makeRoom()))
  }
  stack(isBelow ? [...column, ...drawings] : column, page.size, bottom)
  const offset = getPasteOffset(others, pasted, { sparesSmaller: true })
  if (offset > 0) for (const drawing of [...(first ? [first] : []), ...pasted]) moveBy(drawing, offset, offset)
  selectPlaced(drawingsOn(page), pasted)
}

/**
 * Adds and selects a drawing in an empty placeholder for its kind. Tables keep their size: one that is wider than the
 * placeholder is in the middle of the slide, and one that would end below the slide begins higher. A large picture can
 * also join those that fill a placeholder. Returns false if there is no placeholder.
 */
function fillPlaceholder(page: SlidePage, drawing: GraphicObjectBase): boolean {
  const kind = placedKinds[drawing.kind]
  const placeholder = kind && findFreePlaceholder(page, kind)
  if (!placeholder) return kind === 'picture' && joinPictures(page, drawing)
  const place = vacatePlaceholder(page, placeholder)
  placeObject(page, drawing, place)
  drawing.recalculate()
  if (kind === 'table') {
    const { x, y, width } = place.box
    const left = drawing.extX > width ? drawing.x : x + (width - drawing.extX) / 2
    const top = Math.max(0, Math.min(y, page.size.height - drawing.extY))
    moveBy(drawing, left - drawing.x, top - drawing.y)
  } else placeInBox(drawing, place.box)
  selectPlaced(drawingsOn(page), [drawing])
  return true
}

/** Adds and selects a picture that shares a place with those that fill it. Returns false if there is no such place. */
function joinPictures(page: SlidePage, picture: GraphicObjectBase): boolean {
  const { extX: width = 0, extY: height = 0 } = picture.getFrame()
  const filled = findPicturesInPlace(page, [{ width, height }])
  if (!filled) return false
  const { place, pictures } = filled
  placeObject(page, picture, { placeholder: place.placeholder })
  fillTogether([...pictures, picture], place.box)
  selectPlaced(drawingsOn(page), [picture])
  return true
}

/** Returns the lower end of the text in a drawing, in mm on the slide. That of a table is its lower edge. */
function bottomOfText(drawing: GraphicObjectBase): number {
  drawing.recalculate()
  const { transform, measured } = (drawing instanceof Shape && drawing.shownText) || {}
  return transform && measured ? transform.mapY(0, measured.height) : drawing.y + drawing.extY
}

/** Returns the height of drawings below each other, in mm. */
function heightOf(drawings: readonly GraphicObjectBase[]): number {
  for (const drawing of drawings) drawing.recalculate()
  return drawings.reduce((sum, { extY }) => sum + extY + gap, 0)
}

/**
 * Moves each drawing below the one before it, and all of them up if there is no room below. The first one stays where it
 * is, unless it has to be below `bottom`, in mm. If the slide is too low, the last ones cover others.
 */
function stack(drawings: readonly GraphicObjectBase[], { height }: PageSize, bottom?: number): void {
  for (const drawing of drawings) {
    drawing.recalculate()
    if (bottom !== undefined) moveBy(drawing, 0, bottom + gap - drawing.y)
    bottom = drawing.y + drawing.extY
  }
  const distance = Math.min((bottom ?? 0) - height, drawings[0]?.y ?? 0)
  for (const drawing of drawings) {
    const y = drawing.y - Math.max(0, distance)
    moveBy(drawing, 0, Math.max(0, Math.min(y, height - drawing.extY)) - drawing.y)
  }
}

/**
 * Moves the drawings to the middle of the slide, where they keep their distances. If they need more room than the slide
 * has, or have no places because they were in a line of text, they are placed in rows. Rows and single drawings are in
 * the area that `makeRoom` returns.
 */
function moveToMiddle(drawings: readonly GraphicObjectBase[], size: PageSize, makeRoom: () => Area): void {
  if (drawings.length === 0) return
  const { x: left, y: top, width, height } = boxAround(drawings.map(boxOf))
  const hasPlaces = drawings.length > 1 && new Set(drawings.map(({ x, y }) => `${x} ${y}`)).size === drawings.length
  if (!hasPlaces || width > size.width || height > size.height) return placeInRows(drawings, makeRoom())
  for (const drawing of drawings) moveBy(drawing, (size.width - width) / 2 - left, (size.height - height) / 2 - top)
}

/**
 * Makes room for drawings that are too high to be below the text in their own size, and returns the area. A new text
 * box moves to the left edge, and they are beside it. Below another text, which ends at `bottom`, they become smaller.
 * If that would leave them less than a quarter of the slide's height, they get the whole slide.
 */
function makeRoomAtText(size: PageSize, newText?: GraphicObjectBase, bottom = size.height): Area {
  const { width, height } = size
  if (newText) {
    moveBy(newText, gap - newText.x, 0)
    const x = newText.x + newText.extX + gap
    return { x, y: 0, width: width - x - gap, height }
  }
  const rest = height - bottom - 2 * gap
  return rest < height / 4 ? size : { x: 0, y: bottom + gap, width, height: rest }
}
