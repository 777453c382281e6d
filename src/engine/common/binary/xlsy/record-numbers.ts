/**
 * Numbers of the records and properties in saved spreadsheets. Those of slicers are in `slicer-forms`. A number never
 * changes its meaning. New ones are added after the last.
 */

/** Numbers of the tables that a payload consists of. */
export const XlsyTable = { SharedStrings: 0, Styles: 1, Workbook: 2, Worksheets: 3, Other: 4, Persons: 5 } as const

/** Numbers of the records in the table of worksheets. */
export const WorksheetsRecord = { Worksheet: 0 } as const

/**
 * The numbers also set the order in which a sheet's records are written, since `RecordKinds` sorts
 * its kinds by them. Records that no kind can read are kept only if they are in the list passed to
 * `sheetRecords`, and they follow after the others.
 */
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
  /** A row with its cells. Only older files have it. */
  Row: 21,
  AutoFilter: 22,
  SortState: 23,
  TableParts: 24,
  Drawings: 25,
  Comments: 26,
  SparklineGroups: 27,
  CellWatches: 28,
  NamedSheetViews: 29,
  PivotTables: 30,
  Slicers: 31,
  HeaderFooterPictures: 32,
} as const

/**
 * Written in the order of the numbers, like the records of sheets. The caches of pivot tables
 * belong to the workbook, while the tables that refer to them are records of their sheets.
 */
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

/**
 * `otherRecords` keeps both unchanged as long as no kind is registered for them.
 */
export const OtherRecord = { ImageMap: 0, Theme: 1 } as const

// Texts and styles

export const SharedStringRecord = { Si: 0 } as const
/**
 * `Text` is 0 here but 1 inside a run, so the two lists can't stand in for each other.
 */
export const SiRecord = { Text: 0, Run: 1 } as const
export const RunRecord = { RunProps: 0, Text: 1 } as const

/**
 * Numbers of the lists in the styles table. `extraStyles` holds the formats of named cell styles,
 * `extraStyleCollection` the styles of timelines.
 */
export const stylesNumbers = {
  borders: 0,
  fills: 1,
  fonts: 2,
  numberFormats: 3,
  cellXfs: 4,
  cellStyles: 5,
  tableStyles: 6,
  dxfs: 7,
  slicerStyleDxfs: 8,
  slicerStyles: 9,
  extraStyles: 10,
  extraStyleCollection: 11,
} as const

/** Number of every entry in lists that have only one kind of entry. */
export const listEntry = 0

/**
 * As in spreadsheet XML, `borderId`, `fillId` and `fontId` are positions in the lists of the
 * styles table, so those lists must keep their order. `numFmtId` is the id of a number format, not
 * a position.
 */
export const xfNumbers = {
  applyAlignment: 0,
  applyBorder: 1,
  applyFill: 2,
  applyFont: 3,
  applyNumberFormat: 4,
  borderId: 5,
  fillId: 6,
  fontId: 7,
  numFmtId: 8,
  quotePrefix: 9,
  pivotButton: 10,
  xfId: 11,
  alignment: 12,
  applyProtection: 13,
  protection: 14,
} as const
/**
 * Protection of single cells by their format. It takes effect once the sheet itself is protected,
 * which `sheetProtectionNumbers` describes.
 */
export const protectionNumbers = { locked: 0, hidden: 1 } as const
export const cellStyleNumbers = { builtinId: 0, customBuiltin: 1, hidden: 2, level: 3, name: 4, xfId: 5 } as const

export const tableStylesNumbers = { defaultTableStyle: 0, defaultPivotStyle: 1, styles: 2 } as const
export const tableStyleNumbers = { name: 0, displayName: 1, pivot: 2, table: 3 } as const
/**
 * These go on from 3, the last of `tableStyleNumbers`, so the two sets don't overlap. A further
 * property of either has to start at 32.
 */
