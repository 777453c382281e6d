import { bool, record, string } from '../../../common/base/records/records'

/**
 * Headers and footers of a printed sheet. The texts contain codes, such as for the page number: see
 * `header-footer-text`.
 */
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
