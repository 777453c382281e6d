import { AppInfo } from '../../../../../editor91/app-info'

/**
 * What the page around the frame knows of its app. A frame without such a page answers for itself: there is no native
 * part, and the fonts and texts lie in their usual folders.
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
    // A page of another origin.
    return undefined
  }
}

/** Lets the whole page be left or reloaded without a question. */
export function clearUnloadGuard(frame: Window): void {
  try {
    if (frame.top) frame.top.onbeforeunload = null
  } catch {
    // A page of another origin guards itself.
  }
}