export const tableElementNumbers = {
  blankRow: 4,
  firstColumn: 5,
  firstColumnStripe: 6,
  firstColumnSubheading: 7,
  firstHeaderCell: 8,
  firstRowStripe: 9,
  firstRowSubheading: 10,
  firstSubtotalColumn: 11,
  firstSubtotalRow: 12,
  firstTotalCell: 13,
  headerRow: 14,
  lastColumn: 15,
  lastHeaderCell: 16,
  lastTotalCell: 17,
  pageFieldLabels: 18,
  pageFieldValues: 19,
  secondColumnStripe: 20,
  secondColumnSubheading: 21,
  secondRowStripe: 22,
  secondRowSubheading: 23,
  secondSubtotalColumn: 24,
  secondSubtotalRow: 25,
  thirdColumnSubheading: 26,
  thirdRowSubheading: 27,
  thirdSubtotalColumn: 28,
  thirdSubtotalRow: 29,
  totalRow: 30,
  wholeTable: 31,
} as const
/**
 * As in spreadsheet XML, `size` is the number of rows or columns in one stripe.
 */
export const styleElementNumbers = { dxf: 0, size: 1 } as const

export const slicerStylesNumbers = { defaultStyle: 0, styles: 1 } as const
/**
 * The elements start at 1. Names that table styles have too get other numbers here: `wholeTable`
 * is 9 instead of 31, and `headerRow` 10 instead of 14.
 */
export const slicerElementNumbers = {
  unselectedItemWithData: 1,
  selectedItemWithData: 2,
  unselectedItemWithNoData: 3,
  selectedItemWithNoData: 4,
  hoveredUnselectedItemWithData: 5,
  hoveredSelectedItemWithData: 6,
  hoveredUnselectedItemWithNoData: 7,
  hoveredSelectedItemWithNoData: 8,
  wholeTable: 9,
  headerRow: 10,
} as const

// Rows and cells

export const formulaNumbers = {
  aca: 0,
  bx: 1,
  ca: 2,
  del1: 3,
  del2: 4,
  dt2D: 5,
  dtr: 6,
  r1: 7,
  r2: 8,
  ref: 9,
  si: 10,
  t: 11,
  text: 12,
  cm: 13,
} as const
/**
 * Properties of the older record `SheetRecord.Row`, which holds its cells as property 7. They are
 * still needed to open such files.
 */
export const oldRowNumbers = {
  row: 0,
  style: 1,
  height: 2,
  customHeight: 3,
  hidden: 4,
  outlineLevel: 5,
  collapsed: 6,
  cells: 7,
} as const
export const oldCellNumbers = { ref: 0, refRowCol: 1, style: 2, type: 3, formula: 4, value: 5 } as const
/**
 * One entry describes a run of columns from `min` to `max`, so neighbors with equal settings can
 * share it. Note that `max` has the lower number.
 */
export const columnNumbers = {
  bestFit: 0,
  hidden: 1,
  max: 2,
  min: 3,
  style: 4,
  width: 5,
  customWidth: 6,
  outlineLevel: 7,
  collapsed: 8,
} as const

// The workbook

export const workbookPrNumbers = {
  date1904: 0,
  filterPrivacy: 1,
  hidePivotFieldList: 2,
  showPivotChartFilter: 3,
  updateLinks: 4,
} as const
/**
 * As in spreadsheet XML, a name without `localSheetId` belongs to the whole workbook, so the same
 * name can occur once more for each sheet.
 */
export const definedNameNumbers = { name: 0, reference: 1, localSheetId: 2, hidden: 3 } as const
/**
 * `maximumIterations` and `maximumChange` matter when `iterative` is on: circular formulas are
 * then repeated until either limit is reached.
 */
export const calcPrNumbers = {
  calcId: 0,
  calcMode: 1,
  fullCalcOnLoad: 2,
  refMode: 3,
  iterative: 4,
  maximumIterations: 5,
  maximumChange: 6,
  fullPrecision: 7,
  calcCompleted: 8,
  calcOnSave: 9,
  concurrentCalc: 10,
  concurrentManualCount: 11,
  forceFullCalc: 12,
} as const
export const workbookViewNumbers = { activeSheet: 0 } as const
/**
 * Two passwords have their own hashes, with numbers 4 to 7 for revisions and 8 to 11 for the
 * workbook. A hash can be checked only with the algorithm, salt and spin count it was made with,
 * so each four belong together.
 */
export const workbookProtectionNumbers = {
  lockStructure: 0,
  lockWindows: 1,
  lockRevision: 2,
  workbookPassword: 3,
  revisionsAlgorithmName: 4,
  revisionsSpinCount: 5,
  revisionsHashValue: 6,
  revisionsSaltValue: 7,
  workbookAlgorithmName: 8,
  workbookSpinCount: 9,
  workbookHashValue: 10,
  workbookSaltValue: 11,
} as const
/**
 * The first five properties have the same numbers as in `sheetProtectionNumbers`.
 */
