/*
 * Lays out small paragraphs and checks the lines, page parts and element widths that result. A
 * paragraph is usually built by `styled` from a short notation, goes through `layOut` with an
 * optional page size, and is then read through `linesOf`, `distances` or its `lines`, `parts` and
 * run elements. Lengths are in mm, and the column is from x = 20 to x = 120 unless a test gives
 * another width. The expected numbers are those of the installed test fonts, so these have to be
 * there before any text is measured, and have to be installed again after an engine reset. Some
 * tests lay out the same paragraph twice, to check that a second layout leaves no stale values
 * from the first.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import { TestContainer } from '../paragraph/container.test-model'
import { addToContent } from '../containers/container-items'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import { createFieldRuns } from '../fields/field-char'
import { createTextRun } from '../fields/field-result'
import { CParagraph } from '../paragraph/paragraph'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { CFramePr } from '../props/frame-props'
import { CParagraphIndent, CParagraphSpacing, LineRule } from '../props/indent-spacing'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { allFonts, CRunFonts, fontNamed } from '../props/run-fonts'
import { CRunLanguage } from '../props/run-language'
import { CRunProps, VertAlign } from '../props/run-props'
import { CTabStop, TabKind } from '../props/tab-stops'
import { runElements } from '../run/run-changes'
import { addText } from '../run/run-content'
import { CRunBreak } from '../run/simple-elements'
import { CTextChar } from '../run/text-char'
import type { CTextRun } from '../run/text-run'
import { BreakKind, type LineInterval } from '../item-contract'
import { layOut, linesOf, type TestPage } from './layout.test-model'
import type { ContainerRecalcInfo } from './layout-records'
import { textStyleOf } from './text-measuring'

beforeAll(() => {
  installTestFonts('gg')
  layOut(styled('Hello'))
})

/**
 * Differences from the default look of `styled`. What is absent here keeps the default.
 */
interface Look {
  readonly props?: ConstructorParameters<typeof CParagraphProps>[0]
  readonly text?: ConstructorParameters<typeof CRunProps>[0]
  readonly parent?: TestContainer
}

/**
 * Builds a paragraph that is ready for `layOut`. Widow control is off unless `props` turns it on,
 * so that page tests count only the lines that fit.
 */
function styled(notation: string, { props, text, parent }: Look = {}): CParagraph {
  const paragraph = textParagraph(notation, { parent: parent ?? new TestContainer() })
  // `text` is spread last, so its values replace the defaults: with `FontSize: 11`, the size is
  // 11, but the font stays Arial.
  const run = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 12, FontSizeCS: 12, ...text }).share()
  // The end mark is in a run of its own and gets the same formatting as the text.
  for (const textRun of runsOf(paragraph)) textRun.pr = run
  paragraph.pr = new CParagraphProps({ WidowControl: false, ...props }).share()
  return paragraph
}

/**
 * Returns the distances between the baselines of consecutive lines, one fewer than there are
 * lines. `i` counts from the second line, so `lines[i]` is the line before: two lines give one
 * distance, and a single line gives none.
 */
const distances = ({ lines }: CParagraph): readonly number[] =>
  lines.slice(1).map(({ baseline }, i) => baseline - lines[i]!.baseline)

test('text has the widths and heights of its font', () => {
  const hello = layOut(styled('Hello'))
  expect(hello.lines[0]!.ranges[0]!.width).toBeCloseTo(9.647, 3)
  expect(distances(layOut(styled('a\nb')))).toEqual([expect.closeTo(4.868, 3)])
  const carlito = layOut(styled('a\nb', { text: { RFonts: allFonts('Calibri'), FontSize: 11 } }))
  expect(distances(carlito)).toEqual([expect.closeTo(4.737, 3)])
})

test('text loads no font for a script (such as Arabic) for which it names none', () => {
  // Without the reset, fonts that earlier tests have loaded could hide a load here.
  resetEngine()
  installTestFonts('gg')
  // The version is read after the installation, so that only loads caused by the text style count.
  const version = fontsVersion()
  const font = fontNamed('Courier New')
  // Both scripts name the same font, so exactly one load is expected. A load for one of the
  // scripts without a font would raise the version further.
  textStyleOf(new CRunProps({ RFonts: new CRunFonts({ Latin: font, HAnsi: font }) }).share())
  expect(fontsVersion()).toBe(version + 1)
})

