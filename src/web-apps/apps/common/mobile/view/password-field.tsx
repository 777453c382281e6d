/*
 * Renders a list row with a password input whose text lives in local state, while each edit is
 * also passed to `onChange`. The input therefore shows what was typed even if the parent doesn't
 * render again.
 */
import { useState } from 'react'
import { useServices } from '../services/services-context'
import { TextButton } from '../ui/buttons'

interface PasswordFieldProps {
  readonly label: string
  readonly placeholder?: string
  readonly value: string
  readonly maxLength?: number
  readonly onChange: (text: string) => void
}

/** Field that hides the typed password. A button reveals it, except on iOS, which offers its own ways. */
export function PasswordField({ label, placeholder, value, maxLength, onChange }: PasswordFieldProps) {
  const { device, translation } = useServices()
  const [isHidden, setIsHidden] = useState(true)
  // `value` is only the initial text. A parent that passes another value later doesn't change a
  // mounted field; it would need a new `key` for that.
  const [text, setText] = useState(value)
  const change = (next: string) => {
    setText(next)
    onChange(next)
  }
  return (
    <li className="row-with-end">
      <label className="row">
        <span className="row-title">{label}</span>
        <input
          className="row-field"
          type={isHidden ? 'password' : 'text'}
          autoComplete="new-password"
          placeholder={placeholder}
          maxLength={maxLength}
          value={text}
          onChange={event => change(event.target.value)}
        />
      </label>
      {!device.ios && (
        <TextButton
          text={translation.t(isHidden ? 'Common.Password.textShow' : 'Common.Password.textHide')}
          onClick={() => setIsHidden(!isHidden)}
        />
      )}
    </li>
  )
}
