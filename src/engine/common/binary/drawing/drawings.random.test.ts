/*
 * Checks that drawings survive being written and read. Pages of random drawings are built from a
 * seed, written, read into copies and written again, and both the contents and the bytes must
 * match. A second test first puts unknown records into the parts of the drawings and expects them
 * to survive the same path, and copying too.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../base/reset-engine'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { Shape } from '../../drawing/objects/shape/shape'
import { CShapeGroup } from '../../drawing/objects/shape/shape-group'
import { textOf } from '../../drawing/objects/shape/shapes.test-model'
import { CTextRun } from '../../../word/text/run/text-run'
import { RandomDrawings, read, written } from './drawings.test-model'
import { addUnknownRecords, removeUnknownRecords } from './unknown-records.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Returns the content of a drawing without the ids that differ between instances. */
function contentOf(drawing: GraphicObjectBase | undefined): unknown {
  if (!drawing) return undefined
  const { spPr, nonVisual, style, blipFill } = drawing.props
  const { cNvPr, cNvCxnSpPr } = nonVisual
  // Ids are set to 0 and a connector contributes only its locks, because the ids of its targets
  // differ in the copies. Groups are compared member by member.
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
  // JSON drops properties that are undefined, so an unset property equals a missing one. Rounding
  // to three decimals hides small losses: 0.12345 and 0.1231 both become 0.123.
  return JSON.parse(
    JSON.stringify(plain, (_, value) => (typeof value === 'number' ? Math.round(value * 1e3) / 1e3 : value)),
  )
}

test.each(Array.from({ length: 20 }, (_, seed) => seed))(
  'random drawings are the same after writing and reading, seed %i',
  seed => {
    const drawings = new RandomDrawings(seed).page()
    const records = written(drawings)
    const copies = read(records)
    expect(copies.map(contentOf)).toEqual(drawings.map(contentOf))
    const found = copies.filter(copy => copy !== undefined)
    expect(written(found)).toEqual(records)
    // The connector is the first record, followed by the shape and the picture. Its ends must have
    // the ids of the copies, not those of the originals.
    const { stCxnId, endCxnId } = found[0]!.props.nonVisual.cNvCxnSpPr
    expect([stCxnId, endCxnId]).toEqual([found[1]!.id, found[2]!.id])
  },
)

afterEach(removeUnknownRecords)

test.each([1, 2, 3, 4, 5, 6])('unknown records in the fills, lines and texts of drawings are kept, seed %i', seed => {
  const drawings = new RandomDrawings(seed).page()
  // Must be written before the loop, which changes these same drawings.
  const plain = written(drawings)
  for (const shape of drawings) {
    const { spPr, style, nonVisual, blipFill } = shape.props
    addUnknownRecords([spPr.fill, spPr.ln, spPr.effectLst, style, nonVisual, blipFill])
    addUnknownRecords(spPr.geometry)
    if (!(shape instanceof Shape)) continue
    addUnknownRecords(shape.textBody?.props.bodyPr)
    for (const { content } of shape.getParagraphs()) {
      addUnknownRecords(content.map(item => (item instanceof CTextRun ? item.pr : undefined)))
    }
  }
  const records = written(drawings)
  // Record 1 is the shape. Without this check the test would also pass if no unknown records were
  // added.
  expect(records[1]!.length).toBeGreaterThan(plain[1]!.length + 20)
  const copies = read(records).filter(copy => copy !== undefined)
  expect(written(copies)).toEqual(records)
  // The first drawing is a connector. It is left out because its copy is no longer attached to other drawings.
  const sizes = written(copies.map(copy => copy.copy())).map(record => record.length)
  expect(sizes.slice(1)).toEqual(records.slice(1).map(record => record.length))
})
