/*
 * Turns the records of a text into paragraphs and tables. `readInto` fills a container, while
 * `readContent` returns loose elements and calls itself again for the content of controls.
 * Controls don't become elements: they are noted on the elements they surround. All methods share
 * one state, whose `pendingMarks` carry marks found between table rows and cells on to the next
 * paragraph, so elements must be read in the order of the stream.
 */
import { ReadResult } from '../../base/records/type-length-records'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { CBlockContentControl } from '../../../word/controls/block-control'
import type { CContentControlSettings } from '../../../word/controls/control-settings'
import { putIntoLine } from '../../../word/controls/line-control'
import { CSectionProps } from '../../../word/sections/section-props'
import { BlockElementType, type BlockElement } from '../../../word/text/block-element'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import { correctContent } from '../../../word/text/paragraph/content-correction'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { endRunOf } from '../../../word/text/paragraph/paragraph-content'
import { readBackground } from './background'
import { keptOfBody } from './body-writer'
import { readControlSettings } from './control-records'
import { readItems, readMarkReview } from './paragraph-content'
import type { DocyReadState } from './read-state'
import { BlockRecord, ParagraphPropsRecord, ParagraphRecord, SdtRecord } from './record-numbers'
import { readElements } from './run-content'
import { readSection } from './section-props'
import { readTable } from './table-content'

/** Reads the text of containers: paragraphs, tables and content controls. */
export class DocyBodyReader {
  /**
   * Open to other modules because `readTable` receives this reader and not the state alone.
   */
  readonly state: DocyReadState

  constructor(state: DocyReadState) {
    this.state = state
  }

  /**
   * Replaces the content of `container` with the text that is read, and returns the number of elements read. A
   * paragraph is added if nothing was read, or if a table is the last element.
   */
  readInto(container: CBlockContainer, length: number): number {
    // Reads everything before the old content is taken out, so the container isn't left empty
    // while records are still being read.
    const elements = this.readContent(length)
    container.takeOut(0, container.content.length)
    container.putIn(0, elements)
    const last = elements.at(-1)
    // The added paragraph isn't counted. For a single table the result is 1, although the
    // container then holds 2 elements; if nothing was read, it is 0 with 1 element.
    if (!last || last.elementType === BlockElementType.Table) {
      // Marks found in a last table have no paragraph after them that could take them, so the
      // added one does.
      container.putIn(elements.length, [this.withPendingMarks(container.createParagraph())])
    }
    return elements.length
  }

  /** Reads elements that are not in any container yet. */
  readContent(length: number): BlockElement[] {
    const { state } = this
    const elements: BlockElement[] = []
    state.reader.readRecords(length, (type, bodyLength) => {
      switch (type) {
        case BlockRecord.Paragraph:
          elements.push(this.readParagraph(bodyLength))
          break
        case BlockRecord.Table: {
          const table = readTable(this, bodyLength)
          if (table) elements.push(table)
          break
        }
        case BlockRecord.Sdt:
          // The elements of a control join the list directly: a control around two paragraphs adds
          // two elements, not one.
          elements.push(...this.readControl(bodyLength))
          break
        default:
          // Passes the result on, since only that method knows whether the record was read, kept
          // or is unknown.
          return this.readDocumentRecord(type, bodyLength)
      }
      return ReadResult.ReadOk
    })
    return elements
  }

  /**
   * Handles what isn't text. The last mark comes before the check for pasting because it describes
   * copied text itself; everything after that check concerns the whole document. Types that aren't
   * known here go to `keptOfBody`.
   */
  private readDocumentRecord(type: number, length: number): ReadResult {
    const { state } = this
    const { document, stream, isPaste } = state
    if (type === BlockRecord.LastMark) {
      state.isLastMarkCopied = stream.readBool()
      return ReadResult.ReadOk
    }
    // Copied text doesn't bring anything that belongs to a document as a whole.
    if (isPaste) return ReadResult.ReadUnknown
    if (type === BlockRecord.SectPr) readSection(state, length, document.lastSection)
    else if (type === BlockRecord.Background) readBackground(state, length)
    else return keptOfBody.keep(document, stream, type, length)
    return ReadResult.ReadOk
  }

