/** A cell as the editor gets it, and what the editor gives back. */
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
import { codeOf } from '../../model/cells/typed-value'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import type { CellPosition } from '../../model/sheet-selection'
import { typedFormOfText } from '../../model/validation/list-entries'
import type { Worksheet } from '../../model/worksheet'
import type { CellEditOptions, EditorGeometry, EditorOptions } from '../cell-editor/editor-options'
import { type StyledRun, styledRun } from '../cell-editor/editor-runs'
import { wrapsText } from '../sheet-drawing/cell-text'
import { showFormat } from '../sheet-drawing/shown-format'
import { rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { viewSettings } from '../sheet/view-settings'
import type { LineAlign } from '../text/cell-text-layout'

/** A merged area is edited in its first cell. */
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

/** The sign that says that a number is a text belongs to the edited text, not to the runs. */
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

/** Undefined while the cell is hidden, out of view, or on a sheet that is not shown. */
function geometryOf(view: SheetGridView, { row, column }: CellPosition): EditorGeometry | undefined {
  const { model } = view
  if (model !== model.workbook.activeSheet) return undefined
  const cells = model.getMergedArea(row, column) ?? new CellRectangle(column, row)
  const pane = view.panes().find(({ range }) => range.intersects(cells))
  if (!pane) return undefined
  const { left, top, right, bottom } = rangeArea(view, cells, pane)
  if (right <= left || bottom <= top) return undefined
  const { clip, offsetX, offsetY, range } = pane
  // The last lines show in part: the editor may reach to the edge.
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
    ...{ top, bottom, bottoms },
    lefts: isMirrored ? ends.map(mirror) : starts,
    rights: isMirrored ? starts.map(mirror) : ends,
    clip: isMirrored ? { ...clip, left: mirror(clip.right), right: mirror(clip.left) } : clip,
  }
}

// Back into the cell

/**
 * Puts the edited text into its cell, to be called in an action. `font`: that of the unchanged text, which stands for the cell's own.
 * False when the text is a wrong formula, which was reported.
 */
export function writeEditedText(cell: Cell, runs: readonly StyledRun[], font: Readonly<CellFont>): boolean {
  const text = textOfRuns(runs)
  const isPlain = runs.every(run => run.font === font || run.font.getKey() === font.getKey())
  const isWritten = isPlain ? setTypedText(cell, withStraightApostrophe(text)) : setRuns(cell, ownRuns(runs, font))
  // A line that the user has broken shows broken.
  if (isWritten && text.includes('\n') && !text.startsWith('=') && !cell.format?.align?.wrapText) {
    setFormatPart(cell, alignmentProperties.wrapText, true)
  }
  return isWritten
}

/** Phones write "‘007" where somebody types "'007", so that the digits stay a text. In front of words, it belongs to them. */
function withStraightApostrophe(text: string): string {
  if (!/^[‘’]/.test(text)) return text
  const rest = text.slice(1)
  const typed = typedFormOfText(rest)
  return typed === rest ? text : typed
}

/** Text that looks like its cell follows what tables and rules make of that. Changed text keeps all that it shows. */
function ownRuns(runs: readonly StyledRun[], shown: Readonly<CellFont>): readonly TextRun[] {
  return runs.map(run => {
    const isChanged = !run.font.copy().keepDifferences(shown).isEmpty()
    return new TextRun(run.text, isChanged ? wholeRunFont(run.font) : undefined)
  })
}
