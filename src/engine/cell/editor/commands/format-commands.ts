/** Commands that read and change the formatting of selected cells. */
import { type CommandMethods, registerCommands } from '../../../common/editor/command-table'
import type { zyl_CColor } from '../../../common/drawing/format/interface-colors'
import { formatTexts } from '../../../common/drawing/control/text/text-commands'
import { changeFontSize } from '../../../word/blocks/format-commands'
import type { HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { cellColorFromInterface } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellUnderline } from '../../format/cell-font'
import { alignmentProperties, type FormatProperty, formatProperties } from '../../format/style-manager'
import { removeSides, setBorder } from '../../model/range/range-borders'
import { changeFormats, setFormat, setNumberFormat } from '../../model/range/range-format'
import { type CellChange, changeCells } from '../../view/book/cell-changes'
import { setTextStyle } from '../../view/book/cell-edits'
import { applyTextStyle, selectedFonts, type TextStyles } from '../../view/cell-editor/editor-formats'
import { widenForNumbers } from '../../view/sheet/fitted-width'
import type { SheetGridView } from '../../view/sheet/sheet-grid-view'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import { drawingTextFormat, setDrawingTextProperty } from '../drawing-text-format'
import { dateFormatChoices, type FormatChoice, type NumberFormatChoice, numberFormatChoices } from '../format-choices'
import { type DrawnBorders, drawnBorders } from '../selection-borders'
import { editedTextFormat, type SelectionFormat, selectionFormat } from '../selection-format'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

/** Lines around and between the selected cells. In a right-to-left sheet, `start` is on the right. */
export type BorderLine = 'start' | 'top' | 'end' | 'bottom' | 'horizontal' | 'vertical' | 'diagonalDown' | 'diagonalUp'

interface BorderChoice {
  /** Lines to change, while others stay as they are. An empty list removes all lines. */
  readonly lines: readonly BorderLine[]
  /** Style of the lines. `none` removes them. */
  readonly style: BorderStyle
  readonly color: zyl_CColor
}

/** Properties of selected cells that can be set, with the types that the screens use. */
export interface CellProperties {
  fontName: string
  /** Font size in points. */
  fontSize: number
  bold: boolean
  italic: boolean
  underline: boolean
  strikeout: boolean
  textColor: zyl_CColor
  /** Fill colour, or undefined for no fill. */
  fill: zyl_CColor | undefined
  /** If undefined, the type of the cell's value decides. */
  horizontalAlign: HorizontalAlign | undefined
  verticalAlign: VerticalAlign
  wrap: boolean
  /** Rotation of the text, in the form that files use. See `CellAlignment.textRotation`. */
  angle: number
  indent: number
  borders: BorderChoice
  /** Format code, such as "0.00". */
  numberFormat: string
  /** Name of a cell style. */
  style: string
}

type Changes = { readonly [Name in keyof CellProperties]: CellChange<CellProperties[Name]> }

/**
 * Commands of the cell editor for font properties. While a cell is edited, these properties apply to the selected text.
 */
const textStyles = {
  fontName: { command: 'fn', toStyle: (name: string) => name },
  fontSize: { command: 'fs', toStyle: (size: number) => size },
  bold: { command: 'b', toStyle: (isOn: boolean) => isOn },
  italic: { command: 'i', toStyle: (isOn: boolean) => isOn },
  underline: { command: 'u', toStyle: (isOn: boolean) => (isOn ? CellUnderline.single : CellUnderline.none) },
  strikeout: { command: 's', toStyle: (isOn: boolean) => isOn },
  textColor: { command: 'c', toStyle: cellColorFromInterface },
} as const

type TextProperty = keyof typeof textStyles

function textStyleOf(name: TextProperty, value: never): { command: keyof TextStyles; value: never } {
  const { command, toStyle } = textStyles[name]
  return { command, value: toStyle(value) as never }
}

function fontChange<Name extends TextProperty>(name: Name): CellChange<CellProperties[Name]> {
  const { needs, apply } = setTextStyle
  return { needs, apply: (range, value) => apply(range, textStyleOf(name, value as never)) }
}

function formatChange<Value>(property: FormatProperty<Value>): CellChange<Value> {
  return { needs: 'formatCells', apply: (range, value) => setFormat(range, property, value) }
}

const changes: Changes = {
  fontName: fontChange('fontName'),
  fontSize: fontChange('fontSize'),
  bold: fontChange('bold'),
  italic: fontChange('italic'),
  underline: fontChange('underline'),
  strikeout: fontChange('strikeout'),
  textColor: fontChange('textColor'),
  fill: {
    needs: 'formatCells',
    apply: (range, color) => setFormat(range, formatProperties.fill, color && solidFill(color)),
  },
  horizontalAlign: formatChange(alignmentProperties.horizontal),
  verticalAlign: formatChange(alignmentProperties.vertical),
  wrap: formatChange(alignmentProperties.wrapText),
  angle: formatChange(alignmentProperties.textRotation),
  indent: formatChange(alignmentProperties.indent),
  borders: {
    needs: 'formatCells',
    apply(range, choice) {
      const border = borderOf(choice)
      if (border && choice.style === BorderStyle.none) removeSides(range, border)
      else setBorder(range, border)
    },
  },
  numberFormat: { needs: 'formatCells', apply: setNumberFormat },
  style: {
    needs: 'formatCells',
    apply(range, name) {
      const style = range.sheet.workbook.cellStyles.find(name)
      if (!style) return
      setFormat(range, formatProperties.xfId, style.xfId)
      const { font, fill, border, num } = style.getParts()
      const { align } = style.format ?? {}
      if (font) setFormat(range, formatProperties.font, font)
      if (fill) setFormat(range, formatProperties.fill, fill)
      if (border) setFormat(range, formatProperties.border, border)
      if (num) setFormat(range, formatProperties.num, num)
      if (align && style.applyAlignment !== false) setFormat(range, formatProperties.align, align)
    },
  },
}

