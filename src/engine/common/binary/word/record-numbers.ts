/** Every record and property number of saved text documents. A number that was given stays; new ones follow after the last. */

/** The tables of a payload. */
export const DocyTable = {
  Content: 0,
  HeadersFooters: 1,
  Footnotes: 2,
  Endnotes: 3,
  Settings: 4,
  Other: 5,
  Styles: 6,
  Numbering: 7,
  Comments: 8,
  Properties: 9,
} as const

export const ColorBlock = { auto: 0, kind: 1, tint: 2, shade: 3, fill: 4 } as const

export const ShadingProperty = {
  Value: 0,
  Color: 1,
  Fill: 2,
  Unifill: 3,
  ThemeFill: 4,
  ThemeColor: 5,
  FillRef: 6,
} as const

export const BorderProperty = {
  Color: 0,
  SpaceMm: 1,
  Space: 2,
  SizeMm: 3,
  Size: 4,
  Value: 5,
  /** Means nothing here. */
  Extra: 6,
  ThemeColor: 7,
} as const

/** Of paragraphs, tables and cells; each has some of them. */
export const BorderSide = { Left: 0, Top: 1, Right: 2, Bottom: 3, InsideH: 4, InsideV: 5, Between: 6 } as const

export const ReviewRecord = {
  Id: 0,
  Author: 1,
  Date: 2,
  UserId: 3,
  Content: 4,
  MathContent: 5,
  RunProps: 6,
  ParaProps: 7,
  TableGrid: 8,
  TableProps: 9,
  RowProps: 10,
  CellProps: 11,
} as const

export const RunProperty = {
  Bold: 0,
  Italic: 1,
  Strikeout: 2,
  Underline: 3,
  FontFamily: 4,
  FontSize: 5,
  Color: 6,
  VertAlign: 7,
  Highlight: 8,
  RStyle: 9,
  Spacing: 10,
  DStrikeout: 11,
  Caps: 12,
  SmallCaps: 13,
  Position: 14,
  RFonts: 15,
  BoldCS: 16,
  ItalicCS: 17,
  FontSizeCS: 18,
  CS: 19,
  RTL: 20,
  Lang: 21,
  Unifill: 22,
  FontRef: 23,
  Shd: 24,
  ExtraFlag: 25,
  ExtraKind: 26,
  TextOutline: 27,
  TextFill: 28,
  HighlightColor: 29,
  WordOnlyValue: 30,
  PrChange: 31,
} as const

export const RunFontsProperty = {
  Latin: 0,
  EastAsia: 1,
  HAnsi: 2,
  CS: 3,
  Hint: 4,
  LatinTheme: 5,
  EastAsiaTheme: 6,
  HAnsiTheme: 7,
  CSTheme: 8,
} as const

export const LanguageProperty = { Val: 0, EastAsia: 1, Bidi: 2 } as const

export const ParagraphProperty = {
  ContextualSpacing: 0,
  Ind: 1,
  Jc: 2,
  KeepLines: 3,
  KeepNext: 4,
  PageBreakBefore: 5,
  Spacing: 6,
  Shd: 7,
  Brd: 8,
  WidowControl: 9,
  Tabs: 10,
  NumPr: 11,
  PStyle: 12,
  FramePr: 13,
  OutlineLevel: 14,
  DefaultRunPr: 15,
  Bullet: 16,
  Lvl: 17,
  DefaultTab: 18,
  LineSpacingReduction: 19,
  SuppressLineNumbers: 20,
  Bidi: 21,
  PrChange: 22,
} as const

export const SpacingProperty = {
  LineValue: 0,
  LineRule: 1,
  BeforeAuto: 2,
  BeforeTwips: 3,
  AfterAuto: 4,
  AfterTwips: 5,
  Line: 6,
  Before: 7,
  After: 8,
} as const

export const IndentProperty = { Left: 0, Right: 1, FirstLine: 2 } as const
export const TabStopRecord = { Stop: 0 } as const
export const TabStopProperty = { Pos: 0, Value: 1, Leader: 2 } as const
export const ListRefProperty = { NumId: 0, Lvl: 1 } as const

export const FrameProperty = {
  DropCap: 0,
  H: 1,
  HAnchor: 2,
  HRule: 3,
  HSpace: 4,
  Lines: 5,
  VAnchor: 6,
  VSpace: 7,
  W: 8,
  Wrap: 9,
  X: 10,
  XAlign: 11,
  Y: 12,
  YAlign: 13,
} as const
