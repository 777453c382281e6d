/** Commands for links on cells, which lead to addresses outside the workbook or to cells in it. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { c_oZylUrlType, type UrlType } from '../../../common/base/constants/url-type'
import { completeAddress, externalAddress, hasScheme } from '../../../common/base/links'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { displayedText } from '../../model/cells/displayed-text'
import { shownParts } from '../../model/lines/filtered-rows'
import { Range } from '../../model/range/range'
import { addHyperlink, clearHyperlinks, removeLinkFont } from '../../model/range/range-hyperlinks'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { editedCellOf } from '../../view/book/edited-cell'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import { drawingLink, insertDrawingLink, removeDrawingLink, selectedDrawingText } from '../drawing-links'
import { goToPlace } from '../places'
import { changeSheet, readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

/**
 * Link in the form that screens use. A link to the outside has an `address`. A link inside the workbook has the name of
 * a `sheet` and a `range` of its cells.
 */
export interface LinkDescription {
  readonly address?: string
  readonly sheet?: string
  readonly range?: string
  /** Text that the cell shows. */
  readonly text: string
  /** Tooltip of the link. */
  readonly tip: string
}

const unrestricted = {
  /**
   * Returns the link of the active cell, or of the text that is edited in a drawing. Returns undefined if there is
   * none.
   */
  zyl_getLink(editor: SpreadsheetEditor): LinkDescription | undefined {
    const { view } = editor
    if (!view) return undefined
    if (view.isDrawingSelected) return drawingLink(drawingObjectsOf(view).controller)
    const { model } = view.activeSheetView
    const link = linkAt(model)
    return (
      link && {
        ...(link.hyperlink === undefined
          ? { sheet: link.locationSheet ?? model.name, range: link.locationRange ?? link.location ?? '' }
          : { address: link.hyperlink }),
        text: shownText(model),
        tip: link.tooltip ?? '',
      }
    )
  },

  /** Returns the text that the active cell shows, or the selected text in a drawing. */
  zyl_getShownText(editor: SpreadsheetEditor): string {
    const { view } = editor
    if (!view) return ''
    return view.isDrawingSelected
      ? selectedDrawingText(drawingObjectsOf(view).controller)
      : shownText(view.activeSheetView.model)
  },

  zyl_getUrlType(_editor: SpreadsheetEditor, address: string): UrlType {
    const { Invalid, Http, Email, Other } = c_oZylUrlType
    const external = externalAddress(address)
    if (external === undefined) return hasScheme(address) ? Other : Invalid
    return /^https?:/.test(external) ? Http : external.startsWith('mailto:') ? Email : Other
  },

  /** Goes to a place that is written as in links. Returns false if there is no such place. */
  zyl_goToPlace: (editor: SpreadsheetEditor, place: string): boolean =>
    editor.view !== undefined && goToPlace(editor.view, place),
}

function linkAt(sheet: Worksheet): Readonly<SheetHyperlink> | undefined {
  const { row, column } = editedCellOf(sheet)
  return sheet.hyperlinks.at(row, column)?.data.resolvedIn(sheet.workbook)
}

function shownText(sheet: Worksheet): string {
  const { row, column } = editedCellOf(sheet)
  return sheet.visitCell(row, column, cell => (cell ? displayedText(cell) : ''))
}

function hyperlinkOf({ sheets }: Workbook, { address, sheet, range, tip }: LinkDescription): SheetHyperlink | ErrorId {
  const { LinkAddressError, LinkTargetError } = c_oZylError.ID
  const tooltip = tip.trim() || undefined
  if (address !== undefined) {
    const hyperlink = completeAddress(address)
    return hyperlink === undefined ? LinkAddressError : new SheetHyperlink({ hyperlink, tooltip })
  }
  const locationSheet = sheets.find(({ name }) => name === sheet)?.name
  const link = new SheetHyperlink({ locationSheet, locationRange: range?.trim(), tooltip }).buildLocation()
  return locationSheet !== undefined && link.locationBounds ? link : LinkTargetError
}

const linkCommands = {
  /**
   * Adds a link to the selected cells, or to the selected text in a drawing. Returns `No`, or an error if the link is
   * not valid.
   */
  zyl_insertLink(editor: SpreadsheetEditor, description: LinkDescription): ErrorId {
    const link = hyperlinkOf(editor.workbook, description)
    if (typeof link === 'number') return link
    if (editor.view?.isDrawingSelected) {
      return insertDrawingLink(drawingObjectsOf(editor.view).controller, link, description.text)
    }
    const view = readySheetView(editor)
    if (!view) return c_oZylError.ID.No
    const { model } = view
    const { activeRange } = model.selection
    const { row, column } = editedCellOf(model)
    const text = description.text || (link.hyperlink ?? link.location ?? '')
    const isOtherText = text !== shownText(model)
    changeSheet(view, {
      needs: isOtherText ? ['insertHyperlinks', 'contents'] : 'insertHyperlinks',
      ranges: [activeRange],
      apply() {
        // A single apostrophe at the beginning would only mark the rest as text and would not be shown.
        const typed = text.startsWith("'") ? `'${text}` : text
        if (isOtherText) model.getRangeByIndexes(row, column).setValueText(typed)
        const parts = activeRange.isOneCell() ? [activeRange] : shownParts(model, activeRange)
        for (const part of parts) addHyperlink(new Range(model, part), link)
      },
    })
    return c_oZylError.ID.No
  },

  /**
   * Removes the link of the active cell, or of the selected text in a drawing. The text is kept, without the look of a
   * link.
   */
  zyl_removeLink(editor: SpreadsheetEditor): void {
    if (editor.view?.isDrawingSelected) return removeDrawingLink(drawingObjectsOf(editor.view).controller)
    const view = readySheetView(editor)
    if (!view) return
    const { model } = view
    const { row, column } = editedCellOf(model)
    const area = model.hyperlinks.at(row, column)?.range
    if (!area) return
    changeSheet(view, {
      needs: 'insertHyperlinks',
      ranges: [area],
      apply() {
        const cells = new Range(model, area)
        clearHyperlinks(cells)
        removeLinkFont(cells)
      },
    })
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'edit', linkCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof linkCommands> {}
}
