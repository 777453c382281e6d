import type { PluginRun } from './plugin-run'

export interface EventOptions {
  /** Guids of the plugins that may receive the event. If this is missing, all plugins may. */
  readonly guids?: readonly string[]
  /** Whether no further plugin receives the event after the first one that is ready. */
  readonly stopsAtFirst?: boolean
  /** Whether no event is sent, and only the listening plugins are returned. */
  readonly onlyChecks?: boolean
}

/** Events that happen only once, before plugins start. They are also sent to plugins that listen later. */
const pastEvents: readonly string[] = ['onDocumentContentReady']

type Send = (run: PluginRun, type: 'onEvent', attributes: Readonly<Record<string, unknown>>) => void

/** Sends events to the plugins that listen to them. Plugins that aren't ready yet receive them later. */
export class EventListeners {
  /** A plugin that receives no events, because its own command is causing them. */
  excluded: PluginRun | undefined
  /**
   * A plugin whose command has changed the document. It isn't notified that the caret has moved, which happens with the
   * next frame.
   */
  caretMover: PluginRun | undefined
  private readonly send: Send
  private readonly runs = new Map<string, readonly PluginRun[]>()

  constructor(send: Send) {
    this.send = send
  }

  has(name: string): boolean {
    return this.runs.has(name)
  }

  /** Adds a plugin with the events that its description names. */
  add(run: PluginRun): void {
    for (const name of run.variation.events) this.attach(run, name)
  }

  remove(run: PluginRun): void {
    for (const name of run.events) this.detach(run, name)
  }

  /** Adds a plugin to the listeners of an event. Returns false if it was listening already. */
  attach(run: PluginRun, name: string): boolean {
    if (run.events.has(name)) return false
    run.events.add(name)
    this.runs.set(name, [...(this.runs.get(name) ?? []), run])
    if (pastEvents.includes(name)) this.tell(run, name, undefined)
    return true
  }

  detach(run: PluginRun, name: string): void {
    if (!run.events.delete(name)) return
    const others = (this.runs.get(name) ?? []).filter(other => other !== run)
    if (others.length > 0) this.runs.set(name, others)
    else this.runs.delete(name)
  }

  /**
   * Sends an event to the listening plugins, except for those that `excluded`, `caretMover` or the options rule out.
   * Returns the guids of the plugins that get it.
   */
  call(name: string, data: unknown, { guids, stopsAtFirst, onlyChecks }: EventOptions = {}): readonly string[] {
    const found: string[] = []
    for (const run of this.runs.get(name) ?? []) {
      const isOwn = run === this.excluded || (name === 'onTargetPositionChanged' && run === this.caretMover)
      if (isOwn || guids?.includes(run.guid) === false) continue
      found.push(run.guid)
      if (!onlyChecks) this.tell(run, name, data)
      if (stopsAtFirst && run.isReady) break
    }
    return found
  }

  tell(run: PluginRun, eventName: string, eventData: unknown): void {
    if (run.isReady) this.send(run, 'onEvent', { eventName, eventData })
    else run.holdEvent(eventName, eventData)
  }
}
