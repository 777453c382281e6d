/** What is pasted into a sheet: into the cell or the text that is edited, or into cells. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { PasteSpecialState } from '../../../common/clipboard/paste-special-state'
import { getEditedText } from '../../../common/drawing/control/text-target'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection'
import { copyDrawings } from '../../../common/drawing/objects/connector-ties'
import { AnchorKind } from '../../../common/drawing/objects/sheet-anchor'
import { CellRectangle } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { copyAnchor } from '../../model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { moveBlock } from '../../model/structure/move-block'
import { refuseTransfer } from '../../model/structure/structure-checks'
import type { BookView } from '../book/book-view'
import { changeRanges } from '../book/cell-changes'
import { insertText } from '../cell-editor/editor-text'
import { placeAtCell } from '../drawings/insert-drawings'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { markCopiedCells, markedCells } from './copy-marks'
import { emptyCoveredCells, pasteBlock, splitMerges } from './paste-cells'
import { pasteLinesIntoShapeText } from './shape-text-paste'
import { linkCopiedCells, pasteLinks } from './paste-links'
import { blocksOf, isOnSheet, pasteAddsWorkbookObjects, pasteTargetRanges } from './sheet-paste-helper'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import type { TextRows } from './text-to-cells'

const { ID, Level } = c_oZylError

/** True when somebody types: then only the text counts. */
export function isTextEdited(book: BookView): boolean {
  return book.cellEditor.isOpen || getEditedText(drawingObjectsOf(book).controller) !== undefined
}

export function pasteIntoEditedText(book: BookView, text: string): void {
  if (book.cellEditor.isOpen) insertText(book.cellEditor, text)
  else pasteLinesIntoShapeText(book, text)
}

/** Cells that were cut here go to their new place. False when the payload is not theirs. */
export function pasteCutCells(book: BookView, payload: string): boolean {
  const { activeSheetView: view } = book
  const { model } = view
  const { sheet, ranges = [], isCut, payload: ownPayload } = markedCells(book) ?? {}
  const [source] = ranges
  if (!sheet || !source || !isCut || ownPayload !== payload || !model.workbook.sheets.includes(sheet)) return false
  markCopiedCells(book, undefined)
  const { row, column } = model.selection.activeCell
  const target = new CellRectangle(column, row, column + source.width - 1, row + source.height - 1)
  const move = (): void =>
    changeRanges(view, [target], () => {
      const error = moveBlock(sheet, source, { row, column }, { targetSheet: model })
      if (error !== ID.No) report(view, error)
      else setSelection(view, target)
    })
  // The user must be allowed to empty the old place, too.
  changeRanges(book.sheetViewOf(sheet.id), [source], () => {}, { done: isAllowed => isAllowed && move() })
  return true
}

function report({ bookView }: SheetGridView, error: Parameters<BookView['editor']['reportError']>[0]): void {
  bookView.bus.trigger('zyl_onError', error, Level.Ordinary)
}

/** `done` hears where the cells are now; undefined when they could not come. */
export function pasteSheetCells(
  view: SheetGridView,
  pasted: PastedSheet,
  parts: PasteSpecialState,
  done: (range: CellRectangle | undefined) => void,
): void {
  const { model } = view
  const { range } = pasted
  const size = parts.transpose
    ? { width: range.height, height: range.width }
    : { width: range.width, height: range.height }
  const targets = pasteTargetRanges(model.selection.ranges, size)
  const refuse = (error: Parameters<typeof report>[1]): void => {
    report(view, error)
    done(undefined)
  }
  if (!targets) return refuse(ID.CopyRangesError)
  if (!targets.every(isOnSheet)) return refuse(ID.PasteOutsideSheetError)
  const hasTables = pasted.sheet.tables.length > 0
  if (hasTables && view.bookView.bus.trigger('getLockDefNameManagerStatus') === false) {
    return refuse(ID.DefinedNamesLockedError)
  }
  for (const target of targets) {
    const error = refuseTransfer({ sheet: pasted.sheet, source: range, targetSheet: model, target }, true)
    if (error !== undefined) return refuse(error)
  }
  const step = (): void => {
    const links = parts.kind === 'link' ? linkCopiedCells(model, pasted) : undefined
    // A merged area takes one cell as any cell does.
    const keepsMerges = !parts.format || size.width * size.height === 1
    for (const target of targets) {
      if (!keepsMerges) splitMerges(model, target)
      for (const block of blocksOf(target, size)) {
        if (links) pasteLinks(pasted, model, block, links)
        else pasteBlock(pasted, model, block, parts)
      }
      if (keepsMerges) emptyCoveredCells(model, target)
    }
  }
  changeRanges(view, targets, step, {
    // The workbook itself.
    ...(pasteAddsWorkbookObjects(model, pasted, parts) && { locks: [{}] }),
    done(wasMade) {
      const [first] = targets
      if (wasMade && first) setSelection(view, first)
      done(wasMade ? first : undefined)
    },
  })
}

