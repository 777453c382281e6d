/** Text documents to open in the editor. They are written when pages are built: see `scripts/build-sample-texts.ts`. */
import { runWithoutHistory } from '../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { CDocCoreFields } from '../../engine/common/drawing/format/document-properties'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { writeDocyFile } from '../../engine/common/binary/word/docy-file-writer'
import type { CBlockContainer } from '../../engine/word/blocks/block-container'
import { Document } from '../../engine/word/document/document'
import { createListDefinition } from '../../engine/word/document/list-presets'
import { CHeaderFooterPart } from '../../engine/word/sections/header-footer-part'
import { CNoteContent, NoteOwner } from '../../engine/word/sections/notes/note-content'
import { CSectionProps } from '../../engine/word/sections/section-props'
import { CPageMargins, CPageSize, CSectionSettings, PageOrientation } from '../../engine/word/sections/section-settings'
import { Table } from '../../engine/word/tables/table'
import type { BlockElement } from '../../engine/word/text/block-element'
import { CHyperlinkContainer } from '../../engine/word/text/containers/hyperlink-container'
import { createFieldRuns } from '../../engine/word/text/fields/field-char'
import { createTextRun } from '../../engine/word/text/fields/field-result'
import type { ParagraphItem } from '../../engine/word/text/item-contract'
import { CParagraphBookmark } from '../../engine/word/text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../../engine/word/text/marks/comment-mark'
import { DocComment, DocCommentData } from '../../engine/word/text/marks/doc-comment'
import { CListInstance, CListInstanceProps } from '../../engine/word/text/numbering/list-instance'
import { correctContent } from '../../engine/word/text/paragraph/content-correction'
import type { CParagraph } from '../../engine/word/text/paragraph/paragraph'
import { CTableCellProps } from '../../engine/word/text/props/cell-props'
import { CDocColor } from '../../engine/word/text/props/doc-color'
import { CParagraphIndent, CParagraphSpacing } from '../../engine/word/text/props/indent-spacing'
import { listRef } from '../../engine/word/text/props/list-ref'
import { CParagraphProps, Jc } from '../../engine/word/text/props/paragraph-props'
import { CReviewInfo, ReviewType } from '../../engine/word/text/props/review-info'
import { allFonts } from '../../engine/word/text/props/run-fonts'
import { CTableRowProps } from '../../engine/word/text/props/row-props'
import { CRunProps } from '../../engine/word/text/props/run-props'
import { CShading, millimetres, ShdClear } from '../../engine/word/text/props/shading-border-measure'
import { CompatibilityMode } from '../../engine/word/text/props/text-constants'
import { CTabStop, TabKind } from '../../engine/word/text/props/tab-stops'
import { CTableProps } from '../../engine/word/text/props/table-props'
import { CFootnoteReference, CFootnoteRefMark } from '../../engine/word/text/run/note-references'
import { CRunTab } from '../../engine/word/text/run/simple-elements'
import { CTextRun } from '../../engine/word/text/run/text-run'
import type { CRunElement } from '../../engine/word/text/run/run-element'
import { createForm } from './sample-form'
import { createFormulary } from './sample-formulary'
import { createInvitation } from './sample-invitation'
import { fillReport } from './sample-report'
import { createYearbook } from './sample-yearbook'

/**
 * Both types are taken from the constructors, so the builder accepts just what the property
 * classes accept.
 */
type Format = ConstructorParameters<typeof CParagraphProps>[0]
type Look = ConstructorParameters<typeof CRunProps>[0]
/** A text, or one with items of its own. */
type Content = string | readonly (string | ParagraphItem)[]

/**
 * Months count from zero in Date.UTC, so 4 is May: this is 4 May 2026, 09:00 UTC, the day that the
 * texts name. A fixed time keeps the documents equal from one build to the next.
 */
const may = Date.UTC(2026, 4, 4, 9)

/** Puts paragraphs, tables and what belongs to them into a new document. */
class TextBuilder {
  readonly document: Document
  /**
   * Paragraphs and tables wait here in the order of the calls and reach the document only in
   * finish(). The last one also matters to endSection(), which hangs the section on it.
   */
  private readonly elements: BlockElement[] = []

  constructor(document: Document) {
    this.document = document
  }

