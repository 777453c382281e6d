import { onResetEngine } from '../base/reset-engine'

/** What holds until the screens have told their theme, and for names that a theme leaves out. */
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
  // Themes don't name these.
  guide: '#d4572a',
  'label-border': '#bbbec2',
} as const

/** The names under which `zyl_setSkin` brings the colours, and two of our own. */
export type SkinColor = keyof typeof lightColors

/** The colours of what views draw around and above a document, as style values. */
export const editorSkin: Readonly<{ isDark: boolean; colors: Readonly<Record<SkinColor, string>> }> = {
  isDark: false,
  colors: lightColors,
}

/** Takes the colours of a theme by their names, and its `type`, "dark" or "light". */
export function setEditorSkin(theme: Readonly<Record<string, unknown>>): void {
  const colors: Record<SkinColor, string> = { ...lightColors }
  for (const name of Object.keys(lightColors) as SkinColor[]) {
    const color = theme[name]
    if (typeof color === 'string' && color !== '') colors[name] = color
  }
  Object.assign(editorSkin, { isDark: theme.type === 'dark', colors })
}

onResetEngine(() => setEditorSkin({}))
