import { useCallback, useEffect, useRef, useState } from 'react'
import { useServices } from '../services/services-context'
import type { PluginDescriptor } from '../../../../../engine/common/plugins/plugin-descriptor'
import { TextButton } from '../ui/buttons'
import { takeFocus } from '../ui/panel-focus'
import { isWebPage, pluginSandbox } from './plugin-sites'
import { PluginsController, wantsPlugins } from './plugins-controller'
import './plugin-dialog.css'

interface ShownPlugin {
  readonly name: string
  readonly frameId: string
  readonly address: string
  readonly height: number
  /** Visible buttons. `index` is that in the plugin's list of all buttons. */
  readonly buttons: readonly { readonly text: string; readonly index: number }[]
  /**
   * Whether the user has closed the dialog. The plugin's frame is kept, because the plugin may have something to
   * finish.
   */
  readonly isHidden: boolean
}

/** Returns the dialog of a plugin, or undefined if the plugin shows nothing or its frame is not a web page. */
export function describePlugin(
  plugin: PluginDescriptor,
  index: number,
  { frameId, suffix = '', mayEdit }: { readonly frameId: string; readonly suffix?: string; readonly mayEdit: boolean },
): ShownPlugin | undefined {
  const variation = plugin.get_Variations()[index]
  if (!variation?.get_Visual()) return undefined
  const address = `${plugin.get_BaseUrl()}${variation.get_Url()}${suffix}`
  if (!isWebPage(address)) return undefined
  const buttons = variation.get_CustomWindow()
    ? []
    : variation
        .get_Buttons()
        .map(({ text, isViewer }, index) => ({ text, index, isViewer }))
        .filter(({ isViewer }) => mayEdit || isViewer)
        .map(({ text, index }) => ({ text, index }))
  return { name: plugin.name, frameId, address, height: variation.get_Size()[1], buttons, isHidden: false }
}

/**
 * Button number that a plugin receives for the phone's back key or a touch beside the dialog. Not every phone has that
 * key.
 */
const CANCEL = -1

/** Largest height of a plugin's frame, in layout pixels. */
const highest = { phone: 240, tablet: 500 }

/** Finds the plugins and shows the dialog of the running one. */
export function Plugins() {
  const services = useServices()
  const { notifications, editorApi, device, openPanels, mainPanels, extension, stores } = services
  const [controller] = useState(() => new PluginsController(services))
  const [shown, setShown] = useState<ShownPlugin>()
  useEffect(() => controller.connect(), [controller])
  useEffect(() => {
    const isWanted = () => wantsPlugins(stores.storeAppOptions)
    const show = (plugin: PluginDescriptor, index: number, frameId: string, suffix?: string) => {
      if (!isWanted()) return
      const { isEdit: mayEdit } = stores.storeAppOptions
      const next = describePlugin(plugin, index, { frameId, mayEdit, ...(suffix !== undefined && { suffix }) })
      if (!next) return
      notifications.trigger('contextMenu:close')
      setShown(next)
    }
    const close = () => setShown(undefined)
    const resize = ([, height]: readonly [number, number]) => setShown(plugin => plugin && { ...plugin, height })
    const init = (found: unknown) => isWanted() && controller.registerFound(found)
    const listen = () => {
      const editor = editorApi.get()
      editor?.zyl_registerCallback('zyl_onPluginShow', show)
      editor?.zyl_registerCallback('zyl_onPluginClose', close)
      editor?.zyl_registerCallback('zyl_onPluginResize', resize)
      editor?.zyl_registerCallback('zyl_onPluginsInit', init)
    }
    notifications.on('engineCreated', listen)
    if (editorApi.get()) listen()
    return () => {
      notifications.off('engineCreated', listen)
      const editor = editorApi.get()
      editor?.zyl_unregisterCallback('zyl_onPluginShow', show)
      editor?.zyl_unregisterCallback('zyl_onPluginClose', close)
      editor?.zyl_unregisterCallback('zyl_onPluginResize', resize)
      editor?.zyl_unregisterCallback('zyl_onPluginsInit', init)
    }
  }, [controller, notifications, editorApi, stores])
  const leave = useCallback(() => {
    setShown(plugin => plugin && { ...plugin, isHidden: true })
    controller.pressButton(CANCEL)
  }, [controller])
  const isSeen = shown?.isHidden === false
  const dialog = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!isSeen) return undefined
    const forget = openPanels.add(leave)
    // Prevents typing into the document below until the dialog closes.
    mainPanels.openOptions('plugin')
    const giveFocusBack = dialog.current && takeFocus(dialog.current, extension)
    return () => {
      mainPanels.closeOptions('plugin')
      giveFocusBack?.()
      forget()
    }
  }, [isSeen, openPanels, mainPanels, extension, leave])
  if (!shown) return null
  const { name, frameId, address, height, buttons, isHidden } = shown
  // Keys that are pressed in the plugin's frame can't be observed, so Tab can lead out of the dialog.
  const edge = <div tabIndex={0} onFocus={() => dialog.current?.focus()} />
  return (
    <div className="plugin-shade" hidden={isHidden} onClick={event => event.target === event.currentTarget && leave()}>
      {edge}
      <div ref={dialog} className="plugin-dialog" role="dialog" aria-modal aria-label={name} tabIndex={-1}>
        <iframe
          key={frameId}
          id={frameId}
          name="pluginFrameEditor"
          title={name}
          src={address}
          sandbox={pluginSandbox}
          style={{ height: Math.min(height, device.isPhone ? highest.phone : highest.tablet) }}
        />
        {buttons.length > 0 && (
          <div className="plugin-buttons">
            {buttons.map(({ text, index }) => (
              <TextButton key={index} text={text} onClick={() => controller.pressButton(index)} />
            ))}
          </div>
        )}
      </div>
      {edge}
    </div>
  )
}
