/** Pastes cells and text into the selected cells of a sheet. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { PasteSpecialState } from '../../../common/clipboard/paste-special-state'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { CellRectangle } from '../../model/cell-rectangle'
import { MaxCellTextLength } from '../../model/cells/cell-value'
import { setTypedText } from '../../model/cells/cell-values'
import { condFormats } from '../../model/conditional/cond-format-store'
import { type TableFinder, tablesAfterFilling } from '../../model/filters/table-structure'
import { refuseFilteredMove } from '../../model/structure/structure-checks'
import { changeTogether } from '../../model/tables/table-headers'
import { validationRules } from '../../model/validation/validation-store'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { changeRanges } from '../book/cell-changes'
import { extendTableTo } from '../filters/table-growth'
import { moveCells } from '../input/cell-move'
import { setSelection } from '../selection/change-selection'
import { widenForNumbers } from '../sheet/fitted-width'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { keepMarks, markedCells } from './copy-marks'
import { pasteBlock, pasteRulesAndTables } from './paste-cells'
import { classifyLinkSource, linkCopiedCells, LinkSourceType, linksOfRows, pasteLinks } from './paste-links'
import { type CopiedRows, type FilledPart, fillTargets, findTargets, type PastedBlocks } from './paste-targets'

const { ID, Level } = c_oZylError

function report({ bookView }: SheetGridView, error: ErrorId): void {
  bookView.bus.trigger('zyl_onError', error, Level.Ordinary)
}

/**
 * Moves cells that were cut in this workbook to the selected cells. If they can't be moved, they stay marked, so that
 * they can be pasted elsewhere. Returns false if `payload` doesn't contain the cells that were cut last, or if their
 * sheet has been deleted.
 */
export function pasteCutCells(book: BookView, payload: string): boolean {
  const { activeSheetView: view } = book
  const { model } = view
  const cut = markedCells(book)
  const [source] = cut?.ranges ?? []
  if (!cut?.isCut || !source || cut.payload !== payload) return false
  const { r1: row, c1: column } = model.selection.activeRange
  const target = new CellRectangle(column, row, column + source.width - 1, row + source.height - 1)
  const refusal = refuseFilteredMove({ sheet: cut.sheet, source, targetSheet: model, target })
  if (refusal !== undefined) {
    report(view, refusal)
    return true
  }
  let isMoved = false
  const move = (): void => {
    const error = moveCells(cut.sheet, source, view, target)
    if (error !== ID.No) return report(view, error)
    isMoved = true
    setSelection(view, target)
  }
  // Even a refused attempt is a step, which has removed the marks.
  const mark = (): void => {
    if (!isMoved) keepMarks(book, cut)
  }
  // The user must also be allowed to clear the old cells.
  changeRanges(book.sheetViewOf(cut.sheet.id), [source], () => {}, {
    done: isAllowed => (isAllowed ? changeRanges(view, [target], move, { done: mark }) : mark()),
  })
  return true
}

/**
 * Pastes copied cells. `done` is called with the first range that was filled, or with undefined if nothing could be
 * pasted.
 */
export function pasteSheetCells(
  view: SheetGridView,
  pasted: PastedSheet,
  parts: PasteSpecialState,
  done: (range: CellRectangle | undefined) => void,
): void {
  const { model } = view
  const hasTables = pasted.sheet.tables.length > 0
  const isLocked = hasTables && view.bookView.bus.trigger('getLockDefNameManagerStatus') === false
  const blocks = blocksOfSheet(pasted, parts)
  const targets = isLocked ? ID.DefinedNamesLockedError : findTargets(model, blocks)
  if (typeof targets === 'number') {
    report(view, targets)
    return done(undefined)
  }
  const step = (): void => {
    const { tables } = model
    const links = parts.kind === 'link' ? linkCopiedCells(model, pasted) : undefined
    const finders = parts.val ? targets.map(target => tablesAfterPaste(model, target, blocks)) : []
    const findTable: TableFinder = cells => finders[targets.findIndex(target => target.intersects(cells))]?.(cells)
    const paste = (block: CellRectangle, rows: CopiedRows): void => {
      const copied = rowsOfCopy(pasted, rows, parts.transpose)
      if (links) pasteLinks(copied, model, block, linksOfRows(links, rows))
      else pasteBlock(copied, model, block, parts, findTable)
    }
    const takesRules = parts.format && !parts.transpose
    fillWithRoom(view, targets, blocks, paste, filled => {
      if (!takesRules) return
      const pasteRules = (): void =>
        filled.forEach(({ range, rows }) => {
          const size = { width: blocks.width, height: rows.count }
          const joinsTable = findTable(range) !== undefined
          pasteRulesAndTables(rowsOfCopy(pasted, rows, false), model, range, size, parts, joinsTable)
        })
      condFormats.changeTogether(model, () => validationRules.changeTogether(model, pasteRules))
    })
    if (parts.val || links) for (const target of targets) extendTableTo(view, target, tables)
  }
  changeRanges(view, targets, step, {
    // An empty lock locks the workbook itself.
    ...(pasteAddsWorkbookObjects(model, pasted, parts) && { locks: [{}] }),
    done: wasMade => done(wasMade ? selectFirst(view, targets) : undefined),
  })
}

