import { AppInfo } from '../../../../../editor91/app-info'

/**
 * Returns the app information of the nearest page around the frame that has any. Without such a page, returns default
 * values: no native part, and fonts and texts in their usual folders.
 */
export function findAppInfo(frame: Window, documentType: string): AppInfo {
  for (let page = frame; page.parent !== page; page = page.parent) {
    const appInfo = readAppInfo(page.parent)
    if (appInfo) return appInfo
  }
  return new AppInfo(`?documentType=${documentType}`)
}

function readAppInfo(page: Window & { AppInfo?: AppInfo }): AppInfo | undefined {
  try {
    return page.AppInfo
  } catch {
    // The page has a different origin.
    return undefined
  }
}

/** Removes the question that the browser asks before the whole page is left or reloaded. */
export function clearUnloadGuard(frame: Window): void {
  try {
    if (frame.top) frame.top.onbeforeunload = null
  } catch {
    // The page has a different origin, so its question can't be removed.
  }
}
