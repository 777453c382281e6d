/*
 * Checks that a diagram of each gallery layout survives being written to JSON and read again.
 */
import { expect, test } from 'vitest'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { createSmartArt } from '../../SmartArts/gallery/create-smart-art'
import { galleryLayouts } from '../../SmartArts/gallery/definitions'
import { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { textOfPoint } from '../../SmartArts/text-of-points'
import { writeDrawing } from '../drawing-forms'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { readJson } from '../read-json'
import './smart-art'

/** Writes a diagram without ids, which are different for each object. */
const plainOf = (diagram: CSmartArtDrawing): string =>
  JSON.stringify(writeDrawing(new CJsonWriter(), diagram), (name, value) => (name === 'id' ? undefined : value))

test('every layout keeps its data and its shapes after writing and reading', () => {
  for (const [id, { name }] of galleryLayouts.entries()) {
    // One point with a text and a child, and one without either, so that nested and empty points
    // are both covered.
    const points = [{ text: textOfPoint('Ann'), children: [{ text: textOfPoint('Bob') }] }, {}]
    const diagram = createSmartArt(id, { width: 120, height: 80 }, new TestSheet().colorContext, points)!
    const written = JSON.stringify(writeDrawing(new CJsonWriter(), diagram))
    const again = readJson(new CJsonReader(), written)
    // Also narrows the type for the checks below.
    if (!(again instanceof CSmartArtDrawing)) throw new Error(name)
    expect(plainOf(again), name).toBe(plainOf(diagram))
    // Comparing the texts can't reveal a member that the writer omits, since it would be absent
    // from both. The layout definitions are therefore compared as records too.
    expect(again.art.layoutDef?.isEqual(diagram.art.layoutDef!), name).toBe(true)
    expect(again.drawingPart?.spTree.length, name).toBe(diagram.drawingPart?.spTree.length)
  }
})
