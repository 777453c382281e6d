/*
 * Checks that layouts which are updated step by step agree with layouts made from nothing, and
 * pins down some exact results for frames, tiny boxes and repeated pages. The tests build a
 * container, type text into it, lay it out and compare either its columns or a rounded snapshot of
 * all positions. Test fonts are installed before the first test, because the line breaks and
 * positions depend on them.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { CFramePr, DropCap, FrameAnchor, FrameWrap, FrameXAlign } from '../text/props/frame-props'
import { CParagraphSpacing } from '../text/props/indent-spacing'
import { CParagraphBorders } from '../text/props/paragraph-props'
import { BorderValue, CBorder } from '../text/props/shading-border-measure'
import '../text/registrations'
import { CBlockContainer } from './block-container'
import { copyContainer } from './container-copy'
import { moveCursorLeft, moveCursorRight, moveCursorToEnd } from './container-cursor'
import { recalculateContainer, recalculateColumn } from './container-layout'
import { typeTextIn } from './container-typing'
import { addNewParagraph, removeSelected } from './enter-and-delete'

beforeAll(() => {
  installTestFonts('gg')
  const container = new CBlockContainer()
  typeTextIn(container, 'abc xyz')
  for (let i = 0; i < 3; i++) recalculateContainer(container)
})

/** Returns the positions of all columns, frames, paragraphs and lines, rounded, to compare two layouts. */
function layoutOf({ columns, content }: CBlockContainer): unknown {
  // The snapshot consists of new arrays, strings and numbers, so a later layout of the same
  // container can't change it. Three decimals hide the tiny differences that arise when the same
  // position is reached by other additions.
  return {
    columns: columns.map(({ first, last, bounds, frames }) => ({
      first,
      last,
      bottom: bounds.bottom.toFixed(3),
      frames: frames.map(({ left, top, right, bottom }) =>
        [left, top, right, bottom].map(side => side.toFixed(3)).join(),
      ),
    })),
    lines: content.filter(isParagraph).map(paragraph =>
      paragraph.parts.map(({ x, y, page, firstLine, lastLine }) => ({
        at: [x.toFixed(3), y.toFixed(3), page].join(),
        lines: paragraph.lines
          .slice(firstLine, lastLine + 1)
          .map(({ top, ranges }) => `${top.toFixed(3)}: ${ranges.map(({ start, end }) => `${start}-${end}`).join()}`),
      })),
    ),
  }
}

function expectInside({ columns, content }: CBlockContainer): void {
  for (const paragraph of content.filter(isParagraph)) {
    let next = 0
    for (const { firstLine, lastLine, page, y } of paragraph.parts) {
      expect(firstLine).toBe(next)
      next = lastLine + 1
      const column = columns[page]!
      // Only the vertical checks are left out for columns with frames and for empty parts. `next`
      // has already been updated, so their lines still count.
      if (column.frames.length > 0 || lastLine < firstLine) continue
      expect(y).toBeGreaterThanOrEqual(column.y - 0.01)
      // A column takes at least one line, even if there is no room for it.
      const isAlone = column.first === paragraph.index && lastLine === firstLine
      // The baseline is measured from the top of the part, and it is the baseline of the last line
      // that has to stay above the limit, not the line's lower edge.
      if (!isAlone) expect(y + paragraph.lines[lastLine]!.baseline).toBeLessThanOrEqual(column.yLimit + 0.01)
    }
    expect(next).toBe(paragraph.lines.length)
  }
}

const frames = [
  new CFramePr({ DropCap: DropCap.Drop, Lines: 2 }),
  new CFramePr({ W: 15, HAnchor: FrameAnchor.Text, VAnchor: FrameAnchor.Text, XAlign: FrameXAlign.Right }),
  new CFramePr({ W: 20, HAnchor: FrameAnchor.Text, VAnchor: FrameAnchor.Text, Wrap: FrameWrap.NotBeside }),
]

function format(paragraph: CParagraph, random: Random, withFrames: boolean): void {
  const chosen = random.below(3)
  // Frames change only if they are allowed and 0 was drawn, and picking undefined takes a frame
  // away again. Without frames, 0 is simply one of the values for the space before.
  if (withFrames && chosen === 0) paragraphFields.FramePr.set(paragraph, random.pick(undefined, ...frames))
  else paragraphFields.Spacing.set(paragraph, new CParagraphSpacing({ Before: chosen, After: random.below(4) }))
}

