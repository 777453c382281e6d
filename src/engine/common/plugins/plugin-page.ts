/** Functions of the page around the editor that plugins need. */
import { onResetEngine } from '../base/reset-engine'
import type { PluginMessage } from './plugin-message'

export interface PluginPage {
  /** Address of the editor's page. */
  readonly address: string
  /** Starts to notify `listener` about all plugin frames, including those that the page has opened itself. */
  listen(listener: PluginFrameListener): void
  /** Whether a frame may show the address. Only web pages are allowed. */
  mayOpen(address: string): boolean
  /** Opens an invisible frame. */
  openFrame(frameId: string, address: string): void
  /** Removes a frame that `openFrame` has opened. */
  removeFrame(frameId: string): void
  /**
   * Sends a message to a frame. It only arrives if the frame still shows a page of the site with which it was opened.
   */
  postToFrame(frameId: string, message: PluginMessage): void
  postToHost(message: PluginMessage): void
  /** Sets whether plugin frames ignore the pointer. They must not catch it during a drag in the editor. */
  letPointerThrough(isThrough: boolean): void
}

export interface PluginFrameListener {
  /** Called when a page has loaded in the frame. */
  frameLoaded(frameId: string): void
  /**
   * Called when the page in the frame has sent a message. Messages from sites other than the one with which the frame
   * was opened are ignored.
   */
  frameSaid(frameId: string, message: Readonly<Record<string, unknown>>): void
}

type LoadPage = () => Promise<PluginPage>

let load: LoadPage | undefined

/** Registers the function that loads the page's part for plugins. Without it, no plugin runs. */
export function registerPluginPage(loadPage: LoadPage): void {
  load = loadPage
}

export function loadPluginPage(): Promise<PluginPage> | undefined {
  return load?.()
}

onResetEngine(() => (load = undefined))
