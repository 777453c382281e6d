/** Makes entries the values of their fields, and updates what depends on them, such as sums and formats. */
import { withTimeLimit } from '../../common/base/script-limits'
import { doAction } from '../document/history-actions'
import { PdfActionType, PdfButtonLayout, PdfTriggerType } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { actionsOf } from './field-actions'
import { FormAction } from './field-dfh'
import { exportValueOf } from './field-options'
import { dataFields, widgetFields, type CPdfFieldOption } from './field-props'
import { defaultValueOf, type NewValue, putValue, setCharLimit, valueFromScript, valueOf } from './field-values'
import type { CPdfForm } from './form'
import { setOptions } from './option-settings'
import { formatDateValue } from './scripts/form-dates'
import { textOfValue } from './scripts/format-functions'
import { FormEvent } from './scripts/script-event'
import { CPdfTextField } from './text-field'
import { datePatternOf } from './text-formats'
import { WrittenField, type TextChange } from './written-field'

/**
 * Gives a field a new value. Without a value, the field is only formatted again, because its options or its appearance
 * have changed.
 */
export type Put = (field: CPdfField, ...value: NewValue | readonly []) => void

/** Longest total time of the scripts in one step, in ms. Scripts that come later have no effect. */
const longestStep = 3000

export const withinStep = <Result>(step: () => Result): Result => withTimeLimit(longestStep, step)

/**
 * Runs the scripts of a trigger and returns the event with their results. Other changes are passed to `apply`. A script
 * that fails is ignored.
 */
function ask(
  form: CPdfForm,
  trigger: PdfTriggerType,
  create: () => FormEvent,
  apply?: (changes: Changes) => void,
): FormEvent {
  let event = create()
  for (const { kind, script = '' } of actionsOf(event.target, trigger)) {
    if (kind !== PdfActionType.Script) continue
    const changes = form.scripts.run(script, event)
    if (changes) apply?.(changes)
    else event = create()
  }
  return event
}

type Changes = NonNullable<ReturnType<CPdfForm['scripts']['run']>>

const applyWith =
  (put: Put) =>
  ({ options, limits, values, steps }: Changes): void => {
    for (const [field, list] of options) {
      setOptions(field, list)
      put(field)
    }
    for (const [field, limit] of limits) {
      const [widget] = field.widgets
      if (widget instanceof CPdfTextField && setCharLimit(widget, limit)) put(field)
    }
    for (const [field, value] of values) put(field, ...value)
    for (const step of steps) step(put)
  }

function applyInStep(form: CPdfForm, changes: Changes): void {
  const { options, limits, values, steps } = changes
  if (options.size + limits.size + values.size + steps.length > 0) changeValues(form, put => applyWith(put)(changes))
}

const hasActions = (field: CPdfField, trigger: PdfTriggerType): boolean => actionsOf(field, trigger).length > 0

/** Returns the text change that the form allows, or undefined if it refuses what was typed. */
export function checkKeystroke(form: CPdfForm, field: WrittenField, change: TextChange): TextChange | undefined {
  if (!hasActions(field, PdfTriggerType.Keystroke)) return change
  const { start, end, change: typed } = change
  const data = { value: field.writtenText, change: typed, selStart: start, selEnd: end }
  const event = field.inHeldStep(() =>
    ask(
      form,
      PdfTriggerType.Keystroke,
      () => new FormEvent('Keystroke', field, data),
      changes => applyInStep(form, changes),
    ),
  )
  if (event.rc) return { start, end, change: event.change }
  if (event.message) form.showNotice(event.message)
  return undefined
}

/**
 * Makes typed text the value of its field, if the form accepts it. Otherwise the old value is restored, unless the user
 * is still editing the field.
 */
export function commitTyped(form: CPdfForm, field: CPdfField): void {
  const { typed } = field.props
  if (!(field instanceof WrittenField) || typed === undefined) return
  field.inHeldStep(() =>
    changeValues(form, put => {
      const isOther = typed !== field.valueText
      const accepted = isOther ? checkEntry(form, field, typed, put) : undefined
      if (accepted !== undefined) put(field, accepted)
      else if (!isOther || !field.isActive) widgetFields.typed.set(field, undefined)
    }),
  )
}

/**
 * Returns the value that the form accepts for an entry. If the entry is refused, the user sees a message and undefined
 * is returned.
 */
function checkEntry(form: CPdfForm, field: WrittenField, typed: string, put: Put): string | undefined {
  const apply = applyWith(put)
  const data = { value: typed, selStart: typed.length, willCommit: true }
  const keystroke = ask(form, PdfTriggerType.Keystroke, () => new FormEvent('Keystroke', field, data), apply)
  const value = textOfValue(keystroke.value)
  const event = keystroke.rc
    ? ask(form, PdfTriggerType.Validate, () => new FormEvent('Validate', field, { value, willCommit: true }), apply)
    : keystroke
  if (event.rc) return textOfValue(event.value)
  form.showNotice(event.message ?? event.misfitNotice)
  return undefined
}

/** Sets the icon in all widgets of a button that show an icon. */
export function setButtonIcon(form: CPdfForm, button: CPdfField, icon: string): void {
  changeValues(form, () => {
    for (const widget of button.widgets) {
      const next = widget.props.button?.copy()
      if (!next || (next.layout ?? PdfButtonLayout.TextOnly) === PdfButtonLayout.TextOnly) continue
      Object.assign(next, { icon, downIcon: undefined, rolloverIcon: undefined })
      widgetFields.button.set(widget, next.share())
    }
  })
}