test.each(Array.from({ length: 6 }, (_, seed) => seed))(
  'seed %i: a layout that is updated after each edit equals a new one',
  seed => {
    const random = new Random(seed)
    // Seeds 0 and 3 get a tall page, and the others have 40 mm of height, from 5 to 45, so that
    // text breaks across pages. As odd seeds also use frames, both heights are tried with and
    // without them.
    const yLimit = seed % 3 === 0 ? 1000 : 45
    const container = new CBlockContainer(undefined, { frame: { x: 5, y: 5, xLimit: 55, yLimit } })
    typeTextIn(
      container,
      'Words of a first paragraph that takes more than one line.\nSecond\n\nAnd a last one, which is long too.',
    )
    for (let step = 0; step < 40; step++) {
      recalculateContainer(container)
      // Values 0 to 3 type text, 4 and 5 delete, 6 adds a paragraph, and 7 and 8 change the
      // format.
      const edit = random.below(9)
      if (edit === 0) moveCursorToEnd(container)
      for (let steps = random.below(30); steps > 0; steps--) {
        // Edit 4 selects with its last seven moves at most: of 12 moves, five only move the cursor
        // and seven extend the selection. Edit 5 deletes without having selected anything.
        if (edit % 2 === 0) moveCursorLeft(container, { extend: edit === 4 && steps < 8 })
        else moveCursorRight(container)
      }
      // Read after the moves, because they may have taken the cursor into another paragraph.
      const paragraph = container.content[container.cursor.index]
      if (edit < 4) typeTextIn(container, random.pick('more words ', 'x', 'line\nline'))
      else if (edit === 4 || edit === 5) removeSelected(container, 'backwards')
      else if (edit === 6) addNewParagraph(container)
      else if (isParagraph(paragraph)) format(paragraph, random, seed % 2 === 1)
      recalculateContainer(container)
      // The copy is laid out on its own and serves as the reference for the container, whose
      // layout has been carried through all the edits so far.
      const fresh = copyContainer(container)
      recalculateContainer(fresh)
      expect(layoutOf(container), `step ${step}, edit ${edit}`).toEqual(layoutOf(fresh))
      expectInside(container)
    }
  },
)

test('text flows around the border of a frame', () => {
  const container = new CBlockContainer(undefined, { frame: { x: 5, y: 5, xLimit: 105, yLimit: 200 } })
  typeTextIn(container, 'frame\ntext '.repeat(2) + 'text '.repeat(40))
  const [framed] = container.content
  if (!isParagraph(framed)) throw new Error('The text begins with a paragraph')
  const anchors = { HAnchor: FrameAnchor.Text, VAnchor: FrameAnchor.Text, XAlign: FrameXAlign.Right }
  const side = new CBorder({ Value: BorderValue.Single, Size: 1, Space: 2 })
  paragraphFields.FramePr.set(framed, new CFramePr({ W: 20, ...anchors }))
  const edges = (): readonly number[] => {
    recalculateContainer(container)
    // If there were no frame, both calls would return zeros, and the comparison at the end would
    // fail because it expects a shift.
    const [{ left, bottom } = { left: 0, bottom: 0 }] = container.columns[0]!.frames
    return [left, bottom]
  }
  const [left, bottom] = edges()
  // The line of 1 and the space of 2 add up to 3, by which the lower edge moves down. The left
  // edge moves by 4, as the gap to the text is added there.
  paragraphFields.Brd.set(framed, new CParagraphBorders({ Left: side, Bottom: side }))
  // On the left, 1 mm is kept between the border and the text around the frame.
  expect(edges()).toEqual([left! - 4, bottom! + 3])
})

test('a box without room takes one line per page, and a box whose sides are not all finite becomes an A4 page', () => {
  const low = new CBlockContainer(undefined, { frame: { x: 0, y: 0, xLimit: 0.2, yLimit: 0.1 } })
  typeTextIn(low, 'ab\nc')
  recalculateContainer(low)
  // The box is too narrow for two letters side by side, so "ab" takes two lines and "c" a third,
  // each in a column of its own.
  expect(low.columns).toHaveLength(3)
  const { x, xLimit, yLimit } = new CBlockContainer(undefined, { frame: { x: NaN, y: 0, xLimit: 1, yLimit: Infinity } })
  // One side that isn't finite is enough to replace the whole box: the limit of 1 is finite, but
  // becomes 210 as well.
  expect([x, xLimit, yLimit]).toEqual([0, 210, 297])
})

test('text that a page took in a trial layout is laid out again on the next page', () => {
  const container = new CBlockContainer()
  typeTextIn(container, 'a\nb\nc\nd\ne\nf')
  const layOut = (page: number, yLimit: number): void =>
    void recalculateColumn(container, page, { x: 0, y: 0, xLimit: 100, yLimit, page, column: 0 })
  for (const page of [0, 1, 2]) layOut(page, 9)
  const before = layoutOf(container)
  // With the higher limit, page 0 takes lines that belonged to page 1. The pages are then laid out
  // again in ascending order, since each one continues where the page before it stopped.
  layOut(0, 17)
  for (const page of [0, 1, 2]) layOut(page, 9)
  expect(layoutOf(container)).toEqual(before)
})
