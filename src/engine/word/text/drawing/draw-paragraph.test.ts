/*
 * These tests draw small paragraphs with a renderer that draws nothing itself and compare the
 * recorded calls with the expected ones. A paragraph is built from a short notation, formatted,
 * laid out and passed to `drawParagraphPart`, and `drawn` turns the calls into strings with a
 * kind, a colour and a width or text. The order of these strings is the order of the layers, so
 * the tests check the stacking as well as the colours. Paragraphs must be laid out again after
 * their properties change, because drawing reads the stored layout.
 */
import { rgbColor } from '../../../common/drawing/format/colors'
import { beforeAll, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { silentRenderer } from '../../../common/graphics/renderer.test-model'
import { createFieldRuns } from '../fields/field-char'
import { RunElementKind } from '../item-contract'
import { layOut } from '../layout/layout.test-model'
import { NumberingFormat } from '../numbering/numbering-format'
import { TestContainer } from '../paragraph/container.test-model'
import type { CParagraph } from '../paragraph/paragraph'
import { searchInParagraph } from '../paragraph/paragraph-search'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { CDocColor } from '../props/doc-color'
import { CParagraphSpacing, LineRule } from '../props/indent-spacing'
import { CParagraphBorders, CParagraphProps, Jc } from '../props/paragraph-props'
import { listRef } from '../props/list-ref'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { allFonts } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import { BorderValue, CBorder, CShading, ShadingKind, ShdClear } from '../props/shading-border-measure'
import { CTabStop, TabKind, TabLeader } from '../props/tab-stops'
import { addItem } from '../run/run-content'
import { CRunElement } from '../run/run-element'
import { TextMatcher } from '../text-matcher'
import { drawParagraphPart } from './draw-paragraph'
import { shadingColor } from './text-colors'
import { registerTextMarks } from './text-marks'

beforeAll(() => {
  installTestFonts('gg')
  layOut(textParagraph('Hello'))
})

// A percentage mixes the pattern colour into the fill, and without colours these act as black on
// white. So pct5 gives 255 × 0.95 = 242, and pct12 stands for 12.5 %, which gives 255 × 0.875 =
// 223. With 200 on 100, pct50 gives the middle, 150. A hatching such as diagCross is reduced to
// its fill colour.
test.each([
  ['pct5', {}, 242],
  ['pct12', {}, 223],
  ['pct95', {}, 13],
  ['solid', {}, 0],
  ['pct50', { Color: 200, Fill: 100 }, 150],
  ['diagCross', { Fill: 100 }, 100],
] as const)('the shading %s with the grey values %j is drawn in the grey %i', (kind, greys, drawnGrey) => {
  // The keys of the table are the names of the constructor's fields, so a colour that is left out
  // stays unset and the default applies.
  const colors = Object.entries(greys).map(([name, grey]) => [name, new CDocColor({ r: grey, g: grey, b: grey })])
  const shading = new CShading({ Value: ShadingKind[kind], ...Object.fromEntries(colors) })
  expect(shadingColor(shading, {})?.R).toBe(drawnGrey)
})

type RunLook = ConstructorParameters<typeof CRunProps>[0]

/** Creates a paragraph in a document, in which each run has its own formatting. */
function formatted(
  notation: string,
  looks: readonly RunLook[],
  props?: ConstructorParameters<typeof CParagraphProps>[0],
) {
  const paragraph = textParagraph(notation, { parent: new TestContainer() })
  const runs = [...runsOf(paragraph)]
  // Looks are matched to runs by index. A run without a look, as with an empty list, keeps Arial
  // at 12 points. The letters "a" and "b" are then about 2.35 mm wide, which is why one is
  // recorded as 2.4 and two together as 4.7.
  runs.forEach((run, i) => {
    run.pr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 12, FontSizeCS: 12, ...looks[i] }).share()
  })
  if (props) paragraph.pr = new CParagraphProps(props).share()
  return layOut(paragraph)
}

/** Returns everything that is drawn, in order: rectangles and lines with their colours, and the text between them. */
function drawn(paragraph: CParagraph): readonly string[] {
  // The renderer sets colours and draws in separate calls, so the last brush and pen are
  // remembered and written into each entry that follows.
  const calls: string[] = []
  let brush = ''
  let pen = ''
  const hex = (...parts: readonly number[]): string =>
    parts.map(part => Math.round(part).toString(16).padStart(2, '0')).join('')
  // Rounding to a tenth of a millimetre keeps the expected strings short and hides tiny
  // differences of the layout.
  const width = (from: number, to: number): string => (to - from).toFixed(1)
  const renderer = silentRenderer({
    setBrushColor: (r: number, g: number, b: number) => void (brush = hex(r, g, b)),
    setPenColor: (r: number, g: number, b: number) => void (pen = hex(r, g, b)),
    fillRect: (_x: number, _y: number, w: number) => void calls.push(`rect ${brush} ${width(0, w)}`),
    drawHorizontalLine: (_a: number, _y: number, from: number, to: number) =>
      void calls.push(`line ${pen} ${width(from, to)}`),
    drawHorizontalLineExt: () => void calls.push(`border ${pen}`),
    drawVerticalLine: () => void calls.push(`side ${pen}`),
    fillGlyph: (_glyph: number, _x: number, _y: number, codePoints: readonly number[] = []) => {
      const text = String.fromCodePoint(...codePoints)
      // Glyphs are joined to the previous entry if that is text in the same colour. Another
      // colour, or a rectangle or line in between, begins a new entry, so the result shows where
      // the text was interrupted.
      const last = calls.at(-1)
      if (last?.startsWith(`text ${brush} `)) calls[calls.length - 1] = last + text
      else calls.push(`text ${brush} ${text}`)
    },
  })
  drawParagraphPart(paragraph, 0, renderer)
  return calls
}

