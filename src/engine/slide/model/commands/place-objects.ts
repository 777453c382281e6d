import { PlaceholderType } from '../../../common/base/constants/drawing-codes'
import { createPicture } from '../../../common/drawing/control/commands/drawing-builders'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { getPasteOffset, moveBy } from '../../../common/drawing/control/commands/pasted-copies'
import { placeInRows } from '../../../common/drawing/control/commands/place-in-rows'
import { replaceSelectionWithImage } from '../../../common/drawing/control/commands/replace-with-image'
import { writeFrame } from '../../../common/drawing/control/commands/written-frame'
import type { CPlaceholder } from '../../../common/drawing/format/non-visual-properties'
import { drawingFields, nonVisualFields } from '../../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { getPictureFill } from '../../../common/drawing/objects/picture/image-ids'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { placeholderChain } from '../../../common/drawing/shape-text/placeholder-chain'
import type { FillBox } from '../../../common/graphics/renderer-base'
import { imageLoader } from '../../../common/images/image-loader'
import { runAction } from '../actions'
import { boxOf } from '../drawing-boxes'
import { pageFields } from '../page-props'
import { fitInto } from '../place-in-box'
import { isEmptyShape, isTitle, kindOf, placeholderOf, placeholdersAmong } from '../placeholders'
import type { CPresentation } from '../presentation'
import { fillTogether, picturesFilling } from '../shared-places'
import { SlideAction } from '../slide-dfh'
import { drawingsOn, type SlideDrawings } from '../slide-drawings'
import { addDrawing, detachDrawing, type PageSize, type SlidePage } from '../slide-page'
import { CSlideTiming } from '../timing/timing-tree'

const { chart, clipArt, dgm, obj, pic, tbl } = PlaceholderType

/** Placeholder types for each kind of content, in addition to those for any content. */
const placeholderKinds = { picture: [pic, clipArt], table: [tbl], chart: [chart], diagram: [dgm] } as const
export type PlacedKind = keyof typeof placeholderKinds

/**
 * Returns an empty placeholder for a kind of content: a selected one, or else the first one of the slide. Undefined if
 * there is none.
 */
export function findFreePlaceholder(page: SlidePage, kind: PlacedKind): Shape | undefined {
  if (page.drawingParentKind !== 'slide') return undefined
  const kinds: readonly PlaceholderType[] = placeholderKinds[kind]
  const isFree = (drawing: GraphicObjectBase): drawing is Shape => {
    const placeholder = placeholderOf(drawing)
    if (!placeholder || !isEmptyShape(drawing) || drawing.lock === 'other') return false
    const kind = kindOf(placeholder)
    return kind === obj || kinds.includes(kind)
  }
  const free = page.drawings.filter(isFree)
  const { selectedDrawings } = drawingsOn(page).controller
  return free.find(shape => selectedDrawings.includes(shape)) ?? free[0]
}

/** A place for new content on a slide. */
interface Place {
  readonly box: FillBox
  /** The placeholder that the content fills. */
  readonly placeholder?: Readonly<CPlaceholder> | undefined
  /** Index among the drawings of the page. */
  readonly position?: number
  /** The removed drawing whose animations the content takes over. */
  readonly replaced?: GraphicObjectBase
}

/** Removes an empty placeholder and returns its place for new content. Must be called within an undo step. */
export function vacatePlaceholder(page: SlidePage, shape: Shape): Place {
  const box = boxOf(shape)
  const position = detachDrawing(page, shape)
  drawingFields.deleted.set(shape, true)
  return { box, position, replaced: shape, placeholder: placeholderOf(shape) }
}

/** Adds a new drawing at the given place. Must be called within an undo step. */
export function placeObject(
  page: SlidePage,
  drawing: GraphicObjectBase,
  { placeholder, position, replaced }: Partial<Place>,
): void {
  addDrawing(page, drawing, position)
  const { timing } = page.props
  if (replaced && timing instanceof CSlideTiming) pageFields.timing.set(page, timing.handedOver(replaced, drawing))
  if (!placeholder) return
  const nvPr = drawing.props.nonVisual.nvPr.copy()
  nvPr.ph = placeholder.copy()
  nonVisualFields.nvPr.set(drawing, nvPr)
}

/**
 * Moves new drawings a little to the right and down if they would hide earlier ones of their kind. Must be called within an
 * undo step.
 */
export function moveBesideEarlier(page: SlidePage, added: readonly GraphicObjectBase[]): void {
  for (const drawing of added) drawing.recalculate()
  const others = page.drawings.filter(other => !added.includes(other))
  const offset = getPasteOffset(others, added, { sparesSmaller: true })
  if (offset > 0) for (const drawing of added) moveBy(drawing, offset, offset)
}

/** Selects only the given drawings. Must be called within an undo step. */
export function selectPlaced({ controller }: SlideDrawings, drawings: readonly GraphicObjectBase[]): void {
  clearSelection(controller)
  for (const drawing of drawings) selectDrawing(controller, drawing, 0)
}

/** Size of pictures that do not state one, such as some vector graphics, in mm. */
const usualSize: PageSize = { width: 50, height: 50 }

