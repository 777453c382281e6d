/*
 * Connects the drawing controller to the screen. DrawMode creates the controller and keeps it
 * connected even while no toolbar is visible, because "draw:start" has to reach it then. The
 * notification changes isDrawMode in the store, which renders the toolbar, and the buttons call
 * the controller directly. Drawing ends through "draw:stop", also when editing is no longer
 * possible.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'
import { DrawController, type DrawTool } from './draw-controller'
import { type DrawPanel, DrawPanels } from './draw-settings'
import './draw.css'

/** Toolbar that is shown below the document while the user draws by hand. */
export const DrawMode = observer(function DrawMode() {
  const services = useServices()
  const { stores, notifications, openPanels } = services
  // The function form creates one controller, not a new one with each rendering.
  const [controller] = useState(() => new DrawController(services))
  useEffect(() => controller.connect(), [controller])
  const { storeAppOptions, storeToolbarSettings, users } = stores
  const { isDrawMode, canEditText } = storeAppOptions
  const { disabledControls, disabledEditControls } = storeToolbarSettings
  const mayDraw = canEditText && !disabledControls && !disabledEditControls && !users.isDisconnected
  // If drawing is on but not allowed, "draw:stop" resets the mode, and the next run ends at the
  // first test. Otherwise the result of openPanels.add serves as cleanup, which React calls when
  // the mode ends or a dependency changes.
  useEffect(() => {
    if (!isDrawMode) return undefined
    const stop = () => notifications.trigger('draw:stop')
    if (mayDraw) return openPanels.add(stop, { coversDocument: false })
    stop()
    return undefined
  }, [isDrawMode, mayDraw, notifications, openPanels])
  return isDrawMode && mayDraw && <DrawToolbar controller={controller} />
})

const idleColor = '#808080'

const DrawToolbar = observer(function DrawToolbar({ controller }: { readonly controller: DrawController }) {
  const { translation } = useServices()
  // Lives as long as the toolbar, so drawing starts with both panels closed.
  const [opened, setOpened] = useState<DrawPanel>()
  const { currentTool, pen, canErase } = controller
  const text = (name: string) => translation.t(`Draw.${name}`)
  const tool = (name: DrawTool, icon: string, label: string, isDisabled = false) => (
    <button
      type="button"
      aria-label={label}
      aria-pressed={currentTool === name}
      disabled={isDisabled}
      onClick={() => controller.selectTool(name)}
    >
      <Icon name={icon} />
    </button>
  )
  return (
    <div className="draw-toolbar" role="toolbar">
      {tool('pen', 'draw-pen', text('textPen'))}
      {tool('highlighter', 'draw-highlighter', text('textHighlighter'))}
      <button
        type="button"
        id="draw-settings"
        aria-label={text('textSettings')}
        disabled={!pen}
        onClick={() => setOpened('settings')}
      >
        <svg viewBox="0 0 16 16" width="24" height="24" aria-hidden="true">
          <circle cx="8" cy="8" r="8" fill={pen?.color ?? idleColor} />
        </svg>
      </button>
      <hr />
      {tool('eraser', 'clear-object', text('textEraser'), !canErase)}
      <button
        type="button"
        aria-label={text('textEraseAll')}
        disabled={!canErase}
        onClick={() => controller.eraseAll()}
      >
        <Icon name="clear-all" />
      </button>
      <hr />
      {tool('scroll', 'scroll', text('textScroll'))}
      <DrawPanels controller={controller} opened={opened} onOpen={setOpened} />
    </div>
  )
})
