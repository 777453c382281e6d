/** Form fields as scripts can use them. */
import { ScriptError, ScriptObject } from '../../../common/scripting/script-object'
import { PdfActionType, PdfFieldFlag, PdfFieldType, PdfTriggerType } from '../../module/pdf-codes'
import type { CPdfField } from '../field'
import { setActions } from '../field-actions'
import { CPdfAction, dataFields, widgetFields, type CPdfWidgetProps } from '../field-props'
import { defaultValueOf, type FieldValue, type NewValue, valueFromScript } from '../field-values'
import type { CPdfForm } from '../form'
import type { Put } from '../form-steps'
import { scriptValueOf } from '../text-formats'
import { componentsOf, scriptColorOf, type ScriptColor } from './script-colors'

export const scriptErrors = {
  invalidValue: 'InvalidSetError: Set not possible, invalid value.',
  notNow: 'InvalidSetError: Set not possible, invalid or unknown.',
  notWidget: 'InvalidGetError: Get not possible, field is not a widget.',
} as const

/**
 * Lookup is exact and case-sensitive, so `setAction('mouseup', …)` finds nothing and does nothing.
 */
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

/**
 * Types without an entry, such as `Parent`, have no name here, which is what makes the getter
 * `type` fall through to its next choice.
 */
const typeNames: Readonly<Partial<Record<PdfFieldType, string>>> = {
  [PdfFieldType.Text]: 'text',
  [PdfFieldType.ComboBox]: 'combobox',
  [PdfFieldType.ListBox]: 'listbox',
  [PdfFieldType.PushButton]: 'button',
  [PdfFieldType.CheckBox]: 'checkbox',
  [PdfFieldType.RadioButton]: 'radiobutton',
}

/**
 * A field in a script. Changes are applied when the script has ended. Until then, only the script itself can read them.
 */
export class CPdfScriptField extends ScriptObject {
  static override readonly scriptMembers = [
    'name',
    'type',
    'value',
    'valueAsString',
    'display',
    'hidden',
    'readonly',
    'required',
    'setAction',
    'setFocus',
    'textColor',
    'fillColor',
    'strokeColor',
    'defaultValue',
  ]
  protected readonly field: CPdfField
  protected readonly form: CPdfForm

  constructor(form: CPdfForm, field: CPdfField) {
    super()
    this.form = form
    // The maps in `form.scripts.changes` use this field as their key. Script objects made
    // separately for one field therefore see each other's pending changes only because they end up
    // with the same holder.
    this.field = field.holder
  }

  get name(): string {
    return this.field.fullName
  }

  get type(): string {
    // A field whose own type has no name takes the name of its first widget. Without widgets,
    // `Parent` is looked up, which isn't in the table, so the result is an empty string.
    return typeNames[this.field.type] ?? typeNames[this.field.widgets[0]?.type ?? PdfFieldType.Parent] ?? ''
  }

  /** Value that the script has set, or undefined if it hasn't. */
  protected get pendingValue(): NewValue | undefined {
    return this.form.scripts.changes.values.get(this.field)
  }

  private get currentValue(): FieldValue {
    // A pending empty string still counts as the current value, because `??` only skips null and
    // undefined.
    return this.pendingValue?.[0] ?? this.form.valueOf(this.field)
  }

  get valueAsString(): string {
    return String(this.currentValue)
  }

  get value(): unknown {
    return scriptValueOf(this.field, this.currentValue)
  }

  set value(value: unknown) {
    if (value === undefined || value === null) throw new ScriptError(scriptErrors.invalidValue)
    this.put(valueFromScript(this.field, value))
  }

  protected put(...value: NewValue): void {
    // The check comes first, so that nothing is recorded if it throws. List fields pass the chosen
    // indexes as a second item; if it is left out, they fall back to the indexes stored in the
    // field.
    this.form.checkSettable(this.field)
    this.form.scripts.changes.values.set(this.field, value)
  }

  get defaultValue(): FieldValue {
    return defaultValueOf(this.field)
  }

  /**
   * Steps are queued in the order of the script's assignments, so a later assignment to the same
   * property has the last word.
   */
  protected change(step: (put: Put) => void): void {
    this.form.scripts.changes.steps.push(step)
  }

