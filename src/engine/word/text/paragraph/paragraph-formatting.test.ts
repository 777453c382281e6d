/*
 * Tests how direct paragraph formatting is changed, recorded and undone, and how it combines with
 * styles, lists and the levels of text in shapes. Most tests build a paragraph with
 * `paragraphWith`, call one or more setters, and compare either the paragraph's own `pr` or the
 * result of `compiledProps`, which includes what the style contributes. The history, container and
 * list are shared variables that are created anew before each test. Since the history point is
 * opened there too, one `undo` takes back a whole sequence of setter calls.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import type { CListInstance } from '../numbering/list-instance'
import { CParagraphIndent, CParagraphSpacing } from '../props/indent-spacing'
import { listRef, noList } from '../props/list-ref'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { BorderValue, CBorder, ShdClear } from '../props/shading-border-measure'
import { CTabStop, TabKind } from '../props/tab-stops'
import { trackChanges } from '../props/track-changes-state'
import { CStyleCollection } from '../styles/style-collection'
import { CWordStyleProps } from '../styles/style-props'
import { WordStyle } from '../styles/word-style'
import { compiledProps } from './compiled-props'
import { TestContainer } from './container.test-model'
import { CParagraph } from './paragraph'
import { textParagraph } from './paragraph.test-model'
import { getDirectRunProps } from './paragraph-run-props'
import { runsOf } from './paragraph-content'
import { stepIndent, stepListIndent, toggleSideIndents, type IndentStep } from './paragraph-indents'
import {
  enterList,
  setBorder,
  setJc,
  setNumPr,
  setParagraphIndent,
  setShd,
  setSpacing,
  setTabs,
} from './paragraph-setters'
import { clearParagraphFormatting, removeFromList, setFromRecord, setParagraphStyle } from './paragraph-style'
import { canChangeShapeTextLevel, changeShapeTextLevel } from './shape-text-levels'
import { TextSurroundings } from './text-surroundings'

type ParagraphValues = ConstructorParameters<typeof CParagraphProps>[0]
const indent = (Left?: number, FirstLine?: number, Right?: number) => new CParagraphIndent({ Left, FirstLine, Right })

let history: History
let container: TestContainer
let list: CListInstance

// The history point has to exist before a paragraph is changed, because `recorded` counts the
// entries of the first point.
beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
  container = new TestContainer()
  // With these values, the first line starts at 12.7 - 6.35 = 6.35 mm and the other lines at 12.7
  // mm. The expected numbers of the list tests are calculated from them.
  list = container.addList({ ParaPr: new CParagraphProps({ Ind: indent(12.7, -6.35) }) })
})

function paragraphWith(values?: ParagraphValues): CParagraph {
  const paragraph = new CParagraph(container)
  paragraph.pr = new CParagraphProps(values).share()
  return paragraph
}

const indents = ({ pr }: CParagraph) => [pr.Ind.Left, pr.Ind.FirstLine, pr.Ind.Right]
/**
 * Comparing this count before and after a call shows whether the call recorded a change, even if
 * the visible values are equal.
 */
const recorded = () => history.points[0]?.items.length ?? 0

