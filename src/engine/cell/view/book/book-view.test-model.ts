import { installTestFonts } from '../../../../../test/fonts'
import { useHistory } from '../../../common/base/history/history'
import { setMetricsMode } from '../../../common/libfont/face-metrics'
import { DocumentEditor } from '../../../common/editor/document-io/document-editor'
import type { EngineEvent } from '../../../common/editor/event-registry'
import { setTypedText } from '../../model/cells/cell-values'
import { editedText } from '../../model/cells/displayed-text'
import '../../model/registrations'
import type { Workbook } from '../../model/workbook'
import { createWorkbook } from '../../model/book/workbook-opening'
import type { Worksheet } from '../../model/worksheet'
import { setSelection } from '../selection/change-selection'
import { CellTextInput } from '../input/cell-text-input'
import type { KeyInput } from '../input/key-flags'
import { BookView } from './book-view'
import { routeKey } from './key-chain'

/** Editor that has nothing but a workbook. */
class TestEditor extends DocumentEditor {
  readonly kind = 'cell'
  readonly workbook: Workbook = createWorkbook((name, args) => {
    this.events.push(name)
    Reflect.apply(this.raise, this, [name, ...args])
  })
  /** Names of the events that the workbook has raised for the interface. */
  readonly events: string[] = []
  readonly history = this.workbook.history

  documentOpened(): void {}
  areaResized(): void {}
  redrawAll(): void {}
  commitPendingInput(): void {}
  zyl_getDocumentHead = () => ''
  protected refreshAfterUndoRedo(): void {}
}

/** Simulates a user who types and selects in a workbook with one sheet. Rows are given as "1 | two". */
export class TestUser {
  readonly editor = new TestEditor()
  readonly workbook = this.editor.workbook
  readonly view: BookView
  readonly input: CellTextInput

  constructor(rows: readonly string[] = [], { width = 600, height = 500 } = {}) {
    installTestFonts()
    setMetricsMode('plain')
    const { workbook, sheet } = this
    useHistory(workbook.history)
    workbook.history.withoutRecording(() => {
      rows.forEach((row, r) =>
        row.split('|').forEach((text, c) => {
          if (text.trim()) sheet.changeCell(r, c, cell => setTypedText(cell, text.trim()))
        }),
      )
      workbook.dependencyGraph.recalculate()
    })
    this.view = new BookView(this.editor, workbook)
    this.view.resize({ width, height })
    this.view.start()
    this.input = new CellTextInput(this.view, () => false)
  }

  get sheet(): Worksheet {
    return this.workbook.activeSheet!
  }

  /** Presses keys such as "Shift+ArrowRight", "Control+z" or "Enter". Returns the `KeyFlag` sum of the last key. */
  press(...keys: readonly string[]): number {
    let flags = 0
    for (const pressed of keys) {
      const names = pressed.split('+')
      const event: KeyInput = {
        key: names.at(-1)!,
        code: '',
        shiftKey: names.includes('Shift'),
        ctrlKey: names.includes('Control'),
        altKey: names.includes('Alt'),
        metaKey: false,
      }
      flags = routeKey(this.view, event)
    }
    return flags
  }

  type(text: string): void {
    for (const character of text) this.input.replaceAroundCaret(0, 0, character, 0)
  }

  select(address: string): void {
    setSelection(this.view.activeSheetView, this.sheet.getRangeByAddress(address)!.rectangle)
  }

  /** Selected ranges, followed by the active cell unless it is the whole selection: "A1:B2 at A1". */
  get selected(): string {
    const { ranges, activeCell } = this.sheet.selection
    const cell = this.sheet.getRangeByIndexes(activeCell.row, activeCell.column).rectangle.toA1()
    const text = ranges.map(range => range.toA1()).join(' ')
    return text === cell ? cell : `${text} at ${cell}`
  }

  /** Returns the text of a cell as the formula bar shows it. */
  textOf(address: string): string {
    const { r1, c1 } = this.sheet.getRangeByAddress(address)!.rectangle
    return this.sheet.visitCell(r1, c1, cell => (cell ? editedText(cell) : ''))
  }

  valueOf(address: string): string {
    return this.sheet.getRangeByAddress(address)!.getValueText()
  }

  /** Returns a list to which the arguments of each later event with this name are added. */
  hear(name: EngineEvent): unknown[][] {
    const heard: unknown[][] = []
    this.editor.zyl_registerCallback(name, (...args: unknown[]) => void heard.push(args))
    return heard
  }
}
