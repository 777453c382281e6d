/**
 * Sample text documents to open in the editor. Their files are written when pages are built: see
 * `scripts/build-sample-texts.ts`.
 */
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { loadEquations } from '../../../engine/common/binary/math/equation-forms'
import { writeDocyFile } from '../../../engine/common/binary/word/docy-file-writer'
import { Document } from '../../../engine/word/document/document'
import { CSectionProps } from '../../../engine/word/sections/section-props'
import {
  CPageMargins,
  CPageSize,
  CSectionSettings,
  PageOrientation,
} from '../../../engine/word/sections/section-settings'
import { CHyperlinkContainer } from '../../../engine/word/text/containers/hyperlink-container'
import { createFieldRuns } from '../../../engine/word/text/fields/field-char'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { CParagraphBookmark } from '../../../engine/word/text/marks/bookmark-mark'
import { DocCommentData } from '../../../engine/word/text/marks/doc-comment'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { CDocColor } from '../../../engine/word/text/props/doc-color'
import { CParagraphIndent, CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { listRef } from '../../../engine/word/text/props/list-ref'
import { Jc } from '../../../engine/word/text/props/paragraph-props'
import { CReviewInfo, ReviewType } from '../../../engine/word/text/props/review-info'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { CRunTab } from '../../../engine/word/text/run/simple-elements'
import { CTextRun } from '../../../engine/word/text/run/text-run'
import { createForm } from './form'
import { createFormulary } from './formulary'
import { createInvitation } from './invitation'
import { createReceivedText } from './received-text'
import { fillReport } from './report'
import { createYearbook } from './yearbook'
import { after, newDocument, rightTab, runOf, writtenAt, type Content } from './text-builder'

/**
 * The name is also used as the user id, so all changes with the same name belong to one author.
 * The time is the constant `writtenAt`, which keeps the written file the same from build to build.
 */
function changed(text: string, type: ReviewType, userName: string): CTextRun {
  const run = createTextRun(text)
  run.reviewInfo = new CReviewInfo({ Type: type, UserName: userName, UserId: userName, DateTime: writtenAt }).share()
  return run
}

/**
 * The underline is set on the run itself and doesn't come from the container.
 */
function link(text: string, address: string): CHyperlinkContainer {
  return new CHyperlinkContainer({ address }).fill([createTextRun(text, new CRunProps({ Underline: true }).share())])
}

/**
 * Each call makes a new run, so the headers of two sections don't share one. Its size of 9 equals
 * that of the page number in the footer.
 */
const tab = (): CTextRun => runOf([new CRunTab()], { FontSize: 9 })

/**
 * Fills only the header and footer of the first page, which hold the sender's name and address.
 * The body follows in reading order, since each call of `builder.paragraph` adds the next
 * paragraph.
 */
export function createLetter(): Document {
  return newDocument('Letter', builder => {
    const { document } = builder
    const brand = {
      RFonts: allFonts('Arial'),
      FontSize: 16,
      Bold: true,
      Color: new CDocColor({ r: 31, g: 78, b: 121 }),
    }
    // Without `titlePg` the section has no first page of its own, and the `first` header and
    // footer set below wouldn't be shown.
    document.lastSection.settings = new CSectionSettings({ titlePg: true }).share()
    document.lastSection.headerReference.first = builder.part('header', 'Harbour Boats', { Jc: Jc.Right }, brand)
    const address = ['Harbour Boats · 7 Quay Street · ', link('harbour.example', 'https://harbour.example')]
    document.lastSection.footerReference.first = builder.part('footer', address, { Jc: Jc.Center })
    // No space after these lines, so that the address stands as one block.
    for (const line of ['Ms Joan Reed', '12 Hill Road', 'Old Town']) builder.paragraph(line, after(0))
    builder.paragraph('4 May 2026', { Jc: Jc.Right, Spacing: new CParagraphSpacing({ Before: 8, After: 8 }) })
    builder.paragraph('Your boat is ready', after(5), { Bold: true })
    builder.paragraph('Dear Ms Reed,')
    builder.paragraph(
      'thank you for your patience. The hull has two new coats of paint, and the engine starts at once.',
    )
    // This only defines the list and gives its id. The paragraphs join it through `NumPr`, which
    // is why it can be made before the sentence that leads to it.
    const list = builder.list('•')
    builder.paragraph('Please bring with you:')
    for (const item of ['the papers of the boat', 'the key of your berth', 'a warm jacket, since we go out together']) {
      // `ContextualSpacing` drops the space between neighbours of the same style, so the items
      // stand close together.
      builder.paragraph(item, { NumPr: listRef(list, 0), ContextualSpacing: true })
    }
    builder.paragraph('We are here every day from eight to six, and on Sundays when the weather is good.')
    builder.paragraph('Kind regards,', { Spacing: new CParagraphSpacing({ Before: 5, After: 12 }) })
    builder.paragraph('Ann Miller')
  })
}

/** Creates a contract with two sections, headers, lists, tables, notes, comments, and changes by two authors. */
export function createContract(): Document {
  return newDocument('Contract', builder => {
    const { document } = builder
    const clauses = builder.list('1.1.')
    // Level 0 is a bold heading that `KeepNext` holds on the same page as the clause after it;
    // level 1 is a plain clause. Both use the one list `clauses`, so the clauses below a heading
    // are numbered as its children.
    const clause = (level: number, content: Content): CParagraph => {
      const isHeading = level === 0
      const format = { NumPr: listRef(clauses, level), ExtraParaValue: isHeading ? 0 : undefined, KeepNext: isHeading }
      return builder.paragraph(content, format, isHeading ? { Bold: true } : {})
    }
    // The result '1' is the text stored with the field until the page number is worked out.
    const pageNumber = createFieldRuns('PAGE', { result: '1', pr: new CRunProps({ FontSize: 9 }).share() })
    const headed = (section: CSectionProps, title: string): void => {
      section.headerReference.default = builder.part('header', [title, tab(), 'Draft of 4 May 2026'], {
        Tabs: [rightTab],
      })
      // The field's runs are copied for each section, because one run can't stand in two footers.
      // `?? []` leaves out a run whose `copy` returns nothing.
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
    // Titles and numbers are typed in here and not gathered from the headings, so a heading that
    // is renamed or moves to another page has to be changed here too.
    builder.contents([
      ['The work', 1],
      ['The price', 1],
      ['The end', 1],
      ['Schedule', 3],
    ])
    // Start and end mark must have the same id and name to form a pair; the bookmark covers the
    // run between them.
    const bookmark = { bookmarkId: '1', name: 'work' }
    clause(0, [
      new CParagraphBookmark({ ...bookmark, isStart: true }),
      createTextRun('The work', new CRunProps({ Bold: true }).share()),
      new CParagraphBookmark({ ...bookmark, isStart: false }),
    ])
    clause(1, 'The yard repairs the hull and paints it twice.')
    // With all changes accepted this reads 'The engine is cleaned and tested, which takes three
    // days.', and with all rejected 'The engine is cleaned, which takes two days.' The spaces and
    // commas are divided among the runs so that both readings come out right.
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
    // `commented` gives several pieces of content, which are spread in between the plain texts.
    // Times are strings of milliseconds, and the reply comes 60,000 of them, or one minute, after
    // the comment.
    clause(1, [
      'The customer pays ',
      ...builder.commented('when the boat is back in the water', {
        Text: 'Could half of it be paid before?',
        UserName: 'Joan',
        Time: String(writtenAt),
        UtcTime: String(writtenAt),
        Replies: [
          new DocCommentData({ Text: 'Yes, that is fine.', UserName: 'Ann', Time: String(writtenAt + 60_000) }),
        ],
      }),
      ', as the table says.',
    ])
    // The last row is text and not calculated: 24 + 16 + 9 = 49 hours, and 1,200 + 640 + 450 =
    // 2,290.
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
    // The twelve clauses only make the first section longer.
    for (let i = 0; i < 12; i++)
      clause(1, `Spare clause ${i + 1}: the parties talk before they write, and write before they quarrel.`)
    // `endSection` closes the section that holds everything added so far and returns it, so its
    // header and footer are set here. What is added from now on belongs to the next section.
    headed(builder.endSection(new CSectionSettings({})), 'Contract for Repairs')

    builder.heading('Schedule')
    builder.paragraph('All days are those of the yard.', { Ind: new CParagraphIndent({ Left: 10 }) })
    // 'Hull' falls on days 1, 4, 7 and so on up to 40, and 'Paint' on the others.
    const days = Array.from({ length: 40 }, (_, i) => [
      String(i + 1),
      i % 3 === 0 ? 'Hull' : 'Paint',
      'Two people, dry weather',
    ])
    builder.table([25, 60, 150], [['Day', 'Work', 'Needs'], ...days])
    builder.paragraph('')
    // The page is turned by its size as well as by `orient`: the width is the longer side. 297
    // less two margins of 30 leaves 237, just enough for the table's columns of 25 + 60 + 150 =
    // 235.
    document.lastSection.settings = new CSectionSettings({
      pgSz: new CPageSize({ w: 297, h: 210, orient: PageOrientation.Landscape }),
      pgMar: new CPageMargins({ left: 30, right: 30 }),
    }).share()
    headed(document.lastSection, 'Schedule')
  })
}

/**
 * The empty document is built inside `whileLoading`, and `fillReport` then adds content for the
 * wanted number of pages.
 */
function createBook(pages: number): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  fillReport(document, pages)
  return document
}

// Modules that import this one wait here until the equations are loaded, so the functions below
// can stay synchronous.
await loadEquations()

/**
 * The values are functions, so a document is built only when its file is asked for, and anew each
 * time. This matters for `book`, which asks for 1000 pages.
 */
export const sampleTexts: Readonly<Record<string, () => Uint8Array<ArrayBuffer>>> = {
  letter: () => writeDocyFile(createLetter()),
  contract: () => writeDocyFile(createContract()),
  invitation: () => writeDocyFile(createInvitation()),
  form: () => writeDocyFile(createForm()),
  yearbook: () => writeDocyFile(createYearbook()),
  formulas: () => writeDocyFile(createFormulary()),
  received: () => writeDocyFile(createReceivedText()),
  report: () => writeDocyFile(createBook(10)),
  book: () => writeDocyFile(createBook(1000)),
}