/** Whether the form allows the user to choose this option of a list. */
export function checkChoice(
  form: CPdfForm,
  field: CPdfField,
  { text, exportValue = text }: Readonly<CPdfFieldOption>,
  put: Put,
): boolean {
  const value = textOfValue(valueOf(field))
  const data = { value, change: text, changeEx: exportValue, selEnd: value.length }
  return ask(form, PdfTriggerType.Keystroke, () => new FormEvent('Keystroke', field, data), applyWith(put)).rc
}

/** Fills in a value that was chosen or typed on a screen. It is checked as if it had been typed into the field. */
export function fillFromScreen(form: CPdfForm, field: CPdfField, kind: 'item' | 'text' | 'day', value: string): void {
  if (!(field instanceof WrittenField)) return
  if (kind === 'item') return chooseFromScreen(form, field, Number.parseInt(value, 10))
  const pattern = kind === 'day' ? datePatternOf(field) : undefined
  const text = pattern === undefined || value === '' ? value : formatDateValue(Date.parse(value), pattern)
  changeValues(form, put => {
    const accepted = checkEntry(form, field, text, put)
    if (accepted !== undefined) put(field, accepted)
  })
}

function chooseFromScreen(form: CPdfForm, field: WrittenField, index: number): void {
  const option = field.fieldData.options?.[index]
  if (!option) return
  changeValues(form, put => {
    if (!checkChoice(form, field, option, put)) return
    const accepted = checkEntry(form, field, exportValueOf(option), put)
    if (accepted !== undefined) put(field, accepted, [index])
  })
}

/** Changes the values of fields, and updates all fields that depend on them. This is one undo step. */
export function changeValues(form: CPdfForm, step: (put: Put) => void): void {
  const changed = new Set<CPdfField>()
  const put: Put = (field, ...value) => {
    if (value.length === 0 || putValue(field, ...value)) changed.add(field.holder)
  }
  doAction(
    form.document,
    FormAction.Fill,
    () =>
      withinStep(() => {
        step(put)
        if (changed.size > 0) calculate(form, put)
        formatFields(form, changed, applyWith(put))
      }),
    { right: 'fillForm' },
  )
}

/** Calculates each field once, in the order that the file defines. */
function calculate(form: CPdfForm, put: Put): void {
  // If a script sets a field during the calculation, this must not start another one.
  if (form.calculated) return
  try {
    for (const field of form.calculationOrder) {
      if (field.widgets.length === 0 || !hasActions(field, PdfTriggerType.Calculate)) continue
      form.calculated = field
      const value = valueOf(field)
      const event = ask(
        form,
        PdfTriggerType.Calculate,
        () => new FormEvent('Calculate', field, { value }),
        applyWith(put),
      )
      if (event.rc && event.value !== value) put(field, valueFromScript(field, event.value ?? ''))
    }
  } finally {
    form.calculated = undefined
  }
}

/**
 * Updates the text that fields show while they are not being edited. Must be called in an undo step. Without `apply`, the
 * values haven't changed.
 */
export function formatFields(form: CPdfForm, fields: Iterable<CPdfField>, apply?: (changes: Changes) => void): void {
  form.isFormatting = true
  try {
    for (const field of fields) {
      const [widget] = field.widgets
      if (!(widget instanceof WrittenField)) continue
      const text = widget.valueText
      const create = () =>
        new FormEvent('Format', field, { value: text, willCommit: apply !== undefined || text !== '' })
      const event = hasActions(field, PdfTriggerType.Format)
        ? ask(form, PdfTriggerType.Format, create, apply)
        : undefined
      const formatted = event && textOfValue(event.value)
      // The appearance in the file can show an old text for a field without a value, so it isn't used again.
      const isEmptied = apply !== undefined && text === '' && field.widgets.some(({ source }) => source?.hasPicture)
      dataFields.formatted.set(field, (formatted ?? text) === text && !isEmptied ? undefined : (formatted ?? text))
      dataFields.isFormattedRed.set(field, event?.isRed || undefined)
    }
  } finally {
    form.isFormatting = false
  }
}

/** Formats the fields for which an opened file has no appearance, without undo. */
export function formatLoaded(form: CPdfForm): void {
  const bare = form.widgets.filter(({ source }) => source?.hasPicture === false)
  withinStep(() => formatFields(form, new Set(bare.map(({ holder }) => holder))))
}

/** Runs a script that is an action of a field. It can change other fields. */
export function runScript(form: CPdfForm, script: string, create: () => FormEvent): void {
  const changes = form.scripts.run(script, create())
  if (!changes) return
  applyInStep(form, changes)
  if (changes.focus?.isFillable) form.enter(changes.focus)
}

/** Resets the named fields, or all others if `isExcluding` is set. Without names, all fields are reset. */
export function resetFields(form: CPdfForm, names?: readonly string[], isExcluding = false): void {
  const fields = fieldsToReset(form, names, isExcluding)
  changeValues(form, put => {
    for (const field of fields) put(field, defaultValueOf(field))
  })
}

/** Returns the named fields, or all others if `isExcluding` is set. Without names, returns all fields. */
export function fieldsToReset(form: CPdfForm, names?: readonly string[], isExcluding = false): readonly CPdfField[] {
  const namedFields = new Set(names?.flatMap(name => form.fieldsBelow(name).map(({ holder }) => holder)))
  const all = new Set(form.widgets.map(({ holder }) => holder))
  return [...all].filter(field => !names || namedFields.has(field) !== isExcluding)
}
