/** Creates the frames that the embedding interface adds to the host page. */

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
    // A swipe beside the document would otherwise reload the page or leave it, without saving.
    for (const { style } of [document.documentElement, document.body]) style.overscrollBehavior = 'none'
  }
  return frame
}

/**
 * Loads the page and scripts of the editor into the cache in advance, with an invisible frame that replaces an element.
 */
export function warmUp(elementId: string): void {
  const frame = document.createElement('iframe')
  frame.width = '0'
  frame.height = '0'
  frame.frameBorder = '0'
  frame.src = `${applicationsPath()}${API_FOLDER}preload.html`
  document.getElementById(elementId)?.replaceWith(frame)
}
