/**
 * Runs before the main script of the page. If that script can't be loaded, or the web view is too old for it, this one
 * informs the app and lets the user leave.
 */

import { startAnalytics } from '../../editor91/analytics-loader'
import { isWebViewTooOld } from '../../web-apps/apps/common/mobile/boot/failure-notice'
import { watchScriptErrors } from '../../web-apps/apps/common/mobile/boot/script-error-watch'
import { elementById, onTap } from './page-elements'
import { pageSettings } from './page-settings'
import { showFailure } from './page-state'
import { translatePage } from './page-texts'
import { PdfBridge, SCRIPT_ERROR } from './pdf-bridge'

declare global {
  interface Window {
    Mirvale_version: string
    mirvale_debug: boolean
    /** The app store from which the app was installed. */
    Mirvale_appChannel: string
    js_closeEditor?: () => void
  }
}

const parameters = new URLSearchParams(location.search)
const debug = parameters.get('debug') === '1'
const bridge = new PdfBridge({ debug })
window.Mirvale_version = '1.0.6'
window.mirvale_debug = debug
window.Mirvale_appChannel = bridge.readAppChannel()
console.log(`Mirvale_version=${window.Mirvale_version}`)
console.log(`Mirvale_appChannel=${window.Mirvale_appChannel}`)
if (!debug) watchScriptErrors(window, SCRIPT_ERROR, (code, text) => bridge.reportError(code, text))
const isIos = /iphone|macintosh|ipad/i.test(navigator.userAgent)
startAnalytics(isIos ? pageSettings.analyticsKeys.ios : pageSettings.analyticsKeys.others)

// The main script of the page has already run, unless it couldn't.
document.addEventListener('DOMContentLoaded', () => {
  if (window.js_closeEditor) return
  const leave = () => bridge.reportClosed()
  window.js_closeEditor = leave
  translatePage(parameters.get('lang') || navigator.language)
  showFailure(isWebViewTooOld() ? 'oldWebView' : 'unreadableFile')
  elementById('tryAgain', HTMLButtonElement).hidden = isWebViewTooOld()
  onTap('tryAgain', () => location.reload())
  onTap('editorExit', leave)
})
