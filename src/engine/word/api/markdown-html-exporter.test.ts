/*
 * Checks how documents are written as Markdown and HTML, from single markers up to nested lists
 * and tables. The tests build a document from a short text, format it with `looking` or directly,
 * and compare the whole output. In these texts "¶" separates paragraphs, "/" separates runs and
 * "|" doesn't appear in the output. The shared exporter keeps tags, and one check uses the default
 * options instead.
 */
import { expect, test } from 'vitest'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { addElements } from '../blocks/container-content'
import { paragraphsOf } from '../blocks/container-selection'
import { textDocument } from '../document/document.test-model'
import type { Document } from '../document/document'
import { createListDefinition } from '../document/list-presets'
import { Table } from '../tables/table'
import { CListInstance, CListInstanceProps } from '../text/numbering/list-instance'
import { setNumPr } from '../text/paragraph/paragraph-setters'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import { CWordStyleProps, StyleType } from '../text/styles/style-props'
import { WordStyle } from '../text/styles/word-style'
import { CRunProps, VertAlign } from '../text/props/run-props'
import { allFonts } from '../text/props/run-fonts'
import { addText } from '../text/run/run-content'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CMarkdownHtmlExporter } from './markdown-html-exporter'
import { wrapWithMarker } from './markdown-text'

const exporter = new CMarkdownHtmlExporter({ keepTags: true })

/**
 * Returns the style with this name, or a new paragraph style if the document has none. It is added
 * to the document's styles, so that a paragraph can refer to it by its id.
 */
function styleNamed({ styles }: Document, Name: string): WordStyle {
  const known = styles.get(styles.findIdByName(Name))
  const style = known ?? new WordStyle(new CWordStyleProps({ Name, Type: StyleType.Paragraph }))
  styles.add(style)
  return style
}

/**
 * Formats a document and returns it. `looks` contains, by paragraph index, the name of a style or the formatting of the
 * first run.
 */
function looking(document: Document, looks: Readonly<Record<number, string | Readonly<CRunProps>>>): Document {
  runWithoutHistory(() => {
    for (const [index, look] of Object.entries(looks)) {
      const paragraph = paragraphsOf(document)[Number(index)]!
      // A style applies to the whole paragraph, but formatting goes to its first run alone. In
      // "one/ two" just "one" becomes bold.
      if (typeof look === 'string') setParagraphStyle(paragraph, styleNamed(document, look).id)
      else runsOf(paragraph).next().value!.pr = look
    }
  })
  return document
}

/**
 * A fixed-width font is what makes the exporter treat a paragraph as code.
 */
const code = new CRunProps({ RFonts: allFonts('Courier New') }).share()

// Markdown doesn't recognise "**" as an opening marker before white space or as a closing one
// after it, so the spaces have to move outside. With "open" or "close" only that marker is
// written, for a text that continues in another run. A text of nothing but white space gets no
// markers.
test('white space at the edges of a text stays outside of its markers', () => {
  expect(wrapWithMarker('  word  ', '**')).toBe('  **word**  ')
  expect(wrapWithMarker('word ', '**', 'open')).toBe('**word ')
  expect(wrapWithMarker('word ', '**', 'close')).toBe('word** ')
  expect(wrapWithMarker('  ', '**')).toBe('  ')
})

// Neighbouring code paragraphs share one block, with a line break between them. Backticks inside
// the block stay as they are, while "<" in normal text is escaped, as "\\<" in Markdown and "&lt;"
// in HTML.
test('the style and font of a paragraph decide how it is written in Markdown and HTML', () => {
  const document = looking(textDocument('Title|¶said¶let a¶`b`¶x < 1'), {
    0: 'heading 2',
    1: 'Quote',
    2: code,
    3: code,
  })
  expect(exporter.toMarkdown(document)).toBe('## Title\n\n> said\n\n```\nlet a\n`b`\n```\n\nx \\< 1')
  const html = '<h2>Title</h2><blockquote>said</blockquote><pre>let a\n`b`</pre><p>x &lt; 1</p>'
  expect(exporter.toHtml(document)).toBe(html)
  expect(new CMarkdownHtmlExporter().toHtml(document)).not.toMatch(/<|&lt;1/)
})

// In the first paragraph the closing "**" would stand between a quotation mark and a letter, where
// Markdown doesn't accept it as a closing marker, so a tag is used. After "one" comes a space, and
// the marker works. Markdown has no marker of its own for raised text, which is why it gets a tag
// too.
test('runs with the same formatting share their markers, and tags replace markers that would not be recognised', () => {
  const bold = new CRunProps({ Bold: true }).share()
  const raised = new CRunProps({ VertAlign: VertAlign.SuperScript }).share()
  const document = looking(textDocument('"a"/b|¶one/ two¶2/nd'), { 0: bold, 1: bold, 2: raised })
  expect(exporter.toMarkdown(document)).toBe('<strong>"a"</strong>b\n\n**one** two\n\n<sup>2</sup>nd')
})

test('lists are nested, and the first row of a table is written as its header', () => {
  const document = textDocument('a|¶b¶c¶d')
  runWithoutHistory(() => {
    const definition = createListDefinition('1.')
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    document.numbering.add(definition)
    document.numbering.add(list)
    const [first, second, third] = paragraphsOf(document)
    // The second paragraph is one level deeper. Its numbering starts at 1, and the outer list then
    // goes on with 2.
    setNumPr(first!, list.id)
    setNumPr(second!, list.id, 1)
    setNumPr(third!, list.id)
    const table = new Table(document, { rows: 2, columns: 2, grid: [10, 10] })
    const [cell] = paragraphsOf(table.rows[0]!.cells[1]!.content)
    addText(runsOf(cell!).next().value!, 'x|y')
    // Index 3 puts the table between "c" and "d", which also ends the list. The "|" in its cell is
    // escaped in Markdown, where it would otherwise start another column, but not in HTML.
    addElements(document, 3, [table])
  })
  expect(exporter.toMarkdown(document)).toBe('1. a\n   1. b\n2. c\n\n|  | x\\|y |\n| --- | --- |\n|  |  |\n\nd')
  expect(exporter.toHtml(document)).toBe(
    '<ol><li>a<ol><li>b</li></ol></li><li>c</li></ol><table><tr><td></td><td>x|y</td></tr><tr><td></td><td></td></tr></table><p>d</p>',
  )
})
