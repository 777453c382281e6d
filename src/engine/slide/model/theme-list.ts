import { CExtraColorScheme, type CDrawingTheme, type CThemeColorScheme } from '../../common/drawing/format/theme'
import { builtInThemes, colorSchemeOf } from './built-in-themes'
import { getCurrentMaster } from './current-page'
import type { MasterSlide } from './master-slide'
import type { CPresentation } from './presentation'

/**
 * A theme that can be chosen. The index of a built-in theme is 0 or more, and that of a theme in the presentation -1 or
 * less.
 */
export interface ThemeEntry {
  readonly index: number
  readonly name: string
  /** The master that has the theme, or undefined for built-in themes. */
  readonly master?: MasterSlide
}

const indexOfMaster = (index: number): number => -1 - index

/** Returns all themes that can be chosen. Those of the presentation come first. */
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

/** Returns the index of the current master's theme, or 0 if there is no master. */
export function getThemeIndex(presentation: CPresentation): number {
  const master = getCurrentMaster(presentation)
  return master ? indexOfMaster(presentation.slideMasters.indexOf(master)) : 0
}

/**
 * Returns the colour schemes that are offered for a theme: those of the built-in themes, then extra ones of the theme,
 * which can have their own colour mapping.
 */
export function getColorSchemes(theme: CDrawingTheme | undefined): readonly Readonly<CExtraColorScheme>[] {
  const builtInSchemes: readonly Readonly<CThemeColorScheme>[] = builtInThemes.map(colorSchemeOf)
  return [
    ...builtInSchemes.map(clrScheme => new CExtraColorScheme({ clrScheme })),
    ...(theme?.props.extraClrSchemeLst ?? []),
  ]
}
