/** The colours of the screens' palettes, and the engine's colour objects that they stand for. */

import { observable, runInAction } from 'mobx'
import { onResetEngine } from '../../../../../engine/common/base/reset-engine'
import { createDefaultTheme } from '../../../../../engine/common/drawing/format/default-theme'
import { standardPalette, themePalette, zyl_CColor } from '../../../../../engine/common/drawing/format/interface-colors'

export interface ThemeColorEntry {
  /** Six hex digits. */
  readonly color: string
  /** Place in the palette, from 1: the rows of ten lie one after another. */
  readonly effectId: number
  readonly effectValue: number
}

/** An entry of the theme, six hex digits, "transparent", or nothing. */
export type ColorValue = ThemeColorEntry | string | undefined

const hexOf = ({ r, g, b }: zyl_CColor) => ThemeColor.getHexColor(r, g, b)

interface DocumentColors {
  /** Rows of ten: the theme's own colours, and five variations of each. */
  readonly theme: readonly zyl_CColor[]
  readonly standard: readonly string[]
}

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The colours that the open document offers; see `themePalette`. The standard ones may come with the first only. */
    zyl_onThemeColors: [theme: readonly zyl_CColor[], standard?: readonly zyl_CColor[] | undefined]
  }
}

/** Undefined until the engine has sent those of the open document. Open palettes follow it. */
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

  /** A theme entry follows the theme; one whose colour and place do not belong together is a plain colour. */
  getRgbColor(value: ThemeColorEntry | string): zyl_CColor {
    const hex = (typeof value === 'string' ? value : value.color).replace('#', '')
    const ofTheme = typeof value === 'string' ? undefined : currentColors().theme[value.effectId - 1]
    if (ofTheme && hexOf(ofTheme) === hex.toLowerCase()) return ofTheme
    const [r, g, b] = [0, 2, 4].map(start => Number.parseInt(hex.slice(start, start + 2), 16) || 0)
    return new zyl_CColor(r, g, b)
  },

  /** As palettes mark it. */
  getPaletteValue: (color: zyl_CColor): ColorValue => ThemeColor.colorValue2EffectId(hexOf(color)),
  /** The theme entry of that colour, if there is one; else the value as it is. */
  colorValue2EffectId(value: ColorValue): ColorValue {
    if (typeof value !== 'string') return value
    const hex = value.replace('#', '').toLowerCase()
    return ThemeColor.getEffectColors().find(entry => entry.color === hex) ?? value
  },
}
