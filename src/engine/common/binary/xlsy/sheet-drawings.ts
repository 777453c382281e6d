/** The drawings of a sheet, each with the anchor that holds it there. Offsets and lengths are mm. */
import { DrawingAnchor } from '../../../cell/model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet, type SheetDrawings } from '../../../cell/model/drawings/sheet-drawings'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { MemoryStream } from '../../base/memory-stream'
import { propertyList, recordList, recordsOf } from '../../base/records/forms'
import { double, enumeration, int32, nested, record } from '../../base/records/records'
import { bytes } from '../../drawing/format/bytes-kind'
import { frameOnPage, takeFillOfGroup } from '../../drawing/control/grouping'
import { writeFrame } from '../../drawing/control/written-frame'
import { CClientData, drawingFields } from '../../drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../../drawing/objects/embedded-object'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { copyDrawings } from '../../drawing/objects/connector-ties'
import { CShapeGroup } from '../../drawing/objects/shape-group'
import { AnchorKind, CAnchorCoords } from '../../drawing/objects/sheet-anchor'
import { sheetRecords } from './record-kinds'
import {
  anchorExtNumbers,
  anchorMarkerNumbers,
  anchorPosNumbers,
  clientDataNumbers,
  listEntry,
  sheetDrawingNumbers,
  SheetRecord,
} from './record-numbers'
import { numbered, rawBytes } from '../stored-fields'
import { loaderOf, writerOf } from './theme-and-pictures'

class StoredMarker extends record({ col: int32, colOff: double, row: int32, rowOff: double }) {}
class StoredPos extends record({ x: double, y: double }) {}
class StoredExt extends record({ cx: double, cy: double }) {}

class StoredDrawing extends record({
  type: enumeration(AnchorKind),
  editAs: enumeration(AnchorKind),
  from: nested(StoredMarker),
  to: nested(StoredMarker),
  pos: nested(StoredPos),
  ext: nested(StoredExt),
  clientData: nested(CClientData),
  graphicObject: bytes,
}) {}

const marker = propertyList(StoredMarker, anchorMarkerNumbers)
const storedDrawings = recordsOf(
  listEntry,
  recordList(
    StoredDrawing,
    numbered(sheetDrawingNumbers, {
      from: marker,
      to: marker,
      pos: propertyList(StoredPos, anchorPosNumbers),
      ext: propertyList(StoredExt, anchorExtNumbers),
      clientData: propertyList(CClientData, clientDataNumbers),
      graphicObject: rawBytes,
    }),
  ),
)

/** Drawings of kinds that nobody here knows: they come back with the next file, behind the others. */
const unread = new WeakMap<SheetDrawings, readonly Readonly<StoredDrawing>[]>()

sheetRecords.register(SheetRecord.Drawings, {
  isCopied: true,
  write({ drawings }, context) {
    const copied = context.selection && selectedDrawings(drawings)
    const stored = (copied ?? drawings.list).map(drawing => {
      const stream = new MemoryStream()
      writerOf(context).writeDrawing(stream, drawing)
      const entry = storedAnchor(drawing)
      entry.graphicObject = stream.getData()
      return entry
    })
    if (!copied) stored.push(...(unread.get(drawings) ?? []).map(drawing => drawing.copy()))
    if (stored.length > 0) storedDrawings.write(context.stream, stored)
  },
  read(sheet, context) {
    const { drawings } = sheet
    drawings.isBeingRead = true
    const kept: Readonly<StoredDrawing>[] = []
    for (const stored of storedDrawings.read(context.stream) ?? []) {
      const { graphicObject = new Uint8Array() } = stored
      const reader = new BinaryStreamReader(graphicObject)
      const drawing = loaderOf(context).readDrawing(reader, graphicObject.length, drawings)
      if (!drawing) {
        kept.push(stored.share())
        loaderOf(context).keepAllPictures()
        continue
      }
      runWithoutHistory(() => {
        if (stored.clientData) drawingFields.clientData.set(drawing, stored.clientData)
        drawing.drawingBase = readAnchor(drawing, stored)
        insertDrawingIntoSheet(sheet, drawing)
      })
    }
    if (kept.length > 0) unread.set(drawings, kept)
  },
})

function storedAnchor(drawing: GraphicObjectBase): StoredDrawing {
  const anchor = anchorOf(drawing)
  // Other programs find embedded objects by the cells at both ends.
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

/** What the file says of the kind does not count, but the records that are there. */
function readAnchor(drawing: GraphicObjectBase, stored: Readonly<StoredDrawing>): DrawingAnchor {
  const { from, to, pos, ext, editAs } = stored
  const { TwoCell, OneCell, Absolute } = AnchorKind
  const kind = from && to ? TwoCell : from ? OneCell : pos ? Absolute : TwoCell
  const coords = new CAnchorCoords({
    ...{ fromCol: from?.col, fromColOff: from?.colOff, fromRow: from?.row, fromRowOff: from?.rowOff },
    ...{ toCol: to?.col, toColOff: to?.colOff, toRow: to?.row, toRowOff: to?.rowOff },
    ...{ posX: pos?.x, posY: pos?.y, extX: ext?.cx, extY: ext?.cy },
  }).share()
  return new DrawingAnchor(drawing, { kind, editAs: kind === TwoCell ? (editAs ?? TwoCell) : kind, coords })
}

// Copied drawings

/** Of a group that was entered, the selected members go alone, each where it was. */
function selectedDrawings({ list }: SheetDrawings): readonly GraphicObjectBase[] {
  return list.flatMap(drawing => {
    if (!drawing.selected) return []
    const members = drawing instanceof CShapeGroup ? drawing.selection.selectedDrawings : []
    if (members.length === 0) return drawing
    return runWithoutHistory(() => copyDrawings(members).map((copy, index) => placeOnSheet(copy, members[index]!)))
  })
}

/** The copy of a group's member stands where that is shown, and looks as it does there. */
function placeOnSheet(copy: GraphicObjectBase, member: GraphicObjectBase): GraphicObjectBase {
  const copies = withMembers(copy)
  withMembers(member).forEach((drawing, index) => takeFillOfGroup(drawing, copies[index]))
  drawingFields.group.set(copy, undefined)
  writeFrame(copy, frameOnPage(member))
  const anchor = new DrawingAnchor(copy)
  anchor.sheet = outermostSheet(member)
  copy.drawingBase = anchor
  anchor.cellsFromBounds()
  return copy
}

const withMembers = (drawing: GraphicObjectBase): readonly GraphicObjectBase[] =>
  drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]

function outermostSheet({ group, drawingBase }: GraphicObjectBase): SheetDrawings | undefined {
  if (group) return outermostSheet(group)
  return drawingBase instanceof DrawingAnchor ? drawingBase.sheet : undefined
}
