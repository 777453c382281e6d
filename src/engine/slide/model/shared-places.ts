import { placeInRows } from '../../common/drawing/control/commands/place-in-rows'
import { hasFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { FillBox } from '../../common/graphics/renderer-base'
import { areApart, areOverlapping, boxOf, isSameBox, rounding } from './free-place'
import { fitInto, keepsProportions, placeInBox, placeOf, type ContentPlace } from './place-in-box'
import { drawingsInPlace, isBody, placeholdersAmong } from './placeholders'
import type { Slide } from './slide'

type Boxes = ReadonlyMap<GraphicObjectBase, FillBox>

/** Smallest distance, in mm, between a picture that grows and the contents beside it. */
const pictureDistance = 5

/**
 * Moves the contents of a slide into the area of some places, in the same arrangement as before. But contents below
 * each other get places beside each other if the area is much flatter. `boxes` has their former boxes. Must be called
 * within an undo step.
 */
export function sharePlaces(slide: Slide, boxes: Boxes, places: readonly GraphicObjectBase[]): void {
  const others = othersThan(boxes, slide)
  const area = areaOf(places, others)
  const former = boxAround([...boxes.values()])
  const isMuchFlatter = area.height / former.height < area.width / former.width / 1.5
  const arranged = (isMuchFlatter ? columnAsRow(boxes) : undefined) ?? withRoomOfPictures(boxes)
  const from = boxAround([...arranged.values()])
  const isFromBottom = places.every(place => placeOf(place).isFromBottom)
  const across = area.width / from.width
  const down = area.height / from.height
  for (const [drawing, { x, y, width, height }] of arranged) {
    placeInBox(drawing, {
      x: area.x + (x - from.x) * across,
      y: area.y + (y - from.y) * down,
      width: width * across,
      height: height * down,
      isFromBottom,
    })
  }
}

/**
 * Returns boxes of the same size beside each other for contents that are below each other, or undefined if they are
 * arranged in another way.
 */
function columnAsRow(boxes: Boxes): Boxes | undefined {
  const column = inOrder(boxes, 'y', 'height')
  return column && new Map(column.map(([drawing], index) => [drawing, { x: index, y: 0, width: 1, height: 1 }]))
}

/**
 * Returns the boxes of contents. If these are beside each other, the boxes of pictures and diagrams include the free room
 * around them. Because they keep their proportions, they would otherwise become smaller with each layout.
 */
function withRoomOfPictures(boxes: Boxes): Boxes {
  const row = inOrder(boxes, 'x', 'width')
  if (!row) return boxes
  const { y, height } = boxAround([...boxes.values()])
  const isPicture = (index: number): boolean => row[index] !== undefined && keepsProportions(row[index][0])
  const roomBetween = (index: number, next: number): number => {
    const [left, right] = [row[index]?.[1], row[next]?.[1]]
    if (!left || !right) return Infinity
    const room = Math.max(0, right.x - left.x - left.width - pictureDistance)
    return isPicture(index) && isPicture(next) ? room / 2 : room
  }
  return new Map(
    row.map(([drawing, box], index) => {
      if (!isPicture(index)) return [drawing, box]
      const room = Math.min(roomBetween(index - 1, index), roomBetween(index, index + 1))
      return [drawing, { x: box.x - room, y, width: box.width + 2 * room, height }]
    }),
  )
}

/** Returns contents in the order of their positions, or undefined if some of them overlap in this direction. */
function inOrder(
  boxes: Boxes,
  start: 'x' | 'y',
  size: 'width' | 'height',
): readonly (readonly [GraphicObjectBase, FillBox])[] | undefined {
  const sorted = [...boxes].toSorted(([, one], [, other]) => one[start] - other[start])
  const isAfterPrevious = ([, box]: (typeof sorted)[number], index: number): boolean => {
    const previous = sorted[index - 1]?.[1]
    return !previous || box[start] >= previous[start] + previous[size] - rounding
  }
  return sorted.every(isAfterPrevious) ? sorted : undefined
}

/**
 * Moves the contents of a slide back into their former boxes if they now cover one of the `fixed` drawings, and cover
 * nothing there. Must be called within an undo step.
 */
export function keepClearOf(slide: Slide, boxes: Boxes, fixed: readonly GraphicObjectBase[]): void {
  const covers = (box: FillBox, others: readonly GraphicObjectBase[]): boolean =>
    others.some(other => areOverlapping(box, boxOf(other)))
  if (![...boxes.keys()].some(drawing => covers(boxOf(drawing), fixed))) return
  const others = othersThan(boxes, slide)
  if ([...boxes.values()].some(box => covers(box, others))) return
  for (const [drawing, box] of boxes) placeInBox(drawing, box)
}

/** Returns the placeholders of a slide that are not among these drawings. */
function othersThan(
  among: Pick<ReadonlySet<GraphicObjectBase>, 'has'>,
  { drawings }: Slide,
): readonly GraphicObjectBase[] {
  return placeholdersAmong(drawings).flatMap(({ drawing }) => (among.has(drawing) ? [] : [drawing]))
}

/**
 * Returns the contents of a slide if `sharePlaces` has put them where they are. Returns an empty list if the layout has
 * enough places, or if the user has moved a content out of their area.
 */
export function findSharing(slide: Slide): readonly GraphicObjectBase[] {
  const contents = contentsAmong(slide.drawings)
  const places = contentsAmong(slide.layout?.drawings ?? [])
  const isPlaced = contents.every(({ props: { spPr } }) => hasFrame(spPr.xfrm) && !spPr.xfrm.rot)
  if (!isPlaced || places.length === 0 || contents.length <= places.length) return []
  const area = areaOf(places, othersThan(new Set(contents), slide))
  return areFilling(contents, area) ? contents : []
}

/** Whether drawings together are in the middle of an area, as large as their arrangement allows there. */
function areFilling(drawings: readonly GraphicObjectBase[], area: FillBox): boolean {
  const box = boxAround(drawings.map(boxOf))
  return isSameBox(box, fitInto(area, box, true))
}

/**
 * Returns the pictures that fill a place of the layout. `place` is the layout's placeholder. Returns an empty list if the
 * user has moved or resized one of them, if something else is in front of or behind them, or if somebody else is changing
 * one.
 */
export function picturesFilling(
  drawings: readonly GraphicObjectBase[],
  place: GraphicObjectBase,
): readonly GraphicObjectBase[] {
  const pictures = drawingsInPlace(drawings, place)
  const canMove = pictures.every(({ kind, rot, lock }) => kind === 'picture' && !rot && lock !== 'other')
  if (pictures.length === 0 || !canMove) return []
  const box = boxOf(place)
  const isAlone = drawings.every(other => pictures.includes(other) || !areOverlapping(boxOf(other), box))
  return isAlone && areArranged(pictures, box) ? pictures : []
}

/** Whether pictures are still in an area as `fillTogether` arranges them there: apart, and reduced by the same factor. */
function areArranged(pictures: readonly GraphicObjectBase[], area: FillBox): boolean {
  const boxes = pictures.map(boxOf)
  const [factor = 1, ...factors] = boxes.map(box => box.width / fitInto(area, box, true).width)
  return areApart(boxes) && factors.every(other => Math.abs(other - factor) < 0.001) && areFilling(pictures, area)
}

/** Makes drawings as large as a place allows if none covers another. Must be called within an undo step. */
export function fillTogether(drawings: readonly GraphicObjectBase[], place: ContentPlace): void {
  for (const drawing of drawings) placeInBox(drawing, place)
  if (drawings.length > 1) placeInRows(drawings, place)
}

/** Returns the placeholders for content among some drawings. */
export function contentsAmong(drawings: readonly GraphicObjectBase[]): readonly GraphicObjectBase[] {
  return placeholdersAmong(drawings).flatMap(({ drawing, placeholder }) => (isBody(placeholder) ? [drawing] : []))
}

/** Returns the area around some places, or only the largest place if another drawing is in that area. */
function areaOf(places: readonly GraphicObjectBase[], others: readonly GraphicObjectBase[]): FillBox {
  const boxes = places.map(boxOf)
  const area = boxAround(boxes)
  if (!others.some(other => areOverlapping(area, boxOf(other)))) return area
  return boxes.reduce((one, other) => (one.width * one.height < other.width * other.height ? other : one))
}

/** Returns the smallest box that contains all of these boxes. */
function boxAround(boxes: readonly FillBox[]): FillBox {
  const x = Math.min(...boxes.map(box => box.x))
  const y = Math.min(...boxes.map(box => box.y))
  const right = Math.max(...boxes.map(box => box.x + box.width))
  const bottom = Math.max(...boxes.map(box => box.y + box.height))
  return { x, y, width: right - x, height: bottom - y }
}
