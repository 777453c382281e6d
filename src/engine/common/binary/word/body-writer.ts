/*
 * Turns block elements into nested records. writeContent hands a list to writeBlocks, which puts
 * neighbours with the same content control into one Sdt record and passes elements without a
 * further control to writeElement, which writes a paragraph or a table. Text inside table cells
 * comes back through writeContent, so these methods call each other as deep as the text is nested.
 * They share one save context, and the order of the calls is the order of the records.
 */
import type { ControlWithSettings } from '../../../word/controls/control-settings'
import type { CInlineContentControl } from '../../../word/controls/inline-control'
import { controlAround } from '../../../word/controls/line-control'
import { CSectionProps } from '../../../word/sections/section-props'
import { Table } from '../../../word/tables/table'
import type { BlockElement } from '../../../word/text/block-element'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { endRunOf } from '../../../word/text/paragraph/paragraph-content'
import { writeBackground } from './background'
import { writeControlSettings } from './control-records'
import { KeptRecords } from './kept-records'
import { isEmptyRun, writeItems } from './paragraph-content'
import { BlockRecord, ContentRecord, ParagraphPropsRecord, ParagraphRecord, SdtRecord } from './record-numbers'
import { changeKey, writeReviewed } from './review-info'
import { writeElements } from './run-content'
import type { DocySaveContext } from './save-context'
import { writeSection } from './section-props'
import { writeTable } from './table-content'

/** Unknown records that follow the text of a document. */
export const keptOfBody = new KeptRecords()

/** Writes the text of containers: paragraphs, tables and content controls. */
export class DocyBodyWriter {
  /**
   * Its collector is only set for copied text, and decides here how sections and controls around
   * paragraphs are written.
   */
  readonly context: DocySaveContext

  constructor(context: DocySaveContext) {
    this.context = context
  }

  /** Writes elements. The main text also gets what belongs to the document as a whole, such as its last section. */
  writeContent(elements: readonly BlockElement[], isMainBody = false): void {
    this.writeBlocks(elements, 0, elements.length)
    // The texts of cells and copied text come without the flag and end after their elements.
    if (!isMainBody) return
    const { context } = this
    const { writer, document } = context
    writer.writeItem(BlockRecord.SectPr, () => writeSection(context, document.lastSection))
    writeBackground(context)
    keptOfBody.write(document, writer)
  }

  /**
   * Writes elements. Neighbours in the same content control are written into one record for that control. `level` is
   * the number of controls around them that are already written.
   */
  private writeBlocks(elements: readonly BlockElement[], start: number, end: number, level = 0): void {
    // The body moves `i` past one element or a whole group. Example: with the controls [A], [A, B]
    // and [], the first two elements go into one record for A. The call for level 1 writes the
    // first of them directly and the second in a record for B. The third follows outside A.
    for (let i = start; i < end;) {
      const control = elements[i]!.controls[level]
      const from = i++
      if (!control) {
        this.writeElement(elements[from])
        continue
      }
      // Compares the objects themselves, so two separate controls with equal settings stay
      // separate.
      while (i < end && elements[i]!.controls[level] === control) i++
      const behind = i
      this.writeControl(control, () => this.writeBlocks(elements, from, behind, level + 1))
    }
  }

  private writeControl({ settings }: ControlWithSettings, writeContent: () => void): void {
    const { context } = this
    const { writer } = context
    writer.writeItem(BlockRecord.Sdt, () => {
      writer.writeItem(SdtRecord.Props, () => writeControlSettings(context, settings))
      writer.writeItem(SdtRecord.Content, writeContent)
    })
  }

  private writeElement(element: BlockElement | undefined): void {
    // Only a control whose place is 'block' gets its Sdt record here. Elements that are neither
    // paragraphs nor tables write nothing.
    const control = isParagraph(element) ? this.controlAround(element) : undefined
    if (isParagraph(element) && control?.place === 'block') {
      this.writeControl(control, () => this.writeParagraph(element))
    } else if (isParagraph(element)) this.writeParagraph(element)
    else if (element instanceof Table) this.writeTable(element)
  }

  /**
   * Returns the content control around the whole paragraph. Undefined for copied text, which has that control inside
   * the paragraph.
   */
  controlAround(paragraph: CParagraph): CInlineContentControl | undefined {
    return this.context.collector ? undefined : controlAround(paragraph)
  }

  writeParagraph(paragraph: CParagraph): void {
    const { writer } = this.context
    // A block control was already written around this paragraph by writeElement, so only its
    // content is taken, or the control would appear twice. Without such a control, the last item
    // is left out.
    const items = this.controlAround(paragraph)?.content ?? paragraph.content.slice(0, -1)
    writer.writeItem(BlockRecord.Paragraph, () => {
      this.writeProps(paragraph)
      // `every` is also true for an empty list, so a paragraph without items gets no content
      // record either.
      if (!items.every(isEmptyRun)) writer.writeItem(ParagraphRecord.Content, () => writeItems(this.context, items))
    })
  }

  private writeProps(paragraph: CParagraph): void {
    const { context } = this
    const { writer } = context
    const { pr, markPr, sectPr: section, reviewInfo } = paragraph
    // What the end run holds before its last element is stored with the properties, not with the
    // content.
    const marks = endRunOf(paragraph)?.elements.slice(0, -1) ?? []
    const isReviewed = changeKey(reviewInfo) !== ''
    // Comes before the early return, so that a paragraph without a properties record still reports
    // that it uses the default style.
    if (pr.PStyle === undefined) context.useDefaultStyle('Paragraph')
    if (!pr.hasAny() && !markPr.hasAny() && !section && !isReviewed && marks.length === 0) return
    writer.writeItem(ParagraphRecord.Props, () => {
      context.writeParagraphProps(ParagraphPropsRecord.Format, pr)
      context.writeRunProps(ParagraphPropsRecord.MarkProps, markPr)
      // Copied text doesn't take section breaks along.
      if (section instanceof CSectionProps && !context.collector) {
        writer.writeItem(ParagraphPropsRecord.Section, () => writeSection(context, section))
      }
      if (marks.length > 0) {
        writer.writeItem(ParagraphPropsRecord.MarkContent, () => writeElements(context, marks))
      }
      if (isReviewed) {
        writer.writeItem(ParagraphPropsRecord.MarkReview, () =>
          writeReviewed(writer, reviewInfo, ContentRecord, () => {}),
        )
      }
    })
  }

  /** Writes a table. `firstColumn` and `lastColumn` are the columns of its grid that were copied. */
  writeTable(table: Table, firstColumn?: number, lastColumn?: number): void {
    // Passes this writer on, because the text of cells is written with it.
    this.context.writer.writeItem(BlockRecord.Table, () => writeTable(this, table, firstColumn, lastColumn))
  }
}
