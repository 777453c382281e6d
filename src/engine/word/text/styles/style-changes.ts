import { RecordedList, references } from '../../../common/base/history/content-change'
import { recordedFields } from '../../../common/base/records/recorded-fields'
import { propsPlace } from '../../../common/drawing/format/format-object-base'
import type { CStyleCollection } from './style-collection'
import { StyleDFH } from './style-dfh'
import { CStyleDefaults, CWordStyleProps } from './style-props'
import { WordStyle } from './word-style'

/** The recorded setters of a style. */
export const styleFields = recordedFields(
  CWordStyleProps,
  propsPlace((style: WordStyle) => style.collection?.onChange()),
  {
    Name: StyleDFH.StyleName,
    BasedOn: StyleDFH.StyleBasedOn,
    Next: StyleDFH.StyleNext,
    Type: StyleDFH.StyleType,
    Link: StyleDFH.StyleLink,
    UiPriority: StyleDFH.StyleUiPriority,
    QFormat: StyleDFH.StyleQFormat,
    Hidden: StyleDFH.StyleHidden,
    SemiHidden: StyleDFH.StyleSemiHidden,
    UnhideWhenUsed: StyleDFH.StyleUnhideWhenUsed,
    Custom: StyleDFH.StyleCustom,
    TextPr: StyleDFH.StyleTextPr,
    ParaPr: StyleDFH.StyleParaPr,
    TablePr: StyleDFH.StyleTablePr,
    TableRowPr: StyleDFH.StyleTableRowPr,
    TableCellPr: StyleDFH.StyleTableCellPr,
    Parts: StyleDFH.StyleTableParts,
  },
)

/** The recorded setters of a document's defaults. */
export const styleDefaultFields = recordedFields(
  CStyleDefaults,
  propsPlace((styles: CStyleCollection) => styles.onChange()),
  {
    Paragraph: StyleDFH.DefaultParagraph,
    Character: StyleDFH.DefaultCharacter,
    Table: StyleDFH.DefaultTable,
    ListParagraph: StyleDFH.DefaultListParagraph,
    Hyperlink: StyleDFH.DefaultHyperlink,
    FootnoteReference: StyleDFH.DefaultFootnoteReference,
    EndnoteReference: StyleDFH.DefaultEndnoteReference,
    ContentsHeading: StyleDFH.DefaultContentsHeading,
    TextPr: StyleDFH.DefaultTextPr,
    ParaPr: StyleDFH.DefaultParaPr,
    TablePr: StyleDFH.DefaultTablePr,
    TableRowPr: StyleDFH.DefaultTableRowPr,
    TableCellPr: StyleDFH.DefaultTableCellPr,
  },
)

/** The styles of a collection, as changes of its content. */
export const styleList = new RecordedList<CStyleCollection, WordStyle>({
  addType: StyleDFH.CollectionAddStyles,
  removeType: StyleDFH.CollectionRemoveStyles,
  isSecondary: true,
  form: references(object => object instanceof WordStyle),
  items: styles => styles.styles,
  insert: (styles, position, added) => styles.putIn(position, added),
  remove: (styles, position, count) => styles.takeOut(position, count),
  after: styles => styles.onChange(),
})

/** Makes a paragraph style and a character style name each other. */
export function linkStyles(style: WordStyle, other: WordStyle): void {
  styleFields.Link.set(style, other.id)
  styleFields.Link.set(other, style.id)
}
