/** Record of a drawing on a sheet: its anchor and the drawing itself. Lengths are in mm. */
import { DrawingAnchor } from '../../../cell/model/drawings/drawing-anchor'
import { anchorOf } from '../../../cell/model/drawings/sheet-drawings'
import { MemoryStream } from '../../base/memory-stream'
import { propertyList } from '../../base/records/forms'
import { double, enumeration, int32, nested, record } from '../../base/records/records'
import { bytes } from '../../drawing/format/bytes-kind'
import { CClientData } from '../../drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../../drawing/objects/embedded-object'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { AnchorKind, CAnchorCoords } from '../../drawing/objects/sheet-anchor'
import { rawBytes } from '../stored-fields'
import { anchorExtNumbers, anchorMarkerNumbers, anchorPosNumbers, clientDataNumbers } from './record-numbers'
import type { XlsySaveContext } from './save-context'
import { writerOf } from './theme-and-pictures'

class StoredMarker extends record({ col: int32, colOff: double, row: int32, rowOff: double }) {}
class StoredPos extends record({ x: double, y: double }) {}
class StoredExt extends record({ cx: double, cy: double }) {}

/** Fields of a stored drawing. Records with further fields, such as form controls, contain them too. */
export const placedDrawingRows = {
  type: enumeration(AnchorKind),
  editAs: enumeration(AnchorKind),
  from: nested(StoredMarker),
  to: nested(StoredMarker),
  pos: nested(StoredPos),
  ext: nested(StoredExt),
  clientData: nested(CClientData),
  graphicObject: bytes,
}

export class StoredDrawing extends record(placedDrawingRows) {}

const marker = propertyList(StoredMarker, anchorMarkerNumbers)

/** Forms in which files store the fields of a drawing. */
export const placedDrawingForms = {
  from: marker,
  to: marker,
  pos: propertyList(StoredPos, anchorPosNumbers),
  ext: propertyList(StoredExt, anchorExtNumbers),
  clientData: propertyList(CClientData, clientDataNumbers),
  graphicObject: rawBytes,
}

export function storeDrawing(drawing: GraphicObjectBase, context: XlsySaveContext): StoredDrawing {
  const stream = new MemoryStream()
  writerOf(context).writeDrawing(stream, drawing)
  const stored = storedAnchor(drawing)
  stored.graphicObject = stream.getData()
  return stored
}

function storedAnchor(drawing: GraphicObjectBase): StoredDrawing {
  const anchor = anchorOf(drawing)
  // Other programs need a start and an end cell to find embedded objects.
  const { kind: type, editAs, coords } = drawing instanceof CEmbeddedObjectShape ? anchor.heldByCells() : anchor
  const { fromCol, fromColOff, fromRow, fromRowOff, toCol, toColOff, toRow, toRowOff, posX, posY, extX, extY } = coords
  const { TwoCell, Absolute } = AnchorKind
  const from = new StoredMarker({ col: fromCol, colOff: fromColOff, row: fromRow, rowOff: fromRowOff })
  const to = new StoredMarker({ col: toCol, colOff: toColOff, row: toRow, rowOff: toRowOff })
  const { clientData } = drawing.props
  return new StoredDrawing({
    type,
    editAs: type === TwoCell ? editAs : undefined,
    from: type === Absolute ? undefined : from,
    to: type === TwoCell ? to : undefined,
    pos: type === Absolute ? new StoredPos({ x: posX, y: posY }) : undefined,
    ext: type === TwoCell ? undefined : new StoredExt({ cx: extX, cy: extY }),
    clientData: clientData.isEmpty() ? undefined : clientData,
  })
}

/**
 * Returns the anchor of a drawing that was read. Its kind follows from the positions that the file has, not from the
 * stored type.
 */
export function readAnchor(drawing: GraphicObjectBase, stored: Readonly<StoredDrawing>): DrawingAnchor {
  const { from, to, pos, ext, editAs } = stored
  const { TwoCell, OneCell, Absolute } = AnchorKind
  const kind = from && to ? TwoCell : from ? OneCell : pos ? Absolute : TwoCell
  const coords = new CAnchorCoords({
    fromCol: from?.col,
    fromColOff: from?.colOff,
    fromRow: from?.row,
    fromRowOff: from?.rowOff,
    toCol: to?.col,
    toColOff: to?.colOff,
    toRow: to?.row,
    toRowOff: to?.rowOff,
    posX: pos?.x,
    posY: pos?.y,
    extX: ext?.cx,
    extY: ext?.cy,
  }).share()
  return new DrawingAnchor(drawing, { kind, editAs: kind === TwoCell ? (editAs ?? TwoCell) : kind, coords })
}