  style(name: string): string | undefined {
    return this.document.styles.findIdByName(name)
  }

  /**
   * Each call makes a definition and an instance of its own, so two lists don't share their
   * numbering. Paragraphs refer to the instance, which refers to the definition, so both have to
   * be in the numbering of the document.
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

  /** The first row is a header. */
  table(widths: readonly number[], rows: readonly (readonly string[])[]): Table {
    const table = new Table(this.document, { rows: rows.length, columns: widths.length, grid: widths })
    table.styleId = this.style('Table Grid')
    // Widths are in millimetres, and the table is as wide as its columns together: 80, 40 and 40
    // give 160. The sum has no start value, so at least one column is required.
    table.pr = new CTableProps({ TableW: millimetres(widths.reduce((sum, width) => sum + width)) }).share()
    rows.forEach((texts, r) => {
      // The header row is repeated on each page that the table reaches, and isn't split between
      // two pages.
      if (r === 0) table.rows[r]!.pr = new CTableRowProps({ TableHeader: true, CantSplit: true }).share()
      texts.forEach((text, c) => {
        const cell = table.rows[r]!.cells[c]!
        const Shd =
          r === 0 ? new CShading({ Value: ShdClear, Fill: new CDocColor({ r: 221, g: 230, b: 242 }) }) : undefined
        cell.pr = new CTableCellProps({ TableCellW: millimetres(widths[c]!), Shd }).share()
        // Only digits, points and commas make a number: "1,200.00" and "24" go to the right,
        // "Hull" and an empty text to the left.
        const isNumber = /^[\d.,]+$/.test(text)
        // The paragraph is created by the content of the cell that will hold it, not by the
        // document. Bold is undefined rather than false below the header, so those rows set
        // nothing of their own.
        fill(cell.content, [
          createParagraph(cell.content, text, { Jc: isNumber ? Jc.Right : Jc.Left }, { Bold: r === 0 || undefined }),
        ])
      })
    })
    this.elements.push(table)
    return table
  }

  /**
   * The part is only returned; the caller assigns it to a header or footer reference of a section.
   * A PStyle in the format wins over the style of the kind, because the format is spread last. The
   * look reaches only the plain strings and the paragraph mark, so ready-made items such as tabs
   * and page numbers must bring their own size.
   */
  part(
    kind: 'header' | 'footer',
    content: Content,
    format: Format = {},
    look: Look = { FontSize: 9 },
  ): CHeaderFooterPart {
    const part = new CHeaderFooterPart(this.document.headersFooters, kind)
    fill(part.content, [createParagraph(part.content, content, { PStyle: this.style(kind), ...format }, look)])
    return part
  }

  /** A table of contents with these headings, each on its page. */
  contents(entries: readonly (readonly [heading: string, page: number])[]): void {
    // One field spans all the entries: the first paragraph opens it and the last one closes it. A
    // single entry gets both ends, and an empty list adds nothing. The entries between the ends
    // are the stored result of the field, with page numbers that the caller gives; nothing here
    // computes them.
    const [begin, instruction, separator, end] = createFieldRuns('TOC \\o "1-3"')
    const format = { PStyle: this.style('toc 1'), Tabs: [rightTab], ...after(0) }
    entries.forEach(([heading, page], i) => {
      const before = i === 0 ? [begin!, instruction!, separator!] : []
      const behind = i === entries.length - 1 ? [end!] : []
      this.paragraph([...before, heading, runOf([new CRunTab()]), String(page), ...behind], format)
    })
  }

  /**
   * The note holds a mark and its text, and the returned run holds the reference. Both point to
   * the same note object, which ties them together. The caller has to put the returned run into a
   * paragraph, or nothing in the text refers to the note.
   */
  footnote(text: string): ParagraphItem {
    const note = new CNoteContent(new NoteOwner(this.document, objectRegistry.newId()))
    const RStyle = this.style('footnote reference')
    const mark = runOf([new CFootnoteRefMark(note)], { RStyle })
    fill(note, [createParagraph(note, [mark, ` ${text}`], { PStyle: this.style('footnote text') })])
    return runOf([new CFootnoteReference(note)], { RStyle })
  }

