import { makeAutoObservable } from 'mobx'
import type { ShownLayout } from '../../../../../engine/slide/view/layout-pictures'
import type { ShownTheme } from '../../../../../engine/slide/view/theme-pictures'

export interface ThemeEntry {
  /** Index by which the engine finds the theme. Negative for themes that belong to the presentation. */
  readonly themeId: number
  readonly name: string
  /** Top of the preview in the image with the built-in themes, in layout pixels. */
  readonly offsety: number
  /** Preview of a theme that belongs to the presentation. Undefined for built-in themes. */
  readonly imageUrl?: string
}

/** Size of one preview in the image with the built-in themes, in layout pixels. */
export const themePicture = { width: 71, height: 40 } as const

export function themeEntries(
  ofProgram: readonly ShownTheme[] = [],
  ofDocument: readonly ShownTheme[] = [],
): readonly ThemeEntry[] {
  return [
    ...ofProgram.map((theme, index) => ({
      themeId: theme.get_Index(),
      name: theme.get_Name(),
      offsety: themePicture.height * index,
    })),
    ...ofDocument.map(theme => ({
      themeId: theme.get_Index(),
      name: theme.get_Name(),
      offsety: 0,
      imageUrl: theme.get_Image(),
    })),
  ]
}

/** Themes and layouts from which the user can choose. */
class SlideDesignStore {
  arrayThemes: readonly ThemeEntry[] = []
  /** Index of the current slide's theme. */
  themeIndex: number | undefined = undefined
  arrayLayouts: readonly ShownLayout[] = []

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  addArrayThemes(themes: readonly ThemeEntry[]): void {
    this.arrayThemes = themes
  }

  changeSlideThemeIndex(index: number): void {
    this.themeIndex = index
  }

  addArrayLayouts(layouts: readonly ShownLayout[]): void {
    this.arrayLayouts = layouts
  }
}

export const storeSlideDesign = new SlideDesignStore()