export const fileSharingNumbers = {
  algorithmName: 0,
  spinCount: 1,
  hashValue: 2,
  saltValue: 3,
  password: 4,
  userName: 5,
  readOnly: 6,
} as const
export const corePropsNumbers = {
  title: 0,
  creator: 1,
  lastModifiedBy: 2,
  revision: 3,
  created: 4,
  modified: 5,
  category: 6,
  contentStatus: 7,
  description: 8,
  identifier: 9,
  keywords: 10,
  language: 11,
  lastPrinted: 12,
  subject: 13,
  version: 14,
} as const

/**
 * The names are capitalized as the elements are in the XML of extended document properties, unlike
 * the other lists here.
 */
export const appPropsNumbers = {
  Template: 0,
  Manager: 1,
  Company: 2,
  Pages: 3,
  Words: 4,
  Characters: 5,
  PresentationFormat: 6,
  Lines: 7,
  Paragraphs: 8,
  Slides: 9,
  Notes: 10,
  TotalTime: 11,
  HiddenSlides: 12,
  MMClips: 13,
  ScaleCrop: 14,
  LinksUpToDate: 15,
  CharactersWithSpaces: 16,
  SharedDoc: 17,
  HyperlinkBase: 18,
  HyperlinksChanged: 19,
  Application: 20,
  AppVersion: 21,
  DocSecurity: 22,
} as const

// Links to other workbooks

export const externalReferenceNumbers = { fileKey: 0, instanceId: 1, book: 2, rawLink1: 3, rawLink2: 4 } as const
/**
 * The data of another workbook as last seen, nested by sheet, row and cell.
 */
export const externalBookNumbers = { id: 0, sheetNames: 1, definedNames: 2, sheetDataSets: 3 } as const
export const externalNameNumbers = { name: 0, reference: 1, sheetIndex: 2 } as const
export const externalRowNumbers = { rowNumber: 0, cells: 1 } as const
/**
 * `value` has to be read together with `valueType`, since the same characters can be a number, a
 * text or a boolean.
 */
export const externalCellNumbers = { reference: 0, value: 1, valueType: 2 } as const

// Cell metadata

export const metadataNumbers = { types: 0, strings: 1, mdx: 2, cells: 3, values: 4, future: 5 } as const
/**
 * As in spreadsheet XML, the properties from `ghostRow` on are flags, most of them about whether a
 * cell's metadata outlives one action, such as copying, merging or clearing.
 */
export const metadataTypeNumbers = {
  name: 0,
  minSupportedVersion: 1,
  ghostRow: 2,
  ghostCol: 3,
  onEdit: 4,
  onDelete: 5,
  onCopy: 6,
  pasteAll: 7,
  pasteFormulas: 8,
  pasteValues: 9,
  pasteFormats: 10,
  pasteComments: 11,
  pasteDataValidation: 12,
  pasteBorders: 13,
  pasteColWidths: 14,
  pasteNumberFormats: 15,
  onMerge: 16,
  splitFirst: 17,
  splitAll: 18,
  rowColShift: 19,
  clearAll: 20,
  clearFormats: 21,
  clearContents: 22,
  clearComments: 23,
  assign: 24,
  coerce: 25,
  adjust: 26,
  cellMeta: 27,
} as const
/**
 * Refers to metadata by type and value instead of containing it, so the lists it refers to must
 * keep their order.
 */
export const metadataReferenceNumbers = { type: 0, value: 1 } as const
/**
 * As in spreadsheet XML, an entry has one of `tuple`, `set`, `memberProperty` and `kpi`. The name
 * indexes here and in the lists below are positions among the metadata's strings.
 */
export const mdxNumbers = { nameIndex: 0, functionKind: 1, tuple: 2, set: 3, memberProperty: 4, kpi: 5 } as const
export const mdxTupleNumbers = {
  memberCount: 0,
  culture: 1,
  styleIndex: 2,
  formatIndex: 3,
  backColor: 4,
  foreColor: 5,
  italic: 6,
  bold: 7,
  underline: 8,
  strike: 9,
  members: 10,
} as const
export const mdxSetNumbers = { count: 0, nameIndex: 1, sortOrder: 2, members: 3 } as const
export const mdxPropertyNumbers = { nameIndex: 0, propertyIndex: 1 } as const
export const mdxKpiNumbers = { nameIndex: 0, kpiIndex: 1, property: 2 } as const
/** Numbers of one type's extended cell metadata: its blocks and the type's name. */
export const futureMetadataNumbers = { blocks: 0, name: 1 } as const
/**
 * A block holds data for dynamic arrays or for rich values, depending on the type it belongs to.
 */
