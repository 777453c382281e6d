/*
 * Tests the layout of whole equations, from real paragraphs to the resulting coordinates. Random
 * equations check general rules about boxes and sizes, and hand-made ones check scripts, aligned
 * rows and brackets that span several lines. Most tests use `show`, whose line is wide enough to
 * avoid wrapping. The last one lays out a narrow paragraph itself because it needs line breaks.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { insertContentItems } from '../../text/paragraph/paragraph-content'
import type { ParagraphItem } from '../../text/item-contract'
import { layOut } from '../../text/layout/layout.test-model'
import { textParagraph } from '../../text/paragraph/paragraph.test-model'
import { addText } from '../../text/run/run-content'
import { createEquation, type CEquation } from '../all-math'
import { MathKind } from '../math-kinds'
import { randomEquation } from '../random-equations.test-model'
import { isObject } from '../slot/slot-layout'
import { createMathSlot, type CMathSlot } from '../slot/math-slot'
import { parseLatexMath } from '../text-forms/latex-parser'
import { createSlotOf } from '../text-forms/syntax-to-objects'
import { MathPiece } from '../text/math-piece'
import { CMathRunProps, createMathRun, mathPartOf } from '../text/math-run-props'
import { buildMathObject, type CMathObject } from './math-object'
import { CMathBoxProps, CMathPhantomProps } from './object-props'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Edges in layout coordinates, where y grows downwards, so `top` is less than `bottom`.
 */
interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/**
 * The y of a slot is its baseline, so the ascent leads to the top edge.
 */
const boxOfSlot = ({ x, y, width, ascent, height }: CMathSlot): Box => ({
  left: x,
  top: y - ascent,
  right: x + width,
  bottom: y - ascent + height,
})
/**
 * Unlike that of a slot, the y of an object is already its top edge.
 */
const boxOfObject = ({ x, y, width, height }: CMathObject): Box => ({
  left: x,
  top: y,
  right: x + width,
  bottom: y + height,
})
const tolerance = 0.02
const holds = (outer: Box, inner: Box): boolean =>
  outer.left <= inner.left + tolerance &&
  outer.top <= inner.top + tolerance &&
  outer.right >= inner.right - tolerance &&
  outer.bottom >= inner.bottom - tolerance

/** Lists the kinds of all objects with an argument that extends beyond them. */
function strays({ content }: CMathSlot, found: string[] = []): readonly string[] {
  // Nested calls add to the same list, so one result covers the whole tree. The kinds in it tell
  // which objects failed.
  for (const object of content.filter(isObject)) {
    for (const slot of object.arguments) {
      // Phantoms can have a width, ascent or descent of zero, so their content may stick out.
      // Their arguments are still searched for other objects, whereas hidden limits are skipped
      // altogether.
      const isLoose = object.props instanceof CMathPhantomProps || object.isArgumentHidden(slot)
      if (!isLoose && !holds(boxOfObject(object), boxOfSlot(slot))) found.push(`${object.kind}`)
      if (!object.isArgumentHidden(slot)) strays(slot, found)
    }
  }
  return found
}

function show(equation: CEquation): void {
  const paragraph = textParagraph('/')
  insertContentItems(paragraph, 1, [equation])
  layOut(paragraph, { width: 100_000 })
}

// The seed fixes the equation, so a failing case can be repeated by its number.
test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'places arguments inside the boxes of their objects, except in phantoms (seed %i)',
  seed => {
    const equation = randomEquation(new Random(seed))
    // One size for all text makes the doubling below exact; mixed sizes would not scale by the
    // same factor.
    equation.applyRunProps({ FontSize: 10 }, true)
    show(equation)
    expect(strays(equation.root)).toEqual([])
    const sizes = (): readonly number[] => {
      const { width, height, ascent } = equation.root
      return [width, height, ascent]
    }
    // Has to be read before the size changes, since the second layout updates the same root slot.
    const before = sizes()
    equation.applyRunProps({ FontSize: 20 }, true)
    if (equation.paragraph) layOut(equation.paragraph, { width: 100_000 })
    // A precision of 0.5 accepts differences below 10^-0.5 / 2, about 0.16, which leaves room for
    // rounding.
    sizes().forEach((size, i) => expect(size / 2).toBeCloseTo(before[i]!, 0.5))
    for (const piece of equation.lineRun.elements) {
      if (piece instanceof MathPiece)
        for (const { y, height } of piece.objects) {
          // The y of these objects counts from the baseline of the line. An object with y = -4
          // therefore needs a piece with an inline height of at least 4, or it would rise above
          // the line.
          expect(piece.inlineHeight + y).toBeGreaterThanOrEqual(-tolerance)
          expect(y + height).toBeLessThanOrEqual(piece.inlineDepth + tolerance)
        }
    }
  },
)

