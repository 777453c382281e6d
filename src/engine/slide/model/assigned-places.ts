import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { isBody, isEmptyShape, isForText, kindOf, type PlaceholderDrawing } from './placeholders'

type KindOfPlace = (one: PlaceholderDrawing) => PlaceholderType

/** Subtitles count as other texts, so that texts keep their order in layouts with and without a subtitle. */
const presentKind: KindOfPlace = ({ placeholder }) => {
  const kind = kindOf(placeholder)
  return kind === PlaceholderType.subTitle ? PlaceholderType.body : kind
}

/**
 * Returns which kind of place each drawing looks for in a new layout. Pictures, tables and charts look for one that takes
 * any content if they had to take a place for text, or if the layout has none like theirs. So do all contents if the
 * layout has enough places for any content and no others.
 */
function soughtKinds(placeholders: readonly PlaceholderDrawing[], offered: readonly PlaceholderDrawing[]): KindOfPlace {
  const places = offered.filter(({ placeholder }) => isBody(placeholder))
  const contents = placeholders.filter(one => isBody(one.placeholder) && !isEmptyShape(one.drawing))
  const suitsAll = contents.length <= places.length && places.every(one => presentKind(one) === PlaceholderType.obj)
  const kinds = new Set(places.map(presentKind))
  return one => {
    const isOutOfPlace = one.drawing.kind !== 'shape' && (isForText(one.placeholder) || !kinds.has(presentKind(one)))
    return isBody(one.placeholder) && (suitsAll || isOutOfPlace) ? PlaceholderType.obj : presentKind(one)
  }
}

/** Whether the content of one placeholder can move into the other one. */
function suits(one: Readonly<CPlaceholder>, other: Readonly<CPlaceholder>): boolean {
  return kindOf(one) === kindOf(other) || (isBody(one) && isBody(other))
}

/**
 * Whether a place of a layout is meant for the drawing: places for text are for shapes, and those for pictures, charts
 * and tables are for other drawings.
 */
function isMeantFor({ kind }: GraphicObjectBase, place: Readonly<CPlaceholder>): boolean {
  return kindOf(place) === PlaceholderType.obj || isForText(place) === (kind === 'shape')
}

/**
 * Leaves out placeholders if there are more than `count`: first empty ones, and then texts, because other places suit
 * texts better than pictures.
 */
function withoutSurplus(placeholders: readonly PlaceholderDrawing[], count: number): readonly PlaceholderDrawing[] {
  const rankOf = ({ drawing }: PlaceholderDrawing): number =>
    isEmptyShape(drawing) ? 2 : drawing.kind === 'shape' ? 1 : 0
  const kept = new Set(placeholders.toSorted((one, other) => rankOf(one) - rankOf(other)).slice(0, count))
  return placeholders.filter(one => kept.has(one))
}

/**
 * Pairs placeholders of a slide with those of a layout, all of which look for or offer the same kind of place. They are
 * paired by index if all of them had places of one kind before, too, and the layout has all of these indexes. Otherwise,
 * they are paired in their order.
 */
function pairAlike<Offered extends PlaceholderDrawing>(
  placeholders: readonly PlaceholderDrawing[],
  offered: readonly Offered[],
): readonly (readonly [PlaceholderDrawing, Offered | undefined])[] {
  const paired = withoutSurplus(placeholders, offered.length)
  const byNumber = new Map(offered.map(found => [found.placeholder.idx, found]))
  const hasNumbers =
    new Set(paired.map(presentKind)).size === 1 && paired.every(({ placeholder }) => byNumber.has(placeholder.idx))
  return paired.map((one, index) => [one, hasNumbers ? byNumber.get(one.placeholder.idx) : offered[index]])
}

/**
 * Gives placeholders of a slide their places in a layout. `free` are the places that remain. First, placeholders of the
 * same kind are paired. The others take a free place that is meant for them, or else any that suits them, those with
 * content first. If no place is free for content, it gets that of an empty placeholder. Pictures, tables and charts take
 * places for text only if the layout has no others, because they would be tiny in those for headings. With `keepsKinds`,
 * placeholders look for a place like the one that they have, even if the layout has a better one.
 */
export function assignPlaces(
  placeholders: readonly PlaceholderDrawing[],
  offered: readonly PlaceholderDrawing<Shape>[],
  { keepsKinds }: { readonly keepsKinds: boolean },
): {
  readonly targets: ReadonlyMap<GraphicObjectBase, PlaceholderDrawing<Shape>>
  readonly free: ReadonlySet<PlaceholderDrawing<Shape>>
} {
  const kindOfPlace = keepsKinds ? presentKind : soughtKinds(placeholders, offered)
  const targets = new Map<GraphicObjectBase, PlaceholderDrawing<Shape>>()
  const free = new Set(offered)
  const give = (drawing: GraphicObjectBase, target: PlaceholderDrawing<Shape> | undefined): void => {
    if (target && free.delete(target)) targets.set(drawing, target)
  }
  for (const kind of new Set(placeholders.map(kindOfPlace))) {
    const isAlike = (one: PlaceholderDrawing): boolean => kindOfPlace(one) === kind
    for (const [{ drawing }, target] of pairAlike(placeholders.filter(isAlike), offered.filter(isAlike)))
      give(drawing, target)
  }
  const inOrder = placeholders.toSorted(
    (one, other) => Number(isEmptyShape(one.drawing)) - Number(isEmptyShape(other.drawing)),
  )
  for (const { drawing, placeholder } of inOrder) {
    if (targets.has(drawing)) continue
    const isMeant = (target: PlaceholderDrawing): boolean => isMeantFor(drawing, target.placeholder)
    const needsOwnKind = drawing.kind !== 'shape' && offered.some(one => isBody(one.placeholder) && isMeant(one))
    const isSuitable = (target: PlaceholderDrawing): boolean =>
      suits(placeholder, target.placeholder) && (!needsOwnKind || isMeant(target))
    const suitable = [...free].filter(isSuitable)
    const target = suitable.find(isMeant) ?? suitable[0]
    if (target || isEmptyShape(drawing)) {
      give(drawing, target)
      continue
    }
    const [empty, place] = [...targets].find(([other, place]) => isEmptyShape(other) && isSuitable(place)) ?? []
    if (!empty || !place) continue
    targets.delete(empty)
    targets.set(drawing, place)
  }
  return { targets, free }
}
