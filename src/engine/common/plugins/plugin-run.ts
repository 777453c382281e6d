import type { PluginDescriptor, PluginVariation } from './plugin-descriptor'
import { PluginMessage } from './plugin-message'

interface PluginEvent {
  readonly name: string
  readonly data: unknown
}

/** Of events that wait for a plugin, and of what it has asked for. */
export const mostWaiting = 1000

/** A plugin while it runs. */
export class PluginRun {
  readonly plugin: PluginDescriptor
  readonly variationIndex: number
  readonly variation: PluginVariation
  /** Undefined for plugins that talk through the host. */
  readonly frameId: string | undefined
  /** What it was started with, in the place of what its variation asks for. */
  readonly data: string | undefined
  /** Carries the guid, and all that the plugin was told at its beginning. */
  readonly message: PluginMessage
  /** Names of the events that it hears. */
  readonly events = new Set<string>()
  isInitSent = false
  /** It has answered its beginning. */
  isReady = false
  isClosed = false
  /** How many of its commands and methods have no result yet. */
  waitingEntries = 0
  /** It was asked to close itself, and has this long. */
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

  /** Keeps an event until the plugin is ready. Of very many the oldest go. */
  holdEvent(name: string, data: unknown): void {
    if (this.heldEvents.push({ name, data }) > mostWaiting) this.heldEvents.shift()
  }

  takeHeldEvents(): readonly PluginEvent[] {
    return this.heldEvents.splice(0)
  }
}
