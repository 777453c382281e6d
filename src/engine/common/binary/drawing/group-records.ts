/*
 * Converts a group of drawings to and from its binary record. Writer and reader share the child
 * numbers below and leave the members to a callback, which lets groups nest. While reading, the
 * depth in the shared state limits that nesting, and members are attached only once the group has
 * its own properties.
 */
import { CDrawingProps, deepestNesting, drawingFields } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import type { CShapeGroup } from '../../drawing/objects/shape/shape-group'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { readNonVisual, writeNonVisual } from './non-visual-records'
import { readChildren, readForm, writeExtensions } from './object-children'
import { storedShapeProps } from './shape-properties'

const child = { NonVisual: 0, ShapeProps: 1, Members: 2 } as const

/** Writes the body of a group's record. `writeMember` is called for each drawing in the group. */
export function writeGroup(
  state: DrawingWriteState,
  group: CShapeGroup,
  writeMember: (member: GraphicObjectBase) => void,
): void {
  const { writer, stream } = state
  const { spPr } = group.props
  writer.writeChild(child.NonVisual, group, () => writeNonVisual(state, group))
  writer.writeChild(child.ShapeProps, spPr, () => storedShapeProps.write(stream, spPr))
  // Deleted members stay in `spTree` but are left out of the array.
  writer.writeArray(
    child.Members,
    group.spTree.filter(member => !member.deleted),
    writeMember,
  )
  writeExtensions(state, group)
}

/**
 * Reads into a new group, up to the end of the stream. Returns undefined if the group is nested too deeply in others.
 */
export function readGroup<Group extends CShapeGroup>(
  state: DrawingReadState,
  group: Group,
  readMember: () => GraphicObjectBase | undefined,
  { isSecondKind }: { readonly isSecondKind?: boolean } = {},
): Group | undefined {
  const { stream, reader } = state
  // This comes before any read, so a group that is too deep leaves the stream and `group`
  // untouched.
  if (state.depth >= deepestNesting) return undefined
  const props = new CDrawingProps()
  if (isSecondKind) props.isSecondKind = true
  let members: readonly (GraphicObjectBase | undefined)[] = []
  state.depth++
  // Returning false makes `readKnownChildren` go back to the record's start and keep its bytes,
  // which `writeExtensions` later writes out again.
  readChildren(state, group, props, type => {
    if (type === child.NonVisual) {
      stream.readWithin(stream.readUInt32(), () => (props.nonVisual = readNonVisual(state, group)))
    } else if (type === child.ShapeProps) props.spPr = readForm(state, storedShapeProps) ?? props.spPr
    else if (type === child.Members) {
      members = reader.readArray(() => stream.readWithin(stream.readUInt32(), readMember))
    } else return false
    return true
  })
  state.depth--
  for (const member of members) {
    if (!member) continue
    group.spTree.push(member)
    // `readChildren` gives a drawing the parent from the state; a member belongs to its group
    // instead.
    drawingFields.parent.put(member, undefined)
    drawingFields.group.put(member, group)
  }
  return group
}
