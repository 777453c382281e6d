import { hasFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { FillBox } from '../../common/graphics/renderer-base'
import { areOverlapping, boxOf, rounding } from './free-place'
import { isSameBox, placeInBox, placeOf } from './place-in-box'
import { isBody, placeholdersAmong } from './placeholders'
import type { Slide } from './slide'

/**
 * Moves the contents of a slide into the area of some places, in the same arrangement as before. But contents below
 * each other get places beside each other if the area is much flatter. `boxes` has their former boxes. Must be called
 * within an undo step.
 */
export function sharePlaces(
  slide: Slide,
  boxes: ReadonlyMap<GraphicObjectBase, FillBox>,
  places: readonly GraphicObjectBase[],
): void {
  const others = othersThan(boxes, slide)
  const area = areaOf(places, others)
  const former = boxAround([...boxes.values()])
  const isMuchFlatter = area.height / former.height < area.width / former.width / 2
  const arranged = (isMuchFlatter ? columnAsRow(boxes) : undefined) ?? boxes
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
function columnAsRow(
  boxes: ReadonlyMap<GraphicObjectBase, FillBox>,
): ReadonlyMap<GraphicObjectBase, FillBox> | undefined {
  const column = [...boxes].toSorted(([, one], [, other]) => one.y - other.y)
  const isBelow = ([, { y }]: (typeof column)[number], index: number): boolean => {
    const above = column[index - 1]?.[1]
    return !above || y >= above.y + above.height - rounding
  }
  if (!column.every(isBelow)) return undefined
  return new Map(column.map(([drawing], index) => [drawing, { x: index, y: 0, width: 1, height: 1 }]))
}

/**
 * Moves the contents of a slide back into their former boxes if they now cover one of the `fixed` drawings, and cover
 * nothing there. Must be called within an undo step.
 */
export function keepClearOf(
  slide: Slide,
  boxes: ReadonlyMap<GraphicObjectBase, FillBox>,
  fixed: readonly GraphicObjectBase[],
): void {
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
  return isSameBox(boxAround(contents.map(boxOf)), area) ? contents : []
}

function contentsAmong(drawings: readonly GraphicObjectBase[]): readonly GraphicObjectBase[] {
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
