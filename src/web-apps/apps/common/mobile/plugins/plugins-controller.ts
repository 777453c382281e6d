import { reaction } from 'mobx'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { PluginCommands } from '../../../../../engine/common/editor/plugin-commands'
import { registerPluginPage } from '../../../../../engine/common/plugins/plugin-page'
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'
import type { AppOptionsStore } from '../stores/app-options-store'
import { loadConfig } from '../utils/load-config'
import { isRecord, member } from '../utils/read-member'
import { loadDescriptions, localise, type PluginDescription, readDescription } from './plugin-sources'

const SERVER_LIST = '../../../../plugins.json'

/** Whether the host wants plugins. A host without customisation gets none. */
export function wantsPlugins({ config }: Pick<AppOptionsStore, 'config'>): boolean {
  const customization = member(config, 'customization')
  return isRecord(customization) && customization['plugins'] !== false
}

type PluginServices = Pick<ApplicationServices, 'gateway' | 'editorApi' | 'stores'>

/** Finds the plugins of the host and of the server, and registers them with an engine that can run plugins. */
export class PluginsController {
  private readonly services: PluginServices
  /** Plugin settings in the host's configuration. */
  private configured: unknown

  constructor(services: PluginServices) {
    this.services = services
    const { gateway, stores } = services
    gateway.on('init', data => (this.configured = member(data, 'config', 'plugins')))
    gateway.on('onExternalPluginMessage', message => {
      if (wantsPlugins(stores.storeAppOptions)) this.editor?.zyl_pluginConnectorMessage(message, parentOrigin)
    })
    registerPluginPage(async () => new (await import('./plugin-frames')).PluginFrames(gateway))
  }

  /** Starts loading the plugins whenever the host's customisation changes. Returns a function that stops this. */
  connect(): () => void {
    return reaction(
      () => this.services.stores.storeAppOptions.customization,
      () => void this.load(),
    )
  }

  /** Loads the plugins and resolves when all of them are registered. */
  async load(): Promise<void> {
    const { editor, configured } = this
    if (!editor || !wantsPlugins(this.services.stores.storeAppOptions)) return
    const options = member(configured, 'options')
    if (options !== undefined) editor.setPluginsOptions(options)
    editor.setAutostartPlugins(member(configured, 'autostart'))
    const [ofHost, ofServer] = await Promise.all([
      loadDescriptions(member(configured, 'pluginsData')),
      new Promise<unknown>(resolve => void loadConfig(SERVER_LIST, resolve)).then(list =>
        loadDescriptions(member(list, 'pluginsData')),
      ),
    ])
    this.register([...ofHost, ...ofServer])
  }

  /** Registers plugins that the engine has found. `found` is a list of descriptions, or an object that contains one. */
  registerFound(found: unknown): void {
    const list = isRecord(found) ? found['pluginsData'] : found
    if (Array.isArray(list)) this.register(list.flatMap(description => readDescription(description) ?? []))
  }

  pressButton(button: number): void {
    this.editor?.zyl_pluginButtonClick(button)
  }

  private get editor(): (EditorBase & PluginCommands) | undefined {
    const editor = this.services.editorApi.get()
    return hasCommands<PluginCommands>(editor, 'setPluginsOptions', 'zyl_pluginsRegister') ? editor : undefined
  }

  private register(descriptions: readonly PluginDescription[]): void {
    const { lang: language, isEdit: mayEdit } = this.services.stores.storeAppOptions
    const shown = descriptions.map(description => localise(description, { language, mayEdit }))
    this.editor?.zyl_pluginsRegister('', shown)
  }
}
