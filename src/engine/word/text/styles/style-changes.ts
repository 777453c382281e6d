/*
 * Defines the setters through which styles and document defaults are changed, so that each change
 * is recorded in the history. Every property is paired with the code that identifies its change.
 * After a change, the collection is notified: a style reports itself if it belongs to one, and the
 * defaults report for all styles. Assigning to the properties directly would bypass both the
 * record and the notification.
 */
import { recordedFields } from '../../../common/base/records/recorded-fields'
import { propsAccessor } from '../../../common/drawing/format/format-object-base'
import type { CStyleCollection } from './style-collection'
import { StyleDFH } from './style-dfh'
import { CStyleDefaults, CWordStyleProps } from './style-props'
import type { WordStyle } from './word-style'

/** Recorded setters for the properties of a style. */
export const styleFields = recordedFields(
  CWordStyleProps,
  propsAccessor((style: WordStyle) => style.collection?.onItemChanged(style)),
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

/** Recorded setters for a document's default styles and default formatting. */
export const styleDefaultFields = recordedFields(
  CStyleDefaults,
  {
    get: (styles: CStyleCollection) => styles.props,
    // Swaps the whole record instead of changing a field in it, because the current one is shared.
    put(styles, props) {
      styles.props = props
    },
    // Drops the compiled formatting and the name index, and marks the users of every style. A new
    // default paragraph style, for example, affects paragraphs that name no style.
    after: styles => styles.onDefaultsChanged(),
  },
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

/** Links a paragraph style and a character style to each other. */
export function linkStyles(style: WordStyle, other: WordStyle): void {
  // Both sides are set because a link is followed from either one. "heading 1" holds the id of
  // "Heading 1 Char", and the other way round.
  styleFields.Link.set(style, other.id)
  styleFields.Link.set(other, style.id)
}
