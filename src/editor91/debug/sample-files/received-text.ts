/** Form as other word processors write it, with content that this editor never writes to a file. */
import { MemoryStream } from '../../../engine/common/base/memory-stream'
import { bool, int32 } from '../../../engine/common/base/records/records'
import { BinaryCommonWriter } from '../../../engine/common/base/records/type-length-records'
import { FieldCharRecord, FormCheckBoxRecord, FormDataRecord } from '../../../engine/common/binary/word/record-numbers'
import { paragraphsOf } from '../../../engine/word/blocks/container-selection'
import type { Document } from '../../../engine/word/document/document'
import { DocumentSettings } from '../../../engine/word/document/document-settings'
import { CHyperlinkContainer } from '../../../engine/word/text/containers/hyperlink-container'
import { CFieldChar, createFieldRuns } from '../../../engine/word/text/fields/field-char'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import type { ParagraphItem } from '../../../engine/word/text/item-contract'
import { CFramePr } from '../../../engine/word/text/props/frame-props'
import { CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { CListRef, listRef } from '../../../engine/word/text/props/list-ref'
import { CParagraphProps } from '../../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import {
  CShading,
  CTableMeasure,
  MeasureType,
  ShadingKind,
} from '../../../engine/word/text/props/shading-border-measure'
import { CTableProps } from '../../../engine/word/text/props/table-props'
import { CompatibilityMode } from '../../../engine/word/text/props/text-constants'
import { CRunTab } from '../../../engine/word/text/run/simple-elements'
import { after, newDocument, rightTab, runOf, type TextBuilder } from './text-builder'

/**
 * Sets the document's mode and default styles first, then the numbering of headings, and then
 * writes the content in reading order.
 */
export function createReceivedText(): Document {
  return newDocument('Made elsewhere', builder => {
    const { document } = builder
    document.settings = new DocumentSettings({ compatibilityMode: CompatibilityMode.LastOlder }).share()
    // Properties are copied, changed, shared and assigned back, here and in the functions below,
    // instead of being changed in place.
    const defaults = document.styles.props.copy()
    defaults.ParaPr = defaults.ParaPr.copy().merge(new CParagraphProps({ FramePr: new CFramePr() }))
    // The table defaults follow the newest mode, although the document itself is set to an older
    // one.
    defaults.TablePr = new CTableProps().setDefaults(CompatibilityMode.Newest)
    document.styles.props = defaults.share()
    numberHeadings(builder)

    builder.paragraph('Application for a berth', after(6), { FontSize: 20, Bold: true })
    writeContents(builder, ['The boat', 'The berth', 'What else we need'])
    builder.heading('The boat')
    builder.heading('Her kind', 2)
    for (const [text, isTicked] of [
      ['a sailing boat', true],
      ['a motor boat', false],
      ['built between 2014-2018', true],
    ] as const) {
      builder.paragraph([...tickBox(isTicked), ` ${text}`], after(1))
    }
    builder.heading('The berth')
    builder.heading('Its length', 2)
    writeTable(builder)
    builder.heading('What else we need')
    builder.paragraph('Русский текст in Georgia, and a picture of the boat.', {}, { RFonts: allFonts('Georgia') })
  })
}

/** Numbers the headings. The style of the second level names no list, so it uses the list of the first. */
function numberHeadings(builder: TextBuilder): void {
  const { styles } = builder.document
  const [first, second] = [1, 2].map(level => styles.get(builder.style(`heading ${level}`)))
  // Unless both styles are found, no numbering is added.
  if (!first || !second) return
  const [props, ofSecond] = [first.props.copy(), second.props.copy()]
  // The list is named in the style, so a heading gets its number without a reference of its own.
  props.ParaPr = props.ParaPr.copy().merge(new CParagraphProps({ NumPr: listRef(builder.list('1.1.'), 0) }))
  // The second style gives just the level, 1, and finds the list through the style it is based on.
  // Without this line it would have no list.
  ofSecond.BasedOn = first.id
  ofSecond.ParaPr = ofSecond.ParaPr.copy().merge(new CParagraphProps({ NumPr: new CListRef({ Lvl: 1 }) }))
  first.props = props.share()
  second.props = ofSecond.share()
  // Called once both styles have their new properties, not between the two.
  styles.onChange()
}

