import { observer } from 'mobx-react-lite'
import type { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows } from '../../ui/rows'
import { type ColorValue, ThemeColor } from '../../utils/theme-color'
import { ColorPalettes } from './color-palettes'
import { CustomColorPicker } from './custom-color-picker'

interface ColorChoicesProps {
  /** Called while the page is rendered, so that the page follows the selection. */
  readonly getColor: () => ColorValue
  /** Called with the chosen colour, or with undefined for no colour. */
  readonly onChange: (color: zyl_CColor | undefined) => void
  readonly hasNone?: boolean
}

/** Page on which the user chooses a colour of the theme, a standard colour, or a mixed one. */
export const ColorPage = observer(function ColorPage({ title, ...choices }: ColorChoicesProps & { title: string }) {
  return (
    <Page title={title}>
      <ColorChoices {...choices} />
    </Page>
  )
})

/** Colours to choose from, for pages that also have other settings. */
export const ColorChoices = observer(function ColorChoices({ getColor, onChange, hasNone = false }: ColorChoicesProps) {
  const { translation } = useServices()
  const pages = usePages()
  const current = getColor()
  const mix = () => pages.open(<MixedColorPage current={current} onChange={onChange} />)
  const choose = (color: string, effectId?: number, effectValue = effectId) => {
    if (color === 'empty') return mix()
    if (color === 'transparent') return onChange(undefined)
    const isOfTheme = effectId !== undefined && effectValue !== undefined
    onChange(ThemeColor.getRgbColor(isOfTheme ? { color, effectId, effectValue } : color))
  }
  return (
    <>
      <ColorPalettes current={current} onChange={choose} options={{ transparent: hasNone }} />
      <Rows>
        <Row title={translation.t('Common.ThemeColorPalette.textCustomColor')} opensPage onClick={mix} />
      </Rows>
    </>
  )
})

function MixedColorPage({ current, onChange }: { readonly current: ColorValue } & Pick<ColorChoicesProps, 'onChange'>) {
  const { translation } = useServices()
  const { back } = usePages()
  const start = typeof current === 'object' ? current.color : current
  return (
    <Page title={translation.t('Common.ThemeColorPalette.textCustomColor')}>
      <CustomColorPicker
        {...(start !== undefined && start !== 'transparent' && { currentColor: start })}
        onAddNewColor={(_colors, color) => {
          onChange(ThemeColor.getRgbColor(color))
          back()
        }}
      />
    </Page>
  )
}
