import { isRecord } from '../base/read-member'
import { queueRequest } from './plugin-requests'
import type { PluginsManager } from './plugins-manager'

/**
 * Handles a message of the host's own page, which can be a plugin itself or speak for a plugin without a frame. The
 * message is not validated yet.
 */
export function handleConnectorMessage(plugins: PluginsManager, message: unknown, baseUrl: string): void {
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
  // Plugins with a frame send their own messages.
  if (!run || run.frameId !== undefined) return
  if (type === 'attachEvent' && typeof name === 'string') plugins.attachEvent(run, name)
  else if (type === 'detachEvent' && typeof name === 'string') plugins.detachEvent(run, name)
  else queueRequest(plugins, run, message)
}
