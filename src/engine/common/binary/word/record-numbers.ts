/**
 * Record and property numbers of saved text documents. Existing numbers must never change. New ones are added after the
 * last.
 */

/** Tables of a payload. */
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
  DeepTexts: 10,
} as const

export const ColorBlock = { auto: 0, kind: 1, tint: 2, shade: 3, fill: 4 } as const

/**
 * `Value` can be missing: the kind is then `clear` if there is a colour, otherwise `nil`. A theme
 * colour read from `Unifill` is used for `ThemeFill` too.
 */
export const ShadingProperty = {
  Value: 0,
  Color: 1,
  Fill: 2,
  Unifill: 3,
  ThemeFill: 4,
  ThemeColor: 5,
  FillRef: 6,
} as const

/**
 * `SizeMm` and `Size` are two ways to store one field. A `SizeMm` of 2 is read as a `Size` of 2
 * mm.
 */
export const BorderProperty = {
  Color: 0,
  SpaceMm: 1,
  Space: 2,
  SizeMm: 3,
  Size: 4,
  Value: 5,
  /** Reserved. This property is neither read nor written. */
  Extra: 6,
  ThemeColor: 7,
} as const

/** Borders of paragraphs, tables and cells. Each of them only has some of these. */
export const BorderSide = { Left: 0, Top: 1, Right: 2, Bottom: 3, InsideH: 4, InsideV: 5, Between: 6 } as const

/**
 * The first numbers tell who made a change and when, the later ones what it applies to. `Date` is
 * exact to the second and missing if there is no time. `ParaProps` is the record that
 * `trackedChange` uses for the earlier formatting of a paragraph.
 */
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

/**
 * `PrChange` contains the formatting before a tracked change, which is again a list of these
 * properties. Paragraphs use the same list for their `DefaultRunPr`, so a number has its meaning
 * there as well.
 */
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

/**
 * `Hint` lies between the fonts and the theme fonts, so a theme font has the number of its font
 * plus 5: `HAnsi` is 2 and `HAnsiTheme` is 7.
 */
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

/**
 * The names are also those of the fields in `CParagraphProps`, with two exceptions: `OutlineLevel`
 * is the field `ExtraParaValue`, and `SuppressLineNumbers` is `ExtraParaFlag`.
 */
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

/**
 * Only the first six are written. `LineValue` depends on `LineRule`: 360 is 1.5 lines as a
 * multiple, but 6.35 mm with `Exact`. `Before` and `After` are used when their counterparts in
 * twips are missing, and `Line` when `LineValue` is.
 */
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
/**
 * Tab stops are a list of `Stop` records, each of which contains a list of `TabStopProperty`.
 */
export const TabStopRecord = { Stop: 0 } as const
export const TabStopProperty = { Pos: 0, Value: 1, Leader: 2 } as const
/**
 * `NumId` is an integer in the file, but a string in the document.
 */
export const ListRefProperty = { NumId: 0, Lvl: 1 } as const

/**
 * `X` and `Y` can also carry an alignment: -4 means centred for `X` and top for `Y`. The writer
 * puts alignments in `XAlign` and `YAlign`, and never writes an offset as a number that would be
 * read as one.
 */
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

/** Margins of table cells. Each one is stored as a measure, with its type and a number. */
export const MarginSide = { Left: 0, Top: 1, Right: 2, Bottom: 3 } as const

export const TableRecord = { Props: 0, Grid: 1, Content: 2 } as const
export const GridRecord = { Columns: 0 } as const
export const GridColumnProperty = { Width: 0 } as const

/**
 * The numbers 3, 8 to 10 and 14 have no name here. They must not be filled, since new numbers go
 * after the last: the next one is 21.
 */
export const TableProperty = {
  StyleId: 0,
  Look: 1,
  Jc: 2,
  TableW: 4,
  TableCellMar: 5,
  TableBorders: 6,
  Shd: 7,
  Position: 11,
  TableLayout: 12,
  PrChange: 13,
  TableStyleRowBandSize: 15,
  TableStyleColBandSize: 16,
  TableCaption: 17,
  TableDescription: 18,
  TableInd: 19,
  TableCellSpacing: 20,
} as const

