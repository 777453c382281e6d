/*
 * Builds text documents from short descriptions of their parts. `newDocument` creates a document,
 * sets its default formats and core properties, and hands a `TextBuilder` to a callback. The
 * builder's methods collect paragraphs and tables in a list in the order of the calls, and
 * `finish` replaces the content of the document with that list. Other methods return something for
 * the caller to use: the id of a list, a header or footer, or items for the content of a
 * paragraph. The helpers at the end are shared by the body, table cells, footnotes, headers and
 * footers.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { CDocCoreFields } from '../../../engine/common/drawing/format/document-properties'
import type { CBlockContainer } from '../../../engine/word/blocks/block-container'
import { Document } from '../../../engine/word/document/document'
import { createListDefinition } from '../../../engine/word/document/list-presets'
import { CHeaderFooterPart } from '../../../engine/word/sections/header-footer-part'
import { CNoteContent, NoteOwner } from '../../../engine/word/sections/notes/note-content'
import { CSectionProps } from '../../../engine/word/sections/section-props'
import { CSectionSettings } from '../../../engine/word/sections/section-settings'
import { Table } from '../../../engine/word/tables/table'
import type { BlockElement } from '../../../engine/word/text/block-element'
import { createFieldRuns } from '../../../engine/word/text/fields/field-char'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import type { ParagraphItem } from '../../../engine/word/text/item-contract'
import { CParagraphCommentMark } from '../../../engine/word/text/marks/comment-mark'
import { DocComment, DocCommentData } from '../../../engine/word/text/marks/doc-comment'
import { CListInstance, CListInstanceProps } from '../../../engine/word/text/numbering/list-instance'
import { correctContent } from '../../../engine/word/text/paragraph/content-correction'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { CTableCellProps } from '../../../engine/word/text/props/cell-props'
import { CDocColor } from '../../../engine/word/text/props/doc-color'
import { CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { CParagraphProps, Jc } from '../../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CTableRowProps } from '../../../engine/word/text/props/row-props'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { CShading, millimetres, ShdClear } from '../../../engine/word/text/props/shading-border-measure'
import { CompatibilityMode } from '../../../engine/word/text/props/text-constants'
import { CTabStop, TabKind } from '../../../engine/word/text/props/tab-stops'
import { CTableProps } from '../../../engine/word/text/props/table-props'
import { CFootnoteReference, CFootnoteRefMark } from '../../../engine/word/text/run/note-references'
import { CRunTab } from '../../../engine/word/text/run/simple-elements'
import { CTextRun } from '../../../engine/word/text/run/text-run'
import type { CRunElement } from '../../../engine/word/text/run/run-element'

/**
 * Months count from 0 here, so the first 4 means May. The time is fixed, so that documents do not
 * depend on the clock.
 */
export const writtenAt = Date.UTC(2026, 4, 4, 9)

type Format = ConstructorParameters<typeof CParagraphProps>[0]
type Look = ConstructorParameters<typeof CRunProps>[0]
/** Text, or a list of texts and other items of a paragraph. */
export type Content = string | readonly (string | ParagraphItem)[]

/** Builds a new document from paragraphs, tables and other elements. */
export class TextBuilder {
  readonly document: Document
  /**
   * Elements wait here and are not in the document before `finish`. `endSection` also relies on
   * the last of them.
   */
  private readonly elements: BlockElement[] = []

  constructor(document: Document) {
    this.document = document
  }

  /**
   * Formats refer to styles by id, and this finds the id for a name. It is undefined if the
   * document has no such style.
   */
  style(name: string): string | undefined {
    return this.document.styles.findIdByName(name)
  }

  /**
   * Registers a new definition and a list that refers to it, and returns the id of the list for
   * use in paragraph formats. Each call makes a separate list, so keep the id for all paragraphs
   * that should be counted together.
   */
  list(preset: string): string {
    const definition = createListDefinition(preset)
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    for (const item of [definition, list]) this.document.numbering.add(item)
    return list.id
  }

