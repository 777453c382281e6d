/** What plugins need of the page around the editor. */
import { onResetEngine } from '../base/reset-engine'
import type { PluginMessage } from './plugin-message'

export interface PluginPage {
  /** That of the editor's page. */
  readonly address: string
  /** From now on `listener` hears of the frames, whoever has opened them. */
  listen(listener: PluginFrameListener): void
  /** Frames show web pages only. */
  mayOpen(address: string): boolean
  /** Opens a frame that nobody sees. */
  openFrame(frameId: string, address: string): void
  /** Takes away a frame that was opened so. */
  removeFrame(frameId: string): void
  /** Reaches the frame only while it shows a page of the site that it was opened with. */
  postToFrame(frameId: string, message: PluginMessage): void
  postToHost(message: PluginMessage): void
  /** While a view drags, frames may not take the pointer from it. */
  letPointerThrough(isThrough: boolean): void
}

export interface PluginFrameListener {
  /** The frame has a new page. */
  frameLoaded(frameId: string): void
  /** Its page has said something, and is of the site that the frame was opened with. */
  frameSaid(frameId: string, message: Readonly<Record<string, unknown>>): void
}

type LoadPage = () => Promise<PluginPage>

let load: LoadPage | undefined

/** Without a page no plugin runs. */
export function registerPluginPage(loadPage: LoadPage): void {
  load = loadPage
}

export function loadPluginPage(): Promise<PluginPage> | undefined {
  return load?.()
}

onResetEngine(() => (load = undefined))
