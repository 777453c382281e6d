/*
 * Lists the documents that can be opened as samples, together with workbooks that others link to
 * and entries that fail to open. The imports supply addresses and not contents: with Vite, `?url`
 * gives the address of a file, and `no-inline` keeps even small files from being embedded as data
 * URLs. Nothing is loaded until something requests an address. The workbook with prices isn't in
 * the list of samples and is found only through the path in a link, so that path must match the
 * map's key exactly.
 */
import agreement from '../../../pdf_editor/web/samples/agreement.pdf?url&no-inline'
import budget from '../samples/budget.xlsy?url&no-inline'
import charts from '../samples/charts.xlsy?url&no-inline'
import customers from '../samples/customers.xlsy?url&no-inline'
import drawings from '../samples/drawings.xlsy?url&no-inline'
import large from '../samples/large.xlsy?url&no-inline'
import offer from '../samples/offer.xlsy?url&no-inline'
import order from '../samples/order.xlsy?url&no-inline'
import prices from '../samples/prices.xlsy?url&no-inline'
import received from '../samples/received.xlsy?url&no-inline'
import sales from '../samples/sales.xlsy?url&no-inline'
import slicers from '../samples/slicers.xlsy?url&no-inline'
import book from '../samples/texts/book.docy?url&no-inline'
import contract from '../samples/texts/contract.docy?url&no-inline'
import invitation from '../samples/texts/invitation.docy?url&no-inline'
import form from '../samples/texts/form.docy?url&no-inline'
import letter from '../samples/texts/letter.docy?url&no-inline'
import formulas from '../samples/texts/formulas.docy?url&no-inline'
import receivedText from '../samples/texts/received.docy?url&no-inline'
import report from '../samples/texts/report.docy?url&no-inline'
import animations from '../samples/talks/animations.ppty?url&no-inline'
import album from '../samples/talks/album.ppty?url&no-inline'
import longTalk from '../samples/talks/long.ppty?url&no-inline'
import receivedTalk from '../samples/talks/received.ppty?url&no-inline'
import talk from '../samples/talks/talk.ppty?url&no-inline'
import annotated from '../samples/pdfs/annotated.pdf?url&no-inline'
import formFile from '../samples/pdfs/form.pdf?url&no-inline'
import guide from '../samples/pdfs/guide.pdf?url&no-inline'
import longFile from '../samples/pdfs/long.pdf?url&no-inline'
import protectedFile from '../samples/pdfs/protected.pdf?url&no-inline'
import yearbook from '../samples/texts/yearbook.docy?url&no-inline'

/**
 * Describes one entry for both the samples and the faulty files. Names aren't unique, since "Made
 * elsewhere" occurs for texts, workbooks and talks, so a name identifies a document only together
 * with its type.
 */
export interface ListedDocument {
  readonly name: string
  /** "word", "cell", "slide" or "pdf". */
  readonly documentType: string
  /**
   * Names the format that the document stands for, which can differ from the file at the address:
   * the letter has "docx" here, while its address leads to a `.docy` file. Only the PDF samples
   * have the same ending in both places.
   */
  readonly fileType: string
  /**
   * Comes from an import for the samples. The faulty files use data URLs, which carry their
   * content in themselves, or a relative path, so code that reads this must accept all three
   * forms.
   */
  readonly address: string
  /** Whether the file opens on the separate page for PDF files instead of an editor. */
  readonly hasOwnPage?: boolean
}

/**
 * Entries are grouped by type: texts, workbooks, talks, then PDF files. A new sample needs an
 * import above as well as an entry here, with `documentType` and `fileType` that belong together,
 * such as "cell" with "xlsx". Nothing checks that pair, as both are plain strings. Only the last
 * entry sets `hasOwnPage`; for the others it is undefined, which counts as false.
 */
export const samples: readonly ListedDocument[] = [
  { name: 'Letter', documentType: 'word', fileType: 'docx', address: letter },
  { name: 'Contract', documentType: 'word', fileType: 'docx', address: contract },
  { name: 'Invitation', documentType: 'word', fileType: 'docx', address: invitation },
  { name: 'Yearbook', documentType: 'word', fileType: 'docx', address: yearbook },
  { name: 'Form', documentType: 'word', fileType: 'docx', address: form },
  { name: 'Formulas', documentType: 'word', fileType: 'docx', address: formulas },
  { name: 'Made elsewhere', documentType: 'word', fileType: 'docx', address: receivedText },
  { name: 'Report', documentType: 'word', fileType: 'docx', address: report },
  { name: 'A thousand pages', documentType: 'word', fileType: 'docx', address: book },
  { name: 'Budget', documentType: 'cell', fileType: 'xlsx', address: budget },
  { name: 'Customers', documentType: 'cell', fileType: 'xlsx', address: customers },
  { name: 'Charts', documentType: 'cell', fileType: 'xlsx', address: charts },
  { name: 'Drawings', documentType: 'cell', fileType: 'xlsx', address: drawings },
  { name: 'Offer with linked prices', documentType: 'cell', fileType: 'xlsx', address: offer },
  { name: 'Order form', documentType: 'cell', fileType: 'xlsx', address: order },
  { name: 'Made elsewhere', documentType: 'cell', fileType: 'xlsx', address: received },
  { name: 'Sales', documentType: 'cell', fileType: 'xlsx', address: sales },
  { name: 'Sales with slicers', documentType: 'cell', fileType: 'xlsx', address: slicers },
  { name: 'A million numbers', documentType: 'cell', fileType: 'xlsx', address: large },
  { name: 'Talk', documentType: 'slide', fileType: 'pptx', address: talk },
  { name: 'Album', documentType: 'slide', fileType: 'pptx', address: album },
  { name: 'Things that move', documentType: 'slide', fileType: 'pptx', address: animations },
  { name: 'Made elsewhere', documentType: 'slide', fileType: 'pptx', address: receivedTalk },
  { name: 'Five hundred slides', documentType: 'slide', fileType: 'pptx', address: longTalk },
  { name: 'Guide', documentType: 'pdf', fileType: 'pdf', address: guide },
  { name: 'PDF form', documentType: 'pdf', fileType: 'pdf', address: formFile },
  { name: 'Marked and commented', documentType: 'pdf', fileType: 'pdf', address: annotated },
  { name: 'Protected by "open"', documentType: 'pdf', fileType: 'pdf', address: protectedFile },
  { name: 'A thousand PDF pages', documentType: 'pdf', fileType: 'pdf', address: longFile },
  { name: 'Agreement', documentType: 'pdf', fileType: 'pdf', address: agreement, hasOwnPage: true },
]

/** Addresses of workbooks to which samples have links, by their paths in those links. */
export const linkedFiles: ReadonlyMap<string, string> = new Map([['Prices.xlsx', prices]])

/** Files that the editor can't open. It reports an error for each of them. */
export const faultyFiles: readonly ListedDocument[] = [
  { name: 'Not converted', documentType: 'cell', fileType: 'xlsx', address: 'data:,PK%03%04' },
  { name: 'Cut off', documentType: 'word', fileType: 'docx', address: 'data:,DOCY;v0;96;Dear%20reader' },
  { name: 'Missing', documentType: 'slide', fileType: 'pptx', address: 'missing.pptx' },
]
