/*
 * Checks that a layout brought up to date after an edit equals one made from nothing. Random edits
 * that a seed makes repeatable change a paragraph, the fast or the full layout follows, and its
 * results are compared with those of a layout made after the remembered ones are dropped. Other
 * tests send cursor points back through the hit test, divide the same text into runs, and check
 * which lines typing fills again. Fonts have to be installed before anything is laid out, which
 * the setup does.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { BreakKind } from '../item-contract'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { CursorPoint, cursorPoint } from '../cursor/cursor-point'
import { hitTest } from '../cursor/hit-test'
import { CParagraph } from '../paragraph/paragraph'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { getRightPos } from '../cursor/position-search'
import { getEndPos, getStartPos, removeSelection, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf, placeAt } from '../cursor/text-walk'
import { addAtCursor, typeTextAtCursor, removeAtCursor } from '../typing/typing'
import { TestContainer } from '../paragraph/container.test-model'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { addItem } from '../run/run-content'
import { CRunBreak } from '../run/simple-elements'
import { CTextChar } from '../run/text-char'
import { CTextPrItem } from '../run/text-pr-item'
import { recalculateFastRange } from './fast-range'
import { layOut, linesOf } from './layout.test-model'
import { placeElements } from './range-geometry'
import type { ContainerRecalcInfo, ColumnEndRequest } from './layout-records'

// The callback can use `samples`, although the constant is declared below, because it runs only
// after the whole module has been evaluated.
beforeAll(() => {
  installTestFonts('gg')
  // All necessary fonts are loaded before layouts are compared.
  for (let i = 0; i < 3; i++) layOut(textParagraph(samples.join(' ')))
})

/**
 * The texts cover ligature letters, right-to-left script with digits, scripts written without
 * spaces, combining accents, soft hyphens, tabs and a newline. Their order matters: tests refer to
 * them by index, and `slice(0, 6)` leaves out the two with tabs and the newline.
 */
const samples = [
  'Words of different lengths, with “quotes”, numbers like 1,234.50 and hyphen-ated ones. ',
  'efficient offices affirm fine waffles ',
  'نص عربي مع أرقام ٢٠٢٦ وعلامات (بين قوسين) ',
  '中文没有空格，一行可以在几乎任何两个字之间结束。',
  'ภาษาไทยเขียนติดกัน ',
  'e\u0301te\u0301 nai\u0308ve co\u00adop\u00ader\u00ada\u00adtion ',
  '\tone\ttwo ',
  'x\n',
]

/** Returns all results of the layout, so that two layouts can be compared. */
function layoutOf(paragraph: CParagraph): unknown {
  const { parts, lines } = paragraph
  // Heights are rounded to four decimals, so that tiny differences between floating-point sums do
  // not count. Widths and the fields of ranges are compared as they are.
  return {
    pages: parts.map(({ firstLine, lastLine, bounds }) => ({ firstLine, lastLine, bottom: bounds.bottom.toFixed(4) })),
    lines: lines.map(({ top, baseline, bottom, endsWith, ranges }) => ({
      y: [top, baseline, bottom].map(y => y.toFixed(4)).join(),
      endsWith,
      ranges: ranges.map(range => Object.assign({}, range)),
    })),
    runs: [...runsOf(paragraph)].map(({ elements, startLine, startRange, lineRanges }) => ({
      at: [startLine, startRange, lineRanges],
      elements: elements.map(element => [
        element.width,
        element.canEndLine,
        element instanceof CTextChar ? [element.grapheme, element.flags] : 0,
      ]),
    })),
  }
}

function layOutAgain(paragraph: CParagraph, page: Parameters<typeof layOut>[1]): unknown {
  // The memory, lines, parts and measurements of the earlier layout are dropped, or the full
  // layout could reuse them and the comparison would prove less. The paragraph keeps the new
  // layout, so the next edit starts from it.
  paragraph.layoutMemory = undefined
  paragraph.lines.length = paragraph.parts.length = 0
  for (const run of runsOf(paragraph)) {
    run.measuredProps = undefined
    run.startLine = -1
    run.lineRanges.clear()
  }
  return layoutOf(layOut(paragraph, page))
}

class PagedContainer extends TestContainer {
  recalcInfo: ContainerRecalcInfo = {
    request: undefined,
    // Accepts a request only while none is pending, so a second one is refused until `request` is
    // cleared.
    acceptsRequest(this: { request: ColumnEndRequest | undefined }) {
      return this.request === undefined
    },
  }
}

