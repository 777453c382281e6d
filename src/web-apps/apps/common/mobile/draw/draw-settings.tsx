import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Panel } from '../ui/panels'
import { Page, Pages, usePages } from '../ui/pages'
import { Rows, SliderRow } from '../ui/rows'
import { ColorCell } from '../view/colors/color-cells'
import { CustomColorPicker } from '../view/colors/custom-color-picker'
import { type DrawController, lineSizes } from './draw-controller'

interface DrawSettingsProps {
  readonly controller: DrawController
}

interface DrawSettingsPanelProps extends DrawSettingsProps {
  readonly isOpen: boolean
  readonly onClose: () => void
}

/** Colour, width and opacity of the pen in hand. */
export function DrawSettingsPanel({ controller, isOpen, onClose }: DrawSettingsPanelProps) {
  return (
    <Panel
      isOpen={isOpen}
      onClose={onClose}
      phoneKind="sheet"
      phoneClass="draw-settings-sheet"
      tabletId="draw-settings-popover"
      target="#draw-settings"
    >
      <Pages section="Draw">
        <DrawSettingsPage controller={controller} />
      </Pages>
    </Panel>
  )
}

const hexOf = (color: string): string => color.replace('#', '')

const DrawSettingsPage = observer(function DrawSettingsPage({ controller }: DrawSettingsProps) {
  const { translation } = useServices()
  const pages = usePages()
  const { pen, colors } = controller
  const text = (name: string) => translation.t(`Draw.${name}`)
  if (!pen) return null
  return (
    <Page title={text('textSettings')}>
      <h2 className="palette-title">{text('textColor')}</h2>
      <div className="palette-colors draw-colors">
        {colors.map((color, place) => (
          <ColorCell
            key={place}
            color={hexOf(color)}
            isCurrent={color === pen.color}
            onChoose={() => controller.changeSettings({ color })}
          />
        ))}
        <button
          type="button"
          className="color-cell add-color"
          aria-label={text('textCustomColor')}
          style={{ background: pen.color }}
          onClick={() => pages.open(<MixedColorPage controller={controller} />)}
        >
          +
        </button>
      </div>
      <Rows>
        <SliderRow
          title={text('textLineSize')}
          displayValue={String(pen.lineSize)}
          value={pen.lineSize}
          {...lineSizes}
          onMove={lineSize => controller.changeSettings({ lineSize })}
        />
        <SliderRow
          title={text('textOpacity')}
          displayValue={`${pen.opacity} %`}
          value={pen.opacity}
          max={100}
          step={1}
          onMove={opacity => controller.changeSettings({ opacity })}
        />
      </Rows>
    </Page>
  )
})

/** Leads back to the settings, with the new colour or without. */
function MixedColorPage({ controller }: DrawSettingsProps) {
  const { translation } = useServices()
  const { back } = usePages()
  const add = (color: string) => {
    controller.addColor(`#${hexOf(color)}`)
    back()
  }
  return (
    <Page title={translation.t('Draw.textCustomColor')}>
      <CustomColorPicker
        {...(controller.pen && { currentColor: controller.pen.color })}
        onAddNewColor={(_colors, color) => add(color)}
      />
    </Page>
  )
}
