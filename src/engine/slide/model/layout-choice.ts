import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { ensureOwnFrame } from '../../common/drawing/control/commands/written-frame'
import { CTransform2D } from '../../common/drawing/format/transform'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields, shapeFields } from '../../common/drawing/objects/drawing-props'
import { hasFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { isTextEmpty } from '../../word/blocks/text-queries'
import { areOverlapping, boxOf, isSameBox } from './drawing-boxes'
import { fitTexts, fitToFonts } from './fitted-texts'
import type { MasterSlide } from './master-slide'
import { openForText, placeholderFor } from './new-slide'
import { pageFields } from './page-props'
import { fillsBox, placeInBox, placeOf, type ContentPlace } from './place-in-box'
import { isBody, isForText, isMarginal, kindOf, placeholderOf, placeholdersAmong } from './placeholders'
import { removeFromPage } from './removed-drawings'
import { sharePlaces } from './shared-places'
import type { Slide } from './slide'
import { hasFixedBackground, isTextLegible } from './slide-background'
import { SlideLayoutType } from './slide-codes'
import type { SlideLayout } from './slide-layout'
import { addDrawing } from './slide-page'

interface WantedLayout {
  readonly type?: SlideLayoutType | undefined
  /** Names of the layout. Only the first one that is not empty is used. */
  readonly names?: readonly (string | undefined)[]
  /** Whether a title layout is replaced by a title layout. Otherwise it is replaced by one for content. */
  readonly exactly?: boolean
}

/** Returns the layout of a master that matches best, or undefined if the master has no layouts. */
export function findLayout(
  { layouts }: Pick<MasterSlide, 'layouts'>,
  { type, names = [], exactly = false }: WantedLayout,
): SlideLayout | undefined {
  const ofType = (wantedType: SlideLayoutType): SlideLayout | undefined =>
    layouts.find(({ props }) => props.type === wantedType)
  const { title, obj, tx } = SlideLayoutType
  const sought =
    type === title && !exactly ? (ofType(obj) ?? ofType(tx)) : type === undefined ? undefined : ofType(type)
  const name = names.find(Boolean)
  return (
    sought ??
    (name === undefined ? undefined : layouts.find(({ props }) => (props.matchingName || props.name) === name)) ??
    layouts.find(({ props }) => props.type !== title) ??
    layouts[0]
  )
}

/**
 * Returns the layout that a slide gets when it changes to another master, or undefined if that master has no layouts.
 */
export function findLikeLayout(master: MasterSlide, { layout }: Slide): SlideLayout | undefined {
  const { type, matchingName, name } = layout?.props ?? {}
  return findLayout(master, { type, names: [matchingName, name], exactly: true })
}

const isEmptyPlaceholder = (drawing: GraphicObjectBase): boolean =>
  drawing instanceof Shape && drawing.kind === 'shape' && (!drawing.textContent || isTextEmpty(drawing.textContent))

/** Whether the content of one placeholder can move into the other one. */
function suits(one: Readonly<CPlaceholder>, other: Readonly<CPlaceholder>): boolean {
  return kindOf(one) === kindOf(other) || (isBody(one) && isBody(other))
}

interface PlaceholderOf<Drawing extends GraphicObjectBase = GraphicObjectBase> {
  readonly drawing: Drawing
  readonly placeholder: Readonly<CPlaceholder>
}

type KindOfPlace = (one: PlaceholderOf) => PlaceholderType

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
function soughtKinds(placeholders: readonly PlaceholderOf[], offered: readonly PlaceholderOf[]): KindOfPlace {
  const places = offered.filter(({ placeholder }) => isBody(placeholder))
  const contents = placeholders.filter(one => isBody(one.placeholder) && !isEmptyPlaceholder(one.drawing))
  const suitsAll = contents.length <= places.length && places.every(one => presentKind(one) === PlaceholderType.obj)
  const kinds = new Set(places.map(presentKind))
  return one => {
    const isOutOfPlace = one.drawing.kind !== 'shape' && (isForText(one.placeholder) || !kinds.has(presentKind(one)))
    return isBody(one.placeholder) && (suitsAll || isOutOfPlace) ? PlaceholderType.obj : presentKind(one)
  }
}

/**
 * Whether a place of a layout is meant for the drawing: places for text are for shapes, and those for pictures, charts
 * and tables are for other drawings.
 */
function isMeantFor({ kind }: GraphicObjectBase, place: Readonly<CPlaceholder>): boolean {
  return kindOf(place) === PlaceholderType.obj || isForText(place) === (kind === 'shape')
}

/**
 * Pairs placeholders of a slide with those of a layout, all of which look for or offer the same kind of place. They are
 * paired by index if all of them had places of one kind before, too, and the layout has all of these indexes. Otherwise,
 * they are paired in their order. If the layout has fewer placeholders, empty ones of the slide are left out, and then
 * texts, because other places suit texts better than pictures.
 */
function pairAlike<Offered extends PlaceholderOf>(
  placeholders: readonly PlaceholderOf[],
  offered: readonly Offered[],
): readonly (readonly [PlaceholderOf, Offered | undefined])[] {
  const remaining = [...placeholders]
  const isEmpty = ({ drawing }: PlaceholderOf): boolean => isEmptyPlaceholder(drawing)
  const isText = ({ drawing }: PlaceholderOf): boolean => drawing.kind === 'shape'
  for (const isLeftOut of [isEmpty, isText]) {
    for (let last = remaining.length - 1; last >= 0 && remaining.length > offered.length; last--) {
      if (isLeftOut(remaining[last]!)) remaining.splice(last, 1)
    }
  }
  const byNumber = new Map(offered.map(found => [found.placeholder.idx, found]))
  const hasNumbers =
    new Set(remaining.map(presentKind)).size === 1 &&
    remaining.every(({ placeholder }) => byNumber.has(placeholder.idx))
  return remaining.map((one, index) => [one, hasNumbers ? byNumber.get(one.placeholder.idx) : offered[index]])
}

/**
 * Gives placeholders of a slide their places in a layout. `free` are the places that remain. First, placeholders of the
 * same kind are paired. The others take a free place that is meant for them, or else any that suits them, those with
 * content first. If no place is free for content, it gets that of an empty placeholder. Pictures, tables and charts take
 * places for text only if the layout has no others, because they would be tiny in those for headings.
 */
function assignPlaces(
  placeholders: readonly PlaceholderOf[],
  offered: readonly PlaceholderOf<Shape>[],
  kindOfPlace: KindOfPlace,
): {
  readonly targets: Map<GraphicObjectBase, PlaceholderOf<Shape>>
  readonly free: ReadonlySet<PlaceholderOf<Shape>>
} {
  const targets = new Map<GraphicObjectBase, PlaceholderOf<Shape>>()
  const free = new Set(offered)
  const give = (drawing: GraphicObjectBase, target: PlaceholderOf<Shape> | undefined): void => {
    if (target && free.delete(target)) targets.set(drawing, target)
  }
  for (const kind of new Set(placeholders.map(kindOfPlace))) {
    const isAlike = (one: PlaceholderOf): boolean => kindOfPlace(one) === kind
    for (const [{ drawing }, target] of pairAlike(placeholders.filter(isAlike), offered.filter(isAlike)))
      give(drawing, target)
  }
  const inOrder = [...placeholders].sort(
    (a, b) => Number(isEmptyPlaceholder(a.drawing)) - Number(isEmptyPlaceholder(b.drawing)),
  )
  for (const { drawing, placeholder } of inOrder) {
    if (targets.has(drawing)) continue
    const isMeant = (target: PlaceholderOf): boolean => isMeantFor(drawing, target.placeholder)
    const needsOwnKind = drawing.kind !== 'shape' && offered.some(one => isBody(one.placeholder) && isMeant(one))
    const isSuitable = (target: PlaceholderOf): boolean =>
      suits(placeholder, target.placeholder) && (!needsOwnKind || isMeant(target))
    const suitable = [...free].filter(isSuitable)
    const target = suitable.find(isMeant) ?? suitable[0]
    if (target || isEmptyPlaceholder(drawing)) {
      give(drawing, target)
      continue
    }
    const [empty, taken] = [...targets].find(([other, held]) => isEmptyPlaceholder(other) && isSuitable(held)) ?? []
    if (!empty || !taken) continue
    targets.delete(empty)
    targets.set(drawing, taken)
  }
  return { targets, free }
}

/**
 * Changes the layout of a slide. Placeholders move into matching ones of the layout. If there is none, empty
 * placeholders, dates, footers and slide numbers are removed. Other content keeps its position, unless the layout has a
 * place there. Then all contents share the places that some of them got. The remaining placeholders of the layout are
 * added, except for dates, footers and slide numbers. With `moved`, which is a result of `findMoved`, only the look of the
 * slide changes: these placeholders stay where they are, and deleted ones don't come back. Must be called within an undo
 * step.
 */
export function followLayout(
  slide: Slide,
  layout: SlideLayout,
  { moved }: { readonly moved?: ReadonlySet<GraphicObjectBase> } = {},
): void {
  const before = slide.layout
  if (before === layout) return
  const offered = layout.drawings.flatMap(drawing => {
    const placeholder = placeholderOf(drawing)
    return drawing instanceof Shape && placeholder ? [{ drawing, placeholder }] : []
  })
  const placeholders = placeholdersAmong(slide.drawings)
  const { targets, free } = assignPlaces(
    placeholders,
    offered,
    moved ? presentKind : soughtKinds(placeholders, offered),
  )
  const homeless = keepContents(
    slide,
    placeholders.filter(({ drawing }) => !targets.has(drawing)),
  )
  const layoutPlaces = new Map(placeholders.map(found => [found.drawing, placeOnLayout(slide, found)]))
  const mayMove = (drawing: GraphicObjectBase): boolean => !moved?.has(drawing)
  const contents = placeholdersAmong(slide.drawings).flatMap(({ drawing, placeholder }) =>
    homeless.length > 0 && isBody(placeholder) && mayMove(drawing) ? [drawing] : [],
  )
  const boxes = new Map(contents.map(drawing => [drawing, boxOf(drawing)]))
  const { colorMap } = slide
  const keepsColors = hasFixedBackground(slide) && isTextLegible(slide)
  pageFields.layout.set(slide, layout)
  // Text must stay legible on a background that doesn't change.
  if (keepsColors && !colorMap.isEqual(slide.colorMap)) pageFields.clrMap.set(slide, colorMap)
  moveToPlaces(targets, layoutPlaces, mayMove)
  // New placeholders are inserted right above the existing ones, so that they cover no other drawings.
  let position = slide.drawings.findLastIndex(placeholderOf) + 1
  for (const { drawing, placeholder } of moved ? [] : free) {
    if (!isMarginal(placeholder)) addDrawing(slide, placeholderFor(drawing), position++)
  }
  const crowded = contents.filter(drawing => !targets.has(drawing))
  const places = contents.flatMap(drawing => targets.get(drawing) ?? [])
  if (places.length > 0 && crowded.some(drawing => coversPlace(drawing, offered))) {
    // Pictures in the same place make room for each other, also when one is added or removed later.
    const pictures = crowded.filter(({ kind }) => kind === 'picture')
    for (const [index, picture] of pictures.entries()) moveInto(picture, places[index % places.length]!.placeholder)
    sharePlaces(
      slide,
      boxes,
      places.map(({ drawing }) => drawing),
    )
  }
  const [fontsBefore, fonts] = [before, layout].map(page => page?.theme?.props.fontScheme)
  if (fonts && !fontsBefore?.isEqual(fonts)) fitToFonts(slide)
  else fitTexts(slide, [...targets.keys(), ...homeless])
}

/**
 * Makes drawings placeholders of a new layout, and moves those that may move to their places there. `formerPlaces` are
 * those that the old layout had for them.
 */
function moveToPlaces(
  targets: ReadonlyMap<GraphicObjectBase, PlaceholderOf<Shape>>,
  formerPlaces: ReadonlyMap<GraphicObjectBase, ContentPlace | undefined>,
  mayMove: (drawing: GraphicObjectBase) => boolean,
): void {
  for (const [drawing, { placeholder, drawing: source }] of targets) {
    moveInto(drawing, placeholder)
    if (!mayMove(drawing)) continue
    if (drawing.kind === 'shape') {
      shapeFields.xfrm.set(drawing, new CTransform2D())
      continue
    }
    const [from, to] = [formerPlaces.get(drawing), placeOf(source)]
    // If both layouts have the same box for the drawing, it keeps the position that the user has chosen.
    if (!from || !isSameBox(from, to)) placeInBox(drawing, to)
  }
}

/** Whether a drawing is where a layout offers a place, other than for a date, a footer or a slide number. */
function coversPlace(drawing: GraphicObjectBase, offered: readonly PlaceholderOf[]): boolean {
  const box = boxOf(drawing)
  return offered.some(place => !isMarginal(place.placeholder) && areOverlapping(box, boxOf(place.drawing)))
}

/**
 * Removes those of the placeholders that are empty or have a date, a footer or a slide number. The others keep their
 * frames, also without a layout, and are returned.
 */
function keepContents(slide: Slide, placeholders: readonly PlaceholderOf[]): readonly GraphicObjectBase[] {
  return placeholders.flatMap(({ drawing, placeholder }) => {
    if (isEmptyPlaceholder(drawing) || isMarginal(placeholder)) {
      removeFromPage(slide, drawing)
      return []
    }
    drawing.recalculate()
    ensureOwnFrame(drawing)
    return [drawing]
  })
}

/** Returns the place on the layout that a drawing fills, or undefined if there is none. */
function placeOnLayout({ layout }: Slide, { drawing, placeholder }: PlaceholderOf): ContentPlace | undefined {
  const source = layout?.findPlaceholder(placeholder, drawing.parent?.isSingleBody?.(drawing) ?? false)
  return source && placeOf(source)
}

/** Returns the placeholders that the user has moved or resized, so that they aren't where the slide's layout puts them. */
export function findMoved(slide: Slide): ReadonlySet<GraphicObjectBase> {
  const isMoved = (found: PlaceholderOf): boolean => {
    const { xfrm } = found.drawing.props.spPr
    if (!hasFrame(xfrm)) return false
    const place = placeOnLayout(slide, found)
    return !place || Boolean(xfrm.rot) || !fillsBox(found.drawing, place)
  }
  return new Set(placeholdersAmong(slide.drawings).flatMap(found => (isMoved(found) ? [found.drawing] : [])))
}

/** Assigns the drawing to a placeholder of the layout. */
function moveInto(drawing: GraphicObjectBase, offered: Readonly<CPlaceholder>): void {
  const ph = offered.copy()
  ph.hasCustomPrompt = undefined
  const nvPr = Object.assign(drawing.props.nonVisual.nvPr.copy(), { ph })
  nonVisualFields.nvPr.set(drawing, nvPr)
  openForText(drawing)
}
