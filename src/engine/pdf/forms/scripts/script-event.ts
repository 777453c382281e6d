import type { CPdfField } from '../field'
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
  /** What comes in for the value from `selStart` to `selEnd`, in UTF-16 units. */
  readonly change?: string | undefined
  /** Of an option that is chosen: what it exports. */
  readonly changeEx?: string | undefined
  readonly selStart?: number
  readonly selEnd?: number
  readonly willCommit?: boolean
}

/** What a script hears of what happens to a field, and what it answers. */
export class FormEvent {
  readonly name: EventName
  readonly target: CPdfField
  value: unknown
  readonly changeEx: string
  readonly selStart: number
  readonly selEnd: number
  readonly willCommit: boolean
  private ownChange: string
  /** False refuses what happens. */
  rc = true
  /** What the user reads when it is refused: the format that was asked for, or a whole sentence. */
  format: string | undefined = undefined
  message: string | undefined = undefined
  /** The formatted value is shown in red. */
  isRed = false

  constructor(name: EventName, target: CPdfField, data: EventData = {}) {
    const { value = '', change = '', changeEx = '', selStart = 0, selEnd = selStart, willCommit = false } = data
    this.name = name
    this.target = target
    this.value = value
    this.ownChange = change
    this.changeEx = changeEx
    this.selStart = selStart
    this.selEnd = selEnd
    this.willCommit = willCommit
  }

  get change(): string {
    return this.ownChange
  }

  /** What has no text leaves it as it is. */
  set change(value: unknown) {
    if (value !== null && value !== undefined && typeof value !== 'object') this.ownChange = String(value)
  }

  /** The text as it would be. */
  get proposed(): string {
    const text = textOfValue(this.value)
    return text.slice(0, this.selStart) + this.change + text.slice(this.selEnd)
  }

  /** Something is only taken away. */
  get isDeletion(): boolean {
    return this.change === '' && this.proposed.length < textOfValue(this.value).length
  }
}
