import type { CallableMethods } from '../plugins/command-queue'
import type { PluginEditor } from '../plugins/init-attributes'
import { loadPluginPage } from '../plugins/plugin-page'
import type { PluginsManager } from '../plugins/plugins-manager'
import { registerCommands } from './command-table'

/** Plugins, which are the same in all editors. Descriptions, guids and messages come from the host: nobody has checked them. */
export interface PluginCommands {
  /** A record with options for each plugin, by its guid. */
  setPluginsOptions(options: unknown): void
  /** The guids of plugins that start with the document. */
  setAutostartPlugins(guids: unknown): void
  /** `path` is the folder of the server's plugins; an empty one leaves the usual. */
  zyl_pluginsRegister(path: string, descriptions: readonly unknown[]): void
  /** In the plugin's dialog, by its place in the list of all; -1 cancels. */
  zyl_pluginButtonClick(button: number): void
  /** The host's own page says something as a plugin. `address` is that of the page. */
  zyl_pluginConnectorMessage(message: unknown, address: string): void
}

type PluginMethod<Editor> = (editor: Editor, ...args: readonly unknown[]) => unknown
type PluginMethodTable<Editor> = Readonly<Record<string, PluginMethod<Editor>>>

/** What plugins can ask for by name. Arguments can be anything; what is answered has to fit into JSON. */
export interface PluginMethods<Editor> {
  readonly queries: PluginMethodTable<Editor>
  /** They need the right to change the whole document. */
  readonly edits: PluginMethodTable<Editor>
}

type LoadMethods<Editor> = () => Promise<PluginMethods<Editor>>

/** How long after the document plugins come, in milliseconds. */
const delayAfterDocument = 10

/**
 * Brings the code of plugins with the first one, once the document is open. What is asked for until then waits. Code that can't be
 * fetched is tried again when the next plugin comes, or the connection.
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

/** `loadMethods` brings what plugins can ask of this editor, with the first plugin. */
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
