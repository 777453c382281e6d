/*
 * Tests how text is read from JSON and written to it, mostly with real documents. The tests
 * describe text as plain objects, turn it into JSON and read it for a document. They then check
 * the paragraphs as well as the styles, lists, comments and notes that reading has added to the
 * document. The paragraphs themselves aren't part of the document until a test puts them in, which
 * matters for list numbers and bookmarks.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Document } from '../../../word/document/document'
import { documentHistory, textDocument } from '../../../word/document/document.test-model'
import { CEquation } from '../../../word/math/equation'
import { CNoteContent } from '../../../word/sections/notes/note-content'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CFootnoteReference } from '../../../word/text/run/note-references'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { CListDefinition } from '../../../word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../../word/text/numbering/list-instance'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { elementsOf, runsOf } from '../../../word/text/paragraph/paragraph-content'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { listRef } from '../../../word/text/props/list-ref'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CWordStyleProps, StyleType } from '../../../word/text/styles/style-props'
import { WordStyle } from '../../../word/text/styles/word-style'
import { resetEngine } from '../../base/reset-engine'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { readJson } from '../read-json'
import { writeJson } from '../write-json'
import { readNote, writeBlock, writeInline, writeNote } from './content'

// Each test starts with a fresh engine, so that nothing from earlier tests, such as ids, has an
// influence.
beforeEach(resetEngine)

/**
 * Reads JSON for a document and returns only the paragraphs. Rejected JSON gives an empty list, so
 * a test that expects a paragraph fails at its first use.
 */
function readParagraphs(document: Document, plain: unknown): readonly CParagraph[] {
  const read = readJson(new CJsonReader({ document }), JSON.stringify(plain))
  return Array.isArray(read) ? read.filter(item => item instanceof CParagraph) : []
}

const run = (...content: readonly unknown[]) => ({ type: 'run', content })
const paragraph = (pPr: object, ...content: readonly unknown[]) => ({ type: 'paragraph', pPr, content })

// The first two aren't valid JSON. The others are valid, but don't describe anything that can be
// read. Both cases give undefined instead of an error.
test.each(['', '{', '7', 'null', '[]', '{"type":"unknown"}', '{}'])('the JSON text %j is rejected', text => {
  expect(readJson(new CJsonReader(), text)).toBeUndefined()
})

test('reads a paragraph that a script has created', () => {
  const written = { type: 'run', rPr: { b: true, sz: 40 }, content: ['Hello', { type: 'tab' }] }
  const [read] = readParagraphs(new Document(), paragraph({ ind: { left: 1440 } }, written))
  expect(getText(read!)).toContain('Hello')
  // JSON has twips and half points, the document millimetres and points: 1440 twips are an inch or
  // 25.4 mm, and a size of 40 is 20 points.
  expect(read!.pr.Ind.Left).toBe(25.4)
  const [first] = runsOf(read!)
  expect([first?.pr.Bold, first?.pr.FontSize]).toEqual([true, 20])
})