export const futureBlockNumbers = { dynamicArray: 0, richValue: 1 } as const
export const dynamicArrayNumbers = { isDynamic: 0, isCollapsed: 1 } as const

// Timelines

export const timelineCacheNumbers = {
  name: 0,
  sourceName: 1,
  uid: 2,
  pivotTables: 3,
  pivotFilter: 4,
  state: 5,
} as const
/**
 * `selection` and `bounds` are both date ranges with the numbers of `timelineRangeNumbers`.
 * Because of `pivotCacheId`, `numbersOf` in `pivot-records` still saves caches without tables
 * while the workbook has timelines.
 */
export const timelineStateNumbers = {
  name: 0,
  singleRangeFilterState: 1,
  pivotCacheId: 2,
  minimalRefreshVersion: 3,
  lastRefreshVersion: 4,
  filterType: 5,
  selection: 6,
  bounds: 7,
} as const
export const timelineRangeNumbers = { startDate: 0, endDate: 1 } as const
export const timelinePivotFilterNumbers = {
  name: 0,
  description: 1,
  useWholeDay: 2,
  id: 3,
  fld: 4,
  autoFilter: 5,
} as const
/**
 * A pivot table is found by its name and sheet, not by an id. For tables that were renamed after
 * opening, `pivot-records` registers a function that turns the name in the file into the current
 * one.
 */
export const timelinePivotTableNumbers = { name: 0, tabId: 1 } as const
export const timelineNumbers = {
  name: 0,
  caption: 1,
  uid: 2,
  scrollPosition: 3,
  cache: 4,
  selectionLevel: 5,
  level: 6,
  showHeader: 7,
  showSelectionLabel: 8,
  showTimeLevel: 9,
  showHorizontalScrollbar: 10,
  style: 11,
} as const

// Pivot tables

export const pivotCacheNumbers = { number: 0, definition: 1, records: 2 } as const
/**
 * `cacheNumber` equals the `number` of a cache in the same file. Both are given anew at each save,
 * so they mean nothing outside that file. If it is absent, `pivot-records` reads it as -1.
 */
export const pivotTableNumbers = { cacheNumber: 0, definition: 1 } as const

// Tables and filters

export const tablePartNumbers = {
  ref: 0,
  headerRowCount: 1,
  totalsRowCount: 2,
  displayName: 3,
  id: 4,
  autoFilter: 5,
  sortState: 6,
  columns: 7,
  tableStyleInfo: 8,
  altText: 9,
  queryTable: 10,
  extraId: 11,
} as const
export const altTextNumbers = { text: 0, summary: 1 } as const
/**
 * `queryTableFieldId` links the column to the `id` in `queryTableFieldNumbers`, whose
 * `tableColumnId` points back.
 */
export const tableColumnNumbers = {
  name: 0,
  totalsRowLabel: 1,
  totalsRowFunction: 2,
  totalsRowFormula: 3,
  dataDxf: 4,
  calculatedColumnFormula: 5,
  uniqueName: 6,
  queryTableFieldId: 7,
  xmlColumnPr: 8,
} as const
/**
 * `mapId` refers to one of the workbook's XML maps, and `xpath` to the element within it that
 * fills the column.
 */
export const xmlColumnNumbers = { mapId: 0, xpath: 1, denormalized: 2, xmlDataType: 3 } as const
export const tableStyleInfoNumbers = {
  name: 0,
  showColumnStripes: 1,
  showRowStripes: 2,
  showFirstColumn: 3,
  showLastColumn: 4,
} as const

/**
 * A sort state can be stored here, in a table part and as a sheet record of its own, under the
 * numbers 2, 6 and 23.
 */
export const autoFilterNumbers = { ref: 0, filterColumns: 1, sortState: 2 } as const
/**
 * `colId` counts from the left column of the filter's range, starting at 0, so a filter on D1:F9
 * has 1 for column E. As in spreadsheet XML, a column has at most one of the criteria numbered 1
 * to 5.
 */
