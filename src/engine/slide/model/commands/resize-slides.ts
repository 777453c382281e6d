import { emuPerMillimetre } from '../../../common/base/constants/units'
import { isSameLength, writeFrame } from '../../../common/drawing/control/commands/written-frame'
import { isNormalRotation } from '../../../common/drawing/format/rotation'
import type { CTransform2D } from '../../../common/drawing/format/transform'
import { shapeFields, transformFields } from '../../../common/drawing/objects/drawing-props'
import { applyImageSize } from '../../../common/drawing/objects/drawing-size'
import { hasFrame } from '../../../common/drawing/objects/drawing-transform'
import type { DrawingKind, GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { scaleTable } from '../../../word/tables/table-sizes'
import { runAction } from '../actions'
import { watchTextFit } from '../fitted-texts'
import type { CPresentation } from '../presentation'
import { CSlideSize, presentationFields } from '../presentation-props'
import { SlideAction } from '../slide-dfh'
import type { PageSize, SlidePage } from '../slide-page'
import { sizeInMillimetres } from '../slide-size'

/**
 * Changes the size of all slides, in mm. Drawings are moved and scaled with them. Text keeps its size, except in
 * diagrams and where it would no longer fit. Returns false if slides can't have this size.
 */
export function setSlideSize(presentation: CPresentation, { width, height }: PageSize): boolean {
  const [cx, cy] = [width, height].map(side => Math.round(side * emuPerMillimetre))
  const size = new CSlideSize({ cx, cy }).share()
  const { size: before } = presentation
  const after = sizeInMillimetres(size)
  // `sizeInMillimetres` replaces a size outside the allowed range with the default size.
  if (Math.abs(after.width - width) > 0.01 || Math.abs(after.height - height) > 0.01) return false
  const resize = (): void => {
    const fitSteps = presentation.slides.map(watchTextFit)
    for (const page of pagesOfThatSize(presentation)) scalePage(page, before, after)
    presentationFields.sldSz.set(presentation, size)
    // Most placeholders are as large as those of their layout, which have been scaled.
    for (const slide of presentation.slides) slide.onPlaceholdersChanged()
    for (const fit of fitSteps) fit()
    for (const page of pagesOfThatSize(presentation)) rememberFrames(page, after)
  }
  return runAction(presentation, SlideAction.SlideSize, resize, { pages: presentation.slides })
}

/**
 * Moves and scales the drawings and comments of a page to fit its new size. Must be called within an undo step, and
 * `rememberFrames` after it.
 */
export function scalePage(page: SlidePage, before: PageSize, after: PageSize): void {
  const across = after.width / before.width
  const down = after.height / before.height
  if (across === 1 && down === 1) return
  for (const drawing of page.drawings) {
    // Diagrams arrange their shapes again, with a font size that fits.
    const endWatch = drawing.watchMembers?.()
    const scale = (): void =>
      scaleDrawing(drawing, { across, down, proportion: proportionAfter(drawing, page, before, { across, down }) })
    if (keepsProportions.has(drawing.kind)) scaleOrRestore(drawing, before, after, scale)
    else scale()
    endWatch?.()
  }
  for (const comment of page.slideComments) comment.setPosition(comment.x * across, comment.y * down)
}

/** Returns all pages that have the size of the slides, so all except notes. */
function pagesOfThatSize({ slides, slideMasters }: CPresentation): readonly SlidePage[] {
  return [...slides, ...slideMasters.flatMap(master => [master, ...master.layouts])]
}

/** Kinds of drawings that keep their proportions, because they would be distorted otherwise. */
const keepsProportions: ReadonlySet<DrawingKind> = new Set(['picture', 'embeddedObject', 'group'])

interface SizedFrame {
  readonly page: PageSize
  readonly xfrm: Readonly<CTransform2D>
}

/** Frames of drawings on pages of several sizes, as long as nothing but the size of the page changes them. */
const framesBySize = new WeakMap<GraphicObjectBase, readonly SizedFrame[]>()

/**
 * Gives a drawing the frame that it had when its page had this size before, or else calls `scale`. Drawings that keep
 * their proportions would otherwise get smaller each time the size of the slides changes and changes back.
 */
function scaleOrRestore(drawing: GraphicObjectBase, before: PageSize, after: PageSize, scale: () => void): void {
  const { xfrm } = drawing.props.spPr
  if (!hasFrame(xfrm)) return
  const known = framesBySize.get(drawing) ?? []
  const isUnchanged = known.some(entry => isSameSize(entry.page, before) && isSameFrame(entry.xfrm, xfrm))
  const frames = isUnchanged ? known : [{ page: before, xfrm: xfrm.copy() }]
  framesBySize.set(drawing, frames)
  const earlier = frames.find(({ page }) => isSameSize(page, after))
  const { flipH, flipV } = xfrm
  if (earlier) shapeFields.xfrm.set(drawing, Object.assign(earlier.xfrm.copy(), { flipH, flipV }))
  else scale()
}

/**
 * Remembers the frames of scaled drawings for the new size of their page. Must be called after texts were fitted,
 * because groups grow with them.
 */
export function rememberFrames({ drawings }: SlidePage, size: PageSize): void {
  for (const drawing of drawings) {
    const others = framesBySize.get(drawing)?.filter(({ page }) => !isSameSize(page, size))
    if (others) framesBySize.set(drawing, [...others, { page: size, xfrm: drawing.props.spPr.xfrm.copy() }])
  }
}

function isSameFrame(one: Readonly<CTransform2D>, other: Readonly<CTransform2D>): boolean {
  const lengths = ['offX', 'offY', 'extX', 'extY', 'rot'] as const
  return lengths.every(name => isSameLength(one[name] ?? 0, other[name] ?? 0))
}

export const isSameSize = (one: PageSize, other: PageSize): boolean =>
  one.width === other.width && one.height === other.height

interface Factors {
  readonly across: number
  readonly down: number
}

/**
 * Returns the factor for both sides of a drawing that keeps its proportions, or undefined if it is stretched with its
 * page. What fills a page from edge to edge still does so afterwards: pictures on slides extend beyond them, but only as
 * far as necessary. Pictures and groups of the design are stretched, because texts have their places on them.
 */
function proportionAfter(
  { kind, props }: GraphicObjectBase,
  { drawingParentKind }: SlidePage,
  page: PageSize,
  { across, down }: Factors,
): number | undefined {
  if (!keepsProportions.has(kind)) return undefined
  const { offX: x = 0, offY: y = 0, extX = 0, extY = 0 } = props.spPr.xfrm
  const isWide = x <= edgeWidth && x + extX >= page.width - edgeWidth
  const isHigh = y <= edgeWidth && y + extY >= page.height - edgeWidth
  if (isWide && drawingParentKind !== 'slide') return undefined
  const least = Math.min(across, down)
  if (kind !== 'picture' || !isWide || !isHigh) return least
  const [partAcross, partDown] = [neededPart(x, extX, page.width), neededPart(y, extY, page.height)]
  return Math.max(least, partAcross * across, partDown * down)
}

/**
 * Returns the part of a picture's length that is needed to cover a page if the picture keeps its middle. `start` is its
 * distance from the edge of the page.
 */
function neededPart(start: number, length: number, pageLength: number): number {
  const middle = start + length / 2
  return (2 * Math.max(middle, pageLength - middle)) / length
}

/** Widest strip beside a drawing, in mm, with which it still counts as reaching the edge of the page. */
const edgeWidth = 0.5

function scaleDrawing(
  drawing: GraphicObjectBase,
  { across, down, proportion }: Factors & { readonly proportion: number | undefined },
): void {
  const { xfrm } = drawing.props.spPr
  // Placeholders without their own position get it from their layout.
  if (!hasFrame(xfrm)) return
  const { offX: x = 0, offY: y = 0, extX = 0, extY = 0, rot = 0, flipH = false, flipV = false } = xfrm
  const write = (left: number, top: number, width: number, height: number): void =>
    writeFrame(drawing, { x: left, y: top, extX: width, extY: height, rot, flipH, flipV })
  if (drawing instanceof CTableFrame) {
    if (drawing.table) scaleTable(drawing.table, across, down)
    write(x * across, y * down, extX * across, extY * down)
    return
  }
  const isUpright = isNormalRotation(rot)
  const width = extX * (proportion ?? (isUpright ? across : down))
  const height = extY * (proportion ?? (isUpright ? down : across))
  // The coordinates inside a diagram always match its size.
  if (drawing.kind === 'smartArt') {
    applyImageSize(drawing, { width, height })
    transformFields.chExtX.set(drawing, width)
    transformFields.chExtY.set(drawing, height)
  }
  write((x + extX / 2) * across - width / 2, (y + extY / 2) * down - height / 2, width, height)
}
