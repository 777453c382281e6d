import { installTestFonts } from '../../../../test/fonts'
import { c_oZylError } from '../../common/base/constants/error-ids'
import type { EngineEvent } from '../../common/editor/event-registry'
import { setMetricsMode } from '../../common/libfont/face-metrics'
import { registerMissingFunctions } from '../formula/missing-functions.test-model'
import { setTypedText } from '../model/cells/cell-values'
import { editedText } from '../model/cells/displayed-text'
import { describeWorkbook } from '../model/workbook.test-model'
import { createWorksheet } from '../model/book/workbook-sheets'
import type { Worksheet } from '../model/worksheet'
import { setSelection } from '../view/selection/change-selection'
import './commands/commands'
import { SpreadsheetEditor } from './spreadsheet-editor'

const errorNames = new Map<number, string>(Object.entries(c_oZylError.ID).map(([name, id]) => [id, name]))

/**
 * An open workbook for tests that run the commands of the screens. Each row of a sheet is given as a text with "|"
 * between the cells.
 */
export class TestScreens {
  readonly editor = new SpreadsheetEditor()
  readonly errors: (string | undefined)[] = []
  private before = ''

  static async open(sheets: Readonly<Record<string, readonly string[]>>): Promise<TestScreens> {
    installTestFonts()
    registerMissingFunctions()
    setMetricsMode('plain')
    const screens = new TestScreens()
    const { editor } = screens
    const { workbook } = editor
    workbook.history.withoutRecording(() => {
      Object.entries(sheets).forEach(([name, rows], index) => {
        const sheet = workbook.sheets[index] ?? createWorksheet(workbook)
        sheet.name = name
        rows.forEach((row, r) => typeRow(sheet, r, row))
      })
      workbook.activeSheetIndex = 0
      workbook.dependencyGraph.recalculate()
    })
    await editor.documentOpened()
    editor.zyl_registerCallback('zyl_onError', id => void screens.errors.push(errorNames.get(id)))
    screens.before = describeWorkbook(workbook)
    return screens
  }

  get sheet(): Worksheet {
    return this.editor.workbook.activeSheet!
  }

  /** Selects cells. The last address is the active range. */
  select(...addresses: readonly string[]): void {
    const ranges = addresses.map(address => this.sheet.getRangeByAddress(address)!.rectangle)
    setSelection(this.editor.view!.activeSheetView, ranges)
  }

  /**
   * Returns what a user would type to get the cells, as rows with "|" between the cells. Empty rows at the end are left
   * out.
   */
  rows(address = 'A1:D9', sheet = this.sheet): string[] {
    const { r1, c1, r2, c2 } = sheet.getRangeByAddress(address)!.rectangle
    const rows: string[] = []
    for (let row = r1; row <= r2; row++) {
      const texts: string[] = []
      for (let column = c1; column <= c2; column++) {
        texts.push(sheet.visitCell(row, column, cell => (cell ? editedText(cell) : '')))
      }
      rows.push(texts.join('|').replace(/\|+$/, ''))
    }
    return rows.slice(0, rows.findLastIndex(row => row !== '') + 1)
  }

  hear<Name extends EngineEvent>(name: Name): unknown[][] {
    const heard: unknown[][] = []
    this.editor.zyl_registerCallback(name, (...args: unknown[]) => void heard.push(args))
    return heard
  }

  /**
   * Undoes all steps and returns their number. Throws an error if the workbook is then different from when it was
   * opened.
   */
  undoAll(): number {
    const { history } = this.editor.workbook
    let steps = 0
    while (history.undo()) steps++
    const after = describeWorkbook(this.editor.workbook)
    if (after !== this.before) throw new Error(`Undo has left something:\n${this.before}\n----\n${after}`)
    return steps
  }
}

function typeRow(sheet: Worksheet, row: number, text: string): void {
  text.split('|').forEach((each, column) => {
    if (each.trim() !== '') sheet.changeCell(row, column, cell => setTypedText(cell, each.trim()))
  })
}
