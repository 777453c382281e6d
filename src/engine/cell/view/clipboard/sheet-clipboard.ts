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
import type { BookView } from '../book/book-view'
import { changeRanges } from '../book/cell-changes'
import { insertText } from '../cell-editor/editor-text'
import { placeAtCell } from '../drawings/insert-drawings'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { markCopiedCells, markedCells } from './copy-marks'
import { pasteBlock, pasteRulesAndTables } from './paste-cells'
import { fillTargets, findTargets, type PastedBlocks } from './paste-targets'
import { pasteLinesIntoShapeText } from './shape-text-paste'
import { linkCopiedCells, pasteLinks } from './paste-links'
import { pasteAddsWorkbookObjects } from './sheet-paste-helper'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import type { TextRows } from './text-to-cells'

const { ID, Level } = c_oZylError

/** True when somebody types: then only the text counts. */
export function isTextEdited(book: BookView): boolean {
  return book.cellEditor.isOpen || getEditedText(drawingObjectsOf(book).controller) !== undefined
}

/**
 * An open cell editor takes precedence. Otherwise the text of a shape is taken to be edited, which
 * isTextEdited can tell beforehand.
 */
export function pasteIntoEditedText(book: BookView, text: string): void {
  if (book.cellEditor.isOpen) insertText(book.cellEditor, text)
  else pasteLinesIntoShapeText(book, text)
}

/** Cells that were cut here go to their new place. False when the payload is not theirs. */
export function pasteCutCells(book: BookView, payload: string): boolean {
  const { activeSheetView: view } = book
  const { model } = view
  // Without marked cells the defaults leave `source` undefined, and the check below returns false.
  // Only the first marked range is moved.
  const { sheet, ranges = [], isCut, payload: ownPayload } = markedCells(book) ?? {}
  const [source] = ranges
  // The payload must equal the one stored with the marks, or the clipboard has other contents by
  // now. The sheet must also still belong to this workbook.
  if (!sheet || !source || !isCut || ownPayload !== payload || !model.workbook.sheets.includes(sheet)) return false
  // The marks go before the move is tried, so they are gone even if it is refused.
  markCopiedCells(book, undefined)
  const { row, column } = model.selection.activeCell
  // The size comes from the cut range, not from the selection: A1:B3 moved to the active cell D5
  // takes D5:E7.
  const target = new CellRectangle(column, row, column + source.width - 1, row + source.height - 1)
  // This runs last, from the `done` callback of the empty change to the source range below.
  const move = (): void =>
    changeRanges(view, [target], () => {
      const error = moveBlock(sheet, source, { row, column }, { targetSheet: model })
      if (error !== ID.No) report(view, error)
      else setSelection(view, target)
    })
  // The user must be allowed to empty the old place, too.
  changeRanges(book.sheetViewOf(sheet.id), [source], () => {}, { done: isAllowed => isAllowed && move() })
  // True means that the payload belonged to this cut, even if the move was refused or ended with
  // an error.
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
  const { sheet, range } = pasted
  // Sizes are those of the cells as they arrive: A1:B5 is 5 columns wide and 2 rows high when
  // transposed.
  const [width, height] = parts.transpose ? [range.height, range.width] : [range.width, range.height]
  // A single cell never replaces merged areas, even with its format, so it can be pasted into one
  // without splitting it.
  const blocks: PastedBlocks = {
    width,
    height,
    from: { sheet, source: range },
    replacesMerges: parts.format && width * height > 1,
    // The position counts in the pasted orientation and is turned back to read the source: when
    // transposed, row 1 and column 4 come from row 4 and column 1. If neither values nor links are
    // pasted, nothing counts as filled, so a merged area that is kept can't hide contents.
    isFilled(row, column) {
      const [down, right] = parts.transpose ? [column, row] : [row, column]
      return (
        (parts.val || parts.kind === 'link') &&
        sheet.visitCell(range.r1 + down, range.c1 + right, cell => cell?.isEmpty() === false)
      )
    },
  }
  const hasTables = sheet.tables.length > 0
  // Only an answer of exactly false means locked. Without tables in the copied sheet, the question
  // isn't asked.
  const isLocked = hasTables && view.bookView.bus.trigger('getLockDefNameManagerStatus') === false
  const targets = isLocked ? ID.DefinedNamesLockedError : findTargets(model, blocks)
  // An error is a number and the targets are an array, so the type tells them apart. `done` is
  // called here too, so the caller gets an answer when nothing is pasted.
  if (typeof targets === 'number') {
    report(view, targets)
    return done(undefined)
  }
  const step = (): void => {
    // The links are created once, before any place is filled, and all places share them.
    const links = parts.kind === 'link' ? linkCopiedCells(model, pasted) : undefined
    const takesRules = parts.format && parts.tables && !parts.transpose
    fillTargets(
      model,
      targets,
      blocks,
      place => {
        if (links) pasteLinks(pasted, model, place, links)
        else pasteBlock(pasted, model, place, parts)
      },
      filled => {
        // Rules and tables follow after the cells of all parts are in place. Transposed cells
        // don't bring them.
        if (takesRules) pasteRulesAndTables(pasted, model, filled, blocks)
      },
    )
  }
  changeRanges(view, targets, step, {
    // The workbook itself.
    ...(pasteAddsWorkbookObjects(model, pasted, parts) && { locks: [{}] }),
    // If several ranges were filled, only the first is selected and passed on.
    done(wasMade) {
      const [first] = targets
      if (wasMade && first) setSelection(view, first)
      done(wasMade ? first : undefined)
    },
  })
}

