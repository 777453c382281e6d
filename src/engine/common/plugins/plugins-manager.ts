import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { type CallableMethods, CommandQueue } from './command-queue'
import { handleConnectorMessage } from './connector'
import { forwardEditorEvents } from './editor-events'
import { EventListeners, type EventOptions } from './event-listeners'
import { canOnlyBeRead, fillInitAttributes, initDataOf, type PluginEditor } from './init-attributes'
import { pageLanguage } from './page-language'
import { PluginDescriptor } from './plugin-descriptor'
import { PluginMessage } from './plugin-message'
import type { PluginFrameListener, PluginPage } from './plugin-page'
import { PluginRegistry } from './plugin-registry'
import { type PluginRequest, handlePluginRequest } from './plugin-requests'
import { PluginRun } from './plugin-run'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Raised when a plugin needs its dialog, which has to contain a frame with the id `frameId`. */
    zyl_onPluginShow: [plugin: PluginDescriptor, variation: number, frameId: string, suffix?: string]
    zyl_onPluginClose: [plugin: PluginDescriptor, variation: number]
    /** Raised when a plugin has changed the size of its dialog. `size` is in layout pixels. */
    zyl_onPluginResize: [size: readonly [width: number, height: number]]
    /** Raised when the list of plugins has changed. `found` contains descriptions that the receiver has to register. */
    zyl_onPluginsInit: [found: unknown]
    /** Raised when the plugins manager has been created. */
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

/** Index of the cancel button of a dialog. */
const CANCEL = -1

/** Time that a plugin has to close itself, in milliseconds. */
const closingTime = 5000
/** Delay before a plugin with a delayed start is started, in milliseconds. */
const startDelay = 100

/**
 * Runs plugins: small programs of the host next to the editor. They run in their own frames or in the host's page, and
 * exchange messages with the engine.
 */
export class PluginsManager implements PluginFrameListener {
  readonly registry = new PluginRegistry()
  readonly queue: CommandQueue
  readonly editor: PluginEditor
  /** Folder of the server's plugins, relative to the editor's page. */
  pluginsPath = '../../../../plugins/'
  /** Options of the plugins, by guid. */
  options: ReadonlyMap<string, unknown> = new Map()
  /** Guids of the plugins that start with the document, if they allow that, in this order. */
  autostartPlugins: ReadonlySet<unknown> = new Set()
  private readonly listeners = new EventListeners((run, ...message) => this.send(run, ...message))
  private readonly page: PluginPage
  private readonly language: string
  private readonly running = new Map<string, PluginRun>()
  /** The plugin whose dialog is open. */
  private shown: PluginRun | undefined
  /** A plugin that starts when the open dialog is closed. */
  private pendingStart: PluginStart | undefined
  /** Guids of plugins that start by themselves as soon as no dialog is open. */
  private readonly waiting = new Set<string>()
  private frameCount = 0
  /** Contains the state of the document before the running command. Undefined if no command is running. */
  private before: { readonly state: object | undefined } | undefined

  constructor(editor: PluginEditor, { page, methods }: ManagerOptions) {
    this.editor = editor
    this.page = page
    this.language = pageLanguage(page.address)
    this.queue = new CommandQueue(editor, {
      methods,
      whileRunning: (run, step) => this.whileRunning(run, step),
      close: run => {
        if (!run.isClosed) this.close(run.guid)
      },
    })
    page.listen(this)
    forwardEditorEvents(this, page)
  }

  /**
   * Adds plugins and starts those that start by themselves. With `isDelayed`, they start a moment later. With `starts`,
   * their guids are added to that list instead, and the caller starts them.
   */
  register(
    path: string,
    plugins: readonly PluginDescriptor[],
    { isDelayed = false, starts }: { readonly isDelayed?: boolean; readonly starts?: string[] } = {},
  ): void {
    this.pluginsPath = path
    const start = (guid: string): void => {
      if (isDelayed) setTimeout(() => this.runByItself(guid), startDelay)
      else if (starts) starts.push(guid)
      else this.runByItself(guid)
    }
    const idle = plugins.filter(({ guid }) => !this.running.has(guid))
    for (const plugin of idle) {
      this.registry.add(plugin)
      if (plugin.isSystem) start(plugin.guid)
    }
    for (const autostartGuid of this.autostartPlugins) {
      const plugin = idle.find(
        ({ guid, canAutostart, isSystem }) => guid === autostartGuid && canAutostart && !isSystem,
      )
      if (plugin) start(plugin.guid)
    }
  }

  /** Adds plugins like `register`, from descriptions of the host. An empty `path` keeps the current one. */
  registerDescriptions(path: string, descriptions: readonly unknown[]): void {
    const plugins = descriptions.flatMap(description => PluginDescriptor.deserialize(description) ?? [])
    this.register(path || this.pluginsPath, plugins)
  }

  /**
   * Adds plugins that are new or have a newer version, and closes the older version. Returns false if there are none.
   */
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

  /** Returns the running plugin, or undefined if it isn't running. */
  getRun(guid: string): PluginRun | undefined {
    return this.running.get(guid)
  }

