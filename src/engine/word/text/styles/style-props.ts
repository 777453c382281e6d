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

/** What a table style says about some of the cells. */
export class CTableStylePart extends record(formatting) {}

const tablePart = part(CTableStylePart)

/** Bands are counted from the first row or column that is no header; the even ones are the second, the fourth and so on. */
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

/** The formatting that a style has, or a chain of styles together. */
export class CStyleFormatting extends record({ ...formatting, Parts: part(CTableStyleParts) }) {}

/** The formatting alone of a style, a part of one, or a document's defaults. */
export function formattingOf(
  source: Readonly<Fields<typeof formatting>> & { readonly Parts?: Readonly<CTableStyleParts> },
): CStyleFormatting {
  const { TextPr, ParaPr, TablePr, TableRowPr, TableCellPr, Parts = new CTableStyleParts() } = source
  return new CStyleFormatting({ TextPr, ParaPr, TablePr, TableRowPr, TableCellPr, Parts })
}

/** What a style holds. References to other styles are their ids. */
export class CWordStyleProps extends record({
  Name: string,
  BasedOn: string,
  /** The style of a new paragraph behind one of this style; unset: the same. */
  Next: string,
  Type: enumeration(StyleType).default(StyleType.Paragraph),
  /** A paragraph style and a character style with the same look name each other. */
  Link: string,
  /** Lists of styles begin with the lowest. */
  UiPriority: int32,
  /** The style is offered in the short list. */
  QFormat: bool,
  Hidden: bool,
  SemiHidden: bool,
  UnhideWhenUsed: bool,
  /** The style was made by a user. */
  Custom: bool,
  ...CStyleFormatting.rows,
}) {}

/** What holds where no style says anything: the ids of the styles that are meant, and the records under every style. */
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