// Each row has the text, the column width and the expected lines. Spaces at a line end stay in
// that line even if they don't fit, a word wider than the column is divided, and a no-break space
// holds its words together. A line takes at least one character, as for "W" in 1 mm, and empty
// text still has one line.
test.each<[string, number, readonly string[]]>([
  ['Words go to the next line as a whole.', 30, ['Words go to the ', 'next line as a ', 'whole.']],
  ['Supercalifragilistic', 20, ['Supercalif', 'ragilistic']],
  ['Spaces          hang', 17, ['Spaces          ', 'hang']],
  ['well-known', 15, ['well-', 'known']],
  ['in 2014-2018', 18, ['in 2014-', '2018']],
  ['no\u00a0break here', 17, ['no\u00a0break ', 'here']],
  ['中文，标点', 9, ['中', '文，', '标点']],
  ['W', 1, ['W']],
  ['', 10, ['']],
])('"%s" is broken correctly into lines of %d mm', (text, width, lines) => {
  expect(linesOf(layOut(styled(text), { width }))).toEqual(lines)
})

// The widths leave room for a break at the slash, so that a wrong break would show: "both and/"
// takes about 17.7 mm of the 18, but "both and/or" takes about 21.4 mm. The whole word therefore
// has to move to the next line.
test.each([
  ['both and/or none', 18, ['both ', 'and/or ', 'none']],
  ['in c:\\users', 17, ['in ', 'c:\\users']],
])('no line ends beside the slash in "%s"', (text, width, lines) => {
  const paragraph = styled('')
  const [run] = runsOf(paragraph)
  addText(run!, text, 0)
  expect(linesOf(layOut(paragraph, { width }))).toEqual(lines)
})

test('a soft hyphen is visible only at the end of a line', () => {
  const paragraph = styled('co\u00adoperate')
  const [run] = runsOf(paragraph)
  expect(linesOf(layOut(paragraph, { width: 15 }))).toEqual(['co\u00ad', 'operate'])
  // Element 2 is the soft hyphen, after "c" and "o". It has the width of a hyphen here because the
  // line ends at it.
  expect(run!.elements[2]!.width).toBeGreaterThan(1)
  // The text is unchanged, but now fits in one line. The width that the hyphen got in the narrow
  // column has to go back to 0.
  layOut(paragraph, { width: 50 })
  expect([paragraph.lines.length, run!.elements[2]!.width]).toEqual([1, 0])
})

// A plain number multiplies the height of the font: 1.5 × 4.868 = 7.302. An exact height applies
// even if the text is higher, while "at least" takes the larger of both heights. An invalid number
// acts as single spacing.
test.each<[string, Look['props'], readonly number[]]>([
  ['single spacing', {}, [4.868]],
  ['1.5 lines', { Spacing: new CParagraphSpacing({ Line: 1.5 }) }, [7.302]],
  ['exactly 10 mm', { Spacing: new CParagraphSpacing({ Line: 10, LineRule: LineRule.Exact }) }, [10]],
  ['exactly 3 mm, less than the text', { Spacing: new CParagraphSpacing({ Line: 3, LineRule: LineRule.Exact }) }, [3]],
  ['at least 3 mm', { Spacing: new CParagraphSpacing({ Line: 3, LineRule: LineRule.AtLeast }) }, [4.868]],
  ['at least 8 mm', { Spacing: new CParagraphSpacing({ Line: 8, LineRule: LineRule.AtLeast }) }, [8]],
  ['an invalid number', { Spacing: new CParagraphSpacing({ Line: NaN }) }, [4.868]],
])('the distance between lines is correct for %s', (_, props, expected) => {
  expect(distances(layOut(styled('a\nb', { props })))).toEqual(expected.map(distance => expect.closeTo(distance, 3)))
})

test('superscript keeps the line height, but a raised position increases it', () => {
  const script = layOut(styled('a\nb', { text: { VertAlign: VertAlign.SuperScript } }))
  expect(distances(script)).toEqual([expect.closeTo(4.868, 3)])
  // Text raised by 2 mm needs that much more room above the baseline, so the baseline of the first
  // line moves down. The limit of 1.9 leaves a small tolerance.
  expect(layOut(styled('a', { text: { Position: 2 } })).lines[0]!.baseline).toBeGreaterThan(
    layOut(styled('a')).lines[0]!.baseline + 1.9,
  )
})

/**
 * Language identifier of German, where the comma is the decimal sign.
 */
const german = 1031
const stop = (Pos: number, Value: TabKind): CTabStop => new CTabStop({ Pos, Value })

/**
 * Text in the 100 mm column has to end at 80 mm with this indent, so a stop at 95 mm is inside the
 * indent.
 */