/** As if each text had been typed into its cell. */
export function pasteTextRows(view: SheetGridView, rows: TextRows, done: (range?: CellRectangle) => void): void {
  const { model } = view
  const width = Math.max(1, ...rows.map(({ length }) => length))
  const { r1, c1 } = model.selection.activeRange
  const cells = new CellRectangle(c1, r1, c1 + width - 1, r1 + Math.max(1, rows.length) - 1)
  const target = (cells.isOneCell() && model.getMergedArea(r1, c1)) || cells
  if (!isOnSheet(target)) return report(view, ID.PasteOutsideSheetError)
  const error = refuseTransfer({ sheet: model, source: target, targetSheet: model, target }, true)
  if (error !== undefined) return report(view, error)
  const step = (): void => {
    rows.forEach((texts, row) => {
      texts.forEach((text, column) => {
        model.changeCell(r1 + row, c1 + column, cell => void setTypedText(cell, text, { isPasted: true }))
      })
    })
  }
  changeRanges(view, [target], step, {
    done(wasMade) {
      if (wasMade) setSelection(view, target)
      done(wasMade ? target : undefined)
    },
  })
}

/** Drawings come to the active cell, as far from each other as they were. */
export function pasteDrawings(book: BookView, { sheet }: PastedSheet): void {
  const { activeSheetView: view } = book
  const { model } = view
  const objects = drawingObjectsOf(book)
  const { controller, canEdit } = objects
  if (!canEdit) return report(view, ID.ProtectedSheetCellError)
  const anchors = sheet.drawings.list.map(anchorOf)
  const firstRow = Math.min(...anchors.map(({ coords }) => coords.fromRow ?? 0))
  const firstColumn = Math.min(...anchors.map(({ coords }) => coords.fromCol ?? 0))
  const [firstX, firstY] = [
    Math.min(...anchors.map(({ coords }) => coords.posX ?? 0)),
    Math.min(...anchors.map(({ coords }) => coords.posY ?? 0)),
  ]
  const { row, column } = model.selection.activeCell
  model.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const copies = copyDrawings(sheet.drawings.list)
    copies.forEach((copy, i) => {
      const source = anchors[i]
      if (!source) return
      const anchor = copyAnchor(source, copy)
      const coords = anchor.coords.copy()
      const [down, right] = [row - firstRow, column - firstColumn]
      for (const name of ['fromRow', 'toRow'] as const) if (coords[name] !== undefined) coords[name] += down
      for (const name of ['fromCol', 'toCol'] as const) if (coords[name] !== undefined) coords[name] += right
      if (anchor.kind === AnchorKind.Absolute) {
        const { x, y } = placeAtCell(objects, model.selection.activeCell, coords.extX ?? 0)
        Object.assign(coords, { posX: x + (coords.posX ?? 0) - firstX, posY: y + (coords.posY ?? 0) - firstY })
      }
      anchor.coords = coords.share()
      copy.drawingBase = anchor
      insertDrawingIntoSheet(model, copy)
    })
    clearSelection(controller)
    for (const copy of copies) selectDrawing(controller, copy, 0)
  })
  objects.recalculate()
}