  /** The text with a comment about it. */
  commented(text: string, comment: ConstructorParameters<typeof DocCommentData>[0]): readonly ParagraphItem[] {
    // The comment is added to the document first, because the marks on both sides of the text need
    // its id. The same id in both marks delimits the range. The quoted text is the marked text
    // unless the given data has a quote of its own.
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
   * Ends a section at the last element added so far, so it must be called right after the content
   * of that section and before anything of the next. That element needs a sectPr property; without
   * one the section is returned but attached to nothing. The final section isn't made here: it is
   * the lastSection of the document.
   */
  endSection(settings: CSectionSettings): CSectionProps {
    const section = new CSectionProps(this.document)
    section.settings = settings.share()
    const last = this.elements.at(-1)
    if (last && 'sectPr' in last) last.sectPr = section
    return section
  }

  /**
   * Replaces the whole body of the document with the collected elements. Elements added to the
   * builder later would not get into the document, so this call comes last.
   */
  finish(): Document {
    fill(this.document, this.elements)
    return this.document
  }
}

/**
 * For runs that hold something other than plain text, such as a tab or a note mark.
 */
function runOf(elements: readonly CRunElement[], look: Look = {}): CTextRun {
  const run = new CTextRun()
  run.pr = new CRunProps(look).share()
  run.fill(elements)
  return run
}

/**
 * A tracked change. The user name also serves as the user id, so changes with the same name belong
 * to the same author.
 */
function changed(text: string, type: ReviewType, userName: string): CTextRun {
  const run = createTextRun(text)
  run.reviewInfo = new CReviewInfo({ Type: type, UserName: userName, UserId: userName, DateTime: may }).share()
  return run
}

function link(text: string, address: string): CHyperlinkContainer {
  return new CHyperlinkContainer({ address }).fill([createTextRun(text, new CRunProps({ Underline: true }).share())])
}

/**
 * Strings become runs that share one property object with the paragraph mark, while ready-made
 * items keep their own look. The correction comes after the filling, since it works on the content
 * that is then in place. The paragraph is returned without being inserted: that is left to the
 * caller.
 */
function createParagraph(container: CBlockContainer, content: Content, format: Format, look: Look = {}): CParagraph {
  const paragraph = container.createParagraph()
  const props = new CRunProps(look).share()
  paragraph.pr = new CParagraphProps(format).share()
  paragraph.markPr = props
  const parts = typeof content === 'string' ? [content] : content
  paragraph.fill(parts.map(part => (typeof part === 'string' ? createTextRun(part, props) : part)))
  correctContent(paragraph)
  return paragraph
}

/**
 * Whatever the container already holds is taken out first, so that afterwards it has these
 * elements and nothing else, with no leftover paragraph before or behind them.
 */
function fill(container: CBlockContainer, elements: readonly BlockElement[]): void {
  container.takeOut(0, container.content.length)
  container.putIn(0, elements)
}

const rightTab = new CTabStop({ Pos: 165, Value: TabKind.Right })
/**
 * A function rather than a constant, so that each header gets a run of its own. The size matches
 * the default look of headers and footers, which doesn't reach ready-made runs.
 */
const tab = (): CTextRun => runOf([new CRunTab()], { FontSize: 9 })
/**
 * Sets the whole Spacing value. Spread into a format, it replaces a Spacing given before it
 * instead of merging with it.
 */
const after = (mm: number): Format => ({ Spacing: new CParagraphSpacing({ After: mm }) })

/**
 * Everything is built inside both wrappers, with loading switched on and the history out of play.
 * The write callback must do its work synchronously: the document is finished as soon as it
 * returns, and a promise would not be awaited.
 */
function newDocument(title: string, write: (builder: TextBuilder) => void): Document {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const document = new Document()
      // The defaults are changed on a copy, which then replaces the old value. The styles are
      // notified only once the new value is in place, and before the callback adds any content.
      const defaults = document.styles.props.copy()
      defaults.TextPr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 11, FontSizeCS: 11 })
      defaults.ParaPr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 2.5, Line: 1.15 }) })
      defaults.TablePr = new CTableProps().setDefaults(CompatibilityMode.Newest)
      document.styles.props = defaults.share()
      document.styles.onChange()
      document.coreProps.props = new CDocCoreFields({ title, creator: 'Ann Miller', created: may }).share()
      const builder = new TextBuilder(document)
      write(builder)
      return builder.finish()
    }),
  )
}

