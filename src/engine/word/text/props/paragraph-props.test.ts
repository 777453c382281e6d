/*
 * Exercises paragraph formatting as layers: a lower record, such as a style, is merged with the
 * paragraph's own properties, and single values of both must survive. The same records are then
 * compared with each other, for plain differences and for tracked changes, where fields excluded
 * from an operation must stay out of its result. The remaining tests cover when formatting counts
 * as empty, when a frame is still at its default position, and how a merged bullet is turned into
 * the information that `getBulletInfo` returns.
 */
import { describe, expect, test } from 'vitest'
import { BulletSizeType, BulletType } from '../../../common/base/constants/drawing-codes'
import { CBullet, CBulletSize, CBulletType } from '../../../common/drawing/format/bullets'
import { CPictureFillSpec } from '../../../common/drawing/format/fills'
import { getBulletInfo } from './bullet-info'
import { CFramePr } from './frame-props'
import { CParagraphIndent, CParagraphSpacing } from './indent-spacing'
import { listRef, noList } from './list-ref'
import { CParagraphBorders, CParagraphProps, Jc } from './paragraph-props'
import { CReviewInfo } from './review-info'
import { CRunProps } from './run-props'
import { BorderValue, CBorder } from './shading-border-measure'
import { CTabStop, TabKind } from './tab-stops'

const pictureFill = new CPictureFillSpec({ rasterImageId: 'blob:a' })
/**
 * Each call makes a new object, so equal borders in these tests are equal by their fields, not by
 * identity.
 */
const line = (Size: number) => new CBorder({ Value: BorderValue.Single, Size })
const stop = (Pos: number, Value: (typeof TabKind)[keyof typeof TabKind] = TabKind.Left) => new CTabStop({ Pos, Value })

describe('merging', () => {
  test('combines single indents, spacing values and borders', () => {
    const style = new CParagraphProps({
      Ind: new CParagraphIndent({ Left: 10, FirstLine: 5 }),
      Spacing: new CParagraphSpacing({ After: 3 }),
      Brd: new CParagraphBorders({ Top: line(1), Left: line(1) }),
    })
    const ownProps = new CParagraphProps({
      Ind: new CParagraphIndent({ Left: 20 }),
      Brd: new CParagraphBorders({ Top: line(2) }),
    })
    const merged = style.copy().merge(ownProps)
    // `Left` comes from the paragraph and `FirstLine` from the style. Replacing the indent as a
    // whole would lose the 5.
    expect(merged.Ind.toObject()).toEqual({ Left: 20, FirstLine: 5 })
    expect([merged.Spacing.After, merged.Brd.Top?.Size, merged.Brd.Left?.Size]).toEqual([3, 2, 1])
  })

  test('combines tab stops, and keeps those that clear others', () => {
    const style = new CParagraphProps({ Tabs: [stop(30), stop(10), stop(20)] })
    // The stop at 20.0004 has to match the style's stop at 20 despite the small distance. It
    // replaces that stop but stays in the list as `Clear`, and the result is sorted by position
    // although the style's stops are not.
    const ownProps = new CParagraphProps({ Tabs: [stop(15), stop(20.0004, TabKind.Clear), stop(30, TabKind.Right)] })
    const merged = style.copy().merge(ownProps).Tabs
    expect(merged?.map(({ Pos, Value }) => [Pos, Value])).toEqual([
      [10, TabKind.Left],
      [15, TabKind.Left],
      [20.0004, TabKind.Clear],
      [30, TabKind.Right],
    ])
  })

  test('combines single properties of bullets and of the text formatting in shapes', () => {
    const level = new CParagraphProps({
      Bullet: new CBullet({
        bulletType: new CBulletType({ type: BulletType.character, char: '–' }),
        bulletSize: new CBulletSize({ type: BulletSizeType.percent, val: 50_000 }),
      }),
      DefaultRunPr: new CRunProps({ Bold: true, FontSize: 20 }),
    })
    const ownProps = new CParagraphProps({
      Bullet: new CBullet({ bulletType: new CBulletType({ type: BulletType.number, startAt: 3 }) }),
      DefaultRunPr: new CRunProps({ FontSize: 12 }),
    })
    const merged = level.copy().merge(ownProps)
    // The type and start come from the upper bullet, the size from the lower one: 50_000 is given
    // as the factor 0.5.
    expect(getBulletInfo(merged)).toMatchObject({ type: BulletType.number, start: 3, size: { value: 0.5 } })
    expect(merged.DefaultRunPr?.toObject()).toEqual({ Bold: true, FontSize: 12 })
  })

  test('an explicit "no list" overrides the list of a style', () => {
    // Level 12 is outside 0 to 8, so `listRef` stores 0. `noList` has a set `NumId`, which is why
    // it can replace '7'; an undefined `NumPr` would leave the list in place.
    const merged = new CParagraphProps({ NumPr: listRef('7', 12) }).merge(new CParagraphProps({ NumPr: noList }))
    expect([merged.NumPr?.isNone, listRef('7', 12).Lvl]).toEqual([true, 0])
  })
})