describe('setters', () => {
  test('properties that a request leaves out are kept, unless the request is forced', () => {
    const paragraph = paragraphWith({ Ind: indent(1, 5, 2), Spacing: new CParagraphSpacing({ Before: 1 }) })
    const before = recorded()
    setParagraphIndent(paragraph, { Left: 10 })
    setSpacing(paragraph, new CParagraphSpacing({ After: 2 }))
    setShd(paragraph, { Value: ShdClear })
    setShd(paragraph, { Fill: { r: 1, g: 2, b: 3 } })
    // Only the left indent went from 1 to 10. The spacing before the paragraph and the shading
    // value survived requests that didn't mention them.
    expect([indents(paragraph), paragraph.pr.Spacing.Before, paragraph.pr.Shd?.Value]).toEqual([
      [10, 5, 2],
      1,
      ShdClear,
    ])
    // The third argument forces the request: whatever it leaves out is cleared, so the first line
    // and right indents become undefined.
    setParagraphIndent(paragraph, { Left: 10 }, true)
    setSpacing(paragraph, new CParagraphSpacing({ After: 2 }), true)
    setShd(paragraph, {}, true)
    expect([indents(paragraph), paragraph.pr.Spacing.Before]).toEqual([[10, undefined, undefined], undefined])
    expect(paragraph.pr.Shd?.isEmpty()).toBe(true)
    const after = recorded()
    // Neither call changes a value, as the left indent is already 10 and no alignment is set, so
    // neither may add an entry to the history.
    setParagraphIndent(paragraph, { Left: 10 })
    setJc(paragraph, undefined)
    expect([after > before, recorded()]).toEqual([true, after])
    history.undo()
    expect([indents(paragraph), paragraph.pr.Shd]).toEqual([[1, 5, 2], undefined])
  })

  test('tab stops are stored as differences from the style', () => {
    const stops = (...positions: number[]) => positions.map(Pos => new CTabStop({ Pos }))
    const PStyle = container.addStyle({ Name: 'tabs', ParaPr: new CParagraphProps({ Tabs: stops(10, 20) }) })
    const paragraph = paragraphWith({ PStyle })
    // One paragraph goes through all four requests in turn, so each result also shows that
    // differences stored by the previous request don't linger.
    const seen = [stops(10, 20), stops(10, 30), [new CTabStop({ Pos: 10, Value: TabKind.Center })], []].map(tabs => {
      setTabs(paragraph, tabs)
      return paragraph.pr.Tabs?.map(({ Pos, Value = TabKind.Left }) => [Pos, Value])
    })
    // The style has stops at 10 and 20. Asking for 10 and 30 therefore stores a `Clear` at 20 and
    // a new stop at 30, while 10 is inherited. Asking for no stops takes a `Clear` for both,
    // because an empty list means "same as the style".
    expect(seen).toEqual([
      [],
      [
        [20, TabKind.Clear],
        [30, TabKind.Left],
      ],
      [
        [10, TabKind.Center],
        [20, TabKind.Clear],
      ],
      [
        [10, TabKind.Clear],
        [20, TabKind.Clear],
      ],
    ])
  })

  test('a tab stop of the style can be moved away and back', () => {
    const Tabs = [new CTabStop({ Pos: 10 }), new CTabStop({ Pos: 20, Value: TabKind.Right })]
    const paragraph = paragraphWith({
      PStyle: container.addStyle({ Name: 'tabs', ParaPr: new CParagraphProps({ Tabs }) }),
    })
    const stops = () => compiledProps(paragraph).ParaPr.Tabs ?? []
    // The right-aligned stop goes from 20 to 30 and then back to 20. The second step has to drop
    // the `Clear` at 20 that the first one needed, or the style's stop would stay hidden.
    for (const Pos of [30, 20]) {
      const moved = new CTabStop({ Pos, Value: TabKind.Right })
      setTabs(
        paragraph,
        stops().map(stop => (stop.Value === TabKind.Right ? moved : stop)),
      )
    }
    expect(stops().map(({ Pos, Value }) => [Pos, Value])).toEqual(Tabs.map(({ Pos, Value }) => [Pos, Value]))
  })

  test('while changes are tracked, the paragraph keeps its properties from before the first change', () => {
    const paragraph = paragraphWith({ Jc: Jc.Center })
    trackChanges.isOn = true
    // The paragraph is centered already, so this must not start a tracked change. `untouched`
    // captures that before the real changes follow.
    setJc(paragraph, Jc.Center)
    const untouched = paragraph.pr.PrChange
    setBorder(paragraph, new CBorder({ Value: BorderValue.Single }), 'Top')
    setJc(paragraph, Jc.Right)
    // Tracking is switched off before the expectations, since the state is shared and a failing
    // expectation would otherwise leave it on for later tests.
    trackChanges.isOn = false
    const { before } = paragraph.pr.PrChange ?? {}
    // The border was changed first and the alignment second, yet `before` has neither change: it
    // still says centered and has no top border.
    expect([untouched, before?.Jc, before?.Brd.Top]).toEqual([undefined, Jc.Center, undefined])
    expect(paragraph.pr.trackedChangeDifference().Jc).toBe(Jc.Right)
  })

  test('lists are reported when their numbers are out of date, even if the paragraph has the list from its style', () => {
    const told: string[][] = []
    container.onListsChanged = (_, lists) => told.push([...lists])
    const PStyle = container.addStyle({ Name: 'listed', ParaPr: new CParagraphProps({ NumPr: listRef(list.id, 0) }) })
    const paragraph = paragraphWith()
    // Level 9 isn't kept: the paragraph ends up on level 0, so the next call with level 0 asks for
    // what it already has.
    setNumPr(paragraph, list.id, 9)
    expect(paragraph.pr.NumPr?.Lvl).toBe(0)
    setNumPr(paragraph, list.id, 0)
    setNumPr(paragraph, null)
    // From here on, the list comes only from the style, as the direct reference was removed by the
    // call before.
    setParagraphStyle(paragraph, PStyle)
    setJc(paragraph, Jc.Center)
    history.undo()
    // The reports are collected over the whole sequence, including the undo, and each of them
    // names just this one list.
    expect(told).toEqual([[list.id], [list.id], [list.id], [list.id], [list.id], [list.id]])
  })
})