/**
 * Returns the pictures that fill a place of the layout, with the place, which new pictures can share. Undefined if there
 * are none, or if one of the new pictures is smaller than the place, such as a logo. `sizes` are those of the new
 * pictures, in mm.
 */
export function findPicturesInPlace(
  { drawings }: SlidePage,
  sizes: readonly PageSize[],
): { readonly place: Place; readonly pictures: readonly GraphicObjectBase[] } | undefined {
  for (const drawing of drawings.toReversed()) {
    const [source] = placeholderChain(drawing)
    if (!source) continue
    const box = boxOf(source)
    const areLarge = sizes.every(({ width, height }) => width >= box.width || height >= box.height)
    const pictures = areLarge ? picturesFilling(drawings, source) : []
    if (pictures.length > 0) return { place: { box, placeholder: placeholderOf(drawing) }, pictures }
  }
  return undefined
}

/**
 * Returns the area in the middle of a page that new drawings can fill, in mm. It leaves a title at the top free if at
 * least a third of the page remains.
 */
export function middleOf({ drawings, size }: SlidePage): FillBox {
  const titles = placeholdersAmong(drawings).filter(({ placeholder }) => isTitle(placeholder))
  const top = Math.max(0, ...titles.map(({ drawing }) => boxOf(drawing)).map(({ y, height }) => y + height))
  const isAtTop = top <= size.height / 3
  return isAtTop ? { x: 0, y: top, width: size.width, height: size.height - 2 * top } : { x: 0, y: 0, ...size }
}

/**
 * Adds pictures that are already loaded. They fill empty placeholders, the last of which they share if there are more
 * pictures. If no placeholder is empty, large ones share a place with the pictures that fill it. Others are in the middle
 * of the page, a little beside earlier ones that they would hide. No new picture covers another.
 */
export function insertPictures(presentation: CPresentation, ids: readonly string[]): boolean {
  const { editedPage, currentPage } = presentation
  const page = editedPage?.drawingParentKind === 'notes' ? currentPage : editedPage
  if (!page || ids.length === 0) return false
  return runAction(presentation, SlideAction.Drawings, () => {
    presentation.focus = 'slide'
    const sizes = ids.map(id => imageLoader.getNaturalSize(id) ?? usualSize)
    const filled = findPicturesInPlace(page, sizes)
    let place = filled?.place ?? { box: middleOf(page) }
    let sharing = [...(filled?.pictures ?? [])]
    const pictures = ids.map((id, index) => {
      const placeholder = findFreePlaceholder(page, 'picture')
      if (placeholder) {
        place = vacatePlaceholder(page, placeholder)
        sharing = []
      }
      const { x, y, width, height } = fitInto(place.box, sizes[index]!, place.placeholder !== undefined)
      const picture = createPicture(id, width, height)
      placeObject(page, picture, placeholder ? place : { placeholder: place.placeholder })
      writeFrame(picture, { x, y, extX: width, extY: height, rot: 0, flipH: false, flipV: false })
      sharing.push(picture)
      return picture
    })
    if (place.placeholder) fillTogether(sharing, place.box)
    else {
      if (sharing.length > 1) placeInRows(sharing, place.box)
      moveBesideEarlier(page, pictures)
    }
    selectPlaced(drawingsOn(page), pictures)
  })
}

/**
 * Replaces the first selected drawing with a loaded picture, as `replaceSelectionWithImage` does. Pictures that filled a
 * place of the layout fill it again afterwards.
 */
export function replaceWithPicture(presentation: CPresentation, imageId: string): void {
  const { slidePage, controller } = presentation.currentDrawings ?? {}
  if (!slidePage || !controller) return
  const [selected] = controller.selectedDrawings
  const [place] = selected ? placeholderChain(selected) : []
  const pictures = place ? picturesFilling(slidePage.drawings, place) : []
  runAction(presentation, SlideAction.Drawings, () => {
    if (replaceSelectionWithImage(controller, imageId) && place) fillTogether(pictures, boxOf(place))
  })
}

/** Minimum width and height of a picture that is fitted to the slide, in mm. */
const leastSide = 5

/** Makes the selected pictures as large as the slide allows and centres them. */
export function fitImagesToSlide(presentation: CPresentation): boolean {
  const { editedPage } = presentation
  if (!editedPage) return false
  const { controller } = drawingsOn(editedPage)
  const { selectedDrawings } = controller.activeGroup?.selection ?? controller
  const pictures = selectedDrawings.filter(({ kind }) => kind === 'picture' || kind === 'embeddedObject')
  if (pictures.length === 0) return false
  return runAction(presentation, SlideAction.Drawings, () => {
    const { width, height } = editedPage.size
    for (const picture of pictures) {
      const natural = imageLoader.getNaturalSize(getPictureFill(picture)?.rasterImageId ?? '')
      if (!natural) continue
      const fitted = fitInto({ x: 0, y: 0, width, height }, natural, true)
      const [extX, extY] = [Math.max(fitted.width, leastSide), Math.max(fitted.height, leastSide)]
      const { rot, flipH, flipV } = picture
      writeFrame(picture, { x: (width - extX) / 2, y: (height - extY) / 2, extX, extY, rot, flipH, flipV })
    }
  })
}