test.each(Array.from({ length: 8 }, (_, seed) => seed))(
  'seed %i: after edits, the lines are the same as in a new layout',
  seed => {
    const random = new Random(seed)
    const paragraph = textParagraph(random.pick(...samples)!.replaceAll('|', ''), { parent: new PagedContainer() })
    const Jcs = [Jc.Left, Jc.Justify, Jc.Right]
    paragraph.pr = new CParagraphProps({ Jc: random.pick(...Jcs), Bidi: random.below(4) === 0 }).share()
    // The page is narrow and low, so that the text soon wraps and goes on to further pages.
    const page = { width: 30 + random.below(60), height: 25 + random.below(40) }
    for (let step = 0; step < 25; step++) {
      const positions = [0, 1].map(() => {
        // The last run is left out as a place for edits. The position can equal the number of
        // elements, which is the place after the last one.
        const run = random.pick(...[...runsOf(paragraph)].slice(0, -1))!
        return contentPosOf({ run, position: random.below(run.elements.length + 1) })!
      })
      // The two places are drawn independently, so they are sorted: edits begin at `start`, and
      // the selection runs from there to `end`.
      const [start, end] = positions.sort((a, b) => a.compare(b))
      setContentPos(paragraph, start!)
      // Of the ten values, 0 to 4 type, 5 and 6 delete at the cursor, 7 inserts a break, 8 formats
      // a selection and 9 deletes one.
      const kind = random.below(10)
      if (kind < 5) typeTextAtCursor(paragraph, random.pick(...samples, 'a', ' ', 'word')!)
      else if (kind < 7) removeAtCursor(paragraph, random.pick('backwards', 'forwards')!)
      else if (kind < 8) {
        // The break goes to a random place in the run that holds `start`, not necessarily to the
        // cursor, so changes away from the cursor are covered too.
        const run = placeAt(paragraph, start!)!.run
        addItem(run, random.below(run.elements.length + 1), new CRunBreak(random.pick(BreakKind.Line, BreakKind.Page)!))
      } else {
        setSelectionContentPos(paragraph, start!, end!)
        if (kind === 8)
          addAtCursor(paragraph, new CTextPrItem({ Bold: random.below(2) === 0, FontSize: 8 + random.below(9) }))
        else removeAtCursor(paragraph, 'backwards')
        // Otherwise the selection would still exist when the next step types or deletes.
        removeSelection(paragraph)
      }
      correctContent(paragraph)
      // Usually there are only a few lines to fill again.
      if (random.below(3) === 0 || recalculateFastRange(paragraph) < 0) layOut(paragraph, page)
      // These results have to be read here, because `layOutAgain` empties the lines and parts of
      // the same paragraph.
      const brought = layoutOf(paragraph)
      // Seed and step are part of both values, so that a failure shows which case to repeat.
      expect([seed, step, brought]).toEqual([seed, step, layOutAgain(paragraph, page)])

      // Elements without a code point become 0 and are filtered out, just as `linesOf` turns them
      // into nothing. Equal strings show that no character is lost or repeated where one line ends
      // and the next begins.
      const text = [...runsOf(paragraph)].flatMap(run => run.elements.map(({ codePoint }) => codePoint ?? 0))
      const inLines = linesOf(paragraph).join('')
      expect(inLines).toBe(
        text
          .filter(code => code > 0)
          .map(code => String.fromCodePoint(code))
          .join(''),
      )
      for (const { ranges } of paragraph.lines) {
        for (const { x, xEnd, width, start: first, end: last, startRun, endRun } of ranges) {
          // A range may exceed its space only if it holds at most two elements of a single run, as
          // when one character alone is wider than the page. The 0.01 allows for rounding.
          if (startRun !== endRun || last - first > 2) expect(width).toBeLessThan(xEnd - x + 0.01)
        }
      }
    }
  },
)

/** Returns a description of each line: its position, and its glyphs with their positions. */
function looksOf(paragraph: CParagraph): readonly string[] {
  return paragraph.lines.map(({ top, baseline, ranges }) => {
    const letters = ranges.flatMap(range => {
      const { elements, x, count } = placeElements(paragraph, range)
      // Elements other than characters are described by their negated kind, to keep them apart
      // from glyph numbers.
      const shapes = elements.map(element => (element instanceof CTextChar ? element.grapheme : -element.kind))
      return shapes.slice(0, count).map((shape, i) => `${shape} ${x[i]!.toFixed(3)}`)
    })
    return [top.toFixed(3), baseline.toFixed(3), ...letters].join()
  })
}

test('typing letter by letter fills few lines again and leaves the others unchanged', () => {
  let fastCount = 0
  for (let seed = 0; seed < 20; seed++) {
    const random = new Random(seed)
    const paragraph = textParagraph(samples[0]!.repeat(4), { parent: new PagedContainer() })
    paragraph.pr = new CParagraphProps({ Jc: random.pick(Jc.Left, Jc.Justify, Jc.Center) }).share()
    const page = { width: 50 + random.below(50) }
    layOut(paragraph, page)
    const [run] = runsOf(paragraph)
    setContentPos(paragraph, contentPosOf({ run: run!, position: random.below(run!.elements.length) })!)
    for (const letter of 'a few words, typed one by one') {
      const before = looksOf(paragraph)
      typeTextAtCursor(paragraph, letter)
      if (recalculateFastRange(paragraph) >= 0) {
        fastCount++
        const { first, last } = paragraph.layoutMemory!.filledLines
        const outside = (looks: readonly string[]) => looks.filter((_, line) => line < first || line > last)
        expect([seed, letter, outside(looksOf(paragraph))]).toEqual([seed, letter, outside(before)])
      } else layOut(paragraph, page)
      const brought = layoutOf(paragraph)
      expect([seed, letter, brought]).toEqual([seed, letter, layOutAgain(paragraph, page)])
    }
  }
  // The typed text has 29 characters, so 20 seeds make 580 steps, and more than 500 of them must
  // succeed without a full layout.
  expect(fastCount).toBeGreaterThan(20 * 25)
})

