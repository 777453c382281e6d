/** The theme that a page starts with, as far as it is known before its application. */

type ThemeType = 'light' | 'dark'

/** Where the shell's storage keeps what the user chose last. */
const STORED_THEME = 'mobile-ui-theme-client'

/** The host's wish, such as "default-dark". */
export function themeOfAddress(search: string): ThemeType | undefined {
  const theme = new URLSearchParams(search).get('uitheme') ?? ''
  return /dark|night/.test(theme) ? 'dark' : /light/.test(theme) ? 'light' : undefined
}

/** Undefined also when the user follows the device, or when the web view keeps nothing. */
export function themeOfStore(): ThemeType | undefined {
  try {
    return /"type":"(dark|light)"/.exec(localStorage.getItem(STORED_THEME) ?? '')?.[1] as ThemeType | undefined
  } catch {
    return undefined
  }
}
