import type { MasterSlide } from '../model/master-slide'
import type { CPresentation } from '../model/presentation'
import { getThemes, type ThemeEntry } from '../model/theme-list'
import { PagePictures } from './page-pictures'

/** Theme that users can choose. */
export interface ShownTheme {
  get_Index(): number
  get_Name(): string
  /**
   * Returns the address of the preview picture, or "" until it is drawn. For a built-in theme it is always "", because
   * the app has the picture.
   */
  get_Image(): string
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised with the available themes: the built-in ones, and those of the presentation. */
    zyl_onInitEditorStyles: [themes: readonly [ofProgram: readonly ShownTheme[], own: readonly ShownTheme[]]]
  }
}

/** Reports the available themes, those of the presentation with their preview pictures. */
export class ThemePictures extends PagePictures<MasterSlide> {
  private readonly presentation: () => CPresentation

  constructor(presentation: () => CPresentation) {
    super()
    this.presentation = presentation
  }

  protected override get pages(): readonly MasterSlide[] | undefined {
    const { isMasterView, slideMasters } = this.presentation()
    return isMasterView ? undefined : slideMasters
  }

  protected override report(pictures: ReadonlyMap<MasterSlide, string>): void {
    const presentation = this.presentation()
    const shownTheme = ({ index, name, master }: ThemeEntry): ShownTheme => ({
      get_Index: () => index,
      get_Name: () => name,
      get_Image: () => (master && pictures.get(master)) ?? '',
    })
    const themes = getThemes(presentation)
    presentation.editor?.raise('zyl_onInitEditorStyles', [
      themes.filter(({ master }) => !master).map(shownTheme),
      themes.filter(({ master }) => master).map(shownTheme),
    ])
  }
}
