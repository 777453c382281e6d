import { afterEach, expect, test } from 'vitest'
import { Shape } from '../../drawing/objects/shape'
import { textOf } from '../../drawing/objects/shapes.test-model'
import { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { diagramOf } from '../../SmartArts/smart-art.test-model'
import { read, written } from '../drawing/drawings.test-model'
import { addUnknownRecords, removeUnknownRecords } from '../drawing/unknown-records.test-model'
import './frame-content'

afterEach(() => {
  removeUnknownRecords()
})

const boxes = ({ drawingPart }: CSmartArtDrawing) =>
  (drawingPart?.spTree ?? []).map(shape => [shape.props.modelId, shape.x, shape.extX, textOf(shape as Shape)])

test('a diagram comes back from its file as it was drawn', () => {
  const diagram = diagramOf(['Ann', 'Bob', 'Cem'])
  expect(addUnknownRecords(diagram.art)).toBeGreaterThan(10)
  const first = written([diagram])
  const [again] = read(first)
  if (!(again instanceof CSmartArtDrawing)) throw new Error('No diagram')
  again.recalculate()
  expect(boxes(again)).toEqual([
    ['p1', 0, 40, 'Ann'],
    ['p2', 50, 40, 'Bob'],
    ['p3', 100, 40, 'Cem'],
  ])
  expect([again.bounds.left, again.bounds.right]).toEqual([5, 155])
  expect(written([again])).toEqual(first)
})