describe('styles and lists', () => {
  // The list itself has a left indent of 12.7 and a first line of -6.35. A hanging indent equal to
  // the list's keeps 12.7, a positive first line is added to the left indent (5 + 3 = 8), and a
  // plain left indent loses the list's share (20 - 12.7 = 7.3). In each of these cases the first
  // line becomes 0.
  test.each([
    // own indents                     without the list
    ['a hanging indent', indent(12.7, -6.35), '12.7', 0],
    ['an indented first line', indent(5, 3), '8.0', 0],
    ['a left indent', indent(20), '7.3', 0],
    ['no indents of its own', indent(), undefined, undefined],
  ])(
    'a paragraph with %s adapts its own indents, if there are any, when it leaves its list',
    (_, Ind, left, firstLine) => {
      const paragraph = paragraphWith({ NumPr: listRef(list.id, 0), Ind })
      removeFromList(paragraph)
      const { Left, FirstLine } = paragraph.pr.Ind
      // The left indent is compared as rounded text, because 20 - 12.7 isn't exactly 7.3 in
      // floating-point numbers.
      expect([paragraph.pr.NumPr, Left?.toFixed(1), FirstLine]).toEqual([undefined, left, firstLine])
    },
  )

  test('a paragraph that leaves its list never goes into the margin, even if its style would put it there', () => {
    const PStyle = container.addStyle({ Name: 'outdented', ParaPr: new CParagraphProps({ Ind: indent(-10) }) })
    // The paragraph's own indent of 0 hides the style's -10. If leaving the list merely cleared
    // the own indent, -10 would show through.
    const paragraph = paragraphWith({ PStyle, Ind: indent(0) })
    enterList(paragraph, listRef(list.id, 0))
    removeFromList(paragraph)
    expect(compiledProps(paragraph).ParaPr.Ind.Left).toBe(0)
  })

  test('a paragraph that leaves the list of its style refers to "no list" explicitly', () => {
    const paragraph = paragraphWith({
      PStyle: container.addStyle({ Name: 'listed', ParaPr: new CParagraphProps({ NumPr: listRef(list.id, 0) }) }),
    })
    removeFromList(paragraph)
    // Removing the direct reference would change nothing here, because the style would supply the
    // list again. Only an explicit `noList` overrides it.
    expect([paragraph.pr.NumPr?.isEqual(noList), paragraph.numPr?.isNone]).toEqual([true, true])
  })

  test('a new style replaces direct formatting, and only the style for list items keeps the list', () => {
    const { ListParagraph } = container.surroundings.styles.props
    const PStyle = container.addStyle({ Name: 'other' })
    const values: ParagraphValues = { NumPr: listRef(list.id, 0), Jc: Jc.Center, Ind: indent(1) }
    // Returns the style, whether the list reference is still there, the alignment and the left
    // indent, each time for a new paragraph with the same direct formatting.
    const styled = (styleId: string | undefined | null, keepsDirect = false) => {
      const paragraph = paragraphWith(values)
      setParagraphStyle(paragraph, styleId, { keepsDirect })
      return [paragraph.pr.PStyle, paragraph.pr.NumPr !== undefined, paragraph.pr.Jc, paragraph.pr.Ind.Left]
    }
    expect(styled(PStyle)).toEqual([PStyle, false, undefined, undefined])
    expect(styled(ListParagraph)).toEqual([ListParagraph, true, undefined, undefined])
    // With `keepsDirect`, the list, alignment and indent all stay, although this style isn't the
    // one for list items.
    expect(styled(PStyle, true)).toEqual([PStyle, true, Jc.Center, 1])
    // The default paragraph style is stored as no style at all, so `PStyle` is undefined rather
    // than its ID.
    expect(styled(container.surroundings.styles.props.Paragraph, true)).toEqual([undefined, true, Jc.Center, 1])
    // Passing null removes the style but keeps direct formatting, even without `keepsDirect`.
    expect(styled(null)).toEqual([undefined, true, Jc.Center, 1])
  })

  test('clearing the formatting applies the default style of the surroundings', () => {
    const { styles } = container.surroundings
    const cleared = () => {
      const paragraph = paragraphWith({ PStyle: styles.findIdByName('heading 1')!, Jc: Jc.Center, Ind: indent(1) })
      clearParagraphFormatting(paragraph)
      return [styles.get(paragraph.pr.PStyle)?.props.Name, paragraph.pr.Jc, paragraph.pr.Ind.Left]
    }
    const seen = [cleared()]
    container.headerFooterKind = 'footer'
    seen.push(cleared())
    // The footer has to be reset first, so that the last case tests a note outside a footer.
    container.headerFooterKind = undefined
    container.isNote = true
    // In the body, the cleared paragraph has no style of its own, hence the undefined name. A
    // footer and a note get their own default styles.
    expect([...seen, cleared()].map(([name]) => name)).toEqual([undefined, 'footer', 'footnote text'])
    expect(seen[0]).toEqual([undefined, undefined, undefined])
  })

  test('copied formatting replaces all formatting of the paragraph', () => {
    const PStyle = container.addStyle({
      Name: 'tabs',
      ParaPr: new CParagraphProps({ Tabs: [new CTabStop({ Pos: 10 })] }),
    })
    const paragraph = paragraphWith({ NumPr: listRef(list.id, 0), PStyle, Ind: indent(1, 2) })
    // The record has the same tab stop as the paragraph's old style. Tab stops are stored as
    // differences from the style, so the stop would be lost if it were compared with the old style
    // and that style were then removed.
    const ParaPr = new CParagraphProps({ Jc: Jc.Right, Ind: indent(3), Tabs: [new CTabStop({ Pos: 10 })] })
    setFromRecord(paragraph, { ParaPr, TextPr: { Bold: true } })
    const { Tabs } = compiledProps(paragraph).ParaPr
    expect([paragraph.pr.NumPr, paragraph.pr.PStyle, paragraph.pr.Jc, ...indents(paragraph)]).toEqual([
      undefined,
      undefined,
      Jc.Right,
      3,
      undefined,
      undefined,
    ])
    // One tab stop must remain although the style that also had it is gone, and bold must arrive
    // as direct run formatting.
    expect([Tabs?.length, getDirectRunProps(paragraph).Bold]).toEqual([1, true])
  })
})

