import { emuPerMillimetre } from '../../../common/base/constants/units'
import { writeFrame } from '../../../common/drawing/control/commands/written-frame'
import { isNormalRotation } from '../../../common/drawing/format/rotation'
import { transformFields } from '../../../common/drawing/objects/drawing-props'
import { applyImageSize } from '../../../common/drawing/objects/drawing-size'
import { hasFrame } from '../../../common/drawing/objects/drawing-transform'
import type { DrawingKind, GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { scaleTable } from '../../../word/tables/table-sizes'
import { runAction } from '../actions'
import type { CPresentation } from '../presentation'
import { CSlideSize, presentationFields } from '../presentation-props'
import { SlideAction } from '../slide-dfh'
import type { PageSize, SlidePage } from '../slide-page'
import { sizeInMillimetres } from '../slide-size'

/**
 * Changes the size of all slides, in mm. Drawings are moved and scaled with them. Text keeps its size, except in
 * diagrams. Returns false if slides can't have this size.
 */
export function setSlideSize(presentation: CPresentation, { width, height }: PageSize): boolean {
  const [cx, cy] = [width, height].map(side => Math.round(side * emuPerMillimetre))
  const size = new CSlideSize({ cx, cy }).share()
  const { size: before } = presentation
  const after = sizeInMillimetres(size)
  // `sizeInMillimetres` replaces a size outside the allowed range with the default size.
  if (Math.abs(after.width - width) > 0.01 || Math.abs(after.height - height) > 0.01) return false
  const resize = (): void => {
    for (const page of pagesOfThatSize(presentation)) scalePage(page, before, after)
    presentationFields.sldSz.set(presentation, size)
  }
  return runAction(presentation, SlideAction.SlideSize, resize, { pages: presentation.slides })
}

/** Moves and scales the drawings and comments of a page to fit its new size. Must be called within an undo step. */
export function scalePage(page: SlidePage, before: PageSize, after: PageSize): void {
  const across = after.width / before.width
  const down = after.height / before.height
  if (across === 1 && down === 1) return
  for (const drawing of page.drawings) {
    // Diagrams arrange their shapes again, with a font size that fits.
    const endWatch = drawing.watchMembers?.()
    scaleDrawing(drawing, { across, down, proportion: proportionAfter(drawing, page, before, { across, down }) })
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

interface Factors {
  readonly across: number
  readonly down: number
}

/**
 * Returns the factor for both sides of a drawing that keeps its proportions, or undefined if it is stretched with its
 * page. What fills a page from edge to edge still does so afterwards: pictures extend beyond the page, but only as far as
 * necessary, and groups in the background of slides are stretched.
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
  if (kind === 'group' && isWide && drawingParentKind !== 'slide') return undefined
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
  const { offX: x = 0, offY: y = 0, extX = 0, extY = 0, rot = 0 } = xfrm
  const write = (left: number, top: number, width: number, height: number): void => {
    const { flipH = false, flipV = false } = xfrm
    writeFrame(drawing, { x: left, y: top, extX: width, extY: height, rot, flipH, flipV })
  }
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
