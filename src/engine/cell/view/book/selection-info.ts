/** What the interface reads of the selection. Everything is found when it is first asked for. */
import { c_oZylHyperlinkType, type HyperlinkType } from '../../../common/base/constants/hyperlink-type'
import { c_oZylMergeOptions, type MergeOption } from '../../../common/base/constants/merge-options'
import type { SelectionType } from '../../../common/base/constants/selection-type'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { hyperlinkOfFormula } from '../../formula/functions/hyperlink'
import { editedText } from '../../model/cells/displayed-text'
import type { CommentData } from '../../model/comments/comment-data'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import { isRangeLocked } from '../../model/protection/sheet-protection'
import type { SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { wrapsText } from '../sheet-drawing/cell-text'
import { editedCellOf } from './edited-cell'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Something else is selected, or it holds something else. */
    zyl_onSelectionChanged: [info: SelectionInfo]
  }
}

/** What is selected in place of cells, which stay selected below. */
export interface DrawingSelection {
  readonly type: SelectionType
  readonly isLocked: boolean
  /** The address of the link at the caret. */
  readonly findLink: () => string | undefined
}

/** It tells of the moment at which the selection changed; what is read later is as it is then. */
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

  /** As the formula bar shows it: nothing while drawings are selected. */
  get text(): string {
    if (this.drawings) return ''
    const { row, column } = editedCellOf(this.sheet)
    return this.sheet.visitCell(row, column, cell => (cell ? editedText(cell) : ''))
  }

  /** A merged area counts as one. */
  get isOneCell(): boolean {
    const { activeRange, activeCell } = this.selection
    const merge = this.sheet.getMergedArea(activeCell.row, activeCell.column)
    return this.selection.isSingleRange() && (activeRange.isOneCell() || merge?.isEqual(activeRange) === true)
  }

  zyl_getSelectionType(): SelectionType {
    return this.drawings?.type ?? this.selection.activeRange.getType()
  }

  /** True when some of the cells, or of the selected drawings, may not be changed. */
  zyl_getLocked(): boolean {
    if (this.drawings) return this.drawings.isLocked
    const { sheet, selection, known } = this
    return (known.isLocked ??=
      sheet.touchesDeniedUserRange(selection.ranges) ||
      (sheet.isForbidden() && selection.ranges.some(range => isRangeLocked(sheet, range))))
  }

  /** How the active cell looks. */
  zyl_getXfs(): CellFormatInfo {
    const { sheet, known } = this
    const { row, column } = editedCellOf(sheet)
    known.format ??=
      sheet.visitCell(row, column, cell => resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell })) ??
      DefaultStyles.format
    return new CellFormatInfo(known.format)
  }

  /** `Merge` when some cells are merged, `Disabled` when they can't be. */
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

  /** Of the active cell, or at the caret in a drawing. */
  zyl_getHyperlink(): HyperlinkInfo | undefined {
    const { sheet, drawings, selection } = this
    const { row, column } = selection.activeCell
    const linkOf = (hyperlink: string | undefined): SheetHyperlink | undefined =>
      hyperlink ? new SheetHyperlink({ hyperlink }) : undefined
    const link = drawings
      ? linkOf(drawings.findLink())
      : (sheet.hyperlinks.at(row, column)?.data ?? linkOf(hyperlinkOfFormula(sheet, row, column)))
    return link && new HyperlinkInfo(link.resolvedIn(sheet.workbook))
  }

  /** Of the active cell. */
  zyl_getComments(): readonly Readonly<CommentData>[] {
    const { row, column } = this.selection.activeCell
    return this.sheet.comments.filter(comment => comment.row === row && comment.column === column)
  }

  /** Of the table that has the active cell, or else of the sheet. Undefined without either. */
  zyl_getAutoFilterInfo(): FilterInfo | undefined {
    const { autoFilters, tables } = this.sheet
    const { row, column } = this.selection.activeCell
    const place = tables.findIndex(({ ref }) => ref?.containsCell(row, column))
    const state = autoFilters.filterState(place)
    if (place < 0 && !state.hasFilter) return undefined
    return { zyl_getIsAutoFilter: () => state.hasFilter, zyl_getIsApplyAutoFilter: () => state.isApplied }
  }
}

interface FilterInfo {
  /** Header cells have buttons. */
  zyl_getIsAutoFilter(): boolean
  /** Some column has conditions. */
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

  /** Where a link into the workbook leads: a sheet and cells, or a defined name. */
  get place(): string | undefined {
    return this.link.location
  }

  /** The name of the sheet that a link into the workbook leads to. */
  zyl_getSheet(): string | undefined {
    return this.link.locationSheet
  }

  zyl_getHyperlinkUrl(): string | undefined {
    return this.link.hyperlink
  }
}
