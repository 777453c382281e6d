/** Handles messages from plugins. They are not validated yet, and unknown ones are ignored. */
import { isLength } from './plugin-descriptor'
import type { PluginRun } from './plugin-run'
import type { PluginsManager } from './plugins-manager'

export type PluginRequest = Readonly<Record<string, unknown>>

export function handlePluginRequest(plugins: PluginsManager, run: PluginRun, request: PluginRequest): void {
  const { type, name, width, height } = request
  if (type === 'ready') plugins.becomeReady(run)
  else if (type === 'close') plugins.close(run.guid)
  else if (type === 'attachEvent' && typeof name === 'string') plugins.attachEvent(run, name)
  else if (type === 'detachEvent' && typeof name === 'string') plugins.detachEvent(run, name)
  else if (type === 'resize' && isLength(width) && isLength(height)) plugins.resize(run, width, height)
  else queueRequest(plugins, run, request)
}

/** Adds a script or a method call to the queue, and sends its result to the plugin. */
export function queueRequest(plugins: PluginsManager, run: PluginRun, request: PluginRequest): void {
  const { type, code, withoutEdit, name, arguments: args } = request
  const answer = (kind: string, attribute: string) => (result: unknown) => {
    if (!run.isClosed) plugins.send(run, kind, { [attribute]: result })
  }
  if (type === 'command' && typeof code === 'string') {
    const work = { code, withoutEdit: withoutEdit === true }
    plugins.queue.add({ run, work, finish: answer('onCommandCallback', 'commandReturnData') })
  } else if (type === 'method' && typeof name === 'string') {
    const work = { method: name, args: Array.isArray(args) ? args : [] }
    plugins.queue.add({ run, work, finish: answer('onMethodReturn', 'methodReturnData') })
  }
}
