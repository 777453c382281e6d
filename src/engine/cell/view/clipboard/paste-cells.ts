/** Pastes copied cells with those of their properties that the paste includes. */
import type { PasteSpecialState } from '../../../common/clipboard/paste-special-state'
import { CellFormat } from '../../format/cell-format'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle, packCell } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { Cell } from '../../model/cells/cell'
import { getValueData, replaceFormat } from '../../model/cells/cell-changes'
import { CellValue, CellValueData, emptyValue, textOfRuns } from '../../model/cells/cell-value'
import { setTypedText, setValueData } from '../../model/cells/cell-values'
import { isTextFormat } from '../../model/cells/typed-value'
import type { TableFinder } from '../../model/filters/table-structure'
import { addComment, commentsIn, movedTo, removeComment } from '../../model/comments/comment-changes'
import { copyAnchor } from '../../model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { copyHeights, copyWidths } from '../../model/lines/copied-sizes'
import { formatAsProtected } from '../../model/protection/sheet-protection'
import { addLink, addMerge, removeLink } from '../../model/range/area-changes'
import { getLineFormat, replaceLineFormat } from '../../model/range/line-formats'
import { Range } from '../../model/range/range'
import { hasLineFormats, visitCells, visitLines } from '../../model/range/range-traversal'
import { callFollowers } from '../../model/structure/structure-followers'
import { objectRegistry } from '../../../common/base/object-registry'
import type { Worksheet } from '../../model/worksheet'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { PastedFormulas } from './pasted-formulas'
import { blocksOf, type CopiedSize } from './paste-targets'

/**
 * Pastes the copied range once. `target` has the size of that range, with width and height exchanged if the paste
 * transposes. `findTable` finds the tables to which its cells belong. Must be called in an action.
 */
export function pasteBlock(
  pasted: PastedSheet,
  targetSheet: Worksheet,
  target: CellRectangle,
  parts: PasteSpecialState,
  findTable: TableFinder,
): void {
  const block = new PastedBlock(pasted, targetSheet, target, parts, findTable)
  if (parts.format) block.pasteMerges()
  if (parts.val || parts.format || parts.numFormat || parts.borders) block.pasteCells()
  if (parts.format && parts.val) block.pasteHyperlinks()
  // Comments are left unchanged by text from elsewhere, and if only formats are pasted.
  const isLookAlone = parts.format && !parts.val
  if (parts.extraPart && !pasted.isTyped && !isLookAlone) block.pasteComments()
  if (parts.images) block.pastePictures()
  if (parts.transpose) return
  const transfer = { sheet: pasted.sheet, source: pasted.range, targetSheet, target }
  if (parts.width) copyWidths(transfer)
  if (parts.format) copyHeights(transfer)
}

/**
 * Copies conditional formats and tables to a target that is already filled with pasted cells. The history records these
 * changes separately from those of the cells. A paste without tables includes only the appearance that they give to
 * cells. Cells that join a table get their appearance from that one.
 */
export function pasteRulesAndTables(
  { sheet, range, original }: PastedSheet,
  targetSheet: Worksheet,
  target: CellRectangle,
  size: CopiedSize,
  { tables: takesTables }: PasteSpecialState,
  joinsTable: boolean,
): void {
  const copy = (from: Worksheet, source: CellRectangle, to: CellRectangle): void => {
    const transfer = {
      sheet: from,
      source,
      targetSheet,
      target: to,
      joinsCopies: true,
      copiesAppearanceOnly: !takesTables,
      joinsTable,
    }
    callFollowers(targetSheet, true, follower => follower.copy?.(transfer))
  }
  // A conditional format can depend on all of its cells, so it must remain one rule. On its own sheet it is extended to
  // the copies.
  const copyTo = (to: CellRectangle): void =>
    original?.sheet === targetSheet ? copy(targetSheet, original.range, to) : copy(sheet, range, to)
  // If the target is at the edge of a table, its blocks must be treated one by one.
  const isAtEdge = targetSheet.tables.some(({ ref }) => ref?.intersects(target) && !ref.contains(target))
  if (sheet.tables.length > 0 || isAtEdge) {
    for (const block of blocksOf(target, size)) copyTo(block)
    return
  }
  const { c1, r1, c2, r2 } = target
  let [right, bottom] = [c1 + size.width - 1, r1 + size.height - 1]
  copyTo(new CellRectangle(c1, r1, right, bottom))
  // The number of copies doubles with each step.
  while (right < c2) {
    const count = Math.min(right - c1 + 1, c2 - right)
    const source = new CellRectangle(c1, r1, c1 + count - 1, bottom)
    copy(targetSheet, source, new CellRectangle(right + 1, r1, right + count, bottom))
    right += count
  }
  while (bottom < r2) {
    const count = Math.min(bottom - r1 + 1, r2 - bottom)
    const source = new CellRectangle(c1, r1, right, r1 + count - 1)
    copy(targetSheet, source, new CellRectangle(c1, bottom + 1, right, bottom + count))
    bottom += count
  }
}

