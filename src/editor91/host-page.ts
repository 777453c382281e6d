/** Startup of every page with an editor. Defines the globals that the app and the editor frame use. */

import type { DocEditor } from '../web-apps/apps/api/documents/doc-editor'
import type { EditorEvents } from '../web-apps/apps/api/documents/frame-messages'
import { showFailureNotice } from '../web-apps/apps/common/mobile/boot/failure-notice'
import { EDITOR_ERROR } from '../web-apps/apps/common/mobile/boot/script-error-watch'
import { startAnalytics } from './analytics-loader'
import { AppInfo } from './app-info'
import { findEditorFrame } from './editor-frame'
import { hostSettings } from './host-settings'
import { loadEditor } from './load-editor'
import { createNativeEntryPoints } from './native-entry-points'
import { withoutSecrets } from './shareable-text'

/** Reads the page address and prepares the page. After the page has loaded, openEditor() opens the editor. */
export function startHostPage(): AppInfo {
  const appInfo = new AppInfo(location.search)
  Object.assign(window, { AppInfo: appInfo, ...appInfo.bridge, ...createNativeEntryPoints(appInfo) })
  const keys = hostSettings.analyticsKeyParameters
  startAnalytics(appInfo.queryParams.get(appInfo.env === 'ios' ? keys.ios : keys.others))
  return appInfo
}

/** Error message if the editor frame can access neither this page nor the files beside it. */
const NO_FILE_ACCESS = 'The web view does not let files read files, which pages opened from disk need'

/**
 * Opens the editor. If that fails, for example without the embedding script, the user and the app are informed, and
 * undefined is returned. They are also informed if the page later turns out to have no access to the editor frame.
 */
export function openEditor(
  appInfo: AppInfo,
  params = appInfo.queryParams,
  events?: EditorEvents,
): DocEditor | undefined {
  const fail = (reason: string) => {
    showFailureNotice(document.body)
    appInfo.bridge.MirvaleNativeInvoke('editorErr', EDITOR_ERROR, reason)
  }
  try {
    const docEditor = loadEditor(params, appInfo, events)
    Object.assign(window, { docEditor })
    findEditorFrame().element?.addEventListener('load', () => {
      const { element, document: frameDocument } = findEditorFrame()
      if (!element || frameDocument) return
      docEditor.destroyEditor()
      fail(NO_FILE_ACCESS)
    })
    return docEditor
  } catch (error) {
    fail(withoutSecrets(String(error)))
    return undefined
  }
}
