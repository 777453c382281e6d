/** Records of a sheet's drawings and their anchors. Offsets and lengths are in mm. */
import { DrawingAnchor } from '../../../cell/model/drawings/drawing-anchor'
import { insertDrawingIntoSheet, type SheetDrawings } from '../../../cell/model/drawings/sheet-drawings'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { recordList, recordsOf } from '../../base/records/forms'
import { copyMembers } from '../../drawing/control/commands/grouping'
import { drawingFields } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../drawing/objects/shape/shape-group'
import { sheetRecords } from './record-kinds'
import { listEntry, sheetDrawingNumbers, SheetRecord } from './record-numbers'
import { numbered } from '../stored-fields'
import { placedDrawingForms, readAnchor, StoredDrawing, storeDrawing } from './stored-drawing'
import { loaderOf } from './theme-and-pictures'

/**
 * The list entries combine the fields of a stored drawing with the forms for its anchor and
 * content.
 */
const storedDrawings = recordsOf(
  listEntry,
  recordList(StoredDrawing, numbered(sheetDrawingNumbers, placedDrawingForms)),
)

/** Drawings of unknown kinds. They are saved again unchanged, after the other drawings. */
const unread = new WeakMap<SheetDrawings, readonly Readonly<StoredDrawing>[]>()

sheetRecords.register(SheetRecord.Drawings, {
  isCopied: true,
  // Without a selection `copied` is undefined and the whole list is saved. An empty selection
  // gives an empty array instead, so nothing is copied.
  write({ drawings }, context) {
    const copied = context.selection && selectedDrawings(drawings)
    const stored = (copied ?? drawings.list)
      .filter(({ kind, isLost }) => kind !== 'control' && !isLost)
      .map(drawing => storeDrawing(drawing, context))
    // Unknown drawings can't be selected, so they are left out when cells are copied. The kept
    // records are shared, so the writer gets copies.
    if (!copied) stored.push(...(unread.get(drawings) ?? []).map(drawing => drawing.copy()))
    if (stored.length > 0) storedDrawings.write(context.stream, stored)
  },
  read(sheet, context) {
    const { drawings } = sheet
    drawings.isBeingRead = true
    const keptDrawings: Readonly<StoredDrawing>[] = []
    for (const stored of storedDrawings.read(context.stream) ?? []) {
      // A record without content is read as zero bytes.
      const { graphicObject = new Uint8Array() } = stored
      const reader = new BinaryStreamReader(graphicObject)
      const drawing = loaderOf(context).readDrawing(reader, graphicObject.length, drawings)
      // Nobody can tell which pictures an unknown drawing uses, so its record is kept and all
      // pictures of the file are kept with it.
      if (!drawing) {
        keptDrawings.push(stored.share())
        loaderOf(context).keepAllPictures()
        continue
      }
      // Opening a file must not create steps that can be undone. The anchor is set before the
      // drawing is inserted into the sheet.
      runWithoutHistory(() => {
        if (stored.clientData) drawingFields.clientData.set(drawing, stored.clientData)
        drawing.drawingBase = readAnchor(drawing, stored)
        insertDrawingIntoSheet(sheet, drawing)
      })
    }
    if (keptDrawings.length > 0) unread.set(drawings, keptDrawings)
  },
})

// Copied drawings

/**
 * Returns the selected drawings. If members of a group are selected, copies of them replace the group, in the same
 * places.
 */
function selectedDrawings({ list }: SheetDrawings): readonly GraphicObjectBase[] {
  return list.flatMap(drawing => {
    if (!drawing.selected) return []
    const members = drawing instanceof CShapeGroup ? drawing.selection.selectedDrawings : []
    // A selected group without selected members is copied as a whole, like any other drawing.
    if (members.length === 0) return drawing
    const copies = copyMembers(members)
    // Relies on `copyMembers` returning the copies in the order of the members.
    copies.forEach((copy, index) => anchorCopy(copy, members[index]!))
    return copies
  })
}

/**
 * A copy is on no sheet, but its cells can only be found on one. The anchor therefore borrows the
 * sheet of the original before the cells are derived from the bounds.
 */
function anchorCopy(copy: GraphicObjectBase, member: GraphicObjectBase): void {
  const anchor = new DrawingAnchor(copy)
  anchor.sheet = outermostSheet(member)
  copy.drawingBase = anchor
  runWithoutHistory(() => anchor.cellsFromBounds())
}

/** Returns the sheet of the outermost group that contains the drawing, or undefined if it is on no sheet. */
function outermostSheet({ group, drawingBase }: GraphicObjectBase): SheetDrawings | undefined {
  // Only the outermost group has the anchor that leads to the sheet, so nested groups are followed
  // upwards.
  if (group) return outermostSheet(group)
  return drawingBase instanceof DrawingAnchor ? drawingBase.sheet : undefined
}
