/*
 * Checks the geometry of paragraphs: their bounds, the widths they need, frames, drop caps and
 * combs. The tests lay out short texts in a test font and compare the results with each other or
 * with sums of known distances in mm, so that few expected values depend on the font. `column`
 * serves the tests in which neighbouring paragraphs matter. Fonts have to be installed before the
 * first text is measured.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { layOut, linesOf } from '../layout/layout.test-model'
import { layoutCombCells, type CombForm } from '../run/comb-cells'
import { addItem } from '../run/run-content'
import { CPageNumberItem } from '../run/simple-elements'
import { CTextChar } from '../run/text-char'
import { CFramePr } from '../props/frame-props'
import { CParagraphIndent, CParagraphSpacing } from '../props/indent-spacing'
import { listRef } from '../props/list-ref'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { compiledRunProps } from './compiled-props'
import { TestContainer } from './container.test-model'
import { getEndMarkBox, getMinMaxContentWidth, getPartContentBounds, shiftPart } from './content-bounds'
import { fitDropCapSize, getFrameBounds, getFrameParagraphs } from './frames'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'
import { textParagraph } from './paragraph.test-model'

beforeAll(() => {
  installTestFonts('gg')
  layOut(textParagraph('Hello'))
})

type Props = ConstructorParameters<typeof CParagraphProps>[0]

/** Lays out paragraphs one below the other, as a container does. */
function column(parent: TestContainer, ...propsOfAll: readonly Props[]): readonly CParagraph[] {
  const paragraphs = propsOfAll.map(props => {
    const paragraph = textParagraph('text', { parent })
    paragraph.pr = new CParagraphProps(props).share()
    return paragraph
  })
  // The paragraphs are linked before any of them is laid out, because the space between two
  // depends on both. The first has no `previous` and the last no `next`.
  paragraphs.forEach((paragraph, i) => {
    const [previous, next] = [paragraphs[i - 1], paragraphs[i + 1]] as never[]
    Object.assign(paragraph, { previous, next, index: i })
  })
  // Each paragraph begins where the first part of the one above ends, so every paragraph here has
  // to fit in one part.
  let y = 10
  for (const paragraph of paragraphs) y = layOut(paragraph, { y }).parts[0]!.bounds.bottom
  return paragraphs
}

const spacing = (Before: number, After: number): Props => ({ Spacing: new CParagraphSpacing({ Before, After }) })
const automatic = { Spacing: new CParagraphSpacing({ BeforeAutoSpacing: true, AfterAutoSpacing: true }) }

test.each<[string, Props, Props, number]>([
  ['is the larger distance of the two', spacing(0, 3), spacing(5, 0), 5],
  ['is the larger distance also if the upper paragraph has it', spacing(0, 6), spacing(5, 0), 6],
  [
    'is 0 if they have the same style and the upper one uses contextual spacing',
    { ...spacing(0, 3), ContextualSpacing: true },
    spacing(0, 0),
    0,
  ],
  ['is 14 points if it is automatic', automatic, automatic, (14 * 25.4) / 72],
])('the space between paragraphs %s', (_, above, below, expected) => {
  const [first, second] = column(new TestContainer(), above, below)
  // Line positions are relative to their part, so `y` of the part is added. The gap is measured
  // between the lines, because spacing can lie inside the bounds of a part.
  const bottom = first!.parts[0]!.y + first!.lines[0]!.bottom
  expect(second!.parts[0]!.y + second!.lines[0]!.top - bottom).toBeCloseTo(expected, 3)
})

test('moving a page of a paragraph also moves its lines', () => {
  const paragraph = layOut(textParagraph('some text in two lines'), { width: 30 })
  const before = getPartContentBounds(paragraph, 0)
  shiftPart(paragraph, 0, 5, 7)
  const { left, top, right, bottom } = getPartContentBounds(paragraph, 0)
  expect([left, top, right, bottom]).toEqual([before.left + 5, before.top + 7, before.right + 5, before.bottom + 7])
  // The layout started at 20 and 10, so a shift by 5 and 7 leads to 25 and 17. The placement moves
  // along because part 0 is the one that is shifted.
  expect([paragraph.placement.x, paragraph.placement.y]).toEqual([25, 17])
  // The lines keep their `top` when a part moves, and the end mark follows through `y` of the
  // part. It is in the second line, hence index 1.
  expect(getEndMarkBox(paragraph)?.y).toBeCloseTo(before.top + 7 + paragraph.lines[1]!.top, 3)
})

test('the bounds of justified text reach the right edge of its lines', () => {
  const paragraph = textParagraph('some text in two lines')
  paragraph.pr = new CParagraphProps({ Jc: Jc.Justify }).share()
  // The lines begin at 20 and are 30 wide. Justified text counts up to `xEnd` of its ranges, but
  // only if the paragraph has more than one line.
  expect(getPartContentBounds(layOut(paragraph, { width: 30 }), 0).right).toBe(50)
})

