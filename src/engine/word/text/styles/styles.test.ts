/*
 * Checks how styles are found, changed and compiled into the formatting that text gets. The tests
 * share one history and one collection with the built-in styles, both made anew before each test.
 * Changes go through the field setters and the collection, so that the history can undo and redo
 * them. Results are read by compiling a style together with the styles that it is based on.
 */
import { beforeEach, expect, test } from 'vitest'
import { loadChanges } from '../../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../../common/base/history/history'
import { changeBytes } from '../../../common/base/history/sent-changes'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { BorderValue } from '../props/shading-border-measure'
import { CTabStop } from '../props/tab-stops'
import { compileStyleProps } from './compile-style-props'
import { addDefaultStyles } from './default-styles'
import { styleDefaultFields, styleFields } from './style-changes'
import { CStyleCollection } from './style-collection'
import { CTableStylePart, CTableStyleParts, CWordStyleProps, StyleType } from './style-props'
import { WordStyle } from './word-style'

let undoHistory: History
let styles: CStyleCollection

beforeEach(() => {
  undoHistory = useHistory(new History())
  styles = new CStyleCollection()
  addDefaultStyles(styles)
})

function addStyle(name: string, props: Partial<CWordStyleProps> = {}): WordStyle {
  const style = new WordStyle(new CWordStyleProps({ Name: name, ...props }))
  styles.add(style)
  return style
}

const compile = (style: WordStyle | undefined, type = StyleType.Paragraph as StyleType) =>
  compileStyleProps(styles, style?.id, type)
const stop = (Pos: number) => new CTabStop({ Pos })
const named = (name: string) => styles.get(styles.findIdByName(name))

test('changing "Normal" also changes the headings based on it, until this is undone', () => {
  const heading = named('heading 1')
  const before = compile(heading)
  expect(before.TextPr.toObject()).toMatchObject({ FontSize: 20, Bold: true })
  // The very same object is returned while no style has changed, so whoever wants to merge into a
  // result has to copy it first.
  expect(compile(heading)).toBe(before)

  undoHistory.createPoint()
  styleFields.TextPr.set(named('Normal')!, new CRunProps({ Italic: true, FontSize: 30 }))
  // The heading's own size of 20 beats the 30 of "Normal", while Italic, which the heading leaves
  // open, is inherited.
  expect(compile(heading).TextPr.toObject()).toMatchObject({ FontSize: 20, Italic: true })
  undoHistory.undo()
  expect(compile(heading).isEqual(before)).toBe(true)
})

test('changing, removing or adding a style updates the paragraphs with this style or one based on it', () => {
  const base = addStyle('base')
  const names = new Map([base, addStyle('derived', { BasedOn: base.id })].map(style => [style.id, style.props.Name]))
  let heard: (string | undefined)[] = []
  // Each id asked for gets one paragraph, which reports the name of its style when it is told of a
  // change. Ids outside `names` report undefined, but still count.
  styles.findParagraphs = ids =>
    Array.from(ids, PStyle => ({
      pr: new CParagraphProps({ PStyle }),
      setNumPr() {},
      onContentChanged: () => heard.push(names.get(PStyle ?? '')),
    }))
  const layoutPass = () => {
    // A new array is needed here, because the caller may still hold the one of an earlier pass for
    // comparison.
    heard = []
    undoHistory.getRecalcData()
    undoHistory.resetRecalcIndex()
    return heard
  }
  // Undo and redo must reach the same paragraphs as the step itself, and a second pass without
  // changes must reach none. The step is in force again at the end, so `base` is gone when the
  // call after its removal adds it.
  const heardOf = (step: () => void) => {
    layoutPass()
    undoHistory.createPoint()
    step()
    const ofStep = layoutPass()
    undoHistory.undo()
    expect(layoutPass()).toEqual(ofStep)
    undoHistory.redo()
    expect([layoutPass(), layoutPass()]).toEqual([ofStep, []])
    return ofStep
  }
  expect(heardOf(() => styleFields.TextPr.set(base, new CRunProps({ Bold: true })))).toEqual(['base', 'derived'])
  expect(heardOf(() => styles.remove(base))).toEqual(['base', 'derived'])
  expect(heardOf(() => styles.add(base))).toEqual(['base', 'derived'])
  expect(heardOf(() => styleDefaultFields.TextPr.set(styles, new CRunProps()))).toHaveLength(styles.items.length)
})

test('loading the same addition of a style twice adds it only once', () => {
  undoHistory.createPoint()
  const style = addStyle('sent twice')
  const count = styles.items.length
  loadChanges(undoHistory, changeBytes(undoHistory).slice(-1))
  expect(styles.items).toHaveLength(count)
  styles.remove(style)
  expect([styles.get(style.id), styles.items.includes(style)]).toEqual([undefined, false])
})

test('combines the tab stops of a style and of a paragraph', () => {
  const style = addStyle('tabs', { BasedOn: named('header')?.id, ParaPr: new CParagraphProps({ Tabs: [stop(20)] }) })
  const paragraph = new CParagraphProps({ Tabs: [stop(30)] })
  // Copies the compiled result, which is shared, before the paragraph's stops go in. The 20 comes
  // from the style, the 30 from the paragraph, and 82.5 and 165 from "header".
  const { Tabs: stops } = compile(style).ParaPr.copy().merge(paragraph)
  expect(stops?.map(({ Pos }) => Pos)).toEqual([20, 30, 82.5, 165])
})

