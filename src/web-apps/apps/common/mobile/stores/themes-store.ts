import { makeAutoObservable } from 'mobx'

export type ThemeKey = 'dark' | 'light' | 'system'

export interface Theme {
  readonly id: string
  readonly type: ThemeKey
  /** Name that the user sees. */
  text: string
}

const theme = (type: ThemeKey): Theme => ({ id: `theme-${type}`, type, text: '' })

/**
 * Names of the colours with which the engine draws. The page's style sheet defines their values under the same names.
 */
export const canvasColorNames = [
  'canvas-background',
  'canvas-content-background',
  'canvas-page-border',
  'canvas-ruler-background',
  'canvas-ruler-border',
  'canvas-ruler-margins-background',
  'canvas-ruler-mark',
  'canvas-ruler-handle-border',
  'canvas-ruler-handle-border-disabled',
  'canvas-high-contrast',
  'canvas-high-contrast-disabled',
  'canvas-cell-border',
  'canvas-cell-title-border',
  'canvas-cell-title-border-hover',
  'canvas-cell-title-border-selected',
  'canvas-cell-title-hover',
  'canvas-cell-title-text',
  'canvas-cell-title-background',
  'canvas-cell-title-background-selected',
  'canvas-scroll-thumb',
  'canvas-scroll-thumb-hover',
  'canvas-scroll-thumb-pressed',
  'canvas-scroll-thumb-border',
  'canvas-scroll-thumb-border-hover',
  'canvas-scroll-thumb-border-pressed',
  'canvas-scroll-arrow',
  'canvas-scroll-arrow-hover',
  'canvas-scroll-arrow-pressed',
  'canvas-scroll-thumb-target',
  'canvas-scroll-thumb-target-hover',
  'canvas-scroll-thumb-target-pressed',
] as const

export class ThemesStore {
  readonly themes = { dark: theme('dark'), light: theme('light'), system: theme('system') }
  readonly nameColors = canvasColorNames
  /** Whether the user may choose a theme. */
  isConfigSelectTheme = true
  colorTheme: Theme | undefined = undefined
  /** Theme that the device prefers while the system's theme is selected, otherwise null. */
  systemColorTheme: Theme | null = null

  constructor() {
    makeAutoObservable(this, { nameColors: false })
  }

  setConfigSelectTheme(flag: boolean): void {
    this.isConfigSelectTheme = flag
  }

  setColorTheme(chosen: Theme): void {
    this.colorTheme = chosen
  }

  setSystemColorTheme(preferred: Theme): void {
    this.systemColorTheme = preferred
  }

  resetSystemColorTheme(): void {
    this.systemColorTheme = null
  }

  setTranslationsThemes(texts: Readonly<Record<string, string>>): void {
    for (const each of Object.values(this.themes)) each.text = texts[each.type] ?? each.text
  }
}