function tablesAfterPaste(sheet: Worksheet, target: CellRectangle, blocks: PastedBlocks): TableFinder {
  const columns = Array.from({ length: blocks.width }, (_, column) => column)
  return tablesAfterFilling(sheet, target, row => {
    const copied = (row - target.r1) % blocks.height
    return columns.some(column => blocks.isFilled(copied, column))
  })
}

/** Returns the part of the copied cells that fills the given rows of the target. */
function rowsOfCopy(pasted: PastedSheet, { first, count }: CopiedRows, isTransposed: boolean): PastedSheet {
  const partOf = ({ c1, r1, c2, r2 }: CellRectangle): CellRectangle =>
    isTransposed
      ? new CellRectangle(c1 + first, r1, c1 + first + count - 1, r2)
      : new CellRectangle(c1, r1 + first, c2, r1 + first + count - 1)
  const { range, original } = pasted
  if (count === (isTransposed ? range.width : range.height)) return pasted
  return { ...pasted, range: partOf(range), original: original && { ...original, range: partOf(original.range) } }
}

/** Fills the targets. Columns are widened so that dates and whole numbers are completely visible. */
function fillWithRoom(
  view: SheetGridView,
  targets: readonly CellRectangle[],
  blocks: PastedBlocks,
  paste: (block: CellRectangle, rows: CopiedRows) => void,
  finish?: (parts: readonly FilledPart[]) => void,
): void {
  const { model } = view
  changeTogether(model, targets, () => fillTargets(model, targets, blocks, paste, finish))
  for (const target of targets) widenForNumbers(view, target)
}

function blocksOfSheet({ sheet, range }: PastedSheet, parts: PasteSpecialState): PastedBlocks {
  const { width, height, r1, c1 } = range
  return {
    ...(parts.transpose ? { width: height, height: width } : { width, height }),
    from: { sheet, source: range },
    replacesMerges: parts.format && width * height > 1,
    isFilled(row, column) {
      if (!parts.val && parts.kind !== 'link') return false
      const [down, right] = parts.transpose ? [column, row] : [row, column]
      return sheet.visitCell(r1 + down, c1 + right, cell => cell?.isEmpty() === false)
    },
  }
}

function selectFirst(view: SheetGridView, [first]: readonly CellRectangle[]): CellRectangle | undefined {
  if (first) setSelection(view, first)
  return first
}

/**
 * Whether the paste adds something that belongs to the whole workbook: tables, which have names there, or a link to
 * another workbook.
 */
export function pasteAddsWorkbookObjects(
  target: Worksheet,
  { sheet, range }: PastedSheet,
  { kind, tables }: PasteSpecialState,
): boolean {
  if (kind === 'link') return classifyLinkSource(target, sheet.workbook)?.type === LinkSourceType.NewBook
  const { r1, c1 } = target.selection.activeRange
  const [down, right] = [r1 - range.r1, c1 - range.c1]
  return (
    tables &&
    sheet.tables.some(({ ref }) => {
      if (!ref || !range.contains(ref)) return false
      const moved = new CellRectangle(ref.c1 + right, ref.r1 + down, ref.c2 + right, ref.r2 + down)
      return !target.autoFilters.owners.some(owner => owner.ref.intersects(moved))
    })
  )
}

/** Pastes text as if each part had been typed into its cell. Tabs separate cells, and line ends separate rows. */
export function pasteLines(view: SheetGridView, text: string): void {
  const { model } = view
  const rows = textToRows(text)
  const blocks: PastedBlocks = {
    width: rows.reduce((width, { length }) => Math.max(width, length), 1),
    height: Math.max(1, rows.length),
    replacesMerges: false,
    isFilled: (row, column) => Boolean(rows[row]?.[column]),
  }
  const targets = findTargets(model, blocks)
  if (typeof targets === 'number') return report(view, targets)
  const paste = ({ r1, c1 }: CellRectangle, { first, count }: CopiedRows): void =>
    rows.slice(first, first + count).forEach((texts, row) => {
      texts.forEach((typed, column) => {
        model.changeCell(r1 + row, c1 + column, cell => void setTypedText(cell, typed, { isPasted: true }))
      })
    })
  const step = (): void => {
    fillWithRoom(view, targets, blocks, paste)
    for (const target of targets) extendTableTo(view, target)
  }
  changeRanges(view, targets, step, {
    done(wasMade) {
      if (wasMade) selectFirst(view, targets)
    },
  })
}

/** Splits text into cells. Text that is too long for a cell continues in the cell below. */
function textToRows(text: string): readonly (readonly string[])[] {
  const lines = text.replaceAll('\r\n', '\n').split(/[\r\n]/)
  // A line end after the last row does not begin another row.
  if (lines.length > 1 && lines.at(-1) === '') lines.pop()
  return lines.flatMap(line => {
    const cells = line.replaceAll('\u00a0', ' ').split('\t')
    const height = Math.max(...cells.map(({ length }) => Math.ceil(length / MaxCellTextLength)), 1)
    const part = (index: number): readonly string[] =>
      cells.map(cell => cell.slice(index * MaxCellTextLength, (index + 1) * MaxCellTextLength))
    return height === 1 ? [cells] : Array.from({ length: height }, (_, index) => part(index))
  })
}