test('the minimum width is that of the longest word, and the maximum width that of the longest line', () => {
  const paragraph = textParagraph('a longword b\nc')
  paragraph.pr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 10 }) }).share()
  const { minimum, maximum } = getMinMaxContentWidth(paragraph)
  // A width of 500 keeps the text in one line, so its first range covers all of it.
  const widthOf = (text: string): number => layOut(textParagraph(text), { width: 500 }).lines[0]!.ranges[0]!.width
  expect([minimum, maximum]).toEqual([
    expect.closeTo(widthOf('longword') + 10, 2),
    expect.closeTo(widthOf('a longword b') + 10, 2),
  ])
  // The lines are "a", "longword", "b" and, after the break, "c". The 0.1 is a margin for
  // rounding.
  expect(layOut(paragraph, { width: minimum + 0.1 }).lines.length).toBe(4)
  expect(getMinMaxContentWidth(textParagraph(''), true)).toEqual({ minimum: 0, maximum: 0 })
})

test.each([
  ['a hanging indent', false],
  ['a list', true],
])('with %s, no word is split at the minimum width, and no line is broken at the maximum width', (_, isInList) => {
  const parent = new TestContainer()
  parent.getNumbers = () => [1]
  const list = parent.addList({ LvlText: ['1.'] })
  // The first line begins at 12.7 - 6.35 = 6.35 mm. In a list, that space belongs to the marker,
  // so the negative indent must not reduce the maximum width.
  const Ind = new CParagraphIndent({ Left: 12.7, FirstLine: -6.35 })
  const paragraph = textParagraph('some words here', { parent })
  paragraph.pr = new CParagraphProps({ Ind, ...(isInList && { NumPr: listRef(list.id, 0) }) }).share()
  const { minimum, maximum } = getMinMaxContentWidth(layOut(paragraph))
  // The space after a word stays in its line although the minimum width doesn't include it.
  expect(linesOf(layOut(paragraph, { width: minimum }))).toEqual(['some ', 'words ', 'here'])
  expect(layOut(paragraph, { width: maximum }).lines).toHaveLength(1)
})

test('a paragraph in a frame finds the other paragraphs of the frame', () => {
  const FramePr = new CFramePr({ W: 30 })
  const [, top, middle, bottom] = column(new TestContainer(), {}, { FramePr }, { FramePr }, { FramePr }, {})
  // The paragraph itself comes first, then the others from top to bottom. The paragraphs before
  // and after the frame are left out.
  expect(getFrameParagraphs(middle!)).toEqual([middle, top, bottom])
  const box = { x: 1, y: 2, width: 3, height: 4 }
  expect([getFrameBounds(middle!, box), getFrameParagraphs(textParagraph('a'))]).toEqual([box, []])
})

test.each(['A', '\u3000'])('the drop cap %j of three lines has a font size from 20 to 80 points', text => {
  const paragraph = textParagraph(text)
  const [run] = [...runsOf(paragraph)]
  const place = { lines: 3, lineHeight: 5, topOffset: 4, offset: 0, spaceBefore: 0 }
  fitDropCapSize(paragraph, compiledRunProps(run!), place)
  // The run is read again after the fitting. A size that wasn't set counts as 0 and fails the
  // lower limit.
  const { FontSize = 0, Position = 0 } = [...runsOf(paragraph)][0]!.pr
  expect(FontSize).toBeGreaterThan(20)
  expect(FontSize).toBeLessThan(80)
  expect(Number.isFinite(Position)).toBe(true)
})

test('characters of a comb are centred in their cells', () => {
  const paragraph = layOut(textParagraph('il'))
  const [run] = [...runsOf(paragraph)]
  // The widths are noted first, because the comb layout replaces them with those of the cells.
  const widths = run!.elements.map(({ width }) => width)
  const form: CombForm = { borderWidth: 1, cellWidth: 10, maxCharacters: 5 }
  layoutCombCells(run!, form)
  // The second call must give the same result as the first, so it can't start from widths that
  // already include a cell.
  layoutCombCells(run!, form)
  const cells = run!.elements.map(element => (element instanceof CTextChar ? element.combCell! : undefined)!)
  cells.forEach(({ offset, cellWidth }, i) => {
    expect([cellWidth, offset * 2 + widths[i]!]).toEqual([10, expect.closeTo(10, 3)])
  })
  // Two of the five cells are filled. The other three, 3 * 10 = 30, are added to the gap after the
  // last character.
  expect(cells[1]!.gapAfter - cells[1]!.offset).toBeCloseTo(30, 3)
  // A space fills a cell too, and the empty cells follow it.
  const [spaced] = [...runsOf(layOut(textParagraph('i ')))]
  layoutCombCells(spaced!, form)
  // The space gets its own cell and the three empty ones: 10 + 30 = 40.
  expect(spaced!.elements.map(({ width }) => Math.round(width))).toEqual([10, 40])
})

test('a page number has a width before the first layout', () => {
  const paragraph = textParagraph('No. ')
  const [run] = [...runsOf(paragraph)]
  // Position 3 is between the full stop and the space, so the number joins the word "No." and
  // makes the minimum width larger.
  addItem(run!, 3, new CPageNumberItem())
  const before = getMinMaxContentWidth(paragraph)
  expect(before.minimum).toBeGreaterThan(getMinMaxContentWidth(textParagraph('No. ')).minimum)
  // Measuring must give the same widths whether or not a layout has taken place.
  expect(getMinMaxContentWidth(layOut(paragraph))).toEqual(before)
})
