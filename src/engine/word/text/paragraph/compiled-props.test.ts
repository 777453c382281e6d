/*
 * Checks how the formatting of a paragraph and its text is put together from styles, list levels,
 * shapes and own properties. The first group builds a fresh container with one list for each test
 * and reads results through `compiledProps` and `compiledTextProps`; the last test uses a stub
 * shape instead. Inputs differ in one layer at a time, so an expected array shows which layer won.
 * Some tests also depend on results being kept between calls: changes must replace them, and equal
 * text formatting must share one object.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { themeFields } from '../../../common/drawing/format/theme'
import { CThemeFontCollection, CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import type { CListInstance } from '../numbering/list-instance'
import { setListLevel } from '../numbering/numbering-changes'
import { CFramePr } from '../props/frame-props'
import { CParagraphIndent, CParagraphSpacing, LineRule } from '../props/indent-spacing'
import { CListRef, listRef, noList } from '../props/list-ref'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CRunFonts } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import { CTabStop } from '../props/tab-stops'
import { styleFields } from '../styles/style-changes'
import { CStyleCollection } from '../styles/style-collection'
import { CStyleDefaults, CWordStyleProps, StyleType } from '../styles/style-props'
import { WordStyle } from '../styles/word-style'
import { compiledProps, compiledTextProps, surroundingsOf } from './compiled-props'
import { TestContainer } from './container.test-model'
import { CParagraph } from './paragraph'
import { TextSurroundings } from './text-surroundings'

/**
 * An argument left out stays undefined, so merging keeps the value from below: `indent(2)` over a
 * first line of -6 gives 2 and -6.
 */
const indent = (Left?: number, FirstLine?: number) => new CParagraphIndent({ Left, FirstLine })
const props = (fields: ConstructorParameters<typeof CParagraphProps>[0]) => new CParagraphProps(fields).share()

