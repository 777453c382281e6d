import { recordedValue } from '../../base/records/recorded-fields'
import { double, int32, nested, record } from '../../base/records/records'
import { DrawingObjectDFH } from './drawing-object-dfh'
import type { GraphicObjectBase } from './graphic-object-base'

/** Ways in which a drawing is tied to the cells of its sheet. */
export const AnchorKind = { TwoCell: 0, OneCell: 1, Absolute: 2 } as const
export type AnchorKind = (typeof AnchorKind)[keyof typeof AnchorKind]

/**
 * Cells between which a drawing is anchored. Columns and rows count from 0. Offsets within cells, position and size are
 * in mm.
 */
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

/** Anchor that ties a drawing to the cells of its sheet. */
export interface SheetAnchor {
  readonly kind: AnchorKind
  /** Anchor kind that determines how the drawing changes when cells are resized. */
  readonly editAs: AnchorKind
  /** Anchor coordinates. They are only changed by the recorded field behind `setDrawingBaseCoords`. */
  coords: Readonly<CAnchorCoords>
  /** Width that the cells currently give the drawing, in mm. */
  readonly width: number
  /** Height that the cells currently give the drawing, in mm. */
  readonly height: number
  /** Called after every change of `coords`, also in undo and redo. */
  onCoordsChanged(): void
  /** Called when the transform of the drawing has changed, so that the anchor moves there. */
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

/** Ties a drawing to other cells of its sheet. Does nothing for drawings that aren't on a sheet. */
export function setDrawingBaseCoords(drawing: GraphicObjectBase, coords: Readonly<CAnchorCoords>): void {
  if (drawing.drawingBase) anchorCoords.set(drawing, coords)
}
