/** What scripts can do with each type of field. */
import { ScriptError } from '../../../common/scripting/script-object'
import { PdfFieldFlag, PdfFieldType } from '../../module/pdf-codes'
import type { CPdfField } from '../field'
import { chosenIndexes, exportValueOf } from '../field-options'
import type { CPdfFieldOption } from '../field-props'
import { valueFromScript } from '../field-values'
import type { CPdfForm } from '../form'
import { CPdfScriptField, scriptErrors } from './script-fields'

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

/** Index that scripts get if no option is chosen. */
const none = -1

export class CPdfScriptListField extends CPdfScriptField {
  static override readonly scriptMembers = ['currentValueIndices', 'getItemAt', 'numItems']

  protected get options(): readonly Readonly<CPdfFieldOption>[] {
    return this.field.data.options ?? []
  }

  get numItems(): number {
    return this.options.length
  }

  getItemAt(index: unknown, isExported: unknown = true): string {
    const option = this.options[Number(index)]
    if (!option || option.text === '') throw new ScriptError(scriptErrors.invalidValue)
    return isExported ? exportValueOf(option) : (option.text ?? '')
  }

  get currentValueIndices(): number | readonly number[] {
    const { data } = this.field
    const [value, indexes = data.indexes] = this.pendingValue ?? []
    const chosen = chosenIndexes(
      value === undefined ? data : { options: data.options, values: [value].flat(), indexes },
    )
    return chosen.length > 1 ? chosen : (chosen[0] ?? none)
  }

  set currentValueIndices(given: unknown) {
    this.chooseAt(given)
  }

  protected chooseAt(given: unknown): void {
    const index = Number.parseInt(String(given), 10)
    this.put(this.getItemAt(index), [index])
  }
}

export class CPdfScriptComboBox extends CPdfScriptListField {}

export class CPdfScriptListBox extends CPdfScriptListField {
  protected override chooseAt(given: unknown): void {
    const isRefused = Array.isArray(given) && !this.field.widgets[0]?.hasFlag(PdfFieldFlag.MultiSelect)
    const indexes = given === none ? [] : [...new Set([given].flat().map(Number))].toSorted((a, b) => a - b)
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
