import { onResetEngine } from '../base/reset-engine'

/** Default colours, used until the user interface sets a theme, and for colours that a theme leaves out. */
const lightColors = {
  'canvas-background': '#e7ebf0',
  'canvas-content-background': '#fff',
  'canvas-page-border': '#c4ccd6',
  'canvas-ruler-background': '#fff',
  'canvas-ruler-border': '#c4ccd6',
  'canvas-ruler-margins-background': '#dde3ea',
  'canvas-ruler-mark': '#5b6673',
  'canvas-ruler-handle-border': '#5b6673',
  'canvas-ruler-handle-border-disabled': '#b4bdc8',
  'canvas-high-contrast': '#000',
  'canvas-high-contrast-disabled': '#777',
  'canvas-cell-border': '#d5dae1',
  'canvas-cell-title-border': '#c9d0d9',
  'canvas-cell-title-border-hover': '#b4bdc8',
  'canvas-cell-title-border-selected': '#9aa6b4',
  'canvas-cell-title-hover': '#e3e8ee',
  'canvas-cell-title-text': '#444c56',
  'canvas-cell-title-background': '#f4f6f9',
  'canvas-cell-title-background-selected': '#d8e0e9',
  'canvas-scroll-thumb': '#dde3ea',
  'canvas-scroll-thumb-hover': '#b4bdc8',
  'canvas-scroll-thumb-pressed': '#9aa6b4',
  'canvas-scroll-thumb-border': '#c4ccd6',
  'canvas-scroll-thumb-border-hover': '#b4bdc8',
  'canvas-scroll-thumb-border-pressed': '#9aa6b4',
  'canvas-scroll-arrow': '#9aa6b4',
  'canvas-scroll-arrow-hover': '#fff',
  'canvas-scroll-arrow-pressed': '#fff',
  'canvas-scroll-thumb-target': '#b4bdc8',
  'canvas-scroll-thumb-target-hover': '#fff',
  'canvas-scroll-thumb-target-pressed': '#fff',
  // Themes don't contain the following colours.
  guide: '#d4572a',
  'label-border': '#bbbec2',
} as const

/** Name of a colour that `zyl_setSkin` receives, or of one of two additional colours. */
export type SkinColor = keyof typeof lightColors

/** Colours, as CSS values, of everything that views paint around and above a document. */
export const editorSkin: Readonly<{ isDark: boolean; colors: Readonly<Record<SkinColor, string>> }> = {
  isDark: false,
  colors: lightColors,
}

/** Sets the colours of a theme, given by name. The theme's `type` is "dark" or "light". */
export function setEditorSkin(theme: Readonly<Record<string, unknown>>): void {
  const colors: Record<SkinColor, string> = { ...lightColors }
  for (const name of Object.keys(lightColors) as SkinColor[]) {
    const color = theme[name]
    if (typeof color === 'string' && color !== '') colors[name] = color
  }
  Object.assign(editorSkin, { isDark: theme.type === 'dark', colors })
}

onResetEngine(() => setEditorSkin({}))