export const TableLookProperty = {
  FirstRow: 0,
  FirstColumn: 1,
  LastRow: 2,
  LastColumn: 3,
  BandedRows: 4,
  BandedColumns: 5,
} as const

export const TablePositionProperty = {
  HAnchor: 0,
  XMm: 1,
  HAlign: 2,
  VAnchor: 3,
  YMm: 4,
  VAlign: 5,
  Distances: 6,
  X: 7,
  Y: 8,
} as const

/**
 * The sides come in pairs: an even number for the `Mm` variant, and the next odd one for the same
 * side without it.
 */
export const DistanceProperty = {
  LeftMm: 0,
  Left: 1,
  TopMm: 2,
  Top: 3,
  RightMm: 4,
  Right: 5,
  BottomMm: 6,
  Bottom: 7,
} as const

/**
 * The gaps, such as 1, 2 and 6 to 11, stay empty for the same reason as in `TableProperty`. The
 * next free number is 19.
 */
export const RowProperty = {
  CantSplit: 0,
  Jc: 3,
  Height: 5,
  After: 12,
  Before: 13,
  TableHeader: 14,
  Removed: 15,
  Added: 16,
  PrChange: 17,
  TableCellSpacing: 18,
} as const
/**
 * Doesn't begin at 0: the values are 6 and 19, so they can't be derived from the order of the
 * names.
 */
export const HeightProperty = { HRule: 6, Value: 19 } as const
export const RowSpaceProperty = { Count: 0, Width: 1 } as const

/**
 * A number only has a meaning within its own list. `Shd` is 1 here, 7 for paragraphs and tables,
 * and 24 for runs.
 */
export const CellProperty = {
  GridSpan: 0,
  Shd: 1,
  TableCellBorders: 2,
  TableCellW: 3,
  VAlign: 4,
  VMerge: 5,
  TableCellMar: 6,
  PrChange: 10,
  TextDirection: 11,
  NoWrap: 13,
  HMerge: 15,
} as const

// Content of texts

export const BlockRecord = {
  Paragraph: 0,
  Table: 1,
  Sdt: 2,
  SectPr: 3,
  Background: 4,
  HostText: 5,
  LastMark: 6,
} as const

export const ParagraphRecord = { Props: 0, Content: 1 } as const

/** Records with the formatting of a paragraph and the properties of its mark. */
export const ParagraphPropsRecord = {
  Format: 0,
  MarkProps: 1,
  Section: 2,
  MarkContent: 3,
  MarkReview: 4,
} as const

/** Records of paragraphs, and of containers in them. Range marks can also be among the rows and cells of tables. */
export const ContentRecord = {
  Run: 0,
  FldSimple: 1,
  InlineSdt: 2,
  BookmarkStart: 3,
  BookmarkEnd: 4,
  MoveFromStart: 5,
  MoveFromEnd: 6,
  MoveToStart: 7,
  MoveToEnd: 8,
  PermStart: 9,
  PermEnd: 10,
  Hyperlink: 11,
  Ins: 12,
  Del: 13,
  MoveFrom: 14,
  MoveTo: 15,
  CommentStart: 16,
  CommentEnd: 17,
  CommentReference: 18,
  MathPara: 19,
  TableSdt: 20,
} as const

export const SdtRecord = { Props: 0, EndProps: 1, Content: 2 } as const
/** Settings of content controls. */
export const ControlRecord = {
  id: 0,
  tag: 1,
  alias: 2,
  lock: 3,
  appearance: 4,
  color: 5,
  placeholder: 6,
  isPlaceholderShown: 7,
  textPr: 8,
  isTemporary: 9,
  binding: 10,
  docPart: 11,
  checkBox: 12,
  isPicture: 13,
  comboBox: 14,
  dropDownList: 15,
  date: 16,
  isEquation: 17,
  isPlainText: 18,
  form: 19,
  textForm: 20,
  pictureForm: 21,
  complexForm: 22,
  borderColor: 23,
  shadingColor: 24,
} as const
export const ControlListRecord = { Item: 0 } as const
export const SimpleFieldRecord = { Instr: 0, Content: 1 } as const
export const HyperlinkRecord = { Address: 0, Anchor: 1, Tooltip: 2, Frame: 3, Content: 4 } as const
/**
 * The end of a bookmark may have just the `Id`. The reader then finds the name in `bookmarkNames`.
 */
