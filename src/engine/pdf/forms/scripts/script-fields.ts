/** Form fields as scripts can use them. */
import { ScriptError, ScriptObject } from '../../../common/scripting/script-object'
import { PdfActionType, PdfFieldFlag, PdfFieldType, PdfTriggerType } from '../../module/pdf-codes'
import type { CPdfField } from '../field'
import { setActions } from '../field-actions'
import { chosenIndexes, exportValueOf } from '../field-options'
import { CPdfAction, dataFields, widgetFields, type CPdfWidgetProps } from '../field-props'
import type { CPdfForm } from '../form'
import type { Put } from '../form-steps'
import { componentsOf, scriptColorOf, type ScriptColor } from './script-colors'

export const scriptErrors = {
  invalidValue: 'InvalidSetError: Set not possible, invalid value.',
  notNow: 'InvalidSetError: Set not possible, invalid or unknown.',
  notWidget: 'InvalidGetError: Get not possible, field is not a widget.',
} as const

const triggers: ReadonlyMap<string, PdfTriggerType> = new Map([
  ['MouseUp', PdfTriggerType.MouseUp],
  ['MouseDown', PdfTriggerType.MouseDown],
  ['MouseEnter', PdfTriggerType.MouseEnter],
  ['MouseExit', PdfTriggerType.MouseExit],
  ['OnFocus', PdfTriggerType.Focus],
  ['OnBlur', PdfTriggerType.Blur],
  ['Keystroke', PdfTriggerType.Keystroke],
  ['Validate', PdfTriggerType.Validate],
  ['Calculate', PdfTriggerType.Calculate],
  ['Format', PdfTriggerType.Format],
])

const typeNames: Readonly<Partial<Record<PdfFieldType, string>>> = {
  [PdfFieldType.Text]: 'text',
  [PdfFieldType.ComboBox]: 'combobox',
  [PdfFieldType.ListBox]: 'listbox',
  [PdfFieldType.PushButton]: 'button',
  [PdfFieldType.CheckBox]: 'checkbox',
  [PdfFieldType.RadioButton]: 'radiobutton',
}

/** Texts that scripts get as numbers, so that they can add them up. */
const plainNumber = /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/

/**
 * A field in a script. Changes are applied when the script has ended. Until then, only the script itself can read them.
 */
export class CPdfScriptField extends ScriptObject {
  static override readonly scriptMembers = [
    ...['name', 'type', 'value', 'valueAsString', 'display', 'hidden', 'readonly', 'required', 'setAction', 'setFocus'],
    ...['textColor', 'fillColor', 'strokeColor', 'defaultValue'],
  ]
  protected readonly field: CPdfField
  protected readonly form: CPdfForm

  constructor(form: CPdfForm, field: CPdfField) {
    super()
    this.form = form
    this.field = field.holder
  }

  get name(): string {
    return this.field.fullName
  }

  get type(): string {
    return typeNames[this.field.type] ?? typeNames[this.field.widgets[0]?.type ?? PdfFieldType.Parent] ?? ''
  }

  get valueAsString(): string {
    const pending = this.form.scripts.changes.values.get(this.field)
    return String(pending ?? this.form.valueOf(this.field))
  }

  get value(): unknown {
    const text = this.valueAsString
    return plainNumber.test(text) ? Number(text) : text
  }

  set value(value: unknown) {
    if (value === undefined || value === null) throw new ScriptError(scriptErrors.invalidValue)
    this.put(String(value))
  }

  protected put(value: string | readonly string[]): void {
    this.form.checkSettable(this.field)
    this.form.scripts.changes.values.set(this.field, value)
  }

  get defaultValue(): string {
    return this.field.data.defaultValue ?? ''
  }

  private change(step: (put: Put) => void): void {
    this.form.scripts.changes.steps.push(step)
  }

  private eachWidget<Name extends 'display' | 'textColor' | 'background' | 'borderColor'>(
    name: Name,
    value: CPdfWidgetProps[Name],
  ): void {
    this.change(put => {
      for (const widget of this.field.widgets)
        (widgetFields[name].set as (field: CPdfField, next: unknown) => void)(widget, value)
      // The field is no longer drawn by the file, which contained the formatted value.
      put(this.field)
    })
  }

  private get look(): Readonly<CPdfWidgetProps> {
    return (this.field.widgets[0] ?? this.field).props
  }

  get display(): number {
    return this.look.display ?? 0
  }

  set display(value: unknown) {
    const known = ([0, 1, 2, 3] as const).find(code => code === value)
    if (known === undefined) throw new ScriptError(scriptErrors.invalidValue)
    this.eachWidget('display', known)
  }

  get hidden(): boolean {
    return this.display === 1
  }

  set hidden(value: unknown) {
    this.eachWidget('display', value ? 1 : 0)
  }