const rightIndent = new CParagraphIndent({ Right: 20 })

/**
 * Expected position, in mm from the left edge of the text: the left end, right end or middle of the text after the last
 * tab.
 */
test.each<[string, string, Look['props'], 'left' | 'right' | 'middle', number]>([
  ['text without own stops is at the next default stop', 'a\tb', {}, 'left', 12.7],
  ['text begins at a left stop', 'a\tb', { Tabs: [stop(30, TabKind.Left)] }, 'left', 30],
  ['text ends at a right stop', 'a\tbcd', { Tabs: [stop(30, TabKind.Right)] }, 'right', 30],
  ['the middle of the text is at a centre stop', 'a\tbcd', { Tabs: [stop(30, TabKind.Center)] }, 'middle', 30],
  ['a whole number ends at a decimal stop', 'a\t15', { Tabs: [stop(30, TabKind.Decimal)] }, 'right', 30],
  ['a bar is not a stop', 'a\tb', { Tabs: [stop(5, TabKind.Bar)] }, 'left', 12.7],
  ['a hanging indent is a stop', 'a\tb', { Ind: new CParagraphIndent({ Left: 9, FirstLine: -9 }) }, 'left', 9],
  [
    'text that has passed a right stop is at the next default stop',
    'a long text\tb',
    { Tabs: [stop(10, TabKind.Right)] },
    'left',
    25.4,
  ],
  ['frames have stops, too', 'a\tb', { Tabs: [stop(30, TabKind.Left)], FramePr: new CFramePr({ W: 100 }) }, 'left', 30],
  ['a stop beyond the edge acts as if it was at the edge', 'a\tb', { Tabs: [stop(130, TabKind.Right)] }, 'right', 100],
  ['a stop in the right indent is kept', 'a\tb', { Tabs: [stop(95, TabKind.Right)], Ind: rightIndent }, 'right', 95],
])('tabs: %s', (_, text, props, side, expected) => {
  const paragraph = layOut(styled(text, { props }))
  const elements = [...runsOf(paragraph)].flatMap(run => run.elements)
  const tab = elements.findIndex(element => element.kind === 3)
  const widthOf = (from: number, to: number): number =>
    elements.slice(from, to).reduce((sum, element) => sum + element.width, 0)
  const range = paragraph.lines[0]!.ranges[0]!
  // The range begins at 20 in page coordinates, and subtracting this gives the distance from the
  // left edge of the text. The width of the tab itself is included, because layout sets it so that
  // the text after it reaches the stop.
  const left = range.x - 20 + widthOf(0, tab + 1)
  // The last element is the end mark, which isn't part of the aligned text. For "a\tbcd", the tab
  // is element 1, and the sum covers elements 2 to 4.
  const width = widthOf(tab + 1, elements.length - 1)
  expect(side === 'left' ? left : side === 'right' ? left + width : left + width / 2).toBeCloseTo(expected, 2)
})

test('prices at a decimal stop are aligned at their decimal signs', () => {
  const Tabs = [stop(30, TabKind.Decimal)]
  const points = ['1.5', '12.75', '1,234.25', '1,5'].map(price => {
    const text = price === '1,5' ? { Lang: new CRunLanguage({ Val: german }) } : {}
    const paragraph = layOut(styled(`a\t${price}`, { props: { Tabs }, text }))
    const { elements } = [...runsOf(paragraph)][0]!
    // Finds the separator before the last one or two digits, so that a thousands separator doesn't
    // count. In "1,234.25" it is at index 5, which makes it element 7 after "a" and the tab.
    const sign = 'a\t'.length + price.search(/[.,]\d{1,2}$/)
    // The widths of all elements before the sign add up to its position, since the paragraph has
    // no indent.
    return elements.slice(0, sign).reduce((sum, { width }) => sum + width, 0)
  })
  expect(points).toEqual(points.map(() => expect.closeTo(30, 2)))
})

