import type { CallableMethods } from '../plugins/command-queue'
import type { PluginEditor } from '../plugins/init-attributes'
import { loadPluginPage } from '../plugins/plugin-page'
import type { PluginsManager } from '../plugins/plugins-manager'
import { registerCommands } from './command-table'

/**
 * Commands for plugins, which are the same in all editors. Descriptions, GUIDs and messages come unchecked from the
 * host.
 */
export interface PluginCommands {
  /** Sets the options of plugins. `options` is a record by GUID. */
  setPluginsOptions(options: unknown): void
  /** Sets the GUIDs of the plugins that start with the document. */
  setAutostartPlugins(guids: unknown): void
  /** Registers plugins. `path` is the folder of the server's plugins. An empty path keeps the current folder. */
  zyl_pluginsRegister(path: string, descriptions: readonly unknown[]): void
  /**
   * Called when the user has pressed a button of the open plugin dialog. `button` is its index among all buttons, or -1
   * for cancelling.
   */
  zyl_pluginButtonClick(button: number): void
  /** Handles a message that the host's page sends as if it were a plugin. `address` is the address of that page. */
  zyl_pluginConnectorMessage(message: unknown, address: string): void
}

type PluginMethod<Editor> = (editor: Editor, ...args: readonly unknown[]) => unknown
type PluginMethodTable<Editor> = Readonly<Record<string, PluginMethod<Editor>>>

/** Methods that plugins can call by name. Arguments can be anything; results must be convertible to JSON. */
export interface PluginMethods<Editor> {
  readonly queries: PluginMethodTable<Editor>
  /** Methods that need the right to change the whole document. */
  readonly edits: PluginMethodTable<Editor>
}

type LoadMethods<Editor> = () => Promise<PluginMethods<Editor>>

/** Time between the end of opening a document and the start of plugins, in milliseconds. */
const delayAfterDocument = 10

/**
 * Loads the plugin code for the first plugin, once the document is open. Requests made before that are queued. If
 * loading fails, it is tried again with the next plugin or when the connection is back.
 */
class PluginsStart<Editor extends PluginEditor> {
  private readonly editor: Editor
  private readonly loadMethods: LoadMethods<Editor>
  private readonly waiting: ((plugins: PluginsManager) => void)[] = []
  private plugins: PluginsManager | undefined
  private isStarted = false

  constructor(editor: Editor, loadMethods: LoadMethods<Editor>) {
    this.editor = editor
    this.loadMethods = loadMethods
  }

  whenThere(step: (plugins: PluginsManager) => void): void {
    if (this.plugins) step(this.plugins)
    else this.waiting.push(step)
  }

  begin(): void {
    if (this.isStarted) return
    this.isStarted = true
    this.load().catch((cause: unknown) => {
      this.isStarted = false
      if ('addEventListener' in globalThis) addEventListener('online', () => this.begin(), { once: true })
      this.editor.raise('zyl_onInternalFailure', cause)
    })
  }

  private async load(): Promise<void> {
    const { editor, waiting } = this
    await documentIsReady(editor)
    const [page, methods, { createPluginsManager }] = await Promise.all([
      loadPluginPage(),
      this.loadMethods(),
      import('../plugins/plugins-manager'),
    ])
    if (!page) return
    const callable: CallableMethods = { queries: bind(methods.queries, editor), edits: bind(methods.edits, editor) }
    const plugins = createPluginsManager(editor, { page, methods: callable })
    this.plugins = plugins
    for (const step of waiting.splice(0)) step(plugins)
  }
}

function documentIsReady(editor: PluginEditor): Promise<void> {
  if (editor.isDocumentOpen) return Promise.resolve()
  return new Promise(resolve => {
    const ready = (): void => {
      editor.zyl_unregisterCallback('zyl_onDocumentContentReady', ready)
      setTimeout(resolve, delayAfterDocument)
    }
    editor.zyl_registerCallback('zyl_onDocumentContentReady', ready)
  })
}

function bind<Editor>(methods: PluginMethodTable<Editor>, editor: Editor): CallableMethods['queries'] {
  return new Map(Object.entries(methods).map(([name, method]) => [name, (...args) => method(editor, ...args)]))
}

/**
 * Adds the plugin commands to an editor. `loadMethods` loads the methods that plugins can call in this editor, and is
 * called with the first plugin.
 */
export function registerPluginCommands<Editor extends PluginEditor>(
  editorClass: { readonly prototype: Editor },
  loadMethods: LoadMethods<Editor>,
): void {
  const starts = new WeakMap<Editor, PluginsStart<Editor>>()
  const startOf = (editor: Editor): PluginsStart<Editor> => {
    const start = starts.get(editor) ?? new PluginsStart(editor, loadMethods)
    starts.set(editor, start)
    return start
  }
  registerCommands(editorClass, 'none', {
    setPluginsOptions(editor: Editor, options: unknown): void {
      startOf(editor).whenThere(plugins => (plugins.options = new Map(Object.entries(Object(options)))))
    },

    setAutostartPlugins(editor: Editor, guids: unknown): void {
      startOf(editor).whenThere(plugins => (plugins.autostartPlugins = new Set(Array.isArray(guids) ? guids : [])))
    },

    zyl_pluginsRegister(editor: Editor, path: string, descriptions: readonly unknown[]): void {
      if (descriptions.length === 0) return
      const start = startOf(editor)
      start.whenThere(plugins => plugins.registerDescriptions(path, descriptions))
      start.begin()
    },

    zyl_pluginButtonClick(editor: Editor, button: number): void {
      startOf(editor).whenThere(plugins => plugins.buttonClick(button))
    },

    zyl_pluginConnectorMessage(editor: Editor, message: unknown, address: string): void {
      const start = startOf(editor)
      start.whenThere(plugins => plugins.onConnectorMessage(message, address))
      start.begin()
    },
  })
}