test('applying its own formatting to a paragraph changes nothing, whatever its style contains', () => {
  const PStyle = container.addStyle({
    Name: 'listed',
    ParaPr: new CParagraphProps({ NumPr: listRef(list.id, 0), Tabs: [new CTabStop({ Pos: 10 })], Jc: Jc.Right }),
  })
  // Each entry is easy to damage when formatting is applied again. An empty record must not turn
  // the style's tab stop into a `Clear`, while an existing `Clear`, a "no list" reference and an
  // alignment that differs from the style must stay as they are.
  const ownValues: ParagraphValues[] = [
    {},
    { Tabs: [new CTabStop({ Pos: 10, Value: TabKind.Clear })] },
    { NumPr: noList },
    { Jc: Jc.Left },
  ]
  for (const values of ownValues) {
    const paragraph = paragraphWith({ PStyle, ...values })
    const before = recorded()
    setFromRecord(paragraph, { ParaPr: paragraph.pr })
    expect(recorded()).toBe(before)
  }
})

describe('indents', () => {
  // Steps are multiples of 12.5 mm. An indent of 13 lies at 1.04 steps, so it goes up to step 2
  // (25) or down to step 1 (12.5), whereas 12.5 lies exactly on step 1 and moves a full step
  // either way. A negative indent goes to 0 in both directions.
  test.each([
    // left   larger  smaller
    [undefined, 12.5, 0],
    [12.5, 25, 0],
    [13, 25, 12.5],
    [30, 37.5, 25],
    [-5, 0, 0],
  ])('the left indent %s is increased to %s mm and decreased to %s mm', (Left, larger, smaller) => {
    const indentAfter = (step: IndentStep) => {
      const paragraph = paragraphWith({ Ind: indent(Left) })
      stepIndent(paragraph, step)
      return paragraph.pr.Ind.Left
    }
    expect([indentAfter('increase'), indentAfter('decrease')]).toEqual([larger, smaller])
  })

  test('undoing a change of the indent also restores the bullet level', () => {
    const paragraph = paragraphWith()
    stepIndent(paragraph, 'increase')
    const after = paragraph.presentationLevel
    history.undo()
    // The indent and the level are changed by separate setters, but one undo has to restore both.
    expect([after, paragraph.presentationLevel]).toEqual([1, 0])
  })

  test('indenting the first paragraph of a list moves the whole list, and indenting another one changes its level', () => {
    const after = (step: IndentStep, number: number, Lvl = 0) => {
      const paragraph = paragraphWith({ NumPr: listRef(list.id, Lvl), Ind: indent(12.7, -6.35) })
      // Replaces the container's numbering. `startsList` treats a first number of 1 as the start
      // of the list, provided the paragraph is on level 0.
      container.getNumbers = () => [number]
      stepListIndent(paragraph, step)
      return [paragraph.pr.NumPr?.Lvl, paragraph.pr.Ind.Left, list.getLevel(0).ParaPr.Ind.Left?.toFixed(2)]
    }
    // The calls share one list, so their order matters. The first moves it from 12.7 to 19.05 and
    // clears the paragraph's own left indent.
    expect(after('increase', 1)).toEqual([0, undefined, '19.05'])
    // The new paragraph has its own indent of 12.7, and the step starts from that instead of the
    // list's 19.05: 12.7 - 6.35 = 6.35. This is also the least value allowed with a first line of
    // -6.35.
    expect(after('decrease', 1)).toEqual([0, undefined, '6.35'])
    expect(after('increase', 2)).toEqual([1, 12.7, '6.35'])
    // The paragraph is on level 0 already, so the lower level is clamped and nothing moves.
    expect(after('decrease', 2)).toEqual([0, 12.7, '6.35'])
    // Number 1 on level 3 doesn't start the list, so the paragraph goes to level 2 and the list
    // stays at 6.35.
    expect(after('decrease', 1, 3)).toEqual([2, 12.7, '6.35'])
  })

  test('indents on both sides can be switched on and off without changing existing ones', () => {
    const paragraph = paragraphWith({ Ind: indent(undefined, 3, 5) })
    toggleSideIndents(paragraph, true)
    const on = indents(paragraph)
    toggleSideIndents(paragraph, false)
    // Only the missing left indent is set to 2 and later removed. The right indent of 5 differs
    // from 2, so it counts as the user's own and survives both calls.
    expect([on, indents(paragraph)]).toEqual([
      [2, 3, 5],
      [undefined, 3, 5],
    ])
  })
})

