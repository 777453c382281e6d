/**
 * The name box, which shows the name of the selection. The user can type a name or an address there to select its
 * cells.
 */
import { c_oZylError, type ErrorId, type ErrorLevel } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { referenceStyle } from '../../formula/text/formula-language'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import type { SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'

declare module '../view-events' {
  interface ViewEvents {
    /** Returns false while another user is changing defined names, so that this user can't. */
    getLockDefNameManagerStatus(): boolean
    /** Called when the data of the workbook doesn't allow what the user wants to do. */
    onErrorEvent(id: ErrorId, level: ErrorLevel): void
  }
}

/**
 * Returns the name of the active range, or else the address of the active cell. With `sizeText` it returns the size of
 * the active range instead, such as "3R x 2C", which is shown while the user is selecting. While a drawing is selected,
 * the text is a blank.
 */
export function selectionNameText(
  { model, bookView }: SheetGridView,
  sizeText = false,
  selection: SheetSelection = model.selection,
): string {
  // The names of drawings aren't known here.
  if (bookView.isDrawingSelected) return ' '
  const { activeRange, activeCell } = selection
  const merge = model.getMergedArea(activeCell.row, activeCell.column)
  if (sizeText) return sizeOf(activeRange)
  const cell = new CellRectangle(merge?.c1 ?? activeCell.column, merge?.r1 ?? activeCell.row)
  return nameOfRange(model, merge?.isEqual(activeRange) ? cell : activeRange) ?? ReferenceParser.rangeText(cell)
}

function sizeOf(range: CellRectangle): string {
  const { RangeCol, RangeRow } = c_oZylSelectionType
  const type = range.getType()
  if (type === RangeCol) return `${range.width}C`
  if (type === RangeRow) return `${range.height}R`
  return `${range.height}R x ${range.width}C`
}

/** Returns the defined name that refers to exactly these cells, or undefined if there is none. */
export function nameOfRange(sheet: Worksheet, range: CellRectangle): string | undefined {
  const { names } = sheet.workbook.dependencyGraph
  const matches = (reference: string): boolean => {
    const target = ReferenceParser.runWithStyle('A1', () => ReferenceParser.parseSheetRange(reference))
    return (
      target !== undefined && target.first === sheet.name && target.last === sheet.name && target.range.isEqual(range)
    )
  }
  return [...names.of(sheet.id), ...names.of(undefined)].find(
    ({ isHidden, reference }) => !isHidden && matches(reference),
  )?.name
}

/**
 * Returns the cells on this sheet that a typed text refers to. If there are none, the list is empty, and a text that
 * isn't a defined name yet becomes the name of the selected cells. A text that can't be a name is reported as an error.
 */
export function goToNameBoxText(view: SheetGridView, text: string): readonly CellRectangle[] {
  const { model, bookView } = view
  const trimmed = text.trim()
  if (trimmed === '') return []
  const ranges = rangesNamed(model, trimmed)
  const isKnown = model.workbook.dependencyGraph.names.find(trimmed, model.id) !== undefined
  if (ranges.length > 0 || isKnown || !mayDefineNames(view)) return ranges
  const { InvalidNameError, DefinedNamesLockedError } = c_oZylError.ID
  const otherStyle = referenceStyle.isR1C1 ? 'A1' : 'R1C1'
  if (ReferenceParser.runWithStyle(otherStyle, () => ReferenceParser.parseRange(trimmed))) {
    bookView.bus.trigger('zyl_onError', InvalidNameError, c_oZylError.Level.Ordinary)
  } else if (bookView.bus.trigger('getLockDefNameManagerStatus') === false) {
    bookView.bus.trigger('onErrorEvent', DefinedNamesLockedError, c_oZylError.Level.Ordinary)
    bookView.bus.trigger('refreshSelectionName')
  } else if (!defineName(model, trimmed)) {
    bookView.bus.trigger('zyl_onError', InvalidNameError, c_oZylError.Level.Ordinary)
  }
  return []
}

function rangesNamed(sheet: Worksheet, text: string): readonly CellRectangle[] {
  const typed = ReferenceParser.parseRanges(text)
  if (typed) return typed.map(range => range.normalise())
  return getRangesOfReference(text, sheet).flatMap(range => (range.sheet === sheet ? range.rectangle : []))
}

function mayDefineNames({ bookView }: SheetGridView): boolean {
  return !bookView.coEditing.isGloballyLocked && bookView.bus.trigger('canEdit') !== false
}

function defineName(sheet: Worksheet, name: string): boolean {
  const { names } = sheet.workbook.dependencyGraph
  if (!names.check(name, undefined).status) return false
  const { selection } = sheet
  const { c1, r1, c2, r2 } = selection.activeRange.isOneCell()
    ? (sheet.getMergedArea(selection.activeCell.row, selection.activeCell.column) ?? selection.activeRange)
    : selection.activeRange
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const range = new CellRectangle(c1, r1, c2, r2, C1 + R1 + C2 + R2)
  const reference = ReferenceParser.runWithStyle('A1', () => ReferenceParser.sheetRangeText(sheet.name, range))
  return names.edit(undefined, { name, reference, sheetId: undefined, isTable: false }) !== undefined
}
