/** What every page with an editor does first: it makes global what the app and the editor frame call by name. */

import type { DocEditor } from '../web-apps/apps/api/documents/doc-editor'
import type { EditorEvents } from '../web-apps/apps/api/documents/frame-messages'
import { startAnalytics } from './analytics-loader'
import { AppInfo } from './app-info'
import { hostSettings } from './host-settings'
import { loadEditor } from './load-editor'
import { createNativeEntryPoints } from './native-entry-points'

/** Reads the page address. The editor opens with `openEditor` once the page has loaded. */
export function startHostPage(): AppInfo {
  const appInfo = new AppInfo(location.search)
  Object.assign(window, { AppInfo: appInfo, ...appInfo.bridge, ...createNativeEntryPoints(appInfo) })
  const keys = hostSettings.analyticsKeyParameters
  startAnalytics(appInfo.queryParams.get(appInfo.env === 'ios' ? keys.ios : keys.others))
  return appInfo
}

export function openEditor(appInfo: AppInfo, params = appInfo.queryParams, events?: EditorEvents): DocEditor {
  const docEditor = loadEditor(params, appInfo, events)
  Object.assign(window, { docEditor })
  return docEditor
}
