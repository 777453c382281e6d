/** Determines the theme with which a page starts, before its application is loaded. */

type ThemeType = 'light' | 'dark'

/** Key under which the application stores the theme that the user chose last. */
const STORED_THEME = 'mobile-ui-theme-client'

/**
 * Returns the type of the theme that the host has requested in the page address with a name such as "default-dark".
 * Returns undefined if the address names none.
 */
export function themeOfAddress(search: string): ThemeType | undefined {
  const theme = new URLSearchParams(search).get('uitheme') ?? ''
  return /dark|night/.test(theme) ? 'dark' : /light/.test(theme) ? 'light' : undefined
}

/**
 * Returns the theme that the user has chosen. Returns undefined if the theme follows the device, or if the web view
 * stores nothing.
 */
export function themeOfStore(): ThemeType | undefined {
  try {
    return /"type":"(dark|light)"/.exec(localStorage.getItem(STORED_THEME) ?? '')?.[1] as ThemeType | undefined
  } catch {
    return undefined
  }
}
