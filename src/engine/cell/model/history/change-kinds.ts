import type { NameData } from '../../formula/defined-names'
import type { FormulaRepair } from '../../formula/changes/formula-repairs'
import type { CellRectangle } from '../cell-rectangle'
import type { CondFormatRule } from '../conditional/cond-format-rule'
import type { CommentCoords } from '../comments/comment-coords'
import type { CommentData } from '../comments/comment-data'
import type { NamedSheetView } from '../sheet-views/named-sheet-view'
import type { ValidationFormula } from '../validation/validation-formula'
import type { ValidationRule } from '../validation/validation-rule'
import type { FilterChangeData } from '../filters/filter-change'
import type { SheetProtectionInfo } from '../protection/sheet-protection-info'
import type { UserProtectedRange } from '../protection/user-protected-range'
import type { HeaderFooterPicture } from '../page/header-footer-pictures'
import type { PageBreak } from '../page/page-break-list'
import type { UserAccessRange } from '../protection/user-access-range'
import type { ListChangeData } from './list-change'
import type { ColumnProps, RowProps } from '../lines/rows-columns'
import type { FormulaFillData } from '../fill/filled-formulas'
import type { ValuesFillData } from '../fill/filled-values'
import type { AreaChangeData } from '../range/area-changes'
import type { FormatsChangeData } from '../range/cell-formats'
import type { SparklineGroup } from '../sparklines/sparkline-group'
import type { SheetFilterData, TableChangeData } from '../tables/table-changes'
import type { SlicerCacheInfo, SlicerInfo } from '../../pivot/slicer/slicer-records'
import type { PivotCacheChange, PivotTableChange } from '../../pivot/pivot-store'
import type { JoinedDeletionMark } from '../structure/block-deletion'
import type { FollowerRepair } from '../structure/structure-followers'
import type {
  ArrayFormulaData,
  BoundsData,
  CellChangeData,
  CellFormatData,
  LineChangeData,
  LineFormatData,
  LinkChangedData,
  RangeMovedData,
  ReferencesMovedData,
  ReorderData,
  SheetAddedData,
  SheetRemovedData,
  UndoDataFromTo,
} from './undo-data'

/** Data of a change, as an object of a registered class. Some kinds of changes have none. */
export type ChangeData = object | undefined

/**
 * Kind of a change in a workbook. This file doesn't import the operations that make changes, because they import it.
 * How a change is undone and repeated is registered separately, mostly in the folder `kinds`.
 */
export interface ChangeKind<Data extends ChangeData = ChangeData> {
  /** Number of the group to which the kind belongs. */
  readonly handler: number
  /** Number of the kind in its group, counted from 1. Users exchange both numbers. */
  readonly number: number
  /** Type of the data. Never set, only used by the compiler. */
  readonly data?: Data
}

function family(handler: number): <Data extends ChangeData>(number: number) => ChangeKind<Data> {
  return number => ({ handler, number })
}

const workbook = family(1)
const sheet = family(2)
const cell = family(3)
const row = family(4)
const column = family(5)
const arrayFormula = family(6)
const comment = family(7)
const autoFilter = family(8)
const pageLayout = family(9)
const headerFooter = family(10)
const protectedRange = family(11)
const bookProtection = family(12)
const sheetObjectRange = family(13)
const sheetProtection = family(14)
const validation = family(15)
const conditionalFormat = family(16)
const namedView = family(17)
const sparkline = family(18)
const pivot = family(19)
const slicer = family(20)

/**
 * All kinds of changes in a workbook. Changes of a "repair" kind store what the reverse of other changes can't restore.
 * They are applied by undo, but not by redo.
 */
