import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { useServices } from '../../services/services-context'
import { type ColorValue, ThemeColor, type ThemeColorEntry } from '../../utils/theme-color'
import { ColorCell } from './color-cells'
import { customColors } from './custom-colors'
import './colors.css'

interface ColorPalettesProps {
  readonly current: ColorValue
  /** User's own colours. If none are given, the stored ones are shown. */
  readonly custom?: readonly string[]
  /**
   * Called with the chosen colour. A theme colour also has its position in the palette. "empty" is a free place for one
   * of the user's own colours.
   */
  readonly onChange: (color: string, effectId?: number, effectValue?: number) => void
  readonly options?: PaletteOptions
}

interface PaletteOptions {
  /** Number of places for the user's own colours. */
  readonly customcolors?: number
  /** Number of theme colours in a row. */
  readonly themecolors?: number
  /** Whether the first standard colour is replaced by "no colour". */
  readonly transparent?: boolean
  readonly cls?: string
}

/** Palettes with the colours of the theme, the standard colours, and those that the user has mixed. */
export const ColorPalettes = observer(function ColorPalettes(props: ColorPalettesProps) {
  const { translation, storage } = useServices()
  const { current, custom = [], onChange, options = {} } = props
  const { customcolors = 10, themecolors = 10, transparent = false, cls = '' } = options
  const text = (name: string) => translation.t(`Common.ThemeColorPalette.${name}`)
  const standard = ThemeColor.getStandartColors()
  const ownColors = custom.length > 0 ? custom : customColors(storage)
  const mark = markedCells(current, { standard, ownColors })

  return (
    <div className={`color-palettes ${cls}`}>
      <Group title={text('textThemeColors')} columns={themecolors}>
        {ThemeColor.getEffectColors().map(entry => (
          <ColorCell
            key={entry.effectId}
            color={entry.color}
            isCurrent={mark.isTheme(entry)}
            onChoose={() => onChange(entry.color, entry.effectId, entry.effectValue)}
          />
        ))}
      </Group>
      <Group title={text('textStandartColors')} columns={themecolors}>
        {standard.map((color, index) =>
          transparent && index === 0 ? (
            <ColorCell
              key="transparent"
              color="transparent"
              isCurrent={current === 'transparent'}
              onChoose={() => onChange('transparent')}
            />
          ) : (
            <ColorCell key={color} color={color} isCurrent={mark.isStandard(color)} onChoose={() => onChange(color)} />
          ),
        )}
      </Group>
      <Group title={text('textCustomColors')} columns={themecolors}>
        {Array.from({ length: customcolors }, (_, index) => {
          const color = ownColors[index]
          return (
            <ColorCell
              key={index}
              color={color}
              isCurrent={mark.isOwn(color, index)}
              onChoose={() => onChange(color ?? 'empty')}
            />
          )
        })}
      </Group>
    </div>
  )
})

function Group({ title, columns, children }: { title: string; columns: number; children: ReactNode }) {
  return (
    <>
      <div className="palette-title">{title}</div>
      <div
        className="palette-colors"
        role="group"
        aria-label={title}
        style={{ gridTemplateColumns: `repeat(${columns}, 1fr)` }}
      >
        {children}
      </div>
    </>
  )
}

interface OtherColors {
  readonly standard: readonly string[]
  readonly ownColors: readonly string[]
}

/** Returns functions that tell which cell is marked. A colour can be in all three groups, but is only marked in one. */
function markedCells(current: ColorValue, { standard, ownColors }: OtherColors) {
  const entry = typeof current === 'object' ? current : undefined
  const color = (entry?.color ?? (typeof current === 'string' ? current : ''))?.replace('#', '').toLowerCase()
  const isStandard = standard.includes(color)
  const isOwn = !isStandard && ownColors.includes(color)
  return {
    isTheme: (cell: ThemeColorEntry) =>
      !isStandard && !isOwn && cell.color === color && (!entry || entry.effectValue === cell.effectValue),
    isStandard: (cell: string) => isStandard && cell === color,
    isOwn: (cell: string | undefined, index: number) => isOwn && cell === color && ownColors.indexOf(color) === index,
  }
}
