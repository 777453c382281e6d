/** Moves and resizes drawings on sheets for scripts, which give lengths in EMU. */
import { emuPerMillimetre } from '../../common/base/constants/units'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { AnchorKind, CAnchorCoords, setDrawingBaseCoords } from '../../common/drawing/objects/sheet-anchor'
import { positiveOr } from '../../word/api/api-object'
import { setTransformSize } from '../../word/api/drawing'
import type { DrawingPlaces } from '../../word/api/script-change'
import { DrawingAnchor } from '../model/drawings/drawing-anchor'
import { replaceAnchor } from '../model/drawings/replaced-anchor'
import { anchorOf, removeDrawingFromSheet } from '../model/drawings/sheet-drawings'

/** Width and height of drawings without a size, in mm. */
const usualSizeMm = 5

/**
 * Returns the position of a drawing. `position` contains its column, the offset from it, its row and the offset from
 * that. Offsets are in EMU. Anything but a positive number counts as 0.
 */
export function startCoords(position: readonly unknown[]): Partial<CAnchorCoords> {
  const [fromCol = 0, columnOffset = 0, fromRow = 0, rowOffset = 0] = [0, 1, 2, 3].map(i => positiveOr(position[i], 0))
  return {
    fromCol: Math.trunc(fromCol),
    fromColOff: columnOffset / emuPerMillimetre,
    fromRow: Math.trunc(fromRow),
    fromRowOff: rowOffset / emuPerMillimetre,
  }
}

export const placesOnSheet: DrawingPlaces = {
  remove(drawing) {
    if (drawing.group || removeDrawingFromSheet(drawing) === undefined) return false
    drawingFields.deleted.set(drawing, true)
    return true
  },

  setSize(drawing, width, height) {
    const anchor = anchorOf(drawing)
    const isHeldByCells = anchor.kind === AnchorKind.TwoCell && anchor.sheet?.places !== undefined
    // The drawing may never have been shown, so its position is calculated first.
    if (isHeldByCells) anchor.place()
    setTransformSize(drawing, width, height)
    if (isHeldByCells) return anchor.cellsFromBounds()
    const coords = Object.assign(anchor.coords.copy(), sizeOnSheet(drawing)).share()
    // Without a view it is not known in which cell the drawing would end.
    if (anchor.kind === AnchorKind.TwoCell) replaceAnchor(drawing, AnchorKind.OneCell, coords)
    else setDrawingBaseCoords(drawing, coords)
  },

  setPosition(drawing, position) {
    if (drawing.group || !anchorOf(drawing).sheet) return false
    const coords = new CAnchorCoords({ ...startCoords(position), ...sizeOf(drawing) })
    replaceAnchor(drawing, AnchorKind.OneCell, coords.share())
    return true
  },

  setWrappingStyle: () => false,
  addBreak: () => false,
}

function sizeOf(drawing: GraphicObjectBase): Pick<CAnchorCoords, 'extX' | 'extY'> {
  const { kind, coords } = anchorOf(drawing)
  const { extX, extY } = coords
  if (kind !== AnchorKind.TwoCell && extX !== undefined && extY !== undefined) return { extX, extY }
  const { extX: ownWidth, extY: ownHeight } = drawing.props.spPr.xfrm
  if (ownWidth === undefined || ownHeight === undefined) return { extX: usualSizeMm, extY: usualSizeMm }
  return sizeOnSheet(drawing)
}

/**
 * Returns the size that a drawing takes up on the sheet, in mm. Width and height are swapped if the drawing lies on its
 * side.
 */
export function sizeOnSheet(drawing: GraphicObjectBase): Required<Pick<CAnchorCoords, 'extX' | 'extY'>> {
  const { width: extX, height: extY } = new DrawingAnchor(drawing).frame
  return { extX, extY }
}