// Expected left and right ends of both lines in a column from 20 to 50. Only a left end of 20 and
// a right end of 50 are compared; other values mean that this end is free. `Justify` leaves the
// last line at its natural width, at the right edge in right-to-left text, while `Distribute`
// stretches it too.
test.each<[keyof typeof Jc, boolean, readonly (readonly [number, number])[]]>([
  [
    'Left',
    false,
    [
      [20, 21],
      [20, 21],
    ],
  ],
  [
    'Right',
    false,
    [
      [50, 50],
      [50, 50],
    ],
  ],
  [
    'Justify',
    false,
    [
      [20, 50],
      [20, 21],
    ],
  ],
  [
    'Distribute',
    false,
    [
      [20, 50],
      [20, 50],
    ],
  ],
  [
    'Justify',
    true,
    [
      [20, 50],
      [50, 50],
    ],
  ],
])('lines with the alignment %s (right-to-left: %s) begin and end at the right places', (alignment, Bidi, expected) => {
  const { lines } = layOut(styled('some words in two lines', { props: { Jc: Jc[alignment], Bidi } }), { width: 30 })
  lines.forEach(({ ranges: [range] }, i) => {
    const [left, right] = expected[i]!
    if (left === 20) expect(range!.visibleX).toBeCloseTo(20, 2)
    if (right === 50) expect(range!.visibleX + range!.width).toBeCloseTo(50, 2)
  })
})

test('text fills the gaps beside floating objects and continues below an object that leaves no gap', () => {
  const parent = new TestContainer()
  // The first object leaves a gap on both sides. The second leaves only the 5 mm from 115 to 120,
  // which is too narrow for text.
  const objects: readonly (LineInterval & { top: number; bottom: number })[] = [
    { left: 50, right: 70, top: 10, bottom: 18 },
    { left: 20, right: 115, top: 20, bottom: 30 },
  ]
  // Returns the objects that overlap the band of a line. Objects that merely touch it don't count,
  // so a line that begins at 30 is free of the object that ends there.
  parent.getFloatIntervals = ((band: { top: number; bottom: number }) =>
    objects.filter(({ top, bottom }) => top < band.bottom && band.top < bottom)) as never
  const paragraph = layOut(
    styled('Some words that flow around an object in the middle of the line, and below the next.', { parent }),
  )
  // A "|" separates the parts of a line on both sides of an object.
  expect(linesOf(paragraph)).toEqual([
    'Some words |that flow around an object ',
    'in the middle of |the line, and below the ',
    'next.',
  ])
  // Tops of lines are relative to their part, so the top of the part is added before comparing
  // with the lower edge of the second object.
  expect(paragraph.parts[0]!.y + paragraph.lines[2]!.top).toBeCloseTo(30, 3)
})

/**
 * Container that takes requests to end a column early, as `avoidWidow` and `endColumnAtLine` make
 * them. Only one request can be in force at a time.
 */
class BodyContainer extends TestContainer {
  readonly recalcInfo: ContainerRecalcInfo = { request: undefined, acceptsRequest: () => !this.recalcInfo.request }
}

/**
 * Each "\n" ends a line, so the number of lines doesn't depend on the column width.
 */
const fiveLines = 'a\nb\nc\nd\ne'

/** Expected number of lines on each page. Lines are 4.868 mm high. */
test.each<[string, Look['props'], TestPage & { readonly isFirst?: boolean }, readonly number[]]>([
  ['a page takes as many lines as fit', {}, { height: 15 }, [3, 2]],
  ['the first line of a page always fits', {}, { height: 2, isFirst: true }, [1, 1, 1, 1, 1]],
  ['no last line is alone on a page', { WidowControl: true }, { height: 20 }, [3, 2]],
  ['no first line is alone on a page', { WidowControl: true }, { height: 30, y: 32 }, [0, 5]],
  ['without widow control, a first line can be alone on a page', {}, { height: 30, y: 32 }, [1, 4]],
  ['lines that are kept together move to the next page', { KeepLines: true }, { height: 30, y: 25 }, [0, 5]],
  [
    'lines that are kept together are divided if a page is too small',
    { KeepLines: true },
    { height: 15, isFirst: true },
    [3, 2],
  ],
])('%s', (_, props, page, expected) => {
  const parent = new BodyContainer()
  const paragraph = styled(fiveLines, { props, parent })
  // The rules for widows and kept lines move a paragraph only if something is above it in its
  // column. The paragraph before provides that, and has to be laid out first so that its page is
  // known.
  if (!page.isFirst) {
    const before = layOut(styled('before', { parent }), page)
    paragraph.previous = before as never
  }
  layOut(paragraph, page)
  // A part without lines has a `lastLine` one below its `firstLine`, so a paragraph that moves
  // away as a whole counts 0 on its first page.
  expect(paragraph.parts.map(({ firstLine, lastLine }) => lastLine - firstLine + 1)).toEqual(expected)
  // A finished paragraph has to withdraw its request, or the container would refuse the next one.
  expect(parent.recalcInfo.request).toBeUndefined()
})