export const filterColumnNumbers = {
  colId: 0,
  filters: 1,
  customFilters: 2,
  dynamicFilter: 3,
  colorFilter: 4,
  top10: 5,
  showButton: 6,
  hiddenButton: 7,
} as const
export const filtersNumbers = { values: 0, dates: 1, blank: 2 } as const
export const filterValueNumbers = { val: 0 } as const
/**
 * `dateTimeGrouping` names the finest unit that counts. For a month, only `year` and `month` are
 * compared. The units are numbered by the alphabet, not by size.
 */
export const dateGroupItemNumbers = {
  dateTimeGrouping: 0,
  day: 1,
  hour: 2,
  minute: 3,
  month: 4,
  second: 5,
  year: 6,
} as const
/**
 * If `and` is set, a cell must meet both conditions, otherwise one is enough.
 */
export const customFiltersNumbers = { and: 0, customFilters: 1 } as const
export const customFilterNumbers = { operator: 0, val: 1 } as const
export const dynamicFilterNumbers = { type: 0, val: 1, maxVal: 2 } as const
/**
 * `cellColor` tells whether the fill or the font color is compared.
 */
export const colorFilterNumbers = { cellColor: 0, dxf: 1 } as const
/**
 * For the highest 10 percent, `percent` and `top` are true and `val` is 10. `filterVal` is the
 * cell value that this came to when the filter was applied.
 */
export const topFilterNumbers = { filterVal: 0, percent: 1, top: 2, val: 3 } as const
/**
 * The conditions apply in their order: a later one decides between rows that are equal by the
 * earlier ones. With `columnSort`, columns are reordered instead of rows.
 */
export const sortStateNumbers = { ref: 0, caseSensitive: 1, columnSort: 2, sortMethod: 3, sortConditions: 4 } as const
export const sortConditionNumbers = { ref: 0, sortBy: 1, descending: 2, dxf: 3 } as const

export const queryTableNumbers = {
  name: 0,
  connectionId: 1,
  headers: 2,
  rowNumbers: 3,
  disableRefresh: 4,
  backgroundRefresh: 5,
  firstBackgroundRefresh: 6,
  refreshOnLoad: 7,
  growShrinkType: 8,
  fillFormulas: 9,
  removeDataOnSave: 10,
  disableEdit: 11,
  preserveFormatting: 12,
  adjustColumnWidth: 13,
  intermediate: 14,
  autoFormatId: 15,
  applyNumberFormats: 16,
  applyBorderFormats: 17,
  applyFontFormats: 18,
  applyPatternFormats: 19,
  applyAlignmentFormats: 20,
  applyWidthHeightFormats: 21,
  queryTableRefresh: 22,
} as const
/**
 * `queryTableFields` and `queryTableDeletedFields` are lists of different kinds: the first holds
 * records, the second plain texts.
 */
export const queryTableRefreshNumbers = {
  nextId: 0,
  minimumVersion: 1,
  unboundColumnsLeft: 2,
  unboundColumnsRight: 3,
  preserveSortFilterLayout: 4,
  fieldIdWrapped: 5,
  headersInLastRefresh: 6,
  sortState: 7,
  queryTableFields: 8,
  queryTableDeletedFields: 9,
} as const
export const queryTableFieldNumbers = {
  name: 0,
  id: 1,
  tableColumnId: 2,
  dataBound: 3,
  rowNumbers: 4,
  fillFormulas: 5,
  clipped: 6,
} as const

// Sheets

export const worksheetPropNumbers = { name: 0, sheetId: 1, state: 2, ref: 3 } as const
/**
 * With `zeroHeight`, rows without settings of their own are hidden.
 */
export const sheetFormatNumbers = {
  baseColWidth: 0,
  defaultColWidth: 1,
  outlineLevelCol: 2,
  defaultRowHeight: 3,
  customHeight: 4,
  zeroHeight: 5,
  outlineLevelRow: 6,
  outlineLevelOfOtherRows: 7,
} as const
export const sheetViewNumbers = {
  showGridLines: 0,
  showRowColHeaders: 1,
  zoomScale: 2,
  pane: 3,
  selection: 4,
  showZeros: 5,
  viewFlag: 6,
  topLeftCell: 7,
  view: 8,
  rightToLeft: 9,
} as const
/**
 * In a frozen pane, the splits are counts of rows and columns. Otherwise they are distances.
 * `ySplit` comes before `xSplit`.
 */
