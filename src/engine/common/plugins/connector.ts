import { isRecord } from '../base/read-member'
import { takeCommand } from './plugin-requests'
import type { PluginsManager } from './plugins-manager'

/** What the host's own page says as a plugin, or for one without a page. Nobody has checked the message. */
export function takeConnectorMessage(plugins: PluginsManager, message: unknown, baseUrl: string): void {
  if (!isRecord(message)) return
  const { type, guid, name } = message
  if (typeof guid !== 'string') return
  if (type === 'register') {
    plugins.unregister(guid)
    const variation = { isViewer: true, EditorsSupport: ['word', 'cell', 'slide'], type: 'system', buttons: [] }
    const description = { name: 'connector', guid, baseUrl, isConnector: true, variations: [variation] }
    plugins.updatePlugins([description], { isSilent: true })
    return
  }
  if (type === 'unregister') return plugins.unregister(guid)
  const run = plugins.getRun(guid)
  // Plugins with a frame speak for themselves.
  if (!run || run.frameId !== undefined) return
  if (type === 'attachEvent' && typeof name === 'string') plugins.attachEvent(run, name)
  else if (type === 'detachEvent' && typeof name === 'string') plugins.detachEvent(run, name)
  else takeCommand(plugins, run, message)
}
