/**
 * Values of form controls. If a control is linked to a cell, the cell contains its value. Functions that change a value
 * must run within an undo step.
 */
import { operandOfCell } from '../../formula/cell-reading'
import { OperandType } from '../../formula/operand-types'
import type { ValueOperand } from '../../formula/value-operands'
import { CellValue, CellValueData } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import { displayedText } from '../cells/displayed-text'
import type { Range } from '../range/range'
import { CheckState, ControlType } from './control-props'
import { controlFields } from './control-fields'
import type { CFormControlShape } from './control-shape'
import { linkOfOptions, optionsBeside } from './option-groups'

/** Largest number of rows in a list. */
const mostEntries = 10_000

const linkOf = ({ cells }: CFormControlShape): Range | undefined => cells.find('fmlaLink')

function linkedValue(link: Range | undefined): ValueOperand | undefined {
  return link?.sheet.visitCell(link.rectangle.r1, link.rectangle.c1, cell => operandOfCell(cell))
}

function writeLink(link: Range | undefined, value: CellValue): void {
  link?.sheet.changeCell(link.rectangle.r1, link.rectangle.c1, cell => setValueData(cell, new CellValueData(value)))
}

/**
 * Returns the number in the linked cell, or 0 if it is empty. Without a linked cell or a number in it, returns
 * `ownValue` or, if that is undefined, 0.
 */
function numberIn(link: Range | undefined, ownValue: number | undefined): number {
  const value = linkedValue(link)
  if (value?.type === OperandType.Number) return value.value
  return value?.type === OperandType.Empty ? 0 : (ownValue ?? 0)
}

// Spin buttons and scroll bars

export function valueOf(control: CFormControlShape): number {
  return numberIn(linkOf(control), control.formProps.val)
}

export function setValue(control: CFormControlShape, value: number): void {
  controlFields.val.set(control, value)
  writeLink(linkOf(control), CellValue.number(value))
}

// Lists, with rows counted from 0

export function entryCount({ cells, formProps }: CFormControlShape): number {
  const range = cells.find('fmlaRange')
  return Math.min(range ? range.rectangle.height : (formProps.items?.length ?? 0), mostEntries)
}

/** Returns the text of a row. If the rows are cells, it is the text that the cell displays. */
export function entryAt({ cells, formProps }: CFormControlShape, row: number): string {
  const range = cells.find('fmlaRange')
  if (!range) return formProps.items?.[row] ?? ''
  const { r1, c1 } = range.rectangle
  return range.sheet.visitCell(r1 + row, c1, cell => (cell ? displayedText(cell) : ''))
}

/** Returns the chosen row, or undefined if there is none or it doesn't exist. */
export function chosenEntry(control: CFormControlShape): number | undefined {
  const row = numberIn(linkOf(control), control.formProps.sel) - 1
  return Number.isInteger(row) && row >= 0 && row < entryCount(control) ? row : undefined
}

export function chooseEntry(control: CFormControlShape, row: number): void {
  controlFields.sel.set(control, row + 1)
  writeLink(linkOf(control), CellValue.number(row + 1))
}

// Check boxes and options

export function checkStateOf(control: CFormControlShape): CheckState {
  const ownState = control.formProps.checked ?? CheckState.Unchecked
  const value = linkedValue(linkOf(control))
  switch (value?.type) {
    case OperandType.Number:
    case OperandType.Bool:
      return value.toNumber().value === 0 ? CheckState.Unchecked : CheckState.Checked
    case OperandType.Empty:
      return CheckState.Unchecked
    case OperandType.Error:
      return value.kind === 'na' ? CheckState.Mixed : ownState
    default:
      return ownState
  }
}

export function setChecked(control: CFormControlShape, isChecked: boolean): void {
  controlFields.checked.set(control, isChecked ? CheckState.Checked : CheckState.Unchecked)
  writeLink(linkOf(control), CellValue.bool(isChecked))
}

export function isOptionChosen(option: CFormControlShape): boolean {
  const options = optionsBeside(option)
  const value = linkedValue(linkOfOptions(options))
  if (value?.type === OperandType.Number) return options[value.value - 1] === option
  return value?.type !== OperandType.Empty && option.formProps.checked === CheckState.Checked
}

/** Chooses an option and clears the others of its group. */
export function chooseOption(option: CFormControlShape): void {
  const options = optionsBeside(option)
  for (const each of options) {
    const isChosen = each === option
    if (isChosen || each.formProps.checked === CheckState.Checked) {
      controlFields.checked.set(each, isChosen ? CheckState.Checked : CheckState.Unchecked)
    }
  }
  writeLink(linkOfOptions(options), CellValue.number(options.indexOf(option) + 1))
}

/** Returns the value that the linked cell has for the current state of the control. */
export function linkedContentOf(control: CFormControlShape): CellValue {
  switch (control.formProps.objectType) {
    case ControlType.CheckBox: {
      const state = checkStateOf(control)
      return state === CheckState.Mixed ? CellValue.error('#N/A') : CellValue.bool(state === CheckState.Checked)
    }
    case ControlType.Option:
      return CellValue.number(optionsBeside(control).findIndex(isOptionChosen) + 1)
    case ControlType.List:
    case ControlType.Drop:
      return CellValue.number((chosenEntry(control) ?? -1) + 1)
    default:
      return CellValue.number(valueOf(control))
  }
}
