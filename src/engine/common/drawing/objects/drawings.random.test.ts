/*
 * Applies seeded random edits to a small tree of nested groups and checks that three independent
 * routes lead to the same drawing: undo and redo, copying, and loading the sent changes into a
 * second tree. Stored state is compared as the bytes of the whole tree, calculated state as the
 * page positions of the corners. A failing seed can be run again, since the random choices come
 * from the seeded generator. The first tree has to be finished with before the second is opened,
 * because opening resets the engine.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { loadChanges } from '../../base/co-editing/load-changes'
import { History, useHistory } from '../../base/history/history'
import { changeBytes } from '../../base/history/sent-changes'
import { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { resetEngine } from '../../base/reset-engine'
import { CPictureFillSpec, solidFillFromRgb } from '../format/fills'
import { setLock } from './drawing-locks'
import { shapeFields, transformFields } from './drawing-props'
import { cornersOf, placed, placedGroup, placedPicture } from './drawings.test-model'
import { appendPathCommand, changeGeometry } from './shape/geometry-changes'
import type { GraphicObjectBase } from './graphic-object-base'
import { setBlipFill } from './picture/picture-fill-changes'
import { addToGroup, CShapeGroup, removeFromGroup } from './shape/shape-group'

/**
 * Two calls have to give the same tree with the same ids, as changes sent from one tree are loaded
 * into the other. Building inside `whileLoading` makes the tree the common starting state instead
 * of part of the edits.
 */
function openDrawing(): { root: CShapeGroup; history: History } {
  resetEngine()
  const history = useHistory(new History())
  const root = objectRegistry.whileLoading(() => {
    const group = placedGroup({ width: 100, height: 80 }, [2, 1])
    const inner = placedGroup({ x: 5, y: 5, width: 30, height: 30, rot: 1 }, [1, 3])
    addToGroup(inner, placedPicture({ width: 7, height: 9, rot: 2, flipH: true }))
    addToGroup(group, inner)
    addToGroup(group, placedPicture({ x: 3 }))
    return group
  })
  return { root, history }
}

/**
 * Lists a drawing before its members and these in `spTree` order, so that two trees can be
 * compared index by index.
 */
function treeOf(drawing: GraphicObjectBase): readonly GraphicObjectBase[] {
  return [drawing, ...(drawing instanceof CShapeGroup ? drawing.spTree.flatMap(treeOf) : [])]
}

/**
 * The id is written before each record, so a drawing replaced by an equal one with another id also
 * counts as a difference.
 */
function bytesOf(root: CShapeGroup): string {
  const stream = new MemoryStream()
  for (const drawing of treeOf(root)) {
    stream.writeString(drawing.id)
    drawing.writeRecord(stream)
  }
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}

/**
 * Kinds 0 to 7 change a property, 8 moves a drawing to another group and 9 adds one. Kind 8 also
 * adds when the root was picked, since it has no group to leave.
 */
function edit(root: CShapeGroup, random: Random): void {
  const drawings = treeOf(root)
  const drawing = drawings[random.below(drawings.length)] ?? root
  const groups = drawings.filter(member => member instanceof CShapeGroup)
  const group = groups[random.below(groups.length)] ?? root
  const kind = random.below(10)
  if (kind === 0) transformFields.offX.set(drawing, random.below(50))
  else if (kind === 1) transformFields.extY.set(drawing, 1 + random.below(50))
  else if (kind === 2) transformFields.rot.set(drawing, random.next() * 6)
  else if (kind === 3) transformFields.flipV.set(drawing, random.pick(true, undefined))
  else if (kind === 4) shapeFields.fill.set(drawing, random.pick(undefined, solidFillFromRgb(random.below(256), 0, 0)))
  else if (kind === 5) setBlipFill(drawing, new CPictureFillSpec({ rasterImageId: random.pick('a', 'b', undefined) }))
  else if (kind === 6) {
    changeGeometry(drawing, builder => builder.setPreset(random.pick('ellipse', 'roundRect', undefined)).startPath())
    appendPathCommand(drawing, { id: 0, values: [random.below(9), 'h'] })
  } else if (kind === 7) setLock(drawing, random.pick('noMove', 'noRot'), random.pick(true, false, undefined))
  else if (kind === 8 && drawing.group) {
    removeFromGroup(drawing.group, drawing)
    // The target was picked before the removal and can be the moved drawing itself or a group
    // inside it. `addToGroup` then refuses, and the root takes the drawing so that it isn't lost.
    if (!addToGroup(group, drawing)) addToGroup(root, drawing)
  } else {
    const frame = { x: random.below(50), width: random.below(20), rot: random.next(), flipH: random.pick(true, false) }
    const added = random.below(3) ? placedPicture(frame) : placedGroup(frame, [2, 0.5])
    if (added instanceof CShapeGroup) addToGroup(added, placed(placedPicture(), frame))
    // The index can equal the number of members, which appends the new one at the end.
    addToGroup(group, added, random.below(group.spTree.length + 1))
  }
}

test.each([1, 2, 3, 4, 5, 6])(
  'random edits of nested groups can be undone, redone and sent to another user, seed %i',
  seed => {
    const random = new Random(seed)
    const { root, history } = openDrawing()
    const start = bytesOf(root)
    for (let step = 0; step < 40; step++) {
      history.createPoint()
      // A point gets 0 to 3 edits, so undo and redo also meet points without changes.
      for (let count = random.below(4); count > 0; count--) edit(root, random)
    }
    const end = bytesOf(root)
    root.recalculate()
    const corners = treeOf(root).map(cornersOf)
    const copy = root.copy()
    copy.recalculate()
    treeOf(copy).forEach((drawing, i) => {
      expect(cornersOf(drawing)).toEqual(corners[i]?.map(corner => expect.closeTo(corner, 6)))
    })

    history.undo({ all: true })
    expect(bytesOf(root)).toBe(start)
    while (history.canRedo()) history.redo()
    expect(bytesOf(root)).toBe(end)
    root.recalculate()
    expect(treeOf(root).map(cornersOf)).toEqual(corners)

    // Has to be collected before `openDrawing` resets the engine and installs another history.
    const sent = changeBytes(history)
    const other = openDrawing()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(bytesOf(other.root)).toBe(end)
    other.root.recalculate()
    expect(treeOf(other.root).map(cornersOf)).toEqual(corners)
  },
)
