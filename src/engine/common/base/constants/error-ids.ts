/**
 * What can be reported through `zyl_onError`. Every name but `No` ends in "Error": the screens make the key of the
 * text that they show from it. A subsystem adds its members inside its own block of numbers.
 */
const ID = {
  No: 0,

  // 1 to 99: what several editors report
  /** The document's restrictions forbid what the user asked for. */
  EditingRestrictedError: 1,
  /** It does not lift the document's protection. */
  PasswordWrongError: 2,
  /** More was copied elsewhere than a document can take in at once. Nothing was pasted. */
  PasteTooLongError: 3,
  /** Something in the document, such as a form field, has refused what the user did. */
  ActionCancelledError: 4,

  // 100 to 119: fonts and drawing
  /** A font file could not be read three times; its text shows in another font. */
  FontFileGivenUpError: 100,
  FontRegistryUnreadableError: 101,

  // 300 to 319: reading formulas
  FormulaOperatorError: 300,
  /** A separator of arguments stands outside of a function's parentheses. */
  FormulaSeparatorError: 301,
  FormulaArrayError: 302,
  FormulaParenthesesError: 303,
  FormulaArgumentCountError: 304,
  /** Accepted: the formula shows the name error until the name is defined. */
  FormulaNameError: 305,
  /** Missing parentheses were added; the corrected text can be read. */
  FormulaCorrectedError: 306,
  FormulaSyntaxError: 307,
  /** Too long, too many arguments or too many functions inside each other. */
  FormulaLimitError: 308,

  // 320 to 329: what formulas lead to
  /** The cell has no formula whose references could be shown. */
  NothingToTraceError: 320,
  GoalSeekFormulaError: 321,
  /** The cell that goal seek changes has a formula or a text. */
  GoalSeekValueError: 322,

  // 330 to 339: inserting, deleting and moving cells
  /** A table would be overwritten or cut. */
  TableCutError: 330,
  ArrayFormulaCutError: 331,
  MergedAreaCutError: 332,
  /** Cells with contents would be pushed off the sheet. */
  SheetEndError: 333,

  // 340 to 349: the sheets of a workbook
  SheetNameError: 340,
  SheetNameInUseError: 341,
  LastVisibleSheetError: 342,

  // 350 to 369: what stands on sheets besides cells
  InvalidNumberError: 350,
  /** There are not as many rows or columns of data as cells to show them in. */
  SparklineRangeError: 351,
  /** The selected cells have several validation rules. */
  SeveralValidationsError: 360,
  /** Only some of the selected cells have a validation rule. */
  PartlyValidatedError: 361,
  MinimumAboveMaximumError: 362,

  // 370 to 379: pivot tables
  /** The data that a pivot table shall be made from, or was made from, are none or can't be read. */
  PivotSourceError: 370,
  /** An item of a field is called so already, or nothing can be called so. */
  PivotItemNameError: 371,

  // 390 to 399: the solver
  /** A reference, or a limit, cannot be read. */
  SolverRangeError: 390,
  SolverSingleCellError: 391,
  SolverObjectiveFormulaError: 392,
  SolverObjectiveNumberError: 393,
  SolverVariableFormulaError: 394,

  // 400 to 449: selecting, editing and pasting in sheets
  UserRangeDeniedError: 400,
  ProtectedSheetCellError: 401,
  LockRefusedError: 402,
  DataRangeError: 403,
  SheetFilterOverlapError: 404,
  SortMergedCellsError: 405,
  TableResizeRangeError: 406,
  TableResizeOverlapError: 407,
  TableResizeContentError: 408,
  RangePasswordWrongError: 409,
  PasteOutsideSheetError: 410,
  DefinedNamesLockedError: 411,
  PivotTableChangeError: 412,
  InvalidNameError: 413,
  MoveRangeError: 414,
  /** The list of sheets may not change. */
  ProtectedWorkbookError: 420,
  LinkAddressError: 421,
  /** A link leads to cells or a sheet that there are not. */
  LinkTargetError: 422,
  /** The data of a chart: in the wrong order for one of stocks, or too many series. */
  StockChartError: 423,
  MaxDataSeriesError: 424,
  /** A picture could not be read, or its address gives none. */
  PictureNotLoadedError: 425,
  /** The chosen file is no picture of a kind that documents can have. */
  PictureKindError: 426,
  /** There is more to print than anybody would: the rest was left out. */
  PrintPageLimitError: 427,
  /** Something on a copied sheet did not come along. */
  SheetCopyLossError: 428,
  /** The header or footer of a page is too long. */
  HeaderFooterLengthError: 429,
  /** Somebody else is changing a cell that a goal is sought with. */
  GoalSeekLockError: 430,
  /** Several selected ranges that have no common rows or columns can't be copied together. */
  CopyRangesError: 431,
  /** What was typed names no cells that a chart can show. */
  ChartReferenceError: 432,
  /** Histograms, treemaps and their like can't be changed in that way. */
  ExtendedChartError: 433,
  /** A scatter chart needs two rows or columns of numbers. */
  ChartSeriesCountError: 434,
  /** A series of a chart has too many points. */
  ChartPointCountError: 435,
  /** The data of a chart would lie on a sheet that there is not. */
  ChartSheetError: 436,
  /** The data of a series has to be one row or one column. */
  ChartLineError: 437,

  // 450 to 469: comparing documents
  /** Others are editing the document: it can't be compared or merged now. */
  SharedDocumentError: 450,
  /** The document to compare or merge with is damaged. */
  SecondDocumentError: 451,

  // 7880 to 7899: opening and writing files; see `concernsApp`
  AddressUnreadableError: 7890,
  NeedsConversionError: 7891,
  UnknownFormatError: 7892,
  DamagedDocumentError: 7893,
  FileNotWrittenError: 7894,
  FileTypeUnsupportedError: 7895,
} as const

/** What an error means for the user: the action did not happen, or the document can't be used any further. */
const Level = { Ordinary: 0, Critical: 1 } as const

export const c_oZylError = { ID, Level } as const

export type ErrorId = (typeof ID)[keyof typeof ID]
export type ErrorLevel = (typeof Level)[keyof typeof Level]

/** True for what goes wrong with the document's file. The app hears of it under the same number. */
export function concernsApp(id: ErrorId): boolean {
  return id >= ID.AddressUnreadableError && id <= ID.FileTypeUnsupportedError
}
