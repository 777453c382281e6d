/** The embedding object: puts an editor frame into a host page and talks to it. */

import { appVersion } from '../../common/mobile/services/app-version'
import { showFailureNotice } from '../../common/mobile/boot/failure-notice'
import { EDITOR_ERROR, Report } from '../../common/mobile/boot/script-error-watch'
import { checkConfig } from './config-check'
import { type EditorConfig, defaultConfig, fillDefaults, setCapabilityFlags, tidyConfig } from './editor-config'
import { EditorCommands, type PostCommand } from './editor-commands'
import { apiScriptAddress, getAppParameters, getAppPath, isFormAnswer, storeEditorType } from './frame-address'
import { createIframe, warmUp } from './frame-element'
import { type FrameMessage, MessageDispatcher } from './message-dispatcher'

declare global {
  interface Window {
    /** Present when the desktop application shows the host page. */
    ZylDesktopEditor?: unknown
    ZylEmbed?: { initWorker(frame: HTMLIFrameElement): void }
  }
}

/** A frame of another origin shows whether it lives only by what it says. */
const FRAME_TIMEOUT = 30_000

export class DocEditor extends EditorCommands {
  static readonly defaultConfig = defaultConfig
  static readonly warmUp = warmUp
  static readonly version = appVersion

  readonly #config: EditorConfig
  readonly #placeholderId: string
  #frame: HTMLIFrameElement | undefined
  #frameOrigin = ''
  #dispatcher: MessageDispatcher | undefined
  #isReady = false

