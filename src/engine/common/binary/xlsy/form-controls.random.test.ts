/*
 * Applies random changes to a workbook with a spin button, a check box and a list, and checks that
 * these stay tied to their cells. After each change and each undo, `check` compares the controls
 * with the cells that their formulas name. The saved bytes from before and after the changes must
 * come back exactly once everything is undone or redone. Each seed gives one repeatable series of
 * twelve steps.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { copyWorksheet, removeWorksheet } from '../../../cell/model/book/workbook-sheets'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import '../../../cell/model/controls/copied-controls'
import { isFormControl } from '../../../cell/model/controls/control-fields'
import { ControlType } from '../../../cell/model/controls/control-props'
import type { CFormControlShape } from '../../../cell/model/controls/control-shape'
import { chooseEntry, entryAt, setChecked, setValue, valueOf } from '../../../cell/model/controls/control-values'
import { addFormControl } from '../../../cell/model/controls/form-controls.test-model'
import { renameWorksheet } from '../../../cell/model/sheet-settings'
import { insertColumns, insertRows, removeColumns, removeRows } from '../../../cell/model/structure/insert-delete'
import { moveBlock } from '../../../cell/model/structure/move-block'
import type { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { resetEngine } from '../../base/reset-engine'
import './form-controls'
import './registrations'
import { XlsyFileWriter } from './xlsy-file-writer'

beforeEach(resetEngine)

const size = 8

/**
 * Both sheets have the same eight rows, with the row index in A, a formula in C, nothing in D and
 * 3 in E. The spin button is linked to A3, which starts as 2. The check box and the list are each
 * linked to the other sheet, so changes there must reach them too.
 */
function openForm(): Workbook {
  const rows = Array.from({ length: size }, (_, row) => `${row}|text|=A1+1||3`)
  const workbook = testWorkbook({ Form: rows, 'My data': rows })
  const [form, data] = workbook.sheets
  // The controls are added outside the history, so undoing everything leads back to a workbook
  // that still has them.
  workbook.history.withoutRecording(() => {
    addFormControl(form!, ControlType.Spin, 'F1:F2', { fmlaLink: '$A$3', max: 9 })
    addFormControl(form!, ControlType.CheckBox, 'F3:F3', { fmlaLink: "'My data'!D4" })
    addFormControl(data!, ControlType.List, 'F1:F5', { fmlaLink: 'Form!E2', fmlaRange: '$B$2:$C$6' })
  })
  return workbook
}

const controlsOf = ({ sheets }: Workbook): readonly CFormControlShape[] =>
  sheets.flatMap(({ drawings }) => drawings.list.filter(isFormControl))

function change(workbook: Workbook, random: Random): void {
  const sheet = random.pick(...workbook.sheets)
  const [row, column] = [random.below(size), random.below(5)]
  // Values inside a step are drawn when it runs, so just the chosen step uses up random numbers.
  const steps = [
    () => void sheet.getRangeByIndexes(row, column).setValueText(random.pick('7', 'text', '=B2+1', '', 'TRUE')),
    () => void insertRows(sheet, row),
    () => void insertColumns(sheet, column),
    () => void removeRows(sheet, row),
    () => void removeColumns(sheet, column),
    () =>
      void moveBlock(sheet, new CellRectangle(column, row, column + 1, row + 2), {
        row: random.below(size),
        column: 1,
      }),
    () => void renameWorksheet(sheet, random.pick('One', 'Two words', "It's")),
    () => {
      // Keeps the number of sheets at five or less. With five sheets this step does nothing.
      if (workbook.sheets.length < 5) copyWorksheet(workbook, sheet)
    },
    () => {
      // The last sheet has to stay, because the next change picks one of the sheets.
      if (workbook.sheets.length > 1) removeWorksheet(workbook, workbook.sheets.indexOf(sheet))
    },
    () => use(controlsOf(workbook), random),
  ]
  workbook.history.runAction(0, random.pick(...steps))
}

function use(controls: readonly CFormControlShape[], random: Random): void {
  // Removing sheets can take away all controls, and then there is nothing to pick from.
  if (controls.length === 0) return
  const control = random.pick(...controls)
  if (control.formProps.objectType === ControlType.CheckBox) setChecked(control, random.pick(true, false))
  else if (control.formProps.objectType === ControlType.List) chooseEntry(control, random.below(5))
  else setValue(control, random.below(10))
}

/** Checks that the controls show the values of the cells that they refer to. */
function check(workbook: Workbook): void {
  for (const control of controlsOf(workbook)) {
    const { fmlaLink = '', fmlaRange = '' } = control.formProps
    // The reference is resolved again from its text and compared with the rectangle that the
    // control keeps. A change that updates just one of them fails here. If the text leads to no
    // range, the control must have no rectangle either.
    const [link] = getRangesOfReference(fmlaLink, control.sheet!, { isFormula: true })
    expect(control.cells.find('fmlaLink')?.rectangle.toA1(), fmlaLink).toBe(link?.rectangle.toA1())
    const text = link?.getValueText() ?? ''
    // Just plain digits are compared: a cell with 7 needs the value 7, while TRUE, other text and
    // empty cells are passed over.
    if (/^\d+$/.test(text)) expect(valueOf(control)).toBe(Number(text))
    const [rows] = fmlaRange ? getRangesOfReference(fmlaRange, control.sheet!, { isFormula: true }) : []
    if (!rows) continue
    const { r1, c1 } = rows.rectangle
    // The first entry must be the text of the top left cell of the range, which is B2 for the list
    // at the start.
    expect(entryAt(control, 0)).toBe(rows.sheet.getRangeByIndexes(r1, c1).getValueText())
  }
}

/**
 * Equal bytes show that all that is saved is equal, not just the controls. Note that the call
 * changes the active sheet of the workbook it is given.
 */
function bytesOf(workbook: Workbook): Uint8Array {
  // Undo doesn't restore which sheet was active.
  workbook.activeSheetIndex = 0
  return new XlsyFileWriter(workbook).write()
}

test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'form controls follow their cells through changes, undo and redo, seed %i',
  seed => {
    const random = new Random(seed)
    const workbook = openForm()
    const { history } = workbook
    const before = bytesOf(workbook)
    for (let step = 0; step < 12; step++) {
      change(workbook, random)
      check(workbook)
    }
    const after = bytesOf(workbook)
    // Asks the history instead of counting to twelve, since a step may have changed nothing.
    while (history.canUndo()) {
      history.undo()
      check(workbook)
    }
    expect(bytesOf(workbook)).toEqual(before)
    while (history.canRedo()) history.redo()
    check(workbook)
    expect(bytesOf(workbook)).toEqual(after)
  },
)
