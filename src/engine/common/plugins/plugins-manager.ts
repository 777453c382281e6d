import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { type CallableMethods, CommandQueue } from './command-queue'
import { takeConnectorMessage } from './connector'
import { forwardEditorEvents } from './editor-events'
import { EventListeners, type EventOptions } from './event-listeners'
import { canOnlyBeRead, fillInitAttributes, initDataOf, type PluginEditor } from './init-attributes'
import { pageLanguage } from './page-language'
import { PluginDescriptor } from './plugin-descriptor'
import { PluginMessage } from './plugin-message'
import type { PluginFrameListener, PluginPage } from './plugin-page'
import { PluginRegistry } from './plugin-registry'
import { type PluginRequest, takePluginRequest } from './plugin-requests'
import { PluginRun } from './plugin-run'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** A plugin wants its dialog, with a frame of this id. */
    zyl_onPluginShow: [plugin: PluginDescriptor, variation: number, frameId: string, suffix?: string]
    zyl_onPluginClose: [plugin: PluginDescriptor, variation: number]
    /** In layout pixels. */
    zyl_onPluginResize: [size: readonly [width: number, height: number]]
    /** There are others now. What is found here is to be registered too. */
    zyl_onPluginsInit: [found: unknown]
    /** The first plugins have come. */
    zyl_onPluginsStarted: [plugins: PluginsManager]
  }
}

interface ManagerOptions {
  readonly page: PluginPage
  readonly methods: CallableMethods
}

interface PluginStart {
  readonly guid: string
  readonly variationIndex: number
  readonly data: string | undefined
}

/** The index of a dialog's cancel button. */
const CANCEL = -1

/** How long a plugin has to close itself, and how long a delayed one waits for its start, in milliseconds. */
const closingTime = 5000
const startDelay = 100

/**
 * Runs small programs of the host beside the editor. They live in frames of their own, or in the host's page. Messages tell them
 * what happens, and bring what they ask for.
 */
export class PluginsManager implements PluginFrameListener {
  readonly registry = new PluginRegistry()
  readonly queue: CommandQueue
  readonly editor: PluginEditor
  /** The folder of the server's plugins, from the editor's page. */
  pluginsPath = '../../../../plugins/'
  /** For each plugin, by its guid. */
  options: ReadonlyMap<string, unknown> = new Map()
  /** The guids of those that start with the document, if they can, in this order. */
  autostartPlugins: ReadonlySet<unknown> = new Set()
  private readonly listeners = new EventListeners((run, ...message) => this.send(run, ...message))
  private readonly page: PluginPage
  private readonly language: string
  private readonly running = new Map<string, PluginRun>()
  /** Whose dialog is open. */
  private shown: PluginRun | undefined
  /** Waits for the dialog. */
  private pendingStart: PluginStart | undefined
  private frameCount = 0
  /** While a command runs: the state of the document before it. */
  private before: { readonly state: object | undefined } | undefined

  constructor(editor: PluginEditor, { page, methods }: ManagerOptions) {
    this.editor = editor
    this.page = page
    this.language = pageLanguage(page.address)
    this.queue = new CommandQueue(editor, { methods, whileRunning: (run, step) => this.whileRunning(run, step) })
    page.listen(this)
    forwardEditorEvents(this, page)
  }

  // Which plugins there are

  /** Those of the system start, at once or a moment later; with `starts`, whoever has given that starts them. */
  register(
    path: string,
    plugins: readonly PluginDescriptor[],
    { isDelayed = false, starts }: { readonly isDelayed?: boolean; readonly starts?: string[] } = {},
  ): void {
    this.pluginsPath = path
    const start = (guid: string): void => {
      if (isDelayed) setTimeout(() => this.run(guid), startDelay)
      else if (starts) starts.push(guid)
      else this.run(guid)
    }
    const idle = plugins.filter(({ guid }) => !this.running.has(guid))
    for (const plugin of idle) {
      this.registry.add(plugin)
      if (plugin.isSystem) start(plugin.guid)
    }
    for (const wanted of this.autostartPlugins) {
      const plugin = idle.find(({ guid, canAutostart, isSystem }) => guid === wanted && canAutostart && !isSystem)
      if (plugin) start(plugin.guid)
    }
  }

  /** The same for what a host says of them. An empty path leaves the one that there is. */
  registerDescriptions(path: string, descriptions: readonly unknown[]): void {
    const plugins = descriptions.flatMap(description => PluginDescriptor.deserialize(description) ?? [])
    this.register(path || this.pluginsPath, plugins)
  }