  /** Sets a property of all widgets. */
  private eachWidget<Name extends 'display' | 'textColor' | 'background' | 'borderColor'>(
    name: Name,
    value: CPdfWidgetProps[Name],
  ): void {
    // The copy starts from the pending look, if there is one, so assignments add up: after
    // `display = 1`, setting `textColor` keeps the 1. Writing to the look without copying it would
    // change the properties of the widget before the script has ended.
    const look = this.look.copy()
    look[name] = value
    this.form.scripts.changes.looks.set(this.field, look)
    // Only the one property is written, not the whole look. The look comes from the first widget,
    // and would overwrite whatever differs in the others.
    this.change(put => {
      for (const widget of this.field.widgets)
        (widgetFields[name].set as (field: CPdfField, next: unknown) => void)(widget, value)
      // The field is no longer drawn by the file, which contained the formatted value.
      put(this.field)
    })
  }

  /**
   * The first widget stands for all of them when a script reads a property. A field without
   * widgets uses its own properties.
   */
  private get look(): Readonly<CPdfWidgetProps> {
    return this.form.scripts.changes.looks.get(this.field) ?? (this.field.widgets[0] ?? this.field).props
  }

  get display(): number {
    return this.look.display ?? 0
  }

  set display(value: unknown) {
    // The comparison is strict, so the number 2 is accepted, but the text "2" throws an error.
    const known = ([0, 1, 2, 3] as const).find(code => code === value)
    if (known === undefined) throw new ScriptError(scriptErrors.invalidValue)
    this.eachWidget('display', known)
  }

  get hidden(): boolean {
    return this.display === 1
  }

  set hidden(value: unknown) {
    // Setting false always results in 0, also if the display was 2 or 3 before.
    this.eachWidget('display', value ? 1 : 0)
  }

  protected get flags(): number {
    return this.form.scripts.changes.flags.get(this.field) ?? this.field.data.flags ?? 0
  }

  private setFlag(flag: number, isSet: unknown): void {
    this.showFlag(flag, isSet)
    this.change(() => {
      // The flags are read again when the step runs, instead of storing the pending ones, so bits
      // that earlier steps have changed survive. With flags 6, setting flag 1 gives 7, and
      // clearing it gives 6 again.
      const { flags = 0 } = this.field.data
      dataFields.flags.set(this.field, isSet ? flags | flag : flags & ~flag)
    })
  }

  /** Lets the script read a flag as it will be set. */
  protected showFlag(flag: number, isSet: unknown): void {
    // This only affects what the script reads, so callers must also queue a step that changes the
    // field. It builds on the pending flags, so setting `readonly` and then `required` shows both.
    this.form.scripts.changes.flags.set(this.field, isSet ? this.flags | flag : this.flags & ~flag)
  }

  get readonly(): boolean {
    return (this.flags & PdfFieldFlag.ReadOnly) !== 0
  }

  set readonly(value: unknown) {
    this.setFlag(PdfFieldFlag.ReadOnly, value)
  }

  get required(): boolean {
    return (this.flags & PdfFieldFlag.Required) !== 0
  }

  set required(value: unknown) {
    this.setFlag(PdfFieldFlag.Required, value)
  }

  get textColor(): ScriptColor {
    // Without a stored colour, text counts as black: `[0]` becomes `['G', 0]`. Fill and stroke
    // have no such default and give `['T']`.
    return scriptColorOf(this.look.textColor ?? [0])
  }

  set textColor(color: unknown) {
    // `['RGB', 1, 0, 0]` is stored as `[1, 0, 0]`. Anything that isn't a colour becomes an empty
    // list, which reads back as `['T']`.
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
    // The script is converted to text at once, and all widgets get this same action when the step
    // runs.
    const action = new CPdfAction({ trigger, kind: PdfActionType.Script, script: String(script) }).share()
    this.change(() => {
      for (const widget of this.field.widgets) setActions(widget, trigger, [action])
      if (trigger === PdfTriggerType.Calculate) this.form.addToCalculation(this.field)
    })
  }

  setFocus(): void {
    const [widget] = this.field.widgets
    // A later call replaces the widget of an earlier one, and a field without widgets sets the
    // focus to undefined.
    this.form.scripts.changes.focus = widget
  }
}
