import { translate } from '../../../common/base/translate'
import type { CPdfField } from '../field'
import { hasDecimalComma, scriptValueOf } from '../text-formats'
import { textOfValue } from './format-functions'

type EventName =
  | 'Keystroke'
  | 'Validate'
  | 'Calculate'
  | 'Format'
  | 'Mouse Up'
  | 'Mouse Down'
  | 'Mouse Enter'
  | 'Mouse Exit'
  | 'Focus'
  | 'Blur'

interface EventData {
  readonly value?: unknown
  /** Text that replaces the value from `selStart` to `selEnd`. These positions are in UTF-16 units. */
  readonly change?: string | undefined
  /** Export value of the option that is being chosen. */
  readonly changeEx?: string | undefined
  readonly selStart?: number
  readonly selEnd?: number
  readonly willCommit?: boolean
}

/** An event of a field for which scripts run. Scripts read it, and store their results in it. */
export class FormEvent {
  readonly name: EventName
  readonly target: CPdfField
  private ownValue: unknown
  private isGivenValue = true
  readonly changeEx: string
  readonly selStart: number
  readonly selEnd: number
  readonly willCommit: boolean
  private ownChange: string
  /** Whether the event is accepted. */
  rc = true
  /** Expected format, which the user is told if an entry is refused. */
  format: string | undefined = undefined
  /** Complete message to the user if an entry is refused. */
  message: string | undefined = undefined
  /** Whether the formatted value is shown in red. */
  isRed = false

  constructor(name: EventName, target: CPdfField, data: EventData = {}) {
    const { value = '', change = '', changeEx = '', selStart = 0, selEnd = selStart, willCommit = false } = data
    this.name = name
    this.target = target
    this.ownValue = value
    this.ownChange = change
    this.changeEx = changeEx
    this.selStart = selStart
    this.selEnd = selEnd
    this.willCommit = willCommit
  }

  get value(): unknown {
    return this.ownValue
  }

  set value(value: unknown) {
    this.ownValue = value
    this.isGivenValue = false
  }

  /**
   * The value as scripts get it. Calculations and formats begin with a number if possible, and so do checks of entries
   * with a decimal comma, which scripts couldn't compare. What a script has set itself, such as "5.00", isn't changed.
   */
  get scriptValue(): unknown {
    const { name, target, value } = this
    const isNumber = name === 'Calculate' || name === 'Format' || (name === 'Validate' && hasDecimalComma(target))
    return this.isGivenValue && isNumber ? scriptValueOf(target, value) : value
  }

  get change(): string {
    return this.ownChange
  }

  /** Sets the changed text. Values that can't be converted to text are ignored. */
  set change(value: unknown) {
    if (value !== null && value !== undefined && typeof value !== 'object') this.ownChange = String(value)
  }

  /** Message that an entry was refused because of the field's format. */
  get misfitNotice(): string {
    const sentence = translate('The entry does not fit the format of {0}').replace('{0}', this.target.fullName)
    return this.format ? `${sentence}: ${this.format}` : sentence
  }

  /** Text of the field after the change. */
  get proposed(): string {
    const text = textOfValue(this.value)
    return text.slice(0, this.selStart) + this.change + text.slice(this.selEnd)
  }

  /** Whether the change only removes text. */
  get isDeletion(): boolean {
    return this.change === '' && this.proposed.length < textOfValue(this.value).length
  }
}
