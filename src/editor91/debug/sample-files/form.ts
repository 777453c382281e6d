/*
 * Assembles a text document that works as a fillable form for a boat harbour. `control` is the
 * base of all inline controls: it joins the settings with form properties and puts in either a
 * text or a placeholder, and `box` builds check boxes on top of it. `createForm` first prepares
 * the parts that need several steps, namely the table, the remarks, the header and the framed
 * boxes, and then replaces the content of the document with all lines in one go.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { solidFillFromRgb } from '../../../engine/common/drawing/format/fills'
import { CLineSpec } from '../../../engine/common/drawing/format/lines'
import { CNvCommonProps } from '../../../engine/common/drawing/format/non-visual-properties'
import { drawingFields, shapeFields } from '../../../engine/common/drawing/objects/drawing-props'
import { addTextContent, createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { CBlockContentControl } from '../../../engine/word/controls/block-control'
import {
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlListItem,
  CFormProps,
  CTextFormProps,
} from '../../../engine/word/controls/control-kinds'
import { CContentControlSettings } from '../../../engine/word/controls/control-settings'
import { CInlineContentControl } from '../../../engine/word/controls/inline-control'
import { usualPlaceholder } from '../../../engine/word/controls/placeholder'
import { Document } from '../../../engine/word/document/document'
import { CHeaderFooterPart } from '../../../engine/word/sections/header-footer-part'
import { Table } from '../../../engine/word/tables/table'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import type { ParagraphItem } from '../../../engine/word/text/item-contract'
import { CParagraphDrawing } from '../../../engine/word/text/floating/paragraph-drawing'
import { isParagraph } from '../../../engine/word/text/layout/paragraph-spacing'
import { correctContent } from '../../../engine/word/text/paragraph/content-correction'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { CParagraphProps } from '../../../engine/word/text/props/paragraph-props'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { inLine } from './invitation'

type Settings = ConstructorParameters<typeof CContentControlSettings>[0]

/** Creates a form control. Without `text`, it shows a placeholder that asks for one. */
function control(alias: string, settings: Settings, text?: string): CInlineContentControl {
  // The alias is also the key of the form field, so each control needs a different alias to have a
  // key of its own.
  const form = new CFormProps({ key: alias })
  // `settings` is spread last, so an `alias` or `form` in it would win over the ones given here.
  const all = new CContentControlSettings({ alias, form, ...settings })
  // The placeholder is worked out from the settings, so they must be complete first. It is stored
  // before the settings are handed to the control, which needs it for `fillWithPlaceholder`.
  all.placeholder = usualPlaceholder(all)
  const newControl = new CInlineContentControl(all.share())
  // Only a missing text leads to the placeholder. An empty string counts as text and gives the
  // control an empty run.
  if (text === undefined) newControl.fillWithPlaceholder()
  else newControl.fill([createTextRun(text)])
  return newControl
}

/**
 * The stored value is the shown text in lower case: "Dinghy" gets the value "dinghy". Two texts
 * that differ only in case would get equal values.
 */
const listOf = (...texts: readonly string[]): CContentControlList =>
  new CContentControlList({ items: texts.map(text => new CControlListItem({ text, value: text.toLowerCase() })) })

/**
 * The shown text is the symbol of the check box itself, read from the same object that goes into
 * the settings. Passing it as text also keeps the placeholder out.
 */
function box(alias: string, props: ConstructorParameters<typeof CContentControlCheckBox>[0]): CInlineContentControl {
  const checkBox = new CContentControlCheckBox(props)
  return control(alias, { checkBox }, checkBox.symbol)
}

