/** Changes of text documents and classes of their objects, with the numbers from 11,000 to 11,299 (see `ZylDFH`). */
export const DocumentDFH = {
  Protection: 11001,
  RangeMark: 11002,

  CompatibilityMode: 11010,
  MirrorMargins: 11011,
  GutterAtTop: 11012,
  EvenAndOddHeaders: 11013,
  DefaultTab: 11014,
  TrackRevisions: 11015,
  Color: 11016,
  ListSeparator: 11017,
  DecimalSeparator: 11018,
  CompatibilityOptions: 11019,
  MathSettings: 11020,
  Background: 11030,
  ColorMap: 11031,
  CustomProperties: 11032,
  AppProperties: 11033,
  ProtectionProps: 11040,
} as const

/** Descriptions of undo steps of commands on a text document. The history itself doesn't use them. */
export const DocumentAction = {
  FormatText: 11101,
  FormatParagraphs: 11102,
  InsertParagraph: 11103,
  Remove: 11104,
  InsertBreak: 11105,
  InsertTable: 11106,
  ChangeTable: 11107,
  InsertText: 11108,
  ClickAndType: 11109,
  Revisions: 11110,
  Watermark: 11111,
  Settings: 11112,
  Protection: 11113,
  Paste: 11114,
  Fields: 11115,
  Links: 11116,
  Bookmarks: 11117,
  Drawings: 11118,
  /** Deletes text after the cursor. */
  RemoveBehind: 11119,
  HeaderFooter: 11120,
  Sections: 11121,
  Notes: 11122,
  Comments: 11125,
  /** Sets the value of a content control that is chosen instead of typed. */
  FormValue: 11123,
  Controls: 11124,
  Equations: 11126,
  /** Compares another document with this one, or merges it. */
  Compare: 11127,
} as const
