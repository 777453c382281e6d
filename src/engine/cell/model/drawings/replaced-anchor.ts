/*
 * Swaps the whole anchor of a drawing, that is its kind, its `editAs` and its coordinates, as one
 * recorded value. `replaceAnchor` packs the new settings and sets the value; `get` reads the
 * settings of the current anchor, and `put` builds a new anchor from settings.
 */
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { enumeration, nested, record } from '../../../common/base/records/records'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { DrawingAnchor } from './drawing-anchor'
import { anchorOf, SheetDrawingsDFH } from './sheet-drawings'

const kind = enumeration(AnchorKind)

class AnchorSettings extends record({ kind, editAs: kind, coords: nested(CAnchorCoords) }) {}

const wholeAnchor = recordedValue<GraphicObjectBase, Readonly<AnchorSettings>>(
  SheetDrawingsDFH.Anchor,
  nested(AnchorSettings),
  {
    get(drawing) {
      const { kind: anchorKind, editAs, coords } = anchorOf(drawing)
      return new AnchorSettings({ kind: anchorKind, editAs, coords }).share()
    },
    put(drawing, settings) {
      // The settings don't contain the sheet, so it is carried over from the old anchor. It must
      // be read before `drawingBase` is assigned, because that replaces the old anchor.
      const { sheet } = anchorOf(drawing)
      drawing.drawingBase = Object.assign(new DrawingAnchor(drawing, settings), { sheet })
    },
    after: drawing => drawing.drawingBase?.onCoordsChanged(),
    isTarget: object => 'drawingBase' in object,
  },
)

/** Replaces the anchor of a drawing by one of another kind. Recorded for undo. */
export function replaceAnchor(
  drawing: GraphicObjectBase,
  anchorKind: AnchorKind,
  coords: Readonly<CAnchorCoords>,
): void {
  wholeAnchor.set(drawing, new AnchorSettings({ kind: anchorKind, editAs: anchorKind, coords }).share())
}