describe('references of a text', () => {
  test('adds styles when a text first refers to them, unless there is one of the same name and formatting', () => {
    const document = textDocument()
    const quote = new WordStyle(new CWordStyleProps({ Name: 'Quotation', Type: StyleType.Paragraph }))
    document.styles.add(quote)
    const count = document.styles.items.length
    // Style `a` matches the existing one. `d` has the same name but another size, so it becomes
    // "Quotation 1". That name is then taken when `e` asks for it, so `e` becomes "Quotation 1 1".
    // `c` is only the next style of `b` and isn't used by a paragraph.
    const styles = {
      a: { name: 'Quotation', styleType: 'paragraph' },
      b: { name: 'Remark', styleType: 'paragraph', basedOn: 'a', next: 'c', rPr: { i: true } },
      c: { name: 'Never used', styleType: 'paragraph' },
      d: { name: 'Quotation', styleType: 'paragraph', rPr: { sz: 154 } },
      e: { name: 'Quotation 1', styleType: 'paragraph', rPr: { b: true } },
    }
    const content = ['a', 'b', 'd', 'e'].map(pStyle => paragraph({ pStyle }, run('x')))
    // Reading runs as an action in the history, so that the added styles can be undone below.
    const read = () => {
      let paragraphs: readonly CParagraph[] = []
      documentHistory.runAction(0, () => {
        paragraphs = readParagraphs(document, { type: 'document', content, styles })
      })
      return paragraphs.map(({ pr }) => document.styles.get(pr.PStyle)?.props)
    }
    const props = read()
    expect(props.map(found => found?.Name)).toEqual(['Quotation', 'Remark', 'Quotation 1', 'Quotation 1 1'])
    // The reference to `a` now leads to the style that was already there. The reference to `c` is
    // removed, because that style was never added.
    expect(props[1]).toMatchObject({ BasedOn: quote.id, Next: undefined })
    expect(props[2]?.TextPr.FontSize).toBe(77)
    // The second time, all of them are there.
    expect(read()).toEqual(props)
    // Only "Remark", "Quotation 1" and "Quotation 1 1" are new, although the text was read twice.
    // A single undo removes all three.
    expect(document.styles.items).toHaveLength(count + 3)
    documentHistory.undo()
    expect(document.styles.items).toHaveLength(count)
  })

  test('adds a list with its first paragraph, and only once', () => {
    const document = textDocument()
    // Both lists use the same definition, but the paragraphs refer only to `one`. The 0 in
    // `lvlText` is the place for the number of the first level.
    const numbering = {
      abstractNum: { l: { lvl: [{ numFmt: { val: 'decimal' }, lvlText: ['(', 0, ')'], start: 3 }] } },
      num: { one: { abstractNumId: 'l' }, two: { abstractNumId: 'l' } },
    }
    const inList = paragraph({ numPr: { numId: 'one', ilvl: 0 } }, run('x'))
    const [first, second] = readParagraphs(document, { type: 'document', content: [inList, inList], numbering })
    // One definition and one list. The list `two` isn't added, because nothing refers to it.
    expect(document.numbering.items).toHaveLength(2)
    // The numbers depend on the place in the document, so the paragraphs have to be put in first.
    // They start with 3, and the 4 shows that both paragraphs are in the same list.
    document.putIn(0, [first!, second!])
    expect(getText(first!)).toContain('(3)')
    expect(getText(second!)).toContain('(4)')
  })

  // The style refers to the list, a level of the list refers back to the style, and the two styles
  // are linked to each other. Whichever is reached first must not be added twice or lose its
  // references.
  test.each(['style', 'list'])('a style and its list still refer to each other if the %s is read first', first => {
    const document = textDocument()
    const numPr = { numId: 'n', ilvl: 0 }
    const clause = { name: 'Clause', styleType: 'paragraph', pPr: { numPr }, link: 'd' }
    const letters = { name: 'Clause letters', styleType: 'character', link: 'c' }
    const abstractNum = { l: { lvl: [{ numFmt: { val: 'decimal' }, lvlText: [0, '.'], pStyle: 'c' }] } }
    const numbering = { abstractNum, num: { n: { abstractNumId: 'l' } } }
    const content = [paragraph({ pStyle: 'c' }, run('x')), paragraph({ numPr }, run('y'))]
    // The paragraph that refers to the list directly then comes before the one with the style.
    if (first === 'list') content.reverse()
    readParagraphs(document, { type: 'document', content, styles: { c: clause, d: letters }, numbering })
    const [style, linked] = ['Clause', 'Clause letters'].map(name => document.styles.findIdByName(name))
    const lists = document.numbering.items.filter(item => item instanceof CListInstance)
    // This also checks that there is exactly one list, and that its level refers to the new id of
    // the style instead of `c`.
    expect(lists.map(({ definition }) => definition?.getLevel(0).PStyle)).toEqual([style])
    expect(document.styles.get(style)?.props).toMatchObject({
      Link: linked,
      ParaPr: { NumPr: { NumId: lists[0]?.id } },
    })
  })

  test('a paragraph keeps its style in another document, where the ids mean other styles and lists', () => {
    const open = (names: readonly string[]) => {
      // Without this, the ids would continue from the previous document. The test needs documents
      // in which equal ids mean different things.
      resetEngine()
      const document = textDocument()
      for (const Name of names)
        document.styles.add(new WordStyle(new CWordStyleProps({ Name, Type: StyleType.Paragraph })))
      const definition = new CListDefinition()
      const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
      for (const item of [definition, list]) document.numbering.add(item)
      return { document, list }
    }
    // The other document below gets the same names in reverse order, so that the id of "Remark"
    // belongs to "Quotation" there.
    const { document, list } = open(['Remark', 'Quotation'])
    const [first] = document.paragraphs
    const PStyle = document.styles.findIdByName('Remark')
    first!.pr = new CParagraphProps({ PStyle, NumPr: listRef(list.id, 0) }).share()
    const text = writeJson(writer => writeBlock(writer, first!))
    const read = (into: Document) => {
      const [found] = readJson(new CJsonReader({ document: into }), text) as readonly CParagraph[]
      const { PStyle: id, NumPr } = found!.pr
      // Returns the name of the style that was found, and whether the paragraph has explicitly no
      // list.
      return [into.styles.get(id)?.props.Name, NumPr?.isNone]
    }
    expect(read(document)).toEqual(['Remark', false])
    const other = open(['Quotation', 'Remark'])
    // Makes sure that the ids really collide. Otherwise, the next check would prove nothing.
    expect([other.document.styles.get(PStyle)?.props.Name, other.list.id]).toEqual(['Quotation', list.id])
    // The style is found by its name. The list has the same id but is a different one, so the
    // paragraph ends up without a list.
    expect(read(other.document)).toEqual(['Remark', true])
    // If no style has the name, the paragraph gets none, not the one that happens to have the same
    // id.
    expect(read(open(['Quotation']).document)).toEqual([undefined, true])
  })

  test('comments get new ids, and are removed if one end is missing', () => {
    const document = textDocument()
    const comment = { text: 'Really?', author: 'Ada' }
    // Comment 7 has both ends. Comment 8 has only a start, and the bookmark only an end.
    const content = [
      { type: 'commentRangeStart', id: '7', comment },
      run('x'),
      { type: 'commentRangeEnd', id: '7' },
      { type: 'commentRangeStart', id: '8', comment },
      { type: 'bookmarkEnd', id: '1', name: 'b' },
      run('y'),
    ]
    const [read] = readParagraphs(document, paragraph({}, ...content))
    const [keptComment, ...others] = document.comments.items
    // The comment without an end isn't added to the document either, so one comment remains.
    expect([keptComment?.data.Text, keptComment?.data.UserName, others.length]).toEqual(['Really?', 'Ada', 0])
    const marks = read!.content.filter(item => item instanceof CParagraphCommentMark)
    // Both marks have to use the id that the document gave to the comment, not the 7 from JSON.
    expect(marks.map(({ commentId, isStart }) => [commentId, isStart])).toEqual([
      [keptComment?.id, true],
      [keptComment?.id, false],
    ])
  })
})

