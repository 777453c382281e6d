/*
 * Checks where list markers and the text after them end up once a paragraph is laid out, and what
 * a tap on a marker selects. The tests give a container a list or a bullet, lay out a short
 * paragraph and read the marker and the first range of a line. Numbered paragraphs need both a
 * list and the numbers from `getNumbers`, while paragraphs with shape surroundings take the
 * separate bullet path.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { AutoNumberScheme, BulletType } from '../../../common/base/constants/drawing-codes'
import { CBullet, CBulletType } from '../../../common/drawing/format/bullets'
import { Suff, type CListLevel } from '../numbering/list-level'
import { documentSurroundings, TestContainer } from '../paragraph/container.test-model'
import { startSelectionAt } from '../cursor/pointer-places'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { TextSurroundings } from '../paragraph/text-surroundings'
import { CParagraphIndent } from '../props/indent-spacing'
import { listRef, noList } from '../props/list-ref'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CReviewInfo } from '../props/review-info'
import { BreakKind } from '../item-contract'
import { runsOf } from '../paragraph/paragraph-content'
import { runElements } from '../run/run-changes'
import { CRunBreak } from '../run/simple-elements'
import { CTextChar } from '../run/text-char'
import { layOut } from './layout.test-model'
import { markerLeft } from './range-geometry'

beforeAll(() => {
  installTestFonts('gg')
  layOut(textParagraph('1.'))
})

/**
 * The marker starts at 15 - 10 = 5 and the text belongs at 15, which gives the 5 and 15 in the
 * table below.
 */
const hanging = new CParagraphIndent({ Left: 15, FirstLine: -10 })

/**
 * Expected positions: the left and right end of the marker and the start of the text, from the left edge of the text
 * area. NaN is not compared.
 */
test.each<[string, Partial<CListLevel>, string, readonly [left: number, right: number, text: number]]>([
  ['with a tab is followed by text at the hanging indent', {}, '1.', [5, NaN, 15]],
  ['without a separator is directly followed by text', { Suff: Suff.Nothing }, '1.', [5, NaN, NaN]],
  ['with right alignment ends at the indent', { Jc: Jc.Right }, '1.', [NaN, 5, 15]],
  ['that is wider than the indent is followed by text at the next stop', {}, 'Paragraph 1', [5, NaN, 25.4]],
])('a list marker %s', (_, level, text, [left, right, textStart]) => {
  const parent = new TestContainer()
  // `level` is spread last so that a case can set its own suffix or alignment; without one, the
  // marker is left-aligned and followed by a tab.
  const list = parent.addList({ LvlText: [text], ParaPr: new CParagraphProps({ Ind: hanging }), ...level })
  parent.getNumbers = () => [1]
  const paragraph = textParagraph('text', { parent })
  paragraph.pr = new CParagraphProps({ NumPr: listRef(list.id, 0) }).share()
  layOut(paragraph, { x: 0 })
  const { listMarker: marker } = paragraph
  const range = paragraph.lines[0]!.ranges[0]!
  const x = markerLeft(range, marker!, false)
  // Right alignment shifts the marker left by its own width, so it ends at 5 where the others
  // start. The wide marker already reaches past 15, so its tab goes on to the stop at 25.4.
  const found = [x, x + marker!.textWidth, range.visibleX]
  ;[left, right, textStart].forEach((expected, i) => {
    if (!Number.isNaN(expected)) expect(found[i]).toBeCloseTo(expected, 2)
  })
  // Without a suffix the text start depends on the measured marker width, so it is compared with
  // the marker's right end instead of a fixed number.
  if (level.Suff === Suff.Nothing) expect(found[2]).toBeCloseTo(found[1]!, 2)
})

test('the number of a paragraph that begins with a page break moves to the next page with the text', () => {
  const parent = new TestContainer()
  const list = parent.addList({ LvlText: ['1.'], ParaPr: new CParagraphProps({ Ind: hanging }) })
  parent.getNumbers = () => [1]
  const paragraph = textParagraph('text', { parent })
  paragraph.pr = new CParagraphProps({ NumPr: listRef(list.id, 0) }).share()
  // Each call lays the paragraph out again, so the lines read after it belong to the new layout.
  const numberedLine = (): number | undefined => layOut(paragraph, { x: 0 }).listMarker?.line
  const { x } = layOut(paragraph, { x: 0 }).lines[0]!.ranges[0]!
  const [run] = runsOf(paragraph)
  runElements.insert(run!, 0, [new CRunBreak(BreakKind.Page)])
  // The array is evaluated from left to right: `numberedLine()` must come first, or `lines[1]`
  // would be read from the layout before the insertion.
  expect([numberedLine(), paragraph.lines[1]!.ranges[0]!.x]).toEqual([1, x])
  runElements.insert(run!, 0, [new CTextChar(0x61)])
  expect([numberedLine(), paragraph.lines[0]!.ranges[0]!.x]).toEqual([0, x])
})

