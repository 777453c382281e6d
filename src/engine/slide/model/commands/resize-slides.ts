import { emuPerMillimetre } from '../../../common/base/constants/units'
import { writeFrame } from '../../../common/drawing/control/written-frame'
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

/** Other sides for all slides, in mm. What stands on them moves and grows along; text keeps its size. */
export function setSlideSize(presentation: CPresentation, { width, height }: PageSize): boolean {
  const [cx, cy] = [width, height].map(side => Math.round(side * emuPerMillimetre))
  const size = new CSlideSize({ cx, cy }).share()
  const { size: before } = presentation
  const after = sizeInMillimetres(size)
  // Sides that nobody can work with would count as others.
  if (Math.abs(after.width - width) > 0.01 || Math.abs(after.height - height) > 0.01) return false
  const resize = (): void => {
    for (const page of pagesOfThatSize(presentation)) scalePage(page, before, after)
    presentationFields.sldSz.set(presentation, size)
  }
  return runAction(presentation, SlideAction.SlideSize, resize, { pages: presentation.slides })
}

/** What stands on the page moves and grows with it. Part of a step. */
export function scalePage({ drawings, slideComments }: SlidePage, before: PageSize, after: PageSize): void {
  const across = after.width / before.width
  const down = after.height / before.height
  if (across === 1 && down === 1) return
  for (const drawing of drawings) {
    // Diagrams arrange their shapes anew, with letters that fit.
    const endWatch = drawing.watchMembers?.()
    scaleDrawing(drawing, across, down)
    endWatch?.()
  }
  for (const comment of slideComments) comment.setPosition(comment.x * across, comment.y * down)
}

/** All but notes. */
function pagesOfThatSize({ slides, slideMasters }: CPresentation): readonly SlidePage[] {
  return [...slides, ...slideMasters.flatMap(master => [master, ...master.layouts])]
}

/** Others would be distorted. */
const keepsProportions: ReadonlySet<DrawingKind> = new Set(['picture', 'embeddedObject', 'group'])

function scaleDrawing(drawing: GraphicObjectBase, across: number, down: number): void {
  const { xfrm } = drawing.props.spPr
  // Placeholders without a place of their own follow their layout.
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
  const least = Math.min(across, down)
  const isUpright = isNormalRotation(rot)
  const width = extX * (keepsProportions.has(drawing.kind) ? least : isUpright ? across : down)
  const height = extY * (keepsProportions.has(drawing.kind) ? least : isUpright ? down : across)
  // What a diagram holds is always as large as itself.
  if (drawing.kind === 'smartArt') {
    applyImageSize(drawing, { width, height })
    transformFields.chExtX.set(drawing, width)
    transformFields.chExtY.set(drawing, height)
  }
  write((x + extX / 2) * across - width / 2, (y + extY / 2) * down - height / 2, width, height)
}
