import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../base/reset-engine'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { Shape } from '../../drawing/objects/shape'
import { CShapeGroup } from '../../drawing/objects/shape-group'
import { textOf } from '../../drawing/objects/shapes.test-model'
import { RandomDrawings, read, written } from './drawings.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** What a drawing holds, without the ids that each instance has for itself. */
function contentOf(drawing: GraphicObjectBase | undefined): unknown {
  if (!drawing) return undefined
  const { spPr, nonVisual, style, blipFill } = drawing.props
  const { cNvPr, cNvCxnSpPr } = nonVisual
  const plain = [
    drawing.kind,
    spPr.toObject(),
    { ...cNvPr.toObject(), id: 0 },
    cNvCxnSpPr.locks,
    style?.toObject(),
    blipFill?.toObject(),
    drawing instanceof Shape ? textOf(drawing) : undefined,
    drawing instanceof Shape ? drawing.textBody?.props.bodyPr.toObject() : undefined,
    drawing instanceof CShapeGroup ? drawing.spTree.map(contentOf) : undefined,
  ]
  return JSON.parse(
    JSON.stringify(plain, (_, value) => (typeof value === 'number' ? Math.round(value * 1e3) / 1e3 : value)),
  )
}

test.each(Array.from({ length: 20 }, (_, seed) => seed))('random drawings come back as they were, seed %i', seed => {
  const drawings = new RandomDrawings(seed).page()
  const records = written(drawings)
  const copies = read(records)
  expect(copies.map(contentOf)).toEqual(drawings.map(contentOf))
  const found = copies.filter(copy => copy !== undefined)
  expect(written(found)).toEqual(records)
  const { stCxnId, endCxnId } = found[0]!.props.nonVisual.cNvCxnSpPr
  expect([stCxnId, endCxnId]).toEqual([found[1]!.id, found[2]!.id])
})