const red = new CDocColor({ r: 255, g: 0, b: 0 })
const yellow = new CDocColor({ r: 255, g: 255, b: 0 })
const dark = new CShading({ Value: ShdClear, Fill: new CDocColor({ r: 0, g: 0, b: 64 }) })

// Each layer has its own colour here, so a wrong order can't go unnoticed. The text has no colour
// of its own and turns white on the dark paragraph shading, and the underline follows it.
test('draws shading, highlight, text, lines and borders in this order', () => {
  const line = new CBorder({ Value: BorderValue.Single, Size: 0.5, Color: red })
  const Brd = new CParagraphBorders({ Top: line, Left: line })
  const look = { Highlight: yellow, Underline: true }
  expect(drawn(formatted('ab', [look], { Shd: dark, Brd }))).toEqual([
    'rect 000040 100.5',
    'rect ffff00 4.7',
    'text ffffff ab',
    'line ffffff 4.7',
    'border ff0000',
    'side ff0000',
  ])
})

// A slash in the notation begins a new run, so "a/b" takes two looks. The expected entries are in
// drawing order: rectangles, then the text of the line, then its lines.
test.each<[string, string, readonly RunLook[], readonly string[]]>([
  [
    'runs with the same underline share one line',
    'a/b',
    [{ Underline: true }, { Underline: true }],
    ['text 000000 ab', 'line 000000 4.7'],
  ],
  [
    'underlined runs in different colours have separate lines',
    'a/b',
    [{ Underline: true }, { Underline: true, Color: red }],
    ['text 000000 a', 'text ff0000 b', 'line 000000 2.4', 'line ff0000 2.4'],
  ],
  [
    'spaces at the end are neither underlined nor highlighted',
    'a  ',
    [{ Underline: true, Highlight: yellow }],
    ['rect ffff00 2.4', 'text 000000 a', 'line 000000 2.4'],
  ],
  [
    'a double strikethrough has two lines',
    'a',
    [{ DStrikeout: true }],
    ['text 000000 a', 'line 000000 2.4', 'line 000000 2.4'],
  ],
  [
    'text in a drawing is highlighted',
    'a',
    [{ HighlightColor: rgbColor(255, 255, 0) }],
    ['rect ffff00 2.4', 'text 000000 a'],
  ],
  ['text without a colour is white on dark shading', 'a', [{ Shd: dark }], ['rect 000040 2.4', 'text ffffff a']],
  ['capitals replace letters, but never one letter by two', 'aß', [{ Caps: true }], ['text 000000 Aß']],
])('%s', (_, notation, looks, expected) => {
  expect(drawn(formatted(notation, looks))).toEqual(expected)
})

// The space after the paragraph is twice the line height. If it is shaded too, the rectangle is 1
// + 2 = 3 line heights high, otherwise 1.
test.each([
  ['another', undefined, 1],
  ['the same', dark, 3],
])('the space after a paragraph is shaded only if the next one has the same colour: %s', (_, Shd, times) => {
  const parent = new TestContainer()
  const [paragraph, next] = [textParagraph('a', { parent }), textParagraph('b', { parent })]
  // A first layout is needed only to measure the line, because the spacing is derived from its
  // height.
  const { metrics } = layOut(paragraph).lines[0]!
  const height = metrics.ascent + metrics.descent + metrics.lineGap
  // The container doesn't link the two paragraphs here, so both directions are set by hand before
  // the second layout.
  Object.assign(paragraph, { next })
  Object.assign(next, { previous: paragraph })
  const Spacing = new CParagraphSpacing({ After: 2 * height })
  paragraph.pr = new CParagraphProps({ Shd: dark, Spacing }).share()
  next.pr = new CParagraphProps({ ...(Shd && { Shd }) }).share()
  let shaded = 0
  // Only the first height that isn't 0 is kept, which is the paragraph's shading, as it is drawn
  // before all other rectangles.
  const fillRect = (_x: number, _y: number, _width: number, h: number) => void (shaded ||= h)
  drawParagraphPart(layOut(paragraph), 0, silentRenderer({ fillRect }))
  expect(shaded / height).toBeCloseTo(times, 1)
})

/**
 * An object of 30 in a line of exactly 5 stands far out above its line, and the mock records
 * whether it was drawn.
 */
