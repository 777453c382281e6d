/*
 * Tests `importStyle` and `createStyleFromParagraph` on a collection that holds the built-in
 * styles. The import tests pass fields through `importFields` and then look up the result,
 * translating between names and ids, because interface styles refer to others by name and the
 * collection by id. Whether the name is already present decides between adding a style and
 * updating it, and the two groups follow that split. The last test goes the other way, from a
 * paragraph to an interface style.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { CListRef, listRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import { CReviewInfo } from '../props/review-info'
import { CRunProps, HighlightNone } from '../props/run-props'
import { addDefaultStyles } from './default-styles'
import { importStyle } from './import-style'
import { createStyleFromParagraph, InterfaceStyle } from './interface-style'
import { styleFields } from './style-changes'
import { CStyleCollection, type StyledParagraph } from './style-collection'
import { StyleType } from './style-props'

let styles: CStyleCollection
beforeEach(() => {
  styles = new CStyleCollection()
  addDefaultStyles(styles)
})

const idOf = (name: string) => styles.findIdByName(name)
const nameOf = (id: string | undefined) => styles.get(id)?.props.Name
const importFields = (fields: Partial<InterfaceStyle>, followLink = true) =>
  importStyle(styles, new InterfaceStyle(fields), { followLink })
const bold = new CRunProps({ Bold: true })
const italic = new CRunProps({ Italic: true })
/**
 * The name counts only when the main style is new. An update writes to the style that is already
 * linked and leaves its name alone.
 */
const linked = () => new InterfaceStyle({ name: 'ignored', type: StyleType.Character, TextPr: italic })

describe('a new style', () => {
  test('is added with its linked style', () => {
    const style = importFields({ name: 'Quote', basedOn: 'Normal', next: 'heading 1', TextPr: bold, link: linked() })
    expect(style.props).toMatchObject({ Custom: true, QFormat: true, BasedOn: idOf('Normal'), Next: idOf('heading 1') })
    const link = styles.get(style.props.Link)
    expect(link?.props).toMatchObject({ Name: 'ignored', Type: StyleType.Character, Link: style.id, Custom: true })
    expect(link?.props.QFormat).toBeUndefined()
  })

  test('is added without its linked style on request, and gives a name to a linked style without one', () => {
    expect(importFields({ name: 'A', link: linked() }, false).props.Link).toBeUndefined()
    // An empty link name falls back to the name of the main style plus "Char".
    expect(
      nameOf(importFields({ name: 'B', link: new InterfaceStyle({ type: StyleType.Character }) }).props.Link),
    ).toBe('B Char')
  })
})

describe('an existing style', () => {
  test('is replaced together with its linked style, even if that has a different name', () => {
    // An update skips a next style that is the style itself, so "Normal" stays. The text
    // formatting is replaced, not merged: the built-in size of 20 is gone afterwards.
    importFields({ name: 'heading 1', basedOn: 'caption', next: 'heading 1', TextPr: bold, link: linked() })
    const { props } = styles.get(idOf('heading 1'))!
    expect([nameOf(props.BasedOn), nameOf(props.Next), props.TextPr.toObject()]).toEqual([
      'caption',
      'Normal',
      { Bold: true },
    ])
    expect(styles.get(idOf('Heading 1 Char'))?.props.TextPr.toObject()).toEqual({ Italic: true })
    expect(idOf('ignored')).toBeUndefined()
  })

  test.each([
    ['would be based on itself', 'caption'],
    ['would be based on a style that is based on it', 'derived'],
  ])('keeps its base style and adds the new formatting when it %s', (_, basedOn) => {
    // In the second case the chain of "derived" is "derived", "caption", "Normal". It contains the
    // style being updated, so using it as the base would close a loop.
    importFields({ name: 'derived', basedOn: 'caption' })
    const { props } = importFields({ name: 'caption', basedOn, TextPr: italic })
    expect(nameOf(props.BasedOn)).toBe('Normal')
    // Bold comes from the built-in caption, italic from the import. The built-in size of 9
    // survives the merge too, hence the partial match.
    expect(props.TextPr.toObject()).toMatchObject({ Bold: true, Italic: true })
  })

  test('has no base style if it is the default style', () => {
    // The built-in "Normal" has no text formatting, so bold is set first to show that the import
    // merges into it.
    styleFields.TextPr.set(styles.get(idOf('Normal'))!, bold)
    // "Normal" has no linked style to update, so the given link is dropped even though links are
    // followed.
    const { props } = importFields({ name: 'Normal', basedOn: 'heading 1', TextPr: italic, link: linked() })
    expect([props.BasedOn, props.Link]).toEqual([undefined, undefined])
    expect(props.TextPr.toObject()).toEqual({ Bold: true, Italic: true })
  })

  test('removes the list from paragraphs that name the same list as the style', () => {
    const calls: string[] = []
    const paragraph = (name: string, NumPr: CListRef): StyledParagraph => ({
      pr: new CParagraphProps({ NumPr }),
      setNumPr: () => calls.push(`${name} leaves its list`),
      onContentChanged() {},
    })
    // Both paragraphs name list "5", but the reference of b differs in its second value. It isn't
    // equal to the style's, so b keeps it.
    styles.findParagraphs = ids =>
      ids.has(idOf('caption')) ? [paragraph('a', listRef('5', 1)), paragraph('b', listRef('5', 2))] : []
    importFields({ name: 'caption', ParaPr: new CParagraphProps({ NumPr: listRef('5', 1) }) })
    expect(calls).toEqual(['a leaves its list'])
  })
})

test('creates a style from a paragraph and the text at the cursor', () => {
  const info = new CReviewInfo()
  const before = new CParagraphProps()
  const pr = new CParagraphProps({ PStyle: idOf('heading 1'), KeepNext: true, PrChange: { before, info } })
  const run = bold.copy().merge(new CRunProps({ Highlight: HighlightNone, RStyle: idOf('Hyperlink') }))
  const style = createStyleFromParagraph(styles, { pr, getSourceRunProps: () => run })
  expect(style).toMatchObject({ type: StyleType.Paragraph, basedOn: 'heading 1', next: 'Normal' })
  // "Hyperlink" has no next style, so neither does the link. The two interface styles point at
  // each other.
  expect(style.link).toMatchObject({ type: StyleType.Character, basedOn: 'Hyperlink', next: undefined, link: style })
  expect([style.ParaPr.toObject(), style.TextPr.toObject()]).toEqual([{ KeepNext: true }, { Bold: true }])

  const plain = createStyleFromParagraph(styles, { pr: new CParagraphProps(), getSourceRunProps: () => run })
  expect(plain.basedOn).toBe('Normal')
})