/** Writes a table of contents. Its entries are links, and have the style of links. */
function writeContents(builder: TextBuilder, headings: readonly string[]): void {
  // The field spans several paragraphs: its first three parts go before the first entry and its
  // end after the last one, so the entries lie between as its result. With one heading, all four
  // parts share a paragraph; with none, nothing is written.
  const [begin, instruction, separator, end] = createFieldRuns(' TOC \\o "1-2" \\h ')
  const look = { RStyle: builder.style('Hyperlink') }
  headings.forEach((heading, i) => {
    const entry = new CHyperlinkContainer({ anchor: `_Toc${i}` }).fill([
      createTextRun(heading, new CRunProps(look).share()),
      runOf([new CRunTab()], look),
      createTextRun('1', new CRunProps(look).share()),
    ])
    const isLast = i === headings.length - 1
    builder.paragraph([...(i === 0 ? [begin!, instruction!, separator!] : []), entry, ...(isLast ? [end!] : [])], {
      PStyle: builder.style('toc 1'),
      Tabs: [rightTab],
      ...after(0),
    })
  })
}

/**
 * Returns a check box field without a separator, as it has no result text. Its state is held
 * twice, as stored bytes and as a plain object, and the two have to agree: the stored size of 22
 * is twice the 11 of the object, as it counts half points.
 */
function tickBox(isTicked: boolean): readonly ParagraphItem[] {
  const writer = new BinaryCommonWriter(new MemoryStream())
  // The records are nested: the form data contains the check box, which contains the size and the
  // state. The callbacks write the inner records.
  writer.writeItem(FieldCharRecord.FormData, () =>
    writer.writeItem(FormDataRecord.CheckBox, () => {
      writer.writeValue(FormCheckBoxRecord.Size, int32, 22)
      writer.writeValue(FormCheckBoxRecord.IsTicked, bool, isTicked)
    }),
  )
  const [, instruction, , end] = createFieldRuns(' FORMCHECKBOX ')
  // `slice` copies the bytes, so they no longer depend on the buffer of the stream.
  const data = { stored: writer.stream.getData().slice(), tickBox: { isTicked, size: 11 } }
  return [runOf([new CFieldChar('begin', data)]), instruction!, end!]
}

/** Writes a table as wide as the text. Its paragraphs have the automatic spacing of web pages. */
function writeTable(builder: TextBuilder): void {
  // Gives 60 rows from `6 m` to `65 m`, alternately free and taken.
  const rows = Array.from({ length: 60 }, (_, i) => [`${i + 6} m`, i % 2 === 0 ? 'free' : 'taken'])
  const table = builder.table([80, 80], [['Length', 'State'], ...rows])
  // Replaces the table properties as a whole. A width of 100 percent takes the place of the two
  // fixed widths of 80, and so the cell widths are removed below as well.
  table.pr = new CTableProps({ TableW: new CTableMeasure({ Type: MeasureType.Pct, W: 100 }) }).share()
  const Spacing = new CParagraphSpacing({ BeforeAutoSpacing: true, AfterAutoSpacing: true })
  table.rows.forEach(({ cells }, row) => {
    for (const cell of cells) {
      const pr = cell.pr.copy()
      pr.TableCellW = undefined
      if (row === 0) pr.Shd = new CShading({ Value: ShadingKind.pct20 })
      cell.pr = pr.share()
      for (const paragraph of paragraphsOf(cell.content)) {
        // Merging changes the spacing and keeps the other properties of the paragraph.
        paragraph.pr = paragraph.pr.copy().merge(new CParagraphProps({ Spacing })).share()
      }
    }
  })
}