class PastedBlock {
  private readonly source: Worksheet
  private readonly from: CellRectangle
  private readonly sheet: Worksheet
  private readonly target: CellRectangle
  private readonly parts: PasteSpecialState
  private readonly isTyped: boolean
  private readonly formulas: PastedFormulas
  /** Pasted formulas that fill the cells after their first one by themselves. */
  private readonly spilling = new Set<ParsedFormula>()
  private readonly formats = new Map<CellFormat | undefined, Map<CellFormat | undefined, CellFormat | undefined>>()

  constructor(
    pasted: PastedSheet,
    targetSheet: Worksheet,
    target: CellRectangle,
    parts: PasteSpecialState,
    findTable: TableFinder,
  ) {
    const { sheet, range, isTyped = false } = pasted
    this.source = sheet
    this.from = range
    this.sheet = targetSheet
    this.target = target
    this.parts = parts
    this.isTyped = isTyped
    this.formulas = new PastedFormulas(pasted, targetSheet, parts, findTable)
  }

  private placeOf(row: number, column: number): CellPosition {
    const { from, target, parts } = this
    const [down, right] = [row - from.r1, column - from.c1]
    return parts.transpose
      ? { row: target.r1 + right, column: target.c1 + down }
      : { row: target.r1 + down, column: target.c1 + right }
  }

  private sourceOf({ row, column }: CellPosition): CellPosition {
    const { from, target, parts } = this
    const [down, right] = [row - target.r1, column - target.c1]
    return parts.transpose
      ? { row: from.r1 + right, column: from.c1 + down }
      : { row: from.r1 + down, column: from.c1 + right }
  }

  private rangeOf({ r1, c1, r2, c2 }: CellRectangle): CellRectangle {
    const [first, last] = [this.placeOf(r1, c1), this.placeOf(r2, c2)]
    return new CellRectangle(first.column, first.row, last.column, last.row)
  }

  // Cells

  pasteCells(): void {
    const { source, from, sheet, target } = this
    const copied = new Set<number>()
    source.visitExistingCells(from, cell => {
      const { row, column } = this.placeOf(cell.row, cell.column)
      copied.add(packCell(row, column))
      const data = this.parts.val ? this.contentOf(cell, row, column) : undefined
      sheet.changeCell(row, column, changed => this.change(changed, cell.format, data))
    })
    // Blank cells of the source clear the target, and pass on the formats of their rows and columns.
    const blank = this.parts.val ? new CellValueData(emptyValue) : undefined
    const range = new Range(sheet, target)
    const creates = !this.isTyped && [new Range(source, from), range].some(hasLineFormats)
    visitCells(
      range,
      cell => {
        if (copied.has(packCell(cell.row, cell.column))) return
        const { row, column } = this.sourceOf(cell)
        this.change(cell, source.getRowFormat(row) ?? source.getColumnFormat(column), blank)
      },
      { creates },
    )
    if (creates) this.pasteLineFormats()
  }

  /** Pastes the formats of whole rows and columns, which new cells get there. */
  private pasteLineFormats(): void {
    const { source, from, sheet, target } = this
    if (this.parts.transpose) return
    const paste = (isRow: boolean, to: number, index: number): void => {
      const line = { isRow, index: to }
      const copied = getLineFormat(source, { isRow, index })
      replaceLineFormat(sheet, line, this.formatFor(getLineFormat(sheet, line), copied))
    }
    const offsetOf = (isRow: boolean): number => (isRow ? target.r1 - from.r1 : target.c1 - from.c1)
    // Index -1 is the format of all rows or columns.
    visitLines(new Range(sheet, target), ({ isRow, index }) =>
      paste(isRow, index, index < 0 ? index : index - offsetOf(isRow)),
    )
    visitLines(new Range(source, from), ({ isRow, index }) =>
      paste(isRow, index < 0 ? index : index + offsetOf(isRow), index),
    )
  }

