import { bool, enumeration, int32, part, record, string, type Fields } from '../../../common/base/records/records'
import { CTableCellProps } from '../props/cell-props'
import { CParagraphProps } from '../props/paragraph-props'
import { CTableRowProps } from '../props/row-props'
import { CRunProps } from '../props/run-props'
import { CTableProps } from '../props/table-props'

export const StyleType = { Paragraph: 1, Numbering: 2, Table: 3, Character: 4 } as const
export type StyleType = (typeof StyleType)[keyof typeof StyleType]

const formatting = {
  TextPr: part(CRunProps),
  ParaPr: part(CParagraphProps),
  TablePr: part(CTableProps),
  TableRowPr: part(CTableRowProps),
  TableCellPr: part(CTableCellProps),
}

/** Formatting that a table style gives to some of the cells. */
export class CTableStylePart extends record(formatting) {}

const tablePart = part(CTableStylePart)

/**
 * Formatting for the parts of a table. Bands are counted from the first row or column after the headers; the even ones
 * are the second, the fourth and so on.
 */
export class CTableStyleParts extends record({
  wholeTable: tablePart,
  bandedRow: tablePart,
  bandedRowEven: tablePart,
  bandedColumn: tablePart,
  bandedColumnEven: tablePart,
  firstRow: tablePart,
  lastRow: tablePart,
  firstColumn: tablePart,
  lastColumn: tablePart,
  topLeftCell: tablePart,
  topRightCell: tablePart,
  bottomLeftCell: tablePart,
  bottomRightCell: tablePart,
}) {}

/** Formatting of a style, or of a chain of styles together. */
export class CStyleFormatting extends record({ ...formatting, Parts: part(CTableStyleParts) }) {}

/** Returns only the formatting of a style, of a part of a table style, or of a document's defaults. */
export function formattingOf(
  source: Readonly<Fields<typeof formatting>> & { readonly Parts?: Readonly<CTableStyleParts> },
): CStyleFormatting {
  const { TextPr, ParaPr, TablePr, TableRowPr, TableCellPr, Parts = new CTableStyleParts() } = source
  return new CStyleFormatting({ TextPr, ParaPr, TablePr, TableRowPr, TableCellPr, Parts })
}

/** Properties of a style. It refers to other styles by id. */
export class CWordStyleProps extends record({
  Name: string,
  BasedOn: string,
  /** Style of a new paragraph after one with this style. If unset, it is the same style. */
  Next: string,
  Type: enumeration(StyleType).default(StyleType.Paragraph),
  /** Linked style. A paragraph style and a character style with the same formatting refer to each other. */
  Link: string,
  /** Order in lists of styles, which begin with the lowest number. */
  UiPriority: int32,
  /** Whether the style is offered in the short list of styles. */
  QFormat: bool,
  Hidden: bool,
  SemiHidden: bool,
  UnhideWhenUsed: bool,
  /** Whether a user has created the style. */
  Custom: bool,
  ...CStyleFormatting.rows,
}) {}

/** A document's defaults: the ids of its default styles, and the formatting below all styles. */
export class CStyleDefaults extends record({
  Paragraph: string,
  Character: string,
  Table: string,
  ListParagraph: string,
  Hyperlink: string,
  FootnoteReference: string,
  EndnoteReference: string,
  ContentsHeading: string,
  ...formatting,
}) {}