export const BookmarkRecord = { Id: 0, Name: 1 } as const
export const MoveRecord = { Id: 0 } as const
export const PermissionRecord = {
  Id: 0,
  firstColumn: 1,
  lastColumn: 2,
  displacedBy: 3,
  editor: 4,
  group: 5,
} as const

export const RunRecord = { Props: 0, Content: 1 } as const

/**
 * A drawing that can't be shown is kept as bytes under the number `Drawing`, so that it is saved
 * as the same kind of item.
 */
export const RunContentRecord = {
  Text: 0,
  /** Text of a form's page number. */
  TextAlt: 1,
  Tab: 2,
  Break: 3,
  FootnoteReference: 4,
  FootnoteMark: 5,
  EndnoteReference: 6,
  EndnoteMark: 7,
  FieldChar: 8,
  InstructionText: 9,
  Separator: 10,
  ContinuationSeparator: 11,
  Drawing: 12,
  MoveMark: 13,
} as const
/**
 * `Id` is the number by which the read state finds the note's content. A second reference to the
 * same note gets a copy of it.
 */
export const NoteReferenceRecord = { Id: 0, CustomMark: 1 } as const
export const FieldCharRecord = { Kind: 0, Locked: 1, FormData: 2 } as const
/** Data of older form fields. Other records of this data are not read, but saved again unchanged. */
export const FormDataRecord = { CheckBox: 1 } as const
/** Records of a tick box. `Size` is in half points. */
export const FormCheckBoxRecord = { Size: 0, IsTickedAtFirst: 1, IsTicked: 2 } as const

/**
 * Rows can have range marks of `ContentRecord` among them, so their number must differ from all of
 * those. These end at 20 now and must not reach 30.
 */
export const TableContentRecord = { Row: 30 } as const
export const RowRecord = { Props: 0, Content: 1 } as const
/**
 * Must stay apart from `ContentRecord` like `Row`. Marks found between cells wait in
 * `pendingMarks` for the next paragraph.
 */
export const RowContentRecord = { Cell: 31 } as const
/** Records of a table cell. The text of a deeply nested cell is stored separately: see `deep-texts`. */
export const CellRecord = { Props: 0, Content: 1, DeepText: 2 } as const

// Sections, headers and notes

export const SectionRecord = {
  PgSz: 0,
  PgMar: 1,
  Flags: 2,
  Headers: 3,
  Footers: 4,
  PageNumbering: 5,
  LineNumbering: 6,
  Columns: 7,
  PgBorders: 8,
  FootnotePr: 9,
  EndnotePr: 10,
  RtlGutter: 11,
} as const
export const PageSizeProperty = { w: 0, h: 1, orient: 2 } as const
/**
 * Each `Mm` variant has the number of its margin plus 7: `top` is 1 and `topMm` is 8. `gutter` has
 * no such variant.
 */
export const PageMarginProperty = {
  left: 0,
  top: 1,
  right: 2,
  bottom: 3,
  header: 4,
  footer: 5,
  gutter: 6,
  leftMm: 7,
  topMm: 8,
  rightMm: 9,
  bottomMm: 10,
  headerMm: 11,
  footerMm: 12,
} as const
export const SectionFlag = { TitlePg: 0, EvenAndOdd: 1, Type: 2 } as const
export const PartReferenceRecord = { Ref: 0 } as const
export const PageNumberingProperty = { start: 0, format: 1 } as const
export const LineNumberingProperty = { countBy: 0, start: 1, distance: 2, restart: 3 } as const
export const ColumnsRecord = { equalWidth: 0, num: 1, sep: 2, space: 3, Column: 4 } as const
export const ColumnProperty = { w: 0, space: 1 } as const
export const NoteSettingsProperty = { numFmt: 0, numRestart: 1, numStart: 2, pos: 3 } as const
/**
 * The sides don't have the numbers of `BorderSide`: `Top` is 6 here and 1 there. The two can't
 * stand in for each other.
 */