test.each([
  ['Latin text of several lines, which is broken where words end.', false],
  [samples[2]!, true],
  [samples[3]!, false],
  [samples[4]!, false],
])("a tap at the cursor's point leads to the cursor's position: %s", (text, Bidi) => {
  const paragraph = textParagraph(text.repeat(3))
  paragraph.pr = new CParagraphProps({ Bidi }).share()
  layOut(paragraph, { width: 50 })
  // One point serves the whole loop: `cursorPoint` fills it in at each step, and the tap is made
  // from its coordinates.
  const point = new CursorPoint()
  for (let position = getStartPos(paragraph); position; position = getRightPos(paragraph, position)!) {
    const place = placeAt(paragraph, position)!
    expect(cursorPoint(paragraph, place, undefined, point)).toBeDefined()
    const hit = hitTest(paragraph, point.x, point.y + point.height / 2, 0)!
    // The line is compared as well, because the end of one line and the start of the next can be
    // the same place in the text.
    expect([hit.line, contentPosOf(placeAt(paragraph, hit.position)!)]).toEqual([point.line, position])
    // The loop stops only after the comparison, so the end position is checked too.
    if (position.isEqual(getEndPos(paragraph))) break
  }
})

test.each([
  ['مدة العقد 12', true],
  ['Deposit تأمين', true],
  ['Lease عقد', false],
  ['عقد lease', false],
])('a tap beside a line leads to its start or end: %s', (text, Bidi) => {
  const paragraph = textParagraph(text)
  paragraph.pr = new CParagraphProps({ Bidi }).share()
  layOut(paragraph, { width: 100 })
  // The text area reaches from x = 20 to x = 120, so one tap is far to its left and the other at
  // its right edge. In a right-to-left paragraph the text ends on the left, which swaps the
  // expected positions.
  const reached = [-20, 120].map(x => placeAt(paragraph, hitTest(paragraph, x, 1, 0)!.position)!.position)
  expect(reached).toEqual(Bidi ? [text.length, 0] : [0, text.length])
})

test('a tap on the outermost letter of a line leads there, also in text that runs the other way', () => {
  const paragraph = textParagraph('عقد lease agreement')
  paragraph.pr = new CParagraphProps({ Bidi: true }).share()
  layOut(paragraph, { width: 100 })
  // The Arabic word stands on the right, and the English words to its left still run from left to
  // right. The leftmost letter is therefore the "l" of "lease", at index 4 after three letters and
  // a space, not the end of the text.
  const { visibleX: left } = paragraph.lines[0]!.ranges[0]!
  expect(placeAt(paragraph, hitTest(paragraph, left + 0.2, 1, 0)!.position)!.position).toBe(4)
})

test('dividing text into runs changes neither lines nor glyphs', () => {
  const random = new Random(7)
  const text = samples.slice(0, 6).join('')
  const plain = layOut(textParagraph(text), { width: 70 })
  const shapes = (paragraph: CParagraph): unknown =>
    [...runsOf(paragraph)].flatMap(({ elements }) =>
      elements.map(element => [element.width, element instanceof CTextChar && element.grapheme]),
    )
  for (let round = 0; round < 20; round++) {
    // A slash starts a new run, and about one character in four gets one. `Array.from` goes by
    // code points, so a run can even begin between a letter and its combining accent.
    const parted = Array.from(text, character => (random.below(4) === 0 ? `/${character}` : character)).join('')
    const paragraph = layOut(textParagraph(parted), { width: 70 })
    expect([linesOf(paragraph), shapes(paragraph)]).toEqual([linesOf(plain), shapes(plain)])
  }
})

test('typing inside a line fills only the lines around it again', () => {
  const paragraph = layOut(textParagraph('Some words in a line, and| more in the next one, which stays as it is.'), {
    width: 60,
  })
  const before = paragraph.lines.at(-1)
  typeTextAtCursor(paragraph, 's')
  // The last line is compared by identity: it must be the very same object, not just an equal one,
  // which shows that it was not replaced.
  expect([recalculateFastRange(paragraph), paragraph.lines.at(-1) === before]).toEqual([0, true])
  setContentPos(paragraph, getEndPos(paragraph))
  typeTextAtCursor(paragraph, '.')
  expect(recalculateFastRange(paragraph)).toBe(0)
  // These words need a further line, which the fast layout answers with -1. The other tests take a
  // negative result as the sign to lay out in full.
  typeTextAtCursor(paragraph, ' And a whole new line of words.')
  expect(recalculateFastRange(paragraph)).toBe(-1)
})