  /** Replaces the placeholder by the frame; a configuration that fails its check leaves it in place. */
  constructor(placeholderId: string, config?: EditorConfig | null) {
    super((command, data, transfer) => this.#command(command, data, transfer))
    this.#placeholderId = placeholderId
    this.#config = config ?? {}
    const placeholder = document.getElementById(placeholderId)
    try {
      completeConfig(this.#config, placeholderId)
      if (placeholder && checkConfig(this.#config)) this.#openFrame(placeholder)
    } catch (error) {
      // The host may use the object in its handlers, so it gets that first.
      queueMicrotask(() => this.#fail(Report.Script, String(error)))
    }
  }

  #openFrame(placeholder: HTMLElement): void {
    const { document: documentSection, editorConfig } = this.#config
    const address = getAppPath(this.#config) + getAppParameters(this.#config)
    const frame = createIframe(this.#config, address)
    if (editorConfig?.customization?.integrationMode === 'embed') window.ZylEmbed?.initWorker(frame)
    if (documentSection) {
      documentSection.isForm = isFormAnswer(this.#config)
      if (documentSection.isForm === undefined) frame.addEventListener('load', () => this.#askWhetherForm())
    }
    frame.addEventListener('load', () => this.#checkLoadedPage(frame))
    this.#frame = frame
    this.#frameOrigin = originOf(address)
    placeholder.replaceWith(frame)
    this.#dispatcher = new MessageDispatcher(frame.contentWindow, this.#frameOrigin, (message, isFromFrame) =>
      this.#handleMessage(message, isFromFrame),
    )
  }

  /** Servers answer with a page of their own for one that they don't have, and browsers for a server that is gone. */
  #checkLoadedPage(frame: HTMLIFrameElement): void {
    const fail = () => {
      if (this.#frame === frame && !this.#isReady) this.#fail(Report.Resource, `Resource Error: IFRAME,${frame.src}`)
    }
    try {
      // The first script of every editor's page sets it, and watches over the others.
      if (frame.contentWindow && !('frameEditorId' in frame.contentWindow)) fail()
    } catch {
      setTimeout(fail, FRAME_TIMEOUT)
    }
  }

  /** The user reads that there is no editor, and the host hears why. */
  #fail(kind: number, errorDescription: string): void {
    this.destroyEditor()
    const placeholder = document.getElementById(this.#placeholderId)
    if (placeholder) showFailureNotice(placeholder)
    this.#handleEvent('onError', { errorCode: EDITOR_ERROR + kind, errorDescription })
  }

  /** Takes the frame out of the page and leaves a placeholder on which another editor can be created. */
  destroyEditor(): void {
    if (!this.#frame) return
    this.#dispatcher?.stop()
    this.detachMouseEvents()
    const placeholder = document.createElement('div')
    placeholder.id = this.#placeholderId
    this.#frame.replaceWith(placeholder)
    this.#frame = undefined
  }

  attachMouseEvents(): void {
    window.addEventListener('mouseup', this.#onMouseUp)
  }

  detachMouseEvents(): void {
    window.removeEventListener('mouseup', this.#onMouseUp)
  }

  /** A drag that began in the frame may end outside of it. */
  readonly #onMouseUp = (event: MouseEvent): void => {
    const edges = this.#frame?.getBoundingClientRect()
    if (!edges) return
    const position = { x: event.clientX - edges.left, y: event.clientY - edges.top }
    this.#command('processMouse', { type: event.type, ...position, event })
  }

  readonly #command: PostCommand = (command, data, transfer) => this.#post({ command, data }, transfer)

  #post(message: object, transfer?: ArrayBuffer): void {
    const frameWindow = this.#frame?.contentWindow
    if (transfer) frameWindow?.postMessage(message, this.#frameOrigin, [transfer])
    else frameWindow?.postMessage(JSON.stringify(message), this.#frameOrigin)
  }

  #askWhetherForm(): void {
    const { url, directUrl, token, key } = this.#config.document ?? {}
    this.#command('checkParams', { url, directUrl, token, key })
  }

  #handleMessage(message: FrameMessage, isFromFrame: boolean): void {
    if (message.type === 'onExternalPluginMessage') {
      this.#post(message)
    } else if (message.type === 'onExternalPluginMessageCallback') {
      postToParent(message)
    } else if (isFromFrame && message.frameEditorId === this.#placeholderId && typeof message.event === 'string') {
      this.#handleEvent(message.event, message.data)
    }
  }

  #handleEvent(event: string, data: unknown): void {
    const { events = {} } = this.#config
    // Handlers may be methods of a class; what every object has is none.
    const handler: unknown = event in Object.prototype ? undefined : Reflect.get(events, event)
    if (!handler && event === 'onRequestEditRights') {
      this.#command('applyEditRights', { allowed: false, message: "handler isn't defined" })
      return
    }
    if (!handler && event === 'onSwitchEditorType') {
      switchEditorType(data)
      return
    }
    if (event === 'onAppReady') {
      this.#isReady = true
      this.#sendDocument()
    }
    if (typeof handler === 'function') Reflect.apply(handler, events, [{ target: this, data }])
  }

  #sendDocument(): void {
    const { editorConfig, document: documentSection } = this.#config
    this.attachMouseEvents()
    if (editorConfig) this.#command('init', { config: editorConfig })
    if (documentSection) this.#command('openDocument', { doc: documentSection })
  }
}

/** Fills in what the host left out and what only the page around the frame can know. */
function completeConfig(config: EditorConfig, placeholderId: string): void {
  tidyConfig(config)
  fillDefaults(config, defaultConfig)
  config.frameEditorId = placeholderId
  config.parentOrigin = originOf(location.href)
  const section = (config.editorConfig ??= {})
  setCapabilityFlags(section, config.events)
  section.mergeFolderUrl ||= section.saveAsUrl

  if (new URLSearchParams(location.search).get('placement') === 'desktop') {
    console.warn('some errors occurred in the desktop app while document opening. please, contact with support team')
  }
  if (window.ZylDesktopEditor) {
    section.targetApp = 'desktop'
    section.customization = { ...section.customization, about: false, compactHeader: false }
  }
  const scriptAddress = apiScriptAddress()
  const shardKey = scriptAddress && new URL(scriptAddress).searchParams.get('shardkey')
  if (shardKey) section.shardkey = shardKey
}

/** The user chose another kind of editor for this device; it opens from the next start on. */
function switchEditorType(data: unknown): void {
  if (typeof data !== 'object' || data === null) return
  if ('type' in data && typeof data.type === 'string') storeEditorType(data.type)
  if ('restart' in data && data.restart === true) location.reload()
}

/** In the form in which messages are addressed; pages from disk have the origin "file://". */
function originOf(address: string): string {
  const { protocol, host } = new URL(address, location.href)
  return `${protocol}//${host}`
}

/** Does nothing when the host page stands alone, or in a page that no address reaches. */
function postToParent(message: object): void {
  const origin = location.ancestorOrigins?.[0] ?? (document.referrer && originOf(document.referrer))
  if (window.parent !== window && origin && origin !== 'null') {
    window.parent.postMessage(JSON.stringify(message), origin)
  }
}