  private flag(flag: number): boolean {
    return ((this.field.data.flags ?? 0) & flag) !== 0
  }

  private setFlag(flag: number, isSet: unknown): void {
    this.change(() => {
      const { flags = 0 } = this.field.data
      dataFields.flags.set(this.field, isSet ? flags | flag : flags & ~flag)
    })
  }

  get readonly(): boolean {
    return this.flag(PdfFieldFlag.ReadOnly)
  }

  set readonly(value: unknown) {
    this.setFlag(PdfFieldFlag.ReadOnly, value)
  }

  get required(): boolean {
    return this.flag(PdfFieldFlag.Required)
  }

  set required(value: unknown) {
    this.setFlag(PdfFieldFlag.Required, value)
  }

  get textColor(): ScriptColor {
    return scriptColorOf(this.look.textColor ?? [0])
  }

  set textColor(color: unknown) {
    this.eachWidget('textColor', componentsOf(color))
  }

  get fillColor(): ScriptColor {
    return scriptColorOf(this.look.background)
  }

  set fillColor(color: unknown) {
    this.eachWidget('background', componentsOf(color))
  }

  get strokeColor(): ScriptColor {
    return scriptColorOf(this.look.borderColor)
  }

  set strokeColor(color: unknown) {
    this.eachWidget('borderColor', componentsOf(color))
  }

  /** Sets the script for a trigger, such as "MouseUp". An unknown trigger is ignored. */
  setAction(name: unknown, script: unknown): void {
    const trigger = triggers.get(String(name))
    if (trigger === undefined) return
    const action = new CPdfAction({ trigger, kind: PdfActionType.Script, script: String(script) }).share()
    this.change(() => {
      for (const widget of this.field.widgets) setActions(widget, trigger, [action])
      if (trigger === PdfTriggerType.Calculate) this.form.addToCalculation(this.field)
    })
  }

  setFocus(): void {
    const [widget] = this.field.widgets
    this.form.scripts.changes.focus = widget
  }
}

export class CPdfScriptTextField extends CPdfScriptField {}

export class CPdfScriptCheckBox extends CPdfScriptField {}

export class CPdfScriptRadioButton extends CPdfScriptCheckBox {}

export class CPdfScriptButton extends CPdfScriptField {
  static override readonly scriptMembers = ['buttonImportIcon']

  buttonImportIcon(): void {
    const [button] = this.field.widgets
    if (button) this.form.chooseIcon(button)
  }
}

export class CPdfScriptListField extends CPdfScriptField {
  static override readonly scriptMembers = ['currentValueIndices', 'getItemAt', 'numItems']

  get numItems(): number {
    return this.field.data.options?.length ?? 0
  }

  getItemAt(index: unknown, isExported: unknown = true): string {
    const option = this.field.data.options?.[Number(index)]
    if (!option || option.text === '') throw new ScriptError(scriptErrors.invalidValue)
    return isExported ? exportValueOf(option) : (option.text ?? '')
  }

  get currentValueIndices(): number | readonly number[] {
    const indexes = chosenIndexes(this.field.data)
    return indexes.length > 1 ? indexes : (indexes[0] ?? -1)
  }

  set currentValueIndices(given: unknown) {
    this.chooseAt(given)
  }

  protected chooseAt(given: unknown): void {
    const index = Number.parseInt(String(given), 10)
    if (Number.isNaN(index)) throw new ScriptError(scriptErrors.invalidValue)
    this.put(this.getItemAt(index))
  }
}

export class CPdfScriptComboBox extends CPdfScriptListField {}

export class CPdfScriptListBox extends CPdfScriptListField {
  protected override chooseAt(given: unknown): void {
    if (!Array.isArray(given)) return super.chooseAt(given)
    if (!this.field.widgets[0]?.hasFlag(PdfFieldFlag.MultiSelect)) throw new ScriptError(scriptErrors.invalidValue)
    this.put(given.map(index => this.getItemAt(index)))
  }
}

const classes: Readonly<Partial<Record<PdfFieldType, typeof CPdfScriptField>>> = {
  [PdfFieldType.Text]: CPdfScriptTextField,
  [PdfFieldType.ComboBox]: CPdfScriptComboBox,
  [PdfFieldType.ListBox]: CPdfScriptListBox,
  [PdfFieldType.PushButton]: CPdfScriptButton,
  [PdfFieldType.CheckBox]: CPdfScriptCheckBox,
  [PdfFieldType.RadioButton]: CPdfScriptRadioButton,
}

/** Returns the object for a field in scripts, or null for signatures and for fields that only contain other fields. */
export function scriptFieldOf(form: CPdfForm, field: CPdfField): CPdfScriptField | null {
  const type = field.widgets[0]?.type ?? field.type
  const Class = classes[type]
  return Class ? new Class(form, field) : null
}
