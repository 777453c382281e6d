import type { MasterSlide } from '../model/master-slide'
import type { CPresentation } from '../model/presentation'
import { getThumbnail } from '../model/slide-picture'
import { getThemes, type ThemeEntry } from '../model/theme-list'

/** Theme that users can choose. */
export interface ShownTheme {
  get_Index(): number
  get_Name(): string
  /** Returns the address of the preview picture, or "" for a built-in theme, whose picture the app has. */
  get_Image(): string
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised with the available themes: the built-in ones, and those of the presentation. */
    zyl_onInitEditorStyles: [themes: readonly [ofProgram: readonly ShownTheme[], own: readonly ShownTheme[]]]
  }
}

const shownTheme = ({ index, name, master }: ThemeEntry): ShownTheme => ({
  get_Index: () => index,
  get_Name: () => name,
  get_Image: () => (master ? getThumbnail(master) : ''),
})

/**
 * Reports the available themes with their preview pictures.
 * One picture is drawn per frame, while nothing else has to be drawn.
 */
export class ThemePictures {
  private readonly presentation: () => CPresentation
  private sent: readonly MasterSlide[] | undefined = undefined

  constructor(presentation: () => CPresentation) {
    this.presentation = presentation
  }

  /** Draws the next missing picture, or reports the themes if none is missing. Returns whether there is more to do. */
  update(): boolean {
    const presentation = this.presentation()
    const { slideMasters: masters, editor, isMasterView } = presentation
    if (isMasterView) return false
    const next = masters.find(({ thumbnail }) => thumbnail === undefined)
    const isSame =
      masters.length === this.sent?.length && masters.every((master, index) => master === this.sent?.[index])
    if (!next && isSame) return false
    if (next) getThumbnail(next)
    if (masters.some(({ thumbnail }) => thumbnail === undefined)) return true
    this.sent = [...masters]
    const themes = getThemes(presentation)
    editor?.raise('zyl_onInitEditorStyles', [
      themes.filter(({ master }) => !master).map(shownTheme),
      themes.filter(({ master }) => master).map(shownTheme),
    ])
    return false
  }
}