  /**
   * Starts a plugin. Does nothing if it is unknown or already running, if it doesn't support this document, or if its
   * page may not be opened. If it needs the dialog and another plugin has it, the other plugin is first asked to close.
   * With `canWait`, the start waits instead until the dialog is closed.
   */
  run(guid: string, variationIndex = 0, data?: string, { canWait = false } = {}): void {
    const { editor, page, shown } = this
    this.waiting.delete(guid)
    const plugin = this.registry.get(guid)
    const variation = plugin?.get_Variations()[variationIndex]
    if (!plugin || !variation?.supports(editor.kind) || this.running.has(guid)) return
    if (!variation.isViewer && canOnlyBeRead(editor)) return
    const isVisual = variation.get_Visual()
    const hasFrame = isVisual || variation.get_Url() !== ''
    const address = `${plugin.get_BaseUrl()}${variation.get_Url()}`
    if (hasFrame && !page.mayOpen(address)) return
    if (isVisual && shown && canWait) return void this.waiting.add(guid)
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

  /**
   * Starts a plugin that the user hasn't chosen. If the dialog of another plugin is open, it waits until that is
   * closed.
   */
  private runByItself(guid: string): void {
    this.run(guid, 0, undefined, { canWait: true })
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
    const { pendingStart, shown, waiting } = this
    if (shown) return
    this.pendingStart = undefined
    if (pendingStart) this.run(pendingStart.guid, pendingStart.variationIndex, pendingStart.data)
    for (const next of [...waiting]) this.runByItself(next)
  }

  /**
   * Called when a button of a plugin's dialog has been pressed. `button` is the index in the list of all buttons, or -1
   * for cancel. Without a guid, the plugin with the open dialog is meant, or else the first running plugin that isn't a
   * system plugin.
   */
  buttonClick(button: number, guid?: string, windowId?: string): void {
    const inFront = this.shown ?? [...this.running.values()].find(({ plugin }) => !plugin.isSystem)
    const run = guid === undefined ? inFront : this.running.get(guid)
    if (!run) return
    clearTimeout(run.closeTimer)
    const isCancelled = button === CANCEL && windowId === undefined
    if (isCancelled && !run.isInitSent) return this.close(run.guid)
    // If another plugin is waiting for the dialog, every button restarts the time limit for closing, so that the plugin
    // can't stay open.
    if (isCancelled || (this.pendingStart && run === this.shown))
      run.closeTimer = setTimeout(() => this.close(run.guid), closingTime)
    if (run.frameId === undefined) return this.send(run, 'onWindowButton', { windowID: windowId, button })
    this.send(run, 'button', { button: String(button), ...(windowId !== undefined && { buttonWindowId: windowId }) })
  }

  /**
   * Changes the size of the open dialog. Does nothing for invisible frames. `width` and `height` are in layout pixels.
   */
  resize(run: PluginRun, width: number, height: number): void {
    if (run === this.shown) this.editor.raise('zyl_onPluginResize', [width, height])
  }

  isHeard(eventName: string): boolean {
    return this.listeners.has(eventName)
  }

  /** Sends an event to all plugins that listen to it. */
  sendPluginEvent(name: string, data?: unknown): void {
    if (this.isHeard(name)) this.sendEvent(name, data)
  }

  /**
   * Sends an event to the plugins that listen to it, and returns the guids of those that get it. Plugins that aren't
   * ready yet receive it later.
   */
  sendEvent(name: string, data: unknown, options?: EventOptions): readonly string[] {
    return this.listeners.call(name, data, options)
  }

  /**
   * Whether a command is running that hasn't changed the document so far. Such a command restores the selection when it
   * ends.
   */
  get isReading(): boolean {
    return this.before !== undefined && this.before.state === this.editor.documentHistory.currentState
  }

  /** Runs a command of a plugin. The plugin isn't notified about events that its own command causes. */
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

  /** Sends a plugin its initial data after its page has loaded. */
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

  frameLoaded(frameId: string): void {
    const run = this.runInFrame(frameId)
    if (!run) return
    // A reloaded page has lost its state, so the plugin has to become ready again.
    if (run.isInitSent) run.isReady = false
    this.sendInit(run.guid, run.data)
  }

  frameSaid(frameId: string, request: PluginRequest): void {
    const run = this.runInFrame(frameId)
    if (run) handlePluginRequest(this, run, request)
  }

  private runInFrame(frameId: string): PluginRun | undefined {
    return [...this.running.values()].find(run => run.frameId === frameId)
  }

  /** Called when the plugin has replied to its initial message. Sends it the events that were stored until then. */
  becomeReady(run: PluginRun): void {
    run.isReady = true
    for (const { name, data } of run.removeHeldEvents()) this.listeners.tell(run, name, data)
  }

  /** Handles a message of the host's own page, which acts as a plugin. `address` is that of the page. */
  onConnectorMessage(message: unknown, address: string): void {
    handleConnectorMessage(this, message, address)
  }

  /** Runs a script for developers, in the same way as the scripts of plugins. */
  runInternal(code: string): Promise<unknown> {
    return new Promise(finish => this.queue.add({ run: undefined, work: { code }, finish }))
  }
}

let manager: PluginsManager | undefined
onResetEngine(() => (manager = undefined))

/** Returns the plugins manager of this page, which is created by the first call. */
export function createPluginsManager(editor: PluginEditor, options: ManagerOptions): PluginsManager {
  if (manager) return manager
  manager = new PluginsManager(editor, options)
  editor.raise('zyl_onPluginsStarted', manager)
  // The desktop app has its own plugins, and registers them now.
  const update: unknown = Reflect.get(globalThis, 'UpdateSystemPlugins')
  if ('ZylDesktopEditor' in globalThis && typeof update === 'function') Reflect.apply(update, undefined, [])
  return manager
}
