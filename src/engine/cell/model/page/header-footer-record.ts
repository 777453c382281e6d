import { bool, record, string } from '../../../common/base/records/records'

/** What is printed above and below a sheet. The texts stand here with their codes: see `header-footer-text`. */
export class HeaderFooterRecord extends record({
  alignWithMargins: bool.default(true),
  differentFirst: bool.default(false),
  differentOddEven: bool.default(false),
  scaleWithDoc: bool.default(true),
  evenFooter: string,
  evenHeader: string,
  firstFooter: string,
  firstHeader: string,
  oddFooter: string,
  oddHeader: string,
}) {}
