/*
 * Builds text containers from a short notation, sends points and cursor moves to them, and
 * compares the text that comes back, in which brackets enclose the selection and a bar marks the
 * caret. The containers are laid out first, because points are derived from measured letter widths
 * and paragraph positions. A selection keeps its state between calls, so within a test each
 * expectation depends on the presses and moves before it. The container's `describe` takes that
 * name here, which is why the one from vitest is imported as `suite`.
 */
import { beforeAll, describe as suite, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { PageRect } from '../text/block-element'
import { selectionRects } from '../text/cursor/selection-shapes'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { setBidi } from '../text/paragraph/paragraph-setters'
import '../text/registrations'
import type { CBlockContainer } from './block-container'
import { drawSelectionInColumn } from './container-drawing'
import { elementIndexAt, getDropPlace, isPointInSelection, nearestColumnTo } from './container-hit-tests'
import { recalculateContainer } from './container-layout'
import { getSelectionBounds } from './container-selection'
import { describe, textContainer } from './container.test-model'
import { moveCursorDown, moveCursorToEndOfLine, moveCursorUp } from './line-cursor'
import { moveCursorToPoint, PointerSelection } from './pointer-selection'

beforeAll(() => installTestFonts('gg'))

/**
 * The width of 60 makes long text wrap, and a small `yLimit` spreads it over several columns.
 * Layout has to run before returning: `moveCursorToPoint` does nothing without it.
 */
function open(notation: string, yLimit = 1000): CBlockContainer {
  const container = textContainer(notation, undefined, { frame: { x: 0, y: 0, xLimit: 60, yLimit } })
  recalculateContainer(container)
  return container
}

/** Returns the middle of a character, counted from 0, in a paragraph with one line. */
function at({ content }: CBlockContainer, index: number, letter: number): readonly [x: number, y: number] {
  const paragraph = content[index]
  if (!isParagraph(paragraph)) return [0, 0]
  let x = 0
  for (const run of paragraph.content) {
    if (!('elements' in run)) continue
    const elements = run.elements as readonly { readonly width: number }[]
    for (const element of elements) {
      // The count is compared before it is lowered, so letter 2 passes two elements and stops in
      // the third. The 0.1 keeps the point left of the middle, which puts the caret before the
      // letter: letter 2 of "three" gives "th|ree".
      if (letter-- === 0) return [x + element.width / 2 - 0.1, paragraph.placement.y + 1]
      x += element.width
    }
  }
  return [x, paragraph.placement.y + 1]
}

suite('the pointer', () => {
  const text = 'one two¶three four¶five'

  test('selects from the press to where it is moved, also backwards', () => {
    const container = open(text)
    const pointer = new PointerSelection(container)
    pointer.press(...at(container, 1, 2), 0)
    expect(describe(container)).toBe('one two¶th|ree four¶five')
    pointer.move(...at(container, 2, 1), 0)
    expect(describe(container)).toBe('one two¶th[ree four¶f]|ive')
    pointer.move(...at(container, 0, 4), 0)
    expect(describe(container)).toBe('one |[two¶th]ree four¶five')
    // The selection ran from paragraph 1 back to paragraph 0. Returning to the pressed paragraph
    // has to shrink it to that paragraph alone, with the pressed place still fixed.
    pointer.move(...at(container, 1, 4), 0)
    expect(describe(container)).toBe('one two¶th[re]|e four¶five')
  })

  test('selects the last word of a wrapped line after a double press beside it, also if the pointer moves', () => {
    const container = open('one two three four five six seven eight nine ten')
    const y = container.content[0]!.placement.y + 1
    const pointer = new PointerSelection(container)
    // At 58 the point is to the right of "eight", where the line wraps. The word before the break
    // must win over "nine", which starts the next line.
    pointer.press(58, y, 0, { presses: 2 })
    expect(describe(container)).toBe('one two three four five six seven [eight]| nine ten')
    pointer.move(59, y, 0)
    expect(describe(container)).toBe('one two three four five six seven [eight]| nine ten')
  })

  test('selects words after a double press, and paragraphs after a triple press', () => {
    const container = open(text)
    const pointer = new PointerSelection(container)
    pointer.press(...at(container, 1, 2), 0, { presses: 2 })
    expect(describe(container)).toBe('one two¶[three]| four¶five')
    pointer.move(...at(container, 1, 8), 0)
    expect(describe(container)).toBe('one two¶[three four]|¶five')
    // Letter 5 is the "w" of "two", before the pressed word. The selection turns around so that
    // "three" stays selected, and its moving end grows to the start of "two".
    pointer.move(...at(container, 0, 5), 0)
    expect(describe(container)).toBe('one |[two¶three] four¶five')
    // A paragraph's range ends behind its mark, so the caret is shown at the start of the next
    // paragraph.
    pointer.press(...at(container, 1, 2), 0, { presses: 3 })
    expect(describe(container)).toBe('one two¶[three four¶]|five')
  })

  test('selects a word near a resting finger, but only places the cursor if the finger is beside the text', () => {
    const container = open('one two¶<three four;five>¶')
    const pointer = new PointerSelection(container)
    const [x, y] = at(container, 0, 7)
    const hold = (distance: number, height = y) => {
      pointer.press(x + distance, height, 0, { presses: 2, reach: 4 })
      return describe(container)
    }
    // With a reach of 4, a distance of 3 keeps the word, while 5 removes the selection and puts
    // the caret back. The point 40 lower falls into the empty last paragraph, which has no word to
    // select.
    expect([hold(3), hold(5), hold(5, y + 40)]).toEqual([
      'one [two]|¶<three four;five>¶',
      'one two|¶<three four;five>¶',
      'one two¶<three four;five>¶|',
    ])
    // Beyond the reach, the press falls back to single characters, so the next move selects "wo"
    // instead of the whole word.
    hold(5)
    pointer.move(...at(container, 0, 5), 0)
    expect(describe(container)).toBe('one t|[wo]¶<three four;five>¶')
    // Double taps and double clicks reach further.
    pointer.press(x + 20, y, 0, { presses: 2 })
    expect(describe(container)).toBe('one [two]|¶<three four;five>¶')
  })

  test('moves the end whose handle was taken, also past the other end', () => {
    const container = open('one [two¶three]| four¶five')
    const pointer = new PointerSelection(container)
    // The caret is at the end of this selection. Taking the start handle swaps the fixed and the
    // moving end without changing the selected text.
    pointer.grabHandle('start')
    pointer.move(...at(container, 0, 1), 0)
    expect(describe(container)).toBe('o|[ne two¶three] four¶five')
    pointer.move(...at(container, 2, 2), 0)
    expect(describe(container)).toBe('one two¶three[ four¶fi]|ve')
  })
})

test('Up and Down keep the horizontal position in other paragraphs, and stop at the edge of the text', () => {
  const container = open('abcdef¶ab¶abcdef')
  moveCursorToPoint(container, ...at(container, 0, 5), 0)
  const moves = [1, 2].map(() => [moveCursorDown(container), describe(container)])
  // "ab" is too short for the horizontal position, so the caret stops at its end. The second move
  // still returns to the place before "f", since the position comes from the first paragraph.
  expect(moves).toEqual([
    [true, 'abcdef¶ab|¶abcdef'],
    [true, 'abcdef¶ab¶abcde|f'],
  ])
  // The entries are evaluated in order, so the text is read after both moves: Down fails in the
  // last line, then Up extends from there.
  expect([moveCursorDown(container), moveCursorUp(container, { extend: true }), describe(container)]).toEqual([
    false,
    true,
    'abcdef¶ab|[¶abcde]f',
  ])
  moveCursorToEndOfLine(container)
  expect(describe(container)).toBe('abcdef¶ab¶abcdef|')
})

test('a point beyond the pages moves the cursor to the edge of the text, and pages are found by points', () => {
  const container = open('a¶b¶c¶d', 9)
  expect(container.columns.length).toBeGreaterThan(1)
  // Column 7 is limited to the last one, and the height is replaced by that column's lower limit.
  // With -1 below, the height becomes 0, so the given 50 has no effect.
  moveCursorToPoint(container, 50, 0, 7)
  expect([describe(container), container.currentColumn]).toEqual(['a¶b¶c¶d|', container.columns.length - 1])
  moveCursorToPoint(container, 0, 50, -1)
  expect(describe(container)).toBe('|a¶b¶c¶d')
  expect([nearestColumnTo(container, 1, 1, 1), nearestColumnTo(container, 1, 1, 99)]).toEqual([1, 0])
  expect(elementIndexAt(container, 1, 1, 1)).toBe(container.columns[1]!.first)
})

test('a selection is drawn on its pages, with the transform of rotated text', () => {
  const container = open('a[b¶c]|d')
  container.transform = new Matrix2D().translate(100, 0)
  const shown: (readonly [PageRect, unknown])[] = []
  drawSelectionInColumn(container, 0, { addSelectionRect: (rect, transform) => shown.push([rect, transform]) })
  expect(shown.map(([, transform]) => transform)).toEqual([container.transform, container.transform])
  const [x, y] = at(container, 1, 0)
  // Points are given on the page, so the text moved by 100 is hit only at `x + 100`.
  expect([isPointInSelection(container, x + 100, y, 0), isPointInSelection(container, x, y, 0)]).toEqual([true, false])
  const bounds = getSelectionBounds(container)
  expect([bounds?.direction, bounds!.start.y < bounds!.end.y]).toEqual([1, true])
})

test.each([false, true])(
  'the handles are at the edges of the selected word beside words of both directions',
  isBidi => {
    for (const [notation, isFromRight] of [
      ['[שלום]| one two עולם', true],
      ['שלום [one]| two עולם', false],
      ['שלום one [two]| עולם', false],
      ['one [שלום]| עולם two', true],
      ['one שלום [עולם]| two', true],
    ] as const) {
      const container = open(notation)
      const paragraph = container.content[0] as CParagraph
      setBidi(paragraph, isBidi)
      // `open` laid the text out before the direction was set, so the positions have to be
      // calculated again.
      recalculateContainer(container)
      const [{ x: left, width } = { x: 0, width: 0 }] = selectionRects(paragraph, 0)
      const { start, end } = getSelectionBounds(container)!
      // In a right-to-left word the start handle is at the right edge. Swapping the ends makes
      // `from` the left edge in both cases.
      const [from, to] = isFromRight ? [end, start] : [start, end]
      expect([from.x, to.x - from.x]).toEqual([expect.closeTo(left), expect.closeTo(width)])
    }
  },
)

test('a paragraph that moved to the next page as a whole is found only there', () => {
  const container = open('a¶b¶c¶d', 12)
  // Both columns list index 2, although "c" is entirely in the second. A point at the bottom of
  // the first must therefore lead to "b", not to "c".
  expect(container.columns.map(({ first, last }) => [first, last])).toEqual([
    [0, 2],
    [2, 3],
  ])
  moveCursorToPoint(container, 50, 11, 0)
  expect(describe(container)).toBe('a¶b|¶c¶d')
  expect(getDropPlace(container, 1, 0, 1)?.paragraph).toBe(container.content[2])
})