describe('text of documents', () => {
  let history: History
  let container: TestContainer
  let list: CListInstance

  // A new history for each test keeps undo from reaching the steps of the test before. The
  // formatting is that of level 1 of the list, which is why the tests refer to `listRef(list.id,
  // 1)`.
  beforeEach(() => {
    history = useHistory(new History())
    container = new TestContainer()
    list = container.addList({}, { ParaPr: props({ Ind: indent(30, -6), KeepNext: true }) })
  })

  function paragraph(fields?: ConstructorParameters<typeof CParagraphProps>[0]): CParagraph {
    const created = new CParagraph(container)
    created.pr = props(fields)
    return created
  }

  test('the formatting of a list overrides base styles, but not the style or paragraph that refers to the list', () => {
    const base = container.addStyle({ Name: 'base', ParaPr: props({ Ind: indent(1, 1) }) })
    const naming = container.addStyle({
      Name: 'naming',
      BasedOn: base,
      ParaPr: props({ Ind: indent(2), NumPr: listRef(list.id, 1) }),
    })
    const derived = container.addStyle({ Name: 'derived', BasedOn: naming, ParaPr: props({ Ind: indent(3) }) })
    const indents = (fields: ConstructorParameters<typeof CParagraphProps>[0]) => {
      const { Ind, KeepNext } = compiledProps(paragraph(fields)).ParaPr
      return [Ind.Left, Ind.FirstLine, KeepNext]
    }
    expect(indents({ PStyle: base })).toEqual([1, 1, false])
    // The level (30, -6) covers the base style (1, 1), then the style that names the list is
    // merged again and sets the left indent to 2.
    expect(indents({ PStyle: naming })).toEqual([2, -6, true])
    expect(indents({ PStyle: derived })).toEqual([3, -6, true])
    // The paragraph names the list itself, so no style is merged again after the level, and 30
    // replaces the 3 of the style.
    expect(indents({ PStyle: derived, NumPr: listRef(list.id, 1) })).toEqual([30, -6, true])
    expect(indents({ PStyle: derived, NumPr: listRef(list.id, 1), Ind: indent(4) })).toEqual([4, -6, true])
    // `noList` cuts off the inherited list, so the first line is that of the base style again.
    expect(indents({ PStyle: derived, NumPr: noList })).toEqual([3, 1, false])
  })

  test('a style or a paragraph can set only the level of a list, or only some fields of a frame', () => {
    const FramePr = new CFramePr({ W: 30, H: 5 })
    const naming = container.addStyle({ Name: 'one', ParaPr: props({ NumPr: listRef(list.id, 0), FramePr }) })
    // Without a list id, the reference only makes sense merged over one that has it.
    const NumPr = new CListRef({ Lvl: 1 })
    const second = container.addStyle({ Name: 'two', BasedOn: naming, ParaPr: props({ NumPr }) })
    const look = (fields: ConstructorParameters<typeof CParagraphProps>[0]) => {
      const { Ind, NumPr: reference, FramePr: frame } = compiledProps(paragraph(fields)).ParaPr
      return [reference?.NumId, reference?.Lvl, Ind.Left, frame?.W, frame?.H]
    }
    expect(look({ PStyle: second })).toEqual([list.id, 1, 30, 30, 5])
    const ownProps = { NumPr, FramePr: new CFramePr({ H: 9 }) }
    // The level comes from the paragraph and the list id from the style. The frame likewise keeps
    // its width of 30 and only gets the height 9.
    expect(look({ PStyle: naming, ...ownProps })).toEqual([list.id, 1, 30, 30, 9])
  })

  test('changes of styles, lists and themes take effect immediately, and so does their undo', () => {
    const styleId = container.addStyle({ Name: 'a', ParaPr: props({ NumPr: listRef(list.id, 1) }) })
    // The same paragraph and the same text properties are read after every step. As results are
    // found by the identity of these objects, an outdated one would show up here.
    const styled = paragraph({ PStyle: styleId })
    const themed = new CRunProps({ RFonts: new CRunFonts({ LatinTheme: 'minorHAnsi' }) }).share()
    const seen = () => {
      const { ParaPr } = compiledProps(styled)
      return [ParaPr.Ind.Left, ParaPr.KeepLines, compiledTextProps(styled, themed).RFonts.Latin?.Name]
    }
    const states = [seen()]
    const change = (step: () => void) => {
      history.createPoint()
      step()
      states.push(seen())
    }
    const { styles, theme } = container.surroundings
    // The new value replaces all paragraph properties of the style, so the list reference has to
    // be repeated, or the indent of 30 would be lost.
    change(() => styleFields.ParaPr.set(styles.get(styleId)!, props({ KeepLines: true, NumPr: listRef(list.id, 1) })))
    const level = list.getLevel(1).copy()
    level.ParaPr = props({ Ind: indent(40) })
    change(() => setListLevel(list, 1, level))
    const fonts = new CThemeFontScheme({ minor: new CThemeFontCollection({ latin: 'Carlito' }) })
    change(() => themeFields.fontScheme.set(theme, fonts))
    expect(states).toEqual([
      [30, false, 'Calibri'],
      [30, true, 'Calibri'],
      [40, true, 'Calibri'],
      [40, true, 'Carlito'],
    ])
    // The last state is the current one, so it is left out. Three undo steps then lead back
    // through the others, one for each point created in `change`.
    for (const state of states.slice(0, -1).reverse()) expect([history.undo() && seen()]).toEqual([state])
  })

  test('equal text formatting gives the same object, wherever it comes from', () => {
    const bold = new CRunProps({ Bold: true })
    const boldText = container.addStyle({ Name: 'bold text', Type: StyleType.Character, TextPr: bold })
    const boldParagraph = container.addStyle({ Name: 'bold paragraph', TextPr: bold })
    const ofRunProps = compiledTextProps(paragraph(), bold)
    const ofCharacterStyle = compiledTextProps(paragraph(), new CRunProps({ RStyle: boldText }))
    // `toBe` compares identity: bold from a paragraph style and bold from own properties end in
    // the same object.
    expect(compiledTextProps(paragraph({ PStyle: boldParagraph }), new CRunProps())).toBe(ofRunProps)
    expect(compiledTextProps(paragraph({ KeepNext: true }), new CRunProps({ Bold: true }))).toBe(ofRunProps)
    expect([ofCharacterStyle.Bold, ofCharacterStyle.FontSize]).toEqual([true, ofRunProps.FontSize])
  })

  test('left and right alignment are swapped in right-to-left paragraphs', () => {
    const aligned = (alignment?: Jc) => compiledProps(paragraph({ Bidi: true, Jc: alignment })).ParaPr.Jc
    expect([Jc.Left, Jc.Right, Jc.Center].map(aligned)).toEqual([Jc.Right, Jc.Left, Jc.Center])
    const { styles } = surroundingsOf(paragraph())
    // The defaults are assigned directly, without a recorded change, so the compiled styles have
    // to be cleared by hand. A paragraph without an alignment counts as left-aligned, which is
    // swapped to right.
    styles.props = new CStyleDefaults()
    styles.compiled.clear()
    expect(aligned()).toBe(Jc.Right)
  })
})

