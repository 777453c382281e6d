import { makeAutoObservable } from 'mobx'
import type { ShownLayout } from '../../../../../engine/slide/view/layout-pictures'
import type { ShownTheme } from '../../../../../engine/slide/view/theme-pictures'

export interface ThemeEntry {
  /** As the engine takes it. Below 0 for themes of the presentation. */
  readonly themeId: number
  readonly name: string
  /** Where its picture begins in the strip that has those of this program, in layout pixels. */
  readonly offsety: number
  /** Of a theme with a picture of its own. */
  readonly imageUrl?: string
}

/** Of a picture in the strip, in layout pixels. */
export const themePicture = { width: 71, height: 40 } as const

export function themeEntries(
  ofProgram: readonly ShownTheme[] = [],
  own: readonly ShownTheme[] = [],
): readonly ThemeEntry[] {
  return [
    ...ofProgram.map((theme, place) => ({
      themeId: theme.get_Index(),
      name: theme.get_Name(),
      offsety: themePicture.height * place,
    })),
    ...own.map(theme => ({
      themeId: theme.get_Index(),
      name: theme.get_Name(),
      offsety: 0,
      imageUrl: theme.get_Image(),
    })),
  ]
}

/** The looks that slides can take. */
class SlideDesignStore {
  arrayThemes: readonly ThemeEntry[] = []
  /** Of the current slide. */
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
