import { placeInRows } from '../../common/drawing/control/commands/place-in-rows'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { FillBox } from '../../common/graphics/renderer-base'
import { areApart, areOverlapping, boxAround, boxOf, isSameBox, rounding } from './drawing-boxes'
import { fitInto, keepsProportions, placeInBox, placeOf, type ContentPlace } from './place-in-box'
import { drawingsInPlace, placeholderOf } from './placeholders'
import type { Slide } from './slide'

type Boxes = ReadonlyMap<GraphicObjectBase, FillBox>

/** Smallest distance, in mm, between a picture that grows and the contents beside it. */
const pictureDistance = 5

/**
 * Moves the contents of a slide into the area of some places, in the same arrangement as before. `boxes` has their former
 * boxes. But if all contents are pictures, each place is filled by those that are assigned to it. Must be called within
 * an undo step.
 */
export function sharePlaces(slide: Slide, boxes: Boxes, places: readonly GraphicObjectBase[]): void {
  const contents = [...boxes.keys()]
  if (contents.every(({ kind }) => kind === 'picture')) {
    for (const place of places) fillTogether(drawingsInPlace(contents, place), placeOf(place))
    return
  }
  const area = areaOf(places, slide, boxes)
  const arranged = withRoomOfPictures(boxes)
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
 * Returns the boxes of contents. If these are beside each other, the boxes of pictures and diagrams include the free room
 * around them. Because they keep their proportions, they would otherwise become smaller with each layout.
 */
function withRoomOfPictures(boxes: Boxes): Boxes {
  const row = [...boxes].toSorted(([, one], [, other]) => one.x - other.x)
  const isRow = row.every(([, { x }], index) => {
    const previous = row[index - 1]?.[1]
    return !previous || x >= previous.x + previous.width - rounding
  })
  if (!isRow) return boxes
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
  const around = boxAround(boxes)
  return (
    areApart(boxes) &&
    factors.every(other => Math.abs(other - factor) < 0.001) &&
    isSameBox(around, fitInto(area, around, true))
  )
}

/** Makes drawings as large as a place allows if none covers another. Must be called within an undo step. */
export function fillTogether(drawings: readonly GraphicObjectBase[], place: ContentPlace): void {
  for (const drawing of drawings) placeInBox(drawing, place)
  if (drawings.length > 1) placeInRows(drawings, place)
}

/**
 * Returns the area around some places, or only the largest place if a placeholder of the slide is in that area. Those in
 * `contents` don't count.
 */
function areaOf(places: readonly GraphicObjectBase[], { drawings }: Slide, contents: Boxes): FillBox {
  const boxes = places.map(boxOf)
  const area = boxAround(boxes)
  const isFree = drawings.every(
    other => contents.has(other) || !placeholderOf(other) || !areOverlapping(area, boxOf(other)),
  )
  return isFree
    ? area
    : boxes.reduce((one, other) => (one.width * one.height < other.width * other.height ? other : one))
}
