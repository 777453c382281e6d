/** Lets scripts change a part of a cell's text. Scripts count characters, some of which take up two UTF-16 units. */
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import type { CellFont } from '../format/cell-font'
import { DefaultStyles } from '../format/style-cache'
import { formatProperties } from '../format/style-manager'
import { CellRectangle } from '../model/cell-rectangle'
import type { Cell } from '../model/cells/cell'
import { type CellAccess, CellValueType, TextRun } from '../model/cells/cell-access'
import { setFormatPart } from '../model/cells/cell-changes'
import { runsForEditing, sliceRuns, type StyledRun, styledRun } from '../model/cells/cell-text-runs'
import { MaxCellTextLength, textOfRuns } from '../model/cells/cell-value'
import { setRuns } from '../model/cells/cell-values'
import { displayedText } from '../model/cells/displayed-text'
import { isTextFormat, readTypedText } from '../model/cells/typed-value'
import { ApiFont, type FontOwner } from './font'
import type { HeldCells } from './held-cells'
import { change, readSheet, reportApiError } from './script-change'
import { positionOf } from './script-values'

interface CellText {
  /** Parts of the text with their fonts, in text order. Empty for an empty cell. */
  readonly runs: readonly StyledRun[]
  /** Font of text that is typed into the cell when it is empty. */
  readonly font: Readonly<CellFont>
  /**
   * Whether parts of the text can be changed. True only for texts and empty cells, unless a formula calculates them.
   */
  readonly canChange: boolean
}

function textOfCell(cell: CellAccess | undefined): CellText {
  const font = cell?.format?.font ?? DefaultStyles.font
  const isText = cell?.valueType === CellValueType.String && !cell.formula
  const text = isText ? (cell.text ?? '') : cell ? displayedText(cell) : ''
  const runs = runsForEditing({ text, runs: cell?.runs, ownFont: font, shownFont: font })
  const canChange = isText || !cell || (cell.valueType === CellValueType.Empty && !cell.formula)
  return { runs: runs.filter(run => run.text !== ''), font, canChange }
}

/** Sets the text of a cell. It stays a text even if it now looks like a number or a formula. */
function putRuns(cell: Cell, runs: readonly TextRun[]): void {
  const text = textOfRuns(runs)
  const isText = isTextFormat(cell.format)
  const readsAsText = !text.startsWith('=') && readTypedText(text, cell.format).value.type === CellValueType.String
  const isMarked = text !== '' && (cell.format?.quotePrefix || text.startsWith("'") || (!isText && !readsAsText))
  setRuns(cell, isMarked ? [new TextRun("'", runs[0]?.font), ...runs] : runs, { withoutDetection: true })
}

/** Returns the length of the first `characters` characters of a text in UTF-16 units. */
function lengthOf(text: string, characters: number): number {
  let length = 0
  for (let i = 0; i < characters && length < text.length; i++) length += text.codePointAt(length)! > 0xffff ? 2 : 1
  return length
}

/** Merges neighbouring runs that have the same font. */
function joinRuns(runs: readonly StyledRun[]): readonly StyledRun[] {
  const joined: StyledRun[] = []
  for (const run of runs) {
    const last = joined.at(-1)
    if (last?.font.isEqual(run.font)) joined[joined.length - 1] = styledRun(last.text + run.text, last.font)
    else joined.push(run)
  }
  return joined
}

const slice = (runs: readonly StyledRun[], start: number, end?: number): readonly StyledRun[] =>
  sliceRuns(runs, start, end === undefined ? undefined : end - start).map(({ text, font }) => styledRun(text, font!))

/** A part of the text in the first cell of a range. It is looked up again for each call. */
export class ApiCharacters extends ScriptObject implements FontOwner {
  readonly isDifferential = false
  private readonly cells: HeldCells
  private readonly start: number
  private readonly count: number

