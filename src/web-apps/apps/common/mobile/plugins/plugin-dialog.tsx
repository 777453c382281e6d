import { useEffect, useState } from 'react'
import { useServices } from '../services/services-context'
import { TextButton } from '../ui/buttons'
import { PluginsController, wantsPlugins } from './plugins-controller'
import './plugin-dialog.css'

interface PluginButton {
  readonly text: string
  readonly isViewer?: boolean
}

/** One way in which a plugin shows itself. */
interface PluginVariation {
  get_Visual(): boolean
  get_Url(): string
  /** It brings its own buttons. */
  get_CustomWindow(): boolean
  get_Buttons(): readonly PluginButton[]
  /** In layout pixels. */
  get_Size(): readonly [width: number, height: number]
}

/** A plugin as the engine hands it back. */
export interface RegisteredPlugin {
  get_BaseUrl(): string
  get_Variations(): readonly PluginVariation[]
}

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    zyl_onPluginShow: [plugin: RegisteredPlugin, variation: number, frameId: string, suffix?: string]
    zyl_onPluginClose: [plugin?: RegisteredPlugin]
    /** In layout pixels. */
    zyl_onPluginResize: [size: readonly [width: number, height: number]]
    /** The engine has found more of them. */
    zyl_onPluginsInit: [found: unknown]
  }
}

interface ShownPlugin {
  readonly frameId: string
  readonly address: string
  readonly height: number
  /** With their places in the list of all. */
  readonly buttons: readonly { readonly text: string; readonly place: number }[]
}

/** Undefined for what shows nothing, and for frames that are no web pages. */
export function describePlugin(
  plugin: RegisteredPlugin,
  index: number,
  { frameId, suffix = '', mayEdit }: { readonly frameId: string; readonly suffix?: string; readonly mayEdit: boolean },
): ShownPlugin | undefined {
  const variation = plugin.get_Variations()[index]
  if (!variation?.get_Visual()) return undefined
  const address = `${plugin.get_BaseUrl() || ''}${variation.get_Url()}${suffix}`
  if (!isWebPage(address)) return undefined
  const buttons = variation.get_CustomWindow()
    ? []
    : variation
        .get_Buttons()
        .map(({ text, isViewer }, place) => ({ text, place, isViewer }))
        .filter(({ isViewer }) => mayEdit || isViewer !== false)
        .map(({ text, place }) => ({ text, place }))
  return { frameId, address, height: variation.get_Size()[1], buttons }
}

function isWebPage(address: string): boolean {
  try {
    const { protocol } = new URL(address, document.baseURI)
    return protocol === 'https:' || protocol === 'http:'
  } catch {
    return false
  }
}

/** In layout pixels. */
const highest = { phone: 240, tablet: 500 }

/** Finds the plugins, and shows the one that runs. */
export function Plugins() {
  const services = useServices()
  const { notifications, editorApi, device, openPanels, stores } = services
  const [controller] = useState(() => new PluginsController(services))
  const [shown, setShown] = useState<ShownPlugin>()
  useEffect(() => controller.connect(), [controller])
  useEffect(() => {
    const isWanted = () => wantsPlugins(stores.storeAppOptions)
    const show = (plugin: RegisteredPlugin, index: number, frameId: string, suffix?: string) => {
      if (!isWanted()) return
      const { isEdit: mayEdit } = stores.storeAppOptions
      const next = describePlugin(plugin, index, { frameId, mayEdit, ...(suffix !== undefined && { suffix }) })
      if (!next) return
      notifications.trigger('contextMenu:close')
      setShown(next)
    }
    const close = (plugin?: RegisteredPlugin) => plugin && setShown(undefined)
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
  const isShown = shown !== undefined
  useEffect(() => (isShown ? openPanels.add(() => setShown(undefined)) : undefined), [isShown, openPanels])
  if (!shown) return null
  const { frameId, address, height, buttons } = shown
  return (
    <div className="plugin-shade">
      <div className="plugin-dialog" role="dialog">
        <iframe
          id={frameId}
          name="pluginFrameEditor"
          title={frameId}
          src={address}
          style={{ height: Math.min(height, device.isPhone ? highest.phone : highest.tablet) }}
        />
        {buttons.length > 0 && (
          <div className="plugin-buttons">
            {buttons.map(({ text, place }) => (
              <TextButton key={place} text={text} onClick={() => controller.pressButton(place)} />
            ))}
          </div>
        )}
      </div>
    </div>
  )
}
