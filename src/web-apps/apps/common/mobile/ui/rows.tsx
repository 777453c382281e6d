/** Rows for lists of settings and choices. */

import { type KeyboardEvent, type ReactNode, useId, useRef } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'
import { StepButton } from './step-button'

export function Rows({ title, children }: { readonly title?: string; readonly children: ReactNode }) {
  return (
    <section className="rows">
      {title !== undefined && <h2>{title}</h2>}
      <ul>{children}</ul>
    </section>
  )
}

interface RowProps {
  readonly title: string
  /** Current value of the setting. */
  readonly value?: string | undefined
  readonly icon?: string
  /** Whether the row opens another page. */
  readonly opensPage?: boolean
  readonly isDisabled?: boolean
  /** Another button at the end of the row. */
  readonly end?: ReactNode
  readonly onClick: () => void
}

export function Row({ title, value, icon, opensPage = false, isDisabled = false, end, onClick }: RowProps) {
  return (
    <li className={end === undefined ? undefined : 'row-with-end'}>
      <button type="button" className="row" disabled={isDisabled} onClick={onClick}>
        {icon !== undefined && <Icon name={icon} />}
        <span className="row-title">{title}</span>
        {value !== undefined && <span className="row-value">{value}</span>}
        {opensPage && <Icon name="onward" className="svg-icon onward-icon" />}
      </button>
      {end}
    </li>
  )
}

interface TextRowProps {
  /** Label of the field. Without a label, screen readers read the placeholder. */
  readonly title?: string
  readonly value: string
  readonly placeholder?: string
  readonly inputMode?: 'text' | 'url' | 'decimal'
  /** Whether typing replaces the whole text when the user has just tapped the field. */
  readonly isReplaced?: boolean
  readonly onChange: (value: string) => void
  /** Called when the user leaves the field. If it is given, Enter leaves the field, too. */
  readonly onDone?: () => void
}

/** Row with a field for text. */
export function TextRow(props: TextRowProps) {
  const { title, value, placeholder, inputMode = 'text', isReplaced = false, onChange, onDone } = props
  const end = useRef<HTMLSpanElement>(null)
  const leaveOnEnter = ({ key, nativeEvent }: KeyboardEvent) => {
    // The focus stays in the panel, so that Escape still goes back one page, and Tab leads to the next field.
    if (key === 'Enter' && !nativeEvent.isComposing) end.current?.focus({ preventScroll: true })
  }
  return (
    <li>
      <label className="row">
        {title !== undefined && <span className="row-title">{title}</span>}
        <input
          className="row-field"
          type="text"
          aria-label={title === undefined ? placeholder : undefined}
          inputMode={inputMode}
          autoComplete="off"
          placeholder={placeholder}
          value={value}
          onFocus={event => isReplaced && event.target.select()}
          onChange={event => onChange(event.target.value)}
          onKeyDown={leaveOnEnter}
          onBlur={onDone}
        />
      </label>
      {onDone && <span ref={end} tabIndex={-1} />}
    </li>
  )
}

interface StepperRowProps {
  readonly title: string
  /** Current value, or undefined if there is no common one. */
  readonly value: string | undefined
  /** Label of the button that decreases the number, for screen readers. */
  readonly lessText?: string
  /** Label of the button that increases the number, for screen readers. */
  readonly moreText?: string
  readonly onStep: (isMore: boolean) => void
}

/** Row with buttons that decrease and increase a number. */
export function StepperRow({ title, value = '–', lessText, moreText, onStep }: StepperRowProps) {
  const { t } = useServices().translation
  const titleId = useId()
  const [less, more] = [lessText ?? t('Common.Stepper.textLess'), moreText ?? t('Common.Stepper.textMore')]
  return (
    <li className="row">
      <span id={titleId} className="row-title">
        {title}
      </span>
      <div className="stepper">
        <StepButton icon="less" label={less} titleId={titleId} onStep={() => onStep(false)} />
        <output>{value}</output>
        <StepButton icon="insert" label={more} titleId={titleId} onStep={() => onStep(true)} />
      </div>
    </li>
  )
}

