/*
 * Checks equations as part of a laid out paragraph: spacing, cursor and taps, line breaks, boxes,
 * argument sizes and formatting. Most tests build an equation from a short notation, in which
 * braces enclose an object and semicolons separate its arguments, and put it between two pieces of
 * text. Positions and widths exist only after a layout, so a test that changes the equation or the
 * width lays out the paragraph again before it measures.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { cursorPoint } from '../text/cursor/cursor-point'
import { moveCursorLeft, moveCursorRight } from '../text/cursor/cursor-moves'
import { hitTest } from '../text/cursor/hit-test'
import { addToContent } from '../text/containers/container-items'
import { partRun } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import { cursorPlace } from '../text/cursor/text-walk'
import { layOut, type TestPage } from '../text/layout/layout.test-model'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { insertContentItems, runsOf, detachContentItems } from '../text/paragraph/paragraph-content'
import { textParagraph } from '../text/paragraph/paragraph.test-model'
import { allFonts } from '../text/props/run-fonts'
import type { CTextRun } from '../text/run/text-run'
import { createEquation, equationJustification, type CEquation } from './equation'
import { getEquationElementBounds } from './equation-bounds'
import { ArgumentAction, MathJustification } from './math-kinds'
import { equationOf } from './math.test-model'
import { buildMathObject, CMathObject } from './objects/math-object'
import { applyMathMenuProps, stepArgumentSize } from './slot/argument-size'
import { findOperator } from './slot/operator-breaks'
import { CMathSlot, createMathSlot } from './slot/math-slot'
import { CMathElement } from './text/math-elements'
import { createMathRun, mathRunFields } from './text/math-run-props'

beforeAll(() => installTestFonts('gg'))

/** Returns a paragraph with text before and after an equation. */
function paragraphWith(equation: CEquation, before = '', behind = '', page: TestPage = {}): CParagraph {
  // The slash marks where the text is divided into two runs, so index 1 is the place between them.
  const paragraph = textParagraph(`${before}/${behind}`)
  insertContentItems(paragraph, 1, [equation])
  return layOut(paragraph, page)
}

function elementsIn(equation: CEquation): readonly CMathElement[] {
  return [...runsOf(equation)].flatMap(({ elements }) => elements.filter(element => element instanceof CMathElement))
}

test('symbols have the spacing to their neighbours that published tables define', () => {
  const equation = equationOf('x=-b+2,c')
  paragraphWith(equation)
  const em = (10 * 25.4) / 72
  const gaps = elementsIn(equation).flatMap(({ leftGap, rightGap }) => [leftGap, rightGap])
  // Left and right gap of each of the 8 symbols, in eighteenths of an em. The minus has none
  // because it follows '=' and is a sign, whereas the plus between two terms has 4 on both sides.
  // The comma has a gap only behind it. At 10 pt, an em is 3.53 mm, so a gap of 5 is 0.98 mm.
  const expectedGaps = [0, 0, 5, 5, 0, 0, 0, 0, 4, 4, 0, 0, 0, 3, 0, 0]
  gaps.forEach((gap, i) => expect(gap).toBeCloseTo((expectedGaps[i]! * em) / 18, 1.69))
})

test('the cursor reaches every place of an equation in both directions, and a tap finds each of its arguments', () => {
  const equation = equationOf('a+{b;{cd;}e}=f')
  const paragraph = paragraphWith(equation, 'x', 'y')
  const runs = [...runsOf(paragraph)]
  const visit = (move: (paragraph: CParagraph) => boolean): readonly string[] => {
    const places: string[] = []
    do {
      const { run, position } = cursorPlace(paragraph)!
      places.push(`${runs.indexOf(run)}:${position}`)
    } while (move(paragraph))
    return places
  }
  moveCursorTo(paragraph, { run: runs[0]!, position: 0 })
  const visited = visit(moveCursorRight)
  // Run 0 is the text before the equation and run 8 the text behind it. Run 3 is the empty run in
  // front of the inner object, and run 5 is the empty argument. Both still have one place for the
  // cursor.
  expect(visited.join(' ')).toBe('0:0 0:1 1:0 1:1 1:2 2:0 2:1 3:0 4:0 4:1 4:2 5:0 6:0 6:1 7:0 7:1 7:2 8:0 8:1')
  expect(visit(moveCursorLeft)).toEqual(visited.toReversed())

  const slots = runs.slice(1, 8).flatMap(({ parent }) => (parent instanceof CMathSlot ? [parent] : []))
  // The set is needed because several runs share a slot, such as 'a+' and '=f' in the root.
  for (const slot of new Set(slots)) {
    const run = slot.content.findLast(isTextRun)!
    const { x } = cursorPoint(paragraph, { run, position: run.elements.length })!
    const baseline = paragraph.parts[0]!.y + paragraph.lines[0]!.baseline + slot.y
    // A tap 0.1 mm before the end of the content meets the last letter. An empty slot has no
    // letter there, so the tap goes to the other side of the cursor.
    const hit = hitTest(paragraph, slot.isEmpty() ? x + 0.1 : x - 0.1, baseline - slot.ascent / 2, 0)
    expect(hit?.run?.parent).toBe(slot)
  }
})

