/*
 * Draws each shape of the gallery on a page of its own with the same pointer events, then checks
 * that it has an outline, is painted and has the arrowheads that its name promises.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { resetEngine } from '../../../base/reset-engine'
import { PlainPage } from '../plain-page.test-model'
import { pointerDown, pointerMove, pointerUp } from '../controller'
import { startDrawing } from './drawing-tools'
import { penWidth } from '../../objects/shape/shape-appearance'
import { shapeGalleryGroups } from '../../objects/shape/shape-gallery'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const mouse = { isPressed: true, button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: false } as const

test('every shape in the gallery can be drawn and is visible', () => {
  expect(shapeGalleryGroups.map(({ length }) => length)).toEqual([42, 27, 6, 28, 20, 16, 12, 9, 12])
  for (const { Type } of shapeGalleryGroups.flat()) {
    const page = new PlainPage()
    startDrawing(page.controller, Type)
    pointerDown(page.controller, mouse, 10, 10, 0)
    for (const [x, y] of [
      [30, 20],
      [50, 60],
    ] as const)
      pointerMove(page.controller, mouse, x, y, 0)
    pointerUp(page.controller, { ...mouse, isPressed: false }, 50, 60, 0)
    // Tools that add a point with each click are still running after the first release, and this
    // double click ends their line.
    pointerDown(page.controller, { ...mouse, clickCount: 2 }, 50, 60, 0)
    pointerUp(page.controller, { ...mouse, isPressed: false }, 50, 60, 0)
    const [drawing] = page.drawings
    expect(drawing, Type).toBeDefined()
    const paths = drawing!.calculatedGeometry?.paths ?? []
    // An open line has no fill, so a pen with some width is enough to count as visible.
    const isPainted = (drawing!.brush?.fill ?? undefined) !== undefined || penWidth(drawing!) > 0
    expect([paths.some(({ numbers }) => numbers.length > 0), isPainted], Type).toEqual([true, true])
    const { ln } = drawing!.props.spPr
    const ends = [ln?.headEnd, ln?.tailEnd].map(end => end !== undefined)
    // For example, `lineWithTwoArrows` must have both ends, and `rect` neither. A name with `With`
    // but without `TwoArrows` has only the tail end.
    expect(ends, Type).toEqual([Type.endsWith('TwoArrows'), Type.includes('With')])
  }
})