// The same JSON is read three times. Two paragraphs are read before either is in the document, so
// comparing with the document's bookmarks alone wouldn't show that the ids collide.
test('bookmarks have different ids even before they are part of the document', () => {
  const document = textDocument()
  const [start, end] = ['Start', 'End'].map(side => ({ type: `bookmark${side}`, id: '1', name: 'a' }))
  const read = (): CParagraph => readParagraphs(document, paragraph({}, start, run('x'), end))[0]!
  const waiting = [read(), read()]
  // `splice` also takes the paragraph out of `waiting`, so the next line adds the second one
  // together with a third, which is read while the first is already in the document.
  document.putIn(0, waiting.splice(0, 1))
  document.putIn(1, [...waiting, read()])
  expect(new Set(document.bookmarks.bookmarks.map(({ start: mark }) => mark.bookmarkId)).size).toBe(3)
})

// Each case wraps some content into one more level.
test.each([
  ['links', (content: unknown) => paragraph({}, { type: 'hyperlink', content: [content] })],
  ['controls', (content: unknown) => ({ type: 'blockLvlSdt', content: [content] })],
  ['cells', (content: unknown) => ({ type: 'table', content: [{ content: [{ content: [content] }] }] })],
  ['formulas', (content: unknown) => paragraph({}, { type: 'oMath', content: [{ type: 'f', args: [[content]] }] })],
  ['properties', (content: unknown) => paragraph({ pPrChange: content, other: content }, run('x'))],
])('very deeply nested %s are read without an error', (_, nest) => {
  const inner = JSON.stringify(nest('inside'))
  // The JSON text is split at the placeholder, so that deep nesting can be made by repeating text.
  // For links, the first part ends with the opening bracket of the inner `content`, and the second
  // one closes it. Nesting real objects this deeply could already exceed the stack in
  // `JSON.stringify`.
  const [before = '', after = ''] = inner.split('"inside"')
  for (const depth of [1000, 50_000]) {
    const text = before.repeat(depth) + JSON.stringify(run('x')) + after.repeat(depth)
    // Only the absence of an error is checked. What is read at such a depth doesn't matter here.
    expect(() => readJson(new CJsonReader({ document: new Document() }), text)).not.toThrow()
  }
})