export const PageBordersRecord = {
  Display: 0,
  OffsetFrom: 1,
  ZOrder: 2,
  Bottom: 3,
  Left: 4,
  Right: 5,
  Top: 6,
} as const
/**
 * Differs from `BorderProperty` in its numbers: `Size` is 2 here and 4 there.
 */
export const PageBorderProperty = { Color: 0, Space: 1, Size: 2, ThemeColor: 3, Value: 4 } as const

/** Kinds of headers and footers. */
export const HeaderFooterKind = { default: 0, even: 1, first: 2 } as const
export const HeadersFootersRecord = { Headers: 0, Footers: 1 } as const
export const HeaderFooterRecord = { Content: 5 } as const
export const NoteRecord = { Entry: 0, Type: 1, Id: 2, Content: 3 } as const
export const BackgroundProperty = { Color: 0, ThemeColor: 1, Shape: 2 } as const

// Styles, lists, comments and settings

/** Formatting that styles, the parts of table styles and the defaults of a document have in common. */
export const FormattingProperty = { TextPr: 0, ParaPr: 1, TablePr: 2, TableRowPr: 3, TableCellPr: 4 } as const

export const StylesRecord = { Defaults: 0, Style: 1 } as const
/**
 * Takes 0 to 4 from `FormattingProperty`, so its own numbers begin at 5. A sixth entry in
 * `FormattingProperty` can't get the number 5, as it would clash with `Parts` here and with
 * `Paragraph` in `StyleDefaultsProperty`.
 */
export const StyleProperty = {
  ...FormattingProperty,
  Parts: 5,
  Id: 6,
  Name: 7,
  BasedOn: 8,
  Next: 9,
  Type: 10,
  Link: 11,
  UiPriority: 12,
  QFormat: 13,
  Hidden: 14,
  SemiHidden: 15,
  UnhideWhenUsed: 16,
  Custom: 17,
} as const
export const TableStylePartRecord = {
  wholeTable: 0,
  bandedRow: 1,
  bandedRowEven: 2,
  bandedColumn: 3,
  bandedColumnEven: 4,
  firstRow: 5,
  lastRow: 6,
  firstColumn: 7,
  lastColumn: 8,
  topLeftCell: 9,
  topRightCell: 10,
  bottomLeftCell: 11,
  bottomRightCell: 12,
} as const
/**
 * Shares 0 to 4 with `StyleProperty`, but the rest differs: 5 is `Paragraph` here and `Parts`
 * there.
 */
export const StyleDefaultsProperty = {
  ...FormattingProperty,
  Paragraph: 5,
  Character: 6,
  Table: 7,
  ListParagraph: 8,
  Hyperlink: 9,
  FootnoteReference: 10,
  EndnoteReference: 11,
  ContentsHeading: 12,
} as const

export const NumberingRecord = { Definition: 0, List: 1 } as const
export const DefinitionProperty = { Id: 0, StyleLink: 1, NumStyleLink: 2, Kind: 3, Levels: 4 } as const
/**
 * `Id` is a number of the file. On reading, `listIds` translates it to the id that the list has in
 * the document.
 */
export const ListProperty = { Id: 0, Definition: 1, Overrides: 2 } as const
export const ListLevelProperty = {
  Jc: 0,
  Format: 1,
  PStyle: 2,
  Start: 3,
  Restart: 4,
  Suff: 5,
  TextPr: 6,
  ParaPr: 7,
  LvlText: 8,
  Legacy: 9,
  IsLegal: 10,
} as const
export const LegacyNumberingProperty = { Legacy: 0, Indent: 1, Space: 2 } as const
export const LevelOverrideProperty = { Index: 0, Level: 1, Start: 2 } as const

/** Record type in lists whose records are all of one kind. */
export const ListEntry = 0

/**
 * `Id` is also just a number of the file, which `commentIds` translates on reading.
 */
