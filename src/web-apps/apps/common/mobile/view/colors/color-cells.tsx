interface ColorCellProps {
  /** Six hex digits, "transparent", or undefined for a free place. */
  readonly color?: string
  readonly isCurrent?: boolean
  readonly onChoose: () => void
}

export function ColorCell({ color, isCurrent = false, onChoose }: ColorCellProps) {
  const kind = color === undefined ? 'empty-color' : color === 'transparent' ? 'transparent-color' : ''
  const background = color === undefined || color === 'transparent' ? undefined : `#${color}`
  return (
    <button
      type="button"
      className={`color-cell ${kind} ${isCurrent ? 'active' : ''}`}
      aria-label={color ?? ''}
      aria-pressed={isCurrent}
      style={{ background }}
      onClick={onChoose}
    />
  )
}