class HighObject extends CRunElement {
  readonly kind = RunElementKind.Drawing
  override readonly inlineHeight = 30
  override drawInline = vi.fn()
  copy = () => new HighObject()
}

test('redraws an object that is higher than its line, even if only the area above the line is redrawn', () => {
  const paragraph = textParagraph('a')
  const Spacing = new CParagraphSpacing({ LineRule: LineRule.Exact, Line: 5 })
  paragraph.pr = new CParagraphProps({ Spacing }).share()
  const object = new HighObject()
  addItem([...runsOf(paragraph)][0]!, 0, object)
  layOut(paragraph)
  // The same mock counts both calls. The strip from -50 to -40 lies above the object even with the
  // margin for accents, while the strip from -20 to -15 crosses the object but not the line.
  const drawBetween = (top: number, bottom: number) =>
    drawParagraphPart(paragraph, 0, silentRenderer({ visibleArea: { left: 0, right: 100, top, bottom } }))
  drawBetween(-50, -40)
  expect(object.drawInline).not.toHaveBeenCalled()
  drawBetween(-20, -15)
  expect(object.drawInline).toHaveBeenCalledOnce()
})

// The stored result is 7, but the paragraph is on page 1. The single entry also shows that the
// other parts of the field draw nothing.
test('shows the current page number instead of the stored one, in the colour of the text', () => {
  const paragraph = textParagraph('', { parent: new TestContainer() })
  paragraph.fill(createFieldRuns('PAGE', { result: '7' }))
  expect(drawn(layOut(paragraph))).toEqual(['text 000000 1'])
})

test('removed text with a tracked change has the colour of its author and is struck out', () => {
  const paragraph = textParagraph('a')
  const [run] = [...runsOf(paragraph)]
  run!.reviewInfo = new CReviewInfo({ Type: ReviewType.Removed, UserId: 'ann' }).share()
  // Both "text " and "line " have five characters, so the slice from 5 to 11 is the colour in
  // either entry. Comparing them avoids naming the author's colour.
  const [text, line] = drawn(layOut(paragraph))
  expect(text).not.toContain('000000')
  expect(line?.slice(5, 11)).toBe(text?.slice(5, 11))
})

test('a list number removed by a tracked change is shown struck out before the new one', () => {
  const parent = new TestContainer()
  // The list answers 7 for the state before the change and 1 for the current one, so the two
  // numbers can be told apart in the output.
  parent.getNumbers = (_, which) => [which === 'previous' ? 7 : 1]
  const [before, after] = [1, 2].map(() =>
    listRef(parent.addList({ LvlText: [0], Format: NumberingFormat.decimal }).id, 0),
  )
  const info = new CReviewInfo({ UserId: 'ann' }).share()
  const markers = (now: CParagraphProps): readonly string[] => {
    const paragraph = textParagraph('', { parent })
    now.PrChange = { before: new CParagraphProps({ NumPr: before }).share(), info }
    // The first six hexadecimal digits of an entry are its colour. Black becomes "0" and any other
    // colour "ann", so the test doesn't depend on the colour chosen for the author.
    paragraph.pr = now.share()
    return drawn(layOut(paragraph)).map(call =>
      call.replace(/[0-9a-f]{6}/, color => (color === '000000' ? '0' : 'ann')),
    )
  }
  const [old, strike, current] = markers(new CParagraphProps({ NumPr: after }))
  expect([old, strike?.slice(0, 8), current]).toEqual(['text ann 7', 'line ann', 'text 0 1'])
  // If the paragraph is no longer in a list, the old number and its strike remain and no new
  // number follows.
  expect(markers(new CParagraphProps())).toEqual([old, strike])
})

test('a shorter line has more dots before a right tab stop', () => {
  const Tabs = [new CTabStop({ Pos: 60, Value: TabKind.Right, Leader: TabLeader.Dot })]
  const ends = ['a\t1', 'a longer one\t1'].map(text => {
    const paragraph = formatted(text, [], { Tabs, Jc: Jc.Left })
    // Splitting at the dots gives one piece more than there are dots. That is enough for a
    // comparison, and no rectangle or line with a decimal point in its width is drawn here.
    return drawn(paragraph).join('').split('.').length
  })
  expect(ends[0]).toBeGreaterThan(ends[1]!)
})

test('search results are marked only while the document shows them', () => {
  const paragraph = formatted('one two/ one', [])
  searchInParagraph(paragraph, new TextMatcher('one'), () => String(paragraph.searchResults.size))
  // The paragraph has neither shading nor highlight, so each rectangle is the mark of a search
  // result. The second match is in another run than the first.
  const marked = (): number => drawn(paragraph).filter(call => call.startsWith('rect')).length
  expect(marked()).toBe(0)
  const shown = { showsComment: () => false, currentComment: undefined, showsOtherChanges: false, isRestricted: false }
  registerTextMarks(() => ({ ...shown, showsSearchResults: true }))
  expect(marked()).toBe(2)
})
