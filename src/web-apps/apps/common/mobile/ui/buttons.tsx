/*
 * Renders native buttons in three forms: an icon alone, an icon above a caption, and text with an
 * optional icon. Each exported component turns its own properties into a look and children, then
 * hands the rest to one shared component, which sets the class, the disabled state and the name
 * for screen readers.
 */
import type { ReactNode } from 'react'
import { Icon } from '../icons/icon'

interface ButtonProps {
  readonly id?: string
  readonly isDisabled?: boolean
  readonly onClick: () => void
}

interface LabelledProps extends ButtonProps {
  readonly icon: string
  readonly label: string
}

/** Button with an icon. The label is for screen readers. */
export function IconButton({ icon, label, ...rest }: LabelledProps) {
  return (
    <Button look="icon-button" label={label} {...rest}>
      <Icon name={icon} />
    </Button>
  )
}

/** Button with an icon and a small label below it. */
export function CaptionedButton({ icon, label, ...rest }: LabelledProps) {
  // The label isn't passed on as `label` here, because the visible caption already names the
  // button.
  return (
    <Button look="icon-button captioned-button" {...rest}>
      <Icon name={icon} />
      <span className="caption">{label}</span>
    </Button>
  )
}

interface TextButtonProps extends ButtonProps {
  readonly text: string
  readonly icon?: string
  /** Whether the button is the main one of its screen. */
  readonly isMain?: boolean
}

export function TextButton({ text, icon, isMain = false, ...rest }: TextButtonProps) {
  return (
    <Button look={isMain ? 'main-button' : 'text-button'} {...rest}>
      {icon !== undefined && <Icon name={icon} />}
      {text}
    </Button>
  )
}

interface PlainButtonProps extends ButtonProps {
  readonly look: string
  readonly label?: string
  readonly children: ReactNode
}

/**
 * If `isDisabled` is set, the look "text-button" becomes the class "text-button disabled", and the
 * native attribute blocks clicks and focus.
 */
function Button({ look, label, isDisabled = false, children, ...rest }: PlainButtonProps) {
  return (
    <button
      type="button"
      className={isDisabled ? `${look} disabled` : look}
      aria-label={label}
      disabled={isDisabled}
      {...rest}
    >
      {children}
    </button>
  )
}