  private change(cell: Cell, format: CellFormat | undefined, data: CellValueData | undefined): void {
    const next = this.formatFor(cell.format, format)
    if (next !== cell.format) replaceFormat(cell, next)
    const typed = this.isTyped ? data?.value.text : undefined
    if (typed) return void setTypedText(cell, typed, { isPasted: true })
    if (data && !(data.formula === undefined && cell.formula === undefined && cell.value.isEqual(data.value))) {
      setValueData(cell, data)
    }
  }

  private contentOf(cell: Cell, row: number, column: number): CellValueData {
    const data = getValueData(cell)
    const { formula, value } = cell
    const { runs } = value
    // Fonts within a text count as formatting.
    if (runs && !this.parts.format) return new CellValueData(CellValue.text(textOfRuns(runs)))
    if (formula && this.spilling.has(formula)) return new CellValueData(emptyValue)
    if (data.formula === undefined || !formula || !this.parts.formula) return new CellValueData(value)
    const { arrayRange } = data
    const isWholeArray = !arrayRange || (this.from.contains(arrayRange) && !this.parts.transpose)
    const text = isWholeArray ? this.formulas.textAt(formula, cell, { row, column }) : undefined
    if (text === undefined) return new CellValueData(value)
    if (data.isSpilling) this.spilling.add(formula)
    const range = arrayRange && this.rangeOf(arrayRange)
    return new CellValueData(value, text, range, data.isCalculatedAlways, data.isSpilling)
  }

  private formatFor(present: CellFormat | undefined, copied: CellFormat | undefined): CellFormat | undefined {
    return formatAsProtected(this.sheet, present, this.joinFormats(present, copied))
  }

  /** Combines the current format with those parts of the copied one that the paste includes. */
  private joinFormats(present: CellFormat | undefined, copied: CellFormat | undefined): CellFormat | undefined {
    const { format, numFormat, borders } = this.parts
    // Text that is pasted into a cell with text format stays text. Other number formats are removed, because they
    // belong to replaced numbers.
    const num = copied?.num ?? (this.isTyped && isTextFormat(present) ? present?.num : undefined)
    if (format && numFormat && borders && num === copied?.num) return copied
    if (!format && !numFormat) return present
    let known = this.formats.get(present)
    if (!known) this.formats.set(present, (known = new Map()))
    if (!known.has(copied)) {
      const base = (format ? copied : present)?.copy() ?? new CellFormat()
      if (!borders) base.border = present?.border
      if (numFormat) base.num = num
      known.set(copied, base.isEmpty() ? undefined : base.share())
    }
    return known.get(copied)
  }

  // Merged areas, links, comments and pictures

  pasteMerges(): void {
    const { source, from, sheet } = this
    for (const { range } of source.merges.inside(from)) addMerge(sheet, this.rangeOf(range))
  }

  pasteHyperlinks(): void {
    const { source, from, sheet, target } = this
    for (const { range, data } of sheet.hyperlinks.inside(target)) removeLink(sheet, range, data)
    for (const { range, data } of source.hyperlinks.inside(from)) addLink(sheet, this.rangeOf(range), data)
  }

  pasteComments(): void {
    const { source, from, sheet, target } = this
    for (const comment of commentsIn(sheet, target)) removeComment(sheet, comment)
    for (const comment of commentsIn(source, from)) {
      const moved = movedTo(comment, this.placeOf(comment.row ?? 0, comment.column ?? 0))
      const replies = moved.replies?.map(reply => Object.assign(reply.copy(), { id: objectRegistry.newId() }).share())
      addComment(sheet, Object.assign(moved, { id: objectRegistry.newId(), replies }).share())
    }
  }

  /** Inserts the pictures that are between the texts of a pasted page. */
  pastePictures(): void {
    const { source, from, sheet } = this
    if (sheet.isForbidden('objects')) return
    for (const picture of source.drawings.list) {
      const { fromRow = 0, fromCol = 0 } = anchorOf(picture).coords
      if (!from.containsCell(fromRow, fromCol)) continue
      const copy = picture.copy()
      const anchor = copyAnchor(anchorOf(picture), copy)
      const { row, column } = this.placeOf(fromRow, fromCol)
      anchor.coords = Object.assign(anchor.coords.copy(), { fromRow: row, fromCol: column }).share()
      copy.drawingBase = anchor
      insertDrawingIntoSheet(sheet, copy)
    }
  }
}
