/** Colours of the application's screens, and those with which the engine draws. */

import { themeOfAddress } from '../boot/start-theme'
import type { ApplicationServices } from './application-services'
import { canvasColorNames, type Theme, type ThemeKey } from '../stores/themes-store'
import { member } from '../utils/read-member'

/** Canvas colours by name, together with the theme's type and name. */
type Skin = Readonly<Record<string, string>>

declare global {
  /** Theme that the starting page or the user has chosen. */
  var mobileUiTheme: { readonly type?: string } | undefined
  /** Data that a host gives to the page before the page starts. */
  var native: { readonly editorConfig?: unknown } | undefined
}

const STORED_THEME = 'ui-theme-client'
/** Values of the setting `select` that forbid the user to choose a theme. */
const forbids: readonly unknown[] = [0, false, '0', '']

export class ThemeController {
  private readonly services: Pick<ApplicationServices, 'notifications' | 'editorApi' | 'storage' | 'stores'>
  private readonly darkPreference = window.matchMedia('(prefers-color-scheme: dark)')

  constructor(services: Pick<ApplicationServices, 'notifications' | 'editorApi' | 'storage' | 'stores'>) {
    this.services = services
    this.darkPreference.addEventListener('change', () => {
      if (this.store.colorTheme === this.store.themes.system) this.choose('system')
    })
    services.notifications.on('engineCreated', () => this.paint())
  }

  /**
   * Applies the page's theme. If there is none, applies the user's last choice if the user may choose, or else the
   * theme from the host's configuration or the page's address.
   */
  start(): void {
    const configured = member(globalThis.native, 'editorConfig', 'theme')
    const select = member(configured, 'select')
    this.store.setConfigSelectTheme(select === undefined || !forbids.includes(select))
    if (this.store.isConfigSelectTheme) globalThis.mobileUiTheme ??= this.storedTheme()
    this.choose(globalThis.mobileUiTheme?.type ?? member(configured, 'type') ?? themeOfAddress(location.search))
  }

  changeTheme(key: ThemeKey): void {
    const { id, type, text } = this.store.themes[key]
    this.services.storage.setJson(STORED_THEME, { id, type, text }, true)
    globalThis.mobileUiTheme = { type }
    this.choose(key)
  }

  /** Applies the dark or the light theme. With any other type, the theme follows the device. */
  private choose(type: unknown): void {
    const { themes } = this.store
    if (type === 'dark' || type === 'light') {
      this.store.setColorTheme(themes[type])
      this.store.resetSystemColorTheme()
    } else {
      this.store.setColorTheme(themes.system)
      this.store.setSystemColorTheme(this.darkPreference.matches ? themes.dark : themes.light)
    }
    this.paint()
  }

  private paint(): void {
    const { systemColorTheme, colorTheme, themes } = this.store
    const theme = systemColorTheme ?? colorTheme ?? themes.light
    document.body.classList.remove('theme-type-dark', 'theme-type-light')
    document.body.classList.add(`theme-type-${theme.type}`)
    // The UI kit has its own class for dark screens.
    document.documentElement.classList.toggle('dark', theme.type === 'dark')
    this.services.editorApi.get()?.zyl_setSkin(skinOf(theme))
  }

  private storedTheme(): { type: string } | undefined {
    const type = member(this.services.storage.getJson(STORED_THEME), 'type')
    return typeof type === 'string' && Object.hasOwn(this.store.themes, type) ? { type } : undefined
  }

  private get store() {
    return this.services.stores.storeThemes
  }
}

/** Returns the colours for the engine, which are defined in the page's style sheet. */
function skinOf({ type, id }: Theme): Skin {
  const style = getComputedStyle(document.body)
  const colors = canvasColorNames.map(name => [name, style.getPropertyValue(`--${name}`).trim()])
  return { ...Object.fromEntries(colors), type, name: id }
}
