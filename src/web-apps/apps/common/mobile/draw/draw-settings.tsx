/*
 * Shows the settings of the current pen in two panels, of which at most one is open. The parent
 * owns `opened`, and the panels ask for a change through `onOpen`. Values are read from the
 * controller and go straight back to it with each choice or slider move, so there is no draft to
 * confirm or cancel. The "+" button leads to the second panel, where a mixed colour is added to
 * the list and becomes the colour of the pen.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Panel, useClosePanel } from '../ui/panels'
import { Page, Pages } from '../ui/pages'
import { Rows, SliderRow } from '../ui/rows'
import { ColorCell } from '../view/colors/color-cells'
import { CustomColorPicker } from '../view/colors/custom-color-picker'
import { type DrawController, lineSizes } from './draw-controller'

interface DrawSettingsProps {
  readonly controller: DrawController
}

interface DrawPanelsProps extends DrawSettingsProps {
  /**
   * Undefined while both panels are closed.
   */
  readonly opened: DrawPanel | undefined
  readonly onOpen: (panel: DrawPanel | undefined) => void
}

export type DrawPanel = 'settings' | 'color'

/**
 * Settings of the current pen: colour, width and opacity. Custom colours are mixed on a second panel, which returns to
 * the first one when it closes.
 */
export function DrawPanels({ controller, opened, onOpen }: DrawPanelsProps) {
  // The target is the id of the toolbar button that opens the settings.
  const shared = { phoneKind: 'list', target: '#draw-settings' } as const
  // A panel also closes when the other one replaces it. `opened` has changed by then and must be kept.
  const leave = (panel: DrawPanel, next?: DrawPanel) => () => opened === panel && onOpen(next)
  return (
    <>
      <Panel
        {...shared}
        isOpen={opened === 'settings'}
        onClose={leave('settings')}
        phoneClass="draw-settings-sheet"
        tabletId="draw-settings-popover"
      >
        <Pages section="Draw">
          <DrawSettingsPage controller={controller} onMix={() => onOpen('color')} />
        </Pages>
      </Panel>
      <Panel
        {...shared}
        isOpen={opened === 'color'}
        onClose={leave('color', 'settings')}
        phoneClass="draw-color-sheet"
        tabletId="draw-color-popover"
      >
        <Pages section="Draw">
          <MixedColorPage controller={controller} />
        </Pages>
      </Panel>
    </>
  )
}

/**
 * The controller keeps colours with "#", while the colour cells get them without it. A colour that
 * has no "#" stays unchanged, so "FF0000" and "#FF0000" both give "FF0000".
 */
const hexOf = (color: string): string => color.replace('#', '')

interface DrawSettingsPageProps extends DrawSettingsProps {
  readonly onMix: () => void
}

const DrawSettingsPage = observer(function DrawSettingsPage({ controller, onMix }: DrawSettingsPageProps) {
  const { translation } = useServices()
  const { pen, colors } = controller
  const text = (name: string) => translation.t(`Draw.${name}`)
  // The eraser and scrolling have no pen, and then there is nothing to set. The hook above has to
  // run before this return, because React needs the same hooks in each rendering.
  if (!pen) return null
  return (
    <Page title={text('textSettings')}>
      <h2 className="palette-title">{text('textColor')}</h2>
      <div className="palette-colors draw-colors">
        {colors.map((color, index) => (
          <ColorCell
            key={index}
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
          onClick={onMix}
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
          color={pen.color}
          onMove={opacity => controller.changeSettings({ opacity })}
        />
      </Rows>
    </Page>
  )
})

function MixedColorPage({ controller }: DrawSettingsProps) {
  const { translation } = useServices()
  const close = useClosePanel()
  // Closing the panel leads back to the settings, where the new colour then appears at the end of
  // the list and as the current one. The "#" is removed and added again, so the controller gets
  // exactly one, whichever form the picker delivers.
  const add = (color: string) => {
    close()
    controller.addColor(`#${hexOf(color)}`)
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