export const ZylCH = {
  Workbook: {
    SheetAdded: workbook<SheetAddedData>(1),
    SheetRemoved: workbook<SheetRemovedData>(2),
    Recalculated: workbook<UndoDataFromTo<number>>(3),
    ExternalReferenceChanged: workbook<LinkChangedData>(5),
    NameEdited: workbook<UndoDataFromTo<NameData>>(6),
    /** Repair change. Only applied by undo. */
    NameUpdated: workbook<UndoDataFromTo<NameData>>(7),
    IterateChanged: workbook<UndoDataFromTo<boolean>>(8),
    IterateCountChanged: workbook<UndoDataFromTo<number>>(9),
    IterateDeltaChanged: workbook<UndoDataFromTo<number>>(10),
  },
  Sheet: {
    CellRemoved: sheet<CellChangeData>(1),
    BlockRemoved: sheet<BoundsData>(2),
    ColumnPropsChanged: sheet<LineChangeData<ColumnProps>>(3),
    RowPropsChanged: sheet<LineChangeData<RowProps>>(4),
    RowsInserted: sheet<BoundsData>(5),
    RowsRemoved: sheet<BoundsData>(6),
    ColumnsInserted: sheet<BoundsData>(7),
    ColumnsRemoved: sheet<BoundsData>(8),
    CellsInsertedRight: sheet<BoundsData>(9),
    CellsDeletedLeft: sheet<BoundsData>(10),
    CellsInsertedDown: sheet<BoundsData>(11),
    CellsDeletedUp: sheet<BoundsData>(12),
    RangeSorted: sheet<ReorderData>(13),
    RangeMoved: sheet<RangeMovedData>(14),
    SheetRenamed: sheet<UndoDataFromTo<string>>(15),
    SheetHidden: sheet<UndoDataFromTo<boolean>>(16),
    GridLinesChanged: sheet<UndoDataFromTo<boolean>>(17),
    HeadingsChanged: sheet<UndoDataFromTo<boolean>>(18),
    ZerosChanged: sheet<UndoDataFromTo<boolean>>(19),
    RightToLeftChanged: sheet<UndoDataFromTo<boolean>>(20),
    /** The cell is the first one that scrolls, or A1 if nothing is frozen. */
    FrozenCellChanged: sheet<UndoDataFromTo<CellRectangle>>(21),
    OutlineSettingChanged: sheet<UndoDataFromTo<boolean>>(22),
    MergesChanged: sheet<AreaChangeData>(23),
    HyperlinksChanged: sheet<AreaChangeData>(24),
    /** Repair change. Only applied by undo. */
    FollowersRestored: sheet<FollowerRepair>(25),
    PageBreakChanged: sheet<UndoDataFromTo<PageBreak>>(26),
    CellWatchChanged: sheet<ListChangeData<CellRectangle>>(27),
    UserRangeChanged: sheet<ListChangeData<Readonly<UserAccessRange>>>(28),
    /**
     * Start or end of several deletions after which formulas are adjusted only once. Never sent, because other users
     * repeat the deletions one by one.
     */
    DeletionsJoined: sheet<JoinedDeletionMark>(29),
    /** References were moved to other cells, while the cells stayed. */
    ReferencesMoved: sheet<ReferencesMovedData>(30),
  },
  Cell: {
    /** Marks the start of an action and changes nothing. */
    PointStart: cell<undefined>(1),
    ValueChanged: cell<CellChangeData>(2),
    /** Repair change. Only applied by undo. */
    ValueChangedLocally: cell<CellChangeData>(3),
    RunsChanged: cell<CellChangeData>(4),
    FontChanged: cell<CellFormatData>(5),
    StyleNameChanged: cell<CellFormatData>(6),
    FormatPartChanged: cell<CellFormatData>(7),
    /** Repair change. Only applied by undo. */
    SharedLinkRemoved: cell<FormulaRepair>(8),
    FormulaFilled: cell<FormulaFillData>(9),
    /** Cells were emptied, but have kept their formats. */
    ContentsRemoved: cell<BoundsData>(10),
    FormatsChanged: cell<FormatsChangeData>(11),
    ValuesFilled: cell<ValuesFillData>(12),
  },
  Row: {
    StyleNameChanged: row<LineFormatData<string>>(1),
    FormatPartChanged: row<LineFormatData>(2),
  },
  Column: {
    StyleNameChanged: column<LineFormatData<string>>(1),
    FormatPartChanged: column<LineFormatData>(2),
  },
  ArrayFormula: {
    ArraySet: arrayFormula<ArrayFormulaData>(1),
    ArrayRemoved: arrayFormula<ArrayFormulaData>(2),
    /** Repair change with the references of a formula and the cells that have it. Only applied by undo. */
    ArrayRangeChanged: arrayFormula<FormulaRepair>(3),
  },
  Comment: {
    CommentAdded: comment<Readonly<CommentData>>(1),
    CommentRemoved: comment<Readonly<CommentData>>(2),
    CommentChanged: comment<UndoDataFromTo<Readonly<CommentData>>>(3),
    CommentCoordsChanged: comment<UndoDataFromTo<Readonly<CommentCoords>>>(4),
  },
  AutoFilter: {
    FilterApplied: autoFilter<FilterChangeData>(1),
    ColumnFilterCleared: autoFilter<FilterChangeData>(2),
    FiltersCleared: autoFilter<FilterChangeData>(3),
    /** A table was added, changed or removed. */
    TableChanged: autoFilter<TableChangeData>(7),
    /** The filter of the sheet, which belongs to no table, was added, changed or removed. */
    SheetFilterChanged: autoFilter<SheetFilterData>(8),
    /** Rows were hidden or shown without a change of filter conditions. */
    RowsFiltered: autoFilter<FilterChangeData>(9),
  },
  PageLayout: {
    LeftMarginChanged: pageLayout<UndoDataFromTo<number>>(1),
    RightMarginChanged: pageLayout<UndoDataFromTo<number>>(2),
    TopMarginChanged: pageLayout<UndoDataFromTo<number>>(3),
    BottomMarginChanged: pageLayout<UndoDataFromTo<number>>(4),
    PaperWidthChanged: pageLayout<UndoDataFromTo<number>>(5),
    PaperHeightChanged: pageLayout<UndoDataFromTo<number>>(6),
    FitToWidthChanged: pageLayout<UndoDataFromTo<number>>(7),
    FitToHeightChanged: pageLayout<UndoDataFromTo<number>>(8),
    OrientationChanged: pageLayout<UndoDataFromTo<number>>(9),
    ScaleChanged: pageLayout<UndoDataFromTo<number>>(10),
    FirstPageNumberChanged: pageLayout<UndoDataFromTo<number>>(11),
    GridLinesPrintedChanged: pageLayout<UndoDataFromTo<boolean>>(12),
    HeadingsPrintedChanged: pageLayout<UndoDataFromTo<boolean>>(13),
    CenteredHorizontallyChanged: pageLayout<UndoDataFromTo<boolean>>(14),
    CenteredVerticallyChanged: pageLayout<UndoDataFromTo<boolean>>(15),
    /** Scaling to a given number of pages was turned on or off. */
    FitToPageChanged: pageLayout<UndoDataFromTo<boolean>>(16),
  },
  HeaderFooter: {
    FirstHeaderChanged: headerFooter<UndoDataFromTo<string>>(1),
    EvenHeaderChanged: headerFooter<UndoDataFromTo<string>>(2),
    OddHeaderChanged: headerFooter<UndoDataFromTo<string>>(3),
    FirstFooterChanged: headerFooter<UndoDataFromTo<string>>(4),
    EvenFooterChanged: headerFooter<UndoDataFromTo<string>>(5),
    OddFooterChanged: headerFooter<UndoDataFromTo<string>>(6),
    AlignWithMarginsChanged: headerFooter<UndoDataFromTo<boolean>>(7),
    ScaleWithDocChanged: headerFooter<UndoDataFromTo<boolean>>(8),
    DifferentFirstChanged: headerFooter<UndoDataFromTo<boolean>>(9),
    DifferentOddEvenChanged: headerFooter<UndoDataFromTo<boolean>>(10),
    PictureChanged: headerFooter<ListChangeData<Readonly<HeaderFooterPicture>>>(11),
  },
  /** Changes of ranges with a password. The data contain the index of the range on the sheet. */
  ProtectedRange: {
    NameChanged: protectedRange<UndoDataFromTo<string>>(1),
    AlgorithmNameChanged: protectedRange<UndoDataFromTo<number>>(2),
    HashValueChanged: protectedRange<UndoDataFromTo<string>>(3),
    SaltValueChanged: protectedRange<UndoDataFromTo<string>>(4),
    SpinCountChanged: protectedRange<UndoDataFromTo<number>>(5),
    RangesChanged: protectedRange<UndoDataFromTo>(6),
    /** A range was added or removed, or has moved with its cells. */
    RangeReplaced: protectedRange<ListChangeData<Readonly<UserProtectedRange>>>(7),
  },
  BookProtection: {
    LockStructureChanged: bookProtection<UndoDataFromTo<boolean>>(1),
    LockWindowsChanged: bookProtection<UndoDataFromTo<boolean>>(2),
    LockRevisionChanged: bookProtection<UndoDataFromTo<boolean>>(3),
    RevisionsAlgorithmNameChanged: bookProtection<UndoDataFromTo<number>>(4),
    RevisionsHashValueChanged: bookProtection<UndoDataFromTo<string>>(5),
    RevisionsSaltValueChanged: bookProtection<UndoDataFromTo<string>>(6),
    RevisionsSpinCountChanged: bookProtection<UndoDataFromTo<number>>(7),
    WorkbookAlgorithmNameChanged: bookProtection<UndoDataFromTo<number>>(8),
    WorkbookHashValueChanged: bookProtection<UndoDataFromTo<string>>(9),
    WorkbookSaltValueChanged: bookProtection<UndoDataFromTo<string>>(10),
    WorkbookSpinCountChanged: bookProtection<UndoDataFromTo<number>>(11),
    WorkbookPasswordChanged: bookProtection<UndoDataFromTo<string>>(12),
  },
  SheetProtection: { ProtectionChanged: sheetProtection<UndoDataFromTo<Readonly<SheetProtectionInfo>>>(1) },
  /** Changes of data validation. The data contain the id of the rule. */
  Validation: {
    /** A rule was added or removed, or its cells or formulas have changed. */
    RuleReplaced: validation<ListChangeData<Readonly<ValidationRule>>>(1),
    AllowBlankChanged: validation<UndoDataFromTo<boolean>>(2),
    ShowDropDownChanged: validation<UndoDataFromTo<boolean>>(3),
    ShowErrorMessageChanged: validation<UndoDataFromTo<boolean>>(4),
    ShowInputMessageChanged: validation<UndoDataFromTo<boolean>>(5),
    TypeChanged: validation<UndoDataFromTo<number>>(6),
    ErrorStyleChanged: validation<UndoDataFromTo<number>>(7),
    ImeModeChanged: validation<UndoDataFromTo<number>>(8),
    OperatorChanged: validation<UndoDataFromTo<number>>(9),
    ErrorChanged: validation<UndoDataFromTo<string>>(10),
    ErrorTitleChanged: validation<UndoDataFromTo<string>>(11),
    PromptChanged: validation<UndoDataFromTo<string>>(12),
    PromptTitleChanged: validation<UndoDataFromTo<string>>(13),
    Formula1Changed: validation<UndoDataFromTo<Readonly<ValidationFormula>>>(14),
    Formula2Changed: validation<UndoDataFromTo<Readonly<ValidationFormula>>>(15),
  },
  /** A rule was added, changed or removed. */
  ConditionalFormat: { RuleReplaced: conditionalFormat<ListChangeData<Readonly<CondFormatRule>>>(1) },
  NamedView: {
    /** A view was added, changed or removed. */
    ViewReplaced: namedView<ListChangeData<Readonly<NamedSheetView>>>(1),
    ViewRenamed: namedView<UndoDataFromTo<string>>(2),
  },
  /** A group was added, changed or removed. */
  Sparkline: { GroupChanged: sparkline<ListChangeData<Readonly<SparklineGroup>>>(1) },
  /** A pivot table or its cache was added, changed or removed. */
  Pivot: { TableReplaced: pivot<PivotTableChange>(1), CacheReplaced: pivot<PivotCacheChange>(2) },
  /** A slicer or its cache was added, changed or removed. */
  Slicer: {
    SlicerReplaced: slicer<ListChangeData<Readonly<SlicerInfo>>>(1),
    CacheReplaced: slicer<ListChangeData<Readonly<SlicerCacheInfo>>>(2),
  },
  SheetObjectRange: { RangeChanged: sheetObjectRange<UndoDataFromTo<CellRectangle>>(1) },
} as const