/** As if each text had been typed into its cell. */
export function pasteTextRows(view: SheetGridView, rows: TextRows): void {
  const { model } = view
  // The longest row sets the width: rows with 1, 3 and 2 texts need 3 columns. Both sizes are at
  // least 1 because pasteTargetRanges divides by them.
  const blocks: PastedBlocks = {
    width: rows.reduce((width, { length }) => Math.max(width, length), 1),
    height: Math.max(1, rows.length),
    replacesMerges: false,
    // A missing or empty text counts as not filled, so it may fall on a cell that a merged area
    // hides.
    isFilled: (row, column) => Boolean(rows[row]?.[column]),
  }
  const targets = findTargets(model, blocks)
  if (typeof targets === 'number') return report(view, targets)
  const step = (): void => {
    fillTargets(model, targets, blocks, ({ r1, c1 }) => {
      // Each row writes just its own texts; the cells to the right of a shorter row are not
      // written here.
      rows.forEach((texts, row) => {
        texts.forEach((text, column) => {
          model.changeCell(r1 + row, c1 + column, cell => void setTypedText(cell, text, { isPasted: true }))
        })
      })
    })
  }
  changeRanges(view, targets, step, {
    done(wasMade) {
      const [first] = targets
      if (wasMade && first) setSelection(view, first)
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
  // The smallest row and column form the corner that moves to the active cell. For an empty list
  // they are Infinity, but then no anchor is shifted.
  const firstRow = Math.min(...anchors.map(({ coords }) => coords.fromRow ?? 0))
  const firstColumn = Math.min(...anchors.map(({ coords }) => coords.fromCol ?? 0))
  const [firstX, firstY] = [
    Math.min(...anchors.map(({ coords }) => coords.posX ?? 0)),
    Math.min(...anchors.map(({ coords }) => coords.posY ?? 0)),
  ]
  const { row, column } = model.selection.activeCell
  // All copies are inserted in one action, so they form a single step in the history.
  model.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const copies = copyDrawings(sheet.drawings.list)
    copies.forEach((copy, i) => {
      // Copies and anchors are matched by index, so copyDrawings has to keep the order of the
      // list.
      const source = anchors[i]
      if (!source) return
      const anchor = copyAnchor(source, copy)
      const coords = anchor.coords.copy()
      // All drawings shift by the same amount. If they begin in rows 2 and 5 and the active cell
      // is in row 10, `down` is 8 and they begin in rows 10 and 13. An end that an anchor doesn't
      // have stays undefined.
      const [down, right] = [row - firstRow, column - firstColumn]
      for (const name of ['fromRow', 'toRow'] as const) if (coords[name] !== undefined) coords[name] += down
      for (const name of ['fromCol', 'toCol'] as const) if (coords[name] !== undefined) coords[name] += right
      // An absolute anchor is placed by position instead of by cell. Its distance from the
      // smallest position is kept: with posX values of 30 and 50, the drawings are put 0 and 20 to
      // the right of the x that placeAtCell returns for each.
      if (anchor.kind === AnchorKind.Absolute) {
        const { x, y } = placeAtCell(objects, model.selection.activeCell, coords.extX ?? 0)
        Object.assign(coords, { posX: x + (coords.posX ?? 0) - firstX, posY: y + (coords.posY ?? 0) - firstY })
      }
      anchor.coords = coords.share()
      // The new anchor is set before the insertion, so that the copy doesn't enter the sheet at
      // its old place.
      copy.drawingBase = anchor
      insertDrawingIntoSheet(model, copy)
    })
    // The previous selection is cleared first, because the loop adds the copies one at a time and
    // only they should be selected.
    clearSelection(controller)
    for (const copy of copies) selectDrawing(controller, copy, 0)
  })
  objects.recalculate()
}