  private readControl(length: number): BlockElement[] {
    const { state } = this
    // Settings and content are only combined after the loop, so either record can come first.
    let settings: Readonly<CContentControlSettings> | undefined
    let elements: BlockElement[] = []
    state.reader.readRecords(length, (type, bodyLength) => {
      if (type === SdtRecord.Props) settings = readControlSettings(state, bodyLength)
      else if (type === SdtRecord.Content) elements = this.readContent(bodyLength)
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
    const [paragraph, ...others] = elements
    // A control around exactly one paragraph may go into the line instead. If `putIntoLine`
    // accepts it, no block control is made, as the paragraph would otherwise have the control
    // twice.
    if (others.length === 0 && isParagraph(paragraph) && putIntoLine(paragraph, settings, 'block')) return elements
    const control = new CBlockContentControl(settings)
    // Inner controls have already been added by the nested `readContent`. Putting this one in
    // front keeps the outermost first: for B inside A, an element ends up with [A, B].
    for (const element of elements) element.controls = [control, ...element.controls]
    return elements
  }

  private readParagraph(length: number): CParagraph {
    const { state } = this
    const paragraph = new CParagraph()
    // The items are collected first and filled in after the loop, because pending marks have to
    // stand before them.
    let items: readonly ParagraphItem[] = []
    state.reader.readRecords(length, (type, bodyLength) => {
      if (type === ParagraphRecord.Props) this.readProps(paragraph, bodyLength)
      else if (type === ParagraphRecord.Content) items = readItems(state, bodyLength)
      return ReadResult.ReadOk
    })
    return this.withPendingMarks(paragraph, items)
  }

  /**
   * Fills the paragraph with the marks that were found between the table rows and cells before it, and then with
   * `items`.
   */
  private withPendingMarks(paragraph: CParagraph, items: readonly ParagraphItem[] = []): CParagraph {
    const { state } = this
    const all = state.pendingMarks.length > 0 ? [...state.pendingMarks, ...items] : items
    // Emptied at once, so that the next paragraph doesn't receive the same marks again.
    state.pendingMarks = []
    // Without marks or items, the paragraph keeps the content that it was created with.
    if (all.length === 0) return paragraph
    paragraph.fill(all)
    // Text runs alone can stay as they were filled in. With anything else among them, the whole
    // range from the first to the last element is corrected, and empty runs are kept.
    if (!all.every(isTextRun)) correctContent(paragraph, 0, paragraph.content.length - 1, { keepsEmpty: true })
    return paragraph
  }

  private readProps(paragraph: CParagraph, length: number): void {
    const { state } = this
    const { stream, reader, document, isPaste } = state
    // The properties of the paragraph mark belong to the run at the end of the paragraph. Without
    // that run, the whole record is passed over.
    const endRun = endRunOf(paragraph)
    if (!endRun) return
    reader.readRecords(length, (type, bodyLength) => {
      if (type === ParagraphPropsRecord.Format) paragraph.pr = state.paragraphFormats.read(stream, bodyLength)
      else if (type === ParagraphPropsRecord.MarkProps) {
        // The paragraph and its end run get the same format object from a single read. Reading
        // twice would move the stream past the record.
        paragraph.markPr = endRun.pr = state.runFormats.read(stream, bodyLength)
      } else if (type === ParagraphPropsRecord.Section && !isPaste) {
        // A section that ends at a paragraph gets properties of its own, unlike the record in the
        // body, which fills `document.lastSection`. Pasted text leaves it out, so it can't divide
        // the document into further sections.
        const section = new CSectionProps(document)
        readSection(state, bodyLength, section)
        paragraph.sectPr = section
      } else if (type === ParagraphPropsRecord.MarkContent) endRun.putIn(0, readElements(state, bodyLength))
      else if (type === ParagraphPropsRecord.MarkReview) endRun.reviewInfo = readMarkReview(state, bodyLength)
      return ReadResult.ReadOk
    })
  }
}