  /** Takes in what is new, or newer: then the older one is closed. False when there is nothing of that. */
  updatePlugins(
    descriptions: readonly unknown[],
    { isDelayed = false, isSilent = false }: { readonly isDelayed?: boolean; readonly isSilent?: boolean } = {},
  ): boolean {
    const plugins = descriptions
      .flatMap(description => PluginDescriptor.deserialize(description) ?? [])
      .filter(plugin => this.registry.isNew(plugin))
    if (plugins.length === 0) return false
    for (const { guid } of plugins) this.unregister(guid)
    this.register(this.pluginsPath, plugins, { isDelayed })
    if (!isSilent) this.editor.raise('zyl_onPluginsInit', [])
    return true
  }

  unregister(guid: string): void {
    this.registry.remove(guid)
    this.close(guid)
  }

  // Which of them run

  /** Undefined while the plugin does not run. */
  getRun(guid: string): PluginRun | undefined {
    return this.running.get(guid)
  }

  /** Does nothing when the plugin runs already, or is not for this document. Whoever has the dialog is asked to leave it first. */
  run(guid: string, variationIndex = 0, data?: string): void {
    const { editor, page, shown } = this
    const plugin = this.registry.get(guid)
    const variation = plugin?.get_Variations()[variationIndex]
    if (!plugin || !variation?.supports(editor.kind) || this.running.has(guid)) return
    if (!variation.isViewer && canOnlyBeRead(editor)) return
    const isVisual = variation.get_Visual()
    const hasFrame = isVisual || variation.get_Url() !== ''
    const address = `${plugin.get_BaseUrl()}${variation.get_Url()}`
    if (hasFrame && !page.mayOpen(address)) return
    if (isVisual && shown) {
      this.pendingStart = { guid, variationIndex, data }
      return this.buttonClick(CANCEL, shown.guid)
    }
    const frameId = hasFrame ? `plugin-${++this.frameCount}` : undefined
    const run = new PluginRun(plugin, { variationIndex, variation, frameId, data })
    this.running.set(guid, run)
    this.listeners.add(run)
    if (frameId === undefined) {
      run.isInitSent = true
      this.becomeReady(run)
    } else if (isVisual) {
      this.shown = run
      editor.raise('zyl_onPluginShow', plugin, variationIndex, frameId)
    } else page.openFrame(frameId, address)
  }

  close(guid: string): void {
    const { running, page, editor } = this
    const run = running.get(guid)
    if (!run) return
    clearTimeout(run.closeTimer)
    run.isClosed = true
    running.delete(guid)
    this.listeners.remove(run)
    if (this.shown === run) {
      this.shown = undefined
      editor.raise('zyl_onPluginClose', run.plugin, run.variationIndex)
    } else if (run.frameId !== undefined) page.removeFrame(run.frameId)
    editor.onPluginClosed?.(guid)
    const { pendingStart } = this
    if (!pendingStart || this.shown) return
    this.pendingStart = undefined
    this.run(pendingStart.guid, pendingStart.variationIndex, pendingStart.data)
  }

  /** A button of a dialog, by its place in the list of all. Without a guid it is the dialog that shows. */
  buttonClick(button: number, guid?: string, windowId?: string): void {
    const inFront = this.shown ?? [...this.running.values()].find(({ plugin }) => !plugin.isSystem)
    const run = guid === undefined ? inFront : this.running.get(guid)
    if (!run) return
    clearTimeout(run.closeTimer)
    const isCancelled = button === CANCEL && windowId === undefined
    if (isCancelled && !run.isInitSent) return this.close(run.guid)
    // With another plugin waiting for its dialog, no button gives it more than that time again.
    if (isCancelled || (this.pendingStart && run === this.shown))
      run.closeTimer = setTimeout(() => this.close(run.guid), closingTime)
    if (run.frameId === undefined) return this.send(run, 'onWindowButton', { windowID: windowId, button })
    this.send(run, 'button', { button: String(button), ...(windowId !== undefined && { buttonWindowId: windowId }) })
  }

  /** The frame of the dialog; others nobody sees. Lengths are in layout pixels. */
  resize(run: PluginRun, width: number, height: number): void {
    if (run === this.shown) this.editor.raise('zyl_onPluginResize', [width, height])
  }

  // What they hear

  isHeard(eventName: string): boolean {
    return this.listeners.has(eventName)
  }

