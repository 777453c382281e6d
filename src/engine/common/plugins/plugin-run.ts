import type { PluginDescriptor, PluginVariation } from './plugin-descriptor'
import { PluginMessage } from './plugin-message'

interface PluginEvent {
  readonly name: string
  readonly data: unknown
}

/** Largest number of events that wait for a plugin, and of its requests that wait for a result. */
export const mostWaiting = 1000

/** A running plugin. */
export class PluginRun {
  readonly plugin: PluginDescriptor
  readonly variationIndex: number
  readonly variation: PluginVariation
  /** Id of the plugin's frame, or undefined for plugins that communicate through the host. */
  readonly frameId: string | undefined
  /** Initial data that replaces the data its variation asks for. */
  readonly data: string | undefined
  /** A message with the plugin's guid and all attributes that it received at its start. */
  readonly message: PluginMessage
  /** Names of the events that the plugin listens to. */
  readonly events = new Set<string>()
  isInitSent = false
  /** Whether the plugin has replied to its initial message. */
  isReady = false
  isClosed = false
  /** Number of the plugin's scripts and method calls without a result so far. */
  waitingEntries = 0
  /** Number of the plugin's scripts that were interrupted because they ran too long. */
  interruptions = 0
  /** Closes the plugin if it hasn't closed itself in time after a request. */
  closeTimer: ReturnType<typeof setTimeout> | undefined = undefined
  private heldEvents: PluginEvent[] = []

  constructor(
    plugin: PluginDescriptor,
    { variation, variationIndex, frameId, data }: Pick<PluginRun, 'variation' | 'variationIndex' | 'frameId' | 'data'>,
  ) {
    this.plugin = plugin
    this.variation = variation
    this.variationIndex = variationIndex
    this.frameId = frameId
    this.data = data
    this.message = new PluginMessage({ guid: plugin.guid })
  }

  get guid(): string {
    return this.plugin.guid
  }

  /** Stores an event until the plugin is ready. If there are too many, the oldest one is dropped. */
  holdEvent(name: string, data: unknown): void {
    if (this.heldEvents.push({ name, data }) > mostWaiting) this.heldEvents.shift()
  }

  removeHeldEvents(): readonly PluginEvent[] {
    return this.heldEvents.splice(0)
  }
}