test('the level of text in a shape can change as long as no text gets smaller than 1 point', () => {
  // Font sizes of the first two levels. Going from level 0 to level 1 makes text 20 - 16 = 4
  // points smaller.
  const sizes = [20, 16]
  const levels = sizes.map(FontSize => {
    const styles = new CStyleCollection()
    const style = new WordStyle(new CWordStyleProps({ TextPr: new CRunProps({ FontSize }) }))
    styles.add(style)
    return { styles, styleId: style.id }
  })
  const { styles, theme } = container.surroundings
  const shape = {
    // Levels beyond the second use the second entry, so a lookup for a deeper level still finds a
    // style.
    getLevelTextStyles: (level: number) => levels[Math.min(level, 1)],
    getDefaultRunProps: () => undefined,
  }
  const parent = new TestContainer(new TextSurroundings({ styles, theme, shape }))
  const paragraph = textParagraph('a/{b}|', { parent, isInDocument: false })
  const [, small] = [...runsOf(paragraph)]
  paragraph.pr = new CParagraphProps({ Ind: indent(1), DefaultRunPr: new CRunProps({ FontSize: 18 }) }).share()
  const states = () => [
    paragraph.pr.Lvl,
    paragraph.pr.Ind.Left,
    paragraph.pr.DefaultRunPr?.FontSize,
    small?.pr.FontSize,
    small?.pr.FontSizeCS,
  ]

  // Tests both directions. `true` stands for the next higher level number, which has the smaller
  // text.
  const allowed = () => [true, false].map(up => canChangeShapeTextLevel(paragraph, up))
  const seen = [allowed()]
  // A size of 4 would shrink to 4 - 4 = 0 and blocks the change, while 5 - 4 = 1 is just large
  // enough. Level 0 can't go lower in either case.
  for (const size of [4, 5]) {
    small?.applyRunProps({ FontSize: size, FontSizeCS: 30 }, true)
    seen.push(allowed())
  }
  expect(seen).toEqual([
    [true, false],
    [false, false],
    [true, false],
  ])
  changeShapeTextLevel(paragraph, true)
  const below = states()
  changeShapeTextLevel(paragraph, false)
  // Each explicit size drops by 4: 18 to 14, 5 to 1 and 30 to 26. Going back restores all values
  // exactly, including the left indent, so the two directions are inverse.
  expect([below, states()]).toEqual([
    [1, 12.1125, 14, 1, 26],
    [0, 1, 18, 5, 30],
  ])
})
