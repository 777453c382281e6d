/*
 * Checks that diagrams survive being written and read, both as frames among other drawings and as
 * the two lines of base64 that galleries hold. Most checks write a diagram, read it into a new one
 * and compare shapes, sizes or the written result. The import of `./frame-content` has no names
 * but is needed: it registers diagrams as frame content, and without it `read` would not return a
 * `CSmartArtDrawing`. One test leaves files aside and checks that `arrange` gives up on a layout
 * without end.
 */
import { afterEach, expect, test } from 'vitest'
import { encodeBase64 } from '../../base/base64'
import { MemoryStream } from '../../base/memory-stream'
import { Shape } from '../../drawing/objects/shape/shape'
import { TestSheet, textOf } from '../../drawing/objects/shape/shapes.test-model'
import { arrange } from '../../SmartArts/arrange'
import { createSmartArt } from '../../SmartArts/gallery/create-smart-art'
import { AxisType } from '../../SmartArts/model/codes'
import { CSmartArtForEach, CSmartArtLayoutDef, CSmartArtLayoutNode } from '../../SmartArts/model/layout-definition'
import { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { diagramOf } from '../../SmartArts/smart-art.test-model'
import { read, written } from '../drawing/drawings.test-model'
import { addUnknownRecords, removeUnknownRecords } from '../drawing/unknown-records.test-model'
import { DrawingContentWriter } from '../drawing/content-writer'
import { writeDefinitions, writePart } from './diagram-records'
import './frame-content'
import { loadFromBase64 } from './stored-text'

// The call takes no diagram: it undoes what `addUnknownRecords` set up for all tests, even if the
// test that added them fails halfway.
afterEach(() => {
  removeUnknownRecords()
})

/**
 * Without a group of shapes the result is an empty list, so a comparison fails with a readable
 * difference instead of an exception.
 */
const boxes = ({ drawingPart }: CSmartArtDrawing) =>
  (drawingPart?.spTree ?? []).map(shape => [shape.props.modelId, shape.x, shape.extX, textOf(shape as Shape)])

test('a diagram is the same after writing and reading', () => {
  const diagram = diagramOf(['Ann', 'Bob', 'Cem'])
  // Makes sure that there really are unknown records to preserve. Without them, the comparison at
  // the end would say nothing about unread data.
  expect(addUnknownRecords(diagram.art)).toBeGreaterThan(10)
  const first = written([diagram])
  const [again] = read(first)
  if (!(again instanceof CSmartArtDrawing)) throw new Error('No diagram')
  again.recalculate()
  // The boxes are 40 wide with gaps of 10, so they start at 0, 40 + 10 = 50 and 100.
  expect(boxes(again)).toEqual([
    ['p1', 0, 40, 'Ann'],
    ['p2', 50, 40, 'Bob'],
    ['p3', 100, 40, 'Cem'],
  ])
  expect([again.bounds.left, again.bounds.right]).toEqual([5, 155])
  // Comparing the second writing with the first also covers what `boxes` doesn't look at, such as
  // the definitions and the unknown records.
  expect(written([again])).toEqual(first)
})

test('a diagram without shapes in its file is laid out when it is first shown', () => {
  const diagram = createSmartArt(0, { width: 90, height: 60 }, new TestSheet().colorContext)!
  // Removes the shapes but leaves the data and definitions in `art`, which are enough to lay the
  // diagram out again.
  diagram.spTree.length = 0
  const [again] = read(written([diagram]))
  if (!(again instanceof CSmartArtDrawing)) throw new Error('No diagram')
  // Reading alone doesn't lay anything out. The shapes appear only with `recalculate`.
  expect(again.drawingPart).toBeUndefined()
  again.recalculate()
  expect(again.drawingPart?.spTree).toHaveLength(5)
})

test('a layout that repeats itself endlessly is ignored, and the diagram keeps its shapes', () => {
  const diagram = createSmartArt(0, { width: 90, height: 60 }, new TestSheet().colorContext)!
  const again = new CSmartArtForEach({ name: 'again', axis: [AxisType.self], ref: 'again' })
  // Each pass refers back to `again` twice and stays on the same element. The work would double
  // with every level: 2, 4, 8, and more than a million after 20 levels.
  again.list = [new CSmartArtForEach({ ref: 'again' }), new CSmartArtForEach({ ref: 'again' })]
  const layoutDef = new CSmartArtLayoutDef({ layoutNode: new CSmartArtLayoutNode({ name: 'root', list: [again] }) })
  // A copy of the list, because `arrange` could change the original in place, and the comparison
  // would then compare it with itself.
  const shapes = [...diagram.drawingPart!.spTree]
  diagram.art = Object.assign(diagram.art.copy(), { layoutDef }).share()
  expect(arrange(diagram)).toBe(false)
  expect(diagram.drawingPart!.spTree).toEqual(shapes)
})

/** Returns the diagram in the form that galleries contain. */
function toStoredText(diagram: CSmartArtDrawing): string {
  // The order matters: `loadFromBase64` takes the first line as the shapes, and stops after it if
  // only the drawing is wanted.
  const parts = [writePart, writeDefinitions].map(write => {
    const stream = new MemoryStream()
    new DrawingContentWriter({ mode: 'clipboard' }).write(stream, state => write(state, diagram))
    return encodeBase64(stream.getData())
  })
  return parts.join('\n')
}

test('a diagram is read from stored text, with or without its data and definitions', () => {
  const diagram = createSmartArt(5, { width: 90, height: 60 }, new TestSheet().colorContext)!
  const text = toStoredText(diagram)
  const [whole, shapes, none] = [new CSmartArtDrawing(), new CSmartArtDrawing(), new CSmartArtDrawing()]
  expect([loadFromBase64(whole, text), loadFromBase64(shapes, text, true)]).toEqual([true, true])
  // A new diagram has no size of its own. It takes 90 by 60 from the group of shapes that was
  // read.
  expect([whole.getFrame().extX, whole.getFrame().extY]).toEqual([90, 60])
  expect([toStoredText(whole), shapes.art.layoutDef, shapes.drawingPart?.spTree.length]).toEqual([text, undefined, 10])
  // The text '?' has one line where two are needed, so it is refused before any record is read,
  // and the diagram stays empty.
  expect([loadFromBase64(none, '?'), loadFromBase64(none, ''), none.spTree]).toEqual([false, false, []])
})