  paragraph(content: Content, format: Format = {}, look: Look = {}): CParagraph {
    const paragraph = createParagraph(this.document, content, format, look)
    this.elements.push(paragraph)
    return paragraph
  }

  heading(text: string, level = 1): CParagraph {
    return this.paragraph(text, { PStyle: this.style(`heading ${level}`) })
  }

  /** Adds a table whose first row is a header. `widths` has the widths of the columns, in mm. */
  table(widths: readonly number[], rows: readonly (readonly string[])[]): Table {
    const table = new Table(this.document, { rows: rows.length, columns: widths.length, grid: widths })
    table.styleId = this.style('Table Grid')
    // The table is as wide as its columns together. The sum has no initial value, so `widths` must
    // not be empty.
    table.pr = new CTableProps({ TableW: millimetres(widths.reduce((sum, width) => sum + width)) }).share()
    rows.forEach((texts, r) => {
      // The first row is repeated on later pages, and it may not be split between two pages.
      if (r === 0) table.rows[r]!.pr = new CTableRowProps({ TableHeader: true, CantSplit: true }).share()
      texts.forEach((text, c) => {
        // Rows may be shorter than `widths`, but not longer, because there would be no cell for
        // the text.
        const cell = table.rows[r]!.cells[c]!
        const Shd =
          r === 0 ? new CShading({ Value: ShdClear, Fill: new CDocColor({ r: 221, g: 230, b: 242 }) }) : undefined
        cell.pr = new CTableCellProps({ TableCellW: millimetres(widths[c]!), Shd }).share()
        // Only digits, points and commas count as a number: "1,200.50" goes to the right, but
        // "-5", "12 %" and an empty text stay on the left.
        const isNumber = /^[\d.,]+$/.test(text)
        fill(cell.content, [
          createParagraph(cell.content, text, { Jc: isNumber ? Jc.Right : Jc.Left }, { Bold: r === 0 || undefined }),
        ])
      })
    })
    this.elements.push(table)
    return table
  }

  part(
    kind: 'header' | 'footer',
    content: Content,
    format: Format = {},
    look: Look = { FontSize: 9 },
  ): CHeaderFooterPart {
    // The part is only returned. The caller has to put it into the settings of a section.
    const part = new CHeaderFooterPart(this.document.headersFooters, kind)
    // The format comes after the default style, so a caller can replace that style with its own.
    fill(part.content, [createParagraph(part.content, content, { PStyle: this.style(kind), ...format }, look)])
    return part
  }

  /** Adds a table of contents with the headings and their page numbers. */
  contents(entries: readonly (readonly [heading: string, page: number])[]): void {
    // A field consists of four runs, and its result stands between the separator and the end.
    const [begin, instruction, separator, end] = createFieldRuns('TOC \\o "1-3"')
    const format = { PStyle: this.style('toc 1'), Tabs: [rightTab], ...after(0) }
    entries.forEach(([heading, page], i) => {
      // The field stretches over all entries: it begins in the first paragraph and ends in the
      // last. With three entries, the second has no field runs. A single entry has all of them,
      // and an empty list adds nothing.
      const before = i === 0 ? [begin!, instruction!, separator!] : []
      const behind = i === entries.length - 1 ? [end!] : []
      // The page numbers are plain text from the caller and are not computed here. The tab moves
      // them to the right edge.
      this.paragraph([...before, heading, runOf([new CRunTab()]), String(page), ...behind], format)
    })
  }

  /**
   * Creates the note and returns the run that refers to it, which the caller places in a
   * paragraph. The reference in the text and the mark at the start of the note hold the same note
   * object, which ties them together.
   */
  footnote(text: string): ParagraphItem {
    const note = new CNoteContent(new NoteOwner(this.document, objectRegistry.newId()))
    const RStyle = this.style('footnote reference')
    const mark = runOf([new CFootnoteRefMark(note)], { RStyle })
    fill(note, [createParagraph(note, [mark, ` ${text}`], { PStyle: this.style('footnote text') })])
    return runOf([new CFootnoteReference(note)], { RStyle })
  }