test('a long equation breaks before operators at any width, and no letter is lost', () => {
  const notation = `f(x)=${'ax+bx−cx+'.repeat(21)}{m;n}+px`
  const text = notation.replace('{m;n}', 'mn')
  const equation = equationOf(notation)
  const paragraph = paragraphWith(equation)
  // The same equation is laid out at 161 widths in turn, so anything left over from the previous
  // width would show up too.
  for (let width = 40; width <= 200; width++) {
    layOut(paragraph, { width })
    const pieces = equation.lineRun.elements
    // A map keeps its order of insertion, so joining the values gives the text from piece to
    // piece. A letter without a piece would be missing there and fail the comparison.
    const texts = new Map(pieces.map(piece => [piece as object, '']))
    for (const { piece, codePoint = 0 } of elementsIn(equation))
      if (piece) texts.set(piece, texts.get(piece) + String.fromCodePoint(codePoint))
    const lines = paragraph.lines.map(({ ranges: [range] }) => range!)
    const sum = pieces.reduce((total, piece) => total + piece.width, 0)
    expect({
      width,
      text: [...texts.values()].join(''),
      beginsWithOperators: [...texts.values()].slice(1).every(part => /^[=+−]/.test(part)),
      isWhole: Math.abs(sum - equation.root.width) < 1e-6,
      fits: lines.every(range => range.width <= width + 0.01 && range.visibleX >= range.x),
    }).toEqual({ width, text, beginsWithOperators: true, isWhole: true, fits: true })
  }
})

test('a part of an equation has one box, and the equation has one for each line', () => {
  const equation = equationOf('f(x)=ax+bx+cx+dx+ex−fx−gx+{m;n}')
  const paragraph = paragraphWith(equation, '', '', { width: 45 })
  const boxes = getEquationElementBounds(equation, equation.root)
  expect(boxes.map(({ height }) => height)).toEqual(paragraph.lines.map(({ top, bottom }) => bottom - top))
  const object = equation.root.content.find(item => item instanceof CMathObject)!
  const [box] = getEquationElementBounds(equation, object)
  const last = boxes.at(-1)!
  // The object is the last item of the equation, so its right edge is also that of the last line's
  // box.
  expect(box!.x + box!.width).toBeCloseTo(last.x + last.width)
  expect([box!.y >= last.y, box!.y + box!.height <= last.y + last.height + 0.001]).toEqual([true, true])
  // An equation that wasn't laid out and doesn't contain the item gives a single box of zeros, not
  // an empty list.
  expect(getEquationElementBounds(equationOf('x'), equation.root)).toEqual([
    { x: 0, y: 0, width: 0, height: 0, page: 0 },
  ])
})

test('arguments can be enlarged and reduced in steps, and lines can begin at chosen operators', () => {
  const equation = equationOf('a+b{c;d}+e')
  const paragraph = paragraphWith(equation)
  const object = equation.root.content.find(item => item instanceof CMathObject)!
  const [slot] = object.arguments
  const { width } = slot!
  const step = (direction: 1 | -1): boolean => {
    const isDone = stepArgumentSize(slot!, direction)
    layOut(paragraph)
    return isDone
  }
  // Two steps down and then four up succeed, so there are five sizes with the initial one in the
  // middle. A step beyond either end returns false.
  expect([step(-1), step(-1), step(-1)]).toEqual([true, true, false])
  expect(slot!.width).toBeLessThan(width * 0.6)
  expect([1, 1, 1, 1, 1].map(direction => step(direction as 1))).toEqual([true, true, true, true, false])
  // The root is not an argument of an object, so its size can't be stepped.
  expect(stepArgumentSize(equation.root, 1)).toBe(false)

  const run = equation.root.content.find(isTextRun)!
  // In 'a+b', this is the place behind the plus. The operator is found before the cursor, at
  // position 1.
  run.cursor = 2
  const operator = findOperator(run)
  expect(operator?.position).toBe(1)
  applyMathMenuProps(equation.root, ArgumentAction.BreakBefore, operator)
  expect(layOut(paragraph).lines.length).toBe(2)
  applyMathMenuProps(equation.root, ArgumentAction.JoinBefore, findOperator(run))
  expect(layOut(paragraph).lines.length).toBe(1)
})

