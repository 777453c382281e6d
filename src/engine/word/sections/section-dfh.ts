/**
 * Numbers from 11,500 to 11,999, which identify recorded changes of sections, headers, footers and notes, and the
 * classes of these objects.
 */
export const SectionDFH = {
  Section: 11500,
  HeaderFooter: 11501,
  Note: 11502,

  Type: 11510,
  PageSize: 11511,
  Margins: 11512,
  PageBorders: 11513,
  PageNumbering: 11514,
  TitlePage: 11515,
  RtlGutter: 11516,
  Columns: 11517,
  FootnoteSettings: 11518,
  EndnoteSettings: 11519,
  LineNumbering: 11520,

  HeaderFirst: 11530,
  HeaderDefault: 11531,
  HeaderEven: 11532,
  FooterFirst: 11533,
  FooterDefault: 11534,
  FooterEven: 11535,
} as const