export function createLetter(): Document {
  return newDocument('Letter', builder => {
    const { document } = builder
    const brand = {
      RFonts: allFonts('Arial'),
      FontSize: 16,
      Bold: true,
      Color: new CDocColor({ r: 31, g: 78, b: 121 }),
    }
    // The letter has a header and a footer for its first page only. They take effect because
    // titlePg gives the first page its own.
    document.lastSection.settings = new CSectionSettings({ titlePg: true }).share()
    document.lastSection.headerReference.first = builder.part('header', 'Harbour Boats', { Jc: Jc.Right }, brand)
    const address = ['Harbour Boats · 7 Quay Street · ', link('harbour.example', 'https://harbour.example')]
    document.lastSection.footerReference.first = builder.part('footer', address, { Jc: Jc.Center })
    // The lines of the address are separate paragraphs, so the default space after a paragraph is
    // set to zero to keep them together.
    for (const line of ['Ms Joan Reed', '12 Hill Road', 'Old Town']) builder.paragraph(line, after(0))
    builder.paragraph('4 May 2026', { Jc: Jc.Right, Spacing: new CParagraphSpacing({ Before: 8, After: 8 }) })
    builder.paragraph('Your boat is ready', after(5), { Bold: true })
    builder.paragraph('Dear Ms Reed,')
    builder.paragraph(
      'thank you for your patience. The hull has two new coats of paint, and the engine starts at once.',
    )
    const list = builder.list('•')
    builder.paragraph('Please bring with you:')
    for (const item of ['the papers of the boat', 'the key of your berth', 'a warm jacket, since we go out together']) {
      // Contextual spacing drops the space between neighbours of the same style, so the items
      // stand close while the list keeps its distance from the text after it.
      builder.paragraph(item, { NumPr: listRef(list, 0), ContextualSpacing: true })
    }
    builder.paragraph('We are here every day from eight to six, and on Sundays when the weather is good.')
    builder.paragraph('Kind regards,', { Spacing: new CParagraphSpacing({ Before: 5, After: 12 }) })
    builder.paragraph('Ann Miller')
  })
}

