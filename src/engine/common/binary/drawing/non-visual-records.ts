import { DrawingLock } from '../../base/constants/drawing-codes'
import { attributeBlock, childRecords, writeUnread } from '../../base/records/forms'
import { bool, byte, converted, int32 } from '../../base/records/records'
import {
  CConnectionProps,
  CNonVisualProps,
  CNvApplicationProps,
  CNvCommonProps,
  CPlaceholder,
} from '../../drawing/format/non-visual-properties'
import { locksOfKind } from '../../drawing/objects/drawing-locks'
import type { DrawingKind, GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { attachedNumber } from './connector-ends'
import { scopeOf } from './drawing-ids'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { drawingLink } from './hyperlink-records'
import { readKnownChildren } from './object-children'

const hidden = converted<boolean, number>(byte, Number, code => code === 1)

const common = attributeBlock(
  CNvCommonProps,
  { id: 0, name: 1, hidden: [2, hidden], title: 3, descr: 4, form: 5 },
  { hlinkClick: [0, drawingLink], hlinkHover: [1, drawingLink] },
)

/**
 * File format of a drawing's application properties. Sounds and videos are missing, because they are stored with the
 * picture.
 */
const application = childRecords(CNvApplicationProps, {
  ph: [0, attributeBlock(CPlaceholder, { type: 0, idx: 1, orient: 2, sz: 3, hasCustomPrompt: 4 })],
})

const child = { Common: 0, Locks: 1, Application: 2 } as const
/** Attributes of connectors for the drawings at their ends. They follow the attributes of the locks. */
const tieAttribute = { StartId: 10, StartSite: 11, EndId: 12, EndSite: 13 } as const

export function writeNonVisual(state: DrawingWriteState, drawing: GraphicObjectBase): void {
  const { writer, stream, numbers } = state
  const { nonVisual } = drawing.props
  const { cNvPr, nvPr } = nonVisual
  const named = cNvPr.copy()
  named.id = numbers.numberOf(drawing)
  writer.writeChild(child.Common, named, () => common.write(stream, named))
  writeLocks(state, drawing)
  if (nvPr.ph || nvPr.unread) writer.writeChild(child.Application, nvPr, () => application.write(stream, nvPr))
  writeUnread(stream, nonVisual)
}

function writeLocks(state: DrawingWriteState, drawing: GraphicObjectBase): void {
  const { writer } = state
  const { kind, props } = drawing
  const { locks = 0, stCxnId, stCxnIdx, endCxnId, endCxnIdx } = props.nonVisual.cNvCxnSpPr
  const start = stCxnIdx === undefined ? undefined : attachedNumber(state, drawing, stCxnId)
  const end = endCxnIdx === undefined ? undefined : attachedNumber(state, drawing, endCxnId)
  const isAttached = kind === 'connector' && (start ?? end) !== undefined
  if (locks === 0 && !isAttached) return
  writer.startRecord(child.Locks)
  writer.startAttributes()
  lockBits(kind).forEach((isSet, index) => {
    if (locks & isSet) writer.writeAttribute(index, bool, (locks & (isSet << 1)) !== 0)
  })
  if (isAttached) {
    writer.writeAttribute(tieAttribute.StartId, int32, start)
    if (start !== undefined) writer.writeAttribute(tieAttribute.StartSite, int32, stCxnIdx)
    writer.writeAttribute(tieAttribute.EndId, int32, end)
    if (end !== undefined) writer.writeAttribute(tieAttribute.EndSite, int32, endCxnIdx)
  }
  writer.endAttributes()
  writer.endRecord()
}

/**
 * Reads the non-visual properties of a drawing, up to the end of the stream. Connectors are attached later, when all
 * drawings have been read.
 */
export function readNonVisual(state: DrawingReadState, drawing: GraphicObjectBase): CNonVisualProps {
  const { stream } = state
  const props = new CNonVisualProps()
  const unread = readKnownChildren(state, type => {
    if (type === child.Common) props.cNvPr = common.read(stream, stream.readUInt32())
    else if (type === child.Application) props.nvPr = application.read(stream, stream.readUInt32())
    else if (type === child.Locks) {
      const locks = stream.readWithin(stream.readUInt32(), () => readLocks(state, drawing))
      if (locks) props.cNvCxnSpPr = new CConnectionProps({ locks })
    } else return false
    return true
  })
  unread.addTo(props)
  return props
}

function readLocks({ stream, reader, ties, parent }: DrawingReadState, connector: GraphicObjectBase): number {
  const bits = lockBits(connector.kind)
  const numbers = new Map<number, number>()
  let locks = 0
  reader.readAttributes(index => {
    const isSet = bits[index] ?? 0
    if (connector.kind === 'connector' && index >= tieAttribute.StartId && index <= tieAttribute.EndSite) {
      numbers.set(index, stream.readInt32())
    } else if (isSet) locks |= isSet | (stream.readBool() ? isSet << 1 : 0)
    else return false
    return true
  })
  const scope = scopeOf(parent)
  const addTie = (end: 'start' | 'end', number?: number, site?: number): void => {
    if (number !== undefined && site !== undefined) ties.push({ connector, end, number, site, scope })
  }
  addTie('start', numbers.get(tieAttribute.StartId), numbers.get(tieAttribute.StartSite))
  addTie('end', numbers.get(tieAttribute.EndId), numbers.get(tieAttribute.EndSite))
  return locks
}

/**
 * Returns the bits that tell whether a drawing has a value for a lock, by the numbers of the lock attributes. The next
 * higher bit holds that value.
 */
function lockBits(kind: DrawingKind): readonly number[] {
  const known = bitsOfKinds.get(kind)
  if (known) return known
  const bits = locksOfKind(kind).map(name => DrawingLock[name])
  // The first lock of pictures has the number 1. Connectors don't have the locks for text boxes and text.
  const numbered = kind === 'picture' || kind === 'embeddedObject' ? [0, ...bits] : bits
  const all = kind === 'connector' ? bits.slice(1, -1) : numbered
  bitsOfKinds.set(kind, all)
  return all
}

const bitsOfKinds = new Map<DrawingKind, readonly number[]>()
