/** Colours in the palettes of the screens, and the engine's colour objects for them. */

import { observable, runInAction } from 'mobx'
import { onResetEngine } from '../../../../../engine/common/base/reset-engine'
import { createDefaultTheme } from '../../../../../engine/common/drawing/format/default-theme'
import { standardPalette, themePalette, zyl_CColor } from '../../../../../engine/common/drawing/format/interface-colors'

export interface ThemeColorEntry {
  /** Six hex digits, such as "4f81bd". */
  readonly color: string
  /** Position in the palette, counted from 1. The rows of ten colours follow one another. */
  readonly effectId: number
  readonly effectValue: number
}

/** Entry of the theme's palette, six hex digits, "transparent", or undefined. */
export type ColorValue = ThemeColorEntry | string | undefined

const hexOf = ({ r, g, b }: zyl_CColor) => ThemeColor.getHexColor(r, g, b)

interface DocumentColors {
  /** Rows of ten colours: the theme's own ones, and five variations of each. */
  readonly theme: readonly zyl_CColor[]
  readonly standard: readonly string[]
}

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised with the colours that the open document offers; see `themePalette`. Later events may lack the standard
     * colours, which then stay the same.
     */
    zyl_onThemeColors: [theme: readonly zyl_CColor[], standard?: readonly zyl_CColor[] | undefined]
  }
}

/** Colours of the open document, or undefined until the engine has sent them. Open palettes update when they change. */
const documentColors = observable.box<DocumentColors | undefined>(undefined, { deep: false })
onResetEngine(() => runInAction(() => documentColors.set(undefined)))

let defaults: DocumentColors | undefined

function currentColors(): DocumentColors {
  return (
    documentColors.get() ??
    (defaults ??= {
      theme: themePalette({ theme: createDefaultTheme() }),
      standard: standardPalette().map(hexOf),
    })
  )
}

export const ThemeColor = {
  setColors(theme: readonly zyl_CColor[], standard?: readonly zyl_CColor[]): void {
    runInAction(() => documentColors.set({ theme, standard: standard?.map(hexOf) ?? currentColors().standard }))
  },

  getEffectColors: (): readonly ThemeColorEntry[] =>
    currentColors().theme.map((color, index) => ({ color: hexOf(color), effectId: index + 1, effectValue: index + 1 })),

  getStandartColors: (): readonly string[] => currentColors().standard,

  getHexColor: (r: number, g: number, b: number): string =>
    [r, g, b].map(channel => Math.round(channel).toString(16).padStart(2, '0')).join(''),

  /**
   * Returns the engine's colour for a palette value. A theme entry follows the theme, unless its colour and its
   * position don't match.
   */
  getRgbColor(value: ThemeColorEntry | string): zyl_CColor {
    const hex = (typeof value === 'string' ? value : value.color).replace('#', '')
    const ofTheme = typeof value === 'string' ? undefined : currentColors().theme[value.effectId - 1]
    if (ofTheme && hexOf(ofTheme) === hex.toLowerCase()) return ofTheme
    const [r, g, b] = [0, 2, 4].map(start => Number.parseInt(hex.slice(start, start + 2), 16) || 0)
    return new zyl_CColor(r, g, b)
  },

  /** Returns the value by which palettes mark a colour as selected. */
  getPaletteValue: (color: zyl_CColor): ColorValue => ThemeColor.colorValue2EffectId(hexOf(color)),
  /** Returns the theme entry with this colour, or the value itself if there is none. */
  colorValue2EffectId(value: ColorValue): ColorValue {
    if (typeof value !== 'string') return value
    const hex = value.replace('#', '').toLowerCase()
    return ThemeColor.getEffectColors().find(entry => entry.color === hex) ?? value
  },
}