/** Creates a form with controls of all kinds: in lines, in a table, in boxes and in the header. */
export function createForm(): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  const pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 3 }) }).share()
  // Fills a paragraph with strings and ready-made items, and turns each string into a run. The
  // correction has to come after `fill`, because it covers the range from the first to the last
  // item of the new content.
  const fill = (paragraph: CParagraph, items: readonly (string | ParagraphItem)[]): CParagraph => {
    paragraph.pr = pr
    paragraph.fill(items.map(item => (typeof item === 'string' ? createTextRun(item) : item)))
    correctContent(paragraph, 0, paragraph.content.length - 1, { keepsEmpty: true })
    return paragraph
  }
  runWithoutHistory(() => {
    const line = (...items: readonly (string | ParagraphItem)[]): CParagraph => fill(document.createParagraph(), items)
    const title = createTextRun('A berth for your boat', new CRunProps({ FontSize: 18, Bold: true }).share())
    // The grid has one width for each column, 40 and 110, so its length must match `columns`.
    const table = new Table(document, { rows: 2, columns: 2, grid: [40, 110] })
    // Styles are referred to by id, so the name is looked up in this document's own collection.
    table.styleId = document.styles.findIdByName('Table Grid')
    const rows = [
      ['Skipper', control('Skipper', { textForm: new CTextFormProps() })],
      ['Call sign', control('Call sign', { textForm: new CTextFormProps({ maxCharacters: 6 }) })],
    ] as const
    // Row and cell indexes come straight from the array, so it must not be larger than the table:
    // the control for the call sign has r = 1 and c = 1 and goes to the lower right cell.
    rows.forEach((items, r) =>
      items.forEach((item, c) => {
        // Uses the paragraph that the cell already has. The check narrows the type, as a container
        // can hold other blocks, such as tables.
        const [paragraph] = table.rows[r]!.cells[c]!.content.content
        if (isParagraph(paragraph)) fill(paragraph, [item])
      }),
    )
    const remarks = [line('Remarks'), line('None so far.')]
    // One control object is shared by both paragraphs, which is what makes it a single block
    // control around the two and not one for each.
    const around = new CBlockContentControl(new CContentControlSettings({ alias: 'Remarks' }).share())
    for (const paragraph of remarks) paragraph.controls = [around]
    const header = new CHeaderFooterPart(document.headersFooters, 'header')
    const [headerLine] = header.content.content
    if (isParagraph(headerLine)) fill(headerLine, ['Send me a copy ', box('Copy', { checked: false })])
    // The header shows up only through this reference from the section; creating the part does not
    // attach it to a section here.
    document.lastSection.headerReference.default = header
    // Makes a framed rectangle, 90 wide and as high as asked, with the items in its first
    // paragraph, and returns it as an item that can stand in a line.
    const boxed = (height: number, ...items: readonly (string | ParagraphItem)[]) => {
      const size = { width: 90, height }
      const frame = createShape('rect', { x: 0, y: 0, ...size }, { theme: document.theme, isWordShape: true })
      // Takes away the style of the shape, so that the frame is described by the explicit line set
      // next.
      drawingFields.style.set(frame, undefined)
      shapeFields.ln.set(frame, new CLineSpec({ w: 12_700, fill: solidFillFromRgb(60, 60, 60) }))
      const [boxLine] = addTextContent(frame).content
      if (isParagraph(boxLine)) fill(boxLine, items)
      return inLine(frame, 90, height)
    }
    // The text of this control is as large as the box allows.
    const motto = boxed(12, control('Motto', { textForm: new CTextFormProps({ autoFit: true }) }))
    // The mark as a form goes on the drawing that holds the box, not on the control in it. That
    // drawing is the first element of the item returned by `inLine`, and the check gives it its
    // type.
    const [holder] = motto.elements
    if (holder instanceof CParagraphDrawing) holder.docPr = new CNvCommonProps({ form: true }).share()
    // The new document may already have content, so all of it is taken out before the form goes in
    // at index 0.
    document.takeOut(0, document.content.length)
    // Blocks appear in this order. "One night" and "Season" have the same `groupKey`, "stay",
    // which puts the two check boxes into one group, while the other boxes have no group.
    document.putIn(0, [
      line(title),
      line('Name: ', control('Name', { textForm: new CTextFormProps() })),
      line('Boat: ', control('Boat', { dropDownList: listOf('Dinghy', 'Sloop', 'Ketch') })),
      line('Home harbour: ', control('Home harbour', { comboBox: listOf('Northport', 'Southport') })),
      line(
        'Arrival: ',
        control('Arrival', { date: new CContentControlDate({ format: 'd MMMM yyyy', language: 1033 }) }),
      ),
      line('Electricity ', box('Electricity', { checked: false })),
      line(
        'One night ',
        box('One night', { checked: true, groupKey: 'stay' }),
        ' or the season ',
        box('Season', { groupKey: 'stay' }),
      ),
      table,
      line('Photo: ', control('Photo', { isPicture: true })),
      line('The harbour master answers within a day.'),
      ...remarks,
      line(
        boxed(
          14,
          'I agree ',
          box('Agreed', { checked: false }),
          ' Signed ',
          control('Signed', { textForm: new CTextFormProps() }),
        ),
      ),
      line(motto),
    ])
  })
  return document
}
