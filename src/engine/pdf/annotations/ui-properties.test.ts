/*
 * Checks what the editor reports to its user interface about annotations: the colours, border and
 * line endings of the selected one, and the place on the screen where a comment is anchored. Each
 * test builds a small PDF file with one annotation and opens it in an editor.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { setMouseDownObject } from '../document/active-object'
import { PdfLineEnding } from '../module/pdf-codes'
import { pdfOf } from '../module/pdf-files.test-model'
import { allAnnotations, annotate, openInEditor } from './annotated-file.test-model'

beforeEach(resetEngine)

const { None, OpenArrow } = PdfLineEnding
const border = { borderStyle: 0, borderWidth: 3 }

// The green fill is read from C for a free text and from IC for the other types. No case gives a
// border colour, and white is expected for it.
test.each([
  ['FreeText', { C: [0, 1, 0], CL: [1, 2, 3, 4], LE: 'OpenArrow' }, { startEnding: OpenArrow, isEdited: false }],
  ['Line', { IC: [0, 1, 0], Cap: true }, { startEnding: None, endEnding: None, isCaptionShown: true }],
  ['PolyLine', { IC: [0, 1, 0], LE: ['None', 'OpenArrow'] }, { startEnding: None, endEnding: OpenArrow }],
  ['Square', { IC: [0, 1, 0] }, {}],
])('reports the appearance of a selected %s annotation', async (type, fields, expected) => {
  const file = await pdfOf({})
  annotate(file, type, { BS: { W: 3 }, CA: 0.5, ...fields })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  expect(editor.zyl_getSelectedAnnotation()).toBeUndefined()
  const [annotation] = allAnnotations(editor)
  setMouseDownObject(editor.document, annotation)
  const look = {
    type: annotation!.type,
    opacity: 0.5,
    fill: { r: 0, g: 255, b: 0 },
    stroke: { r: 255, g: 255, b: 255 },
  }
  expect(editor.zyl_getSelectedAnnotation()).toEqual({ ...look, ...border, ...expected })
})

// The points are on the unrotated page, with y measured from its top. On a page 400 points high,
// the rectangle spans y 250 to 300. A turn of 90 degrees brings its upper edge to the right, so
// the middle of that edge, (150, 250), is expected.
test.each([
  [0, 200, 275],
  [90, 150, 250],
  [180, 100, 275],
  [270, 150, 300],
])('on a page rotated by %i degrees, a comment is anchored at the right of its annotation', async (turn, x, y) => {
  const file = await pdfOf({ turn })
  annotate(file, 'Square', { Rect: [100, 100, 200, 150] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { pointsToScreen } = editor.viewer.getPageTransforms(0)!
  const anchor = editor.zyl_getCommentAnchor(allAnnotations(editor)[0]!.id)!
  expect(anchor.x).toBeCloseTo(pointsToScreen.mapX(x, y))
  expect(anchor.y).toBeCloseTo(pointsToScreen.mapY(x, y))
})
