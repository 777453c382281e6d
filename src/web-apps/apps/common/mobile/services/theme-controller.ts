/** The colours of the application: those of its screens, and those that the engine draws with. */

import type { ApplicationServices } from './application-services'
import { canvasColorNames, type Theme, type ThemeKey } from '../stores/themes-store'
import { member } from '../utils/read-member'

/** The canvas colours by name, with the theme's type and name. */
export type Skin = Readonly<Record<string, string>>

declare global {
  /** A theme that the starting page chooses. */
  var mobileUiTheme: { readonly type?: string } | undefined
  /** What a host hands to the page before it starts. */
  var native: { readonly editorConfig?: unknown } | undefined
}

const STORED_THEME = 'ui-theme-client'

export class ThemeController {
  private readonly services: Pick<ApplicationServices, 'notifications' | 'editorApi' | 'storage' | 'stores'>
  private readonly darkPreference = window.matchMedia('(prefers-color-scheme: dark)')
  private waitsForEditor = false

  constructor(services: Pick<ApplicationServices, 'notifications' | 'editorApi' | 'storage' | 'stores'>) {
    this.services = services
    this.darkPreference.addEventListener('change', () => {
      if (this.store.colorTheme === this.store.themes.system) this.choose('system')
    })
  }

  /** Takes the user's last choice, the page's, or the host's, in this order. */
  start(): void {
    globalThis.mobileUiTheme ??= this.storedTheme()
    const configured = member(globalThis.native, 'editorConfig', 'theme')
    const mayChoose = member(configured, 'select')
    this.store.setConfigSelectTheme(mayChoose === undefined || !['', '0', 'false'].includes(String(mayChoose)))
    this.choose(globalThis.mobileUiTheme?.type ?? member(configured, 'type'))
  }

  changeTheme(key: ThemeKey): void {
    const { id, type, text } = this.store.themes[key]
    this.services.storage.setJson(STORED_THEME, { id, type, text })
    this.choose(key)
  }

  /** Anything but "dark" and "light" follows the device. */
  private choose(type: unknown): void {
    const { themes } = this.store
    if (type === 'dark' || type === 'light') {
      this.store.setColorTheme(themes[type])
      this.store.resetSystemColorTheme()
    } else {
      this.store.setColorTheme(themes.system)
      this.store.setSystemColorTheme(this.darkPreference.matches ? themes.dark : themes.light)
    }
    this.paint(this.store.systemColorTheme ?? this.store.colorTheme ?? themes.light)
  }

  private paint(theme: Theme): void {
    document.body.classList.remove('theme-type-dark', 'theme-type-light')
    document.body.classList.add(`theme-type-${theme.type}`)
    // The screens kit has its own sign for dark screens.
    document.documentElement.classList.toggle('dark', theme.type === 'dark')
    const editor = this.services.editorApi.get()
    if (editor) editor.zyl_setSkin(skinOf(theme))
    else this.paintOnceCreated()
  }

  private paintOnceCreated(): void {
    if (this.waitsForEditor) return
    this.waitsForEditor = true
    const { notifications } = this.services
    const paint = () => {
      notifications.off('engineCreated', paint)
      this.waitsForEditor = false
      this.paint(this.store.systemColorTheme ?? this.store.colorTheme ?? this.store.themes.light)
    }
    notifications.on('engineCreated', paint)
  }

  private storedTheme(): { type: string } | undefined {
    const type = member(this.services.storage.getJson(STORED_THEME), 'type')
    return typeof type === 'string' ? { type } : undefined
  }

  private get store() {
    return this.services.stores.storeThemes
  }
}

/** The engine draws with the values of the page's style sheet. */
function skinOf({ type, id }: Theme): Skin {
  const style = getComputedStyle(document.body)
  const colors = canvasColorNames.map(name => [name, style.getPropertyValue(`--${name}`).trim()])
  return { ...Object.fromEntries(colors), type, name: id }
}
