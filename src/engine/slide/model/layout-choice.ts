import { ensureOwnFrame } from '../../common/drawing/control/commands/written-frame'
import { CTransform2D } from '../../common/drawing/format/transform'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields, shapeFields } from '../../common/drawing/objects/drawing-props'
import { hasFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { FillBox } from '../../common/graphics/renderer-base'
import { assignPlaces } from './assigned-places'
import { areOverlapping, boxOf, isSameBox } from './drawing-boxes'
import { fitTexts, fitToFonts } from './fitted-texts'
import type { MasterSlide } from './master-slide'
import { openForText, placeholderFor } from './new-slide'
import { pageFields } from './page-props'
import { fillsBox, placeInBox, placeOf, type ContentPlace } from './place-in-box'
import {
  isBody,
  isEmptyShape,
  isMarginal,
  placeholderOf,
  placeholdersAmong,
  type PlaceholderDrawing,
} from './placeholders'
import { removeFromPage } from './removed-drawings'
import { sharePlaces } from './shared-places'
import type { Slide } from './slide'
import { hasFixedBackground, isTextLegible } from './slide-background'
import { SlideLayoutType } from './slide-codes'
import type { SlideLayout } from './slide-layout'
import { addDrawing } from './slide-page'

/**
 * Returns the layout that a slide gets when it changes to another master: one of the same type, or else with the same
 * name, or else one for content. Undefined if that master has no layouts.
 */
export function findLikeLayout({ layouts }: MasterSlide, { layout }: Slide): SlideLayout | undefined {
  const nameOf = ({ props }: SlideLayout): string | undefined => props.matchingName || props.name
  const { type } = layout?.props ?? {}
  const name = layout && nameOf(layout)
  return (
    layouts.find(({ props }) => type !== undefined && props.type === type) ??
    layouts.find(other => name && nameOf(other) === name) ??
    layouts.find(({ props }) => props.type !== SlideLayoutType.title) ??
    layouts[0]
  )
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
  const offered = placeholdersAmong(layout.drawings).flatMap(({ drawing, placeholder }) =>
    drawing instanceof Shape ? [{ drawing, placeholder }] : [],
  )
  const placeholders = placeholdersAmong(slide.drawings)
  const { targets, free } = assignPlaces(placeholders, offered, { keepsKinds: moved !== undefined })
  const homeless = keepContents(
    slide,
    placeholders.filter(({ drawing }) => !targets.has(drawing)),
  )
  const formerPlaces = new Map(placeholders.map(found => [found.drawing, placeOnLayout(slide, found)]))
  const mayMove = (drawing: GraphicObjectBase): boolean => !moved?.has(drawing)
  const contents = homeless.length > 0 ? placeholdersAmong(slide.drawings) : []
  const boxes = new Map(
    contents.flatMap(({ drawing, placeholder }) =>
      isBody(placeholder) && !isEmptyShape(drawing) && mayMove(drawing) ? [[drawing, boxOf(drawing)]] : [],
    ),
  )
  const { colorMap } = slide
  const keepsColors = hasFixedBackground(slide) && isTextLegible(slide)
  pageFields.layout.set(slide, layout)
  // Text must stay legible on a background that doesn't change.
  if (keepsColors && !colorMap.isEqual(slide.colorMap)) pageFields.clrMap.set(slide, colorMap)
  moveToPlaces(targets, formerPlaces, mayMove)
  // New placeholders are inserted right above the existing ones, so that they cover no other drawings.
  let position = slide.drawings.findLastIndex(placeholderOf) + 1
  for (const { drawing, placeholder } of moved ? [] : free) {
    if (!isMarginal(placeholder)) addDrawing(slide, placeholderFor(drawing), position++)
  }
  shareWithOthers(slide, boxes, targets, offered)
  const [fontsBefore, fonts] = [before, layout].map(page => page?.theme?.props.fontScheme)
  if (fonts && !fontsBefore?.isEqual(fonts)) fitToFonts(slide)
  else fitTexts(slide, [...targets.keys(), ...homeless])
}

/**
 * Makes drawings placeholders of a new layout, and moves those that may move to their places there. `formerPlaces` are
 * those that the old layout had for them.
 */
function moveToPlaces(
  targets: ReadonlyMap<GraphicObjectBase, PlaceholderDrawing<Shape>>,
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

/**
 * Lets all contents share the places that some of them got if one without a place covers a place of the layout. `boxes`
 * has the contents with their former boxes.
 */
function shareWithOthers(
  slide: Slide,
  boxes: ReadonlyMap<GraphicObjectBase, FillBox>,
  targets: ReadonlyMap<GraphicObjectBase, PlaceholderDrawing>,
  offered: readonly PlaceholderDrawing[],
): void {
  const contents = [...boxes.keys()]
  const others = contents.filter(drawing => !targets.has(drawing))
  const places = contents.flatMap(drawing => targets.get(drawing) ?? [])
  if (places.length === 0 || !others.some(drawing => coversPlace(drawing, offered))) return
  // Pictures in the same place make room for each other, also when one is added or removed later.
  const pictures = others.filter(({ kind }) => kind === 'picture')
  for (const [index, picture] of pictures.entries()) moveInto(picture, places[index % places.length]!.placeholder)
  sharePlaces(
    slide,
    boxes,
    places.map(({ drawing }) => drawing),
  )
}

/** Whether a drawing is where a layout offers a place, other than for a date, a footer or a slide number. */
function coversPlace(drawing: GraphicObjectBase, offered: readonly PlaceholderDrawing[]): boolean {
  const box = boxOf(drawing)
  return offered.some(place => !isMarginal(place.placeholder) && areOverlapping(box, boxOf(place.drawing)))
}

/**
 * Removes those of the placeholders that are empty or have a date, a footer or a slide number. The others keep their
 * frames, also without a layout, and are returned.
 */
function keepContents(slide: Slide, placeholders: readonly PlaceholderDrawing[]): readonly GraphicObjectBase[] {
  return placeholders.flatMap(({ drawing, placeholder }) => {
    if (isEmptyShape(drawing) || isMarginal(placeholder)) {
      removeFromPage(slide, drawing)
      return []
    }
    drawing.recalculate()
    ensureOwnFrame(drawing)
    return [drawing]
  })
}

/** Returns the place on the layout that a drawing fills, or undefined if there is none. */
function placeOnLayout({ layout }: Slide, { drawing, placeholder }: PlaceholderDrawing): ContentPlace | undefined {
  const source = layout?.findPlaceholder(placeholder, drawing.parent?.isSingleBody?.(drawing) ?? false)
  return source && placeOf(source)
}

/** Returns the placeholders that the user has moved or resized, so that they aren't where the slide's layout puts them. */
export function findMoved(slide: Slide): ReadonlySet<GraphicObjectBase> {
  const isMoved = (found: PlaceholderDrawing): boolean => {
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