test.each([
  ['the list', true],
  ['the marker alone, when a tracked change has taken the paragraph out of the list', false],
])('a tap on a marker selects %s', (_, isInList) => {
  const selected: string[] = []
  // The two handlers record which selection was asked for, so the test sees the choice without a
  // real selection.
  const parent = Object.assign(new TestContainer(), {
    selectListItems: () => selected.push('list'),
    selectParagraphListMarker: () => selected.push('marker'),
  })
  // In the second case there are numbers for the previous state but none for the current one, so
  // the marker is laid out from the list the paragraph was in before the change.
  parent.getNumbers = (_paragraph, which) => (isInList || which === 'previous' ? [1] : undefined)
  const before = new CParagraphProps({ NumPr: listRef(parent.addList({ LvlText: ['1.'] }).id, 0) }).share()
  const paragraph = textParagraph('text', { parent })
  const after = new CParagraphProps({ NumPr: noList })
  // The old properties inside the tracked change still name the list, which is what keeps a marker
  // there to be tapped.
  after.PrChange = { before, info: new CReviewInfo().share() }
  paragraph.pr = isInList ? before : after.share()
  layOut(paragraph)
  const { listMarker: marker, lines } = paragraph
  // Half the text width past the left edge is the middle of the marker, wherever the layout placed
  // it.
  startSelectionAt(paragraph, markerLeft(lines[0]!.ranges[0]!, marker!, false) + marker!.textWidth / 2, 11, 0)
  expect(selected).toEqual([isInList ? 'list' : 'marker'])
})

test.each([
  [10, 10],
  [1, undefined],
])('text of shapes begins after the bullet, and at least %d mm from the start of the bullet', (indent, expected) => {
  // The shape in the surroundings is what makes the layout look for a bullet instead of a list
  // number.
  const { styles, theme } = documentSurroundings()
  const shape = { getLevelTextStyles: () => undefined, getDefaultRunProps: () => undefined }
  const parent = new TestContainer(new TextSurroundings({ styles, theme, shape }))
  const bullet = (char: string) => new CBullet({ bulletType: new CBulletType({ type: BulletType.character, char }) })
  // Left and first-line indent cancel out, so the bullet starts at 0 and the text's `x` equals the
  // room kept for the bullet. An indent of 10 is wider than the bullet and decides the place; an
  // indent of 1 is narrower, so the bullet's own width does.
  const Ind = new CParagraphIndent({ Left: indent, FirstLine: -indent })
  const paragraph = textParagraph('text', { parent, isInDocument: false })
  paragraph.pr = new CParagraphProps({ Ind, Bullet: bullet('•') }).share()
  layOut(paragraph, { x: 0 })
  expect(paragraph.lines[0]!.ranges[0]!.x).toBeCloseTo(expected ?? paragraph.listMarker!.textWidth, 2)
  const numbered = new CBulletType({ type: BulletType.number, autoNum: AutoNumberScheme.arabicPeriod, startAt: 10 })
  paragraph.pr = new CParagraphProps({ Ind, Bullet: new CBullet({ bulletType: numbered }) }).share()
  layOut(paragraph, { x: 0 })
  // A number that is too wide for the indent gets a space after it, so the text must start clearly
  // beyond the number's end.
  expect(paragraph.lines[0]!.ranges[0]!.x).toBeGreaterThan(paragraph.listMarker!.textWidth + 0.5)
  // An empty paragraph keeps the room for its bullet.
  const { x } = paragraph.lines[0]!.ranges[0]!
  const empty = textParagraph('', { parent, isInDocument: false })
  empty.pr = paragraph.pr
  layOut(empty, { x: 0 })
  // The marker has no bullet to draw but keeps its width, so the text starts at the same `x` as in
  // the paragraph with text.
  expect([empty.lines[0]!.ranges[0]!.x, empty.listMarker!.bullet]).toEqual([x, undefined])
})