  /** Adds a comment and returns the text to which it belongs. */
  commented(text: string, comment: ConstructorParameters<typeof DocCommentData>[0]): readonly ParagraphItem[] {
    // The given data come last, so they can replace the quoted text. Both marks around the text
    // carry the id of this comment, and have to stay in this order.
    const { id: commentId } = this.addComment(new DocCommentData({ QuoteText: text, ...comment }))
    return [
      new CParagraphCommentMark({ commentId, isStart: true }),
      createTextRun(text),
      new CParagraphCommentMark({ commentId, isStart: false }),
    ]
  }

  private addComment(data: DocCommentData): DocComment {
    const comment = new DocComment(data)
    this.document.comments.add(comment)
    return comment
  }

  /**
   * Ends a section at the element that was added last, so call it directly after the last
   * paragraph of the section. If that element cannot hold section properties, or nothing was added
   * yet, the section is only returned.
   */
  endSection(settings: CSectionSettings): CSectionProps {
    const section = new CSectionProps(this.document)
    section.settings = settings.share()
    const last = this.elements.at(-1)
    if (last && 'sectPr' in last) last.sectPr = section
    return section
  }

  finish(): Document {
    // This replaces everything in the document, including what it was created with. `newDocument`
    // calls it after the callback, so callers need not.
    fill(this.document, this.elements)
    return this.document
  }
}

export function runOf(elements: readonly CRunElement[], look: Look = {}): CTextRun {
  const run = new CTextRun()
  run.pr = new CRunProps(look).share()
  run.fill(elements)
  return run
}

/**
 * Creates a paragraph for a container without inserting it. Texts become runs with `look`, while
 * other items keep their own formats. The paragraph mark gets `look` too, so an empty paragraph
 * has the right size.
 */
export function createParagraph(
  container: CBlockContainer,
  content: Content,
  format: Format,
  look: Look = {},
): CParagraph {
  const paragraph = container.createParagraph()
  const props = new CRunProps(look).share()
  paragraph.pr = new CParagraphProps(format).share()
  paragraph.markPr = props
  const parts = typeof content === 'string' ? [content] : content
  paragraph.fill(parts.map(part => (typeof part === 'string' ? createTextRun(part, props) : part)))
  // Has to come after filling, since it works on the items that are in the paragraph by then.
  correctContent(paragraph)
  return paragraph
}

/**
 * Replaces the whole content. New containers can already have a paragraph, which would otherwise
 * remain as an empty line.
 */
function fill(container: CBlockContainer, elements: readonly BlockElement[]): void {
  container.takeOut(0, container.content.length)
  container.putIn(0, elements)
}

export const rightTab = new CTabStop({ Pos: 165, Value: TabKind.Right })
/**
 * Made to be spread into a format, as in `...after(0)`. It replaces any spacing that stands before
 * it in the same object.
 */
export const after = (mm: number): Format => ({ Spacing: new CParagraphSpacing({ After: mm }) })

/**
 * Creates a complete document. The defaults are set before `write` runs, so that the builder works
 * with the final styles.
 */
export function newDocument(title: string, write: (builder: TextBuilder) => void): Document {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const document = new Document()
      // The defaults are changed in a copy, which is then put back as a whole. `onChange` must
      // follow, so that the styles learn of the new defaults.
      const defaults = document.styles.props.copy()
      defaults.TextPr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 11, FontSizeCS: 11 })
      defaults.ParaPr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 2.5, Line: 1.15 }) })
      defaults.TablePr = new CTableProps().setDefaults(CompatibilityMode.Newest)
      document.styles.props = defaults.share()
      document.styles.onChange()
      document.coreProps.props = new CDocCoreFields({ title, creator: 'Ann Miller', created: writtenAt }).share()
      const builder = new TextBuilder(document)
      write(builder)
      return builder.finish()
    }),
  )
}
