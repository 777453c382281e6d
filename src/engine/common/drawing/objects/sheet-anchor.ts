import { recordedValue } from '../../base/records/recorded-fields'
import { double, int32, nested, record } from '../../base/records/records'
import { DrawingObjectDFH } from './drawing-object-dfh'
import type { GraphicObjectBase } from './graphic-object-base'

/** How a drawing is tied to the cells of its sheet. */
export const AnchorKind = { TwoCell: 0, OneCell: 1, Absolute: 2 } as const
export type AnchorKind = (typeof AnchorKind)[keyof typeof AnchorKind]

/** Cells count from 0; offsets in them, the position and the extents are in mm. */
export class CAnchorCoords extends record({
  fromCol: int32,
  fromColOff: double,
  fromRow: int32,
  fromRowOff: double,
  toCol: int32,
  toColOff: double,
  toRow: int32,
  toRowOff: double,
  posX: double,
  posY: double,
  extX: double,
  extY: double,
}) {}

/** What a drawing on a sheet asks of the anchor that holds it there. */
export interface SheetAnchor {
  readonly kind: AnchorKind
  /** What becomes of the drawing when cells change their size. */
  readonly editAs: AnchorKind
  /** Changed by the drawing's recorded coordinates alone: see `setDrawingBaseCoords`. */
  coords: Readonly<CAnchorCoords>
  /** The size that the cells give the drawing now, in mm. */
  readonly width: number
  readonly height: number
  /** Follows every change of `coords`, undo and redo included. */
  onCoordsChanged(): void
  /** The drawing's transform was changed: the anchor goes there. */
  refreshFromTransform(): void
}

const anchorCoords = recordedValue<GraphicObjectBase, Readonly<CAnchorCoords> | undefined>(
  DrawingObjectDFH.AnchorCoords,
  nested(CAnchorCoords),
  {
    get: drawing => drawing.drawingBase?.coords,
    put({ drawingBase }, coords) {
      if (drawingBase && coords) drawingBase.coords = coords
    },
    after: drawing => drawing.drawingBase?.onCoordsChanged(),
    isTarget: object => 'drawingBase' in object,
  },
)

/** Ties the drawing to other cells of its sheet. Drawings elsewhere have no anchor, and stay as they are. */
export function setDrawingBaseCoords(drawing: GraphicObjectBase, coords: Readonly<CAnchorCoords>): void {
  if (drawing.drawingBase) anchorCoords.set(drawing, coords)
}