export const CommentProperty = {
  Id: 0,
  Text: 1,
  UserId: 2,
  UserName: 3,
  Initials: 4,
  Time: 5,
  UtcTime: 6,
  IsSolved: 7,
  QuoteText: 8,
  Replies: 9,
} as const

/**
 * `DocumentProtection` is missing if no protection property is set.
 */
export const SettingsRecord = {
  Compatibility: 0,
  MathSettings: 1,
  ColorMap: 2,
  DocumentProtection: 3,
  WriteProtection: 4,
  Settings: 5,
} as const
/**
 * 1 to 3 have no name here and stay unused, as new numbers go after 5.
 */
export const CompatibilityRecord = { Setting: 0, FirstFlags: 4, SecondFlags: 5 } as const
export const CompatibilitySettingRecord = { Name: 0, Uri: 1, Value: 2 } as const
export const SettingsProperty = {
  mirrorMargins: 0,
  gutterAtTop: 1,
  evenAndOddHeaders: 2,
  defaultTab: 3,
  trackRevisions: 4,
  color: 5,
  listSeparator: 6,
  decimalSeparator: 7,
} as const
/**
 * Passed whole to `recordList` for `CDocProtectProps`, so each name must be that of a field there.
 * Renaming one must leave its number as it is.
 */
export const ProtectionRecord = {
  hashAlgorithm: 0,
  editType: 1,
  isEnforced: 2,
  restrictsFormatting: 3,
  hashValue: 4,
  saltValue: 5,
  spinCount: 6,
  legacy7: 7,
  legacy8: 8,
  legacy9: 9,
  legacyAlgorithm: 10,
  legacy11: 11,
  legacy12: 12,
  legacy13: 13,
  legacy14: 14,
  legacy15: 15,
} as const

/**
 * Only `Core` is read into the document. `App`, `Custom` and unknown types are carried along as
 * bytes.
 */
export const PropertiesRecord = { App: 0, Core: 1, Custom: 2 } as const

/**
 * Apart from `Graphic`, the names are fields of `CStoredDrawing`, whose form takes the numbers
 * from here. A new name therefore needs a field there. A number is written as a single byte, so it
 * can't exceed 255.
 */
export const DrawingProperty = {
  DrawingType: 0,
  Extent: 1,
  EffectExtent: 2,
  PositionH: 3,
  PositionV: 4,
  SimplePos: 5,
  SimpleX: 6,
  SimpleY: 7,
  SizeRelH: 8,
  SizeRelV: 9,
  WrapKind: 10,
  WrapPolygon: 11,
  DistT: 12,
  DistB: 13,
  DistL: 14,
  DistR: 15,
  AllowOverlap: 16,
  BehindDoc: 17,
  Hidden: 18,
  LayoutInCell: 19,
  Locked: 20,
  RelativeHeight: 21,
  DocPr: 22,
  Graphic: 23,
} as const
export const DrawingExtentProperty = { Width: 0, Height: 1 } as const
export const EffectExtentProperty = { Left: 0, Top: 1, Right: 2, Bottom: 3 } as const
/**
 * Serves both `PositionH` and `PositionV`. The property around it tells which one is meant.
 */
export const DrawingPositionProperty = { RelativeFrom: 0, Align: 1, Value: 2, Percent: 3 } as const
export const RelativeSizeProperty = { RelativeFrom: 0, Percent: 1 } as const
/**
 * `points` is a list of `ListEntry` records, each with the `x` and `y` of one point.
 */
export const WrapPolygonProperty = { edited: 0, points: 1 } as const
/**
 * Relative to the drawing's box: 0 is one edge and `relativeUnits` the opposite one, whatever the
 * size of the drawing.
 */
export const PointProperty = { x: 0, y: 1 } as const
/**
 * `id` is unique within a saved file, because saving replaces 0 and repeated ids. A drawing with
 * `hidden` set is loaded as bytes and not shown.
 */
export const DocPrRecord = {
  id: 0,
  name: 1,
  hidden: 2,
  title: 3,
  descr: 4,
  form: 5,
  hlinkClick: 6,
  hlinkHover: 7,
} as const
