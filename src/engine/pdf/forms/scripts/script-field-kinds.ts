/** What scripts can do with each type of field. */
import { ScriptError } from '../../../common/scripting/script-object'
import { PdfFieldFlag, PdfFieldType } from '../../module/pdf-codes'
import type { CPdfField } from '../field'
import { chosenIndexes, exportValueOf } from '../field-options'
import { CPdfFieldOption } from '../field-props'
import { valueFromScript } from '../field-values'
import type { CPdfForm } from '../form'
import { type ChangedOptions, withOption, withoutOption } from '../option-settings'
import { CPdfTextField } from '../text-field'
import { setComb, setMultiline } from '../text-settings'
import { CPdfScriptField, scriptErrors } from './script-fields'

export class CPdfScriptTextField extends CPdfScriptField {
  static override readonly scriptMembers = ['charLimit', 'comb', 'multiline']

  /** Changes the text field when the script has ended, and updates all places where the field is shown. */
  private changeText(step: (field: CPdfTextField) => void): void {
    this.change(put => {
      const [widget] = this.field.widgets
      if (!(widget instanceof CPdfTextField)) return
      step(widget)
      put(this.field)
    })
  }

  /** Largest number of characters, or 0 if there is no limit. */
  get charLimit(): number {
    return this.form.scripts.changes.limits.get(this.field) ?? this.field.data.maxCharacters ?? 0
  }

  set charLimit(value: unknown) {
    const limit = Number(value)
    if (!(limit >= 0)) throw new ScriptError(scriptErrors.invalidValue)
    this.form.scripts.changes.limits.set(this.field, limit)
  }

  /** Whether each character has its own cell. This needs a character limit. */
  get comb(): boolean {
    return (this.flags & PdfFieldFlag.Comb) !== 0
  }

  set comb(isOn: unknown) {
    if (isOn && this.charLimit === 0) return
    this.showFlag(PdfFieldFlag.Comb, isOn)
    this.changeText(field => setComb(field, Boolean(isOn)))
  }

  get multiline(): boolean {
    return (this.flags & PdfFieldFlag.Multiline) !== 0
  }

  set multiline(isOn: unknown) {
    this.showFlag(PdfFieldFlag.Multiline, isOn)
    this.changeText(field => setMultiline(field, Boolean(isOn)))
  }
}

export class CPdfScriptCheckBox extends CPdfScriptField {}

export class CPdfScriptRadioButton extends CPdfScriptCheckBox {}

export class CPdfScriptButton extends CPdfScriptField {
  static override readonly scriptMembers = ['buttonImportIcon']

  buttonImportIcon(): void {
    const [button] = this.field.widgets
    if (button) this.form.chooseIcon(button)
  }
}

/** Index that scripts get if no option is chosen. */
const none = -1

export class CPdfScriptListField extends CPdfScriptField {
  static override readonly scriptMembers = [
    'currentValueIndices',
    'getItemAt',
    'numItems',
    'clearItems',
    'deleteItemAt',
    'insertItemAt',
    'setItems',
  ]

  protected get options(): readonly Readonly<CPdfFieldOption>[] {
    return this.form.scripts.changes.options.get(this.field) ?? this.field.data.options ?? []
  }

  get numItems(): number {
    return this.options.length
  }

  getItemAt(index: unknown, isExported: unknown = true): string {
    const option = this.options[Number(index)]
    if (!option || option.text === '') throw new ScriptError(scriptErrors.invalidValue)
    return isExported ? exportValueOf(option) : (option.text ?? '')
  }

  private get chosen(): readonly number[] {
    const { options, pendingValue } = this
    const { value, values, indexes } = this.field.data
    if (!pendingValue) return chosenIndexes({ value, values, indexes, options })
    const [newValue, newIndexes = indexes] = pendingValue
    return chosenIndexes({ values: [newValue].flat(), indexes: newIndexes, options })
  }

  get currentValueIndices(): number | readonly number[] {
    const { chosen } = this
    return chosen.length > 1 ? chosen : (chosen[0] ?? none)
  }

  set currentValueIndices(value: unknown) {
    this.chooseAt(value)
  }

  /**
   * Replaces the options. Those that are chosen stay so if they are still in the list, and typed text stays too.
   * `follow` converts the old index of an option to the new one, or to -1.
   */
  private changeOptions({ options, follow }: ChangedOptions): void {
    const { chosen, field } = this
    const { changes } = this.form.scripts
    changes.options.set(field, options)
    if (chosen.length === 0) return
    const keptIndexes = chosen.map(follow).filter(index => index >= 0)
    const values = keptIndexes.map(index => exportValueOf(options[index]!))
    changes.values.set(field, [valueFromScript(field, values), keptIndexes])
  }

  /** Replaces all options. Each is a text, or an array of the text and the export value. */
  setItems(items: unknown): void {
    if (!Array.isArray(items)) throw new ScriptError(scriptErrors.invalidValue)
    const before = this.options
    const options = items.map((item: unknown) => {
      const [text, exportValue] = [item].flat().map(String)
      return new CPdfFieldOption({ text, exportValue }).share()
    })
    const values = options.map(exportValueOf)
    this.changeOptions({ options, follow: index => values.indexOf(exportValueOf(before[index]!)) })
  }

  clearItems(): void {
    this.setItems([])
  }

  /** Inserts an option at `index`, or at the end if the index is -1. */
  insertItemAt(text: unknown, exportValue?: unknown, index: unknown = 0): void {
    const value = exportValue === undefined ? undefined : String(exportValue)
    const at = Number(index)
    this.changeOptions(withOption(this.options, String(text), value, at < 0 ? undefined : at))
  }

  /**
   * Removes the option at `index`. Without an index, removes the first chosen option. Does nothing if the option
   * doesn't exist.
   */
  deleteItemAt(index: unknown = this.chosen[0]): void {
    const changed = withoutOption(this.options, Number(index))
    if (changed) this.changeOptions(changed)
  }

  protected chooseAt(value: unknown): void {
    const index = Number.parseInt(String(value), 10)
    this.put(this.getItemAt(index), [index])
  }
}

export class CPdfScriptComboBox extends CPdfScriptListField {}

export class CPdfScriptListBox extends CPdfScriptListField {
  protected override chooseAt(value: unknown): void {
    const isRefused = Array.isArray(value) && !this.field.widgets[0]?.hasFlag(PdfFieldFlag.MultiSelect)
    const indexes = value === none ? [] : [...new Set([value].flat().map(Number))].toSorted((a, b) => a - b)
    const options = indexes.flatMap(index => this.options[index] ?? [])
    if (isRefused || options.length < indexes.length) throw new ScriptError(scriptErrors.invalidValue)
    this.put(valueFromScript(this.field, options.map(exportValueOf)), indexes)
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
