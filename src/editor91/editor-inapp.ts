/*
 * Prepares the host page at once, and opens the editor when the window has loaded.
 */
import { openEditor, startHostPage } from './host-page'

const appInfo = startHostPage()
window.addEventListener('load', () => openEditor(appInfo))