test('places scripts without a visible base as high as those of a letter', () => {
  const equation = createEquation(createSlotOf(parseLatexMath([{ text: 'x_n{}_nx^n{}^n' }])))
  show(equation)
  // The formula gives four script objects: subscripts on a letter and on an empty base, then
  // superscripts on the same two. Argument 1 is the script, so `others` holds the two
  // superscripts.
  const [letter, none, ...others] = equation.root.content.filter(isObject).map(object => object.arguments[1]!.y)
  expect(none).toBeCloseTo(letter!)
  expect(others[1]).toBeCloseTo(others[0]!)
})

test('aligns the rows of an equation array at alignment marks, and at marked runs and boxes', () => {
  const runOf = (text: string, aln?: boolean) => {
    const run = createMathRun(undefined, new CMathRunProps({ aln }).share())
    addText(run, text)
    return run
  }
  const slotOf = (...items: readonly ParagraphItem[]) => createMathSlot().fill(items)
  const box = buildMathObject(MathKind.Box, {
    props: new CMathBoxProps({ aln: true }).share(),
    slots: [slotOf(runOf('='))],
  })
  // Each row marks its alignment point in another way: a run with the property, a box with the
  // property, and an ampersand in the text. The texts before the marks differ in width, so the
  // signs would not line up by chance.
  const signs = [runOf('=b', true), box, runOf('=c')]
  const rows = [slotOf(runOf('a'), signs[0]!), slotOf(runOf('xyz'), box, runOf('d')), slotOf(runOf('mn&'), signs[2]!)]
  show(createEquation(slotOf(buildMathObject(MathKind.EquationArray, { slots: rows }))))
  // A box has its own x, while that of a run is kept in its math part.
  const [first, ...others] = signs.map(sign => (isObject(sign) ? sign : mathPartOf(sign)!).x)
  expect(others).toEqual([expect.closeTo(first!, 5), expect.closeTo(first!, 5)])
})

test('breaks long brackets between lines, draws both as high as their whole content, and shows a selection in each line', () => {
  const fraction = buildMathObject(MathKind.Fraction)
  const letters = createMathRun()
  // The 120 characters need several lines at the width used below. The fraction comes after them,
  // so the lines before the last hold nothing tall of their own.
  addText(letters, 'a+'.repeat(60))
  const fence = buildMathObject(MathKind.Delimiter, { slots: [createMathSlot().fill([letters, fraction])] })
  const equation = createEquation(createMathSlot().fill([fence]))
  const paragraph = textParagraph('/')
  insertContentItems(paragraph, 1, [equation])
  layOut(paragraph, { width: 100 })
  expect(paragraph.lines.length).toBeGreaterThan(2)
  const pieces = equation.lineRun.elements.filter(element => element instanceof MathPiece)
  // Pieces with extras are those that carry a bracket, so exactly two are expected, one for each
  // end.
  const heights = pieces.filter(({ extras }) => extras.length > 0).map(({ inlineHeight }) => inlineHeight)
  // Piece 3 lies among the letters. The opening bracket must be higher than it, although the
  // fraction that makes it so high is on a later line.
  expect([heights.length, heights[0]! > pieces[3]!.inlineHeight]).toEqual([2, true])
  expect(heights[0]).toBeCloseTo(heights[1]!)
  fence.selectAll(1)
  // The selection inside the fence counts once the root slot is marked as selected too.
  equation.root.selection.isUsed = true
  // So many pieces can't come from one line, which shows that the selection goes on across the
  // breaks.
  expect(pieces.filter(piece => (equation.selectedBoxes(piece) ?? []).length > 0).length).toBeGreaterThan(50)
})
