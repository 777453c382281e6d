/** Lists of settings and choices. */

import { type ReactNode, useId } from 'react'
import { Icon } from '../icons/icon'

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
  /** What is set now. */
  readonly value?: string
  readonly icon?: string
  /** For a row that leads to a page of its own. */
  readonly opensPage?: boolean
  readonly onClick: () => void
}

export function Row({ title, value, icon, opensPage = false, onClick }: RowProps) {
  return (
    <li>
      <button type="button" className="row" onClick={onClick}>
        {icon !== undefined && <Icon name={icon} />}
        <span className="row-title">{title}</span>
        {value !== undefined && <span className="row-value">{value}</span>}
        {opensPage && <Icon name="onward" className="svg-icon onward-icon" />}
      </button>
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
  /** Stands at the end of the row. */
  readonly note?: string
}

interface OptionListProps<Value> {
  readonly title?: string
  readonly options: readonly Option<Value>[]
  /** The chosen one; a value that is none of the options marks nothing. */
  readonly value: Value
  readonly onChange: (value: Value) => void
}

export function OptionList<Value>({ title, options, value, onChange }: OptionListProps<Value>) {
  const name = useId()
  return (
    <Rows title={title}>
      {options.map((option, place) => (
        <li key={place}>
          <label className="row">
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
