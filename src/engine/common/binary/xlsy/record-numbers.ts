/**
 * Every record and property number of saved spreadsheets but those of formats, which stand in `format-records`. A number that
 * was given stays; new ones follow after the last.
 */

/** The tables of a payload. */
export const XlsyTable = { SharedStrings: 0, Styles: 1, Workbook: 2, Worksheets: 3, Other: 4, Persons: 5 } as const

/** Records of the table of worksheets. */
export const WorksheetsRecord = { Worksheet: 0 } as const

export const SheetRecord = {
  WorksheetProp: 0,
  Cols: 1,
  SheetFormatPr: 2,
  SheetViews: 3,
  SheetPr: 4,
  PageMargins: 5,
  PageSetup: 6,
  PrintOptions: 7,
  HeaderFooter: 8,
  Hyperlinks: 9,
  MergeCells: 10,
  RowBreaks: 11,
  ColBreaks: 12,
  DataValidations: 13,
  SheetProtection: 14,
  ProtectedRanges: 15,
  UserAccessRanges: 16,
  ConditionalFormatting: 17,
  Timelines: 18,
  Controls: 19,
  SheetData: 20,
  /** A row with its cells, in older files. */
  Row: 21,
  AutoFilter: 22,
  SortState: 23,
  TableParts: 24,
  Drawings: 25,
  Comments: 26,
  ThreadedComments: 27,
  SparklineGroups: 28,
  CellWatches: 29,
  NamedSheetViews: 30,
  PivotTables: 31,
  Slicers: 32,
} as const

export const WorkbookRecord = {
  WorkbookPr: 0,
  DefinedNames: 1,
  CalcPr: 2,
  ExternalReferences: 3,
  TimelineCaches: 4,
  Metadata: 5,
  WorkbookProtection: 6,
  FileSharing: 7,
  XmlMaps: 8,
  Macros: 9,
  FirstFurtherPart: 10,
  SecondFurtherPart: 11,
  WorkbookView: 12,
  CoreProps: 13,
  AppProps: 14,
  PivotCaches: 15,
  SlicerCaches: 16,
} as const

export const OtherRecord = { ImageMap: 0, Theme: 1 } as const
