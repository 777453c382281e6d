/*
 * Draws a fixed set of sixteen swatches and, below them, a row that removes the highlight. Both
 * report a choice through the same callback and store nothing, so the marked colour changes only
 * when the parent passes another current value.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../services/services-context'
import { OptionList } from '../../ui/rows'
import type { ColorValue } from '../../utils/theme-color'
import { ColorCell } from './color-cells'
import './colors.css'

/**
 * The digits are compared as text and also serve as React keys, so each entry must be lower case
 * and occur once.
 */
const highlightColors = [
  'ffff00',
  '00ff00',
  '00ffff',
  'ff00ff',
  '0000ff',
  'ff0000',
  '00008b',
  '008b8b',
  '006400',
  '800080',
  '8b0000',
  '808000',
  'ffffff',
  'd3d3d3',
  'a9a9a9',
  '000000',
]

interface HighlightColorPaletteProps {
  readonly current: ColorValue
  /** Called with six hex digits, or with "transparent" for no highlight. */
  readonly onChange: (color: string) => void
}

/** Palette with the colours of a highlighter for text. */
export const HighlightColorPalette = observer(function HighlightColorPalette(props: HighlightColorPaletteProps) {
  const { translation, device } = useServices()
  const { current, onChange } = props
  // A colour that comes as an object is reduced to its digits. "ffff00" marks the first cell,
  // whereas "transparent" matches no cell.
  const color = typeof current === 'object' ? current.color : current
  const noFill = {
    value: 'transparent',
    displayValue: translation.t('Common.HighlightColorPalette.textNoFill'),
    icon: device.android ? undefined : 'no-fill',
  }
  return (
    <div className="color-palettes">
      <div className="palette-colors highlight-colors">
        {highlightColors.map(each => (
          <ColorCell key={each} color={each} isCurrent={each === color} onChoose={() => onChange(each)} />
        ))}
      </div>
      <OptionList options={[noFill]} value={color} onChange={() => onChange('transparent')} />
    </div>
  )
})