const largestIndent = 250

const stepIndent: CellChange<boolean> = {
  needs: 'formatCells',
  apply(range, increase) {
    changeFormats(range, alignmentProperties.indent, (_place, before) => {
      const indent = (before?.align?.indent ?? 0) + (increase ? 1 : -1)
      return Math.max(0, Math.min(indent, largestIndent))
    })
  },
}

function solidFill(color: zyl_CColor): CellFill {
  return new CellFill({ patternType: FillPattern.solid, fgColor: cellColorFromInterface(color) })
}

function borderOf({ lines, style, color }: BorderChoice): CellBorder | undefined {
  if (lines.length === 0) return undefined
  const side = new BorderSide({ style, color: cellColorFromInterface(color) }).share()
  const border = new CellBorder()
  for (const line of lines) {
    if (line === 'diagonalDown' || line === 'diagonalUp') Object.assign(border, { diagonal: side, [line]: true })
    else border[line] = side
  }
  return border
}

const formatQueries = {
  /**
   * Returns the common formatting of all selected cells, of the selected text in the cell editor, or of the texts in
   * selected drawings. Returns undefined if no workbook is open yet, and for drawings without text.
   */
  zyl_getSelectionFormat(editor: SpreadsheetEditor): SelectionFormat | undefined {
    const { view, workbook } = editor
    if (view?.isDrawingSelected) return drawingTextFormat(drawingObjectsOf(view).controller)
    const { activeSheet } = workbook
    if (!view || !activeSheet) return undefined
    const { cellEditor } = view
    return cellEditor.isOpen ? editedTextFormat(activeSheet, selectedFonts(cellEditor)) : selectionFormat(activeSheet)
  },

  /** Returns the borders that the selected cells show. */
  zyl_getDrawnBorders(editor: SpreadsheetEditor): DrawnBorders {
    const { view, workbook } = editor
    return workbook.activeSheet && !view?.isDrawingSelected ? drawnBorders(workbook.activeSheet) : new Map()
  },

  /**
   * Returns the number formats for a list. Each has its format code and shows the value of the active cell as an
   * example.
   */
  zyl_getNumberFormats(editor: SpreadsheetEditor): readonly NumberFormatChoice[] {
    return numberFormatChoices(editor.workbook.activeSheet)
  },

  /** Returns the formats for dates or times in the user's language. They are loaded when they are needed. */
  zyl_getDateFormats(editor: SpreadsheetEditor, kind: 'date' | 'time'): Promise<readonly FormatChoice[]> {
    return dateFormatChoices(editor.workbook.activeSheet, kind)
  },

  /** Returns the names of the cell styles that the user can choose from. */
  zyl_getCellStyleNames(editor: SpreadsheetEditor): readonly string[] {
    const { workbook } = editor
    return workbook.cellStyles.offeredNames
  },
}

/** Properties that can make numbers longer, so that they need wider columns. */
const lengthProperties = new Set<keyof CellProperties>(['numberFormat', 'style', 'fontName', 'fontSize', 'bold'])

/** Lets a change also widen the columns for numbers that have become longer. */
function withRoom<Value>(view: SheetGridView, { needs, apply }: CellChange<Value>): CellChange<Value> {
  return {
    ...(needs && { needs }),
    apply(range, value) {
      apply(range, value)
      widenForNumbers(view, range.rectangle)
    },
  }
}

const formatCommands = {
  zyl_setCellProperty<Name extends keyof CellProperties>(
    editor: SpreadsheetEditor,
    name: Name,
    value: CellProperties[Name],
  ): void {
    const { cellEditor, isDrawingSelected } = editor.view ?? {}
    if (editor.view && isDrawingSelected) {
      return setDrawingTextProperty(drawingObjectsOf(editor.view).controller, name, value)
    }
    if (cellEditor?.isOpen && name in textStyles) {
      const style = textStyleOf(name as TextProperty, value as never)
      applyTextStyle(cellEditor, style.command, style.value)
      return editor.view?.refreshSelectionInfo()
    }
    const view = readySheetView(editor)
    if (!view) return
    const change = changes[name]
    changeCells(view, lengthProperties.has(name) ? withRoom(view, change) : change, value)
  },

  /** Changes the font size of each selected cell or text by one step. */
  zyl_changeFontSize(editor: SpreadsheetEditor, increase: boolean): void {
    const { cellEditor, isDrawingSelected } = editor.view ?? {}
    if (editor.view && isDrawingSelected) {
      formatTexts(drawingObjectsOf(editor.view).controller, text => changeFontSize(text, increase))
      return
    }
    if (cellEditor?.isOpen) {
      applyTextStyle(cellEditor, 'changeFontSize', increase)
      return editor.view?.refreshSelectionInfo()
    }
    const view = readySheetView(editor)
    if (view) changeCells(view, withRoom(view, setTextStyle), { command: 'changeFontSize', value: increase })
  },

  /** Changes the indent of each selected cell by one. */
  zyl_changeIndent(editor: SpreadsheetEditor, increase: boolean): void {
    const view = editor.view?.isDrawingSelected ? undefined : readySheetView(editor)
    if (view) changeCells(view, stepIndent, increase)
  },
}

registerCommands(SpreadsheetEditor, 'none', formatQueries)
registerCommands(SpreadsheetEditor, 'edit', formatCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof formatQueries>, CommandMethods<Omit<typeof formatCommands, 'zyl_setCellProperty'>> {
    zyl_setCellProperty<Name extends keyof CellProperties>(name: Name, value: CellProperties[Name]): void
  }
}
