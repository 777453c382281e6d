/*
 * Checks that insets, list indents and paragraph spaces follow the font size that a diagram's text
 * ends up with. The tests lay out whole diagrams and read the resulting size back with
 * `textSizeOf`, so that expected lengths are derived from it rather than written down. The first
 * test uses a gallery layout, while the others pass small layout trees of their own through
 * `shapesWith`.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { millimetresPerPoint } from '../base/constants/units'
import { resetEngine } from '../base/reset-engine'
import type { Shape } from '../drawing/objects/shape/shape'
import { TestSheet } from '../drawing/objects/shape/shapes.test-model'
import { getBodyProps } from '../drawing/shape-text/body-props'
import { arrange } from './arrange'
import { syncSmartArtFontSizes } from './font-sizes'
import { algorithm, forEach, layoutNode, sameLetters, share } from './gallery/builders'
import { createSmartArt, type NewPoint } from './gallery/create-smart-art'
import { CSmartArtConstraint, CSmartArtLayoutDef, type CSmartArtLayoutNode } from './model/layout-definition'
import { ConstraintType } from './model/codes'
import { textOfPoint } from './text-of-points'
import { textSizeOf } from './text-spacing'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const leaf = (text: string) => ({ text: textOfPoint(text) })

// The steps are results of `indentStepFor`: 1.6 mm is for text below 12 points, 3.2 mm for 12 up
// to 16, and 7.9 mm from 30 on. A wrong step can therefore also mean that the text was fitted to
// another size.
test.each([
  [60, 1.6],
  [190, 3.2],
  [1000, 7.9],
])('the indents and spaces of lists follow the size of their text: diagram of %d mm', (width, step) => {
  const points = Array.from({ length: 4 }, () => ({ ...leaf('Team'), children: [leaf('one'), leaf('two')] }))
  const { drawingPart } = createSmartArt(3, { width, height: width / 2 }, new TestSheet().colorContext, points)!
  const shape = drawingPart!.spTree[0] as Shape
  const [head, ...items] = shape.getParagraphs()
  expect(items.map(({ pr }) => [pr.Ind.Left, pr.Ind.FirstLine])).toEqual(items.map(() => [step, -step]))
  // Without this, a shape that lost its list items would pass, because the line above would
  // compare two empty arrays.
  expect(items).toHaveLength(2)
  // A line is 1.2 times the font size. By default, the heading gets 35 % of it as space and an
  // item 15 %.
  const line = 1.2 * textSizeOf(shape)! * millimetresPerPoint
  expect([head!, items[0]!].map(({ pr }) => pr.Spacing.After)).toEqual(
    [0.35, 0.15].map(part => expect.closeTo(part * line)),
  )
})

/** Returns the shapes of a diagram with a layout definition of its own. */
function shapesWith(root: CSmartArtLayoutNode, points: readonly NewPoint[]): readonly Shape[] {
  const diagram = createSmartArt(0, { width: 90, height: 60 }, new TestSheet().colorContext, points)!
  diagram.art = Object.assign(diagram.art.copy(), { layoutDef: new CSmartArtLayoutDef({ layoutNode: root }) }).share()
  // Empties the list in place, so that shapes of the layout replaced above aren't returned with
  // those of `root`.
  diagram.spTree.length = 0
  arrange(diagram)
  syncSmartArtFontSizes(diagram, new Set())
  return diagram.drawingPart!.spTree as Shape[]
}

test('lists with a common font size are as large as the fullest of them allows, whatever the size of their titles', () => {
  const points = [
    { ...leaf('One'), children: [leaf('x')] },
    { ...leaf('Two'), children: [leaf('Everybody who works in the office and the yard')] },
  ]
  const column = [
    layoutNode('title', { alg: algorithm('tx'), presOf: 'self all' }),
    layoutNode('list', { alg: algorithm('tx'), presOf: 'ch node' }),
  ]
  const sizesWith = (constraints: readonly CSmartArtConstraint[]) => {
    const root = layoutNode('columns', { alg: algorithm('lin'), constraints, list: [forEach('ch node', ...column)] })
    return shapesWith(root, points).map(textSizeOf)
  }
  // The shapes come in pairs of title and list, one pair for each point. The gap skips the second
  // title.
  const [title, short, , long] = sizesWith([])
  expect(short).toBeGreaterThan(long!)
  const common = Object.assign(sameLetters('ch list'), { type: ConstraintType.secFontSz })
  // Without other texts to refer to, a constraint changes nothing.
  const ofItself = share('secFontSz', 'ch list', 'primFontSz', 'ch list', 0.5)
  // Both lists take the smaller size, `long`, and the titles keep theirs. If `ofItself` had an
  // effect, its factor of 0.5 would show here.
  expect(sizesWith([ofItself, common])).toEqual([title, long, title, long])
})

test('insets, spaces and the centring of text come from the layout', () => {
  const constraints = [
    new CSmartArtConstraint({ type: ConstraintType.lMarg, val: 10 }),
    share('tMarg', '', 'primFontSz', '', 0.5),
  ]
  const node = layoutNode('node', {
    alg: algorithm('tx', { txAnchorHorz: 'ctr', lnSpAfParP: '50' }),
    shape: 'rect',
    presOf: 'self all',
    constraints,
  })
  const root = layoutNode('root', { alg: algorithm('lin'), list: [forEach('ch node', node)] })
  const shape = shapesWith(root, [leaf('one')])[0]!
  const size = textSizeOf(shape)! * millimetresPerPoint
  // The paragraph isn't indented, so `lnSpAfParP` applies: 50 % of a line of 1.2 times the size is
  // 0.6.
  expect(shape.getParagraphs()[0]!.pr.Spacing.After).toBeCloseTo(0.6 * size)
  const { lIns, tIns, rIns, anchorCtr } = getBodyProps(shape)
  // One inset for each source: a fixed length in points, a share of the font size, and the default
  // of 0.3 for a side without a constraint.
  expect([lIns, tIns, rIns, anchorCtr]).toEqual([
    ...[10 * millimetresPerPoint, 0.5 * size, 0.3 * size].map(inset => expect.closeTo(inset)),
    true,
  ])
})
