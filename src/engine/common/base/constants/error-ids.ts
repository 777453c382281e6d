/**
 * Errors that are reported through `zyl_onError`. Every name except `No` ends in "Error", because the user interface
 * derives the key of the message from it. Each part of the program has its own range of numbers.
 */
const ID = {
  No: 0,

  // 1 to 99: errors that several editors report
  /** The document's restrictions don't allow the action. */
  EditingRestrictedError: 1,
  /** The password doesn't remove the document's protection. */
  PasswordWrongError: 2,
  /** The copied content is too long for one paste. Nothing was pasted. */
  PasteTooLongError: 3,
  /** Something in the document, such as a form field, has rejected the user's action. */
  ActionCancelledError: 4,
  /** The browser doesn't let the page read the clipboard. */
  PasteRefusedError: 5,

  // 100 to 119: fonts and drawing
  /** A font file couldn't be read in three attempts. Text in that font is displayed in another one. */
  FontFileGivenUpError: 100,
  FontRegistryUnreadableError: 101,

  // 300 to 319: reading formulas
  FormulaOperatorError: 300,
  /** An argument separator is outside the parentheses of a function. */
  FormulaSeparatorError: 301,
  FormulaArrayError: 302,
  FormulaParenthesesError: 303,
  FormulaArgumentCountError: 304,
  /** Unknown name in a formula. The formula is accepted and shows the name error until the name is defined. */
  FormulaNameError: 305,
  /** Missing parentheses were added to the formula. The corrected text is available. */
  FormulaCorrectedError: 306,
  FormulaSyntaxError: 307,
  /** The formula is too long, or has too many arguments or nested functions. */
  FormulaLimitError: 308,

  // 320 to 329: commands that work with formulas
  /** The cell has no formula whose references could be displayed. */
  NothingToTraceError: 320,
  GoalSeekFormulaError: 321,
  /** The cell that goal seek should change contains a formula or a text. */
  GoalSeekValueError: 322,

  // 330 to 339: inserting, deleting and moving cells
  /** The action would overwrite a table or split it. */
  TableCutError: 330,
  ArrayFormulaCutError: 331,
  MergedAreaCutError: 332,
  /** The action would push cells with content off the sheet. */
  SheetEndError: 333,

  // 340 to 349: the sheets of a workbook
  SheetNameError: 340,
  SheetNameInUseError: 341,
  LastVisibleSheetError: 342,

  // 350 to 369: objects and rules on sheets
  InvalidNumberError: 350,
  /** The number of rows or columns of data differs from the number of cells for the sparklines. */
  SparklineRangeError: 351,
  /** The selected cells have several validation rules. */
  SeveralValidationsError: 360,
  /** Only some of the selected cells have a validation rule. */
  PartlyValidatedError: 361,
  MinimumAboveMaximumError: 362,

  // 370 to 379: pivot tables
  /** The source data of a pivot table is missing or can't be read. */
  PivotSourceError: 370,
  /** The formula of a calculated pivot item refers to an item that the field doesn't have. */
  PivotItemNameError: 371,
  /** A pivot table has no room for its new rows or columns, because another one is there. */
  PivotTableOverlapError: 372,

  // 390 to 399: the solver
  /** A reference or a limit of the solver can't be read. */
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
  /** The workbook is protected, so its list of sheets can't be changed. */
  ProtectedWorkbookError: 420,
  LinkAddressError: 421,
  /** The target cells or the target sheet of a link don't exist. */
  LinkTargetError: 422,
  /** The series don't fit a stock chart. */
  StockChartError: 423,
  /** The chart would have too many series. */
  MaxDataSeriesError: 424,
  /** A picture couldn't be read, or its address has no picture. */
  PictureNotLoadedError: 425,
  /** The chosen file isn't a picture in a format that documents support. */
  PictureKindError: 426,
  /** Too many pages to print. The remaining ones were left out. */
  PrintPageLimitError: 427,
  /** Part of a copied sheet couldn't be copied. */
  SheetCopyLossError: 428,
  /** The header or footer of a page is too long. */
  HeaderFooterLengthError: 429,
  /** Another user is changing a cell that goal seek needs. */
  GoalSeekLockError: 430,
  /** The selected ranges have no common rows or columns, so they can't be copied together. */
  CopyRangesError: 431,
  /** The text is not a reference to cells that a chart can display. */
  ChartReferenceError: 432,
  /** The action isn't possible for histograms, treemaps and similar charts. */
  ExtendedChartError: 433,
  /** A scatter chart needs at least two rows or columns of numbers. */
  ChartSeriesCountError: 434,
  /** A series of the chart has too many points. */
  ChartPointCountError: 435,
  /** The chart's data refers to a sheet that doesn't exist. */
  ChartSheetError: 436,
  /** The data of a chart series must be one row or one column. */
  ChartLineError: 437,

  // 450 to 469: comparing documents
  /** The document can't be compared or merged while other users are editing it. */
  SharedDocumentError: 450,
  /** The document to compare or merge with is damaged. */
  SecondDocumentError: 451,

  // 470 to 489: PDF files
  /** Blacking out has removed attached files, because they can contain the same words. */
  AttachedDataRemovedError: 470,

  // 7880 to 7899: opening and writing files; see `concernsApp`
  AddressUnreadableError: 7890,
  NeedsConversionError: 7891,
  UnknownFormatError: 7892,
  DamagedDocumentError: 7893,
  FileNotWrittenError: 7894,
  FileTypeUnsupportedError: 7895,
} as const

/** Effect of an error: either it concerns only the current action, or the document can't be used any more. */
const Level = { Ordinary: 0, Critical: 1 } as const

export const c_oZylError = { ID, Level } as const

export type ErrorId = (typeof ID)[keyof typeof ID]
export type ErrorLevel = (typeof Level)[keyof typeof Level]

/** Whether an error concerns the document's file. Such errors are also reported to the app, with the same number. */
export function concernsApp(id: ErrorId): boolean {
  return id >= ID.AddressUnreadableError && id <= ID.FileTypeUnsupportedError
}
