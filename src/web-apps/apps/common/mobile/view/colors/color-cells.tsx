import { useServices } from '../../services/services-context'
import { nameOfColor } from './color-name'

interface ColorCellProps {
  /** Six hex digits, "transparent", or undefined for a free place. */
  readonly color?: string
  readonly isCurrent?: boolean
  readonly onChoose: () => void
}

export function ColorCell({ color, isCurrent = false, onChoose }: ColorCellProps) {
  const { t } = useServices().translation
  // Free places have no names, and the row below them does the same.
  if (color === undefined) {
    return <button type="button" className="color-cell empty-color" aria-hidden tabIndex={-1} onClick={onChoose} />
  }
  const isTransparent = color === 'transparent'
  const name = isTransparent
    ? t('Common.ThemeColorPalette.textTransparent')
    : nameOfColor(color, key => t(`Common.ColorNames.${key}`))
  return (
    <button
      type="button"
      className={`color-cell ${isTransparent ? 'transparent-color' : ''} ${isCurrent ? 'active' : ''}`}
      aria-label={name}
      aria-pressed={isCurrent}
      style={{ background: isTransparent ? undefined : `#${color}` }}
      onClick={onChoose}
    />
  )
}