interface SliderRowProps {
  readonly title: string
  /** Value as the user reads it, such as "50 %". */
  readonly displayValue: string
  readonly value: number
  readonly min?: number
  readonly max: number
  readonly step: number
  /** Colour of the line up to the value. By default, it is the application's colour. */
  readonly color?: string
  /** Called when a finger touches the slider. */
  readonly onStart?: () => void
  /** Called while a finger drags the slider. After a tap, it is called when the finger has left. */
  readonly onMove: (value: number) => void
  /** Called when the finger has left the slider. */
  readonly onEnd?: () => void
}

export function SliderRow(props: SliderRowProps) {
  const { title, displayValue, value, min = 0, max, step, color, onStart, onMove, onEnd } = props
  return (
    <li>
      <label className="row slider-row">
        <span className="row-title">{title}</span>
        <input
          type="range"
          min={min}
          max={max}
          step={step}
          style={{ accentColor: color }}
          value={Math.min(value, max)}
          onChange={event => onMove(event.target.valueAsNumber)}
          onPointerDown={event => {
            // A mouse button may be released outside the slider.
            event.currentTarget.setPointerCapture(event.pointerId)
            onStart?.()
          }}
          onPointerUp={onEnd}
          onPointerCancel={onEnd}
        />
        <span className="row-value">{displayValue}</span>
      </label>
    </li>
  )
}

interface ChoiceRowProps<Value> {
  readonly label: string
  readonly options: readonly { readonly value: Value; readonly icon: string; readonly label: string }[]
  readonly isOn: (value: Value) => boolean
  readonly onChoose: (value: Value) => void
}

/** Row of buttons, each of which can be on or off. */
export function ChoiceRow<Value>({ label, options, isOn, onChoose }: ChoiceRowProps<Value>) {
  return (
    <li className="choice-row" role="group" aria-label={label}>
      {options.map((option, index) => (
        <button
          key={index}
          type="button"
          aria-label={option.label}
          aria-pressed={isOn(option.value)}
          onClick={() => onChoose(option.value)}
        >
          <Icon name={option.icon} />
        </button>
      ))}
    </li>
  )
}

interface SwitchRowProps {
  readonly id?: string
  readonly title: string
  readonly isOn: boolean
  readonly onChange: (isOn: boolean) => void
}

export function SwitchRow({ id, title, isOn, onChange }: SwitchRowProps) {
  return (
    <li>
      <label className="row">
        <span className="row-title">{title}</span>
        <input
          id={id}
          className="switch"
          type="checkbox"
          role="switch"
          checked={isOn}
          onChange={event => onChange(event.target.checked)}
        />
      </label>
    </li>
  )
}

interface Option<Value> {
  readonly value: Value
  readonly displayValue: string
  readonly icon?: string | undefined
  /** Text at the end of the row. */
  readonly note?: string
}

interface OptionListProps<Value> {
  readonly title?: string
  readonly options: readonly Option<Value>[]
  /** Chosen value. If it is none of the options, nothing is marked. */
  readonly value: Value
  readonly onChange: (value: Value) => void
}

export function OptionList<Value>({ title, options, value, onChange }: OptionListProps<Value>) {
  const name = useId()
  return (
    <Rows title={title}>
      {options.map((option, index) => (
        <li key={index}>
          <label className="row">
            {option.icon !== undefined && <Icon name={option.icon} />}
            <span className="row-title">{option.displayValue}</span>
            {option.note !== undefined && <span className="row-value">{option.note}</span>}
            <input
              className="option"
              type="radio"
              name={name}
              checked={option.value === value}
              onChange={() => onChange(option.value)}
            />
            <Icon name="check" className="svg-icon option-mark" />
          </label>
        </li>
      ))}
    </Rows>
  )
}