  /** To all that listen. */
  sendPluginEvent(name: string, data?: unknown): void {
    if (this.isHeard(name)) this.sendEvent(name, data)
  }

  /** Answers the guids of those that listen. Who is not ready yet hears of it later. */
  sendEvent(name: string, data: unknown, options?: EventOptions): readonly string[] {
    return this.listeners.call(name, data, options)
  }

  /** A command runs that has changed nothing so far. What it did to the selection to read the text is over when it ends. */
  get isReading(): boolean {
    return this.before !== undefined && this.before.state === this.editor.documentHistory.currentState
  }

  /** What comes of its own command is no news to a plugin. */
  private async whileRunning<Result>(run: PluginRun | undefined, step: () => Promise<Result>): Promise<Result> {
    const { listeners } = this
    this.before = { state: this.editor.documentHistory.currentState }
    listeners.excluded = run
    try {
      return await step()
    } finally {
      if (!this.isReading) {
        listeners.caretMover = run
        platform.requestFrame(() => (listeners.caretMover = undefined))
      }
      listeners.excluded = undefined
      this.before = undefined
    }
  }

  attachEvent(run: PluginRun, name: string): void {
    const isNew = this.listeners.attach(run, name)
    if (isNew && run.plugin.isConnector) this.editor.onPluginEventAttached?.(run.guid, name)
  }

  detachEvent(run: PluginRun, name: string): void {
    this.listeners.detach(run, name)
  }

  sendThemeChanged(theme: unknown): void {
    for (const run of this.running.values()) {
      if (run.frameId === undefined) this.send(run, 'onTheme', { theme })
      else this.sendAttributes(run, run.frameId, { type: 'onThemeChanged', theme })
    }
  }

  /** The plugin's page is there, and learns what it works with. */
  sendInit(guid: string, data?: string): void {
    const run = this.running.get(guid)
    if (run?.frameId === undefined) return
    const initData = data ?? initDataOf(run.variation, this.editor)
    this.sendAttributes(run, run.frameId, { type: 'init', data: initData, options: this.options.get(guid) })
    run.isInitSent = true
  }

  private sendAttributes({ message }: PluginRun, frameId: string, attributes: Readonly<Record<string, unknown>>): void {
    for (const [name, value] of Object.entries(attributes)) message.setAttribute(name, value)
    fillInitAttributes(message, this.editor, this.language)
    this.page.postToFrame(frameId, message)
  }

  send({ guid, frameId }: PluginRun, type: string, attributes: Readonly<Record<string, unknown>>): void {
    const message = new PluginMessage({ guid, type, ...attributes })
    if (frameId === undefined) this.page.postToHost(message)
    else this.page.postToFrame(frameId, message)
  }

  // What they say

  frameLoaded(frameId: string): void {
    const run = this.runInFrame(frameId)
    if (!run) return
    // A page that was loaded anew knows nothing.
    if (run.isInitSent) run.isReady = false
    this.sendInit(run.guid, run.data)
  }

  frameSaid(frameId: string, request: PluginRequest): void {
    const run = this.runInFrame(frameId)
    if (run) takePluginRequest(this, run, request)
  }

  private runInFrame(frameId: string): PluginRun | undefined {
    return [...this.running.values()].find(run => run.frameId === frameId)
  }

  /** It has answered its beginning. */
  becomeReady(run: PluginRun): void {
    run.isReady = true
    for (const { name, data } of run.takeHeldEvents()) this.listeners.tell(run, name, data)
  }

  /** The host's own page is a plugin too. `address` is that of the page. */
  onConnectorMessage(message: unknown, address: string): void {
    takeConnectorMessage(this, message, address)
  }

  /** Runs a script as one of a plugin. For developers. */
  runInternal(code: string): Promise<unknown> {
    return new Promise(finish => this.queue.add({ run: undefined, work: { code }, finish }))
  }
}

let manager: PluginsManager | undefined
onResetEngine(() => (manager = undefined))

/** There is one for each page: later calls answer the same. */
export function createPluginsManager(editor: PluginEditor, options: ManagerOptions): PluginsManager {
  if (manager) return manager
  manager = new PluginsManager(editor, options)
  editor.raise('zyl_onPluginsStarted', manager)
  // The desktop application has plugins of its own, and brings them now.
  const update: unknown = Reflect.get(globalThis, 'UpdateSystemPlugins')
  if ('ZylDesktopEditor' in globalThis && typeof update === 'function') Reflect.apply(update, undefined, [])
  return manager
}