export const paneNumbers = { activePane: 0, state: 1, topLeftCell: 2, ySplit: 3, xSplit: 4 } as const
/**
 * `activeIndex` is the position in `ranges` of the range that contains `activeCell`, which matters
 * where ranges overlap.
 */
export const selectionNumbers = { ranges: 0, activeIndex: 1, activeCell: 2 } as const
export const sheetPrNumbers = {
  codeName: 0,
  enableFormatConditionsCalculation: 1,
  filterMode: 2,
  published: 3,
  syncHorizontal: 4,
  syncRef: 5,
  syncVertical: 6,
  transitionEntry: 7,
  transitionEvaluation: 8,
  tabColor: 9,
  pageSetUpPr: 10,
  outlinePr: 11,
} as const
/**
 * `fitToPage` decides whether `fitToWidth` and `fitToHeight` of the page setup apply or its
 * `scale`, so the three are of little use without this flag.
 */
export const pageSetUpPrNumbers = { autoPageBreaks: 0, fitToPage: 1 } as const
/**
 * `summaryBelow` and `summaryRight` tell on which side of a group its totals are, and so where the
 * button that collapses it goes.
 */
export const outlinePrNumbers = { applyStyles: 0, showOutlineSymbols: 1, summaryBelow: 2, summaryRight: 3 } as const
/**
 * `address` is a target outside the workbook, `location` a place within it or within the target.
 */
export const hyperlinkNumbers = { ref: 0, address: 1, location: 2, tooltip: 3 } as const
export const cellWatchesNumbers = { cells: 0 } as const
/**
 * Numbers 3 to 8 are flags that show a kind of point, and 20 to 24 with `colorNegative` hold the
 * colors. `manualMax` and `manualMin` matter for axes whose type is a custom limit.
 */
export const sparklineGroupNumbers = {
  type: 0,
  lineWeight: 1,
  displayEmptyCellsAs: 2,
  markers: 3,
  high: 4,
  low: 5,
  first: 6,
  last: 7,
  negative: 8,
  displayXAxis: 9,
  displayHidden: 10,
  minAxisType: 11,
  maxAxisType: 12,
  rightToLeft: 13,
  manualMax: 14,
  manualMin: 15,
  dateAxis: 16,
  colorSeries: 17,
  colorNegative: 18,
  colorAxis: 19,
  colorMarkers: 20,
  colorFirst: 21,
  colorLast: 22,
  colorHigh: 23,
  colorLow: 24,
  dateRange: 25,
  sparklines: 26,
} as const
export const sparklineNumbers = { formula: 0, location: 1 } as const

// Pages

export const pageMarginsNumbers = { left: 0, top: 1, right: 2, bottom: 3, header: 4, footer: 5 } as const
/**
 * `firstPageNumber` takes effect only with `useFirstPageNumber`.
 */
export const pageSetupNumbers = {
  blackAndWhite: 0,
  cellComments: 1,
  copies: 2,
  draft: 3,
  errors: 4,
  firstPageNumber: 5,
  fitToHeight: 6,
  fitToWidth: 7,
  horizontalDpi: 8,
  orientation: 9,
  pageOrder: 10,
  paperSize: 11,
  scale: 12,
  useFirstPageNumber: 13,
  usePrinterDefaults: 14,
  verticalDpi: 15,
  /** Width of paper that has no code, in mm. */
  width: 16,
  /** Height of paper that has no code, in mm. */
  height: 17,
} as const
/**
 * In spreadsheet XML, grid lines are printed only if both `gridLines` and `gridLinesSet` are true.
 */
export const printOptionsNumbers = {
  gridLines: 0,
  gridLinesSet: 1,
  headings: 2,
  horizontalCentered: 3,
  verticalCentered: 4,
} as const
/**
 * The even and first texts are used only with `differentOddEven` and `differentFirst`. Without
 * these flags, the odd texts stand on all pages.
 */
