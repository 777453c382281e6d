/*
 * Tests how drawings are read from JSON and written again, with the real reader and writer. The
 * helpers read and write pass everything through JSON text, so the tests see what a stored
 * document would contain. The cases cover sizes, locks, connections, nesting, pictures and the
 * conversion of text. Whether the reader has a document matters, because the text of shapes
 * depends on it. The import without names is there for its effect alone.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Document } from '../../word/document/document'
import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { objectRegistry } from '../base/object-registry'
import { resetEngine } from '../base/reset-engine'
import { CConnectorShape } from '../drawing/objects/shape/connector-shape'
import { deepestNesting } from '../drawing/objects/drawing-props'
import { getLock } from '../drawing/objects/drawing-locks'
import { CEmbeddedObjectShape } from '../drawing/objects/embedded-object'
import { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { CLockedCanvasGroup } from '../drawing/objects/shape/locked-canvas-group'
import { Shape } from '../drawing/objects/shape/shape'
import { CShapeGroup } from '../drawing/objects/shape/shape-group'
import { keepPictureData } from '../images/user-pictures'
import { writeDrawing } from './drawing-forms'
import { CJsonReader } from './json-reader'
import { CJsonWriter } from './json-writer'
import { readJson } from './read-json'
import './slicer-drawing'

beforeEach(resetEngine)

/**
 * Throws if the result isn't a drawing, so a failed read stops the test here and not at a later
 * property access.
 */
function read(plain: unknown, reader = new CJsonReader()): GraphicObjectBase {
  const drawing = readJson(reader, JSON.stringify(plain))
  if (!(drawing instanceof GraphicObjectBase)) throw new Error('No drawing came')
  return drawing
}

/**
 * The way through JSON text drops properties that are undefined, so the expectations compare what
 * would really be stored.
 */
const write = (drawing: GraphicObjectBase): unknown =>
  JSON.parse(JSON.stringify(writeDrawing(new CJsonWriter(), drawing)))

// The extX and extY at the top are deliberately different from the size in xfrm, to show that
// reading ignores them.
test('the position and size of a shape are read only from its xfrm, in EMU', () => {
  const shape = read({
    type: 'shape',
    extX: 1,
    extY: 1,
    spPr: { xfrm: { off: { x: 36_000, y: 0 }, ext: { cx: 72_000, cy: 36_000 } } },
  })
  // The model uses millimetres: 36,000 EMU are 1 mm, so the width of 72,000 becomes 2.
  const { offX, extX } = shape.props.spPr.xfrm
  expect([shape instanceof Shape, offX, extX]).toEqual([true, 1, 2])
  // The written extX comes from the frame of the shape, not from the 1 in the input. A shape
  // without text has the content null.
  expect(write(shape)).toMatchObject({
    extX: 72_000,
    content: null,
    type: 'shape',
    nvSpPr: { cNvSpPr: { spLocks: {} } },
  })
})

test('keeps locks that are explicitly off, and the special type name of chart placeholders', () => {
  const locks = { spLocks: { noMove: false, noGrp: true } }
  // The properties stand under the name for connectors although this is a plain shape. Writing
  // puts them under nvSpPr.
  const shape = read({ type: 'shape', nvCxnSpPr: { nvPr: { ph: { type: 'sPhType', idx: 3 } }, cNvSpPr: locks } })
  // A lock has three states: noMove is off, whereas noRot was never set.
  expect([getLock(shape, 'noMove'), getLock(shape, 'noRot')]).toEqual([false, undefined])
  expect(write(shape)).toMatchObject({ nvSpPr: { nvPr: { ph: { type: 'sPhType', idx: 3 } }, cNvSpPr: locks } })
})

test('a slicer panel refers to its slicer by name', () => {
  const plain = {
    type: 'slicer',
    id: '',
    name: 'Region 1',
    nvGraphicFramePr: { cNvGraphicFramePr: { graphicFrameLocks: { noResize: true } } },
    spPr: { xfrm: { off: { x: 36_000, y: 0 }, ext: { cx: 72_000, cy: 36_000 } } },
  }
  const panel = read(plain)
  expect([panel.kind, panel.props.slicerName, panel.props.spPr.xfrm.extX]).toEqual(['slicer', 'Region 1', 2])
  // The panel is written with its own id, so the id from the input is replaced in the expectation.
  expect(write(panel)).toMatchObject({ ...plain, id: panel.id })
})

