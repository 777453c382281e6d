import { millimetresPerPixel } from '../../common/base/constants/units'
import { getCurrentMaster } from '../model/current-page'
import type { CPresentation } from '../model/presentation'
import type { SlideLayoutType } from '../model/slide-codes'
import type { SlideLayout } from '../model/slide-layout'
import { getThemeIndex } from '../model/theme-list'
import { PagePictures } from './page-pictures'

/** Layout that users can choose for a slide. */
export interface ShownLayout {
  /** Position among the layouts of the current master. */
  readonly index: number
  readonly type: SlideLayoutType | undefined
  readonly name: string
  /** Address of the preview picture, or "" until it is drawn. */
  readonly image: string
  /** Width of the preview picture, in layout pixels. */
  readonly width: number
  /** Height of the preview picture, in layout pixels. */
  readonly height: number
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised when the layouts of the current master have changed, and when one of their preview pictures has been
     * drawn.
     */
    zyl_onUpdateLayout: [layouts: readonly ShownLayout[]]
    /** Raised when the theme of the current slide has changed. `index` is that of its `ThemeEntry`. */
    zyl_onUpdateThemeIndex: [index: number]
  }
}

/** Reports the layouts of the current master with their preview pictures. */
export class LayoutPictures extends PagePictures<SlideLayout> {
  private readonly presentation: () => CPresentation
  private themeIndex: number | undefined = undefined

  constructor(presentation: () => CPresentation) {
    super()
    this.presentation = presentation
  }

  /**
   * Layouts of the current master. Undefined in the master view, where no slide can take a layout and each typed letter
   * would change all pictures.
   */
  protected override get pages(): readonly SlideLayout[] | undefined {
    const presentation = this.presentation()
    return presentation.isMasterView ? undefined : getCurrentMaster(presentation)?.layouts
  }

  /** Reports the list of layouts and the current theme, each only if it has changed. */
  override update(): void {
    const presentation = this.presentation()
    if (presentation.isMasterView) return
    const themeIndex = getThemeIndex(presentation)
    if (this.themeIndex !== themeIndex) presentation.editor?.raise('zyl_onUpdateThemeIndex', themeIndex)
    this.themeIndex = themeIndex
    super.update()
  }

  protected override report(pictures: ReadonlyMap<SlideLayout, string>): void {
    const { editor, size } = this.presentation()
    const [width, height] = [size.width, size.height].map(length => Math.round(length / millimetresPerPixel / 3))
    const shown = Array.from(pictures, ([{ props }, image], index) => {
      const { type, name = '' } = props
      return { index, type, name, image, width: width!, height: height! }
    })
    editor?.raise('zyl_onUpdateLayout', shown)
  }
}