test.each(['CentredGroup', 'Left', 'Right'] as const)(
  'a continued line starts below the operator that its break refers to, with the justification %s',
  justification => {
    const equation = equationOf('ab=cd+ef')
    equationJustification.set(equation, MathJustification[justification])
    const [run] = [...runsOf(equation)]
    // Position 5 is in front of the plus. The run is divided there because the break is stored in
    // the run that begins with its operator.
    const item = equation.root.content[partRun({ run: run!, position: 5 })]!
    const startWith = (operator: number): readonly number[] => {
      mathRunFields.brk.set(item as CTextRun, operator)
      const { lines } = paragraphWith(equation)
      return lines.map(({ ranges: [range] }) => range!.visibleX)
    }
    // Operator 1 is the '=', the first one in the equation.
    const [first = 0, second = 0, ...others] = startWith(1)
    const sign = elementsIn(equation).find(({ codePoint }) => codePoint === 0x3d)!
    const before = equation.lineRun.elements[0]!.width
    // `before` is the width of the first piece. The sign has x 0 and thus begins the second piece,
    // so this width is that of 'ab', the distance from the start of the first line to the '='.
    expect([second, others]).toEqual([expect.closeTo(first + before, 6), []])
    expect(sign.x).toBe(0)
    // An operator with this number doesn't exist.
    expect(startWith(9)).toEqual(startWith(0))
  },
)

test('objects that are nested too deeply keep their text', () => {
  const equation = equationOf(`${'a{'.repeat(100)}b${'}'.repeat(100)}`)
  const paragraph = paragraphWith(equation)
  expect(equation.toLinearText().replaceAll(' ', '')).toBe(`${'a'.repeat(100)}b`)
  expect(paragraph.lines.length).toBeGreaterThan(0)
})

test('invalid font sizes are ignored, and all formatting except the font applies to letters and objects', () => {
  const equation = equationOf('a{b;c}')
  const paragraph = paragraphWith(equation)
  const { width } = equation.root
  const widthWith = (FontSize: number | null): number => {
    equation.applyRunProps({ FontSize }, true)
    layOut(paragraph)
    return equation.root.width
  }
  expect([widthWith(NaN), widthWith(Infinity), widthWith(null)]).toEqual([width, width, width])
  // 20 pt is twice the initial size, and the ratio of the widths may differ from 2 by less than
  // 0.05.
  expect(widthWith(20) / width).toBeCloseTo(2, 1)
  equation.applyRunProps({ RFonts: allFonts('Arial'), Bold: true }, true)
  expect([...runsOf(equation)].every(({ pr }) => pr.Bold && pr.RFonts.Latin?.Name === 'Cambria Math')).toBe(true)
})

test('a tap beside an equation is outside of it in a line with text, but inside if the equation is alone', () => {
  const hitBeyond = (before: string, side: 'left' | 'right'): boolean => {
    const equation = equationOf('x=1')
    const paragraph = paragraphWith(equation, before)
    const [range] = paragraph.lines[0]!.ranges
    const x = side === 'right' ? range!.visibleX + range!.width + 5 : range!.visibleX - 5
    const hit = hitTest(paragraph, x, paragraph.parts[0]!.y + 2, 0)
    return hit?.run?.math !== undefined
  }
  expect([hitBeyond('so ', 'right'), hitBeyond('', 'right'), hitBeyond('', 'left')]).toEqual([false, true, true])
})

test('an object that is wider than a line is split in its breakable argument', () => {
  const inner = equationOf('ax+bx+cx+dx+ex−fx−gx+hx+{m;n}+ix+jx+kx').root
  // Detaches the slot from the equation it was built in before the new object takes it over.
  inner.setParent(undefined)
  const long = buildMathObject(1001, { slots: [inner] })
  const equation = createEquation(createMathSlot())
  // The object goes behind the first run of the slot and brings another run with it, so that it
  // has one on both sides.
  addToContent(equation.root, 1, [long, createMathRun()])
  const linesIn = (width: number) => {
    const paragraph = paragraphWith(equation, '', '', { width })
    const lines = paragraph.lines.map(({ ranges }) => ranges[0]!.width)
    // Takes the equation out again so that the next width uses the same objects in a new
    // paragraph.
    detachContentItems(paragraph, 1, 1)
    return lines
  }
  const narrow = linesIn(50)
  expect(narrow.length).toBeGreaterThan(1)
  expect(narrow.every(width => width <= 50)).toBe(true)
  const wide = linesIn(200)
  expect(wide.length).toBe(1)
  // The single line must be as wide as the narrow lines together, within 0.05 mm. Content that was
  // lost or repeated in the split would change the sum.
  expect(wide[0]).toBeCloseTo(
    narrow.reduce((sum, width) => sum + width, 0),
    1,
  )
  // The wide layout in between must leave nothing behind that alters the narrow one.
  expect(linesIn(50)).toEqual(narrow)
})
