import type { MasterSlide } from '../model/master-slide'
import type { CPresentation } from '../model/presentation'
import { getThumbnail } from '../model/slide-picture'
import { getThemes, type ThemeEntry } from '../model/theme-list'

/** A theme as the screens offer it. */
export interface ShownTheme {
  get_Index(): number
  get_Name(): string
  /** The address of its picture; empty for those of this program, whose pictures the screens bring. */
  get_Image(): string
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Which themes there are: those of this program, and those of the presentation. */
    zyl_onInitEditorStyles: [themes: readonly [ofProgram: readonly ShownTheme[], own: readonly ShownTheme[]]]
  }
}

const shownTheme = ({ index, name, master }: ThemeEntry): ShownTheme => ({
  get_Index: () => index,
  get_Name: () => name,
  get_Image: () => (master ? getThumbnail(master) : ''),
})

/** Tells the screens which themes there are. Their pictures are made one in a frame, while nothing else has to be drawn. */
export class ThemePictures {
  private readonly presentation: () => CPresentation
  private sent: readonly MasterSlide[] | undefined = undefined

  constructor(presentation: () => CPresentation) {
    this.presentation = presentation
  }

  /** Makes the next picture, or tells of all. Answers whether there is more to do. */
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