export const headerFooterNumbers = {
  alignWithMargins: 0,
  differentFirst: 1,
  differentOddEven: 2,
  scaleWithDoc: 3,
  evenFooter: 4,
  evenHeader: 5,
  firstFooter: 6,
  firstHeader: 7,
  oddFooter: 8,
  oddHeader: 9,
} as const
export const headerFooterPictureNumbers = { section: 0, image: 1, width: 2, height: 3 } as const
export const pageBreakNumbers = { id: 0, manual: 1, max: 2, min: 3, pivot: 4 } as const

// Protection

export const sheetProtectionNumbers = {
  algorithmName: 0,
  spinCount: 1,
  hashValue: 2,
  saltValue: 3,
  password: 4,
  autoFilter: 5,
  content: 6,
  deleteColumns: 7,
  deleteRows: 8,
  formatCells: 9,
  formatColumns: 10,
  formatRows: 11,
  insertColumns: 12,
  insertHyperlinks: 13,
  insertRows: 14,
  objects: 15,
  pivotTables: 16,
  scenarios: 17,
  selectLockedCells: 18,
  selectUnlockedCells: 19,
  sheet: 20,
  sort: 21,
} as const
/**
 * The password properties 0 to 3 match those of sheets, but 4 is the name here and the password
 * there.
 */
export const protectedRangeNumbers = {
  algorithmName: 0,
  spinCount: 1,
  hashValue: 2,
  saltValue: 3,
  name: 4,
  ranges: 5,
  securityDescriptor: 6,
} as const
/**
 * `users` and `groups` are lists of the same form, so their numbers alone tell them apart.
 */
export const userAccessRangeNumbers = { name: 0, range: 1, text: 2, users: 3, groups: 4, type: 5, id: 6 } as const
export const rangeUserNumbers = { id: 0, name: 1, access: 2 } as const

// Comments

export const sheetCommentNumbers = { row: 0, column: 1, coords: 2, data: 3, thread: 4 } as const
/**
 * The position is there in two ways: 0 to 7 tie the corners to cells with offsets, and 8 to 11
 * give a place and size. `row` and `column` are the cell that the comment belongs to.
 */
export const commentCoordsNumbers = {
  leftColumn: 0,
  leftOffset: 1,
  topRow: 2,
  topOffset: 3,
  rightColumn: 4,
  rightOffset: 5,
  bottomRow: 6,
  bottomOffset: 7,
  left: 8,
  top: 9,
  width: 10,
  height: 11,
  moveWithCells: 12,
  sizeWithCells: 13,
  row: 14,
  column: 15,
} as const
/**
 * `replies` holds records with these same numbers, so a reply is stored like a comment.
 */
export const commentDataNumbers = {
  text: 0,
  time: 1,
  utcTime: 2,
  userId: 3,
  userName: 4,
  quoteText: 5,
  providerId: 6,
  solved: 7,
  document: 8,
  guid: 9,
  replies: 10,
} as const
/**
 * `personId` refers to the `id` of an entry in `personNumbers`, so the author's name isn't
 * repeated in each comment.
 */
export const threadedCommentNumbers = { dT: 0, personId: 1, id: 2, done: 3, text: 4, replies: 5 } as const
export const personNumbers = { id: 0, userId: 1, providerId: 2, displayName: 3 } as const

// Rules

export const conditionalRuleNumbers = {
  aboveAverage: 0,
  activePresent: 1,
  bottom: 2,
  dxf: 3,
  equalAverage: 4,
  operator: 5,
  percent: 6,
  priority: 7,
  rank: 8,
  stdDev: 9,
  stopIfTrue: 10,
  text: 11,
  timePeriod: 12,
  type: 13,
  ruleElements: 14,
  pivot: 15,
  ranges: 16,
} as const
export const ruleElementNumbers = { formula: 0, colorScale: 1, dataBar: 2, iconSet: 3 } as const
/**
 * `gte` tells whether a value equal to the threshold already reaches it. At a threshold of 50, the
 * value 50 counts with `gte` and doesn't without.
 */
export const valueObjectNumbers = { type: 0, val: 1, gte: 2 } as const
/**
 * The two lists run in parallel: the first color belongs to the first value object, and so on.
 * They must have the same length.
 */
export const colorScaleNumbers = { valueObjects: 0, colors: 1 } as const
/**
 * The value objects are the lower and the upper end of the bar's scale, in this order. The two
 * flags `SameAsPositive` make the matching negative colors unnecessary.
 */
