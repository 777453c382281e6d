import { CExtraColorScheme, type CDrawingTheme, type CThemeColorScheme } from '../../common/drawing/format/theme'
import { builtInThemes, colorSchemeOf } from './built-in-themes'
import { getCurrentMaster } from './current-page'
import type { MasterSlide } from './master-slide'
import type { CPresentation } from './presentation'

/** A theme to choose from: one of this program, from 0 on, or one that a master of the presentation has, from -1 down. */
export interface ThemeEntry {
  readonly index: number
  readonly name: string
  /** Missing for those of this program. */
  readonly master?: MasterSlide
}

const indexOfMaster = (index: number): number => -1 - index

/** Those of the presentation first. */
export function getThemes({ slideMasters }: CPresentation): readonly ThemeEntry[] {
  return [
    ...slideMasters.map((master, index) => ({
      index: indexOfMaster(index),
      name: master.theme?.props.name || `Doc Theme ${index + 1}`,
      master,
    })),
    ...builtInThemes.map(({ name }, index) => ({ index, name })),
  ]
}

/** That of the current master; 0 without any. */
export function getThemeIndex(presentation: CPresentation): number {
  const master = getCurrentMaster(presentation)
  return master ? indexOfMaster(presentation.slideMasters.indexOf(master)) : 0
}

/** Colours for a theme: those of this program's themes, and those that the theme brings itself, which have a mapping too. */
export function getColorSchemes(theme: CDrawingTheme | undefined): readonly Readonly<CExtraColorScheme>[] {
  const own: readonly Readonly<CThemeColorScheme>[] = builtInThemes.map(colorSchemeOf)
  return [...own.map(clrScheme => new CExtraColorScheme({ clrScheme })), ...(theme?.props.extraClrSchemeLst ?? [])]
}
