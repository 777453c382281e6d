import type { PluginRun } from './plugin-run'

export interface EventOptions {
  /** The only plugins that may hear of it. */
  readonly guids?: readonly string[]
  /** The first one that is ready keeps it from the others. */
  readonly stopsAtFirst?: boolean
  /** Nobody is told. */
  readonly onlyChecks?: boolean
}

/** What has happened by the time that plugins come, and does not happen again: they hear of it all the same. */
const pastEvents: readonly string[] = ['onDocumentContentReady']

type Send = (run: PluginRun, type: 'onEvent', attributes: Readonly<Record<string, unknown>>) => void

/** Which plugins hear which events. Who is not ready yet hears of them later. */
export class EventListeners {
  /** Hears nothing: what happens comes of its own command. */
  excluded: PluginRun | undefined
  /** Its command has changed the document. The caret follows with the next picture, which is no news to it either. */
  caretMover: PluginRun | undefined
  private readonly send: Send
  private readonly runs = new Map<string, readonly PluginRun[]>()

  constructor(send: Send) {
    this.send = send
  }

  has(name: string): boolean {
    return this.runs.has(name)
  }

  /** With the events that its description names. */
  add(run: PluginRun): void {
    for (const name of run.variation.events) this.attach(run, name)
  }

  remove(run: PluginRun): void {
    for (const name of run.events) this.detach(run, name)
  }

  /** False when it hears the event already. */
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

  /** Answers the guids of those that listen. */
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