export const dataBarNumbers = {
  maxLength: 0,
  minLength: 1,
  showValue: 2,
  axisPosition: 3,
  gradient: 4,
  direction: 5,
  negativeBarColorSameAsPositive: 6,
  negativeBarBorderColorSameAsPositive: 7,
  color: 8,
  negativeColor: 9,
  borderColor: 10,
  negativeBorderColor: 11,
  axisColor: 12,
  valueObjects: 13,
} as const
export const iconSetNumbers = {
  iconSet: 0,
  percent: 1,
  reverse: 2,
  showValue: 3,
  valueObjects: 4,
  customIcons: 5,
} as const
/**
 * `iconId` is a position within the set that `iconSet` names, so a rule can mix icons of several
 * sets.
 */
export const iconNumbers = { iconSet: 0, iconId: 1 } as const
export const dataValidationsNumbers = { disablePrompts: 0, xWindow: 1, yWindow: 2, rules: 3 } as const
/**
 * `formula2` is needed for the operators that test a range between two limits. In spreadsheet XML,
 * a true `showDropDown` hides the arrow of a list, contrary to its name.
 */
export const dataValidationNumbers = {
  allowBlank: 0,
  type: 1,
  error: 2,
  errorTitle: 3,
  errorStyle: 4,
  imeMode: 5,
  operator: 6,
  prompt: 7,
  promptTitle: 8,
  showDropDown: 9,
  showErrorMessage: 10,
  showInputMessage: 11,
  ranges: 12,
  formula1: 13,
  formula2: 14,
  list: 15,
} as const

// Named views: attributes and records of the drawing format

export const namedViewAttributes = { name: 0, id: 1 } as const
/**
 * Attributes and child records are numbered separately, so 0 is the name in one list and the
 * filters in the other.
 */
export const namedViewChildren = { filters: 0 } as const
export const viewFilterAttributes = { filterId: 0, ref: 1, tableId: 2 } as const
export const viewFilterChildren = { columnFilters: 0, sortRules: 1 } as const
export const viewSortRulesChildren = { rules: 0 } as const
export const viewRowAttributes = { colId: 0, id: 1 } as const
export const viewColumnChildren = { dxfs: 0, filter: 1 } as const
/**
 * The numbers jump from 0 to 2. The gap has to stay, because files hold the 2.
 */
export const viewSortRuleChildren = { dxfs: 0, sortCondition: 2 } as const

// Drawings

export const sheetDrawingNumbers = {
  type: 0,
  editAs: 1,
  from: 2,
  to: 3,
  pos: 4,
  ext: 5,
  clientData: 6,
  graphicObject: 7,
} as const
/**
 * Numbers of a form control's fields. In the list of controls, records with numbers from 1 hold other settings of the
 * sheet.
 */
export const formControlNumbers = { ...sheetDrawingNumbers, props: 8, items: 9, drawingsBehind: 10 } as const
/**
 * The names with `fmla` hold references, such as the linked cell and the range of list items.
 * `val` lies between `min` and `max` and moves by `inc`, or by `page` for larger steps.
 */
export const formControlPropNumbers = {
  dropLines: 0,
  objectType: 1,
  checked: 2,
  dropStyle: 3,
  dx: 4,
  inc: 5,
  min: 6,
  max: 7,
  page: 8,
  sel: 9,
  selType: 10,
  textHAlign: 11,
  textVAlign: 12,
  val: 13,
  widthMin: 14,
  editVal: 15,
  fmlaGroup: 16,
  fmlaLink: 17,
  fmlaRange: 18,
  fmlaTxbx: 19,
  colored: 20,
  firstButton: 21,
  horiz: 22,
  justLastX: 23,
  lockText: 24,
  multiSel: 25,
  noThreeD: 26,
  noThreeD2: 27,
  multiLine: 28,
  verticalBar: 29,
  passwordEdit: 30,
} as const
/**
 * A corner is a cell plus an offset into it, so it moves along when rows or columns before it
 * change their size.
 */
export const anchorMarkerNumbers = { col: 0, colOff: 1, row: 2, rowOff: 3 } as const
export const anchorPosNumbers = { x: 0, y: 1 } as const
export const anchorExtNumbers = { cx: 0, cy: 1 } as const
export const clientDataNumbers = { fLocksWithSheet: 0, fPrintsWithSheet: 1 } as const
