/** The frame elements that the embedding interface puts into the host page. */

import type { EditorConfig } from './editor-config'
import { API_FOLDER, applicationsPath } from './frame-address'

const PERMISSIONS = 'autoplay; camera; microphone; display-capture; clipboard-write;'

export function createIframe(config: EditorConfig, address: string): HTMLIFrameElement {
  const frame = document.createElement('iframe')
  frame.src = address
  frame.width = config.width ?? ''
  frame.height = config.height ?? ''
  frame.align = 'top'
  frame.frameBorder = '0'
  frame.name = 'frameEditor'
  if (typeof config.title === 'string') frame.title = config.title
  frame.allowFullscreen = true
  frame.setAttribute('onmousewheel', '')
  frame.allow = PERMISSIONS
  if (config.type === 'mobile') {
    frame.style.position = 'fixed'
    frame.style.overflow = 'hidden'
    document.body.style.overscrollBehaviorY = 'contain'
  }
  return frame
}

/** Fetches the editor's page and scripts into the cache while the user still looks at something else. */
export function warmUp(elementId: string): void {
  const frame = document.createElement('iframe')
  frame.width = '0'
  frame.height = '0'
  frame.frameBorder = '0'
  frame.src = `${applicationsPath()}${API_FOLDER}preload.html`
  document.getElementById(elementId)?.replaceWith(frame)
}
