/** Everything that the scripts of a form can use, besides the language itself. */
import { ScriptError } from '../../../common/scripting/script-object'
import { PdfDisplay } from '../../module/pdf-codes'
import { defaultValueOf } from '../field-values'
import type { CPdfForm } from '../form'
import { fieldsToReset } from '../form-steps'
import { dateFormats, formatDateValue, parseFormDate } from './form-dates'
import { formFunctions } from './form-functions'
import { textOfValue } from './format-functions'
import { colorNames } from './script-colors'
import { scriptFieldOf } from './script-field-kinds'
import { scriptErrors } from './script-fields'

/**
 * A number selects one of the predefined formats, and an unknown number selects the first.
 * Anything else is used as the pattern itself.
 */
const patternOf = (pattern: unknown): string =>
  typeof pattern === 'number' ? (dateFormats[pattern] ?? dateFormats[0]) : String(pattern)

const util = {
  /** Formats a date. Dates in scripts are in the time zone of the user. */
  printd(pattern: unknown, date: unknown): string {
    if (!(date instanceof Date) || Number.isNaN(date.getTime())) throw new TypeError('There is no date')
    // The local parts of the date are put together again as if they were UTC, so the text shows
    // the user's clock. At two hours ahead of UTC, 14:30 local time is 12:30 UTC, but the time
    // passed on has 14:30 as its UTC parts.
    const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()]
    const time = Date.UTC(year, month, day, date.getHours(), date.getMinutes(), date.getSeconds())
    return formatDateValue(time, patternOf(pattern))
  },
  scand(pattern: unknown, text: unknown): Date | null {
    const time = parseFormDate(textOfValue(text), patternOf(pattern))
    if (time === undefined) return null
    // This reverses the shift in `printd`: the UTC parts of the parsed time become local ones, so
    // a date that is read and then printed keeps its day and hour.
    const date = new Date(time)
    const [year, month, day] = [date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()]
    return new Date(year, month, day, date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds())
  },
}

export function scriptNames(form: CPdfForm): Readonly<Record<string, unknown>> {
  const { scripts } = form
  // Each function gets the current event and the form ahead of the script's own arguments. The
  // event is looked up at the time of the call, and without one the function doesn't run.
  const functions = Object.entries(formFunctions).map(([name, run]) => [
    name,
    (...args: readonly unknown[]) => scripts.event && run(scripts.event, form, ...args),
  ])
  // Each call creates a new object, but changes made through an earlier one are visible, since
  // they are kept in `form.scripts.changes`. The result is null for an unknown name and for fields
  // that `scriptFieldOf` doesn't support.
  const getField = (name: unknown) => {
    const field = form.fieldOf(String(name))
    return field ? scriptFieldOf(form, field) : null
  }
  const showNotice = (message: unknown): number => {
    // Scripts may pass the text itself or an object with the text in `cMsg`.
    const text = typeof message === 'object' && message !== null ? Reflect.get(message, 'cMsg') : message
    form.showNotice(textOfValue(text))
    return 1
  }
  return {
    ...Object.fromEntries(functions),
    event: {
      // The members of `event` are accessors, so they follow `scripts.event` whenever it changes.
      // Without an event, they read as undefined and assignments are ignored.
      get name() {
        return scripts.event?.name
      },
      get target() {
        return scripts.event && scriptFieldOf(form, scripts.event.target)
      },
      get targetName() {
        return scripts.event?.target.fullName
      },
      get value() {
        // This is the converted value, so a calculation can get a number where the event holds
        // text.
        return scripts.event?.scriptValue
      },
      set value(value: unknown) {
        if (scripts.event) scripts.event.value = value
      },
      get change() {
        return scripts.event?.change
      },
      set change(value: unknown) {
        // The cast only satisfies the type checker. The setter of the event converts the value,
        // and ignores null, undefined and objects.
        if (scripts.event) scripts.event.change = value as string
      },
      get changeEx() {
        return scripts.event?.changeEx
      },
      get rc() {
        return scripts.event?.rc
      },
      set rc(value: unknown) {
        if (scripts.event) scripts.event.rc = Boolean(value)
      },
      get willCommit() {
        return scripts.event?.willCommit
      },
      get selStart() {
        return scripts.event?.selStart
      },
      get selEnd() {
        return scripts.event?.selEnd
      },
    },
    getField,
    numPages: form.document.pages.length,
    resetForm(names: unknown): void {
      // The check precedes the loop, so a refused reset leaves no field changed.
      if (form.isFormatting) throw new ScriptError(scriptErrors.notNow)
      // A single name and an array are both accepted: `'a'` becomes `['a']`. Null is treated like
      // a missing argument.
      const fieldNames = names === undefined || names === null ? undefined : [names].flat().map(String)
      // The defaults are stored as pending values, so the same script already reads them after the
      // reset.
      for (const field of fieldsToReset(form, fieldNames)) scripts.changes.values.set(field, [defaultValueOf(field)])
    },
    display: {
      visible: PdfDisplay.Visible,
      hidden: PdfDisplay.Hidden,
      noPrint: PdfDisplay.NoPrint,
      noView: PdfDisplay.NoView,
    },
    color: colorNames,
    util,
    app: { alert: showNotice },
    console: { println() {}, log() {}, show() {}, clear() {} },
  }
}
