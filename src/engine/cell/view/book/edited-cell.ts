/** Prepares a cell for the cell editor, and writes the edited text back. */
import { HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import type { CellFont } from '../../format/cell-font'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { DefaultStyles } from '../../format/style-cache'
import { alignmentProperties } from '../../format/style-manager'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Cell } from '../../model/cells/cell'
import { TextRun } from '../../model/cells/cell-access'
import { setFormatPart } from '../../model/cells/cell-changes'
import { runsForEditing, wholeRunFont } from '../../model/cells/cell-text-runs'
import { textOfRuns } from '../../model/cells/cell-value'
import { setRuns, setTypedText } from '../../model/cells/cell-values'
import { editedText } from '../../model/cells/displayed-text'
import { beginsFormula, codeOf, isTextFormat, readTypedText } from '../../model/cells/typed-value'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import type { CellPosition } from '../../model/sheet-selection'
import { typedFormOfText } from '../../model/validation/list-entries'
import type { Worksheet } from '../../model/worksheet'
import type { CellEditOptions, EditorGeometry, EditorOptions } from '../cell-editor/editor-options'
import { type StyledRun, styledRun } from '../cell-editor/editor-runs'
import { withOrdinarySigns } from '../cell-editor/ordinary-signs'
import { wrapsText } from '../sheet-painting/cell-text'
import { showFormat } from '../sheet-painting/shown-format'
import { rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'
import type { LineAlign } from '../text/cell-text-layout'

/** Returns the active cell, or the first cell of its merged area, which is edited instead. */
export function editedCellOf({ selection, merges }: Worksheet): CellPosition {
  const { row, column } = selection.activeCell
  const merge = merges.at(row, column)?.range
  return merge ? { row: merge.r1, column: merge.c1 } : { row, column }
}

export function editorOptionsOf(view: SheetGridView, cell: CellPosition, edit: CellEditOptions): EditorOptions {
  const { model } = view
  const { row, column } = cell
  return model.visitCell(row, column, existing => {
    const format =
      resolveCellFormat(model.formattingLayers, model, row, column, { cell: existing }) ?? DefaultStyles.format
    const text = existing ? editedText(existing) : ''
    const { formula, runs } = existing ?? {}
    const edited = runsForEditing({
      text,
      runs: formula ? undefined : runs,
      ownFont: existing?.format?.font,
      shownFont: format.font,
    })
    const [plain] = runsForEditing({ text: '', runs: undefined, ownFont: undefined, shownFont: format.font })
    const { fill } = showFormat(format, model.workbook.theme)
    const { cellBackground, cellText } = viewSettings()
    return {
      runs: withApostrophe(edited, text),
      font: plain!.font,
      flags: { wraps: wrapsText(format), align: alignOf(format.align?.horizontal, view.isRightToLeft) },
      verticalAlign: format.align?.vertical ?? VerticalAlign.bottom,
      background: fill?.kind === 'solid' ? fill.color : cellBackground,
      textColor: cellText,
      cell: { ...cell, sheet: model },
      isPercentPending: NumberFormatCache.get(codeOf(format)).kind === NumberFormatKind.Percent,
      getGeometry: () => geometryOf(view, cell),
      edit,
    }
  })
}

/** Adds the apostrophe that marks a number as text. It is part of the edited text, but not of the cell's runs. */
function withApostrophe(runs: readonly StyledRun[], text: string): readonly StyledRun[] {
  const [first, ...others] = runs
  const isMissing = first !== undefined && text.startsWith("'") && textOfRuns(runs).length < text.length
  return isMissing ? [styledRun(`'${first.text}`, first.font), ...others] : runs
}

function alignOf(align: HorizontalAlign | undefined, isRightToLeft: boolean): LineAlign {
  const { center, storedCenter, centerAcross, left, right } = HorizontalAlign
  if (align === center || align === storedCenter || align === centerAcross) return 'center'
  if (align === right) return 'right'
  return align === left || !isRightToLeft ? 'left' : 'right'
}

/**
 * Returns the position of the cell, or undefined if the cell is hidden, out of view, or on a sheet that is not shown.
 */
function geometryOf(view: SheetGridView, { row, column }: CellPosition): EditorGeometry | undefined {
  const { model } = view
  if (model !== model.workbook.activeSheet) return undefined
  const cells = model.getMergedArea(row, column) ?? new CellRectangle(column, row)
  const pane = view.panes().find(({ range }) => range.intersects(cells))
  if (!pane) return undefined
  const { left, top, right, bottom } = rangeArea(view, cells, pane)
  if (right <= left || bottom <= top) return undefined
  const { clip, offsetX, offsetY, range } = pane
  // The last columns and rows may be visible only in part, so the editor may grow up to the edge.
  const ends: number[] = []
  for (let at = cells.c2 + 1; at <= range.c2; at++) ends.push(Math.min(clip.right, view.columnLeft(at + 1) - offsetX))
  const starts: number[] = []
  for (let at = cells.c1 - 1; at >= range.c1; at--) starts.push(Math.max(clip.left, view.columnLeft(at) - offsetX))
  const bottoms: number[] = []
  for (let at = cells.r2 + 1; at <= range.r2; at++) bottoms.push(Math.min(clip.bottom, view.rowTop(at + 1) - offsetY))
  const isMirrored = view.isRightToLeft
  const mirror = (x: number): number => view.toCanvasX(x)
  return {
    left: isMirrored ? mirror(right) : left,
    right: isMirrored ? mirror(left) : right,
    top,
    bottom,
    bottoms,
    lefts: isMirrored ? ends.map(mirror) : starts,
    rights: isMirrored ? starts.map(mirror) : ends,
    clip: isMirrored ? { ...clip, left: mirror(clip.right), right: mirror(clip.left) } : clip,
  }
}

// Writing the edited text

/** Whether text that is typed into the cell is a formula. */
function isFormulaIn(cell: Cell, text: string): boolean {
  return text.length > 1 && beginsFormula(text) && !isTextFormat(cell.format)
}

/**
 * Whether the cell's own text, typed again, would be another type of content. This is so if the cell had the text
 * format when it was filled, but no longer has it.
 */
export function isReadDifferently(cell: Cell): boolean {
  const text = editedText(cell)
  const isFormula = isFormulaIn(cell, text)
  if (isFormula || cell.formula) return isFormula !== (cell.formula !== undefined)
  return readTypedText(text, cell.format).value.type !== cell.valueType
}

/**
 * Writes the edited text into its cell. Must be called in an action. `font` is the font of unchanged text: runs with
 * this font use the cell's own font. Returns false if the text is a wrong formula, which has been reported.
 */
export function writeEditedText(cell: Cell, runs: readonly StyledRun[], font: Readonly<CellFont>): boolean {
  const text = textOfRuns(runs)
  const isFormula = isFormulaIn(cell, text)
  const isPlain = runs.every(run => run.font === font || run.font.getKey() === font.getKey())
  const typed = isFormula ? withOrdinarySigns(text) : withStraightApostrophe(text)
  // A formula has a single font.
  const written = isFormula ? [styledRun(typed, runs[0]!.font)] : runs
  const isWritten = isPlain ? setTypedText(cell, typed) : setRuns(cell, ownRuns(written, font), { shownFont: font })
  // A line break that the user has typed is only visible in wrapped text.
  if (isWritten && text.includes('\n') && !beginsFormula(text) && !cell.format?.align?.wrapText) {
    setFormatPart(cell, alignmentProperties.wrapText, true)
  }
  return isWritten
}

/**
 * Replaces a curly apostrophe before a number with the straight one that keeps the digits a text, because phones type
 * "‘007" for "'007". Before words, the apostrophe is part of the text.
 */
function withStraightApostrophe(text: string): string {
  if (!/^[‘’]/.test(text)) return text
  const rest = text.slice(1)
  const typed = typedFormOfText(rest)
  return typed === rest ? text : typed
}

/**
 * Removes the font from runs that look like the cell, so that they follow table styles and conditional formats. Changed
 * runs keep the whole font with which they are shown.
 */
function ownRuns(runs: readonly StyledRun[], shown: Readonly<CellFont>): readonly TextRun[] {
  return runs.map(run => {
    const isChanged = !run.font.copy().keepDifferences(shown).isEmpty()
    return new TextRun(run.text, isChanged ? wholeRunFont(run.font) : undefined)
  })
}
