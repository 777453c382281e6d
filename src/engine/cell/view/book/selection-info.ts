/** Information about the selection for the interface. Each value is calculated when it is first read. */
import { c_oZylHyperlinkType, type HyperlinkType } from '../../../common/base/constants/hyperlink-type'
import { c_oZylMergeOptions, type MergeOption } from '../../../common/base/constants/merge-options'
import type { SelectionType } from '../../../common/base/constants/selection-type'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { hyperlinkOfFormula } from '../../formula/functions/hyperlink'
import { editedText } from '../../model/cells/displayed-text'
import { commentOfCell } from '../../model/comments/comment-changes'
import type { CommentData } from '../../model/comments/comment-data'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import { isRangeLocked } from '../../model/protection/sheet-protection'
import type { SheetSelection } from '../../model/sheet-selection'
import { inputMessageAt, type InputMessage } from '../../model/validation/list-entries'
import type { Worksheet } from '../../model/worksheet'
import { describeActiveCell } from '../selection/action-description'
import { wrapsText } from '../sheet-painting/cell-text'
import { editedCellOf } from './edited-cell'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when the selection or its contents have changed. */
    zyl_onSelectionChanged: [info: SelectionInfo]
  }
}

/** Selected drawings. The cells below them stay selected. */
export interface DrawingSelection {
  readonly type: SelectionType
  readonly isLocked: boolean
  /** Returns the address of the link at the caret. */
  readonly findLink: () => string | undefined
}

/**
 * Information about the selected cells or drawings. The selected ranges are those at the time of creation, but contents
 * and formats are read later, when they are needed.
 */
export class SelectionInfo {
  private readonly sheet: Worksheet
  private readonly selection: SheetSelection
  private readonly drawings: DrawingSelection | undefined
  private known: { format?: Readonly<CellFormat>; merge?: MergeOption; isLocked?: boolean } = {}

  constructor(sheet: Worksheet, drawings?: DrawingSelection) {
    this.sheet = sheet
    this.drawings = drawings
    this.selection = sheet.selection.copy()
  }

  /** Text of the active cell as the formula bar shows it, or "" while drawings are selected. */
  get text(): string {
    if (this.drawings) return ''
    const { row, column } = editedCellOf(this.sheet)
    return this.sheet.visitCell(row, column, cell => (cell ? editedText(cell) : ''))
  }

  /**
   * What screen readers say about the selected cells: their addresses, and the displayed text of a single cell. "" while
   * drawings are selected.
   */
  get spokenText(): string {
    if (this.drawings) return ''
    if (!this.isOneCell) return this.selection.ranges.map(range => range.toA1()).join(', ')
    const { address, text } = describeActiveCell(this.sheet)
    return `${address} ${text}`
  }

  /** Whether a single cell is selected. A merged area counts as one cell. */
  get isOneCell(): boolean {
    const { activeRange, activeCell } = this.selection
    const merge = this.sheet.getMergedArea(activeCell.row, activeCell.column)
    return this.selection.isSingleRange() && (activeRange.isOneCell() || merge?.isEqual(activeRange) === true)
  }

  /** Message of the active cell about what to type, or undefined if it has none or while drawings are selected. */
  get inputMessage(): InputMessage | undefined {
    return this.drawings ? undefined : inputMessageAt(this.sheet, editedCellOf(this.sheet))
  }

  zyl_getSelectionType(): SelectionType {
    return this.drawings?.type ?? this.selection.activeRange.getType()
  }

  /** Whether some of the selected cells or drawings may not be changed. */
  zyl_getLocked(): boolean {
    if (this.drawings) return this.drawings.isLocked
    const { sheet, selection, known } = this
    return (known.isLocked ??=
      sheet.touchesDeniedUserRange(selection.ranges) ||
      (sheet.isForbidden() && selection.ranges.some(range => isRangeLocked(sheet, range))))
  }

  /** Returns the format in which the active cell is shown. */
  zyl_getXfs(): CellFormatInfo {
    const { sheet, known } = this
    const { row, column } = editedCellOf(sheet)
    known.format ??=
      sheet.visitCell(row, column, cell => resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell })) ??
      DefaultStyles.format
    return new CellFormatInfo(known.format)
  }

  /**
   * Returns `Merge` if some of the selected cells are merged, `Disabled` if they can be neither merged nor split, and
   * otherwise `None`.
   */
  zyl_getMerge(): MergeOption {
    return (this.known.merge ??= this.findMergeState())
  }

  private findMergeState(): MergeOption {
    const { None, Merge, Disabled } = c_oZylMergeOptions
    const { sheet, selection } = this
    const { activeRange } = selection
    if (!selection.isSingleRange() || sheet.tables.some(({ ref }) => ref?.intersects(activeRange))) return Disabled
    return sheet.merges.meeting(activeRange).length > 0 ? Merge : None
  }

  /** Returns the link of the active cell, or the one at the caret in a drawing. */
  zyl_getHyperlink(): HyperlinkInfo | undefined {
    const { sheet, drawings } = this
    const { row, column } = editedCellOf(sheet)
    const linkOf = (hyperlink: string | undefined): SheetHyperlink | undefined =>
      hyperlink ? new SheetHyperlink({ hyperlink }) : undefined
    const link = drawings
      ? linkOf(drawings.findLink())
      : (sheet.hyperlinks.at(row, column)?.data ?? linkOf(hyperlinkOfFormula(sheet, row, column)))
    return link && new HyperlinkInfo(link.resolvedIn(sheet.workbook))
  }

  /** Returns the comment of the active cell in a list, which is empty if there is none. */
  zyl_getComments(): readonly Readonly<CommentData>[] {
    const comment = commentOfCell(this.sheet, this.selection.activeCell)
    return comment ? [comment] : []
  }

  /**
   * Returns the filter of the table that contains the active cell, or otherwise that of the sheet. Undefined if there
   * is neither.
   */
  zyl_getAutoFilterInfo(): FilterInfo | undefined {
    const { autoFilters, tables } = this.sheet
    const { row, column } = this.selection.activeCell
    const tableIndex = tables.findIndex(({ ref }) => ref?.containsCell(row, column))
    const state = autoFilters.filterState(tableIndex)
    if (tableIndex < 0 && !state.hasFilter) return undefined
    return { zyl_getIsAutoFilter: () => state.hasFilter, zyl_getIsApplyAutoFilter: () => state.isApplied }
  }
}

interface FilterInfo {
  /** Whether header cells have filter buttons. */
  zyl_getIsAutoFilter(): boolean
  /** Whether any column has filter conditions. */
  zyl_getIsApplyAutoFilter(): boolean
}

class CellFormatInfo {
  readonly format: Readonly<CellFormat>

  constructor(format: Readonly<CellFormat>) {
    this.format = format
  }

  zyl_getWrapText(): boolean {
    return wrapsText(this.format)
  }
}

export class HyperlinkInfo {
  private readonly link: Readonly<SheetHyperlink>

  constructor(link: Readonly<SheetHyperlink>) {
    this.link = link
  }

  zyl_getType(): HyperlinkType {
    return this.link.hyperlink === undefined ? c_oZylHyperlinkType.RangeLink : c_oZylHyperlinkType.WebLink
  }

  /** Target of a link within the workbook: a sheet and cells, or a defined name. */
  get place(): string | undefined {
    return this.link.location
  }

  /** Returns the name of the sheet to which a link within the workbook leads. */
  zyl_getSheet(): string | undefined {
    return this.link.locationSheet
  }

  zyl_getHyperlinkUrl(): string | undefined {
    return this.link.hyperlink
  }
}