describe('differences', () => {
  const style = new CParagraphProps({ Brd: new CParagraphBorders({ Top: line(1), Left: line(1) }), Jc: Jc.Center })

  test('include only the borders that are different', () => {
    const other = style.copy()
    other.Brd = new CParagraphBorders({ Top: line(2), Left: line(1) })
    // `Jc` is equal and drops out. `Brd` is compared border by border, so the equal `Left` is
    // missing although it is another object.
    expect(other.difference(style).toObject()).toEqual({ Brd: { Top: line(2).toObject() } })
  })

  test('of a tracked change include only the properties that reviews list', () => {
    const before = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 5, Right: 5 }), Tabs: [stop(10)] })
    const props = before.copy()
    // Without `PrChange` there is nothing to compare with, and an empty record is returned.
    expect(props.trackedChangeDifference().hasAny()).toBe(false)
    props.PrChange = { before, info: new CReviewInfo() }
    props.Jc = Jc.Right
    props.Ind = new CParagraphIndent({ Left: 8, Right: 5 })
    props.ExtraParaValue = 2
    // `ExtraParaValue` differs too, but is excluded from reviews. `Right` stays 5 and the tab
    // stops are equal, so neither is listed.
    expect(props.trackedChangeDifference().toObject()).toEqual({ Jc: 'Right', Ind: { Left: 8 } })
  })
})

test('indents and tab stops can be ignored when properties are checked for being empty', () => {
  const props = new CParagraphProps({
    Ind: new CParagraphIndent({ Left: 1 }),
    Tabs: [],
    Lvl: 3,
    FramePr: new CFramePr(),
  })
  // The indent makes the first result false. `Lvl` is marked "aside" and the frame is cleared on a
  // copy, so neither counts in either call.
  expect([props.isEmpty(), props.isEmpty({ ignoreIndentAndTabs: true })]).toEqual([false, true])
  expect(new CParagraphProps({ PStyle: '5' }).isEmpty({ ignoreIndentAndTabs: true })).toBe(false)
})

test('a frame has its default position until it is moved or resized', () => {
  const { rows } = CFramePr
  // A tiny offset and a value for `Lines` do not count as moving or resizing the frame.
  expect(new CFramePr({ X: 0.0004, HAnchor: rows.HAnchor.fallback, Lines: 3 }).isDefaultPosition()).toBe(true)
  expect(new CFramePr({ H: 5 }).isDefaultPosition()).toBe(false)
})

// Each row gives a title, a plain bullet and the part of the information to check. Missing values
// get fallbacks, and a size of 1200 in points becomes 12.
test.each([
  ['a bullet without a character', { bulletType: { type: BulletType.character, char: '' } }, { character: '•' }],
  ['a number without a start', { bulletType: { type: BulletType.number } }, { start: 1 }],
  ['no bullet', { bulletType: { type: BulletType.none } }, { type: BulletType.none }],
  [
    'a picture as its bullet',
    { bulletType: { type: BulletType.picture, blip: pictureFill } },
    { pictureAddress: 'blob:a' },
  ],
  [
    'a bullet size in points',
    { bulletType: { type: BulletType.character }, bulletSize: { type: BulletSizeType.points, val: 1200 } },
    { size: { value: 12, isFactor: false } },
  ],
])('the screens get correct information about a list with %s', (_, bullet, info) => {
  const props = new CParagraphProps({ Bullet: new CBullet().setFromObject(bullet) })
  expect(getBulletInfo(props)).toMatchObject(info)
})