describe('groups', () => {
  const tied = {
    type: 'connectShape',
    nvCxnSpPr: { cNvCxnSpPr: { stCxn: { id: 'a', idx: 2 }, endCxn: { id: 'gone', idx: 1 } } },
  }

  // The connector comes first in the list, so its target doesn't exist yet when its ends are read.
  // They can be resolved only after the whole group.
  test('a connector finds a shape that is read after it, and loses its connection to a missing one', () => {
    const group = read({ type: 'groupShape', spTree: [tied, { type: 'shape', id: 'a' }] })
    const [connector, shape] = group instanceof CShapeGroup ? group.spTree : []
    expect(connector).toBeInstanceOf(CConnectorShape)
    const { stCxnId, stCxnIdx, endCxnId } = connector!.props.nonVisual.cNvCxnSpPr
    // The connection holds the id of the new shape, not the "a" from the JSON, and keeps the site
    // index 2.
    expect([stCxnId, stCxnIdx, endCxnId]).toEqual([shape!.id, 2, undefined])
    expect(write(group)).toMatchObject({ spTree: [{ type: 'connectShape' }, { type: 'shape', id: shape!.id }] })
  })

  test('connectors that refer to shapes by number find those of their own drawing', () => {
    const ends = { stCxn: { id: 2, idx: 0 } }
    // Both drawings use the numbers 2 and 3, so a connector that was resolved too late would find
    // the shape of the other drawing.
    const drawn = (content?: object) => ({
      type: 'paraDrawing',
      graphic: {
        type: 'groupShape',
        spTree: [
          { type: 'shape', nvSpPr: { cNvPr: { id: 2 } }, content },
          { type: 'connectShape', nvCxnSpPr: { cNvPr: { id: 3 }, cNvCxnSpPr: ends } },
        ],
      },
    })
    // Text of this kind is converted, which creates another shape.
    const text = { type: 'txBody', content: [{ type: 'paragraph', content: [] }] }
    const plain = { type: 'paragraph', content: [{ type: 'run', content: [drawn(text), drawn()] }] }
    // The document makes the reader convert txBody to the text of text documents. The second
    // drawing has no text, so its shape isn't replaced.
    const document = new Document()
    const [paragraph] = readJson(new CJsonReader({ document }), JSON.stringify(plain)) as readonly CParagraph[]
    const groups = [...runsOf(paragraph!)].flatMap(({ elements }) =>
      elements.flatMap(element => (element instanceof CParagraphDrawing ? (element.graphic as CShapeGroup) : [])),
    )
    const ties = groups.map(({ spTree: [shape, connector] }) => {
      // This also fails if the number still leads to the shape from before the conversion.
      return connector!.props.nonVisual.cNvCxnSpPr.stCxnId === shape!.id
    })
    expect(ties).toEqual([true, true])
  })

  // The time limit guards against work for each connector that grows with the number of drawings,
  // such as a search through the whole group.
  test('reads thousands of connectors in a moment', () => {
    const spTree = Array.from({ length: 3000 }, (_, i) => [
      { type: 'shape', id: `s${i}` },
      { ...tied, nvCxnSpPr: { cNvCxnSpPr: { stCxn: { id: `s${i}`, idx: 0 } } } },
    ]).flat()
    const group = read({ type: 'groupShape', spTree }) as CShapeGroup
    // The last pair shows that connections are still resolved at the end of a list of 6000
    // members.
    expect(group.spTree.at(-1)?.props.nonVisual.cNvCxnSpPr.stCxnId).toBe(group.spTree.at(-2)?.id)
  }, 10_000)

  test('reads locked canvases, and nested groups up to the largest depth', () => {
    expect(read({ type: 'lockedCanvas', spTree: [{ type: 'shape' }] })).toBeInstanceOf(CLockedCanvasGroup)
    let plain: object = { type: 'shape' }
    // Builds 20 levels more than the limit, with a shape in the innermost group.
    for (let depth = 0; depth < deepestNesting + 20; depth++) plain = { type: 'groupShape', spTree: [plain] }
    let depth = 0
    let [inner]: readonly GraphicObjectBase[] = [read(plain)]
    // Counts the groups from the outside in and stops at the first one without members.
    for (; inner instanceof CShapeGroup; depth++) [inner] = inner.spTree
    // The outermost group counts too, hence the 1. The deepest group that is read stays empty, and
    // the shape inside the others is lost.
    expect(depth).toBe(deepestNesting + 1)
  })
})

test('an embedded object can have no size, and pictures with a web or file address are left out', () => {
  // The same data gives the same id again, as the second entry of the list below expects.
  const id = keepPictureData('data:image/png;base64,iVBORw0KGgo=')
  const picture = (rasterImageId: unknown) => ({
    type: 'oleObject',
    dxaOrig: 0,
    dyaOrig: 0,
    blipFill: { rasterImageId },
  })
  const object = read(picture(id))
  // An original size of 0 means that no size is known, so pixelSize stays undefined and isn't 0 by
  // 0.
  expect([object instanceof CEmbeddedObjectShape, object.props.pixelSize]).toEqual([true, undefined])
  const pictureOf = (imageId: unknown) => read(picture(imageId)).props.blipFill?.rasterImageId
  expect(
    [id, 'data:image/png;base64,iVBORw0KGgo=', 'https://example.org/spy.png', 'file:///etc/passwd'].map(pictureOf),
  ).toEqual([id, id, undefined, undefined])
})

test('the text of a shape is converted to the kind that its surroundings use', () => {
  const run = { type: 'run', content: ['Hi'] }
  const body = { type: 'txBody', content: [{ type: 'paragraph', content: [run] }] }
  // The same format is tested in both directions: here drawing text comes into a text document,
  // and below a text box comes into a drawing without one.
  const inText = read({ type: 'shape', content: body }, new CJsonReader({ document: new Document() }))
  expect([inText.props.textBox !== undefined, inText.props.txBody]).toEqual([true, undefined])
  const box = { type: 'docContent', content: [] }
  const onSlide = read({ type: 'shape', content: box })
  // The empty content still gives one paragraph.
  expect([onSlide.props.txBody?.props.content?.content.length, onSlide.props.textBox]).toEqual([1, undefined])
  // The conversion creates a second shape, and the registry must know the one that is returned.
  expect(objectRegistry.get(onSlide.id)).toBe(onSlide)
})