test('a chain of styles ends at a loop, at a missing style and at a style of another type', () => {
  const bold = new CRunProps({ Bold: true })
  const a = addStyle('a', { TextPr: new CRunProps({ FontSize: 7 }) })
  const b = addStyle('b', { BasedOn: a.id, TextPr: bold })
  // Now the two styles are based on each other. Compiling the second must still end, with size 7
  // from the first and its own bold.
  styleFields.BasedOn.set(a, b.id)
  expect(compile(b).TextPr.toObject()).toMatchObject({ FontSize: 7, Bold: true })

  // "Hyperlink" is a character style, so the paragraph chain stops before its underline.
  styleFields.BasedOn.set(a, named('Hyperlink')?.id)
  expect(compile(a).TextPr.Underline).toBe(false)
  // Compiled before "Normal" turns bold, so it keeps false. The unknown id is compiled afterwards
  // and gets bold from "Normal".
  const fallback = compile(undefined)
  styleFields.TextPr.set(named('Normal')!, bold)
  expect([fallback.TextPr.Bold, compileStyleProps(styles, 'missing', StyleType.Paragraph).TextPr.Bold]).toEqual([
    false,
    true,
  ])
})

test("text in a table has the formatting of the table instead of the document's defaults", () => {
  // `KeepNext` is true only for size 7, which shows which of two sources a result came from.
  const text = (FontSize: number, Jc: number) => ({
    TextPr: new CRunProps({ FontSize }),
    ParaPr: new CParagraphProps().setFromObject({ Jc, KeepNext: FontSize === 7 }),
  })
  const inTable = compileStyleProps(styles, undefined, StyleType.Paragraph, text(8, 2))
  expect(inTable.TextPr.toObject()).toEqual({ FontSize: 8 })
  const inBoth = compileStyleProps(styles, undefined, StyleType.Paragraph, text(8, 2), text(7, 0))
  expect([inBoth.TextPr.FontSize, inBoth.ParaPr.toObject()]).toEqual([8, { Jc: 'Center', KeepNext: false }])
  // The size 9 of the style wins over 7, but `KeepNext` comes through from the text formatting
  // below it.
  const inShape = compileStyleProps(styles, named('caption')?.id, StyleType.Paragraph, null, text(7, 0))
  expect([inShape.TextPr.FontSize, inShape.ParaPr.KeepNext]).toEqual([9, true])
})

test('the part for the whole table overrides the rest of a table style', () => {
  const grid = named('Table Grid')
  const wholeTable = new CTableStylePart({ TextPr: new CRunProps({ FontSize: 5 }) })
  const style = addStyle('table', {
    Type: StyleType.Table,
    BasedOn: grid?.id,
    TextPr: new CRunProps({ FontSize: 6, Bold: true }),
    Parts: new CTableStyleParts({ wholeTable }),
  })
  // Size 5 replaces 6, and bold stays because the part doesn't set it. Borders and cell margins
  // come from further down the chain, since this style has no table properties.
  const { TextPr, TablePr } = compile(style, StyleType.Table)
  expect([TextPr.FontSize, TextPr.Bold, TablePr.TableBorders.InsideH?.Value]).toEqual([5, true, BorderValue.Single])
  expect(TablePr.TableCellMar.Left?.W).toBeCloseTo(1.9, 1)
})

test('the heading of a table of contents has the font size of a heading, but no outline level', () => {
  const { TextPr, ParaPr } = compile(named('TOC Heading'))
  expect([TextPr.FontSize, ParaPr.outlineLevel, compile(named('heading 1')).ParaPr.outlineLevel]).toEqual([
    20,
    undefined,
    0,
  ])
})

test('finds built-in styles by name in any case, and other styles only by their exact name', () => {
  const heading = named('heading 2')
  expect(named('Heading 2')).toBe(heading)
  const ownQuote = addStyle('Quote')
  expect([named('Quote'), named('quote')]).toEqual([ownQuote, undefined])
  // An exact match goes before a built-in style whose name differs only in case.
  const exact = addStyle('Heading 2')
  expect([named('Heading 2'), named('heading 2')]).toEqual([exact, heading])
})

test("adds a missing heading style, based on the document's own default style", () => {
  const ownStyles = new CStyleCollection()
  const standard = new WordStyle(new CWordStyleProps({ Name: 'Standard' }))
  ownStyles.add(standard)
  styleDefaultFields.Paragraph.set(ownStyles, standard.id)
  // The argument counts from 0, so 3 leads to "heading 4" with outline level 3. This call adds the
  // style, and the same call at the end finds it again.
  const heading = ownStyles.get(ownStyles.headingStyleId(3))
  const linked = ownStyles.get(heading?.props.Link)
  expect(heading?.props).toMatchObject({ Name: 'heading 4', BasedOn: standard.id, Next: standard.id })
  expect(heading?.props.ParaPr.outlineLevel).toBe(3)
  expect(linked?.props).toMatchObject({ Name: 'Heading 4 Char', Link: heading?.id })
  expect(ownStyles.headingStyleId(3)).toBe(heading?.id)
})
