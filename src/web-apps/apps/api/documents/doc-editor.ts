/** Embeds an editor frame in a host page and exchanges messages with it. */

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
    /** Defined if the host page is shown by the desktop application. */
    ZylDesktopEditor?: unknown
    ZylEmbed?: { initWorker(frame: HTMLIFrameElement): void }
  }
}

/**
 * Time to wait for messages from a frame of another origin, in ms. After that, the frame counts as failed. The page
 * can't examine such a frame in another way.
 */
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

  /** Replaces the placeholder with the editor frame. If the configuration is invalid, the placeholder stays. */
  constructor(placeholderId: string, config?: EditorConfig | null) {
    super((command, data, transfer) => this.#command(command, data, transfer))
    this.#placeholderId = placeholderId
    this.#config = config ?? {}
    const placeholder = document.getElementById(placeholderId)
    try {
      completeConfig(this.#config, placeholderId)
      if (placeholder && checkConfig(this.#config)) this.#openFrame(placeholder)
    } catch (error) {
      // The host may use this object in its event handlers, so it must receive the object first.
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

  /**
   * Checks whether the frame contains an editor. If the page or the server doesn't exist, the frame shows an error page
   * instead.
   */
  #checkLoadedPage(frame: HTMLIFrameElement): void {
    const fail = () => {
      if (this.#frame === frame && !this.#isReady) this.#fail(Report.Resource, `Resource Error: IFRAME,${frame.src}`)
    }
    try {
      // The first script of every editor page sets this variable. It also detects errors in the other scripts.
      if (frame.contentWindow && !('frameEditorId' in frame.contentWindow)) fail()
    } catch {
      setTimeout(fail, FRAME_TIMEOUT)
    }
  }

  /** Replaces the editor with a message for the user, and reports the reason to the host. */
  #fail(kind: number, errorDescription: string): void {
    this.destroyEditor()
    const placeholder = document.getElementById(this.#placeholderId)
    if (placeholder) showFailureNotice(placeholder)
    this.#handleEvent('onError', { errorCode: EDITOR_ERROR + kind, errorDescription })
  }

  /** Removes the frame from the page, and puts back a placeholder in which another editor can be created. */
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

  /** Tells the frame that the mouse button was released outside of it, because a drag may have begun inside. */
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
    // Handlers can be inherited from a class, but the members that every object has aren't handlers.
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

/** Completes the configuration with default values, and with information about the host page. */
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

/** Stores the type of editor that the user has chosen for this device. It is used from the next start on. */
function switchEditorType(data: unknown): void {
  if (typeof data !== 'object' || data === null) return
  if ('type' in data && typeof data.type === 'string') storeEditorType(data.type)
  if ('restart' in data && data.restart === true) location.reload()
}

/**
 * Returns the origin of an address in the form needed for sending messages. For pages opened from disk it is "file://".
 */
function originOf(address: string): string {
  const { protocol, host } = new URL(address, location.href)
  return `${protocol}//${host}`
}

/** Sends a message to the page around the host page. Does nothing if there is none, or if its origin is unknown. */
function postToParent(message: object): void {
  const origin = location.ancestorOrigins?.[0] ?? (document.referrer && originOf(document.referrer))
  if (window.parent !== window && origin && origin !== 'null') {
    window.parent.postMessage(JSON.stringify(message), origin)
  }
}