// The declared count is far larger than the two cells. If a cell were created for each column, the
// test would exceed its limit of ten seconds.
test('a matrix has only the cells that its JSON contains, however many columns it declares', () => {
  const columns = { mcs: [{ count: 5_000_000 }] }
  const matrix = { type: 'm', pr: columns, args: [[run('a')], [run('b')]] }
  const [read] = readParagraphs(new Document(), paragraph({}, { type: 'oMath', content: [matrix] }))
  const [equation] = read!.content.filter(item => item instanceof CEquation)
  // Both cells are in one row, because `&` separates columns in this notation.
  expect(equation?.root.toLinearText()).toBe('■(a&b)')
}, 10_000)

test('a note keeps its paragraphs, and each reference gets its own note', () => {
  const document = textDocument()
  const three = [1, 2, 3].map(number => paragraph({}, run(String(number))))
  const notes = [
    { type: 'footnote', id: 'n', content: three },
    { type: 'footnote', id: 'm', content: [] },
  ]
  // Two references use the same note, one uses an empty note and the last one a note that doesn't
  // exist.
  const references = ['n', 'n', 'm', 'gone'].map(footnote => ({ type: 'footnoteRef', footnote }))
  const [read] = readParagraphs(document, { ...paragraph({}, run(...references)), notes })
  const found = elementsOf(read!).filter(element => element instanceof CFootnoteReference)
  const texts = found.map(({ note }) => (note instanceof CNoteContent ? note.content.length : 0))
  // There are three results for four references, because the one without a note is dropped. The
  // empty note gets one paragraph. The two references to `n` have equal but separate notes, so
  // changing one doesn't affect the other.
  expect([texts, found[0]?.note === found[1]?.note]).toEqual([[3, 3, 1], false])
  const plain = writeNote(new CJsonWriter(), found[0]!.note as CNoteContent)
  // Each empty object matches any paragraph, so this checks the number of paragraphs, not their
  // text.
  expect(plain).toMatchObject({ type: 'footnote', content: [{}, {}, {}] })
  const again = readNote(new CJsonReader({ document }), JSON.parse(JSON.stringify(plain)))
  expect(again?.content).toHaveLength(3)
})

test('a link can be read on its own, but the start of a bookmark cannot', () => {
  const document = textDocument()
  const link = { type: 'hyperlink', address: 'https://example.org', content: [run('there')] }
  const item = readJson(new CJsonReader({ document }), JSON.stringify(link))
  // If the item isn't a link, the left side is false and the comparison fails.
  expect(item instanceof CHyperlinkContainer && writeInline(new CJsonWriter(), item)).toMatchObject(link)
  const mark = { type: 'bookmarkStart', id: '1', name: 'a' }
  // A mark has a meaning only together with its other end in a paragraph, so it is rejected on its
  // own.
  expect(readJson(new CJsonReader({ document }), JSON.stringify(mark))).toBeUndefined()
})