/** Two sections, headers, lists, tables, notes, comments, and changes of two authors. */
export function createContract(): Document {
  return newDocument('Contract', builder => {
    const { document } = builder
    const clauses = builder.list('1.1.')
    // All clauses use one list, so the numbering runs through the whole contract. Level 0 is a
    // bold heading that stays on the page of the clause after it; level 1 is plain text counted
    // below the latest heading.
    const clause = (level: number, content: Content): CParagraph => {
      const isHeading = level === 0
      const format = { NumPr: listRef(clauses, level), ExtraParaValue: isHeading ? 0 : undefined, KeepNext: isHeading }
      return builder.paragraph(content, format, isHeading ? { Bold: true } : {})
    }
    // The field is made once and copied for each footer, because the two sections need separate
    // runs. A copy that yields nothing is left out. The "1" is just the stored result.
    const pageNumber = createFieldRuns('PAGE', { result: '1', pr: new CRunProps({ FontSize: 9 }).share() })
    const headed = (section: CSectionProps, title: string): void => {
      section.headerReference.default = builder.part('header', [title, tab(), 'Draft of 4 May 2026'], {
        Tabs: [rightTab],
      })
      section.footerReference.default = builder.part(
        'footer',
        ['Page ', ...pageNumber.flatMap(run => run.copy({}) ?? [])],
        {
          Jc: Jc.Center,
        },
      )
    }

    builder.paragraph('Contract for Repairs', { Jc: Jc.Center, ...after(8) }, { FontSize: 20, Bold: true })
    builder.paragraph('between Harbour Boats, 7 Quay Street, and Ms Joan Reed, 12 Hill Road.', { Jc: Jc.Center })
    builder.contents([
      ['The work', 1],
      ['The price', 1],
      ['The end', 1],
      ['Schedule', 3],
    ])
    const bookmark = { bookmarkId: '1', name: 'work' }
    // The bookmark has to enclose the text, so the heading is given as items. Bold is then set on
    // the run itself, since the look of a paragraph reaches only plain strings.
    clause(0, [
      new CParagraphBookmark({ ...bookmark, isStart: true }),
      createTextRun('The work', new CRunProps({ Bold: true }).share()),
      new CParagraphBookmark({ ...bookmark, isStart: false }),
    ])
    clause(1, 'The yard repairs the hull and paints it twice.')
    // With all changes accepted this reads "The engine is cleaned and tested, which takes three
    // days."; with all of them rejected, "The engine is cleaned, which takes two days." Replacing
    // a word takes a removed run and an added one side by side.
    clause(1, [
      'The engine is cleaned',
      changed(' and tested', ReviewType.Added, 'Ann'),
      ', which takes ',
      changed('two', ReviewType.Removed, 'Joan'),
      changed('three', ReviewType.Added, 'Joan'),
      ' days.',
      builder.footnote('Rain can make this longer.'),
    ])
    clause(0, 'The price')
    // The comment returns three items, which are spread into the sentence. Its reply is dated
    // 60,000 ms, one minute, after it.
    clause(1, [
      'The customer pays ',
      ...builder.commented('when the boat is back in the water', {
        Text: 'Could half of it be paid before?',
        UserName: 'Joan',
        Time: String(may),
        UtcTime: String(may),
        Replies: [new DocCommentData({ Text: 'Yes, that is fine.', UserName: 'Ann', Time: String(may + 60_000) })],
      }),
      ', as the table says.',
    ])
    // The last row holds the sums as plain text: 24 + 16 + 9 = 49 hours, and 1,200 + 640 + 450 =
    // 2,290. Change them along with the rows above.
    builder.table(
      [80, 40, 40],
      [
        ['What', 'Hours', 'Price'],
        ['Hull', '24', '1,200.00'],
        ['Paint', '16', '640.00'],
        ['Engine', '9', '450.00'],
        ['Together', '49', '2,290.00'],
      ],
    )
    builder.paragraph('', after(0))
    clause(0, 'The end')
    clause(1, 'What is not said here, the law says.')
    // These clauses lengthen the first section. A change in their number can move the Schedule
    // away from the page that the table of contents names for it.
    for (let i = 0; i < 12; i++)
      clause(1, `Spare clause ${i + 1}: the parties talk before they write, and write before they quarrel.`)
    // The section ends at the last spare clause. All that follows belongs to the final, landscape
    // section.
    headed(builder.endSection(new CSectionSettings({})), 'Contract for Repairs')

    builder.heading('Schedule')
    builder.paragraph('All days are those of the yard.', { Ind: new CParagraphIndent({ Left: 10 }) })
    // Every third day starting with the first is for the hull: days 1, 4, 7 and so on up to 40.
    // The rest are for painting.
    const days = Array.from({ length: 40 }, (_, i) => [
      String(i + 1),
      i % 3 === 0 ? 'Hull' : 'Paint',
      'Two people, dry weather',
    ])
    // The columns add up to 235 mm. The landscape page leaves 297 - 30 - 30 = 237 mm between its
    // margins, so the table just fits.
    builder.table([25, 60, 150], [['Day', 'Work', 'Needs'], ...days])
    builder.paragraph('')
    // Landscape takes both the exchanged width and height and the orientation flag.
    document.lastSection.settings = new CSectionSettings({
      pgSz: new CPageSize({ w: 297, h: 210, orient: PageOrientation.Landscape }),
      pgMar: new CPageMargins({ left: 30, right: 30 }),
    }).share()
    headed(document.lastSection, 'Schedule')
  })
}

/**
 * Only the creation of the document counts as loading; the report is filled in after that.
 */
function createBook(pages: number): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  fillReport(document, pages)
  return document
}

// Modules that import this one wait here until the equations are loaded. The functions below are
// synchronous and could not wait themselves.
await loadEquations()

/**
 * Each entry builds its document anew when it is called, so the long book costs nothing until
 * somebody asks for it.
 */
export const sampleTexts: Readonly<Record<string, () => Uint8Array<ArrayBuffer>>> = {
  letter: () => writeDocyFile(createLetter()),
  contract: () => writeDocyFile(createContract()),
  invitation: () => writeDocyFile(createInvitation()),
  form: () => writeDocyFile(createForm()),
  yearbook: () => writeDocyFile(createYearbook()),
  formulas: () => writeDocyFile(createFormulary()),
  report: () => writeDocyFile(createBook(10)),
  book: () => writeDocyFile(createBook(1000)),
}