test('text of shapes gets the styles of its level and the default text properties of the shape', () => {
  const levels = [0, 1].map(level => {
    const styles = new CStyleCollection()
    const style = new WordStyle(
      new CWordStyleProps({
        ParaPr: props({ Ind: indent(10 * level), Tabs: [new CTabStop({ Pos: 5 })] }),
        TextPr: new CRunProps({ FontSize: 30 - 10 * level, Bold: true }),
      }),
    )
    styles.add(style)
    return { styles, styleId: style.id }
  })
  const { styles, theme } = new TestContainer().surroundings
  // `italic` is declared one line below, which works because the function runs only when
  // formatting is compiled.
  const shape = { getLevelTextStyles: (level: number) => levels[level], getDefaultRunProps: () => italic }
  const italic = new CRunProps({ Italic: true, Bold: false })
  const paragraph = new CParagraph(new TestContainer(new TextSurroundings({ styles, theme, shape })), {
    isInDocument: false,
  })
  // A given level takes the place of the paragraph's own `Lvl` for this call only.
  const seen = (level?: number) => {
    const { ParaPr, TextPr, styleTabs } = compiledProps(paragraph, level)
    return [
      ParaPr.Ind.Left,
      ParaPr.Spacing.Line,
      ParaPr.Jc,
      TextPr.FontSize,
      TextPr.Bold,
      TextPr.Italic,
      styleTabs.length,
    ]
  }
  // The shape's default properties lie above the level's style, so its `Bold: false` wins over the
  // bold style.
  expect(seen()).toEqual([0, 1, Jc.Left, 30, false, true, 1])
  paragraph.pr = props({
    Lvl: 1,
    Jc: Jc.Right,
    Bidi: true,
    LineSpacingReduction: 0.25,
    DefaultRunPr: new CRunProps({ Bold: true }),
  })
  // Level 1 gives 10 and 20, and the line spacing is 1 - 0.25 = 0.75. Bold returns through
  // `DefaultRunPr`, which is merged after the shape. Right alignment isn't swapped despite `Bidi`,
  // as these surroundings have no numbering.
  expect(seen()).toEqual([10, 0.75, Jc.Right, 20, true, true, 1])
  expect(seen(0)).toEqual([0, 0.75, Jc.Right, 30, true, true, 1])
  // The stub has no level 8, so built-in defaults apply: size 10, no tab stops, and no italic,
  // since the shape's defaults are skipped too. The paragraph's own properties still count.
  expect(seen(8)).toEqual([0, 0.75, Jc.Right, 10, true, false, 0])
  paragraph.pr = props({
    LineSpacingReduction: 0.25,
    Spacing: new CParagraphSpacing({ Line: 12, LineRule: LineRule.Exact }),
  })
  // The reduction applies to the inherited automatic spacing before the paragraph's own is merged,
  // so the exact 12 stays whole.
  expect(seen()[1]).toBe(12)
})
