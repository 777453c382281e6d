/*
 * Gives the engine its access to plugin iframes: it opens hidden ones, removes them, reports their
 * loads and messages to a listener, and posts messages to a frame or to the host. No list of
 * frames is kept. Whatever touches existing frames looks them up in the document by their shared
 * name, so frames drawn by the plugin dialog count as well as those from `openFrame`.
 */
import type { PluginMessage } from '../../../../../engine/common/plugins/plugin-message'
import type { PluginFrameListener, PluginPage } from '../../../../../engine/common/plugins/plugin-page'
import { parseMessage } from '../boot/window-messages'
import type { Gateway } from '../services/contracts'
import { isWebPage, pluginSandbox } from './plugin-sites'

/**
 * Visible and hidden plugin frames in the editor's page. A frame can only exchange messages while it shows a page of
 * the site with which it was opened.
 */
export class PluginFrames implements PluginPage {
  readonly address = location.href
  private readonly gateway: Gateway

  constructor(gateway: Gateway) {
    this.gateway = gateway
  }

  /**
   * Both handlers stay registered, so a second call would report each load and message twice.
   */
  listen(listener: PluginFrameListener): void {
    // The event doesn't bubble, but it passes the document in the capturing phase.
    const loaded = ({ target }: Event): void => {
      const frame = framesOfPlugins().find(plugin => plugin === target)
      if (frame) listener.frameLoaded(frame.id)
    }
    document.addEventListener('load', loaded, true)
    window.addEventListener('message', ({ source, origin, data }: MessageEvent<unknown>) => {
      const frame = source && framesOfPlugins().find(({ contentWindow }) => contentWindow === source)
      const message = frame && siteOf(frame) === origin ? parseMessage(data) : undefined
      if (frame && message) listener.frameSaid(frame.id, message)
    })
  }

  mayOpen(address: string): boolean {
    return isWebPage(address)
  }

  openFrame(frameId: string, address: string): void {
    const frame = document.createElement('iframe')
    Object.assign(frame, { id: frameId, name: 'pluginFrameEditor', hidden: true, src: address })
    // Must precede the append, which starts loading, because sandbox flags apply from the next
    // navigation on.
    frame.setAttribute('sandbox', pluginSandbox)
    document.body.append(frame)
  }

  removeFrame(frameId: string): void {
    findFrame(frameId)?.remove()
  }

  postToFrame(frameId: string, message: PluginMessage): void {
    const frame = findFrame(frameId)
    if (frame) frame.contentWindow?.postMessage(message.serialize(), siteOf(frame))
  }

  postToHost(message: PluginMessage): void {
    this.gateway.sendPluginMessage(message)
  }

  letPointerThrough(isThrough: boolean): void {
    for (const { style } of framesOfPlugins()) style.pointerEvents = isThrough ? 'none' : ''
  }
}

function framesOfPlugins(): readonly HTMLIFrameElement[] {
  return Array.from(document.querySelectorAll<HTMLIFrameElement>('iframe[name="pluginFrameEditor"]'))
}

function findFrame(frameId: string): HTMLIFrameElement | undefined {
  return framesOfPlugins().find(({ id }) => id === frameId)
}

/**
 * `src` reads as an absolute URL and keeps the opening address even if the frame navigates
 * elsewhere.
 */
function siteOf({ src }: HTMLIFrameElement): string {
  return new URL(src).origin
}