  /**
   * `start` is the number of the first character, counted from 1. `count` is the number of characters. Without it, the
   * part extends to the end of the text.
   */
  constructor(cells: HeldCells, start: unknown, count: unknown) {
    super()
    this.cells = cells
    this.start = Math.max(1, positionOf(start) ?? 1)
    this.count = Math.max(0, positionOf(count) ?? Infinity)
  }

  get theme(): Readonly<CDrawingTheme> {
    return this.cells.sheet.workbook.theme
  }

  /** Removes the part from the text. */
  Delete(): void {
    this.changeText(({ runs }, start, end) => (start === end ? runs : [...slice(runs, 0, start), ...slice(runs, end)]))
  }

  /**
   * Replaces the part with a text. If the part begins after the end of the cell's text, the new text is added at the
   * end.
   */
  Insert(value: unknown): void {
    const text = String(value ?? '')
    this.changeText(({ runs: before, font }, start, end) => {
      const runs = [...slice(before, 0, start), ...slice(before, end)]
      const added = wholeCharacters(text, Math.max(0, MaxCellTextLength - textOfRuns(runs).length))
      if (text !== '' && added === '') reportApiError('Max symbols in one cell.')
      if (added === '') return start === end ? before : runs
      const [behind = runs.at(-1)] = slice(runs, start)
      return [...slice(runs, 0, start), styledRun(added, behind?.font ?? font), ...slice(runs, start)]
    })
  }

  GetFont(): ApiFont {
    return new ApiFont(this)
  }

  get fonts(): readonly Readonly<CellFont>[] {
    const { sheet, rectangle } = this.cells
    const fonts = readSheet(sheet, () =>
      sheet.visitCell(rectangle.r1, rectangle.c1, cell => {
        const { runs } = textOfCell(cell)
        return slice(runs, ...this.spanIn(runs)).map(({ font }) => font)
      }),
    )
    return fonts ?? []
  }

  changeFonts(changeFont: (font: CellFont) => void): void {
    const { sheet, rectangle } = this.cells
    const { r1, c1 } = rectangle
    const text = readSheet(sheet, () => sheet.visitCell(r1, c1, textOfCell))
    if (text && !text.canChange && this.coversAll(text)) {
      change(sheet, [new CellRectangle(c1, r1)], ['formatCells'], undefined, () =>
        sheet.changeCell(r1, c1, cell => {
          const font = (cell.format?.font ?? DefaultStyles.font).copy()
          changeFont(font)
          setFormatPart(cell, formatProperties.font, font.share())
        }),
      )
      return
    }
    this.changeText(({ runs }, start, end) => {
      if (start === end) return runs
      const changed = slice(runs, start, end).map(({ text, font }) => {
        const next = font.copy()
        changeFont(next)
        return styledRun(text, next.share())
      })
      return [...slice(runs, 0, start), ...changed, ...slice(runs, end)]
    })
  }

  /** Returns the start and end of the part in the current text, in UTF-16 units. */
  private spanIn(runs: readonly TextRun[]): [start: number, end: number] {
    const text = textOfRuns(runs)
    return [lengthOf(text, this.start - 1), lengthOf(text, this.start - 1 + this.count)]
  }

  private coversAll({ runs }: CellText): boolean {
    const [start, end] = this.spanIn(runs)
    return start === 0 && end === textOfRuns(runs).length
  }

  private changeText(step: (text: CellText, start: number, end: number) => readonly StyledRun[]): void {
    const { sheet, rectangle } = this.cells
    const { r1, c1 } = rectangle
    change(sheet, [new CellRectangle(c1, r1)], ['contents'], undefined, () =>
      sheet.changeCell(r1, c1, cell => {
        const text = textOfCell(cell)
        if (!text.canChange) return reportApiError('Parts of numbers and formulas cannot be changed.')
        const next = step(text, ...this.spanIn(text.runs))
        if (next !== text.runs) putRuns(cell, joinRuns(next))
      }),
    )
  }
}

/** Shortens a text to at most `room` UTF-16 units without splitting a character. */
function wholeCharacters(text: string, room: number): string {
  const cut = text.slice(0, room)
  return cut.length < text.length && /[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut
}