test('text that is moved into a link on the second page gets the line of the link', () => {
  const paragraph = styled(fiveLines)
  const link = new CHyperlinkContainer().fill([createTextRun('f')])
  const [text, end] = runsOf(paragraph)
  paragraph.fill([text!, link, end!])
  // Three lines fit on a page, so the link is in the second part. This first layout also leaves
  // lines that the next one can reuse.
  layOut(paragraph, { height: 15 })
  // The moved run has already been laid out in another paragraph, where its line was 0. That old
  // number must not survive the move.
  const other = layOut(styled('g'))
  const [moved, otherEnd] = runsOf(other)
  other.fill([otherEnd!])
  addToContent(link, 1, [moved!])
  layOut(paragraph, { height: 15 })
  // Line numbers count through the whole paragraph, not from the start of a part.
  const last = paragraph.lines.length - 1
  expect([paragraph.parts.length > 1, link.startLine, moved!.startLine]).toEqual([true, last, last])
})

test('a page break ends the page, and keeps the end mark in its line', () => {
  const paragraph = styled('ab')
  const [run] = [...runsOf(paragraph)]
  runElements.insert(run!, 1, [new CRunBreak(BreakKind.Page)])
  expect(layOut(paragraph).parts.map(({ lastLine }) => lastLine)).toEqual([0, 1])
  // Index 3 is after "b". The second break is the last thing before the end mark, which stays
  // beside it instead of beginning a third line.
  runElements.insert(run!, 3, [new CRunBreak(BreakKind.Page)])
  expect(layOut(paragraph).lines).toHaveLength(2)
})

test.each<[string, Look]>([
  ['indents', { props: { Ind: new CParagraphIndent({ Left: NaN, Right: Infinity, FirstLine: -Infinity }) } }],
  ['indents beyond the page', { props: { Ind: new CParagraphIndent({ Left: 80, Right: 80 }) } }],
  ['spacing', { props: { Spacing: new CParagraphSpacing({ Before: NaN, After: Infinity, Line: Infinity }) } }],
  ['tab stops', { props: { Tabs: [stop(NaN, TabKind.Right), stop(1e9, TabKind.Left)], DefaultTab: NaN } }],
  ['a font size', { text: { FontSize: NaN, Spacing: NaN, Position: Infinity } }],
  ['a font size of zero', { text: { FontSize: 0, Spacing: -1000 } }],
])('invalid formatting in a document does not break the layout: %s', (_, look) => {
  const paragraph = layOut(styled('some\ttext of a few words', look))
  const numbers = paragraph.lines.flatMap(({ top, bottom, ranges }) => [
    top,
    bottom,
    ...ranges.map(({ width }) => width),
  ])
  // Sums over the lines would spread a single NaN, and a negative width would move text backwards.
  expect(numbers.every(number => Number.isFinite(number) && number >= 0)).toBe(true)
  // The tab isn't part of the text that `linesOf` returns. The lines are joined because only the
  // completeness of the text matters here, not where it is broken.
  expect(linesOf(paragraph).join('')).toBe('sometext of a few words')
})

test('only the result of a field takes up width in the line', () => {
  const paragraph = styled('ab')
  const [run] = [...runsOf(paragraph)]
  // Width of "ab" without a field, as the measure for the fields below.
  const width = layOut(paragraph).lines[0]!.ranges[0]!.width
  const field = (instruction: string, result: string): number => {
    const fieldParagraph = new CParagraph(new TestContainer())
    const text = (part: string): CTextRun => {
      const newRun = run!.createAlike()
      newRun.fill(Array.from(part, character => new CTextChar(character.codePointAt(0)!)))
      return newRun
    }
    fieldParagraph.fill([text('a'), ...createFieldRuns(instruction, { result }), text('b')])
    // The field runs get the same formatting as the text, otherwise their widths couldn't be
    // compared with it.
    for (const part of runsOf(fieldParagraph)) part.pr = run!.pr
    return layOut(fieldParagraph).lines[0]!.ranges[0]!.width
  }
  // With an empty result only "a" and "b" remain, so the instruction and the field characters must
  // have no width. With the result "ab", the line is "aabb", twice as wide.
  expect(field('REF x', '')).toBeCloseTo(width, 3)
  expect(field('REF x', 'ab')).toBeCloseTo(2 * width, 3)
  // The page number replaces the stored result.
  expect(field('PAGE', 'abab')).toBeCloseTo(width + layOut(styled('1')).lines[0]!.ranges[0]!.width, 3)
})
